// Numbers as dialogs, the status line, the log and text files show them. The decimal sign is always a point.
#pragma once
#include <cmath>
#include <cstdint>
#include <string>

// Fewer decimals than width: right-aligned in the width. Otherwise no blanks, and a width below 3 with
// 3 decimals drops zeros at the end: (8, 3) gives "   1.500", (3, 3) "1.500", (0, 3) "1.5".
std::string RealToText(int width, int decimals, double value);
std::string IntToText(int64_t value, int width = 0);         // right-aligned in the width, longer numbers are whole
std::string ZeroPaddedLongText(int64_t value, int width);    // 5 in width 3 is "005"
std::string ClockTextOfSeconds(int seconds);                 // "01:02:05"
std::string BinaryByteText(int value);                       // "(00000101)B"
std::string DateTimeText();

inline int Nearest(double value) { return int(std::lrint(value)); }      // a half goes to the even number

void StartWorkTimer();
std::string WorkTimeText();                                  // the time since then, "ArbZeit =  1: 5:30"

constexpr bool IsYes(char letter) { return letter == 'J' || letter == 'O' || letter == 'Y'; }
std::string YesNoLetterText(char letter);
