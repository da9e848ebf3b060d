#include "documents/texts_in_parts.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <functional>
#include <map>
#include <utility>
#include <vector>

#include "documents/contours_within.h"
#include "documents/drawn_in_parts.h"
#include "documents/known_paths.h"
#include "documents/parts_around.h"
#include "documents/unmilled_lines.h"
#include "paths/contour_areas.h"
#include "paths/contour_machining.h"
#include "paths/contours.h"
#include "paths/path_connection.h"
#include "services/drawing_state.h"
#include "services/parameter_store.h"
#include "store/drawing_texts.h"
#include "store/elements.h"
#include "store/object_properties.h"
#include "store/plane_geometry.h"
#include "store/text_store.h"
#include "store/tool_table.h"
#include "text/text_layout.h"
#include "tools/tool_list.h"

static TVectorArray WithoutThoseWithin(const TVectorArray& drawn, const TKnownContours& known)
{
    auto [inner, rest] = Divide(drawn, known);
    const auto outlines = ContoursIn(ChainPathEnds(rest, {}).records);
    const TPartsWithin parts(outlines);
    for (const auto& [first, last] : ElementsOf(inner))
        if (const TVectorArray element(inner.begin() + first, inner.begin() + last); !parts.holdSomeOf(ContoursIn(element)))
            rest.insert(rest.end(), element.begin(), element.end());
    return rest;
}

// The holes of a part that is an object itself stay.
TVectorArray WithoutReliefsWithin(TVectorArray drawn)
{
    std::map<int, TVectorArray> outlines;
    for (const auto& contour : SplitContours(ReliefOutlines())) {
        auto& object = outlines[ObjectNumberOfZ(contour[0].z)];
        object.insert(object.end(), contour.begin(), contour.end());
    }
    std::vector<TKnownContours> objects;
    for (const auto& [number, contours] : outlines) objects.push_back(ContoursIn(contours));
    std::ranges::sort(objects, {}, [](const TKnownContours& object) { return object.front().left; });          // outer ones first
    for (const auto& object : objects) drawn = WithoutThoseWithin(drawn, object);
    return drawn;
}

TVectorArray WithoutTexts(const TVectorArray& contours) { return Divide(contours, ContoursIn(DrawingTexts.vectors(CurrentLayer))).others; }

// Around letters of single lines, and the openings that other layers have drawn into their part: cut out, they would take these along.
static TKnownContours RingsAmong(const TVectorArray& lines, const TVectorArray& others)
{
    const auto own = ContoursIn(lines);
    const auto all = ChainPathEnds(WithoutHelpLines(JoinContours({lines, others})), {}).records;
    auto openings = ContoursIn(others), letters = OpenLettersOfStrokes(ContoursIn(all));
    std::erase_if(openings, std::not_fn(IsClosed));
    std::erase_if(letters, [](const TKnownContour& letter) { return letter.places.size() < 3; });            // centre lines
    Add(openings, letters);
    auto rings = AroundOpenings(openings, lines);
    std::erase_if(rings, [&](const TKnownContour& ring) { return !LiesWithinSome(own, ring); });
    return rings;
}

// In parts of another layer. A name may go on from one to the next, but what else is a picture depends on its part, as if it had been drawn with it.
// Slots of one form are vents.
static TDrawnInParts DrawnInPartsOf(const TVectorArray& others, const TKnownContours& shapes)
{
    constexpr double widestVent = 5;
    auto [surely, maybe] = DrawnInParts(shapes, true);
    auto outlines = ContoursIn(others);
    std::erase_if(outlines, std::not_fn(IsClosed));
    const auto areVents = [](const TKnownContours& all) {
        return std::ranges::all_of(all, [&](const TKnownContour& shape) {
            return HasSameForm(all[0], shape) && !IsDisc(shape) && std::min(shape.right - shape.left, shape.top - shape.bottom) < widestVent;
        });
    };
    for (const auto& part : outlines) {
        auto all = DrawnWithin(part, shapes);
        if (LiesWithinSome(outlines, part) || areVents(all)) continue;
        maybe = Without(maybe, all);
        all.push_back(part);
        const auto drawn = DrawnInParts(all);
        Add(maybe, drawn.surely), Add(maybe, DrawnWithin(part, drawn.maybe));
    }
    return {surely, Without(maybe, surely)};
}

struct TDrawnInLayer { TDrawnInParts drawn; TKnownContours rings; };
static const TDrawnInLayer& DrawnAmong(const TVectorArray& lines, const TVectorArray& others, bool areInPart)
{
    struct TAnswer { TVectorArray all; TDrawnInLayer found; };
    static TAnswer answers[2];                // each step of a command asks for the same
    auto& [known, found] = answers[areInPart];
    const auto all = JoinContours({lines, others, DrawingTexts.vectors(-1)});
    const bool areKnown = std::ranges::equal(known, all, [](const auto& a, const auto& b) { return std::memcmp(&a, &b, sizeof a) == 0; });
    if (areKnown) return found;
    const auto shapes = ContoursIn(lines);
    if (areInPart) {
        found = {DrawnInPartsOf(others, shapes), {}};
    } else {
        found = {DrawnInParts(shapes), RingsAmong(lines, others)};
        std::erase_if(found.drawn.maybe, [&](const TKnownContour& shape) { return !LiesWithinSome(shapes, shape); });         // a part, with lines across it
    }
    known = all;
    return found;
}

static double DistanceFromEdge(const TKnownContour& disc)  // of its part
{
    double distance = 0;
    for (const auto& part : TMadePaths().drawn)
        if (LiesWithin(part, disc))
            distance = std::max(distance, std::min({disc.left - part.left, part.right - disc.right, disc.bottom - part.bottom, part.top - disc.top}));
    return distance;
}

static double GapBetween(const TKnownContour& a, const TKnownContour& b)
{
    return std::hypot(std::max({a.left - b.right, b.left - a.right, 0.0}), std::max({a.bottom - b.top, b.bottom - a.top, 0.0}));
}

static bool LiesBeside(const TKnownContours& others, const TKnownContour& disc)        // and not along the edge, as the holes for screws and nails
{
    const double fromEdge = DistanceFromEdge(disc);
    return std::ranges::any_of(others, [&](const TKnownContour& other) {
        return !AreSame(other, disc) && !LiesWithin(other, disc) && GapBetween(other, disc) < fromEdge;
    });
}

static bool HoldsPartOf(const TKnownContours& discs, const TKnownContours& layer)       // in its own layer there are holes
{
    const auto drawn = TMadePaths().drawn;
    return std::ranges::any_of(layer, [&](const TKnownContour& shape) {
        return std::ranges::any_of(discs, [&](const TKnownContour& disc) { return LiesWithin(shape, disc); }) && !LiesWithinSome(drawn, shape);
    });
}

// As the window of a house. Around holes lie nuts, narrow frames, and the scales of knobs.
static bool IsAloneInPicture(const TKnownContour& disc, const TKnownContours& layer)
{
    constexpr double narrow = 2.5;
    return std::ranges::any_of(layer, [&](const TKnownContour& outline) {
        const double width = std::min(outline.right - outline.left, outline.top - outline.bottom);
        const bool isAtMiddle = std::hypot(outline.x - disc.x, outline.y - disc.y) < ContourSlack;
        const bool isFrame = isAtMiddle && (IsDisc(outline) || width < narrow * (disc.right - disc.left));
        return !isFrame && LiesWithin(outline, disc) && DrawnWithin(outline, layer).size() == 1;
    });
}

// Saucers, bullets, grapes and the like: whatever else is drawn in an engraver's layer tells that they are no openings. Those are discs and slots. They are
// narrow, and each size lies along the edge or there once.
static TKnownContours RestOfPictures(int number, const TDrawnInParts& drawn)
{
    constexpr double widestHole = 11;
    const auto tool = ReadToolRecord(number);
    const auto texts = ContoursIn(DrawingTexts.vectors(number));
    if (CheckTool(tool) != 0 || UseOf(tool) != ToolForLines || (texts.empty() && drawn.surely.empty() && drawn.maybe.empty())) return {};
    auto all = ContoursIn(LinesOfLayer(number)), others = Without(Without(all, drawn.surely), drawn.maybe), discs = others;
    std::erase_if(discs, std::not_fn(IsDisc));
    std::erase_if(others, [](const TKnownContour& shape) {
        return !IsClosed(shape) || IsDisc(shape) || IsSlot(PolygonsOfAll({shape}).front(), widestHole) || DistanceFromEdge(shape) <= 0;
    });
    if (HoldsPartOf(discs, all) || HoldsPartOf(others, all)) return {};
    Add(all, texts);
    TKnownContours pictures, heels;           // of paws
    std::ranges::copy_if(discs, std::back_inserter(pictures), [&](const TKnownContour& disc) {
        if (disc.right - disc.left > widestHole) return DistanceFromEdge(disc) > 0;
        if (IsAloneInPicture(disc, all)) return true;
        auto alike = discs;
        std::erase_if(alike, [&](const TKnownContour& other) { return !IsCopyOf(disc, other); });
        return alike.size() > 1 && std::ranges::any_of(alike, [&](const TKnownContour& other) { return LiesBeside(all, other); });
    });
    std::ranges::copy_if(discs, std::back_inserter(heels), [&](const auto& disc) { return !IsAmong(pictures, disc) && LiesBeside(pictures, disc); });
    Add(pictures, heels), Add(pictures, others);
    return pictures;
}

// That is cut out, or will be: an engraver's layer, or one with texts, holds none of its own.
static bool LieInPart(const TVectorArray& lines, const TVectorArray& elsewhere, int layer)
{
    if (LayerThatCutsOut(lines)) return true;
    auto outlines = ContoursIn(ChainPathEnds(elsewhere, {}).records);
    std::erase_if(outlines, std::not_fn(IsClosed));
    const TPartsWithin parts(outlines);
    const auto isInPart = [&](const TKnownContour& shape) { return parts.hold(shape); };
    const bool isEngraved = UseOf(ReadToolRecord(layer)) == ToolForLines || !DrawingTexts.vectors(layer).empty();
    return isEngraved && std::ranges::all_of(ContoursIn(lines), isInPart);
}

static TDrawnInParts DrawnInLayer(int number, bool areInPart)
{
    const auto lines = WithoutHelpLines(LinesOfLayer(number)), elsewhere = LinesOfOtherLayers(number);
    auto [drawn, rings] = DrawnAmong(lines, elsewhere, false);
    auto [inOtherLayer, others] = DrawnAmong(lines, elsewhere, true).drawn;
    if (!areInPart) Add(inOtherLayer, others);             // nobody has called them holes
    if (inOtherLayer.size() > drawn.surely.size() && (areInPart || LieInPart(lines, elsewhere, number))) drawn = {inOtherLayer, {}};
    if (!AreLetters(drawn.surely)) Add(drawn.maybe, std::exchange(drawn.surely, {}));
    Add(drawn.surely, rings);
    Add(drawn.maybe, RestOfPictures(number, drawn));
    const auto wereParts = [&](const TMadePath& path) {    // before the one around them was drawn
        const auto& cut = path.contoursBeside();
        const auto isOutline = [&](const TKnownContour& contour) { return IsAmong(cut, contour) && !LiesWithinSome(cut, contour); };
        return path.cutsPartsOut() && std::ranges::any_of(drawn.maybe, isOutline);
    };
    if (!drawn.maybe.empty())                 // some may have turned out to be openings
        for (const auto& path : TMadePaths().paths)
            if (path.cutsAlongThem() && !wereParts(path)) drawn.maybe = Without(drawn.maybe, path.contoursBeside());
    return drawn;
}

// None of the user's cutters goes into them, and they lie in an engraver's layer or beside letters of single lines: nobody means holes.
static TKnownContours DotsOfLayer(int number, const TKnownContours& letters)
{
    constexpr double widest = 2, widestOfLines = 1.3;
    auto tools = GetParam(ToolTableBlock);
    const auto fits = [&](int row) { return UseOf(tools[row]) != ToolForLines && 2 * CuttingWidthAtDepth(tools[row]) < widest; };
    if (std::ranges::any_of(TypedTools(tools), fits)) return {};
    const bool isLayerOfEngraver = UseOf(tools[number]) == ToolForLines;
    auto dots = ContoursIn(LinesOfLayer(number)), lines = dots;
    std::erase_if(dots, [=](const TKnownContour& dot) {
        return std::max(dot.right - dot.left, dot.top - dot.bottom) > (isLayerOfEngraver ? widest : widestOfLines) - ContourSlack || !IsDisc(dot);
    });
    if (isLayerOfEngraver && std::ranges::any_of(dots, [&](const TKnownContour& dot) { return LiesBeside(letters, dot); })) return dots;
    std::erase_if(lines, [](const TKnownContour& line) { return IsClosed(line); });
    std::erase_if(dots, [&](const TKnownContour& dot) {
        return std::ranges::none_of(lines, [&](const TKnownContour& line) {                // and not through it, as the marks of holes
            const double gap = GapBetween(line, dot);
            return gap > 0 && gap < 4 * (dot.right - dot.left);
        });
    });
    return dots;
}

TKnownContours LettersOfLayer(int number, bool areInPart, bool mayBeOpenings)
{
    auto [letters, others] = DrawnInLayer(number, areInPart);
    if (mayBeOpenings) Add(letters, others);
    Add(letters, ContoursIn(DrawingTexts.vectors(-1)));          // a part may have a border around those of another layer
    Add(letters, DotsOfLayer(number, letters));
    return letters;
}

TElements TextsAndOthers(const TVectorArray& contours, bool areInPart) { return Divide(contours, LettersOfLayer(CurrentLayer, areInPart)); }

bool AreTexts(const TVectorArray& contours) { return !contours.empty() && AreAllAmong(ContoursIn(contours), LettersOfLayer(CurrentLayer)); }

std::vector<TKnownContours> LinesOfText()
{
    const auto store = ReadTextStore();
    std::vector<TKnownContours> texts;
    for (const auto& [line, frame] : store.lines)
        if (TextLineHasText(line)) texts.push_back(ContoursIn(LettersOfLine(store.header, line)));
    return texts;
}

// They and the borders around them.
static TKnownContours TextsWithin(const TVectorArray& drawn, const TKnownContours& letters)
{
    const auto outlines = ContoursIn(ChainPathEnds(Divide(drawn, letters).others, {}).records);
    const auto [polygons, owners] = PolygonsWithOwners(outlines);
    const TContourMap map(polygons);
    const auto size = [&](const auto& around) { return std::abs(SignedArea(polygons[size_t(around.first)])); };
    TKnownContours engraved;
    for (const auto& letter : letters) {
        auto around = map.windings({letter.within.x, letter.within.y});
        std::erase_if(around, [&](const auto& outline) { return !StaysWithin(*owners[size_t(outline.first)], letter); });
        if (around.empty()) continue;
        const auto part = std::ranges::max_element(around, {}, size);
        engraved.push_back(letter);
        for (const auto& border : around)
            if (LiesWithin(*owners[size_t(part->first)], *owners[size_t(border.first)])) engraved.push_back(*owners[size_t(border.first)]);
    }
    std::ranges::sort(engraved, {}, &TKnownContour::left);
    if (AreAllAmong(letters, engraved)) return engraved;
    auto words = LinesOfText();
    words.push_back(Without(letters, ContoursIn(DrawingTexts.vectors(-1))));               // drawn ones
    for (const auto& word : words) {          // it may be too long for its part
        const auto reachOut = Without(word, engraved);
        if (2 * reachOut.size() < word.size()) Add(engraved, reachOut);
    }
    return engraved;
}

TVectorArray WithoutTextsWithin(const TVectorArray& drawn, bool mayBeOpenings)
{
    return Divide(drawn, TextsWithin(drawn, LettersOfLayer(CurrentLayer, false, mayBeOpenings))).others;
}

TVectorArray PossibleOpenings(const TVectorArray& contours)
{
    return Divide(WithoutTexts(contours), DrawnInLayer(CurrentLayer, false).maybe).known;
}

TVectorArray WithoutBordersOfTexts(const TVectorArray& lines, int layer)
{
    const auto letters = LettersOfLayer(layer);
    return Divide(lines, Without(TextsWithin(LinesOfLayer(layer), letters), letters)).others;
}
