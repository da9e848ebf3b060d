#include "ui/vector_painter.h"

#include "shell/services/not_built.h"

constinit int PointMarkers{};
constinit int MaxPolygonPoints{};
constinit int FastPathLimit{};

void DrawVectorFile(std::string_view, int, int, uint8_t) { NotBuilt("DrawVectorFile"); }
void DrawVectorRecord(const TVectorRecord&) { NotBuilt("DrawVectorRecord"); }
void DrawVectorRecordPlain(const TVectorRecord&) { NotBuilt("DrawVectorRecordPlain"); }
void FlushPolygonBuffer() { NotBuilt("FlushPolygonBuffer"); }
void DropPolygonBuffer() { NotBuilt("DropPolygonBuffer"); }
void MarkPolygon(std::span<const TVectorRecord>) { NotBuilt("MarkPolygon"); }
bool AskExitDrawing() { NotBuilt("AskExitDrawing"); return {}; }
void DrawPointMarker(int, float, float) { NotBuilt("DrawPointMarker"); }
void DrawPathStartMarker(const TVectorRecord&) { NotBuilt("DrawPathStartMarker"); }
void DrawSquareMarker(int, float, float) { NotBuilt("DrawSquareMarker"); }
void DrawRecordSquareMarker(const TVectorRecord&, int) { NotBuilt("DrawRecordSquareMarker"); }
void DrawCrossMarker(int, int, int) { NotBuilt("DrawCrossMarker"); }
void DrawArrowHead(const TVectorRecord&, const TVectorRecord&) { NotBuilt("DrawArrowHead"); }
void DrawWorldLabel(std::string_view, int, int, float, float) { NotBuilt("DrawWorldLabel"); }
void DrawPointLabel(std::string_view, int, float, float) { NotBuilt("DrawPointLabel"); }
void DrawWorldRect(const TExtentsRecord&) { NotBuilt("DrawWorldRect"); }
void DrawWorldFrame(const TVectorRecord&, const TVectorRecord&, int, int, int, int) { NotBuilt("DrawWorldFrame"); }
void DrawGridRowSpan(float, float, int, int, int) { NotBuilt("DrawGridRowSpan"); }
void DrawGridDot(int, int) { NotBuilt("DrawGridDot"); }
int LayerColor(int) { NotBuilt("LayerColor"); return {}; }
int LayerTextColor(int) { NotBuilt("LayerTextColor"); return {}; }
int ColorIndexOfRGB(TColor) { NotBuilt("ColorIndexOfRGB"); return {}; }
int ColorIndexOfRecord(const TVectorRecord&) { NotBuilt("ColorIndexOfRecord"); return {}; }
