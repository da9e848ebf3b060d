// Cuts the paths of the selection or the current layer in several depth passes.
#pragma once

void CutDepthPassesCommand();                 // 83
// The same for the path in SelectionFile, in place; false: nothing has changed. Once more: with the infeed and extra depth of block 0.
bool CutDepthPassesOfPath(bool onceMore);
