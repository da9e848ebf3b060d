// The paths of an NC program: walks the records of the path file between the program's head and end.
#pragma once
#include "post/writer.h"

// Marks in path files, besides those of vector_records.h.
enum TPathMark : uint8_t {
    KindPanelEnd = 130,
    KindAngles = 131,                          // of the A and B axes, radians
    KindTurn = 132,                            // x degrees of the rotary axis, y the panel's own zero
    KindPanelStart = 134,                      // its centre
};

constexpr bool IsMove(const TVectorRecord& r)
{
    return r.kind == KindPoint || r.kind == KindLine || r.kind == KindContour || r.kind == KindPenUp || r.kind == KindContour28;
}

void WritePathBody(TNcBlockWriter& nc);        // ErrorCode is 1 when the user breaks it off
