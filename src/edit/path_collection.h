// Tool paths from the layers that machining writes, collected into one vector file.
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
    CollectPart = 0x400,                      // of a relief: the other parts lie at the same place
};
struct TCollectedPaths {
    TVectorArray paths;
    int error = 0;                            // 1200: one was left out, the disk is full
};
TCollectedPaths ReadPathLayers(int flags);
void WriteLayersToVectorFile(std::string_view target, int flags);      // its error is left in ErrorCode
bool PathsWait(TLayerFamily family);           // that were made and have neither gone out nor into a layer
void NotePathsTaken(TLayerFamily family);
void TakePathLayer(int layer);                 // that has a new path: it shows and goes out, whatever was chosen for the one before
