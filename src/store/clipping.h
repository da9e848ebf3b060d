// Cuts vectors at a rectangle.
#pragma once
#include "services/vector_records.h"

// False when nothing of the segment lies inside. What z carries is cut in proportion.
struct TClipPoint { double x, y, z; };
bool ClipToBox(TClipPoint& from, TClipPoint& to, const TExtentsRecord& box);

// Each piece inside becomes a contour of its own, moved by -shift. Paths left without a point go.
TVectorArray ClipVectors(const TVectorArray& records, const TExtentsRecord& box, float shiftX = 0, float shiftY = 0);
void DropEmptyPaths(TVectorArray& records);
