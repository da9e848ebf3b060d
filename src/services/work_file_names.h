// The work files that many modules share, in the program's folder.
#pragma once
#include <string_view>

constexpr std::string_view SelectionFile = "VekAR1.TMP";     // the selected elements; outputs collect their layers in it
constexpr std::string_view TextStoreFile = "HS01.TMP";       // the drawing's texts
