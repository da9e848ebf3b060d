// The menu of what one tool does to the selection in depth passes: cut-outs, pockets, holes, threads and countersinks.
#pragma once
#include "machining/hole_jobs.h"

void MachiningMenuCommand();                  // 857 and 861

// Nothing comes back when it fails or is stopped; the user was told.
TVectorArray CutOutPath(const TVectorArray& contour, bool inside, const THoleJob& job);
TVectorArray PocketPath(const TVectorArray& contour, const THoleJob& job);
