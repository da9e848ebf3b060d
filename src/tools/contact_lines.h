// Who made a file: the lines of the user's address that exports can carry. They are kept as one text in parameter block 46.
#pragma once
#include <array>
#include <string>

using TContactLines = std::array<std::string, 5>;
TContactLines ReadContactLines();              // those that the text lacks are empty
