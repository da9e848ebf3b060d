#pragma once
#include "machining/hole_jobs.h"

void MachiningMenuCommand();                  // what is selected as cut-outs, pockets and holes
TVectorArray PathOfHoles(const THoleJob& job);             // of what lies in VekAR1.TMP, as that line of the menu makes it; empty: none does, it fails or is stopped
