// Contours become the path of a tool that cuts along them.
#pragma once
#include "machining/machined_path.h"

void MillContourCommand();                    // 701 and 797
void PathAsDrawnCommand();                    // 798: the contours themselves are the path
bool RerunContourMilling();                   // the contours of SelectionFile with the settings of the block; true: there is a path

struct TMilledAreas {
    TVectorArray points;
    TMachinedPath path;
    TUnmilled staying;
    bool complete = false;
};
TMilledAreas MillAreas(const TClassifiedContours& areas, const TContourMillingParams& params, const TToolRecord& tool);
std::string WhatIsMilled(const TContourMillingParams& params);             // as in "3 mm deep: cuts the part out"
