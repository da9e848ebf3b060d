// What the build makes with the program's own parts. Each returns the exit code of the tool.
#pragma once
#include <string>
#include <string_view>

int Complain(const std::string& what);

int MakeStrokeFont(const char* source, const char* title, const char* target);
int MakeInstalledFont(std::string_view family, bool bold, const char* title, const char* target);
int MakeToolLibrary(const char* source, const char* target);
int MakeSound(const char* pitches, const char* target);
int MakeManual(const std::string& chapters, const std::string& help, const std::string& icons, const std::string& title, const std::string& target);
