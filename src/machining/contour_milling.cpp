#include "machining/contour_milling.h"

#include <algorithm>

#include "machining/milled_originals.h"
#include "machining/milling_rows.h"
#include "paths/contour_paths.h"
#include "paths/welding.h"
#include "services/drawing_state.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/work_file_names.h"
#include "store/file_contents.h"
#include "store/tool_table.h"
#include "ui/widgets/status_line.h"
#include "ui/widgets/window_note.h"
#include "vectorops/contour_sorting.h"

namespace {

using T = TContourMillingParams;
using Rows = TMillingRows<T>;

constexpr int ShortForm = 1, FullForm = 2;

TParamDialogResult EditMilling(T& params, const std::string& title)
{
    const bool full = params.DialogForm != ShortForm;
    const auto shown = LinesToShow(params, full);
    return EditSettings(params, title, {
        Rows::tool(), Rows::targetLayer(), Rows::allowance(shown(&T::Allowance)), Rows::method(shown(&T::CorrectionMethod)), Rows::side(),
        Rows::direction(shown(&T::MillingDirection)), Rows::roundingAngle(shown(&T::RoundingAngle)), Rows::deleteOriginals(shown(&T::DeleteOriginals)),
        Rows::storeWithTool(shown(&T::StoreWithTool)), Rows::clearing(), Rows::overlap(shown(&T::Overlap)), Rows::hatchAngle(shown(&T::HatchAngle)),
    }, {.Page = full ? DialogSecondPage : DialogFirstPage}, WhatIsMilled);
}

TParamDialogResult EditPathAsDrawn(T& params, const std::string& title)
{
    constexpr int layerHasTool = 6906;
    const auto ownTool = TrimTrailingBlanks(ReadToolRecord(CurrentLayer).FrText);      // the same lines get it when they go out without a path
    const bool another = params.ToolNumber != CurrentLayer && !ownTool.empty();
    const auto note = another ? "\r\n" + GetProgramText(layerHasTool) + ' ' + ownTool : "";
    return EditSettings(params, WithNote(title, {6104}) + note, {Rows::tool(), Rows::targetLayer(), Rows::deleteOriginals(), Rows::storeWithTool()});
}

struct TMillingJob {
    T params;
    TToolRecord tool;
};

// What was typed is kept for the next time, also when the tool isn't fit for it.
std::optional<TMillingJob> AskMilling(TParamDialogResult (*edit)(T& params, const std::string& title), const std::string& title)
{
    auto params = GetParam(MillingBlock);
    params.RoundingAngle = std::clamp(float(params.RoundingAngle), 5.0f, 180.0f);
    TParamDialogResult result;
    do {
        result = edit(params, title);
        if (!result) return {};
        if (result.Code == LeaveF3) params.DialogForm = uint8_t(params.DialogForm == ShortForm ? FullForm : ShortForm);
    } while (result.Code == LeaveF3 || !TargetLayerExists(params));
    params.ExplicitOffset = -1;
    PutParam(MillingBlock, params);
    const auto tool = ToolToMill(params);
    if (!tool) return {};
    return TMillingJob{params, *tool};
}

}  // namespace

std::string WhatIsMilled(const T& params)
{
    constexpr int deep = 7051, raised = 6100, recessed = 6102;
    const int made = (params.MachiningSide == SideRaised ? raised : recessed) + (params.ClearingMethod != ClearingNone);
    return RealToText(0, 3, ReadToolRecord(params.ToolNumber).FEt) + ' ' + GetProgramText(deep) + ' ' + GetProgramText(made);
}

TMilledAreas MillAreas(const TClassifiedContours& areas, const T& params, const TToolRecord& tool)
{
    const auto welded = WithInnerFirst(WeldedContours(areas.closed));
    auto paths = GenerateContourPaths(welded, params, tool);
    auto originals = DivideOriginals(welded, areas.open, paths.narrow);
    const TMachinedPath path{tool, FamilyContours, std::move(originals.contours), OperationContourMilling, 0, std::move(originals.tooNarrow)};
    return {std::move(paths.records), path, std::move(originals.staying), paths.error == 0};
}

void MillContourCommand()
{
    const auto areas = TakeAreasToMachine(EditAsksPaths | EditAsksLines);
    if (!areas) return EndMachining();
    if (auto job = AskMilling(EditMilling, JobTitle(1476))) {
        const auto milled = MillAreas(*areas, job->params, job->tool);
        if (!milled.complete) job->params.DeleteOriginals = 'N';
        StoreMachinedPath(milled.points, job->params, milled.path, milled.staying);
    }
    EndMachining();
}

void PathAsDrawnCommand()
{
    if (!TakeContoursToMachine(EditAsksPaths)) return EndMachining();
    if (const auto job = AskMilling(EditPathAsDrawn, JobTitle(3736))) StoreMachinedPath(WithoutPathHeads(ContoursToMachine()), job->params, {job->tool});
    EndMachining();
}

bool RerunContourMilling()
{
    bool stored = false;
    if (ConfirmVectorFileEdit(SelectionFile, EditAsksPaths | EditAsksLines))
        if (const auto job = AskMilling(EditMilling, MachiningTitle(1476)))
            if (const auto areas = LeaveOpenContoursOut(false)) {
                const auto milled = MillAreas(*areas, job->params, job->tool);
                stored = !milled.points.empty() && AppendMachinedPath(milled.points, job->params, milled.path);
            }
    ClearStatusLine();
    return stored;
}
