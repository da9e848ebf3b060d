#include "reliefmachining/machining_job.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "edit/crossing_marks.h"
#include "paths/contour_machining.h"
#include "paths/contours.h"
#include "relief/relief_settings.h"
#include "reliefmachining/machining_pages.h"
#include "reliefmachining/relief_preparation.h"
#include "reliefmachining/strategies/draping.h"
#include "reliefmachining/strategies/strategies.h"
#include "services/general_settings.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/element_homes.h"
#include "store/elements.h"
#include "store/extents.h"
#include "store/file_contents.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/relief_path_settings.h"
#include "store/selection.h"
#include "store/tool_table.h"
#include "store/undo.h"
#include "tools/tool_choice.h"
#include "tools/tool_list.h"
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

// Free contours limit the area. Those that came along with the outlines of objects are parts of the drawing: beside contours made here, only
// what lies around all objects counts.
TVectorArray FreeBoundary()
{
    const auto free = ReadVectorFile(ParkedFile), outlines = ReliefOutlines(), others = WithoutOutlines(free, outlines);
    const auto home = ReadHome(ParkedFile);
    const auto places = home ? PlacesOf(free, *home) : TPlaces();
    const bool cameWithThem = others.size() < free.size() || (home && home->places.size() > places.size());
    if (!cameWithThem || outlines.empty()) return free;
    TVectorArray madeHere;
    const auto elements = ElementsOf(free);
    for (size_t i = 0; i < places.size(); i++)
        if (places[i] == NoPlace) madeHere.insert(madeHere.end(), free.begin() + elements[i].first, free.begin() + elements[i].last);
    if (!madeHere.empty()) return madeHere;
    const auto box = VectorArrayExtents(others), inner = VectorArrayExtents(outlines);
    const bool isAround = box.min.x < inner.min.x && box.min.y < inner.min.y && box.max.x > inner.max.x && box.max.y > inner.max.y;
    return isAround ? others : TVectorArray{};
}

// Whatever the user answers about his groups, no cut joins their shapes.
TVectorArray PrepareBoundaryContours()
{
    constexpr int questionUngroup = 2240, messageNotClosed = 1395;
    const auto drawn = VectorRecordCount(ParkedFile) > 0 ? FreeBoundary() : TVectorArray{};
    if (drawn.empty()) return {};
    if (std::ranges::any_of(drawn, StartsGroupShape) && AskYesNo(GetProgramText(questionUngroup) + "?")) {
        TakeUndoSnapshot();
        ConvertPenUpMarkers(ParkedFile, ShapesToContours);
    }
    const auto flat = FlatContours(drawn);
    if (!ArrayContoursClosed(flat)) InfoBox(GetProgramText(messageNotClosed));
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
            return AskYesNo(names + "\r\n" + TextLines({1496, 1497, 15}));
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

bool HasWallsSteeperThan(double flankAngle, const TReliefGrid& relief)
{
    const auto& h = relief.header;
    const double rise = 1 / std::tan(flankAngle * Degree) / h.ZFactor, alongX = rise * h.SpacingX, alongY = rise * h.SpacingY;
    for (int row = 1; row < relief.rows(); row++)
        for (int column = 1; column < relief.columns(); column++) {
            const int here = relief.at(row, column);
            if (std::abs(here - relief.at(row, column - 1)) > alongX || std::abs(here - relief.at(row - 1, column)) > alongY) return true;
        }
    return false;
}

// A steeper tool before it leaves walls that the flank of the finishing tool has to take at their whole height.
void WarnAboutFlanks(const TReliefMachiningParams& params, const TReliefGrid& relief)
{
    if (params.passes[PassFinishing].ToolIndex < 0) return;
    const float flank = ToolOf(params, PassFinishing).FWi;
    const auto isSteeper = [&](TReliefPass pass) { return ToolOf(params, pass).FWi < flank; };
    if (std::ranges::any_of(PassesOf(params), isSteeper) && HasWallsSteeperThan(flank, relief)) InfoBox(TextLines({2614, 2615, 2616}));
}

bool BoundaryCrosses(const TReliefMachiningParams& params, const TVectorArray& boundary)
{
    constexpr std::string_view checked = "VekAR10.TMP";
    const auto needsPlainArea = [&](TReliefPass pass) { return StrategyOf(params.passes[pass].Strategy).has(NeedsPlainArea); };
    return std::ranges::any_of(PassesOf(params), needsPlainArea) && (!WriteVectorFile(checked, boundary) || MarkContourCrossings(checked, false));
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
    WarnAboutFlanks(params, relief);
    if (!boundary.empty() && BoundaryCrosses(params, boundary)) return false;
    BeginReliefMachining();
    const bool done = RunPasses(relief, JobOf(params, std::move(boundary)));
    EndReliefMachining(done, TReliefSurface(relief, ProjectionOn()).bottom());
    return done;
}

constexpr int16_t FactorySpacing = TReliefMachiningRecord{}.SpacingPercent;

// Where no finishing is known yet it does the whole job alone, whatever was roughed before.
void ProposeTools(TReliefMachiningParams& params, std::optional<TReliefPass> alone)
{
    const auto isOfOtherJob = [](const TToolRecord& tool) { return IsEmptyTool(tool) || UseOf(tool) == ToolForDrilling; };
    for (auto& pass : params.passes)
        if (pass.ToolIndex >= 0 && isOfOtherJob(ReadToolRecord(pass.ToolIndex))) pass.ToolIndex = NoTool;
    auto& record = params.passes[alone.value_or(PassFinishing)];
    if (record.ToolIndex < 0 && alone != PassRoughing) record = {.Strategy = 'b', .HatchAngle = 45, .Option = 1};
    if (record.ToolIndex < 0 && !alone)
        for (const auto before : {PassRoughing, PassIntermediate}) params.passes[before].ToolIndex = NoTool;
    LoadStartToolLibrary();
    record.ToolIndex = int16_t(OwnToolForReliefs(record.chosenTool()));
}

// Lines that run along an edge notch it by the distance between them: a small relief gets as many as a larger one.
int16_t UsualSpacing(const TReliefMachiningRecord& finishing, const TReliefHeader& relief)
{
    constexpr float fewestLines = 150, least = 10;
    const float width = finishing.ToolIndex < 0 ? 0 : ToolWidth(ReadToolRecord(finishing.ToolIndex));
    const float side = std::max(relief.SpacingX * float(relief.Columns), relief.SpacingY * float(relief.Rows));
    return int16_t(std::clamp(side / fewestLines / width * 100, least, float(FactorySpacing)));
}

bool MachineRelief(std::optional<TReliefPass> alone)
{
    const auto relief = LoadReliefToMachine();
    if (relief.empty()) return false;
    auto params = GetParam(ReliefMachiningBlock);
    ProposeTools(params, alone);
    auto boundary = PrepareBoundaryContours();
    const TPageFacts facts{relief.header.HeightMax - relief.header.HeightMin, !boundary.empty()};
    auto& finishing = params.passes[PassFinishing];
    const int16_t last = finishing.SpacingPercent, proposed = last == FactorySpacing ? UsualSpacing(finishing, relief.header) : last;
    finishing.SpacingPercent = proposed;
    const auto asked = params;
    if (!(alone ? OneToolMachiningPage(params, *alone, facts) : ThreeToolMachiningPage(params, facts))) return false;
    for (size_t pass = 0; pass < asked.passes.size(); pass++) params.passes[pass].noteChoice(asked.passes[pass].ToolIndex);
    auto kept = params;
    if (finishing.SpacingPercent == proposed) kept.passes[PassFinishing].SpacingPercent = last;          // only accepted
    PutParam(ReliefMachiningBlock, kept);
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
