// All settings of the machine that the program drives itself: parameter block 22, and byte for byte a ".PAM" file.
// Lengths are millimetres, feeds metres a minute, switches the letters J and N. Machine Z is 0 at the top and grows
// into the work. The members' values are the factory settings.
#pragma once
#include <array>
#include <cstddef>
#include <initializer_list>
#include <string>

#include "machines/serial_port.h"
#include "platform/text.h"

enum TMachineType : uint8_t {
    TypeMimaki, TypeNone, TypeLangMcg, TypeDinIso, TypeVhf, TypeKuhlmann, TypePcNc, TypeIselCpm, TypeGravograph, TypeRoland3D, TypeRoland2D,
};
enum TToolLengthMode : uint8_t { LengthMeasured = 1, LengthByHand = 2, LengthFromTable = 3 };
enum TMarkKind : uint8_t { MarkNone, MarkFrame, MarkCorners, MarkPoints };
constexpr int ToolSlotCount = 99, ClampingDeviceCount = 20;
constexpr int UnknownTool = -1;               // a change was broken off: the magazine waits until the user has seen to the spindle
constexpr int ProbeTool = 99;                 // where the probe counts as a tool

#pragma pack(push, 1)
struct TMachinePoint {
    float x = 0, y = 0, z = 0;
    friend bool operator==(const TMachinePoint&, const TMachinePoint&) = default;
};

struct TToolSlot {                            // a place of the magazine, and the length of the tool with its number
    float HolderX = 0, HolderY = 0, HolderZ = 0;
    float ApproachX = 0, ApproachY = 0;
    float Length = 1;
};

struct TClampingDevice {                      // where a job's zero lies on the table
    float X = 0, Y = 0, Z = 1.5f;             // Z as a tool without length would touch it
    char CentreInX = 'N', CentreInY = 'N';    // the job's middle lies there instead
    TText<37> Name;
};

struct TCircleProbeStart {
    TMachinePoint Point;
    float Angle = 0;                          // degrees
};

struct TMachineRecord {
    uint8_t MachineType = TypeLangMcg;
    char StopOnClose = 'J';                   // Kuhlmann
    uint8_t ToolLengthControl = 0;            // above 0: lengths and the magazine are in use
    int16_t PositionRefreshMs = 500;          // MIMAKI
    float LengthUnitFactor = 1;               // dialogs divide lengths by it
    int16_t DriverDialect = 0;                // of the DIN/ISO file
    TText<255> OutputFileName = "AUSGABE.TXT";
    int16_t reserved1 = 1;
    int16_t SpindleSpeedOutput = 0;           // above 0: the machine takes spindle speeds
    float RapidSpeed = 10, MaxFeed = 6;
    int16_t McgStartValue = 6, StepsPerTurn = 6400;
    float MaxSpindleSpeed = 60000, MinSpindleSpeed = 5000;
    char ReferenceAtEveryOpen = 'N', ProbeInputFitted = 'N';
    char UseZOffset = 'J';                    // the device's Z is the work's surface, and moves are ZOffset above it
    float ZOffset = 1;
    char SendLwAfterSpindleOn = 'N';          // Kuhlmann
    float MinimumMove = 0.005f;
    float TravelX = 480, TravelY = 300, TravelZ = 60, TravelA = 360;
    float ResolutionX = 0.01f, ResolutionY = 0.01f, ResolutionZ = 0.01f, ResolutionA = 0.01f;    // of one step
    char CheckTravelLimits = 'J';
    float LastMachineX = 0, LastMachineY = 0; // where it was sent last
    char ParkAtEnd = 'J';
    float ParkX = 0, ParkY = 0, ParkZ = 0, ParkA = 0, ParkSpareValue = 1;
    std::array<char, 4> AxisLetters{'X', 'Y', 'Z', 'A'};      // the drawing's axis on each of the machine's; small: reversed
    TSerialPortSettings PortSettings{.Parity = 'E', .DataBits = 7};
    TText<15> OutputBits = "111111111111111"; // Kuhlmann

    uint8_t ToolLengthMode = LengthFromTable;
    char OpenFlapForMeasuring = 'J';
    float MeasureTravel = 50, MeasureSpareValue = 0.1f, MeasureFeed = 1;
    char MeasureSpareFlag = 'N';
    float MeasurePointX = 0, MeasurePointY = 0, MeasurePointZ = 0;
    float MeasureReferenceZ = 2;              // a tool's length is this less the Z at which it touches
    char ToolMagazine = 'N';
    int16_t MeasuringVersion = 2;             // 1: a LANG MCG measured from the measuring point, not from Z 0
    int16_t CurrentTool = 1;                  // the one that the measuring was set up with
    int16_t ToolLifeIncrement = 1;            // from a worn tool's number to its sister's
    int16_t SpindleTool = 1;                  // 0: none, or UnknownTool
    float MagazineTravelHeight = 0;
    TToolSlot ToolSlots[ToolSlotCount];

    char RotaryLetters[2] = {'K', 'R'};
    float RotaryBefore[5] = {0, 0, 0, 0, 1};
    float RotaryRadius = 0;                   // above 0: the DIN/ISO file turns Y into degrees
    float RotaryAfter[3] = {0, 0, 90};
    uint8_t CurrentClampingDevice = 1;
    TClampingDevice ClampingDevices[ClampingDeviceCount];

    char ArrayMode = 'N';
    float ArraySpacingX = 0, ArraySpacingY = 0;
    int16_t ArrayColumns = 1, ArrayRows = 1;
    uint8_t MarkKind = MarkNone;              // cut around each copy of an array
    int16_t MarkTool = 0;                     // of the tool table
    char ArraySpareFlag = 'N';
    int16_t RepeatCount = 0;
    char PreviewOn = 'J', PreviewMachineCoordinates = 'N', PreviewSpareFlag = 'J';
    float PreviewRotation = 20, PreviewTilt = 40;
    uint8_t PreviewLineKind = 1;

    char SuctionOn = 'N', CoolantOn = 'N', SpindleControl = 'J';
    float SpindleWaitSeconds = 1;
    char OpenOption = 'N';                    // the machine halts before each pass
    char ToolSelectOption = 'J';              // and for each tool
    char DriverSpareFlag1 = 'N', DriverSpareFlag2 = 'N';
    float DriverSpareValue = 0.5f;
    char KeepPortOpen = 'N', DriverSpareFlag = 'N';
    float OutputSwitchWaitMs = 1000;
    float HeadSpacingX = 0;                   // not 0: the tools sit in spindles side by side

    TMachinePoint RectProbeStarts[4];         // to probe towards +X, +Y, -X, -Y
    TCircleProbeStart CircleProbeStarts[3] = {{{}, 30}, {{}, 150}, {{}, -90}};
    TMachinePoint BoreProbeCentre;
    float ProbingDistance = 100, ProbeDiameter = 0, EdgeOffsetY = 0, ZProbeOffset = 0;
    char AutoProbing = 'J';
};
#pragma pack(pop)
static_assert(sizeof(TMachineRecord) == 4075);
static_assert(offsetof(TMachineRecord, RapidSpeed) == 271 && offsetof(TMachineRecord, PortSettings) == 369 &&
              offsetof(TMachineRecord, ToolSlots) == 439 && offsetof(TMachineRecord, RotaryRadius) == 2837 &&
              offsetof(TMachineRecord, ClampingDevices) == 2854 && offsetof(TMachineRecord, RectProbeStarts) == 3950);

TMachineRecord ReadMachineRecord();
void UpgradeMachineRecord(TMachineRecord& machine);           // from machine files of older versions
void StoreMachineRecord(const TMachineRecord& machine);
void TakeBackSettings(TMachineRecord& machine, const TMachineRecord& before);     // after a cancel; where it stands and what it holds stay true
bool IsSoundMachineRecord(const TMachineRecord& machine);     // everything else here counts on it

// --- types ---
bool IsOneOf(const TMachineRecord& machine, std::initializer_list<TMachineType> types);
std::string_view MachineTypeName(const TMachineRecord& machine);
bool ProgramControlsZ(const TMachineRecord& machine);         // Z 0 is the top of the travel, and tool lengths are the program's matter
bool CanWriteControlFile(const TMachineRecord& machine);      // in place of port 0
bool ChangesToolsItself(const TMachineRecord& machine);       // nothing is measured by the program
bool ChangesNoTools(const TMachineRecord& machine);           // during a job: the one in the spindle cuts it all
TSerialPortSettings LineSettings(const TMachineRecord& machine);      // with what the controller leaves no choice about
void SetMachineType(TMachineRecord& machine, TMachineType type);      // and what such a machine usually has
void PresetFileMachine(TMachineRecord& machine);              // those without a table have their zero on the work

// --- tools and devices; numbers count from 1 ---
constexpr bool HasToolSlot(int tool) { return tool >= 1 && tool <= ToolSlotCount; }
float ToolLength(const TMachineRecord& machine, int tool);    // that of tool 1 where lengths aren't the program's matter
void ForgetSpindleTool(TMachineRecord& machine);
void NoteProbe(TMachineRecord& machine);      // it is in the spindle: when it came there by hand, the next job has to ask for its cutter
std::string SpindleToolText(const TMachineRecord& machine);
void SetAllToolLengths(TMachineRecord& machine, float length);
TClampingDevice& CurrentDevice(TMachineRecord& machine);
const TClampingDevice& CurrentDevice(const TMachineRecord& machine);
float ClampingZOffset(const TMachineRecord& machine);
float FlyingHeight(const TMachineRecord& machine, float ofTool);       // above the device's Z: the higher of the machine's and the tool's

constexpr bool IsReversedAxis(char letter) { return letter >= 'a'; }
TMachinePoint AlongMachineAxes(const TMachineRecord& machine, TMachinePoint ofDrawing);
