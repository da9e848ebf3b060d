// The menu of what one tool does to the selection in depth passes: cut-outs, pockets, holes, threads and countersinks.
#pragma once
#include "machining/hole_jobs.h"

void MachiningMenuCommand();                  // 857 and 861
// Of what lies in VekAR1.TMP, as its line of the menu makes it. Empty: it failed or was stopped.
TVectorArray PathOfHoles(const THoleJob& job);
