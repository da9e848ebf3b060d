#include "platform/clock.h"

#include "shell/services/not_built.h"

TDateTime Now() { NotBuilt("Now"); return {}; }
TDateTime LocalTime(int64_t) { NotBuilt("LocalTime"); return {}; }
uint32_t TickCount() { NotBuilt("TickCount"); return {}; }
void Sleep(int) { NotBuilt("Sleep"); }
std::string DateText() { NotBuilt("DateText"); return {}; }
std::string TimeText() { NotBuilt("TimeText"); return {}; }
void StopClock(int64_t) { NotBuilt("StopClock"); }
