#include "machining/inlay.h"

#include <algorithm>

#include "machining/contour_milling.h"
#include "machining/milled_originals.h"
#include "machining/milling_rows.h"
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
#include "store/file_contents.h"
#include "store/plane_geometry.h"
#include "store/tool_table.h"
#include "ui/vector_painter.h"
#include "ui/widgets/operation_menu.h"
#include "vectorops/contour_sorting.h"
#include "vectorops/merging.h"

namespace {

using T = TContourMillingParams;
using Rows = TMillingRows<T>;

constexpr float Nothing = 0.001f, SmallestRadius = 0.01f, SmallestFinishAllowance = 0.99f;
constexpr int AllConfirmations = EditAsksPaths | EditAsksLines;

// Inlays have an allowance of their own: what makes them fit easily would spoil the size of the next sign.
T InlaySettings()
{
    auto params = GetParam(MillingBlock);
    if (params.InlayAllowance < T{}.InlayAllowance) params.Allowance = params.InlayAllowance;
    return params;
}

void StoreInlaySettings(T params)
{
    params.InlayAllowance = params.Allowance;
    params.Allowance = GetParam(MillingBlock).Allowance;
    PutParam(MillingBlock, params);
}

enum TShoulderMode { ShoulderBySecondTool = 1, ShoulderByMainTool = 2 };     // the other one runs the shoulder's width farther out

// --- the passes -----------------------------------------------------------------------------------

struct TInlay {
    T params;
    TClassifiedContours areas;
    TVectorArray contours = OrientedContours(SortedInsideOutside(WeldedContours(areas.closed), InnerContoursFirst));
    bool complete = areas.open.empty();       // false: some contours get no path

    void tellNarrowPlaces(const TPreparedOffsets& offsets, float distance, float radius)
    {
        complete = TellNarrowPlaces(offsets, distance, radius).empty() && complete;
    }
    TMachinedPath pathOf(const TToolRecord& tool, const TVectorArray& way, float distance) const
    {
        const auto drawn = DivideOriginals(contours, areas.open, ContoursWithoutWay(contours, way, distance));
        return {.tool = tool, .contours = drawn.contours, .tooNarrow = drawn.tooNarrow};
    }
    // Towards the side on which the tool runs.
    TPathBeside offset(const TVectorArray& lines, float distance) const
    {
        return PathBeside(lines, params.MachiningSide == SideRecessed ? distance : -distance, params.RoundingAngle);
    }
    // A radius into what stays, and two back: that rounds the corners which the tool could have left sharp.
    TVectorArray pass(float radius, float allowance)
    {
        if (radius <= SmallestRadius) return contours;
        const auto inner = intoWhatStays(radius, allowance);
        if (inner.empty()) return {};
        const auto [lines, offsets] = offset(inner, 2 * radius);
        if (!lines.empty()) tellNarrowPlaces(offsets, 2 * radius, radius);
        return lines;
    }
    TVectorArray intoWhatStays(float radius, float allowance)
    {
        const auto [inner, offsets] = offset(contours, allowance - radius);
        // its counterpart can't be cut, so it goes
        if (!inner.empty() && radius - allowance > Nothing) tellNarrowPlaces(offsets, radius - allowance, radius - allowance);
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
    const auto& main = *tools.begin();
    if (main.FrS + params.Allowance <= Nothing) return Fail(main.FrS > 0 ? ErrorToolRadius : ErrorOfTip(main.FrK));
    if (std::ranges::any_of(tools, [](const auto& tool) { return tool.FrK >= Nothing; })) InfoBox(GetProgramText(1105));
    if (std::ranges::any_of(tools, [](const auto& tool) { return tool.FWi >= Nothing; })) InfoBox(TextLines({1505, 1263}));
    return true;
}

// --- with a shoulder ------------------------------------------------------------------------------

bool HasShoulder(const T& params) { return params.ShoulderWidth > 0 && params.ShoulderDepth > 0; }

TRowKind SketchedTool(int caption)
{
    auto kind = Row::Tool();
    kind.Item.SketchCaption = GetProgramText(caption);
    return kind;
}

// The limits of the shoulder depend on the tools that were chosen beside it.
std::vector<TSettingsRow<T>> ShoulderRows(T& params)
{
    constexpr float largestAllowance = 99.999f;
    const auto main = ReadToolRecord(params.ToolNumber), second = ReadToolRecord(params.SecondTool);
    const float widest = std::max(2 * second.FrS - Nothing, 0.0f);
    params.Allowance = std::clamp(+params.Allowance, -main.FrS, largestAllowance);
    params.ShoulderWidth = std::clamp(+params.ShoulderWidth, 0.0f, widest);
    const auto ofShoulder = [&](TRowKind kind) { return kind.Item.Greyed = !HasShoulder(params), kind; };
    return {
        {2681, &T::ToolNumber,      SketchedTool(2689)},
        {2682, &T::TargetLayer,     Row::Layer()},
        {1478, &T::Allowance,       Row::Number(-main.FrS, largestAllowance)},
        {2683, &T::SecondTool,      ofShoulder(SketchedTool(2690))},
        {2684, &T::SecondLayer,     ofShoulder(Row::Layer())},
        {2685, &T::ShoulderWidth,   ofShoulder(Row::Number(0, widest))},
        {2686, &T::ShoulderDepth,   ofShoulder(Row::Number(0, main.FEt))},
        {2687, &T::MachiningSide,   Row::Choice({572, 571})},
        Rows::direction(true),
        {1482, &T::RoundingAngle,   Row::Number(5, 30)},
        {2688, &T::FinishAllowance, Row::Number(0, 100)},
        {2949, &T::ShoulderMode,    Row::Choice({2690, 2689})},
        Rows::storeWithTool(),
    };
}

bool EditShoulder(T& params)
{
    if (params.ShoulderMode != ShoulderByMainTool) params.ShoulderMode = ShoulderBySecondTool;
    params.RoundingAngle = std::clamp(+params.RoundingAngle, 5.0f, 30.0f);
    params.FinishAllowance = std::max(+params.FinishAllowance, 0.0f);
    return EditLinkedSettings<T>(params, JobTitle(2099), ShoulderRows, {.Picture = {"_INLAY2WZ", 200, 80}});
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
    const auto reachable = OrNothing(inlay.offset(secondPass, spacing).path);
    const auto cut = OrNothing(inlay.offset(mainPass, spacing - mainRadius - radius).path);
    const auto kind = inlay.params.MachiningSide == SideRecessed ? MergeFirstWithoutSecond : MergeSecondWithoutFirst;
    if (ErrorCode > 0 || reachable.empty() || cut.empty()) return {};
    auto rest = inlay.inMillingDirection(OrientedContours(MergedContours(reachable, cut, kind).value_or(TVectorArray{})));
    AddHatchFill(rest, LayerColor(inlay.params.SecondLayer), spacing);
    return rest;
}

void MillWithShoulder(TInlay inlay, TToolRecord main)
{
    const auto& params = inlay.params;
    auto second = HasShoulder(params) ? ReadToolRecord(params.SecondTool) : main;
    if (!SuitsInlays(params, {main, second})) return;
    const float width = params.ShoulderWidth, radius = CuttingRadius(main);
    const float mainAllowance = params.Allowance + (params.ShoulderMode == ShoulderBySecondTool ? width : 0);
    const float secondAllowance = params.Allowance + (params.ShoulderMode == ShoulderByMainTool ? width : 0);
    const auto mainPass = inlay.pass(radius, mainAllowance);
    if (mainPass.empty()) return;

    std::vector<TLayerPaths> paths;
    if (HasShoulder(params)) {
        second.FEt = params.ShoulderDepth;
        const float secondRadius = CuttingRadius(second);
        const auto secondPass = inlay.pass(secondRadius, secondAllowance);
        if (secondPass.empty()) return;
        const auto rest = ResidualClearing(inlay, mainPass, secondPass, radius, secondRadius);
        auto onSecondLayer = params;
        onSecondLayer.TargetLayer = params.SecondLayer, onSecondLayer.ToolNumber = params.SecondTool;
        const auto path = inlay.pathOf(second, secondPass, secondRadius + secondAllowance);
        paths.push_back({params.SecondLayer, WithPathHeader(JoinContours({inlay.inMillingDirection(secondPass), rest}), onSecondLayer, path)});
    }
    const auto roughing = inlay.finishAllowance(radius) > 0 ? inlay.pass(radius, mainAllowance + inlay.finishAllowance(radius)) : TVectorArray{};
    const auto path = inlay.pathOf(main, mainPass, radius + mainAllowance);
    paths.push_back({params.TargetLayer, WithPathHeader(inlay.inMillingDirection(JoinContours({roughing, mainPass})), params, path)});
    if (ErrorCode <= 0) StoreLayerPaths(paths, false);
}

void InlayShoulderCommand()
{
    const auto areas = TakeAreasToMachine(AllConfirmations);
    if (!areas) return;
    auto params = InlaySettings();
    do
        if (!EditShoulder(params)) return;
    while (!TargetLayerExists(params) || !ShoulderLayerExists(params) || !ShoulderFits(params));
    StoreInlaySettings(params);
    const auto tool = ToolToMill(params);
    if (tool && (!HasShoulder(params) || ValidateTool(ReadToolRecord(params.SecondTool), NeedsEverything & ~NeedsDepth)))
        MillWithShoulder({params, *areas}, *tool);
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
    }, {}, WhatIsMilled);
}

void MillWithClearing(TInlay inlay, TToolRecord tool)
{
    auto params = inlay.params;
    if (!SuitsInlays(params, {tool})) return;
    const float radius = CuttingRadius(tool), left = inlay.finishAllowance(radius);
    const auto rounded = inlay.intoWhatStays(radius, params.Allowance);
    if (rounded.empty()) return;
    const auto finishing = left > 0 ? inlay.inMillingDirection(inlay.pass(radius, params.Allowance)) : TVectorArray{};
    if (ErrorCode > 0) return;

    params.CorrectionMethod = Correction2D;
    params.ExplicitOffset = 2 * radius + left;
    const auto roughing = GenerateContourPaths(rounded, params, tool);
    if (roughing.error != 0) params.DeleteOriginals = 'N';
    else if (finishing.empty()) inlay.tellNarrowPlaces(roughing.offsets, 2 * radius, radius);
    if (!inlay.complete) params.DeleteOriginals = 'N';
    if (roughing.records.empty()) return;
    const auto way = JoinContours({roughing.records, finishing});
    StoreMachinedPath(way, params, inlay.pathOf(tool, way, radius + params.Allowance + left));
}

void ClearInlay()
{
    const auto areas = TakeAreasToMachine(AllConfirmations);
    if (!areas) return;
    auto params = InlaySettings();
    do
        if (!EditClearing(params)) return;
    while (!TargetLayerExists(params));
    StoreInlaySettings(params);
    if (const auto tool = ToolToMill(params)) MillWithClearing({params, *areas}, *tool);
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
