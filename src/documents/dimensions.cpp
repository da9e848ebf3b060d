#include "documents/dimensions.h"

#include <algorithm>
#include <cmath>

#include "documents/contours_within.h"
#include "paths/offset_cells.h"
#include "store/plane_geometry.h"

namespace {

constexpr double LongestMark = 8;
struct TSide { TVectorRecord from, to; };

// Between two arrow heads, which both have a line on either side of it.
std::vector<TSide> DimensionLines(const TKnownContours& drawn)
{
    std::vector<TSide> sides, barbs;          // both ways
    for (const auto& contour : drawn)
        for (size_t i = 1; i < contour.places.size(); i++) {
            const auto &from = contour.places[i - 1], &to = contour.places[i];
            auto& some = PointDistance(from, to) < LongestMark ? barbs : sides;
            some.insert(some.end(), {{from, to}, {to, from}});
        }
    const auto xOf = [](const TSide& side) { return +side.from.x; };
    std::ranges::sort(barbs, {}, xOf);
    const auto hasHead = [&](const TSide& line) {
        const float x = line.to.x - line.from.x, y = line.to.y - line.from.y;
        bool onLeft = false, onRight = false;
        for (auto barb = std::ranges::lower_bound(barbs, line.from.x - float(ContourSlack), {}, xOf); barb != barbs.end(); ++barb) {
            if (barb->from.x > line.from.x + ContourSlack) break;
            if (PointDistance(barb->from, line.from) > ContourSlack) continue;
            const float barbX = barb->to.x - barb->from.x, barbY = barb->to.y - barb->from.y;
            const float along = x * barbX + y * barbY, aside = x * barbY - y * barbX;
            if (along > std::abs(aside)) (aside > 0 ? onLeft : onRight) = true;
        }
        return onLeft && onRight;
    };
    std::erase_if(sides, [&](const TSide& side) { return !hasHead(side) || !hasHead({side.to, side.from}); });
    return sides;
}

double SizeOf(const TKnownContour& contour) { return std::max(contour.right - contour.left, contour.top - contour.bottom); }

}  // namespace

TKnownContours MarksOfDimensions(const TKnownContours& drawn)
{
    constexpr double farthest = 1.5;          // from the line, in their own size
    const auto lines = DimensionLines(drawn);
    if (lines.empty()) return {};
    auto parts = drawn, marks = drawn;
    std::erase_if(parts, [](const TKnownContour& shape) { return !IsClosed(shape) || SizeOf(shape) < LongestMark; });
    std::erase_if(marks, [&](const TKnownContour& mark) {
        const auto isNear = [&](const TSide& line) {
            return DistanceToLine({mark.x, mark.y}, {line.from.x, line.from.y}, {line.to.x, line.to.y}) < farthest * SizeOf(mark);
        };
        return SizeOf(mark) > LongestMark || IsDisc(mark) || LiesWithinSome(parts, mark) || std::ranges::none_of(lines, isNear);
    });
    return marks;
}
