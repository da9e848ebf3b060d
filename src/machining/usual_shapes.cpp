#include "machining/usual_shapes.h"

#include <algorithm>
#include <cmath>
#include <ranges>

#include "documents/contours_within.h"
#include "documents/drawn_in_parts.h"
#include "documents/followed_lines.h"
#include "documents/known_contours.h"
#include "documents/known_paths.h"
#include "documents/left_to_mill.h"
#include "documents/parts_around.h"
#include "documents/texts_in_parts.h"
#include "documents/tool_cuts.h"
#include "documents/unmilled_lines.h"
#include "edit/contour_points.h"
#include "machining/contours_to_machine.h"
#include "machining/other_contours.h"
#include "machining/writing_tools.h"
#include "paths/contour_areas.h"
#include "paths/contour_machining.h"
#include "paths/contours.h"
#include "paths/welding.h"
#include "services/current_command.h"
#include "services/drawing_state.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/drawing_texts.h"
#include "store/extents.h"
#include "store/layer_names.h"
#include "store/plane_geometry.h"
#include "store/tool_table.h"
#include "tools/tool_choice.h"
#include "tools/tool_list.h"
#include "ui/work_area.h"
#include "vectorops/layout_files.h"

TShapes ShapesOf(const TContourMillingParams& params)
{
    return params.MachiningSide == SideRecessed ? Engraved : params.ClearingMethod == ClearingNone ? CutOut : Raised;
}

static bool AreOfOneSize(const TKnownContours& shapes)
{
    return std::ranges::all_of(shapes, [&](const TKnownContour& shape) { return IsCopyOf(shapes[0], shape); });
}

static bool AreHourMarks(const TKnownContours& marks)      // a flange has another number of bolts
{
    constexpr size_t hours = 12;
    TVectorArray places;
    for (const auto& mark : marks) places.push_back({KindPoint, float(mark.x), float(mark.y)});
    if (marks.size() != hours || !AreOfOneSize(marks)) return false;
    const auto middle = MiddleOf(places);
    const auto isAround = [&](const TVectorRecord& place) { return std::abs(PointDistance(place, middle) - PointDistance(places[0], middle)) < ContourSlack; };
    return std::ranges::all_of(places, isAround);
}

static auto NeighboursOf(const TKnownContours& dots)       // how many stand close beside one, at least and at most
{
    constexpr double close = 0.6;             // widths
    constexpr double screw = 0.3;             // of the bore that it stands beside, as those of motors and fans
    const auto widthOf = [](const TKnownContour& dot) { return dot.right - dot.left; };
    return std::ranges::minmax(dots | std::views::transform([&](const TKnownContour& a) {
        return std::ranges::count_if(dots, [&](const TKnownContour& b) {
            const auto [smaller, larger] = std::minmax({widthOf(a), widthOf(b)});
            return &a != &b && smaller > screw * larger && std::hypot(a.x - b.x, a.y - b.y) < (smaller + larger) / 2 + close * larger;
        });
    }));
}

bool AreDrawnDots(const TVectorArray& contours)
{
    constexpr double widestOfSieve = 8;
    const auto dots = ContoursIn(contours);
    const auto [least, most] = NeighboursOf(dots);         // a jack and its light stand by twos
    const bool areOfSieve = AreOfOneSize(dots) && dots[0].right - dots[0].left < widestOfSieve;
    return std::ranges::all_of(dots, IsDisc) && (AreHourMarks(dots) || (least > 0 && most > 1 && !areOfSieve));
}

static TKnownContours DrawnParts() { return ContoursIn(JoinContours(ClosedOnes(OtherContours()))); }

static bool ReachAcrossParts(const TVectorArray& contours)
{
    const auto parts = DrawnParts();
    return std::ranges::any_of(ContoursIn(contours), [&](const TKnownContour& shape) {
        return std::ranges::any_of(parts, [&](const TKnownContour& part) { return ReachesAcross(shape, part) && TPartsWithin({part}).hold(shape); });
    });
}

static bool AreTrays(const TKnownContours& shapes)         // windows would leave a thin frame of their part, or one that is open
{
    constexpr double thin = 5;
    const auto parts = DrawnParts();
    return std::ranges::any_of(parts, [&](const TKnownContour& part) {
        const auto within = DrawnWithin(part, shapes);
        if (within.empty() || LiesWithinSome(parts, part)) return false;           // that is a line around them
        const auto all = BoxAround(within);
        const auto [least, most] = std::minmax({all.left - part.left, all.bottom - part.bottom, part.right - all.right, part.top - all.top});
        return most < thin || least < ContourSlack;
    });
}

static bool HasLayerOfEngraver()
{
    const auto own = ReadToolRecord(CurrentLayer);
    return CheckTool(own) == 0 && UseOf(own) == ToolForLines;
}

bool HoldHoles(const TVectorArray& contours)
{
    constexpr float widestButton = 23;        // of a panel; beside other shapes such discs may be parts
    const auto shapes = ContoursIn(contours), reliefs = ContoursIn(ReliefOutlines()), texts = ContoursIn(DrawingTexts.vectors(-1));
    const bool mayBeLogo = HasLayerOfEngraver() && (!AreOfOneSize(shapes) || !TextsAndOthers(LinesOfLayer(CurrentLayer)).known.empty());
    const bool mayBeButtons = std::ranges::all_of(shapes, [](const TKnownContour& shape) { return IsDisc(shape) && shape.right - shape.left < widestButton; });
    const float widest = mayBeLogo ? 8 : mayBeButtons ? widestButton : 20, widestSlot = mayBeLogo ? 5 : 10;
    const auto isHole = [&](const TKnownContour& contour) {
        if (!RoundOf(contour.places) || IsAmong(reliefs, contour) || TPartsWithin({contour}).holdSomeOf(texts)) return false;          // a tag
        const auto outline = PolygonsOf(contour.places).front();
        return (contour.right - contour.left < widest && IsRound(outline)) || IsSlot(outline, widestSlot);
    };
    return std::ranges::any_of(shapes, isHole) && !HoldEachOther(shapes) && !ReachAcrossParts(contours);
}

static bool IsWide(const TKnownContour& shape)
{
    constexpr double widestSlot = 5;
    const auto isSlot = [](const TPolygon& outline) { return IsSlot(outline, widestSlot); };           // it may lie aslant
    return std::min(shape.right - shape.left, shape.top - shape.bottom) > widestSlot && std::ranges::none_of(PolygonsOf(shape.places), isSlot);
}

bool HoldWindows(const TVectorArray& contours)
{
    const auto isWindow = [](const TKnownContour& shape) { return IsWide(shape) && !IsRound(PolygonsOf(shape.places).front()); };
    return std::ranges::any_of(ContoursIn(contours), isWindow);
}

bool MayBeWindow(const TVectorArray& contours)
{
    constexpr double full = 0.87, oval = 1.05, square = 1.5;         // of its box; its long side
    const auto shapes = ContoursIn(contours);
    const auto& shape = shapes[0];
    const auto [narrow, wide] = std::minmax({shape.right - shape.left, shape.top - shape.bottom});
    if (shapes.size() > 1 || !IsWide(shape) || !DrawnWithin(shape, TMadePaths().drawn).empty()) return false;
    return IsDisc(shape) ? wide < oval * narrow : wide < square * narrow && std::abs(SignedArea(PolygonsOfAll(shapes).front())) > full * wide * narrow;
}

static TVectorArray OthersOfLayer(const TVectorArray& contours)        // closed ones
{
    return JoinContours(ClosedOnes(SplitContours(Divide(LinesOfLayer(CurrentLayer), ContoursIn(contours)).others)));
}

bool HaveLayerApart(const TVectorArray& contours) { return !LieAt(Within, SplitContours(contours), OthersOfLayer(contours)); }

// Whoever wants a window draws it with its part, or with the holes. What has a layer of its own is mostly sunk.
bool MayBePockets(const TVectorArray& contours)
{
    const auto shapes = ContoursIn(contours);
    if (ReachAcrossParts(contours)) return true;
    const auto areDots = [&] { return UseOf(ReadToolRecord(CurrentLayer)) == ToolForLines && AreDrawnDots(contours); };
    if (AreTexts(contours) || std::ranges::none_of(shapes, IsWide) || (HoldHoles(contours) && !areDots())) return false;
    const bool mayLieInFrame = std::ranges::any_of(shapes, MayBeIsland) && LayerThatCutsOut(OthersOfLayer(contours));
    return mayLieInFrame || HaveLayerApart(contours);
}

bool HoldsTextOrLines() { return DrawingTexts.any() || !std::ranges::all_of(ContoursIn(LinesOfLayer(CurrentLayer)), IsClosed); }

// What lies in an engraver's layer is mostly drawn on its part, but for panel holes of several sizes: a picture's discs stand close together.
TShapes PocketsOrOpenings(const TVectorArray& contours)
{
    const auto shapes = ContoursIn(contours);
    if (ReachAcrossParts(contours) || AreTrays(shapes)) return Engraved;
    const bool areHoles = std::ranges::all_of(shapes, IsDisc) && NeighboursOf(shapes).max == 0;
    const bool isOfEngraver = UseOf(ReadToolRecord(CurrentLayer)) == ToolForLines;
    if (isOfEngraver && areHoles && !HoldsTextOrLines()) return Hole;
    return (isOfEngraver && !areHoles) || HoldEachOther(shapes) ? Engraved : Unclear;      // a pocket with its island
}

TVectorArray Outermost(const TVectorArray& contours)
{
    const auto all = ContoursIn(contours);
    auto inner = all;
    std::erase_if(inner, [&](const TKnownContour& shape) { return !LiesWithinSome(all, shape); });
    return Divide(contours, inner).others;
}

static bool LieInDrawnPart(const TVectorArray& contours, bool areHoles)
{
    constexpr float slack = 1;
    auto outlines = ClosedOnes(OtherContours());
    std::erase_if(outlines, [](const TVectorArray& outline) {
        const auto box = VectorArrayExtents(outline);
        return WidthOf(box) > WidthOf(PlateExtents) - slack && HeightOf(box) > HeightOf(PlateExtents) - slack;
    });
    const auto all = JoinContours(outlines), parts = areHoles ? Outermost(all) : all;      // a border or their seat may go round them
    return !HoldEachOther(ContoursIn(contours)) && LieAt(Within, SplitContours(contours), parts) && !LieAt(Beside, SplitContours(contours), parts);
}

bool LieInDrawnPart(const TVectorArray& contours) { return LieInDrawnPart(contours, HoldHoles(contours)); }

// In customers' drawings, and by whoever names its tool. "Slot drill" is only a tool's name.
static bool IsLayerCalled(std::initializer_list<std::string_view> words)
{
    const auto holdsSome = [](const std::string& name, std::initializer_list<std::string_view> parts) {
        return std::ranges::any_of(parts, [&](std::string_view part) { return name.find(part) != name.npos; });
    };
    const auto tool = UpperCaseGerman(ReadToolRecord(CurrentLayer).FrText.str());
    const bool isOfTool = holdsSome(tool, {"DRILL", "BOHR", "MILL", "FRÄS"_t});
    return holdsSome(UpperCaseGerman(NameOfLayer(CurrentLayer)), words) || (!isOfTool && holdsSome(tool, words));
}

static bool AreCalledEngraving() { return IsLayerCalled({"ENGRAV", "GRAVUR"}); }

TShapes ShapesAsCalled(const TVectorArray& contours)
{
    const bool areSunk = AreCalledEngraving() || IsLayerCalled({"POCKET", "RECESS", "BLIND", "TASCHE", "VERTIEFUNG"});
    const bool areOpenings = !areSunk && IsLayerCalled({"HOLE", "DRILL", "BORE", "CUTOUT", "OPENING", "WINDOW", "INNER", "INSIDE", "THROUGH", "THRU",
                                                        "LOCH", "LÖCHER"_t, "BOHR", "AUSSCHNITT", "DURCHBR", "FENSTER", "INNEN"});
    const auto within = areSunk ? Outermost(contours) : contours;            // a pocket may have islands
    const auto lieInPart = [&] { return LayerThatCutsOut(contours) || LieInDrawnPart(within, areOpenings || HoldHoles(within)); };
    if ((!areSunk && !areOpenings) || WithoutTexts(contours).empty() || !lieInPart()) return Unclear;
    return areSunk ? Engraved : HoldEachOther(ContoursIn(contours)) ? Unclear : Hole;
}

// Letters that no cutter of the list could cut apart. Pendants and washers are all of one form.
static bool StandTooClose(const TVectorArray& letters)
{
    const auto tools = OfferedTools();
    const int cutter = ToolToCutOut(*tools, CurrentLayer);
    const auto outlines = Outermost(letters);
    if (MayBePartsOfBoard(letters, (*tools)[size_t(cutter)]) || AreOfOneSize(ContoursIn(outlines))) return false;
    float narrowest = RadiusOf((*tools)[size_t(cutter)]);
    for (const int row : CuttersInPlaceOf(*tools, cutter)) narrowest = std::min(narrowest, RadiusOf((*tools)[size_t(row)]));
    const auto polygons = PolygonsOf(outlines);
    const TContourMap map(polygons);
    return std::ranges::any_of(polygons, [&](const TPolygon& letter) {
        return std::ranges::any_of(letter, [&](TPlanePoint corner) { return map.near(corner, 2 * narrowest + ContourSlack).size() > 1; });
    });
}

static bool IsHandwriting(const TVectorArray& contours)
{
    constexpr double thinnestPart = 1;
    return StrokeWidth(contours) < thinnestPart && !std::ranges::all_of(PolygonsOf(contours), IsConvex);
}

bool ArePicturesOnPlate(const TVectorArray& contours)
{
    const auto texts = ContoursIn(DrawingTexts.vectors(-1)), shapes = Without(ContoursIn(contours), texts);
    auto outlines = ContoursIn(JoinContours(ClosedOnes(SplitContours(Divide(JoinContours(OtherContours()), texts).others))));
    Add(outlines, shapes);
    if (texts.empty() || shapes.empty() || TPartsWithin(outlines).goRoundSomeOf(texts) || !CaptionsOfParts().empty()) return false;
    return !AreSomeAmong(shapes, OpeningsOfPlate());
}

// As brackets are, but for their roundings.
static bool IsOfRightAngles(const TPolygon& outline)
{
    constexpr double most = 0.7, slack = 0.05;
    struct TSide { double length, direction; };
    std::vector<TSide> sides;
    for (size_t i = 0; i < outline.size(); i++) {
        const auto &from = outline[i], &to = outline[(i + 1) % outline.size()];
        sides.push_back({std::hypot(to.x - from.x, to.y - from.y), std::atan2(to.y - from.y, to.x - from.x)});
    }
    const auto longest = std::ranges::max(sides, {}, &TSide::length);
    double straight = 0;
    for (const auto& side : sides)
        if (std::abs(std::remainder(side.direction - longest.direction, M_PI / 2)) < slack) straight += side.length;
    return straight > most * Perimeter(outline);
}

static bool AreSigns(const TVectorArray& contours)         // they hold letters or pictures
{
    const auto outermost = ContoursIn(Outermost(contours));
    return !DrawnInParts(ContoursIn(contours)).surely.empty() || TPartsWithin(outermost).holdSomeOf(ContoursIn(DrawingTexts.vectors(-1)));
}

// On a bought plate, in the layer of an engraver. A part that is drawn there has holes or engraving.
static bool IsPictureAlone(const TVectorArray& contours)
{
    const auto shapes = ContoursIn(contours), outermost = ContoursIn(Outermost(contours)), inner = Without(shapes, outermost);
    const bool areWindows = std::ranges::all_of(PolygonsOfAll(inner), IsConvex) && std::ranges::all_of(PolygonsOfAll(outermost), IsOfRightAngles);
    const bool areHoles = !inner.empty() && (areWindows || std::ranges::all_of(inner, IsDisc));
    return HasLayerOfEngraver() && !areHoles && !std::ranges::all_of(PolygonsOfAll(outermost), IsConvex);
}

// On a bought plate: a cutter that frees parts leaves hardly anything of them.
static bool AreSmallLetters(const TVectorArray& contours)
{
    constexpr double largest = 20, thinnestPart = 2;
    const auto tools = GetParam(ToolTableBlock);
    const auto isThin = [&](int row) { return 2 * tools[row].FrS < thinnestPart; };
    const auto isLarge = [=](const TKnownContour& shape) { return std::max(shape.right - shape.left, shape.top - shape.bottom) > largest; };
    if (std::ranges::any_of(TypedCutters(tools), isThin) || std::ranges::any_of(ContoursIn(contours), isLarge)) return false;
    return StrokeWidth(contours) < thinnestPart && !std::ranges::all_of(PolygonsOf(contours), IsConvex);
}

bool AreEngraved(const TVectorArray& contours)
{
    constexpr int inlays = 709, clearInlay = 713;          // an inlay's piece is a part
    const bool isInlay = CurrentCommand == inlays || CurrentCommand == clearInlay;
    if (ShapesAsCalled(contours) != Unclear) return AreCalledEngraving();
    if (AreTexts(contours) || IsHandwriting(contours) || (!isInlay && HasEngraversAlone(GetParam(ToolTableBlock)))) return true;
    if (LayerThatCutsOut(contours)) return false;
    if (ArePicturesOnPlate(contours)) return true;
    const auto [surely, maybe] = DrawnInParts(ContoursIn(contours), true);
    if (surely.empty() && maybe.empty()) return false;
    if (LieInDrawnPart(contours) || (HasLayerOfEngraver() && LieInOutline(Outermost(contours)))) return true;
    if (AreSigns(contours)) return false;
    return (!surely.empty() && StandTooClose(contours)) || (!isInlay && (IsPictureAlone(contours) || AreSmallLetters(contours)));
}

bool MayBeWord(const TVectorArray& contours)
{
    constexpr double overshoot = 0.03;        // of an O
    constexpr double boldest = 0.25;          // stroke, of a letter's height
    constexpr size_t least = 3;
    const auto all = ContoursIn(contours), letters = ContoursIn(Outermost(contours));
    if (all.size() > 3 * letters.size()) return false;
    return std::ranges::any_of(letters, [&](const TKnownContour& first) {
        const double height = first.top - first.bottom, slack = overshoot * height;
        auto level = letters;
        std::erase_if(level, [&](const TKnownContour& letter) {
            return std::abs(letter.top - first.top) >= slack || std::abs(letter.bottom - first.bottom) >= slack;
        });
        const auto isOther = [&](const TKnownContour& letter) { return !HasSameForm(first, letter); };
        if (level.size() < least || std::ranges::none_of(level, isOther)) return false;
        auto beside = Without(all, level);
        std::erase_if(beside, [&](const TKnownContour& shape) { return LiesWithinSome(level, shape); });
        const bool areParts = std::ranges::any_of(beside, [&](const TKnownContour& shape) { return IsDisc(shape) && LiesWithinSome(beside, shape); });
        return StrokeWidth(areParts ? contours : RecordsOf(Without(all, beside))) < boldest * height;
    });
}

static bool HoldDiscs(const TKnownContours& outlines, double widest)
{
    const auto isHeld = [&](const TKnownContour& shape) { return IsDisc(shape) && shape.right - shape.left < widest && LiesWithinSome(outlines, shape); };
    return std::ranges::any_of(outlines, isHeld);
}

constexpr double WidestScrew = 11;            // larger discs are pictures

bool MayBeBorderOfPlate(const TVectorArray& contours, bool isAroundLetters)
{
    constexpr float widest = 4, widestAroundLetters = 10, onEdge = 0.1f;
    const auto box = VectorArrayExtents(contours);
    const auto& [low, high] = PlateExtents;
    const auto [least, most] = std::minmax({box.min.x - low.x, box.min.y - low.y, high.x - box.max.x, high.y - box.max.y});
    const auto tool = ReadToolRecord(CurrentLayer);
    if (isAroundLetters && least > onEdge && most < widestAroundLetters) return true;
    if (UseOf(tool) == ToolForLines) return most < widest && (most > onEdge || !HoldDiscs(ContoursIn(WithoutTextsWithin(contours)), WidestScrew));
    return least > onEdge && most < 2 * tool.FrS + onEdge;
}

static bool GoRoundTexts(const TVectorArray& contours, int layer = -1, double widest = INFINITY)           // and no holes: those would lie in a part
{
    const auto texts = ContoursIn(DrawingTexts.vectors(layer)), outlines = Without(ContoursIn(contours), texts);
    return TPartsWithin(outlines).goRoundSomeOf(texts) && !HoldDiscs(outlines, widest);
}

bool MayBeBorderOfName(const TVectorArray& contours)
{
    return GoRoundTexts(contours, CurrentLayer, WidestScrew) && MayBeBorderOfPlate(contours, true);
}

TShapes UsualShapes()
{
    const auto contours = ContoursToMachine();
    if (AreEngraved(contours) || LayerThatCutsOut(contours)) return Engraved;
    if (LieInDrawnPart(contours)) return GoRoundOpenings(contours) ? Engraved : Hole;
    if (AreAllAmong(ContoursIn(contours), OpeningsOfPlate())) return ScrewHolesOfPlate().empty() ? Unclear : Hole;         // nobody screws a sheet of parts
    const bool areHoles = HoldHoles(WithoutTexts(contours)) && !GoRoundOpenings(contours);
    const bool mayBeSunk = areHoles || LieInOutline(Outermost(contours));            // openings may lie in a pocket or border
    const bool mayBeBorder = MayBeBorderOfPlate(contours, GoRoundTexts(contours)) || MayBeBorderOfName(contours);
    return mayBeSunk || MayBeWord(contours) || mayBeBorder ? Unclear : CutOut;
}

bool WereMade(TShapes shapes, TShapes usual)
{
    const TMadePaths made;
    const auto isThere = [&](const TKnownContour& then) {
        return std::ranges::any_of(made.drawn, [&](const TKnownContour& now) { return HasSameForm(then, now); });
    };
    const auto isPicture = [](const TMadePath& path) { return !DrawnInParts(path.contoursBeside(), true).surely.empty(); };
    return std::ranges::any_of(made.paths, [&](const TMadePath& path) {
        const auto milled = path.likeContour();
        if (!milled || ShapesOf(*milled) != shapes || (usual == Hole && isPicture(path))) return false;
        return !path.lacksAll() || std::ranges::any_of(path.someMissing(), isThere);
    });
}

bool WereField(const TVectorArray& contours)
{
    const auto shapes = ContoursIn(contours);
    return std::ranges::any_of(TMadePaths().paths, [&](const TMadePath& path) { return path.likeContour() && AreAllAmong(shapes, path.contoursBeside()); });
}
