#include "reliefobjects/object_rows.h"

#include <algorithm>

#include "relief/panel_labels.h"
#include "reliefobjects/kernels/relief_placement.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "services/quiet_files.h"
#include "store/redraw.h"
#include "ui/main_window.h"
#include "ui/widgets/spin_box.h"

namespace {

constexpr int InputRow = 6, HeightRow = 12;   // of the panel, where values are asked
constexpr int PlainRow = 257, CurrentRow = 33;

std::string Bare(const TDialogText& caption) { return caption.str().substr(0, caption.str().find_last_not_of(" :") + 1); }

std::string NumberText(float value) { return RealToText(0, 3, value); }

const TRowChoice& ChoiceOf(int value, const std::vector<TRowChoice>& choices)       // the first for a value that none has
{
    const auto found = std::ranges::find(choices, value, &TRowChoice::value);
    return found == choices.end() ? choices.front() : *found;
}

}  // namespace

namespace ObjectRow {

TObjectRow Action(const TDialogText& caption, std::string_view icon, std::function<void()> choose)
{
    return {{caption.str(), std::string(icon), PlainRow}, std::move(choose)};
}

TObjectRow Value(const TDialogText& caption, std::string_view shown, std::string_view icon, std::function<void()> choose)
{
    return Action(Bare(caption) + ':' + std::string(shown), icon, std::move(choose));
}

TObjectRow Number(const TDialogText& caption, std::string_view icon, float& value, TValueRange range)
{
    return Value(caption, NumberText(value), icon, [=, &value] { AskRealValue(Bare(caption), InputRow, value, range.min, range.max, range.step); });
}

TObjectRow LiveNumber(const TDialogText& caption, std::string_view icon, float& value, TValueRange range)
{
    return Value(caption, NumberText(value), icon, [=, &value] { AskLiveValue(Bare(caption), value, range); });
}

TObjectRow Whole(const TDialogText& caption, std::string_view icon, int& value, int min, int max)
{
    return Value(caption, IntToText(value), icon, [=, &value] { AskIntegerValue(Bare(caption), InputRow, value, min, max, 1); });
}

TObjectRow Height(const TDialogText& caption, std::string_view icon, float& value)
{
    return Value(caption, NumberText(value), icon, [=, &value] { InputZHeight(HeightRow, Bare(caption), value); });
}

TObjectRow AnyHeight(const TDialogText& caption, std::string_view icon, float& value)
{
    return Value(caption, NumberText(value), icon, [=, &value] { InputValueOrPick(Bare(caption), value, InputRow); });
}

TObjectRow Point(const TDialogText& caption, TVectorRecord& point, int marker, int snapSource, const TOutlineAt& outlineAt)
{
    return Value(caption, RealToText(2, 2, point.x) + " / " + RealToText(2, 2, point.y), "1_VTRPEINXY32", [=, &point] {
        EditMarkedPoint(point, marker, snapSource, outlineAt);
    });
}

TObjectRow Switch(const TDialogText& caption, std::string_view icon, int& value)
{
    return Value(caption, BooleanText(value == 1), icon, [&value] { value = value != 1; });
}

TObjectRow Count(const TDialogText& caption, std::string_view icon, int& value, int first, int last)
{
    return Value(caption, IntToText(value), icon, [=, &value] { value = value >= first && value < last ? value + 1 : first; });
}

TObjectRow Cycle(const TDialogText& caption, std::string_view icon, int& value, const std::vector<TRowChoice>& choices)
{
    const auto& now = ChoiceOf(value, choices);
    const int next = choices[size_t(&now - choices.data() + 1) % choices.size()].value;
    return Value(caption, now.name.str(), now.icon.empty() ? icon : now.icon, [next, &value] { value = next; });
}

TObjectRow Menu(const TDialogText& caption, std::string_view icon, int& value, const std::vector<TRowChoice>& choices)
{
    auto row = Cycle(caption, icon, value, choices);
    row.choose = [=, &value] { value = ChooseFromPanel(Bare(caption), value, choices).value_or(value); };
    return row;
}

TObjectRow Profile(std::string& file, TProfileType type, const TDialogText& caption)
{
    auto row = Action(caption, "1_VTRSVERLAUF32", [&file, type] { file = ChooseProjectFileByType(file, {}, type); });
    row.profile = &file;
    row.profileType = type;
    return row;
}

TObjectRow ReliefFile(std::string& file)
{
    return Value(697, QuoteText(FileBaseName(file)), "Relief", [&file] {
        if (const auto chosen = ChooseReliefFile(); !chosen.empty()) file = chosen;
    });
}

TObjectRow Transition(int& type)
{
    return Value(1951, TransitionTypeName(type), TransitionTypeIcon(type), [&type] { type = ChooseTransitionType(type); });
}

TObjectRow RoundEnds(int& round) { return Cycle(1959, "", round, {{0, 446, "1_RELENDGLATT32"}, {1, 1727, "1_RELENDRUND32"}}); }
TObjectRow Surround(int& around) { return Switch(2752, "1_VTRUMKONT32", around); }
TObjectRow Interpolation(int& columnStep, int highest) { return Count(1974, "1_VTRINTERPOL32", columnStep, 1, highest); }
TObjectRow Smoothing(int& passes) { return Count(2163, "1_VTRGLAETTEN32", passes, 0, 5); }
TObjectRow TargetHeight(float& height) { return Number(4248, "1_VTRSKALZ32", height, {0, 1000, 0.1f}); }
TObjectRow BaseHeight(float& height) { return Height(1969, "1_VTRGRUNDH32", height); }

TObjectRow CombineMode(int& mode, int offers)
{
    return Value(4249, CombineModeName(mode), CombineModeIcon(mode), [&mode, offers] { mode = ChooseCombineMode(mode, offers); });
}

}  // namespace ObjectRow

bool AskLiveValue(std::string_view title, float& value, TValueRange range, const std::function<void()>& changed)
{
    const TModalScreen modal(false);
    const float before = value;
    TSpinFieldRecord spin{.Value = value, .Min = range.min, .Max = range.max, .Step = range.step};
    TPopupWindowRecord window;
    OpenTitledSpinBox(ScreenMaxX / 8, InputRow, title, spin, window);
    WaitMouseRelease();
    while (SpinControlStep(spin, true) == LeaveNone) {
        if (spin.Value == value) continue;
        value = spin.Value;
        changed();
        ClosePopupWindowSlot(window);
        RefreshView();
        OpenTitledSpinBox(ScreenMaxX / 8, InputRow, title, spin, window);
    }
    value = spin.Result == LeaveCancel ? before : spin.Value;
    changed();
    return spin.Result != LeaveCancel;
}

std::optional<int> ChooseFromPanel(std::string_view title, int value, const std::vector<TRowChoice>& choices)
{
    TPopupMenuRecord menu;
    InitPanelPopup(menu);
    menu.Title = title;
    for (const auto& choice : choices)
        menu.Entries.push_back({choice.name.str(), std::string(choice.icon), choice.value == value ? CurrentRow : choice.state});
    const int chosen = ShowPanelPopup(menu);
    return chosen > 0 ? std::optional(choices[chosen - 1].value) : std::nullopt;
}

bool RunRowsUntilAccepted(const TDialogText& title, const std::function<TObjectRows()>& makeRows)
{
    for (;;) {
        const auto rows = makeRows();
        TPopupMenuRecord menu;
        InitPanelPopup(menu);
        menu.Title = title.str();
        for (const auto& row : rows) menu.Entries.push_back(row.entry);
        menu.Entries.push_back({GetProgramText(787), "OK", CurrentRow});
        const int chosen = ShowPanelPopup(menu);
        if (chosen <= 0 || chosen > std::ssize(rows)) return chosen > 0;
        rows[chosen - 1].choose();
    }
}
