#include "formats/format_text.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "services/number_input.h"

namespace {

constexpr std::string_view Blanks = " \t";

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
    const auto end = std::ranges::find_if(rest, [](char c) { return c == '\r' || c == '\n'; });
    const auto line = Take(rest, size_t(end - rest.begin()));
    Take(rest, rest.starts_with("\r\n") ? 2 : 1);
    count++;
    return line.substr(0, line.find_last_not_of(Blanks) + 1);
}

std::string_view TakeWhile(std::string_view& text, std::string_view characters) { return Take(text, text.find_first_not_of(characters)); }
std::string_view TakeUntil(std::string_view& text, std::string_view characters) { return Take(text, text.find_first_of(characters)); }

bool TakePrefix(std::string_view& text, std::string_view prefix)
{
    if (!std::ranges::equal(text.substr(0, prefix.size()), prefix, {}, Capital, Capital)) return false;
    text.remove_prefix(prefix.size());
    return true;
}

std::string_view Trimmed(std::string_view text)
{
    TakeWhile(text, Blanks);
    return text.substr(0, text.find_last_not_of(Blanks) + 1);
}

std::string Capitals(std::string_view text)
{
    std::string capitals(text);
    std::ranges::transform(capitals, capitals.begin(), Capital);
    return capitals;
}

std::optional<double> NumberOf(std::string_view text)
{
    if (const size_t comma = text.find(','); comma != std::string_view::npos) {
        std::string withPoints(text);
        std::ranges::replace(withPoints, ',', '.');
        return NumberOf(withPoints);
    }
    const auto read = TextToReal(text);
    return read.error == 0 ? std::optional(read.value) : std::nullopt;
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
