// The one place where the work area is drawn. A mode says what is shown; with 128 added the plate isn't.
// Every command that changed the drawing ends with RedrawInMode(2).
#pragma once
#include <string_view>

#include "shell/services/vector_records.h"

extern int StoredViewValid;                   // 1: redraws keep the view; 2 is set by whoever changed it on his own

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
void ZoomToPlateScale(std::string_view file, int mode, float factor);     // 1: the plate fills the view, 0.1: a tenth of it
void ZoomChoiceMenu(std::string_view file, int mode, int flag);           // flag 255: not to the selection
void RunViewNavigation(std::string_view file, int mode);

enum { UnionWithoutPlate = 128 };             // an empty result stays empty
TExtentsRecord UnionLayerExtents(int flags);  // a TLayerFamily, with UnionWithoutPlate or not

void DrawAllLayers(int flags);
void DrawDirectionArrows(std::string_view file, bool pointsOnly);
void DrawGuideLine(bool vertical, int rasterOperation, int colour, float coordinate);
void DrawStoredGuideLines();
void DeleteSelection();
void StoreExtentsInParams();

// What the view shows of other rooms: each sets its own, and what nobody set draws nothing.
struct TViewContents {
    void (*texts)() = nullptr;                                // DrawTextStore
    void (*pathCheckMarks)() = nullptr;                       // DrawPathCheckMarks
    void (*reliefBoxShadow)() = nullptr;
    void (*currentRelief)() = nullptr;                        // DrawCurrentRelief
    void (*reliefGrey)() = nullptr;                           // DrawReliefGrey
    void (*reliefBackground)(std::string_view file) = nullptr;    // DrawReliefFileBackground
    void (*scanPicture)() = nullptr;                          // DrawScanPicture
    TExtentsRecord (*reliefBox)() = nullptr;                  // CurrentReliefBox
    TExtentsRecord (*scanPictureBox)() = nullptr;             // GetScanPictureBox
};
extern TViewContents ViewContents;
