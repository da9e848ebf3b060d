// Contours that a drawing holds twice, point for point.
#pragma once
#include <string_view>

#include "services/vector_records.h"

int RemoveDuplicates(TVectorArray& records);                      // how many went; the first of each stays
void RemoveDuplicateContours(std::string_view file);              // redraws, and tells the user how many went
