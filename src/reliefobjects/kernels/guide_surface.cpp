#include "reliefobjects/kernels/guide_surface.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "relief/dialog/panel.h"
#include "reliefobjects/kernels/cell_fill.h"
#include "services/logged_files.h"
#include "store/plane_geometry.h"
#include "ui/widgets/fields.h"

namespace {

TVectorRecord Between(const TVectorRecord& from, const TVectorRecord& to, double share)
{
    const auto t = float(share);
    return {KindLine, std::lerp(from.x, to.x, t), std::lerp(from.y, to.y, t), std::lerp(from.z, to.z, t)};
}

// --- cross-lines ---

std::vector<double> WaysAlong(const TVectorArray& points)
{
    std::vector<double> ways{0};
    for (size_t i = 1; i < points.size(); i++) ways.push_back(ways.back() + PointDistance(points[i - 1], points[i]));
    return ways;
}

// The way is above 0 and not beyond the last. Gives the point there, and the index of the first one that isn't before it.
std::pair<TVectorRecord, size_t> PointAtWay(const TVectorArray& points, const std::vector<double>& ways, double way)
{
    const auto i = size_t(std::ranges::lower_bound(ways, std::min(way, ways.back())) - ways.begin());
    return {Between(points[i - 1], points[i], (way - ways[i - 1]) / (ways[i] - ways[i - 1])), i};
}

// A start has no height of its own: a line that stays there gives it one.
TVectorArray InEvenPieces(const TVectorArray& curve, const std::vector<double>& ways, int pieces)
{
    TVectorArray points{SamePoint(curve[0], curve[1]) ? curve[1] : curve[0]};
    for (int i = 1; i <= pieces; i++) points.push_back(PointAtWay(curve, ways, ways.back() * i / pieces).first);
    return points;
}

int GuideRasterCount(int raster, double longerCurve, double cellSize)      // at least two cells apart
{
    constexpr int named[] = {100, 200, 400, 800, 1600, 2500}, finest = 32767;
    const int wanted = raster < -3 ? named[2] : raster < 0 ? finest : raster < std::ssize(named) ? named[raster] : raster;
    return int(std::clamp<double>(longerCurve / (2 * cellSize), 1, wanted));
}

std::optional<TVectorRecord> CrossMiddleCurve(const TVectorArray& middle, const TVectorRecord& from, const TVectorRecord& to)
{
    for (size_t i = 1; i < middle.size(); i++) {
        const auto &a = middle[i - 1], &b = middle[i];
        if (SamePoint(a, b)) continue;
        if (const auto met = IntersectSegments(a, b, from, to)) return Between(a, b, PointDistance(a, *met) / PointDistance(a, b));
    }
    return {};
}

// --- profiles ---

float WidthOf(const TVectorArray& profile) { return profile.size() < 2 ? 0 : profile.back().x - profile.front().x; }

using TProfileHalves = std::array<TVectorArray, 2>;

TProfileHalves SplitAt(const TVectorArray& profile, const TVectorRecord& apex, size_t next)
{
    TProfileHalves halves{TVectorArray(profile.begin(), profile.begin() + next), TVectorArray{apex}};
    halves[0].push_back(apex);
    halves[1].insert(halves[1].end(), profile.begin() + next, profile.end());
    return halves;
}

// Without a marked apex: as far along the profile as that is wide. A level one would have no second half then, and is halved.
TProfileHalves SplitProfileAtApex(const TVectorArray& profile)
{
    const auto marked = std::find_if(profile.begin() + 1, profile.end() - 1, [](const TVectorRecord& r) { return r.kind == KindApex; });
    const auto ways = WaysAlong(profile);
    const auto splitAtWay = [&](double way) {
        const auto [apex, next] = PointAtWay(profile, ways, way);
        return SplitAt(profile, apex, next);
    };
    const auto halves = marked != profile.end() - 1 ? SplitAt(profile, *marked, size_t(marked - profile.begin()) + 1) : splitAtWay(WidthOf(profile));
    return std::min(WidthOf(halves[0]), WidthOf(halves[1])) > SamePointDistance ? halves : splitAtWay(ways.back() / 2);
}

TVectorArray LayProfile(const TVectorArray& profile, const TVectorRecord& from, const TVectorRecord& to, const TGuideSweep& how)
{
    const float width = std::max(WidthOf(profile), SamePointDistance), factor = how.scaleHeights ? PointDistance(from, to) / width : 1;
    TVectorArray section;
    for (const auto& point : profile) {
        section.push_back(Between(from, to, (point.x - profile.front().x) / width));
        section.back().z += point.y * factor + how.baseHeight;
    }
    return section;
}

// Only the cells that lie in it. RasterizeFacet also raises those next to it, which makes a slope of many small ones rough.
void RaiseTriangle(TReliefGrid& grid, const TVectorRecord& a, const TVectorRecord& b, const TVectorRecord& c)
{
    const auto header = grid.header;
    const double lowest = std::min({+a.y, +b.y, +c.y}), highest = std::max({+a.y, +b.y, +c.y});
    const auto rows = RowsBetween(header, lowest, highest);
    for (int row = rows.bottom; row <= rows.top; row++) {
        const double y = std::clamp(YOfRow(header, row), lowest, highest);
        TVectorRecord left{.x = HUGE_VALF}, right{.x = -HUGE_VALF};
        for (auto [from, to] : {std::pair{a, b}, {b, c}, {c, a}}) {
            if (from.y > to.y) std::swap(from, to);        // so that neighbours round alike, and leave no cell between them
            if (from.y == to.y || (y - from.y) * (y - to.y) > 0) continue;
            const auto met = Between(from, to, (y - from.y) / (double(to.y) - from.y));
            if (met.x < left.x) left = met;
            if (met.x > right.x) right = met;
        }
        if (!(left.x < right.x)) continue;
        const auto columns = ColumnsBetween(header, left.x, right.x);
        for (int column = columns.first; column <= columns.last; column++) {
            const double share = std::clamp((XOfColumn(header, column) - left.x) / (double(right.x) - left.x), 0.0, 1.0);
            RaiseCell(header, grid.at(row, column), Between(left, right, share).z);
        }
    }
}

void RaiseBetween(TReliefGrid& grid, const TVectorArray& before, const TVectorArray& section)
{
    for (size_t k = 1; k < section.size(); k++) {
        RaiseTriangle(grid, before[k - 1], before[k], section[k]);
        RaiseTriangle(grid, before[k - 1], section[k], section[k - 1]);
    }
}

}  // namespace

bool SweepGuideCurves(TReliefGrid& grid, const TGuideCurves& curves, const TVectorArray& profile, const TGuideSweep& how)
{
    const auto firstWays = WaysAlong(curves.first), secondWays = WaysAlong(curves.second);
    if (!(firstWays.back() > 0 && secondWays.back() > 0 && WidthOf(profile) > SamePointDistance)) return true;
    const int pieces = GuideRasterCount(how.raster, std::max(firstWays.back(), secondWays.back()), std::min(+grid.header.SpacingX, +grid.header.SpacingY));
    const auto first = InEvenPieces(curves.first, firstWays, pieces), second = InEvenPieces(curves.second, secondWays, pieces);
    const auto halves = SplitProfileAtApex(profile);
    auto sweep = how;
    sweep.scaleHeights = how.scaleHeights && curves.middle.size() < 2;

    const auto progress = StartPercentProgress(0, pieces);
    auto apexBefore = CrossMiddleCurve(curves.middle, first[0], second[0]);
    for (size_t i = 1; i < first.size(); i++) {
        const auto apex = CrossMiddleCurve(curves.middle, first[i], second[i]);
        if (apexBefore && apex) {
            RaiseBetween(grid, LayProfile(halves[0], first[i - 1], *apexBefore, sweep), LayProfile(halves[0], first[i], *apex, sweep));
            RaiseBetween(grid, LayProfile(halves[1], *apexBefore, second[i - 1], sweep), LayProfile(halves[1], *apex, second[i], sweep));
        } else {
            RaiseBetween(grid, LayProfile(profile, first[i - 1], second[i - 1], sweep), LayProfile(profile, first[i], second[i], sweep));
        }
        apexBefore = apex;
        StepPercentProgress(progress, double(i));
        if (EscPressed()) return Fail(ErrorAborted);
    }
    return true;
}
