// Tool paths turned and tilted, to look at their depths before machining.
#pragma once

enum TPathViewMode {
    ViewWLayers = 0, ViewPLayers = 2, ViewLayers = 4, ViewCurrentLayer = 6, ViewSelection = 8,     // what is shown
    ViewZoomed = 0x01,                        // when it shows, the user chooses a part of it
    ViewRecorded = 0x10,                      // what is drawn stays in VekAR2.TMP
    ViewWalls = 0x20,                         // down to a depth of 0
    ViewInteractive = 0x40,                   // with the control panel
    ViewFixed = 0x80,                         // from one side, nothing is asked
};
bool ShowPaths3D(int mode);                   // command 1202 has ViewCurrentLayer | ViewZoomed; true: the control panel was cancelled

// --- the dialog and the panel that turn a view; relief/ sets them ---
struct TViewAngles {
    float turn = 30, tilt = 30;               // degrees
    int kind = 0;                             // 1 to 4: lines in two colours, 0: in one
};
enum TViewOutcome { ViewAccepted = 2, ViewCancelled = 3, ViewLeft = 92, ViewRedraw = 98, ViewWantsRectangle = 99 };
extern TViewOutcome (*View3DDialogProc)(TViewAngles& view);
extern TViewOutcome (*View3DPanelProc)(TViewAngles& view, bool ofReliefPaths);
