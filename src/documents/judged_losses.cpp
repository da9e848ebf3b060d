// What is drawn, and would be gone when the job is done.
#include <algorithm>
#include <functional>
#include <iterator>
#include <map>
#include <numeric>
#include <string>
#include <vector>

#include "documents/contours_within.h"
#include "documents/drawn_in_parts.h"
#include "documents/judged_job.h"
#include "documents/texts_in_parts.h"
#include "documents/tool_cuts.h"
#include "paths/contour_areas.h"
#include "paths/offset_cells.h"
#include "paths/welding.h"
#include "services/program_texts.h"
#include "store/drawing_texts.h"
#include "store/plane_geometry.h"
#include "tools/path_file_tools.h"

namespace {

constexpr double Hair = 0.05;

std::vector<TPlanePoint> PlacesOn(const TKnownContour& contour)
{
    std::vector<TPlanePoint> places;
    for (size_t i = 1; i < contour.places.size(); i++) {
        const auto &from = contour.places[i - 1], &to = contour.places[i];
        places.push_back({std::midpoint(+from.x, +to.x), std::midpoint(+from.y, +to.y)});
    }
    return places;
}

class TClearedArea {                          // around the shapes that its path leaves
public:
    TClearedArea(const TJudgedJob& job, const TMadePath& path) : radius(RadiusOf(path.tool)), map(PlacesOfEach(ContoursIn(path.waysIn(job.paths)))) {}
    bool hold(const TKnownContour& contour) const
    {
        const auto isCut = [&](TPlanePoint place) { return !map.near(place, radius - Hair).empty(); };
        return std::ranges::all_of(PlacesOn(contour), isCut);
    }

private:
    double radius;
    TContourMap map;
};

}  // namespace

// In an area that is cleared nothing is left of it, unless it is milled deeper than that. A frame around what the path leaves is no such shape.
void FindShapesMilledAway(const TJudgedJob& job, TJobFindings& found)
{
    constexpr int isMilledAway = 8210, makeAnew = 6701;
    TKnownContours lost;
    std::map<int, bool> layers;               // true: made anew, their paths can leave some of it
    for (const auto& path : job.made) {
        const bool clearsOpening = path.mayBeOpening() && path.settings().ClearingMethod != ClearingNone;
        if (!(IsPocket(path) || clearsOpening) || path.isMadeBy(CommandClearPlate) || IsToldOf(found, path.layer)) continue;
        const auto& [low, high] = path.box;
        const TKnownContour around{.left = low.x, .bottom = low.y, .right = high.x, .top = high.y};
        auto shapes = job.drawn;
        std::erase_if(shapes, [&](const TKnownContour& shape) {
            const auto isAround = [&](const TKnownContour& milled) { return StaysWithin(shape, milled); };
            return !LiesWithin(around, shape) || std::ranges::any_of(path.contoursBeside(), isAround);
        });
        if (shapes.empty()) continue;
        const TClearedArea area(job, path);
        std::erase_if(shapes, [&](const TKnownContour& shape) { return !area.hold(shape); });
        const auto keepDeeper = [&](const TToolRecord& tool, const TCut& cut) {
            if (cut.to.z < path.depth + Hair) return;
            std::erase_if(shapes, [&](const TKnownContour& shape) {
                return std::ranges::any_of(PlacesOn(shape), [&](TPlanePoint place) {
                    return DistanceToLine(place, {cut.from.x, cut.from.y}, {cut.to.x, cut.to.y}) < RadiusOf(tool) + Hair;
                });
            });
        };
        VisitCuts(job.paths, keepDeeper);
        VisitCuts(job.cutBefore, keepDeeper);
        Add(lost, shapes);
        const auto isClosed = [](const TKnownContour& shape) { return SamePoint(shape.places.front(), shape.places.back()); };
        if (!shapes.empty()) layers[path.layer] |= std::ranges::any_of(shapes, isClosed);
    }
    ShowMarked(RecordsOf(lost));
    for (const auto& [layer, canStand] : layers)
        found.ofCutter.push_back(OfLayer(layer) + GetProgramText(isMilledAway) + (canStand ? ' ' + GetProgramText(makeAnew) : ""));
}

// As an opening or pocket, and as a part, too: it is scrap, or its floor falls out. The ground of raised shapes is cut out with them; and what bevels,
// rounds or engraves an edge spoils nothing.
void FindBothSidesCut(const TJudgedJob& job, TJobFindings& found)
{
    constexpr int insideAndOutside = 8211, deleteOne = 8212, makeAnew = 6701;
    TKnownContours marked;
    std::map<int, int> advice;                // by layers
    for (const auto& cut : job.made) {
        if (!cut.freesParts()) continue;
        const auto parts = cut.parts();
        for (const auto& path : job.made) {
            const bool isSunk = (IsPocket(path) && !path.clearsPlate()) || path.isSeat(), isFlat = path.tool.FWi == 0 && path.tool.FrK == 0;
            if (!isFlat || !(isSunk || path.mayBeOpening()) || (path.isOfInlay() && cut.isOfInlay())) continue;
            for (const auto& shape : path.milled) {
                const auto isWithin = [&](const TKnownContour& other) { return LiesWithin(shape, other); };
                const auto isSame = [&](const TKnownContour& other) { return AreSame(shape, other); };         // the shoulder of a seat has a layer of its own
                if (!IsAmong(isSunk ? cut.milled : parts, shape) || std::ranges::any_of(path.milled, isWithin) || std::ranges::any_of(marked, isSame)) continue;
                marked.push_back(shape);
                advice[path.layer] = IsAmong(parts, shape) ? deleteOne : makeAnew;         // a part that is cut out anew leaves its pockets
            }
        }
    }
    ShowMarked(RecordsOf(marked));
    for (const auto& [layer, text] : advice) found.ofCutter.push_back(OfLayer(layer) + GetProgramText(insideAndOutside) + ' ' + GetProgramText(text));
}

// Lines and stripes from one side of a part to the other are drawn a little longer. What is wider is the frame of a larger one.
static bool CrossesPart(const TKnownContour& shape, const TKnownContour& part)
{
    const bool isLevel = shape.left < part.left && shape.right > part.right && 2 * (shape.top - shape.bottom) < part.top - part.bottom;
    const bool isUpright = shape.bottom < part.bottom && shape.top > part.top && 2 * (shape.right - shape.left) < part.right - part.left;
    return (isLevel || isUpright) && (shape.places.size() == 2 || (IsClosed(shape) && IsConvex(PolygonsOf(shape.places).front())));         // no letter
}

// Engraved over the whole part and a little more. Letters aren't as plain.
static bool IsOfPattern(const TKnownContour& shape, const TMadePath& path)
{
    constexpr ptrdiff_t several = 4;
    const auto& all = path.contoursBeside();
    if (path.tool.FWi == 0 || !IsClosed(shape) || !IsAmong(all, shape) || !IsConvex(PolygonsOf(shape.places).front())) return false;
    return std::ranges::count_if(all, [&](const TKnownContour& other) { return HasSameForm(shape, other); }) >= several;
}

// Drawn for another part, or moved without it. What is sunk may run out of its part, but for texts, and openings that are milled with it were asked
// about.
void FindShapesAcrossEdges(const TJudgedJob& job, TJobFindings& found)
{
    constexpr int beyondPart = 8290;
    constexpr double little = 0.5;
    const auto parts = ContoursOf(job.made, &TMadePath::parts);
    if (parts.empty()) return;
    const auto polygons = PolygonsOfAll(parts);
    const TContourMap outlines(polygons);
    const auto reachesOut = [&](const TKnownContour& shape) {
        auto places = PlacesOn(shape);
        for (const auto& place : shape.places) places.push_back({place.x, place.y});
        std::erase_if(places, [&](TPlanePoint place) { return !outlines.near(place, little).empty(); });
        const auto partsAround = [&](TPlanePoint place) { return outlines.windings(place); };
        return std::ranges::adjacent_find(places, std::ranges::not_equal_to(), partsAround) != places.end();
    };
    auto texts = ContoursIn(DrawingTexts.vectors(-1));
    for (const auto& path : job.made)
        if (const auto letters = DrawnInParts(path.contoursBeside(), true).surely; AreLetters(letters)) Add(texts, letters);
    const auto crosses = [&](const TKnownContour& shape) {
        return std::ranges::any_of(parts, [&](const TKnownContour& part) { return CrossesPart(shape, part); });
    };
    auto shapes = job.drawn;
    for (const auto& path : job.made) {
        shapes = Without(shapes, path.contoursBeside());
        std::ranges::copy_if(path.contoursBeside(), std::back_inserter(shapes), [&](const TKnownContour& shape) {
            return !path.freesParts() && !path.isPlaced() && (IsAmong(texts, shape) || (!IsPocket(path) && IsClosed(shape)));
        });
    }
    std::erase_if(shapes, crosses);
    const auto liesWithin = [&](const TKnownContour& shape) { return outlines.winding({shape.within.x, shape.within.y}) != 0; };
    TKnownContours within;                    // letters
    std::ranges::copy_if(shapes, std::back_inserter(within), [&](const TKnownContour& shape) { return IsAmong(texts, shape) && liesWithin(shape); });
    const auto continuesBeyond = [&](const TKnownContour& letter) {        // the edge runs between two letters
        const auto isNext = [&](const TKnownContour& other) { return BoxesMeet(other, letter, other.top - other.bottom); };
        return IsAmong(texts, letter) && !liesWithin(letter) && std::ranges::any_of(within, isNext);
    };
    std::erase_if(shapes, [&](const TKnownContour& shape) { return !reachesOut(shape) && !continuesBeyond(shape); });
    std::erase_if(shapes, [&](const TKnownContour& shape) {
        return std::ranges::any_of(job.made, [&](const TMadePath& path) { return IsOfPattern(shape, path); });
    });
    if (shapes.empty()) return;
    ShowMarked(RecordsOf(shapes));
    found.ofCutter.push_back(GetProgramText(beyondPart) + ' ' + std::to_string(shapes.size()));
}

// Names and drilled holes belong to parts. They were left behind when these were moved, or are notes in a customer's drawing.
void FindWorkBesideParts(const TJudgedJob& job, TJobFindings& found)
{
    constexpr int besideParts = 8350;
    const auto parts = ContoursOf(job.made, &TMadePath::parts);
    TKnownContours others;
    for (const auto& [tool, record] : CollectPathTools(job.paths)) {
        const auto path = std::ranges::find(job.made, size_t(record) - RecordsBeforeTool, &TMadePath::first);
        const bool isMade = path != job.made.end();
        if (isMade && path->freesParts()) continue;
        if (tool.FWi == 0) return;            // the plate itself may be a part, with pockets and openings
        Add(others, isMade ? path->contoursBeside() : ContoursIn({job.paths.begin() + record, job.paths.begin() + EndOfPath(job.paths, size_t(record))}));
    }
    if (parts.empty()) return;
    if (const TPartsWithin within(parts); within.reachSomeOf(others)) {    // one line of a sign's text is missed, too
        TKnownContours texts;
        for (const auto& line : LinesOfText())
            if (AreAllAmong(line, others) && !within.reachSomeOf(line)) Add(texts, line);
        others = texts;
    }
    if (others.empty()) return;
    ShowMarked(RecordsOf(others));
    found.ofCutter.push_back(GetProgramText(besideParts));
}
