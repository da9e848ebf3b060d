// Where an NC program goes: the question for its file, the usual extension of each controller, and
// the user's own lines for its head.
#pragma once
#include <array>
#include <string>
#include <string_view>

std::string NcFileExtension(int dialect);                // with its point, or empty
std::string AskNcOutputFileName(int dialect);            // empty: cancelled
std::array<std::string, 4> EditHeaderUserLines(std::string_view dialect_name);
