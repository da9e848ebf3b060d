#include "machining/contour_milling.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <optional>
#include <set>
#include <utility>

#include "documents/followed_lines.h"
#include "documents/known_contours.h"
#include "documents/left_to_mill.h"
#include "documents/made_before.h"
#include "documents/parts_around.h"
#include "documents/texts_in_parts.h"
#include "machining/contours_to_machine.h"
#include "machining/hole_commands.h"
#include "machining/hole_jobs.h"
#include "machining/made_anew.h"
#include "machining/milling_rows.h"
#include "machining/milling_settings.h"
#include "machining/other_contours.h"
#include "machining/shape_choice.h"
#include "machining/writing_tools.h"
#include "paths/contour_areas.h"
#include "paths/contour_paths.h"
#include "paths/contours.h"
#include "paths/hole_dialogs.h"
#include "paths/narrow_places.h"
#include "paths/welding.h"
#include "screen/menus.h"
#include "services/current_command.h"
#include "services/drawing_state.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/drawing_texts.h"
#include "store/elements.h"
#include "store/file_contents.h"
#include "store/layer_choice.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/selection.h"
#include "store/tool_table.h"
#include "tools/operation_list.h"
#include "tools/required_tools.h"
#include "tools/tool_choice.h"
#include "tools/tool_list.h"
#include "ui/drawing.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/choice_box.h"
#include "ui/widgets/status_line.h"
#include "ui/widgets/window_note.h"
#include "vectorops/contour_sorting.h"

namespace {

using T = TContourMillingParams;
using Rows = TMillingRows<T>;

constexpr int ShortForm = 1, FullForm = 2;

TParamDialogResult EditMilling(T& params, const std::string& title)
{
    const bool full = params.DialogForm != ShortForm;
    const auto shown = LinesToShow(params, full);
    const float part = DepthOfPartAround(ContoursToMachine());
    return EditSettings(params, title, {
        Rows::tool(), Rows::targetLayer(), Rows::allowance(shown(&T::Allowance)), Rows::method(shown(&T::CorrectionMethod)), Rows::side(),
        Rows::direction(shown(&T::MillingDirection)), Rows::roundingAngle(shown(&T::RoundingAngle)), Rows::deleteOriginals(shown(&T::DeleteOriginals)),
        Rows::storeWithTool(shown(&T::StoreWithTool)), Rows::clearing(), Rows::overlap(shown(&T::Overlap)), Rows::hatchAngle(shown(&T::HatchAngle)),
    }, {.Page = full ? DialogSecondPage : DialogFirstPage, .Change = ClearsPockets(), .Note = [=](const auto& items) { return WhatIsMilled(items, part); }});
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

}  // namespace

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

TShapesInPocket AskAboutShapesInPocket(const TVectorArray& shapes)
{
    constexpr int liesInPocket = 7960, island = 7961, hole = 7631;
    HideSoftCursor();
    DrawVectors(shapes, ColorSelected);
    return TShapesInPocket(ShowChoiceBox(MenuTextOfCommand(CurrentCommand), GetProgramText(liesInPocket), {{GetProgramText(island)}, {GetProgramText(hole)}}));
}

// What was drawn into a pocket belongs to it: both are milled anew together, unless it is to be a hole. False: the user doesn't go on.
static bool TakeChangedPocket(TVectorArray& pocket, bool& isHole)
{
    const auto changed = ChangedPocket();
    const auto all = ContoursIn(changed.contours), selected = SelectionActive ? ContoursIn(ReadVectorFile(SelectionFile)) : all;
    if (!AreSomeAmong(selected, all)) return true;
    pocket = changed.contours;
    if (!changed.maybeHoles.empty()) {
        const auto answer = AskAboutShapesInPocket(changed.maybeHoles);
        if (answer == NotSettled) return false;
        isHole = answer == AreHoles;
        if (isHole) pocket = changed.maybeHoles;
    }
    return ReturnSelectionToLayer();
}

// The less deep a pointed tool goes, the narrower are the letters that it gets into. False: their user doesn't go on.
static bool SettleDepthOfLetters(const T& params, TToolRecord& tool)
{
    constexpr int tooNarrow = 8410, depthLine = 2911;
    constexpr float least = 0.1f, step = 0.8f;
    if (ShapesOf(params) != Engraved || tool.FWi == 0 || tool.FrK > 0) return true;
    const auto contours = WeldedContours(ContoursToMachine());
    const auto leftOut = [&](float depth) {
        auto sunk = tool;
        sunk.FEt = depth;
        return PlacesWithoutRoom(contours, params, sunk).size();
    };
    size_t fewest = leftOut(tool.FEt);
    float fits = tool.FEt;
    for (float depth = fits; depth > least && fewest > 0;) {
        depth = std::max(step * depth, least);
        if (const size_t left = leftOut(depth); left < fewest) fewest = left, fits = RoundToDecimals(depth, 2);
    }
    if (fits != tool.FEt && !AskNumber(tooNarrow, depthLine, fits, Row::Number(least, tool.FEt))) return false;
    tool.FEt = fits;
    return true;
}

bool FollowContours(const T& params, const std::optional<TToolRecord>& tool)
{
    return StoreMachinedPath(WithoutPathHeads(ContoursToMachine()), params,
                             {.tool = tool.value_or(ReadToolRecord(params.ToolNumber)), .menuLine = CommandAsDrawn});
}

// Those of VekAR1.TMP. False: there is no path.
static bool FollowLines()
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
        const bool fits = old ? !IsTooThick(tool, lines) : FollowsClearly(tool, lines);
        const float part = old ? 0 : DepthOfPartAround(lines);
        const int16_t first = proposed.ToolNumber, engraver = ToolToEngrave(first, fits, part);
        if (engraver != first || !fits) proposed.ToolNumber = OwnToolToWrite(engraver, lines, part);
    }
    auto job = AskMilling(EditPathAsDrawn, JobTitle(3736), proposed, areHoles ? ToolAsProposed : ToolForLines);
    if (!job || !MayFollowLines(job->tool)) return false;
    const bool isPicked = job->params.ToolNumber != proposed.ToolNumber || (old && old->settings.ToolIsChosen == 'J');
    job->params.ToolIsChosen = isPicked ? 'J' : 'N';       // it may go through a part that is cut out later
    return StoreMachinedPath(WithoutPathHeads(ContoursToMachine()), job->params, {job->tool});
}

// False: there is no path.
static bool FollowDrawn(bool onParts = false)
{
    if (!TakeAllAsLayer() || !TakeContoursToMachine(EditAsksPaths)) return false;
    const auto all = SelectionActive ? TVectorArray{} : ReadVectorFile(SelectionFile), left = onParts ? LinesLeft(all) : TVectorArray{};
    const auto drawn = SelectionActive ? all : left.empty() ? WithoutMilledContours(all) : left;
    const auto [lines, points] = DrillPointsApart(drawn);
    const bool areApart = !lines.empty() && !points.empty();
    if (!SelectionActive && !WriteVectorFile(SelectionFile, areApart ? lines : drawn)) return false;
    const bool isStored = FollowLines();
    if (isStored && areApart && WriteVectorFile(SelectionFile, points)) FollowLines();
    return isStored;
}

// Circles that no cutter is to go round: their drill lies in the layer, or is the only tool that fits.
static bool AreDrilled(const TVectorArray& contours)
{
    const float diameter = AreTexts(contours) ? 0 : DrawnDiameter(contours);
    if (diameter <= 0 || SettingsToMakeAnew(contours, OperationContourMilling)) return false;
    const auto tools = GetParam(ToolTableBlock);
    const int drill = ToolForHole(tools, CurrentLayer, diameter);
    const auto cutter = tools[size_t(ToolToCutOut(tools, CurrentLayer, diameter))];
    return UseOf(tools[size_t(drill)]) == ToolForDrilling && IsOwnTool(tools, drill) && (drill == CurrentLayer || 2 * cutter.FrS > diameter);
}

std::vector<TKnownContours> LeaveDrilledOut(const T& params)
{
    constexpr float sameSize = 0.05f;
    if (ShapesOf(params) != CutOut) return {};
    std::map<long, TKnownContours> sizes;
    for (const auto& shape : ContoursIn(ContoursToMachine()))
        if (const float diameter = DrawnDiameter(shape.places); diameter > 0) sizes[std::lround(diameter / sameSize)].push_back(shape);
    std::vector<TKnownContours> drilled;
    for (const auto& [size, holes] : sizes)
        if (AreDrilled(RecordsOf(holes)) && LeaveFinishedOut(holes)) drilled.push_back(holes);
    return drilled;
}

void DrillThose(const std::vector<TKnownContours>& leftOut, float part)
{
    for (const auto& holes : leftOut)
        if (!SelectionActive && WriteVectorFile(SelectionFile, RecordsOf(holes))) DrillOperation(part);
}

static TVectorArray BordersToFollow(float depth)           // around what was engraved that deep, in a finished part or on a bought plate
{
    const auto borders = BordersLeft();
    if (const auto around = LayerThatCutsOut(borders)) return depth < DepthOfPartsIn(*around) ? borders : TVectorArray{};
    return !borders.empty() && MayBeBorderOfPlate(borders, true) ? borders : TVectorArray{};
}

// The operation that cuts parts out, or none.
static int MillContours()
{
    TVectorArray pocket;
    bool isHole = false;
    if (!TakeAllAsLayer()) return NoOperation;
    TPartsAnew along;
    if (!TakeChangedPocket(pocket, isHole)) return NoOperation;
    const bool tookSome = SelectionActive;
    if (bool areLines = false; !TakeAreasToMachine(EditAsksPaths | EditAsksLines, &areLines)) {
        if (!areLines) return NoOperation;
        const int command = std::exchange(CurrentCommand, CommandAsDrawn);
        if (FollowDrawn(true)) along.stay();
        return CurrentCommand = command, NoOperation;
    }
    if (tookSome && !SelectionActive && !TakeChangedPocket(pocket, isHole)) return NoOperation;              // he takes the layer after all
    const auto all = SelectionActive ? TVectorArray{} : ReadVectorFile(SelectionFile);
    const auto taken = SelectionActive ? all : pocket.empty() ? LeftToMill(all) : pocket;
    if (!SelectionActive && !TakeToMill(taken)) return NoOperation;
    if (!LeaveFinishedOut(along.finished)) return along.stay(), NoOperation;
    if (const auto holes = ContoursToMachine(); AreDrilled(holes))           // a drill of their layer has the depth that they are to get
        return DrillOperation(UseOf(ReadToolRecord(CurrentLayer)) == ToolForDrilling ? 0 : DepthOfPartAround(holes)), NoOperation;
    auto proposed = ProposedMilling();
    const float room = ProposeMilling(proposed);
    auto job = AskMilling(EditMilling, JobTitle(1476), proposed, UseOfTool(), room);
    const bool isPocket = job && !pocket.empty() && !isHole && ShapesOf(job->params) == Engraved;
    const auto shapes = !job ? Unclear : isPocket ? Engraved : SettleParts(job->params, proposed);
    if (shapes == Followed && FollowContours(job->params)) along.stay();
    if (shapes == Unclear || shapes == Followed) return NoOperation;
    const bool isAmongOthers = !SelectionActive && ShapesOf(job->params) == Raised;
    if (isAmongOthers && !WriteVectorFile(SelectionFile, WithRaisedOnes(ReadVectorFile(SelectionFile)))) return NoOperation;
    const auto drilled = LeaveDrilledOut(job->params);
    auto tool = ReadToolRecord(job->params.ToolNumber);
    const float listed = tool.FEt;
    if (!SettleDepthOfLetters(job->params, tool)) return NoOperation;
    auto milled = MillSelection(job->params, tool);
    if (tool.FEt != listed) milled.path.operation = RecordForOwnTool(milled.path.operation);
    if (!milled.complete) job->params.DeleteOriginals = 'N';
    const bool isStored = StoreMachinedPath(milled.points, job->params, milled.path);
    const auto engraved = isStored && !SelectionActive && shapes == Engraved ? LastPathOf(ContoursToMachine(), 0) : std::nullopt;
    const auto borders = engraved ? BordersToFollow(engraved->depth) : TVectorArray{};         // which may be its own
    if (!borders.empty() && WriteVectorFile(SelectionFile, borders)) FollowContours(job->params, engraved->tool);
    if (isStored) DrillThose(drilled, tool.FEt);
    if (isStored && !milled.points.empty()) along.stay();
    return isStored && ShapesOf(job->params) == CutOut ? milled.path.operation : NoOperation;
}

static bool HasEngraverFor(float part)         // which leaves its ground
{
    return part <= 0 || ReadToolRecord(ToolToFollow(int16_t(CurrentLayer))).FEt < part;
}

// The layer's own tool would cut through their part, or leave nothing of them.
static bool LinesNeedPath()
{
    const auto lines = LinesLeft(JoinContours({LinesOfLayer(CurrentLayer), DrawingTexts.vectors(CurrentLayer)}));
    if (lines.empty()) return false;
    const float part = DepthOfPartAround(lines);
    const auto tool = ReadToolRecord(CurrentLayer);
    const bool goesThrough = part > 0 && tool.FEt >= part;
    return (CheckTool(tool) != 0 || goesThrough || !FollowsClearly(tool, lines)) && HasEngraverFor(part);
}

static bool LacksAllButOpenings()             // of a bought plate: what is engraved beside them gets its path at once
{
    const auto drawn = JoinContours({LinesOfLayer(CurrentLayer), DrawingTexts.vectors(CurrentLayer)});
    const auto [openings, others] = Divide(drawn, OpeningsOfPlate());
    return !others.empty() && AreMilled(openings);
}

void MillContourCommand()
{
    const bool wereLinesLeft = LinesNeedPath(), hadOpenings = LacksAllButOpenings();
    auto scaled = ScaledSince();
    std::set<int> done;
    const auto nextScaled = [&]() -> std::optional<int> {  // unless their user said no, what belongs together is made anew together
        const auto before = std::exchange(scaled, ScaledSince());
        return scaled.empty() || scaled == before || !done.insert(scaled.begin()->second).second ? std::nullopt : std::optional(scaled.begin()->second);
    };
    const int operation = MillContours();
    EndMachining();
    auto next = operation == NoOperation ? std::nullopt : LayerCutOutWithin(operation);          // engraving or an opening, as there is a part around it
    const auto bordersNeedPath = [&] {
        const auto borders = operation == NoOperation ? TVectorArray{} : BordersLeftAlone();
        return !borders.empty() && HasEngraverFor(DepthOfPartAround(borders));
    };
    const auto isNameLeft = [&] { return operation == NoOperation && !hadOpenings && LacksAllButOpenings(); };              // and no caption beside parts
    const auto areOthersLeft = [&] { return (!wereLinesLeft && LinesNeedPath()) || isNameLeft() || bordersNeedPath(); };
    if (!next && !SelectionActive && areOthersLeft()) next = CurrentLayer;
    if (!next) next = nextScaled();
    if (!next || (SelectionActive && !ReturnSelectionToLayer())) return;
    for (; next; next = nextScaled()) {
        const int layer = std::exchange(CurrentLayer, *next);
        MillContours();
        CurrentLayer = layer;
        EndMachining();
    }
}

void PathAsDrawnCommand()
{
    FollowDrawn();
    EndMachining();
}

bool RerunContourMilling()
{
    const TPathAnew contours;
    bool stored = false;
    if (ConfirmVectorFileEdit(SelectionFile, EditAsksPaths | EditAsksLines))
        if (const auto job = AskMilling(EditMilling, MachiningTitle(1476), GetParam(MillingBlock))) {
            const auto milled = MillSelection(job->params, job->tool);
            stored = !milled.points.empty() && AppendMachinedPath(milled.points, job->params, milled.path);
        }
    ClearStatusLine();
    return stored;
}
