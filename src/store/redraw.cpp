#include "store/redraw.h"

#include "shell/services/not_built.h"

int StoredViewValid = 1;
TViewContents ViewContents;

void DrawGraphic(std::string_view, int, int) { NotBuilt("DrawGraphic"); }
void RedrawToExtents(std::string_view, const TExtentsRecord&, int) { NotBuilt("RedrawToExtents"); }
void RedrawView(std::string_view, int) { NotBuilt("RedrawView"); }
void RefreshView() { NotBuilt("RefreshView"); }
void RedrawCurrentGraphic() { NotBuilt("RedrawCurrentGraphic"); }
void RedrawInMode(int) { NotBuilt("RedrawInMode"); }
void RedrawToExtentsInMode(const TExtentsRecord&, int) { NotBuilt("RedrawToExtentsInMode"); }
void ZoomOutInMode(int) { NotBuilt("ZoomOutInMode"); }
void ZoomWindowInMode(int) { NotBuilt("ZoomWindowInMode"); }
void ZoomToDataSetInMode(int) { NotBuilt("ZoomToDataSetInMode"); }
int AdjustRedrawMode(int)
{
    NotBuilt("AdjustRedrawMode");
    return {};
}
void ZoomWindow(std::string_view, int) { NotBuilt("ZoomWindow"); }
void ZoomOut(std::string_view, int) { NotBuilt("ZoomOut"); }
void ZoomToDataSet(std::string_view, int) { NotBuilt("ZoomToDataSet"); }
void ZoomToSelection(std::string_view, int) { NotBuilt("ZoomToSelection"); }
void ZoomToPlateScale(std::string_view, int, float) { NotBuilt("ZoomToPlateScale"); }
void ZoomChoiceMenu(std::string_view, int, int) { NotBuilt("ZoomChoiceMenu"); }
void RunViewNavigation(std::string_view, int) { NotBuilt("RunViewNavigation"); }
TExtentsRecord UnionLayerExtents(int)
{
    NotBuilt("UnionLayerExtents");
    return {};
}
void DrawAllLayers(int) { NotBuilt("DrawAllLayers"); }
void DrawDirectionArrows(std::string_view, bool) { NotBuilt("DrawDirectionArrows"); }
void DrawGuideLine(bool, int, int, float) { NotBuilt("DrawGuideLine"); }
void DrawStoredGuideLines() { NotBuilt("DrawStoredGuideLines"); }
void DeleteSelection() { NotBuilt("DeleteSelection"); }
void StoreExtentsInParams() { NotBuilt("StoreExtentsInParams"); }
