// The cutter locations of an APT file as one tool path, with the file's slowest feed and highest speed. Heights count
// from that of the FROM point, and moves at that height begin contours.
#pragma once
#include <string_view>

#include "formats/imported.h"

TImported ReadApt(std::string_view text);

void ImportApt();
