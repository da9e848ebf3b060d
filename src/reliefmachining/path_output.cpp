#include "reliefmachining/path_output.h"

#include "edit/path_collection.h"
#include "formats/import_export.h"
#include "relief/relief_drawing.h"
#include "relief/relief_info.h"
#include "screen/menus.h"
#include "services/current_command.h"
#include "services/file_handles.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/layer_files.h"
#include "store/selection.h"

bool ExportReliefPathLayers(bool withMenu)
{
    constexpr std::string_view collected = "VekAR1.TMP";
    constexpr int commandDirectExport = 3113;
    const int command = CurrentCommand, page = SideMenuPage, menuState = MenuState;
    ErrorCode = 0;
    if (SelectionActive && !ReturnSelectionToFile("VekArZw.TMP")) return false;        // what was picked in the editor lies in that file
    WriteLayersToVectorFile(collected, CollectReliefPathLayers);
    if (ErrorCode == 0) {                     // a job without one of its passes must not reach the machine
        CurrentCommand = commandDirectExport;
        if (withMenu) RunExportMenu(collected);
        else DispatchImportExport(collected);
    }
    const bool started = ErrorCode == 0 && CurrentCommand != 0;
    CreateEmptyFile(collected);
    CurrentCommand = command;
    SetMenuState(menuState);
    RestoreMainScreen(page);
    RedrawRelief();
    return started;
}

bool OutputReliefPaths()
{
    constexpr int messageNoData = 42, messageNoPaths = 1254, outputAtOnce = 2;
    const int refusal = !AnyLayerFileUsed(ReliefPathLayers) ? messageNoData : !ReliefPathsPresent(1) ? messageNoPaths : 0;
    if (refusal) ErrorBox(refusal);
    return !refusal && ExportReliefPathLayers(PathOutputMode() != outputAtOnce);
}
