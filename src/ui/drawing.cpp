#include "ui/drawing.h"

#include "shell/services/not_built.h"

constinit int CurrentColorIndex{};
constinit int XorColorIndex{};
constinit int PolygonColorIndex{};
constinit int PaletteSize{};

Canvas& DrawingTarget() { static Canvas canvas; NotBuilt("DrawingTarget"); return canvas; }
void SetViewport(int, int, int, int) { NotBuilt("SetViewport"); }
void ResetViewport() { NotBuilt("ResetViewport"); }
void SetWorkAreaViewport() { NotBuilt("SetWorkAreaViewport"); }
void IntersectClip(int, int, int, int) { NotBuilt("IntersectClip"); }
TColor ColorOfIndex(int) { NotBuilt("ColorOfIndex"); return {}; }
void SetPenColor(int) { NotBuilt("SetPenColor"); }
void SetPenColorOnly(int) { NotBuilt("SetPenColorOnly"); }
void SetPenRGB(TColor) { NotBuilt("SetPenRGB"); }
void SetPenTextRGB(TColor) { NotBuilt("SetPenTextRGB"); }
void SetPenWidthRGB(int, TColor) { NotBuilt("SetPenWidthRGB"); }
void SetROP(int) { NotBuilt("SetROP"); }
void SetCopyMode() { NotBuilt("SetCopyMode"); }
void SetDrawMode(int, int) { NotBuilt("SetDrawMode"); }
void SetFillStyle(int, int) { NotBuilt("SetFillStyle"); }
void SetFillRGB(TColor) { NotBuilt("SetFillRGB"); }
void SetLineStyle(int, int, int) { NotBuilt("SetLineStyle"); }
void SetSolidLine() { NotBuilt("SetSolidLine"); }
void SetTextJustify(int, int) { NotBuilt("SetTextJustify"); }
void SetTextAngle(int) { NotBuilt("SetTextAngle"); }
TColor LightenRGB(TColor, int) { NotBuilt("LightenRGB"); return {}; }
void ScreenMoveTo(int, int) { NotBuilt("ScreenMoveTo"); }
void ScreenLineTo(int, int) { NotBuilt("ScreenLineTo"); }
void DrawLine(int, int, int, int) { NotBuilt("DrawLine"); }
void DrawRectOutline(int, int, int, int) { NotBuilt("DrawRectOutline"); }
void DrawRect(int, int, int, int) { NotBuilt("DrawRect"); }
void FillRectRGB(int, int, int, int, TColor) { NotBuilt("FillRectRGB"); }
void DrawEllipse(int, int, int, int) { NotBuilt("DrawEllipse"); }
void DrawEllipseOutline(int, int, int, int) { NotBuilt("DrawEllipseOutline"); }
void ScreenPolygon(std::span<const Point>) { NotBuilt("ScreenPolygon"); }
void ScreenPolyline(std::span<const Point>) { NotBuilt("ScreenPolyline"); }
void SetPixelIndex(int, int, int) { NotBuilt("SetPixelIndex"); }
void PutGreyPixel(int, int, int) { NotBuilt("PutGreyPixel"); }
void PutPixelRGB(int, int, TColor) { NotBuilt("PutPixelRGB"); }
int PixelColorIndex(int, int) { NotBuilt("PixelColorIndex"); return {}; }
void DrawChar(int, int, char) { NotBuilt("DrawChar"); }
void DrawTextXY(int, int, std::string_view) { NotBuilt("DrawTextXY"); }
void DrawTextDialogFont(int, int, std::string_view) { NotBuilt("DrawTextDialogFont"); }
void DrawTextSized(int, int, std::string_view, int, int) { NotBuilt("DrawTextSized"); }
void DrawTextDialogNarrow(int, int, std::string_view) { NotBuilt("DrawTextDialogNarrow"); }
void DrawTextButtonFont(int, int, std::string_view) { NotBuilt("DrawTextButtonFont"); }
void DrawTextHighlighted(int, int, std::string_view) { NotBuilt("DrawTextHighlighted"); }
int TextWidth(std::string_view) { NotBuilt("TextWidth"); return {}; }
int TextWidthDialogFont(std::string_view) { NotBuilt("TextWidthDialogFont"); return {}; }
int TextWidthSized(std::string_view, int, int) { NotBuilt("TextWidthSized"); return {}; }
int TextWidthNarrow(std::string_view) { NotBuilt("TextWidthNarrow"); return {}; }
Canvas SaveScreenRect(int, int, int, int) { NotBuilt("SaveScreenRect"); return {}; }
void DrawBitmapAt(int, int, const Canvas&) { NotBuilt("DrawBitmapAt"); }
void DrawGreyImage(int, int, int, std::span<const uint8_t>) { NotBuilt("DrawGreyImage"); }
void DrawRGBImage(int, int, int, std::span<const TColor>) { NotBuilt("DrawRGBImage"); }
void DimScreen(int) { NotBuilt("DimScreen"); }
void UndimScreen() { NotBuilt("UndimScreen"); }
void ForgetDimmedScreen() { NotBuilt("ForgetDimmedScreen"); }
void SetPaletteColors(std::span<const TPaletteColor>, int) { NotBuilt("SetPaletteColors"); }
TPaletteColor GetPaletteRGB(int) { NotBuilt("GetPaletteRGB"); return {}; }
