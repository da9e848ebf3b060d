#include "documents/milled_lines.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <optional>

#include "documents/path_sources.h"
#include "documents/tool_cuts.h"
#include "store/extents.h"
#include "tools/path_file_tools.h"

static constexpr float OfContour = -1;        // in place of a cutter's radius
static constexpr double Touch = 0.05;

void TMilledLines::add(const TVectorRecord& from, const TVectorRecord& to, float radius)
{
    const double beside = SamePoint(from, to) ? Touch : 0;           // a point is a short line
    lines.push_back({from.x, from.y - beside, to.x, to.y + beside});
    radii.push_back(radius);
    widest = std::max(widest, radius);
}

void TMilledLines::addContours(TVectorArray contours)
{
    PenUpPointsToStarts(contours);
    for (size_t i = 1; i < contours.size(); i++)
        if (IsLineTo(contours[i])) add(contours[i - 1], contours[i], OfContour);
}

// What contours were milled is recorded. Where it isn't, and where lines were followed or holes were set, the ways tell.
TMilledLines::TMilledLines(std::span<const TVectorArray> layers, const TVectorArray& others)
{
    addContours(others);
    for (const auto& layer : layers)
        for (const auto& [tool, record] : CollectPathTools(layer)) {
            const auto start = layer.begin() + record;
            const TVectorArray path(start, std::ranges::find(start, layer.end(), KindPathEnd, &TVectorRecord::kind));
            auto source = SourceOfPath(layer, size_t(record));
            const bool isPocket = source && source->isMadeBy(CommandHatch) && tool.FWi == 0;
            if (tool.PathKind == FamilyLines && !isPocket) source.reset();                 // shaded areas may be cut out, too
            const auto moved = source ? source->contoursOf(path) : std::nullopt;
            if (source && !source->isPlaced()) addContours(source->contours());
            if (moved && !source->isPlaced()) addContours(*moved);
            if (moved && (source->runsBesideContours() || source->settings().ClearingMethod != ClearingNone)) continue;      // rows of a floor tell nothing
            VisitCuts(path, [&](const TToolRecord& t, const TCut& cut) { add(cut.from, cut.to, RadiusOf(t)); });
            if (tool.PathKind != FamilyHoles) continue;
            for (const auto& [first, last] : ElementsOf(path)) {               // a point in the middle became the hole
                const auto [low, high] = VectorArrayExtents({path.begin() + first, path.begin() + last});
                const TVectorRecord middle{KindPoint, std::midpoint(+low.x, +high.x), std::midpoint(+low.y, +high.y)};
                add(middle, middle, OfContour);
            }
        }
    if (!lines.empty()) grid = std::make_unique<TLineGrid>(lines);
}

// A path was made from the line, or the nearest one across the place runs on it or as far beside it as the cutter's edge. Others are rows of
// an area: what is engraved into its floor has no path of its own.
bool TMilledLines::reach(double x, double y, double acrossX, double acrossY) const
{
    const double half = widest * 1.2 + 4 * Touch;
    const TPlaneLine across{x - acrossX * half, y - acrossY * half, x + acrossX * half, y + acrossY * half};
    double nearest = half, radius = 0;
    const bool liesThere = grid->visitCells(across, [&](int cell) {
        for (const int line : grid->linesIn(cell)) {
            const auto crossing = CrossingOf(across, lines[line]);
            if (!crossing || crossing->onSecond < -1e-6 || crossing->onSecond > 1 + 1e-6) continue;
            const double distance = std::abs(crossing->onFirst * 2 - 1) * half;
            if (distance <= Touch) return true;
            if (radii[line] != OfContour && distance < nearest) nearest = distance, radius = radii[line];
        }
        return false;
    });
    return liesThere || std::abs(nearest - radius) <= radius * 0.15 + 2 * Touch;
}

bool TMilledLines::hold(std::span<const TVectorRecord> drawn) const
{
    if (!grid) return false;
    TVectorArray shapes(drawn.begin(), drawn.end());
    PenUpPointsToStarts(shapes);
    double whole = 0, milled = 0;
    for (const auto& [first, last] : ElementsOf(shapes)) {
        const auto shape = std::span(shapes).subspan(first, last - first);
        TVectorRecord from = shape[0];
        for (const auto& to : shape.subspan(1)) {
            if (!IsLineTo(to)) continue;
            const double length = std::max<double>(PointDistance(from, to), SamePointDistance);
            constexpr int mostPlaces = 20;
            const int places = std::min(1 + int(length), mostPlaces);
            const bool isPoint = length <= SamePointDistance;
            const double alongX = isPoint ? 0 : (to.x - from.x) / length, alongY = isPoint ? 1 : (to.y - from.y) / length;
            whole += length;
            for (int i = 0; i < places; i++) {
                const double at = (i + 0.5) / places;
                if (reach(std::lerp(+from.x, +to.x, at), std::lerp(+from.y, +to.y, at), -alongY, alongX)) milled += length / places;
            }
            from = to;
        }
    }
    return milled > whole / 2;
}

TVectorArray TMilledLines::without(const TVectorArray& layer) const
{
    TVectorArray rest;
    size_t taken = 0;
    const auto take = [&](size_t first, size_t last) { rest.insert(rest.end(), layer.begin() + first, layer.begin() + last); };
    for (const auto& [begin, end] : StretchesWithoutTool(layer)) {
        const auto stretch = std::span(layer).subspan(begin, end - begin);
        for (const auto& [first, last] : ElementsOf(stretch)) {
            TVectorArray shapes(stretch.begin() + first, stretch.begin() + last), left;
            PenUpPointsToStarts(shapes);       // of a group
            for (const auto& [from, to] : ElementsOf(shapes))
                if (!hold(std::span(shapes).subspan(from, to - from))) left.insert(left.end(), shapes.begin() + from, shapes.begin() + to);
            if (left.size() == shapes.size()) continue;
            take(taken, begin + first);
            rest.insert(rest.end(), left.begin(), left.end());
            taken = begin + last;
        }
    }
    take(taken, layer.size());
    return rest;
}
