// The offsets themselves, from what the last OffsetContours worked out, at any distance up to its limit.
#pragma once
#include <string_view>

struct TOffsetLines {
    float distance = 0;
    bool offsetOnly = true;                   // false: where a narrow place leaves no room for the offset, the line
                                              // follows its middle, with z the share of the distance that is left there
    int pen = -1;                             // colour index to draw in, negative: not drawn
};

// Closed contours, in the direction of their sources. ErrorCode 100: none at this distance, 102: one doesn't close.
bool OffsetAndJoinContours(std::string_view target, float distance, int pen = -1);

// The same lines as they come, in the order of the source's contours and with z = 1 on the offset; none is no error.
bool OffsetContoursToFile(std::string_view target, const TOffsetLines& lines);

// What a cutter of the radius secondDistance reaches and one of the radius distance has left standing.
// toleranceNumber 1 to 5: how far apart the ends of its pieces may lie.
bool OffsetCornerPieces(std::string_view target, float distance, float secondDistance, int toleranceNumber, int pen = -1);
