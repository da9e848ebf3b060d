#include "services/system.h"

#include "platform/files.h"
#include "platform/window.h"
#include "services/folders.h"
#include "services/program_texts.h"

void (*PumpProc)() = nullptr;

std::string ProductName() { return "Voxa"; }
std::string ProgramTitle() { return ProductName() + " - " + GetProgramText(4335); }
std::string VersionText() { return "Ver.: 8.204.7 231215 BC:1"; }

bool RunProgram(const TArguments& arguments, bool wait)
{
    const bool started = wait ? RunOutsideProgram(arguments, PumpProc) >= 0 : StartOutsideProgram(arguments);
    if (!started) ErrorBoxText((arguments.empty() ? std::string() : NameOfPath(arguments[0])) + ' ' + GetProgramText(1809));
    ChangeFolder(DataFolder);
    return started;
}

void SystemBeep(int kind)                                 // the desktop has one sound for all kinds; warnings bring their own
{
    const bool warns = kind == BeepWarning || kind == BeepError;
    if (!warns || !StartSound(DataFolder + "QMedia\\Warnung.wav")) Beep();
}
