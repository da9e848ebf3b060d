// Measured points in text files, as lines with depths. A point within the tolerance of the one before it is left out.
#pragma once
#include <string_view>

#include "formats/imported.h"

constexpr double PointFileTolerance = 0.005;
TImported ReadDocPoints(std::string_view text, double tolerance = PointFileTolerance);     // x, y and z on each line, up to one without
TImported ReadFiaPoints(std::string_view text, double tolerance = PointFileTolerance);     // X, Y and Z words; an M word begins a contour

void RunMastercamImportMenu();
