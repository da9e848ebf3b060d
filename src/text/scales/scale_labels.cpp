#include "text/scales/scale_labels.h"

#include <algorithm>
#include <array>

#include "edit/overlay.h"
#include "edit/point_input.h"
#include "screen/command_input.h"
#include "screen/menus.h"
#include "screen/module_screen.h"
#include "services/command_names.h"
#include "services/drawing_state.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "shell/main_loop.h"
#include "store/redraw.h"
#include "text/line_values.h"
#include "text/text_layout.h"
#include "text/text_options.h"
#include "ui/drawing.h"
#include "ui/vector_painter.h"
#include "ui/widgets/live_form.h"
#include "ui/world_view.h"

void RunScalePage(const std::function<void()>& showValues, const std::function<void(int command)>& run)
{
    const auto runAny = [&](int command) {
        if (CommandHas(command, SameEverywhere) || command == CommandChooseLayer || command == CommandClickedLayer) RunCommand(command);
        else run(command);
    };
    RunModuleLoop({.prepare = showValues, .run = runAny, .release = CheckPointerLeftView});
}

void NumberScaleLabels(TScale& scale)
{
    for (size_t i = 0; i < scale.labels.size(); i++) scale.labels[i].text = IntToText(scale.settings.NumberStart + int64_t(i) * scale.settings.NumberStep);
}

namespace {

constexpr int CommandTexts = 1344;

class TLabelPage {
public:
    explicit TLabelPage(TScale& edited) : scale(edited) {}
    void Run();

private:
    TTextLineRecord& Current() const { return scale.labels[current]; }
    void Mark() const;
    void ShowValues() const;
    void Change(const TTextLineRecord& line, TLineProperty property);
    void Step(int labels);
    void EditTexts();
    void FormatAllAlike();
    void EmptyAllTexts();
    void EditNumbering();
    void RunCommand(int command);

    TScale& scale;
    size_t current = 0;
    std::vector<TTextLineRecord> remembered;
};

void TLabelPage::Mark() const
{
    constexpr int markColor = ColorRed;
    const auto [line, frame] = LayoutScaleLabel(scale, current);
    SetDrawMode(CopyMode, markColor);
    for (const TVectorRecord corner : TextFrameOutline(frame)) corner.kind == KindContour ? WorldMoveTo(corner.x, corner.y) : WorldLineTo(corner.x, corner.y);
    if (!TextLineHasText(line)) DrawSquareMarker(5, Current().x, Current().y);
}

void TLabelPage::ShowValues() const
{
    auto line = LayoutScaleLabel(scale, current).line;
    line.layer = int16_t(CurrentLayer);       // which is where the scale goes
    ShowLineValues(line);
    SetSideMenuValue(SideMenuEntryOf(CommandTexts), IntToText(int64_t(current + 1)) + '/' + IntToText(int64_t(scale.labelCount)));
}

// Labels that have no text yet follow, so that they will match.
void TLabelPage::Change(const TTextLineRecord& line, TLineProperty property)
{
    for (auto& label : scale.labels)
        if (&label == &Current() || !TextLineHasText(label)) CopyTextProperty(label, line, property);
    if (property == PropertyFont) WarnOfMissingGlyphs(std::array{TTextSlot{Current(), {}}});
    RedrawInMode(ModeDrawing);
}

void TLabelPage::Step(int labels) { current = std::clamp(int(current) + labels, 0, int(scale.labelCount) - 1); }

void TLabelPage::EditTexts()
{
    constexpr int longest = 100;
    for (;;) {
        auto text = Current().text.str();
        ShowValues();
        const int code = EditStatusText(MenuTextOfCommand(CommandTexts), std::min(StatusLineWidth / 8 - 2, longest), text);
        if (code != LeaveCancel) Current().text = text;
        if (code == LeaveUp || code == LeavePageUp) Step(-1);
        else if (code == LeaveDown || code == LeavePageDown) Step(1);
        else return;
        RedrawInMode(ModeDrawing);
    }
}

void TLabelPage::FormatAllAlike()
{
    const auto model = Current();
    for (auto& label : scale.labels)
        for (const auto property : {PropertyFont, PropertyCase, PropertyHeight, PropertyWidthKind, PropertyWidthFactor,
                                    PropertyLineWidth, PropertySlant, PropertyLetterSpacing})
            CopyTextProperty(label, model, property);
}

void TLabelPage::EmptyAllTexts()
{
    constexpr int question = 4;
    if (!AskYesNoText(question)) return;
    for (auto& label : scale.labels) label.text = {};
}

void TLabelPage::EditNumbering()
{
    constexpr int title = 2005, largest = 99999999;
    int start = scale.settings.NumberStart, step = scale.settings.NumberStep;
    const auto fields = [&] {
        return std::vector{
            Live::Whole(2006, start, -largest, largest, [&](int typed) { start = typed; }),
            Live::Whole(2007, step, -largest, largest, [&](int typed) { step = typed; }),
            Live::Shown(2008, IntToText(int64_t(scale.labelCount))).InNewGroup(),
            Live::Shown(2009, IntToText(start)),
            Live::Shown(2010, IntToText(start + int64_t(scale.labelCount - 1) * step)),
        };
    };
    if (!RunLiveForm({.Title = GetProgramText(title), .Fields = fields})) return;
    scale.settings.NumberStart = start;
    scale.settings.NumberStep = step;
    NumberScaleLabels(scale);
}

void TLabelPage::RunCommand(int command)
{
    const TEditedLines lines{
        .line = [&] {
            auto line = Current();
            MeasureTextLine(scale.textSettings, line);
            return line;
        },
        .change = [&](const TTextLineRecord& line, TLineProperty property) { Change(line, property); },
        .readAgain = {},
        .remember = [&] { remembered = scale.labels; },
        .takeBack = [&] { scale.labels = remembered; },
    };
    switch (command) {
    case CommandTexts: case 1347: EditTexts(); break;
    case 1345: Step(-1); break;
    case 1346: Step(1); break;
    case 1523: FormatAllAlike(); break;
    case 1524: EmptyAllTexts(); break;
    case 1530: EditNumbering(); break;
    default: if (!EditLineValue(command, lines)) return;
    }
    RedrawInMode(ModeDrawing);
}

void TLabelPage::Run()
{
    RestoreMainScreenPicture(ScaleLabelsPage, "M2-Skala.gif");
    TOverlay mark;
    mark.Add([this] { Mark(); });
    RunScalePage([this] { ShowValues(); }, [this](int command) { RunCommand(command); });
}

}  // namespace

void RunScaleLabelPage(TScale& scale)
{
    constexpr int noText = 78;
    if (scale.labelCount == 0) return ErrorBox(noText);
    TLabelPage(scale).Run();
}
