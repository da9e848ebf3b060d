#include "machining/bevels.h"

#include <cmath>

#include "machining/contours_to_machine.h"
#include "machining/machined_path.h"
#include "machining/milling_rows.h"
#include "machining/milling_settings.h"
#include "paths/contour_paths.h"
#include "paths/welding.h"
#include "services/error_reporter.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "store/file_contents.h"
#include "store/plane_geometry.h"
#include "store/tool_table.h"
#include "tools/required_tools.h"
#include "tools/tool_choice.h"
#include "tools/tool_list.h"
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

TEdgePlan PlanEdge(const T& params, const TToolRecord& tool, TEdgeKind kind)
{
    auto plan = kind == RoundedEdge ? PlanRounding(params, tool) : PlanBevel(params, tool, kind);
    const bool hasLimit = tool.DepthOrigin != DepthProposed;
    if (hasLimit && !plan.passes.empty() && plan.passes.back().depth > tool.FEt + DepthRounding) plan.objection = MessageTooDeep;
    return plan;
}

int ProposedTool(const T& params, int last, TEdgeKind kind)
{
    const auto tools = OfferedTools();
    const bool isChosen = last != T{}.BevelTool && CheckTool((*tools)[last]) == 0 && UseOf((*tools)[last]) != ToolForDrilling;
    if (isChosen && PlanEdge(params, (*tools)[last], kind).objection == 0) return last;
    for (const int atMost : {0, MessageTooDeep}) {
        const auto serves = [&](int row) { return UseOf((*tools)[row]) != ToolForDrilling && PlanEdge(params, (*tools)[row], kind).objection == atMost; };
        if (const int tool = BestTool(*tools, last, serves); tool >= 0) return tool;
    }
    return last;
}

// The more there are, the deeper goes the last one. A few do for a small edge, where the tool doesn't go deep.
int PassesWithin(T params)
{
    constexpr int fewest = 2;
    const int wanted = params.RoundingPasses;
    const auto isTooDeep = [&] { return PlanEdge(params, ReadToolRecord(params.RoundingTool), RoundedEdge).objection == MessageTooDeep; };
    while (isTooDeep() && params.RoundingPasses > fewest) params.RoundingPasses--;
    return isTooDeep() ? wanted : +params.RoundingPasses;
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

// The list may have the tool's depth for letters, which don't get deeper by this.
bool MayGoDeeper(const TToolRecord& tool, float depth)
{
    constexpr int goOn = 15;
    const auto message = GetProgramText(MessageTooDeep) + "\r\n" + RealToText(0, 2, tool.FEt) + " < " + RealToText(0, 2, depth) + " mm";
    return AskYesNoTwoLines(message, GetProgramText(goOn));
}

TContourPaths PathOfPass(const T& params, const TToolRecord& tool, float offset)
{
    auto milled = GenerateContourPaths(WeldedContours(ContoursToMachine()), PlainOffsetParams(params, std::max(std::abs(offset), SmallestOffset)), tool);
    if (milled.error == 0) milled.records = WithPathHeader(milled.records, params, {.tool = tool, .menuLine = CommandEdges});
    return milled;
}

// A path for each pass, as each has a depth of its own. None can be milled again: that would be at the tool's full depth.
void MillEdge(T params, int toolNumber, const std::vector<TEdgePass>& passes)
{
    auto tool = ReadToolRecord(toolNumber);
    params.ToolNumber = int16_t(toolNumber);
    params.StoreWithTool = 'J', params.ClearingMethod = ClearingNone;          // the part is still to be cut out
    std::vector<TLayerPaths> paths;
    for (const auto& pass : passes) {
        params.MachiningSide = pass.offset < 0 ? SideRecessed : SideRaised;
        tool.FEt = pass.depth;
        auto milled = PathOfPass(params, tool, pass.offset);
        if (milled.error == 0) paths.push_back({params.TargetLayer, std::move(milled.records)});
        else if (milled.error != ErrorNoData) return;
    }
    if (!paths.empty()) StoreLayerPaths(paths, false);
}

void MachineEdge(TEdgeKind kind)
{
    const bool rounds = kind == RoundedEdge;
    const auto toolField = rounds ? &T::RoundingTool : &T::BevelTool;
    auto params = ProposedMilling();
    const auto last = params;
    const int proposed = ProposedTool(params, FieldOf(params, toolField), kind);
    SetFieldOf(params, toolField, int16_t(proposed));
    if (!RequireTool(proposed, NeedsStation, rounds ? ToolForRoundings : ToolForLines)) return;
    const int passes = params.RoundingPasses = rounds ? PassesWithin(params) : +params.RoundingPasses;
    while (rounds ? EditRounding(params) : EditBevel(params, kind)) {
        if (!TargetLayerExists(params)) continue;
        const int number = FieldOf(params, toolField);
        const auto tool = ReadToolRecord(number);
        const auto plan = PlanEdge(params, tool, kind);
        if (plan.objection != 0 && plan.objection != MessageTooDeep) {
            ErrorBox(plan.objection);
            continue;
        }
        auto kept = params;
        if (kept.RoundingPasses == passes) kept.RoundingPasses = last.RoundingPasses;
        if (number == proposed) SetFieldOf(kept, toolField, FieldOf(last, toolField));
        KeepMilling(kept);
        if (plan.objection == 0 || MayGoDeeper(tool, plan.passes.back().depth)) MillEdge(params, number, plan.passes);
        return;
    }
}

}  // namespace

TVectorArray EdgeAnew(const T& settings, const TToolRecord& tool)
{
    for (const auto kind : {BevelByWidth, BevelByDepth, RoundedEdge})
        for (const auto& [offset, depth] : PlanEdge(settings, tool, kind).passes) {
            if (std::abs(depth - tool.FEt) > DepthRounding) continue;
            auto milled = PathOfPass(settings, tool, offset);
            return milled.error == 0 ? std::move(milled.records) : TVectorArray{};
        }
    return {};
}

void BevelAndRoundingCommand()
{
    if (TakeAreasToMachine(EditAsksPaths | EditAsksLines)) {
        LeaveTextsOut({.MachiningSide = SideRaised, .ClearingMethod = ClearingNone});
        RunOperationMenu(4193, {
            {4194, "_FASEA",   [] { MachineEdge(BevelByWidth); }},
            {4195, "_FASEB",   [] { MachineEdge(BevelByDepth); }},
            {4196, "_FASERAD", [] { MachineEdge(RoundedEdge); }},
        });
    }
    EndMachining();
}
