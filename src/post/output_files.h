// Where an NC program goes: the question for its file, the usual extension of each controller, and
// the user's own lines for its head.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "post/dialects.h"

bool IsONumber(std::string_view name);                   // "O1234", as many controllers name their programs
std::string NcFileExtension(const TDinIsoSettings& settings, int dialect);      // with its point, or empty
std::string AskNcOutputFileName(int dialect);            // empty: cancelled
std::vector<std::string> EditHeaderUserLines(std::string_view dialect_name);
