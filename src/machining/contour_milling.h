// Contours become the path of a tool that cuts along them.
#pragma once
#include <vector>

#include "documents/known_contours.h"
#include "machining/machined_path.h"
#include "paths/milling_params.h"

void MillContourCommand();                    // 701 and 797
void PathAsDrawnCommand();                    // 798: the contours themselves are the path
bool RerunContourMilling();                   // the contours of VekAR1.TMP with the settings of the block; true: there is a path

bool FollowContours(const TContourMillingParams& params, const std::optional<TToolRecord>& tool = {});      // those of VekAR1.TMP, as "As drawn" does

// The holes of parts that their cutter doesn't get into, by sizes: they are drilled after it, as deep as their part. Those of a selection return to
// their layer first.
std::vector<TKnownContours> LeaveDrilledOut(const TContourMillingParams& params);
void DrillThose(const std::vector<TKnownContours>& leftOut, float part);

// What is sunk up to the edge of its part runs out there: the cutter leaves corners at walls alone.
TVectorArray WithRunOut(TVectorArray sunk, const TToolRecord& tool);

enum TShapesInPocket { NotSettled, AreIslands, AreHoles };
TShapesInPocket AskAboutShapesInPocket(const TVectorArray& shapes);

// Beside the contours of VekAR1.TMP, into a path that is noted so that it can be milled again with other settings.
struct TMilledSelection {
    TVectorArray points;
    TMachinedPath path;
    bool complete = false;
};
TMilledSelection MillSelection(const TContourMillingParams& params, const TToolRecord& tool);
