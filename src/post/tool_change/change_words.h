// Longer words of the block patterns that tool changes are made of.
#pragma once
#include <string>

#include "post/writer.h"

std::string ApproachWords(TNcBlockWriter& nc);           // as they came

// Axis words to TargetPos; CurrentPos follows.
std::string TargetXYWords(TNcBlockWriter& nc);
std::string TargetZ(TNcBlockWriter& nc);                 // the number alone
std::string TargetWordsAtSafeHeight(TNcBlockWriter& nc);

// The approach text was made before the tool change drove the axes away. This makes it again.
std::string ApproachFromElsewhere(TNcBlockWriter& nc);

std::string ToolCallOrName(TNcBlockWriter& nc);          // dialects 25, 81, 113
void WriteToolMeasurement(TNcBlockWriter& nc);           // dialects 77, 120
