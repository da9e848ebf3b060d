// Choosing and emptying layers, and the return to an empty drawing.
#pragma once
#include <optional>

#include "services/drawing_state.h"
#include "store/layer_files.h"

constexpr int WithLayerOrder = 64;                        // added to a mode: the user also says in which order the layers are put out
extern bool (*LayerWindowProc)(int mode, TLayerFlags& flags);     // RunLayerWindow of the texts' room sets itself here
bool RunLayerChoice(int mode, TLayerFlags& flags);        // the layer window; false: nothing chosen
std::optional<int> AskLayer(int mode);                    // the same for a command: the current layer stays
void ChooseLayers(bool withRedraw);
void SelectLayerInBar();                                  // a click there takes the selection along
void DeleteChosenLayers();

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
void EmptyWorkFiles(int flags);                           // the same, but the screen and the settings file are the caller's
void ClearWLayerFiles();
void CreateMissingLayerFiles();                           // at start-up

int32_t SumLayerRecords(TLayerFamily family);
struct TDrawingContent { bool layers = false, texts = false; };
TDrawingContent CheckDrawingContent();

void FillContoursByScanLines(const TVectorArray& records, int colour, float spacing);
