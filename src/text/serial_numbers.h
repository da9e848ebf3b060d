// Serial numbers in texts that have gone out count on.
#pragma once
#include <cstddef>
#include <vector>

void CountSerialNumbersOn(const std::vector<size_t>& texts);           // by their places in the store
