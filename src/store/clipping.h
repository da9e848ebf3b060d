// Cuts vector files at a rectangle.
#pragma once
#include <string_view>

#include "services/vector_records.h"

// False when nothing of the segment lies inside. What z carries is cut in proportion.
struct TClipPoint { double x, y, z; };
bool ClipToBox(TClipPoint& from, TClipPoint& to, const TExtentsRecord& box);

// Each piece inside becomes a contour of its own, moved by -shift. Paths left without a point go.
TVectorArray ClipVectors(const TVectorArray& records, const TExtentsRecord& box, float shiftX = 0, float shiftY = 0);
bool ClipVectorFileToRect(std::string_view source, std::string_view target, bool draw, const TExtentsRecord& box, float shiftX = 0, float shiftY = 0);
void DropEmptyPaths(TVectorArray& records);

int TextFileLineEnds(std::string_view name);  // 1 CR, 2 LF, 3 both, looked for in the first 255 bytes
