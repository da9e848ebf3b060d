#include "machining/radius_correction.h"

#include <algorithm>
#include <optional>
#include <ranges>
#include <utility>

#include "documents/known_contours.h"
#include "documents/known_paths.h"
#include "documents/left_to_mill.h"
#include "documents/parts_around.h"
#include "documents/rest_of_layer.h"
#include "documents/texts_in_parts.h"
#include "edit/crossing_marks.h"
#include "machining/contour_milling.h"
#include "machining/contours_to_machine.h"
#include "machining/machined_path.h"
#include "machining/made_anew.h"
#include "machining/milling_rows.h"
#include "machining/shape_choice.h"
#include "paths/depth_passes.h"
#include "paths/path_check.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/value_limits.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/file_contents.h"
#include "store/layer_choice.h"
#include "store/layer_files.h"
#include "store/selection.h"
#include "store/tool_table.h"
#include "store/undo.h"
#include "tools/required_tools.h"

namespace {

constexpr std::string_view PathFile = "VekAR3.TMP";

using T = TLayerCorrectionParams;

// --- the dialog -----------------------------------------------------------------------------------

// They come with the drawing, and the short page doesn't show them all.
bool WithinLimits(const T& p)
{
    return AllWithin({
        {float(p.ToolNumber), -1, ToolCount - 1}, {float(p.TargetLayer), -1, LayerCount - 1}, {p.Allowance, -99.999f, 99.999f},
        {float(p.CorrectionMethod), 1, 3}, {float(p.MachiningSide), 1, 2}, {float(p.MillingDirection), 1, 2}, {p.RoundingAngle, 5, 180},
        {float(p.ClearingMethod), 1, 4}, {p.Overlap, 0, 90}, {p.HatchAngle, -180, 180},
        {p.ExtraDepth, 0, 9999}, {p.Infeed, 0.001f, 9999}, {p.PlungeAngle, 0, 90}, {float(p.PassDivision), 1, 2},
    });
}

TParamDialogResult EditPage(T& job, bool full)
{
    using Rows = TMillingRows<T>;
    const auto shown = LinesToShow(job, full);
    const TDialogPicture passes{"SchichtEdit", 160, 63};
    return EditSettings(job, JobTitle(4166), {
        Rows::tool(4164, &T::ToolNumber),
        Rows::targetLayer(), Rows::allowance(shown(&T::Allowance)), Rows::method(shown(&T::CorrectionMethod)), Rows::side(),
        Rows::direction(shown(&T::MillingDirection)), Rows::roundingAngle(shown(&T::RoundingAngle)),
        Rows::clearing(), Rows::overlap(shown(&T::Overlap)), Rows::hatchAngle(shown(&T::HatchAngle)),
        {4165, &T::DepthPasses,  Row::YesNo(), passes},
        {1879, &T::ExtraDepth,   Row::Number(0, 9999), passes, shown(&T::ExtraDepth)},
        {1880, &T::Infeed,       Row::Number(0.001f, 9999), passes},
        {1881, &T::PlungeAngle,  Row::Number(0, 90), passes, shown(&T::PlungeAngle)},
        {1075, &T::ContourWise,  Row::YesNo(), passes, shown(&T::ContourWise)},
        {2596, &T::PassDivision, Row::Choice({2597, 2598}), passes, shown(&T::PassDivision)},
    }, {.Page = full ? DialogSecondPage : DialogFirstPage, .Change = ClearsPockets(), .Note = [](const auto& items) { return WhatIsMilled(items); }});
}

bool EditLayerJob(T& job)
{
    bool full = false;
    TParamDialogResult result;
    while ((result = EditPage(job, full)).Code == LeaveF3) full = !full;
    return result;
}

// --- the path -------------------------------------------------------------------------------------

TContourMillingParams MillingParamsOf(const T& layer, const TContourMillingParams& before = GetParam(MillingBlock))
{
    auto params = before;
    params.ToolNumber = layer.ToolNumber;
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

// Drawn ones, whose crossings are marked then. The letters of a text may run into each other.
bool ContoursCross()
{
    const auto drawn = ClassifyContours(WithoutTexts(ContoursToMachine())).closed;
    return !drawn.empty() && (!WriteVectorFile(PathFile, drawn) || MarkContourCrossings(PathFile, true));
}

std::optional<TVectorArray> InDepthPasses(const TVectorArray& path, const TToolRecord& tool, const T& layer)
{
    if (layer.DepthPasses != 'J') return path;
    if (!WriteVectorFile(PathFile, path)) return {};
    return GenerateDepthPasses(PathFile, tool, {layer.ExtraDepth, layer.Infeed, layer.PassDivision == 1, layer.PlungeAngle, layer.ContourWise == 'J'});
}

// The target layer keeps what was made from other layers or by other commands.
TRestOfLayer RestOfTarget(int layer, const TVectorArray& path)
{
    auto rest = WithoutReplacedPaths(layer, path);
    const auto milled = ContoursIn(ContoursToMachine()), drawn = TMadePaths().drawn;
    const auto isOther = [&](const TKnownContour& contour) { return IsAmong(drawn, contour) && !IsAmong(milled, contour); };
    for (const auto& old : MadePathsIn(rest.records) | std::views::reverse)
        if (old.runsBesideContours() && std::ranges::none_of(old.contoursBeside(), isOther)) rest.replace(old);
    return rest;
}

bool LayerRadiusCorrection(const T& layer, const TContourMillingParams& settled)
{
    if (ContoursCross()) return false;
    const auto params = MillingParamsOf(layer, settled);
    const auto tool = ReadToolRecord(params.ToolNumber);
    const auto milled = MillSelection(params, tool);
    if (milled.points.empty()) return false;
    TakeUndoSnapshot(UndoTexts);
    auto path = WithPathHeader(milled.points, params, milled.path);
    auto rest = RestOfTarget(params.TargetLayer, path);
    if (layer.DepthPasses == 'J') rest.passes.reset();
    if (!TakePlaceOfOld(rest, path) || !SettleFloors(path)) return false;
    const auto passes = InDepthPasses(path, tool, layer);
    if (!passes) return false;
    rest.records.insert(rest.records.begin() + rest.place, passes->begin(), passes->end());
    if (!WriteVectorFile(LayerFileName(params.TargetLayer), rest.records)) return false;
    UpdateLayerCount(params.TargetLayer), LetLayerGoOut(params.TargetLayer);
    return true;
}

}  // namespace

static void MillLayer()
{
    constexpr int messageSameLayer = 1921;
    auto table = GetParam(LayerCorrectionBlock);
    auto& stored = table[CurrentLayer];
    if (!WithinLimits(stored)) {
        InfoBox(TextLines({2330, 5252}));
        stored = {};
    }
    auto job = stored;
    const bool proposed = job.TargetLayer < 0 || job.TargetLayer > HighestLayer || job.TargetLayer == CurrentLayer;
    const int layers = HighestLayer + 1, farther = layers == 16 ? 1 : 16;          // or it would come back to the drawing
    if (proposed) job.TargetLayer = int16_t((CurrentLayer + farther) % layers);
    if (job.ToolNumber < 0) job.ToolNumber = int16_t(CurrentLayer);
    if (!ReturnSelectionToLayer()) return;
    TPartsAnew along;
    if (!TakeAreasToMachine(EditAsksPaths | EditAsksLines)) return;
    const auto all = ReadVectorFile(SelectionFile), left = LeftToMill(all);
    if (!TakeToMill(left)) return;
    if (!LeaveFinishedOut(along.finished)) return along.stay();
    const auto around = LayerThatCutsOut(ContoursToMachine()), within = LastLayerWithin(ContoursToMachine());
    if (proposed && around && *around != CurrentLayer) job.TargetLayer = int16_t(*around);              // there they come before that cut,
    else if (proposed && within) job.TargetLayer = int16_t(std::max<int>(job.TargetLayer, *within));    // and here after what lies in them
    auto params = MillingParamsOf(job);
    const auto use = UseOfTool();
    const float room = ProposeMilling(params);
    if (!RequireTool(params.ToolNumber, NeedsEverything, use, room)) return;
    job.ToolNumber = params.ToolNumber;
    const bool isNew = proposed || left.size() < all.size();               // what was added later may be an opening
    if (isNew) job.MachiningSide = params.MachiningSide, job.ClearingMethod = params.ClearingMethod;
    const auto before = params;
    if (!EditLayerJob(job)) return;
    const auto last = std::exchange(stored, job);          // typed values are kept in any case; which tool, where and for what is to be settled yet
    stored.ToolNumber = last.ToolNumber, stored.TargetLayer = last.TargetLayer;
    stored.MachiningSide = last.MachiningSide, stored.ClearingMethod = last.ClearingMethod;
    PutParam(LayerCorrectionBlock, table);
    if (!RequireTool(job.ToolNumber, NeedsEverything, use, room)) return;
    params = MillingParamsOf(job, params);
    const auto shapes = SettleParts(params, before, isNew);
    if (shapes == Followed && FollowContours(params)) along.stay();
    if (shapes == Unclear || shapes == Followed) return;
    job.ToolNumber = params.ToolNumber, job.MachiningSide = params.MachiningSide, job.ClearingMethod = params.ClearingMethod;
    stored = job;
    if (job.ToolNumber == before.ToolNumber) stored.ToolNumber = last.ToolNumber;  // only proposed
    PutParam(LayerCorrectionBlock, table);
    if (job.TargetLayer == CurrentLayer) return InfoBox(GetProgramText(messageSameLayer));
    const auto drilled = LeaveDrilledOut(params);
    if (!LayerRadiusCorrection(job, params)) return;
    DrillThose(drilled, ReadToolRecord(params.ToolNumber).FEt);
    along.stay();
}

void LayerCorrectionCommand()
{
    MillLayer();
    EndMachining();
}
