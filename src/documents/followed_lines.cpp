#include "documents/followed_lines.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "documents/tool_cuts.h"
#include "paths/contour_areas.h"
#include "paths/contours.h"
#include "paths/hole_properties.h"
#include "paths/path_connection.h"
#include "paths/welding.h"
#include "store/elements.h"
#include "store/extents.h"
#include "store/file_contents.h"
#include "store/object_properties.h"
#include "store/plane_geometry.h"
#include "store/tool_table.h"
#include "text/scales/scale_figures.h"

// Little is left standing beside them, as their neighbours or their own turns take it away. Grooves, frames and grids are longer.
bool IsTooThick(const TToolRecord& tool, TVectorArray lines)
{
    constexpr double mostSquares = 4e6, mostGone = 0.3, beside = 1.25;
    const float radius = RadiusOf(tool), largest = 8 * radius;
    if (!IsCutter(tool) || lines.empty()) return false;
    if (const auto use = UseOf(tool); use == ToolForDrilling || use == ToolForThreads) {
        const auto objects = ReadAllObjectProperties();
        return std::ranges::any_of(SplitContours(lines), [&](const TVectorArray& contour) {
            const int hole = HoleOperationOfElement(contour.front().z, objects).Kind;
            return HoldsOnlyPoints(contour) ? use == ToolForThreads && hole != ObjectNone : hole != ObjectDrilling;
        });
    }
    auto box = VectorArrayExtents(lines);
    box.min.x -= 3 * radius, box.min.y -= 3 * radius, box.max.x += 3 * radius, box.max.y += 3 * radius;
    const float square = float(std::max(radius / 5.0, std::sqrt(double(WidthOf(box)) * HeightOf(box) / mostSquares)));
    if (square > radius / 2) return false;    // fine on a plate that large
    std::vector<std::pair<TVectorRecord, TVectorRecord>> pieces;
    int marks = 0, others = 0;
    lines = ChainPathEnds(lines, {}).records; // a curve of short lines is one groove
    for (const auto& [first, last] : ElementsOf(lines)) {
        const auto size = VectorArrayExtents({lines.begin() + first, lines.begin() + last});
        const float extent = std::max(WidthOf(size), HeightOf(size));
        if (extent == 0) continue;
        (extent > largest ? others : marks)++;
        for (size_t i = first + 1; i < last && extent <= largest; i++)
            if (IsLineTo(lines[i]) && !SamePoint(lines[i - 1], lines[i])) pieces.emplace_back(lines[i - 1], lines[i]);
    }
    if (marks <= others) return false;
    const auto visitPlaces = [&](auto visit) {
        for (const auto& [from, to] : pieces) {
            const int places = 1 + int(2 * PointDistance(from, to) / radius);
            for (int i = 0; i < places; i++) visit(PlaceOn({from, to}, (float(i) + 0.5f) / float(places)), from, to, places);
        }
    };
    TGround ground(box, square);
    visitPlaces([&](const TVectorRecord& place, const auto&...) { ground.cut({KindLine, place.x, place.y, 1}, radius); });
    double gone = 0, whole = 0;
    visitPlaces([&](const TVectorRecord& place, const TVectorRecord& from, const TVectorRecord& to, int places) {
        const double length = PointDistance(from, to), away = beside * radius / length;
        for (const double side : {-away, away}) {
            whole += length / places;
            if (ground.at(place.x - (to.y - from.y) * side, place.y + (to.x - from.x) * side) > 0) gone += length / places;
        }
    });
    return gone > whole * mostGone;
}

// Also one of single lines or with a small gap, as customers' drawings bring it. Two lines beside each other are a wide groove: the cutter
// leaves nothing between them.
bool HoldsOutline(const TVectorArray& drawn, const TToolRecord& tool)
{
    constexpr float gap = 0.4f;               // the lines of a scale lie farther apart
    const float radius = RadiusOf(tool);
    const auto goesRound = [](const TVectorArray& contour) { return RoundOf(contour).has_value(); };
    const auto leavesSomething = [&](const TPolygon& p) { return std::abs(SignedArea(p)) + 4 * radius * radius > radius * Perimeter(p); };
    auto contours = SplitContours(drawn);
    const TScaleFigures figures;
    std::erase_if(contours, [&](const TVectorArray& contour) {
        const bool isMarked = contour.front().z != 0 && contour.front().z != float(MarkAsPath);     // cut beside its line, or as a hole
        return isMarked || figures.hold(contour);
    });
    if (std::ranges::any_of(contours, goesRound)) return true;
    return std::ranges::any_of(SplitContours(ChainPathEnds(JoinContours(contours), {.gap = gap}).records),
                               [&](const TVectorArray& joined) { return goesRound(joined) && std::ranges::any_of(PolygonsOf(joined), leavesSomething); });
}

double StrokeWidth(const TVectorArray& letters)
{
    const auto edges = PolygonsOf(WeldedContours(letters));
    double length = 0;
    for (const auto& edge : edges) length += Perimeter(edge);
    return length == 0 ? 0 : 2 * std::abs(SignedArea(edges)) / length;
}

// It goes down by itself, as in an NC program that was read in, and keeps the cutter's radius away from its part.
static bool IsWayOfCutter(const TVectorArray& contour)
{
    constexpr float hair = 0.01f;
    if (contour.size() < 2 || contour[1].kind != KindLine) return false;
    const auto isElsewhere = [&](const TVectorRecord& r) { return r.kind == KindLine && std::abs(r.z - contour[1].z) > hair; };
    return SamePoint(contour[0], contour[1]) || std::ranges::any_of(contour, isElsewhere);
}

// Engravers may follow outlines. A wide groove is an ornament along a frame, but leaves little of a letter.
bool SpoilsOutline(const TToolRecord& tool, const TVectorArray& drawn)
{
    constexpr float thickestEngraver = 0.5f;  // its radius
    constexpr double most = 0.75;             // of a letter's strokes
    const float radius = RadiusOf(tool);
    auto closed = SplitContours(drawn);
    std::erase_if(closed, IsWayOfCutter);
    if (radius <= thickestEngraver || !HoldsOutline(JoinContours(closed), tool)) return false;
    if (tool.FWi == 0) return true;
    std::erase_if(closed, [](const TVectorArray& contour) { return !RoundOf(contour); });
    return 2 * radius > StrokeWidth(JoinContours(closed)) * most;
}
