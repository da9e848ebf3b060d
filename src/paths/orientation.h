// The direction in which contours run. Outer boundaries go counter-clockwise and holes clockwise; offsets and
// the way a cutter goes round depend on it.
#pragma once
#include <span>
#include <string_view>

#include "shell/services/vector_records.h"

constexpr float MarkCounterClockwise = -4, MarkClockwise = -5;     // z of a contour's start

struct TOrientation {
    bool marks = false;                       // leaves the two marks above in the starts
    bool show = false;                        // draws each contour in the colour of its direction
    bool strict = false;                      // a contour that touches another from inside counts as lying within it
};
// Appends the oriented contours of source to target. False, with IoErrorCode 1 when the user stopped it:
// nothing was written, and the caller must not go on.
bool OrientContoursByContainment(std::string_view source, std::string_view target, const TOrientation& how = {});
TVectorArray OrientedContours(const TVectorArray& records, const TOrientation& how = {});

bool ReverseContours(std::string_view file, int pen = -1);        // each for itself; only contours stay in the file
void ReverseContourBuffer(std::span<TVectorRecord> contour, int pen = -1);
bool ReverseVectorFile(std::string_view file);                    // all of it as one path
