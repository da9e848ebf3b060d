#include "machining/line_styles.h"

#include <algorithm>
#include <cmath>

#include "machining/stroke_outlines.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/file_contents.h"
#include "store/path_header.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/undo.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/choice_field.h"
#include "ui/widgets/operation_menu.h"

namespace {


// --- the four styles ------------------------------------------------------------------------------

void EditDashPattern(TDashPattern& pattern)
{
    std::vector<TParamDialogItem> items;
    for (int i = 0; i < MostDashLengths; i++)
        items.push_back({.Caption = std::to_string(i + 1) + ". " + GetProgramText(745), .Value = pattern.Lengths[i], .Min = -999.999f, .Max = 999.999f});
    if (!RunParamDialog(GetProgramText(744), items, {.Dimmed = false})) return;
    std::vector<float> lengths;
    for (const auto& item : items) lengths.push_back(item.Value);
    pattern = DashPatternOf(lengths);
}

void DrawDashPreview(const TDashPattern& pattern, const TScreenRegion& button, TColor color)
{
    constexpr int periods = 8, margin = 8;
    const float length = periods * pattern.Period;
    const int y = (button.y1 + button.y2) / 2;
    const auto column = [&](float x) { return button.x1 + margin + int(x / length * float(button.x2 - button.x1 - 2 * margin)); };
    const auto dashes = ApplyDashPattern({{KindContour, 0, 0}, {KindPoint, length, 0}}, pattern, false);
    for (size_t i = 1; i < dashes.size(); i++)
        if (dashes[i].kind == KindPoint) FillRectRGB(column(dashes[i - 1].x), y - 1, column(dashes[i].x) + 1, y + 1, color);
}

class TDashStyleWindow {
public:
    bool Run();
    TDashStyles styles = GetParam(DashStylesBlock);

private:
    TScreenRegion Area(int x1, int y1, int x2, int y2) const { return {true, window.X1 + x1, window.Y1 + y1, window.X1 + x2, window.Y1 + y2}; }
    TScreenRegion StyleButton(int style) const { return Area(8, 12 + 24 * style, Width - 8, 32 + 24 * style); }
    TScreenRegion Button(int number) const { return Area(8 + 150 * number, 138, 108 + 150 * number, 166); }
    void Draw() const;
    int LeavingCodeOfClick();

    enum TButton { ButtonEdit, ButtonOk, ButtonCancel };
    static constexpr int Width = 416, Height = 174;
    TModalScreen modal;
    TPopupWindowRecord window{(SidePanelX - Width) / 2, (SidePanelX + Width) / 2, (ScreenMaxY - Height) / 2, (ScreenMaxY + Height) / 2};
};

void TDashStyleWindow::Draw() const
{
    HideSoftCursor();
    DrawWindowBoxStd(window.X1, window.Y1, window.X2, window.Y2, GetProgramText(746));
    for (int style = 1; style <= DashStyleCount; style++) {
        const auto button = StyleButton(style);
        const auto& colors = style == styles.Chosen ? FieldSelected : FieldIdle;
        DrawInputFieldRGB(button.x1, button.y1, button.x2, button.y2, colors.Background);
        DrawDashPreview(styles.Patterns[style - 1], button, colors.Text);
    }
    for (const auto& [button, text] : {std::pair{ButtonEdit, 3298}, {ButtonOk, 192}, {ButtonCancel, 609}})
        DrawCaptionButton(GetProgramText(text), Button(button), 0, ColorBlack, false);
}

int TDashStyleWindow::LeavingCodeOfClick()
{
    WaitMouseRelease();
    for (int style = 1; style <= DashStyleCount; style++)
        if (PointerInRect(StyleButton(style))) styles.Chosen = uint8_t(style);
    if (PointerInRect(Button(ButtonOk))) return LeaveAccept;
    if (PointerInRect(Button(ButtonCancel))) return LeaveCancel;
    if (PointerInRect(Button(ButtonEdit))) EditDashPattern(styles.Patterns[styles.Chosen - 1]);
    return LeaveNone;
}

bool TDashStyleWindow::Run()
{
    const TFreshInput fresh;
    const auto choose = [this](int style) { styles.Chosen = uint8_t(std::clamp(style, 1, DashStyleCount)); };
    choose(styles.Chosen);
    OpenPopupWindowSlot([this] { Draw(); }, window);
    for (Draw();;) {
        const auto input = ReadFieldInput();
        if (input.Mouse == MouseNone && input.Key == 0) continue;
        const int code = input.Mouse == MouseLeft ? LeavingCodeOfClick() : LeavingCodeOf(input);
        if (code == LeaveAccept || code == LeaveNext || code == LeaveCancel) return code != LeaveCancel;
        choose(styles.Chosen + (code == LeaveDown) - (code == LeaveUp));
        Draw();
    }
}

std::optional<TDashPattern> ChooseDashStyle()
{
    TDashStyleWindow window;
    if (!window.Run()) return {};
    PutParam(DashStylesBlock, window.styles);
    return window.styles.Patterns[window.styles.Chosen - 1];
}

// --- what becomes of the selection ----------------------------------------------------------------

TVectorArray PlainSelection()
{
    auto records = ReadVectorFile(SelectionFile);
    ClearContourStartMarkers(records);
    return records;
}

bool ReplaceSelection(const TVectorArray& records)
{
    if (records.empty()) {
        ErrorBox(MessageBeyondLimits);
        return false;
    }
    TakeUndoSnapshot();
    return WriteVectorFile(SelectionFile, records);
}

void CutIntoDashes()
{
    if (const auto pattern = ChooseDashStyle()) ReplaceSelection(ApplyDashPattern(PlainSelection(), *pattern, true));
}

void PlaceDots()
{
    if (const auto dots = AskDotsAlong(PlainSelection())) ReplaceSelection(*dots);
}

void PlaceSymbols()
{
    using T = TGeneralSettings;
    auto settings = GetParam(GeneralBlock);
    if (!EditSettings(settings, 1872, {
        {1869, &T::SymbolKind,   Row::Whole(SymbolTriangle, SymbolEllipse)},
        {1870, &T::SymbolWidth,  Row::Number(0.01f, 99.999f)},
        {1871, &T::SymbolHeight, Row::Number(0.01f, 99.999f)},
    })) return;
    PutParam(GeneralBlock, settings);
    if (ReplaceSelection(SymbolsAtDots(PlainSelection(), settings.SymbolKind, settings.SymbolWidth, settings.SymbolHeight)))
        ReturnSelectionToLayer();
}

}  // namespace

std::optional<TVectorArray> AskDotsAlong(const TVectorArray& records)
{
    auto settings = GetParam(GeneralBlock);
    if (!EditSettings(settings, 1095, {{1096, &TGeneralSettings::DotSpacing, Row::Number(0.1f, 999.999f)}})) return {};
    PutParam(GeneralBlock, settings);
    return DotsAlong(records, settings.DotSpacing);
}

void DashStyleCommand()
{
    if (!RequireSelectionConfirmed() || !ConfirmVectorFileEdit(SelectionFile, EditAsksPaths | EditAsksLines | EditClearsMarkers)) return;
    if (!SelectionHasRecords()) return ErrorBox(MessageSelectFirst);
    RunOperationMenu(1848, {{1849, "", CutIntoDashes}, {1095, "", PlaceDots}, {1850, "", PlaceSymbols}});
    RedrawInMode(ModeDrawing);
}

void OutlineSelectionCommand()
{
    constexpr float distance = 2;
    if (!ConfirmVectorFileEdit(SelectionFile, EditAsksPaths | EditClearsMarkers)) return;
    ErrorCode = 0;
    const auto outline = StrokeOutline(PlainSelection(), 2 * distance);
    if (ErrorCode != ErrorAborted) ReplaceSelection(outline);
    RedrawInMode(ModeDrawing);
}
