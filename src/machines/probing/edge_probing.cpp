#include "machines/probing/edge_probing.h"

#include <cmath>

#include "machines/drivers/lang_mcg.h"
#include "machines/machine_rows.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "store/plane_geometry.h"
#include "ui/widgets/status_line.h"

namespace {

constexpr struct { int title, touches, firstName; const char* picture; TPixel buttons[4]; } Cycles[] = {       // in the order of TEdgeCycle
    {3066, 4, 3056, "_RechtEckKante", {{0, 35}, {45, 70}, {90, 35}, {45, 0}}},
    {3078, 3, 3056, "_RechtEckKanteS", {{0, 35}, {45, 70}, {90, 35}}},
    {3067, 3, 3060, "_KreisKante", {{9, 56}, {81, 56}, {45, 0}}},
    {3077, 3, 3060, "_KrsKanteInn", {{76, 17}, {14, 17}, {45, 70}}},
};
enum TSide { PlusX, PlusY, MinusX, MinusY };

bool IsRound(TEdgeCycle cycle) { return cycle == CycleCircle || cycle == CycleBore; }

TMachinePoint DirectionOf(const TMachineRecord& machine, TEdgeCycle cycle, int touch)
{
    double angle = IsRound(cycle) ? machine.CircleProbeStarts[touch].Angle : touch * 90.0;
    const char first = machine.AxisLetters[0], second = machine.AxisLetters[1];
    angle = first == 'Y' ? angle - 90 : first == 'y' ? angle + 90 : first == 'x' ? -180 - angle : angle;
    angle = second == 'X' ? angle + 90 : second == 'x' ? angle - 90 : second == 'y' ? -angle : angle;
    return {float(std::cos(angle * Degree)), float(std::sin(angle * Degree)), 0};
}

bool ConfirmAxisLetters(const TMachineRecord& machine)
{
    constexpr int invalid = 3049;
    const auto inPlane = [&](size_t axis) { return std::string_view("XYxy").find(machine.AxisLetters[axis]) != std::string_view::npos; };
    return (inPlane(0) && inPlane(1)) || AskGoOn({invalid});
}

bool WithProbeAt(TMachineRecord& machine, TMachinePoint start, const std::function<void()>& probe)
{
    return WithOpenMachine(machine, [&] {
        MachineLift(machine);
        MachineTravelTo(machine, start.x, start.y);
        MachineMoveTo(machine, RapidMove, start);
        NoteProbe(machine);
        probe();
        const TDespiteMachineError despite;
        MachineLift(machine);
    });
}

// --- the dialog ---

class TEdgeProbingDialog {
public:
    TEdgeProbingDialog(TMachineRecord& edited, TEdgeCycle chosen) : machine(edited), cycle(chosen) {}
    bool Run();
    TEdgeResult Result() const { return EdgeResultOf(machine, cycle, touches); }

private:
    TMachineRows Rows() const;
    void Show();
    void Take();
    void Turn(int by);
    std::optional<TJogPosition> Drive(int caption, TMachinePoint from);
    void TeachStart();
    void Touch();

    TMachineRecord& machine;
    const TEdgeCycle cycle;
    TEdgeTouches touches;
    int touch = 0;
    std::vector<TParamDialogItem> items;
};

TMachineRows TEdgeProbingDialog::Rows() const
{
    using M = TMachineRecord;
    const auto startRow = [&](int caption, float TMachinePoint::* axis) {
        return NestedRow(caption, Row::Number(-10000, 10000, 3, 10), [=, this](M m) { return FieldOf(ProbeStart(m, cycle, touch), axis); },
                         [=, this](M& m, float value) { SetFieldOf(ProbeStart(m, cycle, touch), axis, value); });
    };
    const auto resultRow = [&](int caption, std::optional<float> TEdgeResult::* member) {
        const auto text = [=, this](int) { return Result().*member ? RealToText(3, 3, *(Result().*member)) : "-"; };
        return NestedRow(caption, Row::Picked(text, {}, 10), [](const M&) { return 0.0f; }, [](M&, float) {});
    };
    const auto name = [this](int chosen) { return GetProgramText(Cycles[cycle].firstName + chosen) + (touches[chosen] ? " *" : ""); };
    const auto next = [this](int chosen) { return (chosen + 1) % TouchCount(cycle); };

    TMachineRows rows{
        NestedRow(3063, Row::Picked(name, next, 14), [this](const M&) { return float(touch); }, [](M&, float) {}),
        startRow(3050, &TMachinePoint::x), startRow(3051, &TMachinePoint::y), startRow(3052, &TMachinePoint::z),
    };
    if (IsRound(cycle))
        rows.push_back(NestedRow(3053, Row::Number(-360, 360), [this](const M& m) { return m.CircleProbeStarts[touch].Angle; },
                                 [this](M& m, float angle) { m.CircleProbeStarts[touch].Angle = angle; }));
    rows.push_back({3054, &M::ProbingDistance, Row::Number(0, 1000)});
    if (IsRound(cycle)) rows.push_back({3055, &M::ProbeDiameter, Row::Number(0, 100)});
    if (cycle == CycleRectangleSpecial) rows.push_back({3079, &M::EdgeOffsetY, Row::Number(-9999, 9999, 3, 9)});
    rows.insert(rows.end(), {resultRow(1126, &TEdgeResult::x), resultRow(1127, &TEdgeResult::y)});
    if (IsRound(cycle)) rows.push_back(resultRow(35, &TEdgeResult::radius));
    return rows;
}

void TEdgeProbingDialog::Show()
{
    items.clear();
    for (const auto& row : Rows()) {
        row.Show(machine, items.emplace_back(row.Item));
        items.back().Picture = {Cycles[cycle].picture + IntToText(touch + 1), 100, 80};
    }
}

void TEdgeProbingDialog::Take()
{
    for (size_t line = 0; const auto& row : Rows()) row.Take(machine, items[line++]);
    touch = int(items.front().Value);
}

void TEdgeProbingDialog::Turn(int by)
{
    Take();
    touch = (touch + by + TouchCount(cycle)) % TouchCount(cycle);
    Show();
}

std::optional<TJogPosition> TEdgeProbingDialog::Drive(int caption, TMachinePoint from)
{
    const auto title = GetProgramText(caption) + ' ' + GetProgramText(Cycles[cycle].firstName + touch);
    const TJogOptions options{.Title = title, .Axes = AxesXYZ, .Extra = JoystickIfFitted(machine)};
    return MoveToEnteredPosition(machine, {from.x, from.y, from.z}, options, {.AsksToPark = false});
}

void TEdgeProbingDialog::TeachStart()
{
    Take();
    auto& start = ProbeStart(machine, cycle, touch);
    if (const auto reached = Drive(3064, {start.x, start.y, 0})) start = {reached->x, reached->y, reached->z};
    Show();
}

void TEdgeProbingDialog::Touch()
{
    Take();
    if (ProbesAutomatically(machine)) {
        ProbeEdges(machine, cycle, touch, touches);
    } else {
        InfoBox(TextLines({3046, 3047, 3048}));
        if (const auto reached = Drive(3065, ProbeStart(machine, cycle, touch))) touches[touch] = {reached->x, reached->y, reached->z};
    }
    Show();
}

bool TEdgeProbingDialog::Run()
{
    constexpr int probe = 2147, takeOver = 787;
    const auto turn = [this](int by) { Turn(by); };
    TParamDialogOptions options{.ChangeOfFirst = [&] { turn(0); }, .Buttons = {
        PageButton(-1, turn), TeachButton([this](int) { TeachStart(); }), PageButton(1, turn),
        {GetProgramText(probe), "_TasterAutom", LeaveF3, [this](int) { Touch(); }}, {GetProgramText(takeOver), "OK", LeaveAccept},
    }};
    options.PictureButtons.assign(Cycles[cycle].buttons, Cycles[cycle].buttons + TouchCount(cycle));
    options.FirstLine = 2;
    options.InPlaceOfCancel = AskBeforeCancel;
    Show();
    if (!RunParamDialog(GetProgramText(Cycles[cycle].title), items, options)) return false;
    Take();
    return true;
}

}  // namespace

int TouchCount(TEdgeCycle cycle) { return Cycles[cycle].touches; }
bool ProbesAutomatically(const TMachineRecord& machine) { return machine.MachineType == TypeLangMcg && machine.AutoProbing == 'J'; }

TMachinePoint& ProbeStart(TMachineRecord& machine, TEdgeCycle cycle, int touch)
{
    return cycle == CycleBore ? machine.BoreProbeCentre
        : cycle == CycleCircle ? machine.CircleProbeStarts[touch].Point : machine.RectProbeStarts[touch];
}

bool ProbeEdges(TMachineRecord& machine, TEdgeCycle cycle, int touch, TEdgeTouches& touches)
{
    constexpr int probing = 3065;
    if (!ConfirmAxisLetters(machine)) return false;
    const auto start = ProbeStart(machine, cycle, touch);
    const int first = cycle == CycleBore ? 0 : touch, last = cycle == CycleBore ? TouchCount(cycle) - 1 : touch;
    std::fill(touches.begin() + first, touches.begin() + last + 1, std::nullopt);
    WithProbeAt(machine, start, [&] {
        for (int i = first; i <= last; i++) {
            PrintStatusLine(-1, GetProgramText(probing) + ' ' + GetProgramText(Cycles[cycle].firstName + i));
            touches[i] = McgMeasuringRun(machine, start, DirectionOf(machine, cycle, i), machine.ProbingDistance);
            if (!touches[i]) return;
        }
        ClearStatusLine();
    });
    return touches[last].has_value();
}

std::optional<float> ProbeDownwards(TMachineRecord& machine, TMachinePoint start)
{
    std::optional<TMachinePoint> touch;
    WithProbeAt(machine, start, [&] { touch = McgMeasuringRun(machine, start, {0, 0, 1}, machine.TravelZ - start.z); });
    return touch ? std::optional(+touch->z) : std::nullopt;
}

TEdgeResult EdgeResultOf(const TMachineRecord& machine, TEdgeCycle cycle, const TEdgeTouches& t)
{
    TEdgeResult result;
    if (IsRound(cycle)) {
        if (!t[0] || !t[1] || !t[2]) return result;
        const auto point = [&](size_t i) { return TVectorRecord{KindPoint, t[i]->x, t[i]->y}; };
        const auto circle = CircleThrough3Points(point(0), point(1), point(2));
        const float probe = cycle == CycleBore ? machine.ProbeDiameter / 2 : -machine.ProbeDiameter / 2;      // its centre stays off the edge
        return circle.kind == KindEmpty ? result : TEdgeResult{+circle.x, +circle.y, std::max(circle.z + probe, 0.0f)};
    }
    if (t[PlusX] && t[MinusX]) result.x = (t[PlusX]->x + t[MinusX]->x) / 2;
    if (cycle == CycleRectangle && t[PlusY] && t[MinusY]) result.y = (t[PlusY]->y + t[MinusY]->y) / 2;
    if (cycle == CycleRectangleSpecial && t[PlusY]) result.y = t[PlusY]->y + (IsReversedAxis(machine.AxisLetters[1]) ? -1.0f : 1.0f) * machine.EdgeOffsetY;
    return result;
}

TEdgeResult RunEdgeProbing(TMachineRecord& machine, TEdgeCycle cycle)
{
    TEdgeProbingDialog dialog(machine, cycle);
    if (!dialog.Run()) return {};
    const auto result = dialog.Result();
    InfoBox(result.x && result.y ? GetProgramText(3039) : result.x ? GetProgramText(3037)
        : result.y ? GetProgramText(3038) : TextLines({3040, 3041}));
    return result;
}
