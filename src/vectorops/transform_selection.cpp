#include "vectorops/transform_selection.h"

#include "shell/services/not_built.h"

void TransformSelectionInteractively(int, int) { NotBuilt("TransformSelectionInteractively"); }
void MoveVectors(bool) { NotBuilt("MoveVectors"); }
void RotateVectors() { NotBuilt("RotateVectors"); }
void RotateSelectionQuarter(bool) { NotBuilt("RotateSelectionQuarter"); }
void ScaleVectors() { NotBuilt("ScaleVectors"); }
void ScaleSelectionToLength(TScaledLength) { NotBuilt("ScaleSelectionToLength"); }
void MirrorAtBoxEdge() { NotBuilt("MirrorAtBoxEdge"); }
void MirrorAtDraggedLine() { NotBuilt("MirrorAtDraggedLine"); }
void InsertVectorFileAtPoint() { NotBuilt("InsertVectorFileAtPoint"); }
std::optional<TVectorRecord2D> ReadReferencePointMarker(const TVectorArray&) { NotBuilt("ReadReferencePointMarker"); return {}; }
std::optional<TVectorRecord2D> ReadSelectionReferencePoint() { NotBuilt("ReadSelectionReferencePoint"); return {}; }
