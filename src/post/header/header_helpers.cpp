#include "post/header/header_helpers.h"

#include <utility>

#include "post/moves.h"
#include "post/nc_blocks.h"
#include "post/number_words.h"
#include "post/output_files.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "services/quiet_files.h"

namespace {

constexpr float NoStartPoint = -9999;          // or less
constexpr TDialects CapitalsOnly{102, 103};

std::string XY(const TNcBlockWriter& nc, float x, float y)
{
    return FormatNcNumber(nc, x) + " Y" + FormatNcNumber(nc, y);
}

// Without a start point the head goes there; to 0 where a rotary axis turns the work.
TVectorRecord FirstMovePoint(const TNcBlockWriter& nc)
{
    return {KindContour, IsRotary(nc, DrawingX) ? 0 : nc.FirstMove.x, IsRotary(nc, DrawingY) ? 0 : nc.FirstMove.y};
}

// The way to the start point is the user's to keep clear. The way to the first path leads over the work, and the tool
// may have been touched off there.
void LiftForFirstMove(TNcBlockWriter& nc)
{
    constexpr TDialects upAlready{40, 42, 49, 61, 74, 84, 85, 90, 101, 116, 124, 127};   // by their tool change, or own words
    constexpr TDialects lasers{107, 111, 117};
    if (nc.CurrentPos.z != NowhereZ || upAlready.Has(nc.Dialect) || lasers.Has(nc.Dialect)) return;
    nc.WantedTool = nc.CurrentTool;
    RetractToClearance(nc);
}

TVectorRecord LeaveForStart(TNcBlockWriter& nc)
{
    if (!HasStartPoint(nc)) LiftForFirstMove(nc);
    return StartPoint(nc);
}

std::string GoTo(TNcBlockWriter& nc, const TVectorRecord& point)
{
    StandAt(nc, point);
    return XY(nc, point.x, point.y);
}

std::string ToolLine(const TToolRecord& tool)
{
    const auto number = [](float value) { return RealToText(0, 3, value); };
    std::string line = "T" + std::to_string(tool.WSt) + " FrS=" + number(tool.FrS);
    if (tool.FrK > 0) line += " FrK=" + number(tool.FrK);
    return line + " FWi=" + number(tool.FWi) + " SnR=" + number(tool.SnR) + " FEt=" + number(tool.FEt) + "  " + TrimTrailingBlanks(tool.FrText);
}

// The spindle and feed words of this controller can name them.
void WriteFeedVariables(TNcBlockWriter& nc, const TToolRecord& tool, size_t path)
{
    const struct { std::string_view name; double value; } variables[] = {
        {".VorschubXY", tool.VXY * 1000.0}, {".VorschubZ_", tool.EVZ * 1000.0}, {".SpdDrehz__", tool.Spd},
    };
    for (const auto& variable : variables)
        AppendNcText(nc, std::string(variable.name) + std::to_string(path) + " = " + FormatRoundedInteger(variable.value) + "\r\n");
}

// What would end a comment of this style, or the block or the tape that it stands in.
std::string EndsOfComment(const TNcBlockWriter& nc, const TCommentStyle& style)
{
    const auto opensWith = [&](char sign) { return style.open.find(sign) != style.open.npos; };
    std::string ends{NcLineEnd(nc)};
    if (opensWith('(')) ends += "();%";
    if (opensWith('[')) ends += "[]";
    if (opensWith('*')) ends += '*';
    if (opensWith(';')) ends += '~';                    // would make the next block a part of it
    return ends;
}

}  // namespace

bool HasStartPoint(const TNcBlockWriter& nc)
{
    return nc.Settings.StartX > NoStartPoint && nc.Settings.StartY > NoStartPoint;
}

TVectorRecord StartPoint(const TNcBlockWriter& nc)
{
    return HasStartPoint(nc) ? TVectorRecord{KindContour, nc.Settings.StartX, nc.Settings.StartY} : FirstMovePoint(nc);
}

void StandAt(TNcBlockWriter& nc, const TVectorRecord& point)
{
    nc.CurrentPos.x = IsRotary(nc, DrawingX) ? NowhereXY : RoundToNcResolution(nc, point.x);
    nc.CurrentPos.y = IsRotary(nc, DrawingY) ? NowhereXY : RoundToNcResolution(nc, point.y);
}

std::string StartXY(TNcBlockWriter& nc)
{
    return GoTo(nc, LeaveForStart(nc));
}

std::string FirstMoveXY(TNcBlockWriter& nc)
{
    LiftForFirstMove(nc);
    return GoTo(nc, FirstMovePoint(nc));
}

std::string StartXYForMaho(TNcBlockWriter& nc)
{
    const auto start = LeaveForStart(nc);
    StandAt(nc, start);
    return FormatNcNumber(nc, -start.x) + " Z" + FormatNcNumber(nc, start.y);
}

std::string StartXYDownwards(TNcBlockWriter& nc)
{
    const auto start = LeaveForStart(nc);
    StandAt(nc, start);
    return XY(nc, start.x, -start.y);
}

std::string StartXYForLathe(TNcBlockWriter& nc)
{
    auto start = LeaveForStart(nc);
    if (!HasStartPoint(nc)) start.y = 0;
    return GoTo(nc, start);
}

float LiftToSafeHeight(TNcBlockWriter& nc)
{
    nc.CurrentPos.z = -nc.Settings.SafeHeight;
    return nc.Settings.SafeHeight;
}

float BlankTop(const TNcBlockWriter& nc)
{
    return float(1.1 * nc.FirstOffset + nc.PathExtents.max.z);
}

std::string CornerWords(const TNcBlockWriter& nc, float x, float y, float z)
{
    return XY(nc, x, y) + " Z" + FormatNcNumber(nc, z);
}

std::string RolledRadius(TNcBlockWriter& nc)
{
    const bool rolled = std::exchange(nc.RotaryActive, false);
    return rolled ? FormatNcNumber(nc, nc.Settings.CylinderDiameter / 2) : "0";
}

std::string WorkOffsetWord(const TNcBlockWriter& nc)
{
    const int offset = nc.Settings.WorkOffset;
    return offset >= 1 && offset <= 6 ? "G5" + std::to_string(3 + offset) : std::string();
}

void TurnRotaryToZero(TNcBlockWriter& nc)
{
    const auto word = RotaryAxisWord(nc, 0);
    if (nc.RotaryRequested && !word.empty()) WriteNcBlock(nc, "L" + word + " F MAX");
}

void WriteComment(TNcBlockWriter& nc, const TCommentStyle& style, std::string_view text)
{
    if (!style.written) return;
    auto line = std::string(style.open) + NameInProgram(text, EndsOfComment(nc, style)) + std::string(style.close);
    if (style.kind == RawLines) AppendNcText(nc, line + "\r\n");
    else WriteNcBlock(nc, style.kind == UpperCaseBlocks ? UpperCaseGerman(line) : line);
}

std::string ProgramLine(const TNcBlockWriter& nc)
{
    const auto name = PlainFileName(nc.ProgramName);
    return IsONumber(name) ? name : "(" + name + ")";
}

std::string QuotedDialectName(const TNcBlockWriter& nc)
{
    return "\"" + DialectName(nc.Settings, nc.Dialect) + "\"  ";
}

std::string CylinderText(const TNcBlockWriter& nc)
{
    return GetProgramText(222, -29) + TrimLeadingBlanks(RealToText(8, 3, nc.Settings.CylinderDiameter));
}

void WriteToolList(TNcBlockWriter& nc, const TCommentStyle& style)
{
    const bool variables = nc.Dialect == 37 && StoredDialectRecord(nc.Settings).FeedVariablesChoice == 1;
    for (size_t i = 0; i < nc.PathTools.size(); i++) {
        const auto line = ToolLine(nc.PathTools[i]);
        WriteComment(nc, style, CapitalsOnly.Has(nc.Dialect) ? UpperCaseGerman(line) : line);
        if (variables) WriteFeedVariables(nc, nc.PathTools[i], i + 1);
    }
}

void WriteHeaderUserLines(TNcBlockWriter& nc)
{
    for (const auto& line : EditHeaderUserLines(DialectName(nc.Settings, nc.Dialect)))
        if (!line.empty()) AppendNcText(nc, TextToAnsi(line) + "\r\n");
}

void WriteSiemensProgramLines(TNcBlockWriter& nc)
{
    const auto name = SplitFileName(nc.OutputFileName);
    const auto folder = std::string_view(name.folder).substr(0, name.folder.find_last_not_of('\\') + 1);
    const auto lastFolder = folder.substr(folder.find_last_of("\\:") + 1);      // npos + 1 is 0
    const auto extension = name.extension.substr(name.extension.empty() ? 0 : 1);
    AppendNcText(nc, "%_N_" + PlainFileName(name.base + "_" + extension) + "\r\n");
    AppendNcText(nc, ";$PATH=/_N_WKS_DIR/_N_" + PlainFileName(lastFolder) + "_WPD\r\n");
}
