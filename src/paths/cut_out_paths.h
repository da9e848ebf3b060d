// One contour cut out or cleared as a pocket in depth passes. With a tool that has a finishing share the passes keep away from
// the wall, and a last one cuts it clean.
#pragma once
#include "paths/cut_out_settings.h"
#include "paths/offset_clearing.h"
#include "paths/ramps_and_tabs.h"
#include "services/tool_record.h"

struct TCutOutJob {
    TCutOutParams settings;
    TToolRecord tool;                         // with its infeed in STi
    float radius = 0;                         // by which it keeps away from the contour
    int pen = -1;
    bool withApproach = true;                 // the finishing contour is reached and left on curves
    bool startsAtTop = false;                 // the contours of a pocket
};
TTabbedPasses PassesOf(const TToolRecord& tool, const TCutOutParams& settings);        // down to the tool's depth, without tabs

// Nothing comes back when it fails or is stopped, with ErrorCode; 100: the tool has no room.
TPathBeside CutOutPath(const TVectorArray& contour, bool inside, const TCutOutJob& job);
TPathBeside PocketPath(const TVectorArray& contour, const TCutOutJob& job);
