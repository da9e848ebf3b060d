#include "documents/drawing_export.h"

#include <algorithm>
#include <optional>
#include <string>
#include <utility>

#include "documents/collected_job.h"
#include "documents/collected_paths.h"
#include "documents/job_order.h"
#include "documents/judged_layers.h"
#include "documents/layer_collection.h"
#include "documents/layers_to_mill.h"
#include "documents/milled_lines.h"
#include "documents/old_paths.h"
#include "documents/output_judge.h"
#include "documents/path_sources.h"
#include "edit/path_collection.h"
#include "paths/contour_machining.h"
#include "relief/relief_results.h"
#include "screen/menus.h"
#include "services/drawing_state.h"
#include "services/error_reporter.h"
#include "services/file_handles.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/whole_files.h"
#include "store/file_contents.h"
#include "store/layer_files.h"
#include "store/selection.h"
#include "store/text_store.h"
#include "store/tool_table.h"
#include "tools/operation_list.h"
#include "tools/path_file_tools.h"

static struct { std::string job; TJobAnswer answer; } LastAnswer;

namespace {

constexpr TLayerFamily OfModules[] = {ReliefPathLayers, PathLayers3D};     // their paths

size_t SizeOf(const TLayersToMill& job)
{
    size_t size = 0;
    for (const auto& layer : job) size += layer.records.size() + layer.texts.size();
    return size;
}

// Whoever changes tools by hand writes a program for each.
TVectorArray PathsThatStay(const TOutputLayerList& layers)
{
    TVectorArray paths;
    for (int layer = 0; layer <= HighestLayer; layer++) {
        if (LayerRecordCounts[layer] == 0 || std::ranges::count(layers, layer) > 0 || !FileHasPathRecords(LayerFileName(layer))) continue;
        const auto records = ReadVectorFile(LayerFileName(layer));
        paths.insert(paths.end(), records.begin(), records.end());
    }
    return paths;
}

TVectorArray MilledInModules()                // the relief, and the stamp or the letters that were carved there
{
    auto milled = FitsRelief(ReliefMilled) ? ReadVectorFile(PathsCutBefore) : TVectorArray{};
    if (!HasReliefOf(PathsOfStamp) || PathsWait(PathLayers3D)) return milled;
    for (int layer = 0; layer < 16; layer++)
        if (FileThere(WLayerFileName(layer))) std::ranges::copy(ReadVectorFile(WLayerFileName(layer)), std::back_inserter(milled));
    return milled;
}

// What the machine would get of these layers, in the order of milling.
std::optional<TLayersToMill> ReadLayers(TCollection& out, const TOutputLayerList& layers)
{
    TLayersToMill job;
    std::optional<TToolRecord> laser;
    for (const int number : layers) {
        const auto layer = FileThere(LayerFileName(number)) ? ReadVectors(LayerFileName(number)) : TVectorArray();
        if (!layer) return std::nullopt;
        job.push_back({number, WithoutReliefObjects(*layer), TextsOfLayer(out.texts, number)});
        TakeFeedsOfToolList(job.back().records);
        for (const auto& path : CollectPathTools(job.back().records))
            if (IsLasersOwn(path.Tool)) laser = path.Tool;
    }
    if (laser)                                // cuts what it has hatched
        std::ranges::replace_if(out.tools, [](const TToolRecord& tool) { return tool.WSt == 0; }, *laser);
    PutPartsLast(out.texts, job);
    const TMilledLines outlines({}, ReliefOutlines());     // nobody cuts them into the relief that they have shaped
    for (auto& layer : job) layer.records = outlines.without(layer.records);
    return job;
}

TJobAnswer AskUnlessKnown(const TCollection& out, TJobFindings found, bool linesHavePaths, TJobQuestions questions)
{
    LeaveOutAnswered(found.lines);
    const auto job = ChecksumOf({reinterpret_cast<const char*>(out.records.data()), out.records.size() * sizeof out.records[0]});
    const bool leavesLines = LastAnswer.answer == TJobAnswer::GoOn && found.remark.empty();        // which spoils no other job either
    const bool isKnown = questions == AskNews && found.lines.empty() && (job == LastAnswer.job || leavesLines);
    const auto answer = isKnown ? LastAnswer.answer : AskAboutJob(found, linesHavePaths);
    if (answer == TJobAnswer::GoOn || answer == TJobAnswer::MillAll) LastAnswer = {job, answer};
    return answer;
}

// Its user is asked whether outlines were forgotten, then for tools that are missing, and then in one box about all that was found. What only a
// cutter or a laser would spoil waits until it is known who gets the job.
bool CollectJob(TCollection& out, const TOutputLayerList& layers, TJobQuestions questions, TCollectedJob& collected)
{
    const auto job = ReadLayers(out, layers);
    if (!job) return Fail(ErrorBlockRead);
    TJobFindings ofLayers;
    const auto old = TellOldPaths(*job, ofLayers);
    const auto pathsThatStay = PathsThatStay(layers);
    auto alone = PathsAlone(out, *job, pathsThatStay, old, ofLayers);
    FindOldStamp(alone, ofLayers);
    if (!out.needsTools && LacksTools(out.tools, alone)) questions = AskNothing;
    const size_t known = ofLayers.lines.size();
    if (questions != AskNothing) {
        alone = WithoutNarrowShapes(out, std::move(alone), ofLayers);
        if (!MayLackPaths(out, alone)) return false;
    }
    const bool linesMayGoOut = SizeOf(alone) < SizeOf(*job) && ofLayers.lines.size() == known;           // the tool would spoil narrow ones
    if (!CollectToMill(out, alone)) return false;
    if (questions == AskNothing || out.records.empty()) return true;

    for (const auto family : OfModules)
        if (PathsWait(family)) ofLayers.lines.push_back(TextOfPathsIn(family));
    JudgeLayers(out, alone, ofLayers);
    collected.textsCutThrough = TextsCutThroughParts(out, alone);
    TVectorArray shapes;
    for (const auto& layer : *job) std::ranges::copy(ShapesOf(out, layer), std::back_inserter(shapes));
    const auto judge = [&] {
        auto found = JudgeJob(out.records, pathsThatStay, ofLayers, MilledInModules(), shapes);
        collected.toAsk = {.ofCutter = std::exchange(found.ofCutter, {}), .toolToChange = std::exchange(found.toolToChange, {})};
        return found;
    };
    auto answer = AskUnlessKnown(out, judge(), linesMayGoOut, questions);
    const bool leavesOut = answer == TJobAnswer::LeaveOut;
    if (answer == TJobAnswer::MillAll || leavesOut) {
        if (!CollectToMill(out, leavesOut ? WithoutPaths(alone, old.superfluous) : *job)) return false;
        auto others = judge();
        others.canLeaveOut = false, others.remark.clear();
        answer = AskAboutJob(others, false);
    }
    if (answer != TJobAnswer::GoOn) return Fail(ErrorAborted);
    if (!leavesOut) LetOldPathsGoOut();
    std::ranges::for_each(OfModules, NotePathsTaken);
    return true;
}

}  // namespace

bool FailWithoutData(const TOutputLayerList& layers)
{
    constexpr int allAreGrey = 6433, shapeRelief = 7790, editRelief = 9945;
    const auto isGrey = [&](int layer) { return std::ranges::find(layers, layer) == layers.end(); };
    const auto texts = ReadTextStore();
    for (int layer = 0; layer <= HighestLayer; layer++) {
        if (!isGrey(layer) || (LayerRecordCounts[layer] == 0 && TextsOfLayer(texts, layer).empty())) continue;
        InfoBox(GetProgramText(allAreGrey));
        return Fail(ErrorAborted);
    }
    for (const auto family : OfModules) {
        if (!AnyLayerFileUsed(family)) continue;
        InfoBox(TextOfPathsIn(family));
        return Fail(ErrorAborted);
    }
    if (ReliefOutlines().empty()) return Fail(ErrorNoData);
    InfoBox(GetProgramText(shapeRelief) + " \"" + MenuTextOfCommand(editRelief) + '"');
    return Fail(ErrorAborted);
}

bool WriteLayersForExport(std::string_view target, const TOutputLayerList& layers, bool withPaths, TJobQuestions questions, TJobTools tools)
{
    ErrorCode = 0;
    KeepCollected({});
    if (!ReturnSelectionToLayer()) return Fail(ErrorAborted);          // its file is where exports are collected
    TCollection out{.records = {}, .texts = ReadTextStore(), .tools = GetParam(ToolTableBlock), .needsTools = tools == ToolsAreAsked};
    TCollectedJob collected;
    if (!(withPaths ? CollectJob(out, layers, questions, collected) : CollectDrawing(out, layers))) return false;
    if (out.records.empty()) return FailWithoutData(layers);
    collected.besideLines = questions != AskNothing && RunsBesideLines(out.records);
    collected.texts = out.written;
    KeepCollected(std::move(collected));
    if (withPaths) out.records = WithCoreHolesFirst(out.records);
    UnlinkPaths(out.records);
    return WriteVectorFile(target, out.records);
}
