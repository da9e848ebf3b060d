// The way of a cutter round contours, as far beside them as its radius, and before it the way that clears the area.
#pragma once
#include "paths/milling_params.h"
#include "shell/services/tool_record.h"
#include "shell/services/vector_records.h"

// The contours have to be closed and oriented (orientation.h). Clearing paths come first. What fails is told and left in
// ErrorCode; then nothing comes back, or the paths beside the contours alone when only the clearing failed.
TVectorArray GenerateContourPaths(const TVectorArray& contours, const TContourMillingParams& params, const TToolRecord& tool);
