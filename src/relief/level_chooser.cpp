#include "relief/level_chooser.h"

#include <algorithm>
#include <cmath>
#include <utility>
#include <vector>

#include "relief/dialog/panel.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/palettes.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/popup_window.h"
#include "ui/widgets/spin_box.h"
#include "ui/world_view.h"

namespace {

constexpr int WindowWidth = 176, FirstRow = 5;

// As the relief shows that height.
int ColorOfLevel(float level, const TReliefHeader& header)
{
    const double raw = RawOfLevel(header, level) - header.RawMin;
    const double index = std::nearbyint(raw * double(ShadeScale(header.RawMax, header.RawMin))) + ShadeOffset;
    return int(std::clamp(index, double(ShadeOffset), double(PaletteSize)));
}

void DrawLimits(const TPopupWindowRecord& window, TLevelLimits limits, const TReliefHeader& header)
{
    DrawWindowBoxStd(window.X1, window.Y1, window.X2, window.Y2, "");
    int y = window.Y1 + 6;
    for (const auto& [name, level] : {std::pair{"Max=", limits.max}, {"Min=", limits.min}}) {
        const TColor ground = ColorOfIndex(ColorOfLevel(level, header));
        const bool bright = RedOf(ground) * 3 + GreenOf(ground) * 6 + BlueOf(ground) > 1280;
        FillRectRGB(window.X1 + 6, y, window.X2 - 6, y + 19, ground);
        SetPenColor(bright ? ColorBlack : ColorWhite);
        DrawTextDialogFont(window.X1 + 12, y + 4, name);
        const auto value = RealToText(0, 3, level);
        DrawTextDialogFont(window.X2 - 12 - TextWidthDialogFont(value), y + 4, value);
        y += 20;
    }
}

void ZoomRelief()
{
    ZoomAtCursor(std::exchange(WheelDelta, 0) > 0);
    CursorWorldPos = ScreenToWorld(CursorX = MouseX, CursorY = MouseY);
    if (UiInterrupt == InterruptRedrawn) UiInterrupt = 0;
}

}  // namespace

std::optional<float> ChooseReliefLevel(float level, TLevelLimits limits, const TReliefHeader& header, TReliefLevelMark mark)
{
    const TModalScreen modal(false);
    const TBlankSidePanel blank;
    const auto title = GetProgramText(1736, -20);
    const int column = (ScreenMaxX - WindowWidth) / 8;
    std::vector values{TMultiSpinEntry{.Caption = title, .Value = level, .Min = limits.min, .Max = limits.max, .Step = std::abs(limits.max - limits.min) / 50}};
    const float& chosen = values[0].Value;
    TPopupWindowRecord window;
    LayOutMultiSpinWindow(column, column, FirstRow, values, window, title);
    TPopupWindowRecord legend(window.X1, window.X2, window.Y2 + 2, window.Y2 + 54);
    OpenPopupWindowSlot([&] { DrawLimits(legend, limits, header); }, legend);

    DrawReliefAtLevel(chosen, mark);
    for (;;) {
        const float before = chosen;
        DrawLimits(legend, limits, header);            // the relief reaches under its edge
        DrawMultiSpinWindow(values, window, title);
        const int code = RunMultiSpinWindow(values);
        ClosePopupWindowSlot(window);
        if (code == LeaveCancel) return {};
        if (code != LeaveNone) return chosen;
        const bool zooms = WheelDelta != 0;
        if (zooms) ZoomRelief();
        if (zooms || chosen != before) DrawReliefAtLevel(chosen, mark);
    }
}

std::optional<double> ChooseRawLevel(float share, TReliefLevelMark mark)
{
    const auto header = ReadCurrentReliefHeader();
    const TLevelLimits limits{LevelOfRaw(header, header.RawMin), LevelOfRaw(header, header.RawMax)};
    const auto level = ChooseReliefLevel(std::lerp(limits.min, limits.max, share), limits, header, mark);
    if (!level) return {};
    return std::clamp<double>((double(*level) - LevelOfRaw(header, 0)) / header.ZFactor, header.RawMin, header.RawMax);
}
