// The machine type that is a file: a small writer of NC programs, apart from the post-processor. The old file stays
// until a whole program takes its place.
#include <cmath>
#include <utility>

#include "machines/drivers/din_iso_sequences.h"
#include "machines/drivers/driver.h"
#include "services/number_format.h"
#include "services/quiet_files.h"
#include "services/whole_files.h"
#include "store/plane_geometry.h"

namespace {

// The dialects whose words differ, named by how.
enum TDialect {
    Starred = 1, CoolantInOwnBlock = 2, FeedInMetres = 3, SpeedInPercent = 4, TwoToolWords = 6, Prefixed = 7, Worded = 9, ToolAlongY = 11,
    CoolantAsRapid = 12, FeedPerSecond = 13,
};

constexpr int32_t UnknownZ = INT32_MAX;

struct TDinIsoDriverState {
    const TMachineRecord& machine;
    const int dialect;
    TFileWriter file;
    int block = 0, numberedBlock = 0;
    int tool = 0, writtenTool = 0;
    int speed = 0, writtenSpeed = 0;
    float feed = 0, writtenFeed = 0;          // metres a minute
    float flyingHeight = 0;                   // of the tool that flies highest
    bool coolantPending = true, changedTool = false;
    bool movedByHand = false;                 // perhaps, while the machine halted
    TSteps last = {};                         // micrometres, z downwards, and UnknownZ at first: the head may leave the tool on the work
    double rotaryFactor = 0;                  // degrees a millimetre; 0 without that axis

    const TDinIsoDriverDialect& row() const { return DinIsoDriverDialects[dialect]; }
};
std::optional<TDinIsoDriverState> State;

void WriteBlock(std::string_view text)
{
    if (text.empty()) return;
    if (State->dialect == Worded && State->block == State->numberedBlock) State->block++;
    if (std::exchange(State->numberedBlock, State->block) != State->block) Put(State->file, 'N' + IntToText(State->block) + ' ');
    PutLine(State->file, TextToAnsi(text) + (State->dialect == Starred ? " *" : ""));
}

// --- words ---

std::string Number(double value)
{
    if (State->dialect == Worded) return WholeText(value * 1000);
    const auto text = RealToText(0, 3, Whole(value * 1000) / 1000.0);
    return State->dialect == SpeedInPercent && text.find('.') == std::string::npos ? text + '.' : text;
}

std::string SecondAxisWord(double y)
{
    if (State->rotaryFactor == 0) return (State->dialect == ToolAlongY ? " Z" : " Y") + Number(y);
    return State->row().rotaryAxis.empty() ? "" : std::string(State->row().rotaryAxis) + Number(y * State->rotaryFactor);
}

TSteps Micrometres(TMachinePoint point) { return {Whole(point.x * 1000.0), Whole(point.y * 1000.0), Whole(point.z * 1000.0)}; }

std::string AxisWords(TSteps to)              // of those that change
{
    const auto from = std::exchange(State->last, to);
    const bool fromElsewhere = std::exchange(State->movedByHand, false);
    std::string words;
    if (to.x != from.x || fromElsewhere) words += " X" + Number(to.x / 1000.0);
    if (to.y != from.y || fromElsewhere) words += SecondAxisWord(to.y / 1000.0);
    if (to.z != from.z) words += (State->dialect == ToolAlongY ? " Y" : " Z") + Number(-to.z / 1000.0);
    return words;
}

std::string ToolWord()
{
    const int tool = State->writtenTool = State->tool;
    if (State->dialect == TwoToolWords && tool >= 1000) return "TT" + IntToText(tool - 1000);
    return (State->dialect == Worded ? "GETTOOL " : "T") + IntToText(tool);
}

// What was written counts, not what was wanted: words that had to be limited come again with every cut.
std::string SpindleWord()
{
    constexpr int fullSpeed = 54000;
    const int speed = State->writtenSpeed = State->dialect == SpeedInPercent ? std::min(State->speed, fullSpeed) : State->speed;
    if (State->dialect == SpeedInPercent) return 'S' + WholeText(speed * 100.0 / fullSpeed);
    if (State->dialect == Worded) return "SPINDLE CW RPM" + IntToText(speed) + " TIME2000";
    return (State->dialect == Prefixed ? "G11 S" : "S") + IntToText(speed);
}

std::string FeedWord(float wanted)
{
    const double feed = State->writtenFeed = std::max(wanted, 0.01f);
    switch (State->dialect) {
    case FeedInMetres: return 'F' + Number(feed);
    case FeedPerSecond: return 'F' + Number(feed / 0.06);
    case Worded: return "VEL " + WholeText(feed * 1e6 / 60);
    case Prefixed: return "G11 F" + Number(feed * 1000);
    default: return 'F' + Number(feed * 1000);
    }
}

std::string CoolantWord()                     // once after each tool change
{
    if (!std::exchange(State->coolantPending, false)) return "";
    return std::string(State->machine.CoolantOn == 'J' ? State->row().coolantOn : State->row().coolantOff);
}

// Upwards, and never below the height at which the job itself crosses the work.
float SafeHeight() { return std::max(+State->machine.ParkZ, State->flyingHeight - CurrentDevice(State->machine).Z); }

// --- sequences ---

std::string StartWords()
{
    const auto& device = CurrentDevice(State->machine);
    return " X" + Number(device.X) + (State->dialect == ToolAlongY ? " Z" : " Y") + Number(device.Y);
}

std::string BlockToPlace()
{
    if (State->rotaryFactor == 0) return "G0 X" + Number(State->last.x / 1000.0) + SecondAxisWord(State->last.y / 1000.0);
    WriteBlock("G0" + StartWords());
    return "G0 X" + Number(CurrentDevice(State->machine).X) + SecondAxisWord(State->last.y / 1000.0);
}

std::string RapidBlock(const std::string& words) { return words.empty() ? "" : std::string(State->row().rapid) + words; }

std::string WordOf(std::string_view name, const std::string& words)
{
    const auto& machine = State->machine;
    if (name == "T") return ToolWord();
    if (name == "S") return SpindleWord();
    if (name == "M") return machine.ToolMagazine == 'J' ? "M06" : "M66";
    if (name == "F") return FeedWord(0.8f);
    if (name == "n") return IntToText(State->tool);
    if (name == "name") return FileBaseName(machine.OutputFileName).substr(0, 8);
    if (name == "safe") return Number(SafeHeight());
    if (name == "start") return StartWords();
    if (name == "words") return words;
    if (name == "go") return RapidBlock(words);
    if (name == "here") return BlockToPlace();
    if (name == "M37") return machine.CoolantOn == 'J' ? "M37" : "";
    return Number(name == "x" ? machine.TravelX : name == "y" ? machine.TravelY : machine.TravelZ);
}

void WriteSequence(std::string_view sequence, const std::string& words = "")
{
    std::string block;
    for (size_t i = 0; i < sequence.size(); i++) {
        if (sequence[i] == '{') {
            const size_t end = sequence.find('}', i);
            block += WordOf(sequence.substr(i + 1, end - i - 1), words);
            i = end;
        } else if (sequence[i] == '|') WriteBlock(std::exchange(block, ""));
        else block += sequence[i];
    }
    WriteBlock(block);
}

// --- moves ---

void MoveRapidly(TSteps target)
{
    State->movedByHand |= State->tool != State->writtenTool;
    const auto words = AxisWords(target);
    if (State->tool == State->writtenTool) return WriteBlock(RapidBlock(words));
    const auto& row = State->row();
    const bool first = !std::exchange(State->changedTool, true) && !row.firstToolChange.empty();
    WriteSequence(first ? row.firstToolChange : row.toolChange, words);
    if (row.feedAfterChange) State->writtenFeed = 0;
    State->coolantPending = true;
}

void MoveAtFeed(TSteps target)
{
    auto words = AxisWords(target);
    if (words.empty()) return;
    const int dialect = State->dialect;
    const auto add = [&](const std::string& word, bool ownBlock) {
        if (ownBlock) WriteBlock(word);
        else words += ' ' + word;
    };
    if (State->speed != State->writtenSpeed) add(SpindleWord(), dialect == Worded);
    if (State->feed != State->writtenFeed) add(FeedWord(State->feed), dialect == Worded);
    const bool pending = State->coolantPending;
    const auto coolant = CoolantWord();
    if (dialect == CoolantAsRapid) WriteBlock(coolant.empty() ? "" : "G0 " + coolant);
    else if (pending) add(coolant, dialect == Worded || dialect == CoolantInOwnBlock);
    WriteBlock((dialect == Worded ? "MOVEABS" : "G1") + words);
}

void MoveTo(const TMachineRecord&, TMoveMode mode, TMachinePoint target)
{
    if (mode == RapidMove) MoveRapidly(Micrometres(target));
    else MoveAtFeed(Micrometres(target));
}

void Lift() { MoveRapidly({State->last.x, State->last.y, Whole(-SafeHeight() * 1000.0)}); }
void SetFeed(const TMachineRecord&, float speed) { State->feed = speed / SpeedOfFeed(1); }
void SetSpindleSpeed(const TMachineRecord& machine, float revolutions) { State->speed = machine.SpindleControl == 'J' ? Whole(revolutions) : 0; }

void StopForToolChange(const TMachineRecord& machine)
{
    WriteSequence("M05|M09");
    Lift();
    WriteBlock("M01");
    State->movedByHand = true;
    State->coolantPending |= machine.CoolantOn == 'J';
    WriteBlock(CoolantWord());
    if (State->speed > 0) WriteBlock("M03");
    WriteBlock(std::string(State->row().rapid) + (State->dialect == ToolAlongY ? " Y" : " Z") + Number(SafeHeight()));    // touched off meanwhile
}

// --- the program's head and end ---

void WriteComment(std::string text)
{
    std::ranges::replace_if(text, [](char c) { return c == '(' || c == ')' || uint8_t(c) < ' '; }, ' ');       // a tool's name must not end it
    WriteBlock(std::string(State->row().open) + text + std::string(State->row().close));
}

void WriteToolList(std::span<const TToolRecord> tools)
{
    constexpr size_t longest = 199;
    const auto whole = [](float value) { return RealToText(6, 0, value); };
    const auto three = [](float value) { return RealToText(6, 3, value); };
    const float offset = ClampingZOffset(State->machine);
    WriteComment(' ' + DateTimeText() + ' ');
    for (const auto& t : tools.first(std::min(tools.size(), longest))) {
        if (t.WSt == 0) break;
        WriteComment(" WSt=" + whole(t.WSt) + "  Weg=" + whole(t.Weg) + "  FrText=" + t.FrText.str() + "  ---");
        WriteComment(" FEt=" + three(t.FEt) + "  Off=" + three(std::max(offset, +t.Off)) + "  FrS=" + three(t.FrS) + "  FWi=" + three(t.FWi));
        WriteComment(" FrK=" + three(t.FrK) + "  VXY=" + three(t.VXY) + "  EVZ=" + three(t.EVZ) + "  Spd=" + whole(t.Spd));
        WriteComment(" Zu1=" + three(t.Zu[0]) + "  Zu2=" + three(t.Zu[1]) + "  Zu3=" + three(t.Zu[2]) + "  Zu4=" + three(t.Zu[3]) + "  Zu5=" + three(t.Zu[4]));
    }
}

void Open(const TMachineRecord& machine, std::span<const TToolRecord> tools)
{
    const int dialect = machine.DriverDialect;
    if (dialect < 0 || dialect >= int(std::size(DinIsoDriverDialects))) return FailMachine(MachineBadSetting);
    State.emplace(TDinIsoDriverState{machine, dialect, WriteNewFile(machine.OutputFileName)});
    if (dialect == FeedInMetres || dialect == Worded) WriteBlock("IMF_PBL");
    if (!State->row().open.empty()) WriteToolList(tools);
    for (const auto& tool : tools) State->flyingHeight = std::max(State->flyingHeight, FlyingHeight(machine, tool.Off));
    if (!tools.empty()) {
        SetSpindleSpeed(machine, tools.front().Spd);
        State->tool = tools.front().WSt;
    }
    State->block++;
    WriteSequence(State->row().head);
    State->last = Micrometres({CurrentDevice(machine).X, CurrentDevice(machine).Y, 0});
    State->last.z = UnknownZ;
    if (machine.RotaryRadius > 0) State->rotaryFactor = 180 / Pi / machine.RotaryRadius;
}

void WriteEnd(const TMachineRecord& machine)
{
    if (State->rotaryFactor != 0) State->rotaryFactor = 1;    // the park position is an angle already
    WriteSequence(State->row().stop);
    Lift();
    MoveRapidly(Micrometres({machine.ParkX, machine.ParkY, -SafeHeight()}));
    WriteSequence(State->row().end);
    if (!FinishFile(State->file)) FailMachine(MachineFileFailed);
}

void Close(const TMachineRecord& machine, bool complete)
{
    if (State && complete) WriteEnd(machine);
    State.reset();
}

}  // namespace

constinit const TMachineDriver DinIsoDriver{
    .open = Open,
    .close = Close,
    .moveTo = MoveTo,
    .setSpeedXY = SetFeed,
    .setSpeedZ = SetFeed,
    .setSpindleSpeed = SetSpindleSpeed,
    .selectTool = [](const TMachineRecord&, int tool) { State->tool = tool; },
    .toolChangeStop = StopForToolChange,
    .countStep = [](const TMachineRecord&) { State->block++; },
};
