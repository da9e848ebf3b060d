// The plate, and how the drawing lies on it.
#pragma once
#include "vectorops/layout_files.h"

int PlateOriginCode();                        // the point of the plate at the origin, in the code that aligns text lines, or 0
void MoveOriginToPlateReference();            // to another point, which the user chooses

// Without an undo snapshot: whoever calls them takes it.
void FitPlateToDrawing(TLayoutScope scope);
void CentreDrawingOnPlate(TLayoutScope scope);
void CentrePlateOnOrigin();
void PlaceDrawingOnPlate(TLayoutScope scope); // with the mouse
