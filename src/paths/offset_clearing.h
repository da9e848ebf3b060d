// Offsets that try again with other values when they fail, and areas cleared by many of them, one inside the
// other. Failures are left in ErrorCode; a clearing that has nothing left to clear is none.
#pragma once
#include <string_view>

#include "tools/correction_parameters.h"

struct TClearingArea {
    std::string_view boundaryFile;            // contours to clear up to; empty: the rectangle
    TExtentsRecord rectangle;
};

// --- one offset, after OffsetContours ---
bool ClearWithRetry(std::string_view target, float limit, float distance, int pen = -1);    // takes up to the limit when it has to

// --- one offset from a file, with everything that takes; may lower the rounding angle in params ---
bool OffsetContourFile(std::string_view source, std::string_view target, float distance, TCorrectionParams& params, int pen = -1);

// --- areas ---
float PrecisionOfPitch(float pitch);
bool AppendPassMarker(std::string_view file, float value);        // how near the paths behind it lie, for the sorter
bool AppendClearingBoundary(std::string_view target, std::string_view scratch, const TClearingArea& area, int side, int pen);

struct TClearingPasses {
    float pitch = 0;                          // from one pass to the next
    int count = 1;
    int pen = -1;
    char mode = 'V';                          // 'V' stays within the contours' box, 'E' goes beyond (mill path)
};
// Offsets at one, two, ... times the pitch, appended to output; passFile keeps the last one.
bool ClearingPasses(std::string_view source, std::string_view output, std::string_view passFile, const TClearingPasses& passes, const TCorrectionParams& params);
bool StampClearingPasses(std::string_view source, std::string_view output, std::string_view passFile, const TClearingPasses& passes, TCorrectionParams& params);
bool ClearingPassesWithRemainder(std::string_view source, std::string_view output, std::string_view passFile, const TClearingPasses& passes, const TCorrectionParams& params);

// From VekAR11.TMP on, round after round until nothing is left; ClearingRound makes only one.
bool ClearingRounds(std::string_view output, const TClearingPasses& passes, TCorrectionParams& params);
bool ClearingRoundsWithRemainder(std::string_view output, const TClearingPasses& passes, TCorrectionParams& params);
bool ClearingRound(std::string_view output, const TClearingPasses& passes, TCorrectionParams& params);

struct TOutsideClearing {
    float limit = 0, distance = 0;            // of the first pass from the contours, as given to OffsetContours
    float pitch = 0, width = 0;
    bool withoutBoundary = false;
    int pen = -1;
};
bool ClearOutside(std::string_view output, const TClearingArea& area, const TOutsideClearing& clearing, TCorrectionParams& params);
bool ClearOutsideWithRemainder(std::string_view output, const TClearingArea& area, const TOutsideClearing& clearing, TCorrectionParams& params);

enum TConcentricFlags { ConcentricFirstOffset = 1, ConcentricToTheRight = 2 };
struct TConcentricOffsets { float distance = 0, limit = 0, pitch = 0; int flags = 0; int pen = -1; };
bool ConcentricOffsets(std::string_view source, std::string_view output, const TClearingArea& area, const TConcentricOffsets& offsets, TCorrectionParams& params);

bool StampClearing(std::string_view output, float limit, float distance, const TClearingPasses& passes, TCorrectionParams& params);
bool MillPathClearing(std::string_view source, std::string_view output, float pitch, float width, TCorrectionParams& params, int pen);

extern bool OutlineClearingRuns;              // set by the two below while they work
bool OutlineClearing(std::string_view source, std::string_view output, float distance, float width, TCorrectionParams& params, int pen);
bool OutlineClearingWithRemainder(std::string_view source, std::string_view output, float distance, float width, TCorrectionParams& params, int pen);
