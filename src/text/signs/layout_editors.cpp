#include "text/signs/layout_editors.h"

#include <algorithm>

#include "edit/overlay.h"
#include "fonts/font_list.h"
#include "fonts/hze_font.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "store/redraw.h"
#include "text/signs/layout_previews.h"
#include "text/signs/layout_rules.h"
#include "text/text_options.h"
#include "ui/main_window.h"
#include "ui/widgets/live_form.h"
#include "ui/widgets/status_line.h"
#include "ui/work_area.h"

namespace {

constexpr int MessageValueCut = 3831;
constexpr int FirstEditedField = 3;           // behind the sign's size and the font
constexpr float SmallestShare = 10, LargestShare = 99, LowestLine = 0.1f;

void WarnUnless(bool fine)
{
    if (!fine) InfoBox(GetProgramText(MessageValueCut));
}

TLiveField AlignmentField(const TDialogText& caption, char& alignment)
{
    static constexpr std::string_view letters = "LZR";
    const auto chosen = std::min(letters.find(alignment), letters.size() - 1);
    return Live::Choice(caption, {653, 654, 655}, int(chosen), [&](int choice) { alignment = letters[choice]; });
}

std::vector<TLiveField> SignFields(TSignLayout& layout, std::initializer_list<TLiveField> more)
{
    const auto chooseFont = [&] {
        if (const auto name = FontNameForText(ChooseFont(layout.LayoutFont)); !name.empty()) layout.LayoutFont = name;
    };
    std::vector fields = {
        Live::Shown(3825, RealToText(3, 3, layout.Size.SignWidth)),
        Live::Shown(3826, RealToText(3, 3, layout.Size.SignHeight)),
        Live::Picked(3827, layout.LayoutFont.str(), chooseFont),
    };
    fields.insert(fields.end(), more);
    return fields;
}

bool RunLayoutEditor(TSignLayout& layout, TLiveForm form)
{
    layout.LayoutFont = std::string(FontForNewText(layout.LayoutFont));
    form.First = FirstEditedField;
    form.Redraw = [&] { DrawLayoutPreview(layout); };
    form.MayAccept = [&] {
        const auto boxes = LayoutBoxes(layout);
        if (BoxesHoldTexts(boxes)) return WriteLayoutToTextStore(layout);        // it may ask, and "No" leads back to the form
        ErrorBox(boxes.size() > MaxTextLines ? MessageTooManyLines : MessageValueCut);
        return false;
    };
    const auto sign = SignBox(layout.Size.SignWidth, layout.Size.SignHeight);
    RedrawToExtentsInMode(ViewBesideLiveForm(sign), ModeDrawing);
    bool accepted = false;
    {
        TOverlay preview;
        preview.Add(form.Redraw);
        accepted = RunLiveForm(form);
    }
    if (accepted) StoreSignLayout(layout);
    RedrawToExtentsInMode(accepted ? sign : PlateExtents, ModeDrawing);
    return accepted;
}

// --- lines ---------------------------------------------------------------------------------------

std::vector<TLiveField> LineLayoutFields(TSignLayout& layout)
{
    return SignFields(layout, {
        Live::Whole(3828, layout.LineCount, 1, MaxLayoutLines, [&](int count) { layout.LineCount = count; DistributeByFactors(layout); }),
        Live::Number(3829, layout.TextSharePercent, SmallestShare, LargestShare,
                     [&](float share) { layout.TextSharePercent = share; ScaleToTextShare(layout); }),
        AlignmentField(3830, layout.LineAlignment),
    });
}

std::vector<TLiveField> LineRow(TSignLayout& layout, int row)
{
    const auto line = layout.Lines[row];
    const float highest = layout.Size.SignHeight / 2 + 0.001f;
    const auto number = [&](float value, float min, float max, bool (*set)(TSignLayout&, int, float)) {
        return Live::Number("", value, min, max, [&layout, row, set](float typed) { WarnUnless(set(layout, row, typed)); });
    };
    return {
        Live::Shown("", ZeroPaddedLongText(row + 1, 3)),
        number(line.Factor, 0.05f, 20, SetLineSizeFactor),
        number(line.Height, LowestLine, highest, SetLineHeight),
        number(line.Gap, 0, highest, SetLineGap),
    };
}

void ShowTextOfLine(const TTextStore& store, int row)
{
    const auto text = size_t(row) < store.lines.size() ? store.lines[row].line.text.str() : "";
    PrintStatusLine(-1, text.empty() || text == "\x01" ? '<' + ZeroPaddedLongText(row + 1, 3) + '>' : text);
}

void ResetLineLayout(TSignLayout& layout)
{
    constexpr int valuesAreLost = 3832, reallyDelete = 1019;
    if (AskYesNoTwoLines(GetProgramText(valuesAreLost), GetProgramText(reallyDelete))) ResetLineTable(layout);
}

// --- columns -------------------------------------------------------------------------------------

std::vector<TLiveField> ColumnLayoutFields(TSignLayout& layout)
{
    using T = TSignLayout;
    constexpr int shareIsCut = 3833;
    const auto height = [&](int caption, float T::* field, float lowest) {
        return Live::Number(caption, FieldOf(layout, field), lowest, layout.Size.SignHeight / 2, [&layout, field](float typed) {
            SetFieldOf(layout, field, typed);
            if (!ShareFromRowHeight(layout)) InfoBox(GetProgramText(shareIsCut));
        });
    };
    const auto setColumns = [&](int count) {
        layout.ColumnCount = count;
        ResetColumnTable(layout);
        if (layout.RowCount <= MaxLayoutLines / count) return;
        layout.RowCount = MaxLayoutLines / count;
        RowsFromShare(layout);
    };
    return SignFields(layout, {
        Live::Whole(3839, layout.ColumnCount, 1, MaxLayoutColumns, setColumns),
        Live::Whole(3840, layout.RowCount, 1, MaxLayoutLines / layout.ColumnCount, [&](int count) { layout.RowCount = count; RowsFromShare(layout); }),
        height(3841, &T::RowHeight, LowestLine),
        Live::Number(3842, layout.TextSharePercent, SmallestShare, LargestShare, [&](float share) { layout.TextSharePercent = share; RowsFromShare(layout); }),
        height(3843, &T::HeaderHeight, 0).Dimmed(layout.HeaderHeight <= 0).InNewGroup(),
        height(3844, &T::HeaderGap, 0).Dimmed(layout.HeaderHeight <= 0),
        height(3845, &T::FooterGap, 0).Dimmed(layout.FooterHeight <= 0),
        height(3846, &T::FooterHeight, 0).Dimmed(layout.FooterHeight <= 0),
    });
}

TLiveField FixedMark(uint8_t& fixed)
{
    constexpr int isFixed = 3847, isFree = 3848;
    auto mark = Live::Picked("", GetProgramText(fixed ? isFixed : isFree), [&] { fixed = !fixed; }).Dimmed(!fixed);
    if (fixed) mark.Colors.Text = RgbColor(190, 40, 30);
    return mark;
}

std::vector<TLiveField> ColumnRow(TSignLayout& layout, int row)
{
    auto& column = layout.Columns[row];
    const auto number = [&](float value, float min, bool (*set)(TSignLayout&, int, float)) {
        return Live::Number("", value, min, layout.Size.SignWidth / 2, [&layout, row, set](float typed) {
            if (!set(layout, row, typed)) AlertSound();
        });
    };
    const bool last = row == layout.ColumnCount - 1;
    return {
        Live::Shown("", IntToText(row + 1)),
        number(column.Width, 0.05f, SetColumnWidth),
        FixedMark(column.WidthFixed),
        last ? Live::Shown("", "") : number(column.Gap, 0.01f, SetColumnGap),
        last ? Live::Shown("", "") : FixedMark(column.GapFixed),
        AlignmentField("", column.Alignment),
    };
}

}  // namespace

bool RunLineLayoutEditor()
{
    auto layout = CurrentSignLayout();
    layout.Kind = LineLayout;
    if (layout.LinesFresh) ResetLineTable(layout);
    const auto texts = ReadTextStore();
    return RunLayoutEditor(layout, {
        .Title = GetProgramText(3810),
        .Fields = [&] { return LineLayoutFields(layout); },
        .Table = {{{3821, 7}, {3822, 10}, {3823, 10}, {3824, 10}}, 10, [&] { return +layout.LineCount; }, [&](int row) { return LineRow(layout, row); },
                  [&](int row) { ShowTextOfLine(texts, row); }},
        .ButtonIcon = "_REPARATUR",
        .Button = [&] { ResetLineLayout(layout); },
    });
}

bool RunColumnLayoutEditor()
{
    auto layout = CurrentSignLayout();
    layout.Kind = ColumnLayout;
    if (layout.ColumnsFresh) {
        ResetColumnTable(layout);
        RowsFromShare(layout);
    }
    ShareFromRowHeight(layout);               // the line layout may have left another one
    return RunLayoutEditor(layout, {
        .Title = GetProgramText(3838),
        .Fields = [&] { return ColumnLayoutFields(layout); },
        .Table = {{{3834, 6}, {3835, 8}, {"", 5}, {3836, 8}, {"", 5}, {3837, 7}}, 5, [&] { return +layout.ColumnCount; },
                  [&](int row) { return ColumnRow(layout, row); }},
    });
}
