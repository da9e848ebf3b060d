#include "text/plate_fit.h"

#include <algorithm>
#include <cmath>

#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/undo.h"
#include "text/text_layout.h"
#include "ui/drawing.h"
#include "ui/icons.h"
#include "ui/main_window.h"
#include "ui/widgets/fields.h"
#include "ui/work_area.h"

// --- fitting -------------------------------------------------------------------------------------

namespace {

constexpr char Fits = 'E', Enlarges = 'V', AsItIs = 'A';

class TPlateFit {
public:
    TPlateFit(std::vector<TTextSlot>& slots, const TTextStoreHeader& storeHeader, const TTextToolSettings& options, const TFreeArea& freeArea);
    TFitOutcome Run();

private:
    bool Prepare();                           // the lines as they are measured; false: one lies on an arc or is turned
    void Measure();
    bool Resize();                            // false: the spacing can't be fitted
    void EnlargeAll();
    void Place();
    float BlockHeight() const;
    float Width() const { return area.right - area.left; }
    float Height() const { return area.top - area.bottom; }

    const TTextStoreHeader& header;
    const TTextToolSettings& settings;
    const TFreeArea& area;
    std::vector<TTextSlot*> lines;            // those with text
    const bool fitsHeight, fitsSpacing, fitsWidth;
    float widest = 0;
};

TPlateFit::TPlateFit(std::vector<TTextSlot>& slots, const TTextStoreHeader& storeHeader, const TTextToolSettings& options, const TFreeArea& freeArea)
    : header(storeHeader), settings(options), area(freeArea), fitsHeight(options.Sizes == Fits), fitsSpacing(options.Spacing == Fits),
      fitsWidth(options.Distortion == Fits)
{
    for (auto& slot : slots)
        if (TextLineHasText(slot.line)) lines.push_back(&slot);
}

// What is kept in millimetres grows with the letters.
void SetHeight(TTextLineRecord& line, float height)
{
    const float ratio = height / line.height;
    line.height = height;
    if (line.lineSpacing < 0) line.lineSpacing *= ratio;
    if (line.widthKind != 'V') line.lineWidth *= ratio;
}

bool TPlateFit::Prepare()
{
    constexpr float measuredHeight = 10;
    const float height = lines.front()->line.height;
    for (auto* slot : lines) {
        auto& line = slot->line;
        if (line.radius != 0 || line.angle != 0) return false;
        if (fitsSpacing) SetHeight(line, height);
        if (fitsHeight) SetHeight(line, measuredHeight);
        if (fitsWidth) {
            line.widthFactor = std::copysign(1.0f, line.widthFactor);      // mirrored ones stay so
            line.widthKind = 'V';
        }
        if (settings.FixedSpacing > 0) line.lineSpacing = settings.FixedSpacing;
    }
    return true;
}

void TPlateFit::Measure()
{
    constexpr float narrowest = 0.01f;
    widest = narrowest;
    for (const auto* slot : lines) {
        auto line = LineAsDrawn(header, slot->line);
        if (line.widthKind == 'T') line.widthKind = 'V';      // the letters count, not their field
        widest = std::max(widest, std::abs(MeasureTextLine(header, line)));
    }
}

// From the first line's top to the last one's base line.
float TPlateFit::BlockHeight() const
{
    auto place = lines.front()->line;
    const float top = place.y + place.height;
    for (size_t i = 1; i < lines.size(); i++) {
        const float y = NextLinePosition(place, lines[i]->line).y;
        place = lines[i]->line;
        place.y = y;
    }
    return top - place.y;
}

bool TPlateFit::Resize()
{
    const float count = float(lines.size()), widthRatio = Width() / widest, ratio = std::min(widthRatio, Height() / BlockHeight());
    float sum = 0, gap = -1;
    for (const auto* slot : lines) sum += slot->line.height;
    if (fitsSpacing && !fitsHeight) {
        if (Height() <= sum) return false;
        if (count > 1) gap = (Height() - sum) / (count - 1);
    }
    const float height = fitsWidth ? Height() / (1.5f * count - 0.5f) : 10 * ratio;      // half a line between two
    if (fitsHeight && fitsWidth) gap = height / 2;
    for (auto* slot : lines) {
        auto& line = slot->line;
        const float before = line.height;
        if (fitsHeight) SetHeight(line, height);
        if (fitsWidth) line.widthFactor *= widthRatio * before / line.height;
        if (gap >= 0 && settings.FixedSpacing <= 0) line.lineSpacing = gap / line.height * 10 + 10;
    }
    return true;
}

void TPlateFit::EnlargeAll()
{
    const float ratio = std::min(Width() / widest, Height() / BlockHeight());
    for (auto* slot : lines) {
        auto& line = slot->line;
        SetHeight(line, line.height * ratio);
    }
}

// Stacked from the top; with the width alone fitted each line keeps its height on the plate.
void TPlateFit::Place()
{
    const float block = BlockHeight(), spare = Height() - block;
    const float top = settings.Vertical == 'O' ? area.top : settings.Vertical == 'U' ? area.bottom + block : area.top - spare / 2;
    const bool stacks = fitsHeight || fitsSpacing || !fitsWidth || settings.FixedSpacing > 0;
    const TTextLineRecord* previous = nullptr;
    for (auto* slot : lines) {
        auto& line = slot->line;
        const int rise = line.alignment & AlignRow;
        if (rise == AlignMiddle) line.y -= line.height / 2;
        if (rise == AlignTop) line.y -= line.height;
        const int column = settings.Horizontal == 'l' ? AlignLeft : settings.Horizontal == 'r' ? AlignRight
                         : settings.Horizontal == 'z' ? AlignCentre : line.alignment & AlignColumn;
        line.alignment = uint8_t(AlignBaseLine | column);
        line.x = ReferenceX(line, area.left, area.right);
        if (stacks) line.y = previous ? NextLinePosition(*previous, line).y : top - line.height;
        slot->frame = LayoutTextLine(header, line);
        previous = &line;
    }
}

TFitOutcome TPlateFit::Run()
{
    if (lines.empty()) return FitNoText;
    if (!Prepare()) return FitNotStraight;
    Measure();
    if (fitsHeight || fitsSpacing || fitsWidth) {
        if (!Resize()) return FitTooHigh;
    } else if (settings.Sizes == Enlarges) {
        EnlargeAll();
    } else if (BlockHeight() > Height()) {
        return FitTooHigh;
    }
    Place();
    return FitDone;
}

}  // namespace

TFitOutcome FitLines(TTextStore& store, const TTextToolSettings& settings, const TFreeArea& area)
{
    auto slots = store.lines;
    const auto outcome = TPlateFit(slots, store.header, settings, area).Run();
    if (outcome == FitDone) store.lines = std::move(slots);
    return outcome;
}

// --- the dialog ----------------------------------------------------------------------------------

namespace {

class TFitDialog {
public:
    TFitDialog(int top, TTextToolSettings& settings);
    bool Run();

private:
    static constexpr int Height = 126, ButtonSize = 33;

    void Draw();
    void DrawChoice(const TScreenRegion& region, std::string_view picture, bool pressed) const;
    int LeftButton();
    void NextMode();
    void Switch(char& option);

    const TModalScreen modal;
    TTextToolSettings& chosen;
    TPopupWindowRecord window;
    TScreenRegion ok, cancel, mode, spacing, distortion;
};

TFitDialog::TFitDialog(int top, TTextToolSettings& settings) : chosen(settings), window(SidePanelX, ScreenMaxX, top, top + Height) {}

// The texts that explain a choice, a line each.
struct TExplanation { int first, second; };
TExplanation ExplanationOf(const TTextToolSettings& settings)
{
    if (settings.Sizes == Fits) return {2072, 2073};
    if (settings.Sizes == Enlarges) return {2411, 2073};
    if (settings.Spacing == Fits) return settings.Distortion == Fits ? TExplanation{2074, 2075} : TExplanation{2076, 2077};
    return settings.Distortion == Fits ? TExplanation{2078, 2079} : TExplanation{2070, 2071};
}

void TFitDialog::DrawChoice(const TScreenRegion& region, std::string_view picture, bool pressed) const
{
    FillRectRGB(region.x1, region.y1, region.x2, region.y2, pressed ? 0xFFFFFF : ColorScheme.Button);
    pressed ? DrawSunkenFrame(region.x1, region.y1, region.x2, region.y2) : DrawRaisedFrame(region.x1, region.y1, region.x2, region.y2);
    constexpr int size = 24;
    DrawNamedBitmap(region.x1 + (ButtonSize - size) / 2, region.y1 + (ButtonSize - size) / 2, size, size, picture);
}

void TFitDialog::Draw()
{
    constexpr int title = 1510;
    OpenOkCancelBoxAt(window.X1, window.Y1, window.X2, window.Y2, GetProgramText(title), ok, cancel);
    const int y = window.Y1 + 34, middle = (window.X1 + window.X2 - ButtonSize) / 2;
    const auto place = [=](int x) { return TScreenRegion{true, x, y, x + ButtonSize - 1, y + ButtonSize - 1}; };
    mode = place(window.X1 + 12);
    spacing = place(middle);
    distortion = place(window.X2 - 12 - ButtonSize + 1);
    DrawChoice(mode, chosen.Sizes == Enlarges ? "TextAnpVergr" : "TextAnpassHoehe", chosen.Sizes != AsItIs);
    DrawChoice(spacing, "TextAnpassAbst", chosen.Spacing == Fits);
    DrawChoice(distortion, "TextAnpassVerz", chosen.Distortion == Fits);
    const auto explanation = ExplanationOf(chosen);
    SetPenColor(ColorBlack);
    DrawTextDialogFont(window.X1 + 12, y + 44, GetProgramText(explanation.first));
    DrawTextDialogFont(window.X1 + 12, y + 60, GetProgramText(explanation.second));
}

void TFitDialog::NextMode()
{
    if (chosen.Sizes == Fits) {
        chosen.Sizes = AsItIs;
        return;
    }
    chosen.Sizes = chosen.Sizes == Enlarges ? Fits : Enlarges;
    chosen.Spacing = chosen.Distortion = AsItIs;
}

void TFitDialog::Switch(char& option)
{
    option = option == Fits ? AsItIs : Fits;
    if (option == Fits) chosen.Sizes = AsItIs;
}

int TFitDialog::LeftButton()
{
    const auto hit = [](const TScreenRegion& region) { return region.Contains(MouseX, MouseY); };
    if (hit(ok)) return LeaveAccept;
    if (hit(cancel)) return LeaveCancel;
    if (hit(mode)) NextMode();
    else if (hit(spacing)) Switch(chosen.Spacing);
    else if (hit(distortion)) Switch(chosen.Distortion);
    else DragPopupWindow(window);
    Draw();
    WaitMouseRelease();
    return LeaveNone;
}

bool TFitDialog::Run()
{
    const TFreshInput fresh;
    OpenPopupWindowSlot([this] { Draw(); }, window);
    Draw();
    WaitMouseRelease();
    for (;;) {
        const auto input = ReadFieldInput();
        const int code = input.Mouse == MouseLeft ? LeftButton() : LeavingCodeOf(input);
        if (code == LeaveCancel || UiInterrupt) return false;
        if (code == LeaveAccept || (code == LeaveNext && !input.Extended)) return true;
    }
}

}  // namespace

bool FitTextsToPlate(int y, int alignment)
{
    auto settings = GetParam(TextToolSettingsBlock);
    const bool confirmed = TFitDialog(y, settings).Run();
    WaitMouseRelease();
    if (!confirmed) return false;
    if (!TextStorePresent()) {
        ErrorBox(FitNoText);
        return false;
    }
    const int column = settings.Sizes == Enlarges ? 0 : alignment & AlignColumn;
    settings.FixedSpacing = 0;
    settings.Vertical = 'M';
    settings.Horizontal = column == AlignLeft ? 'l' : column == AlignRight ? 'r' : 'z';
    PutParam(TextToolSettingsBlock, settings);

    const auto margins = PlateMarginsOf();
    const auto& [min, max] = PlateExtents;
    auto store = ReadTextStore();
    const auto outcome = FitLines(store, settings, {min.x + margins.left, min.y + margins.bottom, max.x - margins.right, max.y - margins.top});
    if (outcome != FitDone) {
        ErrorBox(outcome);
        return false;
    }
    StoreFirstLineAsTextDefaults();           // with the sizes that were typed
    TakeUndoSnapshot(UndoTexts);
    const bool written = WriteTextStore(store);
    NoteFittedTexts();
    return written;
}
