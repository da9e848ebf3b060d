// The band below the menu bar as a row of buttons, laid from the right edge in slots of 25 pixels.
// ButtonBarMode says which buttons there are; the command input loop turns clicks on them into commands.
#pragma once
#include <string_view>

#include "services/screen_region.h"

enum TBarButton {
    BarHelp, BarParameter, BarBackground, BarSelectView, BarPan, BarShowAll, BarRedraw, BarUndo, BarRedo, BarSave, BarExport, BarPrint,
    BarButtonCount,
};
enum TStatusTab { TabLayer, TabRedraw, TabNormalView, TabZoomOut, TabZoomIn, TabStartPoints, TabSearchMarks, TabToolTrack, TabReliefVolume, TabReliefGrid,
                  StatusTabCount };

extern TScreenRegion BarButtonRegions[BarButtonCount];         // Used is false for what the mode doesn't show
extern TScreenRegion StatusButtonRegions[StatusTabCount];
enum TButtonBarMode {
    MainButtons = 1,
    ViewButtons = 2,
    TextButtons = 3,                                           // with undo and redo
    ZoomButtons = 4,                                           // without layers
};
extern int ButtonBarMode;                                      // 5 and 6 are there, too; anybody may set it before drawing the bar again

void DrawButtonBar();
void DrawBarButton(int button, bool pressed);                  // again, after a click
void RedrawButtonBar();
void RestoreButtonBar();                                       // when a status line input is over
void EnableSearchMarks();

void DrawBandButton(const TScreenRegion& region, std::string_view icon, bool pressed, bool available = true);   // any button of the band
void ClearBarGap(int x1, int x2);
int BarSlotX(int slot);                                        // left edge
