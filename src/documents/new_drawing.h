// The return to an empty drawing: which kinds of work there are, and how each is emptied.
#pragma once

enum TWorkFiles {
    WorkCrossingMarks = 0x0001,
    WorkLayers = 0x0002,
    WorkObjectProperties = 0x0004,
    WorkSelection = 0x0008,
    WorkTexts = 0x0010,
    WorkUndo = 0x0020,
    WorkGuideLines = 0x0040,
    WorkFrame = 0x0080,
    WorkPathLayers3D = 0x0100,
    WorkReliefPathLayers = 0x0200,
    WorkProjectExport = 0x0400,
    WorkRelief = 0x0800,
    WorkScanPicture = 0x1000,
    WorkTools = 0x2000,                                  // only when the general settings want it
    WorkLayerWork = 0x4000,                              // what was made from the layers; goes with WorkLayers too
    WorkEverything = 0xFFFF,
};
void ResetWorkFiles(int flags);

void BeginNewJob();                           // what belongs to a job ends with it: layers that are hidden or stay out, allowance, cylinder, the plate's place

// Its two halves. The screen and the settings file are the caller's.
void EmptyWorkFiles(int flags);
void ResetWorkSettings(int flags);
