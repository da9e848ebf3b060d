// The drawing as a whole: mirrored, scaled, distorted, moved, turned and placed on the plate.
#pragma once
#include <optional>
#include <string_view>

#include "shell/services/vector_records.h"

enum TLayoutScope { ScopeCurrentLayer = 0, ScopeAllLayers = 1, ScopeSelection = 2 };
extern bool LayoutAllLayers;                  // what the functions without a scope work on; the plate dialog and the menu change it

void RunLayoutFunctionsDialog();              // 26
void ScaleLayoutByPercent();                  // 400
void DistortLayout();                         // 401

enum TLayoutRotation { RotateByAngle = 1, RotateToHorizontal = 2, RotateToVertical = 3 };
enum TLayoutCentre { AboutDrawing = 1, AboutPlate = 2 };
void RotateLayout(TLayoutRotation rotation, TLayoutCentre centre, TLayoutScope scope);

bool ReverseContoursInPlace(std::string_view file);

// The plate. Its origin is a point of it, in the code that aligns text lines, or 0.
int PlateOriginCode();
void FitPlateToDrawing(bool allLayers);
void CentreDrawingOnPlate(bool allLayers);
void CentrePlateOnOrigin();
void PlaceDrawingOnPlate(bool allLayers);

// What the user points at in the view; nothing when cancelled.
struct TTwoPoints { TVectorRecord2D first, second; };
std::optional<TTwoPoints> PickTwoPoints(TLayoutScope snapsTo);
std::optional<TVectorRecord2D> DragBoxOffset(const TExtentsRecord& box, int colour);
