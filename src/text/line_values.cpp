#include "text/line_values.h"

#include <algorithm>
#include <cmath>
#include <cstring>

#include "fonts/font_list.h"
#include "shell/menus.h"
#include "shell/services/number_format.h"
#include "shell/services/program_texts.h"
#include "store/plane_geometry.h"
#include "store/undo.h"
#include "text/text_layout.h"
#include "text/text_options.h"
#include "ui/main_window.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/widgets/popup_menu.h"
#include "ui/widgets/spin_box.h"
#include "ui/widgets/status_line.h"

namespace {

// Entries of the side menu, from 0.
enum TEntry {
    EntryMode = 0, EntryNumber = 1, EntryFont = 3, EntryCase = 4, EntryHeight = 5, EntryWidthFactor = 6, EntryLineWidth = 7, EntrySlant = 8,
    EntryLetterSpacing = 9, EntryAlignment = 10, EntryRadius = 11, EntryAngle = 12, EntrySide = 13, EntryLineSpacing = 14,
};

bool OnArc() { return CurrentTextLine.radius != 0; }

// --- the side menu -------------------------------------------------------------------------------

std::string_view AlignmentIcon(int alignment)
{
    constexpr struct { int alignment; std::string_view icon; } icons[] = {
        { 76, "TextModUL"}, { 82, "TextModUR"}, { 90, "TextModUM"}, {140, "TextModML"}, {146, "TextModMR"}, {154, "TextModMM"},
        {204, "TextModOL"}, {210, "TextModOR"}, {218, "TextModOM"},
    };
    const auto found = std::ranges::find(icons, alignment, [](const auto& i) { return i.alignment; });
    return found == std::end(icons) ? "" : found->icon;
}

std::string_view SideIcon(char side)
{
    if (OnArc()) return side == 'P' ? "TextKrPos" : "TextKrNeg";
    return side == 'P' ? "TextRichtPos" : "TextRichtNeg";
}

std::string NumberText(float value) { return TrimLeadingBlanks(RealToText(8, 3, value)); }

std::string LineSpacingText(float spacing) { return spacing > 0 ? RealToText(0, 0, spacing * 10) + "%" : NumberText(spacing); }

void ShowIcon(int entry, std::string_view icon) { SetSideMenuBitmap(entry, icon, 16, 16); }

}  // namespace

void ShowLineWidth()
{
    SetSideMenuValue(EntryWidthFactor, NumberText(CurrentTextLine.widthFactor));
    SetSideMenuValue(EntryLineWidth, NumberText(CurrentTextLine.lineWidth));
}

void ShowLineValues()
{
    constexpr int blockMode = 1061, singleLines = 1062;
    const auto& line = CurrentTextLine;
    if (OnArc()) TextBlockMode = false;                    // a line on an arc belongs to no block
    SetSideMenuValue(EntryMode, GetProgramText(TextBlockMode ? blockMode : singleLines));
    SetSideMenuValue(EntryNumber, std::to_string(CurrentTextLineNumber));
    SetSideMenuValue(EntryFont, std::string_view(line.font));
    ShowIcon(EntryCase, line.caseMode == 'G' ? "TextGrossBu" : "TextGrKlBu");
    SetSideMenuValue(EntryHeight, NumberText(line.height));
    ShowLineWidth();
    SetSideMenuValue(EntrySlant, NumberText(line.slant));
    SetSideMenuValue(EntryLetterSpacing, NumberText(line.letterSpacing));
    ShowIcon(EntryAlignment, AlignmentIcon(line.alignment));
    SetSideMenuValue(EntryRadius, TextBlockMode ? "" : NumberText(line.radius));
    SetSideMenuValue(EntryAngle, NumberText(line.angle));
    ShowIcon(EntrySide, SideIcon(line.side));
    SetSideMenuValue(EntryLineSpacing, LineSpacingText(line.lineSpacing));
    DrawLayerButton(line.layer, false);
}

void ChangeCurrentLine(TBlockView& view, TLineProperty property, const std::function<void(TTextLineRecord&)>& change)
{
    auto line = CurrentTextLine;
    change(line);
    if (std::memcmp(&line, &CurrentTextLine, sizeof line) == 0) return;
    TakeUndoSnapshot(UndoTexts);
    UpdateTextBlock(CurrentTextLineNumber, line, property);
    view.Show();
}

// --- numbers -------------------------------------------------------------------------------------

namespace {

struct TStep { float upTo, step; };           // the first row that is large enough for the value
constexpr float AnySize = 1e9f;
constexpr TStep FactorSteps[] = {{2, 0.05f}, {AnySize, 0.1f}}, WidthSteps[] = {{10, 0.2f}, {100, 1}, {AnySize, 5}}, SpacingSteps[] = {{5, 0.05f}, {AnySize, 0.1f}},
                RadiusSteps[] = {{50, 0.5f}, {AnySize, 1}}, HeightSteps[] = {{0.05f, 0.005f}, {0.5f, 0.01f}, {10, 0.1f}, {AnySize, 0.5f}}, WholeSteps[] = {{AnySize, 1}};

struct TNumber {
    TLineProperty property;
    int entry;
    float TTextLineRecord::* field;
    float min, max;
    std::span<const TStep> steps;
    char widthKind = 0;                       // the value only counts with it
    const char* unit = "";
};

constexpr TNumber Height{PropertyHeight, EntryHeight, &TTextLineRecord::height, 0.005f, 9999.99f, HeightSteps},
    WidthFactor{PropertyWidthFactor, EntryWidthFactor, &TTextLineRecord::widthFactor, -100, 100, FactorSteps, 'V'},
    LineWidth{PropertyLineWidth, EntryLineWidth, &TTextLineRecord::lineWidth, -9999.999f, 9999.999f, WidthSteps, 'B', "[mm]"},
    Slant{PropertySlant, EntrySlant, &TTextLineRecord::slant, -50, 50, WholeSteps},
    LetterSpacing{PropertyLetterSpacing, EntryLetterSpacing, &TTextLineRecord::letterSpacing, 0, 100, SpacingSteps},
    Radius{PropertyRadius, EntryRadius, &TTextLineRecord::radius, -9999.999f, 9999.999f, RadiusSteps},
    Angle{PropertyAngle, EntryAngle, &TTextLineRecord::angle, -359.999f, 359.999f, WholeSteps},
    FieldFactor{PropertyWidthKind, EntryWidthFactor, &TTextLineRecord::widthFactor, -100, 100, FactorSteps, 'T'},
    FieldWidth{PropertyWidthKind, EntryLineWidth, &TTextLineRecord::lineWidth, -9999.999f, 9999.999f, WidthSteps, 'T', "[mm]"};

float StepFor(const TNumber& number, float value)
{
    return std::ranges::find_if(number.steps, [=](const TStep& s) { return std::abs(value) <= s.upTo; })->step;
}

std::string MenuLabel(int entry, std::string_view unit)
{
    constexpr int editorPage = 20;
    constexpr size_t longest = 8;
    const auto text = ReadMenuPage(editorPage)[size_t(entry)].text;
    return text.substr(0, std::min(text.find(':') + 1, longest)) + std::string(unit);
}

// Where the text begins and ends on its arc, and how much it covers.
void ShowAngles()
{
    if (!OnArc()) return;
    const auto degrees = [](float angle) { return RealToText(0, 3, angle * 180 / Pi) + std::string("°"_t); };
    const float start = CurrentTextFrame.arcs[0].start, end = CurrentTextFrame.arcs[1].start;
    ShowStatusNoticeWithIcon("AnzeigWi", "AW=" + degrees(start) + "  EW=" + degrees(end) + "  WL=" + degrees(std::abs(end - start)));
}

// A number that follows from the line and leads back to it, such as the angle that a text covers on its arc.
struct TForm {
    std::function<float(const TTextLineRecord&)> read;
    std::function<void(TTextLineRecord&, float)> write;
};

class TNumberEdit {
public:
    TNumberEdit(TBlockView& blockView, const TNumber& edited, TForm shownForm) : view(blockView), number(edited), form(std::move(shownForm)) {}
    void Run(std::string_view title, float min, float max);

private:
    void Apply(float value);
    TBlockView& view;
    const TNumber& number;
    TForm form;
    bool changed = false;
};

void TNumberEdit::Apply(float value)
{
    if (!changed) TakeUndoSnapshot(UndoTexts);
    changed = true;
    auto line = CurrentTextLine;
    if (number.widthKind && line.widthKind != number.widthKind) {
        line.widthKind = number.widthKind;
        form.write(line, value);
        UpdateTextBlock(CurrentTextLineNumber, line, PropertyWidthKind);
        line = CurrentTextLine;
    }
    form.write(line, value);
    UpdateTextBlock(CurrentTextLineNumber, line, number.property);
    view.Show();
    ShowLineValues();
    ShowAngles();
}

void TNumberEdit::Run(std::string_view title, float min, float max)
{
    const TModalScreen modal(false);
    TSpinFieldRecord spin{.Value = form.read(CurrentTextLine), .Min = min, .Max = max};
    TPopupWindowRecord window;
    OpenTitledSpinBox(ScreenMaxX / 8, number.entry, title, spin, window);
    WaitMouseRelease();
    float shown = spin.Value;
    do {
        spin.Step = StepFor(number, spin.Value);
        SpinControlStep(spin, true);
        if (spin.Value == shown || spin.Result == LeaveCancel) continue;
        shown = spin.Value;
        Apply(shown);
    } while (spin.Result == LeaveNone);
    WaitMouseRelease();
    if (spin.Result != LeaveCancel || !changed || !RestoreUndoSnapshot(false)) return;
    CurrentTextLine = ReadTextLine(CurrentTextLineNumber);
    CurrentTextFrame = ReadTextFrame(CurrentTextLineNumber);
    view.Show();
}

void EditNumber(TBlockView& view, const TNumber& number)
{
    const TForm field{[&](const TTextLineRecord& line) { return FieldOf(line, number.field); },
                      [&](TTextLineRecord& line, float value) { SetFieldOf(line, number.field, value); }};
    TNumberEdit(view, number, field).Run(MenuLabel(number.entry, number.unit), number.min, number.max);
}

// The factor at which the text just fills its field.
float FittedWidthFactor()
{
    auto line = CurrentTextLine;
    line.widthFactor = 100;
    line.widthKind = 'T';
    MeasureTextLine(ReadTextStoreHeader(), line);
    return std::abs(line.widthFactor);
}

void EditArcAngle(TBlockView& view)
{
    constexpr float fullCircle = 360, toDegrees = float(180 / Pi);
    const TForm angle{[](const TTextLineRecord& line) { return line.lineWidth / std::abs(line.radius) * toDegrees; },
                      [](TTextLineRecord& line, float value) { line.lineWidth = std::abs(line.radius) * value / toDegrees; }};
    TNumberEdit(view, LineWidth, angle).Run(MenuLabel(EntryLineWidth, "[°]"_t), -fullCircle, fullCircle);
}

// --- the entries ---------------------------------------------------------------------------------

void AskWidthKind(TBlockView& view)           // only text fields ask: anything else follows from the value that is changed
{
    if (CurrentTextLine.widthKind != 'T') return;
    ChangeCurrentLine(view, PropertyWidthKind, [](auto& line) { line.widthKind = ChooseWidthKind(line.widthKind); });
}

void EditWidthFactor(TBlockView& view)
{
    AskWidthKind(view);
    if (CurrentTextLine.widthKind != 'T') return EditNumber(view, WidthFactor);
    auto number = FieldFactor;
    number.max = FittedWidthFactor();
    number.min = -number.max;
    EditNumber(view, number);
}

void EditLineWidth(TBlockView& view)
{
    AskWidthKind(view);
    if (CurrentTextLine.widthKind == 'T') return EditNumber(view, FieldWidth);
    if (!OnArc()) return EditNumber(view, LineWidth);
    constexpr int title = 3209, inMillimetres = 3210, inDegrees = 3211;
    TPopupMenuRecord menu{.X = ScreenMaxX, .Y = MouseY - 32, .Title = GetProgramText(title),
                          .Entries = {{GetProgramText(inMillimetres), "_TEXTBINMM"}, {GetProgramText(inDegrees), "_TEXTBINGRAD"}}};
    const int chosen = ShowPopupMenu(menu);
    if (chosen == 1) EditNumber(view, LineWidth);
    if (chosen == 2) EditArcAngle(view);
}

void ChooseTextLineFont(TBlockView& view)
{
    ChangeCurrentLine(view, PropertyFont, [](auto& line) { ChooseFontOfLine(line); });
}

void ChooseCaseMode(TBlockView& view)
{
    ChangeCurrentLine(view, PropertyCase, [](auto& line) { line.caseMode = char(ChooseTextOption(TextCase, GetProgramText(1302), line.caseMode)); });
}

void ChooseTextAlignment(TBlockView& view)
{
    ChangeCurrentLine(view, PropertyAlignment, [](auto& line) { line.alignment = uint8_t(ChooseAlignment(GetProgramText(245), line.alignment)); });
}

void ChooseTextDirection(TBlockView& view)
{
    ChangeCurrentLine(view, PropertySide, [](auto& line) { line.side = char(ChooseTextOption(OnArc() ? TextArcSide : TextSide, GetProgramText(1303), line.side)); });
}

void EditLineSpacing(TBlockView& view)
{
    ChangeCurrentLine(view, PropertyLineSpacing, [](auto& line) { line.lineSpacing = LineSpacingDialog(line.lineSpacing, line.height); });
}

void EditRadius(TBlockView& view)
{
    TextBlockMode = false;
    EditNumber(view, Radius);
}

}  // namespace

bool EditLineValue(int command, TBlockView& view)
{
    constexpr struct { int command; void (*edit)(TBlockView&); } entries[] = {
        {1320, ChooseTextLineFont}, {1321, ChooseCaseMode}, {1322, [](TBlockView& v) { EditNumber(v, Height); }}, {1324, EditWidthFactor},
        {1325, EditLineWidth}, {1326, [](TBlockView& v) { EditNumber(v, Slant); }}, {1327, [](TBlockView& v) { EditNumber(v, LetterSpacing); }},
        {1328, ChooseTextAlignment}, {1329, EditRadius}, {1330, [](TBlockView& v) { EditNumber(v, Angle); }}, {1331, ChooseTextDirection}, {1332, EditLineSpacing},
    };
    const auto entry = std::ranges::find(entries, command, [](const auto& e) { return e.command; });
    if (entry == std::end(entries)) return false;
    entry->edit(view);
    return true;
}
