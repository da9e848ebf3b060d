// The window in which the user picks a layer, or switches layers on and off for an operation.
#pragma once
#include <optional>

#include "services/drawing_state.h"

enum TLayerWindowMode {
    ChooseCurrentLayer = 0, ChooseCurrentAndShownLayers = 1, ChooseSourceLayer = 3, ChooseTargetLayer = 4, ChooseTextLayer = 5, ChooseAnyLayer = 10,
    MarkShownLayers = 2, MarkLayersToEmpty = 6, MarkLayersForMilling = 7, MarkLayersForGraphics = 8, MarkLayers = 9, MarkLayersPlain = 11,
    MarkShownLayersAtEdge = 12,
};

// True when a layer was chosen, which is then the current one, or the flags were confirmed.
bool RunLayerWindow(int mode, TLayerFlags& flags);
std::optional<int> ChooseLayer(int layer, int mode = ChooseTargetLayer);    // the current layer stays

void ConnectLayerWindow();                    // at start-up: the fields of dialogs ask for layers with it
