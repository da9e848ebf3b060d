#include "machining/radius_correction.h"

#include <algorithm>
#include <optional>
#include <ranges>

#include "machining/contour_milling.h"
#include "machining/machined_path.h"
#include "machining/milling_rows.h"
#include "paths/crossing_marks.h"
#include "paths/depth_passes.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/value_limits.h"
#include "services/vector_arrays.h"
#include "store/file_changes.h"
#include "store/file_contents.h"
#include "store/layer_choice.h"
#include "store/layer_files.h"
#include "store/selection.h"
#include "store/undo.h"
#include "tools/made_paths.h"
#include "tools/path_list.h"
#include "ui/widgets/status_message.h"

namespace {

struct TLayerJob : TLayerCorrectionParams {
    int16_t Tool = int16_t(CurrentLayer);     // only shown
};

TContourMillingParams MillingParamsOf(const TLayerCorrectionParams& layer)
{
    auto params = GetParam(MillingBlock);
    params.ToolNumber = int16_t(CurrentLayer);
    params.TargetLayer = layer.TargetLayer;
    params.Allowance = layer.Allowance;
    params.CorrectionMethod = layer.CorrectionMethod;
    params.MachiningSide = layer.MachiningSide;
    params.MillingDirection = layer.MillingDirection;
    params.RoundingAngle = layer.RoundingAngle;
    params.ClearingMethod = layer.ClearingMethod;
    params.Overlap = layer.Overlap;
    params.HatchAngle = layer.HatchAngle;
    params.StoreWithTool = 'J';
    params.DeleteOriginals = 'N';
    params.ExplicitOffset = -1;
    return params;
}

// --- the dialog -----------------------------------------------------------------------------------

// The values come with the drawing, and the short page doesn't show them all.
bool WithinLimits(const TLayerCorrectionParams& p)
{
    return AllWithin({
        {float(p.TargetLayer), -1, LayerCount - 1}, {p.Allowance, -99.999f, 99.999f}, {float(p.CorrectionMethod), 1, 3}, {float(p.MachiningSide), 1, 2},
        {float(p.MillingDirection), 1, 2}, {p.RoundingAngle, 5, 180}, {float(p.ClearingMethod), 1, 4}, {p.Overlap, 0, 90}, {p.HatchAngle, -180, 180},
        {p.ExtraDepth, 0, 9999}, {p.Infeed, 0.001f, 9999}, {p.PlungeAngle, 0, 90}, {float(p.PassDivision), 1, 2},
    });
}

TRowKind ToolOfLayer()
{
    auto kind = Row::Tool();
    kind.Item.Min = kind.Item.Max = float(CurrentLayer);
    return kind;
}

TParamDialogResult EditPage(TLayerJob& job, bool full)
{
    using T = TLayerCorrectionParams;
    using Rows = TMillingRows<TLayerJob>;
    const auto shown = LinesToShow<T>(job, full);
    const TDialogPicture passes{"SchichtEdit", 160, 63};
    return EditSettings(job, JobTitle(4166), {
        {4164, &TLayerJob::Tool, ToolOfLayer(), {"CAM_Werkzeug", 200, 120}},
        Rows::targetLayer(), Rows::allowance(shown(&T::Allowance)), Rows::method(shown(&T::CorrectionMethod)), Rows::side(),
        Rows::direction(shown(&T::MillingDirection)), Rows::roundingAngle(shown(&T::RoundingAngle)),
        Rows::clearing(), Rows::overlap(shown(&T::Overlap)), Rows::hatchAngle(shown(&T::HatchAngle)),
        {4165, &T::DepthPasses,  Row::YesNo(), passes},
        {1879, &T::ExtraDepth,   Row::Number(0, 9999), passes, shown(&T::ExtraDepth)},
        {1880, &T::Infeed,       Row::Number(0.001f, 9999), passes},
        {7753, &T::PlungeAngle,  Row::Number(0, 90), passes, shown(&T::PlungeAngle)},
        {1075, &T::ContourWise,  Row::YesNo(), passes, shown(&T::ContourWise)},
        {2596, &T::PassDivision, Row::Choice({2597, 2598}), passes, shown(&T::PassDivision)},
    }, {.Page = full ? DialogSecondPage : DialogFirstPage}, [](const TLayerJob& now) { return WhatIsMilled(MillingParamsOf(now)); });
}

bool EditLayerJob(TLayerJob& job)
{
    bool full = false;
    TParamDialogResult result;
    while ((result = EditPage(job, full)).Code == LeaveF3) full = !full;
    return result;
}

// --- the path -------------------------------------------------------------------------------------

// Their places are marked. The letters of a text may run into each other.
bool DrawnContoursCross()
{
    const auto closed = AreasOf(WithoutLayerTexts(ContoursToMachine())).closed;
    return !closed.empty() && MarkContourCrossings(closed, true);
}

std::optional<TVectorArray> InDepthPasses(const TVectorArray& path, const TToolRecord& tool, const TLayerCorrectionParams& layer)
{
    if (layer.DepthPasses != 'J') return path;
    return GenerateDepthPasses(path, tool, {layer.ExtraDepth, layer.Infeed, layer.PassDivision == 1, layer.PlungeAngle, layer.ContourWise == 'J'});
}

// What this command made from the current layer before. All else that lies there stays.
std::vector<size_t> EarlierPathsIn(const TPathList& list)
{
    std::vector<size_t> earlier;
    for (size_t path = 0; path < list.paths.size(); path++) {
        const auto operation = ReadFirstOperation(FindPathSource(list.records, list.paths[path].first));
        if (operation.Kind == OperationLayerMilling && OriginOf(operation).layer == CurrentLayer) earlier.push_back(path);
    }
    return earlier;
}

// The target layer. Only where that holds none, it's the others: the path was moved there, or the target has changed.
std::vector<int> LayersOfEarlierPaths(int target)
{
    const auto holdsSome = [](int layer) { return !EarlierPathsIn(TPathList(ReadVectorFile(LayerFileName(layer)))).empty(); };
    if (holdsSome(target)) return {target};
    std::vector<int> layers;
    for (int layer = 0; layer <= HighestLayer; layer++)
        if (holdsSome(layer)) layers.push_back(layer);
    return layers;
}

// By other commands: the new path would have none of that.
bool WasChanged(const TVectorArray& path, bool passesByOthers, int before = AnyOperation)
{
    const int source = FindPathSource(path, 0, before);
    const auto operation = ReadCamOperation(source);
    const auto found = FindMadePath(PathMadeBy(operation), path);
    if (!found || found->edited) return true;
    return operation.Kind == OperationDepthPasses && (passesByOthers || WasChanged(ReadVectorFile(operation.QueueFile), false, source));
}

bool MayReplaceEarlierPaths(int target, bool passesByOthers)
{
    for (const int layer : LayersOfEarlierPaths(target)) {
        const TPathList list(ReadVectorFile(LayerFileName(layer)));
        const auto wasChanged = [&](size_t path) { return WasChanged(list.recordsOf(path), passesByOthers); };
        if (std::ranges::any_of(EarlierPathsIn(list), wasChanged)) return AskGoOn({6184, 6185});
    }
    return true;
}

// The new path takes the turn of the earlier one, as a part comes loose with its outline. In another layer it would go out, too.
void StoreInPlaceOfEarlierPaths(const TVectorArray& path, int target)
{
    std::vector<TFileContent> changes;
    auto layers = LayersOfEarlierPaths(target);
    if (std::ranges::count(layers, target) == 0) layers.push_back(target);
    bool othersThere = false;
    for (const int layer : layers) {
        const auto records = ReadVectors(LayerFileName(layer));
        if (!records) return;
        TPathList list(*records);
        const auto earlier = EarlierPathsIn(list);
        for (const size_t i : earlier | std::views::reverse) list.records = list.replaced(i, layer == target && i == earlier[0] ? path : TVectorArray());
        if (earlier.empty()) Append(list.records, path);
        if (layer == target) othersThere = list.paths.size() > earlier.size();
        changes.push_back(VectorsAs(LayerFileName(layer), list.records));
    }
    if (!ReplaceFiles(changes)) return;
    std::ranges::for_each(layers, UpdateLayerCount);
    LetLayerGoOut(target);
    if (othersThere) ShowStatusMessage(GetProgramText(MessagePathsAdded));
}

void LayerRadiusCorrection(const TLayerCorrectionParams& layer, bool madePasses)
{
    const auto params = MillingParamsOf(layer);
    const auto tool = ToolToMill(params);
    if (!tool) return;
    if (DrawnContoursCross()) return;
    const auto areas = LeaveOpenContoursOut();             // once more, as that check took their marks away
    if (!areas || !MayReplaceEarlierPaths(params.TargetLayer, !madePasses && layer.DepthPasses != 'J')) return;
    auto milled = MillAreas(*areas, params, *tool);
    if (milled.points.empty()) return;
    milled.path.operation = OperationLayerMilling;
    const auto path = InDepthPasses(WithPathHeader(milled.points, params, milled.path), *tool, layer);
    if (!path) return;
    TakeUndoSnapshot(UndoTexts);
    StoreInPlaceOfEarlierPaths(*path, params.TargetLayer);
}

}  // namespace

void LayerCorrectionCommand()
{
    constexpr int messageSameLayer = 1921;
    auto table = GetParam(LayerCorrectionBlock);
    auto& stored = table[CurrentLayer];
    if (!WithinLimits(stored)) {
        InfoBox(TextLines({2330, 5252}));
        stored = {};
    }
    TLayerJob job{stored};
    const bool proposed = job.TargetLayer < 0 || job.TargetLayer > HighestLayer || job.TargetLayer == CurrentLayer;
    const int layers = HighestLayer + 1, farther = layers == 16 ? 1 : 16;          // or it would come back to the drawing
    if (proposed) job.TargetLayer = int16_t((CurrentLayer + farther) % layers);
    if (!ReturnSelectionToLayer()) return;
    if (!TakeAreasToMachine(EditAsksPaths | EditAsksLines)) return EndMachining();
    if (!EditLayerJob(job)) return;
    const bool madePasses = stored.DepthPasses == 'J';
    stored = job;
    PutParam(LayerCorrectionBlock, table);
    if (job.TargetLayer == CurrentLayer) return InfoBox(GetProgramText(messageSameLayer));
    LayerRadiusCorrection(job, madePasses);
    EndMachining();
}
