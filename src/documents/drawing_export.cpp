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
#include "documents/known_contours.h"
#include "documents/milled_lines.h"
#include "documents/output_judge.h"
#include "documents/path_sources.h"
#include "documents/property_cuts.h"
#include "documents/tool_cuts.h"
#include "documents/vector_import.h"
#include "edit/path_collection.h"
#include "paths/contour_machining.h"
#include "paths/contours.h"
#include "paths/cut_out_settings.h"
#include "paths/path_connection.h"
#include "paths/welding.h"
#include "relief/relief_results.h"
#include "screen/menus.h"
#include "services/drawing_state.h"
#include "services/error_reporter.h"
#include "services/file_handles.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/whole_files.h"
#include "store/drawing_texts.h"
#include "store/extents.h"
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
#include "text/signs/sign_frames.h"
#include "text/text_layout.h"
#include "text/text_options.h"
#include "tools/operation_list.h"
#include "tools/path_file_tools.h"
#include "tools/tool_dialog.h"
#include "tools/tool_library.h"
#include "ui/drawing.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/choice_box.h"
#include "ui/widgets/fields.h"
#include "ui/work_area.h"

static struct {
    std::vector<size_t> texts;                // by their places in the store
    TJobFindings toAsk;                       // once it is known that a cutter gets it
    bool besideLines = false;                 // and once a laser gets it
} LastCollection;

static std::vector<size_t> TextsGoneOut;

static struct { std::string job; TJobAnswer answer; } LastAnswer;

namespace {

struct TCollection {
    TVectorArray records;
    TTextStore texts;
    TToolTable tools;
    bool needsTools;
};

constexpr TLayerFamily OfModules[] = {ReliefPathLayers, PathLayers3D};     // their paths

struct TLayerToMill { int number; TVectorArray records; std::vector<size_t> texts; };

// --- texts ---------------------------------------------------------------------------------------

std::vector<size_t> TextsOfLayer(const TTextStore& texts, int layer)
{
    std::vector<size_t> found;
    for (size_t i = 0; i < texts.lines.size(); i++)
        if (texts.lines[i].line.layer == layer && TextLineHasText(texts.lines[i].line)) found.push_back(i);
    return found;
}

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

TVectorArray LinesOf(const TVectorArray& layer)            // that have no path
{
    TVectorArray drawn;
    for (const auto& [first, last] : StretchesWithoutTool(layer)) drawn.insert(drawn.end(), layer.begin() + first, layer.begin() + last);
    PenUpPointsToStarts(drawn);
    return drawn;
}

bool PrepareTool(TCollection& out, int layer, const TVectorArray& drawn, bool hasTexts = false)          // false: the user wants no output
{
    while (out.tools[layer].WSt == 0 && out.needsTools) {
        const auto answer = AskAboutTool("Layer: " + std::to_string(layer) + "  " + GetProgramText(508));
        if (answer != TToolAnswer::Choose) return answer == TToolAnswer::GoOn;
        const bool areHoles = !drawn.empty() && !hasTexts && HoldsOnlyPoints(drawn);
        const auto use = areHoles ? ToolForDrilling : HoldsOutline(drawn) || HasPropertyCuts(drawn) ? ToolForParts : ToolForLines;
        const float room = areHoles ? +GetParam(CutOutBlock).HoleDiameter : RoomOfPropertyCuts(drawn);
        if (ChooseToolOfLayer(GetProgramText(1509), layer, use, room)) out.tools = GetParam(ToolTableBlock);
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

bool CollectToMill(TCollection& out, const std::vector<TLayerToMill>& job)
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

TOldPaths TellOldPaths(const std::vector<TLayerToMill>& job, TJobFindings& found)
{
    constexpr int otherContours = 6761, makeAnew = 6701, contoursDeleted = 7260;
    std::vector<int> withPaths;
    for (const auto& layer : job)
        if (!CollectPathTools(layer.records).empty()) withPaths.push_back(layer.number);
    auto old = FindOldPaths(withPaths);
    ShowMarked(old.ways);                      // others of their layer may be new
    const auto tell = [&](int layer, const std::string& change) { found.lines.push_back(OfLayer(layer) + change); };
    const auto tellOld = [&](int layer, int change) { tell(layer, GetProgramText(change) + ' ' + GetProgramText(makeAnew)); };
    for (const int layer : old.changed) tellOld(layer, otherContours);
    for (const int layer : old.deleted) tell(layer, GetProgramText(contoursDeleted));
    for (const auto& layer : job)
        if (const int change = ChangeOfRelief(layer.records)) tellOld(layer.number, change);
    found.canLeaveOut = !old.superfluous.empty();
    return old;
}

std::vector<TLayerToMill> WithoutPaths(std::vector<TLayerToMill> job, const std::vector<TOldPaths::TPlace>& paths)
{
    for (const auto& [layer, number] : paths | std::views::reverse) {
        auto& records = std::ranges::find(job, layer, &TLayerToMill::number)->records;
        const size_t start = size_t(CollectPathTools(records)[number].Record);
        records.erase(records.begin() + start - RecordsBeforeTool, records.begin() + EndOfPath(records, start));
    }
    return job;
}

TVectorArray StonesOf(const TLayerToMill& layer)           // there may be a path, too
{
    const auto drawn = LinesOf(layer.records);
    return layer.texts.empty() && HoldsOnlyPoints(drawn) ? drawn : TVectorArray{};
}

// It went out, and what would go out now as lines may be the next one.
void TellOldStamp(const std::vector<TLayerToMill>& job, TJobFindings& found)
{
    constexpr int stamps = 9929, otherContours = 6761, makeAnew = 6701;
    const auto stamp = ContoursOfStamp();
    const auto holdsLines = [](const TLayerToMill& layer) { return !layer.texts.empty() || !LinesOf(layer.records).empty(); };
    if (stamp.empty() || PathsWait(PathLayers3D) || std::ranges::none_of(job, holdsLines)) return;
    std::vector<TVectorArray> drawn;
    for (int layer = 0; layer <= HighestLayer; layer++) {
        drawn.push_back(DrawingTexts.vectors(layer));
        if (LayerRecordCounts[layer] > 0) drawn.push_back(LinesOf(ReadVectorFile(LayerFileName(layer))));
    }
    const TMilledLines known({}, JoinContours(drawn));
    if (std::ranges::any_of(stamp, [&](const TVectorArray& contours) { return known.without(contours).empty(); })) return;
    found.lines.push_back('"' + MenuTextOfCommand(stamps) + "\": " + GetProgramText(otherContours) + ' ' + GetProgramText(makeAnew));
}

void TellUncut(const TVectorArray& outlines, TJobFindings& found)
{
    constexpr int notCutOut = 7610;
    if (outlines.empty()) return;
    ShowMarked(outlines);
    found.remark = GetProgramText(notCutOut) + ' ' + std::to_string(SplitContours(outlines).size());
}

// It goes straight down at drill points, as wide as it is. A pointed one only scratches them, as it may where they belong to lines.
bool SpoilsDrillPoints(const TToolRecord& tool, const TVectorArray& drawn)
{
    constexpr float little = 0.25f;
    const auto isPoint = [](const TVectorArray& contour) { return contour.size() == 2 && SamePoint(contour[0], contour[1]); };
    if (!IsCutter(tool) || IsDrill(tool) || std::ranges::none_of(SplitContours(drawn), isPoint)) return false;
    return tool.FWi > 0 ? HoldsOnlyPoints(drawn) : 2 * RadiusOf(tool) > GetParam(CutOutBlock).HoleDiameter + little;
}

// Mostly drawn lines are what the paths were made from, and cutting them too would spoil the part.
std::vector<TLayerToMill> PathsAlone(const TCollection& out, std::vector<TLayerToMill> job, const TOldPaths& old, TJobFindings& found)
{
    constexpr int tooThick = 6980, holesOf = 7840;
    std::vector<TVectorArray> paths, drawn;
    for (const auto& layer : job) {
        if (!CollectPathTools(layer.records).empty()) paths.push_back(layer.records);
        drawn.push_back(LinesOf(layer.records));
    }
    const auto leaveOut = [&](const TMilledLines& milled, TLayerToMill& layer) {
        layer.records = milled.without(layer.records);
        std::erase_if(layer.texts, [&](size_t text) { return milled.hold(LettersOfLine(out.texts.header, out.texts.lines[text].line)); });
    };
    const auto unmilled = LeftUnmilled(paths, JoinContours(drawn));
    std::vector<TVectorArray> known{old.contours, JoinContours(ContoursOfStamp()), unmilled.lines};
    if (FileThere(StampsGoneOut)) known.push_back(ReadVectorFile(StampsGoneOut));
    for (const auto& layer : job) known.push_back(ContoursOfCollected(layer.records));
    const TMilledLines milled(paths, JoinContours(known));
    for (auto& layer : job) leaveOut(milled, layer);
    TellUncut(unmilled.outlines, found);
    TVectorArray stones;
    for (const auto& layer : job) std::ranges::copy(StonesOf(layer), std::back_inserter(stones));
    const TMilledLines guides({}, ContoursUnder(stones));
    for (auto& layer : job) {
        auto& [number, records, texts] = layer;
        const bool holdsPaths = !CollectPathTools(records).empty();
        if (StonesOf(layer).empty()) leaveOut(guides, layer);
        auto lines = records;
        for (const size_t text : texts) std::ranges::copy(LettersOfLine(out.texts.header, out.texts.lines[text].line), std::back_inserter(lines));
        if (!holdsPaths && out.tools[number].WSt > 0 && IsTooThick(out.tools[number], lines)) {
            found.ofCutter.push_back(OfLayer(number) + GetProgramText(tooThick));
            found.toolToChange = {number, out.tools[number].WSt};
        }
        if (const auto& tool = out.tools[number]; SpoilsDrillPoints(tool, LinesOf(records))) {
            found.ofCutter.push_back(OfLayer(number) + GetProgramText(holesOf) + ' ' + RealToText(0, 1, 2 * RadiusOf(tool)) + " mm!");
            if (!StonesOf(layer).empty()) found.toolToChange = {number, tool.WSt, true};         // nothing else there needs it
        }
        if (holdsPaths && !texts.empty()) found.lines.push_back(OfLayer(number) + GetProgramText(6424) + ' ' + GetProgramText(6425));
    }
    return job;
}

void ChangeTool(const TJobFindings::TToolOfLayer& wanted)
{
    const auto paths = CollectPathTools(ReadVectorFile(LayerFileName(wanted.layer)));
    const auto path = std::ranges::find(paths, wanted.station, [](const TPathTool& p) { return int(p.Tool.WSt); });
    const auto use = wanted.isForHoles ? ToolForDrilling : ToolForLines;
    if (path == paths.end() || wanted.isForHoles) ChooseToolOfLayer(GetProgramText(1509), wanted.layer, use, GetParam(CutOutBlock).HoleDiameter);
    else EditPathFileTools(LayerFileName(wanted.layer), int(path - paths.begin()));
    InfoBox(TextLines({1498, 1499}));
}

size_t SizeOf(const std::vector<TLayerToMill>& job)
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
        if (std::ranges::count(layers, layer) > 0 || !FileHasPathRecords(LayerFileName(layer))) continue;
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

// Parts and letters that nobody has made a path for, or the one hole that was forgotten. Who wants a groove there has it as a path on the line.
void FindContoursOnLine(const TCollection& out, const std::vector<TLayerToMill>& job, TJobFindings& found)
{
    constexpr int cutOnLine = 6975, pathsBeside = 7010, elseGrey = 7580, tooThick = 6980;
    bool some = false;
    for (const auto& [number, records, texts] : job) {
        const auto& tool = out.tools[number];
        const auto lines = WithoutBordersOfTexts(LinesOf(records), number);
        const bool holdsSigns = tool.FWi == 0 && BeginsWithOutlines(records) && HoldsOutline(lines, tool);
        const auto isSpoilt = [&](size_t text) {
            const auto& line = out.texts.lines[text].line;
            return HasOutlinedLetters(out.texts.header, line) && SpoilsOutline(tool, LettersOfLine(out.texts.header, line));
        };
        const auto lackPaths = [&] { return holdsSigns || SpoilsOutline(tool, lines) || std::ranges::any_of(texts, isSpoilt) || HoldOneMorePart(lines); };
        if (tool.WSt == 0 || !lackPaths()) continue;
        const auto layer = OfLayer(number);
        std::erase(found.ofCutter, layer + GetProgramText(tooThick));    // for a path that isn't to be
        found.ofCutter.push_back(layer + GetProgramText(cutOnLine));
        some = true;
    }
    if (!some) return;
    found.ofCutter.push_back(GetProgramText(pathsBeside));
    const auto hasPath = [](const TLayerToMill& layer) { return !CollectPathTools(layer.records).empty(); };
    if (std::ranges::any_of(job, hasPath)) found.ofCutter.push_back(GetProgramText(elseGrey));       // they may be a title block, or dimensions
}

// Before a tool is asked for that nothing needs: beside paths, outlines in a layer without one were forgotten, or aren't to be milled.
bool MayLackPaths(TCollection out, const std::vector<TLayerToMill>& job)
{
    for (auto& tool : out.tools) tool = tool.WSt == 0 ? TToolRecord{.FrS = 1, .WSt = 1} : TToolRecord{};
    TJobFindings found;
    FindContoursOnLine(out, job, found);
    return AskAboutJob(found, false) == TJobAnswer::GoOn || Fail(ErrorAborted);
}

// Layers whose properties cut parts out come after those that hold something in them.
void PutPartsLast(const TCollection& out, std::vector<TLayerToMill>& job)
{
    for (size_t i = job.size(); i-- > 0;) {
        size_t last = i;
        for (size_t later = i + 1; later < job.size() && HasPropertyCuts(job[i].records); later++) {
            auto others = job[later].records;
            for (const size_t text : job[later].texts)
                std::ranges::copy(LettersOfLine(out.texts.header, out.texts.lines[text].line), std::back_inserter(others));
            if (CutsLoose(job[i].records, others)) last = later;
        }
        std::rotate(job.begin() + i, job.begin() + i + 1, job.begin() + last + 1);
    }
}

void FindPocketsWithoutFloor(const TCollection& out, const std::vector<TLayerToMill>& job, TJobFindings& found)
{
    constexpr int inPart = 7490, isMarked = 7491;
    constexpr float hair = 0.02f;
    for (const auto& layer : job)
        for (const auto& around : job) {
            const float depth = out.tools[layer.number].FEt, through = out.tools[around.number].FEt;
            const auto pockets = depth < through - hair ? TVectorArray{} : PocketsWithin(layer.records, around.records);
            if (pockets.empty()) continue;
            ShowMarked(pockets);
            found.ofCutter.push_back(OfLayer(layer.number) + RealToText(0, 1, depth) + ' ' + GetProgramText(inPart) + ' ' +
                                     RealToText(0, 1, through) + ' ' + GetProgramText(isMarked));
        }
}

bool CollectJob(TCollection& out, const TOutputLayerList& layers, TJobQuestions questions)
{
    std::vector<TLayerToMill> job;
    std::optional<TToolRecord> laser;
    for (const int number : layers) {
        const auto layer = FileThere(LayerFileName(number)) ? ReadVectors(LayerFileName(number)) : TVectorArray();
        if (!layer) return Fail(ErrorBlockRead);
        job.push_back({number, WithoutReliefObjects(*layer), TextsOfLayer(out.texts, number)});
        TakeFeedsOfToolList(job.back().records);
        for (const auto& path : CollectPathTools(job.back().records))
            if (IsLasersOwn(path.Tool)) laser = path.Tool;
    }
    if (laser)                                // cuts what it has hatched
        std::ranges::replace_if(out.tools, [](const TToolRecord& tool) { return tool.WSt == 0; }, *laser);
    PutPartsLast(out, job);
    const auto holdsPaths = [](const TLayerToMill& layer) { return !CollectPathTools(layer.records).empty(); };
    const TMilledLines outlines({}, ReliefOutlines());     // nobody cuts them into the relief that they have shaped
    for (auto& layer : job) layer.records = outlines.without(layer.records);
    TJobFindings ofLines;
    const auto old = TellOldPaths(job, ofLines);
    const auto alone = PathsAlone(out, job, old, ofLines);
    TellOldStamp(alone, ofLines);
    const auto lacksTool = [&](const TLayerToMill& layer) {
        return out.tools[layer.number].WSt == 0 && (!layer.texts.empty() || !LinesOf(layer.records).empty());
    };
    if (!out.needsTools && std::ranges::any_of(alone, lacksTool)) questions = AskNothing;
    if (questions != AskNothing && std::ranges::any_of(alone, holdsPaths) && !MayLackPaths(out, alone)) return false;
    if (!CollectToMill(out, alone)) return false;
    if (questions == AskNothing || out.records.empty()) return true;
    for (const auto family : OfModules)
        if (PathsWait(family)) ofLines.lines.push_back(TextOfPathsIn(family));
    FindContoursOnLine(out, alone, ofLines);
    FindPocketsWithoutFloor(out, alone, ofLines);
    const auto judge = [&] {
        auto found = JudgeJob(out.records, PathsThatStay(layers), ofLines, MilledInModules());
        LastCollection.toAsk = {.ofCutter = std::exchange(found.ofCutter, {}), .toolToChange = std::exchange(found.toolToChange, {})};
        return found;
    };
    const auto found = judge();
    const auto checksum = ChecksumOf({reinterpret_cast<const char*>(out.records.data()), out.records.size() * sizeof out.records[0]});
    const bool leavesLines = LastAnswer.answer == TJobAnswer::GoOn && found.remark.empty();        // which spoils no other job either
    const bool isKnown = questions == AskNews && found.lines.empty() && (checksum == LastAnswer.job || leavesLines);
    auto answer = isKnown ? LastAnswer.answer : AskAboutJob(found, SizeOf(alone) < SizeOf(job));
    if (answer == TJobAnswer::GoOn || answer == TJobAnswer::MillAll) LastAnswer = {checksum, answer};
    const bool leavesOut = answer == TJobAnswer::LeaveOut;
    if (answer == TJobAnswer::MillAll || leavesOut) {
        if (!CollectToMill(out, leavesOut ? WithoutPaths(alone, old.superfluous) : job)) return false;
        auto others = judge();
        std::erase_if(others.lines, [&](const std::string& line) { return std::ranges::count(found.lines, line) > 0; });
        others.canLeaveOut = false;
        answer = AskAboutJob(others, false);
    }
    if (answer == TJobAnswer::GoOn && !leavesOut) LetOldPathsGoOut();
    if (answer == TJobAnswer::GoOn) std::ranges::for_each(OfModules, NotePathsTaken);
    return answer == TJobAnswer::GoOn || Fail(ErrorAborted);
}

// The cut that frees a part mills the core holes of its threads, too. These are milled while the plate still holds it: the holes come before all of
// them, as paths of their own.
TVectorArray WithCoreHolesFirst(const TVectorArray& job)
{
    if (!CutsThreads(job)) return job;
    constexpr size_t headLength = sizeof(TPathHeader) / sizeof(TVectorRecord);
    const auto made = MadePathsIn(job);
    TVectorArray coreHoles;
    std::vector<bool> isMoved(job.size());
    const auto move = [&](TVectorArray& records, size_t first, size_t last) {
        records.insert(records.end(), job.begin() + first, job.begin() + last);
        std::fill(isMoved.begin() + first, isMoved.begin() + last, true);
    };
    for (const auto& thread : made)
        for (const auto& cut : made) {
            if (!thread.settings().cutsThread() || cut.settings().shapesEdge() || cut.first < thread.last) continue;
            const auto isCoreHole = [&](std::span<const TVectorRecord> way) {
                const auto [low, high] = VectorArrayExtents({way.begin(), way.end()});
                return std::ranges::any_of(thread.contoursBeside(), [&](const TKnownContour& hole) {
                    return low.x > hole.left && low.y > hole.bottom && high.x < hole.right && high.y < hole.top && IsAmong(cut.milled, hole);
                });
            };
            TVectorArray holes;
            const size_t start = cut.first + headLength;
            const auto ways = std::span(job).subspan(start, cut.last - start);
            const auto elements = ElementsOf(ways);
            for (const auto& [first, last] : elements)
                if (!isMoved[start + first] && isCoreHole(ways.subspan(first, last - first))) move(holes, start + first, start + last);
            if (holes.empty()) continue;
            coreHoles.insert(coreHoles.end(), job.begin() + cut.first, job.begin() + start);
            coreHoles.insert(coreHoles.end(), holes.begin(), holes.end());
            coreHoles.push_back(job[cut.last - 1]);
            const bool isEmpty = std::ranges::all_of(elements, [&](const TElementRange& way) { return isMoved[start + way.first]; });
            if (isEmpty) std::fill(isMoved.begin() + cut.first, isMoved.begin() + cut.last, true);
        }
    const auto firstThread = std::ranges::find_if(made, [](const TMadePath& path) { return path.settings().cutsThread(); });
    TVectorArray ordered;
    for (size_t i = 0; i < job.size(); i++) {
        if (firstThread != made.end() && i == firstThread->first) ordered.insert(ordered.end(), coreHoles.begin(), coreHoles.end());
        if (!isMoved[i]) ordered.push_back(job[i]);
    }
    UpdatePathBoxes(ordered);
    return ordered;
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
bool RunsBesideLines(const TVectorArray& job)
{
    constexpr float widestBeam = 0.25f;
    return std::ranges::any_of(CollectPathTools(job), [&](TPathTool path) {
        const auto source = SourceOfPath(job, size_t(path.Record));
        return source && source->runsBesideContours() && CuttingWidthAtDepth(path.Tool) > widestBeam;
    });
}

}  // namespace

std::vector<int> LayersOfMilledLines()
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
    LastCollection.besideLines = RunsBesideLines(out.records);
    if (withPaths) out.records = WithCoreHolesFirst(out.records);
    UnlinkPaths(out.records);
    return WriteVectorFile(target, out.records);
}

bool MayBeCut()
{
    auto& toAsk = LastCollection.toAsk;
    const auto answer = AskAboutJob(toAsk, false);
    if (answer == TJobAnswer::ChangeTool) ChangeTool(*toAsk.toolToChange);
    if (answer != TJobAnswer::GoOn) return Fail(ErrorAborted);
    toAsk = {};
    return true;
}

bool MayBeBurnt()
{
    constexpr int pathsBeside = 7533, linesAlone = 7534, wrongSize = 7535, goOn = 15;
    return !LastCollection.besideLines || AskYesNo(TextLines({pathsBeside, linesAlone, wrongSize, goOn})) || Fail(ErrorAborted);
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

void BeginOutput() { TextsGoneOut.clear(); }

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
