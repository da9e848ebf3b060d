#include "machines/tool_measuring.h"

#include "machines/machine_rows.h"
#include "services/number_format.h"
#include "services/program_texts.h"

namespace {

using M = TMachineRecord;

std::optional<TJogPosition> TeachAtMeasuringPoint(TMachineRecord& machine, const TJogOptions& options, bool parksAroundPause, bool asksToPark)
{
    return MoveToEnteredPosition(machine, {machine.MeasurePointX, machine.MeasurePointY}, options,
                                 {.AsksToPark = asksToPark, .NeedsCurrentTool = true, .Pauses = true, .ParksAroundPause = parksAroundPause});
}

TParamDialogItem NumberLine(const std::string& caption, TRowKind kind, float value = 0)
{
    kind.Item.Caption = caption;
    kind.Item.Value = value;
    return kind.Item;
}

int KeepTable() { return LeaveAccept; }        // however it is left: its pages hold much work

// --- the magazine ---

class TSlotDialog {
public:
    explicit TSlotDialog(TMachineRecord& edited) : machine(edited) {}
    bool Run();

private:
    enum TLine { Number, HolderX, HolderY, HolderZ, ApproachX, ApproachY, Magazine, Height, Increment };
    void Show();
    void Take();
    void Turn(int by);
    void Teach(int line);

    TMachineRecord& machine;
    std::vector<TParamDialogItem> items;
    int slot = 1;
};

void TSlotDialog::Show()
{
    const auto s = machine.ToolSlots[slot - 1];
    const auto length = [](int text, float value) { return NumberLine(GetProgramText(text), Row::Number(0, LongestLength), value); };
    items = {
        NumberLine(GetProgramText(1067), Row::Whole(1, ToolSlotCount), float(slot)),
        length(1068, s.HolderX), length(1069, s.HolderY), length(1070, s.HolderZ), length(1071, s.ApproachX), length(1072, s.ApproachY),
        NumberLine(GetProgramText(945), Row::YesNo(), machine.ToolMagazine == 'J'),
        length(1066, machine.MagazineTravelHeight),
        NumberLine(GetProgramText(980), Row::Whole(0, 1000), machine.ToolLifeIncrement),
    };
}

void TSlotDialog::Take()
{
    auto& s = machine.ToolSlots[slot - 1];
    s = {items[HolderX].Value, items[HolderY].Value, items[HolderZ].Value, items[ApproachX].Value, items[ApproachY].Value, s.Length};
    machine.ToolMagazine = items[Magazine].Value == 1 ? 'J' : 'N';
    machine.MagazineTravelHeight = items[Height].Value;
    machine.ToolLifeIncrement = int16_t(items[Increment].Value);
    slot = int(items[Number].Value);
}

void TSlotDialog::Turn(int by)
{
    Take();
    slot = std::clamp(slot + by, 1, ToolSlotCount);
    Show();
}

void TSlotDialog::Teach(int line)
{
    constexpr int holder = 1608, approach = 1609;
    const bool ofApproach = line - 1 == ApproachX || line - 1 == ApproachY;
    const size_t x = ofApproach ? ApproachX : HolderX;
    const TJogOptions options{.Title = GetProgramText(ofApproach ? approach : holder), .Axes = ofApproach ? AxesXY : AxesXYZ,
                              .Extra = JoystickIfFitted(machine)};
    const auto reached = MoveToEnteredPosition(machine, {items[x].Value, items[x + 1].Value, ofApproach ? 0 : items[HolderZ].Value}, options, {.Pauses = true});
    if (!reached) return;
    items[x].Value = reached->x;
    items[x + 1].Value = reached->y;
    if (!ofApproach) items[HolderZ].Value = reached->z;
}

bool TSlotDialog::Run()
{
    constexpr int title = 946;
    const auto turn = [this](int by) { Turn(by); };
    const TParamDialogOptions options{
        .ChangeOfFirst = [&] { turn(0); },
        .Buttons = {PageButton(-1, turn), TeachButton([this](int line) { Teach(line); }), PageButton(1, turn), JumpButton(-5, turn), JumpButton(5, turn)},
        .InPlaceOfCancel = KeepTable,
    };
    Show();
    if (!RunParamDialog(GetProgramText(title), items, options)) return false;
    Take();
    return true;
}

}  // namespace

bool RequireToolMeasuring(const TMachineRecord& machine)
{
    if (ChangesToolsItself(machine)) InfoBox(TextLines({2443, 1605}));
    else if (machine.ToolLengthControl == 0) InfoBox(TextLines({1995, 1996, 1997}));
    else return true;
    return false;
}

bool TeachMeasuringPoint(TMachineRecord& machine, bool parksAroundPause, bool asksToPark)
{
    const TJogOptions options{.Title = GetProgramText(942), .Axes = AxesXYZ, .Extra = JoystickIfFitted(machine)};
    const auto point = TeachAtMeasuringPoint(machine, options, parksAroundPause, asksToPark);
    if (!point) return false;
    machine.MeasurePointX = point->x;
    machine.MeasurePointY = point->y;
    if (point->z > 0) machine.MeasurePointZ = point->z;
    return true;
}

bool TeachMeasuringSurface(TMachineRecord& machine, bool parksAroundPause, bool asksToPark)
{
    const float length = ToolLength(machine, machine.CurrentTool);
    if (length <= 0 && !AskGoOn({1238, 1239})) return false;
    const auto touch = TeachAtMeasuringPoint(machine, {.Title = GetProgramText(932), .Axes = AxisZ, .Extra = JogMeasures}, parksAroundPause, asksToPark);
    if (!touch || touch->z <= 0) return false;
    machine.MeasureReferenceZ = touch->z + length;
    return true;
}

void EditToolProbingPoint(TMachineRecord& machine)
{
    constexpr int surface = 941;
    const auto rows = RowsOfType(machine, {
        {{933, &M::ToolLengthMode, Row::Choice({1579, 1580, 1581}, 10)}, NotOn({TypeNone, TypeDinIso})},
        {{3177, &M::OpenFlapForMeasuring}, NotOn({TypeMimaki, TypeNone, TypeDinIso, TypeKuhlmann})},
        {{934, &M::CurrentTool, Row::Whole(1, ToolSlotCount)}, NotOn({TypeNone, TypeDinIso})},
        {LengthRow(machine, 935, &M::MeasureTravel), NotOn({TypeMimaki, TypeNone, TypeLangMcg, TypeDinIso})},
        {LengthRow(machine, 936, &M::MeasureSpareValue, Row::Number(0, 999.999f)), NotOn({TypeMimaki, TypeNone, TypeLangMcg, TypeDinIso, TypeKuhlmann})},
        {LengthRow(machine, 937, &M::MeasureFeed, Row::Number(0, 99.999f)), NotOn({TypeNone, TypeDinIso})},
        {{832, &M::MeasureSpareFlag}, NotOn({TypeNone, TypeDinIso})},
        {LengthRow(machine, 938, &M::MeasurePointX), NotOn({TypeNone, TypeDinIso})},
        {LengthRow(machine, 939, &M::MeasurePointY), NotOn({TypeNone, TypeDinIso})},
        {LengthRow(machine, 940, &M::MeasurePointZ), NotOn({TypeNone, TypeDinIso})},
        {LengthRow(machine, surface, &M::MeasureReferenceZ, Row::Number(0, 999.999f)), NotOn({TypeNone, TypeDinIso})},
    });
    const TParamDialogOptions options{.Picture = {"WerkzeugAntast", 208, 79}, .Buttons = TeachButtonIfAble(machine)};
    for (auto result = EditMachine(machine, 942, rows, options); result.Code == LeaveMiddle; result = EditMachine(machine, 942, rows, options)) {
        if (result.Item == LineOf(rows, surface)) TeachMeasuringSurface(machine, false, true);
        else TeachMeasuringPoint(machine, false, true);
        StoreMachineRecord(machine);
    }
}

void EditToolLengthTable(TMachineRecord& machine)
{
    constexpr int title = 1073, toolLength = 943, lines = 8;
    auto edited = machine;
    std::vector<TParamDialogItem> items(lines);
    int first = 0;
    const auto show = [&] {
        for (int tool = first + 1; auto& item : items) {
            item = NumberLine(GetProgramText(toolLength) + ' ' + IntToText(tool), Row::Number(0, LongestLength), ToolLength(edited, tool));
            tool++;
        }
    };
    const auto turn = [&](int by) {
        for (int slot = first; const auto& item : items) edited.ToolSlots[slot++].Length = item.Value;
        first = std::clamp(first + by, 0, ToolSlotCount - lines);
        show();
    };
    show();
    const TParamDialogOptions options{.Buttons = {PageButton(-lines, turn), PageButton(lines, turn), JumpButton(-1, turn), JumpButton(1, turn)},
                                      .InPlaceOfCancel = KeepTable};
    if (!RunParamDialog(GetProgramText(title), items, options)) return;
    turn(0);
    StoreMachineRecord(machine = edited);
}

void EditToolSlotTable(TMachineRecord& machine)
{
    const auto before = machine;
    if (!TSlotDialog(machine).Run()) TakeBackSettings(machine, before);
    StoreMachineRecord(machine);
}

void RunToolMeasuringPanel(TMachineRecord& machine)
{
    constexpr void (*tabs[])(TMachineRecord&) = {EditToolProbingPoint, EditToolLengthTable, EditToolSlotTable};
    if (RequireToolMeasuring(machine)) RunMachinePanel(1257, {964, 965, 966}, [&](int tab) { tabs[tab](machine); });
}
