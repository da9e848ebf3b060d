#include "formats/log/log_import.h"

#include <algorithm>
#include <utility>

#include "formats/format_text.h"
#include "formats/pen.h"
#include "store/tool_table.h"
#include "ui/vector_painter.h"

namespace {

constexpr std::string_view WordGaps = " \t=\x1A";
constexpr double MetresAMinute = 0.06;        // of a millimetre a second
constexpr int MostCurvePoints = 7;

struct TLogReader {
    std::string_view rest;                    // of the line
    double scale = 1;
    bool mirrored = false;
    TVectorRecord offset;

    TPen pen;
    TVectorRecord at;                         // in the file's units
    TVectorArray curve;                       // its start and the points that have come
    size_t curvePoints = 0;                   // that it will have behind its start
    TToolRecord tool;
    bool pathNeeded = false, otherFeed = false, failed = false, numberMissing = false;
};

std::string_view NextWord(std::string_view& line)
{
    TakeWhile(line, WordGaps);
    return TakeUntil(line, WordGaps);
}

double Number(TLogReader& in)
{
    const auto number = NextNumber(in.rest);
    in.numberMissing = in.numberMissing || !number;
    return number.value_or(0);
}

float NumberUpTo(TLogReader& in, double most, double factor = 1) { return float(std::clamp(Number(in) * factor, 0.0, most)); }

TPlanePoint Point(TLogReader& in)
{
    const double x = Number(in);
    return {x, Number(in)};
}

void ReadHeader(TLogReader& in, TLineReader& lines)
{
    while (const auto line = lines.next()) {
        in.rest = *line;
        const auto word = NextWord(in.rest);
        if (word == "}") return;
        if (word == "INFO" && NextWord(in.rest) == "MGCAD") in.mirrored = !in.mirrored;
        if (word == "SCALE") in.scale = 1000 / Number(in);
        if (word != "OFFSET") continue;
        const auto offset = Point(in);
        in.offset = RecordAt(offset, KindEmpty, Number(in));
    }
}

// --- drawing -------------------------------------------------------------------------------------

void Emit(TLogReader& in, const TVectorRecord& point)
{
    constexpr float madeByImport = 80;
    const bool otherFeed = std::exchange(in.otherFeed, false);
    if (std::exchange(in.pathNeeded, false)) in.pen.startPath(in.tool, madeByImport);
    else if (otherFeed && in.pen.pathTool()) in.pen.add({KindToolDepths, in.tool.VXY, in.tool.FEt, in.tool.Off});
    in.at = point;
    const auto place = Scaled(in.scale, in.mirrored ? -in.scale : in.scale)(PlaceOf(point) + PlaceOf(in.offset));
    const double z = point.z + in.offset.z;
    if (point.kind == KindContour) in.pen.moveTo(place);
    // The z of a contour's start would be taken for a mark: a line on the spot carries the depth.
    if (point.kind != KindContour || point.z != 0) in.pen.draw(place, point.kind == KindPoint ? KindPoint : KindLine, z);
}

void TakePoint(TLogReader& in, const TVectorRecord& point)
{
    if (in.curve.empty()) return Emit(in, point);
    in.curve.push_back(in.at = point);
    if (in.curve.size() <= in.curvePoints) return;
    const auto curve = std::exchange(in.curve, {});
    TVectorArray points;
    SplineToPoints(points, curve.front(), std::span(curve).subspan(1, curve.size() - 2), curve.back(), CurveDivisions);
    for (const auto& p : points) Emit(in, RecordAt(PlaceOf(p)));
}

template <uint8_t Kind>
void ReadAbsolute(TLogReader& in) { TakePoint(in, RecordAt(Point(in), Kind)); }

template <uint8_t Kind>
void ReadRelative(TLogReader& in) { TakePoint(in, RecordAt(PlaceOf(in.at) + Point(in), Kind)); }

template <uint8_t Kind>
void ReadPolar(TLogReader& in)
{
    const auto [length, degrees] = Point(in);
    TakePoint(in, RecordAt(PlaceOf(in.at) + Polar(length, degrees * Degree), Kind));
}

template <uint8_t Kind>
void ReadWithDepth(TLogReader& in)
{
    const auto place = Point(in);
    TakePoint(in, RecordAt(place, Kind, Number(in)));
}

void BeginCurve(TLogReader& in)
{
    const int points = RoundedWithin(Number(in), -1, MostCurvePoints + 1);
    in.failed = points < 0 || points > MostCurvePoints;
    in.curvePoints = points;
    in.curve.assign(points > 0 ? 1 : 0, in.at);
}

void DrawArc(TLogReader& in, const TArc& arc)
{
    if (std::abs(arc.radius) < SamePointDistance) return;
    const auto from = in.at;
    TVectorArray points;
    ArcToPoints(points, from, arc);
    for (const auto& p : points) Emit(in, RecordAt(PlaceOf(p), from.kind == KindLine || from.z != 0 ? KindLine : KindPoint, from.z));
}

template <int Turn>                           // 1 to the left
void ReadArcByDirection(TLogReader& in)
{
    const double radius = Number(in), direction = Number(in), sweep = Number(in);
    DrawArc(in, {radius, (direction - Turn * 90) * Degree, Turn * sweep * Degree});
}

template <bool CounterClockwise>
void ReadArcByCentre(TLogReader& in)
{
    const auto centre = Point(in), end = Point(in);
    DrawArc(in, ArcAbout(centre, PlaceOf(in.at), end, CounterClockwise));
}

void ReadCircle(TLogReader& in)
{
    const double radius = Number(in);
    const auto start = Point(in) + TPlanePoint{radius, 0};
    if (!SamePlace(start, PlaceOf(in.at))) Emit(in, RecordAt(start, KindContour));
    DrawArc(in, {radius, 0, 2 * Pi});
}

// --- machining -----------------------------------------------------------------------------------

void ReadToolNumber(TLogReader& in) { in.tool.WSt = uint16_t(RoundedWithin(Number(in), 0, 999)); }
void ReadFeed(TLogReader& in) { in.tool.VXY = NumberUpTo(in, 20, MetresAMinute), in.otherFeed = true; }
void ReadPlungeFeed(TLogReader& in) { in.tool.EVZ = NumberUpTo(in, 20, MetresAMinute); }
void ReadSpeed(TLogReader& in) { in.tool.Spd = NumberUpTo(in, 100000); }

void ReadToolValues(TLogReader& in)
{
    for (const auto read : {ReadToolNumber, ReadFeed, ReadPlungeFeed, ReadSpeed}) read(in);
}

void ReadToolShape(TLogReader& in)
{
    ReadToolNumber(in);
    in.tool.FrS = NumberUpTo(in, 100);
    in.tool.FWi = NumberUpTo(in, 179) / 2;
}

enum TPathChange { SamePath, NewPath };
struct TKeyword { std::string_view spellings[3]; void (*read)(TLogReader&); TPathChange path = SamePath; };
constexpr TKeyword Keywords[] = {
    {{"GE", "GEU"}, ReadAbsolute<KindPoint>},
    {{"GEO"}, ReadAbsolute<KindContour>},
    {{"GD", "GDU"}, ReadWithDepth<KindLine>},
    {{"GDO"}, ReadWithDepth<KindContour>},
    {{"GR", "GRU"}, ReadRelative<KindPoint>},
    {{"GRO"}, ReadRelative<KindContour>},
    {{"GW", "GWU"}, ReadPolar<KindPoint>},
    {{"GWO"}, ReadPolar<KindContour>},
    {{"KW", "KWP", "KWU"}, ReadArcByDirection<1>},
    {{"KWN"}, ReadArcByDirection<-1>},
    {{"KE", "KEP"}, ReadArcByCentre<false>},               // here P is the clockwise one
    {{"KEN"}, ReadArcByCentre<true>},
    {{"KV", "KVN", "KVP"}, ReadCircle},
    {{"EB"}, BeginCurve},
    {{"DF"}, [](TLogReader& in) { in.tool.ToolColor = uint16_t(LayerColor(RoundedWithin(Number(in), 0, LayerCount - 1))); }},
    {{"MAF"}, [](TLogReader& in) { in.tool.FEt = NumberUpTo(in, 1000); }, NewPath},
    {{"MAS"}, [](TLogReader& in) { in.tool.Off = NumberUpTo(in, 1000); }, NewPath},
    {{"MP"}, [](TLogReader& in) { in.tool.FEt = 0.001f; }},
    {{"MV"}, ReadFeed},
    {{"MVZ"}, ReadPlungeFeed},
    {{"MVS"}, ReadSpeed, NewPath},
    {{"WZ"}, ReadToolNumber, NewPath},
    {{"WV"}, ReadToolValues, NewPath},
    {{"WD"}, ReadToolShape, NewPath},
    {{">", "ENDOBJ"}, [](TLogReader&) {}},
};

const TKeyword* KeywordOf(std::string_view word)
{
    const auto* found = std::ranges::find_if(Keywords, [&](const TKeyword& k) { return std::ranges::count(k.spellings, word) > 0; });
    return found == std::end(Keywords) ? nullptr : found;
}

}  // namespace

TImported ReadLogFile(std::string_view text)
{
    TLogReader in;
    in.tool.FrText = "Torbelan";
    in.tool.FEt = ReadToolRecord(CurrentLayer).FEt;        // until the file names a depth
    in.tool.ToolColor = uint16_t(LayerColor(CurrentLayer));
    std::string remark;
    TImportNotices notices;
    TLineReader lines(text);
    ReadHeader(in, lines);
    while (const auto line = lines.next()) {
        in.rest = *line;
        const auto word = NextWord(in.rest);
        if (word.empty()) continue;
        in.numberMissing = false;
        if (const auto* keyword = KeywordOf(word)) {
            keyword->read(in);
            in.pathNeeded = in.pathNeeded || keyword->path == NewPath;
        } else {
            NoteUnknown(remark, word);
            notices.add(NoticeUnknownFunction, word);
        }
        if (in.numberMissing) notices.add(NoticeNumberAsZero, lines.number());
        if (in.failed) return Refused(MessageUnreadable, lines.number());
        if (in.pen.isFull()) return Refused(MessageTooMuchData);
    }
    return {.records = in.pen.finish(), .fault = in.curve.empty() ? "" : FaultAt(MessageIncomplete, lines.number()),
            .warning = notices.text(), .remark = remark};
}

void ImportLogFile() { ImportFile(".LOG", 0, ReadLogFile); }
