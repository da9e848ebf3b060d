// Choosing and emptying layers.
#pragma once
#include <optional>

#include "services/drawing_state.h"
#include "store/layer_files.h"

constexpr int WithLayerOrder = 64;                        // added to a mode: the user also says in which order the layers are put out
extern bool (*LayerWindowProc)(int mode, TLayerFlags& flags);     // RunLayerWindow; tests choose without a window
bool RunLayerChoice(int mode, TLayerFlags& flags);        // the layer window; false: nothing chosen
// What is milled next doesn't depend on what went out as a drawing: in OutputLayersBlock each has its bit, and both begin with all layers.
enum TOutputChoice : uint8_t { IsMilled = 1, StaysOutOfDrawing = 2 };
void LetLayerGoOut(int layer);            // fresh paths are there, whatever was switched off for the last output
void ChooseLayers(bool withRedraw);
std::optional<int> LayerUnderPointer();                   // in the bar
void SelectLayerInBar();                                  // a click there takes the selection along
void EmptyLayer(int layer);
void DeleteChosenLayers();

void ClearWLayerFiles();
void CreateMissingLayerFiles();                           // at start-up
void EnsureLayerCount(int count);                         // never takes layers away
void RaiseLayerCount(int highest);                        // the same, and the user is told
bool LayerHoldsWork(int layer);                           // elements, wherever they are now, or texts
void ShowAllUsedLayers();                                 // whatever the settings say: a layer that isn't shown isn't saved either

struct TDrawingContent { bool layers = false, texts = false; };
TDrawingContent CheckDrawingContent();

void FillContoursByScanLines(const TVectorArray& records, int color, float spacing);
