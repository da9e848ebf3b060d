#include "reliefmachining/path_output.h"

#include "documents/output_judge.h"
#include "edit/path_collection.h"
#include "formats/import_export.h"
#include "post/output_files.h"
#include "relief/relief_drawing.h"
#include "relief/relief_results.h"
#include "reliefmachining/projection.h"
#include "screen/menus.h"
#include "services/current_command.h"
#include "services/file_handles.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/work_file_names.h"
#include "store/layer_files.h"
#include "store/selection.h"

bool ExportReliefPathLayers(bool withMenu)
{
    const int command = CurrentCommand, page = SideMenuPage, menuState = MenuState;
    ErrorCode = 0;
    if (SelectionActive && !ReturnSelectionToFile(ParkedFile)) return false;        // what was picked in the editor lies in that file
    WriteLayersToVectorFile(SelectionFile, CollectReliefPathLayers);
    bool started = ErrorCode == 0 && MayGoOut(SelectionFile);     // a job without one of its passes must not reach the machine
    const TWorkGoingOut work("relief " + ReliefChecksum());
    if (started) started = (withMenu ? RunExportMenu(SelectionFile) : RunFormat(CommandSave, SelectionFile)) && ErrorCode == 0;
    CreateEmptyFile(SelectionFile);
    CurrentCommand = command;
    SetMenuState(menuState);
    RestoreMainScreen(page);
    RedrawRelief();
    return started;
}

bool OutputReliefPaths()
{
    constexpr int messageNoPaths = 1254;
    const int refusal = !AnyLayerFileUsed(ReliefPathLayers) ? MessageNothingThere : !ReliefPathsPresent(1) ? messageNoPaths : 0;
    if (refusal) ErrorBox(refusal);
    return !refusal && ExportReliefPathLayers(PathOutputMode() != OutputAtOnce);
}
