#include "reliefobjects/relief_properties.h"

#include <algorithm>
#include <cmath>

#include "platform/text.h"
#include "services/number_format.h"
#include "store/object_properties.h"
#include "vectorops/profiles/project_profiles.h"

void TPropertyValues::Put(std::string_view value)
{
    if (!written.empty()) written += ' ';
    written += value;
}

void TPropertyValues::Number(float& value, float missing)
{
    constexpr float largest = 1e6f;           // no drawing holds more
    if (reading) value = std::clamp(ParseNumber(rest, missing), -largest, largest);
    else Put(RealToText(0, 3, value));
}

void TPropertyValues::Whole(int& value, int missing)
{
    if (reading) value = AtEnd() ? missing : ParseSmallInt(rest);
    else Put(IntToText(value));
}

void TPropertyValues::Byte(int& value, const TByteForm& form)
{
    if (!reading) return Put(IntToText(value));
    const float number = std::nearbyint(ParseNumber(rest, float(form.missing)));
    value = number >= 0 && number <= float(form.highest) ? int(number) : form.outside;
}

void TPropertyValues::Letter(char& letter)
{
    if (!reading) return Put({&letter, 1});
    if (const auto token = ParseToken(rest); !token.empty()) letter = token.front();
}

void TPropertyValues::Text(std::string& text, std::string_view none)
{
    if (!reading) return Put(QuoteText(text.empty() ? none : text));
    text = ParseToken(rest);
    if (text == none) text.clear();
}

void TPropertyValues::File(std::string& name, std::string_view none)
{
    auto stored = name.empty() ? name : ProjectRelativeName(name);
    Text(reading ? name : stored, none);
    if (!name.empty()) files.push_back(&name);
}

std::string_view ValuesOfLine(std::string_view line, std::string_view code)
{
    static constexpr std::string_view defaults[] = {
        "SCHRÄG 0 0 0 0 0 0 0 0 0 4 a 0 0 0"_t,
        R"(SPIEGF "" 4 2 0 0 1 1 1 0)",
        R"(RANDFL "" 0 1 4 0)",
        R"(STRECK "" 1 4 0 0)",
        "LINIEA 4 0 0 0 0 1 0 1",
        R"(RELIEF "" 0 0 0 1 1 1 0 4 0)",
        "ELLIPS 0 0 0 4",
        "VERLAU 0 0 4",
        R"(KOZYLI "" 0 0 0 0 0 4)",
        R"(LINVER "" "" 0 4)",
        "SURFA2 1 0.1 0 0 1 1 0 2 0 4",
        R"(GITTER "#Rad003.000" 5 0 2 2 0 2 0 4)",
        R"(LINGRA "" 1 4 0 3)",
        R"(SURFA3 1 0 0 0 2 2 4 "" 1)",
        R"(RMAUER "#Rad004.000" 5 2 0 0 0 4)",
        "SURFAS 0 1 1 1 4",
        "SAND__ 0 0.2 3 4",
        R"(ORNPKT 2 1 4 "" 0)",
        R"(STREKA "" 1 4 0 0)",
        "RSSKAL 1 5 0.5 0 0 0 1",
        R"(KONTUR "" 1 1 4 0)",
        "FLAE3D 0.1 -0.5 0 6 10 35 0 0",
        R"(POLYRA "" 0 0 0)",
        R"(SURFAR 0 0 "" "" 4 0 0)",
        "POLYLA 0 4 0 2 0 1",
        R"(KORDEL "" 30 -25 0 0 4)",
        "BALLFL 1 2 1 1 0 0 0 0 0 4",
        R"(LINE3D "" 1 1 1 4 1)",
        "RKETTE 3 2 0.5 0.5 2 1 0 1 3",
        R"(MUSTFL 0 10 10 1 1 0 0 1 1 1 "" 0 1 0 0 0 0)",
        R"(RWEAVE "" 2 5 1 0 0 1.7 20 1 15 5 3 0 1)",
        R"(RSCHNE "" 0 0 10 0 1 0 2 0.1 4 N 0 1)",
        "HAMMER 1 0 0 10 10 1 1 0 9 9 4 5 0",
        R"(RWEAS1 "" 5 0.5 1 0.5 2 0.5 1 0 1)",
        R"(MUSTLI 1 "" 10 1 1 1 1 0 1 N 0 1)",
        R"(LEITKU 0 0 0 1 1 "")",
        R"(SCULPT 0 "" 1 0 5 3 1 0 0 1 1 0 0 0 1)",
        "DREHBA 0 1 1 18 1 0 4 0",
    };
    const auto* found = std::ranges::find_if(defaults, [=](std::string_view row) { return row.starts_with(code); });
    return PropertyValues(line == code && found != std::end(defaults) ? *found : line, code);
}
