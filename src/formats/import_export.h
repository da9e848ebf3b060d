// Drawings and paths from and for other programs. Every format has a command number; the menus and whoever wants
// one of them set CurrentCommand and call the dispatcher.
#pragma once
#include <string_view>

void DispatchImportExport(std::string_view file, bool repeat = false);   // the file is what an export writes out; repeat: as last time, without questions
void RunImportMenu();
void RunExportMenu(std::string_view file);

enum TOutputMode { OutputChoosesLayers = 7, OutputChoosesLayersToo = 8, OutputPrints = 0x88 };
void RunOutputCommand(int mode);
void ExportWithStoredFormat();
void OutputMachiningProgram(int command);     // 3184 or 3185
void RunMultipleExport();                     // one collected drawing in several formats

void ExportToControlProgram(std::string_view file);
bool ControlProgramNotSet();

void OpenCommandLineFile(std::string_view name);
