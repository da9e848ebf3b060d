#include "formats/excellon_gerber.h"

#include <algorithm>

#include "formats/format_text.h"
#include "formats/pen.h"

namespace {

TImported RefusedNumber(std::string_view number, int line)
{
    return IsOneOf('.', number) ? Refused(TextLines({4707, 4708}), line) : Refused(MessageUnreadable, line);
}

std::string_view NextRun(std::string_view& line, std::string_view characters)
{
    TakeUntil(line, characters);
    return TakeWhile(line, characters);
}

int ReadTool(std::string_view& line) { return RoundedWithin(NumberOf(NextRun(line, Digits)).value_or(0), 0, INT16_MAX); }
int LayerOfTool(int tool) { return std::clamp(tool - 1, 0, HighestLayer); }

std::optional<double> GerberLength(std::string_view digits)        // three of whole millimetres, then decimals
{
    constexpr size_t whole = 3, decimals = 4;
    if (digits.empty()) return 0;
    if (digits.size() < whole || IsOneOf('.', digits)) return std::nullopt;
    return NumberOf(std::string(digits.substr(0, whole + decimals)).insert(whole, ".") + '0');
}

}  // namespace

TImported ReadExcellon(std::string_view text)
{
    constexpr double metricUnit = 0.001, inchUnit = MillimetresPerInch / 10000;
    TPen pen;
    TPenPoint hole;
    double unit = metricUnit;
    bool inHeader = true;                     // where T describes a tool
    for (TLineReader lines(text); const auto next = lines.next();) {
        auto line = Trimmed(*next);
        if (line.starts_with('%')) inHeader = false;
        if (line.starts_with("INCH")) unit = inchUnit;
        if (line.starts_with("METRIC")) unit = metricUnit;
        if (line.starts_with('T'))
            if (const int tool = ReadTool(line); tool > 0 && !inHeader) pen.markLayer(LayerOfTool(tool));
        if (!StartsWithOneOf(line, "XY")) continue;
        for (; StartsWithOneOf(line, "XY"); line = Trimmed(line)) {
            double& axis = line.front() == 'X' ? hole.x : hole.y;
            const auto digits = NextRun(line, NumberCharacters);
            const auto number = NumberOf(digits);
            if (!number || IsOneOf('.', digits)) return RefusedNumber(digits, lines.number());
            axis = *number * unit;
        }
        pen.dot(hole);
    }
    return {.records = pen.finish()};
}

TImported ReadGerberDrill(std::string_view text)
{
    constexpr std::string_view characters = "0123456789.";
    TPen pen;
    pen.markLayer(0);
    bool inHeader = true;
    for (TLineReader lines(text); const auto next = lines.next();) {
        auto line = Trimmed(*next);
        if (line.starts_with('%')) inHeader = false;
        else if (line.starts_with('T') && !inHeader) pen.markLayer(LayerOfTool(ReadTool(line)));
        else if (line.starts_with('X')) {
            const auto x = GerberLength(NextRun(line, characters)), y = GerberLength(NextRun(line, characters));
            if (!x || !y) return RefusedNumber(*next, lines.number());
            pen.dot({*x, *y});
        }
    }
    return {.records = pen.finish(), .markersChooseLayers = true};
}

void ImportExcellonDrill() { ImportFile(".NCD", 0, ReadExcellon); }
void ImportGerberDrill() { ImportFile(".NCD", 0, ReadGerberDrill); }
