// NCI tool paths: blocks of two lines, a code and its numbers.
#pragma once
#include <string_view>

#include "formats/imported.h"

enum TNciMode { NciPaths = 1, NciContours = 2 };           // with tools, depths and rapid moves, or flat
TImported ReadNci(std::string_view text, TNciMode mode);
