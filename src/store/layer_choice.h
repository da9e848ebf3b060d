// Choosing and emptying layers.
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
void EmptyLayer(int layer);
void DeleteChosenLayers();

void ClearWLayerFiles();
void CreateMissingLayerFiles();                           // at start-up

struct TDrawingContent { bool layers = false, texts = false; };
TDrawingContent CheckDrawingContent();

void FillContoursByScanLines(const TVectorArray& records, int colour, float spacing);
