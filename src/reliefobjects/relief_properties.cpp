#include "reliefobjects/relief_properties.h"

#include <algorithm>
#include <cmath>

#include "services/number_format.h"
#include "tools/object_properties.h"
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
