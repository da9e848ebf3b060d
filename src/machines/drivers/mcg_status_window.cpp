#include "machines/drivers/mcg_status_window.h"

#include <utility>

#include "platform/text.h"
#include "ui/drawing.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/popup_window.h"

namespace {

constexpr struct { TMcgFlag flag; std::string_view set, clear; } Lamps[] = {
    {McgTransfer, "Übertrag. ein"_t, "Übertrag. aus"_t},
    {McgSpindle, "Spindel ein", "Spindel aus"},
    {McgMainOutput, "Entspann. ein", "Entspann. aus"},
    {McgFlap, "WW-Klappe auf", "WW-Klappe zu"},
    {McgJoystick, "Joy-Stick ein", "Joy-Stick aus"},
    {McgSpray, "Sprühen ein"_t, "Sprühen aus"_t},
    {McgSuction, "Absaugung ein", "Absaugung aus"},
    {McgMeasuring, "Messfahrt akt", "Messfahrt aus"},
    {McgWaiting, "Warte auf MCG", "MCG bereit"},
};
constexpr std::string_view Channels[] = {"Poti Z", "Poti A", "Poti E1", "Poti E2"};
constexpr int Width = 176, TitleHeight = 32, LineHeight = 16;

std::unique_ptr<TPopupWindowRecord> Window;
constinit int ShownFlags = 0;

void DrawLamp(int x, int y, int size, bool lit) { FillRectRGB(x, y, x + size - 1, y + size - 1, lit ? RgbColor(220, 50, 40) : RgbColor(170, 178, 186)); }

void DrawLamps()
{
    const int left = Window->X1 + 12, channel = ShownFlags & McgChannelBits;
    int y = Window->Y1 + TitleHeight;
    FillRectRGB(Window->X1 + 4, y - 4, Window->X2 - 4, Window->Y2 - 4, ColorScheme.Window2);
    SetPenColor(ColorBlack);
    for (const auto& lamp : Lamps) {
        DrawLamp(left, y, 11, ShownFlags & lamp.flag);
        DrawTextDialogFont(left + 20, y + 1, ShownFlags & lamp.flag ? lamp.set : lamp.clear);
        y += LineHeight;
    }
    for (int i = 0; i < 4; i++) DrawLamp(left + i % 2 * 6, y + i / 2 * 6, 5, i == channel);
    DrawTextDialogFont(left + 20, y + 1, Channels[channel]);
}

void Draw()
{
    DrawWindowBoxStd(Window->X1, Window->Y1, Window->X2, Window->Y2, "MCG-Übertragung"_t);
    DrawLamps();
}

}  // namespace

void OpenMcgStatusWindow()
{
    constexpr int height = TitleHeight + int(std::size(Lamps) + 1) * LineHeight + 6;
    Window = std::make_unique<TPopupWindowRecord>(ScreenMaxX - Width, ScreenMaxX, ScreenMaxY - height, ScreenMaxY);
    ShownFlags = 0;
    OpenPopupWindowSlot(Draw, *Window);
    Draw();
}

void UpdateMcgStatusWindow(int flags)
{
    if (!Window || std::exchange(ShownFlags, flags) == flags) return;
    HideSoftCursor();
    DrawLamps();
}

void CloseMcgStatusWindow() { Window.reset(); }
