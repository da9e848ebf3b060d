#include "machining/radius_correction.h"

#include <optional>
#include <ranges>

#include "machining/contour_milling.h"
#include "machining/machined_path.h"
#include "machining/milling_rows.h"
#include "paths/contours.h"
#include "paths/crossing_marks.h"
#include "paths/depth_passes.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/value_limits.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/file_contents.h"
#include "store/layer_choice.h"
#include "store/layer_files.h"
#include "store/selection.h"
#include "store/undo.h"
#include "tools/path_file_tools.h"
#include "tools/path_list.h"
#include "ui/widgets/status_message.h"

namespace {

constexpr std::string_view PathFile = "VekAR3.TMP";

struct TLayerJob : TLayerCorrectionParams {
    int16_t Tool = int16_t(CurrentLayer);     // only shown
};

// --- the dialog -----------------------------------------------------------------------------------

// They come with the drawing, and the short page doesn't show them all.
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
        {1881, &T::PlungeAngle,  Row::Number(0, 90), passes, shown(&T::PlungeAngle)},
        {1075, &T::ContourWise,  Row::YesNo(), passes, shown(&T::ContourWise)},
        {2596, &T::PassDivision, Row::Choice({2597, 2598}), passes, shown(&T::PassDivision)},
    }, {.Page = full ? DialogSecondPage : DialogFirstPage, .Note = WhatIsMilled});
}

bool EditLayerJob(TLayerJob& job)
{
    bool full = false;
    TParamDialogResult result;
    while ((result = EditPage(job, full)).Code == LeaveF3) full = !full;
    return result;
}

// --- the path -------------------------------------------------------------------------------------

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
    params.ExplicitOffset = -1;
    return params;
}

// Their places are marked. The letters of a text may run into each other.
bool DrawnContoursCross()
{
    const auto closed = AreasOf(WithoutLayerTexts(ContoursToMachine())).closed;
    return !closed.empty() && (!WriteVectorFile(PathFile, closed) || MarkContourCrossings(PathFile, true));
}

std::optional<TVectorArray> InDepthPasses(const TVectorArray& path, const TToolRecord& tool, const TLayerCorrectionParams& layer)
{
    if (layer.DepthPasses != 'J') return path;
    if (!WriteVectorFile(PathFile, path)) return {};
    return GenerateDepthPasses(PathFile, tool, {layer.ExtraDepth, layer.Infeed, layer.PassDivision == 1, layer.PlungeAngle, layer.ContourWise == 'J'});
}

// The target layer keeps what was made from other layers or by other commands.
TVectorArray WithoutEarlierPath(TVectorArray records)
{
    const TPathList list(records);
    for (const auto& path : list.paths | std::views::reverse) {
        const auto operation = ReadFirstOperation(FindPathSource(records, path.first));
        if (operation.Kind != OperationLayerMilling || OriginOf(operation).layer != CurrentLayer) continue;
        records.erase(records.begin() + path.first, records.begin() + path.end);
    }
    return records;
}

void LayerRadiusCorrection(const TLayerCorrectionParams& layer)
{
    const auto params = MillingParamsOf(layer);
    const auto tool = ToolToMill(params);
    if (!tool) return;
    if (DrawnContoursCross()) return;
    const auto areas = LeaveOpenContoursOut();             // once more, as that check took their marks away
    if (!areas) return;
    auto milled = MillAreas(*areas, params, *tool);
    if (milled.points.empty()) return;
    milled.path.operation = OperationLayerMilling;
    const auto path = InDepthPasses(WithPathHeader(milled.points, params, milled.path), *tool, layer);
    if (!path) return;
    TakeUndoSnapshot(UndoTexts);
    const auto target = LayerFileName(params.TargetLayer);
    const auto others = WithoutEarlierPath(ReadVectorFile(target));
    if (!WriteVectorFile(target, JoinContours({others, *path}))) return;
    UpdateLayerCount(params.TargetLayer), LetLayerGoOut(params.TargetLayer);
    if (!CollectPathTools(others).empty()) ShowStatusMessage(GetProgramText(MessagePathsAdded));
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
    stored = job;
    PutParam(LayerCorrectionBlock, table);
    if (job.TargetLayer == CurrentLayer) return InfoBox(GetProgramText(messageSameLayer));
    LayerRadiusCorrection(job);
    EndMachining();
}
