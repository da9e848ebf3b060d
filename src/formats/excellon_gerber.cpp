#include "formats/excellon_gerber.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <vector>

#include "formats/format_text.h"
#include "formats/pen.h"
#include "store/object_properties.h"

namespace {

constexpr std::string_view HeadBegins = "M48";             // and ends with a percent sign, which stands before it in some files, too
constexpr int NoticeNoUnit = 6388, NoticeNumberFormat = 6389, NoticeMinus = 6390;

TImported RefusedPoints(int line) { return {.problem = GetProgramText(4707) + "\r\n" + Refused(4708, line).problem}; }

bool Holds(std::string_view text, std::string_view word) { return text.find(word) != std::string_view::npos; }

// Boards come with their tracks in files that look alike.
bool HoldsTracks(std::string_view text) { return Holds(text, "%FS") || Holds(text, "%MO") || Holds(text, "D01*"); }
TImported RefusedTracks() { return {.problem = GetProgramText(7850)}; }

bool IsZero(std::string_view digits) { return digits.find_first_of("123456789") == std::string_view::npos; }

std::string_view NextRun(std::string_view& line, std::string_view characters)
{
    TakeUntil(line, characters);
    return TakeWhile(line, characters);
}

int ReadTool(std::string_view& line) { return RoundedWithin(NumberOf(NextRun(line, Digits)).value_or(0), 0, INT16_MAX); }
int LayerOfTool(int tool) { return std::clamp(tool - 1, 0, HighestLayer); }

// What neither reader takes: slots, routed outlines, repeated holes and steps from hole to hole.
void NotePassedLine(TImportNotices& notices, std::string_view line, int number)
{
    if (line.starts_with("G91") || line == "ICI" || line.starts_with("ICI,ON")) notices.add(NoticeIncremental, line);
    else if (StartsWithOneOf(line, "GRYMN") && line.find_first_of("XY") != std::string_view::npos && !line.starts_with("M47")) notices.add(NoticeLines, number);
}

// Numbers count thousandths of a millimetre, or behind "INCH" ten thousandths of an inch. Files have other ways to say more.
class TExcellonUnit {
public:
    void take(std::string_view line);
    double lengthOf(std::string_view digits, double number, TImportNotices& notices) const;
    TImported::TUnit misread(bool drillsAreInches) const;

private:
    bool inches = false;
    std::string_view named;                   // the last line that named a unit
    std::string_view format;                  // that said how many digits are decimals
    size_t decimals = 0;
    bool leadingZeros = false;                // those at the end of a number may then be left out
};

void TExcellonUnit::take(std::string_view line)
{
    const bool setsUnit = line.starts_with("INCH") || line.starts_with("METRIC");
    if (setsUnit || line == "M71" || line == "M72") named = line;
    if (setsUnit) inches = line.front() == 'I', leadingZeros = Holds(line, "LZ");
    if (setsUnit && IsOneOf('.', line)) format = line, decimals = line.size() - line.find('.') - 1;
    if (line.starts_with(";FILE_FORMAT=")) format = line, decimals = line.back() - '0';
}

double TExcellonUnit::lengthOf(std::string_view digits, double number, TImportNotices& notices) const
{
    constexpr size_t allDigits = 6;
    if (named.empty()) notices.add(NoticeNoUnit, "0.001 mm");

    TakeWhile(digits, "+-");
    const bool shortened = digits.size() < allDigits && (leadingZeros || digits.front() == '0');
    if (!format.empty() && decimals != (inches ? 4 : 3)) notices.add(NoticeNumberFormat, format);
    else if (number != 0 && (shortened || digits.size() > allDigits)) notices.add(NoticeNumberFormat, digits);
    return number * (inches ? MillimetresPerInch / 10000 : 0.001);
}

TImported::TUnit TExcellonUnit::misread(bool drillsAreInches) const        // M71 and M72 alone don't change what the numbers count
{
    constexpr double tenThousandthOfInch = 2.54;           // in thousandths of a millimetre
    const bool countsInches = named.empty() ? drillsAreInches : named.starts_with("INCH") || named == "M72";
    if (countsInches == inches) return {};
    return {std::string(named), inches ? 1 / tenThousandthOfInch : tenThousandthOfInch};
}

double GerberLength(std::string_view digits)               // three of whole millimetres, then decimals
{
    constexpr size_t whole = 3, decimals = 4;
    return digits.size() <= whole ? 0 : NumberOf(std::string(digits.substr(0, whole + decimals)).insert(whole, ".")).value_or(0);
}

// The head of a file names its drills. Each hole gets the size of its own, whichever tool its layer has.
class TDrills {
public:
    void take(std::string_view lineOfHead);
    void choose(int tool) { chosen = sizes.contains(tool) ? tool : 0; }
    void drill(TPen& pen, TPenPoint hole) { pen.dot(hole), drilledBy.push_back(chosen); }
    void finish(TPen& pen, TImported& imported) const;
    bool areInches() const;

private:
    std::string_view unit;                    // the line that names it
    std::map<int, double> sizes;              // by the number of their tool
    int chosen = 0;
    std::vector<int> drilledBy;
};

void TDrills::take(std::string_view line)     // "T01F00S00C0.032"
{
    constexpr double widest = 100;
    if (line.starts_with("INCH") || line.starts_with("METRIC") || line == "M71" || line == "M72") unit = line;
    if (!line.starts_with('T')) return;
    const int tool = ReadTool(line);
    TakeUntil(line, "C");
    const double diameter = NextNumber(line).value_or(0);
    if (tool > 0 && tool <= HighestObjectNumber && diameter > 0 && diameter < widest) sizes[tool] = diameter;
}

bool TDrills::areInches() const
{
    constexpr double thinnest = 0.15;         // in millimetres: where no unit is named, sizes below are inches
    if (!unit.empty()) return unit.starts_with("INCH") || unit == "M72";
    return std::ranges::any_of(sizes, [](const auto& size) { return size.second < thinnest; });
}

void TDrills::finish(TPen& pen, TImported& imported) const
{
    constexpr double step = 0.05;             // of the drills that there are: inches are never quite theirs
    imported.records = pen.finish();
    for (const auto& [tool, size] : sizes) {
        const double diameter = std::max(std::round(size * (areInches() ? MillimetresPerInch : 1) / step), 1.0) * step;
        imported.properties += "#" + ObjectNumberText(tool) + "\r\n" + PropertyLine("BOHRUN", FixedNumber(diameter / 2, 3)) + "\r\n";
    }
    for (auto tool = drilledBy.begin(); auto& r : imported.records)
        if (r.kind == KindContour) r.z = ObjectNumberInZ(0, *tool++);
}

}  // namespace

TImported ReadExcellon(std::string_view text)
{
    if (HoldsTracks(text)) return RefusedTracks();
    TPen pen;
    TPenPoint hole;
    TExcellonUnit unit;
    TDrills drills;
    TImportNotices notices;
    bool inHeader = true;                     // where T describes a tool
    for (TLineReader lines(text); const auto next = lines.next();) {
        auto line = Trimmed(*next);
        if (line.starts_with('%') || line == HeadBegins) inHeader = line == HeadBegins;
        if (inHeader) drills.take(line);
        unit.take(line);
        if (line.starts_with('T'))
            if (const int tool = ReadTool(line); tool > 0 && !inHeader) pen.markLayer(LayerOfTool(tool)), drills.choose(tool);
        bool isHole = StartsWithOneOf(line, "XY");
        for (; StartsWithOneOf(line, "XY"); line = Trimmed(line)) {
            double& axis = line.front() == 'X' ? hole.x : hole.y;
            const auto digits = NextRun(line, NumberCharacters);
            if (IsOneOf('.', digits)) return RefusedPoints(lines.number());
            const auto number = NumberOf(digits);
            if (number) axis = unit.lengthOf(digits, *number, notices);
            else notices.add(NoticeNumberLeftOut, lines.number());
            isHole = isHole && number;
        }
        if (isHole) drills.drill(pen, hole);
        NotePassedLine(notices, line, lines.number());
    }
    TImported imported{.markersChooseLayers = true, .warning = notices.text(), .unit = unit.misread(drills.areInches())};
    drills.finish(pen, imported);
    return imported;
}

TImported ReadGerberDrill(std::string_view text)
{
    constexpr std::string_view characters = "0123456789.";
    if (HoldsTracks(text)) return RefusedTracks();
    TPen pen;
    TDrills drills;
    TImportNotices notices;
    pen.markLayer(0);
    bool inHeader = true;
    for (TLineReader lines(text); const auto next = lines.next();) {
        auto line = Trimmed(*next);
        if (line.starts_with("INCH") || line == "M72") notices.add(NoticeNotMillimetres, line);
        if (line == HeadBegins) inHeader = true;
        if (inHeader) drills.take(line);
        if (line.starts_with('%')) inHeader = false;
        else if (line.starts_with('T') && !inHeader) {
            const int tool = ReadTool(line);
            pen.markLayer(LayerOfTool(tool)), drills.choose(tool);
        } else if (line.starts_with('X')) {
            if (IsOneOf('.', line)) return RefusedPoints(lines.number());
            if (IsOneOf('-', line)) notices.add(NoticeMinus, lines.number());
            const auto x = NextRun(line, characters), y = NextRun(line, characters);
            const TPenPoint hole{GerberLength(x), GerberLength(y)};
            if (y.empty() || (hole.x == 0 && !IsZero(x)) || (hole.y == 0 && !IsZero(y))) notices.add(NoticeNumberAsZero, lines.number());
            drills.drill(pen, hole);
        }
        NotePassedLine(notices, line, lines.number());
    }
    TImported imported{.markersChooseLayers = true, .warning = notices.text()};
    drills.finish(pen, imported);
    return imported;
}

void ImportExcellonDrill()                    // the first tool's holes come to the current layer, as the tracks before them may fill the first ones
{
    ImportFile(".NCD", 0, [](std::string_view text) {
        auto imported = ReadExcellon(text);
        for (auto& r : imported.records)
            if (r.kind == KindLayer) r.x = float(std::min(int(r.x) + CurrentLayer, HighestLayer));
        return imported;
    });
}
void ImportGerberDrill() { ImportFile(".NCD", 0, ReadGerberDrill); }
