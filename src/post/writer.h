// Writes tool paths as an NC program for one of 128 controllers. The program appears under its final
// name when it is whole; otherwise the user is told why, and ErrorCode stays set.
#pragma once
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "post/dialects.h"
#include "services/tool_record.h"
#include "services/vector_records.h"
#include "services/whole_files.h"

void ExportDinIso(std::string_view pathFile, int dialect, bool flat = false);          // asks for the output file; flat: never round a cylinder
void ExportDinIsoChosen(std::string_view pathFile);                   // asks for the dialect too
void ExportDinIsoLastDialect(std::string_view pathFile);
void ExportDinIsoToStoredFile(std::string_view pathFile);             // asks for it only when another work wrote it

bool IsPossibleRecord(const TVectorRecord& record);                    // false: a number is none, or beyond the limits of its dialog

enum TNcExportMode { NcInteractive, NcStoredFile };                    // the latter shows no dialog of its own
void WriteDinIsoProgram(std::string_view pathFile, std::string_view outputFile, std::string_view programName,
                        TNcExportMode mode, int dialect, bool flat = false);       // whatever cylinder is set

extern float MachineZeroX, MachineZeroY;       // on the plate, which is moved over the machine from tile to tile; else 0

constexpr float NowhereXY = -9999.999f;        // equals no real coordinate, so the next move writes the axis
constexpr float NowhereZ = NowhereXY;          // until the program has moved it, the tool may stand at any height
constexpr double DegreesPerRadian = 57.29577951308232;

enum TWay { WayOfPath, WayToPath, WayDown };   // the last two behind a tool change, until the path begins
enum TNcSwitch { SwitchedOff, SwitchedOn, SwitchUnknown };

// All that the functions of this folder share while one program is written. Heights in positions are
// depths, positive into the work, so most Z words show them negated. Feeds are metres per minute.
struct TNcBlockWriter {
    int Dialect = 0;
    TNcExportMode Mode = NcInteractive;
    std::string PathFileName;                  // a working copy, never a layer
    std::string OutputFileName;
    std::string ProgramName;
    TDinIsoSettings Settings;                  // a private copy
    const TDinIsoDialectRecord& Options() const { return Settings.DialectRecords[Dialect]; }

    // Blocks and their numbers
    TFileWriter Output;                        // what fails once stays failed, and the old program stays
    std::string Failure;                       // why, when it wasn't the disk
    int BlockCounter = 1;                      // the next number
    bool NumberNextBlock = true;               // NumberRapids numbers a block only when this is set
    bool NumberToolBlock = false;              // NumberToolCalls likewise
    TWay Way = WayOfPath;

    // Rotary axis
    bool RotaryActive = false;                 // it takes the place of drawing X or Y
    bool RotaryRequested = false;              // a cylinder diameter was given
    float RotaryFactor = 1;                    // degrees per millimetre of drawing
    int RotaryAxisLetter = 1;                  // 1 A, 2 B, 3 C, 100 Z
    int RotaryReplacesAxis = 2;                // 1 X, 2 Y
    bool LatheCAxisMode = false;               // dialect 32: drawing X is Z, drawing Y the C axis, the depth X
    int ToolChangerOptions = 16;               // dialect 32
    TVectorRecord CurrentAngles;               // of the moves that follow
    TVectorRecord TargetAngles;                // of TargetPos
    TVectorRecord LastAngles;                  // written last
    bool AxisCWarning = false;                 // dialect 108 met a C angle

    // Positions
    TVectorRecord CurrentPos{0, NowhereXY, NowhereXY, NowhereZ};     // written last, rounded to the resolution
    TVectorRecord TargetPos{0, NowhereXY, NowhereXY, 0};     // start of the next piece of path
    bool ApproachPending = false;              // a piece of path began, its approach is still to be written
    bool DepthRestorePending = false;          // the last move was three-dimensional
    float ApproachDepth = 0;
    float WorkingZ = 0;                        // depth of flat moves
    float SurfaceZ = 0;                        // a plunge deeper than this takes the plunge feed
    float ClearanceHeight = 0;                 // of the current path
    float Dialect5ZOffset = 0;
    float PanelYOffset = 0;

    // Tools and paths
    std::vector<TToolRecord> PathTools;        // of each path, in order
    int PathIndex = 0;
    int CurrentTool = 0;                       // called last
    int WantedTool = 0;                        // of the current path
    int FetchedTool = 0;                       // dialect 61: waits in the changer
    float CurrentSpindleSpeed = 1000;          // written last
    float WantedSpindleSpeed = 1000;
    std::string CurrentToolName;
    int FirstTool = 0;                         // of the first path, as the next two
    float FirstSpindleSpeed = 1000;
    float FirstOffset = 0;
    TVectorRecord FirstMove;                   // zero when the paths hold none
    TExtents3D PathExtents;                    // min.z is minus the largest depth, max.z is 0
    bool TurnsHead = false;                    // the paths turn the A and B axes
    float ToolZero = 0;
    double CutLength = 0;                      // since the tool was called
    double ToolLifeLength = 1e9;
    std::map<int, int> SisterTools;            // what took the place of worn tools
    bool WaitAtEnd = false;                    // the user should see the note about a worn tool

    // What the controller remembers
    float FeedXY = 1, PlungeFeed = 1;          // of the current path
    float CurrentFeed = 0;                     // written last
    bool PlungeMove = false;                   // the move being written is a plunge
    TNcSwitch CoolantState = SwitchUnknown;
    bool CoolantPending = true;                // the coolant word is still to be written
    bool CompensationOn = false;               // G41 or G42
    int CompensationSide = 1;                  // 2 G41, 3 G42
    bool CompensateThisPath = false;           // dialect 12
    bool Dialect12Answer = false, Dialect31Answer = false;
    bool HeadDown = false;                     // dialects 25, 81, 113: M12 was written
    bool Flowing = false;                      // dialects 121, 122: glue or torch is on
    bool SciWritten = false;                   // dialect 31
    TNcSwitch M14Written = SwitchUnknown;      // dialect 101
    bool FirstToolChange = true;               // dialects 10, 102, 103 begin with a shorter one
    bool G27Pending = true;                    // dialect 12
    int DrillHead = 0;                         // dialects 25, 113; 0 none
    bool ToolNameWarned = false, SpeedLimitWarned = false;
    int ToolUseCounter = 0;

    std::string Approach;                      // axis words of the rapid being written
    bool Retracting = false;                   // it only lifts the tool, another one to the path follows
};
