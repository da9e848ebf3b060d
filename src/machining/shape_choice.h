// What the shapes in VekAR1.TMP are to be: parts, openings, engravings or raised.
#pragma once
#include "machining/usual_shapes.h"
#include "paths/milling_params.h"
#include "store/tool_table.h"

// For the shapes in VekAR1.TMP, from what is drawn and milled around them: what has a path is made anew as before, openings lie in a part
// that was cut out, and outlines go round other shapes. Where nothing tells, what the user chose last stays. A cutter that is too wide for an
// opening gives way to one of the list that isn't. Back comes how wide it may be.
float ProposeMilling(TContourMillingParams& params);
TToolUse UseOfTool();                         // for these shapes

// Before shapes in VekAR1.TMP are milled. Whoever has only accepted what was proposed is asked what they are to be, unless such shapes mostly are,
// or some of this drawing were made like that. Unclear, or false: he doesn't go on.
bool SettleShapes(TContourMillingParams& params, const TContourMillingParams& proposed);

// The same, and leaves out what is to be engraved in parts that are cut out. Of drawn shapes that is asked, also where the settings aren't new.
TShapes SettleParts(TContourMillingParams& params, const TContourMillingParams& proposed, bool isNew = true);
