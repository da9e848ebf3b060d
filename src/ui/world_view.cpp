#include "ui/world_view.h"

#include "shell/services/not_built.h"

constinit float ScaleX{}, ScaleY{};
constinit float ViewMinX{}, ViewMinY{}, ViewMaxX{}, ViewMaxY{};
constinit int ZoomMargin{};
constinit TExtentsRecord LastZoomExtents{};
constinit float WorldPenX{}, WorldPenY{};
constinit bool PenUp{};
constinit uint8_t LastDrawOp{};
constinit TVectorRecord2D CursorWorldPos{};
constinit float GridX{}, GridY{};
constinit bool GridShown{};
constinit bool WheelZoomOn{}, CursorZoomAllowed{};
constinit int HoverHintIndex{};

Point WorldToScreen(float, float) { NotBuilt("WorldToScreen"); return {}; }
int WorldToScreenX(float) { NotBuilt("WorldToScreenX"); return {}; }
int WorldToScreenY(float) { NotBuilt("WorldToScreenY"); return {}; }
TVectorRecord2D ScreenToWorld(int, int) { NotBuilt("ScreenToWorld"); return {}; }
void WorldMoveTo(float, float) { NotBuilt("WorldMoveTo"); }
void WorldLineTo(float, float) { NotBuilt("WorldLineTo"); }
void WorldLineToPoint(float, float) { NotBuilt("WorldLineToPoint"); }
bool ClipSegmentToView(TWorldPoint&, TWorldPoint&) { NotBuilt("ClipSegmentToView"); return {}; }
void EnsureMinimumSpan(float&, float&) { NotBuilt("EnsureMinimumSpan"); }
void ZoomToExtents(const TExtentsRecord&) { NotBuilt("ZoomToExtents"); }
void ZoomAtCursor(bool) { NotBuilt("ZoomAtCursor"); }
void HandleMouseWheel() { NotBuilt("HandleMouseWheel"); }
void PanAtEdge() { NotBuilt("PanAtEdge"); }
void DrawGrid() { NotBuilt("DrawGrid"); }
void TrackCursor() { NotBuilt("TrackCursor"); }
void TrackCursorQuiet() { NotBuilt("TrackCursorQuiet"); }
void DrawCoordinateBox(bool) { NotBuilt("DrawCoordinateBox"); }
bool CursorOverSideMenus() { NotBuilt("CursorOverSideMenus"); return {}; }
void UpdateSideMenuHover(int&) { NotBuilt("UpdateSideMenuHover"); }
