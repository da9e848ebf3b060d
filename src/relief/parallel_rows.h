// Rows that don't depend on each other, computed on all cores. The caller sees one call.
#pragma once
#include <functional>

void ForEachRow(int rows, const std::function<void(int row)>& compute);
// The same for work that takes a while: with the progress bar, and Esc is heard. False: stopped, ErrorCode is 1.
bool ForEachRowWithProgress(int rows, const std::function<void(int row)>& compute);
