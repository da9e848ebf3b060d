#include "formats/format_text.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "formats/reading_progress.h"
#include "platform/text.h"
#include "services/number_input.h"

namespace {

std::string_view Take(std::string_view& text, size_t count)
{
    const auto front = text.substr(0, count);
    text.remove_prefix(front.size());
    return front;
}

constexpr char Capital(char c) { return c >= 'a' && c <= 'z' ? char(c - 'a' + 'A') : c; }

}  // namespace

TLineReader::TLineReader(std::string_view text) : rest(text)
{
    constexpr std::string_view byteOrderMark = "\xEF\xBB\xBF";
    TakePrefix(rest, byteOrderMark);
}

std::optional<std::string_view> TLineReader::next()
{
    if (rest.empty()) return std::nullopt;
    if (!ReadingGoesOn(count, rest)) return rest = {}, std::nullopt;
    const char *start = rest.data(), *last = start + rest.size(), *end = start;
    while (end != last && (*end > '\r' || (*end != '\r' && *end != '\n'))) end++;
    rest = {end, last};
    if (end != last) rest.remove_prefix(rest.starts_with("\r\n") ? 2 : 1);
    count++;
    while (end != start && IsBlank(end[-1])) end--;
    return std::string_view(start, end);
}

std::string_view TakeWhile(std::string_view& text, std::string_view characters) { return Take(text, text.find_first_not_of(characters)); }
std::string_view TakeUntil(std::string_view& text, std::string_view characters) { return Take(text, text.find_first_of(characters)); }

bool TakePrefix(std::string_view& text, std::string_view prefix)
{
    if (!std::ranges::equal(text.substr(0, prefix.size()), prefix, {}, Capital, Capital)) return false;
    text.remove_prefix(prefix.size());
    return true;
}

std::string Printable(std::string_view bytes)
{
    auto text = TextFromAnsi(bytes);
    std::ranges::replace_if(text, [](char c) { return uint8_t(c) < ' '; }, ' ');
    return text;
}

std::string Capitals(std::string_view text)
{
    std::string capitals(text);
    std::ranges::transform(capitals, capitals.begin(), Capital);
    return capitals;
}

std::optional<double> NumberOf(std::string_view text)
{
    if (const auto read = TextToReal(text); read.error == 0) return read.value;
    if (!IsOneOf(',', text)) return std::nullopt;
    std::string withPoints(text);
    std::ranges::replace(withPoints, ',', '.');
    return NumberOf(withPoints);
}

std::optional<double> NextNumber(std::string_view& text, std::string_view characters)
{
    TakeUntil(text, characters);
    return NumberOf(TakeWhile(text, characters));
}

int RoundedWithin(double value, int least, int most)
{
    return std::isnan(value) ? least : int(std::nearbyint(std::clamp<double>(value, least, most)));
}

std::string FixedNumber(double value, int decimals)
{
    char digits[400];
    std::string text(digits, std::to_chars(digits, std::end(digits), value, std::chars_format::fixed, decimals).ptr);
    if (text.starts_with('-') && text.find_first_not_of("-0.") == std::string::npos) text.erase(0, 1);
    return text;
}

std::string ShortNumber(double value, int decimals)
{
    auto text = FixedNumber(value, decimals);
    if (text.find('.') == std::string::npos) return text;
    text.erase(text.find_last_not_of('0') + 1);
    if (text.ends_with('.')) text.pop_back();
    return text;
}

std::string ShortNumbers(std::initializer_list<double> values, std::string_view separator, int decimals)
{
    std::string text;
    for (const double value : values) text.append(text.empty() ? "" : separator).append(ShortNumber(value, decimals));
    return text;
}

void AddLine(std::string& text, std::string_view line) { text.append(line).append("\r\n"); }
