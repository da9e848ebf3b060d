#include "documents/left_to_mill.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <iterator>

#include "documents/contours_within.h"
#include "documents/drawn_in_parts.h"
#include "documents/known_contours.h"
#include "documents/known_paths.h"
#include "documents/parts_around.h"
#include "documents/texts_in_parts.h"
#include "documents/unmilled_lines.h"
#include "edit/contour_points.h"
#include "paths/contour_areas.h"
#include "paths/contour_machining.h"
#include "paths/contours.h"
#include "paths/path_connection.h"
#include "paths/welding.h"
#include "services/current_command.h"
#include "services/drawing_state.h"
#include "services/parameter_store.h"
#include "store/drawing_texts.h"
#include "store/text_store.h"
#include "text/text_layout.h"
#include "tools/tool_list.h"
#include "ui/work_area.h"

static bool LieInOtherOutline(const TVectorArray& contours)
{
    const auto own = ContoursIn(contours), others = Without(TMadePaths().drawn, own);
    return TPartsWithin(others).holdSomeOf(own);
}

static TKnownContours MilledSoFar(bool asParts)
{
    const auto paths = TMadePaths().paths;
    return ContoursOf(paths, &TMadePath::contoursBeside, [&](const TMadePath& path) {
        const bool leavesHole = path.settings().shapesEdge() && path.settings().ClearingMethod == ClearingNone;
        if (path.isPlaced() || !path.missing.empty() || leavesHole || path.cutsPartsOut() != asParts) return false;
        const bool isOldOpening = IsOpeningOfPart(path, paths) && !path.holeSettings();            // these are made anew with their part
        const bool isOld = HasOtherToolInList(path) && (asParts || isOldOpening);
        return !isOld && !(asParts && IsCutOutOfPart(path, paths));
    });
}

// Those that nothing of an old path belongs to: it is made anew as a whole. Where the depth was changed for a path alone, what comes now goes with it.
static TKnownContours FinishedParts()
{
    const TMadePaths made;
    auto finished = MilledSoFar(true);
    for (const auto& path : made.paths) {
        if (!path.cutsPartsOut() || (path.missing.empty() && path.hasToolOfList())) continue;
        std::erase_if(finished, [&](const TKnownContour& contour) {
            const auto tookPlace = [&](const TKnownContour& then) { return LiesInPlaceOf(then, contour); };
            return IsAmong(path.contoursBeside(), contour) || std::ranges::any_of(path.someMissing(), tookPlace);
        });
    }
    return finished;
}

// What was milled as a ring is none of a step and its bore.
static bool AreMilledRing(const TVectorArray& outer, const TVectorArray& inner)
{
    const auto edges = ContoursIn(outer), all = ContoursIn(JoinContours({outer, inner}));
    const auto paths = TMadePaths().paths;
    return TPartsWithin(edges).holdSomeOf(ContoursIn(inner)) &&
           std::ranges::any_of(paths, [&](const TMadePath& path) { return AreAllAmong(all, path.contoursBeside()); });
}

bool MayBeIsland(const TKnownContour& shape)
{
    constexpr double widestHole = 11;
    return std::min(shape.right - shape.left, shape.top - shape.bottom) > widestHole;
}

static TVectorArray TextsOrOpenings(const TVectorArray& drawn)
{
    const auto [texts, openings] = TextsAndOthers(drawn);
    const bool standApart = !texts.empty() && !openings.empty() && WithoutTextsWithin(drawn).size() == drawn.size();
    if (!standApart || !LieInOtherOutline(drawn) || AreMilledRing(texts, openings)) return drawn;
    const auto engraved = MilledSoFar(false), outer = ContoursIn(texts), inner = ContoursIn(openings);
    if (AreAllAmong(inner, engraved)) return AreAllAmong(outer, engraved) ? openings : texts;
    const auto mayBeArea = [&] {              // a ring, or a pocket with its islands
        const TPartsWithin around(outer);
        const bool mayBeRing = inner.size() == 1 && IsDisc(outer[0]);
        return std::ranges::all_of(inner, [&](const TKnownContour& shape) { return around.hold(shape) && (mayBeRing || MayBeIsland(shape)); });
    };
    return outer.size() == 1 && mayBeArea() ? drawn : openings;            // that is asked
}

// Its depth was changed in the list since, say.
static TKnownContours EngravedByOldTool()
{
    const auto isOld = [](const TMadePath& path) {
        return path.runsBesideContours() && !path.cutsPartsOut() && path.missing.empty() && HasOtherToolInList(path);
    };
    return ContoursOf(TMadePaths().paths, &TMadePath::contoursBeside, isOld);
}

static TKnownContours RaisedSoFar()
{
    const auto isRaised = [](const TMadePath& path) { return path.clearsPlate() && path.missing.empty(); };
    return ContoursOf(TMadePaths().paths, &TMadePath::contoursBeside, isRaised);
}

TVectorArray WithRaisedOnes(const TVectorArray& some)
{
    auto contours = RaisedSoFar();
    Add(contours, ContoursIn(some));
    return Divide(JoinContours({LinesOfLayer(CurrentLayer), DrawingTexts.vectors(CurrentLayer)}), contours).known;
}

// What goes round openings or engraving waits until all others have their paths: it is engraved or sunk, and would go through with them.
static TVectorArray OthersOrAroundOpenings(const TVectorArray& drawn)
{
    const auto paths = TMadePaths().paths;
    const auto areThere = [](const TMadePath& path) { return Without(path.parts(), path.missing); };       // the new outline may lie in one that is gone
    const auto parts = ContoursOf(paths, areThere);
    const TPartsWithin within(parts);
    const auto engraved = MilledSoFar(false);
    auto milled = MilledSoFar(true), inner = OpeningsOf(paths);
    Add(milled, engraved), Add(inner, engraved);
    auto shapes = AroundOpenings(inner, drawn);
    std::erase_if(shapes, [&](const TKnownContour& shape) { return IsAmong(milled, shape) || !within.hold(shape); });
    const auto [around, others] = Divide(drawn, shapes);
    return !around.empty() && AreAllAmong(ContoursIn(others), milled) ? around : others;
}

static bool AreSunkHeads(const TVectorArray& drawn)        // with their holes
{
    const auto isCountersink = [](const TMadePath& path) { return path.isMadeBy(CommandCountersink); };
    const auto sunk = ContoursOf(TMadePaths().paths, &TMadePath::contoursBeside, isCountersink);
    return !sunk.empty() && AreAllAmong(ContoursIn(drawn), sunk);
}

static TKnownContours DrawnInOtherLayers() { return ContoursIn(WithoutHelpLines(LinesOfOtherLayers(CurrentLayer))); }

bool GoRoundOpenings(const TVectorArray& contours)
{
    auto openings = DrawnInOtherLayers();
    std::erase_if(openings, std::not_fn(IsClosed));
    Add(openings, OpeningsOf(TMadePaths().paths));
    return !contours.empty() && AreAllAmong(ContoursIn(contours), AroundOpenings(openings, contours));
}

// Openings of a part in another layer, and parts of their own, take turns. Nothing where all have their paths.
static TVectorArray PartsOrOpenings(const TVectorArray& drawn)
{
    const auto own = ContoursIn(drawn), others = DrawnInOtherLayers();
    const TPartsWithin otherOutlines(others);
    TKnownContours openings, parts;
    for (const auto& contour : own)
        if (!LiesWithinSome(own, contour)) (otherOutlines.goRoundSomeOf({contour}) ? openings : parts).push_back(contour);
    if (openings.empty() || parts.empty() || AreTexts(drawn)) return drawn;
    const TPartsWithin within(openings);
    auto inOthers = own;
    std::erase_if(inOthers, [&](const TKnownContour& contour) { return !within.hold(contour) && !IsAmong(openings, contour); });
    const auto [known, rest] = Divide(drawn, inOthers);
    if (!AreAllAmong(openings, MilledSoFar(false))) return known;
    return AreAllAmong(parts, MilledSoFar(true)) ? TVectorArray{} : rest;
}

static TKnownContours OutlinesOnPlate()       // a bought one: none of them goes round its texts
{
    const auto texts = ContoursIn(DrawingTexts.vectors(-1));
    auto outlines = ContoursIn(ChainPathEnds(RecordsOf(Without(TMadePaths().drawn, texts)), {}).records);
    std::erase_if(outlines, std::not_fn(IsClosed));
    return TPartsWithin(outlines).goRoundSomeOf(texts) || HasEngraversAlone(GetParam(ToolTableBlock)) ? TKnownContours{} : outlines;
}

TKnownContours ScrewHolesOfPlate()
{
    constexpr double widest = 11;
    auto outlines = OutlinesOnPlate(), letters = outlines;
    std::erase_if(letters, IsDisc);
    if (!DrawingTexts.any() && !AreLetters(letters)) return {};
    const auto drawn = TMadePaths().drawn;
    const auto plate = ContoursIn(OutlineOf(PlateExtents)).front();
    const auto isScrewHole = [&](const TKnownContour& hole) {
        const double edge = std::min({hole.left - plate.left, hole.bottom - plate.bottom, plate.right - hole.right, plate.top - hole.top});
        const auto opposite = Moved(hole, 2 * (plate.x - hole.x), 2 * (plate.y - hole.y));
        const auto isClose = [&](const TKnownContour& other) { return !AreSame(hole, other) && BoxesMeet(hole, other, edge); };
        const bool isNarrow = IsDisc(hole) && hole.right - hole.left < widest;
        return isNarrow && edge > 0 && IsAmong(outlines, opposite) && !LiesWithinSome(outlines, hole) && std::ranges::none_of(drawn, isClose);
    };
    std::erase_if(outlines, std::not_fn(isScrewHole));
    return outlines;
}

TKnownContours OpeningsOfPlate()
{
    auto openings = ScrewHolesOfPlate();
    if (!DrawingTexts.any() || !CaptionsOfParts().empty()) return openings;
    const auto outlines = OutlinesOnPlate();
    auto onPlate = ContoursIn(OutlineOf(PlateExtents));
    Add(onPlate, outlines);
    const auto [surely, maybe] = DrawnInParts(onPlate);
    Add(openings, Without(Without(Without(outlines, surely), maybe), openings));
    return openings;
}

TVectorArray LeftToMill(const TVectorArray& all)
{
    if (const auto [openings, others] = Divide(all, OpeningsOfPlate()); !openings.empty() && !others.empty()) {
        auto milled = MilledSoFar(false);
        Add(milled, MilledSoFar(true));       // they may have been parts
        return AreAllAmong(ContoursIn(openings), milled) ? LeftToMill(others) : openings;
    }
    if (const auto some = PartsOrOpenings(all); some.size() < all.size()) return some.empty() ? some : LeftToMill(some);
    if (AreSunkHeads(all)) return {};
    const auto drawn = OthersOrAroundOpenings(all);
    if (auto one = TextsOrOpenings(drawn); one.size() < drawn.size()) return one;
    const auto engraved = MilledSoFar(false), cutOut = MilledSoFar(true);
    const auto letters = LettersOfLayer(CurrentLayer);
    const auto texts = ContoursIn(Divide(drawn, letters).known), parts = ContoursIn(Divide(WithoutTextsWithin(drawn), letters).others);
    const bool areTextsLeft = AreAllAmong(parts, cutOut) && !AreAllAmong(texts, cutOut) && !AreAllAmong(texts, engraved) &&
                              !AreAllAmong(texts, ContoursIn(ReliefOutlines()));
    if (areTextsLeft) return Divide(drawn, letters).known;
    const auto finished = FinishedParts();
    const auto unfinished = Divide(Divide(drawn, engraved).others, RaisedSoFar()).others, unmilled = Divide(unfinished, finished).others;
    if (const auto old = Divide(drawn, EngravedByOldTool()).known; unmilled.empty() && !old.empty()) return old;
    auto rest = unmilled.empty() ? unfinished : unmilled;
    const TPartsWithin within(finished);
    const auto isBeside = [&](const TKnownContour& contour) { return !within.hold(contour); };
    if (std::ranges::any_of(ContoursIn(Divide(rest, letters).others), isBeside)) {           // new parts are cut out first
        auto inFinished = ContoursIn(rest);
        std::erase_if(inFinished, isBeside);
        rest = Divide(rest, inFinished).others;
    }
    const auto shapes = ContoursIn(ChainPathEnds(rest, {}).records);
    return std::ranges::any_of(shapes, IsClosed) ? TextsOrOpenings(rest) : drawn;
}

static TKnownContours TextsOfLines()          // of the current layer
{
    const auto store = ReadTextStore();
    TVectorArray letters;
    for (const auto& [line, frame] : store.lines) {
        const bool isMeant = line.layer == CurrentLayer && TextLineHasText(line) && HasSingleLines(store.header, line);
        if (isMeant) std::ranges::copy(LettersOfLine(store.header, line), std::back_inserter(letters));
    }
    return ContoursIn(letters);
}

static bool AreCentreLines(const TKnownContour& line, const TKnownContour& other)
{
    constexpr double longest = 20;            // of an x or a plus
    const bool areStraight = line.places.size() == 2 && other.places.size() == 2;
    return areStraight && std::min(line.length, other.length) > longest && std::hypot(line.x - other.x, line.y - other.y) < ContourSlack;
}

// The figures of a dial, where the loops of an 8 look like holes. Those have got their paths with the part.
static bool AreFiguresAmong(const TKnownContours& lines, const TKnownContours& closed)
{
    constexpr double slack = 1.05;
    return !HoldEachOther(closed) && std::ranges::all_of(closed, [&](const TKnownContour& shape) {
        return std::ranges::any_of(lines, [&](const TKnownContour& line) {
            return !IsClosed(line) && line.places.size() > 2 && shape.top - shape.bottom < slack * (line.top - line.bottom);
        });
    });
}

// Around openings. Those of screws are sunk; wider ones belong to buttons and displays, and are engraved with what stands beside them.
struct THeadsAndRings { TKnownContours heads, rings; };
static THeadsAndRings HeadsAndRings(const TKnownContours& openings, const TVectorArray& lines)
{
    constexpr double widestHead = 13;
    THeadsAndRings found;
    for (const auto& ring : AroundOpenings(openings, lines))
        (IsDisc(ring) && ring.right - ring.left < widestHead ? found.heads : found.rings).push_back(ring);
    return found;
}

TVectorArray LinesLeft(const TVectorArray& all)
{
    const auto paths = TMadePaths().paths;
    const auto isWhole = [](const TMadePath& path) {       // else all is made anew
        return !path.isMadeBy(CommandAsDrawn) || (path.missing.empty() && !HasOtherToolInList(path));
    };
    const auto texts = TextsOfLines(), edges = EdgesOf(paths);
    const TPartsWithin parts(edges);
    const auto drawn = WithoutHelpLines(all);
    auto lines = ContoursIn(Divide(drawn, ContoursOf(paths, &TMadePath::milled, isWhole)).others), helpful = lines;           // they show where holes are
    std::erase_if(helpful, [&](const TKnownContour& line) {
        const auto isBeside = [&](const TVectorRecord& place) { return !parts.hold(place); };
        const auto crossesAtMiddle = [&](const TKnownContour& other) { return AreCentreLines(line, other) && !AreSame(line, other); };
        return IsAmong(texts, line) || !(AnyAlong(line, 1, isBeside) || std::ranges::any_of(lines, crossesAtMiddle));
    });
    helpful = WithDashes(helpful, lines);
    std::erase_if(lines, [&](const TKnownContour& line) { return IsAmong(helpful, line); });
    const auto [heads, rings] = HeadsAndRings(OpeningsOf(paths), RecordsOf(lines));
    lines = Without(lines, heads);
    if (AreAllAmong(lines, rings)) return {};
    const auto letters = LettersOfStrokes(lines);
    auto borders = BordersAmong(lines);
    Add(borders, rings);
    auto shapes = lines;
    std::erase_if(shapes, [&](const TKnownContour& shape) {
        return !IsClosed(shape) || IsAmong(texts, shape) || IsAmong(letters, shape) || IsAmong(borders, shape);
    });
    const auto isCutOut = [&](const TKnownContour& shape) { return IsAmong(edges, shape); };
    const bool hasPart = std::ranges::any_of(ContoursIn(all), isCutOut);
    const bool haveNoPath = Without(shapes, ContoursOf(paths, &TMadePath::contoursBeside)).size() == shapes.size();           // nor were too narrow for it
    if (!hasPart || !haveNoPath || !AreFiguresAmong(lines, shapes)) lines = Without(lines, shapes);
    auto finished = FinishedParts();
    Add(finished, MilledSoFar(false)), Add(finished, RaisedSoFar()), Add(finished, heads);
    const auto [left, others] = Divide(drawn, lines);
    const auto unfinished = ContoursIn(Divide(OthersOrAroundOpenings(others), finished).others);
    return std::ranges::any_of(unfinished, IsClosed) ? TVectorArray{} : left;
}

TVectorArray WithoutMilledContours(const TVectorArray& drawn)
{
    const auto isByOtherCommand = [](const TMadePath& path) {
        const int command = path.settings().Command;       // older ones don't know it
        const bool isOther = path.made.Kind == OperationMadeOnce && command != 0 && command != CurrentCommand;
        return !path.isPlaced() && (isOther || path.made.Kind == OperationContourMilling);
    };
    const auto rest = Divide(drawn, ContoursOf(TMadePaths().paths, &TMadePath::contoursBeside, isByOtherCommand)).others;
    return rest.empty() ? drawn : rest;
}

static TKnownContours AllBordersAmong(const TKnownContours& drawn, TKnownContours milled)              // also one within the other
{
    TKnownContours borders, outermost;
    do {
        outermost = BordersAmong(drawn, milled);
        Add(borders, outermost), Add(milled, outermost);
    } while (!outermost.empty());
    return borders;
}

TVectorArray BordersLeft()
{
    const auto lines = WithoutHelpLines(LinesOfLayer(CurrentLayer));
    const auto drawn = ContoursIn(JoinContours({lines, DrawingTexts.vectors(CurrentLayer)}));
    const auto paths = TMadePaths().paths;
    const auto milled = ContoursOf(paths, &TMadePath::milled);
    auto borders = AllBordersAmong(drawn, milled);
    Add(borders, Without(HeadsAndRings(OpeningsOf(paths), lines).rings, milled));
    return Divide(lines, borders).known;
}

// Live texts, and drawn letters: a cross in a ring shows where its hole is.
static TKnownContours LettersElsewhere()
{
    const auto others = ContoursIn(LinesOfOtherLayers(CurrentLayer));
    auto letters = ContoursIn(DrawingTexts.vectors(-1));
    Add(letters, OpenLettersOfStrokes(others));
    if (const auto drawn = DrawnInParts(others, true).surely; AreLetters(drawn)) Add(letters, drawn);
    return letters;
}

TVectorArray BordersLeftAlone()
{
    const auto lines = WithoutHelpLines(LinesOfLayer(CurrentLayer));
    const auto left = Without(ContoursIn(lines), ContoursOf(TMadePaths().paths, &TMadePath::milled));
    if (left.empty() || !DrawingTexts.vectors(CurrentLayer).empty() || !LayerThatCutsOut(RecordsOf(left))) return {};
    const auto letters = LettersElsewhere();
    const auto holdsLetters = [&](const TKnownContour& border) {
        const TKnownContours one{border};
        return IsClosed(border) && TPartsWithin(one).holdSomeOf(letters);
    };
    return std::ranges::all_of(left, holdsLetters) ? RecordsOf(left) : TVectorArray{};
}

static TKnownContours DrawnBeside(const TKnownContours& shapes) { return Without(TMadePaths().drawn, shapes); }

// As on a board for nine men's morris.
static bool AreJoinedByLines(const TKnownContours& shapes, const TKnownContours& others)
{
    const auto polygons = PolygonsOfAll(shapes);
    const TContourMap map(polygons);
    const auto isOnShape = [&](const TVectorRecord& end) { return !map.near({end.x, end.y}, ContourSlack).empty(); };
    const auto joins = [&](const TKnownContour& line) { return !IsClosed(line) && isOnShape(line.places.front()) && isOnShape(line.places.back()); };
    return std::ranges::all_of(polygons, IsConvex) && std::ranges::any_of(others, joins);
}

bool AreLineDrawing(const TVectorArray& contours)
{
    const auto shapes = ContoursIn(contours), others = DrawnBeside(shapes);
    const auto areAll = [&](const TKnownContours& lines) { return AreAllAmong(shapes, lines); };
    return !shapes.empty() && (areAll(AllBordersAmong(TMadePaths().drawn, others)) || AreJoinedByLines(shapes, others) ||
                               areAll(AroundOpenings(MilledSoFar(false), contours)));              // clearing them would take these along
}

bool AreBorders(const TVectorArray& contours)
{
    constexpr double narrow = 0.4;            // what they hold of their part: less is a field of its own
    const auto shapes = ContoursIn(contours), others = DrawnBeside(shapes);
    const auto areaOf = [](const TKnownContour& shape) { return std::abs(SignedArea(PolygonsOf(shape.places).front())); };
    const auto isBorder = [&](const TKnownContour& shape) {
        if (!IsClosed(shape) || !IsConvex(PolygonsOf(shape.places).front())) return false;
        double part = 0;
        for (const auto& outline : others) {
            const bool isAround = IsClosed(outline) && LiesWithin(outline, shape) && !HasThread(shape, outline);
            if (isAround && (part == 0 || areaOf(outline) < part)) part = areaOf(outline);
        }
        return part > 0 && areaOf(shape) > narrow * part;
    };
    return AreLineDrawing(contours) || (!shapes.empty() && !HoldEachOther(shapes) && std::ranges::all_of(shapes, isBorder));
}

bool AreMilled(const TVectorArray& contours)
{
    const auto goesAlong = [](const TMadePath& path) { return !path.isPlaced(); };
    return !contours.empty() && AreAllAmong(ContoursIn(contours), ContoursOf(TMadePaths().paths, &TMadePath::milled, goesAlong));
}

bool HoldOneMorePart(const TVectorArray& lines)
{
    auto shapes = ContoursIn(ChainPathEnds(lines, {}).records);
    if (shapes.empty()) return false;
    const auto paths = TMadePaths().paths;
    const auto cut = ContoursOf(paths, &TMadePath::milled, &TMadePath::freesParts), parts = ContoursOf(paths, &TMadePath::parts);
    const TPartsWithin plates(cut);            // what lies in another part is drawn on it
    std::erase_if(shapes, [&](const TKnownContour& shape) { return plates.hold(shape); });
    return std::ranges::any_of(shapes, [&](const TKnownContour& shape) {
        return std::ranges::any_of(parts, [&](const TKnownContour& part) { return HasSameForm(part, shape); });
    });
}
