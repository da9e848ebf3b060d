#include "formats/apt.h"

#include <algorithm>
#include <utility>

#include "formats/format_text.h"
#include "formats/pen.h"

namespace {

constexpr int Navy = 1;

struct TAptReader {
    TPen pen;
    double fromHeight = 0, height = 0;
    std::string remark;
};

struct TAptPoint { TPenPoint place; double z; };

std::optional<TAptPoint> ReadPoint(std::string_view numbers)
{
    const auto place = NextNumbers<2>(numbers);
    if (!place) return std::nullopt;
    return TAptPoint{{(*place)[0], (*place)[1]}, NextNumber(numbers).value_or(0)};
}

void GoTo(TAptReader& in, const TAptPoint& to)
{
    const double z = to.z - in.fromHeight;
    const bool cuts = z != 0 || (in.height != 0 && !SamePlace(to.place, in.pen.at()));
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

void TakeMachiningValue(TToolRecord& tool, std::string_view keyword, double value)
{
    if (keyword == "FEDRAT" && value > 0) tool.VXY = tool.EVZ = std::min(+tool.VXY, float(value / 1000));
    if (keyword == "SPINDL") tool.Spd = std::max(+tool.Spd, float(value));
}

void Remark(TAptReader& in, std::string_view text)
{
    constexpr size_t longest = 120;
    if (in.remark.size() < longest) in.remark += TextFromAnsi(Trimmed(text).substr(0, longest - in.remark.size())) + "  ";
}

}  // namespace

TImported ReadApt(std::string_view text)
{
    TAptReader in;
    in.pen.startPath({.FrText = "                 MRW", .Off = 0, .VXY = 10, .EVZ = 10, .Spd = 1000, .WSt = 1, .ToolColor = Navy}, 0);
    bool afterFrom = false;                   // the statement there only leaves the start
    for (TLineReader lines(text); const auto line = lines.next();) {
        auto rest = Trimmed(*line);
        if (rest.empty() || std::exchange(afterFrom, false)) continue;
        if (TakePrefix(rest, "$$") || TakePrefix(rest, "CUTTER/")) {
            Remark(in, rest);
            continue;
        }
        const auto keyword = Capitals(Trimmed(TakeUntil(rest, "/")));
        if (keyword != "GOTO" && keyword != "FROM") {
            TakeMachiningValue(*in.pen.pathTool(), keyword, NextNumber(rest).value_or(0));
            continue;
        }
        const auto point = ReadPoint(rest);
        if (!point) return Refused(MessageUnreadable, lines.number());
        afterFrom = keyword == "FROM";
        if (afterFrom) StartFrom(in, *point);
        else GoTo(in, *point);
    }
    return {.records = in.pen.finish(), .remark = in.remark};
}

void ImportApt()
{
    constexpr int ofThisExtension = 10;
    ImportFile(".APT", ofThisExtension, ReadApt);
}
