#include "edit/contour_connect.h"

#include "shell/services/not_built.h"

void ConnectStrokes() { NotBuilt("ConnectStrokes"); }
void AppendPointToContour() { NotBuilt("AppendPointToContour"); }
void ConnectContourEnds() { NotBuilt("ConnectContourEnds"); }
void DeletePickedContour() { NotBuilt("DeletePickedContour"); }
bool RisesAboveStart(std::string_view) { NotBuilt("RisesAboveStart"); return false; }
