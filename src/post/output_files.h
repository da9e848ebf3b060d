// Where an NC program goes: the question for its file, the usual extension of each controller, and
// the user's own lines for its head.
#pragma once
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "post/dialects.h"

bool IsONumber(std::string_view name);                   // "O1234", as many controllers name their programs
std::string NcFileExtension(const TDinIsoSettings& settings, int dialect);      // with its point, or empty
std::string AskNcOutputFileName(int dialect);            // empty: cancelled

// "DIN/ISO as last time" writes over a program without a question only when the same work has written it.
class TWorkGoingOut {                         // while one lives; else it is the drawing
public:
    explicit TWorkGoingOut(std::string name);
    ~TWorkGoingOut();
    TWorkGoingOut(const TWorkGoingOut&) = delete;
};
struct TNcProgram { std::string file; int dialect; };
std::optional<TNcProgram> LastProgramOfWork();           // in the dialect chosen last then
void ForgetLastProgram();                     // another drawing begins
std::vector<std::string> EditHeaderUserLines(std::string_view dialectName);
