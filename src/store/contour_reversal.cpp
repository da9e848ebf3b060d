#include "store/contour_reversal.h"

#include <algorithm>
#include <span>

#include "store/file_contents.h"
#include "store/plane_geometry.h"

static bool StartsShape(const TVectorRecord& r) { return r.kind == KindContour || r.kind == KindContour28 || StartsGroupShape(r); }
static bool GoesOn(const TVectorRecord& r) { return (r.kind == KindPoint && !StartsGroupShape(r)) || r.kind == KindLine; }

// A line's depth is that of its end, so it moves to the other end. At its start a stroke has two records: the start and a line's end there.
static void AppendReversed(TVectorArray& out, std::span<const TVectorRecord> shape)
{
    const auto start = shape.front(), last = shape.back();
    out.push_back({start.kind, last.x, last.y, start.z});
    if (shape.size() == 1) return;
    if (last.kind == KindLine) out.push_back(last);
    out.insert(out.end(), shape.rbegin() + 1, shape.rend() - 1);
    const auto second = shape[1];
    if (second.kind == KindPoint || !SamePoint(start, second)) out.push_back({second.kind, start.x, start.y, second.z});
}

bool ReverseEachContour(TVectorArray& records)
{
    TVectorArray reversed;
    reversed.reserve(records.size());
    bool inPath = false, hadPaths = false;
    for (auto r = records.begin(); r != records.end();) {
        if (r->kind == KindPathHead) inPath = hadPaths = true;
        if (r->kind == KindPathEnd) inPath = false;
        const auto end = inPath || !StartsShape(*r) ? r + 1 : std::find_if_not(r + 1, records.end(), GoesOn);
        if (end - r > 1) AppendReversed(reversed, {r, end});
        else reversed.push_back(*r);
        r = end;
    }
    records = std::move(reversed);
    return !hadPaths;
}
