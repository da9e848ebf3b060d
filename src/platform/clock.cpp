#include "platform/clock.h"

#include <cstdio>
#include <optional>
#include <time.h>

namespace {

std::optional<int64_t> StoppedAt;         // milliseconds since 1970
uint32_t StoppedTicks = 0;

TDateTime DateTimeOf(int64_t milliseconds)
{
    const time_t seconds = time_t(milliseconds / 1000);
    tm local{};
    ::localtime_r(&seconds, &local);
    return {local.tm_year + 1900, local.tm_mon + 1, local.tm_mday, local.tm_hour, local.tm_min, local.tm_sec,
            int(milliseconds % 1000), local.tm_wday};
}

int64_t MillisecondsOf(clockid_t clock)
{
    timespec time{};
    ::clock_gettime(clock, &time);
    return int64_t(time.tv_sec) * 1000 + time.tv_nsec / 1'000'000;
}

std::string ThreeNumbers(const char* format, int first, int second, int third)
{
    char text[40];
    std::snprintf(text, sizeof(text), format, first, second, third);
    return text;
}

}  // namespace

TDateTime Now() { return DateTimeOf(StoppedAt ? *StoppedAt : MillisecondsOf(CLOCK_REALTIME)); }

uint32_t TickCount() { return StoppedAt ? ++StoppedTicks : uint32_t(MillisecondsOf(CLOCK_MONOTONIC)); }

void Sleep(int milliseconds)
{
    if (milliseconds <= 0) return;
    if (StoppedAt) {
        *StoppedAt += milliseconds;
        StoppedTicks += uint32_t(milliseconds);
        return;
    }
    const timespec time{milliseconds / 1000, milliseconds % 1000 * 1'000'000L};
    ::nanosleep(&time, nullptr);
}

std::string DateText()
{
    const auto now = Now();
    return ThreeNumbers("%02d.%02d.%02d  ", now.day, now.month, now.year % 100);
}

std::string TimeText()
{
    const auto now = Now();
    return ThreeNumbers("%02d:%02d:%02d h ", now.hour, now.minute, now.second);
}

void StopClock(int64_t secondsSince1970)
{
    StoppedAt = secondsSince1970 * 1000;
    StoppedTicks = 0;
}
