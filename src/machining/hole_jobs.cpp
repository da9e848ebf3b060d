#include "machining/hole_jobs.h"

#include <algorithm>
#include <cmath>

#include "machining/machined_path.h"
#include "machining/milling_settings.h"
#include "paths/cut_out_settings.h"
#include "paths/holes.h"
#include "paths/spirals.h"
#include "services/drawing_state.h"
#include "services/error_reporter.h"
#include "services/logged_files.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/layer_choice.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/text_store.h"
#include "store/tool_table.h"
#include "tools/path_file_tools.h"
#include "tools/required_tools.h"
#include "tools/tool_choice.h"
#include "tools/tool_list.h"

namespace {

constexpr float SmallestDepth = 0.001f, Drilled = 0.01f, AsWide = 0.25f;

// Where something is drawn, it would get another tool than its own, or texts none at all.
int LayerForPaths(int lastTime)
{
    const int layer = std::clamp(lastTime, 0, HighestLayer);
    const bool isChosen = layer != TCutOutParams{}.Layer && layer != CurrentLayer;
    const bool holdsDrawing = CountTextLines(layer) > 0 || !StretchesWithoutTool(ReadVectorFile(LayerFileName(layer))).empty();
    return LayerForNewPaths(!isChosen || holdsDrawing ? std::clamp<int>(GetParam(MillingBlock).TargetLayer, 0, HighestLayer) : layer);
}

std::optional<TToolRecord> ToolForHoles(int number)
{
    if (!RequireTool(number, NeedsStation)) return {};
    auto tool = ReadToolRecord(number);
    if (tool.FEt < SmallestDepth) {
        tool.FEt = SmallestDepth;
        InfoBox(TextLines({1505, 978}));
    }
    return tool;
}

}  // namespace

int LastHoleTool(const TCutOutParams& settings)
{
    return std::clamp<int>(ProposedTool(settings.Tool, settings.ToolIsChosen == 'J'), 0, ToolCount - 1);
}

int ToolToDrill(TCutOutParams& settings, float drawnDiameter)
{
    const auto tools = OfferedTools();
    const int last = LastHoleTool(settings);
    if (drawnDiameter > 0 || settings.ToolIsChosen == 'J') return ToolForHole(*tools, last, settings.HoleDiameter);
    const int tool = ToolForDrillPoints(*tools, last, settings.HoleDiameter);
    if (auto drill = (*tools)[tool]; UseOf(drill) == ToolForDrilling) settings.HoleDiameter = 2 * CuttingWidthAtDepth(drill);
    return tool;
}

std::optional<THoleJob> AskHoleJob(std::string_view title, const TDialogPicture& picture, TCutOutParams settings, int proposed,
                                   const std::vector<THoleSize>& sizes, std::vector<THoleValue> lines)
{
    std::vector<float> values(sizes.size());
    for (size_t i = 0; i < sizes.size(); i++) {
        values[i] = FieldOf(settings, sizes[i].field);
        lines.push_back({GetProgramText(sizes[i].caption), values[i], sizes[i].min, sizes[i].max});
    }
    if (!RequireTool(proposed, NeedsStation, ToolAsProposed)) return {};
    const int proposedLayer = LayerForPaths(settings.Layer);
    int number = proposed, layer = proposedLayer;
    if (!RunHoleOperationWindow(title, picture, number, layer, lines)) return {};
    for (size_t i = 0; i < sizes.size(); i++) SetFieldOf(settings, sizes[i].field, values[i]);
    settings.Tool = int16_t(number), settings.Layer = int16_t(layer);
    auto kept = settings;
    if (number == proposed) kept.Tool = GetParam(CutOutBlock).Tool;
    else kept.ToolIsChosen = 'J';
    if (layer == proposedLayer) kept.Layer = GetParam(CutOutBlock).Layer;
    PutParam(CutOutBlock, kept);
    const auto tool = ToolForHoles(number);
    if (!tool) return {};
    auto measured = *tool;
    return THoleJob{settings, *tool, CuttingWidthAtDepth(measured)};
}

TLayerPaths HolePath(const TVectorArray& points, const THoleJob& job, const std::optional<TVectorArray>& places, TClearingMethod clearing)
{
    const TContourMillingParams params{.ToolNumber = job.settings.Tool, .ClearingMethod = int16_t(clearing), .TargetLayer = job.settings.Layer};
    const TMachinedPath made{job.tool, FamilyHoles, NoOperation, places, job.menuLine, job.settings};
    return {job.settings.Layer, WithPathHeader(WithSlowRamps(points, job.tool), params, made)};
}

bool StoreHolePath(const TVectorArray& points, const THoleJob& job, const std::optional<TVectorArray>& places, TClearingMethod clearing)
{
    return ErrorCode != ErrorPathTooLong && (points.empty() || StoreLayerPaths({HolePath(points, job, places, clearing)}, false));
}

TVectorArray DrillAtPoints(const TVectorArray& points, const THoleJob& job)
{
    constexpr int drillIsNarrower = 7780, goOn = 15;
    const auto& [settings, tool, radius, menuLine] = job;
    const float way = settings.HoleDiameter / 2 - radius, share = tool.Sof / 100;
    if (way < -SmallestDepth && !MayDrillTooWide()) return {};
    const bool isDrill = UseOf(tool) == ToolForDrilling;        // it can't go sideways
    if (isDrill && way > AsWide && !AskYesNo(TextLines({drillIsNarrower, goOn}))) return {};
    const TDrillCycle cycle{settings.DrillCycle, 0, tool.FEt, tool.STi, tool.BrZ, settings.FirstPlungePercent};
    const THolePasses passes{std::max(way - radius * share, 0.0f), way, tool.FEt * (1 - share), tool.FEt, settings.RampFromVertical, cycle};
    TVectorArray path;
    for (const auto& at : points) {
        TVectorArray hole;
        if (way <= Drilled || isDrill) AppendDrillHole(hole, at.x, at.y, tool, cycle);
        else if (AppendHole(hole, at.x, at.y, tool, passes)) ReduceFeedAtContourEnd(hole, radius, tool);
        else return {};
        if (!RoomForPoints(double(path.size() + hole.size()))) return {};
        path.insert(path.end(), hole.begin(), hole.end());
    }
    return path;
}
