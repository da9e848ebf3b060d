#include "store/contour_reversal.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "services/program_texts.h"
#include "store/extents.h"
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

// More than once round its middle at changing depths: a thread, or a hole on a ramp.
static bool IsHelix(const TVectorArray& shape, const TVectorRecord& middle, float radius)
{
    constexpr double fewestTurns = 1.25;
    constexpr float roundness = 0.01f;
    const auto depthOf = [](const TVectorRecord& r) { return +r.z; };
    if (shape.size() < 12 || std::ranges::max(shape, {}, depthOf).z == std::ranges::min(shape, {}, depthOf).z) return false;
    const auto angleOf = [&](const TVectorRecord& r) { return std::atan2(double(r.y) - middle.y, double(r.x) - middle.x); };
    double turned = 0;
    for (size_t i = 1; i < shape.size(); i++) {
        const auto &from = shape[i - 1], &to = shape[i];
        const float distance = PointDistance(to, middle);
        if (distance > radius * (1 + roundness)) return false;
        if (distance < radius * (1 - roundness) || PointDistance(from, middle) < radius * (1 - roundness)) continue;
        turned += std::abs(std::remainder(angleOf(to) - angleOf(from), 2 * Pi));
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

static bool Reverse(TVectorArray& records, const std::set<int>& objectsThatStay, bool mirrored)
{
    TVectorArray reversed;
    reversed.reserve(records.size());
    bool inPath = false, objectStays = false, allReversed = true;
    for (auto r = records.begin(); r != records.end();) {
        if (r->kind == KindContour) objectStays = objectsThatStay.contains(ObjectNumberOfZ(r->z));
        if (r->kind == KindPathHead || r->kind == KindPathEnd) inPath = r->kind == KindPathHead;
        const auto end = StartsShape(*r) ? records.begin() + ptrdiff_t(ShapeEnd(records, size_t(r - records.begin()))) : r + 1;
        TVectorArray shape(r, end);
        if (end - r > 1 && !(mirrored && RestoreHelix(shape))) {
            const bool stays = inPath || ComesBackDeeper(shape);
            allReversed &= !stays;
            if (!stays && !objectStays) shape = ReversedShape(shape);
        }
        reversed.insert(reversed.end(), shape.begin(), shape.end());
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

void TellNotAllReversed() { ErrorBoxText(TextLines({76, 6181})); }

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
