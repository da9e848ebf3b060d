#include "machines/probing/tool_probing.h"

#include "machines/machine_rows.h"
#include "machines/tool_measuring.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "ui/widgets/choice_box.h"

namespace {

enum TAnswer { Next, Back, Again, End };

struct TWizard {
    TMachineRecord& machine;
    std::optional<bool> lifts = {};           // asked once
};

std::string TextRange(int first, int last)
{
    std::string text = GetProgramText(first);
    while (first < last) text += "\r\n" + GetProgramText(++first);
    return text;
}

TAnswer Tell(int title, const std::string& text, int forwards = 1566, int backwards = 1567, const char* backIcon = "MarkLinks")
{
    constexpr int cancel = 609;
    const int button = ShowChoiceBox(GetProgramText(title), text,
                                     {{GetProgramText(forwards), "OK"}, {GetProgramText(backwards), backIcon}, {GetProgramText(cancel), "Abbruch"}});
    return button == 1 ? Next : button == 2 ? Back : End;
}

bool AskForLift(TWizard& wizard)
{
    constexpr float tallEnough = 150;
    if (wizard.lifts || wizard.machine.TravelZ >= tallEnough) return true;
    const auto answer = Tell(1926, TextRange(1927, 1928), 100, 101, "Abbruch");
    if (answer != End) wizard.lifts = answer == Next;
    return answer != End;
}

// --- what follows "next" in each step ---

TAnswer EnterReferenceTool(TWizard& wizard)
{
    auto& machine = wizard.machine;
    struct TTool { int number; float length; } tool{machine.CurrentTool, 0};
    const bool accepted = EditSettings(tool, 1568, {{934, &TTool::number, Row::Whole(1, ToolSlotCount)}, {943, &TTool::length, Row::Number(0, 9999)}},
                                       {.Picture = {"WerkzeugAntast", 208, 79}});
    if (!accepted) return Back;
    if (tool.length <= 0.001f) {
        InfoBox(TextLines({1238, 1573}));
        return Again;
    }
    machine.CurrentTool = machine.SpindleTool = int16_t(tool.number);
    machine.ToolSlots[tool.number - 1].Length = tool.length;
    return Next;
}

TAnswer ChooseLengthMode(TWizard& wizard)
{
    return EditSettings(wizard.machine, 1574, {{933, &TMachineRecord::ToolLengthMode, Row::Choice({1579, 1580, 1581}, 10)}}) ? Next : Back;
}

TAnswer TeachPoint(TWizard& wizard)
{
    if (!AskForLift(wizard)) return End;
    const float before = wizard.machine.MeasurePointZ;
    wizard.machine.MeasurePointZ = 0;
    if (TeachMeasuringPoint(wizard.machine, wizard.lifts == true, false)) return Next;
    wizard.machine.MeasurePointZ = before;
    return Again;
}

TAnswer EnterSurface(TWizard& wizard)
{
    return EditSettings(wizard.machine, 1592, {{941, &TMachineRecord::MeasureReferenceZ, Row::Number(0, 999)}}) ? Next : Back;
}

TAnswer TeachSurface(TWizard& wizard)
{
    if (!AskForLift(wizard)) return End;
    if (!TeachMeasuringSurface(wizard.machine, wizard.lifts == true, false)) return Again;
    const auto answer = Tell(1592, TextLines({2152, 2153}) + RealToText(3, 3, wizard.machine.MeasureReferenceZ) + "mm " + GetProgramText(2154));
    return answer == Back ? Again : answer;
}

TAnswer TeachFirstDevice(TWizard& wizard)
{
    auto& machine = wizard.machine;
    auto& device = machine.ClampingDevices[0];
    const auto zero = MoveToEnteredPosition(machine, {device.X, device.Y}, {.Title = GetProgramText(1597), .Axes = AxesXYZ, .Extra = JoystickIfFitted(machine)},
                                            {.AsksToPark = false, .NeedsCurrentTool = true});
    if (!zero) return Again;
    device.X = zero->x;
    device.Y = zero->y;
    if (zero->z > 0) device.Z = zero->z + ToolLength(machine, machine.CurrentTool);
    return Next;
}

struct TStep {
    int title, firstText, lastText;
    TAnswer (*run)(TWizard&);
};

std::vector<TStep> StepsFor(const TMachineRecord& machine)
{
    std::vector<TStep> steps{{1559, 1560, 1565, [](TWizard&) { return Next; }}, {1568, 1569, 1572, EnterReferenceTool}, {1574, 1575, 1578, ChooseLengthMode}};
    if (machine.ToolLengthMode >= LengthFromTable) steps.push_back({1592, 1593, 1596, EnterSurface});
    else steps.insert(steps.end(), {{1582, 1583, 1587, TeachPoint}, {1592, 1588, machine.MachineType == TypeLangMcg ? 1591 : 1590, TeachSurface}});
    steps.push_back({1597, 1598, 1600, TeachFirstDevice});
    return steps;
}

bool RunSteps(TWizard wizard)
{
    for (int number = 0; number < std::ssize(StepsFor(wizard.machine));) {
        const auto step = StepsFor(wizard.machine)[number];
        auto answer = Tell(step.title, TextRange(step.firstText, step.lastText));
        if (answer == Next) answer = step.run(wizard);
        number += answer == Next ? 1 : answer == Back ? -1 : 0;
        if (answer == End || number < 0) return false;
    }
    return true;
}

}  // namespace

void RunToolProbingWizard(TMachineRecord& machine)
{
    if (!RequireToolMeasuring(machine)) return;
    if (!IsOneOf(machine, {TypeMimaki, TypeLangMcg})) return InfoBox(TextLines({1604, 1605}));
    const bool finished = RunSteps({machine});
    StoreMachineRecord(machine);
    if (finished) InfoBox(TextRange(1601, 1603));
}
