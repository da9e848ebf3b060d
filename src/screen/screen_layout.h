// Puts everything in its place on the main window, in the colours of the chosen scheme, and draws it all anew.
#pragma once

void ComputeScreenLayout();
void ApplyScreenLayout();                             // the work area with layer bar and rulers, as the settings say
void ResetViewRectangles();                           // the plain work area of modules
void SetWorkAreaLayout(bool layerBar, bool rulers);
void ClearSidePanel();

void LoadColorScheme();                               // the one of the settings
void ApplyColorScheme(int number);                    // 1 to 12; any other number is the thirteenth

void RebuildMainScreen();                             // after a new size or a module: layout, menus, side panel
void RefreshWorkData();                               // RepaintProc: that, the work area, open windows and the cursor
void PrepareRepaint();                                // PaintNotifyProc
