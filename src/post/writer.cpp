#include "post/writer.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "platform/character_set.h"
#include "platform/dialogs.h"
#include "post/dialect_settings.h"
#include "post/header/header.h"
#include "post/moves.h"
#include "post/nc_blocks.h"
#include "post/output_files.h"
#include "post/path_body.h"
#include "post/path_conversions.h"
#include "post/program_end.h"
#include "post/tool_change/tool_change.h"
#include "services/file_handles.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "services/system.h"
#include "services/vector_arrays.h"
#include "store/extents.h"
#include "store/redraw.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/widgets/status_line.h"
#include "ui/widgets/status_message.h"
#include "ui/work_area.h"
#include "ui/world_view.h"

constinit float MachineZeroX = 0, MachineZeroY = 0;

namespace {

// --- before the first block ----------------------------------------------------------------------

// Drawing millimetres around the cylinder become degrees of the rotary axis.
void SetUpRotaryAxis(TNcBlockWriter& nc)
{
    constexpr float smallest = 0.001f;
    nc.RotaryAxisLetter = nc.Options().AxisLetterChoice;
    nc.RotaryReplacesAxis = nc.Options().RotaryAxisChoice;
    const float diameter = nc.Settings.CylinderDiameter;
    if (std::fabs(diameter) <= smallest) return;

    const double factor = 2 * DegreesPerRadian / diameter;
    switch (nc.Dialect) {
    case 9:
    case 106: nc.RotaryFactor = float(factor * nc.Settings.IselRotaryScale); break;
    case 80: nc.RotaryFactor = float(factor * 25.4); break;          // its numbers are inches, angles aren't
    case 102: nc.RotaryFactor = float(-factor); break;
    case 103: break;                                 // the lathes 102 and 103 turn their C axis anyway
    default: nc.RotaryFactor = float(factor);
    }
    if (nc.Dialect == 102 || nc.Dialect == 103) {
        nc.Settings.CylinderDiameter = std::fabs(diameter);
        return;
    }
    nc.RotaryRequested = true;
    nc.RotaryActive = nc.Dialect != 74;                  // this controller rolls the drawing up by itself
    nc.LatheCAxisMode = nc.Dialect == 32;
}

struct TToolChanger {
    int kind = 1;
    bool numberTwice = false;
};

void ChooseToolChangerOptions(TNcBlockWriter& nc)
{
    using T = TToolChanger;
    constexpr int codes[] = {16, 17, 2}, codeOfTwice = 4;
    T changer{std::min((nc.ToolChangerOptions & 3) + 1, 3), (nc.ToolChangerOptions & 12) != 0};
    if (!EditSettings(changer, 542, {
        {3021, &T::kind, Row::Choice({"Integr.4", "Integr.6", 5357})},
        {3022, &T::numberTwice},
    })) return;

    nc.ToolChangerOptions = codes[changer.kind - 1] + (changer.numberTwice ? codeOfTwice : 0);
    auto stored = ReadDinIsoSettings();
    stored.ToolChangerSetting = uint16_t(nc.ToolChangerOptions);
    StoreDinIsoSettings(stored);
}

bool AsksForCompensation()
{
    constexpr bool enterSaysNo = true;                   // milled contours keep the radius already
    return ShowMessageBox(ProductName(), TextLines({1247, 1248}), TBoxIcon::Question, TBoxButtons::YesNo, enterSaysNo) == TBoxAnswer::Yes;
}

void AskDialectQuestions(TNcBlockWriter& nc)
{
    if (nc.Dialect == 12) nc.Dialect12Answer = AsksForCompensation();
    if (nc.Dialect == 31) nc.Dialect31Answer = AskYesNoText(2432);
    if (nc.Dialect != 32) return;
    if (nc.Mode == NcInteractive) ChooseToolChangerOptions(nc);
    if (nc.ToolChangerOptions & 0x30) nc.ToolChangerOptions = (nc.ToolChangerOptions & 0x0F) | (nc.LatheCAxisMode ? 0x20 : 0x10);
}

void SetUpNumbering(TNcBlockWriter& nc)
{
    constexpr TDialects alwaysNumbered{11, 12, 14};
    if (nc.Dialect == 44) nc.Settings.NumberingMode = NumberNone;
    if (alwaysNumbered.Has(nc.Dialect) && nc.Settings.NumberingMode == NumberNone) nc.Settings.NumberingMode = NumberAll;
}

// --- the first look at the paths -----------------------------------------------------------------

std::string_view NamePiece(const TVectorRecord& record)  // a text of ten characters behind the kind
{
    const char* bytes = reinterpret_cast<const char*>(&record) + 1;
    return {bytes + 1, std::min<size_t>(uint8_t(bytes[0]), 10)};
}

struct TPathScan {
    TNcBlockWriter& nc;
    TToolRecord tool;                                    // of the head that is being read
    float deepest = 0;
    bool moves = false, damaged = false;
    bool behindPath = false;
    int wouldMill = 0;                                   // what has no tool: a text, or 0 when all has one
};

bool Within(float value, float lowest, float highest) { return value >= lowest && value <= highest; }      // false for what isn't a number
bool IsPlace(float value) { return Within(value, -1e6f, 1e6f); }         // a kilometre
bool IsToolValue(float value) { return Within(value, 0, 1000); }         // the tool dialog's limits, as the others below

void ScanMove(TPathScan& scan, const TVectorRecord& record)
{
    WidenExtentsXY(scan.nc.PathExtents, record);
    scan.deepest = std::max(scan.deepest, +record.z);    // a packed field can't be referred to, a sum can
    scan.moves = true;
    constexpr int firstTool = 4761, toolBefore = 5901;
    const bool beforePaths = scan.nc.PathTools.empty();
    if ((beforePaths || scan.behindPath) && (record.kind == KindPoint || record.kind == KindLine)) scan.wouldMill = beforePaths ? firstTool : toolBefore;
}

void FinishTool(TPathScan& scan)
{
    auto& nc = scan.nc;
    if (nc.PathTools.empty()) {
        nc.FirstTool = scan.tool.WSt;
        nc.FirstSpindleSpeed = scan.tool.Spd;
        nc.CurrentToolName = scan.tool.FrText.str();
    }
    nc.PathTools.push_back(std::exchange(scan.tool, {}));
    scan.behindPath = false;
}

void ScanRecord(TPathScan& scan, const TVectorRecord& record)
{
    auto& nc = scan.nc;
    auto& tool = scan.tool;
    if (!IsPossibleRecord(record)) {
        scan.damaged = true;
        return;
    }
    switch (record.kind) {
    case KindContour:
    case KindPenUp:
    case KindContour28:
        if (nc.FirstMove.kind == KindEmpty) nc.FirstMove = record;
        [[fallthrough]];
    case KindPoint:
    case KindLine: return ScanMove(scan, record);
    case KindPathEnd: scan.behindPath = !nc.PathTools.empty(); return;
    case KindAngles: nc.TurnsHead = true; return;
    case KindToolShape: tool.SnR = record.x, tool.FrS = record.y, tool.FWi = record.z; return;
    case KindToolCorner: tool.FrK = record.x; return;
    case KindToolName1: tool.FrText = NamePiece(record); return;
    case KindToolName2: tool.FrText = tool.FrText.str() + std::string(NamePiece(record)); return;
    case KindToolPlunge: tool.EVZ = record.z; return;
    case KindToolDepths:
        tool.VXY = record.x, tool.FEt = record.y, tool.Off = record.z;
        if (nc.PathTools.empty()) nc.ApproachDepth = record.y, nc.FirstOffset = record.z;
        scan.deepest = std::max(scan.deepest, +record.y);
        return;
    case KindToolNumber:
        tool.Spd = record.x, tool.StZ = record.y;
        tool.WSt = uint16_t(std::lrint(record.z));
        return FinishTool(scan);
    case KindToolZero: nc.ToolZero = record.z; return;
    }
}

// False, after telling the user, when there is nothing that a machine should do.
bool ScanPathFile(TNcBlockWriter& nc)
{
    TPathScan scan{nc, {}};
    auto paths = OpenVectorFile(nc.PathFileName);
    for (auto block = NextBlock(paths); !block.empty(); block = NextBlock(paths))
        for (const auto& record : block) ScanRecord(scan, record);
    nc.PathExtents.min.z = -std::max(scan.deepest, nc.ApproachDepth);
    nc.PathExtents.max.z = 0;
    const bool allHaveTools = scan.wouldMill == 0 || nc.PathTools.empty();
    if (scan.moves && !scan.damaged) return allHaveTools || AskGoOn({5900, scan.wouldMill}) || Fail(ErrorAborted);
    ErrorBoxText(scan.damaged ? TextLines({5, 5353, 5354}) : GetProgramText(2625));
    return Fail(ErrorAborted);
}

bool ConfirmToolChanges(const TNcBlockWriter& nc)
{
    constexpr int nothingStops = 4762, betweenThem = 4763, dialog = 2833, options = 2832, toolChange = 946, noWord = 1862;
    const bool several = std::ranges::any_of(nc.PathTools, [&](const TToolRecord& tool) { return tool.WSt != nc.PathTools.front().WSt; });
    if (!several || AsksForTools(nc)) return true;
    auto warning = TextLines({nothingStops, betweenThem});
    if (HasChangeWord(nc.Dialect))             // the user can have one
        warning += "\r\n" + GetProgramText(dialog) + " > " + GetProgramText(options) + " > " + GetProgramText(toolChange) + ": " + GetProgramText(noWord);
    return AskGoOn(warning) || Fail(ErrorAborted);
}

// No dialog stores such a number, but a damaged parameter file may hold one.
bool CheckSettings(const TNcBlockWriter& nc)
{
    const auto& s = nc.Settings;
    const float values[] = {s.StartX, s.StartY, s.CylinderDiameter, s.EndPositionX, s.EndPositionY, s.SafeHeight, s.RapidSpeed, s.IselRotaryScale,
                            s.KuhlmannZOffset, s.CycleFeed, nc.Options().FirstAngleFactor, StoredDialectRecord(s).DwellSeconds};
    if (std::ranges::all_of(values, [](float value) { return Within(value, -10000, 10000); })) return true;
    ErrorBoxText(TextLines({5, 5355}));
    return Fail(ErrorAborted);
}

// Where a program begins and ends lies on the machine.
void FollowMachineZero(TNcBlockWriter& nc)
{
    constexpr int wire = 38;                             // its head doesn't travel, but tells where the wire is threaded
    auto& s = nc.Settings;
    if (nc.Dialect == wire && !HasStartPoint(nc)) s.StartX = s.StartY = 0;
    if (HasStartPoint(nc)) s.StartX += MachineZeroX, s.StartY += MachineZeroY;
    if (s.EndPositionX >= 0 || s.EndPositionY >= 0) s.EndPositionX += MachineZeroX, s.EndPositionY += MachineZeroY;
}

// --- the end -------------------------------------------------------------------------------------

std::string WhyItFailed(const TNcBlockWriter& nc)
{
    constexpr int64_t full = 1 << 20;
    if (!nc.Failure.empty()) return nc.Failure;
    if (nc.Output.status == StatusFolderNotFound) return GetProgramText(5350);
    if (nc.Output.status == StatusDenied) return GetProgramText(5351);
    const auto free = FreeDiskBytes(ExtractFileFolder(nc.OutputFileName));
    return free >= 0 && free < full ? GetProgramText(59) : "";
}

void FinishOutput(TNcBlockWriter& nc)
{
    if (FinishFile(nc.Output)) return;
    ErrorBoxText(GetProgramText(MessageShortWrite) + "\r\n" + ShownPath(nc.OutputFileName) + "\r\n" + WhyItFailed(nc));
    ErrorCode = ErrorAborted;                            // the user knows
}

TExtentsRecord TurnedBy90(const TExtentsRecord& box)
{
    return {{KindBoxMin, -box.max.y, box.min.x}, {KindBoxMax, -box.min.y, box.max.x}};
}

// Until a path brings a tool of its own.
void TakeFirstTool(TNcBlockWriter& nc)
{
    if (nc.PathTools.empty()) return;
    const auto& tool = nc.PathTools.front();
    nc.WorkingZ = ApplyDialect5ZOffset(nc, tool.FEt);
    nc.FeedXY = tool.VXY;
    nc.PlungeFeed = tool.EVZ;
    nc.WantedTool = tool.WSt;
    nc.WantedSpindleSpeed = tool.Spd;
}

void WriteProgram(TNcBlockWriter& nc)
{
    if (nc.Dialect == 46) ZoomToExtents(TurnedBy90(PlateExtents));
    StartNcOutput(nc);
    WriteProgramHeader(nc);
    TakeFirstTool(nc);
    const bool fitted = FitArcsForDialect(nc);
    if (ErrorCode == ErrorAborted) return;               // by the user, and the old program stays
    if (fitted) WritePathBody(nc);
    else nc.Output.status = StatusWriteFailed;           // short lines in place of arcs are another program
    if (nc.Output.status == StatusDone) WriteProgramEnd(nc);
    FinishOutput(nc);
}

// --- the entries ---------------------------------------------------------------------------------

void ShowExport(std::string_view dialect)
{
    PrintStatusLine(-1, GetProgramText(193, -8) + " DIN/ISO " + std::string(dialect), 261, 12);
}

bool HasPaths(std::string_view pathFile)
{
    if (VectorRecordCount(pathFile) > 0) return true;
    ErrorBox(2625);
    return Fail(ErrorAborted);
}

// No page shows it here, and the drawing is rolled around that cylinder.
void TellCylinder()
{
    constexpr int diameterText = 222;
    const float diameter = ReadDinIsoSettings().CylinderDiameter;
    if (diameter != 0) ShowStatusMessage(GetProgramText(diameterText) + ' ' + RealToText(0, 3, diameter) + " mm", ColorRed);
}

void AskFileAndWrite(std::string_view pathFile, int dialect, bool flat = false)
{
    const auto output = AskNcOutputFileName(dialect);
    if (!output.empty()) WriteDinIsoProgram(pathFile, output, FileBaseName(output), NcInteractive, dialect, flat);
}

}  // namespace

bool IsPossibleRecord(const TVectorRecord& r)
{
    switch (r.kind) {
    case KindToolShape: return IsToolValue(r.x) && IsToolValue(r.y) && Within(r.z, 0, 90);
    case KindToolCorner: return IsToolValue(r.x);
    case KindToolPlunge: return r.z < 0 || IsToolValue(r.z);         // below 0: the feed stays
    case KindToolDepths: return IsToolValue(r.x) && IsToolValue(r.y) && IsToolValue(r.z);
    case KindToolNumber: return Within(r.x, 0, 500000) && std::isfinite(r.y) && Within(r.z, 0, 10000);
    case KindToolZero: return IsPlace(r.z);
    case KindArcCentre:
    case KindAngles:
    case KindTurn:
    case KindPanelStart: break;
    default: if (!IsMove(r)) return true;
    }
    return IsPlace(r.x) && IsPlace(r.y) && IsPlace(r.z);
}

void ExportDinIso(std::string_view pathFile, int dialect, bool flat)
{
    if (dialect < 0) return ExportDinIsoChosen(pathFile);
    if (!HasPaths(pathFile)) return;
    ShowExport(DialectName(ReadDinIsoSettings(), dialect));
    if (!flat) TellCylinder();
    AskFileAndWrite(pathFile, dialect, flat);
}

void ExportDinIsoChosen(std::string_view pathFile)
{
    if (!HasPaths(pathFile)) return;
    ShowExport("");
    const int dialect = RunDinIsoSettingsDialog();
    if (dialect >= 0) AskFileAndWrite(pathFile, dialect);
}

void ExportDinIsoLastDialect(std::string_view pathFile)
{
    ExportDinIso(pathFile, ReadDinIsoSettings().StoredDialect);
}

void ExportDinIsoToStoredFile(std::string_view pathFile)
{
    const auto last = LastProgramOfWork();
    if (!last) return ExportDinIsoLastDialect(pathFile);
    if (!HasPaths(pathFile)) return;
    ClearStatusLine();
    PrintStatusLine(1, GetProgramText(1675) + " " + ShownPath(last->file));
    WriteDinIsoProgram(pathFile, last->file, FileBaseName(last->file), NcStoredFile, last->dialect);
}

void WriteDinIsoProgram(std::string_view pathFile, std::string_view outputFile, std::string_view programName,
                        TNcExportMode mode, int dialect, bool flat)
{
    if (dialect < 0 || dialect >= DialectCount) return void(Fail(ErrorAborted));
    TNcBlockWriter nc;
    nc.Dialect = dialect;
    nc.Mode = mode;
    nc.PathFileName = pathFile;
    nc.OutputFileName = outputFile;
    nc.ProgramName = programName;
    nc.Settings = ReadDinIsoSettings();
    if (flat) nc.Settings.CylinderDiameter = 0;
    nc.ToolChangerOptions = nc.Settings.ToolChangerSetting & 0xFF;
    nc.CompensationSide = StoredDialectRecord(nc.Settings).CompensationChoice;
    if (dialect == 5) nc.Dialect5ZOffset = nc.Settings.KuhlmannZOffset;

    if (!CheckSettings(nc)) return;
    FollowMachineZero(nc);
    HideSoftCursor();
    SetUpRotaryAxis(nc);
    SetUpNumbering(nc);
    if (!ConvertPathsForDialect(nc)) return ErrorBox(MessageShortWrite);
    if (ScanPathFile(nc) && ConfirmToolChanges(nc)) {
        nc.Settings.SafeHeight = std::max(+nc.Settings.SafeHeight, nc.FirstOffset);
        AskDialectQuestions(nc);
        WriteProgram(nc);
        if (mode == NcStoredFile) TellCylinder();
        if (nc.AxisCWarning) InfoBox(GetProgramText(5356));
        Delay(nc.WaitAtEnd ? 2000 : dialect == 46 ? 1000 : 0);           // for the note about a worn tool, for the turned view
    }
    DeletePathCopy();
    if (dialect == 46) RedrawToExtents(pathFile, PlateExtents, ModeFile);
}
