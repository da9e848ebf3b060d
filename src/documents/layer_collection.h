// Layers as one vector file.
#pragma once
#include <string_view>
#include <vector>

#include "documents/layers_to_mill.h"

bool CollectToMill(TCollection& out, const TLayersToMill& job);      // each line with a tool. False: see ErrorCode, mostly stopped by the user
bool CollectDrawing(TCollection& out, const std::vector<int>& layers);         // as it was drawn

// A mark in the collected file counts the chosen layers. For the program's own formats it becomes the layer's own number,
// so that its tool finds it again, and tool paths get one too.
bool MarkOwnLayers(std::string_view file);
