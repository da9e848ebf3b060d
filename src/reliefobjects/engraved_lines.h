// The lines of a line engraving, with a depth in each record of KindLine, and how the user enters them.
// A spline also holds its control points: each is a record of KindPoint behind the point of the curve that reaches it.
#pragma once
#include "services/vector_records.h"
#include "vectorops/line_input_settings.h"

TVectorArray SplineFromControlPoints(const TVectorArray& paths);       // never deeper or shallower than its control points
bool HasControlPoints(const TVectorArray& lines);
TVectorArray KeepControlPoints(const TVectorArray& spline);            // as the paths that it was made from
TVectorArray DropControlPoints(TVectorArray spline);

// The way that the settings say; the depth is left as the user had it last. The view is drawn anew whenever the lines
// have grown. They are empty after a cancel.
void InputEngravedLines(TLineInputSettings& settings, TVectorArray& lines);
