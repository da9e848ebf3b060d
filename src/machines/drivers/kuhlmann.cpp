// Kuhlmann: texts in millimetres and metres a minute with Z upwards, each with an ending of its own. Some are answered with a line.
#include <cmath>
#include <utility>

#include "machines/drivers/arc_buffer.h"
#include "machines/drivers/driver.h"
#include "services/number_format.h"
#include "services/number_input.h"
#include "store/plane_geometry.h"

namespace {

enum TOutput { OutputMain = 6, OutputPause = 7, OutputCoolant = 8, OutputSuction = 9 };

// The highest spindle speed that each code stands for.
constexpr int SpeedOfCode[] = {
    7200, 7250, 7300, 7350, 7400, 7450, 7500, 7550, 7600, 7650, 7700, 7760, 7820, 7880, 7940, 8000, 8100, 8200, 8300, 8400,
    8500, 8560, 8620, 8680, 8740, 8800, 8880, 8960, 9040, 9120, 9200, 9240, 9280, 9320, 9360, 9400, 9480, 9560, 9640, 9720,
    9800, 9900, 10000, 10120, 10260, 10300, 10460, 10620, 10780, 10940, 11100, 11220, 11340, 11460, 11580, 11700, 11840, 11980, 12120, 12260,
    12400, 12560, 12720, 12880, 13040, 13200, 13380, 13560, 13740, 13920, 14100, 14320, 14540, 14760, 14980, 15200, 15520, 15840, 16180, 16500,
    16800, 17080, 17360, 17640, 17920, 18200, 18540, 18880, 19220, 19560, 19900, 20320, 20740, 21160, 21580, 22000, 22200, 22400, 22600, 22800,
    23000, 23540, 24080, 24620, 25160, 25700, 26420, 27140, 27860, 28580, 29300, 30900, 32500, 33550, 34600, 35800, 37000, 38350, 39700, 41200,
    43000, 44700, 46600, 48700, 51300, 53800, 58500,
};
static_assert(std::size(SpeedOfCode) == 127);

struct TKuhlmannDriverState {
    float currentFeed = 0, wantedFeed = 1;
    TMachinePoint last = NoPosition;
    bool paused = false;
};
constinit TKuhlmannDriverState State;

std::string Number(double value)
{
    const auto text = RealToText(0, 3, value);
    return text == "-0" ? "0" : text;
}

void SendLine(const std::string& command) { SendToMachine(command + "\r\n"); }
void SetOutput(TOutput output, bool on) { SendToMachine("FK" + IntToText(output) + (on ? "E " : "A ")); }
void SendWait(float seconds) { SendToMachine("FT " + RealToText(4, 2, seconds) + ' '); }

std::string Ask(std::string_view question, uint8_t (*read)() = ReadComByte)
{
    PurgeComInput();
    SendToMachine(question);
    return ReadAnswer('\n', read);
}

std::vector<float> NumbersOf(std::string_view answer)
{
    constexpr std::string_view signs = "0123456789+-.";
    std::vector<float> numbers;
    for (size_t start = answer.find_first_of(signs); start != std::string_view::npos;) {
        const size_t end = answer.find_first_not_of(signs, start);
        if (const auto number = TextToReal(answer.substr(start, end - start)); !number.error) numbers.push_back(float(number.value));
        start = answer.find_first_of(signs, end);
    }
    return numbers;
}

// --- moves ---

void SendFeed()
{
    if (State.wantedFeed != State.currentFeed) SendLine("V " + Number(State.currentFeed = State.wantedFeed));
}

void MoveStraight(const TMachineRecord& machine, TMoveMode mode, TMachinePoint target)
{
    if (!MovesAtLeast(State.last, target, {machine.ResolutionX, machine.ResolutionY, machine.ResolutionZ})) return;
    if (mode == RapidMove) State.wantedFeed = machine.RapidSpeed;
    SendFeed();
    SendLine("Z " + Number(target.x) + ' ' + Number(target.y) + ' ' + Number(-target.z));
    State.last = target;
}

void MoveOnArc(const TMachineRecord&, const TArc& arc, TMachinePoint end)
{
    SendFeed();
    SendLine("AB " + Number(arc.start * 180 / Pi) + ' ' + Number(arc.sweep * 180 / Pi) + ' ' + Number(arc.radius));
    State.last = end;
}

TArcBuffer Arcs{.test = TArcBuffer::Strict, .straight = MoveStraight, .arc = MoveOnArc};

void Flush(const TMachineRecord& machine) { FlushArcBuffer(Arcs, machine); }

void SetSpeed(const TMachineRecord& machine, float speed)
{
    const float feed = speed / SpeedOfFeed(1);
    if (feed != State.wantedFeed) Flush(machine);
    State.wantedFeed = feed;
}

// --- spindle and outputs ---

void StartSpindle(const TMachineRecord& machine)
{
    Flush(machine);
    SendLine("FKT 11 E 3.00 0.00 FKSE");
}

void StopSpindle(const TMachineRecord& machine)
{
    Flush(machine);
    SendLine("FKSA");
}

void SetSpindleSpeed(const TMachineRecord& machine, float revolutions)
{
    const int speed = Whole(revolutions);
    const bool isCode = speed <= int(std::size(SpeedOfCode));
    Flush(machine);
    SendLine("FD " + IntToText(isCode ? speed : std::ranges::lower_bound(SpeedOfCode, speed) - SpeedOfCode));
}

void StartHelpers(const TMachineRecord& machine)
{
    if (machine.CoolantOn == 'J') SetOutput(OutputCoolant, true);
    if (machine.SuctionOn == 'J') SetOutput(OutputSuction, true);
}

void StopHelpers()
{
    SetOutput(OutputCoolant, false);
    SetOutput(OutputSuction, false);
}

void WaitForSpindle(const TMachineRecord& machine, std::string_view inputWait)
{
    SendWait(std::max(+machine.SpindleWaitSeconds, 1.0f));
    if (machine.SendLwAfterSpindleOn == 'J') SendToMachine(inputWait);
}

void Pause(const TMachineRecord& machine)
{
    StopSpindle(machine);
    StopHelpers();
    SetOutput(OutputPause, State.paused = true);
    WaitForSpindle(machine, "LW 1 0 3 ");
}

void EndPause(const TMachineRecord& machine, bool withSpindle)
{
    if (withSpindle) StartSpindle(machine);
    SetOutput(OutputPause, State.paused = false);
    StartHelpers(machine);
    WaitForSpindle(machine, "LW 2 0 3 ");
}

void SwitchMainOutput(const TMachineRecord& machine, bool on)
{
    if (on) StopSpindle(machine);
    SetOutput(OutputMain, on);
    SendWait(machine.OutputSwitchWaitMs / 1000);
}

void SelectTool(const TMachineRecord& machine, int tool)
{
    if (machine.ToolMagazine != 'J') SendToMachine("WZ " + IntToText(tool) + '\n');
}

// --- opening and closing ---

std::string Joined(int decimals, std::initializer_list<double> values)
{
    std::string text;
    for (const double value : values) text += (text.empty() ? "" : " ") + RealToText(decimals, decimals, value);
    return text;
}

void SendOutputBits(const TMachineRecord& machine)
{
    const auto numbers = NumbersOf(Ask("OX ", ReadComByteTimed));
    SendLine(Joined(2, {numbers.empty() ? 0 : numbers.front() / 3.0}));
    SendLine(machine.OutputBits.str() + "  1");
}

void Initialise(const TMachineRecord& m)
{
    const auto stepsPerMillimetre = Joined(5, {1 / m.ResolutionX, 1 / m.ResolutionY, 1 / m.ResolutionZ, 1 / m.ResolutionA});
    SendToMachine(std::string(30, '\x04') + " GN ZD ");
    SendLine(stepsPerMillimetre);
    SendLine(Joined(3, {m.TravelX, m.TravelY, m.TravelZ, m.TravelX}));
    SendToMachine("\x03");
    const auto status = Ask(" OS");
    if (status.size() < 3 || status[status.size() - 3] != 'B') SendOutputBits(m);
    Ask("OE");
    SendLine("KD " + stepsPerMillimetre + " 3 1000");
    SendToMachine("KS ");
    SetOutput(OutputSuction, false);
    SetOutput(OutputCoolant, false);
    SendLine("KB 0 0 R 0");
    SendLine("VV");
}

void Open(const TMachineRecord& machine, std::span<const TToolRecord>)
{
    State = {};
    StartArcBuffer(Arcs);
    OpenMachineLine(machine);
    const int usual = std::exchange(ComBusyNoticeDelay, 20'000);      // the controller takes its time
    Initialise(machine);
    ComBusyNoticeDelay = usual;
    StartHelpers(machine);
}

void Close(const TMachineRecord& machine, bool complete)
{
    Flush(machine);
    StopHelpers();
    if (State.paused) SetOutput(OutputPause, false);
    if (machine.StopOnClose == 'J') SendToMachine("STOP");
    CloseMachineLine(machine, complete);
}

void Stop(const TMachineRecord&)
{
    StartArcBuffer(Arcs);
    SendToMachine("\x1B O*H\n");
    StopHelpers();
    SendToMachine("\x1B O*A\n");
}

// --- questions ---

bool SensorTouches()
{
    PurgeComInput();
    SendToMachine("LI 5 ");
    for (uint8_t answer = 0; NotePortStatus(); answer = ReadComByte())
        if (answer == '0' || answer == '1') return answer == '0';
    return false;
}

std::optional<float> MeasureZ(const TMachineRecord& machine)
{
    constexpr double steps[] = {2, 0.5, 0.1, 0.02, 0.005};
    const auto moveTo = [&](TMoveMode mode, float z) { MoveStraight(machine, mode, {machine.MeasurePointX, machine.MeasurePointY, z}); };
    Flush(machine);
    moveTo(RapidMove, 0);
    State.wantedFeed = machine.MeasureFeed;
    moveTo(WorkingMove, machine.MeasurePointZ);
    const auto distance = FindContact(steps, machine.MeasureTravel, [&](float down) {
        moveTo(WorkingMove, machine.MeasurePointZ + down);
        return SensorTouches();
    });
    if (!distance) FailMachine(MachineBadToolLength);
    const TDespiteMachineError despite;
    moveTo(RapidMove, 0);
    return distance && MachineError == 0 ? std::optional(machine.MeasurePointZ + *distance) : std::nullopt;
}

std::optional<TMachinePoint> QueryPosition(const TMachineRecord&)
{
    constexpr int attempts = 1000;
    for (int i = 0; i < attempts && (i == 0 || UserGoesOn()); i++) {
        const auto answer = Ask("OT", ReadComByteUntilKey);
        const auto numbers = NumbersOf(answer);
        if (MachineError == 0 && answer.starts_with("OT") && numbers.size() >= 3) return TMachinePoint{numbers[0], numbers[1], numbers[2]};
    }
    FailMachine(MachineErrorOf(MachinePortFailed, ComNoAnswer));
    return std::nullopt;
}

}  // namespace

constinit const TMachineDriver KuhlmannDriver{
    .open = Open,
    .close = Close,
    .moveTo = [](const TMachineRecord& machine, TMoveMode mode, TMachinePoint target) { BufferArcMove(Arcs, machine, mode, target); },
    .setSpeedXY = SetSpeed,
    .setSpeedZ = SetSpeed,
    .spindleOn = StartSpindle,
    .spindleOff = StopSpindle,
    .setSpindleSpeed = SetSpindleSpeed,
    .selectTool = SelectTool,
    .outputsOff = Pause,
    .outputsRestore = EndPause,
    .outputOn = [](const TMachineRecord& machine) { SwitchMainOutput(machine, true); },
    .outputOff = [](const TMachineRecord& machine) { SwitchMainOutput(machine, false); },
    .switchOutput = [](const TMachineRecord& machine, int, int) { Flush(machine); },
    .stop = Stop,
    .hold = Flush,
    .features = FeatureToolMeasuring,
    .measureZ = MeasureZ,
    .queryPosition = QueryPosition,
};
