#include "machining/shape_choice.h"

#include <algorithm>
#include <optional>
#include <vector>

#include "documents/contours_within.h"
#include "documents/drawn_in_parts.h"
#include "documents/known_contours.h"
#include "documents/known_paths.h"
#include "documents/left_to_mill.h"
#include "documents/made_before.h"
#include "documents/parts_around.h"
#include "documents/texts_in_parts.h"
#include "documents/unmilled_lines.h"
#include "machining/contours_to_machine.h"
#include "machining/milling_rows.h"
#include "machining/milling_settings.h"
#include "machining/other_contours.h"
#include "machining/shapes_across_edges.h"
#include "machining/writing_tools.h"
#include "paths/contour_areas.h"
#include "paths/contour_paths.h"
#include "paths/contours.h"
#include "paths/welding.h"
#include "screen/menus.h"
#include "services/current_command.h"
#include "services/drawing_state.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/drawing_texts.h"
#include "store/layer_files.h"
#include "store/tool_table.h"
#include "tools/tool_choice.h"
#include "tools/tool_list.h"
#include "ui/drawing.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/choice_box.h"

using T = TContourMillingParams;

namespace {

bool HasOnlySunk(int toolRow)                 // it was chosen for pockets and the like
{
    const auto made = TMadePaths().paths;
    const auto isIts = [=](const TMadePath& path) { return path.settings().ToolNumber == toolRow; };
    const auto cutsOut = [&](const TMadePath& path) { return isIts(path) && path.cutsPartsOut(); };
    return std::ranges::any_of(made, isIts) && std::ranges::none_of(made, cutsOut);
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

int16_t ClearingInPart(const T& params, int layerAround)   // which cuts it out: an opening goes through, a pocket doesn't
{
    const bool goesThrough = ReadToolRecord(params.ToolNumber).FEt >= DepthOfPartsIn(layerAround);
    return goesThrough ? ClearingOfOpening(params) : ClearingOfPocket(params.ClearingMethod);
}

bool HoldTexts(const TVectorArray& drawn) { return WithoutTextsWithin(drawn, false).size() < drawn.size(); }           // their outline is the ground

// What the settings become with that answer. A hole goes through, an engraving or pocket keeps a floor.
void TakeAnswer(T& params, TShapes answer, bool wasOpening, bool toolIsPicked)
{
    const auto drawn = ContoursToMachine();
    const auto engraves = [](int row) { return UseOf(ReadToolRecord(row)) == ToolForLines; };
    const bool isCutOut = answer == CutOut || answer == AllCutOut, holdTexts = HoldTexts(drawn);
    if (answer == Engraved && wasOpening && !toolIsPicked && !engraves(params.ToolNumber) && engraves(CurrentLayer)) params.ToolNumber = int16_t(CurrentLayer);
    const bool mayBeHole = answer == Engraved && !LayerThatCutsOut(drawn) && !engraves(params.ToolNumber);
    const bool needsRoom = isCutOut || mayBeHole || UseOf(ReadToolRecord(params.ToolNumber)) == ToolForRoundings;
    if (answer == Hole || (needsRoom && !toolIsPicked)) params.ToolNumber = CutterBeside(params, RoomBeside(params, isCutOut, answer != AllCutOut));
    params.ClearingMethod = isCutOut ? +ClearingNone : answer == Hole ? ClearingOfOpening(params) : ClearingOfPocket(params.ClearingMethod);
    params.MachiningSide = answer == Hole || answer == Engraved || (answer == Raised && holdTexts) ? SideRecessed : SideRaised;
    if (mayBeHole && !toolIsPicked && MayBeWord(drawn)) params.ToolNumber = ToolToFollow(params.ToolNumber, true);
    if (answer != Engraved || !(holdTexts || MayBeBorderOfName(drawn))) return;
    TakeTextsAlone();
    const auto letters = ContoursToMachine();
    const auto tool = ReadToolRecord(params.ToolNumber);
    const bool isOwn = IsOwnTool(GetParam(ToolTableBlock), params.ToolNumber), writes = FitsIntoLetters(tool, letters) && tool.FEt < DepthOfPartAround(letters);
    if (!toolIsPicked && !(isOwn && writes)) params.ToolNumber = ToolToFollow(params.ToolNumber, true);
}

// The openings may be engraving: they are marked, and only cut out with their part if that is the answer.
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
    if (marked == Followed || GoRoundOpenings(drawn)) answers.push_back({Followed, 3736});
    std::vector<TChoiceButton> buttons;
    for (const auto& answer : answers) buttons.push_back({GetProgramText(answer.text)});
    const auto numberOf = [&](TShapes shapes) { return int(std::ranges::find(answers, shapes, &TAnswer::shapes) - answers.begin()) + 1; };
    const auto depth = ' ' + RealToText(0, 3, ReadToolRecord(params.ToolNumber).FEt) + ' ';
    const auto hint = HoldTexts(drawn) ? TextLines({deep}) : TextLines({deep, raisedClears});
    const int button = ShowChoiceBox(MenuTextOfCommand(CurrentCommand), GetProgramText(whatToMake) + depth + hint, buttons,
                                     marked == Unclear ? 0 : numberOf(marked), numberOf(Raised));
    const auto answer = button == 0 ? Unclear : answers[button - 1].shapes;
    if (answer != Unclear && answer != Followed) TakeAnswer(params, answer, marked != Engraved || params.ClearingMethod == ClearingNone, toolIsPicked);
    return answer;
}

// The shapes, what is known of them, and what their user has said in the dialog.
struct TShapeFacts {
    TVectorArray contours, openings;          // these may be engraving as well
    TShapes shapes = Unclear, usual = Unclear;             // as the settings make them, and as such shapes mostly are
    std::optional<int> layerAround;           // that cuts their part out
    TToolRecord tool;
    bool formIsPicked = false, toolIsPicked = false;       // else they are as proposed
    bool haveSettings = false;                // from their last path
};

// Others that were raised before say nothing of these: all around them would be cleared away.
bool AreUnusual(const TShapeFacts& now)
{
    const bool isKnown = now.haveSettings || (now.shapes != Raised && WereMade(now.shapes, now.usual));
    const bool mayBeParts = now.usual == Engraved && !now.layerAround && !AreTexts(now.contours) && !LieInDrawnPart(now.contours);
    return !now.formIsPicked && (now.shapes != now.usual || mayBeParts) && !isKnown;
}

bool MayBeNewPockets(const TShapeFacts& now)               // and would go through
{
    const bool areCutOut = now.layerAround && now.shapes == Engraved && now.tool.FEt >= DepthOfPartsIn(*now.layerAround);
    const bool areWindows = areCutOut ? !now.haveSettings : now.usual == Hole && AreUnusual(now);
    return areWindows && !now.formIsPicked && MayBePockets(now.contours);
}

// Where nothing else tells it, the depth of the user's cutter does, before their part is cut out as well as afterwards.
TShapes PocketsOrOpenings(const TShapeFacts& now, int toolRow)
{
    const bool isOwnCutter = UseOf(now.tool) == ToolForParts && IsOwnTool(GetParam(ToolTableBlock), toolRow);
    return isOwnCutter && now.tool.FEt < DepthOfPartAround(now.contours) ? Engraved : PocketsOrOpenings(now.contours);
}

// By a cutter of the user's own that got its depth for other work: holes would end above the back of their part.
bool MayBeBlindHoles(const TShapeFacts& now, int toolRow)
{
    const bool isProposed = !now.formIsPicked && !now.toolIsPicked && !now.haveSettings && IsOwnTool(GetParam(ToolTableBlock), toolRow);
    const bool areSunk = isProposed && now.layerAround && now.shapes == Engraved && UseOf(now.tool) == ToolForParts && !AreTexts(now.contours);
    return areSunk && now.tool.FEt < DepthOfPartsIn(*now.layerAround) && HoldHoles(now.contours) && !GoRoundOpenings(now.contours);
}

bool WouldTakeOpenings(const TShapeFacts& now)             // of the part in which they lie
{
    const bool isProposed = !now.formIsPicked && !now.haveSettings;
    return isProposed && now.usual == Engraved && now.tool.FEt >= DepthOfPartAround(now.contours) && GoRoundOpenings(now.contours);
}

bool MayBeCutOut(const TVectorArray& letters, const TToolRecord& tool)
{
    constexpr float deepestLetters = 5;       // those that are engraved,
    constexpr double narrow = 1.25;           // wider than deep
    return tool.FEt > deepestLetters || MayBePartsOfBoard(letters, tool) || (tool.FEt >= 2 * tool.FrS && MayBePartsOfBoard(letters, tool, narrow));
}

bool MayBeOpenings(const TShapeFacts& now, const T& params)
{
    if (now.usual != Engraved) return !now.openings.empty() && now.shapes == CutOut;
    if (now.openings.empty() || now.shapes != Engraved || now.formIsPicked || now.toolIsPicked) return false;
    const auto inner = ContoursIn(now.openings);
    const bool mayBeRing = inner.size() == 2 && RoomBeside(params, false) != AnyRoom && BordersAmong(inner).empty();        // a part in the opening of another
    return mayBeRing || !HoldEachOther(inner);
}

// An engraver is proposed for shapes that may as well be the windows and slots of their part.
bool EngravesOpenings(const TShapeFacts& now)
{
    const bool isProposed = !now.formIsPicked && !now.toolIsPicked && now.shapes == Engraved && UseOf(now.tool) == ToolForLines;
    return isProposed && now.layerAround && !AreTexts(now.contours) && DrawnInParts(ContoursIn(now.contours), true).surely.empty();
}

// Hearts, stars and other shapes that aren't convex, all of one form: a cutter that goes through makes windows of them as well.
bool MayBeOrnateWindows(const TShapeFacts& now)
{
    const auto shapes = ContoursIn(now.contours);
    const bool goesThrough = UseOf(now.tool) == ToolForParts && now.tool.FEt >= DepthOfPartAround(now.contours);
    const auto isLikeFirst = [&](const TKnownContour& shape) { return HasSameForm(shapes[0], shape); };
    return goesThrough && std::ranges::all_of(shapes, isLikeFirst) && !AreAllAmong(shapes, ContoursIn(DrawingTexts.vectors(CurrentLayer)));
}

bool HasEngraver(const T& params)             // whoever has typed no tools gets common ones
{
    const auto tools = GetParam(ToolTableBlock);
    const int engraver = ToolToFollow(params.ToolNumber);
    return UseOf(tools[size_t(engraver)]) == ToolForLines && (IsOwnTool(tools, engraver) || TypedTools(tools).empty());
}

// The answer that is marked. Nothing: they needn't be asked about.
std::optional<TShapes> MarkedAnswer(const TShapeFacts& now, const T& params)
{
    const bool isLayerOfEngraver = UseOf(ReadToolRecord(CurrentLayer)) == ToolForLines;
    const bool mayBeStripes = isLayerOfEngraver && std::ranges::none_of(ContoursIn(now.contours), IsDisc);
    if (EngravesOpenings(now)) return mayBeStripes || MayBePockets(now.contours) ? Engraved : HoldsTextOrLines() ? Unclear : Hole;
    const bool areUnusual = AreUnusual(now);
    if (!areUnusual && !MayBeOpenings(now, params)) return {};
    if (now.usual == Engraved && MayBeOrnateWindows(now)) return Unclear;
    if (now.usual != Engraved && !now.openings.empty() && MayBeWindow(now.openings)) return Unclear;
    if (now.usual == Engraved) return !now.layerAround && MayBeCutOut(now.contours, now.tool) ? Unclear : Engraved;
    const bool othersAreSunk = now.usual == CutOut && WereMade(Engraved) && !WereMade(CutOut) && CaptionsOfParts().empty();
    const auto outermost = ContoursIn(Outermost(now.contours));
    if (othersAreSunk && !TPartsWithin(outermost).reachSomeOf(ContoursIn(JoinContours(OtherContours())))) return Unclear;
    if (areUnusual && now.usual == Hole && mayBeStripes) return Engraved;
    if (areUnusual && now.usual == Unclear && HasEngraver(params) && MayBeBorderOfName(now.contours)) return Engraved;
    return areUnusual ? now.usual : now.shapes;
}

// A bought one, with its holes and windows, in the drawing of somebody who has engravers alone.
bool AreOutlinesOfPlate(const TVectorArray& contours)
{
    return HasEngraversAlone(GetParam(ToolTableBlock)) && std::ranges::all_of(PolygonsOf(contours), IsConvex);
}

// By a tool that leaves the ground within them.
bool AreGrooves(const T& params)
{
    const auto tool = ReadToolRecord(params.ToolNumber);
    const auto use = UseOf(tool);
    if (ShapesOf(params) != Engraved || CheckTool(tool) != 0 || (use != ToolForLines && use != ToolForRoundings)) return false;
    const auto contours = ContoursToMachine();
    const bool areLines = use == ToolForLines ? AreBorders(contours) || GoRoundOpenings(contours) || AreOutlinesOfPlate(contours)
                                              : MayBePockets(contours) && !AreEngraved(contours);
    const bool stays = HasEngraversAlone(GetParam(ToolTableBlock)) || tool.FEt < DepthOfPartAround(contours);
    return areLines && stays && !SettingsToMakeAnew(contours, OperationContourMilling);
}

bool MayBeField(const TVectorArray& contours)              // the layer has a cutter to clear it, which may as well be the next in the user's list
{
    const auto own = ReadToolRecord(CurrentLayer);
    return CheckTool(own) == 0 && UseOf(own) == ToolForParts && own.FEt < DepthOfPartAround(contours);
}

// Whoever has the same cutter twice, and less deep in this layer's row, has entered it for what lies here.
bool HasCutterForPockets(const TVectorArray& contours)
{
    const auto tools = GetParam(ToolTableBlock);
    const auto& own = tools[size_t(CurrentLayer)];
    const auto isDeeper = [&](int row) { return IsSameCutter(tools[size_t(row)], own) && tools[size_t(row)].FEt > own.FEt; };
    return MayBeField(contours) && std::ranges::any_of(TypedTools(tools), isDeeper);
}

TShapes SettledGrooves(T& params, const TVectorArray& contours, bool toolIsPicked)
{
    const bool mayBeField = MayBeField(contours), goRoundOpenings = GoRoundOpenings(contours);
    const bool areApart = goRoundOpenings && HaveLayerApart(contours) && DrawingTexts.vectors(CurrentLayer).empty();
    const bool mayBeSeats = areApart && TypedTools(GetParam(ToolTableBlock)).empty();          // of bearings and screws: no own tool tells their depth
    if ((AreLineDrawing(contours) || goRoundOpenings) && !mayBeField && !mayBeSeats) return Followed;
    const auto answer = AskShapes(params, Followed, toolIsPicked, {});
    if (answer == Engraved && mayBeField && !toolIsPicked) params.ToolNumber = int16_t(CurrentLayer);
    return answer;
}

// The name of their layer goes with the first tool that is chosen for it.
constexpr char CalledHole = 'L', CalledPocket = 'J';
TShapes ShapesAsProposed(const T& proposed)
{
    return proposed.IsPocket == CalledHole ? Hole : proposed.IsPocket == CalledPocket ? Engraved : Unclear;
}

// The answer, or what nobody has to be asked about.
TShapes SettledShapes(T& params, const T& proposed, const TVectorArray& openings, bool isNew)
{
    constexpr int clearsOthers = 7011, goOn = 15, goRoundOpenings = 8370;
    const bool toolIsPicked = params.ToolNumber != proposed.ToolNumber;
    const bool formIsPicked = params.MachiningSide != proposed.MachiningSide || params.ClearingMethod != proposed.ClearingMethod;
    const auto contours = ContoursToMachine();
    const TShapeFacts now{contours, openings, ShapesOf(params), UsualShapes(), LayerThatCutsOut(contours), ReadToolRecord(params.ToolNumber),
                          formIsPicked || !isNew, toolIsPicked, SettingsToMakeAnew(contours, OperationContourMilling).has_value()};
    if (formIsPicked && now.shapes == CutOut && !openings.empty()) {
        if (!toolIsPicked) params.ToolNumber = CutterBeside(params, RoomBeside(params, true, false));
        return AllCutOut;
    }
    const auto called = now.formIsPicked || now.haveSettings ? Unclear : ShapesAsProposed(proposed);
    if (!now.formIsPicked && called != Hole && AreGrooves(params)) return SettledGrooves(params, contours, toolIsPicked);
    if (called == Unclear && WouldTakeOpenings(now)) {
        if (!now.layerAround) return AskShapes(params, Unclear, toolIsPicked, openings);       // what lies around them may be a sheet of parts
        return InfoBox(TextLines({goRoundOpenings, goRoundOpenings + 1})), Unclear;
    }
    if (toolIsPicked && !formIsPicked && now.shapes == Engraved && now.layerAround) params.ClearingMethod = ClearingInPart(params, *now.layerAround);
    const bool mayBeBlind = called != Engraved && MayBeBlindHoles(now, params.ToolNumber) && !HasCutterForPockets(contours);
    if (called != Unclear && !mayBeBlind) {
        params.IsPocket = called == Engraved ? 'J' : 'N';
        if (AreEngraved(contours)) LeaveBordersOut(now.tool);
        return called;
    }
    if (mayBeBlind || MayBeNewPockets(now)) {
        const auto marked = !mayBeBlind ? PocketsOrOpenings(now, params.ToolNumber) : HoldWindows(contours) ? Unclear : Hole;
        const auto answer = AskShapes(params, marked, toolIsPicked, {});
        params.IsPocket = answer == Engraved ? 'J' : 'N';
        return answer;
    }
    if (const auto marked = MarkedAnswer(now, params)) {
        const auto answer = AskShapes(params, *marked, toolIsPicked, openings);
        if (answer == Engraved && AreLineDrawing(contours) && MayBeBorderOfPlate(contours, true)) {
            if (!toolIsPicked) params.ToolNumber = ToolToFollow(params.ToolNumber);
            return Followed;
        }
        if (const auto tool = ReadToolRecord(params.ToolNumber); answer == Engraved && UseOf(tool) == ToolForLines) LeaveBordersOut(tool);
        return answer;
    }
    if (now.shapes == Engraved && !now.formIsPicked && !WereField(contours)) LeaveBordersOut(now.tool);
    const bool clearsMore = isNew && now.shapes == Raised && LieAt(Beside, ClosedOnes(OtherContours()), contours);         // around a hole, its part
    return !clearsMore || AskYesNo(TextLines({clearsOthers, goOn})) ? now.shapes : Unclear;
}

}  // namespace

TToolUse UseOfTool() { return AreEngraved(ContoursToMachine()) ? ToolForLines : ToolForParts; }

// But where the user has none, his cutter clears what it fits into.
static void ProposeEngraver(T& params, const TVectorArray& contours, std::optional<int> around)
{
    const auto tools = GetParam(ToolTableBlock);
    const auto tool = ReadToolRecord(params.ToolNumber);
    const bool fits = params.ToolIsChosen == 'J' ? FitsIntoLetters(tool, contours) : MayBePartsOfBoard(contours, tool) && !ArePicturesOnPlate(contours);
    const int16_t engraver = ToolToEngrave(params.ToolNumber, fits, around ? DepthOfPartsIn(*around) : 0, true);
    const bool isForThem = params.ToolNumber == CurrentLayer && HasCutterForPockets(contours);
    const bool hasNone = IsOwnTool(tools, params.ToolNumber) && !IsOwnTool(tools, engraver);
    const bool isAsked = around || !LieInOutline(contours);                // how deep, at the output, or what they are to be
    const bool clearsThem = isAsked && (hasNone || isForThem) && UseOf(tool) == ToolForParts && FitsIntoLetters(tool, contours);
    if (!clearsThem) params.ToolNumber = UseOf(ReadToolRecord(engraver)) == ToolForParts ? CutterToEngrave(engraver, contours) : engraver;
}

static bool ProposeGrooves(T& params, const TVectorArray& contours)
{
    const bool areLines = AreLineDrawing(contours);
    if (areLines ? HasCutterForPockets(contours) : MayBeField(contours)) return false;
    const int last = params.ToolNumber, pointed = ToolToFollow(params.ToolNumber);
    const int engraver = areLines || (HasEngraver(params) && GoRoundOpenings(contours)) ? pointed : last;
    for (const int row : {CurrentLayer, last, engraver}) {
        auto groove = params;
        groove.ToolNumber = int16_t(row), groove.MachiningSide = SideRecessed, groove.ClearingMethod = ClearingOfPocket(params.ClearingMethod);
        if (AreGrooves(groove)) return params = groove, true;
    }
    return false;
}

static float ProposeAsCalled(T& params, const TVectorArray& contours, TShapes called)
{
    TakeAnswer(params, called, false, false);
    params.IsPocket = called == Hole ? CalledHole : CalledPocket;
    if (AreEngraved(contours)) return ProposeEngraver(params, WithoutBorders(contours), LayerThatCutsOut(contours)), AnyRoom;
    const float room = RoomBeside(params, false);
    params.ToolNumber = CutterBeside(params, room);
    return room;
}

float ProposeMilling(T& params)
{
    const auto contours = ContoursToMachine();
    auto before = SettingsToMakeAnew(contours, OperationContourMilling);
    const auto called = before ? Unclear : ShapesAsCalled(contours);
    if ((called == Unclear || AreEngraved(contours)) && ProposeGrooves(params, contours)) return AnyRoom;
    if (called != Unclear) return ProposeAsCalled(params, contours, called);
    const auto around = LayerThatCutsOut(contours);
    const auto usual = UsualShapes();
    if (before) params.TargetLayer = before->settings.TargetLayer, params.Allowance = before->settings.Allowance, params.IsPocket = before->settings.IsPocket;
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
        if (LieAt(Within, OtherContours(), Outermost(contours))) params.MachiningSide = SideRaised;
        if (params.MachiningSide == SideRaised && WereMade(CutOut) && !WereMade(Raised)) params.ClearingMethod = ClearingNone;
    }
    if (AreEngraved(contours)) {
        if (!before) ProposeEngraver(params, WithoutBorders(contours), around);
        return AnyRoom;
    }
    const auto picked = ShapesOf(params), expected = WereMade(picked, usual) ? picked : usual;
    const bool areParts = expected == CutOut || expected == Raised || (expected == Unclear && HoldEachOther(ContoursIn(contours)));
    if (areParts && !before && HasOnlySunk(params.ToolNumber) && CheckTool(ReadToolRecord(CurrentLayer)) == 0) params.ToolNumber = int16_t(CurrentLayer);
    const bool isPointed = UseOf(ReadToolRecord(params.ToolNumber)) == ToolForLines;
    const bool wasEngraved = before && before->settings.ToolNumber >= 0;
    const bool areHoles = around && std::ranges::all_of(PolygonsOf(contours), IsRound) && !AreDrawnDots(contours);
    if (isPointed && (wasEngraved || !(areParts || areHoles))) return AnyRoom;           // it engraves
    const float room = RoomBeside(params, areParts);
    params.ToolNumber = CutterBeside(params, room);
    const auto goesThrough = [&](float depth) { return around && depth >= DepthOfPartsIn(*around); };
    const bool wasPocket = before && !goesThrough(before->depth);
    if (goesThrough(ReadToolRecord(params.ToolNumber).FEt) && !wasPocket) params.ClearingMethod = ClearingOfOpening(params);
    return room;
}

bool SettleShapes(T& params, const T& proposed) { return SettledShapes(params, proposed, {}, true) != Unclear; }

// By the user's cutter that goes as deep and fits into them, else by this one, which gets that depth in the list, too.
static void LetGoThroughPart(T& params, bool toolIsPicked)
{
    const auto holes = ContoursToMachine();
    const float part = DepthOfPartAround(holes);
    auto tool = ReadToolRecord(params.ToolNumber);
    if (tool.FEt >= part) return;
    const auto tools = GetParam(ToolTableBlock);
    const auto welded = WeldedContours(holes);
    const int other = toolIsPicked ? -1 : BestTool(tools, params.ToolNumber, [&](int row) {
        const auto& cutter = tools[row];
        return UseOf(cutter) == ToolForParts && cutter.FEt >= part && IsOwnTool(tools, row) && WidestThatFits(welded, params, {2 * cutter.FrS}) > 0;
    });
    if (other >= 0) return void(params.ToolNumber = int16_t(other));
    tool.FEt = part, tool.DepthOrigin = DepthTyped;
    StoreToolRecord(params.ToolNumber, tool);
}

TShapes SettleParts(T& params, const T& proposed, bool isNew)
{
    const bool toolIsPicked = params.ToolNumber != proposed.ToolNumber;
    const auto shapes = SettledShapes(params, proposed, PossibleOpenings(WithoutReliefsWithin(ContoursToMachine())), isNew);
    if (shapes == Unclear || shapes == Followed) return shapes;
    if ((shapes == CutOut || shapes == AllCutOut) && !SettleEdges()) return Unclear;
    if (shapes == Hole && proposed.IsPocket != CalledHole && TakeOpeningsAlone()) params.ToolNumber = CutterBeside(params, RoomBeside(params, false));
    LeaveTextsOut(params, shapes != AllCutOut);
    if (shapes == Hole) LetGoThroughPart(params, toolIsPicked);
    return shapes;
}
