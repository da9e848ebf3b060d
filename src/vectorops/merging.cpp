#include "vectorops/merging.h"

#include <cmath>
#include <map>
#include <utility>

#include "paths/contours.h"
#include "paths/path_check.h"
#include "paths/path_connection.h"
#include "paths/spirals.h"
#include "services/logged_files.h"
#include "store/file_contents.h"
#include "store/layer_files.h"
#include "store/path_header.h"
#include "store/plane_geometry.h"
#include "store/point_grid.h"
#include "ui/work_area.h"
#include "vectorops/layout_files.h"

namespace {

// A piece lies wholly on one side of what has cut it, or along it. The middle of its longest line tells best.
struct TPiecePlace {
    double x, y;
    double asideX = 0, asideY = 0;            // of length 1
};

TPiecePlace PlaceOfPiece(const TVectorArray& records, size_t start)
{
    TPiecePlace place{records[start].x, records[start].y};
    double longest = 0;
    for (size_t i = start + 1, previous = start; i < records.size() && !BeginsContour(records[i]); i++) {
        if (!DrawsLine(records[i])) continue;
        const auto &from = records[std::exchange(previous, i)], &to = records[i];
        const double dx = double(to.x) - from.x, dy = double(to.y) - from.y, length = Length(dx, dy);
        if (length <= longest) continue;
        longest = length;
        place = {from.x + dx / 2, from.y + dy / 2, -dy / length, dx / length};
    }
    return place;
}

std::optional<TVectorArray> KeptPieces(const TVectorArray& records, const TOutline& cutter, const std::function<bool(const TPiecePlace&)>& stays)
{
    const auto pieces = CutLines(records, [&](size_t from, size_t to) { return cutter.crossings(records[from], records[to]); });
    if (!pieces) return {};
    TVectorArray kept;
    bool keeping = false;
    for (size_t i = 0; i < pieces->size(); i++) {
        const auto& r = (*pieces)[i];
        if (r.kind == KindContour) keeping = stays(PlaceOfPiece(*pieces, i));
        if (r.kind == KindContour || DrawsLine(r) ? keeping : IsPathHeadKind(r.kind)) kept.push_back(r);
    }
    return kept;
}

constexpr double Alongside = 0.001;           // lines that near are one

// Shapes that were drawn side by side lie a hair apart when their coordinates were rounded. Then each one's corners go onto
// the lines and corners of the other, so that both have the same line there.
TVectorArray FittedTo(TVectorArray records, const TVectorArray& others)
{
    constexpr double rounding = 0.002;        // of both, to three decimals
    const auto moveTo = [](TVectorRecord& r, double x, double y) { r.x = float(x), r.y = float(y); };
    const TPointGrid corners(others);
    const TOutline lines(others);
    for (auto& r : records) {
        if (const int corner = corners.nearest(r, rounding); corner >= 0) moveTo(r, others[corner].x, others[corner].y);
        else if (const auto foot = lines.nearest(r.x, r.y, rounding)) moveTo(r, foot->x, foot->y);
    }
    const TOutline moved(records);
    std::map<std::pair<int, double>, TVectorRecord> passed;       // by the record that ends the line, and the share of its way
    for (const auto& corner : others) {
        const auto foot = moved.nearest(corner.x, corner.y, rounding);
        if (foot && !SamePoint(corner, records[foot->record]) && !SamePoint(corner, records[foot->record - 1]))
            passed[{foot->record, foot->share}] = corner;
    }
    TVectorArray fitted;
    for (size_t i = 0; i < records.size(); i++) {
        for (auto corner = passed.lower_bound({int(i), 0}); corner != passed.end() && corner->first.first == int(i); ++corner) {
            fitted.push_back(PointAlongWithDepth(records[i - 1], records[i], corner->first.second));
            moveTo(fitted.back(), corner->second.x, corner->second.y);
        }
        fitted.push_back(records[i]);
    }
    return fitted;
}

bool BelongsToResult(TMergeKind kind, bool inFirst, bool inSecond)
{
    switch (kind) {
    case MergeUnion: return inFirst || inSecond;
    case MergeSecondWithoutFirst: return inSecond && !inFirst;
    case MergeFirstWithoutSecond: return inFirst && !inSecond;
    default: return inFirst && inSecond;
    }
}

}  // namespace

std::optional<TVectorArray> ClipToOutline(const TVectorArray& records, const TOutline& outline)
{
    auto kept = KeptPieces(records, outline, [&](const TPiecePlace& place) { return outline.contains(place.x, place.y); });
    if (kept) UpdatePathBoxes(*kept);
    return kept;
}

std::optional<TVectorArray> MergedContours(const TVectorArray& first, const TVectorArray& second, TMergeKind kind)
{
    constexpr float firstGap = 0.01f, largestGap = 40;
    auto [closed, lines] = ClassifyContours(first);
    auto [otherClosed, otherLines] = ClassifyContours(second);
    otherClosed = FittedTo(otherClosed, closed);
    const TOutline a(closed), b(otherClosed);
    if (kind == MergePunchOut) return ClipToOutline(first, b);

    // A piece stays when the result lies on one side of it alone. Where both sets have the same line, the first one's counts.
    const auto isShared = [&](const TPiecePlace& p, const TOutline& other) { return other.distance(p.x, p.y, Alongside) < Alongside; };
    const auto resultBeside = [&](const TPiecePlace& p, double distance) {
        const double x = p.x + distance * p.asideX, y = p.y + distance * p.asideY;
        return BelongsToResult(kind, a.contains(x, y), b.contains(x, y));
    };
    const auto isLimitOfFirst = [&](const TPiecePlace& p) {
        const bool inSecond = b.contains(p.x, p.y);
        return BelongsToResult(kind, true, inSecond) != BelongsToResult(kind, false, inSecond);
    };
    const auto isLimitOfSecond = [&](const TPiecePlace& p) {
        const bool inFirst = a.contains(p.x, p.y);
        return BelongsToResult(kind, inFirst, true) != BelongsToResult(kind, inFirst, false);
    };
    const auto pieces = KeptPieces(closed, b, [&](const TPiecePlace& p) {
        return isShared(p, b) ? resultBeside(p, 2 * Alongside) != resultBeside(p, -2 * Alongside) : isLimitOfFirst(p);
    });
    const auto otherPieces = KeptPieces(otherClosed, a, [&](const TPiecePlace& p) { return !isShared(p, a) && isLimitOfSecond(p); });
    const auto keptLines = KeptPieces(lines, b, isLimitOfFirst), otherKeptLines = KeptPieces(otherLines, a, isLimitOfSecond);
    if (!pieces || !otherPieces || !keptLines || !otherKeptLines) return {};
    auto merged = ConnectPathsIterative(JoinContours({*pieces, *otherPieces}), {.gap = firstGap}, largestGap).records;
    if (ErrorCode > 0) return {};
    for (const auto& open : {*keptLines, *otherKeptLines}) Append(merged, open);
    return merged;
}

TVectorArray SpiralFillInRegion(const TVectorArray& region, int color, float pitch)
{
    const auto centre = CentreOf(PlateExtents);
    float reach = 0;
    for (const auto& r : region)
        if (BeginsContour(r) || DrawsLine(r)) reach = std::max(reach, PointDistance(r, {KindPoint, centre.x, centre.y, 0}));
    TVectorArray spiral;
    const TSpiral shape{.circles = 'J', .centreX = centre.x, .centreY = centre.y, .endRadius = reach, .angleStep = Radians(-1), .radialPitch = pitch};
    if (!AppendSpiral(spiral, shape)) return {};
    const auto inside = ClipToOutline(spiral, TOutline(region)).value_or(TVectorArray{});
    if (color >= 0) DrawVectors(inside, color);
    return inside;
}
