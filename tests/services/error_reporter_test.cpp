#include <doctest/doctest.h>

#include "platform/script.h"
#include "services/current_command.h"
#include "services/error_reporter.h"
#include "services/logged_files.h"
#include "services/session_log.h"
#include "services/whole_files.h"

TEST_CASE("what a command failed with is noted, and only file errors are over then")
{
    Script::Start();
    Script::PressButton("OK");                // the file error has a box
    CurrentCommand = 701;
    LogCurrentCommand();
    const struct { int code, left; const char* noted; } cases[] = {
        {1005, 0, "IOFehler 1005"},
        {53, 53, "Fehler 53"},
        {1, 1, " : AbbruchEsc"},
    };
    for (const auto& c : cases) {
        CAPTURE(c.code);
        ErrorCode = c.code;
        ReportCamError();
        CHECK(ErrorCode == c.left);
        CHECK(ReadWholeFile("MENUREC.TXT").find(c.noted) != std::string::npos);
    }
    ErrorCode = 0;
}
