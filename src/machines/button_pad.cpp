#include "machines/button_pad.h"

#include <algorithm>
#include <utility>

#include "platform/clock.h"
#include "services/current_command.h"
#include "services/logged_files.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/buttons.h"
#include "ui/world_view.h"

namespace {

bool StillHeldAfter(uint32_t milliseconds)
{
    for (const uint32_t start = TickCount(); PollMouse() == MouseLeft;)
        if (TickCount() - start >= milliseconds) return true;
    return false;
}

}  // namespace

float JogStepSize(int index)
{
    constexpr float steps[] = {0.01f, 0.02f, 0.05f, 0.1f, 0.2f, 0.5f, 1, 2, 5, 10, 20, 50, 100, 200, 500, 1000};
    return steps[std::clamp(index, 0, LargestStep)];
}

TScreenRegion PadPlace(int x, int y, int width, int height, bool available) { return {available, x, y, x + width, y + height}; }

TButtonPad::TButtonPad(std::string_view caption, int width, int height, int room)
    : windowTitle(caption), window(ScreenMaxX - width, ScreenMaxX, TopBarHeight + room, TopBarHeight + room + height)
{
}

TScreenRegion TButtonPad::OnScreen(const TScreenRegion& place) const
{
    return {place.Used, window.X1 + place.x1, window.Y1 + place.y1, window.X1 + place.x2, window.Y1 + place.y2};
}

void TButtonPad::Draw()
{
    HideSoftCursor();
    DrawWindowBoxStd(window.X1, window.Y1, window.X2, window.Y2, windowTitle);
    FillRectRGB(window.X1 + 4, window.Y1 + 28, window.X2 - 4, window.Y2 - 4, ColorScheme.Window2);
    DrawContents();
    for (const auto& button : Buttons()) {
        const auto place = OnScreen(button.Place);
        if (place.Used) DrawButton(button.Caption, button.Icon, place, ColorLightGrey, ColorBlack, button.Sunken ? ButtonSunken : ButtonRaised);
        else DrawButton(button.Caption, "", place, ColorLightGrey, ColorGrey, ButtonFlat);
    }
}

void TButtonPad::DrawStepGauge(const TScreenRegion& place, int step, int largest) const
{
    const auto box = OnScreen(place);
    const auto text = RealToText(0, 3, JogStepSize(step)) + " mm";
    FillRectRGB(box.x1, box.y1, box.x2 - 1, box.y2 - 1, 0xFFFFFF);
    FillRectRGB(box.x1, box.y2 - 5, box.x1 + int(float(box.x2 - box.x1 - 1) * JogStepSize(step) / JogStepSize(largest)), box.y2 - 1, AccentColor);
    DrawSunkenFrame(box.x1, box.y1, box.x2 - 1, box.y2 - 1);
    SetPenColor(ColorBlack);
    DrawTextDialogFont((box.x1 + box.x2 - TextWidthDialogFont(text)) / 2, box.y1 + 7, text);
}

void TButtonPad::AddStepButtons(std::vector<TPadButton>& buttons, const TScreenRegion& gauge, std::function<void(int)> change) const
{
    constexpr int width = 28;
    const int height = gauge.y2 - gauge.y1;
    buttons.push_back({PadPlace(gauge.x1 - width - 2, gauge.y1, width, height, gauge.Used), " ", "StepMinus", [=] { change(-1); }, true});
    buttons.push_back({PadPlace(gauge.x2 + 2, gauge.y1, width, height, gauge.Used), " ", "StepPlus", [=] { change(1); }, true});
}

void TButtonPad::DrawFocus(const TScreenRegion& place) const
{
    const auto box = OnScreen(place);
    SetPenRGB(AccentColor);
    DrawRectOutline(box.x1 - 3, box.y1 - 3, box.x2 + 2, box.y2 + 2);
}

bool TButtonPad::Cancels()
{
    return AskYesNoText(QuestionStop);
}

// A held button acts once, again after a while, and then quickly.
void TButtonPad::Click()
{
    constexpr uint32_t firstPause = 800, laterPause = 50;
    const auto buttons = Buttons();
    const auto button = std::ranges::find_if(buttons, [&](const TPadButton& b) { return b.Place.Used && OnScreen(b.Place).Contains(CursorX, CursorY); });
    if (button == buttons.end()) return;
    if (!button->Repeats) WaitMouseRelease();
    for (uint32_t pause = firstPause;; pause = laterPause) {
        button->Press();
        Draw();
        if (!button->Repeats) return;
        DrawButton(button->Caption, button->Icon, OnScreen(button->Place), ColorLightGrey, ColorBlack, ButtonSunken);
        if (!StillHeldAfter(pause)) return Draw();
    }
}

bool TButtonPad::Run()
{
    const int errorBefore = ErrorCode;
    OpenPopupWindowSlot([this] { Draw(); }, window);
    Draw();
    WaitMouseRelease();
    while (!wasAccepted && !wasCancelled && !CloseRequested) {
        TrackCursorQuiet();
        const bool isKey = LastKey != NoKey;  // Enter, J and Y arrive as clicks too, and the arrow under the pointer would move the machine
        if (MouseState() == MouseLeft && !isKey) Click();
        else if (MouseState() == MouseRight && !CloseRequested) Cancel();
        else HandleKey();
    }
    WaitMouseRelease();
    ErrorCode = errorBefore;                  // Esc sets it, whatever the user then answers
    ClosePopupWindowSlot(window);
    return wasAccepted;
}
