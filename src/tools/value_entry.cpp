#include "tools/value_entry.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "services/number_format.h"
#include "services/program_texts.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/text_line.h"
#include "ui/widgets/popup_window.h"
#include "ui/widgets/spin_box.h"

// --- the slider -----------------------------------------------------------------------------------

namespace {

constexpr TColor TrackColor = RgbColor(200, 205, 210);
constexpr int ValueCells = 8;

class TSlider {
public:
    TSlider(int x, int y, int width, int height, float& sliderValue, float sliderStep, const TSliderRange& sliderRange, std::string_view sliderCaption);
    int Run();

private:
    TPopupWindowRecord window;
    float& value;
    float step;
    const TSliderRange& range;
    std::string_view caption;

    TScreenRegion Area() const { return {true, window.X1 + 8, window.Y1 + 4, window.X2 - 8, window.Y2 - 4}; }
    TFieldPlace ValuePlace() const { return {(window.X2 - 8) / 8 - ValueCells, (window.Y1 + 13) / 16, ValueCells, true}; }
    bool OverValue() const;
    void Draw();
    void DrawKnob(int left, int right, int y) const;
    void SetFromPointer();
    int Type();
    int Step();
};

TSlider::TSlider(int x, int y, int width, int height, float& sliderValue, float sliderStep, const TSliderRange& sliderRange, std::string_view sliderCaption)
    : value(sliderValue), step(sliderStep), range(sliderRange), caption(sliderCaption)
{
    const int top = std::min(y, ScreenMaxY - height - 16);
    window.X1 = x, window.X2 = x + width + 16;
    window.Y1 = top, window.Y2 = top + height + 16;
}

bool TSlider::OverValue() const
{
    const auto place = ValuePlace();
    return MouseX >= place.Column * 8 && MouseX < (place.Column + place.Width) * 8 && MouseY / 16 == place.Row;
}

void TSlider::Draw()
{
    HideSoftCursor();
    DrawWindowBox(window.X1, window.Y1, window.X2, window.Y2, "", BoxWindow2);
    const auto area = Area();
    const auto place = ValuePlace();
    SetPenTextRGB(0);
    DrawTextDialogFont(area.x1, place.Row * 16 + TextInRow, caption);
    DrawFieldText(place, TrimLeadingBlanks(RealToText(ValueCells, 3, value)));
    const int y = place.Row * 16 + 28;
    FillRectRGB(area.x1, y, area.x2, y + 3, TrackColor);
    DrawKnob(area.x1, area.x2, y);
    const auto end = RealToText(0, 3, range.End);
    SetPenTextRGB(RgbColor(110, 110, 110));
    DrawTextDialogFont(area.x1, y + 12, RealToText(0, 3, range.Start));
    DrawTextDialogFont(area.x2 - TextWidthDialogFont(end), y + 12, end);
}

void TSlider::DrawKnob(int left, int right, int y) const
{
    constexpr int half = 4;
    const float part = range.End == range.Start ? 0 : (value - range.Start) / (range.End - range.Start);
    const int x = std::clamp(left + int(std::lround(float(right - left) * std::clamp(part, 0.0f, 1.0f))), left + half, right - half);
    FillRectRGB(left, y, x, y + 3, AccentColor);
    FillRectRGB(x - half, y - 5, x + half, y + 8, AccentColor);
}

void TSlider::SetFromPointer()
{
    const auto area = Area();
    const float part = float(std::clamp(MouseX, area.x1, area.x2) - area.x1) / float(area.x2 - area.x1);
    value = std::clamp(std::nearbyint((range.Start + part * (range.End - range.Start)) / step) * step, range.Min, range.Max);
}

int TSlider::Type()
{
    const auto place = ValuePlace();
    const int code = EditRealFieldClamped(value, place.Column, place.Row, range.Max, range.Min, 3);
    return MouseState() == MouseLeft ? int(LeaveNone) : code;              // a click elsewhere goes on with the slider
}

int TSlider::Step()
{
    const auto input = ReadFieldInput();
    if (ApplyWheelStep(value, step)) value = std::clamp(value, range.Min, range.Max);
    if (input.Mouse == MouseLeft) {
        if (OverValue()) return Type();
        if (Area().Contains(MouseX, MouseY)) SetFromPointer();
        return LeaveNone;
    }
    if (!input.Extended && input.Key > 0 && std::string_view("+,-.0123456789").find(char(input.Key)) != std::string_view::npos) {
        std::string typed(1, char(input.Key));         // comes before what was typed since
        while (KeyWaiting()) typed += char(ReadKeyCode());
        for (const char key : typed) PushKey(uint8_t(key));
        return Type();
    }
    if (input.Extended && input.Key == KeyF1) return LeaveCancel;
    const int code = LeavingCodeOf(input);
    return code == LeaveNext || code == LeaveCancel || code == LeaveMiddle ? code : int(LeaveNone);
}

int TSlider::Run()
{
    const TFreshInput fresh;
    const TModalScreen modal(false);
    OpenPopupWindowSlot([this] { Draw(); }, window);
    WaitMouseRelease();
    ClearWheelStep();
    Draw();
    int code = LeaveNone;
    while (code == LeaveNone) {
        const float before = value;
        code = Step();
        if (value != before) Draw();
    }
    ClosePopupWindowSlot(window);
    WaitMouseRelease();
    return code;
}

int EnterAtRightEdge(int row, std::string_view caption, float& value, float step, const TSliderRange& range)
{
    constexpr int width = 176;
    return EnterSliderValue(ScreenMaxX + 1 - width - 16, (row + WorkTop / 16) * 16 + 9, width, value, step, range, caption);
}

void EnterUntilDone(int row, std::string_view caption, float& value, float step, float min, float max)
{
    while (EnterAtRightEdge(row, caption, value, step, {min, max, min, max}) > LeaveCancel) {}
}

}  // namespace

int EnterSliderValue(int x, int y, int width, float& value, float step, const TSliderRange& range, std::string_view caption, int height)
{
    return TSlider(x, y, width, height, value, step, range, caption).Run();
}

void EnterToolValue(int row, std::string_view caption, float& value, float min, float max) { EnterUntilDone(row, caption, value, 0.1f, min, max); }
void EnterCoarseValue(int row, std::string_view caption, float& value, float min, float max) { EnterUntilDone(row, caption, value, 1, min, max); }

int EnterValueInRange(int row, std::string_view caption, float& value, const TSliderRange& range)
{
    return EnterAtRightEdge(row, caption, value, 0.1f, range);
}

// --- a line of text -------------------------------------------------------------------------------

namespace {

class TTextPopup {
public:
    explicit TTextPopup(const TTextEntry& textEntry);
    int Run(std::string& text);

private:
    const TTextEntry& entry;
    TPopupWindowRecord window;
    TScreenRegion ok, cancel;

    void Draw();
    int Edit(std::string& text);
};

TTextPopup::TTextPopup(const TTextEntry& textEntry) : entry(textEntry)
{
    constexpr int height = 70, titleButtons = 60;
    const int anchor = entry.Anchor >= 1 && entry.Anchor <= 9 ? entry.Anchor - 1 : 4;
    const int width = std::max((entry.Width + 2) * 8, TextWidthDialogFont(entry.Caption) + titleButtons);
    window.X1 = (WorkLeft + (WorkRight - WorkLeft - width) * (anchor % 3) / 2) / 8 * 8;
    window.Y1 = (WorkTop + (WorkBottom - WorkTop - height) * (anchor / 3) / 2) / 16 * 16;
    window.X2 = window.X1 + width;
    window.Y2 = window.Y1 + height;
    window.CellAligned = true;
}

void TTextPopup::Draw()
{
    HideSoftCursor();
    OpenOkCancelBoxAt(window.X1, window.Y1, window.X2, window.Y2, entry.Caption, ok, cancel);
    SetPenTextRGB(0);
    DrawTextDialogFont(window.X1 + 8, window.Y1 + 33, entry.Prompt);
}

int TTextPopup::Edit(std::string& text)
{
    const int code = EditTextField(window.X1 / 8 + 1, window.Y1 / 16 + 3, entry.Width, entry.Kind, text);
    if (MouseState() != MouseLeft) return code;
    if (ok.Contains(MouseX, MouseY)) return LeaveNext;
    if (cancel.Contains(MouseX, MouseY)) return LeaveCancel;
    if (DragPopupWindow(window)) Draw();
    return LeaveNone;
}

int TTextPopup::Run(std::string& text)
{
    const auto allowed = [&] { return entry.Allowed.empty() || text.find_first_not_of(entry.Allowed) == std::string::npos; };
    const auto before = text;
    const TModalScreen modal(false);
    OpenPopupWindowSlot([this] { Draw(); }, window);
    Draw();
    int code = LeaveNone;
    while (code != LeaveCancel && (code != LeaveNext || !allowed())) {
        if (code == LeaveNext) AlertSound();
        code = Edit(text);
    }
    if (code == LeaveCancel) text = before;
    ClosePopupWindowSlot(window);
    WaitMouseRelease();
    return code;
}

}  // namespace

int EnterTextPopup(const TTextEntry& entry, std::string& text) { return TTextPopup(entry).Run(text); }

// --- tool numbers ---------------------------------------------------------------------------------

std::optional<TToolNumbers> ParseToolNumbers(std::string_view text)
{
    constexpr std::string_view separators = ", ";
    const auto skip = [&](std::string_view characters) { text.remove_prefix(std::min(text.find_first_not_of(characters), text.size())); };
    TToolNumbers numbers;
    int rangeStart = -1;
    for (skip(separators); !text.empty();) {
        int number = -1;
        const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
        if (error != std::errc{} || number < std::max(rangeStart, 0) || number >= ToolCount) return {};
        for (int i = rangeStart < 0 ? number : rangeStart; i <= number; i++) numbers.set(i);
        text.remove_prefix(end - text.data());
        skip(" ");
        rangeStart = text.starts_with('-') ? number : -1;
        if (rangeStart >= 0) text.remove_prefix(1);
        if (rangeStart >= 0 && text.empty()) return {};
        skip(rangeStart < 0 ? separators : " ");
    }
    if (rangeStart >= 0) return {};
    return numbers;
}

std::optional<TToolNumbers> EnterToolNumberList(std::string_view caption, std::string_view prompt, int width, int anchor)
{
    std::string text;
    const TTextEntry entry{std::string(caption), std::string(prompt), width, anchor, "1234567890-, "};
    if (EnterTextPopup(entry, text) != LeaveNext) return {};
    const auto numbers = ParseToolNumbers(text);
    if (!numbers) InfoBox(GetProgramText(5258));
    return numbers;
}
