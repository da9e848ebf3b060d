#include "reliefobjects/kernels/distance_fill.h"

#include "relief/gap_filling.h"
#include "relief/scan_lines.h"
#include "reliefobjects/kernels/cell_fill.h"
#include "reliefobjects/kernels/contour_distance.h"

namespace {

// The distance is (weight * mean of 1 / squared distance to the power) to the -root.
struct TBlend { int power; double weight, root; };
constexpr TBlend Blends[] = {
    {2, 1, 0.25}, {3, 1, 0.25}, {4, 16, 0.25}, {1, 1, 0.5}, {4, 1, 0.125}, {4, 16, 0.125}, {3, 1, 0.125}, {2, 1, 0.125}, {4, 1, 0.0625},
};

TVectorArray InShortLines(std::span<const TVectorRecord> contours, double step)
{
    constexpr int mostPieces = 100'000;       // of a line that runs far beyond any grid
    TVectorArray points;
    for (const auto& polyline : SplitIntoPolylines(contours)) {
        points.push_back(polyline.front());
        for (size_t i = 1; i < polyline.size(); i++) {
            const auto& from = polyline[i - 1];
            const double dx = polyline[i].x - from.x, dy = polyline[i].y - from.y, longer = std::max(std::abs(dx), std::abs(dy));
            const int pieces = longer > 0 ? int(std::min<double>(longer / step, mostPieces)) + 1 : 0;
            for (int k = 1; k <= pieces; k++) points.push_back({KindPoint, float(from.x + dx * k / pieces), float(from.y + dy * k / pieces), 0});
        }
    }
    return points;
}

void ScaleAboveZero(TReliefGrid& grid, double height)
{
    const int16_t highest = std::ranges::max(grid.cells);
    if (highest <= 0) return;
    const double factor = height / grid.header.ZFactor / highest;
    for (auto& cell : grid.cells)
        if (cell > 0) cell = CellOfRaw(cell * factor);
}

}  // namespace

bool FillContoursByDistance(TReliefGrid& grid, std::span<const TVectorRecord> contours, const TProfileTable& profile, const TDistanceFill& how)
{
    if (grid.empty() || !(profile.length > 0)) return true;
    TVectorArray outline(contours.begin(), contours.end());
    UnmarkLineRecords(outline);
    auto box = PointListBox(outline);

    const int method = how.method & 3;
    const auto blendCode = size_t(method == DistanceAveraged ? how.method >> 4 : 0);
    const auto& blend = Blends[blendCode < std::size(Blends) ? blendCode : 0];
    const TContourDistance distances(method == DistanceAveraged ? InShortLines(outline, grid.header.SpacingX) : outline);
    const auto heightAt = [&](double x, double y) {
        const double distance = method <= DistanceNearest ? distances.nearest(x, y, profile.length)
                                                          : std::pow(blend.weight * distances.meanCloseness(x, y, blend.power), -blend.root);
        return ProfileHeightAt(profile, float(std::min<double>(distance, profile.length))) + how.baseHeight;
    };

    if (how.around) AppendFrameRectangle(outline, box, grid.header);
    if (!FillInside(grid, outline, heightAt, how.columnStep)) return false;
    if (method == DistanceAveraged) ScaleAboveZero(grid, how.baseHeight + profile.endHeight);
    if (how.columnStep > 1) {
        FillReliefGridGaps(grid, how.columnStep);
        FillReliefGridColumnGaps(grid, how.columnStep);
    }
    return true;
}
