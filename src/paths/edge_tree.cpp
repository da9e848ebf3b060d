#include "paths/edge_tree.h"

#include <cstdint>

static void Include(TBox& box, const TBox& other)
{
    box = {std::min(box.minX, other.minX), std::min(box.minY, other.minY), std::max(box.maxX, other.maxX), std::max(box.maxY, other.maxY)};
}

// The bits of x and y take turns, so that places with near numbers lie near each other.
static uint64_t NumberOfPlace(uint32_t x, uint32_t y)
{
    uint64_t number = 0;
    for (int bit = 20; bit >= 0; bit--) number = number << 2 | (x >> bit & 1) << 1 | (y >> bit & 1);
    return number;
}

static void SortByPlace(std::vector<TEdgeTree::TRun>& runs)
{
    TBox all;
    for (const auto& run : runs) Include(all, run.box);
    const double scale = 2e6 / std::max({1e-9, all.maxX - all.minX, all.maxY - all.minY});
    std::vector<std::pair<uint64_t, size_t>> order;
    for (size_t i = 0; i < runs.size(); i++) {
        const TBox& box = runs[i].box;
        order.push_back({NumberOfPlace(uint32_t(((box.minX + box.maxX) / 2 - all.minX) * scale), uint32_t(((box.minY + box.maxY) / 2 - all.minY) * scale)), i});
    }
    std::sort(order.begin(), order.end());
    std::vector<TEdgeTree::TRun> sorted;
    for (const auto& [number, i] : order) sorted.push_back(runs[i]);
    runs = std::move(sorted);
}

TEdgeTree BuildEdgeTree(std::span<const TContourEdge> edges, std::span<const int> firstEdges)
{
    constexpr int EdgesInRun = 4;
    TEdgeTree tree{.edges = edges};
    double area = 0;
    for (size_t contour = 0; contour + 1 < firstEdges.size(); contour++)
        for (int first = firstEdges[contour]; first < firstEdges[contour + 1]; first += EdgesInRun) {
            TEdgeTree::TRun run{.first = first, .end = std::min(first + EdgesInRun, firstEdges[contour + 1])};
            for (int i = run.first; i < run.end; i++) {
                const TPlanePoint a = edges[i].start, b = edges[edges[i].next].start;
                Include(run.box, {std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x), std::max(a.y, b.y)});
                area += a.x * b.y - a.y * b.x;
            }
            tree.runs.push_back(run);
        }
    tree.freeWinding = area > 0 ? 1 : 0;
    SortByPlace(tree.runs);

    tree.levels.emplace_back();
    for (const auto& run : tree.runs) tree.levels[0].push_back(run.box);
    while (tree.levels.back().size() > 1) {
        std::vector<TBox> joined((tree.levels.back().size() + 1) / 2);
        for (size_t i = 0; i < tree.levels.back().size(); i++) Include(joined[i / 2], tree.levels.back()[i]);
        tree.levels.push_back(std::move(joined));
    }
    return tree;
}

bool IsFree(const TEdgeTree& tree, TPlanePoint p)
{
    int winding = 0;
    VisitEdges(tree, p, [&](const TBox& box) { return box.maxX >= p.x && box.minY <= p.y && box.maxY >= p.y; }, [&](int i) {
        const TPlanePoint a = tree.edges[i].start, b = tree.edges[tree.edges[i].next].start;
        if ((a.y <= p.y) == (b.y <= p.y)) return;
        if (a.x + (p.y - a.y) / (b.y - a.y) * (b.x - a.x) > p.x) winding += b.y > a.y ? 1 : -1;
    });
    return winding == tree.freeWinding;
}
