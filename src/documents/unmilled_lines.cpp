#include "documents/unmilled_lines.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <map>
#include <ranges>
#include <set>
#include <vector>

#include "documents/contours_within.h"
#include "documents/dimensions.h"
#include "documents/drawn_in_parts.h"
#include "documents/known_contours.h"
#include "documents/known_paths.h"
#include "documents/tool_cuts.h"
#include "paths/contour_areas.h"
#include "paths/contour_machining.h"
#include "paths/contours.h"
#include "paths/open_outlines.h"
#include "paths/path_connection.h"
#include "paths/welding.h"
#include "services/parameter_store.h"
#include "store/drawing_texts.h"
#include "store/plane_geometry.h"
#include "store/tool_table.h"
#include "tools/tool_list.h"
#include "ui/work_area.h"
#include "vectorops/layout_files.h"

static TKnownContours OutlinesAround(const TKnownContours& shapes, const TVectorArray& lines)
{
    auto outlines = ContoursIn(ChainPathEnds(lines, {}).records);
    std::erase_if(outlines, std::not_fn(IsClosed));
    const auto [polygons, owners] = PolygonsWithOwners(outlines);
    const TContourMap map(polygons);
    std::set<const TKnownContour*> around;
    for (const auto& shape : shapes)
        for (const auto& [outline, winding] : map.windings({shape.within.x, shape.within.y})) around.insert(owners[size_t(outline)]);
    TKnownContours found;
    for (const auto* outline : around) found.push_back(*outline);
    return found;
}

// The arcs that drawings have around holes with a thread.
static TKnownContours ThreadsAround(TKnownContours holes, const TVectorArray& lines)
{
    constexpr double widest = 1.3, deepest = 1.6;          // of the hole: M3 has 1.2; in mm: M24 has 1.5, and scales lie farther off
    std::erase_if(holes, std::not_fn(IsDisc));
    auto arcs = ContoursIn(lines);
    std::erase_if(arcs, [&](const TKnownContour& arc) {
        const auto isAround = [&](const TKnownContour& hole) {
            const double radius = (hole.right - hole.left) / 2, limit = std::min(radius * widest, radius + deepest);
            const auto away = [&](const TVectorRecord& place) { return std::hypot(place.x - hole.x, place.y - hole.y); };
            if (away(arc.places[0]) >= limit) return false;
            const auto [least, most] = std::ranges::minmax(arc.places | std::views::transform(away));
            return least > radius && most < limit && most - least < 2 * ContourSlack;
        };
        return arc.places.size() < 3 || IsClosed(arc) || std::ranges::none_of(holes, isAround);
    });
    return arcs;
}

static TKnownContours LinesThroughHoles(const TKnownContours& shapes)
{
    constexpr double atMiddle = 0.1, widest = 0.3;         // of the hole, and of what the line goes round
    constexpr double wide = 0.4;              // of its part: the corners of smaller windows are drilled out for their cutter
    const auto [polygons, owners] = PolygonsWithOwners(shapes);
    const TContourMap map(polygons);
    std::map<const TKnownContour*, int> holes;
    for (size_t i = 0; i < polygons.size(); i++) {
        const auto& hole = *owners[i];
        const double size = hole.right - hole.left;
        if (!IsRound(polygons[i])) continue;
        for (const int number : map.near({hole.x, hole.y}, atMiddle * size)) {
            const auto& line = *owners[size_t(number)];
            holes[&line] += size < widest * std::min(line.right - line.left, line.top - line.bottom);
        }
    }
    const auto areaOf = [](const TKnownContour& shape) { return (shape.right - shape.left) * (shape.top - shape.bottom); };
    TKnownContours lines;
    for (const auto& [line, count] : holes) {
        const bool isCircle = IsRound(PolygonsOf(line->places).front());
        const auto isPart = [&](const TKnownContour& shape) { return LiesWithin(shape, *line) && (isCircle || areaOf(*line) > wide * areaOf(shape)); };
        if (count > 1 && std::ranges::any_of(shapes, isPart)) lines.push_back(*line);
    }
    return lines;
}

// The crosses at the middle of holes, which reach out of these. A slash alone makes a diameter sign, and the bars of a window end at its edge.
static TKnownContours CentreCrosses(const TKnownContours& shapes)
{
    constexpr float inwards = 0.02f;
    const auto areAtOnePlace = [](const TKnownContour& a, const TKnownContour& b) { return std::hypot(a.x - b.x, a.y - b.y) < ContourSlack; };
    const auto showsHole = [&](const TKnownContour& line) {
        return std::ranges::any_of(shapes, [&](const TKnownContour& hole) {
            if (!areAtOnePlace(line, hole) || !IsClosed(hole)) return false;
            const TKnownContours around{hole};
            return !TPartsWithin(around).goRound(PlaceOn({line.places[0], line.places[1]}, inwards));
        });
    };
    auto lines = shapes;
    std::erase_if(lines, [](const TKnownContour& line) { return line.places.size() != 2; });
    std::ranges::sort(lines, {}, &TKnownContour::x);
    TKnownContours crosses;
    for (auto a = lines.begin(); a != lines.end(); ++a)
        for (auto b = a + 1; b != lines.end() && b->x - a->x < ContourSlack; ++b)
            if (areAtOnePlace(*a, *b) && !AreSame(*a, *b) && showsHole(*a) && showsHole(*b)) crosses.push_back(*a), crosses.push_back(*b);
    return crosses;
}

bool HasScrewHoles(const TKnownContour& part, const TKnownContours& shapes)
{
    constexpr double widest = 0.25;           // of the part
    const auto holes = DrawnWithin(part, shapes);
    const auto isSmall = [size = widest * std::min(part.right - part.left, part.top - part.bottom)](const TKnownContour& hole) {
        return hole.right - hole.left < size;
    };
    return std::ranges::count_if(holes, isSmall) > 1 && std::ranges::all_of(holes, IsDisc);
}

static bool IsBoardOfParts(const TKnownContour& outline, const TKnownContours& shapes)         // around nothing but brackets and the like
{
    const auto drawn = DrawnWithin(outline, shapes);
    auto parts = drawn;
    std::erase_if(parts, [&](const TKnownContour& shape) { return LiesWithinSome(drawn, shape); });
    const auto hasScrewHoles = [&](const TKnownContour& part) { return HasScrewHoles(part, drawn); };
    return parts.size() > 1 && std::ranges::all_of(parts, hasScrewHoles) && !std::ranges::all_of(PolygonsOfAll(parts), IsConvex);
}

// Low shapes of several forms, closer together than any cutter goes between parts, and what stands beside them.
static TKnownContours LettersBesideParts(const TKnownContours& drawn)
{
    constexpr double highest = 8, widest = 12, near = 0.3, next = 1;       // mm, and in the height of a letter
    const auto heightOf = [](const TKnownContour& shape) { return shape.top - shape.bottom; };
    auto large = drawn, small = drawn;
    const auto isSmall = [=](const TKnownContour& shape) { return heightOf(shape) < highest && shape.right - shape.left < widest; };
    std::erase_if(large, [&](const TKnownContour& shape) { return !IsClosed(shape) || isSmall(shape); });
    std::erase_if(small, [&](const TKnownContour& shape) { return !isSmall(shape) || LiesWithinSome(large, shape); });
    const auto isBeside = [&](const TKnownContour& shape, const TKnownContour& other, double reach) {
        return BoxesMeet(shape, other, reach * std::max(heightOf(shape), heightOf(other)));
    };
    TKnownContours letters;
    std::ranges::copy_if(small, std::back_inserter(letters), [&](const TKnownContour& shape) {
        return std::ranges::any_of(small, [&](const TKnownContour& other) {
            const bool areApart = !LiesWithin(shape, other) && !LiesWithin(other, shape) && !HasSameForm(shape, other);
            return areApart && isBeside(shape, other, near);
        });
    });
    std::erase_if(small, [&](const TKnownContour& shape) {
        return std::ranges::none_of(letters, [&](const TKnownContour& letter) { return isBeside(shape, letter, next); });
    });
    return small;
}

// Brackets, panels and washers have openings. A logo is hardly higher than its name, or leaves room for it on their plate.
static bool IsPartBesideLetters(const TKnownContour& outline, const TKnownContours& shapes, double letterHeight)
{
    constexpr double low = 0.25, full = 0.9, most = 0.5;
    const double width = outline.right - outline.left, height = outline.top - outline.bottom;
    if (letterHeight > low * std::min(width, height)) return false;
    if (HasScrewHoles(outline, shapes) || width * height > most * WidthOf(PlateExtents) * HeightOf(PlateExtents)) return true;
    const auto polygon = PolygonsOf(outline.places).front();
    const auto openings = DrawnWithin(outline, shapes);
    const bool isPlain = IsConvex(polygon) && (IsRound(polygon) || std::abs(SignedArea(polygon)) > full * width * height);
    return isPlain && !openings.empty() && !HoldEachOther(openings) && std::ranges::all_of(PolygonsOfAll(openings), IsConvex);
}

TKnownContours CaptionsOfParts()
{
    if (HasEngraversAlone(GetParam(ToolTableBlock))) return {};
    const auto drawn = TMadePaths().drawn, texts = ContoursIn(DrawingTexts.vectors(-1));
    auto captions = LettersBesideParts(drawn), shapes = Without(Without(drawn, texts), captions);
    std::erase_if(shapes, std::not_fn(IsClosed));
    Add(captions, Without(texts, captions));
    const TPartsWithin outlines(shapes);
    std::erase_if(captions, [&](const TKnownContour& letter) { return outlines.goRoundSomeOf({letter}); });
    double height = 0;
    for (const auto& letter : captions) height = std::max(height, letter.top - letter.bottom);
    auto parts = shapes;
    std::erase_if(parts, [&](const TKnownContour& shape) { return LiesWithinSome(shapes, shape); });
    const auto isPart = [&](const TKnownContour& shape) { return IsPartBesideLetters(shape, shapes, height); };
    return !parts.empty() && std::ranges::all_of(parts, isPart) ? captions : TKnownContours{};
}

TVectorArray WithoutHelpLines(const TVectorArray& drawn)
{
    const auto shapes = TMadePaths().drawn;
    auto lines = LinesThroughHoles(shapes);
    std::ranges::copy(MarksOfDimensions(shapes), std::back_inserter(lines));
    std::ranges::copy(CentreCrosses(shapes), std::back_inserter(lines));
    std::ranges::copy(CaptionsOfParts(), std::back_inserter(lines));
    std::ranges::copy_if(shapes, std::back_inserter(lines), [&](const TKnownContour& shape) { return IsClosed(shape) && IsBoardOfParts(shape, shapes); });
    std::ranges::sort(lines, {}, &TKnownContour::left);
    return Divide(drawn, lines).others;
}

TKnownContours AroundOpenings(const TKnownContours& openings, const TVectorArray& lines)
{
    auto around = OutlinesAround(openings, lines);
    std::erase_if(around, [&](const TKnownContour& shape) {
        const auto isWithin = [&](const TKnownContour& opening) { return LiesWithin(shape, opening); };         // and not across its edge
        return IsAmong(openings, shape) || !IsConvex(PolygonsOf(shape.places).front()) || std::ranges::none_of(openings, isWithin);
    });
    return around;
}

TLeftUnmilled LeftUnmilled(std::span<const TVectorArray> paths, const TVectorArray& lines)
{
    std::vector<TMadePath> made;
    for (const auto& layer : paths) std::ranges::move(MadePathsIn(layer), std::back_inserter(made));
    const auto milled = ContoursOf(made, &TMadePath::milled), parts = ContoursOf(made, &TMadePath::parts);
    const auto sheets = OutlinesAround(parts, lines);
    auto around = OutlinesAround(milled, ReliefOutlines());
    Add(around, sheets);
    const TPartsWithin cut(milled);
    auto outermost = around;
    std::erase_if(outermost, [&](const TKnownContour& outline) {
        return IsAmong(milled, outline) || cut.goRoundSomeOf({outline}) || LiesWithinSome(around, outline);
    });
    float through = INFINITY;
    for (const auto& path : made)
        if (path.freesParts()) through = std::min(through, +path.tool.FEt);
    const TPartsWithin within(parts);
    auto heads = AroundOpenings(OpeningsOf(made), lines);
    std::erase_if(heads, [&](const TKnownContour& head) { return !within.hold(head); });
    Add(heads, LinesThroughHoles(ContoursIn(lines)));
    return {JoinContours({RecordsOf(sheets), RecordsOf(ThreadsAround(milled, lines))}), RecordsOf(heads), RecordsOf(outermost),
            EdgesOf(made), through};
}

static bool GoesOn(const TKnownContour& line, const TKnownContour& dash)         // in dashes
{
    const auto &from = line.places.front(), &to = line.places.back();
    const double length = PointDistance(from, to), x = (to.x - from.x) / length, y = (to.y - from.y) / length;
    const bool isStraight = line.length < length + ContourSlack && length > ContourSlack;
    return isStraight && std::ranges::all_of(dash.places, [&](const TVectorRecord& place) {
        return std::abs((place.x - from.x) * y - (place.y - from.y) * x) < ContourSlack;
    });
}

TKnownContours WithDashes(const TKnownContours& some, TKnownContours lines)
{
    std::erase_if(lines, [&](const TKnownContour& line) {
        return !IsAmong(some, line) && std::ranges::none_of(some, [&](const TKnownContour& other) { return GoesOn(other, line); });
    });
    return lines;
}

TVectorArray LinesAroundParts(const TLeftUnmilled& unmilled, const TVectorArray& drawn, const TToolRecord& tool)
{
    const bool goesThrough = UseOf(tool) == ToolForParts && tool.FEt > MostOfPart * unmilled.through;
    if (unmilled.edges.empty() || !(goesThrough || tool.WSt == 0)) return {};
    auto lines = ContoursIn(drawn);
    const bool holdEdges = AreSomeAmong(lines, unmilled.edges);
    const auto isChamfer = [&](const TKnownContour& line) {
        return std::ranges::any_of(unmilled.edges, [&](const TKnownContour& edge) { return RunsAlongEdge(line, edge); });
    };
    const TPartsWithin parts(unmilled.edges);
    auto letters = LettersOfStrokes(lines);
    Add(letters, OpenLettersOfStrokes(lines));
    std::erase_if(letters, [&](const TKnownContour& letter) { return !parts.hold(letter); });
    Add(letters, MarksOfDimensions(lines));
    std::erase_if(lines, [&](const TKnownContour& line) {
        return line.length < ContourSlack || (HoldOpenOutline(line.places) && !isChamfer(line) && !IsAmong(letters, line));
    });
    if (holdEdges) return RecordsOf(lines);
    const auto runs = [&](const TKnownContour& line, bool within) {
        return AnyAlong(line, 1, [&](const TVectorRecord& place) { return parts.hold(place) == within; });
    };
    auto known = lines;
    std::erase_if(known, [&](const TKnownContour& line) { return !runs(line, true) || !(goesThrough || runs(line, false)); });
    return RecordsOf(WithDashes(known, lines));
}
