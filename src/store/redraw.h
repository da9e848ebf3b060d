// The one place where the work area is drawn. A mode says what is shown; with 128 added the plate isn't.
// Every command that changed the drawing ends with RedrawInMode(ModeDrawing).
#pragma once
#include <string_view>

#include "services/vector_records.h"
#include "ui/main_window.h"

constexpr int ModeWithoutPlate = 128;

enum TStoredView { ViewOfDrawing = 1, ViewOfOthers = 2 };       // somebody drew something else there: the next redraw shows the plate
extern int StoredViewValid;

void DrawGraphic(std::string_view file, int mode, int flags);             // into the view as it is
void RedrawToExtents(std::string_view file, const TExtentsRecord& box, int mode);
void RedrawView(std::string_view file, int mode);
void RefreshView();                           // the relief
void RedrawCurrentGraphic();                  // repeats what is shown, after a zoom; RedrawProc

// These take the background into account that the user has chosen.
void RedrawInMode(int mode);
void RedrawToExtentsInMode(const TExtentsRecord& box, int mode);
void ZoomOutInMode(int mode);
void ZoomWindowInMode(int mode);
void ZoomToDataSetInMode(int mode);
int AdjustRedrawMode(int mode);

void ZoomWindow(std::string_view file, int mode);
void ZoomOut(std::string_view file, int mode);
void ZoomToDataSet(std::string_view file, int mode);
void ZoomToSelection(std::string_view file, int mode);
void ZoomToPlateScale(std::string_view file, int mode, float factor);     // 0.5 shows the plate alone, 5 ten times its size
void ZoomChoiceMenu(std::string_view file, int mode, bool toSelection = false);
void RunViewNavigation(std::string_view file, int mode);

constexpr int UnionWithoutPlate = 128;        // an empty result stays empty
TExtentsRecord UnionLayerExtents(int flags);  // of the shown layers of a TLayerFamily, with UnionWithoutPlate or not

void DrawDirectionArrows(std::string_view file, bool pointsOnly);
void ShowDirectionArrows();                   // command 40: of the current layer and the selection
void DrawGuideLine(bool vertical, int rasterOperation, int color, float coordinate);
void DeleteSelection();
void SetPlate(const TExtentsRecord& box);     // its place; the work frame stays shown or not
void ShowPlateFrame(bool shown);              // StoreExtentsInParams keeps it
bool PlateFrameShown();
void StoreExtentsInParams();                  // after any other change of the plate

// What the view shows of other modules. Each fills in its own at start-up; until then that isn't drawn.
struct TViewContents {
    void (*pathCheckMarks)() = [] {};                          // DrawPathCheckMarks
    void (*reliefBoxShadow)() = [] {};
    void (*currentRelief)() = [] {};                           // DrawCurrentRelief
    void (*reliefGrey)() = [] {};                              // DrawReliefGrey
    void (*reliefBackground)(std::string_view file) = [](std::string_view) {};     // DrawReliefFileBackground
    void (*scanPicture)() = [] {};                             // LoadScanSettings, DrawScanPicture
    void (*overlay)() = [] {};                                 // marks of the command that runs
    TExtentsRecord (*reliefBox)() = [] { return TExtentsRecord{}; };               // CurrentReliefBox
    TExtentsRecord (*scanPictureBox)() = [] { return TExtentsRecord{}; };          // GetScanPictureBox
};
extern TViewContents ViewContents;
