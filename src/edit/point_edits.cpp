#include "edit/point_edits.h"

#include "shell/services/not_built.h"

void AlignPoint() { NotBuilt("AlignPoint"); }
void DeletePoint() { NotBuilt("DeletePoint"); }
void MovePoint() { NotBuilt("MovePoint"); }
void DeleteVector() { NotBuilt("DeleteVector"); }
void EditPickedVector() { NotBuilt("EditPickedVector"); }
void ReverseActiveContours() { NotBuilt("ReverseActiveContours"); }
std::optional<TExtentsRecord> DragBoxFromPoint(const TVectorRecord2D&) { NotBuilt("DragBoxFromPoint"); return {}; }
