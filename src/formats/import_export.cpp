#include "formats/import_export.h"

#include "shell/services/not_built.h"

void DispatchImportExport(std::string_view, bool) { NotBuilt("DispatchImportExport"); }
void RunImportMenu() { NotBuilt("RunImportMenu"); }
void RunExportMenu(std::string_view) { NotBuilt("RunExportMenu"); }
void RunOutputCommand(int) { NotBuilt("RunOutputCommand"); }
void ExportWithStoredFormat() { NotBuilt("ExportWithStoredFormat"); }
void OutputMachiningProgram(int) { NotBuilt("OutputMachiningProgram"); }
void RunMultipleExport() { NotBuilt("RunMultipleExport"); }
void ExportToControlProgram(std::string_view) { NotBuilt("ExportToControlProgram"); }
bool ControlProgramNotSet() { NotBuilt("ControlProgramNotSet"); return false; }
void OpenCommandLineFile(std::string_view) { NotBuilt("OpenCommandLineFile"); }
