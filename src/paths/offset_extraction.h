// The offsets themselves, at any distance up to the limit that they were prepared for. Nothing comes back when it fails, with
// ErrorCode 100: no room for any, 102: one doesn't close, as contours overlap or run the wrong way, 103: beyond the limit.
#pragma once
#include "paths/offset_engine.h"

// Closed contours, in the direction of their sources. The pen is a colour index to draw them in, negative: not drawn.
TVectorArray OffsetAndJoinContours(const TPreparedOffsets& offsets, float distance, int pen = -1);

// One line for each contour, whose z tells how much of the distance there is room for. Where it isn't all, the line follows the
// middle of what is there: a V-shaped cutter that rises with it cuts the corners sharp. ErrorCode is 103 also when one doesn't close.
TVectorArray OffsetLevels(const TPreparedOffsets& offsets, float distance);
TVectorArray OffsetLimits(const TPreparedOffsets& offsets);       // at the limit itself, also where offsets don't close

// The corners that a cutter of the smaller radius still reaches after one of the larger.
TVectorArray OffsetCornerPieces(const TPreparedOffsets& offsets, float larger, float smaller, int pen = -1);
