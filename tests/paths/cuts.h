// What a path of records cuts: every move that isn't a start, with its depth.
#pragma once
#include "paths/contours.h"
#include "paths/shapes.h"
#include "store/plane_geometry.h"

struct TCut { TVectorRecord from, to; };

inline std::vector<TCut> CutsOf(const TVectorArray& path)
{
    std::vector<TCut> cuts;
    const TVectorRecord* from = nullptr;
    for (const auto& r : path) {
        if (IsToolRecord(r)) continue;        // a new feed is no place
        if (from && (r.kind == KindPoint || r.kind == KindLine)) cuts.push_back({*from, r});
        from = &r;
    }
    return cuts;
}

// How fast the tool goes down on its ramps at most. What is all but upright gets the plunge feed from the controller.
inline double FastestRamp(const TVectorArray& path, float feed)
{
    double fastest = 0;
    float depth = 0;                          // of flat points
    TVectorRecord from{};
    for (const auto& r : path) {
        const double down = r.z - from.z, across = PointDistance(from, r);
        if (r.kind == KindToolDepths) feed = r.x, depth = r.y;
        else if (r.kind == KindLine && down < 5 * across) fastest = std::max(fastest, feed * down / std::hypot(down, across));
        if (!IsToolRecord(r)) from = {r.kind, r.x, r.y, r.kind == KindPoint ? depth : +r.z};
    }
    return fastest;
}

inline float DeepestOf(const TVectorArray& path)
{
    float deepest = 0;
    for (const auto& r : path) deepest = std::max(deepest, r.kind == KindLine ? +r.z : 0);
    return deepest;
}

// How far from the contours the tool cuts at most.
inline double FarthestCut(const TVectorArray& path, const TVectorArray& contours)
{
    double farthest = 0;
    for (const auto& cut : CutsOf(path))
        for (const double share : {0.0, 0.25, 0.5, 0.75, 1.0})
            farthest = std::max(farthest, DistanceTo(contours, std::lerp(double(cut.from.x), double(cut.to.x), share),
                                                     std::lerp(double(cut.from.y), double(cut.to.y), share)));
    return farthest;
}
