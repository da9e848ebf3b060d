#include "reliefmachining/exchange/closed_stl.h"

#include <array>
#include <unordered_map>

namespace {

struct TNode { int column, row; };

std::array<TNode, 4> CornersOf(const TGridRectangle& r) { return {{{r.left, r.top}, {r.right, r.top}, {r.right, r.bottom}, {r.left, r.bottom}}}; }

class TCornerNet {
public:
    TCornerNet(const TReliefGrid& relief, std::span<const TGridRectangle> rectangles) : grid(relief), isCorner(relief.cells.size())
    {
        for (const auto& rectangle : rectangles)
            for (const auto corner : CornersOf(rectangle)) isCorner[indexOf(corner)] = true;
    }

    // The corners of other rectangles on an edge, from its start to its end.
    std::vector<TNode> cornersBetween(TNode from, TNode to) const
    {
        const auto sign = [](int value) { return (value > 0) - (value < 0); };
        const int across = sign(to.column - from.column), down = sign(to.row - from.row);
        std::vector<TNode> found;
        for (TNode node{from.column + across, from.row + down}; indexOf(node) != indexOf(to); node = {node.column + across, node.row + down})
            if (isCorner[indexOf(node)]) found.push_back(node);
        return found;
    }

    void tieToEdges(const TGridRectangle& rectangle)
    {
        const auto corners = CornersOf(rectangle);
        for (size_t i = 0; i < corners.size(); i++)
            for (const auto node : cornersBetween(corners[i], corners[(i + 1) % 4])) edgeOf[indexOf(node)] = {corners[i], corners[(i + 1) % 4]};
    }

    TVectorRecord pointOf(TNode node) { return PointOfNode(grid.header, node.column, node.row, rawOf(node)); }

private:
    struct TEdge {
        TNode from, to;
        std::optional<double> raw = {};       // where the node lies on it
    };
    const TReliefGrid& grid;
    std::vector<bool> isCorner;
    std::unordered_map<size_t, TEdge> edgeOf;

    size_t indexOf(TNode node) const { return size_t(node.row) * size_t(grid.columns()) + size_t(node.column); }

    // The ends of an edge may be tied to others in turn.
    double rawOf(TNode node)
    {
        const auto tied = edgeOf.find(indexOf(node));
        if (tied == edgeOf.end()) return grid.at(node.row, node.column);
        auto& [from, to, raw] = tied->second;
        if (!raw) {
            const double share = double(node.column - from.column + node.row - from.row) / (to.column - from.column + to.row - from.row);
            raw = std::lerp(rawOf(from), rawOf(to), share);
        }
        return *raw;
    }
};

// A right triangle, fanned out to the corners on its second leg and then to those on its first.
void EmitFan(TCornerNet& net, TNode first, TNode rightAngle, TNode last, const TTakeFacet& take)
{
    const auto emit = [&](TNode a, TNode b, TNode c) { take(net.pointOf(a), net.pointOf(b), net.pointOf(c)); };
    for (const auto node : net.cornersBetween(last, rightAngle)) {
        emit(first, node, last);
        last = node;
    }
    for (const auto node : net.cornersBetween(first, rightAngle)) {
        emit(node, last, first);
        first = node;
    }
    emit(first, rightAngle, last);
}

}  // namespace

void EmitFacets(const TReliefGrid& grid, std::span<const TGridRectangle> rectangles, TFacetSeams seams, const TTakeFacet& take)
{
    TCornerNet net(grid, rectangles);
    if (seams == SeamsClosed)
        for (const auto& rectangle : rectangles) net.tieToEdges(rectangle);
    for (const auto& rectangle : rectangles) {
        const auto [a, b, c, d] = CornersOf(rectangle);
        if (seams == SeamsConnected) {
            EmitFan(net, a, d, c, take);
            EmitFan(net, c, b, a, take);
        } else {
            take(net.pointOf(a), net.pointOf(c), net.pointOf(b));
            take(net.pointOf(a), net.pointOf(d), net.pointOf(c));
        }
    }
}
