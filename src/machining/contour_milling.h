// Contours become the path of a tool that cuts along them.
#pragma once
#include "machining/machined_path.h"
#include "paths/milling_params.h"

void MillContourCommand();                    // 701 and 797
void PathAsDrawnCommand();                    // 798: the contours themselves are the path
bool RerunContourMilling();                   // the contours of VekAR1.TMP with the settings of the block; true: there is a path

// For the shapes in VekAR1.TMP, from what is drawn and milled around them: what has a path is made anew as before, openings lie in a part
// that was cut out, and outlines go round other shapes. Where nothing tells, what the user chose last stays. A cutter that is too wide for an
// opening gives way to one of the list that isn't. Back comes how wide it may be.
float ProposeMilling(TContourMillingParams& params);
TToolUse UseOfTool();                         // for these shapes

// Before shapes in VekAR1.TMP are milled. Whoever has only accepted what was proposed is asked what they are to be, unless such shapes mostly are,
// or some of this drawing were made like that. False: he doesn't go on.
bool SettleShapes(TContourMillingParams& params, const TContourMillingParams& proposed);

// The same, and leaves out what is to be engraved in parts that are cut out. Of drawn shapes that is asked, also where the settings aren't new.
bool SettleParts(TContourMillingParams& params, const TContourMillingParams& proposed, bool isNew = true);

// What is sunk up to the edge of its part runs out there: the cutter leaves corners at walls alone.
TVectorArray WithRunOut(TVectorArray sunk, const TToolRecord& tool);

// Beside the contours of VekAR1.TMP, into a path that is noted so that it can be milled again with other settings.
struct TMilledSelection {
    TVectorArray points;
    TMachinedPath path;
    bool complete = false;
};
TMilledSelection MillSelection(const TContourMillingParams& params, const TToolRecord& tool);
