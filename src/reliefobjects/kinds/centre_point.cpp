#include "reliefobjects/kinds/centre_point.h"

#include <cmath>

#include "ui/drawing.h"
#include "ui/world_view.h"

THalfAxes MovedEllipse(THalfAxes e, const TPlaneMap& map)
{
    return {std::hypot(map.xx * e.x, map.xy * e.y), std::hypot(map.yx * e.x, map.yy * e.y)};
}

void DrawCentreLines(const TVectorRecord& centre)
{
    constexpr int gap = 20, patterned = 4;
    const int x = WorldToScreenX(centre.x), y = WorldToScreenY(centre.y);
    if (!WorkAreaRegion.Contains(x, y)) return;
    SetDrawMode(CopyMode, ColorOfCentre);
    SetLineStyle(patterned, DashDotLine, 1);
    if (x - gap > WorkLeft) DrawLine(x - gap, y, WorkLeft, y);
    if (x + gap < WorkRight) DrawLine(x + gap, y, WorkRight, y);
    if (y - gap > WorkTop) DrawLine(x, y - gap, x, WorkTop);
    if (y + gap < WorkBottom) DrawLine(x, y + gap, x, WorkBottom);
    SetLineStyle(0, SolidLine, 1);
}
