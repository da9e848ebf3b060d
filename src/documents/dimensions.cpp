#include "documents/dimensions.h"

#include <algorithm>
#include <cmath>

#include "documents/contours_within.h"
#include "paths/offset_cells.h"
#include "store/plane_geometry.h"

namespace {

constexpr double LongestMark = 8;
constexpr double FarthestFromEnd = 3;         // of a line that goes on a little
struct TSide { TVectorRecord from, to; };

double Along(const TSide& line, const TVectorRecord& from, const TVectorRecord& to)
{
    return ((to.x - from.x) * (line.to.x - line.from.x) + (to.y - from.y) * (line.to.y - line.from.y)) / PointDistance(line.from, line.to);
}

double Aside(const TSide& line, const TVectorRecord& from, const TVectorRecord& to)         // above 0: to the left
{
    return ((line.to.x - line.from.x) * (to.y - from.y) - (line.to.y - line.from.y) * (to.x - from.x)) / PointDistance(line.from, line.to);
}

bool IsSlash(const TKnownContour& mark, const TSide& line)             // across its start
{
    constexpr double least = 0.4;             // of it, in either direction
    if (mark.places.size() != 2 || mark.length > LongestMark) return false;
    const auto &from = mark.places[0], &to = mark.places[1];
    const bool isAslant = std::min(std::abs(Along(line, from, to)), std::abs(Aside(line, from, to))) > least * mark.length;
    return isAslant && std::abs(Aside(line, line.from, mark.within)) < ContourSlack && PointDistance(mark.within, line.from) < FarthestFromEnd;
}

// Between two arrow heads, which both have a line on either side of it, or two slashes.
std::vector<TSide> DimensionLines(const TKnownContours& drawn)
{
    std::vector<TSide> sides, barbs;          // both ways
    for (const auto& contour : drawn)
        for (size_t i = 1; i < contour.places.size(); i++) {
            const auto &from = contour.places[i - 1], &to = contour.places[i];
            auto& some = PointDistance(from, to) < LongestMark ? barbs : sides;
            some.insert(some.end(), {{from, to}, {to, from}});
        }
    auto slashes = drawn;
    std::erase_if(slashes, [](const TKnownContour& mark) { return mark.places.size() != 2 || mark.length > LongestMark; });
    const auto xOf = [](const TSide& side) { return +side.from.x; };
    std::ranges::sort(barbs, {}, xOf);
    const auto hasHead = [&](const TSide& line) {
        bool onLeft = false, onRight = false;
        for (auto barb = std::ranges::lower_bound(barbs, line.from.x - float(ContourSlack), {}, xOf); barb != barbs.end(); ++barb) {
            if (barb->from.x > line.from.x + ContourSlack) break;
            if (PointDistance(barb->from, line.from) > ContourSlack) continue;
            const double aside = Aside(line, barb->from, barb->to);
            if (Along(line, barb->from, barb->to) > std::abs(aside)) (aside > 0 ? onLeft : onRight) = true;
        }
        return (onLeft && onRight) || std::ranges::any_of(slashes, [&](const TKnownContour& mark) { return IsSlash(mark, line); });
    };
    std::erase_if(sides, [&](const TSide& side) { return !hasHead(side) || !hasHead({side.to, side.from}); });
    return sides;
}

double SizeOf(const TKnownContour& contour) { return std::max(contour.right - contour.left, contour.top - contour.bottom); }

bool IsNear(const TSide& line, const TKnownContour& mark)
{
    constexpr double farthest = 1.5;          // from the line, in their own size
    return DistanceToLine({mark.x, mark.y}, {line.from.x, line.from.y}, {line.to.x, line.to.y}) < farthest * SizeOf(mark);
}

// The figure stands beside its middle. At the ends of a compass needle there are letters.
bool IsFigureOf(const TSide& line, const TKnownContour& mark)
{
    constexpr double highest = 2, widest = 2.5;            // in the size of a sign
    const TVectorRecord middle = MidpointRecord(line.from, line.to), place{KindPoint, float(mark.x), float(mark.y)};
    const double size = SizeOf(mark), away = std::abs(Aside(line, middle, place));
    return away > size / 2 && away < highest * size && std::abs(Along(line, middle, place)) < widest * size;
}

bool EndsAtLine(const TSide& line, const TKnownContours& drawn)        // across it: the edge that is measured from
{
    constexpr double least = 0.9;             // of the other line's length
    return std::ranges::any_of(drawn, [&](const TKnownContour& other) {
        const bool isNear = other.left < line.from.x + ContourSlack && other.right > line.from.x - ContourSlack &&
                            other.bottom < line.from.y + ContourSlack && other.top > line.from.y - ContourSlack;
        if (!isNear) return false;
        return std::ranges::adjacent_find(other.places, [&](const TVectorRecord& a, const TVectorRecord& b) {
            const bool isAcross = std::abs(Aside(line, a, b)) > least * PointDistance(a, b);
            return isAcross && DistanceToLine({line.from.x, line.from.y}, {a.x, a.y}, {b.x, b.y}) < ContourSlack;
        }) != other.places.end();
    });
}

}  // namespace

TKnownContours MarksOfDimensions(const TKnownContours& drawn)
{
    const auto lines = DimensionLines(drawn);
    if (lines.empty()) return {};
    auto parts = drawn, marks = drawn;
    std::erase_if(parts, [](const TKnownContour& shape) { return !IsClosed(shape) || SizeOf(shape) < LongestMark; });
    std::erase_if(marks, [](const TKnownContour& mark) { return SizeOf(mark) > LongestMark || IsDisc(mark); });
    auto withinParts = lines;
    std::erase_if(withinParts, [&](const TSide& line) {
        const auto isFigure = [&](const TKnownContour& mark) { return IsFigureOf(line, mark); };
        return std::ranges::none_of(marks, isFigure) || !EndsAtLine(line, drawn) || !EndsAtLine({line.to, line.from}, drawn);
    });
    std::erase_if(marks, [&](const TKnownContour& mark) {
        const TVectorRecord middle{KindPoint, float(mark.x), float(mark.y)};
        const auto isNear = [&](const TSide& line) { return IsNear(line, mark); };
        const auto isPartOf = [&](const TSide& line) {
            return IsFigureOf(line, mark) || (!IsClosed(mark) && PointDistance(middle, line.from) < SizeOf(mark));
        };
        return LiesWithinSome(parts, mark) ? std::ranges::none_of(withinParts, isPartOf) : std::ranges::none_of(lines, isNear);
    });
    return marks;
}
