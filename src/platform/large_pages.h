// The system hands out fresh memory a small page at a time, which can take longer than filling it.
#pragma once
#include <cstddef>

void PreferLargePages(void* memory, size_t bytes);         // before it is filled; no more than a wish
