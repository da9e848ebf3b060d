#include "services/number_format.h"

#include <charconv>

#include "platform/clock.h"
#include "services/program_texts.h"

namespace {

constinit uint32_t WorkStart = 0;

std::string FixedText(double value, int decimals, int width)
{
    char digits[400];
    const auto end = std::to_chars(digits, std::end(digits), value + 0.0, std::chars_format::fixed, decimals).ptr;   // + 0.0 takes the sign from -0
    return PadLeft({digits, end}, width);
}

void DropZerosAtEnd(std::string& text)
{
    while (text.back() == '0') text.pop_back();
    if (text.back() == '.') text.pop_back();
}

std::string TwoDigits(int value) { return ZeroPaddedLongText(value, 2); }

}  // namespace

std::string RealToText(int width, int decimals, double value)
{
    std::string text;
    if (decimals < width) {
        text = FixedText(value, decimals, width);
        if (width == 8) text = text.substr(0, 8);        // fields of 8 characters cut decimals off
    } else {
        text = FixedText(value, decimals, 0);
        if (decimals == 3 && width < 3) DropZerosAtEnd(text);
    }
    return text.substr(0, 20);
}

std::string IntToText(int64_t value, int width) { return PadLeft(std::to_string(value), width); }

std::string ZeroPaddedLongText(int64_t value, int width)
{
    auto text = IntToText(value, width);
    for (size_t i = 0; text[i] == ' '; i++) text[i] = '0';
    return text;
}

std::string ClockTextOfSeconds(int seconds)
{
    return TwoDigits(seconds / 3600) + ":" + TwoDigits(seconds / 60 % 60) + ":" + TwoDigits(seconds % 60);
}

std::string BinaryByteText(int value)
{
    std::string text = "(";
    for (int bit = 7; bit >= 0; bit--) text += value >> bit & 1 ? '1' : '0';
    return text + ")B";
}

std::string DateTimeText() { return DateText() + TimeText(); }

void StartWorkTimer() { WorkStart = TickCount(); }

std::string WorkTimeText()
{
    const int hundredths = int((TickCount() - WorkStart) / 10);
    const int seconds = hundredths / 100, hours = seconds / 3600;
    return GetProgramText(5456) + " = " + (hours > 0 ? IntToText(hours, 2) + ":" : "") + IntToText(seconds / 60 % 60, 2) + ":" +
           IntToText(seconds % 60, 2) + ":" + IntToText(hundredths % 100, 2);
}

std::string YesNoLetterText(char letter) { return "   " + GetProgramText(IsYes(letter) ? 100 : 101, 5); }
