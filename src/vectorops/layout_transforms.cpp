#include "vectorops/layout_transforms.h"

#include "shell/services/not_built.h"

constinit bool LayoutAllLayers = true;

void RunLayoutFunctionsDialog() { NotBuilt("RunLayoutFunctionsDialog"); }
void ScaleLayoutByPercent() { NotBuilt("ScaleLayoutByPercent"); }
void DistortLayout() { NotBuilt("DistortLayout"); }
void RotateLayout(TLayoutRotation, TLayoutCentre, TLayoutScope) { NotBuilt("RotateLayout"); }
bool ReverseContoursInPlace(std::string_view) { NotBuilt("ReverseContoursInPlace"); return false; }
int PlateOriginCode() { NotBuilt("PlateOriginCode"); return 0; }
void FitPlateToDrawing(bool) { NotBuilt("FitPlateToDrawing"); }
void CentreDrawingOnPlate(bool) { NotBuilt("CentreDrawingOnPlate"); }
void CentrePlateOnOrigin() { NotBuilt("CentrePlateOnOrigin"); }
void PlaceDrawingOnPlate(bool) { NotBuilt("PlaceDrawingOnPlate"); }
std::optional<TTwoPoints> PickTwoPoints(TLayoutScope) { NotBuilt("PickTwoPoints"); return {}; }
std::optional<TVectorRecord2D> DragBoxOffset(const TExtentsRecord&, int) { NotBuilt("DragBoxOffset"); return {}; }
