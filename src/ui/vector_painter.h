// Paints vector records in the work area, one at a time or a file of them, and the marks that other
// modules put at points of the drawing.
#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <string_view>

#include "services/vector_records.h"
#include "ui/screen_regions.h"

extern int PointMarkers;                   // lines without length: 0 not marked, 1 a pixel, 2 a circle
extern int MaxPolygonPoints;

enum TDrawFileFlags : uint8_t { DrawTravel = 4, KeepPathColors = 8, DrawVertices = 16, KeepLayerColors = 64 };
void DrawVectorFile(std::string_view file, int operation, int colorIndex, uint8_t flags);
void DrawVectorRecord(const TVectorRecord& record);            // the last one wants a FlushPolygonBuffer after it
void DrawVectorRecordPlain(const TVectorRecord& record);
void FlushPolygonBuffer();
void DropPolygonBuffer();
bool CollectingPolygon();
void MarkPolygon(std::span<const TVectorRecord> points);
bool AskExitDrawing();

void DrawPointMarker(int kind, float x, float y);
void DrawPathStartMarker(const TVectorRecord& record);
void DrawSquareMarker(int halfSize, float x, float y);
void DrawRecordSquareMarker(const TVectorRecord& record, int halfSize);
void DrawCrossMarker(int x, int y, int colorIndex);            // at a pixel
void DrawArrowHead(const TVectorRecord& from, const TVectorRecord& to, float unitsInView = 180);     // two units long
void DrawWorldLabel(std::string_view text, int colorIndex, int mode, float x, float y);
void DrawPointLabel(std::string_view text, int colorIndex, float x, float y);
void DrawWorldRect(const TExtentsRecord& box);
// style 1 one outline, 2 another outside it, 3 another inside too
void DrawWorldFrame(const TVectorRecord& p1, const TVectorRecord& p2, int pattern, int style, int operation, int colorIndex);

int LayerColor(int layer);
int LayerTextColor(int layer);
int ColorIndexOfRGB(TColor color);
int ColorIndexOfRecord(const TVectorRecord& record);
