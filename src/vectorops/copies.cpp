#include "vectorops/copies.h"

#include "shell/services/not_built.h"

void CopyInRow(TCopyPattern) { NotBuilt("CopyInRow"); }
void CopyCircular() { NotBuilt("CopyCircular"); }
void RunRowCopyMenu() { NotBuilt("RunRowCopyMenu"); }
void CopyVectorsToLayer(bool) { NotBuilt("CopyVectorsToLayer"); }
void CopyFromLayer() { NotBuilt("CopyFromLayer"); }
void CopyLayoutInRows(TCopyPattern, TLayerFamily, bool) { NotBuilt("CopyLayoutInRows"); }
void RunLayoutRowCopyMenu(TLayerFamily, bool) { NotBuilt("RunLayoutRowCopyMenu"); }
