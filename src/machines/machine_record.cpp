#include "machines/machine_record.h"

#include <cmath>
#include <utility>

#include "services/parameter_store.h"

namespace {

enum TTypeTraits { ControlsZ = 1, ControlFile = 2, OwnToolChange = 4, FixedBaud = 8, FreeFrame = 16 };

struct TTypeRow {
    std::string_view name = "undef";
    int traits = FreeFrame;
    uint32_t baud = 0;                        // 0: it stays as it is
    char parity = 'N';
    uint8_t dataBits = 8, handshake = HandshakeCts;
};

constexpr TTypeRow Types[] = {                // in the order of TMachineType
    {"MIMAKI", ControlsZ | FreeFrame, 9600, 'E', 7},
    {},
    {"LANG MCG", ControlsZ},
    {"DIN/ISO"},
    {"vhf cnc750", ControlsZ | ControlFile | OwnToolChange, 19200},
    {"Kuhlmann", ControlsZ | FixedBaud, 9600, 'O'},
    {"PC - NC", FixedBaud, 115200, 'N', 8, HandshakeXonXoff},
    {"isel CPM", 0},
    {"Gravograph", ControlsZ | ControlFile | OwnToolChange, 19200, 'O'},
    {"Roland 3D", ControlsZ | ControlFile | OwnToolChange, 19200, 'E'},
    {"Roland 2D", ControlsZ | ControlFile | OwnToolChange, 9600},
};

const TTypeRow& RowOf(const TMachineRecord& machine) { return Types[machine.MachineType < std::size(Types) ? machine.MachineType : +TypeNone]; }

void TakeFrame(TSerialPortSettings& line, const TTypeRow& type)
{
    line.Parity = type.parity;
    line.StopBits = 1;
    line.DataBits = type.dataBits;
    line.Handshake = type.handshake;
}

void SetResolutions(TMachineRecord& machine, float step)
{
    machine.ResolutionX = machine.ResolutionY = machine.ResolutionZ = step;
    if (machine.MachineType != TypeRoland2D) machine.ResolutionA = step;
}

void PlaceNewDevices(TMachineRecord& machine, float z)         // one whose height was set keeps it
{
    for (auto& device : machine.ClampingDevices)
        if (device.Z == TClampingDevice().Z) device.Z = z;
}

void PresetEngraver(TMachineRecord& machine, float feed, float slowest, float fastest)
{
    PlaceNewDevices(machine, ToolLength(machine, 1));         // Z 0 is set on the work
    machine.MaxFeed = feed;
    machine.MinSpindleSpeed = slowest;
    machine.MaxSpindleSpeed = fastest;
    SetResolutions(machine, 0.01f);
}

void PresetTable(TMachineRecord& machine, TMachinePoint travel)
{
    machine.TravelX = travel.x;
    machine.TravelY = travel.y;
    machine.TravelZ = travel.z;
    machine.ParkAtEnd = 'J';
}

bool AllWithin(float low, float high, std::initializer_list<float> values)
{
    return std::ranges::all_of(values, [=](float value) { return value >= low && value <= high; });
}

constexpr float Huge = 1e6f, Tiny = 1e-7f;
bool Plausible(std::initializer_list<float> values) { return AllWithin(-Huge, Huge, values); }
bool Plausible(TMachinePoint point) { return Plausible({point.x, point.y, point.z, 0}); }
bool Between(int value, int low, int high) { return value >= low && value <= high; }

template <size_t N>
bool Fits(const TText<N>& text) { return text.length <= N; }

bool HasSoundTables(const TMachineRecord& m)
{
    const auto slot = [](const TToolSlot& s) { return Plausible({s.HolderX, s.HolderY, s.HolderZ, s.ApproachX, s.ApproachY, s.Length}); };
    const auto device = [](const TClampingDevice& d) { return Plausible(TMachinePoint{d.X, d.Y, d.Z}) && Fits(d.Name); };
    const auto start = [](const TCircleProbeStart& s) { return Plausible({s.Point.x, s.Point.y, s.Point.z, s.Angle}); };
    return std::ranges::all_of(m.ToolSlots, slot) && std::ranges::all_of(m.ClampingDevices, device) && std::ranges::all_of(m.CircleProbeStarts, start) &&
           std::ranges::all_of(m.RectProbeStarts, [](TMachinePoint point) { return Plausible(point); }) && Plausible(m.BoreProbeCentre);
}

bool HasSoundNumbers(const TMachineRecord& m)
{
    return AllWithin(Tiny, Huge, {m.LengthUnitFactor, m.ResolutionX, m.ResolutionY, m.ResolutionZ, m.ResolutionA, m.RapidSpeed, m.MaxFeed}) &&
           AllWithin(0, Huge, {m.TravelX, m.TravelY, m.TravelZ, m.TravelA, m.ZOffset, m.MinimumMove, m.MinSpindleSpeed, m.MaxSpindleSpeed,
                               m.MeasureTravel, m.MeasureFeed, m.SpindleWaitSeconds, m.OutputSwitchWaitMs, m.ProbingDistance, m.ProbeDiameter}) &&
           Plausible({m.LastMachineX, m.LastMachineY, m.ParkX, m.ParkY, m.ParkZ, m.ParkA, m.MeasurePointX, m.MeasurePointY, m.MeasurePointZ,
                      m.MeasureReferenceZ, m.MagazineTravelHeight, m.RotaryRadius, m.ArraySpacingX, m.ArraySpacingY, m.PreviewRotation,
                      m.PreviewTilt, m.HeadSpacingX, m.EdgeOffsetY, m.ZProbeOffset});
}

float AxisValue(TMachinePoint point, char letter)
{
    const size_t axis = std::string_view("XYZxyz").find(letter);
    const float values[] = {point.x, point.y, point.z, -point.x, -point.y, -point.z};
    return axis < std::size(values) ? values[axis] : 0;
}

}  // namespace

TMachineRecord ReadMachineRecord()
{
    auto machine = GetParam(MachineBlock);
    UpgradeMachineRecord(machine);
    return machine;
}

// Nobody knows whether the measuring face was touched by hand: without a height it has to be taught again before the next job.
void UpgradeMachineRecord(TMachineRecord& machine)
{
    const int now = TMachineRecord().MeasuringVersion;
    if (machine.MeasuringVersion < now && machine.MachineType == TypeLangMcg && machine.MeasurePointZ > 0) machine.MeasureReferenceZ = 0;
    machine.MeasuringVersion = int16_t(now);
}

void StoreMachineRecord(const TMachineRecord& machine) { PutParam(MachineBlock, machine); }

void TakeBackSettings(TMachineRecord& machine, const TMachineRecord& before)
{
    const auto now = std::exchange(machine, before);
    machine.LastMachineX = now.LastMachineX;
    machine.LastMachineY = now.LastMachineY;
    machine.SpindleTool = now.SpindleTool;
    for (int slot = 0; slot < ToolSlotCount; slot++) machine.ToolSlots[slot].Length = now.ToolSlots[slot].Length;
}

bool IsSoundMachineRecord(const TMachineRecord& m)
{
    return HasSoundNumbers(m) && HasSoundTables(m) && Fits(m.OutputBits) && HasToolSlot(m.CurrentTool) && m.SpindleTool >= UnknownTool &&
           Between(m.CurrentClampingDevice, 1, ClampingDeviceCount) && Between(m.MarkTool, 0, 199) && Between(m.ToolLifeIncrement, 0, 1000) &&
           Between(m.ArrayColumns, 1, 100) && Between(m.ArrayRows, 1, 100) && Between(m.RepeatCount, 0, 999);
}

bool IsOneOf(const TMachineRecord& machine, std::initializer_list<TMachineType> types)
{
    return std::ranges::find(types, TMachineType(machine.MachineType)) != types.end();
}

std::string_view MachineTypeName(const TMachineRecord& machine) { return RowOf(machine).name; }
bool ProgramControlsZ(const TMachineRecord& machine) { return RowOf(machine).traits & ControlsZ; }
bool CanWriteControlFile(const TMachineRecord& machine) { return RowOf(machine).traits & ControlFile; }
bool ChangesToolsItself(const TMachineRecord& machine) { return RowOf(machine).traits & OwnToolChange; }

bool ChangesNoTools(const TMachineRecord& machine)
{
    return machine.MachineType == TypePcNc || (machine.MachineType == TypeVhf && machine.ToolLengthControl == 0);
}

TSerialPortSettings LineSettings(const TMachineRecord& machine)
{
    const auto& type = RowOf(machine);
    auto line = machine.PortSettings;
    if (!(type.traits & FreeFrame)) TakeFrame(line, type);
    if (type.traits & FixedBaud) line.Baud = type.baud;
    return line;
}

void SetMachineType(TMachineRecord& machine, TMachineType type)
{
    machine.MachineType = type;
    machine.AxisLetters = {'X', type == TypeVhf ? 'y' : 'Y', 'Z', 'A'};
    machine.ParkZ = machine.HeadSpacingX = 0; // most types don't show them
    TakeFrame(machine.PortSettings, RowOf(machine));
    if (RowOf(machine).baud) machine.PortSettings.Baud = RowOf(machine).baud;
    if (machine.PortSettings.Port == 0 && !CanWriteControlFile(machine)) machine.PortSettings.Port = 1;
    switch (type) {
    case TypeMimaki: case TypeLangMcg: return SetResolutions(machine, 0.01f);
    case TypeVhf: return SetResolutions(machine, 0.001f);
    case TypeGravograph: return PresetEngraver(machine, 3.6f, 5000, 60000);
    case TypeRoland3D:
        PresetEngraver(machine, 6, 8000, 30000);
        return PresetTable(machine, {407, 305, 42.5f});
    case TypeRoland2D:
        PresetEngraver(machine, 3, 4000, 15000);
        return PresetTable(machine, {305, 205, machine.TravelZ});
    default: return PresetFileMachine(machine);
    }
}

void PresetFileMachine(TMachineRecord& machine)
{
    if (!IsOneOf(machine, {TypeNone, TypeDinIso})) return;
    machine.MeasureReferenceZ = 1;
    machine.ClampingDevices[0].Z = 0;
    PlaceNewDevices(machine, 0);
}

float ToolLength(const TMachineRecord& machine, int tool)
{
    return machine.ToolSlots[HasToolSlot(tool) && !ChangesToolsItself(machine) ? tool - 1 : 0].Length;
}

void ForgetSpindleTool(TMachineRecord& machine) { machine.SpindleTool = UnknownTool; }

void NoteProbe(TMachineRecord& machine)
{
    const bool cameByHand = machine.ToolMagazine != 'J' && machine.SpindleTool != ProbeTool;
    if (cameByHand) ForgetSpindleTool(machine);
}

std::string SpindleToolText(const TMachineRecord& machine) { return machine.SpindleTool == UnknownTool ? "?" : std::to_string(machine.SpindleTool); }

void SetAllToolLengths(TMachineRecord& machine, float length)
{
    for (auto& slot : machine.ToolSlots) slot.Length = length;
}

TClampingDevice& CurrentDevice(TMachineRecord& machine) { return machine.ClampingDevices[machine.CurrentClampingDevice - 1]; }
const TClampingDevice& CurrentDevice(const TMachineRecord& machine) { return machine.ClampingDevices[machine.CurrentClampingDevice - 1]; }
float ClampingZOffset(const TMachineRecord& machine) { return machine.UseZOffset == 'J' ? machine.ZOffset : 0; }
float FlyingHeight(const TMachineRecord& machine, float ofTool) { return machine.UseZOffset == 'J' ? std::max(+machine.ZOffset, ofTool) : 0; }

TMachinePoint AlongMachineAxes(const TMachineRecord& machine, TMachinePoint ofDrawing)
{
    const auto& letters = machine.AxisLetters;
    return {AxisValue(ofDrawing, letters[0]), AxisValue(ofDrawing, letters[1]), AxisValue(ofDrawing, letters[2])};
}
