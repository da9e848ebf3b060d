// The upper edge of raised contours, bevelled by a tool's flank or rounded in passes of a ball.
#pragma once
#include "paths/milling_params.h"
#include "services/tool_record.h"
#include "services/vector_records.h"

void BevelAndRoundingCommand();               // 714
// The pass of that depth, around what lies in VekAR1.TMP. Empty: it has no room.
TVectorArray EdgeAnew(const TContourMillingParams& settings, const TToolRecord& tool);
