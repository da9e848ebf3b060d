#include "pictures/tracing/outline_smoothing.h"

#include <algorithm>
#include <cmath>
#include <span>

namespace {

// By their reach: the weight of the point itself, then those of its neighbours on either side.
constexpr int WidestReach = 5;
constexpr struct { double sum, weights[WidestReach + 1]; } Kernels[] = {
    {1, {1}}, {4, {2, 1}}, {16, {6, 4, 1}}, {64, {22, 12, 8, 1}}, {256, {94, 50, 20, 10, 1}}, {1024, {316, 182, 93, 53, 25, 1}},
};

// The reach of each pass.
std::vector<int> ScheduleOf(int level)
{
    constexpr struct { int from; size_t passes; } widest[] = {{200, 20}, {150, 15}, {100, 10}, {50, 5}, {40, 4}, {30, 3}, {20, 2}};
    for (const auto& row : widest)
        if (level >= row.from) return std::vector(row.passes, WidestReach);
    if (level >= 14) return {2, WidestReach};
    if (level >= 2) return {std::min(level / 2, WidestReach)};
    return {};
}

// The points beside it must be there.
TTracedPoint Averaged(const TTracedPoint* point, int reach)
{
    const auto& kernel = Kernels[reach];
    double x = kernel.weights[0] * point->x, y = kernel.weights[0] * point->y;
    for (int k = 1; k <= reach; k++) {
        x += kernel.weights[k] * (point[-k].x + point[k].x);
        y += kernel.weights[k] * (point[-k].y + point[k].y);
    }
    return {x / kernel.sum, y / kernel.sum};
}

// A ring is an outline without its last point.
TTracedLine ClosedPass(const TTracedLine& ring, int reach)
{
    const size_t count = ring.size(), margin = reach;
    TTracedLine unrolled(count + 2 * margin), smooth(count);
    for (size_t i = 0; i < unrolled.size(); i++) unrolled[i] = ring[(i + margin * (count - 1)) % count];
    for (size_t i = 0; i < count; i++) smooth[i] = Averaged(&unrolled[i + margin], reach);
    return smooth;
}

// The reach shrinks towards both ends, which stay.
void OpenPass(std::span<TTracedPoint> stretch, int reach)
{
    const TTracedLine before(stretch.begin(), stretch.end());
    const int count = int(stretch.size());
    for (int i = 0; i < count; i++) stretch[i] = Averaged(&before[i], std::min({reach, (i + 1) / 2, (count - i) / 2}));
}

// Points that one pass moves beyond the threshold, and farther than their neighbours; of two alike the second.
std::vector<size_t> CornersOf(const TTracedLine& ring, double threshold)
{
    constexpr double alike = 1e-9;
    const size_t count = ring.size();
    const auto smooth = ClosedPass(ring, WidestReach);
    const auto moved = [&](size_t i) { return std::hypot(smooth[i % count].x - ring[i % count].x, smooth[i % count].y - ring[i % count].y); };
    std::vector<size_t> corners;
    for (size_t i = 0; i < count; i++)
        if (const double own = moved(i); own > threshold && own + alike >= moved(i + count - 1) && own > moved(i + 1) + alike) corners.push_back(i);
    return corners;
}

TTracedLine SmoothedBetween(TTracedLine ring, std::vector<size_t> corners, int level)
{
    const size_t first = corners.front();
    corners.push_back(first + ring.size());
    std::ranges::rotate(ring, ring.begin() + first);
    ring.push_back(ring.front());
    for (const int reach : ScheduleOf(level))
        for (size_t i = 1; i < corners.size(); i++) OpenPass(std::span(ring).subspan(corners[i - 1] - first, corners[i] - corners[i - 1] + 1), reach);
    return ring;
}

}  // namespace

TTracedLine SmoothedOutline(const TTracedLine& outline, const TOutlineSmoothing& how)
{
    constexpr float noCorners = 2;
    if (how.level <= 1 || outline.size() < 3) return outline;
    TTracedLine ring(outline.begin(), outline.end() - 1);
    if (how.cornerFactor > 0 && how.cornerFactor < noCorners)
        if (const auto corners = CornersOf(ring, how.cornerFactor); !corners.empty()) return SmoothedBetween(ring, corners, how.level);
    const double allowed = std::nearbyint(double(outline.size()) * how.factor);
    for (const int reach : ScheduleOf(int(std::min<double>(how.level, allowed)))) ring = ClosedPass(ring, reach);
    ring.push_back(ring.front());
    return ring;
}
