#include "reliefmachining/machining_job.h"

#include <algorithm>

#include "paths/crossing_marks.h"
#include "relief/relief_settings.h"
#include "reliefmachining/machining_pages.h"
#include "reliefmachining/relief_preparation.h"
#include "reliefmachining/strategies/draping.h"
#include "reliefmachining/strategies/strategies.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/file_contents.h"
#include "store/relief_path_settings.h"
#include "store/selection.h"
#include "store/tool_table.h"
#include "store/undo.h"
#include "ui/progress.h"
#include "ui/widgets/status_line.h"

namespace {

constexpr int TextOfFirstPass = 688;

std::vector<TReliefPass> PassesOf(const TReliefMachiningParams& params)
{
    std::vector<TReliefPass> passes;
    for (const auto pass : {PassRoughing, PassIntermediate, PassFinishing})
        if (params.passes[pass].ToolIndex >= 0) passes.push_back(pass);
    return passes;
}

TToolRecord ToolOf(const TReliefMachiningParams& params, TReliefPass pass) { return ReadToolRecord(params.passes[pass].ToolIndex); }

// Whatever the user answers about his groups, no cut joins their shapes.
TVectorArray PrepareBoundaryContours()
{
    constexpr int questionUngroup = 2240;
    if (VectorRecordCount(ParkedFile) == 0) return {};
    if (FileHasPenUpPoints(ParkedFile) && AskYesNo(GetProgramText(questionUngroup) + "?")) {
        TakeUndoSnapshot();
        ConvertPenUpMarkers(ParkedFile, ShapesToContours);
    }
    const auto flat = FlatContours(ReadVectorFile(ParkedFile));
    if (!ArrayContoursClosed(flat)) InfoBox(GetProgramText(MessageNotClosed));
    return flat;
}

// The machine changes its tool by the number alone.
bool StationsAreClear(const TReliefMachiningParams& params)
{
    const auto passes = PassesOf(params);
    for (const auto pass : passes)
        for (const auto other : passes) {
            if (other <= pass || !IsOtherToolOfStation(ToolOf(params, pass), ToolOf(params, other))) continue;
            const auto names = GetProgramText(TextOfFirstPass + pass) + " + " + GetProgramText(TextOfFirstPass + other);
            return AskGoOn(names + "\r\n" + TextLines({1496, 1497}));
        }
    return true;
}

bool ToolsAreComplete(const TReliefMachiningParams& params)
{
    bool complete = true;
    for (const auto pass : PassesOf(params))
        if (const int defects = CheckTool(ToolOf(params, pass), NeedsEverything & ~NeedsDepth)) {
            const int message = defects & NeedsTip ? 1032 : defects & (NeedsFeed | NeedsPlungeFeed) ? 1033 : 1034;
            InfoBox(GetProgramText(TextOfFirstPass + pass) + "\r\n" + GetProgramText(message));
            complete = false;
        }
    return complete;
}

// A steeper tool before it leaves walls that the flank of the finishing tool has to take at their whole height.
void WarnAboutFlanks(const TReliefMachiningParams& params)
{
    const auto isSteeper = [&](TReliefPass pass) { return ToolOf(params, pass).FWi < ToolOf(params, PassFinishing).FWi; };
    if (params.passes[PassFinishing].ToolIndex >= 0 && std::ranges::any_of(PassesOf(params), isSteeper))
        InfoBox(TextLines({2614, 2615, 2616}));
}

bool BoundaryCrosses(const TReliefMachiningParams& params)
{
    const auto needsPlainArea = [&](TReliefPass pass) { return StrategyOf(params.passes[pass].Strategy).has(NeedsPlainArea); };
    return std::ranges::any_of(PassesOf(params), needsPlainArea) && MarkContourCrossings(ReadVectorFile(ParkedFile), false);
}

TReliefJob JobOf(const TReliefMachiningParams& params, TVectorArray boundary)
{
    const auto settings = GetParam(GeneralBlock);
    return {params, std::move(boundary), GetParam(CorrectionBlock), ProjectionOn(), settings.RampAngle,
            GetParam(ReliefPathBlock).SpiralAngleStep, std::max(+settings.ReliefAllowance, 0.0f), settings.PathTolerance};
}

// Finishing without its roughing would break the tool: all passes are there, or none.
bool RunPasses(const TReliefGrid& relief, const TReliefJob& job)
{
    constexpr int textNoRoom = 6702;
    std::vector<std::pair<TReliefPass, TVectorArray>> made;
    for (const auto pass : PassesOf(job.params)) {
        PrintStatusLine(-1, GetProgramText(TextOfFirstPass + pass));
        auto paths = ReliefPassPaths(relief, pass, ToolOf(job.params, pass), job);
        if (!paths) return false;
        made.emplace_back(pass, std::move(*paths));
    }
    for (const auto& [pass, paths] : made) {
        if (!WriteReliefPathLayer(PassFinishing - pass, ToolOf(job.params, pass), paths)) return false;
        if (pass == made.back().first) ShowReliefPaths(paths);
    }
    ClearProgressBox();
    std::string without;
    for (const auto& [pass, paths] : made)
        if (paths.empty()) without += "\r\n" + GetProgramText(TextOfFirstPass + pass);
    if (!without.empty()) InfoBox(GetProgramText(textNoRoom) + without);
    return std::ranges::any_of(made, [](const auto& pass) { return !pass.second.empty(); });
}

bool RunJob(const TReliefGrid& relief, const TReliefMachiningParams& params, TVectorArray boundary)
{
    if (!ToolsAreComplete(params) || !StationsAreClear(params)) return false;
    WarnAboutFlanks(params);
    if (BoundaryCrosses(params)) return false;
    BeginReliefMachining();
    const bool done = RunPasses(relief, JobOf(params, std::move(boundary)));
    EndReliefMachining(done, TReliefSurface(relief, ProjectionOn()).bottom());
    return done;
}

TReliefMachiningRecord FirstFinishingRecord()
{
    constexpr int startTool = ToolCount - 1;
    EnsureReliefStartTool(startTool);
    return {.ToolIndex = startTool, .Strategy = 'b', .HatchAngle = 45, .Option = 1};
}

bool MachineRelief(std::optional<TReliefPass> alone)
{
    const auto relief = LoadReliefToMachine();
    if (relief.empty()) return false;
    auto params = GetParam(ReliefMachiningBlock);
    if (alone == PassFinishing && params.passes[PassFinishing].ToolIndex < 0) {
        params.passes[PassFinishing] = FirstFinishingRecord();
        PutParam(ReliefMachiningBlock, params);
    }
    auto boundary = PrepareBoundaryContours();
    const TPageFacts facts{TReliefSurface(relief, ProjectionOn()).bottom(), !boundary.empty()};
    if (!(alone ? OneToolMachiningPage(params, *alone, facts) : ThreeToolMachiningPage(params, facts))) return false;
    PutParam(ReliefMachiningBlock, params);
    for (const auto pass : PassesOf(params))
        if (alone && pass != alone) params.passes[pass].ToolIndex = NoTool;
    return RunJob(relief, params, std::move(boundary));
}

void MachineOrAbort(std::optional<TReliefPass> alone)
{
    if (!MachineRelief(alone)) ErrorCode = std::max<int>(ErrorCode, ErrorAborted);
}

}  // namespace

void MachineReliefThreeTools() { MachineOrAbort(std::nullopt); }
void MachineReliefFinishing() { MachineOrAbort(PassFinishing); }
void MachineReliefRoughing() { MachineOrAbort(PassRoughing); }
