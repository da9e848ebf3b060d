// Tool paths turned and tilted, to look at their depths before machining.
#pragma once

enum TPathViewMode {
    ViewWLayers = 0, ViewPLayers = 2, ViewLayers = 4, ViewCurrentLayer = 6, ViewSelection = 8,     // what is shown
    ViewZoomed = 0x01,                        // the user gives a rectangle first
    ViewRecorded = 0x10,                      // what is drawn stays in VekAR2.TMP
    ViewWalls = 0x20,                         // down to a depth of 0
    ViewInteractive = 0x40,                   // with the control panel
    ViewFixed = 0x80,                         // from one side, nothing is asked
};
bool ShowPaths3D(int mode);                   // command 1202 has ViewCurrentLayer | ViewZoomed; true: the control panel was cancelled
