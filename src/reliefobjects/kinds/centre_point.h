// For kinds that stand on one point: their only contour stays at it.
#pragma once
#include "services/vector_records.h"
#include "store/layer_files.h"
#include "ui/drawing.h"
#include "ui/work_area.h"

constexpr int TextCentre = 1980, ColorOfCentre = ColorRed;

inline TVectorArray ContourAt(float x, float y) { return {{KindContour, x, y, 0}, {KindPoint, x, y, 0}}; }
inline TVectorArray ContourAtPlateCentre()
{
    return ContourAt((PlateExtents.min.x + PlateExtents.max.x) / 2, (PlateExtents.min.y + PlateExtents.max.y) / 2);
}

struct THalfAxes { double x = 0, y = 0; };    // of an ellipse that lies level
THalfAxes MovedEllipse(THalfAxes ellipse, const TPlaneMap& map);         // one that reaches as far as it does when it lies aslant

void DrawCentreLines(const TVectorRecord& centre);         // dash-dotted, to the edges of the work area
