#include "formats/apt.h"

#include <algorithm>
#include <utility>

#include "formats/format_text.h"
#include "formats/pen.h"
#include "store/tool_table.h"

namespace {

constexpr int Navy = 1, NoticeUpsideDown = 6391, NoticeToolChanges = 6392;

struct TAptReader {
    TPen pen;
    double fromHeight = 0, height = 0;
    int line = 0, tools = 0, shownCount = 0;
    std::string shown;                        // the only place where the user learns which cutter the path is for
    TImportNotices notices;
};

struct TAptPoint { TPlanePoint place; double z; };

TAptPoint ReadPoint(TAptReader& in, std::string_view numbers)
{
    const auto next = [&] {
        const auto number = NextNumber(numbers);
        if (!number) in.notices.add(NoticeNumberAsZero, in.line);
        return number.value_or(0);
    };
    return {{next(), next()}, next()};
}

void GoTo(TAptReader& in, const TAptPoint& to)
{
    const double z = to.z - in.fromHeight;
    const bool cuts = z != 0 || (in.height != 0 && !SamePlace(to.place, in.pen.at()));
    if (z != 0) in.notices.add(NoticeUpsideDown);
    if (cuts) in.pen.draw(to.place, KindLine, z);
    else in.pen.moveTo(to.place);
    in.height = z;
}

void StartFrom(TAptReader& in, const TAptPoint& from)
{
    in.fromHeight = from.z;
    in.height = 0;
    in.pen.moveTo(from.place);
}

void TakeMachiningValue(TAptReader& in, std::string_view keyword, double value)
{
    auto tool = *in.pen.pathTool();
    if (keyword == "FEDRAT" && value > 0) tool.VXY = tool.EVZ = std::min(+tool.VXY, float(value / 1000));
    if (keyword == "SPINDL") tool.Spd = std::max(+tool.Spd, float(value));
    if (IsImplausibleTool(tool)) in.notices.add(NoticeToolValue, in.line);
    else *in.pen.pathTool() = tool;
}

void NotePassedStatement(TAptReader& in, const std::string& keyword, const std::string& rest)
{
    constexpr struct { std::string_view keyword; TImportNotice notice; } losses[] = {
        {"CIRCLE", NoticeElements}, {"MOVARC", NoticeElements}, {"GODLTA", NoticeElements}, {"CYCLE", NoticeCycles},
        {"CUTCOM", NoticeCompensation}, {"TRANS", NoticePlacement}, {"ORIGIN", NoticePlacement}, {"ROTABL", NoticeRotaryAxes},
    };
    const auto says = [&](std::string_view word) { return rest.find(word) != std::string::npos; };
    for (const auto& loss : losses)
        if (keyword == loss.keyword && !says("OFF")) in.notices.add(loss.notice, keyword);
    if (keyword.starts_with("UNIT") && says("INCH")) in.notices.add(NoticeNotMillimetres, keyword + rest);
    if (keyword.starts_with("LOAD") && ++in.tools > 1) in.notices.add(NoticeToolChanges, keyword);
}

void ShowAptStatement(TAptReader& in, std::string_view statement)
{
    constexpr int most = 22;
    constexpr size_t longest = 80;
    if (in.shownCount++ < most) AddLine(in.shown, Printable(statement.substr(0, longest)));
}

}  // namespace

TImported ReadApt(std::string_view text)
{
    TAptReader in;
    in.pen.startPath({.FrText = "                 MRW", .Off = 0, .VXY = 10, .EVZ = 10, .Spd = 1000, .WSt = 1, .ToolColor = Navy}, 0);
    bool afterFrom = false;                   // the statement there only leaves the start
    for (TLineReader lines(text); const auto line = lines.next();) {
        auto rest = Trimmed(*line);
        in.line = lines.number();
        if (rest.empty() || std::exchange(afterFrom, false)) continue;
        if (TakePrefix(rest, "$$") || TakePrefix(rest, "CUTTER/")) {
            ShowAptStatement(in, Trimmed(*line));
            continue;
        }
        const auto keyword = Capitals(Trimmed(TakeUntil(rest, "/")));
        if (keyword != "GOTO" && keyword != "FROM") {
            NotePassedStatement(in, keyword, Capitals(rest));
            TakeMachiningValue(in, keyword, NextNumber(rest).value_or(0));
            continue;
        }
        const auto point = ReadPoint(in, rest);
        afterFrom = keyword == "FROM";
        if (afterFrom) StartFrom(in, point);
        else GoTo(in, point);
    }
    return {.records = in.pen.finish(), .warning = in.shown + in.notices.text()};
}

void ImportApt()
{
    constexpr int ofThisExtension = 10;
    ImportFile(".APT", ofThisExtension, ReadApt, EscKeepsNothing);
}
