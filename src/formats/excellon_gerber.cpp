#include "formats/excellon_gerber.h"

#include <algorithm>

#include "formats/format_text.h"
#include "formats/pen.h"

namespace {

constexpr int NoticeNoUnit = 6388, NoticeNumberFormat = 6389, NoticeMinus = 6390, MessageTracks = 7350;

TImported RefusedPoints(int line) { return {.problem = GetProgramText(4707) + "\r\n" + Refused(4708, line).problem}; }

bool Holds(std::string_view text, std::string_view word) { return text.find(word) != std::string_view::npos; }

// Boards come with their tracks in files that look alike.
bool HoldsTracks(std::string_view text) { return Holds(text, "%FS") || Holds(text, "%MO") || Holds(text, "D01*"); }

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
    TImported::TUnit misread() const;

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

TImported::TUnit TExcellonUnit::misread() const            // M71 and M72 alone don't change what the numbers count
{
    constexpr double tenThousandthOfInch = 2.54;           // in thousandths of a millimetre
    const bool namesInches = named.starts_with("INCH") || named == "M72";
    if (named.empty() || namesInches == inches) return {};
    return {std::string(named), inches ? 1 / tenThousandthOfInch : tenThousandthOfInch};
}

double GerberLength(std::string_view digits)               // three of whole millimetres, then decimals
{
    constexpr size_t whole = 3, decimals = 4;
    return digits.size() <= whole ? 0 : NumberOf(std::string(digits.substr(0, whole + decimals)).insert(whole, ".")).value_or(0);
}

}  // namespace

TImported ReadExcellon(std::string_view text)
{
    if (HoldsTracks(text)) return Refused(MessageTracks);
    TPen pen;
    TPenPoint hole;
    TExcellonUnit unit;
    TImportNotices notices;
    bool inHeader = true;                     // where T describes a tool
    for (TLineReader lines(text); const auto next = lines.next();) {
        auto line = Trimmed(*next);
        if (line.starts_with('%')) inHeader = false;
        unit.take(line);
        if (line.starts_with('T'))
            if (const int tool = ReadTool(line); tool > 0 && !inHeader) pen.markLayer(LayerOfTool(tool));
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
        if (isHole) pen.dot(hole);
        NotePassedLine(notices, line, lines.number());
    }
    return {.records = pen.finish(), .markersChooseLayers = true, .warning = notices.text(), .unit = unit.misread()};
}

TImported ReadGerberDrill(std::string_view text)
{
    constexpr std::string_view characters = "0123456789.";
    if (HoldsTracks(text)) return Refused(MessageTracks);
    TPen pen;
    TImportNotices notices;
    pen.markLayer(0);
    bool inHeader = true;
    for (TLineReader lines(text); const auto next = lines.next();) {
        auto line = Trimmed(*next);
        if (line.starts_with("INCH") || line == "M72") notices.add(NoticeNotMillimetres, line);
        if (line.starts_with('%')) inHeader = false;
        else if (line.starts_with('T') && !inHeader) pen.markLayer(LayerOfTool(ReadTool(line)));
        else if (line.starts_with('X')) {
            if (IsOneOf('.', line)) return RefusedPoints(lines.number());
            if (IsOneOf('-', line)) notices.add(NoticeMinus, lines.number());
            const auto x = NextRun(line, characters), y = NextRun(line, characters);
            const TPenPoint hole{GerberLength(x), GerberLength(y)};
            if (y.empty() || (hole.x == 0 && !IsZero(x)) || (hole.y == 0 && !IsZero(y))) notices.add(NoticeNumberAsZero, lines.number());
            pen.dot(hole);
        }
        NotePassedLine(notices, line, lines.number());
    }
    return {.records = pen.finish(), .markersChooseLayers = true, .warning = notices.text()};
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
