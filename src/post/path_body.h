// The paths of an NC program: walks the records of the path file between the program's head and end.
#pragma once
#include "post/writer.h"

constexpr bool IsMove(const TVectorRecord& r)
{
    return r.kind == KindPoint || r.kind == KindLine || r.kind == KindContour || r.kind == KindPenUp || r.kind == KindContour28;
}

void WritePathBody(TNcBlockWriter& nc);        // ErrorCode is 1 when the user breaks it off
