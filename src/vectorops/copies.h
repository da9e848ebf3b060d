// Copies in rows, grids and circles, and from layer to layer.
#pragma once
#include "store/layer_files.h"

#pragma pack(push, 1)
struct TStoredCircle {                        // of the last circular copy
    int16_t Copies = 4;
    float TotalAngle = 360;
    char Turned = 'N';
};
#pragma pack(pop)
static_assert(sizeof(TStoredCircle) == 7);

enum TCopyPattern { CopyRow, CopyGrid };
void CopyInRow(TCopyPattern pattern);         // 57 and 58: the selection, which ends up in the current layer
void CopyCircular();                          // 78
void RunRowCopyMenu();                        // 706

void CopyVectorsToLayer(bool keep);           // 75 moves, 76 copies
void CopyFromLayer();                         // 81

// Whole layers: all of them, or with LayoutAllLayers off the current one.
void CopyLayoutInRows(TCopyPattern pattern, TLayerFamily family, bool withTexts);
void RunLayoutRowCopyMenu(TLayerFamily family, bool withTexts);
