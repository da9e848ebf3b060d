// A short name for every command, which its icon has too. Icon names ignore case.
#pragma once
#include <string_view>

std::string_view CommandNameOf(int command);              // empty when it has none
bool ActsOnSelection(int command);                        // the menus offer it only while something is selected
