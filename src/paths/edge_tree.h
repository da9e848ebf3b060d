// Finds the edges of contours that lie near a place: a tree of boxes over runs of neighbouring edges.
#pragma once
#include <algorithm>
#include <array>
#include <span>
#include <vector>

#include "paths/offset_cells.h"

struct TBox { double minX = 1e30, minY = 1e30, maxX = -1e30, maxY = -1e30; };

struct TEdgeTree {
    struct TRun { TBox box; int first = 0, end = 0; };
    std::span<const TContourEdge> edges;
    std::vector<TRun> runs;                   // neighbours in the plane are neighbours here
    std::vector<std::vector<TBox>> levels;    // level n + 1 joins two boxes of level n each; the last has one
    int freeWinding = 0;                      // of the places to the left of all contours
};
TEdgeTree BuildEdgeTree(std::span<const TContourEdge> edges, std::span<const int> firstEdges);     // of at least one edge

bool IsFree(const TEdgeTree& tree, TPlanePoint p);       // p lies on the left side of the contours around it

// Visits the edges of all runs whose box is wanted, near ones first. The answer for a box may change on the way.
template <class TWanted, class TVisit>
void VisitEdges(const TEdgeTree& tree, TPlanePoint near, TWanted wanted, TVisit visit)
{
    struct TNode { int level, index; };
    std::array<TNode, 64> open;               // one sibling a level waits here
    size_t waiting = 0;
    open[waiting++] = {int(tree.levels.size()) - 1, 0};
    const auto distance = [&](const TBox& box) {
        const double x = std::max({0.0, box.minX - near.x, near.x - box.maxX}), y = std::max({0.0, box.minY - near.y, near.y - box.maxY});
        return x * x + y * y;
    };
    while (waiting > 0) {
        const TNode node = open[--waiting];
        if (!wanted(tree.levels[node.level][node.index])) continue;
        if (node.level == 0) {
            const auto& run = tree.runs[node.index];
            for (int edge = run.first; edge < run.end; edge++) visit(edge);
            continue;
        }
        const auto& below = tree.levels[node.level - 1];
        int first = node.index * 2, second = first + 1;
        if (second < int(below.size())) {
            if (distance(below[second]) < distance(below[first])) std::swap(first, second);
            open[waiting++] = {node.level - 1, second};
        }
        open[waiting++] = {node.level - 1, first};
    }
}
