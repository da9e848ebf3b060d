// Where the machine's zero point lies on a job: at a corner, the middle of an edge or the centre of its box, or anywhere else.
#pragma once
#include <string_view>

void ChooseMachiningZeroPoint(std::string_view file);     // moves all points of the vector file there; a cancel leaves it alone
