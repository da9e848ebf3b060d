// Contours become the path of a tool that cuts along them.
#pragma once

void MillContourCommand();                    // 701 and 797
void PathAsDrawnCommand();                    // 798: the contours themselves are the path
bool RerunContourMilling();                   // the contours of VekAR1.TMP with the settings of the block; true: there is a path
