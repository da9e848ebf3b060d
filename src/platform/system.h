// Outside programs, sounds and what the system knows about itself.
#pragma once
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

// Arguments go to the program as they are: no shell ever sees them. File names come from SystemPath.
using TArguments = std::vector<std::string>;
bool StartOutsideProgram(const TArguments& arguments);    // false when it can't be started
// Waits until it ends and calls idle (a pump of the window's events) while it does. Its exit code; -1 when it can't be started.
int RunOutsideProgram(const TArguments& arguments, void (*idle)() = nullptr);
bool OpenWithDesktop(std::string_view nameOrAddress);     // a document, folder or web page in the user's own program

bool StartSound(std::string_view waveFile);               // false when the file or a player is missing
void EndSound();

std::string ProgramFileName();                            // full name of the running program
std::string ComputerName();
std::string UserName();
std::string SystemName();                                 // "Debian GNU/Linux 12 (bookworm)"
int64_t FreeMemoryBytes();

struct TComputerFacts {                                   // what the system doesn't tell is empty
    std::string maker, product, version, processor, graphics;
    int cores = 0;
    int64_t memoryBytes = 0;
};
TComputerFacts ComputerFacts();
