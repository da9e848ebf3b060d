// Areas cleared by offsets, one inside the other until nothing is left, and single offsets with everything that
// takes. Failures are left in ErrorCode, and then the output is as it was.
#pragma once
#include <string_view>

#include "services/vector_records.h"
#include "store/correction_parameters.h"

// One offset after OffsetContours. Where contours meet in an unlucky way, a hair more distance helps: ErrorCode 103
// when it doesn't.
bool ClearWithRetry(std::string_view target, float distance, int pen = -1);

// One offset of a file, on the side and with the corners that params ask for. Open contours are closed.
bool OffsetContourFile(std::string_view source, std::string_view target, float distance, const TCorrectionParams& params, int pen = -1);

// To the left of the contours for a positive distance, to the right for a negative one. The angle is in degrees: outer
// corners that turn less stay sharp. Nothing comes back when it fails; ErrorCode 100: there is no room for any.
TVectorArray OffsetBy(const TVectorArray& contours, float distance, float roundingAngle);

struct TClearing {
    float pitch = 0;                          // from one pass to the next
    bool withRemainder = false;               // also the middles of places that are too narrow for the next pass
    int pen = -1;
};
struct TClearingArea {                        // where clearing around contours ends
    std::string_view boundaryFile;            // contours; without any it is the rectangle
    TExtentsRecord rectangle;
};

// What the contours of the last OffsetContours leave free, beside the paths that go round them at the distance (those
// come from ClearWithRetry). Appended to output, behind a marker that tells the path sorter how near the paths lie.
bool ClearOutside(std::string_view output, const TClearingArea& area, float distance, const TClearing& clearing, const TCorrectionParams& params);

// The same from a file of contours, with the first pass a pitch away from them.
bool ConcentricOffsets(std::string_view source, std::string_view output, const TClearingArea& area, const TClearing& clearing, const TCorrectionParams& params);

// The contours and lines beside them, on their right and up to the width.
bool MillPathClearing(std::string_view source, std::string_view output, float pitch, float width, const TCorrectionParams& params, int pen = -1);

// Texts: the outline at the distance, which is also left in VekAR3.TMP, and with a pitch above 0.01 what lies inside it.
bool OutlineClearing(std::string_view source, std::string_view output, float distance, const TClearing& clearing, const TCorrectionParams& params);
