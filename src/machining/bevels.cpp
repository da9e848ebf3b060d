#include "machining/bevels.h"

#include <cmath>

#include "machining/milled_originals.h"
#include "machining/milling_rows.h"
#include "paths/contour_paths.h"
#include "paths/welding.h"
#include "services/error_reporter.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/file_contents.h"
#include "store/plane_geometry.h"
#include "store/tool_table.h"
#include "ui/widgets/operation_menu.h"

namespace {

using T = TContourMillingParams;
using Rows = TMillingRows<T>;

constexpr float SmallestFlankAngle = 5, SmallestBall = 0.1f, SmallestOffset = 0.01f, DepthRounding = 0.0001f;
constexpr int MessageNoFlank = 4202, MessageTooDeep = 4203, MessageNoBall = 4204, MessageHasFlank = 4205;

enum TEdgeKind { BevelByWidth, BevelByDepth, RoundedEdge };

struct TEdgePass {
    float offset = 0;                         // of the tool's axis from the contours, below 0 over the part
    float depth = 0;
};
struct TEdgePlan {
    std::vector<TEdgePass> passes = {};       // the deepest last
    int objection = 0;                        // a message: the tool can't do it
};

// The tip runs beside the wall and below the bevel, so that only the flank cuts.
TEdgePlan PlanBevel(const T& params, const TToolRecord& tool, TEdgeKind kind)
{
    if (tool.FWi < SmallestFlankAngle) return {.objection = MessageNoFlank};
    const float slope = float(std::tan(tool.FWi * Degree));
    const float depth = kind == BevelByWidth ? params.BevelSize / slope : +params.BevelSize;
    return {{{tool.FrS + slope * params.BevelExtraDepth, depth + params.BevelExtraDepth}}};
}

// The centre of the ball goes round the centre of the rounding.
TEdgePlan PlanRounding(const T& params, const TToolRecord& tool)
{
    if (tool.FrK < SmallestBall) return {.objection = MessageNoBall};
    if (tool.FWi > 0) return {.objection = MessageHasFlank};
    const double step = 90 * Degree / (params.RoundingPasses + 2), radius = params.RoundingRadius + tool.FrK;
    TEdgePlan plan;
    for (int i = 1; i <= params.RoundingPasses; i++)
        plan.passes.push_back({float(std::sin(i * step) * radius - params.RoundingRadius + tool.FrS), float((1 - std::cos(i * step)) * radius)});
    return plan;
}

bool EditBevel(T& params, TEdgeKind kind)
{
    const TDialogPicture picture{kind == BevelByWidth ? "Fase_B1" : "Fase_B2", 203, 123};
    return EditSettings(params, JobTitle(5281), {
        Rows::tool(2155, &T::BevelTool), Rows::targetLayer(), Rows::direction(true),
        {kind == BevelByWidth ? 4197 : 4198, &T::BevelSize, Row::Number(0.1f, 10), picture},
        {4199, &T::BevelExtraDepth, Row::Number(0.1f, 10), picture},
    });
}

bool EditRounding(T& params)
{
    const TDialogPicture picture{"Fase_B3", 203, 123};
    return EditSettings(params, JobTitle(5282), {
        Rows::tool(2155, &T::RoundingTool), Rows::targetLayer(), Rows::direction(true),
        {4200, &T::RoundingRadius, Row::Number(0.1f, 10), picture},
        {4201, &T::RoundingPasses, Row::Whole(2, 30), picture},
    });
}

// A path for each pass, as each has a depth of its own. None can be milled again: that would be at the tool's full depth.
void MillEdge(const TClassifiedContours& areas, T params, int toolNumber, const std::vector<TEdgePass>& passes)
{
    auto tool = ReadToolRecord(toolNumber);
    const auto contours = WeldedContours(areas.closed);
    params.ToolNumber = int16_t(toolNumber);
    params.StoreWithTool = 'J';
    std::vector<TLayerPaths> paths;
    for (const auto& pass : passes) {
        params.MachiningSide = pass.offset < 0 ? SideRecessed : SideRaised;
        tool.FEt = pass.depth;
        const float distance = std::max(std::abs(pass.offset), SmallestOffset);
        const auto milled = GenerateContourPaths(contours, PlainOffsetParams(params, distance), tool);
        if (milled.error == ErrorNoData) continue;
        if (milled.error != 0) return;
        const auto drawn = DivideOriginals(contours, areas.open, ContoursWithoutWay(contours, milled.records, distance));
        const TMachinedPath path{.tool = tool, .contours = drawn.contours, .tooNarrow = drawn.tooNarrow};
        paths.push_back({params.TargetLayer, WithPathHeader(milled.records, params, path)});
    }
    if (!paths.empty()) StoreLayerPaths(paths, false);
}

void MachineEdge(const TClassifiedContours& areas, TEdgeKind kind)
{
    const bool rounds = kind == RoundedEdge;
    auto params = GetParam(MillingBlock);
    while (rounds ? EditRounding(params) : EditBevel(params, kind)) {
        if (!TargetLayerExists(params)) continue;
        const int toolNumber = rounds ? params.RoundingTool : params.BevelTool;
        const auto tool = ReadToolRecord(toolNumber);
        auto plan = rounds ? PlanRounding(params, tool) : PlanBevel(params, tool, kind);
        if (!plan.passes.empty() && plan.passes.back().depth > tool.FEt + DepthRounding) plan.objection = MessageTooDeep;
        if (plan.objection == 0) {
            PutParam(MillingBlock, params);
            return MillEdge(areas, params, toolNumber, plan.passes);
        }
        ErrorBox(plan.objection);
    }
}

}  // namespace

void BevelAndRoundingCommand()
{
    if (const auto areas = TakeAreasToMachine(EditAsksPaths | EditAsksLines))
        RunOperationMenu(4193, {
            {4194, "_FASEA",   [&] { MachineEdge(*areas, BevelByWidth); }},
            {4195, "_FASEB",   [&] { MachineEdge(*areas, BevelByDepth); }},
            {4196, "_FASERAD", [&] { MachineEdge(*areas, RoundedEdge); }},
        });
    EndMachining();
}
