// Makes the paths ready for their controller. They go into a copy, so the caller's file stays as it is.
#pragma once
#include "post/writer.h"

bool ConvertPathsForDialect(TNcBlockWriter& nc);         // before anything is read from them; false: ErrorCode
bool FitArcsForDialect(TNcBlockWriter& nc);              // as the last step: arcs hide the points between their ends
void DeletePathCopy();

TVectorArray PathsTurnedBy90(TVectorArray paths);        // counter-clockwise
TVectorArray PathsInPanels(const TVectorArray& paths, float degreesPerMm);     // every contour is one
