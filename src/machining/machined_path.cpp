#include "machining/machined_path.h"

#include <algorithm>
#include <map>
#include <ranges>
#include <utility>

#include "documents/judged_job.h"
#include "documents/known_contours.h"
#include "documents/known_paths.h"
#include "documents/left_to_mill.h"
#include "documents/parts_around.h"
#include "documents/path_sources.h"
#include "documents/rest_of_layer.h"
#include "machining/approach_moves.h"
#include "machining/contours_to_machine.h"
#include "machining/holding_tabs.h"
#include "paths/contour_paths.h"
#include "paths/contours.h"
#include "paths/depth_passes.h"
#include "services/current_command.h"
#include "services/drawing_state.h"
#include "services/file_handles.h"
#include "services/logged_files.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/drawing_texts.h"
#include "store/file_changes.h"
#include "store/file_contents.h"
#include "store/layer_choice.h"
#include "store/layer_files.h"
#include "store/path_header.h"
#include "store/plane_geometry.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/tool_changes.h"
#include "store/tool_table.h"
#include "store/undo.h"
#include "tools/path_file_tools.h"
#include "tools/tool_list.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/widgets/status_line.h"

namespace {

struct TStoredPaths {
    TVectorArray records;
    size_t place = 0;                         // in their layer
};
using TPathsOfLayers = std::map<int, TStoredPaths>;

TVectorArray WithoutContours(TVectorArray layer, const TKnownContours& machined)
{
    const auto isMachined = [&](auto element) { return AreAllAmong(ContoursIn({element.begin(), element.end()}), machined); };
    for (const auto& [first, last] : StretchesWithoutTool(layer) | std::views::reverse) {
        const auto left = PickElementsIf({layer.begin() + first, layer.begin() + last}, isMachined).staying;
        layer.erase(layer.begin() + first, layer.begin() + last);
        layer.insert(layer.begin() + first, left.begin(), left.end());
    }
    return layer;
}

// Without a selection VekAR1.TMP holds what was machined of the layer, with its texts; the path itself may lie there, too.
bool RemoveOriginals(const TStoredPaths& path)
{
    if (SelectionActive) {
        ClearSelection();
        return true;
    }
    const auto layer = ReadVectors(CurrentLayerFile());
    if (!layer) return false;
    const auto start = layer->begin() + path.place, end = start + path.records.size();
    const auto machined = ContoursIn(ReadVectorFile(SelectionFile)), texts = ContoursIn(DrawingTexts.vectors(CurrentLayer));
    const TVectorArray before(layer->begin(), start), behind(end, layer->end());
    // Else it was made from paths.
    const bool wereDrawn = !texts.empty() || !StretchesWithoutTool(before).empty() || !StretchesWithoutTool(behind).empty();
    const auto left = wereDrawn ? JoinContours({WithoutContours(before, machined), path.records, WithoutContours(behind, machined)}) : path.records;
    if (!WriteVectorFile(CurrentLayerFile(), left)) return false;
    UpdateCurrentLayerCount();
    if (!texts.empty() && AreAllAmong(texts, machined)) DrawingTexts.remove(CurrentLayer);
    return true;
}

// One that was changed for this path alone: its depth stands nowhere else. Parts are cut through the plate of now, if that has become thicker.
void TakeOwnTool(const TVectorArray& replaced, TVectorArray& paths)
{
    const bool cutsOut = std::ranges::any_of(MadePathsIn(paths), &TMadePath::cutsPartsOut);
    for (const auto& before : CollectPathTools(replaced)) {
        const auto then = SourceOfPath(replaced, size_t(before.Record));
        if (!then || then->settings().ToolNumber >= 0) continue;
        for (const auto& path : CollectPathTools(paths) | std::views::reverse) {
            const auto now = SourceOfPath(paths, size_t(path.Record));
            const bool isSameJob = now && now->hasToolOfList() && now->settings().Command == then->settings().Command;
            const bool keepsDepth = !cutsOut || path.Tool.FEt < before.Tool.FEt;
            if (isSameJob && keepsDepth && IsSameCutter(path.Tool, before.Tool)) GivePathItsTool(paths, path, before.Tool);
        }
    }
}

// With what the user gave the old ones: their own depth, holding tabs, lead-ins and depth passes.
TVectorArray LikeReplaced(const TRestOfLayer& rest, TVectorArray paths)
{
    constexpr std::string_view scratch = "VekAR3.TMP";
    for (const auto& records : rest.replaced) TakeOwnTool(records, paths);
    auto before = rest.replaced;
    before.insert(before.end(), rest.ofOriginals.begin(), rest.ofOriginals.end());
    paths = WithApproachesOf(before, WithTabsOf(before, std::move(paths)));
    if (!rest.passes || !WriteVectorFile(scratch, paths)) return paths;
    return GenerateDepthPasses(scratch, {}, *rest.passes).value_or(paths);
}

// In the tool list, too. The paths lie at the depth of their tool.
void TakeDepth(TVectorArray& paths, const TPathTool& path, float depth)
{
    const int row = ToolRowOf(paths, size_t(path.Record));
    auto tools = GetParam(ToolTableBlock);
    auto& tool = tools[row];
    tool.FEt = depth, tool.DepthOrigin = DepthTyped;
    ChangeTools(tools);
    const int operation = FindPathOperation(paths, size_t(path.Record));
    WriteToolToPathHeader(std::span(paths).subspan(size_t(path.Record)).first<8>(), tool);
    LinkPathToOperation(paths, size_t(path.Record), operation);
}

// The layer's cutter engraves its texts as well, and was made less deep for them.
bool EngravesTexts(const TVectorArray& paths, const TPathTool& path)
{
    return TextsStayOut() && ToolRowOf(paths, size_t(path.Record)) == CurrentLayer && !AreMilled(DrawingTexts.vectors(CurrentLayer));
}

// Whoever only takes another cutter gets the depth of its row, too. A pointed or round one engraves. False: he doesn't go on.
bool SettleDepth(const std::vector<TVectorArray>& replaced, TVectorArray& paths)
{
    constexpr int shallower = 7441, takeOldDepth = 7502, goOn = 15;
    const auto news = CollectPathTools(paths);
    for (const auto& records : replaced)
        for (const auto& before : CollectPathTools(records)) {
            const auto source = SourceOfPath(records, size_t(before.Record));
            if (source && !source->hasToolOfList()) continue;
            const auto isShallower = [&](const auto& now) {
                const bool isOther = !IsSameCutter(before.Tool, now.Tool) || EngravesTexts(paths, now);
                return isOther && now.Tool.FEt < before.Tool.FEt && now.Tool.FWi == 0 && now.Tool.FrK == 0;
            };
            const auto now = std::ranges::find_if(news, isShallower);
            const auto isAsDeep = [&](const auto& path) { return IsSameCutter(before.Tool, path.Tool) && path.Tool.FEt >= before.Tool.FEt; };
            if (now == news.end() || std::ranges::any_of(news, isAsDeep)) continue;
            const auto question = GetProgramText(shallower) + ' ' + RealToText(0, 1, before.Tool.FEt) + " -> " + RealToText(0, 1, now->Tool.FEt) + " mm\r\n";
            const bool isFlat = std::ranges::count(paths, KindLine, &TVectorRecord::kind) == 0;
            const bool canFollow = isFlat && news.size() == 1 && UseOf(now->Tool) == ToolForParts && ToolRowOf(paths, size_t(now->Record)) >= 0;
            if (!canFollow) return AskYesNo(question + GetProgramText(goOn));
            if (!AskYesNo(question + GetProgramText(takeOldDepth))) return true;
            if (IsSameCutter(before.Tool, now->Tool)) GivePathItsTool(paths, *now, before.Tool);
            else TakeDepth(paths, *now, before.Tool.FEt);
            return true;
        }
    return true;
}

bool StoreInLayers(TPathsOfLayers& layers, bool replacesOld)
{
    std::vector<TFileContent> files;
    for (auto& [layer, paths] : layers) {
        const auto name = LayerFileName(layer);
        TRestOfLayer rest{FileThere(name) ? ReadVectorFile(name) : TVectorArray{}};
        rest.place = rest.records.size();
        if (replacesOld && FileHasPathRecords(name)) {
            rest = WithoutReplacedPaths(layer, paths.records);
            if (!TakePlaceOfOld(rest, paths.records)) return false;
        }
        if (replacesOld && !SettleFloors(paths.records)) return false;
        if (ErrorCode > 0) return false;
        paths.place = rest.place;
        rest.records.insert(rest.records.begin() + rest.place, paths.records.begin(), paths.records.end());
        files.push_back(VectorsAs(name, rest.records));
    }
    if (!ReplaceFiles(files)) return false;
    for (const auto& changed : layers) UpdateLayerCount(changed.first), LetLayerGoOut(changed.first);
    for (const auto& changed : layers) LetSeatsGoOut(changed.first);
    return true;
}

}  // namespace

bool TakePlaceOfOld(const TRestOfLayer& rest, TVectorArray& paths)
{
    if (!SettleDepth(rest.replaced, paths) || !SettleDepth(rest.leavingSome, paths)) return Fail(ErrorAborted);
    paths = LikeReplaced(rest, std::move(paths));
    return ErrorCode == 0;
}

bool SettleFloors(TVectorArray& paths)
{
    constexpr int pocket = 7630, depth = 2911;
    constexpr float least = 0.1f, thickest = 500;
    const auto all = MadePathsIn(paths);
    const auto tools = GetParam(ToolTableBlock);
    for (const auto& path : all | std::views::reverse) {
        const bool isPocket = IsPocket(path) && !path.clearsPlate() && !path.isMadeBy(CommandClearPlate);
        const bool isProposed = path.isMadeBy(CommandAsDrawn) && UseOf(path.tool) == ToolForParts && path.settings().ToolIsChosen != 'J';
        const auto isLine = [](const TKnownContour& line) { return !IsClosed(line) && line.length > ContourSlack; };            // and no drill point
        const bool isGroove = isProposed && std::ranges::all_of(path.contoursBeside(), isLine);
        if (!(isPocket || isGroove) || !path.hasToolOfList()) continue;
        const auto contours = RecordsOf(path.contoursBeside());
        const bool mayBeBorder = path.runsBesideContours() && !path.clearsPocket();          // what is drawn around it
        const bool mayGetThicker = !IsOwnTool(tools, path.settings().ToolNumber);              // common cutters take its depth later
        const bool isCutOut = LayerThatCutsOut(contours).has_value();
        const float part = mayBeBorder && !isCutOut ? 0 : DepthOfPartAround(contours);
        if (part == 0 || path.depth < part) continue;
        float floor = std::min(part / 2, ThicknessOf(path.tool));
        if (!AskNumber(pocket, depth, floor, Row::Number(least, mayGetThicker && !isCutOut ? thickest : part - least))) return Fail(ErrorAborted);
        auto tool = path.tool;
        tool.FEt = floor;
        GivePathItsTool(paths, CollectPathTools(paths)[size_t(path.number)], tool);
    }
    return true;
}

TVectorArray WithoutPathHeads(TVectorArray records)
{
    std::erase_if(records, [](const auto& r) { return IsPathHeadKind(r.kind); });
    return records;
}

// The tool is noted as that of the list, unless it was changed for this path.
static int RecordMadeOnce(const TVectorArray& points, const TContourMillingParams& params, const TMachinedPath& path)
{
    if (path.places && path.places->empty()) return NoOperation;
    const auto source = path.places ? PlacesWithContours(*path.places) : ReadVectorFile(SelectionFile);
    const auto listed = ReadToolRecord(params.ToolNumber);
    const int command = path.menuLine > 0 ? path.menuLine : CurrentCommand;
    TPathSettings noted{params, int16_t(command), listed.FEt != path.tool.FEt ? 'J' : 'N', path.places ? 'J' : 'N'};
    if (IsOtherToolOfStation(listed, path.tool) || listed.WSt != path.tool.WSt) noted.ToolNumber = -1;
    std::string data(reinterpret_cast<const char*>(&noted), sizeof noted);
    if (path.holes) data.append(reinterpret_cast<const char*>(&*path.holes), sizeof *path.holes);
    return RecordCamOperation(OperationMadeOnce, source, data, points);
}

TVectorArray WithPathHeader(const TVectorArray& points, const TContourMillingParams& params, const TMachinedPath& path)
{
    if (params.StoreWithTool != 'J' || params.ToolNumber < 0) return points;
    TVectorArray records;
    StartPathHeader(records, params.TargetLayer, path.tool, float(path.family));
    LinkPathToOperation(records, 0, path.operation == NoOperation ? RecordMadeOnce(points, params, path) : path.operation);
    records.insert(records.end(), points.begin(), points.end());
    FinishPathHeader(records, 0);
    return records;
}

bool StoreLayerPaths(const std::vector<TLayerPaths>& paths, bool deletesOriginals)
{
    TPathsOfLayers layers;
    TakeUndoSnapshot(UndoTexts);
    if (!deletesOriginals && SelectionActive && !ReturnSelectionToLayer()) return false;     // new paths push its places back
    for (const auto& [layer, records] : paths) layers[layer].records.insert(layers[layer].records.end(), records.begin(), records.end());
    return StoreInLayers(layers, true) && (!deletesOriginals || RemoveOriginals(layers[CurrentLayer]));
}

bool AppendMachinedPath(const TVectorArray& points, const TContourMillingParams& params, const TMachinedPath& path)
{
    TakeUndoSnapshot(UndoTexts);
    TPathsOfLayers layers{{params.TargetLayer, {WithPathHeader(points, params, path)}}};
    return StoreInLayers(layers, false);
}

bool StoreMachinedPath(const TVectorArray& points, const TContourMillingParams& params, const TMachinedPath& path)
{
    return points.empty() || StoreLayerPaths({{params.TargetLayer, WithPathHeader(points, params, path)}}, params.DeleteOriginals == 'J');
}

void EndMachining()
{
    ReportMachiningError();                   // before the redraw, which has errors of its own
    ErrorCode = 0;
    ClearStatusLine();
    RedrawInMode(ModeDrawing);
}
