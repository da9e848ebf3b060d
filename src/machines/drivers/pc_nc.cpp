// PC-NC: one command a line, in micrometres. A working move names only the axes that change, each the shorter way:
// a capital letter with the position, or a small one with the distance.
#include <utility>

#include "machines/drivers/driver.h"

namespace {

struct TPcNcDriverState {
    std::array<int32_t, 3> last{};
    bool absoluteFirst = true;                // no working move was sent yet
    bool prefixDue = true;                    // something came between two working moves
};
constinit TPcNcDriverState State;

void Send(const std::string& command) { SendToMachine(command + '\r'); }

void Open(const TMachineRecord& machine, std::span<const TToolRecord>)
{
    State = {};
    OpenMachineLine(machine);
    Send("@M0");
    Send("#G0," + WholeText(SpeedOfFeed(machine.RapidSpeed)));
    Send("#G9,17");
    Send("#C7,1");
    Send("@M1");
    DrainComPort();
    PurgeComInput();
    Send("$Hzxy");                            // the reference run, answered when it is over
    ReadAnswer('\r');
    Send("@M2");
}

void Close(const TMachineRecord& machine, bool complete)
{
    Send("@M0");
    CloseMachineLine(machine, complete);
}

void MoveTo(const TMachineRecord&, TMoveMode mode, TMachinePoint point)
{
    const std::array target{Whole(point.x * 1000.0), Whole(point.y * 1000.0), Whole(point.z * 1000.0)};
    const bool whole = mode == RapidMove || std::exchange(State.absoluteFirst, false);
    std::string words;
    for (size_t axis = 0; axis < target.size(); axis++) {
        const auto position = std::to_string(target[axis]), distance = std::to_string(int64_t(target[axis]) - State.last[axis]);
        if (whole || distance != "0") words += !whole && distance.size() < position.size() ? "xyz"[axis] + distance : "XYZ"[axis] + position;
    }
    State.last = target;
    if (words.empty()) return;
    Send((mode == RapidMove ? "V0," : State.prefixDue ? "V9," : "") + words);
    State.prefixDue = mode == RapidMove;
}

template <class... TArguments>
void Interrupt(const TMachineRecord&, TArguments...)
{
    State.prefixDue = true;
    PurgeComInput();
}

void SetSpeed(const TMachineRecord& machine, float speed)
{
    Send("G9," + WholeText(speed * 1000.0));
    Interrupt(machine);
}

}  // namespace

constinit const TMachineDriver PcNcDriver{
    .open = Open,
    .close = Close,
    .moveTo = MoveTo,
    .setSpeedXY = SetSpeed,
    .setSpeedZ = SetSpeed,
    .spindleOn = Interrupt<>, .spindleOff = Interrupt<>, .setSpindleSpeed = Interrupt<float>, .selectTool = Interrupt<int>,
    .outputsOff = Interrupt<>, .outputsRestore = Interrupt<bool>, .outputOn = Interrupt<>, .outputOff = Interrupt<>,
    .switchOutput = Interrupt<int, int>, .stop = Interrupt<>, .hold = Interrupt<>, .resume = Interrupt<>,
};
