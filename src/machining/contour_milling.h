// Contours become the path of a tool that cuts along them.
#pragma once
#include "machining/machined_path.h"

void MillContourCommand();                    // 701 and 797
void PathAsDrawnCommand();                    // 798: the contours themselves are the path
// The contours of SelectionFile with the settings of the block. True: there is a path, and its record also has those that were too narrow for the
// earlier tool of that radius.
bool RerunContourMilling(const TVectorArray& tooNarrow = {}, float narrowFor = 0);

struct TMilledAreas {
    TVectorArray points;
    TMachinedPath path;
    TUnmilled staying;
    bool complete = false;
};
TMilledAreas MillAreas(const TClassifiedContours& areas, const TContourMillingParams& params, const TToolRecord& tool);
std::string WhatIsMilled(const TContourMillingParams& params);             // as in "3 mm deep: cuts the part out"
