// Finds among many weighted points the one that gives a place its least value, without asking them all.
#pragma once
#include <algorithm>
#include <cmath>
#include <vector>

#include "vectorops/profiles/profile_curves.h"

class TOutlineTree {
public:
    explicit TOutlineTree(std::vector<TWalkedPoint> outline);

    // Both take a distance and a weight. The bound must not exceed the value of any farther or lighter point.
    template <class TValue, class TBound>
    float least(float x, float y, float ceiling, TValue value, TBound bound) const
    {
        search(0, 0, points.size(), x, y, ceiling, value, bound);
        return ceiling;
    }

private:
    static constexpr size_t LeafPoints = 8;
    struct TNode {                            // the halves of node n are 2n + 1 and 2n + 2
        float minX = 1e30f, minY = 1e30f, maxX = -1e30f, maxY = -1e30f, heaviest = 0;
        float distance(float x, float y) const { return Distance(std::max({minX - x, 0.0f, x - maxX}), std::max({minY - y, 0.0f, y - maxY})); }
    };
    static float Distance(float dx, float dy) { return std::sqrt(dx * dx + dy * dy); }
    void build(size_t node, size_t first, size_t end);

    template <class TValue, class TBound>
    void search(size_t node, size_t first, size_t end, float x, float y, float& best, TValue value, TBound bound) const
    {
        if (end - first <= LeafPoints) {
            for (size_t i = first; i < end; i++) best = std::min(best, value(Distance(points[i].x - x, points[i].y - y), points[i].factor));
            return;
        }
        struct THalf { size_t node, first, end; float distance; };
        const size_t middle = (first + end) / 2;
        THalf halves[] = {{2 * node + 1, first, middle, nodes[2 * node + 1].distance(x, y)}, {2 * node + 2, middle, end, nodes[2 * node + 2].distance(x, y)}};
        if (halves[1].distance < halves[0].distance) std::swap(halves[0], halves[1]);
        for (const auto& half : halves)
            if (bound(half.distance, nodes[half.node].heaviest) < best) search(half.node, half.first, half.end, x, y, best, value, bound);
    }

    std::vector<TWalkedPoint> points;
    std::vector<TNode> nodes;
};
