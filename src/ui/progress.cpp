#include "ui/progress.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "platform/window.h"
#include "ui/drawing.h"
#include "ui/soft_cursor.h"
#include "ui/world_view.h"

constinit bool ProgressDisplayOn = true;

namespace {

constexpr int BarWidth = 175, BarHeight = 14;
constexpr int BarColor = ColorRed;

struct TProgress {
    int total = 0;                             // fills the bar
    int position = 0;                          // pixel up to which it is drawn
    int ticks = 0;
};
constinit TProgress Progress;

int BarLeft() { return ScreenMaxX - BarWidth; }
int BarBottom() { return ReadoutTop + 15; }
TColor BackColor() { return LightenRGB(ColorScheme.Bar, 10); }

int PixelOf(double value, double total)
{
    return std::min(int(std::lrint(std::clamp(value / total, 0.0, 1.0) * BarWidth)) + BarLeft(), ScreenMaxX);
}

void FillBar(int x1, int x2, int color)
{
    SetFillStyle(1, color);
    DrawRect(x1, BarBottom() - BarHeight, x2, BarBottom());
}

void ClearBarFrom(int x) { FillRectRGB(x, BarBottom() - BarHeight, ScreenMaxX, BarBottom(), BackColor()); }

void WritePercent(double value)
{
    const int percent = std::min(int(std::lrint(value / Progress.total * 100)), 100);
    SetTextJustify(1, 2);
    SetPenColor(ColorBlack);
    DrawTextXY(BarLeft() + BarWidth / 2, BarBottom() - 11, std::to_string(percent) + '%');
    SetTextJustify(0, 2);
    SetCopyMode();
}

}  // namespace

void ClearProgressBox() { FillRectRGB(ScreenMaxX - BarWidth, ReadoutTop, ScreenMaxX, ReadoutTop + 16, BackColor()); }

void ProgressStart(int total)
{
    HideSoftCursor();
    ClearProgressBox();
    SetDrawMode(CopyMode, BarColor);
    DrawRectOutline(ScreenMaxX - BarWidth, ReadoutTop + 16, ScreenMaxX, ReadoutTop);
    Progress.total = std::max(total, 1);
    Progress.position = BarLeft();
    Progress.ticks = 0;
    Present();
}

void ProgressStartIfOn(int total)
{
    if (ProgressDisplayOn) ProgressStart(total);
}

void ProgressStep(int current)
{
    if (!ProgressDisplayOn || Progress.total <= 0) return;
    const int x = PixelOf(current, Progress.total);
    if (x <= Progress.position) return;
    FillBar(Progress.position, x, BarColor);
    Progress.position = x;
    Present();                                 // whoever calculates doesn't look after the window
}

void ProgressUpdate(int current)
{
    if (!ProgressDisplayOn || Progress.total <= 0) return;
    const int x = PixelOf(current, Progress.total);
    if (x <= Progress.position) return;
    ClearBarFrom(x);
    FillBar(BarLeft(), x, BarColor);
    WritePercent(current);
    Progress.position = x;
    Present();                                 // whoever calculates doesn't look after the window
}

void ProgressTick()
{
    if (!ProgressDisplayOn || Progress.total <= 0 || ++Progress.ticks % Progress.total != 0) return;
    Progress.ticks = 0;
    if (++Progress.position >= ScreenMaxX) Progress.position = ScreenMaxX - BarWidth + 1;
    SetDrawMode(XorMode, XorColor);
    DrawLine(Progress.position, BarBottom(), Progress.position, BarBottom() - BarHeight);
    SetCopyMode();
}

// --- texts on cells ------------------------------------------------------------------------------

namespace {

struct TSymbol { char code; uint8_t rows[7]; };
constexpr TSymbol Symbols[] = {                // one bit a pixel
    {1, {0, 0, 0, 0, 0, 0, 0xFF}},
    {4, {0x1C, 0x2C, 0xCC, 0xCC, 0xCC, 0xD0, 0xE0}},
    {8, {0x58, 0x64, 0x44, 0x44, 0x44, 0, 0x7C}},
    {15, {0x1E, 0x12, 0x18, 0x10, 0x30, 0x50, 0xF0}},
    {19, {0xC6, 0xC6, 0xC6, 0xC6, 0xC6, 0xC6, 0xC6}},
    {21, {0x10, 0x30, 0x7F, 0xFF, 0x7F, 0x30, 0x10}},
    {24, {0x10, 0x38, 0x7C, 0x10, 0x10, 0x10, 0x10}},
    {25, {0x10, 0x10, 0x10, 0x10, 0x7C, 0x38, 0x10}},
    {26, {0x08, 0x0C, 0xFE, 0x0C, 0x08}},
    {27, {0x20, 0x60, 0xFE, 0x60, 0x20}},
    {29, {0x28, 0x6C, 0xFE, 0x6C, 0x28}},
    {30, {0x10, 0x38, 0x7C, 0xFE}},
    {31, {0, 0, 0, 0xFE, 0x7C, 0x38, 0x10}},
};

void DrawSymbol(int x, int y, char code)
{
    const auto* symbol = std::ranges::find(Symbols, code, &TSymbol::code);
    if (symbol == std::end(Symbols)) return;
    for (int row = 0; row < 7; row++)
        for (int column = 0; column < 8; column++)
            if (symbol->rows[row] >> (7 - column) & 1) PutGreyPixel(x + column, y + row, 12);
}

}  // namespace

void DrawCellText(int x, int y, std::string_view text)
{
    for (const char character : text) {
        if (character == '_') DrawLine(x + 1, y + 8, x + 8, y + 8);
        else if (uint8_t(character) >= 32) DrawChar(x, y, character);
        else DrawSymbol(x, y, character);
        x += 8;
    }
}

void CellText(int column, int row, std::string_view text, int background, int foreground, bool inverted)
{
    SetPenColor(inverted ? background : foreground);
    DrawCellText(8 * column, 16 * row + 5, text);
    PenUp = true;
    SetCopyMode();
}

void CellLabel(int column, int row, std::string_view text, int background, int foreground, bool inverted)
{
    if (text.empty()) return;
    const int color = inverted ? foreground : background;
    CellBoxRGB(column, row, int(text.size()), color == ColorLightGrey ? ColorScheme.Highlight : ColorOfIndex(color));
    CellText(column, row, text, background, foreground, inverted);
}

void CellLabelPlain(int column, int row, std::string_view text, int background, int foreground) { CellLabel(column, row, text, background, foreground, false); }

void CellBoxRGB(int column, int row, int length, TColor color) { FillRectRGB(8 * column, 16 * row + 2, 8 * (column + length) - 1, 16 * row + 17, color); }

void CellTextRGB(int column, int row, std::string_view text, TColor background, TColor foreground, bool inverted)
{
    SetPenTextRGB(inverted ? background : foreground);
    DrawCellText(8 * column, 16 * row + 5, text);
    PenUp = true;
    SetCopyMode();
}

void CellLabelRGB(int column, int row, std::string_view text, TColor background, TColor foreground, bool inverted)
{
    if (text.empty()) return;
    CellBoxRGB(column, row, int(text.size()), inverted ? foreground : background);
    CellTextRGB(column, row, text, background, foreground, inverted);
}
