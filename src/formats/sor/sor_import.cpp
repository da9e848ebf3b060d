#include "formats/sor/sor_import.h"

#include <algorithm>
#include <map>
#include <utility>

#include "formats/format_text.h"
#include "formats/reading_progress.h"
#include "formats/sor/sor_pen.h"
#include "platform/files.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"

namespace {

enum TSorMessage { BadNesting = 6400, TooManySubprograms, NoMain, NoNumber, BadNumber, BadRounding };
constexpr size_t MostSubprograms = 1000, LongestName = 8;
constexpr int DeepestCall = 50;
constexpr size_t MostRepeatedStatements = 2'000'000;       // calls within calls multiply

struct TSorRun {
    std::vector<std::string_view> lines;
    std::map<std::string_view, size_t> subprograms;        // the line that names each
    TSorPen pen;
    size_t line = 0, statementsRun = 0;
    std::string_view rest;                    // of that line
    int depth = 0;
    std::string problem, remark;
    TImportNotices notices;
};

void Stop(TSorRun& run, int message)
{
    if (run.problem.empty()) run.problem = Refused(message, int(run.line) + 1).problem;
}

void PassOver(TSorRun& run, std::string_view word)
{
    NoteUnknown(run.remark, word);
    run.notices.add(NoticeLines, int(run.line) + 1);
}

// --- the words of a line -------------------------------------------------------------------------

std::string BeginLine(TSorRun& run, size_t line)           // returns its keyword
{
    run.line = line;
    run.rest = run.lines[line].substr(0, run.lines[line].find(';'));
    return Capitals(TakeUntil(run.rest, " \t"));
}

std::string_view ReadName(TSorRun& run)
{
    TakeWhile(run.rest, " \t");
    return TakeWhile(run.rest, "0123456789_ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz").substr(0, LongestName);
}

double ReadNumber(TSorRun& run, bool needed = true)
{
    constexpr std::string_view characters = "0123456789+-.,";      // a comma is a decimal sign
    TakeUntil(run.rest, characters);
    const auto text = TakeWhile(run.rest, characters);
    const auto number = NumberOf(text);
    if (!number && (needed || !text.empty())) Stop(run, text.empty() ? NoNumber : BadNumber);
    return number.value_or(0);
}

TPlanePoint ReadPoint(TSorRun& run)
{
    const double x = ReadNumber(run);
    return {x, ReadNumber(run)};
}

TArc ReadArc(TSorRun& run)
{
    const double start = ReadNumber(run) * Degree, sweep = ReadNumber(run) * Degree;
    return {ReadNumber(run), start, sweep};
}

// --- statements ----------------------------------------------------------------------------------

void DrawRectangle(TSorRun& run, bool bySize)
{
    const auto corner = ReadPoint(run), opposite = ReadPoint(run) + (bySize ? corner : TPlanePoint{});
    run.pen.moveTo(corner);
    for (const TPlanePoint next : {{opposite.x, corner.y}, opposite, {corner.x, opposite.y}, corner}) run.pen.lineTo(next);
}

void DrawDot(TSorRun& run)
{
    run.pen.moveTo(ReadPoint(run));
    run.pen.lineTo(run.pen.at());
}

void DrawWithHeight(TSorRun& run)
{
    const auto to = ReadPoint(run);
    run.pen.lineWithDepthTo(to, -ReadNumber(run));
}

void DrawArcFromHere(TSorRun& run)
{
    const auto arc = ReadArc(run);
    run.pen.arcAbout(run.pen.at() - Polar(arc.radius, arc.start), arc);
}

void DrawArcAboutCentre(TSorRun& run)
{
    const auto arc = ReadArc(run);
    run.pen.arcAbout(ReadPoint(run), arc);
}

void DrawArcToPoint(TSorRun& run)
{
    const auto centre = ReadPoint(run);
    const double radius = ReadNumber(run);
    const auto end = ReadPoint(run);
    const auto direction = Trimmed(run.rest);
    if (direction.empty()) return Stop(run, MessageIncomplete);
    const auto arc = ArcAbout(centre, run.pen.at(), end, direction.front() == '+');
    run.pen.arcAbout(centre, {radius, arc.start, arc.sweep});
}

void DrawArcThroughPoints(TSorRun& run)
{
    const auto from = ReadPoint(run), by = ReadPoint(run), to = ReadPoint(run);
    const auto arc = ArcThrough(from, by, to);
    if (!arc) return;
    if (!SamePlace(from, run.pen.at())) run.pen.moveTo(from);
    run.pen.arcAbout(from - Polar(arc->radius, arc->start), *arc);
}

void RunSubprogram(TSorRun& run, size_t firstLine);

double ReadFactor(TSorRun& run)
{
    const double factor = ReadNumber(run, false);
    return factor >= 0.0001 && factor <= 10000 ? factor : 1;
}

// Each run has its origin where the one before it has ended.
void CallSubprogram(TSorRun& run)
{
    const auto name = ReadName(run);
    const auto called = run.subprograms.find(name);
    if (called == run.subprograms.end() || name == "MAIN") return PassOver(run, name);
    double scale = ReadFactor(run);
    const double growth = ReadFactor(run);
    double angle = ReadNumber(run, false) * Degree;
    const double turn = ReadNumber(run, false) * Degree;
    const auto axes = ReadName(run);
    const auto mirror = Scaled(IsOneOf('X', axes) ? -1 : 1, IsOneOf('Y', axes) ? -1 : 1);
    const int repeats = RoundedWithin(ReadNumber(run, false), -1, INT32_MAX - 1);

    const auto caller = run.pen.placement;
    auto origin = run.pen.at();
    for (int i = 0; i <= repeats && run.problem.empty(); i++, scale *= growth, angle += turn) {
        const auto placed = Scaled(scale, scale).then(Turned(angle)).then(mirror).then(Moved(origin));
        run.pen.goOnFrom(run.pen.at());
        run.pen.placement = placed.then(caller);
        RunSubprogram(run, called->second);
        origin = placed(run.pen.at());
    }
    run.pen.goOnFrom(origin);
    run.pen.placement = caller;
}

struct TStatement { std::string_view keyword; void (*run)(TSorRun&) = [](TSorRun&) {}; };
constexpr TStatement Statements[] = {
    {"D", [](TSorRun& run) { run.pen.lineTo(ReadPoint(run)); }},
    {"DR", [](TSorRun& run) { run.pen.lineTo(run.pen.at() + ReadPoint(run)); }},
    {"M", [](TSorRun& run) { run.pen.moveTo(ReadPoint(run)); }},
    {"MR", [](TSorRun& run) { run.pen.moveTo(run.pen.at() + ReadPoint(run)); }},
    {"D3A", DrawWithHeight},
    {"PIK", DrawDot},
    {"RQ", [](TSorRun& run) { DrawRectangle(run, true); }},
    {"RQA", [](TSorRun& run) { DrawRectangle(run, false); }},
    {"R", [](TSorRun& run) { run.pen.roundNextCorner(ReadNumber(run)); }},
    {"O", DrawArcToPoint},
    {"OB", DrawArcFromHere},
    {"OBM", DrawArcAboutCentre},
    {"OK", [](TSorRun& run) { run.pen.arcAbout(run.pen.at(), {ReadNumber(run), 0, 2 * Pi}); }},
    {"OP", DrawArcThroughPoints},
    {"WZ", [](TSorRun& run) { run.pen.markLayer(WrappedLayer(RoundedWithin(ReadNumber(run), 1, INT16_MAX) - 1)); }},
    {"CALL", CallSubprogram},
    {"PR"}, {"RA"}, {"RE"}, {""},
};

// --- the program ---------------------------------------------------------------------------------

void RunSubprogram(TSorRun& run, size_t firstLine)
{
    if (++run.depth > DeepestCall) Stop(run, BadNesting);
    for (size_t line = firstLine; line < run.lines.size() && run.problem.empty(); line++) {
        const auto keyword = BeginLine(run, line);
        if (keyword == "END") break;
        const auto* statement = std::ranges::find(Statements, keyword, &TStatement::keyword);
        if (statement != std::end(Statements)) statement->run(run);
        else PassOver(run, keyword);
        if (run.pen.roundingFailed) Stop(run, BadRounding);
        if (++run.statementsRun > run.lines.size() + MostRepeatedStatements || run.pen.isFull()) Stop(run, MessageTooMuchData);
        if (!ReadingGoesOn(run.statementsRun)) Stop(run, MessageImpossible);
    }
    run.depth--;
}

void FindSubprograms(TSorRun& run)
{
    bool open = false;
    for (size_t line = 0; line < run.lines.size() && run.problem.empty(); line++) {
        const auto keyword = BeginLine(run, line);
        if (keyword == "END") open = false;
        if (keyword != "PR") continue;
        if (std::exchange(open, true)) Stop(run, BadNesting);
        if (run.subprograms.size() >= MostSubprograms) Stop(run, TooManySubprograms);
        run.subprograms.try_emplace(ReadName(run), line);
    }
}

}  // namespace

TImported RunSorProgram(std::string_view text)
{
    constexpr size_t longestLine = 255;
    TSorRun run;
    for (TLineReader lines(text); const auto line = lines.next();) run.lines.push_back(line->substr(0, longestLine));
    FindSubprograms(run);
    if (run.problem.empty() && !run.subprograms.contains("MAIN")) return Refused(NoMain);
    RunSubprogram(run, run.subprograms["MAIN"]);
    if (!run.problem.empty()) return {.problem = run.problem};
    return {.records = run.pen.finish(), .markersChooseLayers = true, .warning = run.notices.text(), .remark = run.remark,
            .depthsFromSafeHeight = true};
}

void ImportSorProgram()
{
    constexpr int sorFiles = 20;
    ImportFile("", sorFiles, RunSorProgram, EscKeepsNothing);
}

bool WriteSorThumbnailVectors(std::string_view program, std::string_view vectorFile)
{
    std::string text;
    if (ReadAll(program, text) != StatusDone) return false;
    const auto imported = RunSorProgram(text);
    return ImportProblem(imported).empty() && WriteVectorFile(vectorFile, imported.records);
}
