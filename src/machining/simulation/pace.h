// The time that a simulated machine takes. Feeds are metres a minute.
#pragma once
#include "platform/clock.h"
#include "ui/main_window.h"

constexpr float FeedWithoutTool = 1;

inline double MillisecondsFor(double length, double feed) { return length / feed * 60; }

// Waits until the picture has caught up with the machine: what drawing costs is no time of the tool.
class TPace {
public:
    void pass(double milliseconds)
    {
        due += milliseconds;
        const double ahead = due - double(TickCount() - start);
        if (ahead >= 1) Delay(int(ahead));
    }
    void restart() { start = TickCount(), due = 0; }

private:
    uint32_t start = TickCount();
    double due = 0;
};
