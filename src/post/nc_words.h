// The words of the block patterns, see post/nc_patterns.h.
#pragma once
#include <cmath>
#include <string>
#include <string_view>
#include <utility>

#include "post/coolant_and_cycles.h"
#include "post/header/header_helpers.h"
#include "post/nc_blocks.h"
#include "post/number_words.h"
#include "post/program_end.h"
#include "post/tool_change/change_words.h"
#include "post/tool_words.h"
#include "post/writer.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "services/system.h"
#include "ui/work_area.h"

struct TNcWord {
    using TText = std::string (*)(TNcBlockWriter& nc);
    using TAction = void (*)(TNcBlockWriter& nc);

    constexpr TNcWord(std::string_view word, TText function) : name(word), text(function) {}
    constexpr TNcWord(std::string_view word, TAction function) : name(word), action(function) {}

    std::string_view name;
    TText text = nullptr;
    TAction action = nullptr;
};

struct TNcCondition {
    std::string_view name;
    bool (*holds)(const TNcBlockWriter& nc);
};

// A word that is due once, with its blank in front, and switches its flag off.
inline std::string Once(bool& due, const char* word) { return std::exchange(due, false) ? word : ""; }

inline constexpr TNcWord NcWords[] = {
    // --- texts ---
    {"B0", [](TNcBlockWriter& nc) { nc.LastAngles.y = 0; return std::string(" B0"); }},
    {"G40", [](TNcBlockWriter& nc) { return Once(nc.CompensationOn, " G40"); }},
    {"HCI", [](TNcBlockWriter& nc) { return Once(nc.SciWritten, "HCI"); }},
    {"M", [](TNcBlockWriter& nc) { return ToolChangeMWord(nc); }},
    {"M15", [](TNcBlockWriter& nc) { return std::string(std::exchange(nc.M14Written, SwitchedOff) != SwitchedOff ? "M15" : ""); }},
    {"M22", [](TNcBlockWriter& nc) { return Once(nc.HeadDown, "M22"); }},
    {"M48", [](TNcBlockWriter& nc) { return std::string(std::exchange(nc.DrillHead, 0) ? "M48" : ""); }},
    {"approach", ApproachWords},
    {"approach again", ApproachFromElsewhere},
    {"aux coolant off", [](TNcBlockWriter& nc) { return NcCoolantWordAux(nc, false); }},
    {"coolant", NcCoolantWord},
    {"end line", [](TNcBlockWriter& nc) { return TextToAnsi(nc.Settings.IsoEndLine); }},
    {"feed", [](TNcBlockWriter& nc) { return NcFeedWord(nc); }},
    {"label", [](TNcBlockWriter& nc) { return nc.Settings.NumberingMode == NumberNone ? "N" + std::to_string(nc.CurrentTool) + " " : ""; }},
    {"n", [](TNcBlockWriter& nc) { return std::to_string(nc.CurrentTool); }},
    {"0n", [](TNcBlockWriter& nc) { return FormatZeroPadded(nc.CurrentTool, 2); }},
    {"next tool", NcNextToolWord},
    {"program", [](TNcBlockWriter& nc) { return PlainFileName(nc.ProgramName); }},
    {"program line", [](TNcBlockWriter& nc) { return ProgramLine(nc); }},
    {"radius register", [](TNcBlockWriter& nc) { return NcRadiusRegisterWord(nc.CurrentTool); }},
    {"spindle", NcSpindleWord},
    {"tool", NcToolCallWord},
    {"tool or name", ToolCallOrName},

    // --- coordinates, in the controller's number format unless plain ---
    {"EndX", [](TNcBlockWriter& nc) { return FormatNcNumber(nc, nc.Settings.EndPositionX); }},
    {"EndY", [](TNcBlockWriter& nc) { return FormatNcNumber(nc, nc.Settings.EndPositionY); }},
    {"StartX", [](TNcBlockWriter& nc) { return FormatNcNumber(nc, StartPoint(nc).x); }},
    {"StartY", [](TNcBlockWriter& nc) { return FormatNcNumber(nc, StartPoint(nc).y); }},
    {"TargetX", [](TNcBlockWriter& nc) { return FormatNcNumber(nc, nc.TargetPos.x); }},
    {"TargetZ", TargetZ},
    {"-safe", [](TNcBlockWriter& nc) { return FormatNcNumber(nc, -nc.Settings.SafeHeight); }},
    {"safe", [](TNcBlockWriter& nc) { return FormatNcNumber(nc, nc.Settings.SafeHeight); }},
    {"safe diameter", [](TNcBlockWriter& nc) { return FormatNcNumber(nc, nc.Settings.SafeHeight + nc.Settings.CylinderDiameter); }},
    {"diameter", [](TNcBlockWriter& nc) { return FormatNcNumber(nc, std::fabs(nc.Settings.CylinderDiameter)); }},
    {"radius", [](TNcBlockWriter& nc) { return FormatNcNumber(nc, std::fabs(nc.Settings.CylinderDiameter) / 2); }},
    {"plain diameter", [](TNcBlockWriter& nc) { return RealToText(0, 3, nc.Settings.CylinderDiameter); }},
    {"plain radius", [](TNcBlockWriter& nc) { return RealToText(0, 3, nc.Settings.CylinderDiameter / 2); }},

    // --- axis words to the next piece of path ---
    {"XY", TargetXYWords},
    {"XY at safe height", TargetWordsAtSafeHeight},
    {"up", WordsUp},
    {"park rotary", [](TNcBlockWriter& nc) { return std::string(nc.RotaryReplacesAxis == 1 ? " X0" : nc.RotaryReplacesAxis == 2 ? " Y0" : " X0 Y0"); }},

    // --- the head: "G0 X<start>" goes to the start point, or to the first move where none is set ---
    {"first move", FirstMoveXY},
    {"first speed", [](TNcBlockWriter& nc) { nc.CurrentSpindleSpeed = nc.FirstSpindleSpeed; }},
    {"first tool", [](TNcBlockWriter& nc) { nc.CurrentTool = nc.FirstTool, nc.CurrentSpindleSpeed = nc.FirstSpindleSpeed; }},
    {"first tool number", [](TNcBlockWriter& nc) { nc.CurrentTool = nc.FirstTool; }},
    {"lift", [](TNcBlockWriter& nc) { return FormatNcNumber(nc, LiftToSafeHeight(nc)); }},
    {"-lift", [](TNcBlockWriter& nc) { return FormatNcNumber(nc, -LiftToSafeHeight(nc)); }},
    {"offset", [](TNcBlockWriter& nc) { return FormatNcNumber(nc, nc.FirstOffset); }},
    {"rapid speed", [](TNcBlockWriter& nc) { return FormatRoundedInteger(float(nc.Settings.RapidSpeed * 1e6 / 60)); }},   // micrometres per second
    {"rolled radius", RolledRadius},
    {"start", StartXY},
    {"start -X Z", StartXYForMaho},
    {"start -Y", StartXYDownwards},
    {"start Y0", StartXYForLathe},
    {"start line", [](TNcBlockWriter& nc) { return TextToAnsi(nc.Settings.IsoStartLine); }},
    {"turned StartY", [](TNcBlockWriter& nc) { return FormatNcNumber(nc, -nc.RotaryFactor * StartPoint(nc).y); }},
    {"work offset", [](TNcBlockWriter& nc) { return WorkOffsetWord(nc); }},
    {"zero Z", [](TNcBlockWriter& nc) { return FormatNcNumber(nc, nc.ToolZero); }},

    // --- the blank: the corners of the paths or of the plate, "X<lowest>" with Y and Z ---
    {"5 below", [](TNcBlockWriter& nc) { return FormatNcNumber(nc, nc.PathExtents.min.z - 5); }},
    {"blank top", [](TNcBlockWriter& nc) { return FormatNcNumber(nc, BlankTop(nc)); }},
    {"depth", [](TNcBlockWriter& nc) { return FormatNcNumber(nc, nc.PathExtents.max.z - nc.PathExtents.min.z); }},
    {"highest", [](TNcBlockWriter& nc) { return CornerWords(nc, nc.PathExtents.max.x, nc.PathExtents.max.y, BlankTop(nc)); }},
    {"lowest", [](TNcBlockWriter& nc) { return CornerWords(nc, nc.PathExtents.min.x, nc.PathExtents.min.y, nc.PathExtents.min.z); }},
    {"max X", [](TNcBlockWriter& nc) { return FormatNcNumber(nc, nc.PathExtents.max.x); }},
    {"max Y", [](TNcBlockWriter& nc) { return FormatNcNumber(nc, nc.PathExtents.max.y); }},
    {"max Z", [](TNcBlockWriter& nc) { return FormatNcNumber(nc, nc.PathExtents.max.z); }},
    {"min X", [](TNcBlockWriter& nc) { return FormatNcNumber(nc, nc.PathExtents.min.x); }},
    {"min Y", [](TNcBlockWriter& nc) { return FormatNcNumber(nc, nc.PathExtents.min.y); }},
    {"min Z", [](TNcBlockWriter& nc) { return FormatNcNumber(nc, nc.PathExtents.min.z); }},
    {"plate height", [](TNcBlockWriter& nc) { return FormatNcNumber(nc, PlateExtents.max.y - PlateExtents.min.y); }},
    {"plate lowest", [](TNcBlockWriter& nc) { return CornerWords(nc, PlateExtents.min.x, PlateExtents.min.y, nc.PathExtents.min.z); }},
    {"plate max X", [](TNcBlockWriter& nc) { return FormatNcNumber(nc, PlateExtents.max.x); }},
    {"plate max Y", [](TNcBlockWriter& nc) { return FormatNcNumber(nc, PlateExtents.max.y); }},
    {"plate width", [](TNcBlockWriter& nc) { return FormatNcNumber(nc, PlateExtents.max.x - PlateExtents.min.x); }},

    // --- its opening lines ---
    {"cylinder text", [](TNcBlockWriter& nc) { return CylinderText(nc); }},
    {"CYLINDER TEXT", [](TNcBlockWriter& nc) { return UpperCaseGerman(CylinderText(nc)); }},
    {"date", [](TNcBlockWriter&) { return DateText(); }},
    {"number from 1", [](TNcBlockWriter& nc) { nc.BlockCounter = 1; }},
    {"number from 9001", [](TNcBlockWriter& nc) { nc.BlockCounter = 9001; }},
    {"program number", [](TNcBlockWriter& nc) { return FormatZeroPadded(nc.Settings.ProgramNumber, 3); }},
    {"Siemens program lines", WriteSiemensProgramLines},
    {"user lines", WriteHeaderUserLines},

    // --- what the writer remembers ---
    {"at C0", [](TNcBlockWriter& nc) { nc.CurrentPos.x = NowhereXY, nc.CurrentPos.y = 0; }},
    {"at X0 Y0", [](TNcBlockWriter& nc) { StandAt(nc, {}); }},
    {"at offset", [](TNcBlockWriter& nc) { nc.CurrentPos.z = -nc.FirstOffset; }},
    {"at safe height", [](TNcBlockWriter& nc) { nc.CurrentPos.z = -nc.Settings.SafeHeight; }},
    {"at start", [](TNcBlockWriter& nc) { StandAt(nc, StartPoint(nc)); }},
    {"change done", [](TNcBlockWriter& nc) { nc.FirstToolChange = false; }},
    {"compensated", [](TNcBlockWriter& nc) { nc.CompensationOn = true; }},
    {"coolant done", [](TNcBlockWriter& nc) { nc.CoolantPending = false; }},
    {"coolant due", [](TNcBlockWriter& nc) { nc.CoolantPending = true; }},
    {"drop tool", [](TNcBlockWriter& nc) { nc.CurrentTool = nc.WantedTool = 0; }},
    {"feed 0.85", [](TNcBlockWriter& nc) { nc.CurrentFeed = 0.85f; }},
    {"feed due", [](TNcBlockWriter& nc) { nc.CurrentFeed = 0; }},
    {"no more coolant", [](TNcBlockWriter& nc) { nc.Settings.CoolantOn = 0; }},
    {"take", [](TNcBlockWriter& nc) { nc.CurrentTool = nc.WantedTool, nc.CurrentSpindleSpeed = nc.WantedSpindleSpeed; }},
    {"take speed", [](TNcBlockWriter& nc) { nc.CurrentSpindleSpeed = nc.WantedSpindleSpeed; }},
    {"take tool", [](TNcBlockWriter& nc) { nc.CurrentTool = nc.WantedTool; }},

    // --- whole blocks ---
    {"ErgaenzEnde.PGM", [](TNcBlockWriter& nc) { InsertNcTextFile(nc, "ErgaenzEnde.PGM"); }},
    {"ErgaenzKopf.PGM", [](TNcBlockWriter& nc) { InsertNcTextFile(nc, "ErgaenzKopf.PGM"); }},
    {"L rotary 0", TurnRotaryToZero},
    {"COOLANT OFF", NcCoolantOffBlock},
    {"COOLANT ON", NcCoolantOnBlock},
    {"cycle call", NcCycleCallBlock},
    {"cylinder", NcCylinderBlock},
    {"park", Park},
    {"ramp dwell", NcSpindleRampDwell},
    {"retract", RetractAtEnd},
    {"tool dwell", NcToolDwellBlock},
    {"tool measurement", WriteToolMeasurement},
    {"tool use", NcToolUseCondition},
    {"tool variables", NcToolVariableBlocks},
};

// For <if ...> and <unless ...>.
inline constexpr TNcCondition NcConditions[] = {
    {"G43", [](const TNcBlockWriter& nc) { return StoredDialectRecord(nc.Settings).G43Choice == 1; }},
    {"M", [](const TNcBlockWriter& nc) { return !ToolChangeMWord(nc).empty(); }},
    {"M00", [](const TNcBlockWriter& nc) { return nc.Options().ToolChangeStyle == 4; }},
    {"M99", [](const TNcBlockWriter& nc) { return nc.Settings.ProgramEndChoice == 2; }},
    {"angles", [](const TNcBlockWriter& nc) { return nc.TurnsHead; }},
    {"approaching", [](const TNcBlockWriter& nc) { return !nc.Approach.empty(); }},
    {"at safe height", [](const TNcBlockWriter& nc) { return std::fabs(nc.CurrentPos.z + nc.Settings.SafeHeight) <= 0.001f; }},
    {"coolant due", [](const TNcBlockWriter& nc) { return nc.CoolantPending; }},
    {"coolant on", [](const TNcBlockWriter& nc) { return nc.Settings.CoolantOn != 0; }},
    {"drill head", [](const TNcBlockWriter& nc) { return nc.WantedTool > 1000; }},
    {"fetched", [](const TNcBlockWriter& nc) { return nc.FetchedTool == nc.CurrentTool; }},
    {"first change", [](const TNcBlockWriter& nc) { return nc.FirstToolChange; }},
    {"first drill head", [](const TNcBlockWriter& nc) { return nc.FirstTool > 1000; }},
    {"laser", [](const TNcBlockWriter& nc) { return nc.Settings.ToolMeasurement == 1; }},
    {"lathe", [](const TNcBlockWriter& nc) { return nc.LatheCAxisMode; }},
    {"panel option", [](const TNcBlockWriter& nc) { return nc.Settings.NcMindOption == 1; }},
    {"panels", [](const TNcBlockWriter& nc) { return nc.Settings.NcMindSwitch == 1; }},
    {"no measurement", [](const TNcBlockWriter& nc) { return nc.Settings.ToolMeasurement == 3; }},
    {"probe", [](const TNcBlockWriter& nc) { return nc.Settings.ToolMeasurement == 2; }},
    {"retracting", [](const TNcBlockWriter& nc) { return nc.Retracting; }},
    {"rotary", [](const TNcBlockWriter& nc) { return nc.RotaryActive; }},
    {"rotary Y", [](const TNcBlockWriter& nc) { return IsRotary(nc, DrawingY); }},
    {"rotary wanted", [](const TNcBlockWriter& nc) { return nc.RotaryRequested; }},
    {"spindle starts", [](const TNcBlockWriter& nc) { return nc.CurrentSpindleSpeed == 0 && nc.WantedSpindleSpeed != 0; }},
    {"spindle turns", [](const TNcBlockWriter& nc) { return nc.CurrentSpindleSpeed != 0; }},
    {"start point", HasStartPoint},
    {"target", [](const TNcBlockWriter& nc) { return nc.TargetPos.x != NowhereXY; }},
    {"turned", [](const TNcBlockWriter& nc) { return nc.LastAngles.y != 0; }},
    {"zero in variables", [](const TNcBlockWriter& nc) { return nc.Dialect31Answer; }},
};

template <class TRow, size_t Count>
constexpr const TRow* FindByName(const TRow (&rows)[Count], std::string_view name)
{
    for (const auto& row : rows)
        if (row.name == name) return &row;
    return nullptr;
}

constexpr bool IsNcWord(std::string_view name)
{
    if (name.starts_with("if ")) return FindByName(NcConditions, name.substr(3));
    if (name.starts_with("unless ")) return FindByName(NcConditions, name.substr(7));
    return name == "raw" || name == "line" || FindByName(NcWords, name);
}
