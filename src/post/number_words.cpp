#include "post/number_words.h"

#include <algorithm>
#include <cmath>

namespace {

struct TNumberFormat {
    TDialects dialects;
    int decimals = 3;
    int kept = 0;                              // decimals that stay although they are zero
    std::string_view whole = "";               // behind a whole number that keeps no decimals
    double unit = 1;                           // millimetres
    bool signs = false;                        // a plus as well
};

constexpr double Inch = 25.4, Micrometre = 0.001;

constexpr auto NumberFormats = ByDialect<TNumberFormat>({
    {.dialects = {9, 106}, .decimals = 0, .unit = Micrometre},
    {.dialects = {23, 126}, .kept = 1},
    {.dialects = {25, 45, 81, 113, 120}, .decimals = 4, .whole = "."},
    {.dialects = {26}, .decimals = 4, .kept = 1},
    {.dialects = {31}, .decimals = 2, .kept = 2},
    {.dialects = {80}, .decimals = 4, .unit = Inch},
    {.dialects = {87}, .decimals = 0, .unit = Micrometre, .signs = true},
    {.dialects = {4, 27, 28, 30, 32, 33, 38, 43, 60, 61, 84, 89, 90, 104, 116}, .whole = "."},
    {.dialects = {42, 118}, .whole = ".0"},
    {.dialects = Others},
});

constexpr int PowersOfTen[] = {1, 10, 100, 1000, 10000};
constexpr double LargestNumber = 1e9;          // far beyond any machine

struct TResolution {
    TDialects dialects;
    int steps;                                 // a millimetre
};
constexpr auto Resolutions = ByDialect<TResolution>({
    {{25, 26, 45, 80, 81, 113, 120}, 10000},
    {{48}, 100},
    {Others, 1000},
});

struct TAxis {
    TDialects dialects;
    std::string_view letter;
    float factor = 1;
    bool turns = false;                        // degrees around the cylinder
};
constexpr auto XAxes = ByDialect<TAxis>({
    {{11}, " X", -1},
    {{44}, " X "},
    {{74, 102}, " Z"},
    {{103}, " X", 2},
    {Others, " X"},
});
constexpr auto YAxes = ByDialect<TAxis>({
    {{11, 100}, " Z"},
    {{44}, " Y "},
    {{74, 80}, " Y", -1},
    {.dialects = {102}, .letter = " C", .turns = true},
    {{103}, " C"},
    {Others, " Y"},
});

struct TToolChangeWords {
    TDialects dialects;
    std::string_view byStyle[4];              // ToolChangeStyle 1 to 4
};
constexpr auto ToolChangeWords = ByDialect<TToolChangeWords>({
    {{1, 42, 90, 118}, {" M06", " M66", "", " M00"}},
    {{22, 47, 54, 69, 70, 71, 105}, {" M06", " M66", " M", " M00"}},
    {{48, 93}, {"", "", "", ""}},
    {{114}, {" L M06", " M66", " L M", " M00"}},
    {Others, {" M6", " M66", "", " M00"}},
});

// Programs have millions of these, so the word is put together in one place, from its end.
std::string NumberWord(const TNcBlockWriter& nc, std::string_view letter, float value)
{
    const auto& format = NumberFormats[nc.Dialect];
    const double units = format.unit == 1 ? value : value / format.unit;
    const double scaled = std::clamp(units, -LargestNumber, LargestNumber) * PowersOfTen[format.decimals];
    auto digits = uint64_t(std::llrint(std::fabs(scaled)));
    const bool negative = scaled < 0 && digits > 0;

    int decimals = format.decimals;
    for (; decimals > format.kept && digits % 10 == 0; decimals--) digits /= 10;

    char buffer[32];
    char* end = std::end(buffer);
    char* begin = end;
    const auto prepend = [&](std::string_view text) { for (size_t i = text.size(); i-- > 0;) *--begin = text[i]; };
    if (decimals == 0) prepend(format.whole);
    for (int written = 0; digits > 0 || written <= decimals; written++) {
        if (written == decimals && decimals > 0) *--begin = '.';
        *--begin = char('0' + digits % 10);
        digits /= 10;
    }
    if (negative) *--begin = '-';
    else if (format.signs) *--begin = '+';
    if (nc.Dialect == 48 && end - begin > 8) end = begin + 8;           // its reader takes no more
    prepend(letter);
    return {begin, end};
}

std::string AxisWord(const TNcBlockWriter& nc, const TAxis& axis, float value)
{
    return NumberWord(nc, axis.letter, value * axis.factor * (axis.turns ? nc.RotaryFactor : 1));
}

}  // namespace

std::string FormatNcNumber(const TNcBlockWriter& nc, float value)
{
    return NumberWord(nc, "", value);
}

std::string FormatRoundedInteger(double value)
{
    return std::to_string(std::llrint(std::clamp(value, -1e15, 1e15)));
}

std::string FormatZeroPadded(int value, int width)
{
    auto text = std::to_string(value);
    if (int(text.size()) < width) text.insert(0, size_t(width) - text.size(), '0');
    return text;
}

float RoundToNcResolution(const TNcBlockWriter& nc, float value)
{
    const double steps = Resolutions[nc.Dialect].steps;                 // in double: a float is too short beyond 1.6 m
    return float(std::nearbyint(value * steps) / steps);
}

std::string RotaryAxisWord(const TNcBlockWriter& nc, float value)
{
    const int letter = nc.RotaryAxisLetter;
    return letter < 1 || letter > 3 ? std::string() : std::string(" ") + char('A' + letter - 1) + FormatNcNumber(nc, value);
}

bool IsRotary(const TNcBlockWriter& nc, TDrawingAxis axis)
{
    return nc.RotaryActive && !nc.LatheCAxisMode && nc.RotaryReplacesAxis == axis;
}

std::string NcXWord(const TNcBlockWriter& nc, float x)
{
    if (IsRotary(nc, DrawingX)) return RotaryAxisWord(nc, x * nc.RotaryFactor);
    return AxisWord(nc, XAxes[nc.Dialect], x);
}

std::string NcYWord(const TNcBlockWriter& nc, float y)
{
    if (IsRotary(nc, DrawingY))
        return nc.RotaryAxisLetter == 100 ? " Z" + FormatNcNumber(nc, y) : RotaryAxisWord(nc, y * nc.RotaryFactor);
    return AxisWord(nc, YAxes[nc.Dialect], y);
}

std::string ToolChangeMWord(const TNcBlockWriter& nc)
{
    const int style = nc.Options().ToolChangeStyle;
    return style < 1 || style > 4 ? std::string{} : std::string(ToolChangeWords[nc.Dialect].byStyle[style - 1]);
}

std::string NcRadiusRegisterWord(int tool)
{
    return " D+" + FormatZeroPadded(tool, 2);
}

std::string NcPowerWord(float value)
{
    return " S" + FormatRoundedInteger(std::clamp(value, 0.0f, 1.0f) * 15000.0);
}
