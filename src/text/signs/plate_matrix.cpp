#include "text/signs/plate_matrix.h"

#include <algorithm>
#include <cmath>

#include "edit/overlay.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "store/layer_files.h"
#include "store/layer_window.h"
#include "store/redraw.h"
#include "store/undo.h"
#include "text/signs/layout_previews.h"
#include "text/signs/sign_frames.h"
#include "ui/vector_painter.h"
#include "ui/widgets/live_form.h"
#include "ui/widgets/popup_menu.h"
#include "ui/widgets/spin_box.h"
#include "ui/work_area.h"

constexpr int MessageTooManySigns = 3850;

TMatrixCapacity PlateMatrixCapacity(const TSignLayoutSettings& settings)
{
    const auto plate = settings.Plate;
    const auto fitting = [](double room, double size, double gap) { return int(std::clamp((room + gap + 1e-4) / (size + gap), 0.0, double(MaxTextLines))); };
    const int across = fitting(plate.PlateWidth - plate.PlateMarginLeft - plate.PlateMarginRight, settings.Size.SignWidth, plate.PlateGapX);
    const int down = fitting(plate.PlateHeight - plate.PlateMarginBottom - plate.PlateMarginTop, settings.Size.SignHeight, plate.PlateGapY);
    const int total = std::max(+plate.SignTotal, 1), columns = std::min(across, total);
    return {columns, columns < 1 ? 0 : std::min((total + columns - 1) / columns, down)};
}

std::vector<TExtentsRecord> SignsOnPlate(const TSignLayoutSettings& settings)
{
    const auto plate = settings.Plate;
    const auto [columns, rows] = PlateMatrixCapacity(settings);
    const float width = settings.Size.SignWidth, height = settings.Size.SignHeight;
    const bool downwards = settings.PlateArrangement == ArrangedInColumns;
    std::vector<TExtentsRecord> signs;
    for (int i = 0; i < std::min(columns * rows, std::max(+plate.SignTotal, 1)); i++) {
        const int row = downwards ? i % rows : i / columns, along = downwards ? i / rows : i % columns;
        const int column = settings.PlateArrangement == ArrangedInMeander && row % 2 == 1 ? columns - 1 - along : along;
        const float left = plate.PlateMarginLeft + float(column) * (width + plate.PlateGapX);
        signs.push_back(SignBox(width, height, left, plate.PlateHeight - plate.PlateMarginTop - height - float(row) * (height + plate.PlateGapY)));
    }
    return signs;
}

// The frames run in the middle of the gaps.
static TVectorArray FramesAround(std::vector<TExtentsRecord> signs, const TPlateMatrix& plate)
{
    const float x = plate.PlateGapX / 2, y = plate.PlateGapY / 2;
    for (auto& box : signs) box = {{KindBoxMin, box.min.x - x, box.min.y - y}, {KindBoxMax, box.max.x + x, box.max.y + y}};
    return SignFrames(plate.PlateFrameKind, signs);
}

bool LayoutPlateMatrix(const TSignLayout& layout)
{
    const auto ofOneSign = LayoutBoxes(layout);
    auto signs = SignsOnPlate(layout);
    if (signs.empty() || ofOneSign.empty()) {
        ErrorBox(MessageTooManySigns);
        return false;
    }
    if (signs.size() * ofOneSign.size() > MaxTextLines) {
        InfoBox(GetProgramText(MessageTooManyLines));
        signs.resize(MaxTextLines / ofOneSign.size());
    }
    std::vector<TLayoutBox> boxes;
    for (const auto& sign : signs)
        for (const auto& box : ofOneSign) boxes.push_back({box.left + sign.min.x, box.bottom + sign.min.y, box.width, box.height, box.alignment, box.gap});
    auto store = ReadTextStore();
    PlaceTextsInBoxes(store, boxes, layout.LayoutFont, CurrentLayer);
    return StoreSigns(store, FramesAround(signs, layout.Plate), layout.Plate.PlateFrameLayer);
}

// --- the menu ------------------------------------------------------------------------------------

namespace {

constexpr struct { int text; const char* icon; int title; float TPlateMatrix::* field; float min = 0, max = 1000, step = 0.2f; } Lengths[] = {
    {3857, "_DATENRAHMENX", 3334, &TPlateMatrix::PlateWidth, 1, 10000, 1},
    {3858, "_DATENRAHMENY", 3335, &TPlateMatrix::PlateHeight, 1, 10000, 1},
    {3859, "_ARBEITSRANDX", 3328, &TPlateMatrix::PlateMarginLeft},
    {3860, "_ARBEITSRANDY", 3329, &TPlateMatrix::PlateMarginBottom},
    {3861, "_ARBRANDX1", 3330, &TPlateMatrix::PlateMarginRight},
    {3862, "_ARBRANDY1", 3331, &TPlateMatrix::PlateMarginTop},
    {3863, "_SCHILDABSX", 577, &TPlateMatrix::PlateGapX},
    {3864, "_SCHILDABSY", 578, &TPlateMatrix::PlateGapY},
};
enum TEntry { EntryKind = 1, EntryFirstLength = 2, EntryFrame = 10, EntryLayer, EntryTotal, EntryStart };

bool HasTable(const TSignLayout& layout, TLayoutKind kind) { return kind == ColumnLayout ? !layout.ColumnsFresh : !layout.LinesFresh; }

void SwitchLayoutKind(TSignLayout& layout)
{
    const auto other = layout.Kind == ColumnLayout ? LineLayout : ColumnLayout;
    if (HasTable(layout, other)) layout.Kind = other;
}

void PreviewPlateMatrix(const TSignLayout& layout)
{
    constexpr int plateColor = 4;
    const auto signs = SignsOnPlate(layout);
    ClearWorkArea();
    FillWorldBox(SignBox(layout.Plate.PlateWidth, layout.Plate.PlateHeight), SignPreviewColor, plateColor);
    int number = 0;
    for (const auto& sign : signs) DrawNumberedBox({sign.min.x, sign.min.y, layout.Size.SignWidth, layout.Size.SignHeight}, ++number, RgbColor(230, 230, 255));
    DrawVectors(FramesAround(signs, layout.Plate), LayerColor(layout.Plate.PlateFrameLayer));
}

void LimitSignTotal(TSignLayout& layout)
{
    constexpr int arePossible = 3851, columnsText = 3852, rowsText = 3853;
    const auto [columns, rows] = PlateMatrixCapacity(layout);
    if (columns * rows >= layout.Plate.SignTotal) return;
    layout.Plate.SignTotal = std::max(columns * rows, 1);
    InfoBox(GetProgramText(MessageTooManySigns) + "\r\n" + IntToText(columns * rows) + ' ' + GetProgramText(arePossible) + "\r\n" +
            GetProgramText(columnsText) + " = " + IntToText(columns) + "\r\n" + GetProgramText(rowsText) + " = " + IntToText(rows));
}

int ShowMatrixMenu(const TSignLayout& layout)
{
    constexpr int lineHeight = 21, fontKind = 2, width = 250;
    const auto plate = layout.Plate;
    const bool columns = layout.Kind == ColumnLayout;
    TPopupMenuRecord menu{.X = ScreenMaxX, .Y = WorkTop + 16, .Title = GetProgramText(3854), .DimBackground = false};
    menu.Entries.push_back({GetProgramText(columns ? 3855 : 3856), columns ? "_SCHILDKOLONNEN" : "Schild"});
    for (const auto& length : Lengths)
        menu.Entries.push_back({GetProgramText(length.text) + RealToText(0, 3, FieldOf(plate, length.field)), length.icon, EntryChosen});
    menu.Entries.insert(menu.Entries.end(), {
        {GetProgramText(3865) + SignFrameKindText(plate.PlateFrameKind), "RandRahmen"},
        {GetProgramText(3866) + IntToText(plate.PlateFrameLayer), "LayerNummer", plate.PlateFrameKind == FrameNone ? EntryGrey : EntryBlack},
        {GetProgramText(3867) + IntToText(plate.SignTotal), "_RANDOMNR"},
        {GetProgramText(2040), "OK", EntryMarked},
    });
    return ShowPopupMenuEx(menu, lineHeight, MenuClosesOnChoice, fontKind, width);
}

void EditEntry(TSignLayout& layout, int entry)
{
    constexpr int count = 1129;
    auto& plate = layout.Plate;
    if (entry == EntryKind) SwitchLayoutKind(layout);
    else if (entry == EntryFrame) plate.PlateFrameKind = uint16_t(PickSignFrameKind(plate.PlateFrameKind, FrameCutLines));
    else if (entry == EntryLayer) plate.PlateFrameLayer = int16_t(ChooseLayer(plate.PlateFrameLayer).value_or(+plate.PlateFrameLayer));
    else if (entry == EntryTotal) {
        int32_t total = plate.SignTotal;
        if (AskIntegerValue(GetProgramText(count), entry, total, 1, MaxTextLines, 1) == LeaveCancel) return;
        plate.SignTotal = total;
        LimitSignTotal(layout);
    } else {
        const auto& length = Lengths[entry - EntryFirstLength];
        float value = FieldOf(plate, length.field);
        AskRealValue(GetProgramText(length.title), entry, value, length.min, length.max, length.step);
        SetFieldOf(plate, length.field, value);
    }
}

bool EditMatrix(TSignLayout& layout)
{
    TOverlay preview;
    preview.Add([&] { PreviewPlateMatrix(layout); });
    for (;;) {
        RedrawToExtentsInMode(ViewBesideLiveForm(SignBox(layout.Plate.PlateWidth, layout.Plate.PlateHeight)), ModeDrawing);
        const int chosen = ShowMatrixMenu(layout);
        if (chosen <= 0) return false;
        if (chosen != EntryStart) {
            EditEntry(layout, chosen);
            continue;
        }
        const TOneUndoStep withPlate;
        TakeUndoSnapshot(UndoPlate);
        if (LayoutPlateMatrix(layout)) return true;
    }
}

}  // namespace

bool RunPlateMatrixMenu()
{
    auto layout = CurrentSignLayout();
    if (!HasTable(layout, layout.Kind)) SwitchLayoutKind(layout);
    if (!HasTable(layout, layout.Kind)) {
        InfoBox(GetProgramText(MessageNothingThere));
        return false;
    }
    const bool made = EditMatrix(layout);
    if (made) {
        StoreSignLayout(layout);
        const auto plate = layout.Plate;
        PlateMargins = {-plate.PlateMarginLeft, -plate.PlateMarginBottom, -plate.PlateMarginRight, -plate.PlateMarginTop};
        SetPlate(SignBox(plate.PlateWidth, plate.PlateHeight));
    }
    RedrawToExtentsInMode(PlateExtents, ModeDrawing);
    return made;
}
