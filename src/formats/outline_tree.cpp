#include "formats/outline_tree.h"

#include <span>

TOutlineTree::TOutlineTree(std::vector<TWalkedPoint> outline) : points(std::move(outline)) { build(0, 0, points.size()); }

void TOutlineTree::build(size_t node, size_t first, size_t end)
{
    const auto own = std::span(points).subspan(first, end - first);
    TNode box;
    for (const auto& p : own)
        box = {std::min(box.minX, p.x), std::min(box.minY, p.y), std::max(box.maxX, p.x), std::max(box.maxY, p.y), std::max(box.heaviest, p.factor)};
    nodes.resize(std::max(nodes.size(), node + 1));
    nodes[node] = box;
    if (own.size() <= LeafPoints) return;

    const size_t middle = (first + end) / 2;
    const auto longerSide = box.maxX - box.minX > box.maxY - box.minY ? &TWalkedPoint::x : &TWalkedPoint::y;
    std::ranges::nth_element(own, own.begin() + (middle - first), {}, longerSide);
    build(2 * node + 1, first, middle);
    build(2 * node + 2, middle, end);
}
