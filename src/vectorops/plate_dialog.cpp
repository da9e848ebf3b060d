#include "vectorops/plate_dialog.h"

#include <algorithm>
#include <cmath>
#include <string>
#include <utility>

#include "services/general_settings.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/text_records.h"
#include "store/layer_files.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/undo.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/text_line.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/choice_field.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/popup_window.h"
#include "ui/work_area.h"
#include "vectorops/plate.h"

namespace {

enum TAction { PlateCancelled, PlateTaken, PlateFitted, DrawingCentred, PlateCentred, DrawingPlaced };

// The point of the plate at the origin: a cell of the grid, row by row from the top left, or none.
constexpr int CellsInRow = 3, FreeOrigin = 9;

enum TField {
    PlateField, LastPlateField = PlateField + 3, OriginField, CentreLinesField, MarginsField,
    FirstMargin, LastMargin = FirstMargin + 3, FrameField, FieldCount,
};

int OriginCellOfPlate()
{
    const int code = PlateOriginCode(), column = code & AlignColumn, row = code & AlignRow;
    if (code == 0) return FreeOrigin;
    return (row == AlignTop ? 0 : row == AlignMiddle ? 1 : 2) * CellsInRow + (column == AlignLeft ? 0 : column == AlignCentre ? 1 : 2);
}

class TPlateDialog {
public:
    TAction Run();

private:
    bool BySize() const { return origin != FreeOrigin; }
    bool IsEditable(int field) const
    {
        if (field <= LastPlateField) return !BySize() || field < PlateField + 2;
        return field < FirstMargin || field > LastMargin || (PlateDisplayFlags & PlateShowsMargins);
    }
    int RowOf(int field) const { return window.Y1 / 16 + 3 + field; }
    int ValueColumn() const { return window.X1 / 8 + 24; }
    TScreenRegion CellRegion(int cell) const;
    TScreenRegion ButtonRegion(int number) const;

    float ValueOf(int field) const;
    void SetValue(int field, float value);
    uint8_t FlagOf(int field) const { return field == OriginField ? PlateShowsOrigin : field == CentreLinesField ? PlateShowsCentreLines : PlateShowsMargins; }
    bool IsOn(int field) const { return field == FrameField ? PlateFrameShown() : PlateDisplayFlags & FlagOf(field); }
    void Switch(int field, bool on);
    static bool IsSwitch(int field) { return field == FrameField || (field >= OriginField && field <= MarginsField); }
    void PlaceByOrigin(float width, float height);

    void Draw();
    void DrawField(int field) const;
    void DrawGrid() const;
    int Edit(int field);
    int HandleClick(int code);
    void Step(int direction);

    TPopupWindowRecord window{0, 496, 48, 301, 16, true};
    TScreenRegion ok, cancel, scope;
    int origin = OriginCellOfPlate();
    int current = PlateField;
    TAction action = PlateCancelled;
};

// --- values --------------------------------------------------------------------------------------

float TPlateDialog::ValueOf(int field) const
{
    const auto [min, max] = PlateExtents;
    const float limits[] = {min.x, min.y, max.x, max.y}, size[] = {max.x - min.x, max.y - min.y, min.x, min.y};
    const float margins[] = {PlateMargins.left, PlateMargins.bottom, PlateMargins.right, PlateMargins.top};
    return field >= FirstMargin ? margins[field - FirstMargin] : BySize() ? size[field] : limits[field];
}

void TPlateDialog::SetValue(int field, float value)
{
    if (field >= FirstMargin) {
        float* const margins[] = {&PlateMargins.left, &PlateMargins.bottom, &PlateMargins.right, &PlateMargins.top};
        *margins[field - FirstMargin] = value;
    } else if (BySize()) {
        PlaceByOrigin(field == PlateField ? value : ValueOf(PlateField), field == PlateField ? ValueOf(PlateField + 1) : value);
    } else {
        auto& [min, max] = PlateExtents;
        (field == 0 ? min.x : field == 1 ? min.y : field == 2 ? max.x : max.y) = value;
    }
}

void TPlateDialog::Switch(int field, bool on)
{
    if (field == FrameField) ShowPlateFrame(on);
    else PlateDisplayFlags = uint8_t(on ? PlateDisplayFlags | FlagOf(field) : PlateDisplayFlags & ~FlagOf(field));
}

void TPlateDialog::PlaceByOrigin(float width, float height)
{
    const float left = -width * float(origin % CellsInRow) / 2, bottom = -height * float(2 - origin / CellsInRow) / 2;
    PlateExtents.min = {PlateExtents.min.kind, left, bottom};
    PlateExtents.max = {PlateExtents.max.kind, left + width, bottom + height};
}

// --- drawing -------------------------------------------------------------------------------------

TScreenRegion TPlateDialog::CellRegion(int cell) const
{
    constexpr int half = 5, across = 56, down = 30;
    const int left = window.X1 + 342, top = window.Y1 + 176;
    const int x = cell == FreeOrigin ? left - 22 : left + cell % CellsInRow * across,
        y = top + (cell == FreeOrigin ? down + 15 : cell / CellsInRow * down);
    return {true, x - half, y - half, x + half, y + half};
}

TScreenRegion TPlateDialog::ButtonRegion(int number) const
{
    const int y = window.Y1 + 36 + number * 28;
    return {true, window.X1 + 300, y, window.X2 - 12, y + 24};
}

void TPlateDialog::Draw()
{
    DrawOkCancelFrame(window, GetProgramText(89), false, ok, cancel);
    FillRectRGB(window.X1 + 5, window.Y1 + 28, window.X2 - 5, window.Y2 - 5, ColorScheme.Window2);
    scope.Used = true;
    PlaceIconButton(scope, window.X2 - 70, window.Y1 + 4, LayoutAllLayers ? "LayerNummer" : "AktLayerNr");
    SetPenColor(ColorBlack);
    DrawTextDialogFont(window.X1 + 12, window.Y1 + 35, GetProgramText(1056) + ' ' + GetProgramText(757));
    for (int field = 0; field < FieldCount; field++) DrawField(field);
    constexpr struct { int text; const char* icon; } buttons[] = {{774, "LayoutGrenzen"}, {775, "TeModZe"}, {776, "BEZUGPRAST"}, {777, "SCHIEBEXY"}};
    for (int i = 0; i < 4; i++) DrawButton(GetProgramText(buttons[i].text), buttons[i].icon, ButtonRegion(i), ColorLightGrey, ColorBlack, ButtonRaised);
    DrawGrid();
}

void TPlateDialog::DrawField(int field) const
{
    constexpr int texts[] = {90, 91, 92, 93, 2087, 2088, 2089, 94, 95, 96, 97, 1624}, sizeTexts[] = {2740, 2741, 90, 91};
    const int y = RowOf(field) * 16, left = window.X1 + 5, right = ValueColumn() * 8 - 4;
    FillRectRGB(left, y + 3, right, y + 17, field == current ? ColorScheme.Highlight : ColorScheme.Window2);
    if (field == current) FillRectRGB(left, y + 3, left + 2, y + 17, AccentColor);
    const int color = IsEditable(field) ? ColorBlack : ColorGrey;
    SetPenColor(color);
    DrawTextDialogFont(window.X1 + 12, y + TextInRow, GetProgramText(field <= LastPlateField && BySize() ? sizeTexts[field] : texts[field]));
    for (const int line : {y + 2, y + 18}) FillRectRGB(left, line, (ValueColumn() + 9) * 8 - 1, line, ColorScheme.Highlight);
    const auto value = IsSwitch(field) ? GetProgramText(IsOn(field) ? 100 : 101) : TrimLeadingBlanks(RealToText(8, 3, ValueOf(field)));
    DrawFieldText({ValueColumn(), RowOf(field), 9, true}, value, {IsEditable(field) ? 0xFFFFFF : ColorScheme.Window2, ColorOfIndex(color)});
}

// The plate, with a cell for each point that may lie at the origin.
void TPlateDialog::DrawGrid() const
{
    constexpr int chosenColor = ColorRed, otherColor = 274;
    const auto first = CellRegion(0), last = CellRegion(FreeOrigin - 1);
    SetFillStyle(1, ColorWhite);
    DrawRect((first.x1 + first.x2) / 2, (first.y1 + first.y2) / 2, (last.x1 + last.x2) / 2, (last.y1 + last.y2) / 2);
    SetPenColor(ColorBlack);
    DrawTextDialogFont(window.X1 + 300, first.y1 - 18, GetProgramText(245));
    SetPenColor(ColorGrey);
    DrawRectOutline((first.x1 + first.x2) / 2, (first.y1 + first.y2) / 2, (last.x1 + last.x2) / 2, (last.y1 + last.y2) / 2);
    for (int cell = 0; cell <= FreeOrigin; cell++) {
        const auto region = CellRegion(cell);
        SetFillStyle(1, cell == origin ? chosenColor : otherColor);
        DrawRect(region.x1, region.y1, region.x2, region.y2);
    }
}

// --- the dialog's loop ---------------------------------------------------------------------------

int TPlateDialog::Edit(int field)
{
    const int column = ValueColumn();
    if (IsSwitch(field)) {
        const TLetterChoice choices[] = {{'J', GetProgramText(100)}, {'Y', GetProgramText(100)}, {'N', GetProgramText(101)}};
        char letter = IsOn(field) ? 'J' : 'N';
        const int code = EditChoiceField(letter, choices, {column, RowOf(field), 9, true});
        Switch(field, letter != 'N');
        return code;
    }
    constexpr float widest = 9999.999f, widestMargin = 49.99f;
    float value = ValueOf(field);
    const int code = EditRealField(value, column, RowOf(field), field >= FirstMargin ? widestMargin : widest, -widest, 3, 9);
    if (value != ValueOf(field)) SetValue(field, value);
    return code;
}

int TPlateDialog::HandleClick(int code)
{
    const auto hit = [](const TScreenRegion& region, int margin = 0) {
        return MouseX >= region.x1 - margin && MouseX <= region.x2 + margin && MouseY >= region.y1 - margin && MouseY <= region.y2 + margin;
    };
    if (MouseState() != MouseLeft) return code;
    if (hit(ok)) return action = PlateTaken, LeaveAccept;
    if (hit(cancel)) return LeaveCancel;
    for (int i = 0; i < 4; i++)
        if (hit(ButtonRegion(i))) return action = TAction(PlateFitted + i), LeaveAccept;
    if (hit(scope)) LayoutAllLayers = !LayoutAllLayers;
    for (int cell = 0; cell <= FreeOrigin; cell++) {
        if (!hit(CellRegion(cell), 3) || cell == origin) continue;
        const auto [min, max] = PlateExtents;
        origin = cell;
        if (BySize()) PlaceByOrigin(max.x - min.x, max.y - min.y);
        current = PlateField;
    }
    for (int field = 0; field < FieldCount; field++) {
        const int y = RowOf(field) * 16;
        if (!hit({true, window.X1, y + 3, (ValueColumn() + 9) * 8, y + 17}) || !IsEditable(field)) continue;
        if (field == current && IsSwitch(field)) Switch(field, !IsOn(field));
        current = field;
    }
    DragPopupWindow(window);
    Draw();
    return LeaveNone;
}

void TPlateDialog::Step(int direction)
{
    int next = current + direction;
    while (next >= 0 && next < FieldCount && !IsEditable(next)) next += direction;
    if (next >= 0 && next < FieldCount) current = next;
}

TAction TPlateDialog::Run()
{
    const auto interrupt = std::exchange(UiInterrupt, uint8_t(0));
    OpenPopupWindowSlot([this] { Draw(); }, window);
    int code = LeaveNone;
    while (code != LeaveCancel && code != LeaveAccept) {
        Draw();
        code = Edit(current);
        if (std::exchange(UiInterrupt, uint8_t(0)) == InterruptRedrawn) code = LeaveNone;         // the screen was drawn anew, and the dialog with it
        code = HandleClick(code);
        if (code == LeaveNext || code == LeaveDown) Step(1);
        if (code == LeaveUp) Step(-1);
        if (code == LeaveAccept && action == PlateCancelled) action = PlateTaken;  // by key
    }
    UiInterrupt = interrupt;
    ClosePopupWindowSlot(window);
    WaitMouseRelease();
    return code == LeaveCancel ? PlateCancelled : action;
}

// --- afterwards ----------------------------------------------------------------------------------

struct TPlateState {
    TExtentsRecord extents = PlateExtents;
    uint8_t display = PlateDisplayFlags;
    TPlateMargins margins = PlateMargins;
};

void Restore(const TPlateState& plate)
{
    PlateExtents = plate.extents;
    PlateDisplayFlags = plate.display;
    PlateMargins = plate.margins;
}

void StorePlate()
{
    constexpr uint8_t ofThisRun = DisplaySearchMarks | DisplayStartPoints;
    auto settings = GetParam(ViewBlock);
    const int frame = PlateFrameShown() ? DisplayFrameFile : 0;
    DisplayFlags = uint8_t((DisplayFlags & ofThisRun) | (settings.DisplayFlags & ~ofThisRun & ~DisplayFrameFile) | frame);
    settings.DisplayFlags = DisplayFlags;
    PutParam(ViewBlock, settings);
    StoreExtentsInParams();
}

void TakeSnapshotOf(const TPlateState& plate)
{
    const TPlateState chosen;
    Restore(plate);
    TakeUndoSnapshot(UndoPlate | UndoTexts);
    Restore(chosen);
}

}  // namespace

void RunPlateDialog()
{
    constexpr int messageInvalidInput = 1610;
    constexpr float smallest = 0.01f;
    if (!ReturnSelectionToLayer()) return;
    UpdateCurrentLayerCount();
    const TPlateState before;
    TAction action;
    {
        const TModalScreen modal;
        action = TPlateDialog().Run();
    }
    const auto [min, max] = PlateExtents;
    const bool valid = max.x - min.x >= smallest && max.y - min.y >= smallest;
    if (action != PlateCancelled && !valid) InfoBox(GetProgramText(messageInvalidInput));
    if (action == PlateCancelled || !valid) return Restore(before);

    TakeSnapshotOf(before);
    StorePlate();
    switch (action) {
    case PlateFitted: return FitPlateToDrawing(LayoutScope());
    case DrawingCentred: return CentreDrawingOnPlate(LayoutScope());
    case PlateCentred: return CentrePlateOnOrigin();
    case DrawingPlaced: return PlaceDrawingOnPlate(LayoutScope());
    default: RedrawToExtents("", PlateExtents, ModeDrawing);
    }
}
