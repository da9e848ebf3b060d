#include "store/contour_reversal.h"

#include <algorithm>
#include <set>

#include "store/file_contents.h"
#include "store/object_properties.h"
#include "store/passes.h"
#include "store/plane_geometry.h"

static bool StartsShape(const TVectorRecord& r) { return r.kind == KindContour || r.kind == KindContour28 || StartsGroupShape(r); }

static size_t ShapeEnd(const TVectorArray& records, size_t first)
{
    const size_t last = ElementEnd(records, first);
    return size_t(std::find_if(records.begin() + ptrdiff_t(first) + 1, records.begin() + ptrdiff_t(last), StartsGroupShape) - records.begin());
}

static bool Reverse(TVectorArray& records, const std::set<int>& objectsThatStay)
{
    TVectorArray reversed;
    reversed.reserve(records.size());
    bool inPath = false, objectStays = false, allReversed = true;
    for (auto r = records.begin(); r != records.end();) {
        if (r->kind == KindContour) objectStays = objectsThatStay.contains(ObjectNumberOfZ(r->z));
        if (r->kind == KindPathHead) inPath = true, allReversed = false;
        if (r->kind == KindPathEnd) inPath = false;
        const auto end = inPath || !StartsShape(*r) ? r + 1 : records.begin() + ptrdiff_t(ShapeEnd(records, size_t(r - records.begin())));
        const bool stays = end - r == 1 || ComesBackDeeper({r, end}) || SlopesOneWay({r, end});
        allReversed &= end - r == 1 || !stays;
        const auto shape = stays || objectStays ? TVectorArray(r, end) : ReversedShape({r, end});
        reversed.insert(reversed.end(), shape.begin(), shape.end());
        r = end;
    }
    records = std::move(reversed);
    return allReversed;
}

bool ReverseEachContour(TVectorArray& records) { return Reverse(records, {}); }

bool ReverseMirroredContours(TVectorArray& records)
{
    std::set<int> reliefObjects;
    for (const auto& [number, line] : ReadAllObjectProperties())
        if (const int kind = KindOfPropertyLine(line); kind > ObjectPocket && kind != ObjectNone) reliefObjects.insert(number);
    return Reverse(records, reliefObjects);
}

// A line's depth is that of its end, so it moves to the other end. At its start a stroke has two records: the start and a line's end there.
TVectorArray ReversedShape(TVectorArray shape)
{
    const auto feeds = TakeFeeds(shape);                   // a slower end stays at the end
    const auto start = shape.front(), last = shape.back();
    TVectorArray reversed{{start.kind, last.x, last.y, start.z}};
    if (shape.size() > 1) {
        if (last.kind == KindLine) reversed.push_back(last);
        reversed.insert(reversed.end(), shape.rbegin() + 1, shape.rend() - 1);
        const auto second = shape[1];
        if (second.kind == KindPoint || !SamePoint(start, second)) reversed.push_back({second.kind, start.x, start.y, second.z});
    }
    PutFeedsBack(reversed, feeds);
    return reversed;
}
