#include "machines/machine_rows.h"

#include "services/current_command.h"
#include "services/program_texts.h"
#include "ui/main_window.h"
#include "ui/widgets/tab_panel.h"

TMachineRow LengthRow(const TMachineRecord& machine, int caption, float TMachineRecord::* field, TRowKind kind)
{
    const float unit = machine.LengthUnitFactor;
    kind.Item.Min /= unit;
    kind.Item.Max /= unit;
    return NestedRow(caption, kind, [=](const TMachineRecord& m) { return FieldOf(m, field) / unit; }, [=](TMachineRecord& m, float value) {
        if (value != FieldOf(m, field) / unit) SetFieldOf(m, field, value * unit);
    });
}

TMachineRow NestedRow(const TDialogText& caption, TRowKind kind, std::function<float(const TMachineRecord&)> show,
                      std::function<void(TMachineRecord&, float)> take)
{
    TMachineRow row(caption, &TMachineRecord::ParkX, std::move(kind));
    row.Show = [show](const TMachineRecord& machine, TParamDialogItem& item) { item.Value = show(machine); };
    row.Take = [take](TMachineRecord& machine, const TParamDialogItem& item) { take(machine, item.Value); };
    return row;
}

TMachineRows RowsOfType(const TMachineRecord& machine, std::vector<TRowOfTypes> rows)
{
    TMachineRows all;
    for (auto& [row, on] : rows) {
        row.Shown = (std::ranges::count(on.types, machine.MachineType) > 0) == on.haveIt;
        all.push_back(std::move(row));
    }
    return all;
}

TParamDialogResult EditMachine(TMachineRecord& machine, const TDialogText& title, const TMachineRows& rows, const TParamDialogOptions& options)
{
    const auto result = EditSettings(machine, title, rows, options);
    if (result) StoreMachineRecord(machine);
    return result;
}

bool CanTeachSettings(const TMachineRecord& machine) { return IsOneOf(machine, {TypeMimaki, TypeLangMcg, TypeKuhlmann, TypePcNc, TypeIselCpm}); }

TDialogButton TeachButton(std::function<void(int)> press)
{
    constexpr int moveThere = 4606;
    return {GetProgramText(moveThere), "_SpannmPosit", LeaveMiddle, std::move(press)};
}

std::vector<TDialogButton> TeachButtonIfAble(const TMachineRecord& machine)
{
    return CanTeachSettings(machine) ? std::vector{TeachButton()} : std::vector<TDialogButton>{};
}

TDialogButton PageButton(int by, std::function<void(int)> turn)
{
    constexpr int next = 1566, back = 1567;
    return {GetProgramText(by > 0 ? next : back), by > 0 ? "MarkRechts" : "MarkLinks", by > 0 ? LeavePageDown : LeavePageUp, [=](int) { turn(by); }};
}

TDialogButton JumpButton(int by, std::function<void(int)> turn)
{
    return {(by > 0 ? "+" : "") + std::to_string(by), by > 0 ? "MarkRechts" : "MarkLinks", LeaveNone, [=](int) { turn(by); }};
}

int AskBeforeCancel()
{
    return AskYesNoText(QuestionStop) ? LeaveCancel : LeaveNone;
}

void RunMachinePanel(int title, const std::vector<int>& captions, const std::function<void(int)>& runTab)
{
    TTabPanelRecord panel{.Title = GetProgramText(title)};
    for (size_t i = 0; i < captions.size(); i++) panel.TabCaptions[i] = GetProgramText(captions[i]);
    OpenTabPanel(panel);
    for (int tab = 0; tab != NoTab && !CloseRequested; tab = ChoosePanelTab(panel)) {
        WaitMouseRelease();
        runTab(tab);
    }
    CloseTabPanel();
}
