// Arcs in the XY plane, from CurrentPos around a centre to an end point.
#pragma once
#include "post/writer.h"

// The centre's z is the direction: 0 clockwise, anything else counter-clockwise.
void WriteArcBlock(TNcBlockWriter& nc, const TVectorRecord& centre, const TVectorRecord& end, float feed);
