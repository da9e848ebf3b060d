// Tool paths from the layers that machining writes, collected into one vector file or a layer of the drawing.
#pragma once
#include <string_view>

#include "store/layer_files.h"

enum TCollectFlags {
    CollectPathLayers = 1,                    // PathLayers3D, or:
    CollectReliefPathLayers = 2,
    CollectUpwards = 8,                       // from layer 0, else from layer 15 down
    CollectLayer10Last = 0x10,
    CollectAppends = 0x80,                    // else the target is new
    CollectKeepsWorkArea = 0x100,             // else it is cleared first
    CollectChosen = 0x200,                    // without those that the user took out in the stamp module
};
void WriteLayersToVectorFile(std::string_view target, int flags);      // ErrorCode 1200: a path was left out, the disk is full
void TakePathLayer(int layer);                 // that has a new path: it shows and goes out, whatever was chosen for the one before
void CopyLayerInto(TLayerFamily family, int flags = 0);  // into a layer that the user chooses
