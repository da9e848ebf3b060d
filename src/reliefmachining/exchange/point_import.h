// Measured points as the current relief: each raises its cell, and straight lines close the gaps between them.
// A file without points that span an area changes nothing, and the user is told.
#pragma once
#include <string_view>

#include "formats/imported.h"
#include "relief/relief_grid.h"

enum TPointSource {
    PointsOfLg1, PointsOfNcProgram, PointsXyz, PointsOfDxf, PointsOfWinPcNc, PointsOfAcsys, PointsOfMach3, PointsOfNcGraf, PointsOfKuhlmann,
    PointsGaussKrueger,
};
void ImportPointsAsRelief(TPointSource source);

// Points with their heights as z. Where a source has files of several kinds, the extension says which one it is.
TImported ReadMeasuredPoints(TPointSource source, std::string_view extension, std::string_view bytes);
void RaisePoints(TReliefGrid& emptyWorkGrid, const TVectorArray& points);
