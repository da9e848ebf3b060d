#include "machining/contour_milling.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <ranges>
#include <set>
#include <utility>

#include "documents/drawn_in_parts.h"
#include "documents/followed_lines.h"
#include "documents/known_contours.h"
#include "documents/known_paths.h"
#include "documents/left_to_mill.h"
#include "documents/made_before.h"
#include "documents/old_paths.h"
#include "documents/parts_around.h"
#include "documents/texts_in_parts.h"
#include "machining/hole_jobs.h"
#include "machining/machined_path.h"
#include "machining/milling_rows.h"
#include "paths/contour_areas.h"
#include "paths/contour_machining.h"
#include "paths/contour_paths.h"
#include "paths/contours.h"
#include "paths/narrow_places.h"
#include "paths/offset_engine.h"
#include "paths/path_check.h"
#include "paths/path_connection.h"
#include "paths/welding.h"
#include "screen/menus.h"
#include "services/current_command.h"
#include "services/drawing_state.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/drawing_texts.h"
#include "store/elements.h"
#include "store/extents.h"
#include "store/file_contents.h"
#include "store/layer_choice.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/selection.h"
#include "store/tool_table.h"
#include "store/undo.h"
#include "tools/path_file_tools.h"
#include "tools/tool_dialog.h"
#include "tools/tool_library.h"
#include "ui/drawing.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/choice_box.h"
#include "ui/widgets/status_line.h"
#include "ui/widgets/status_message.h"
#include "ui/widgets/window_note.h"
#include "ui/work_area.h"
#include "vectorops/contour_sorting.h"
#include "vectorops/layout_files.h"

namespace {

using T = TContourMillingParams;
using Rows = TMillingRows<T>;

constexpr int ShortForm = 1, FullForm = 2;

TParamDialogResult EditMilling(T& params, const std::string& title)
{
    const bool full = params.DialogForm != ShortForm;
    const auto shown = LinesToShow(params, full);
    return EditSettings(params, WithNote(title, {6100, 6101, 6102, 6103}), {
        Rows::tool(), Rows::targetLayer(), Rows::allowance(shown(&T::Allowance)), Rows::method(shown(&T::CorrectionMethod)), Rows::side(),
        Rows::direction(shown(&T::MillingDirection)), Rows::roundingAngle(shown(&T::RoundingAngle)), Rows::deleteOriginals(shown(&T::DeleteOriginals)),
        Rows::storeWithTool(shown(&T::StoreWithTool)), Rows::clearing(), Rows::overlap(shown(&T::Overlap)), Rows::hatchAngle(shown(&T::HatchAngle)),
    }, {.Page = full ? DialogSecondPage : DialogFirstPage, .Change = ClearsPockets()});
}

TParamDialogResult EditPathAsDrawn(T& params, const std::string& title)
{
    return EditSettings(params, WithNote(title, {6104}), {Rows::tool(), Rows::targetLayer(), Rows::deleteOriginals(), Rows::storeWithTool()});
}

struct TMillingJob {
    T params;
    TToolRecord tool;
};

// What was typed is kept for the next time, also when the tool isn't fit for it. What is only proposed isn't.
std::optional<TMillingJob> AskMilling(TParamDialogResult (*edit)(T& params, const std::string& title), const std::string& title, const T& proposed,
                                      TToolUse use = ToolForParts, float room = AnyRoom)
{
    auto params = proposed;
    params.ToolNumber = std::max<int16_t>(params.ToolNumber, 0);
    params.RoundingAngle = std::clamp(float(params.RoundingAngle), 5.0f, 180.0f);
    if (!RequireTool(params.ToolNumber, NeedsEverything, use, room)) return {};
    TParamDialogResult result;
    do {
        result = edit(params, title);
        if (!result) return {};
        if (result.Code == LeaveF3) params.DialogForm = uint8_t(params.DialogForm == ShortForm ? FullForm : ShortForm);
    } while (result.Code == LeaveF3 || !TargetLayerExists(params));
    params.ExplicitOffset = -1;
    KeepMilling(params, proposed);
    if (!RequireTool(params.ToolNumber, NeedsEverything, use, room)) return {};
    return TMillingJob{params, ReadToolRecord(params.ToolNumber)};
}

// What is drawn and isn't machined now; some of the current layer may have been left out, too. What stays out of the output isn't on
// the plate: distributed parts lie above the originals.
std::vector<TVectorArray> OtherContours()
{
    const auto startOf = [](const TVectorArray& contour) { return std::pair(+contour[0].x, +contour[0].y); };
    std::set<std::pair<float, float>> machined;
    if (!SelectionActive)
        for (const auto& contour : SplitContours(ReadVectorFile(SelectionFile))) machined.insert(startOf(contour));
    std::vector<TVectorArray> others;
    const auto goesOut = GetParam(OutputLayersBlock);
    const auto add = [&](int layer, const TVectorArray& records) {
        for (auto& contour : SplitContours(records))
            if (layer != CurrentLayer || !machined.contains(startOf(contour))) others.push_back(std::move(contour));
    };
    for (int layer = 0; layer <= HighestLayer; layer++) {
        if (!LayerActive[layer] || (layer != CurrentLayer && !(goesOut[layer] & IsMilled))) continue;
        const auto records = LayerRecordCounts[layer] > 0 ? WithoutReliefObjects(ReadVectorFile(LayerFileName(layer))) : TVectorArray{};
        add(layer, DrawingTexts.vectors(layer));
        for (const auto& [first, last] : StretchesWithoutTool(records)) add(layer, {records.begin() + first, records.begin() + last});
    }
    return others;
}
std::vector<TVectorArray> ClosedOnes(std::vector<TVectorArray> contours)            // also those in single lines
{
    contours = SplitContours(ChainPathEnds(JoinContours(contours), {}).records);
    std::erase_if(contours, [](const auto& contour) { return !RoundOf(contour); });
    return contours;
}

enum TPlace { Within, Beside };
bool LieAt(TPlace place, const std::vector<TVectorArray>& contours, const TVectorArray& shapes)
{
    const auto outlines = ContoursIn(shapes);
    const TPartsWithin parts(outlines);
    return std::ranges::any_of(contours, [&](const TVectorArray& contour) { return parts.hold(ContoursIn(contour).front()) == (place == Within); });
}

bool LieInOutline(const TVectorArray& shapes) { return LieAt(Within, SplitContours(shapes), JoinContours(ClosedOnes(OtherContours()))); }

enum TShapes { Unclear, CutOut, AllCutOut, Raised, Hole, Engraved };           // the answers to the question what they are to be
TShapes ShapesOf(const T& params)
{
    return params.MachiningSide == SideRecessed ? Engraved : params.ClearingMethod == ClearingNone ? CutOut : Raised;
}

bool HoldScrewHoles(const TVectorArray& contours)          // of a plate that was bought or sawn
{
    constexpr float widest = 20;
    const auto shapes = ContoursIn(contours), reliefs = ContoursIn(ReliefOutlines());
    const auto isHole = [&](const TKnownContour& contour) {
        const bool isSmall = contour.right - contour.left < widest && !IsAmong(reliefs, contour);
        return isSmall && RoundOf(contour.places) && IsRound(PolygonsOf(contour.places).front());
    };
    return std::ranges::any_of(shapes, isHole) && !HoldEachOther(shapes);
}

bool LieInDrawnPart(const TVectorArray& contours)          // all of them; what is as large as the plate is a sheet with parts in it
{
    constexpr float slack = 1;
    auto outlines = ClosedOnes(OtherContours());
    std::erase_if(outlines, [](const TVectorArray& outline) {
        const auto box = VectorArrayExtents(outline);
        return WidthOf(box) > WidthOf(PlateExtents) - slack && HeightOf(box) > HeightOf(PlateExtents) - slack;
    });
    const auto parts = JoinContours(outlines);
    return !HoldEachOther(ContoursIn(contours)) && LieAt(Within, SplitContours(contours), parts) && !LieAt(Beside, SplitContours(contours), parts);
}

bool AreEngraved(const TVectorArray& contours)             // texts, and what may be a picture in a part that isn't cut out yet
{
    if (AreTexts(contours)) return true;
    const auto [surely, maybe] = DrawnInParts(ContoursIn(contours), true);
    return !(surely.empty() && maybe.empty()) && !LayerThatCutsOut(contours) && LieInDrawnPart(contours);
}

TShapes UsualShapes()
{
    const auto contours = ContoursToMachine();
    if (AreEngraved(contours) || LayerThatCutsOut(contours)) return Engraved;
    if (LieInDrawnPart(contours)) return Hole;
    return HoldScrewHoles(contours) || LieInOutline(contours) ? Unclear : CutOut;
}

bool WereMade(TShapes shapes)                 // in this drawing, of what is still there, maybe elsewhere: the user has said what he wants
{
    const TMadePaths made;
    const auto isThere = [&](const TKnownContour& then) {
        return std::ranges::any_of(made.drawn, [&](const TKnownContour& now) { return HasSameForm(then, now); });
    };
    return std::ranges::any_of(made.paths, [&](const TMadePath& path) {
        return path.runsBesideContours() && ShapesOf(path.settings()) == shapes && (!path.lacksAll() || std::ranges::any_of(path.someMissing(), isThere));
    });
}

bool FitsIntoLetters(TToolRecord tool, const TVectorArray& letters, double room = 1.25)      // in cutters: it leaves little in their corners
{
    return StrokeWidth(letters) >= room * 2 * CuttingWidthAtDepth(tool);
}

// Letters in no outline, and so wide that an engraver would take hours.
bool MayBePartsOfBoard(const TVectorArray& letters, const TToolRecord& tool, double wide = 3)
{
    return CheckTool(tool) == 0 && UseOf(tool) == ToolForParts && FitsIntoLetters(tool, letters, wide) && !LieInOutline(letters);
}

int16_t ToolToEngrave(int16_t proposed, bool fits, std::optional<int> layerAround)       // which cuts their part out
{
    const bool goesThrough = layerAround && ReadToolRecord(proposed).FEt >= DeepestPathIn(*layerAround);
    return fits && !goesThrough ? proposed : ToolToFollow(proposed);
}

bool WritesClearly(TToolRecord tool, const TVectorArray& letters)
{
    constexpr float boldest = 1 / 6.0f;       // stroke, of a letter's height
    float height = 0;
    for (const auto& letter : SplitContours(letters)) {
        const auto size = VectorArrayExtents(letter);
        height = std::max({height, WidthOf(size), HeightOf(size)});
    }
    const bool areOutlines = std::ranges::all_of(SplitContours(letters), [](const auto& letter) { return RoundOf(letter).has_value(); });
    return UseOf(tool) == ToolForLines || (2 * CuttingWidthAtDepth(tool) <= boldest * height && (!areOutlines || FitsIntoLetters(tool, letters, 2)));
}

// A ball cutter or a thin end mill that the user has, in place of a pointed tool that he hasn't.
int16_t OwnToolToWrite(int16_t pointed, const TVectorArray& lines, std::optional<int> layerAround)
{
    const auto tools = GetParam(ToolTableBlock);
    const auto typed = TypedTools(tools);
    const auto writes = [&](int row) {
        const auto& tool = tools[row];
        const bool goesThrough = layerAround && tool.FEt >= DeepestPathIn(*layerAround);
        return CheckTool(tool) == 0 && !goesThrough && WritesClearly(tool, lines) && !IsTooThick(tool, lines);
    };
    const auto own = std::ranges::count(typed, pointed) > 0 ? typed.end() : std::ranges::find_if(typed, writes);
    return own == typed.end() ? pointed : int16_t(*own);
}

// Drill points beside a name or lines are no part of these. Dots of letters are.
struct TFollowed { TVectorArray lines, points; };
TFollowed DrillPointsApart(const TVectorArray& drawn)
{
    TFollowed followed;
    for (const auto& [first, last] : ElementsOf(drawn)) {
        const TVectorArray element(drawn.begin() + first, drawn.begin() + last);
        auto& records = HoldsOnlyPoints(element) && !AreTexts(element) ? followed.points : followed.lines;
        records.insert(records.end(), element.begin(), element.end());
    }
    return followed;
}

float RoomBeside(T params, bool areParts, bool leavesDrawnOnes = true)          // texts within outlines are engraved
{
    auto contours = ContoursToMachine();
    if (areParts) contours = WithoutTextsWithin(contours, leavesDrawnOnes);
    if (areParts) contours = WithoutReliefsWithin(contours);
    params.MachiningSide = areParts ? SideRaised : SideRecessed, params.ExplicitOffset = -1;
    return RoomForCutter(contours, params);
}

int16_t CutterBeside(const T& params, float room)          // no engraver
{
    const bool isPointed = UseOf(ReadToolRecord(params.ToolNumber)) == ToolForLines;
    return int16_t(ToolToCutOut(GetParam(ToolTableBlock), isPointed ? CurrentLayer : +params.ToolNumber, room));
}

int16_t ClearingOfOpening(const T& params)     // by its cutter
{
    const bool wantsNone = params.MachiningSide == SideRecessed && params.ClearingMethod == ClearingNone;
    const bool holdFields = HoldFields(ContoursIn(ContoursToMachine()), ReadToolRecord(params.ToolNumber));
    return wantsNone || holdFields ? +ClearingNone : ClearingOfPocket(params.ClearingMethod);
}

// The openings may be engraving: they are marked, and only cut out with their part if that is the answer. A hole goes through, an engraving or
// pocket keeps a floor.
TShapes AskShapes(T& params, TShapes marked, bool toolIsPicked, const TVectorArray& openings)
{
    constexpr int whatToMake = 7100, deep = 7240, raisedClears = 7101;
    struct TAnswer { TShapes shapes; int text; };
    std::vector<TAnswer> answers;
    const auto drawn = ContoursToMachine();
    const bool isInPart = LayerThatCutsOut(drawn).has_value();
    if (!isInPart) answers.push_back({CutOut, 7102});
    if (!isInPart && !openings.empty()) {
        answers.push_back({AllCutOut, 7600});
        HideSoftCursor();
        DrawVectors(drawn, CurrentLayerColor());           // all may be selected
        DrawVectors(openings, ColorSelected);
    }
    answers.insert(answers.end(), {{Raised, 1549}, {Hole, 7631}, {Engraved, 7630}});
    const auto engraves = [](int row) { return UseOf(ReadToolRecord(row)) == ToolForLines; };
    const int engraver = engraves(params.ToolNumber) ? +params.ToolNumber : CurrentLayer;
    const bool hasBothTools = marked != Engraved && !toolIsPicked && engraves(engraver);
    std::vector<TChoiceButton> buttons;
    for (const auto& answer : answers) buttons.push_back({GetProgramText(answer.text)});
    const auto numberOf = [&](TShapes shapes) { return int(std::ranges::find(answers, shapes, &TAnswer::shapes) - answers.begin()) + 1; };
    const bool holdTexts = WithoutTextsWithin(drawn, false).size() < drawn.size();         // their outline is the ground that they rise from
    const auto depth = ' ' + RealToText(0, 3, ReadToolRecord(params.ToolNumber).FEt) + ' ';
    const auto hint = holdTexts ? TextLines({deep}) : TextLines({deep, raisedClears});
    const int button = ShowChoiceBox(MenuTextOfCommand(CurrentCommand), GetProgramText(whatToMake) + depth + hint, buttons,
                                     marked == Unclear ? 0 : numberOf(marked), numberOf(Raised));
    const auto answer = button == 0 ? Unclear : answers[button - 1].shapes;
    if (answer == Engraved && hasBothTools) params.ToolNumber = int16_t(engraver);
    const bool isCutOut = answer == CutOut || answer == AllCutOut, mayBeHole = answer == Engraved && !isInPart && !engraves(params.ToolNumber);
    const bool needsRoom = isCutOut || mayBeHole;
    if (answer == Hole || (needsRoom && !toolIsPicked)) params.ToolNumber = CutterBeside(params, RoomBeside(params, isCutOut, answer != AllCutOut));
    if (answer == Unclear) return answer;
    params.ClearingMethod = isCutOut ? +ClearingNone : answer == Hole ? ClearingOfOpening(params) : ClearingOfPocket(params.ClearingMethod);
    params.MachiningSide = answer == Hole || answer == Engraved || (answer == Raised && holdTexts) ? SideRecessed : SideRaised;
    if (answer == Engraved && holdTexts && LeaveTexts()) params.DeleteOriginals = 'N';
    return answer;
}

// An engraver is proposed for shapes that may as well be the windows and slots of their part.
bool EngravesOpenings(const T& params)
{
    const auto contours = ContoursToMachine();
    const bool engraves = ShapesOf(params) == Engraved && UseOf(ReadToolRecord(params.ToolNumber)) == ToolForLines;
    return engraves && !AreEngraved(contours) && DrawnInParts(ContoursIn(contours), true).surely.empty();
}

// The answer, or what nobody has to be asked about.
TShapes SettledShapes(T& params, const T& proposed, const TVectorArray& openings, bool isNew)
{
    constexpr int clearsOthers = 7011, goOn = 15;
    const auto shapes = ShapesOf(params), usual = UsualShapes();
    const bool toolIsPicked = params.ToolNumber != proposed.ToolNumber;
    const bool formIsPicked = params.MachiningSide != proposed.MachiningSide || params.ClearingMethod != proposed.ClearingMethod;
    if (formIsPicked && shapes == CutOut && !openings.empty()) {
        if (!toolIsPicked) params.ToolNumber = CutterBeside(params, RoomBeside(params, true, false));
        return AllCutOut;
    }
    const bool isPicked = !isNew || formIsPicked;
    // Others that were raised before say nothing of these: all around them would be cleared away.
    const auto isKnown = [&] { return shapes == Raised ? SettingsToMakeAnew(ContoursToMachine(), OperationContourMilling).has_value() : WereMade(shapes); };
    const bool isUnusual = !isPicked && shapes != usual && !isKnown();
    if (usual == Engraved && !isPicked && !toolIsPicked && EngravesOpenings(params)) return AskShapes(params, Unclear, false, {});
    const auto inner = ContoursIn(openings);
    const bool mayBeRing = inner.size() == 2 && RoomBeside(params, false) != AnyRoom;      // a part in the opening of another
    const bool isLeftToProposal = !isPicked && !toolIsPicked && (mayBeRing || !HoldEachOther(inner));
    const bool mayBeOpenings = !openings.empty() && (usual == Engraved ? shapes == Engraved && isLeftToProposal : shapes == CutOut);
    if (isUnusual || mayBeOpenings) {
        constexpr float deepestLetters = 5;   // those that are engraved
        const auto tool = ReadToolRecord(params.ToolNumber);
        const auto contours = ContoursToMachine();
        const bool cutsOut = tool.FEt > deepestLetters || MayBePartsOfBoard(contours, tool) ||
                             (tool.FEt >= 2 * tool.FrS && MayBePartsOfBoard(contours, tool, 1.25));        // an engraving is wider than deep
        const bool isUnclear = usual == Engraved && !LayerThatCutsOut(contours) && cutsOut;
        return AskShapes(params, isUnclear ? Unclear : isUnusual ? usual : shapes, toolIsPicked, openings);
    }
    const bool clearsMore = isNew && shapes == Raised && LieAt(Beside, ClosedOnes(OtherContours()), ContoursToMachine());        // around a hole, its part
    return !clearsMore || AskYesNo(TextLines({clearsOthers, goOn})) ? shapes : Unclear;
}

// Drawn across the edge of what is joined there, by half at least: a slot, or an ear whose hole comes later. Whoever adds a tab lets it stick out.
struct TAcrossEdge { TKnownContour shape; TVectorArray within; };
std::vector<TAcrossEdge> ShapesAcrossEdges(const TVectorArray& drawn)
{
    constexpr double least = 0.45, most = 0.999, smaller = 0.5;
    auto shapes = ContoursIn(WithoutTexts(drawn));
    std::erase_if(shapes, [](const TKnownContour& shape) { return !RoundOf(shape.places); });
    std::vector<TPolygon> polygons;
    for (const auto& shape : shapes) polygons.push_back(PolygonsOf(shape.places).front());
    const auto areaOf = [&](size_t i) { return std::abs(SignedArea(polygons[i])); };
    const auto groups = MeetingGroups(polygons);
    const auto overlap = [](const TKnownContour& a, const TKnownContour& b) {  // by their boxes
        return a.left < b.right && b.left < a.right && a.bottom < b.top && b.bottom < a.top;
    };
    const auto holdsSome = [&](size_t i) { return std::ranges::any_of(shapes, [&](const TKnownContour& other) { return LiesWithin(shapes[i], other); }); };
    std::vector<TAcrossEdge> found;
    for (size_t i = 0; i < shapes.size(); i++) {
        if (groups[i] == Alone || holdsSome(i)) continue;
        std::vector<TPolygon> larger;
        double largest = 0;
        for (size_t other = 0; other < shapes.size(); other++)
            if (areaOf(other) > areaOf(i) && overlap(shapes[i], shapes[other])) larger.push_back(polygons[other]), largest = std::max(largest, areaOf(other));
        if (areaOf(i) > smaller * largest) continue;
        const auto within = CommonArea(larger, {&polygons[i], 1});
        const double share = SignedArea(within) / areaOf(i);
        if (share > least && share < most) found.push_back({shapes[i], RecordsOfCurves(within, OffsetLeft)});
    }
    return found;
}

bool CutToEdge(std::string_view file, const std::vector<TAcrossEdge>& slots)
{
    auto records = ReadVectorFile(file);
    for (const auto& [first, last] : StretchesWithoutTool(records) | std::views::reverse) {
        const TVectorArray drawn(records.begin() + first, records.begin() + last);
        TVectorArray changed;
        for (const auto& element : ElementsOf(drawn)) {
            const TVectorArray lines(drawn.begin() + element.first, drawn.begin() + element.last);
            const auto contours = ContoursIn(lines);
            const auto slot = std::ranges::find_if(slots, [&](const TAcrossEdge& s) { return contours.size() == 1 && IsAmong({s.shape}, contours[0]); });
            const auto& now = slot == slots.end() ? lines : slot->within;
            changed.insert(changed.end(), now.begin(), now.end());
        }
        records.erase(records.begin() + first, records.begin() + last);
        records.insert(records.begin() + first, changed.begin(), changed.end());
    }
    return WriteVectorFile(file, records);
}

// In the drawing, too: a slot that ends at the edge is open there. False: the user doesn't go on.
bool SettleEdges()
{
    constexpr int acrossEdge = 7770, partOfIt = 7771, slotInIt = 7772;
    const auto drawn = ContoursToMachine();
    const auto across = ShapesAcrossEdges(drawn);
    TVectorArray lines;
    for (const auto& shape : across) lines.insert(lines.end(), shape.shape.places.begin(), shape.shape.places.end());
    if (lines.empty() || AreMilled(lines)) return true;
    HideSoftCursor();
    DrawVectors(drawn, CurrentLayerColor());
    DrawVectors(lines, ColorSelected);
    const int answer = ShowChoiceBox(MenuTextOfCommand(CurrentCommand), GetProgramText(acrossEdge), {{GetProgramText(partOfIt)}, {GetProgramText(slotInIt)}});
    if (answer < 2) return answer == 1;
    TakeUndoSnapshot();
    if (!CutToEdge(SelectionFile, across) || (!SelectionActive && !CutToEdge(CurrentLayerFile(), across))) return false;
    UpdateCurrentLayerCount();
    return true;
}

}  // namespace

TToolUse UseOfTool() { return AreEngraved(ContoursToMachine()) ? ToolForLines : ToolForParts; }

float ProposeMilling(T& params)
{
    const auto contours = ContoursToMachine();
    auto before = SettingsToMakeAnew(contours, OperationContourMilling);
    const auto around = LayerThatCutsOut(contours);
    const auto usual = UsualShapes();
    if (before) params.TargetLayer = before->settings.TargetLayer, params.Allowance = before->settings.Allowance;
    if (before && around && ShapesOf(before->settings) == CutOut) {              // the part around them came later
        before->isOld = false;
        if (AreEngraved(contours)) before.reset();            // an opening keeps its cutter
    }
    if (before && before->settings.ToolNumber >= 0) params.ToolNumber = before->settings.ToolNumber;
    if (before && (before->isOld || !around)) {
        params.MachiningSide = before->settings.MachiningSide, params.ClearingMethod = before->settings.ClearingMethod;
    } else if (around) {
        params.MachiningSide = SideRecessed, params.ClearingMethod = ClearingOfPocket(params.ClearingMethod);
    } else if (usual == CutOut) {
        if (LieAt(Within, OtherContours(), contours)) params.MachiningSide = SideRaised;
        if (params.MachiningSide == SideRaised && WereMade(CutOut) && !WereMade(Raised)) params.ClearingMethod = ClearingNone;
    }
    if (AreEngraved(contours)) {
        const auto tool = ReadToolRecord(params.ToolNumber);
        const bool fits = params.ToolIsChosen == 'J' ? FitsIntoLetters(tool, contours) : MayBePartsOfBoard(contours, tool);
        const int16_t engraver = ToolToEngrave(params.ToolNumber, fits, around);
        const auto tools = GetParam(ToolTableBlock);
        const bool hasNoEngraver = IsOwnTool(tools, params.ToolNumber) && !IsOwnTool(tools, engraver);
        const bool isAsked = around || !LieInOutline(contours);            // how deep, at the output, or what they are to be
        const bool clearsThem = isAsked && hasNoEngraver && UseOf(tool) == ToolForParts && FitsIntoLetters(tool, contours);
        if (!before && !clearsThem) params.ToolNumber = engraver;
        return AnyRoom;
    }
    const auto picked = ShapesOf(params), expected = WereMade(picked) ? picked : usual;
    const bool areParts = expected == CutOut || expected == Raised || (expected == Unclear && HoldEachOther(ContoursIn(contours)));
    const bool isPointed = UseOf(ReadToolRecord(params.ToolNumber)) == ToolForLines;
    const bool wasEngraved = before && before->settings.ToolNumber >= 0;
    if (isPointed && (wasEngraved || !(areParts || (around && std::ranges::all_of(PolygonsOf(contours), IsRound))))) return AnyRoom;    // it engraves
    const float room = RoomBeside(params, areParts);
    params.ToolNumber = CutterBeside(params, room);
    const bool goesThrough = around && ReadToolRecord(params.ToolNumber).FEt >= DeepestPathIn(*around);
    if (goesThrough && !(before && before->isOld)) params.ClearingMethod = ClearingOfOpening(params);
    return room;
}

bool SettleShapes(T& params, const T& proposed) { return SettledShapes(params, proposed, {}, true) != Unclear; }

bool SettleParts(T& params, const T& proposed, bool isNew)
{
    const auto shapes = SettledShapes(params, proposed, PossibleOpenings(WithoutReliefsWithin(ContoursToMachine())), isNew);
    if (shapes == Unclear || ((shapes == CutOut || shapes == AllCutOut) && !SettleEdges())) return false;
    if (shapes == Hole && LeaveOpenings()) params.DeleteOriginals = 'N', params.ToolNumber = CutterBeside(params, RoomBeside(params, false));
    if (LeaveTextsOut(params, shapes != AllCutOut)) params.DeleteOriginals = 'N';
    return true;
}

// What shapes a relief is no opening of the part around it, even if all is selected.
static TVectorArray LinesToMill(const TVectorArray& drawn, const T& params)
{
    return ShapesOf(params) == CutOut ? WithoutReliefsWithin(drawn) : drawn;
}

static TVectorArray MilledElements(const T& params)        // single lines get no path
{
    const auto records = LinesToMill(ReadVectorFile(SelectionFile), params);
    TVectorArray milled;
    for (const auto& [first, last] : ElementsOf(records)) {
        TVectorArray contours(records.begin() + first, records.begin() + last);
        PenUpPointsToStarts(contours);
        if (!PolygonsOf(contours).empty()) milled.insert(milled.end(), records.begin() + first, records.begin() + last);
    }
    return milled;
}

TVectorArray WithRunOut(TVectorArray sunk, const TToolRecord& tool)
{
    constexpr double little = 0.02, overlap = 0.001, places[] = {0.1, 0.5, 0.9};
    const double radius = tool.FrS + tool.FrK;
    if (tool.FWi > 0) return sunk;
    const auto outlines = PolygonsOf(JoinContours(ClosedOnes(OtherContours())));
    const TContourMap parts(outlines);
    const auto isBeside = [&](TPlanePoint p) {
        const auto around = parts.windings(p);
        return std::ranges::count_if(around, [](const auto& w) { return w.second % 2 != 0; }) % 2 == 0;
    };
    for (const auto& polygon : PolygonsOf(sunk))
        for (size_t i = 0; i < polygon.size(); i++) {
            const auto a = polygon[i], b = polygon[(i + 1) % polygon.size()];
            const double length = (SignedArea(polygon) > 0 ? 1 : -1) * std::hypot(b.x - a.x, b.y - a.y);
            const double outX = (b.y - a.y) / length, outY = (a.x - b.x) / length;
            const auto at = [&](double along, double out) {
                return TPlanePoint{std::lerp(a.x, b.x, along) + out * outX, std::lerp(a.y, b.y, along) + out * outY};
            };
            const auto isOpen = [&](double along) { return isBeside(at(along, little)) && !isBeside(at(along, -little)) && isBeside(at(along, 2 * radius)); };
            if (std::abs(length) < little || !std::ranges::all_of(places, isOpen)) continue;
            for (const auto& p : {at(0, -overlap), at(1, -overlap), at(1, 2 * radius), at(0, 2 * radius), at(0, -overlap)})
                sunk.push_back({KindPoint, float(p.x), float(p.y)});
            sunk[sunk.size() - 5].kind = KindContour;
        }
    return sunk;
}

TMilledSelection MillSelection(const T& params, const TToolRecord& tool)
{
    ForgetMarks();
    const auto source = LinesToMill(ContoursToMachine(), params);
    const auto welded = WithInnerFirst(WeldedContours(params.MachiningSide == SideRecessed ? WithRunOut(source, tool) : source));
    auto paths = GenerateContourPaths(welded, params, tool);
    if (paths.error == 0 && params.MachiningSide == SideRaised) TellCommonEdges(source, welded, tool.FrS);
    TMilledSelection milled{std::move(paths.records), {tool}, paths.error == 0};
    const std::string_view noted{reinterpret_cast<const char*>(&params), sizeof params};
    if (!milled.points.empty()) milled.path.operation = RecordCamOperation(OperationContourMilling, MilledElements(params), noted, milled.points);
    return milled;
}

// What was drawn into a pocket belongs to it: both are milled anew together, unless it is to be a hole. False: the user doesn't go on.
static bool TakeChangedPocket(TVectorArray& pocket, bool& isHole)
{
    constexpr int liesInPocket = 7960, island = 7961, hole = 7631;
    const auto changed = ChangedPocket();
    const auto all = ContoursIn(changed.contours), selected = SelectionActive ? ContoursIn(ReadVectorFile(SelectionFile)) : all;
    if (std::ranges::none_of(selected, [&](const TKnownContour& contour) { return IsAmong(all, contour); })) return true;
    pocket = changed.contours;
    if (!changed.maybeHoles.empty()) {
        HideSoftCursor();
        DrawVectors(changed.maybeHoles, ColorSelected);
        const int answer = ShowChoiceBox(MenuTextOfCommand(CurrentCommand), GetProgramText(liesInPocket), {{GetProgramText(island)}, {GetProgramText(hole)}});
        if (answer == 0) return false;
        isHole = answer == 2;
        if (isHole) pocket = changed.maybeHoles;
    }
    return ReturnSelectionToLayer();
}

// The operation that cuts parts out, or none.
static int MillContours()
{
    TVectorArray pocket;
    bool isHole = false;
    if (!TakeAllAsLayer() || !TakeChangedPocket(pocket, isHole) || !TakeAreasToMachine(EditAsksPaths | EditAsksLines)) return NoOperation;
    const auto all = SelectionActive ? TVectorArray{} : ReadVectorFile(SelectionFile);
    const auto taken = SelectionActive ? all : pocket.empty() ? LeftToMill(all) : pocket;
    if (!SelectionActive && !WriteVectorFile(SelectionFile, taken)) return NoOperation;
    auto copies = LeaveSunkInCopies();
    auto proposed = ProposedMilling();
    const float room = ProposeMilling(proposed);
    auto job = AskMilling(EditMilling, JobTitle(1476), proposed, UseOfTool(), room);
    const bool isPocket = job && !pocket.empty() && !isHole && ShapesOf(job->params) == Engraved;
    if (!job || (!isPocket && !SettleParts(job->params, proposed))) return NoOperation;
    const bool isAmongOthers = !SelectionActive && ShapesOf(job->params) == Raised;
    if (isAmongOthers && !WriteVectorFile(SelectionFile, WithRaisedOnes(ReadVectorFile(SelectionFile)))) return NoOperation;
    auto milled = MillSelection(job->params, ReadToolRecord(job->params.ToolNumber));
    if (!milled.complete || taken.size() < all.size() || !copies.empty()) job->params.DeleteOriginals = 'N';
    milled.path.copies = std::move(copies);
    const bool isStored = StoreMachinedPath(milled.points, job->params, milled.path);
    return isStored && ShapesOf(job->params) == CutOut ? milled.path.operation : NoOperation;
}

void MillContourCommand()
{
    const int operation = MillContours();
    EndMachining();
    const auto inner = operation == NoOperation ? std::nullopt : LayerCutOutWithin(operation);
    if (!inner || (SelectionActive && !ReturnSelectionToLayer())) return;
    const int layer = std::exchange(CurrentLayer, *inner); // it is engraving, or an opening, now that there is a part around it
    MillContours();
    CurrentLayer = layer;
    EndMachining();
}

// Those of VekAR1.TMP. False: there is no path.
static bool FollowLines(bool deletesOriginals)
{
    auto proposed = ProposedMilling();
    if (CheckTool(ReadToolRecord(CurrentLayer)) == 0) proposed.ToolNumber = int16_t(CurrentLayer);           // it cuts what goes out without a path, too
    const auto lines = ContoursToMachine();
    const auto old = SettingsToMakeAnew(lines, OperationMadeOnce);
    const auto around = old ? std::nullopt : LayerThatCutsOut(lines);
    if (old && old->settings.ToolNumber >= 0) proposed.ToolNumber = old->settings.ToolNumber;
    proposed.TargetLayer = old ? +old->settings.TargetLayer : int16_t(LayerForNewPaths(std::min<int>(proposed.TargetLayer, around.value_or(HighestLayer))));
    const auto tool = ReadToolRecord(proposed.ToolNumber);
    const bool areHoles = !AreTexts(lines) && HoldsOnlyPoints(lines);
    if (areHoles) {
        auto holes = GetParam(CutOutBlock);
        if (!old) proposed.ToolNumber = int16_t(ToolToDrill(holes, 0));
    } else {
        const bool fits = !IsTooThick(tool, lines) && (old || !AreTexts(lines) || WritesClearly(tool, lines));
        const int16_t first = proposed.ToolNumber, engraver = ToolToEngrave(first, fits, around);
        if (engraver != first || !fits) proposed.ToolNumber = OwnToolToWrite(engraver, lines, around);
        const auto tools = GetParam(ToolTableBlock);
        if (fits && IsOwnTool(tools, first) && !IsOwnTool(tools, proposed.ToolNumber)) proposed.ToolNumber = first;      // the output asks how deep
    }
    auto job = AskMilling(EditPathAsDrawn, JobTitle(3736), proposed, areHoles ? ToolAsProposed : ToolForLines);
    if (!job || !MayFollowLines(job->tool)) return false;
    const bool isPicked = job->params.ToolNumber != proposed.ToolNumber || (old && old->settings.ToolIsChosen == 'J');
    job->params.ToolIsChosen = isPicked ? 'J' : 'N';       // it may go through a part that is cut out later
    if (!deletesOriginals) job->params.DeleteOriginals = 'N';
    return StoreMachinedPath(WithoutPathHeads(ContoursToMachine()), job->params, {job->tool});
}

void PathAsDrawnCommand()
{
    if (!TakeAllAsLayer() || !TakeContoursToMachine(EditAsksPaths)) return EndMachining();
    const auto all = SelectionActive ? TVectorArray{} : ReadVectorFile(SelectionFile), drawn = SelectionActive ? all : WithoutMilledContours(all);
    const auto [lines, points] = DrillPointsApart(drawn);
    const bool areApart = !lines.empty() && !points.empty();
    if (!SelectionActive && !WriteVectorFile(SelectionFile, areApart ? lines : drawn)) return EndMachining();
    if (FollowLines(!areApart && drawn.size() == all.size()) && areApart && WriteVectorFile(SelectionFile, points)) FollowLines(false);
    EndMachining();
}

bool RerunContourMilling()
{
    bool stored = false;
    if (ConfirmVectorFileEdit(SelectionFile, EditAsksPaths | EditAsksLines))
        if (const auto job = AskMilling(EditMilling, MachiningTitle(1476), GetParam(MillingBlock))) {
            const auto milled = MillSelection(job->params, job->tool);
            stored = !milled.points.empty() && AppendMachinedPath(milled.points, job->params, milled.path);
        }
    ClearStatusLine();
    return stored;
}
