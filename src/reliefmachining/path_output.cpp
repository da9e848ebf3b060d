#include "reliefmachining/path_output.h"

#include "documents/output_judge.h"
#include "edit/path_collection.h"
#include "formats/import_export.h"
#include "relief/relief_drawing.h"
#include "relief/relief_info.h"
#include "relief/relief_results.h"
#include "reliefmachining/machining_settings.h"
#include "reliefmachining/projection.h"
#include "screen/menus.h"
#include "services/current_command.h"
#include "services/file_handles.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/whole_files.h"
#include "services/work_file_names.h"
#include "store/layer_files.h"
#include "store/selection.h"

bool RequireFittingReliefPaths()
{
    return !AnyLayerFileUsed(ReliefPathLayers) || RequireFittingPaths(HasReliefOf(PathsOnRelief) ? PathsOnRelief : PathsOfRelief);
}

static bool RoughsAlone()
{
    const auto isUsed = [](TReliefPass pass) { return VectorRecordCount(PLayerFileName(PassFinishing - pass)) > 0; };
    return isUsed(PassRoughing) && !isUsed(PassIntermediate) && !isUsed(PassFinishing);
}

// Whatever follows the roughing finds the relief cut: finishing, another one with finer lines, a drawing that is engraved into it.
static std::string_view PathsBeforeThese()
{
    return !RoughsAlone() && (FitsRelief(ReliefRoughed) || FitsRelief(ReliefMilled)) ? PathsCutBefore : "";
}

static void KeepPathsAsCut(std::string_view job)
{
    const bool roughs = RoughsAlone();
    if (HasReliefOf(PathsOnRelief) || (!roughs && FitsRelief(ReliefMilled))) return;
    if (roughs || !FitsRelief(ReliefRoughed)) CreateEmptyFile(PathsCutBefore);
    if (AppendToFile(PathsCutBefore, job)) NoteReliefOf(roughs ? ReliefRoughed : ReliefMilled);
}

bool ExportReliefPathLayers(bool withMenu)
{
    const int command = CurrentCommand, page = SideMenuPage, menuState = MenuState;
    ErrorCode = 0;
    if (!RequireFittingReliefPaths()) return false;
    if (SelectionActive && !ReturnSelectionToFile(ParkedFile)) return false;        // what was picked in the editor lies in that file
    WriteLayersToVectorFile(SelectionFile, CollectReliefPathLayers);
    const auto job = ReadWholeFile(SelectionFile);
    bool started = ErrorCode == 0 && MayGoOut(SelectionFile, PathsBeforeThese());     // a job without one of its passes must not reach the machine
    if (started) started = (withMenu ? RunExportMenu(SelectionFile) : RunFormat(CommandSave, SelectionFile)) && ErrorCode == 0;
    if (started) KeepPathsAsCut(job), NotePathsTaken(ReliefPathLayers);
    CreateEmptyFile(SelectionFile);
    CurrentCommand = command;
    SetMenuState(menuState);
    RestoreMainScreen(page);
    RedrawRelief();
    return started;
}

bool OutputReliefPaths()
{
    constexpr int messageNoPaths = 1254, outputAtOnce = 2;
    if (AnyLayerFileUsed(ReliefPathLayers) && ReliefPathsPresent(1)) return ExportReliefPathLayers(PathOutputMode() != outputAtOnce);
    ErrorBox(messageNoPaths);
    return false;
}
