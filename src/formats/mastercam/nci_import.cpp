#include "formats/mastercam/nci_import.h"

#include <algorithm>
#include <utility>

#include "formats/format_text.h"
#include "formats/mastercam/nci_export.h"
#include "formats/program_pen.h"
#include "store/tool_table.h"
#include "ui/vector_painter.h"

namespace {

constexpr double TaperedTool = 12;            // a type of tool whose shank is wider than its tip

enum TNciNotice { ReadError = 6383, NoCompensation, NotTheTip, WrongPlane, OtherVersion };

struct TNciReader {
    bool spatial;
    TProgramPen pen = {};
    double toolType = 0, height = INFINITY;
    bool toolWaits = false, movesTellFeeds = false;
    TImportNotices notices = {};
};

struct TBlock {
    std::string_view line;
    std::vector<double> numbers;              // up to the first that is none
    double operator[](size_t place) const { return place <= numbers.size() ? numbers[place - 1] : 0; }      // from 1
};

TBlock BlockOf(std::string_view line)
{
    TBlock block{line, {}};
    while (const auto number = NextNumber(line)) block.numbers.push_back(*number);
    return block;
}

// --- moves ---------------------------------------------------------------------------------------

bool SwitchesCompensationOn(double word) { return word == 41 || word == 42; }

void StartWaitingPath(TNciReader& in)
{
    if (!in.spatial || !std::exchange(in.toolWaits, false)) return;
    if (in.toolType != TaperedTool) in.pen.tool.SnR = in.pen.tool.FrS;
    in.pen.tool.ToolColor = uint16_t(LayerColor(in.pen.tool.WSt));
    in.pen.changeTool(0);
}

void BeginCut(TNciReader& in, TPlanePoint to, double height, double feed)   // in millimetres a minute; below 0: as before
{
    constexpr double fastest = 1'000'000;
    if (feed > 0) in.pen.tool.VXY = float(std::min(feed, fastest) / 1000);
    in.movesTellFeeds = in.movesTellFeeds || feed > 0;
    StartWaitingPath(in);
    in.pen.cut(to, std::exchange(in.height, height), height);
}

void ReadRapid(TNciReader& in, const TBlock& block)
{
    StartWaitingPath(in);
    in.pen.fly(in.height = block[4]);
    if (in.spatial) in.pen.draw({block[2], block[3]}, KindPenUp, -block[4]);
    else in.pen.continueAt({block[2], block[3]});
}

void ReadLine(TNciReader& in, const TBlock& block)
{
    const TPlanePoint to{block[2], block[3]};
    if (SwitchesCompensationOn(block[1])) in.notices.add(NoCompensation);
    BeginCut(in, to, block[4], block[5]);
    if (in.spatial || !SamePlace(to, in.pen.at())) in.pen.draw(to, in.spatial ? KindLine : KindPoint, -block[4]);
}

template <bool CounterClockwise>
void ReadArc(TNciReader& in, const TBlock& block)
{
    const TPlanePoint to{block[3], block[4]};
    if (block[1] != 0) in.notices.add(WrongPlane);
    if (SwitchesCompensationOn(block[2])) in.notices.add(NoCompensation);
    const auto arc = ArcAbout({block[5], block[6]}, in.pen.at(), to, CounterClockwise);
    BeginCut(in, to, block[7], block[8]);
    in.pen.arcTo(to, arc, in.spatial ? KindLine : KindPoint, -block[7], -block[7]);
}

// --- tools ---------------------------------------------------------------------------------------

void ReadToolChange(TNciReader& in, const TBlock& block)
{
    constexpr double fastestInMetres = 30;
    in.pen.tool.WSt = uint16_t(RoundedWithin(block[4], 0, UINT16_MAX));
    in.pen.tool.Spd = float(block[8]);
    if (!in.movesTellFeeds) in.pen.tool.VXY = float(block[9] > fastestInMetres ? block[9] / 1000 : block[9]);
    in.toolWaits = true;
}

void ReadToolShape(TNciReader& in, const TBlock& block)
{
    in.pen.tool.FrS = float(block[2] / 2);
    in.pen.tool.FrK = float(block[3]);
    if (block[1] != 0) in.notices.add(NoCompensation);
    if (block[4] != 1) in.notices.add(NotTheTip);
    if (block[5] != 1 && block.line != NciToolShape) in.notices.add(WrongPlane);
}

void ReadToolType(TNciReader& in, const TBlock& block)
{
    in.pen.tool.WSt = uint16_t(RoundedWithin(block[1], 0, UINT16_MAX));
    in.toolType = block[2];
    if (in.toolType != TaperedTool) return;
    in.pen.tool.SnR = float(block[5] / 2);
    in.pen.tool.FrK = float(block[6]);
    in.pen.tool.FWi = float(block[8]);
}

void ReadToolTip(TNciReader& in, const TBlock& block)
{
    if (in.toolType == TaperedTool) in.pen.tool.FrS = float(block[6] / 2);
}

void ReadVersion(TNciReader& in, const TBlock& block)
{
    if (block[1] != 8) in.notices.add(OtherVersion);
}

void ReadName(TNciReader& in, const TBlock& block) { in.pen.tool.FrText = TextFromAnsi(block.line); }
void ReadMoreOfName(TNciReader& in, const TBlock& block) { in.pen.tool.FrText = in.pen.tool.FrText.str() + TextFromAnsi(block.line); }

struct TCode { std::string_view code; void (*read)(TNciReader&, const TBlock&) = nullptr; size_t numbers = 0; };
constexpr TCode Codes[] = {
    {"0", ReadRapid, 5}, {"1", ReadLine, 5}, {"2", ReadArc<false>, 8}, {"3", ReadArc<true>, 8},
    {"1001", ReadToolChange}, {"1002", ReadToolChange}, {"1013", ReadToolShape}, {"1050", ReadVersion},
    {"20001", ReadName}, {"20002", ReadMoreOfName}, {"20003", ReadMoreOfName}, {"20004", ReadToolType}, {"20006", ReadToolTip},
    {"1000"}, {"1003"}, {"1011"}, {"1012"}, {"1014"}, {"1016"}, {"1017"}, {"1020"}, {"1025"}, {"20007"},
};

void PassOver(TNciReader& in, std::string_view code)
{
    if (code == "81" || code == "100") in.notices.add(NoticeCycles, code);
    else in.notices.add(NoticeUnknownFunction, code);
}

void ReadBlock(TNciReader& in, const TCode& code, const TBlock& block, int line)
{
    if (block.numbers.size() < code.numbers) return in.notices.add(ReadError, LineText(line));
    const auto before = in.pen.tool;
    if (code.read) code.read(in, block);
    if (code.numbers > 0 || !IsImplausibleTool(in.pen.tool)) return;
    const auto number = in.pen.tool.WSt;          // stays if it can: the path would else be cut with the tool before
    in.pen.tool = before;
    in.pen.tool.WSt = number;
    if (IsImplausibleTool(in.pen.tool)) in.pen.tool.WSt = 0;
    if (in.spatial) in.notices.add(NoticeToolValue, line);
}

}  // namespace

TImported ReadNci(std::string_view text, TNciMode mode)
{
    TNciReader in{mode == NciPaths};
    TLineReader lines(text);
    while (const auto codeLine = lines.next()) {
        auto name = *codeLine;
        while (!name.empty() && (name.front() < '!' || name.front() > 'z')) name.remove_prefix(1);       // old programs end a file with \x1A
        if (name.empty()) continue;
        const auto block = BlockOf(lines.next().value_or(""));
        const auto* code = std::ranges::find(Codes, name, &TCode::code);
        if (code == std::end(Codes)) PassOver(in, name);
        else ReadBlock(in, *code, block, lines.number());
    }
    return {.records = in.pen.finish(), .warning = in.notices.text(), .zooms = false};
}
