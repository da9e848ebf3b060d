#include "text/line_values.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

#include "screen/menus.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "store/plane_geometry.h"
#include "store/undo.h"
#include "text/text_layout.h"
#include "text/text_options.h"
#include "ui/main_window.h"
#include "ui/widgets/alignment_grid.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/live_form.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/widgets/popup_menu.h"
#include "ui/widgets/spin_box.h"
#include "ui/widgets/status_line.h"

namespace {

bool OnArc(const TTextLineRecord& line) { return line.radius != 0; }

void Remember(const TEditedLines& lines)
{
    if (lines.remember) lines.remember();
    else TakeUndoSnapshot(UndoTexts);
}

// --- the side menu -------------------------------------------------------------------------------

std::string NumberText(float value) { return TrimLeadingBlanks(RealToText(8, 3, value)); }

std::string_view AlignmentIcon(const TTextLineRecord& line)
{
    constexpr struct { int alignment; std::string_view icon; } icons[] = {
        {AlignBaseLine | AlignLeft, "TextModUL"}, {AlignBaseLine | AlignRight, "TextModUR"}, {AlignBaseLine | AlignCentre, "TextModUM"},
        {AlignMiddle | AlignLeft,   "TextModML"}, {AlignMiddle | AlignRight,   "TextModMR"}, {AlignMiddle | AlignCentre,   "TextModMM"},
        {AlignTop | AlignLeft,      "TextModOL"}, {AlignTop | AlignRight,      "TextModOR"}, {AlignTop | AlignCentre,      "TextModOM"},
    };
    const auto found = std::ranges::find(icons, int(line.alignment), [](const auto& i) { return i.alignment; });
    return found == std::end(icons) ? "" : found->icon;
}

std::string_view SideIcon(const TTextLineRecord& line)
{
    if (OnArc(line)) return line.side == 'P' ? "TextKrPos" : "TextKrNeg";
    return line.side == 'P' ? "TextRichtPos" : "TextRichtNeg";
}

std::string LineSpacingText(const TTextLineRecord& line)
{
    return line.lineSpacing > 0 ? RealToText(0, 0, line.lineSpacing * 10) + "%" : NumberText(line.lineSpacing);
}

struct TShownValue {
    int command;
    std::string (*text)(const TTextLineRecord&) = nullptr;
    std::string_view (*icon)(const TTextLineRecord&) = nullptr;
    char inactiveWith = 0;                    // this width kind computes it: it stands in brackets
};
constexpr TShownValue ShownWidths[] = {
    {1324, [](const auto& l) { return NumberText(l.widthFactor); }, nullptr, 'B'},
    {1325, [](const auto& l) { return NumberText(l.lineWidth); }, nullptr, 'V'},
};
constexpr TShownValue ShownValues[] = {
    {1320, [](const auto& l) { return l.font.str(); }},
    {1321, nullptr, [](const auto& l) { return std::string_view(l.caseMode == 'G' ? "TextGrossBu" : "TextGrKlBu"); }},
    {1322, [](const auto& l) { return NumberText(l.height); }},
    {1326, [](const auto& l) { return NumberText(l.slant); }},
    {1327, [](const auto& l) { return NumberText(l.letterSpacing); }},
    {1328, nullptr, AlignmentIcon},
    {1329, [](const auto& l) { return TextBlockMode ? "" : NumberText(l.radius); }},
    {1330, [](const auto& l) { return NumberText(l.angle); }},
    {1331, nullptr, SideIcon},
    {1332, LineSpacingText},
};

void ShowValues(std::span<const TShownValue> values, const TTextLineRecord& line)
{
    constexpr int size = 16;
    for (const auto& value : values) {
        if (value.inactiveWith == line.widthKind) SetSideMenuValue(SideMenuEntryOf(value.command), '(' + value.text(line) + ')');
        else if (value.text) SetSideMenuValue(SideMenuEntryOf(value.command), value.text(line));
        else SetSideMenuBitmap(SideMenuEntryOf(value.command), value.icon(line), size, size);
    }
}

}  // namespace

int SideMenuEntryOf(int command)
{
    const auto page = ReadMenuPage(SideMenuPage);
    const auto entry = std::ranges::find(page, command, &TMenuLine::command);
    return entry == page.end() ? -1 : int(entry - page.begin());
}

void ShowLineWidth(const TTextLineRecord& line) { ShowValues(ShownWidths, LineAsDrawn(CurrentTextStoreHeader, line)); }

void ShowLineValues(const TTextLineRecord& line)
{
    ShowValues(ShownValues, line);
    ShowLineWidth(line);
    DrawLayerButton(line.layer, false);
}

void ChangeLine(const TEditedLines& lines, TLineProperty property, const std::function<bool(TTextLineRecord&)>& change)
{
    auto line = lines.line();
    if (!change(line)) return;
    Remember(lines);
    lines.change(line, property);
}

// --- numbers -------------------------------------------------------------------------------------

namespace {

struct TStep { float upTo, step; };           // the first row that is large enough for the value
constexpr float AnySize = 1e9f;
constexpr TStep FactorSteps[] = {{2, 0.05f}, {AnySize, 0.1f}}, WidthSteps[] = {{10, 0.2f}, {100, 1}, {AnySize, 5}},
                SpacingSteps[] = {{5, 0.05f}, {AnySize, 0.1f}}, RadiusSteps[] = {{50, 0.5f}, {AnySize, 1}},
                HeightSteps[] = {{0.05f, 0.005f}, {0.5f, 0.01f}, {10, 0.1f}, {AnySize, 0.5f}}, WholeSteps[] = {{AnySize, 1}};

struct TNumber {
    TLineProperty property;
    int command;                              // whose entry of the side menu names it
    float TTextLineRecord::* field;
    float min, max;
    std::span<const TStep> steps;
    char widthKind = 0;                       // the value only counts with it
    const char* unit = "";
};

constexpr TNumber Height{PropertyHeight, 1322, &TTextLineRecord::height, 0.005f, 9999.99f, HeightSteps},
    WidthFactor{PropertyWidthFactor, 1324, &TTextLineRecord::widthFactor, -100, 100, FactorSteps, 'V'},
    LineWidth{PropertyLineWidth, 1325, &TTextLineRecord::lineWidth, -9999.999f, 9999.999f, WidthSteps, 'B', "[mm]"},
    Slant{PropertySlant, 1326, &TTextLineRecord::slant, -50, 50, WholeSteps},
    LetterSpacing{PropertyLetterSpacing, 1327, &TTextLineRecord::letterSpacing, -100, 100, SpacingSteps},
    Radius{PropertyRadius, 1329, &TTextLineRecord::radius, -9999.999f, 9999.999f, RadiusSteps},
    Angle{PropertyAngle, 1330, &TTextLineRecord::angle, -359.999f, 359.999f, WholeSteps},
    FieldFactor{PropertyPosition, 1324, &TTextLineRecord::widthFactor, -100, 100, FactorSteps, 'T'},
    FieldWidth{PropertyPosition, 1325, &TTextLineRecord::lineWidth, -9999.999f, 9999.999f, WidthSteps, 'T', "[mm]"};

float StepFor(const TNumber& number, float value)
{
    return std::ranges::find_if(number.steps, [=](const TStep& s) { return std::abs(value) <= s.upTo; })->step;
}

std::string MenuLabel(int entry, std::string_view unit)
{
    constexpr size_t longest = 8;
    const auto text = ReadMenuPage(SideMenuPage)[std::max(entry, 0)].text;
    return text.substr(0, std::min(text.find(':') + 1, longest)) + std::string(unit);
}

// Where the text begins and ends on its arc, and how much it covers.
void ShowAngles(TTextLineRecord line, bool withWidth)
{
    if (!OnArc(line)) return;
    const auto frame = LayoutTextLine(CurrentTextStoreHeader, line);
    const auto degrees = [](float angle) { return RealToText(0, 3, angle * 180 / Pi) + std::string("°"_t); };
    const float start = frame.arcs[0].start, end = frame.arcs[1].start;
    const auto width = withWidth ? GetProgramText(5762) + '=' + RealToText(0, 3, line.lineWidth) + "mm  " : "";
    ShowStatusNoticeWithIcon("AnzeigWi", width + "AW=" + degrees(start) + "  EW=" + degrees(end) + "  WL=" + degrees(std::abs(end - start)));
}

// A number that follows from the line and leads back to it, such as the angle that a text covers on its arc.
struct TShownForm {
    std::function<float(const TTextLineRecord&)> read;
    std::function<void(TTextLineRecord&, float)> write;
    bool standsForWidth = false;
};

class TNumberEdit {
public:
    TNumberEdit(const TEditedLines& editedLines, const TNumber& edited, TShownForm shownForm)
        : lines(editedLines), number(edited), form(std::move(shownForm)) {}
    void Run(std::string_view unit, float min, float max);

private:
    void Apply(float value);
    const TEditedLines& lines;
    const TNumber& number;
    TShownForm form;
    bool changed = false;
};

void TNumberEdit::Apply(float value)
{
    const bool first = !std::exchange(changed, true);
    if (first) Remember(lines);
    auto line = lines.line();
    if (first && number.widthKind) {          // other lines may have another kind, even where this one has it
        line.widthKind = number.widthKind;
        lines.change(line, PropertyWidthKind);
        line = lines.line();
    }
    form.write(line, value);
    lines.change(line, number.property);
    ShowLineValues(lines.line());
    ShowAngles(lines.line(), form.standsForWidth);
}

void TNumberEdit::Run(std::string_view unit, float min, float max)
{
    const auto step = [&](float value) { return StepFor(number, value); };
    const auto apply = [&](float value) { Apply(value); };
    const float shown = form.read(lines.line());
    const bool accepted = RunSideMenuSpin({number.command, shown, min, max, step, apply, unit, bool(lines.takeBack)});
    if (accepted && !changed) Apply(shown);   // the others get it
    if (accepted || !changed) return;
    if (lines.takeBack) lines.takeBack();
    else if (RestoreUndoSnapshot(false)) lines.readAgain();
}

void EditNumber(const TEditedLines& lines, const TNumber& number)
{
    const TShownForm field{[&](const TTextLineRecord& line) { return FieldOf(LineAsDrawn(CurrentTextStoreHeader, line), number.field); },
                      [&](TTextLineRecord& line, float value) { SetFieldOf(line, number.field, value); }};
    TNumberEdit(lines, number, field).Run(number.unit, number.min, number.max);
}

// The factor at which the text just fills its field.
float FittedWidthFactor(TTextLineRecord line)
{
    line.widthFactor = 100;
    line.widthKind = 'T';
    return std::abs(LineAsDrawn(CurrentTextStoreHeader, line).widthFactor);
}

void EditArcAngle(const TEditedLines& lines)
{
    constexpr float fullCircle = 360, toDegrees = float(180 / Pi);
    const TShownForm angle{[](const TTextLineRecord& line) { return line.lineWidth / std::abs(line.radius) * toDegrees; },
                      [](TTextLineRecord& line, float value) { line.lineWidth = std::abs(line.radius) * value / toDegrees; }, true};
    TNumberEdit(lines, LineWidth, angle).Run("[°]"_t, -fullCircle, fullCircle);
}

// --- the entries ---------------------------------------------------------------------------------

// Only text fields ask: with the others it follows from the value that is changed.
char AskWidthKind(const TEditedLines& lines)
{
    if (!lines.knowsFields) return 0;
    if (lines.line().widthKind == 'T') ChangeLine(lines, PropertyWidthKind, [](auto& line) {
        const char chosen = ChooseWidthKind(line.widthKind);
        if (chosen != line.widthKind) line = LineAsDrawn(CurrentTextStoreHeader, line);      // the letters stay as they look
        return std::exchange(line.widthKind, chosen) != chosen;
    });
    return lines.line().widthKind;
}

void EditWidthFactor(const TEditedLines& lines)
{
    if (AskWidthKind(lines) != 'T') return EditNumber(lines, WidthFactor);
    auto number = FieldFactor;
    number.max = FittedWidthFactor(lines.line());
    number.min = -number.max;
    EditNumber(lines, number);
}

void EditLineWidth(const TEditedLines& lines)
{
    if (AskWidthKind(lines) == 'T') return EditNumber(lines, FieldWidth);
    if (!OnArc(lines.line())) return EditNumber(lines, LineWidth);
    constexpr int title = 3209, inMillimetres = 3210, inDegrees = 3211;
    TPopupMenuRecord menu{.X = ScreenMaxX, .Y = MouseY - 32, .Title = GetProgramText(title),
                          .Entries = {{GetProgramText(inMillimetres), "_TEXTBINMM"}, {GetProgramText(inDegrees), "_TEXTBINGRAD"}}};
    const int chosen = ShowPopupMenu(menu);
    if (chosen == 1) EditNumber(lines, LineWidth);
    if (chosen == 2) EditArcAngle(lines);
}

template <class TField, class TChosen>
bool Take(TField TTextLineRecord::* field, TTextLineRecord& line, std::optional<TChosen> chosen)
{
    if (chosen) SetFieldOf(line, field, TField(*chosen));
    return chosen.has_value();
}

using L = TTextLineRecord;
bool ChooseCase(L& line) { return Take(&L::caseMode, line, ChooseTextOption(TextCase, GetProgramText(1302), line.caseMode)); }
bool ChooseReferencePoint(L& line) { return Take(&L::alignment, line, ChooseAlignment(GetProgramText(245), line.alignment)); }
bool ChooseSide(L& line) { return Take(&L::side, line, ChooseTextOption(OnArc(line) ? TextArcSide : TextSide, GetProgramText(1303), line.side)); }
bool ChooseLineSpacing(L& line) { return Take(&L::lineSpacing, line, LineSpacingDialog(line.lineSpacing, line.height)); }

struct TValueCommand {                        // edits a number, changes one property, or has a way of its own
    int command;
    const TNumber* number = nullptr;
    TLineProperty property = PropertyPosition;
    bool (*choose)(TTextLineRecord&) = nullptr;
    void (*edit)(const TEditedLines&) = nullptr;
};
constexpr TValueCommand ValueCommands[] = {
    {1320, nullptr, PropertyFont, ChooseFontOfLine},
    {1321, nullptr, PropertyCase, ChooseCase},
    {1322, &Height},
    {1324, nullptr, PropertyPosition, nullptr, EditWidthFactor},
    {1325, nullptr, PropertyPosition, nullptr, EditLineWidth},
    {1326, &Slant},
    {1327, &LetterSpacing},
    {1328, nullptr, PropertyAlignment, ChooseReferencePoint},
    {1329, &Radius},
    {1330, &Angle},
    {1331, nullptr, PropertySide, ChooseSide},
    {1332, nullptr, PropertyLineSpacing, ChooseLineSpacing},
};

}  // namespace

bool RunSideMenuSpin(const TSideMenuSpin& edit)
{
    const TModalScreen modal(false);
    const int entry = SideMenuEntryOf(edit.command);
    TSpinFieldRecord spin{.Value = edit.value, .Min = edit.min, .Max = edit.max};
    TPopupWindowRecord window;
    OpenTitledSpinBox(ScreenMaxX / 8, entry, MenuLabel(entry, edit.unit), spin, window);
    WaitMouseRelease();
    float shown = spin.Value;
    do {
        spin.Step = edit.step(spin.Value);
        SpinControlStep(spin, true);
        if (spin.Value == shown || spin.Result == LeaveCancel) continue;
        shown = spin.Value;
        std::optional<TWindowTakenAway> away;
        if (edit.redrawsView) away.emplace(window);
        edit.apply(shown);
    } while (spin.Result == LeaveNone);
    WaitMouseRelease();
    return spin.Result != LeaveCancel;
}

bool EditLineValue(int command, const TEditedLines& lines)
{
    const auto* entry = std::ranges::find(ValueCommands, command, &TValueCommand::command);
    if (entry == std::end(ValueCommands)) return false;
    if (entry->number) EditNumber(lines, *entry->number);
    else if (entry->choose) ChangeLine(lines, entry->property, entry->choose);
    else entry->edit(lines);
    return true;
}
