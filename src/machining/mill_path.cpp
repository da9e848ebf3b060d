#include "machining/mill_path.h"

#include "machining/milled_originals.h"
#include "machining/milling_rows.h"
#include "machining/rounded_offsets.h"
#include "paths/contour_transform.h"
#include "paths/offset_clearing.h"
#include "paths/path_optimisation.h"
#include "paths/welding.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/work_file_names.h"
#include "store/file_contents.h"
#include "store/layer_files.h"
#include "ui/drawing.h"
#include "ui/vector_painter.h"
#include "ui/widgets/popup_menu.h"
#include "ui/widgets/window_note.h"
#include "vectorops/selection_offset.h"

namespace {

using T = TContourMillingParams;

constexpr float SmallestStep = 0.001f, GridStep = 0.0001f, FineRoundingAngle = 10;

enum TMillPathKind { PathOriginal = 1, PathClearing, PathParallel, PathOffset, PathWithCorners, PathStrokes, PathThereAndBack, PathRounded };

bool FollowsLines(int kind) { return kind == PathOriginal || kind == PathStrokes; }

// --- the dialog -----------------------------------------------------------------------------------

TRowKind KindRow()
{
    const auto name = [](int kind) {
        constexpr int names[] = {2093, 530, 2094, 2095, 2096, 2097, 2950};
        return kind < PathRounded ? GetProgramText(names[kind - PathOriginal]) : "Error";
    };
    const auto pick = [](int kind) {
        constexpr std::pair<int, const char*> entries[] = {
            {1050, "Fraesweg"}, {1313, "FrParAbr"}, {1723, "FrParAbr"}, {1314, "FrBahnGrund"}, {1315, "FrBahnEck"}, {1316, "StrePara"},
        };
        const auto centre = ScreenCentreCell();
        TPopupMenuRecord menu{.X = centre.x, .Y = centre.y, .Title = GetProgramText(687)};
        for (const auto& [text, icon] : entries) menu.Entries.push_back({GetProgramText(text), icon});
        return ShowPopupMenu(menu) > 0 ? menu.Chosen : kind;
    };
    auto row = Row::Picked(name, pick, 10);
    row.Item.PickGoesOn = true;
    return row;
}

std::vector<TSettingsRow<T>> MillPathRows(T& params)
{
    using Rows = TMillingRows<T>;
    auto tool = Rows::tool();
    tool.Item.Min = -1;
    const int kind = params.MillPathKind;
    auto distance = Row::Number(FollowsLines(kind) ? -99.999f : 0.01f, 99.999f), width = Row::Number(0.01f, 99.999f);
    distance.Item.Greyed = kind == PathOriginal;
    width.Item.Greyed = kind != PathParallel;
    return {
        tool, Rows::targetLayer(),
        {687,  &T::MillPathKind,     KindRow(), {"CAM_Fraesbahn", 200, 142}},
        {70,   &T::MillPathDistance, distance, {"CAM_KontOffs", 159, 142}},
        {1756, &T::MillPathValue,    width, {"CAM_Linienab", 185, 144}},
        Rows::deleteOriginals(), Rows::storeWithTool(),
    };
}

bool StepFits(const T& params)
{
    const bool fits = FollowsLines(params.MillPathKind) ||
                      (params.MillPathDistance > SmallestStep && (params.MillPathKind != PathParallel || params.MillPathDistance <= params.MillPathValue));
    if (!fits) InfoBox(GetProgramText(2330));
    return fits;
}

bool AskMillPath(T& params)
{
    params.MillPathKind = std::clamp(int16_t(params.MillPathKind), int16_t(PathOriginal), int16_t(PathRounded));
    do
        if (!EditLinkedSettings<T>(params, WithNote(JobTitle(2100), {6106, 6135}), MillPathRows)) return false;
    while (!TargetLayerExists(params) || !StepFits(params));
    PutParam(MillingBlock, params);
    return true;
}

// --- the paths ------------------------------------------------------------------------------------

TVectorArray ParallelPasses(const TVectorArray& contours, const T& params)
{
    return MillPathClearing(WeldedContours(contours), params.MillPathDistance, params.MillPathValue, GetParam(CorrectionBlock), LayerColor(params.TargetLayer));
}

TVectorArray ParallelStrokes(const TVectorArray& selection, float distance)
{
    return TransformContours(SnapPathsToGrid(selection, 0, GridStep), TransformShown | TransformFilters, -distance);
}

TVectorArray OutlineIfWanted(const TVectorArray& selection, float distance)
{
    constexpr int questionKeep = 44;
    auto outline = MillPathOutline(selection, distance);
    DrawVectors(outline, ColorSelected);
    if (!outline.empty() && !AskYesNoText(questionKeep)) outline.clear();
    return outline;
}

TVectorArray PathAlong(const TVectorArray& selection, const T& params)
{
    switch (params.MillPathKind) {
    case PathClearing: return OutlineSelectionBy(selection, OutlineClearsAround, params.MillPathDistance);
    case PathParallel: return ParallelPasses(selection, params);
    case PathOffset: return OutlineSelectionBy(selection, 0, params.MillPathDistance);
    case PathWithCorners: return OutlineIfWanted(selection, params.MillPathDistance);
    case PathStrokes: return ParallelStrokes(selection, params.MillPathDistance);
    case PathThereAndBack:
        return OffsetAndReturn(WeldedContours(selection), params.MillPathDistance, GetParam(CorrectionBlock).RoundingAngle);
    case PathRounded: return RoundContoursEach(selection, params.MillPathDistance, FineRoundingAngle);
    default: return WithoutPathHeads(selection);
    }
}

// A way beside open lines would close them by straight ones: they get none, and stay.
bool StorePath(const T& params, const TToolRecord& tool)
{
    if (FollowsLines(params.MillPathKind)) return StoreMachinedPath(PathAlong(ContoursToMachine(), params), params, {tool});
    const auto areas = LeaveOpenContoursOut();
    if (!areas) return false;
    const auto& [closed, open] = *areas;
    const auto originals = DivideOriginals(closed, open);
    return StoreMachinedPath(PathAlong(closed, params), params, {tool, FamilyContours, originals.contours}, originals.staying);
}

}  // namespace

void MillPathCommand()
{
    if (!ConfirmVectorFileEdit(SelectionFile, EditAsksPaths | EditAsksLines)) return;
    auto params = GetParam(MillingBlock);
    if (AskMillPath(params))
        if (const auto tool = ToolOfHeader(params)) StorePath(params, *tool);
    EndMachining();
}
