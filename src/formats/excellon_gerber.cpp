#include "formats/excellon_gerber.h"

#include <algorithm>
#include <map>
#include <utility>

#include "formats/format_text.h"
#include "formats/pen.h"

namespace {

constexpr int NoticeNoUnit = 6388, NoticeNumberFormat = 6389, NoticeMinus = 6390, MessageTracks = 7350;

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

// Who writes decimal points leaves them out only where a number is whole: all of the file's numbers stand as they are.
bool HasDecimalPoints(std::string_view text)
{
    for (TLineReader lines(text); const auto line = lines.next();) {
        auto hole = Trimmed(*line);
        if (hole.starts_with('T')) TakeUntil(hole, "XY");  // a hole may follow its tool
        if (StartsWithOneOf(hole, "XY") && IsOneOf('.', hole)) return true;
    }
    return false;
}

bool NamesInches(std::string_view line) { return line.starts_with("INCH") || line == "M72"; }

// Each tool that drills gets a layer, as far apart as their numbers are.
TVectorArray WithToolsInLayers(TVectorArray records, int firstLayer, float firstTool, TImportNotices& notices)
{
    std::map<int, float> cameFrom;
    for (auto& r : records) {
        if (r.kind != KindLayer) continue;
        const int layer = std::clamp(firstLayer + int(r.x - firstTool), 0, HighestLayer);
        if (cameFrom.try_emplace(layer, +r.x).first->second != r.x) notices.add(NoticeMergedLayers);
        r.x = float(layer);
    }
    return records;
}

void NoteTool(TImportNotices& notices, std::string_view line)        // with its size: the user has to give each layer its drill
{
    if (line.starts_with('T') && StartsWithOneOf(line.substr(1), Digits) && IsOneOf('C', line)) notices.add(NoticeTools, line);
}

// What neither reader takes: slots, routed outlines, repeated holes and steps from hole to hole.
void NotePassedLine(TImportNotices& notices, std::string_view line, int number)
{
    if (line.starts_with("G91") || line == "ICI" || line.starts_with("ICI,ON")) notices.add(NoticeIncremental, line);
    else if (StartsWithOneOf(line, "GRYMN") && line.find_first_of("XY") != std::string_view::npos && !line.starts_with("M47")) notices.add(NoticeLines, number);
}

// Whole numbers count thousandths of a millimetre, or behind "INCH" ten thousandths of an inch. Files have other ways to say more.
class TExcellonUnit {
public:
    explicit TExcellonUnit(bool withPoints) : hasPoints(withPoints) {}
    void take(std::string_view line);
    double lengthOf(std::string_view digits, double number, TImportNotices& notices) const;
    TImported::TUnit misread() const;

private:
    const bool hasPoints;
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
    if (named.empty()) notices.add(NoticeNoUnit, hasPoints ? "1 mm" : "0.001 mm");
    if (hasPoints) return number * (NamesInches(named) ? MillimetresPerInch : 1);

    TakeWhile(digits, "+-");
    const bool shortened = digits.size() < allDigits && (leadingZeros || digits.front() == '0');
    if (!format.empty() && decimals != (inches ? 4 : 3)) notices.add(NoticeNumberFormat, format);
    else if (number != 0 && (shortened || digits.size() > allDigits)) notices.add(NoticeNumberFormat, digits);
    return number * (inches ? MillimetresPerInch / 10000 : 0.001);
}

TImported::TUnit TExcellonUnit::misread() const            // M71 and M72 alone don't change what the numbers count
{
    constexpr double tenThousandthOfInch = 2.54;           // in thousandths of a millimetre
    if (hasPoints || named.empty() || NamesInches(named) == inches) return {};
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
    TPlanePoint hole;
    TExcellonUnit unit(HasDecimalPoints(text));
    TImportNotices notices;
    bool inHeader = true;                     // where T describes a tool
    int tool = 0, drilling = 0, first = INT16_MAX;
    for (TLineReader lines(text); const auto next = lines.next();) {
        auto line = Trimmed(*next);
        if (line.starts_with('%')) inHeader = false;
        NoteTool(notices, line);
        unit.take(line);
        if (line.starts_with('T'))
            if (const int chosen = ReadTool(line); chosen > 0 && !inHeader) tool = chosen;
        bool isHole = StartsWithOneOf(line, "XY");
        for (; StartsWithOneOf(line, "XY"); line = Trimmed(line)) {
            double& axis = line.front() == 'X' ? hole.x : hole.y;
            const auto digits = NextRun(line, NumberCharacters);
            const auto number = NumberOf(digits);
            if (number) axis = unit.lengthOf(digits, *number, notices);
            else notices.add(NoticeNumberLeftOut, lines.number());
            isHole = isHole && number;
        }
        if (isHole && std::exchange(drilling, tool) != tool) pen.markLayer(tool), first = std::min(first, tool);
        if (isHole) pen.dot(hole);
        NotePassedLine(notices, line, lines.number());
    }
    auto records = WithToolsInLayers(pen.finish(), CurrentLayer, float(first), notices);     // the tracks before them may fill the first layers
    return {.records = std::move(records), .markersChooseLayers = true, .warning = notices.text(), .unit = unit.misread()};
}

TImported ReadGerberDrill(std::string_view text)
{
    if (HoldsTracks(text)) return Refused(MessageTracks);
    const bool hasPoints = HasDecimalPoints(text);
    const auto characters = hasPoints ? NumberCharacters : Digits;
    double unit = 1;
    const auto lengthOf = [&](std::string_view digits) { return hasPoints ? NumberOf(digits).value_or(0) * unit : GerberLength(digits); };
    TPen pen;
    TImportNotices notices;
    bool inHeader = true;
    int tool = 1, drilling = 0;
    for (TLineReader lines(text); const auto next = lines.next();) {
        auto line = Trimmed(*next);
        NoteTool(notices, line);
        if (NamesInches(line) && !hasPoints) notices.add(NoticeNotMillimetres, line);
        if (NamesInches(line)) unit = MillimetresPerInch;
        if (line.starts_with('%')) inHeader = false;
        else if (line.starts_with('T') && !inHeader) tool = std::max(ReadTool(line), 1);
        else if (line.starts_with('X')) {
            if (IsOneOf('-', line) && !hasPoints) notices.add(NoticeMinus, lines.number());
            const auto x = NextRun(line, characters), y = NextRun(line, characters);
            const TPlanePoint hole{lengthOf(x), lengthOf(y)};
            if (y.empty() || (hole.x == 0 && !IsZero(x)) || (hole.y == 0 && !IsZero(y))) notices.add(NoticeNumberAsZero, lines.number());
            if (std::exchange(drilling, tool) != tool) pen.markLayer(tool);
            pen.dot(hole);
        }
        NotePassedLine(notices, line, lines.number());
    }
    auto records = WithToolsInLayers(pen.finish(), 0, 1, notices);
    return {.records = std::move(records), .markersChooseLayers = true, .warning = notices.text()};
}

void ImportExcellonDrill() { ImportFile(".NCD", 0, ReadExcellon); }
void ImportGerberDrill() { ImportFile(".NCD", 0, ReadGerberDrill); }
