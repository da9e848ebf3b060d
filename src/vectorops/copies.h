// Copies in rows, grids and circles, and from layer to layer.
#pragma once
#include "store/layer_files.h"

enum TCopyPattern { CopyRow, CopyGrid };
void CopyInRow(TCopyPattern pattern);         // 57 and 58: the selection, which ends up in the current layer
void CopyCircular();                          // 78
void RunRowCopyMenu();                        // 706

void CopyVectorsToLayer(bool keep);           // 75 moves, 76 copies
void CopyFromLayer();                         // 81

// Whole layers: all of them, or with LayoutAllLayers off the current one.
void CopyLayoutInRows(TCopyPattern pattern, TLayerFamily family, bool withTexts);
void RunLayoutRowCopyMenu(TLayerFamily family, bool withTexts);
