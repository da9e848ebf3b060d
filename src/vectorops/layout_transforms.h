// The drawing as a whole: mirrored, scaled, distorted, moved, turned and placed on the plate. All layers change
// together or none does.
#pragma once
#include <optional>

#include "edit/rubber_band.h"
#include "shell/services/vector_records.h"

enum TLayoutScope { ScopeCurrentLayer = 0, ScopeAllLayers = 1, ScopeSelection = 2 };
extern bool LayoutAllLayers;                  // what the functions without a scope work on; the plate dialog and the menu change it

void RunLayoutFunctionsDialog();              // 26
void ScaleLayoutByPercent();                  // 400
void DistortLayout();                         // 401

enum TLayoutRotation { RotateByAngle = 1, RotateToHorizontal = 2, RotateToVertical = 3 };
enum TLayoutCentre { AboutDrawing = 1, AboutPlate = 2 };
void RotateLayout(TLayoutRotation rotation, TLayoutCentre centre, TLayoutScope scope);

int PlateOriginCode();                        // the point of the plate at the origin, in the code that aligns text lines, or 0

// The drawing and the plate, without an undo snapshot: whoever calls them takes it.
void FitPlateToDrawing(bool allLayers);
void CentreDrawingOnPlate(bool allLayers);
void CentrePlateOnOrigin();
void PlaceDrawingOnPlate(bool allLayers);

// What the user points at in the view; nothing when cancelled.
std::optional<TTwoPoints> PickTwoPoints(TLayoutScope snapsTo);             // each caught by the nearest point of the drawing
std::optional<TVectorRecord2D> DragBoxOffset(const TExtentsRecord& box);   // how far its lower left corner is moved
