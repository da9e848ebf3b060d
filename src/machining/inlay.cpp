#include "machining/inlay.h"

#include <algorithm>
#include <optional>
#include <ranges>

#include "documents/known_contours.h"
#include "documents/made_before.h"
#include "documents/parts_around.h"
#include "machining/contours_to_machine.h"
#include "machining/machined_path.h"
#include "machining/milling_rows.h"
#include "machining/milling_settings.h"
#include "machining/shape_choice.h"
#include "machining/usual_shapes.h"
#include "paths/contour_paths.h"
#include "paths/contours.h"
#include "paths/end_feed.h"
#include "paths/narrow_places.h"
#include "paths/offset_clearing.h"
#include "paths/orientation.h"
#include "paths/welding.h"
#include "services/error_reporter.h"
#include "services/logged_files.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/extents.h"
#include "store/file_contents.h"
#include "store/layer_choice.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/tool_table.h"
#include "tools/required_tools.h"
#include "tools/tool_choice.h"
#include "ui/vector_painter.h"
#include "ui/widgets/operation_menu.h"
#include "ui/widgets/status_message.h"
#include "vectorops/contour_sorting.h"
#include "vectorops/merging.h"

namespace {

using T = TContourMillingParams;
using Rows = TMillingRows<T>;

constexpr float Nothing = 0.001f, SmallestRadius = 0.01f, SmallestFinishAllowance = 0.99f;
constexpr int AllConfirmations = EditAsksPaths | EditAsksLines;

bool HasCounterpart(const std::vector<TInlayPart>& parts) { return !parts.empty() && (parts.back().isOfThese || parts.back().isForThese); }
bool HasShoulder(const T& params) { return params.ShoulderWidth > 0 && params.ShoulderDepth > 0; }

// First the one that goes out, as the other has its own plate. With a shoulder, the main cut was the last.
const TInlayPart* PartToMakeAnew(const std::vector<TInlayPart>& parts)
{
    const auto goesOut = GetParam(OutputLayersBlock);
    auto old = std::ranges::find_if(parts, [&](const TInlayPart& part) { return part.isOld && (goesOut[part.layer] & IsMilled); });
    if (old == parts.end()) old = std::ranges::find_if(parts, &TInlayPart::isOld);
    if (old == parts.end()) return nullptr;
    const auto isOfPart = [&](const TInlayPart& part) { return part.isOfThese && part.settings.MachiningSide == old->settings.MachiningSide; };
    return &*std::ranges::find_if(parts | std::views::reverse, isOfPart);
}

T AsMade(const TInlayPart& part)
{
    auto params = ProposedMilling();
    const auto take = [&](auto... fields) { (SetFieldOf(params, fields, FieldOf(part.settings, fields)), ...); };
    take(&T::Allowance, &T::MachiningSide, &T::ClearingMethod, &T::SecondTool, &T::SecondLayer, &T::ShoulderWidth, &T::ShoulderDepth);
    if (part.settings.ToolNumber >= 0) take(&T::ToolNumber);
    params.TargetLayer = int16_t(part.layer);
    return params;
}

// After a pocket comes the piece for it, or the other way round: with a little room between them, and in a layer of its own, as each has its plate.
T ProposedInlay(const std::vector<TInlayPart>& parts)
{
    constexpr float easyFit = 0.05f;
    if (const auto* old = PartToMakeAnew(parts)) return AsMade(*old);
    auto params = ProposedMilling();
    if (parts.empty()) {
        ProposeMilling(params);
        if (LieInDrawnPart(ContoursToMachine())) params.MachiningSide = SideRecessed;          // the seat in their board
    } else {
        params.MachiningSide = parts.back().settings.MachiningSide;
        params.ToolNumber = int16_t(ToolToCutOut(GetParam(ToolTableBlock), params.ToolNumber));
    }
    if (HasCounterpart(parts)) {
        params.MachiningSide = params.MachiningSide == SideRaised ? SideRecessed : SideRaised;
        const auto& other = parts.back().settings;
        params.Allowance = -std::max((HasShoulder(other) ? +other.ShoulderWidth : 0) + easyFit + other.Allowance, 0.0f);
        if (params.MachiningSide == SideRaised) params.ClearingMethod = ClearingNone;
    }
    params.TargetLayer = int16_t(EmptyLayerFrom(params.TargetLayer));
    if (params.MachiningSide == SideRecessed) params.ClearingMethod = ClearingOfPocket(params.ClearingMethod);
    return params;
}

// Allowance and side are this part's alone: what makes an inlay fit easily would spoil the size of the next sign.
void StoreInlaySettings(T params, const T& proposed)
{
    const auto last = GetParam(MillingBlock);
    params.Allowance = last.Allowance, params.MachiningSide = proposed.MachiningSide;
    KeepMilling(params, proposed);
}

// What was made of the same contours goes out alone: together the two would leave nothing. The part around a pocket goes and comes with it, and so
// does what else is milled there.
void LeaveOthersOut(std::vector<TInlayPart> parts, std::optional<int> around, const T& made)
{
    std::erase_if(parts, [&](const TInlayPart& part) {
        return !part.isOfThese || part.settings.MachiningSide == made.MachiningSide || part.layer == made.TargetLayer;
    });
    if (parts.empty()) return;
    auto layers = around ? LayersOnPartsOf(*around) : std::vector<int>();
    if (around) layers.push_back(*around);
    for (const int layer : layers)
        if (layer != made.TargetLayer) LetLayerGoOut(layer, made.MachiningSide == SideRecessed);
    for (const auto& part : parts) LetLayerGoOut(part.layer, false);
}

// --- the passes -----------------------------------------------------------------------------------

struct TInlay {
    T params;
    TVectorArray contours = OrientedContours(SortedInsideOutside(WeldedContours(ContoursToMachine()), InnerContoursFirst));

    // Towards the side on which the tool runs.
    TVectorArray offset(const TVectorArray& lines, float distance) const
    {
        return OffsetBy(lines, params.MachiningSide == SideRecessed ? distance : -distance, params.RoundingAngle);
    }
    // A radius into what stays, and two back: that rounds the corners which the tool could have left sharp.
    TVectorArray pass(float radius, float allowance) const
    {
        if (radius <= SmallestRadius) return contours;
        const auto inner = intoWhatStays(radius, allowance);
        if (inner.empty()) return {};
        auto lines = offset(inner, 2 * radius);
        if (!lines.empty()) TellNarrowPlaces(2 * radius, radius);
        return lines;
    }
    TVectorArray intoWhatStays(float radius, float allowance) const
    {
        const auto inner = offset(contours, allowance - radius);
        if (!inner.empty() && radius - allowance > Nothing) TellNarrowPlaces(radius - allowance);      // its counterpart can't be cut, so it goes
        return inner;
    }
    TVectorArray inMillingDirection(const TVectorArray& lines) const
    {
        return params.MillingDirection == params.MachiningSide ? ReversedContours(lines) : lines;
    }
    float finishAllowance(float radius) const { return params.FinishAllowance > SmallestFinishAllowance ? radius * params.FinishAllowance / 100 : 0; }
};

bool SuitsInlays(const T& params, std::initializer_list<TToolRecord> tools)
{
    if (std::ranges::any_of(tools, [](const auto& tool) { return tool.FrK >= Nothing; })) InfoBox(GetProgramText(1105));
    if (std::ranges::any_of(tools, [](const auto& tool) { return tool.FWi >= Nothing; })) InfoBox(TextLines({1505, 1263}));
    return tools.begin()->FrS + params.Allowance > Nothing || Fail(ErrorToolRadius);
}

// --- with a shoulder ------------------------------------------------------------------------------

// The limits of the shoulder depend on the tools that were chosen beside it.
void AdjustShoulderLines(std::vector<TParamDialogItem>& items)
{
    enum { MainTool, Allowance = 2, SecondTool, SecondLayer, Width, Depth };
    const auto main = ReadToolRecord(int(items[MainTool].Value)), second = ReadToolRecord(int(items[SecondTool].Value));
    items[Allowance].Min = -main.FrS;
    items[Width].Max = std::max(2 * second.FrS - Nothing, 0.0f);
    items[Depth].Max = main.FEt;
    for (const size_t line : {Allowance, Width}) items[line].Value = std::clamp(items[line].Value, items[line].Min, items[line].Max);
    for (const size_t line : {SecondTool, SecondLayer, Width, Depth}) items[line].Greyed = items[Width].Value == 0 || items[Depth].Value == 0;
}

TRowKind SketchedTool(int caption)
{
    auto kind = Row::Tool();
    kind.Item.SketchCaption = GetProgramText(caption);
    return kind;
}

bool EditShoulder(T& params)
{
    if (params.ShoulderMode != ShoulderByMainTool) params.ShoulderMode = ShoulderBySecondTool;
    params.RoundingAngle = std::clamp(+params.RoundingAngle, 5.0f, 30.0f);
    params.FinishAllowance = std::max(+params.FinishAllowance, 0.0f);
    return EditSettings(params, JobTitle(2099), {
        {2681, &T::ToolNumber,      SketchedTool(2689)},
        {2682, &T::TargetLayer,     Row::Layer()},
        {1478, &T::Allowance,       Row::Number(-99.999f, 99.999f)},
        {2683, &T::SecondTool,      SketchedTool(2690)},
        {2684, &T::SecondLayer,     Row::Layer()},
        {2685, &T::ShoulderWidth,   Row::Number(0, 99.999f)},
        {2686, &T::ShoulderDepth,   Row::Number(0, 999.999f)},
        {2687, &T::MachiningSide,   Row::Choice({572, 571})},
        Rows::direction(true),
        {1482, &T::RoundingAngle,   Row::Number(5, 30)},
        {2688, &T::FinishAllowance, Row::Number(0, 100)},
        {2949, &T::ShoulderMode,    Row::Choice({2690, 2689})},
        Rows::storeWithTool(),
    }, {.Picture = {"_INLAY2WZ", 200, 80}, .Change = AdjustShoulderLines});
}

bool ShoulderFits(const T& params)
{
    if (!HasShoulder(params) || params.ShoulderDepth < ReadToolRecord(params.ToolNumber).FEt) return true;
    InfoBox(TextLines({MessageImpossible, 2691}) + ' ' + GetProgramText(2692));
    return false;
}

bool ShoulderLayerExists(T& params)
{
    auto second = params;
    second.TargetLayer = params.SecondLayer;
    const bool exists = !HasShoulder(params) || TargetLayerExists(second);
    params.SecondLayer = exists ? +params.SecondLayer : +second.TargetLayer;
    return exists;
}

// What the second tool can reach and neither has cut: places that are too narrow for the main one.
TVectorArray ResidualClearing(const TInlay& inlay, const TVectorArray& mainPass, const TVectorArray& secondPass, float mainRadius, float radius)
{
    // The passes move towards each other by both radii, which leaves nothing along a plain wall. The second one moves by no more
    // than its lines lie apart, or a rib would stay beside it.
    constexpr float widestSpacing = 1.4f;     // of the radius: leaves nothing in corners either
    const float spacing = std::min((mainRadius + radius) / 2, widestSpacing * radius);
    const auto orNothing = [&](const TVectorArray& lines, float distance) {
        const auto offset = inlay.offset(lines, distance);
        if (ErrorCode == ErrorNoData) ErrorCode = 0;
        return offset;
    };
    const auto reachable = orNothing(secondPass, spacing), cut = orNothing(mainPass, spacing - mainRadius - radius);
    const auto kind = inlay.params.MachiningSide == SideRecessed ? MergeFirstWithoutSecond : MergeSecondWithoutFirst;
    if (ErrorCode > 0 || reachable.empty() || cut.empty()) return {};
    auto rest = inlay.inMillingDirection(OrientedContours(MergedContours(reachable, cut, kind).value_or(TVectorArray{})));
    AddHatchFill(rest, LayerColor(inlay.params.SecondLayer), spacing);
    return rest;
}

// A piece is milled lying on its face, and turned over to go into its pocket.
TVectorArray LyingOnFace(const TVectorArray& lines, const TVectorArray& drawn)
{
    const auto box = VectorArrayExtents(drawn);
    auto mirrored = ReversedContours(lines);
    TransformRecords({MirrorPointsX, box.min.x + box.max.x}, mirrored);
    return mirrored;
}

void TellIfMirrored(const TVectorArray& drawn)
{
    constexpr int liesOnFace = 7620;
    if (!AreAllAmong(ContoursIn(LyingOnFace(drawn, drawn)), ContoursIn(drawn))) ShowStatusMessage(GetProgramText(liesOnFace));
}

bool MillWithShoulder(const TInlay& inlay, TToolRecord main)
{
    const auto& params = inlay.params;
    auto second = HasShoulder(params) ? ReadToolRecord(params.SecondTool) : main;
    if (!SuitsInlays(params, {main, second})) return false;
    ForgetMarks();
    const float width = params.ShoulderWidth, radius = CuttingWidthAtDepth(main);
    const float mainAllowance = params.Allowance + (params.ShoulderMode == ShoulderBySecondTool ? width : 0);
    const auto mainPass = inlay.pass(radius, mainAllowance);
    if (mainPass.empty()) return false;

    const auto drawn = ContoursToMachine();
    const bool isPiece = HasShoulder(params) && params.MachiningSide == SideRaised;
    const auto asItLies = [&](const TVectorArray& lines) { return isPiece ? LyingOnFace(lines, drawn) : lines; };
    std::vector<TLayerPaths> paths;
    if (HasShoulder(params)) {
        second.FEt = params.ShoulderDepth;
        const float secondRadius = CuttingWidthAtDepth(second);
        const auto secondPass = inlay.pass(secondRadius, params.Allowance + (params.ShoulderMode == ShoulderByMainTool ? width : 0));
        if (secondPass.empty()) return false;
        const auto rest = ResidualClearing(inlay, mainPass, secondPass, radius, secondRadius);
        auto onSecondLayer = params;
        onSecondLayer.TargetLayer = params.SecondLayer, onSecondLayer.ToolNumber = params.SecondTool;
        paths.push_back({params.SecondLayer, WithPathHeader(asItLies(JoinContours({inlay.inMillingDirection(secondPass), rest})), onSecondLayer, {second})});
    }
    const auto roughing = inlay.finishAllowance(radius) > 0 ? inlay.pass(radius, mainAllowance + inlay.finishAllowance(radius)) : TVectorArray{};
    paths.push_back({params.TargetLayer, WithPathHeader(asItLies(inlay.inMillingDirection(JoinContours({roughing, mainPass}))), params, {main})});
    if (ErrorCode > 0 || !StoreLayerPaths(paths, false)) return false;
    if (isPiece) TellIfMirrored(drawn);
    return true;
}

// Half the depth, as wide as the cutters bear it. The piece is milled lying on its face, so its shoulder is what the pocket's leaves.
void ProposeShoulder(T& params, const std::vector<TInlayPart>& parts)
{
    const bool isOther = HasCounterpart(parts) && HasShoulder(parts.back().settings);
    const float depth = ReadToolRecord(params.ToolNumber).FEt;
    if (!HasShoulder(params)) {
        params.SecondTool = ProposedTool(params.SecondTool);
        params.ShoulderWidth = ReadToolRecord(params.SecondTool).FrS / 2, params.ShoulderDepth = depth / 2;
    }
    if (isOther) {
        params.ShoulderWidth = parts.back().settings.ShoulderWidth, params.ShoulderDepth = depth - parts.back().settings.ShoulderDepth;
    }
    if (isOther || params.SecondLayer == T{}.SecondLayer || params.SecondLayer == CurrentLayer) {          // first, as the main cut leaves the part loose
        params.SecondLayer = int16_t(EmptyLayerFrom(params.TargetLayer));
        params.TargetLayer = int16_t(EmptyLayerFrom(params.SecondLayer + 1));
    }
}

void InlayShoulderCommand()
{
    if (!TakeAreasToMachine(AllConfirmations)) return;
    const auto parts = InlayParts(ContoursToMachine());
    const auto around = LayerThatCutsOut(ContoursToMachine());
    auto proposed = ProposedInlay(parts);
    if (!RequireTool(proposed.ToolNumber)) return;
    if (!PartToMakeAnew(parts) || !HasShoulder(proposed)) ProposeShoulder(proposed, parts);
    auto params = proposed;
    do
        if (!EditShoulder(params)) return;
    while (!TargetLayerExists(params) || !ShoulderLayerExists(params) || !ShoulderFits(params));
    StoreInlaySettings(params, proposed);
    auto tool = ToolToMill(params);
    if (!tool || (HasShoulder(params) && !RequireTool(params.SecondTool, NeedsEverything & ~NeedsDepth))) return;
    params.ExplicitOffset = 2 * CuttingWidthAtDepth(*tool);
    if (MillWithShoulder({params}, *tool)) LeaveOthersOut(parts, around, params);
}

// --- with clearing --------------------------------------------------------------------------------

bool EditClearing(T& params)
{
    return EditSettings(params, JobTitle(2952), {
        Rows::tool(), Rows::targetLayer(), Rows::allowance(true),
        {2951, &T::FinishAllowance, Row::Number(-99.999f, 99.999f), {"CAM_SchlichtOffset", 200, 142}},
        {1480, &T::MachiningSide,   Row::Choice({572, 571}), {"CAM_erh-vert", 200, 92}},
        Rows::direction(true), Rows::roundingAngle(true), Rows::deleteOriginals(), Rows::storeWithTool(),
        Rows::clearing(), Rows::overlap(true), Rows::hatchAngle(true),
    });
}

bool MillWithClearing(const TInlay& inlay, TToolRecord tool)
{
    auto params = inlay.params;
    if (!SuitsInlays(params, {tool})) return false;
    ForgetMarks();
    const float radius = CuttingWidthAtDepth(tool), left = inlay.finishAllowance(radius);
    const auto rounded = inlay.intoWhatStays(radius, params.Allowance);
    if (rounded.empty()) return false;
    const auto finishing = left > 0 ? inlay.inMillingDirection(inlay.pass(radius, params.Allowance)) : TVectorArray{};
    if (ErrorCode > 0) return false;

    params.CorrectionMethod = Correction2D;
    params.ExplicitOffset = 2 * radius + left;
    const auto roughing = GenerateContourPaths(rounded, params, tool);
    if (roughing.error != 0) params.DeleteOriginals = 'N';
    else if (finishing.empty()) TellNarrowPlaces(2 * radius, radius);
    return !roughing.records.empty() && StoreMachinedPath(JoinContours({roughing.records, finishing}), params, {.tool = tool, .menuLine = CommandClearInlay});
}

void ClearInlay()
{
    if (!TakeAreasToMachine(AllConfirmations)) return;
    const auto parts = InlayParts(ContoursToMachine());
    const auto around = LayerThatCutsOut(ContoursToMachine());
    const auto proposed = ProposedInlay(parts);
    if (!RequireTool(proposed.ToolNumber)) return;
    auto params = proposed;
    do
        if (!EditClearing(params)) return;
    while (!TargetLayerExists(params));
    StoreInlaySettings(params, proposed);
    const auto tool = ToolToMill(params);
    if (!tool || (params.MachiningSide == SideRaised && !HasCounterpart(parts) && !SettleShapes(params, proposed))) return;
    params.ShoulderWidth = 0;
    if (MillWithClearing({params}, *tool)) LeaveOthersOut(parts, around, params);
}

}  // namespace

void InlayMenuCommand()
{
    RunOperationMenu(2099, {{2953, "_IntarsieSchult", InlayShoulderCommand}, {2952, "_IntarsieAbr", ClearInlay}});
    EndMachining();
}

void InlayClearingCommand()
{
    ClearInlay();
    EndMachining();
}
