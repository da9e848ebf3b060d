#include "formats/hpgl/hpgl_import.h"

#include <algorithm>

#include "formats/format_text.h"
#include "formats/pen.h"
#include "formats/plotter_settings.h"
#include "formats/reading_progress.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"

namespace {

constexpr char Escape = 27, EndOfText = 3;
constexpr std::string_view Separators = ", \t\r\n";

struct THpglReader {
    std::string_view rest;
    double resolution;
    TPen pen = {};
    bool penDown = false, relative = false;
    double angleUnit = Degree;
    char labelEnd = EndOfText;
    int penNumber = 0;
    bool failed = false;                      // a number was missing: what follows would lie in the wrong place
    bool drawn = false, pageEnded = false;
    std::string remark = {};
    TImportNotices notices = {};
};

// --- parameters ----------------------------------------------------------------------------------

void Pass(THpglReader& in, size_t count) { in.rest.remove_prefix(std::min(count, in.rest.size())); }

void PassThrough(THpglReader& in, char end)
{
    TakeUntil(in.rest, {&end, 1});
    Pass(in, 1);
}

void PassParameters(THpglReader& in)
{
    while (!in.rest.empty() && !IsLetter(in.rest.front()) && in.rest.front() != Escape) {
        const bool quoted = in.rest.front() == '"';
        Pass(in, 1);
        if (quoted) PassThrough(in, '"');
    }
}

bool NumberFollows(THpglReader& in)
{
    TakeWhile(in.rest, Separators);
    return StartsWithOneOf(in.rest, NumberCharacters);
}

double ReadNumber(THpglReader& in)            // a sign separates, too: "10-20" are two
{
    const size_t length = NumberFollows(in) ? in.rest.find_first_not_of("0123456789.", 1) : 0;
    const auto number = NumberOf(in.rest.substr(0, length));
    Pass(in, length);
    in.failed = in.failed || !number;
    return number.value_or(0);
}

TPlanePoint ReadPoint(THpglReader& in, bool relative)
{
    const double x = ReadNumber(in), y = ReadNumber(in);
    return TPlanePoint{x, y} * in.resolution + (relative ? in.pen.at() : TPlanePoint{});
}

double ReadArcDensity(THpglReader& in)        // lines for each radian, from the angle that one may span
{
    constexpr double least = 12 / Pi, most = 80, degreesOfRadian = 52;     // a little finer than the file asks
    const double angle = NumberFollows(in) ? std::abs(ReadNumber(in)) : 0;
    return angle > 0 ? std::nearbyint(std::clamp(degreesOfRadian / angle, least, most)) : ArcResolution;
}

// --- commands ------------------------------------------------------------------------------------

void GoToPoint(THpglReader& in)
{
    const auto to = ReadPoint(in, in.relative);
    if (in.failed || !in.penDown) return in.pen.moveTo(to);
    constexpr int noticePages = 6395;
    if (in.pageEnded) in.notices.add(noticePages, "PG");
    in.pen.lineTo(to);
    in.drawn = true;
}

void SelectPen(THpglReader& in)               // pen 0 puts the last one away
{
    const int number = NumberFollows(in) ? RoundedWithin(ReadNumber(in), 0, INT16_MAX) : 0;
    if (number == 0 || number == in.penNumber) return;
    in.penNumber = number;
    in.pen.markLayer(number - 1);
}

void DrawCircle(THpglReader& in)
{
    const auto centre = in.pen.at();
    const double radius = ReadNumber(in) * in.resolution;
    const double density = ReadArcDensity(in);
    in.pen.moveTo(centre + TPlanePoint{radius, 0});
    if (!in.failed) in.pen.arc({radius, 0, 2 * Pi}, density);
    in.pen.moveTo(centre);
}

template <bool Relative>
void DrawArcAboutCentre(THpglReader& in)
{
    const auto fromCentre = in.pen.at() - ReadPoint(in, Relative);
    const double sweep = ReadNumber(in) * in.angleUnit, density = ReadArcDensity(in);
    if (!in.failed) in.pen.arc({Length(fromCentre), Direction(fromCentre), sweep}, density);
}

template <bool Relative>
void DrawArcThroughPoints(THpglReader& in)
{
    const auto by = ReadPoint(in, Relative), to = ReadPoint(in, Relative);
    const double density = ReadArcDensity(in);
    if (in.failed) return;
    if (const auto arc = ArcThrough(in.pen.at(), by, to)) in.pen.arc(*arc, density);
    else in.pen.lineTo(to);
}

template <bool Relative>
void DrawRectangle(THpglReader& in)
{
    const auto opposite = ReadPoint(in, Relative);
    if (in.failed) return;
    if (in.penDown) return in.pen.rectangle(in.pen.at(), opposite);
    NoteUnknown(in.remark, Relative ? "ER" : "EA");
    in.notices.add(NoticeElements, Relative ? "ER/RR" : "EA/RA");
}

void SetLabelEnd(THpglReader& in)
{
    in.labelEnd = in.rest.empty() || in.rest.front() == ';' ? EndOfText : in.rest.front();
    Pass(in, 1);
    PassParameters(in);
}

void PassComment(THpglReader& in)             // not everybody puts it in quotes
{
    TakeWhile(in.rest, Separators);
    if (in.rest.starts_with('"')) PassParameters(in);
    else PassThrough(in, ';');
}

void UseHundredths(THpglReader& in)
{
    in.angleUnit = Degree / 100;
    PassParameters(in);
}

void BeginAnew(THpglReader& in)                // plots are often put one behind the other
{
    in.penDown = in.relative = false;
    PassParameters(in);
}

void EndPage(THpglReader& in)
{
    in.pageEnded = in.drawn;
    PassParameters(in);
}

enum TNoting { Quiet, Noted };
struct TCommand { std::string_view mnemonics; void (*run)(THpglReader&); TNoting noting = Quiet; };
constexpr TCommand Commands[] = {
    {"PDD ", [](THpglReader& in) { in.penDown = true; }},          // single letters are those of older plotters
    {"PUU ", [](THpglReader& in) { in.penDown = false; }},
    {"PAA ", [](THpglReader& in) { in.relative = false; }},
    {"PR", [](THpglReader& in) { in.relative = true; }},
    {"SP", SelectPen},
    {"CI", DrawCircle},
    {"AA", DrawArcAboutCentre<false>},
    {"AR", DrawArcAboutCentre<true>},
    {"AT", DrawArcThroughPoints<false>},
    {"RT", DrawArcThroughPoints<true>},
    {"EARA", DrawRectangle<false>},
    {"ERRR", DrawRectangle<true>},
    {"TA", UseHundredths},
    {"IN", BeginAnew},
    {"DFVSIPIR", PassParameters},
    {"CO", PassComment},
    {"SMFNFO", [](THpglReader& in) { Pass(in, 1); }},
    {"PG", EndPage, Noted},
    {"DT", SetLabelEnd, Noted},
    {"LBBL", [](THpglReader& in) { PassThrough(in, in.labelEnd); }, Noted},
    {"PEUP", [](THpglReader& in) { PassThrough(in, ';'); }, Noted},
};
constexpr TCommand OtherCommand{"", PassParameters, Noted};

// Commands that are passed over although they change the picture. Some do so only with a number other than 0.
struct TLoss { std::string_view mnemonics; TImportNotice notice; bool needsNumber = false; };
constexpr TLoss Losses[] = {
    {"SC", NoticeScaling, true},
    {"ROIW", NoticePlacement, true},
    {"LT", NoticeDashes, true},
    {"LBPB", NoticeTexts},
    {"PEEWWGEPFPBZBR", NoticeElements},       // packed lines, wedges, polygons, curves
};

template <class TRow, size_t N>
const TRow* RowOf(const TRow (&rows)[N], std::string_view mnemonic)
{
    for (const auto& row : rows)
        for (size_t at = 0; at < row.mnemonics.size(); at += 2)
            if (row.mnemonics.substr(at, 2) == mnemonic) return &row;
    return nullptr;
}

void NoteHpglCommand(THpglReader& in, std::string_view mnemonic, std::string_view parameters)
{
    NoteUnknown(in.remark, mnemonic);
    const auto* loss = RowOf(Losses, mnemonic);
    if (loss && (!loss->needsNumber || parameters.find_first_of("123456789") != std::string_view::npos)) in.notices.add(loss->notice, mnemonic);
}

void RunCommand(THpglReader& in)
{
    const auto mnemonic = Capitals(in.rest.substr(0, 2));
    Pass(in, 2);
    const auto before = in.rest;
    const auto* known = RowOf(Commands, mnemonic);
    const auto& command = known ? *known : OtherCommand;
    command.run(in);
    if (command.noting == Noted && std::ranges::all_of(mnemonic, IsLetter)) NoteHpglCommand(in, mnemonic, before.substr(0, before.size() - in.rest.size()));
}

std::string FaultOf(std::string_view text, std::string_view spot)
{
    constexpr size_t longest = 20;            // many plots are a single line
    const auto line = std::ranges::count(text.substr(0, text.size() - spot.size()), '\n') + 1;
    return FaultAt(MessageImpossible, int(line), TakeUntil(spot, "\r\n").substr(0, longest));
}

// What follows an escape is meant for the plotter's port, or for the printer around the plotter.
void PassDeviceControl(THpglReader& in)
{
    Pass(in, 1);
    if (!TakePrefix(in.rest, ".")) {
        TakeUntil(in.rest, "ABCDEFGHIJKLMNOPQRSTUVWXYZ");
        Pass(in, 1);
    } else if (StartsWithOneOf(in.rest, "@HIMN")) {
        in.failed = in.rest.find(':') == std::string_view::npos;
        PassThrough(in, ':');
    } else {
        Pass(in, 1);
    }
}

}  // namespace

TImported ReadHpgl(std::string_view text, double resolution)
{
    THpglReader in{text, resolution};
    auto spot = text;
    for (size_t step = 0; !in.rest.empty() && !in.failed && !in.pen.isFull() && ReadingGoesOn(step, in.rest); step++) {
        spot = in.rest;
        const char next = in.rest.front();
        if (IsOneOf(next, NumberCharacters)) GoToPoint(in);
        else if (IsLetter(next)) RunCommand(in);
        else if (next == Escape) PassDeviceControl(in);
        else if (TakePrefix(in.rest, "@PJL")) PassThrough(in, '\n');
        else Pass(in, 1);
    }
    return {.records = in.pen.finish(), .markersChooseLayers = true, .fault = in.failed ? FaultOf(text, spot) : "",
            .warning = in.notices.text(), .remark = in.remark};
}

void ImportHpgl()
{
    constexpr int plotFiles = 19;
    ImportFile("", plotFiles, [](std::string_view text) { return ReadHpgl(text, GetParam(PlotterBlock).Resolution); });
}
