// Drawings and paths from and for other programs. Every format has a command number.
#pragma once
#include <string_view>

#include "documents/drawing_export.h"

// The file is what an export writes out; repeat: as last time, without questions. False: there is no such format.
bool RunFormat(int code, std::string_view file, bool repeat = false);
void DispatchImportExport(std::string_view file, bool repeat = false);   // the one that the user's command names
void RunImportMenu();
bool RunExportMenu(std::string_view file);    // false: closed without a format
void TellOutputFile(std::string_view name);   // in the status line
int StoredExportFormat();                     // the one that went out last
bool LimitFeeds(std::string_view file);       // before an NC program: small radii are cut more slowly, when that is switched on

enum TOutputMode { OutputPaths = 7, OutputDrawing = 8, OutputPrints = 0x88 };
void RunOutputCommand(TOutputMode mode);
bool ExportCollected();                       // SelectionFile: through the export menu, or to the control program. False: nothing went out
void ExportWithStoredFormat();
void OutputMachiningProgram(int command);     // 3184 or 3185: for a laser
void OutputToMachineModule();
void RunMultipleExport();                     // one collected drawing in several formats

TOutputLayerList ChooseOutputLayers(int mode);           // lets the user change them first; empty: no output

class TOutputScreen {                         // while an output runs; afterwards the drawing is back on the screen
public:
    TOutputScreen();
    ~TOutputScreen();
    TOutputScreen(const TOutputScreen&) = delete;
private:
    int pageBefore, menusBefore;
};

void OpenCommandLineFile(std::string_view name);
