#include "documents/collected_job.h"

#include <algorithm>
#include <string>

#include "documents/output_judge.h"
#include "documents/path_records.h"
#include "paths/contour_machining.h"
#include "paths/contours.h"
#include "paths/hole_properties.h"
#include "paths/path_check.h"
#include "services/drawing_state.h"
#include "services/file_handles.h"
#include "services/logged_files.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/elements.h"
#include "store/file_contents.h"
#include "store/layer_files.h"
#include "store/path_header.h"
#include "store/plane_geometry.h"
#include "store/tool_changes.h"
#include "text/text_layout.h"
#include "tools/operation_list.h"
#include "tools/path_file_tools.h"
#include "tools/tool_dialog.h"
#include "ui/widgets/choice_box.h"
#include "ui/widgets/status_message.h"
#include "vectorops/contour_sorting.h"

namespace {

struct TLayerToMill { int number; TVectorArray records; std::vector<size_t> texts; };

// --- tool paths of layers that have none ---------------------------------------------------------

enum class TToolAnswer { Cancel, GoOn, Choose };

TToolAnswer AskAboutTool(const std::string& message)
{
    enum { Cancel = 1, GoOn = 2, Choose = 3 };
    const int answer = ShowChoiceBox(GetProgramText(1495), message,
                                     {{GetProgramText(TextCancel), "Abbruch"}, {GetProgramText(1493), "OK"}, {GetProgramText(1494), "Werkzeug"}},
                                     GoOn, Choose, Choose);
    return answer == GoOn ? TToolAnswer::GoOn : answer == Choose ? TToolAnswer::Choose : TToolAnswer::Cancel;
}

void ChooseToolOfLayer(TCollection& out, int layer)
{
    int index = layer;
    if (ChooseTool(GetProgramText(1509), out.tools, index, ToolPagePlain) && out.tools[layer].WSt != 0) ChangeTools(out.tools);
}

bool PrepareTool(TCollection& out, int layer)              // false: the user wants no output
{
    while (out.tools[layer].WSt == 0) {
        const auto answer = AskAboutTool("Layer: " + std::to_string(layer) + "  " + GetProgramText(MessageToolIncomplete));
        if (answer != TToolAnswer::Choose) return answer == TToolAnswer::GoOn;
        ChooseToolOfLayer(out, layer);
    }
    return true;
}

// Milling properties may cut a part out: what lies in it comes first, its texts, too. Records that turn or switch the machine keep all in place.
bool IsCutByProperties(const TVectorArray& drawn)
{
    const auto isCut = [](const TVectorRecord& r) { return r.kind == KindContour && r.z < 0 && r.z != float(MarkAsPath); };
    return std::ranges::any_of(drawn, isCut) && std::ranges::none_of(drawn, [](const auto& r) { return r.kind == KindTurn || r.kind == KindMachineOutput; });
}

bool AppendCutsInOrder(TCollection& out, TVectorArray drawn, const std::vector<size_t>& texts, int number)
{
    const auto& tool = out.tools[number];
    if (!IsCutByProperties(drawn)) return AppendMachinedContours(drawn, number, tool, out.records) && AppendTexts(out, texts);
    PenUpPointsToStarts(drawn);               // the shapes of a group have its property
    return AppendTexts(out, texts) && AppendMachinedContours(WithInnerFirst(drawn), number, tool, out.records);
}

bool AppendWithLayerTool(TCollection& out, const TVectorArray& drawn, const std::vector<size_t>& texts, int number)
{
    const auto& tool = out.tools[number];
    const size_t start = tool.WSt ? StartPathHeader(out.records, number, tool, 0) : out.records.size();
    if (!AppendCutsInOrder(out, drawn, texts, number)) return false;
    if (tool.WSt) FinishPathHeader(out.records, start);
    else if (out.records.size() > start) out.records.insert(out.records.begin() + start, {KindEmpty, 0, 0, ZOfLayer(number)});
    return true;
}

// --- layers that hold tool paths -----------------------------------------------------------------

bool AppendToolPaths(TCollection& out, const TVectorArray& layer, int number)
{
    const auto drawn = StretchesWithoutTool(layer);
    if (!CheckPathTools(layer) || (!drawn.empty() && !PrepareTool(out, number))) return Fail(ErrorAborted);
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

bool CollectToMill(TCollection& out, const std::vector<TLayerToMill>& job)
{
    for (const auto& [number, records, texts] : job) {
        const size_t start = out.records.size();
        if (CollectPathTools(records).empty()) {
            if (records.empty() && texts.empty()) continue;
            const auto before = CutOf(out.tools[number]);
            if (!PrepareTool(out, number)) return Fail(ErrorAborted);
            auto drawn = records;
            FollowTool(drawn, {&before, 1}, CutOf(out.tools[number]));   // as the layer itself did, if the tool was changed just now
            if (!AppendWithLayerTool(out, drawn, texts, number)) return false;
        } else if (!AppendToolPaths(out, records, number)) return false;
        KeepNumber(out, start, number);
    }
    return true;
}

TVectorArray VectorsOfText(const TTextStore& texts, TTextLineRecord line)
{
    TVectorArray records;
    const auto frame = LayoutTextLine(texts.header, line);
    if (!WriteTextLineVectors(texts.header, line, frame, records)) ErrorCode = 0;      // who appends it asks for its font
    return records;
}

bool HoldsPaths(const TLayerToMill& layer) { return !CollectPathTools(layer.records).empty(); }

struct TLeftOut { int withPath = 0, tooNarrow = 0; };

// Cut on its line beside its path, too, a part would lose the cutter's radius, and a hole that had no room for the cutter would get it. Letters
// that a thinner tool follows are an engraving.
TLeftOut LeaveOutLinesWithPath(const TCollection& out, std::vector<TLayerToMill>& job, const std::vector<TRecordedPath>& paths)
{
    const auto milled = LinesWithPath(paths), allNarrow = LinesTooNarrow(paths);
    const auto isOneOf = [&](const TKnownLines& narrow, TShape shape) {        // one with a milling property is cut as that says
        return shape[0].z == 0 && narrow.holdMostOf(shape) && !milled.holdMostOf(shape);
    };
    TLeftOut left;
    for (auto& [number, records, texts] : job) {
        const auto narrow = LinesTooNarrow(paths, out.tools[size_t(number)]);
        records = WithoutShapes(records, [&](TShape shape) {
            const bool hasPath = milled.holdMostOf(shape), noRoom = isOneOf(narrow, shape);
            left.withPath += hasPath, left.tooNarrow += noRoom;
            return hasPath || noRoom;
        });
        std::erase_if(texts, [&](size_t text) {
            const auto letters = VectorsOfText(out.texts, out.texts.lines[text].line);
            const bool hasPath = milled.holdMostOf(letters);
            if (!hasPath && !narrow.holdMostOf(letters)) return false;
            left.withPath += hasPath;
            for (const auto& [first, last] : ElementsOf(letters)) left.tooNarrow += isOneOf(allNarrow, TShape(letters).subspan(first, last - first));
            return true;
        });
    }
    return left;
}

// Their numbers are cut with the paths, unless the texts were changed since.
void NoteTextsOfPaths(TCollection& out, std::vector<TRecordedPath> paths, std::span<const int> layers)
{
    std::erase_if(paths, [&](const TRecordedPath& path) { return !path.hasRecord || path.change != 0 || std::ranges::count(layers, path.layer) == 0; });
    const auto milled = LinesWithPath(paths);
    auto& noted = out.textsInIt;
    for (size_t i = 0; i < out.texts.lines.size() && !milled.isEmpty(); i++)
        if (std::ranges::count(noted, i) == 0 && milled.holdMostOf(VectorsOfText(out.texts, out.texts.lines[i].line))) noted.push_back(i);
}

void FindTextsBesidePaths(const std::vector<TLayerToMill>& job, TJobFindings& found)
{
    for (const auto& layer : job)
        if (HoldsPaths(layer) && !layer.texts.empty()) found.lines.push_back(OfLayer(layer.number) + GetProgramText(6424) + ' ' + GetProgramText(6425));
}

bool OnlyDrills(const TVectorArray& records)
{
    const auto cuts = [](const TVectorRecord& from, const TVectorRecord& to) { return IsLineTo(to) && !SamePoint(from, to); };
    return std::ranges::adjacent_find(records, cuts) == records.end();
}

// Also one of single lines, as many drawings come in. What has a property is cut beside its line, and what has depths alone is the way of a cutter.
TClassifiedContours CutOnTheirLines(const TVectorArray& drawn)
{
    auto contours = SplitContours(drawn);
    std::erase_if(contours, [](const TVectorArray& c) { return c[0].z != 0 || std::ranges::count(c, KindPoint, &TVectorRecord::kind) == 0 || OnlyDrills(c); });
    return AreasOf(JoinContours(contours));
}

// Contours that are or were drawn there have a path that isn't on their line, or a property that cuts them out. The path of drilled holes is beside none.
bool MillsBesideContours(const TVectorArray& layer, int number, std::vector<TRecordedPath> paths)
{
    std::erase_if(paths, [](const TRecordedPath& path) { return OnlyDrills(path.way); });
    const auto milled = LinesWithPath(paths);
    TKnownLines ways;
    auto contours = WithoutToolPaths(layer);
    const auto isCutOut = [](const TVectorRecord& r) { return r.kind == KindContour && (r.z == float(MarkInside) || r.z == float(MarkOutside)); };
    if (std::ranges::any_of(contours, isCutOut)) return true;
    for (const auto& path : paths) {
        ways.add(path.way);
        if (path.layerOfContours == number) Append(contours, path.contours);
    }
    PenUpPointsToStarts(contours);
    return std::ranges::any_of(ElementsOf(contours), [&](const TElementRange& element) {
        const auto shape = TShape(contours).subspan(element.first, element.last - element.first);
        return milled.holdMostOf(shape) && !ways.holdMostOf(shape);
    });
}

// Outlines that are cut on their line come out too small by the cutter's radius. Who wants a groove there has it as a path on
// the line. Beside a path that nobody knows, such an outline may be what it was made from, and then no tool may follow it.
// Open lines beside milled contours are mostly centre lines, or an outline with a gap.
void FindOutlinesOnLine(const TCollection& out, const std::vector<TLayerToMill>& job, const std::vector<TVectorArray>& drawing,
                        const std::vector<TRecordedPath>& paths, TJobFindings& found)
{
    constexpr int cutOnLine = 6975, pathsBeside = 7010, openOnLine = 7751, greyOrDelete = 7752;
    constexpr float engraver = 0.5f;          // its radius
    std::vector<std::string> closedLines, openLines;
    const bool maySpoilAll = std::ranges::any_of(paths, &TRecordedPath::isForeign);
    for (const auto& layer : job) {
        const auto& tool = out.tools[size_t(layer.number)];
        const bool isThick = tool.FWi <= 0 && CuttingRadius(tool) > engraver;
        if (tool.WSt == 0 || (!maySpoilAll && !isThick)) continue;
        auto [closed, open] = CutOnTheirLines(WithoutToolPaths(layer.records));
        bool hasOutlines = !closed.empty();
        for (const size_t text : HoldsPaths(layer) ? std::vector<size_t>() : layer.texts) {
            const auto& line = out.texts.lines[text].line;
            if (HasOutlinedLetters(line)) hasOutlines = true;
            else Append(open, VectorsOfText(out.texts, line));
        }
        if (hasOutlines) closedLines.push_back(OfLayer(layer.number) + GetProgramText(cutOnLine));
        if (isThick && !open.empty() && MillsBesideContours(drawing[size_t(layer.number)], layer.number, paths))
            openLines.push_back(OfLayer(layer.number) + GetProgramText(openOnLine) + ' ' + std::to_string(SplitContours(open).size()));
    }
    if (!closedLines.empty()) closedLines.push_back(GetProgramText(pathsBeside));
    if (!openLines.empty()) openLines.push_back(GetProgramText(greyOrDelete));
    Append(found.lines, closedLines);
    Append(found.lines, openLines);
}

void ChangeTool(TCollection& out, const TJobFindings::TToolOfLayer& wanted)
{
    const auto paths = CollectPathTools(ReadVectorFile(LayerFileName(wanted.layer)));
    const auto path = std::ranges::find(paths, wanted.station, [](const TPathTool& p) { return int(p.Tool.WSt); });
    if (path == paths.end()) ChooseToolOfLayer(out, wanted.layer);
    else EditPathFileTools(LayerFileName(wanted.layer), int(path - paths.begin()));
    InfoBox(TextLines({1498, 1499}));
}

// Whoever changes tools by hand writes a program for each.
TVectorArray PathsThatStay(const std::vector<TVectorArray>& drawing, std::span<const int> layers)
{
    TVectorArray paths;
    for (int layer = 0; layer <= HighestLayer; layer++) {
        const auto& records = drawing[layer];
        if (std::ranges::count(layers, layer) == 0 && std::ranges::any_of(records, IsPathRecord)) Append(paths, records);
    }
    return paths;
}

std::vector<int> SourcesOfPaths(const TVectorArray& records)
{
    std::vector<int> sources;
    for (const auto& path : CollectPathTools(records)) sources.push_back(FindPathSource(records, size_t(path.Record)));
    return sources;
}

// Paths of stamps, photographs and reliefs go out from their own windows, or through a layer that they were copied into.
bool HasPathsBeside(TLayerFamily family, const std::vector<int>& sourcesOfJob)
{
    const auto isMissing = [&](int source) { return std::ranges::count(sourcesOfJob, source) == 0; };
    for (int layer = 0; layer < PathLayerCount; layer++) {
        const auto file = LayerFileOfFamily(family, layer);
        if (FileThere(file) && std::ranges::any_of(SourcesOfPaths(ReadVectorFile(file)), isMissing)) return true;
    }
    return false;
}

void TellWhatStaysHere(int drawnLines, const std::vector<int>& sourcesOfJob)
{
    constexpr int linesWithPath = 7000, stampOrPhoto = 7661, relief = 7662;
    std::string text;
    const auto tell = [&](const std::string& part) { text += (text.empty() ? "" : "   ") + part; };
    if (HasPathsBeside(PathLayers3D, sourcesOfJob)) tell(GetProgramText(stampOrPhoto));
    if (HasPathsBeside(ReliefPathLayers, sourcesOfJob)) tell(GetProgramText(relief));
    if (drawnLines > 0) tell(GetProgramText(linesWithPath) + ' ' + std::to_string(drawnLines));
    if (!text.empty()) ShowStatusMessage(text);
}

}  // namespace

bool CollectJob(TCollection& out, const std::vector<TVectorArray>& drawing, std::span<const int> layers, bool asks)
{
    constexpr int tooNarrow = 7750;
    std::vector<TLayerToMill> job;
    for (const int number : layers) job.push_back({number, WithoutReliefObjects(drawing.at(number)), TextsOfLayer(out.texts, number)});
    auto paths = std::ranges::any_of(job, HoldsPaths) ? PathsOfDrawing(drawing) : std::vector<TRecordedPath>();
    const auto left = LeaveOutLinesWithPath(out, job, paths);
    if (!CollectToMill(out, job)) return false;
    NoteTextsOfPaths(out, paths, layers);
    if (!asks) return true;

    TellWhatStaysHere(left.withPath, SourcesOfPaths(out.records));
    auto found = JudgeJob(out.records, PathsThatStay(drawing, layers));
    if (left.tooNarrow > 0) found.lines.push_back(GetProgramText(tooNarrow) + ' ' + std::to_string(left.tooNarrow));
    FindTextsBesidePaths(job, found);
    FindOutlinesOnLine(out, job, drawing, paths, found);
    std::erase_if(paths, [&](const TRecordedPath& path) { return std::ranges::count(layers, path.layer) == 0; });
    FindOldPaths(paths, found);
    const auto answer = AskAboutJob(found);
    if (answer == TJobAnswer::ChangeTool) ChangeTool(out, *found.toolToChange);
    return answer == TJobAnswer::GoOn || Fail(ErrorAborted);
}
