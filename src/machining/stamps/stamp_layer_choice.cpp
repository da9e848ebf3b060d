#include "machining/stamps/stamp_layer_choice.h"

#include <algorithm>
#include <array>
#include <utility>

#include "paths/stamp_layers.h"
#include "services/current_command.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/correction_parameters.h"
#include "store/layer_files.h"
#include "store/path_header.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/screen_regions.h"
#include "ui/soft_cursor.h"
#include "ui/text_line.h"
#include "ui/vector_painter.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/choice_field.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/popup_menu.h"

namespace {

constexpr int StampLayerCount = 12, LayersInColumn = 3, Width = 448, Height = 176;

struct TLayerButton {
    std::string label;
    int color = ColorLightGrey;
    bool hasPaths = false;
};

TLayerButton ButtonOf(int layer)
{
    constexpr size_t lookedAt = 500;
    const auto file = WLayerFileName(layer);
    auto records = VectorRecordCount(file) > PathHeaderLength ? ReadVectorFile(file) : TVectorArray{};
    records.resize(std::min(records.size(), lookedAt));
    const auto find = [&](uint8_t kind) { return std::ranges::find(records, kind, &TVectorRecord::kind); };
    const std::string content = records.empty() ? "-" : find(KindLine) != records.end() ? "3D" : "2D";
    const int name = layer == StampClearingLayer ? 1439 : layer == StampProfileLayer ? 1440 : 0;
    return {name ? GetProgramText(name) : content + "  #" + std::to_string(layer),
            find(KindToolCorner) == records.end() ? int(ColorLightGrey) : ColorIndexOfRecord(*find(KindToolCorner)), !records.empty()};
}

// Yes is 0, and so is the first entry of the menu that says what both mean.
constexpr struct TSwitch { uint8_t TCorrectionParams::* field; int caption, title, first, second; } Switches[] = {
    {&TCorrectionParams::LayerChoice1, 671,  1441, 1440, 1442},
    {&TCorrectionParams::LayerChoice2, 1284, 1443, 1444, 1445},
};

class TLayerWindow {
public:
    TLayerWindow();
    bool Run();

    TCorrectionParams params = GetParam(CorrectionBlock);

private:
    TScreenRegion ButtonRegion(int layer) const;
    TFieldPlace PlaceOf(int number) const { return {window.X2 / 8 - 7, window.Y1 / 16 + 8 + number, 5, true}; }
    void Draw();
    void DrawLayer(int layer) const;
    int EditSwitch();
    int HandleClick();

    const TModalScreen modal{false};
    TPopupWindowRecord window;
    TScreenRegion ok, cancel;
    std::array<TLayerButton, StampLayerCount> buttons;
    int current = 0;                          // of the switches
};

TLayerWindow::TLayerWindow()
{
    window.X1 = (ScreenMaxX - Width) / 8 * 8, window.X2 = window.X1 + Width;
    window.Y1 = WorkTop / 16 * 16 + 16, window.Y2 = window.Y1 + Height;
    window.CellAligned = true;
    for (int layer = 0; layer < StampLayerCount; layer++) buttons[layer] = ButtonOf(layer);
}

TScreenRegion TLayerWindow::ButtonRegion(int layer) const
{
    const int x = window.X1 + 10 + 108 * (layer / LayersInColumn), y = window.Y1 + 34 + 24 * (layer % LayersInColumn);
    return {true, x, y, x + 104, y + 22};
}

// One that is taken is pressed in, and has a bar in the colour of its paths.
void TLayerWindow::DrawLayer(int layer) const
{
    const auto& button = buttons[layer];
    const auto region = ButtonRegion(layer);
    const bool taken = params.PathLayers[layer] != 0, shown = taken && button.hasPaths;
    DrawButton(button.label, "", region, shown ? ColorWhite : 0, shown ? ColorBlack : ColorGrey, taken ? ButtonSunken : ButtonRaised);
    if (shown) FillRectRGB(region.x1 + 3, region.y1 + 3, region.x1 + 18, region.y2 - 4, ColorOfIndex(button.color));
}

void TLayerWindow::Draw()
{
    HideSoftCursor();
    DrawOkCancelFrame(window, GetProgramText(920), false, ok, cancel);
    FillRectRGB(window.X1 + 5, window.Y1 + 28, window.X2 - 5, window.Y2 - 5, ColorScheme.Window2);
    for (int layer = 0; layer < StampLayerCount; layer++) DrawLayer(layer);
    SetPenColor(ColorBlack);
    DrawTextDialogFont(window.X1 + 12, window.Y1 + 109, GetProgramText(188));
    DrawEngravedHLine(window.X1 + 5, window.Y1 + 125, window.X2 - 6);
    for (int number = 0; const auto& s : Switches) {
        const auto place = PlaceOf(number++);
        SetPenColor(ColorBlack);
        DrawTextDialogFont(window.X1 + 12, place.Row * 16 + TextInRow, GetProgramText(s.caption));
        DrawFieldText(place, GetProgramText(params.*s.field == 0 ? 100 : 101));
    }
}

int TLayerWindow::EditSwitch()
{
    const auto& s = Switches[current];
    const TLetterChoice choices[] = {{'J', GetProgramText(100)}, {'Y', GetProgramText(100)}, {'N', GetProgramText(101)}};
    char letter = params.*s.field == 0 ? 'J' : 'N';
    const int code = EditChoiceField(letter, choices, PlaceOf(current));
    params.*s.field = letter == 'N';
    if (code != LeaveMiddle) return code;
    TPopupMenuRecord menu{.X = window.X1, .Y = window.Y2, .Title = GetProgramText(s.title), .Entries = {{GetProgramText(s.first)}, {GetProgramText(s.second)}}};
    if (ShowPopupMenu(menu) > 0) params.*s.field = uint8_t(menu.Chosen - 1);
    return LeaveNone;
}

int TLayerWindow::HandleClick()
{
    if (ok.Contains(MouseX, MouseY)) return LeaveAccept;
    if (cancel.Contains(MouseX, MouseY)) return LeaveCancel;
    if (DragPopupWindow(window)) return LeaveNone;
    for (int layer = 0; layer < StampLayerCount; layer++)
        if (ButtonRegion(layer).Contains(MouseX, MouseY)) params.PathLayers[layer] = !params.PathLayers[layer];
    for (int number = 0; number < int(std::size(Switches)); number++) {
        if (MouseY / 16 != PlaceOf(number).Row || MouseX < window.X1 || MouseX > window.X2) continue;
        if (number == current) params.*Switches[number].field = params.*Switches[number].field == 0;
        current = number;
    }
    return LeaveNone;
}

bool TLayerWindow::Run()
{
    OpenPopupWindowSlot([this] { Draw(); }, window);
    for (;;) {
        Draw();
        int code = EditSwitch();
        if (CloseRequested) return false;
        if (std::exchange(UiInterrupt, 0)) continue;        // the screen was drawn anew
        if (MouseState() == MouseLeft) code = HandleClick();
        WaitMouseRelease();
        switch (code) {
        case LeaveAccept: case LeaveCancel: return code == LeaveAccept;
        case LeaveNext: case LeaveDown: case LeavePageDown: current = 1; break;
        case LeaveUp: case LeavePageUp: current = 0; break;
        }
    }
}

}  // namespace

bool ChooseStampLayers()
{
    TLayerWindow window;
    if (!window.Run()) return false;
    PutParam(CorrectionBlock, window.params);
    return true;
}
