// For controllers that know arcs: working moves of one depth are held back as long as they lie on one circle, and go
// out as one command. Whatever must not overtake them flushes first.
#pragma once
#include "machines/machine_interface.h"
#include "store/curve_points.h"

struct TArcBuffer {
    enum TTest { Strict, LooserWhenFlat };    // for the middle of a move, which lies inside its circle
    TTest test = Strict;
    void (*straight)(const TMachineRecord& machine, TMoveMode mode, TMachinePoint target) = nullptr;
    void (*arc)(const TMachineRecord& machine, const TArc& arc, TMachinePoint end) = nullptr;

    float tolerance = 0;                      // 0: every move goes out at once
    TVectorArray points = {};                 // the first has been reached
    float previousChord = 0;
};

void StartArcBuffer(TArcBuffer& buffer);      // empty, with the tolerance of the general settings
void BufferArcMove(TArcBuffer& buffer, const TMachineRecord& machine, TMoveMode mode, TMachinePoint target);
void FlushArcBuffer(TArcBuffer& buffer, const TMachineRecord& machine);
