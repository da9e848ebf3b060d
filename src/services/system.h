// Outside programs with a word to the user. More of the system: platform/system.h.
#pragma once
#include <string>

#include "platform/clock.h"
#include "platform/system.h"

std::string ProductName();
std::string ProgramTitle();
std::string VersionText();

bool RunProgram(const TArguments& arguments, bool wait);  // the window stays alive meanwhile; tells the user when it can't start
extern void (*PumpProc)();                                // keeps the window alive; the main window sets it

enum TBeep { BeepInformation = 2, BeepDefault = 3, BeepWarning = 4, BeepError = 5, BeepQuestion = 6 };
void SystemBeep(int kind);                // the desktop has one sound for all of them
