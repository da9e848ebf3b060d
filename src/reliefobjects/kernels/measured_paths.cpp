#include "reliefobjects/kernels/measured_paths.h"

#include <algorithm>

#include "reliefobjects/kernels/cell_fill.h"
#include "store/plane_geometry.h"

TVectorRecord TMeasuredPath::pointAt(double position) const
{
    const auto end = size_t(std::lower_bound(positions.begin() + 1, positions.end() - 1, position) - positions.begin());
    const auto &a = points[end - 1], &b = points[end];
    const double t = std::clamp((position - positions[end - 1]) / (positions[end] - positions[end - 1]), 0.0, 1.0);
    return {KindPoint, float(a.x + t * (b.x - a.x)), float(a.y + t * (b.y - a.y)), 0};
}

std::vector<TMeasuredPath> MeasurePaths(std::span<const TVectorRecord> contours)
{
    std::vector<TMeasuredPath> paths;
    for (const auto& polyline : SplitIntoPolylines(contours)) {
        TMeasuredPath path{{polyline.front()}, {0}};
        for (const auto& point : polyline) {
            const float step = PointDistance(path.points.back(), point);
            if (!(step >= SamePointDistance)) continue;
            path.positions.push_back(path.length() + step);
            path.points.push_back(point);
        }
        if (path.points.size() > 1) paths.push_back(std::move(path));
    }
    return paths;
}
