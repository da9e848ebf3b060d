#include "machining/hole_jobs.h"

#include <algorithm>

#include "machining/machined_path.h"
#include "paths/cut_out_settings.h"
#include "paths/holes.h"
#include "paths/spirals.h"
#include "services/drawing_state.h"
#include "services/error_reporter.h"
#include "services/logged_files.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/plane_geometry.h"
#include "store/tool_table.h"

namespace {

constexpr float SmallestDepth = 0.001f, SmallestInfeed = 0.01f, Drilled = 0.01f;

std::optional<TToolRecord> ToolForHoles(int number)
{
    auto tool = ReadToolRecord(number);
    if (tool.FEt < SmallestDepth) {
        tool.FEt = SmallestDepth;
        InfoBox(TextLines({1505, 978}));
    }
    if (tool.STi < SmallestInfeed) tool.STi = tool.FEt;
    if (tool.WSt != 0) return tool;
    InfoBox(TextLines({508, 837}));
    return {};
}

}  // namespace

std::optional<THoleJob> AskHoleJob(std::string_view title, const TDialogPicture& picture, TCutOutParams settings, const std::vector<THoleSize>& sizes,
                                   std::vector<THoleValue> lines)
{
    std::vector<float> values(sizes.size());
    for (size_t i = 0; i < sizes.size(); i++) {
        values[i] = FieldOf(settings, sizes[i].field);
        lines.push_back({GetProgramText(sizes[i].caption), values[i], sizes[i].min, sizes[i].max});
    }
    int number = std::clamp<int>(settings.Tool, 0, ToolCount - 1), layer = std::clamp<int>(settings.Layer, 0, HighestLayer);
    if (!RunHoleOperationWindow(title, picture, number, layer, lines)) return {};
    for (size_t i = 0; i < sizes.size(); i++) SetFieldOf(settings, sizes[i].field, values[i]);
    settings.Tool = int16_t(number), settings.Layer = int16_t(layer);
    PutParam(CutOutBlock, settings);
    const auto tool = ToolForHoles(number);
    if (!tool) return {};
    return THoleJob{settings, *tool, CuttingRadius(*tool)};
}

bool StoreHolePath(const TVectorArray& points, const THoleJob& job, bool ofSelection)
{
    if (ErrorCode == ErrorPathTooLong) return false;
    const TContourMillingParams params{.ToolNumber = job.settings.Tool, .TargetLayer = job.settings.Layer};
    TMachinedPath path{.tool = job.tool, .family = FamilyHoles, .goesDownInTurns = job.goesDownInTurns};
    if (!ofSelection) path.contours.emplace();
    return StoreMachinedPath(points, params, path);
}

TVectorArray DrillAtPoints(const TVectorArray& points, const THoleJob& job)
{
    const auto& [settings, tool, radius, inTurns] = job;
    const float way = settings.HoleDiameter / 2 - radius, share = tool.Sof / 100;
    if (way < -SmallestDepth && !MayDrillTooWide()) return {};
    const TDrillCycle cycle{settings.DrillCycle, 0, tool.FEt, tool.STi, tool.BrZ, settings.FirstPlungePercent};
    const THolePasses passes{std::max(way - radius * share, 0.0f), way, tool.FEt * (1 - share), tool.FEt, settings.RampFromVertical, cycle};
    TVectorArray path;
    for (const auto& at : points) {
        TVectorArray hole;
        if (way <= Drilled) AppendDrillHole(hole, at.x, at.y, tool, cycle);
        else if (AppendHole(hole, at.x, at.y, tool, passes)) ReduceFeedAtContourEnd(hole, radius, tool);
        else return {};
        if (!RoomForPoints(double(path.size() + hole.size()))) return {};
        Append(path, hole);
    }
    return path;
}
