#include "machining/machined_path.h"

#include <map>
#include <ranges>

#include "paths/contour_paths.h"
#include "paths/contours.h"
#include "paths/crossing_marks.h"
#include "paths/end_feed.h"
#include "paths/narrow_places.h"
#include "services/drawing_state.h"
#include "services/file_handles.h"
#include "services/logged_files.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/whole_files.h"
#include "services/work_file_names.h"
#include "store/drawing_texts.h"
#include "store/file_changes.h"
#include "store/file_contents.h"
#include "store/layer_choice.h"
#include "store/layer_files.h"
#include "store/path_header.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/text_store.h"
#include "store/tool_changes.h"
#include "store/tool_table.h"
#include "store/undo.h"
#include "tools/element_classes.h"
#include "tools/path_file_tools.h"
#include "ui/widgets/status_line.h"
#include "ui/widgets/status_message.h"

namespace {

void LeaveFinishedPathsOut()                  // of a whole layer; one of paths alone is machined itself
{
    const auto layer = ReadVectorFile(SelectionFile), drawn = WithoutToolPaths(layer);
    if (!drawn.empty() && drawn.size() < layer.size() && !WriteVectorFile(SelectionFile, drawn)) ErrorCode = ErrorAborted;
}

// Without a selection the whole layer was machined, with its texts; the path itself may lie behind it.
bool RemoveOriginals(size_t layerRecords, const TUnmilled& staying)
{
    if (SelectionActive) {
        if (!staying.contours.empty()) return ReturnSelectionAs(staying.contours);
        ClearSelection();
        return true;
    }
    auto layer = ReadVectors(CurrentLayerFile());
    if (!layer) return false;
    const TVectorArray before(layer->begin(), layer->begin() + layerRecords);
    auto machined = StretchesWithoutTool(before);
    if (machined.empty() && DrawingTexts.vectors(CurrentLayer).empty()) machined = {{0, before.size()}};       // of paths alone
    for (const auto& [first, last] : machined | std::views::reverse) layer->erase(layer->begin() + first, layer->begin() + last);
    if (!machined.empty()) layer->insert(layer->begin() + machined[0].first, staying.contours.begin(), staying.contours.end());
    if (!WriteVectorFile(CurrentLayerFile(), *layer)) return false;
    UpdateCurrentLayerCount();
    if (DrawingTexts.any() && !staying.texts) DrawingTexts.remove(CurrentLayer);
    return true;
}

bool AppendToLayers(const std::vector<TLayerPaths>& paths)
{
    std::map<int, TVectorArray> layers;
    for (const auto& [layer, records] : paths) Append(layers[layer], records);
    TakeUndoSnapshot(UndoTexts);
    std::vector<TFileContent> files;
    for (const auto& [layer, records] : layers) {
        const auto name = LayerFileName(layer);
        files.push_back({name, FileThere(name) ? ReadWholeFile(name) : ""});
        if (ErrorCode > 0) return false;
        files.back().bytes.append(BytesOf(records));
    }
    if (!ReplaceFiles(files)) return false;
    for (const auto& changed : layers) UpdateLayerCount(changed.first), LetLayerGoOut(changed.first);
    return true;
}

}  // namespace

// Among the lines with depths, these belong to the cut around a contour. The new path goes round it without them.
static bool OnlyTabsHaveDepths()
{
    const auto records = ReadVectorFile(SelectionFile);
    bool tabs = false;
    for (const auto& [first, last] : ElementsOf(records)) {
        const TVectorArray element(records.begin() + first, records.begin() + last);
        if (std::ranges::none_of(element, [](const auto& r) { return r.kind == KindLine; })) continue;
        if (!StandsOnTabs(element)) return false;
        tabs = true;
    }
    return tabs;
}

bool TakeContoursToMachine(int editFlags)
{
    constexpr int messageNoTabs = 6180;
    ErrorCode = 0;
    ExtractCurrentLayerToSelection();
    if (ErrorCode == 0 && !SelectionActive) LeaveFinishedPathsOut();
    if (ErrorCode != 0) return false;
    if ((editFlags & EditAsksLines) && OnlyTabsHaveDepths()) {
        if (!AskGoOn({messageNoTabs})) return false;
        editFlags &= ~EditAsksLines;
    }
    return ConfirmVectorFileEdit(SelectionFile, editFlags);
}

std::optional<TClassifiedContours> TakeAreasToMachine(int editFlags)
{
    return TakeContoursToMachine(editFlags) ? LeaveOpenContoursOut() : std::nullopt;
}

// Letters of single lines are open, whatever closes among them: with their O milled as an opening, the t would be missing.
static TClassifiedContours AreasOfLayer()
{
    const auto ofLines = DrawingTexts.letters(CurrentLayer, false);
    if (ofLines.empty()) return AreasOf(ContoursToMachine());
    auto areas = AreasOf(JoinContours({WithoutLayerTexts(ContoursToMachine()), DrawingTexts.letters(CurrentLayer, true)}));
    Append(areas.open, ofLines);
    return areas;
}

std::optional<TClassifiedContours> LeaveOpenContoursOut(bool ofLayer)
{
    constexpr int linesAsDrawn = 6905, messageOpen = 7050;
    ForgetMarks();
    const auto areas = ofLayer ? AreasOfLayer() : AreasOf(ContoursToMachine());
    if (areas.closed.empty()) {
        InfoBox(TextLines({MessageNotClosed, linesAsDrawn}));
        return {};
    }
    std::vector<TPlanePoint> places;
    for (const auto& contour : SplitContours(areas.open)) places.push_back({contour[0].x, contour[0].y});
    TellUnmilled(messageOpen, places);
    return areas;
}

std::string JobTitle(int text)
{
    constexpr struct { int one, several; } elements{6664, 6665}, texts{6666, 6667};
    std::string counts;
    const auto add = [&](size_t count, const auto& names) {
        if (count > 0)
            counts += (counts.empty() ? "" : ", ") + std::to_string(count) + ' ' + GetProgramText(count == 1 ? names.one : names.several);
    };
    add(ElementsOf(ReadVectorFile(SelectionActive ? SelectionFile : CurrentLayerFile())).size(), elements);
    if (!SelectionActive) add(CountTextPerLayer()[CurrentLayer].lines, texts);
    const auto source = SelectionActive ? GetProgramText(1555) : "Layer " + std::to_string(CurrentLayer);
    return MachiningTitle(GetProgramText(text) + " - " + source + ": " + counts);
}

TVectorArray ContoursToMachine()
{
    auto records = ReadVectorFile(SelectionFile);
    ClearContourStartMarkers(records);        // the path is what the command makes; the originals keep their properties
    PenUpPointsToStarts(records);
    const auto loneStart = [&](size_t i) { return records[i].kind == KindContour && (i + 1 == records.size() || records[i + 1].kind == KindContour); };
    TVectorArray contours;                                 // the reference point of an inserted file is none
    for (size_t i = 0; i < records.size(); i++)
        if (!loneStart(i)) contours.push_back(records[i]);
    return contours;
}

bool SelectionIsOneClosedContour()
{
    const auto contours = SplitContours(ContoursToMachine());
    return contours.size() == 1 && CanClose(contours[0]) && ClassifyPathElements(SelectionFile, LinesAreUnsuitable).Classes == ClosedContours;
}

bool TargetLayerExists(TContourMillingParams& params)
{
    if (params.TargetLayer <= HighestLayer) return true;
    InfoBox(GetProgramText(1513) + "?\r\n" + GetProgramText(1423));
    params.TargetLayer = int16_t(HighestLayer);
    return false;
}

std::optional<TToolRecord> ToolToMill(const TContourMillingParams& params)
{
    const auto tool = ReadToolRecord(params.ToolNumber);
    if (!ValidateTool(tool)) return {};
    return tool;
}

std::optional<TToolRecord> ToolOfHeader(const TContourMillingParams& params)
{
    return params.StoreWithTool == 'J' ? ToolToMill(params) : TToolRecord{};
}

TVectorArray WithoutPathHeads(TVectorArray records)
{
    std::erase_if(records, [](const auto& r) { return IsPathHeadKind(r.kind); });
    return records;
}

TVectorArray WithoutLayerTexts(TVectorArray records)
{
    records.resize(records.size() - std::min(records.size(), DrawingTexts.vectors(CurrentLayer).size()));
    return records;
}

TContourMillingParams PlainOffsetParams(TContourMillingParams params, float distance)
{
    params.CorrectionMethod = Correction2D;
    params.ClearingMethod = ClearingNone;
    params.ExplicitOffset = distance;
    return params;
}

static int RecordOperation(const TVectorArray& points, const TContourMillingParams& params, const TMachinedPath& path)
{
    if (path.operation == OperationNone) return NoOperation;
    const TPathSettings settings{params, int16_t(path.goesDownInTurns), int32_t(path.tooNarrow.size())};
    const auto contours = JoinContours({path.contours ? *path.contours : ContoursToMachine(), path.tooNarrow});
    const bool tellsMore = path.operation == OperationMadeOnce || !path.tooNarrow.empty();
    return RecordCamOperation(path.operation, contours, tellsMore ? BytesOf(settings) : BytesOf(params), points, params.ToolNumber);
}

TVectorArray WithPathHeader(const TVectorArray& points, const TContourMillingParams& params, const TMachinedPath& path)
{
    if (params.StoreWithTool != 'J' || params.ToolNumber < 0) return points;
    TVectorArray records;
    StartPathHeader(records, params.TargetLayer, path.tool, float(path.family));
    LinkPathToOperation(records, 0, RecordOperation(points, params, path));
    Append(records, points);
    SlowRamps(records, path.tool);
    FinishPathHeader(records, 0);
    return records;
}

bool StoreLayerPaths(const std::vector<TLayerPaths>& paths, bool deletesOriginals, const TUnmilled& staying)
{
    const auto layerRecords = size_t(VectorRecordCount(CurrentLayerFile()));
    const bool hadPaths = std::ranges::any_of(paths, [](const auto& path) { return FileHasPathRecords(LayerFileName(path.layer)); });
    if (!AppendToLayers(paths)) return false;
    if (hadPaths) ShowStatusMessage(GetProgramText(MessagePathsAdded));
    if (deletesOriginals) return RemoveOriginals(layerRecords, staying);
    return !SelectionActive || ReturnSelectionToLayer();
}

bool AppendMachinedPath(const TVectorArray& points, const TContourMillingParams& params, const TMachinedPath& path)
{
    return AppendToLayers({{params.TargetLayer, WithPathHeader(points, params, path)}});
}

bool StoreMachinedPath(const TVectorArray& points, const TContourMillingParams& params, const TMachinedPath& path, const TUnmilled& staying)
{
    return points.empty() || StoreLayerPaths({{params.TargetLayer, WithPathHeader(points, params, path)}}, params.DeleteOriginals == 'J', staying);
}

void EndMachining()
{
    ReportMachiningError();                   // before the redraw, which has errors of its own
    ErrorCode = 0;
    ClearStatusLine();
    RedrawInMode(ModeDrawing);
}
