// A cutting move: brings spindle, feed and coolant up to date and writes the controller's own block.
#pragma once
#include <string_view>

#include "post/writer.h"

void WriteNcFeedMove(TNcBlockWriter& nc, std::string_view axis_words, float feed);   // nothing for empty words
