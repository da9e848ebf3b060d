// Outlines that follow the stairs of a picture's pixels become clean: stairs go, sharp corners stay, and what lies
// between two corners becomes a smooth curve. The pixel is its size in millimetres.
#pragma once
#include <optional>

#include "services/vector_records.h"

constexpr int HighestStraighteningRule = 3;   // from 0; the higher, the shorter the lines that still make a corner

// Only flat contours come out. Those of fewer points go, and so do closed specks of a few pixels. Nothing: stopped by the user.
std::optional<TVectorArray> StraightenContours(const TVectorArray& records, int rule, int fewestPoints, float pixel);

// Fewer points. After Esc ErrorCode is 1.
TVectorArray OptimiseStraightened(const TVectorArray& records, int rule, float pixel);
TVectorArray OptimiseBothDirections(const TVectorArray& records, float pixel);      // within a pixel, backwards and then forwards

void StraightenCommand();                     // 642: the selection or the current layer
