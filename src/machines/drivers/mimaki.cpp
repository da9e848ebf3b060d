// MIMAKI: a plotter's language, each command closed by a carriage return.
#include "machines/drivers/driver.h"
#include "services/number_format.h"

namespace {

void Send(const std::string& command) { SendToMachine(command + '\r'); }

void Open(const TMachineRecord& machine, std::span<const TToolRecord>)
{
    OpenMachineLine(machine);
    Send("DF;IN;ZP0;!MC0;IP;SC;IW;RO;VS;");
}

void MoveTo(const TMachineRecord& machine, TMoveMode, TMachinePoint target)
{
    const auto steps = StepsOf(machine, target);
    Send("ZM" + IntToText(steps.x) + ',' + IntToText(steps.y) + ',' + IntToText(steps.z) + ';');
}

void MotorOn(const TMachineRecord&) { Send("!MC1;"); }
void MotorOff(const TMachineRecord&) { Send("!MC0;"); }

}  // namespace

constinit const TMachineDriver MimakiDriver{
    .open = Open,
    .close = CloseMachineLine,
    .moveTo = MoveTo,
    .setSpeedXY = [](const TMachineRecord&, float speed) { Send("VS" + SpeedText(speed) + ';'); },
    .setSpeedZ = [](const TMachineRecord&, float speed) { Send("!VZ" + RealToText(0, 2, speed) + ';'); },
    .spindleOn = MotorOn,
    .spindleOff = MotorOff,
    .outputsOff = MotorOff,
    .outputsRestore = [](const TMachineRecord& machine, bool withSpindle) { if (withSpindle) MotorOn(machine); },
};
