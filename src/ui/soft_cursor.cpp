#include "ui/soft_cursor.h"

#include <array>
#include <cmath>
#include <vector>

#include "platform/window.h"
#include "ui/drawing.h"
#include "ui/screen_regions.h"

constinit uint8_t CursorKind = CursorArrow, PrevCursorKind = 255, DefaultCursorKind = CursorArrow;
constinit bool CursorBusy = false;
constinit uint16_t CrosshairPattern = SolidLine;
constinit bool CursorShown = false;
constinit int CursorX = 0, CursorY = 0;
constinit int CursorBoxHalfX = 0, CursorBoxHalfY = 0;
constinit int CursorBoxHalf = 0;
constinit float ToolRadiusMM = 0;
constinit int ToolRadiusPx = 0;

namespace {

constexpr int ReachIntoRulers = 14;
constexpr int SmallestToolCircle = 4;          // pixels; smaller ones would only hide the centre

std::array<TPixel, 41> ToolCircle;              // closed

// What was drawn last, so that it goes away again whatever has changed since: zoom, kind or work area.
struct TStroke {
    std::vector<TPixel> points;
    int pattern = SolidLine;
};
std::vector<TStroke> Drawn;
int DrawnColor = 0;

void ToggleDrawn()
{
    const TDrawOn window(ScreenCanvas());
    const TViewport before = CurrentViewport();
    ResetViewport();
    SetDrawMode(XorMode, DrawnColor);
    for (const TStroke& stroke : Drawn) {
        SetLineStyle(stroke.pattern == SolidLine ? 0 : 4, stroke.pattern, 1);
        ScreenPolyline(stroke.points);
    }
    SetViewport(before);
}

void AddSquare(int x, int y, int halfWidth, int halfHeight)
{
    const int left = x - halfWidth, top = y - halfHeight, right = x + halfWidth, bottom = y + halfHeight;
    Drawn.push_back({{{left, top}, {right, top}, {right, bottom}, {left, bottom}, {left, top}}});
}

void AddToolOutline(int x, int y)
{
    if (ToolRadiusPx > SmallestToolCircle) {
        TStroke& circle = Drawn.emplace_back();
        for (const TPixel& point : ToolCircle) circle.points.push_back({x + point.x, y + point.y});
    }
    if (CursorBoxHalf > 0) AddSquare(x, y, CursorBoxHalf, CursorBoxHalf);
}

void AddCrosshair(int x, int y)
{
    const int pattern = CursorKind == CursorCrosshair ? CrosshairPattern : SolidLine;
    Drawn.push_back({{{WorkLeft - ReachIntoRulers, y}, {WorkRight, y}}, pattern});
    Drawn.push_back({{{x, WorkTop - ReachIntoRulers}, {x, ScreenMaxY}}, pattern});
}

void AddArrow(int x, int y)
{
    constexpr struct { int row, from, to; } strokes[] = {
        {1, 0, 0}, {2, 0, 1}, {3, 0, 2}, {4, 0, 3}, {5, 0, 3}, {6, 0, 4}, {7, 0, 5}, {8, 0, 6}, {9, 0, 7}, {10, 0, 8}, {11, 0, 9}, {12, 0, 10},
        {13, 0, 6}, {14, 0, 2}, {15, 0, 1}, {16, 0, 0},
        {14, 5, 6}, {15, 5, 6}, {16, 5, 6}, {17, 6, 7}, {18, 6, 7}, {19, 7, 8}, {20, 7, 8}, {21, 8, 9}, {22, 8, 9},
    };
    for (const auto& stroke : strokes) Drawn.push_back({{{x + stroke.from, y + stroke.row}, {x + stroke.to + 1, y + stroke.row}}});
}

void ChoosePointer(bool crosshair)
{
    const int kind = CursorKind & 127;
    if (crosshair || kind == CursorNone || kind == CursorDrawnArrow) return SetPointer(TPointer::Hidden);
    if (kind <= CursorSolidCrosshair) return SetPointerByBusy();
    if (CursorKind == PrevCursorKind) return;
    if (kind == CursorArrow) SetPointerByBusy();
    else if (kind >= CursorCross && kind < CursorRelief) SetPointer(TPointer::Cross);
    else if (kind == CursorRelief) SetPointer(TPointer::Relief);
    else if (kind == CursorHelp) SetPointer(TPointer::Help);
}

}  // namespace

void DrawSoftCursor(int x, int y)
{
    const int kind = CursorKind & 127;
    Drawn.clear();
    DrawnColor = XorColorIndex;
    const bool aims = kind <= CursorSolidCrosshair && x <= WorkRight && y >= WorkTop - ReachIntoRulers;    // panels and bars get the arrow
    const bool crosshair = aims && CrosshairPattern != DashedLine;
    if (crosshair) AddCrosshair(x, y);
    if (aims) AddToolOutline(x, y);
    if (kind == CursorBox) AddSquare(x, y, CursorBoxHalfX, CursorBoxHalfY);
    if (kind == CursorDrawnArrow) AddArrow(x, y);
    if (!Drawn.empty()) ToggleDrawn();
    ChoosePointer(crosshair);
    CursorShown = true;
    PrevCursorKind = CursorKind;
}

void HideSoftCursor()
{
    if (CursorShown && !Drawn.empty()) ToggleDrawn();
    Drawn.clear();
    CursorShown = false;
}

void BuildToolCircleTable()
{
    constexpr double turn = 2 * 3.14159265358979;
    for (size_t i = 0; i < ToolCircle.size(); i++) {
        const double angle = turn * double(i) / double(ToolCircle.size() - 1);
        ToolCircle[i] = {int(std::lrint(std::cos(angle) * ToolRadiusPx)), int(std::lrint(std::sin(angle) * ToolRadiusPx))};
    }
}

void SetPointerByBusy() { SetPointer(CursorBusy ? TPointer::Busy : TPointer::Arrow); }
