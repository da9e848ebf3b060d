// The axis words that bring a new tool over the start of its path. CurrentPos follows them.
#pragma once
#include <string>

#include "post/writer.h"

std::string TargetXYWords(TNcBlockWriter& nc);
std::string TargetXYZWords(TNcBlockWriter& nc);
std::string TargetWordsAtSafeHeight(TNcBlockWriter& nc);
