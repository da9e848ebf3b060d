// Cuts the paths of the selection or the current layer in several depth passes.
#pragma once

void CutDepthPassesCommand();                 // 83
bool CutDepthPassesOfPath();                  // the same for the path in VekAR1.TMP, in place; false: nothing has changed
