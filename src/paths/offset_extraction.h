// The offsets themselves, from what the last OffsetContours worked out, at any distance up to its limit.
#pragma once
#include <string_view>

#include "services/vector_records.h"

// Closed contours, in the direction of their sources. When it fails the target is left empty. ErrorCode 100: no
// room for any, 102: one doesn't close, as contours overlap or run the wrong way, 103: beyond the limit.
bool OffsetAndJoinContours(std::string_view target, float distance, int pen = -1);

struct TOffsetLines {
    float distance = 0;
    bool offsetOnly = true;                   // false: where there is no room for the offset, the line follows the middle of what is there
    int pen = -1;                             // colour index to draw in, negative: not drawn
};
// The same, but having none is no error. Without offsetOnly one line for each contour comes out, whose z tells how much
// of the distance there is room for: a V-shaped cutter that rises with it cuts the corners sharp.
bool OffsetContoursToFile(std::string_view target, const TOffsetLines& lines);

// The limit lines at the limit itself: z is 0 on the contour and 1 at the limit.
TVectorArray OffsetLimits();

// The corners that a cutter of the radius secondDistance still reaches after one of the larger radius distance.
bool OffsetCornerPieces(std::string_view target, float distance, float secondDistance, int pen = -1);
