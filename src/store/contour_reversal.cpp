#include "store/contour_reversal.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <set>
#include <span>

#include "store/extents.h"
#include "store/file_contents.h"
#include "store/object_properties.h"
#include "store/passes.h"
#include "store/plane_geometry.h"

static bool StartsShape(const TVectorRecord& r) { return r.kind == KindContour || r.kind == KindContour28 || StartsGroupShape(r); }

static size_t ShapeEnd(const TVectorArray& records, size_t first)
{
    const size_t last = ElementEnd(records, first);
    return std::find_if(records.begin() + first + 1, records.begin() + last, StartsGroupShape) - records.begin();
}

// Round its middle on a circle, more than once and at changing depths: a thread, or a hole on a ramp. It may come from within and go back there.
static bool IsHelix(const TVectorArray& shape, const TVectorRecord& middle, float radius)
{
    constexpr double fewestTurns = 1.25, longestStep = Pi / 6;
    constexpr float roundness = 0.01f;
    TVectorArray points;
    std::ranges::copy_if(shape, std::back_inserter(points), [](const auto& r) { return !ChangesFeed(r.kind); });
    const auto isOnCircle = [&](const TVectorRecord& r) { return std::abs(PointDistance(r, middle) - radius) <= radius * roundness; };
    const auto depthOf = [](const TVectorRecord& r) { return +r.z; };
    const auto first = std::ranges::find_if(points, isOnCircle), last = std::find_if(points.rbegin(), points.rend(), isOnCircle).base();
    if (first == points.end() || !std::all_of(first, last, isOnCircle)) return false;
    if (std::ranges::max(points, {}, depthOf).z == std::ranges::min(points, {}, depthOf).z) return false;
    const auto angleOf = [&](const TVectorRecord& r) { return std::atan2(double(r.y) - middle.y, double(r.x) - middle.x); };
    double turned = 0;
    for (auto r = first + 1; r != last; ++r) {
        const double step = std::abs(std::remainder(angleOf(*r) - angleOf(r[-1]), 2 * Pi));
        if (step > longestStep) return false;
        turned += step;
    }
    return turned > fewestTurns * 2 * Pi;
}

// Mirrored, a right-hand thread has become a left-hand one. About its own middle it is mirrored back.
static bool RestoreHelix(TVectorArray& shape)
{
    const auto box = VectorArrayExtents(shape);
    const TVectorRecord middle{KindPoint, (box.min.x + box.max.x) / 2, (box.min.y + box.max.y) / 2};
    if (!IsHelix(shape, middle, std::max(box.max.x - box.min.x, box.max.y - box.min.y) / 2)) return false;
    for (auto& r : shape)
        if (!ChangesFeed(r.kind)) r.x = 2 * middle.x - r.x;
    return true;
}

// At one depth, without lead-ins, ramps or slower ends: such a path may run the other way round.
static bool HasPlainRoundsAlone(const TVectorArray& records, size_t pathHead)
{
    for (size_t first = pathHead; first < records.size() && records[first].kind != KindPathEnd;) {
        if (!StartsShape(records[first])) {
            first++;
            continue;
        }
        const std::span round(records.begin() + first, records.begin() + ShapeEnd(records, first));
        const auto staysThere = [&](const TVectorRecord& r) { return !ChangesFeed(r.kind) && r.z == round.back().z; };
        if (round.size() < 4 || !SamePoint(round.front(), round.back()) || !std::ranges::all_of(round.subspan(1), staysThere)) return false;
        first += round.size();
    }
    return true;
}

static bool Reverse(TVectorArray& records, const std::set<int>& objectsThatStay, bool mirrored)
{
    TVectorArray reversed;
    reversed.reserve(records.size());
    bool pathStays = false, objectStays = false, allReversed = true;
    for (auto r = records.begin(); r != records.end();) {
        if (r->kind == KindContour) objectStays = objectsThatStay.contains(ObjectNumberOfZ(r->z));
        if (r->kind == KindPathHead || r->kind == KindPathEnd)
            pathStays = r->kind == KindPathHead && !(mirrored && HasPlainRoundsAlone(records, r - records.begin()));
        const auto end = StartsShape(*r) ? records.begin() + ShapeEnd(records, r - records.begin()) : r + 1;
        TVectorArray shape(r, end);
        if (end - r > 1 && !(mirrored && RestoreHelix(shape))) {
            const bool stays = pathStays || ComesBackDeeper(shape) || SlopesOneWay(shape);
            allReversed &= !stays;
            if (!stays && !objectStays) shape = ReversedShape(shape);
        }
        Append(reversed, shape);
        r = end;
    }
    records = std::move(reversed);
    return allReversed;
}

bool ReverseEachContour(TVectorArray& records) { return Reverse(records, {}, false); }

bool ReverseMirroredContours(TVectorArray& records)
{
    std::set<int> reliefObjects;
    for (const auto& [number, line] : ReadAllObjectProperties())
        if (const int kind = KindOfPropertyLine(line); kind > ObjectPocket && kind != ObjectNone) reliefObjects.insert(number);
    return Reverse(records, reliefObjects, true);
}

bool Mirrors(std::span<const TPointTransform> way)
{
    return std::ranges::count_if(way, [](const TPointTransform& step) { return MapOf(step).mirrors(); }) % 2 == 1;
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
