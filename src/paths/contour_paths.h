// The way of a cutter round contours, as far beside them as its radius, and before it the way that clears the area.
#pragma once
#include "paths/offset_clearing.h"
#include "services/tool_record.h"
#include "services/vector_records.h"
#include "tools/milling_params.h"

struct TContourPaths {
    TVectorArray records;                     // the clearing first
    TVectorArray narrow;                      // contours that got none: the cutter has no room there, and the user was told
    int error = 0;                            // what failed, and the user was told
    TPreparedOffsets offsets = {};            // that they were taken from
};
// The contours have to be oriented (welding.h); open ones are closed by a straight line. When only the clearing
// fails, the paths beside the contours come back without it; when the user stops it, none do.
TContourPaths GenerateContourPaths(const TVectorArray& contours, const TContourMillingParams& params, const TToolRecord& tool);

void ReportMachiningError();                  // ReportCamError, where having no data mostly means that the tool has no room

struct TAreaClearing {
    int method = ClearingSortedLines;
    bool inside = false;                      // else up to the work frame, or over the box
    TExtentsRecord box;
    float distance = 0;                       // of the paths around the contours from them
    float spacing = 1, angle = 0;             // of lines; radians
    TClearing rings;                          // with the pen of all methods
    TCorrectionParams correction;
    float tipRadius = 0;                      // that clears the floor
};
// The paths that clear up to those around the contours, in their order. What fails is left in ErrorCode.
TVectorArray ClearingPaths(const TPreparedOffsets& offsets, const TAreaClearing& clearing, const TVectorArray& around);
