// The control points of the surface object on the screen: their marks, the net as a wire frame, and the profile of one row.
#pragma once
#include <functional>

#include "reliefobjects/kernels/control_surface.h"
#include "services/screen_region.h"

void DrawControlPointMarks(const TControlRows& rows);
void DrawSurfacePreview3D(const TControlRows& rows, const TScreenRegion& box);
void EditSurfaceViewAngles();                 // of that wire frame
void DrawRowProfile(const TControlRows& rows, size_t row, bool spline);    // from the front, in a band of the view away from it
