// The time of day and the passing milliseconds. Tests stop the clock: then Sleep moves it on without waiting, and
// TickCount by one each time it is asked, so that no loop waits for ever.
#pragma once
#include <cstdint>
#include <string>

struct TDateTime {
    int year, month, day, hour, minute, second, millisecond;
    int weekday;                          // 0 is Sunday
};
TDateTime Now();
uint32_t TickCount();                     // milliseconds; wraps after 49 days, so subtract and compare
void Sleep(int milliseconds);

std::string DateText();                   // "24.12.25  "
std::string TimeText();                   // "13:05:09 h "

void StopClock(int64_t secondsSince1970);
