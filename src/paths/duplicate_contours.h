// Contours that a drawing holds twice, point for point.
#pragma once
#include <string_view>
#include <vector>

#include "services/vector_records.h"

int RemoveDuplicates(TVectorArray& records);                      // how many went; the first of each stays
std::vector<int> RemoveRepeatedLines(TVectorArray& records);      // also those that lead back; how often each was drawn
void RemoveDuplicateContours(std::string_view file);              // redraws, and tells the user how many went
