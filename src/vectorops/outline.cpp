#include "vectorops/outline.h"

#include <cmath>

#include "store/elements.h"
#include "store/line_grid.h"
#include "store/plane_geometry.h"
#include "ui/widgets/fields.h"

namespace {

constexpr double Touching = 0.0002;           // a line that ends this near to another one meets it

bool PassesBox(const TPlaneLine& line, const TBox& box)
{
    if (std::max(line.x1, line.x2) < box.minX - Touching || std::min(line.x1, line.x2) > box.maxX + Touching) return false;
    if (std::max(line.y1, line.y2) < box.minY - Touching || std::min(line.y1, line.y2) > box.maxY + Touching) return false;
    const double dx = line.x2 - line.x1, dy = line.y2 - line.y1;
    const double aside = dx * ((box.minY + box.maxY) / 2 - line.y1) - dy * ((box.minX + box.maxX) / 2 - line.x1);
    return std::abs(aside) <= std::abs(dx) * ((box.maxY - box.minY) / 2 + Touching) + std::abs(dy) * ((box.maxX - box.minX) / 2 + Touching);
}

bool LiesOn(double share, const TPlaneLine& line)
{
    const double beyond = std::max(-share, share - 1);
    return beyond <= 0 || beyond * Length(line.x2 - line.x1, line.y2 - line.y1) <= Touching;
}

}  // namespace

TOutline::TOutline(std::span<const TVectorRecord> records)
{
    std::vector<int> firstEdges;
    for (size_t i = 0; i < records.size(); i++) {
        const auto& r = records[i];
        if (!BeginsContour(r) && !DrawsLine(r)) continue;
        const int edge = int(edges.size());
        if (BeginsContour(r) || edges.empty()) firstEdges.push_back(edge);
        else edges.back().next = edge;
        edges.push_back({.start = {r.x, r.y}, .next = edge});
        recordOfEdge.push_back(int(i));
    }
    firstEdges.push_back(int(edges.size()));
    if (!edges.empty()) tree = BuildEdgeTree(edges, firstEdges);
}

template <class TWanted, class TVisit>
void TOutline::visitLines(TPlanePoint near, TWanted wanted, TVisit visit) const
{
    if (edges.empty()) return;
    VisitEdges(tree, near, wanted, [&](int edge) {
        const auto next = size_t(edges[edge].next);
        visit(edges[edge].start, edges[next].start, recordOfEdge[next]);
    });
}

std::vector<TOutline::TCrossing> TOutline::crossingsLeftOf(double x, double y) const
{
    std::vector<TCrossing> found;
    const auto wanted = [&](const TBox& box) { return box.minX < x && box.minY <= y && box.maxY >= y; };
    visitLines({x, y}, wanted, [&](TPlanePoint a, TPlanePoint b, int record) {
        if ((a.y < y) == (b.y < y)) return;   // a point at the very height counts as above it
        const double at = a.x + (y - a.y) / (b.y - a.y) * (b.x - a.x);
        if (at < x) found.push_back({at, record});
    });
    return found;
}

bool TOutline::contains(double x, double y) const { return crossingsLeftOf(x, y).size() % 2 == 1; }

double TOutline::distance(double x, double y, double limit) const
{
    const auto foot = nearest(x, y, limit);
    return foot ? foot->distance : limit;
}

std::optional<TOutline::TFoot> TOutline::nearest(double x, double y, double limit) const
{
    std::optional<TFoot> nearest;
    const auto wanted = [&](const TBox& box) {
        const double dx = std::max({0.0, box.minX - x, x - box.maxX}), dy = std::max({0.0, box.minY - y, y - box.maxY});
        return dx * dx + dy * dy < limit * limit;
    };
    visitLines({x, y}, wanted, [&](TPlanePoint a, TPlanePoint b, int record) {
        const double dx = b.x - a.x, dy = b.y - a.y, squared = dx * dx + dy * dy;
        const double share = squared > 0 ? std::clamp(((x - a.x) * dx + (y - a.y) * dy) / squared, 0.0, 1.0) : 0;
        const TFoot foot{a.x + share * dx, a.y + share * dy, Length(a.x + share * dx - x, a.y + share * dy - y), share, record};
        if (foot.distance >= limit) return;
        limit = foot.distance;
        nearest = foot;
    });
    return nearest;
}

std::vector<TOutline::TCrossing> TOutline::crossings(const TVectorRecord& from, const TVectorRecord& to) const
{
    std::vector<TCrossing> found;
    const TPlaneLine line{from.x, from.y, to.x, to.y};
    visitLines({from.x, from.y}, [&](const TBox& box) { return PassesBox(line, box); }, [&](TPlanePoint a, TPlanePoint b, int record) {
        const TPlaneLine other{a.x, a.y, b.x, b.y};
        const auto crossing = CrossingOf(line, other);
        if (crossing && LiesOn(crossing->onFirst, line) && LiesOn(crossing->onSecond, other))
            found.push_back({std::clamp(crossing->onFirst, 0.0, 1.0), record});
    });
    std::ranges::sort(found, {}, &TCrossing::at);
    return found;
}

// --- cutting -------------------------------------------------------------------------------------

namespace {

// The start behind a cut is written when a line follows it, so that no piece is a mere point.
class TPieceWriter {
public:
    TVectorArray records;

    void start(const TVectorRecord& r)
    {
        records.push_back({KindContour, r.x, r.y, r.kind == KindContour ? r.z : 0});
        last = records.back();
        cutAtLast = hasLength = false;
    }
    void lineTo(const TVectorRecord& r)
    {
        const bool moves = !SamePoint(r, last);
        if (cutAtLast && !moves && r.z == last.z) return;
        if (cutAtLast) {
            const auto cut = last;
            start({KindContour, cut.x, cut.y, 0});
            if (r.kind == KindLine) records.push_back({KindLine, cut.x, cut.y, cut.kind == KindLine ? cut.z : r.z});
        }
        records.push_back(last = r);
        hasLength |= moves;
    }
    void cutAt(const TVectorRecord& r)
    {
        if (!SamePoint(r, last)) lineTo(r);
        cutAtLast = hasLength;
    }

private:
    TVectorRecord last;
    bool cutAtLast = false, hasLength = false;
};

}  // namespace

TVectorRecord PointAlongWithDepth(const TVectorRecord& from, const TVectorRecord& to, double share)
{
    const auto point = PointAlong(from, to, share);
    return {to.kind, point.x, point.y, from.kind == KindLine && to.kind == KindLine ? float(std::lerp(+from.z, +to.z, share)) : to.z};
}

std::optional<TVectorArray> CutLines(std::span<const TVectorRecord> records, const TCutsOfLine& cutsOf)
{
    TPieceWriter pieces;
    std::optional<size_t> previous;
    for (size_t i = 0; i < records.size(); i++) {
        if (i % 1024 == 1023 && EscPressed()) return {};
        const auto& r = records[i];
        if (!BeginsContour(r) && !DrawsLine(r)) {
            pieces.records.push_back(r);
            continue;
        }
        if (BeginsContour(r) || !previous) {
            pieces.start(r);
        } else {
            for (const auto& cut : cutsOf(*previous, i)) pieces.cutAt(PointAlongWithDepth(records[*previous], r, cut.at));
            pieces.lineTo(r);
        }
        previous = i;
    }
    return std::move(pieces.records);
}
