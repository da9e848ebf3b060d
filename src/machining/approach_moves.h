// Closed contours are entered on an arc or a ramp, where the user picks them.
#pragma once
#include "services/general_settings.h"
#include "services/tool_record.h"

enum TApproachKind { ApproachArc = 1, ApproachArcAndLeave = 2, ApproachRamp = 3, ApproachRampFromSide = 4 };
enum TApproachSide { ApproachFromRight = 1, ApproachFromLeft = 2 };

void ApproachRetractCommand();                // 853
// The contour with a lead-in to its start. Its last stretch is slower when the settings of cut-outs say so; holding tabs stay.
TVectorArray WithApproach(const TVectorArray& contour, const TGeneralSettings& settings, const TToolRecord& tool);
