// A table of all characters of a vector font, to pick one that the keyboard lacks.
#pragma once
#include <string_view>

int CharacterChooser(std::string_view font);   // its code from 32 to 255; below 32 nothing was chosen
