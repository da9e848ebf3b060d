#include "machines/drivers/mcg_status_window.h"

#include <utility>

#include "services/program_texts.h"
#include "ui/drawing.h"
#include "ui/icons.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/popup_window.h"

namespace {

constexpr TMcgFlag Lamps[] = {McgTransfer, McgSpindle, McgMainOutput, McgFlap, McgJoystick, McgSpray, McgSuction, McgMeasuring, McgWaiting};
constexpr int FirstLampText = 5910, KnobText = 5928, TitleText = 5929;         // two for each lamp: on, off
constexpr const char* Channels[] = {" Z", " A", " E1", " E2"};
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
    for (int text = FirstLampText; const auto lamp : Lamps) {
        DrawNamedBitmap(left - 2, y - 3, 16, 16, ShownFlags & lamp ? "AktionEin" : "AktionAus");
        DrawTextDialogFont(left + 20, y + 1, GetProgramText(ShownFlags & lamp ? text : text + 1));
        text += 2;
        y += LineHeight;
    }
    for (int i = 0; i < 4; i++) DrawLamp(left + i % 2 * 6, y + i / 2 * 6, 5, i == channel);
    DrawTextDialogFont(left + 20, y + 1, GetProgramText(KnobText) + Channels[channel]);
}

void Draw()
{
    DrawWindowBoxStd(Window->X1, Window->Y1, Window->X2, Window->Y2, GetProgramText(TitleText));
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
