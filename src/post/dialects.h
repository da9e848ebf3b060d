// The settings of the NC output and of the hand-off to control programs: parameter block 14, with the
// names of the 128 controller dialects and the options of each. Lengths are millimetres.
#pragma once
#include <cstddef>
#include <cstdint>
#include <string>

#include "platform/text.h"
#include "post/dialect_table.h"

#pragma pack(push, 1)
struct TDinIsoDialectRecord {
    uint8_t ToolChangeStyle = 1;               // 1 M6, 2 M66, 3 no word, 4 M00
    uint8_t AxisLetterChoice = 1;              // rotary axis: 1 A, 2 B, 3 C, 4 none
    uint8_t RotaryAxisChoice = 2;              // the drawing axis it takes the place of: 1 X, 2 Y, 3 none
    uint8_t AngleAxesOn = 0;                   // 1: A and B angles come from the path
    uint8_t CompensationChoice = 1;            // 1 none, 2 G41, 3 G42
    float reserved5 = 1;
    float FirstAngleFactor = 1;                // sign of the B angle
    float SecondAngleFactor = 1;
    float DwellSeconds = 0;
    uint8_t AuxM50 = 0;                        // 1 yes
    uint8_t AuxM52 = 0;                        // 1 yes
    uint8_t HeaderCommentChoice = 1;           // 1 yes, 2 no, as the next two
    uint8_t FeedVariablesChoice = 2;
    uint8_t G43Choice = 2;
};

struct TDinIsoSettings {
    float StartX = -9999, StartY = -9999;      // or less: none, the tool lifts and goes to the first point of the path
    float CylinderDiameter = 0;                // up to 0.001: no rotary axis
    float EndPositionX = 0, EndPositionY = 0;  // both negative: no park move
    float SafeHeight = 10;
    float RapidSpeed = 10;                     // metres per minute
    float IselRotaryScale = 1;
    float KuhlmannZOffset = 0;
    uint8_t CoolantOn = 1;
    int16_t StoredDialect = 0;                 // the one last chosen
    int16_t SisterToolOffset = 10;             // 0: none
    int16_t NumberingMode = 4;                 // TNumberingMode
    int32_t reserved43 = 999999;
    uint8_t NcMindOption = 0;
    TText<255> StoredOutputFile;
    TText<255> Mach3DataFile;
    TText<255> EditaskProgram;
    TText<255> GPiloteProgram;
    TText<255> IselRemoteProgram;
    TText<255> WinPcNcProgram;
    TText<255> KineticDataFile;
    TText<255> GieTecProgram;
    uint16_t ToolChangerSetting = 16;
    uint16_t ControlProgramType = 0;
    uint16_t ProgramNumber = 1;
    uint8_t CoolantKind = 1;                   // 1 flood, 2 mist, 3 the third output
    uint8_t ArcCentreMode = 2;                 // 1 absolute, 2 from the start of the arc
    int16_t NcMindSwitch = 0;                  // 1: every contour is a panel of its own
    int16_t ToolMeasurement = 1;               // 1 laser, 2 probe, 3 none
    uint8_t WorkOffset = 1;
    uint8_t ProgramEndChoice = 1;              // 1 M30, 2 M99
    TText<255> reserved2110;
    TText<3> IsoExtension;
    TText<16> IsoStartLine;
    TText<16> IsoEndLine;
    TText<21> DialectNames[DialectCount + 1];  // Windows-1252, filled up with blanks
    TDinIsoDialectRecord DialectRecords[DialectCount + 1];
    float CycleFeed = 0;                       // metres per minute
    uint8_t reserved8600 = 0;
};
#pragma pack(pop)
static_assert(sizeof(TDinIsoDialectRecord) == 26);
static_assert(sizeof(TDinIsoSettings) == 8601);
static_assert(offsetof(TDinIsoSettings, StoredDialect) == 37 && offsetof(TDinIsoSettings, StoredOutputFile) == 48);
static_assert(offsetof(TDinIsoSettings, ToolChangerSetting) == 2096 && offsetof(TDinIsoSettings, DialectNames) == 2404);
static_assert(offsetof(TDinIsoSettings, DialectRecords) == 5242);

enum TNumberingMode { NumberNone, NumberAll, NumberRapids, NumberInTens, NumberToolCalls };

TDinIsoSettings ReadDinIsoSettings();
void StoreDinIsoSettings(const TDinIsoSettings& settings);
void ResetDinIsoSettings();                    // the factory values

std::string DialectName(const TDinIsoSettings& settings, int dialect);   // without trailing blanks, in the program's set

// The options of the dialect that was chosen last; a few words take theirs from there.
const TDinIsoDialectRecord& StoredDialectRecord(const TDinIsoSettings& settings);
