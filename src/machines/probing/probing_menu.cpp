#include "machines/probing/probing_menu.h"

#include <utility>

#include "machines/drivers/lang_mcg.h"
#include "machines/machine_rows.h"
#include "machines/output/tool_change.h"
#include "machines/probing/edge_probing.h"
#include "services/program_texts.h"
#include "ui/main_window.h"
#include "ui/widgets/choice_box.h"
#include "ui/widgets/operation_menu.h"

namespace {

const TDialogPicture ProbePicture{"_Taster1_B", 221, 60};

void OfferStartsAtDevice(TMachineRecord& machine, TEdgeCycle cycle)
{
    bool anyUnset = false;
    for (int i = 0; i < TouchCount(cycle); i++) anyUnset |= ProbeStart(machine, cycle, i).x == 0 && ProbeStart(machine, cycle, i).y == 0;
    if (!anyUnset || !AskYesNo(TextLines({3074, 3075, 3076}))) return;
    for (int i = 0; i < TouchCount(cycle); i++) {
        auto& start = ProbeStart(machine, cycle, i);
        start = {CurrentDevice(machine).X, CurrentDevice(machine).Y, start.z};
    }
}

void ProbeDeviceEdges(TMachineRecord& machine, TEdgeCycle cycle)
{
    OfferStartsAtDevice(machine, cycle);
    const auto centre = RunEdgeProbing(machine, cycle);
    if (centre.x) CurrentDevice(machine).X = *centre.x;
    if (centre.y) CurrentDevice(machine).Y = *centre.y;
}

int ChooseProbing(const TMachineRecord& machine)
{
    const bool automatic = machine.AutoProbing == 'J';
    auto menu = MenuAtCursor(3031);
    menu.Entries = {
        {GetProgramText(3032), "_SpannmPosit"},
        {GetProgramText(3033), "_REckKantenM"},
        {GetProgramText(3078), "_RechtSpezMess"},
        {GetProgramText(3034), "_KrsKantenM"},
        {GetProgramText(3077), "_KrsInnKante"},
        {GetProgramText(3035), "_ZLevelTast"},
        {GetProgramText(automatic ? 3044 : 3045), "_TasterAutom"},
    };
    SetPopupPicture(ProbePicture.Name, ProbePicture.Width, ProbePicture.Height, menu);
    for (int hint = 3026; hint <= 3030; hint++) menu.HintLines.push_back(GetProgramText(hint));
    return ShowPopupMenu(menu);
}

void RunProbingMenu(TMachineRecord& machine, const TOutputJob& job)
{
    enum TEntry { ByHand = 1, FirstCycle, ZLevel = 6, Automatic };
    if (machine.MachineType != TypeLangMcg) return TeachClampingPosition(machine, job);
    int entry = ChooseProbing(machine);
    for (; entry == Automatic; entry = ChooseProbing(machine)) machine.AutoProbing = machine.AutoProbing == 'J' ? 'N' : 'J';
    if (entry == ByHand) TeachClampingPosition(machine, job);
    else if (entry == ZLevel) ProbeZLevel(machine);
    else if (entry >= FirstCycle) ProbeDeviceEdges(machine, TEdgeCycle(entry - FirstCycle));
}

std::vector<TSettingsRow<TClampingDevice>> DeviceRows()
{
    using T = TClampingDevice;
    const auto length = Row::Number(0, LongestLength);
    return {{947, &T::X, length}, {948, &T::Y, length}, {949, &T::Z, length}, {950, &T::CentreInX}, {951, &T::CentreInY}, {4614, &T::Name, Row::Text(37)}};
}

std::vector<TParamDialogItem> DeviceItems(const TMachineRecord& machine)
{
    std::vector items{Row::Whole(1, ClampingDeviceCount).Item};
    items.front().Caption = GetProgramText(992);
    items.front().Value = machine.CurrentClampingDevice;
    for (const auto& row : DeviceRows()) row.Show(CurrentDevice(machine), items.emplace_back(row.Item));
    return items;
}

void TakeDeviceItems(TMachineRecord& machine, const std::vector<TParamDialogItem>& items)
{
    for (size_t line = 1; const auto& row : DeviceRows()) row.Take(CurrentDevice(machine), items[line++]);
    machine.CurrentClampingDevice = uint8_t(items.front().Value);
}

}  // namespace

void EditClampingDevices(TMachineRecord& machine, const TOutputJob& job)
{
    constexpr int title = 952;
    const auto before = machine;
    auto items = DeviceItems(machine);
    const auto turn = [&](int by) {
        TakeDeviceItems(machine, items);
        const int wanted = machine.CurrentClampingDevice + by;
        const int margin = std::abs(by) > 1;  // a jump also tells that it has reached the end
        if (wanted < 1 + margin || wanted > ClampingDeviceCount - margin) SignalBeep();
        machine.CurrentClampingDevice = uint8_t(std::clamp(wanted, 1, ClampingDeviceCount));
        items = DeviceItems(machine);
    };
    const auto probe = [&](int) {
        TakeDeviceItems(machine, items);
        RunProbingMenu(machine, job);
        items = DeviceItems(machine);
        WaitMouseRelease();
    };
    const TParamDialogOptions options{
        .Picture = {"_Spannmittel", 100, 80}, .ClosesOnClickOutside = true, .ChangeOfFirst = [&] { turn(0); },
        .Buttons = {PageButton(-1, turn), TeachButton(probe), PageButton(1, turn), JumpButton(-5, turn), JumpButton(5, turn)},
        .InPlaceOfCancel = AskBeforeCancel,
    };
    if (RunParamDialog(GetProgramText(title), items, options)) TakeDeviceItems(machine, items);
    else TakeBackSettings(machine, before);
    WaitMouseRelease();
    StoreMachineRecord(machine);
}

void TeachClampingPosition(TMachineRecord& machine, const TOutputJob& job)
{
    constexpr int title = 1597;
    const char stops = std::exchange(machine.StopOnClose, 'N');           // a Kuhlmann is needed again at once
    const bool toolIsKnown = OfferToolMeasuring(machine, job);
    machine.StopOnClose = stops;
    if (!toolIsKnown) return;

    auto& device = CurrentDevice(machine);
    const TJogOptions options{.Title = GetProgramText(title), .Axes = AxesXYZ, .Extra = JoystickIfFitted(machine)};
    const auto zero = MoveToEnteredPosition(machine, {device.X, device.Y}, options);
    if (!zero) return;
    device.X = zero->x;
    device.Y = zero->y;
    const bool withoutLength = IsOneOf(machine, {TypeGravograph, TypeRoland3D}) && machine.UseZOffset != 'J';
    if (zero->z > 0) device.Z = zero->z + (withoutLength || !ProgramControlsZ(machine) ? 0 : ToolLength(machine, machine.SpindleTool));
}

void ProbeZLevel(TMachineRecord& machine)
{
    constexpr int testInputs = 4615;
    if (!ProbesAutomatically(machine)) return InfoBox(TextLines({2955, 3071, 3072, 3073}));
    auto& device = CurrentDevice(machine);
    struct TStart { float x, y, z, probeLength; } start{device.X, device.Y, 0, machine.ZProbeOffset};
    const auto length = Row::Number(-LongestLength, LongestLength, 3, 9);
    const auto result = EditSettings(start, 3068, {
        {3050, &TStart::x, length},
        {3051, &TStart::y, length},
        {3052, &TStart::z, length},
        {3085, &TStart::probeLength, Row::Number(0, 999)},
    }, {.Picture = ProbePicture, .Buttons = {{GetProgramText(testInputs), "_TasterAutom", LeaveMiddle}}});
    if (!result) return;
    machine.ZProbeOffset = start.probeLength;
    if (result.Code == LeaveMiddle) WithOpenMachine(machine, TestMcgInputs);
    else if (const auto z = ProbeDownwards(machine, {start.x, start.y, start.z}); z > 0.0f) device.Z = *z + start.probeLength;
}
