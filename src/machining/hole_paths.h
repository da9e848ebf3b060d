// The path that each line of the menu of cut-outs, pockets and holes makes of what lies in VekAR1.TMP.
#pragma once
#include "machining/hole_jobs.h"

TVectorArray PathOfHoles(const THoleJob& job);             // empty: it failed or was stopped

TVectorArray CentresOf(const TVectorArray& drawn);
// A screw's head and its hole are often drawn as two circles.
struct TScrewHoles { TVectorArray outer, inner; };
TScrewHoles ScrewHolesIn(const TVectorArray& drawn);
float WayAround(const THoleJob& job);         // the radius on which the cutter goes round a hole
