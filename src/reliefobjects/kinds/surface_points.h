// The control points of the surface object on the screen: their marks, the net as a wire frame, and three ways to change them.
#pragma once
#include <functional>

#include "reliefobjects/kernels/control_surface.h"
#include "services/screen_region.h"

void DrawControlPointMarks(const TControlRows& rows);
void DrawSurfacePreview3D(const TControlRows& rows, const TScreenRegion& box);
void EditSurfaceViewAngles();                 // of that wire frame

enum TPointEdit { MovePoint, WheelPointHeight, TypePointHeight };
// The user picks one point after another until a cancel. Show is called whenever the rows have changed.
void EditControlPoints(TControlRows& rows, TPointEdit edit, bool spline, const std::function<void()>& show);
