#include "vectorops/transform_dialog.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

#include "services/number_format.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/extents.h"
#include "store/path_header.h"
#include "store/plane_geometry.h"
#include "ui/drawing.h"
#include "ui/icons.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/text_line.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/spin_box.h"
#include "vectorops/layout_files.h"
#include "vectorops/transform_selection.h"

namespace {

enum TPageNumber { PositionPage, RotationPage, PercentPage, SizePage, SlantPage, PageCount };
using TValues = std::array<float, 3>;

struct TPage {
    int title;
    const char* icon;
    int rows;
    float step;
    float limit = 10000;                      // both ways
    TValues neutral = {};
};
constexpr TPage Pages[PageCount] = {
    {999,  "UmfPosit",    2, 0.1f},
    {1000, "UmfDreh",     3, 1},              // the angle, then the centre
    {1001, "SkalierProz", 2, 1, 10000, {100, 100}},
    {1002, "UmfGroesse",  2, 0.1f},
    {1003, "UmfNeigen",   2, 0.1f, 45},
};

struct TTransformSettings {
    int page = PositionPage;
    bool absolute = true;                     // a position or a centre, else measured from the reference point
    int reference = 5;
    TValues values = {};                      // of the page
    bool ownCentre = false;                   // typed: copies go on round it
};
constinit TTransformSettings KeptSettings;

std::vector<TPointTransform> TransformsOf(const TTransformSettings& settings, const TExtentsRecord& box)
{
    const auto reference = ReferencePointOfBox(box, settings.reference);
    const float x = reference.x, y = reference.y;
    const auto [first, second, third] = settings.values;
    const auto factor = [](float wanted, float size) { return size > 0.0001f ? wanted / size : 1; };
    switch (settings.page) {
    case PositionPage: return {{MovePoints, settings.absolute ? first - x : first, settings.absolute ? second - y : second}};
    case RotationPage: return {{TurnPoints, Radians(first), 0, settings.absolute ? second : second + x,
        settings.absolute ? third : third + y}};
    case PercentPage: return {{ScalePoints, first / 100, second / 100, x, y}};
    case SizePage: return {{ScalePoints, factor(first, WidthOf(box)), factor(second, HeightOf(box)), x, y}};
    default: return {{SlantPoints, -std::tan(Radians(first)), 0, x, y}, {SlantPointsUp, std::tan(Radians(second)), 0, x, y}};
    }
}

enum TOutcome { StillOpen, Cancelled, Applied, AppliedToCopy };

class TTransformDialog {
public:
    TTransformDialog(const TExtentsRecord& selectionBox, bool withCopies);
    TOutcome Run();

private:
    struct TControl {
        TScreenRegion region;
        std::function<void()> act;
        std::string caption = {}, icon = {};  // with neither it is no button
        bool sunken = false;
    };
    TValues& Values() { return values[page]; }
    bool Links() const { return proportional && (page == PercentPage || page == SizePage); }
    float LimitOf(int row) const { return page == RotationPage && row == 0 ? 360 : Pages[page].limit; }
    bool HasOwnCentre();
    void FollowReference();
    void SetValue(int row, float value);
    void StepValue(int row, int direction);
    void SwitchMode();

    TScreenRegion Region(int x, int y, int width, int height) const
    {
        return {true, window.X1 + x, window.Y1 + y, window.X1 + x + width - 1, window.Y1 + y + height - 1};
    }
    TFieldPlace FieldOfRow(int row) const { return {window.X1 / 8 + 11, window.Y1 / 16 + 6 + 2 * row, 10, true}; }
    TScreenRegion ReferenceCell(int code) const { return Region(GridLeft + 6 + (code - 1) % 3 * 28, GridTop + 6 + (code - 1) / 3 * 20, 11, 11); }
    std::string CaptionOf(int row) const;
    void AddRowControls(std::vector<TControl>& controls, int row);
    std::vector<TControl> Controls();
    void Draw();
    int EditCurrentRow();
    void HandleClick();

    static constexpr int Width = 208, Height = 364, Margin = 8, ButtonHeight = 24, GridLeft = (Width - 80) / 2, GridTop = 224;
    TPopupWindowRecord window{(ScreenMaxX - Width) / 8 * 8, (ScreenMaxX - Width) / 8 * 8 + Width, 64, 64 + Height, 0, true};
    TExtentsRecord box;
    bool copiesAllowed;
    int page = KeptSettings.page, reference = KeptSettings.reference, currentRow = 0;
    bool absolute = KeptSettings.absolute, proportional = false;
    std::array<TValues, PageCount> values;
    TOutcome outcome = StillOpen;
};

// --- values --------------------------------------------------------------------------------------

TTransformDialog::TTransformDialog(const TExtentsRecord& selectionBox, bool withCopies) : box(selectionBox), copiesAllowed(withCopies)
{
    std::ranges::transform(Pages, values.begin(), &TPage::neutral);
    Values() = KeptSettings.values;
    values[SizePage] = {WidthOf(box), HeightOf(box)};
    if (absolute) FollowReference();
    if (KeptSettings.ownCentre) Values() = KeptSettings.values;
}

bool TTransformDialog::HasOwnCentre()
{
    const auto point = ReferencePointOfBox(box, reference);
    return page == RotationPage && absolute && (Values()[1] != point.x || Values()[2] != point.y);
}

// The position and the centre become those of the reference point.
void TTransformDialog::FollowReference()
{
    const auto point = absolute ? ReferencePointOfBox(box, reference) : TVectorRecord2D{};
    values[PositionPage] = {point.x, point.y};
    values[RotationPage] = {values[RotationPage][0], point.x, point.y};
}

void TTransformDialog::SetValue(int row, float value)
{
    float& changed = Values()[row];
    if (Links() && changed != 0) Values()[1 - row] *= value / changed;
    changed = value;
}

// Held, the button goes on.
void TTransformDialog::StepValue(int row, int direction)
{
    TSpinFieldRecord spin{.Value = Values()[row], .Min = -LimitOf(row), .Max = LimitOf(row), .Step = Pages[page].step};
    for (currentRow = row; MouseState() == MouseLeft; UpdateMouseState()) {
        if (!StepSpinValue(spin, direction < 0 ? 1 : 2)) continue;
        SetValue(row, spin.Value);
        Draw();
    }
}

void TTransformDialog::SwitchMode()
{
    if (page == PercentPage || page == SizePage) {
        proportional = !proportional;
        return;
    }
    absolute = !absolute;
    FollowReference();
}

// --- the window ----------------------------------------------------------------------------------

std::string TTransformDialog::CaptionOf(int row) const
{
    if (page == RotationPage && row == 0) return GetProgramText(2872);
    return std::string(1, page == SlantPage ? "HV"[row] : "XY"[row - (page == RotationPage)]);
}

void TTransformDialog::AddRowControls(std::vector<TControl>& controls, int row)
{
    const auto field = FieldOfRow(row);
    const int left = field.Column * 8 - window.X1, width = field.Width * 8, top = field.Row * 16 - window.Y1 - 2;
    const auto right = Region(left + width + 5, top, ButtonHeight, ButtonHeight);
    controls.push_back({Region(left - ButtonHeight - 5, top, ButtonHeight, ButtonHeight), [=, this] { StepValue(row, -1); }, "", "StepMinus"});
    controls.push_back({Region(left, top, width, ButtonHeight), [=, this] { currentRow = row; }});
    if (page == PercentPage) controls.push_back({right, [=, this] { SetValue(row, -Values()[row]); }, "", row == 0 ? "Spiegeln" : "SpiegelnY"});
    else controls.push_back({right, [=, this] { StepValue(row, 1); }, "", "StepPlus"});
}

std::vector<TTransformDialog::TControl> TTransformDialog::Controls()
{
    constexpr int inner = Width - 2 * Margin, pageWidth = inner / PageCount;
    std::vector<TControl> controls{{Region(Width - 25, 4, 22, 22), [this] { outcome = Cancelled; }, "", "Abbruch"}};
    for (int i = 0; i < PageCount; i++)
        controls.push_back({Region(Margin + i * pageWidth, 34, pageWidth - 2, 30), [=, this] { page = i, currentRow = 0; }, "", Pages[i].icon, i == page});
    for (int row = 0; row < Pages[page].rows; row++) AddRowControls(controls, row);
    const int mode = page <= RotationPage ? (absolute ? 336 : 337) : proportional ? 2817 : 2818;
    if (page != SlantPage) controls.push_back({Region(Margin, 192, inner, ButtonHeight), [this] { SwitchMode(); }, GetProgramText(mode)});
    for (int code = 1; code <= BoxPointCount; code++) {
        const auto cell = ReferenceCell(code);
        controls.push_back({{true, cell.x1 - 8, cell.y1 - 4, cell.x2 + 8, cell.y2 + 4}, [=, this] {
            reference = code;
            if (absolute) FollowReference();
        }});
    }
    if (copiesAllowed) controls.push_back({Region(Margin, 298, inner, ButtonHeight), [this] { outcome = AppliedToCopy; }, GetProgramText(1005), "UmfDupliz"});
    controls.push_back({Region(Margin, 328, inner, ButtonHeight), [this] { outcome = Applied; }, GetProgramText(1006), "Mass"});
    return controls;
}

void TTransformDialog::Draw()
{
    HideSoftCursor();
    DrawWindowBox(window.X1, window.Y1, window.X2, window.Y2, GetProgramText(1004), BoxWindow2);
    for (const auto& control : Controls()) {
        const auto fill = control.sunken ? ColorScheme.Highlight : ColorScheme.Window2;
        if (!control.caption.empty()) DrawButton(control.caption, control.icon, control.region, ColorLightGrey, ColorBlack, ButtonRaised);
        else if (!control.icon.empty()) DrawIconButton(control.icon, control.region, fill, control.sunken);
    }
    DrawNamedBitmap(window.X1 + Margin, window.Y1 + 71, 16, 16, page == RotationPage || page == SlantPage ? "UMFGrad" : "UMFPos");
    SetPenColor(ColorBlack);
    DrawTextDialogFont(window.X1 + Margin + 22, window.Y1 + 74, GetProgramText(Pages[page].title));
    for (int row = 0; row < Pages[page].rows; row++) {
        const auto field = FieldOfRow(row);
        SetPenColor(ColorBlack);
        DrawTextDialogFont(window.X1 + Margin + 2, field.Row * 16 + TextInRow, CaptionOf(row));
        DrawCellFieldBox(field.Column, field.Row, field.Width);
        DrawFieldText(field, RealToText(3, 3, Values()[row]));
    }
    DrawNamedBitmap(window.X1 + GridLeft, window.Y1 + GridTop, 80, 64, "UMFBezug");
    const auto cell = ReferenceCell(reference);
    FillRectRGB(cell.x1, cell.y1, cell.x2, cell.y2, AccentColor);
}

// --- the dialog's loop ---------------------------------------------------------------------------

int TTransformDialog::EditCurrentRow()
{
    const auto field = FieldOfRow(currentRow);
    const float shown = RoundToDecimals(Values()[currentRow], 3);
    float value = shown;
    const int code = EditRealField(value, field.Column, field.Row, LimitOf(currentRow), -LimitOf(currentRow), 3, field.Width);
    if (value != shown) SetValue(currentRow, value);
    return code;
}

void TTransformDialog::HandleClick()
{
    const auto controls = Controls();
    const auto hit = std::ranges::find_if(controls, [](const auto& control) { return control.region.Contains(MouseX, MouseY); });
    if (hit != controls.end()) hit->act();
    else DragPopupWindow(window);
    Draw();
    WaitMouseRelease();
}

TOutcome TTransformDialog::Run()
{
    const TModalScreen modal;
    const auto interrupt = std::exchange(UiInterrupt, uint8_t(0));
    OpenPopupWindowSlot([this] { Draw(); }, window);
    while (outcome == StillOpen) {
        Draw();
        const int code = EditCurrentRow(), lastRow = Pages[page].rows - 1;
        if (std::exchange(UiInterrupt, uint8_t(0)) == InterruptRedrawn) continue;                 // the screen was drawn anew
        if (MouseState() == MouseLeft) HandleClick();
        else if (code == LeaveCancel) outcome = Cancelled;
        else if (code == LeaveAccept) outcome = Applied;
        else if (code == LeaveNext || code == LeaveDown) currentRow = std::min(currentRow + 1, lastRow);
        else if (code == LeaveUp) currentRow = std::max(currentRow - 1, 0);
        else if (code == LeavePageUp || code == LeavePageDown) currentRow = code == LeavePageUp ? 0 : lastRow;
    }
    UiInterrupt = interrupt;
    ClosePopupWindowSlot(window);
    WaitMouseRelease();
    KeptSettings = {page, absolute, reference, Values(), HasOwnCentre()};
    return outcome;
}

}  // namespace

void ApplyTransformDialog(bool copiesAllowed)
{
    if (!SelectionHasRecords()) return;
    const auto box = VectorArrayExtents(ReadVectorFile(SelectionFile));
    const auto outcome = TTransformDialog(box, copiesAllowed).Run();
    const int flags = !copiesAllowed ? ChangeWithoutUndo : outcome == AppliedToCopy ? ChangeLeavesCopy : 0;
    if (outcome != Cancelled) TransformSelectionFile(TransformsOf(KeptSettings, box), flags);
}

void RunTransformDialog() { ApplyTransformDialog(true); }

void ResetTransformDialog() { KeptSettings = {}; }
