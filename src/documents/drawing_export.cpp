#include "documents/drawing_export.h"

#include <algorithm>
#include <charconv>
#include <cstdlib>
#include <map>
#include <optional>
#include <ranges>
#include <span>
#include <string>
#include <utility>

#include "documents/collected_paths.h"
#include "documents/followed_lines.h"
#include "documents/job_order.h"
#include "documents/judged_layers.h"
#include "documents/known_contours.h"
#include "documents/known_paths.h"
#include "documents/layers_to_mill.h"
#include "documents/milled_lines.h"
#include "documents/old_paths.h"
#include "documents/output_judge.h"
#include "documents/path_sources.h"
#include "documents/property_cuts.h"
#include "documents/tool_cuts.h"
#include "documents/vector_import.h"
#include "edit/path_collection.h"
#include "paths/contour_machining.h"
#include "paths/cut_out_settings.h"
#include "relief/relief_results.h"
#include "screen/menus.h"
#include "services/drawing_state.h"
#include "services/error_reporter.h"
#include "services/file_handles.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/whole_files.h"
#include "store/drawing_texts.h"
#include "store/file_contents.h"
#include "store/layer_files.h"
#include "store/path_header.h"
#include "store/plane_geometry.h"
#include "store/selection.h"
#include "store/text_store.h"
#include "store/tool_changes.h"
#include "store/tool_table.h"
#include "store/undo.h"
#include "text/missing_fonts.h"
#include "text/text_layout.h"
#include "text/text_options.h"
#include "tools/operation_list.h"
#include "tools/path_file_tools.h"
#include "tools/required_tools.h"
#include "ui/widgets/choice_box.h"
#include "ui/widgets/fields.h"

static struct {
    std::vector<size_t> texts;                // by their places in the store
    TJobFindings toAsk;                       // once it is known that a cutter gets it
    bool besideLines = false;                 // and once a laser gets it
    TCutThrough textsCutThrough;
} LastCollection;

static std::vector<size_t> TextsGoneOut;

static struct { std::string job; TJobAnswer answer; } LastAnswer;

namespace {

constexpr TLayerFamily OfModules[] = {ReliefPathLayers, PathLayers3D};     // their paths

// --- texts ---------------------------------------------------------------------------------------

bool AppendTexts(TCollection& out, const std::vector<size_t>& texts)       // false: stopped by the user
{
    std::vector<TTextSlot> slots;
    for (const size_t text : texts) slots.push_back(out.texts.lines[text]);
    if (!RequireFonts(slots)) return false;
    WarnOfMissingGlyphs(slots);
    for (auto& [line, frame] : slots) {
        if (EscPressed()) return Fail(ErrorAborted);
        frame = LayoutTextLine(out.texts.header, line);
        if (!WriteTextLineVectors(out.texts.header, line, frame, out.records)) return false;
    }
    LastCollection.texts.insert(LastCollection.texts.end(), texts.begin(), texts.end());
    return true;
}

// --- layers as they are --------------------------------------------------------------------------

void AppendRecords(TCollection& out, std::span<const TVectorRecord> layer)
{
    for (auto record : layer) {
        if (record.kind == 255) continue;
        if (StartsGroupShape(record)) record = {KindContour, record.x, record.y, 0};
        out.records.push_back(record);
    }
}

// --- tool paths of layers that have none ---------------------------------------------------------

enum class TToolAnswer { Cancel, GoOn, Choose };

TToolAnswer AskAboutTool(const std::string& message)
{
    enum { Cancel = 1, GoOn = 2, Choose = 3 };
    const int answer = ShowChoiceBox(GetProgramText(1495), message,
                                     {{GetProgramText(609), "Abbruch"}, {GetProgramText(1493), "OK"}, {GetProgramText(1494), "Werkzeug"}},
                                     Choose, Choose);
    return answer == GoOn ? TToolAnswer::GoOn : answer == Choose ? TToolAnswer::Choose : TToolAnswer::Cancel;
}

bool ChooseToolFor(const TVectorArray& drawn, int layer, bool hasTexts = false)
{
    const bool isCut = HasPropertyCuts(drawn), areHoles = !drawn.empty() && !hasTexts && HoldsOnlyPoints(drawn);
    const float room = areHoles && !isCut ? +GetParam(CutOutBlock).HoleDiameter : RoomOfPropertyCuts(drawn);
    if (areHoles && isCut) return ChooseToolForHoles(GetProgramText(1509), layer, room);
    const auto use = areHoles ? ToolForDrilling : HoldsOutline(drawn) || isCut ? ToolForParts : ToolForLines;
    return ChooseToolOfLayer(GetProgramText(1509), layer, use, room);
}

bool PrepareTool(TCollection& out, int layer, const TVectorArray& drawn, bool hasTexts = false)          // false: the user wants no output
{
    constexpr int incomplete = 508;
    const auto fault = [&](const TToolRecord& tool) { return tool.WSt == 0 ? incomplete : FaultOfToolForHoles(tool, drawn); };
    while (out.needsTools && fault(out.tools[layer]) != 0) {
        const auto answer = AskAboutTool("Layer: " + std::to_string(layer) + "  " + GetProgramText(fault(out.tools[layer])));
        if (answer != TToolAnswer::Choose) return answer == TToolAnswer::GoOn;
        if (ChooseToolFor(drawn, layer, hasTexts)) out.tools = GetParam(ToolTableBlock);
    }
    return true;
}

// The own number of a layer, for MarkOwnLayers: in the marks of plain layers, in the heads of tool paths, and in an empty record where
// lines go out without a tool, as a mark would choose one. 0: none is told.
float NumberToKeep(int layer) { return float(layer + 1); }

bool AppendWithLayerTool(TCollection& out, const TVectorArray& drawn, const std::vector<size_t>& texts, int number)
{
    const auto& tool = out.tools[number];
    const size_t start = tool.WSt ? StartPathHeader(out.records, number, tool, 0) : out.records.size();
    const auto appendDrawn = [&] { return AppendMachinedContours(WithPartsLast(drawn), number, tool, out.records); };
    if (HasPropertyCuts(drawn) ? !AppendTexts(out, texts) || !appendDrawn() : !appendDrawn() || !AppendTexts(out, texts)) return false;
    if (tool.WSt) FinishPathHeader(out.records, start);
    else if (out.records.size() > start) out.records.insert(out.records.begin() + start, {KindEmpty, 0, 0, NumberToKeep(number)});
    return true;
}

// --- layers that hold tool paths -----------------------------------------------------------------

bool AppendToolPaths(TCollection& out, const TVectorArray& layer, int number)
{
    const auto drawn = StretchesWithoutTool(layer);
    if (!CheckPathTools(layer) || (!drawn.empty() && !PrepareTool(out, number, LinesOf(layer)))) return Fail(ErrorAborted);
    size_t taken = 0;
    for (const auto& [first, last] : drawn) {
        AppendRecords(out, std::span(layer).subspan(taken, first - taken));
        if (!AppendWithLayerTool(out, {layer.begin() + first, layer.begin() + last}, {}, number)) return false;
        taken = last;
    }
    AppendRecords(out, std::span(layer).subspan(taken));
    return true;
}

// --- the whole job -------------------------------------------------------------------------------

void KeepNumber(TCollection& out, size_t start, int layer)
{
    for (auto& r : std::span(out.records).subspan(start))
        if (r.kind == KindPathHead) r.z = NumberToKeep(layer);
}

bool CollectToMill(TCollection& out, const TLayersToMill& job)
{
    out.records.clear();
    LastCollection.texts.clear();
    for (const auto& [number, records, texts] : job) {
        const size_t start = out.records.size();
        if (CollectPathTools(records).empty()) {
            if (records.empty() && texts.empty()) continue;
            const auto before = CutOf(out.tools[number]);
            if (!PrepareTool(out, number, LinesOf(records), !texts.empty())) return Fail(ErrorAborted);
            auto drawn = records;
            FollowTool(drawn, {&before, 1}, CutOf(out.tools[number]));   // as the layer itself did, if the tool was changed just now
            if (!AppendWithLayerTool(out, drawn, texts, number)) return false;
        } else if (!AppendToolPaths(out, records, number)) return false;
        KeepNumber(out, start, number);
    }
    return true;
}

void ChangeTool(const TJobFindings::TToolOfLayer& wanted)
{
    const auto records = ReadVectorFile(LayerFileName(wanted.layer));
    const auto paths = CollectPathTools(records);
    std::vector<int> marked;
    for (int i = 0; i < std::ssize(paths); i++) {
        const auto source = SourceOfPath(records, size_t(paths[i].Record));
        const bool isMeant = wanted.operations.empty() ? marked.empty() : source && std::ranges::count(wanted.operations, source->operation) > 0;
        if (isMeant && paths[i].Tool.WSt == wanted.station) marked.push_back(i);
    }
    if (wanted.isForHoles) ChooseToolFor(LinesOf(records), wanted.layer);
    else if (marked.empty()) ChooseToolOfLayer(GetProgramText(1509), wanted.layer, ToolForLines);
    else EditPathFileTools(LayerFileName(wanted.layer), marked);
    InfoBox(TextLines({1498, 1499}));
}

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
bool CollectJob(TCollection& out, const TOutputLayerList& layers, TJobQuestions questions)
{
    const auto job = ReadLayers(out, layers);
    if (!job) return Fail(ErrorBlockRead);
    TJobFindings ofLayers;
    const auto old = TellOldPaths(*job, ofLayers);
    const auto pathsThatStay = PathsThatStay(layers);
    const auto alone = PathsAlone(out, *job, pathsThatStay, old, ofLayers);
    FindOldStamp(alone, ofLayers);
    if (!out.needsTools && LacksTools(out.tools, alone)) questions = AskNothing;
    if (questions != AskNothing && !MayLackPaths(out, alone)) return false;
    if (!CollectToMill(out, alone)) return false;
    if (questions == AskNothing || out.records.empty()) return true;

    for (const auto family : OfModules)
        if (PathsWait(family)) ofLayers.lines.push_back(TextOfPathsIn(family));
    JudgeLayers(out, alone, ofLayers);
    LastCollection.textsCutThrough = TextsCutThroughParts(out, alone);
    TVectorArray shapes;
    for (const auto& layer : *job) std::ranges::copy(ShapesOf(out, layer), std::back_inserter(shapes));
    const auto judge = [&] {
        auto found = JudgeJob(out.records, pathsThatStay, ofLayers, MilledInModules(), shapes);
        LastCollection.toAsk = {.ofCutter = std::exchange(found.ofCutter, {}), .toolToChange = std::exchange(found.toolToChange, {})};
        return found;
    };
    auto answer = AskUnlessKnown(out, judge(), SizeOf(alone) < SizeOf(*job), questions);
    const bool leavesOut = answer == TJobAnswer::LeaveOut;
    if (answer == TJobAnswer::MillAll || leavesOut) {
        if (!CollectToMill(out, leavesOut ? WithoutPaths(alone, old.superfluous) : *job)) return false;
        auto others = judge();
        others.canLeaveOut = false;
        answer = AskAboutJob(others, false);
    }
    if (answer != TJobAnswer::GoOn) return Fail(ErrorAborted);
    if (!leavesOut) LetOldPathsGoOut();
    std::ranges::for_each(OfModules, NotePathsTaken);
    return true;
}

// --- the drawing as it is ------------------------------------------------------------------------

bool CollectLayer(TCollection& out, int number, int position)
{
    const auto layer = FileThere(LayerFileName(number)) ? ReadVectors(LayerFileName(number)) : TVectorArray();
    if (!layer) return Fail(ErrorBlockRead);
    const auto texts = TextsOfLayer(out.texts, number);
    if (layer->empty() && texts.empty()) return true;
    const size_t start = out.records.size();
    if (!BeginsWithToolPath(*layer)) out.records.push_back({KindLayer, float(position), 0, NumberToKeep(number)});
    AppendRecords(out, *layer);
    KeepNumber(out, start, number);
    return AppendTexts(out, texts);
}

bool CollectDrawing(TCollection& out, const TOutputLayerList& layers)
{
    for (size_t i = 0; i < layers.size(); i++)
        if (!CollectLayer(out, layers[i], int(i))) return false;
    return true;
}

// Where contours were milled, the paths keep the cutter's radius away from them.
constexpr float WidestBeam = 0.25f;
bool RunsBesideLines(const TVectorArray& job)
{
    return std::ranges::any_of(CollectPathTools(job), [&](TPathTool path) {
        const auto source = SourceOfPath(job, size_t(path.Record));
        return source && source->runsBesideContours() && CuttingWidthAtDepth(path.Tool) > WidestBeam;
    });
}

}  // namespace

std::vector<int> LayersOfMilledLines(bool forBeam)
{
    const TMadePaths made;
    const auto texts = ReadTextStore();
    const auto isContour = [](const TKnownContour& contour) { return contour.places.size() > 1; };
    std::vector<int> layers;
    for (int layer = 0; layer <= HighestLayer; layer++) {
        const auto records = ReadVectorFile(LayerFileName(layer));
        if (!StretchesWithoutTool(records).empty() || !TextsOfLayer(texts, layer).empty()) continue;
        std::ptrdiff_t repeated = 0;
        bool areHatched = true;               // rows belong to the picture
        for (const auto& path : made.paths) {
            if (path.layer != layer || path.settings().DeleteOriginals == 'J' || !path.missing.empty()) continue;
            auto tool = path.tool;
            if (forBeam && CuttingWidthAtDepth(tool) <= WidestBeam) continue;
            repeated += std::ranges::all_of(path.contoursBeside(), isContour);
            areHatched = areHatched && path.tool.PathKind == FamilyLines;
        }
        if (!areHatched && repeated == std::ssize(CollectPathTools(records))) layers.push_back(layer);
    }
    return layers;
}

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
    LastCollection = {};
    if (!ReturnSelectionToLayer()) return Fail(ErrorAborted);          // its file is where exports are collected
    TCollection out{.records = {}, .texts = ReadTextStore(), .tools = GetParam(ToolTableBlock), .needsTools = tools == ToolsAreAsked};
    if (!(withPaths ? CollectJob(out, layers, questions) : CollectDrawing(out, layers))) return false;
    if (out.records.empty()) return FailWithoutData(layers);
    LastCollection.besideLines = questions != AskNothing && RunsBesideLines(out.records);
    if (withPaths) out.records = WithCoreHolesFirst(out.records);
    UnlinkPaths(out.records);
    return WriteVectorFile(target, out.records);
}

bool MayBeCut()
{
    const auto& toAsk = LastCollection.toAsk;
    const auto answer = AskAboutJob(toAsk, false);
    if (answer == TJobAnswer::ChangeTool) ChangeTool(*toAsk.toolToChange);
    return answer == TJobAnswer::GoOn || Fail(ErrorAborted);
}

bool MayBeBurnt(bool cutsParts)
{
    constexpr int pathsBeside = 7533, linesAlone = 7534, wrongSize = 7535;
    TJobFindings found;
    if (LastCollection.besideLines) found.lines.push_back(TextLines({pathsBeside, linesAlone, wrongSize}));
    if (const auto& [line, letters] = LastCollection.textsCutThrough; cutsParts && !line.empty()) {
        ShowMarked(letters);
        found.lines.push_back(line);
    }
    return AskAboutJob(found, false) == TJobAnswer::GoOn || Fail(ErrorAborted);
}

bool MarkOwnLayers(std::string_view file)
{
    const auto collected = ReadVectors(file);
    if (!collected) return false;
    TVectorArray records;
    float current = -1;
    const auto mark = [&](float layer) {
        if (layer >= 0 && std::exchange(current, layer) != layer) records.push_back({KindLayer, layer, 0, 0});
    };
    for (size_t i = 0; i < collected->size(); i++) {
        auto r = (*collected)[i];
        const bool beginsPath = r.kind == KindBoxMin && i + 2 < collected->size() && (*collected)[i + 2].kind == KindPathHead;
        if (beginsPath) mark((*collected)[i + 2].z - 1);
        if ((r.kind == KindEmpty && r.z > 0) || (r.kind == KindLayer && r.y == 0)) {
            mark(r.z > 0 ? r.z - 1 : +r.x);
            continue;
        }
        if (r.kind == KindPathHead) r.z = 0;
        records.push_back(r);
    }
    return WriteVectorFile(file, records);
}

void BeginOutput() { TextsGoneOut.clear(), BeginQuestions(); }

void NoteExportWentOut() { TextsGoneOut = LastCollection.texts; }

void CountSerialNumbersOn()
{
    LastCollection = {};
    const auto texts = std::exchange(TextsGoneOut, {});
    if (texts.empty()) return;
    auto store = ReadTextStore();
    std::vector<TTextLineRecord*> lines;
    for (const size_t text : texts) lines.push_back(&store.lines.at(text).line);
    const auto before = store.lines;
    AdvanceSerialNumbers(lines, store.header.serialStart);
    std::map<std::string, std::string> counted;
    for (const size_t text : texts) store.lines[text].frame = LayoutTextLine(store.header, store.lines[text].line);
    for (size_t i = 0; i < before.size(); i++) {
        const auto was = before[i].line.text.str(), is = store.lines[i].line.text.str();
        was == is ? void(counted.emplace(was, is)) : void(counted[was] = is);
    }
    if (WriteTextStore(store)) ChangeTextsInHistory(counted);
}
