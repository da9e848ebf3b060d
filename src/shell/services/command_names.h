// A short name for every command: its icon's name. Icons ignore case.
#pragma once
#include <string_view>

std::string_view CommandNameOf(int command);              // empty when it has none
bool ActsOnSelection(int command);                        // the menus offer it only while something is selected
