// A cutting move: brings spindle, feed and coolant up to date and writes the controller's own block.
#pragma once
#include <string>

#include "post/writer.h"

void WriteNcFeedMove(TNcBlockWriter& nc, std::string axisWords, float feed);   // nothing for empty words

// Two controllers want to know before a cut begins; a rapid move ends it.
void WriteSciOnce(TNcBlockWriter& nc);                   // dialect 31
void WriteM14Once(TNcBlockWriter& nc);                   // dialect 101
