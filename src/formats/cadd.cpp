#include "formats/cadd.h"

#include <algorithm>
#include <span>
#include <utility>

#include "formats/exported.h"
#include "formats/format_text.h"
#include "formats/pen.h"

// --- reading -------------------------------------------------------------------------------------

namespace {

using TPoints = std::span<const TPlanePoint>;

void DrawDot(TPen& pen, TPoints p) { pen.dot(p[0]); }

void DrawLine(TPen& pen, TPoints p)
{
    pen.continueAt(p[0]);
    pen.lineTo(p[1]);
}

void DrawCircle(TPen& pen, TPoints p)         // from the ends of a diameter
{
    const double radius = Length(p[1] - p[0]) / 2;
    pen.moveTo((p[0] + p[1]) * 0.5 + TPlanePoint{radius, 0});
    pen.arc({radius, 0, 2 * Pi}, ArcResolution);
}

void DrawArc(TPen& pen, TPoints p)
{
    const auto arc = ArcThrough(p[0], p[1], p[2]);
    if (!arc) return;
    pen.continueAt(p[0]);
    pen.arc(*arc, ArcResolution);
}

struct TCommand { std::string_view letters; size_t points; void (*draw)(TPen&, TPoints); };
constexpr TCommand Commands[] = {{"PO", 1, DrawDot}, {"LI", 2, DrawLine}, {"C2", 2, DrawCircle}, {"A3", 3, DrawArc}};

std::optional<std::vector<TPlanePoint>> ReadPoints(std::string_view restOfLine, TLineReader& lines, size_t count)
{
    std::vector<TPlanePoint> points;
    while (points.size() < count) {
        if (!points.empty()) restOfLine = lines.next().value_or("");
        const auto numbers = NextNumbers<2>(restOfLine);
        if (!numbers) return std::nullopt;
        points.push_back({(*numbers)[0], (*numbers)[1]});
    }
    return points;
}

void NotePassedCommand(TImportNotices& notices, std::string_view letters, std::string_view rest)
{
    constexpr std::string_view modes[] = {"UN", "OD", "YC", "LC", "LT", "LW", "PU", "RB", "OR", "TS"};      // and colours
    if (letters.size() < 2 || !IsLetter(letters.front())) return;
    if (letters == "UN" && !IsOneOf('M', Capitals(rest))) notices.add(NoticeNotMillimetres, "UN" + std::string(rest));
    if (std::ranges::count(modes, letters) == 0) notices.add(NoticeElements, letters);
}

}  // namespace

TImported ReadGenericCaddMacro(std::string_view text)
{
    TPen pen;
    TImportNotices notices;
    std::string fault;
    for (TLineReader lines(text); const auto line = fault.empty() ? lines.next() : std::nullopt;) {
        const auto letters = Capitals(line->substr(0, 2));
        const auto rest = line->substr(letters.size());
        const auto* command = std::ranges::find(Commands, letters, &TCommand::letters);
        if (command == std::end(Commands)) NotePassedCommand(notices, letters, rest);
        else if (const auto points = ReadPoints(rest, lines, command->points)) command->draw(pen, *points);
        else fault = FaultAt(MessageUnreadable, lines.number());
        if (pen.isFull()) return Refused(MessageTooMuchData);
    }
    return {.records = pen.finish(), .fault = fault, .warning = notices.text()};
}

void ImportGenericCaddMacro() { ImportFile(".MCR", 0, ReadGenericCaddMacro); }

// --- writing -------------------------------------------------------------------------------------

namespace {

constexpr std::string_view Opening[] = {"UN,M;", "OD,--,RB,--,MO,OR,--,TS,J,L,!;", "YC,  0;", "LC, 15;", "LT,  0;", "LW,  0;"};
constexpr std::string_view Closing[] = {"PU;", "RB,++;", "OD,++;", "OR,--;", "TS,J,L,!;", "UN,M;"};
constexpr int HighestCaddLayer = 199;

std::string PointText(TPlanePoint p) { return ShortNumbers({p.x, p.y}, ", ") + ';'; }

}  // namespace

std::string WriteGenericCaddMacro(const TVectorArray& records)
{
    std::string text;
    TPlanePoint at;
    int layer = 0;
    for (const auto line : Opening) AddLine(text, line);
    for (const auto& r : records) {
        if (r.kind == KindContour) {
            at = PlaceOf(r);
        } else if (IsLineTo(r)) {
            AddLine(text, "LI, " + PointText(std::exchange(at, PlaceOf(r))));
            AddLine(text, "    " + PointText(at));
        } else if (r.kind == KindLayer) {
            const int number = RoundedWithin(r.x, 0, HighestCaddLayer);
            if (std::exchange(layer, number) != number) AddLine(text, "YC,  " + std::to_string(number) + ';');
        }
    }
    for (const auto line : Closing) AddLine(text, line);
    return text;
}

void ExportGenericCaddMacro(std::string_view file) { ExportFile(file, ".MCR", WriteGenericCaddMacro, LayersByNumber); }
