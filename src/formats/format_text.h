// Lines and numbers as the text files of other programs hold them. The decimal sign is always a point.
#pragma once
#include <array>
#include <initializer_list>
#include <optional>
#include <string>
#include <string_view>

// --- reading: each function takes what it reads from the front of the text ---
class TLineReader {                           // lines end with CR, LF or both
public:
    explicit TLineReader(std::string_view text);
    std::optional<std::string_view> next();   // without blanks and tabs at its end; Esc ends the text (reading_progress.h)
    int number() const { return count; }      // of the line that came last, from 1

private:
    std::string_view rest;
    int count = 0;
};

constexpr std::string_view Digits = "0123456789", NumberCharacters = "0123456789+-.";

constexpr bool IsOneOf(char character, std::string_view characters) { return characters.find(character) != std::string_view::npos; }
constexpr bool StartsWithOneOf(std::string_view text, std::string_view characters) { return !text.empty() && IsOneOf(text.front(), characters); }
std::string_view TakeWhile(std::string_view& text, std::string_view characters);
std::string_view TakeUntil(std::string_view& text, std::string_view characters);
bool TakePrefix(std::string_view& text, std::string_view prefix);            // in any case
std::string Capitals(std::string_view text);                                 // of a to z
std::string Printable(std::string_view bytes);                               // of a file, for a message

constexpr bool IsBlank(char c) { return c == ' ' || c == '\t'; }
constexpr bool IsLetter(char c) { return (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z'); }
constexpr std::string_view Trimmed(std::string_view text)
{
    while (!text.empty() && IsBlank(text.front())) text.remove_prefix(1);
    while (!text.empty() && IsBlank(text.back())) text.remove_suffix(1);
    return text;
}

std::optional<double> NumberOf(std::string_view text);                       // all of it; a comma counts as a point
// The next run of these characters, whatever stands before it. Nothing: there is none, or it is no number.
std::optional<double> NextNumber(std::string_view& text, std::string_view characters = NumberCharacters);

template <size_t N>
std::optional<std::array<double, N>> NextNumbers(std::string_view& text, std::string_view characters = NumberCharacters)
{
    std::array<double, N> numbers;
    for (double& number : numbers) {
        const auto read = NextNumber(text, characters);
        if (!read) return std::nullopt;
        number = *read;
    }
    return numbers;
}

// --- writing: what rounds to 0 has no sign ---
int RoundedWithin(double value, int least, int most);                        // halves to even; what is no number gives the least
std::string FixedNumber(double value, int decimals);                         // "12.500"
std::string ShortNumber(double value, int decimals = 3);                     // "12.5", "12"
std::string ShortNumbers(std::initializer_list<double> values, std::string_view separator, int decimals = 3);
void AddLine(std::string& text, std::string_view line);                      // and CR LF
