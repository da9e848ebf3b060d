#include "machining/mill_path.h"

#include "machining/machined_path.h"
#include "machining/milling_rows.h"
#include "machining/rounded_offsets.h"
#include "paths/contour_transform.h"
#include "paths/offset_clearing.h"
#include "paths/orientation.h"
#include "paths/path_optimisation.h"
#include "services/error_reporter.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/file_contents.h"
#include "store/layer_files.h"
#include "ui/drawing.h"
#include "ui/vector_painter.h"
#include "vectorops/selection_offset.h"

namespace {

using T = TContourMillingParams;

constexpr std::string_view ScratchFile = "VekAR3.TMP", PathFile = "VekAR10.TMP";
constexpr float SmallestStep = 0.001f, GridStep = 0.0001f, FineRoundingAngle = 10;

enum TMillPathKind { PathOriginal = 1, PathClearing, PathParallel, PathOffset, PathWithCorners, PathStrokes, PathThereAndBack, PathRounded };

// --- the dialog -----------------------------------------------------------------------------------

TParamDialogResult EditMillPath(T& params)
{
    using Rows = TMillingRows<T>;
    const bool strokes = params.MillPathKind == PathStrokes, parallel = params.MillPathKind == PathParallel;
    return EditSettings(params, MachiningTitle(2100), {
        {687,  &T::MillPathKind,  Row::Choice({2093, 530, 2094, 2095, 2096, 2097, 2950, 4550}), {"CAM_Fraesbahn", 200, 142}},
        Rows::tool(), Rows::targetLayer(),
        {70,   &T::Allowance,     Row::Number(strokes ? -99.999f : 0.01f, 99.999f), {"CAM_KontOffs", 159, 142}, params.MillPathKind != PathOriginal},
        {1756, &T::MillPathValue, Row::Number(0.01f, 99.999f), {"CAM_Linienab", 185, 144}, parallel},
        Rows::deleteOriginals(), Rows::storeWithTool(),
    }, {.EndsWhenFirstChanges = 1});
}

bool StepFits(const T& params)
{
    const bool fits = params.MillPathKind == PathOriginal || params.MillPathKind == PathStrokes ||
                      (params.Allowance > SmallestStep && (params.MillPathKind != PathParallel || params.Allowance <= params.MillPathValue));
    if (!fits) InfoBox(GetProgramText(2330));
    return fits;
}

bool AskMillPath(T& params)
{
    params.MillPathKind = std::clamp(int16_t(params.MillPathKind), int16_t(PathOriginal), int16_t(PathRounded));
    TParamDialogResult result;
    do {
        result = EditMillPath(params);
        if (!result) return false;
    } while (result.Code == LeaveF3 || !TargetLayerExists(params) || !StepFits(params));
    PutParam(MillingBlock, params);
    return true;
}

// --- the paths ------------------------------------------------------------------------------------

TVectorArray ParallelPasses(const T& params)
{
    const bool done = MillPathClearing(SelectionFile, PathFile, params.Allowance, params.MillPathValue, GetParam<TCorrectionParams>(CorrectionBlock), LayerColor(params.TargetLayer));
    return done ? ReadVectorFile(PathFile) : TVectorArray{};
}

TVectorArray ParallelStrokes(const TVectorArray& selection, float distance)
{
    if (!WriteVectorFile(ScratchFile, selection) || !SnapPathsToGrid(ScratchFile, 0, GridStep)) return {};
    return TransformContours(ReadVectorFile(ScratchFile), TransformShown | TransformFilters, -distance);
}

TVectorArray OutlineIfWanted(const TVectorArray& selection, float distance)
{
    constexpr int questionKeep = 44;
    auto outline = MillPathOutline(selection, distance);
    DrawVectors(outline, ColorSelected);
    if (!outline.empty() && !AskYesNoText(questionKeep)) outline.clear();
    return outline;
}

TVectorArray PathOfSelection(const T& params)
{
    const auto selection = ReadVectorFile(SelectionFile);
    switch (params.MillPathKind) {
    case PathClearing: return OutlineSelectionBy(selection, OutlineClearsAround, params.Allowance);
    case PathParallel: return ParallelPasses(params);
    case PathOffset: return OutlineSelectionBy(selection, 0, params.Allowance);
    case PathWithCorners: return OutlineIfWanted(selection, params.Allowance);
    case PathStrokes: return ParallelStrokes(selection, params.Allowance);
    case PathThereAndBack:
        return OffsetAndReturn(OrientedContours(ContoursToMachine()), params.Allowance, GetParam<TCorrectionParams>(CorrectionBlock).RoundingAngle);
    case PathRounded: return RoundContoursEach(ContoursToMachine(), params.Allowance, FineRoundingAngle);
    default: return WithoutPathHeads(selection);
    }
}

}  // namespace

void MillPathCommand()
{
    if (!ConfirmVectorFileEdit(SelectionFile, ColorSelected, EditAsksPaths | EditAsksLines | EditClearsMarkers)) return;
    auto params = GetParam<T>(MillingBlock);
    if (AskMillPath(params))
        if (const auto tool = ToolOfHeader(params)) StoreMachinedPath(PathOfSelection(params), params, {*tool});
    EndMachining();
}
