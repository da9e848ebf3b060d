#include "store/layer_window.h"

#include <algorithm>
#include <utility>

#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/export_settings.h"
#include "store/file_contents.h"
#include "store/layer_choice.h"
#include "store/layer_files.h"
#include "store/text_store.h"
#include "store/tool_table.h"
#include "ui/drawing.h"
#include "ui/icons.h"
#include "ui/main_window.h"
#include "ui/vector_painter.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/choice_field.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/widgets/window_note.h"

namespace {

enum TModeTraits {
    Toggles = 1,                              // a click switches the layer's flag, and a button confirms
    CurrentToo = 2,                           // the current layer is a choice like any other
    WithoutTexts = 4,                         // shows no number of text lines
    AddsSelection = 8,                        // to the current layer's records
    AtCentre = 16, CrossesOut = 32, HasBoxes = 64, EndsOutside = 128,
    GoesOut = 256,                            // a note says what the colours and figures mean
};
struct TWindowMode { int title, button, traits; };        // numbers of texts
constexpr int TextOk = 192, TextDelete = 134, TextExport = 193;
constexpr TWindowMode Modes[] = {
    {189, 0, AddsSelection},                                                   // ChooseCurrentLayer
    {189, 0, AddsSelection | HasBoxes},                                        // ChooseCurrentAndShownLayers
    {188, TextOk, Toggles | AddsSelection | AtCentre | EndsOutside},           // MarkShownLayers
    {644, 0, WithoutTexts},                                                    // ChooseSourceLayer
    {190, 0, CurrentToo | WithoutTexts | AddsSelection},                       // ChooseTargetLayer
    {191, 0, 0},                                                               // ChooseTextLayer
    {194, TextDelete, Toggles | WithoutTexts | AddsSelection | CrossesOut},    // MarkLayersToEmpty
    {740, TextExport, Toggles | GoesOut},                                      // MarkLayersForMilling
    {741, TextExport, Toggles | GoesOut},                                      // MarkLayersForGraphics
    {524, TextOk, Toggles | WithoutTexts},                                     // MarkLayers
    {188, 0, CurrentToo | WithoutTexts},                                       // ChooseAnyLayer
    {2354, TextOk, Toggles | WithoutTexts},                                    // MarkLayersPlain
    {188, TextOk, Toggles | AddsSelection},                                    // MarkShownLayersAtEdge
};

class TLayerWindow {
public:
    TLayerWindow(int number, TLayerFlags& layerFlags);
    bool Run();

private:
    static constexpr int RowHeight = 20, ButtonWidth = 280, BoxWidth = 24, Top = 38, Margin = 16, CaptionWidth = 128;

    bool Has(TModeTraits trait) const { return mode.traits & trait; }
    TScreenRegion Row(int layer) const;
    TScreenRegion Box(int layer) const;
    TFieldPlace Field() const;
    std::vector<std::string> Note() const;
    std::string StayingLayers() const;

    void Draw();
    void DrawRow(int layer) const;
    void DrawBox(int layer) const;
    void DrawField() const;
    std::string CountOf(int layer) const;
    int EditOrder();
    void StoreOrder() const;
    int Toggle(int layer);
    int Choose(int layer);
    int LeftButton();
    int Step();

    const TModalScreen modal;
    const TWindowMode& mode;
    TLayerFlags& flags;
    const bool hasOrder;
    std::string order = GetParam(ExportSettingsBlock).LayerOrder.str();
    const int rowsPerColumn = (HighestLayer + 2) / 2;
    const TToolTable tools = GetParam(ToolTableBlock);
    const std::vector<TLayerTexts> texts = CountTextPerLayer();
    const int selected = SelectionActive ? VectorRecordCount(SelectionFile) : 0;
    bool boxesChanged = false;
    TPopupWindowRecord window;
    TScreenRegion cancel, accept;
};

TLayerWindow::TLayerWindow(int number, TLayerFlags& layerFlags) : mode(Modes[number & ~WithLayerOrder]), flags(layerFlags), hasOrder(number & WithLayerOrder)
{
    const int width = Has(HasBoxes) ? 648 : 592,
        height = (rowsPerColumn + (hasOrder ? 3 : 0)) * RowHeight + Top + 15 + 16 * int(Note().size());
    window.X1 = Has(AtCentre) ? (ScreenMaxX - width) / 2 : ScreenMaxX - width;
    window.Y1 = Has(AtCentre) ? (ScreenMaxY - height) / 2 : 0;
    window.X2 = window.X1 + width;
    window.Y2 = window.Y1 + height;
}

TScreenRegion TLayerWindow::Row(int layer) const
{
    const int column = layer / rowsPerColumn, pitch = ButtonWidth + (Has(HasBoxes) ? BoxWidth : 0);
    const int x = window.X1 + Margin + column * pitch, y = window.Y1 + Top + layer % rowsPerColumn * RowHeight;
    return {true, x, y, x + ButtonWidth - 1, y + RowHeight - 1};
}

TScreenRegion TLayerWindow::Box(int layer) const
{
    const auto row = Row(layer);
    return {Has(HasBoxes), row.x2 + 1, row.y1, row.x2 + BoxWidth, row.y2};
}

TFieldPlace TLayerWindow::Field() const
{
    constexpr int width = 67;
    return {(window.X1 + Margin + 7) / 8, RowsForHeight(window.Y2 - 2 * RowHeight), width};
}

std::vector<std::string> TLayerWindow::Note() const
{
    const auto line = [](int first) { return GetProgramText(first) + ' ' + GetProgramText(first + 1); };
    return Has(GoesOut) ? std::vector{line(6114), line(6120), StayingLayers()} : std::vector<std::string>{};
}

// A pocket in a grey layer would be missing, and nobody would see it before the machine has run.
std::string TLayerWindow::StayingLayers() const
{
    constexpr int grey = 6661, none = 6662, paths = 3351;
    const auto staysWithPaths = [&](int layer) -> std::optional<bool> {       // none: it goes out, or is empty
        if (flags[layer] || (LayerRecordCounts[layer] == 0 && texts[layer].lines == 0)) return {};
        return FileHasPathRecords(LayerFileName(layer));
    };
    std::string layers;                       // neighbours in short, or a long list wouldn't fit: 0-3 16-19 (paths)
    for (int first = 0, next; first <= HighestLayer; first = next) {
        const auto withPaths = staysWithPaths(first);
        for (next = first + 1; next <= HighestLayer && staysWithPaths(next) == withPaths;) next++;
        if (!withPaths) continue;
        layers += ' ' + std::to_string(first) + (next - first > 1 ? '-' + std::to_string(next - 1) : "");
        if (*withPaths) layers += " (" + GetProgramText(paths) + ')';
    }
    return layers.empty() ? GetProgramText(none) : FitTextToWidth(GetProgramText(grey) + layers, 2 * ButtonWidth);
}

std::string TLayerWindow::CountOf(int layer) const
{
    const int records = LayerRecordCounts[layer] + (layer == CurrentLayer && Has(AddsSelection) ? selected : 0);
    return std::to_string(records) + (Has(WithoutTexts) ? "" : " / " + std::to_string(texts[layer].lines));
}

void TLayerWindow::DrawRow(int layer) const
{
    constexpr TColor offColor = RgbColor(225, 225, 225), offText = RgbColor(128, 128, 128);
    const auto row = Row(layer);
    const bool on = flags[layer], colored = on || Has(CrossesOut);
    FillRectRGB(row.x1, row.y1, row.x2 - 1, row.y2 - 1, colored ? ColorOfIndex(LayerColor(layer)) : offColor);
    if (colored) SetPenColor(LayerTextColor(layer));
    else SetPenTextRGB(offText);

    const auto count = CountOf(layer);
    const int right = row.x2 - 8, left = row.x1 + 6, nameX = left + 24;
    DrawTextDialogFont(right - TextWidthDialogFont(count), row.y1 + 5, count);
    DrawTextDialogFont(left, row.y1 + 5, std::to_string(layer));
    const int room = right - TextWidthDialogFont(count) - 10 - nameX;
    if (layer < LayerToolCount) DrawTextDialogFont(nameX, row.y1 + 5, FitTextToWidth(tools[layer].FrText, room));
    if (!on || !Has(CrossesOut)) return;
    SetPenColor(12);
    DrawLine(row.x1 + 4, row.y1 + 4, row.x2 - 4, row.y2 - 4);
    DrawLine(row.x1 + 4, row.y2 - 4, row.x2 - 4, row.y1 + 4);
}

void TLayerWindow::DrawBox(int layer) const
{
    const auto box = Box(layer);
    if (!box.Used) return;
    DrawSunkenBox(box.x1 + 2, box.y1 + 1, box.x2 - 4, box.y2 - 2);
    if (flags[layer]) DrawNamedBitmap(box.x1 + 2, box.y1 + 1, 16, 16, "OK");
}

void TLayerWindow::DrawField() const
{
    constexpr int caption = 2086, othersFollow = 6122;
    const auto field = Field();
    SetPenColor(ColorBlack);
    DrawTextDialogFont(window.X1 + Margin, field.Row * 16 - 12, GetProgramText(caption) + ' ' + GetProgramText(othersFollow));
    DrawCellFieldBox(field.Column, field.Row, field.Width);
    DrawFieldText(field, order);
}

void TLayerWindow::Draw()
{
    DrawWindowBoxStd(window.X1, window.Y1, window.X2, window.Y2, GetProgramText(mode.title));
    const int top = window.Y1 + 4, left = window.X2 - 4 - CaptionWidth;
    MakeCancelButton(window.X2 - 26, top, cancel);
    accept = {true, left - 26, top, left - 26 + CaptionWidth, top + 22};
    if (Has(Toggles)) DrawCaptionButton(GetProgramText(mode.button, -10), accept, ColorLightGrey, ColorBlack, false);
    else DrawCaptionButton("Layer " + std::to_string(CurrentLayer), accept, LayerColor(CurrentLayer), LayerTextColor(CurrentLayer), false);
    for (int layer = 0; layer <= HighestLayer; layer++) {
        DrawRow(layer);
        DrawBox(layer);
    }
    DrawWindowNote(window.X1 + Margin, window.Y1 + Top + rowsPerColumn * RowHeight + 6, Note());
    if (hasOrder) DrawField();
}

int TLayerWindow::EditOrder()
{
    const auto field = Field();
    while (EditTextField(field.Column, field.Row, field.Width, FieldText, order) >= LeaveCleared) {}
    DrawField();
    return LeaveNone;
}

void TLayerWindow::StoreOrder() const
{
    auto settings = GetParam(ExportSettingsBlock);
    settings.LayerOrder = order;
    PutParam(ExportSettingsBlock, settings);
}

int TLayerWindow::Toggle(int layer)
{
    flags[layer] ^= 1;
    if (Has(GoesOut)) Draw();                  // the note, too
    else DrawRow(layer), DrawBox(layer);
    WaitMouseRelease();
    return LeaveNone;
}

int TLayerWindow::Choose(int layer)
{
    if (layer == CurrentLayer && !Has(CurrentToo)) return LeaveCancel;
    CurrentLayer = layer;
    return LeaveAccept;
}

int TLayerWindow::LeftButton()
{
    const auto hit = [](const TScreenRegion& region) { return region.Used && region.Contains(MouseX, MouseY); };
    if (hit(cancel)) return LeaveCancel;
    if (hit(accept)) return Has(Toggles) ? LeaveAccept : LeaveCancel;
    if (hasOrder && hit({true, window.X1, Field().Row * 16, window.X2, window.Y2})) return EditOrder();
    for (int layer = 0; layer <= HighestLayer; layer++) {
        if (hit(Row(layer))) return Has(Toggles) ? Toggle(layer) : Choose(layer);
        if (!hit(Box(layer))) continue;
        boxesChanged = true;
        return Toggle(layer);
    }
    if (DragPopupWindow(window)) Draw();
    const bool outside = !hit({true, window.X1, window.Y1, window.X2, window.Y2});
    return outside && Has(EndsOutside) ? LeaveCancel : LeaveNone;
}

int TLayerWindow::Step()
{
    const auto input = ReadFieldInput();
    if (UiInterrupt) return LeaveCancel;
    if (input.Mouse == MouseLeft) return LeftButton();
    const int code = LeavingCodeOf(input);
    if (code == LeaveCancel) return code;
    return code == LeaveAccept || (code == LeaveNext && !input.Extended) ? (Has(Toggles) ? LeaveAccept : LeaveCancel) : LeaveNone;
}

bool TLayerWindow::Run()
{
    const TFreshInput fresh;
    const auto flagsBefore = flags;
    OpenPopupWindowSlot([this] { Draw(); }, window);
    Draw();
    WaitMouseRelease();
    int code = LeaveNone;
    while (code == LeaveNone) code = Step();
    WaitMouseRelease();
    if (Has(HasBoxes)) return boxesChanged;
    if (code == LeaveCancel) flags = flagsBefore;
    else if (hasOrder) StoreOrder();
    return code == LeaveAccept;
}

}  // namespace

bool RunLayerWindow(int mode, TLayerFlags& flags) { return TLayerWindow(mode, flags).Run(); }

std::optional<int> ChooseLayer(int layer, int mode)
{
    const int before = std::exchange(CurrentLayer, layer);
    const bool chosen = RunLayerChoice(mode, LayerActive);
    const int answer = std::exchange(CurrentLayer, before);
    return chosen ? std::optional(answer) : std::nullopt;
}

void ConnectLayerWindow()
{
    LayerChooserHook = [](int layer) { return ChooseLayer(layer).value_or(layer); };
}
