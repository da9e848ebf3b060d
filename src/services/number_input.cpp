#include "services/number_input.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <numbers>

constinit float ArcInputDiameter = 0;

namespace {

constexpr bool IsDigit(char c) { return c >= '0' && c <= '9'; }

// from_chars takes neither blanks nor a plus sign before a number, but "inf" and "nan".
template <class T>
TNumberRead<T> ReadNumber(std::string_view text)
{
    size_t begin = std::min(text.find_first_not_of(' '), text.size());
    size_t first = begin;
    if (first < text.size() && (text[first] == '+' || text[first] == '-')) first++;
    if (first == text.size() || (!IsDigit(text[first]) && text[first] != '.')) return {0, int(first) + 1};
    if (text[begin] == '+') begin++;

    T value = 0;
    const auto end = text.data() + text.size();
    const auto [stop, status] = std::from_chars(text.data() + begin, end, value);
    if (status != std::errc() || stop != end) return {0, int(stop - text.data()) + 1};
    return {value, 0};
}

// Works a typed sum off from left to right; there is no precedence.
struct TCalculation {
    static constexpr int NoNumber = 255, Impossible = 254;

    double value = 0;
    char pending = '+';
    bool started = false, arcLengths = false;
    int error = NoNumber;

    void Fail(int code)                       // the first fault stays: half a number is none
    {
        if (error == 0 || error == NoNumber) error = code;
    }

    bool Take(std::string_view number)        // false: there was none
    {
        const size_t last = number.find_last_not_of(' ');
        if (last == std::string_view::npos) return false;
        const auto read = TextToReal(number.substr(0, last + 1));
        if (read.error != 0) Fail(read.error);
        if (error != 0 && error != NoNumber) return true;
        double result = Apply(read.value);
        if (arcLengths) result *= std::abs(double(ArcInputDiameter)) * std::numbers::pi / 360;
        if (!std::isfinite(float(result))) {                  // division by zero: no such number may reach a dialog
            Fail(Impossible);
            return true;
        }
        value = result;
        started = true;
        error = 0;
        return true;
    }

    double Apply(double number) const
    {
        switch (pending) {
        case '-': return value - number;
        case '*': return started ? value * number : number;
        case '/': return started ? value / number : number;
        default: return value + number;
        }
    }
};

char OperatorOf(char c)
{
    switch (c) {
    case '+': case '-': case '*': case '/': return c;
    case 'x': return '*';
    case ':': return '/';
    default: return 0;
    }
}

}  // namespace

TNumberRead<int> TextToInt(std::string_view text) { return ReadNumber<int>(text); }
TNumberRead<double> TextToReal(std::string_view text) { return ReadNumber<double>(text); }

TNumberRead<float> EvaluateNumberInput(std::string_view typed)
{
    std::string text(typed);
    std::ranges::replace(text, ',', '.');

    TCalculation sum;
    size_t begin = 0;
    bool behindOperator = false;
    for (size_t i = 0; i < text.size(); i++) {
        const char operation = OperatorOf(text[i]);
        const bool beginsArc = text[i] == 'W' || text[i] == 'w';
        if (!operation && !beginsArc) continue;
        const bool taken = sum.Take(std::string_view(text).substr(begin, i - begin));
        if (operation && behindOperator && !taken) sum.Fail(int(i) + 1);      // two in a row
        if (operation) sum.pending = operation;
        behindOperator = operation != 0;
        sum.arcLengths |= beginsArc;
        begin = i + 1;
    }
    sum.Take(std::string_view(text).substr(begin));
    return {float(sum.value), sum.error};
}

std::string CopyString(std::string_view text, int index, int count)
{
    if (index < 1 || count <= 0 || size_t(index) > text.size()) return {};
    return std::string(text.substr(size_t(index) - 1, count));
}
