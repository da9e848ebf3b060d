// The way of a cutter round contours, as far beside them as its radius, and before it the way that clears the area.
#pragma once
#include "paths/milling_params.h"
#include "shell/services/tool_record.h"
#include "shell/services/vector_records.h"

struct TContourPaths {
    TVectorArray records;                     // the clearing first
    int error = 0;                            // what failed, and the user was told
};
// The contours have to be oriented (orientation.h); open ones are closed by a straight line. When only the clearing
// fails, the paths beside the contours come back without it; when the user stops it, none do.
TContourPaths GenerateContourPaths(const TVectorArray& contours, const TContourMillingParams& params, const TToolRecord& tool);
