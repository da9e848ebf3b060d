// Parallel lines inside contours, or in a box around them.
#pragma once
#include <string_view>

#include "paths/hatch_clearing.h"

enum THatchError {
    HatchDone = 0, HatchStopped = 3, HatchOutsideBox = 20, HatchEmpty = 21, HatchSpacing = 22, HatchTooDense = 23, HatchTooMany = 24, HatchAngle = 25,
};
// With a pen of 0 or more the lines are drawn in that colour, else single lines in the present one. The parameters tell the box that was used.
int HatchContours(const TVectorArray& contours, TVectorArray& lines, int pen, THatchParams& params);
// The same with files (.H2R). HatchStopped, by the user or a full disk: ErrorCode says which.
int HatchContourFile(std::string_view source, std::string_view target, int pen, THatchParams& params);
