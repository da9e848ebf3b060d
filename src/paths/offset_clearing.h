// Areas cleared by offsets, one inside the other until nothing is left, and single offsets with everything that
// takes. Nothing comes back when they fail, and ErrorCode says why.
#pragma once
#include <optional>
#include <string_view>

#include "paths/offset_engine.h"
#include "store/correction_parameters.h"

// OffsetAndJoinContours, but where contours meet in an unlucky way, a hair more distance helps: ErrorCode 103 when it doesn't.
TVectorArray ClearWithRetry(const TPreparedOffsets& offsets, float distance, int pen = -1);

// On the side and with the corners that params ask for. Open contours are closed.
TVectorArray OffsetWithParams(const TVectorArray& contours, float distance, const TCorrectionParams& params, int pen = -1);

// To the left of the contours for a positive distance, to the right for a negative one. The angle is in degrees: outer
// corners that turn less stay sharp. ErrorCode 100: there is no room for any.
TVectorArray OffsetBy(const TVectorArray& contours, float distance, float roundingAngle);
TVectorArray OrNothing(TVectorArray offset);  // for whom having no room is no failure

struct TPathBeside {
    TVectorArray path;
    TPreparedOffsets offsets;                 // that it was taken from, for TellNarrowPlaces
};
TPathBeside PathBeside(const TVectorArray& contours, float distance, float roundingAngle);       // OffsetBy does the same

struct TClearing {
    float pitch = 0;                          // from one pass to the next
    bool withRemainder = false;               // also the middles of places that are too narrow for the next pass
    int pen = -1;
};
struct TClearingArea {                        // where clearing around contours ends
    std::string_view boundaryFile;            // contours; without any it is the rectangle
    TExtentsRecord rectangle;
};

// What the contours leave free, beside the paths that go round them at the distance (those come from ClearWithRetry),
// behind a marker that tells the path sorter how near the paths lie. Where the cutter fits nowhere, that is an empty array.
std::optional<TVectorArray> ClearOutside(const TPreparedOffsets& offsets, const TClearingArea& area, float distance, const TClearing& clearing,
                                         const TCorrectionParams& params);

// The same with the first pass a pitch away from the contours, and without a marker.
std::optional<TVectorArray> ConcentricOffsets(const TVectorArray& contours, const TClearingArea& area, const TClearing& clearing,
                                              const TCorrectionParams& params);

// The same inside contours that may run either way round. With the middles there are also lines where two rings lie up to two steps apart.
std::optional<TVectorArray> OffsetRingsInside(const TVectorArray& contours, float step, bool withMiddles, const TCorrectionParams& params);
TVectorArray WithInsideBeside(const TVectorArray& contours, int side);       // turned so that offsets on that side lie inside them

// The contours and lines beside them, on their right and up to the width.
TVectorArray MillPathClearing(const TVectorArray& contours, float pitch, float width, const TCorrectionParams& params, int pen = -1);

// Texts: the outline at the distance, and with a pitch above 0.01 what lies inside it.
struct TOutlineClearing {
    TVectorArray outline;
    TVectorArray paths;                       // behind a marker as above, and the outline is the first of them
};
TOutlineClearing OutlineClearing(const TVectorArray& contours, float distance, const TClearing& clearing, const TCorrectionParams& params);
