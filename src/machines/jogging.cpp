#include "machines/jogging.h"

#include <utility>

#include "machines/button_pad.h"
#include "machines/machine_interface.h"
#include "platform/clock.h"
#include "services/logged_files.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/widgets/status_line.h"

namespace {

enum TAxis { X, Y, Z, A };
enum TPad { PadXY, PadZA };                   // each moves two axes
using TAxisValues = std::array<float, 4>;

struct TDirection {
    int across, up;
    char digit;                               // on the block of numbers
    uint8_t key;
    const char* icon;
};
constexpr TDirection Directions[] = {
    {-1, 1, '7', KeyHome, "MarkHochLi"}, {0, 1, '8', KeyUp, "MarkHoch"}, {1, 1, '9', KeyPageUp, "MarkHochR"},
    {-1, 0, '4', KeyLeft, "MarkLinks"}, {1, 0, '6', KeyRight, "MarkRechts"},
    {-1, -1, '1', KeyEnd, "MarkAbLi"}, {0, -1, '2', KeyDown, "MarkAb"}, {1, -1, '3', KeyPageDown, "MarkAbRe"},
};

constexpr int Width = 352, Height = 384, PadTop = 176, PadWidth = 156, KeyWidth = 52, KeyHeight = 40, FirstStep = 7;

int PadLeft(int pad) { return 12 + pad * (PadWidth + 16); }
bool PadHas(int pad, const TDirection& direction) { return pad == PadXY || direction.across == 0 || direction.up == 0; }

TScreenRegion KeyPlace(int pad, int across, int up)
{
    return PadPlace(PadLeft(pad) + (across + 1) * KeyWidth, PadTop + 34 + (1 - up) * KeyHeight, KeyWidth - 2, KeyHeight - 2);
}

class TJogDialog : TButtonPad {
public:
    TJogDialog(TMachineRecord& driven, TAxisValues start, const TJogOptions& wanted)
        : TButtonPad(wanted.Title, Width, Height), machine(driven), options(wanted), given(start), current(start), stored(start) {}
    std::optional<TJogPosition> Ask();

private:
    std::vector<TPadButton> Buttons() override;
    void DrawContents() override;
    void HandleKey() override;
    bool Cancels() override { return MachineError != 0 || TButtonPad::Cancels(); }

    bool Offers(int axis) const { return axis <= Y || options.Axes >> axis & 1; }
    bool Works(int pad) const { return !holding && (pad == PadXY || Offers(Z) || Offers(A)); }
    TScreenRegion Gauge(int pad) const { return PadPlace(PadLeft(pad) + 30, PadTop, PadWidth - 62, 28, Works(pad)); }
    std::optional<TPadButton> ExtraButton();

    void Send(float z);
    void StepAxis(int axis, int direction, float step);
    void Jog(int pad, const TDirection& direction);
    void ChangeStep(int pad, int by);
    void Store(int axis);
    void Confirm();
    void SetHold(bool on);
    void Measure();
    void FollowJoystick();
    void Idle();

    TMachineRecord& machine;
    const TJogOptions& options;
    const TAxisValues given;
    TAxisValues current, stored;
    int steps[2] = {FirstStep, FirstStep};
    int focus = PadXY;
    bool holding = false;
    int failedReads = 0;
    uint32_t lastSent = 0;
};

// --- moving ---

void TJogDialog::Send(float z)
{
    ErrorCode = 0;                            // left by an Esc that was taken back
    MachineMoveTo(machine, RapidMove, {current[X], current[Y], z});
    if (machine.MachineType == TypeRoland3D) MachineSpindleOff(machine);      // a move starts it
    lastSent = TickCount();
    HeedStopWish();
}

void TJogDialog::StepAxis(int axis, int direction, float step)
{
    const TAxisValues travel{machine.TravelX, machine.TravelY, machine.TravelZ, machine.TravelA};
    float& value = current[axis];
    if (IsReversedAxis(machine.AxisLetters[axis])) direction = -direction;
    if (direction < 0 && value > 0) value = std::max(value - step, 0.0f);
    if (direction > 0 && value < travel[axis]) value = std::min(value + step, travel[axis]);
}

void TJogDialog::Jog(int pad, const TDirection& direction)
{
    if (!Works(pad) || !PadHas(pad, direction) || MachineError != 0) return;
    const float step = JogStepSize(steps[focus = pad]);
    StepAxis(pad == PadXY ? X : A, direction.across, step);
    StepAxis(pad == PadXY ? Y : Z, pad == PadXY ? direction.up : -direction.up, step);
    Send(current[Z]);
}

void TJogDialog::ChangeStep(int pad, int by) { steps[focus = pad] = std::clamp(steps[pad] + by, 0, LargestJogStep); }

void TJogDialog::Store(int axis)
{
    if (Offers(axis)) stored[axis] = current[axis];
}

void TJogDialog::Confirm()
{
    constexpr int nothingStored = 855;
    if (stored != given || AskGoOn({nothingStored})) Accept();
}

void TJogDialog::SetHold(bool on)
{
    if (std::exchange(holding, on) == on) return;
    failedReads = ErrorCode = 0;
    if (on) MachineHold(machine);
    else MachineResume(machine);
}

void TJogDialog::Measure()
{
    ErrorCode = 0;
    MachineLift(machine);
    const auto z = MachineMeasureZ(machine);
    current = {machine.LastMachineX, machine.LastMachineY, std::max(z.value_or(0), 0.0f), current[A]};
}

void TJogDialog::FollowJoystick()
{
    constexpr int mostFailures = 2;
    const auto before = current;
    if (const auto at = MachineReadPosition(machine)) {
        failedReads = std::max(failedReads - 1, 0);
        const auto within = [](float value, float travel) { return std::clamp(value, 0.0f, travel); };
        current = {within(at->x, machine.TravelX), within(at->y, machine.TravelY), within(at->z, machine.TravelZ), current[A]};
    } else if (++failedReads > mostFailures) {
        PrintStatusLine(-1, GetProgramText(MessageNothingThere), ColorWhite, ColorRed);
        SetHold(false);
    }
    if (current != before || !holding) Draw();
}

void TJogDialog::Idle()
{
    if (MachineError != 0) Cancel();
    else if (holding) FollowJoystick();
    else if (machine.MachineType == TypeMimaki && TickCount() - lastSent > uint32_t(machine.PositionRefreshMs)) Send(current[Z]);
}

// --- the window ---

std::optional<TPadButton> TJogDialog::ExtraButton()
{
    const auto place = PadPlace(124, Height - 40, 104, 28);
    if (options.Extra == JogHolds && MachineHasFeature(machine, FeatureProbeInput))
        return TPadButton{place, GetProgramText(1519), "Joystick", [this] { SetHold(!holding); }, false, holding};
    if (options.Extra == JogMeasures && MachineHasFeature(machine, FeatureToolMeasuring) && machine.ToolLengthMode == LengthMeasured)
        return TPadButton{place, GetProgramText(1520), "WerkzFEt", [this] { Measure(); }};
    return std::nullopt;
}

std::vector<TPadButton> TJogDialog::Buttons()
{
    std::vector<TPadButton> buttons{
        {PadPlace(12, Height - 40, 104, 28), "Esc", "Abbruch", [this] { Cancel(); }},
        {PadPlace(236, Height - 40, 104, 28), "OK", "OK", [this] { Confirm(); }},
    };
    for (const int axis : {X, Y, Z, A}) {
        const auto caption = "XYZA"[axis] + (" = " + RealToText(3, 3, stored[axis]));
        buttons.push_back({PadPlace(PadLeft(PadZA), 58 + axis * 27, PadWidth - 2, 25, Offers(axis)), caption, "SPEICHE", [this, axis] { Store(axis); }});
    }
    for (const int pad : {PadXY, PadZA}) {
        AddStepButtons(buttons, Gauge(pad), [this, pad](int by) { ChangeStep(pad, by); });
        for (const auto& direction : Directions) {
            auto place = KeyPlace(pad, direction.across, direction.up);
            place.Used = Works(pad);
            if (PadHas(pad, direction)) buttons.push_back({place, " ", direction.icon, [this, pad, &direction] { Jog(pad, direction); }, true});
        }
    }
    if (const auto extra = ExtraButton()) buttons.push_back(*extra);
    return buttons;
}

void TJogDialog::DrawContents()
{
    const auto corner = OnScreen({});
    std::string prompt = "Input ";
    for (const int axis : {X, Y, Z, A}) {
        if (options.Axes >> axis & 1) prompt += "XYZA"[axis];
        SetPenColor(Offers(axis) ? ColorBlack : ColorGrey);
        DrawTextXY(corner.x1 + 24, corner.y1 + 63 + axis * 27, "XYZA"[axis] + (" = " + RealToText(10, 3, current[axis])));
    }
    SetPenColor(ColorBlack);
    DrawTextDialogFont(corner.x1 + 12, corner.y1 + 38, options.Prompt.empty() ? prompt : options.Prompt);
    for (const int pad : {PadXY, PadZA}) {
        const auto middle = OnScreen(KeyPlace(pad, 0, 0));
        DrawStepGauge(Gauge(pad), steps[pad], LargestJogStep);
        DrawTextXY(middle.x1 + 13, middle.y1 + 11, pad == PadXY ? "X/Y" : "A/Z");
    }
    DrawFocus(PadPlace(PadLeft(focus), PadTop, PadWidth - 2, 32 + 3 * KeyHeight));
}

void TJogDialog::HandleKey()
{
    if (LastKey == NoKey || MachineError != 0) return Idle();
    const auto direction = std::ranges::find_if(Directions, [](const TDirection& d) { return LastKey == (ExtendedKeyFlag ? d.key : d.digit); });
    const size_t axis = std::string_view("XYZA").find(char(LastKey));
    if (direction != std::end(Directions)) Jog(focus, *direction);
    else if (ExtendedKeyFlag ? LastKey == KeyF1 : LastKey == 'E' || LastKey == '\r') Confirm();
    else if (ExtendedKeyFlag) return;
    else if (axis != std::string_view::npos) Store(int(axis));
    else if (LastKey == '+' || LastKey == '-') ChangeStep(focus, LastKey == '+' ? 1 : -1);
    else if (LastKey == 'L' || (LastKey == '\t' && focus == PadZA)) focus = PadXY;
    else if ((LastKey == 'R' || LastKey == '\t') && Works(PadZA)) focus = PadZA;
    Draw();
}

std::optional<TJogPosition> TJogDialog::Ask()
{
    if (options.Lifts) Send(0);
    Send(current[Z]);
    const bool taken = MachineError == 0 && Run();
    const TDespiteMachineError despite;
    SetHold(false);
    if (options.Lifts) Send(0);
    return taken ? std::optional(TJogPosition{stored[X], stored[Y], stored[Z], stored[A]}) : std::nullopt;
}

// The controller knows where it stands, and that may be the place already.
bool TakesToldPosition(const TMachineRecord& machine, TJogPosition& position)
{
    const auto told = MachineQueryPosition(machine);
    if (!told) return false;
    const auto line = [](char axis, float value) { return "\r\n" + std::string(1, axis) + "= " + RealToText(10, 3, value); };
    const bool taken = AskYesNo(GetProgramText(2715) + line('X', told->x) + line('Y', told->y) + line('Z', told->z) + "\r\n" + GetProgramText(44));
    position = {told->x, told->y, taken ? +told->z : position.z, position.a};
    return taken;
}

std::optional<TJogPosition> Teach(TMachineRecord& machine, TJogPosition start, const TJogOptions& options, const TTeaching& teaching)
{
    if (TakesToldPosition(machine, start)) return start;
    if (machine.MachineType != TypeKuhlmann && ProgramControlsZ(machine)) MachineLift(machine);       // that one starts where it stands
    if (teaching.ParksAroundPause) MachineTravelTo(machine, machine.ParkX, machine.ParkY);
    if (teaching.Pauses) MachineOutputsOff(machine);
    if (MachineError != 0) return std::nullopt;
    const auto reached = RunJogDialog(machine, start, options);
    if (teaching.AsksToPark) OfferParking(machine);
    if (teaching.ParksAroundPause) MachineTravelTo(machine, machine.ParkX, machine.ParkY);
    if (teaching.Pauses) MachineOutputsRestore(machine, false);
    return reached;
}

}  // namespace

TJogExtra JoystickIfFitted(const TMachineRecord& machine) { return machine.ProbeInputFitted == 'J' ? JogHolds : JogPlain; }

std::optional<TJogPosition> RunJogDialog(TMachineRecord& machine, TJogPosition start, const TJogOptions& options)
{
    const auto reached = TJogDialog(machine, {start.x, start.y, start.z, start.a}, options).Ask();
    return MachineError == 0 ? reached : std::nullopt;
}

void OfferParking(TMachineRecord& machine)
{
    constexpr int parkQuestion = 1209;
    if (MachineError != 0 || !AskYesNoText(parkQuestion)) return;
    MachineTravelTo(machine, machine.ParkX, machine.ParkY);
    MachineMoveTo(machine, RapidMove, {machine.ParkX, machine.ParkY, machine.ParkZ});
}

std::optional<TJogPosition> MoveToEnteredPosition(TMachineRecord& machine, TJogPosition start, TJogOptions options, const TTeaching& teaching)
{
    const bool isFile = IsOneOf(machine, {TypeNone, TypeDinIso}), wrongTool = teaching.NeedsCurrentTool && machine.SpindleTool != machine.CurrentTool;
    if (isFile || wrongTool) {
        InfoBox(isFile ? GetProgramText(5943) : TextLines({1517, 1518}));
        return std::nullopt;
    }
    if (machine.MachineType == TypeRoland2D) options.Axes &= AxesXY;
    std::optional<TJogPosition> reached;
    if (!WithOpenMachine(machine, [&] { reached = Teach(machine, start, options, teaching); }) || !reached) return std::nullopt;
    const auto value = [&](int axis, float TJogPosition::* member) { return options.Axes & axis ? *reached.*member : start.*member; };
    return TJogPosition{value(AxisX, &TJogPosition::x), value(AxisY, &TJogPosition::y), value(AxisZ, &TJogPosition::z), value(AxisA, &TJogPosition::a)};
}
