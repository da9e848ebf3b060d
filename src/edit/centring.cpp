#include "edit/centring.h"

#include "shell/services/not_built.h"

void CentreOnPickedContour() { NotBuilt("CentreOnPickedContour"); }
std::optional<TExtentsRecord> InputPointWithPreview() { NotBuilt("InputPointWithPreview"); return {}; }
bool EditPointCoordinates(TVectorRecord&) { NotBuilt("EditPointCoordinates"); return false; }
