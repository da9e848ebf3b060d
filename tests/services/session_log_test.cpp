#include "services/session_log.h"

#include <doctest/doctest.h>

#include "services/current_command.h"
#include "services/whole_files.h"

namespace {

std::string Log() { return ReadWholeFile("MENUREC.TXT"); }

}  // namespace

TEST_CASE("log lines carry their code, keep their end and change no error")
{
    ErrorCode = 42;
    const struct { int code; std::string_view start; } cases[] = {{7, "#0007 : "}, {12345, "#12345 : "}, {-1, "#65535 : "}};
    for (const auto& c : cases) {
        WriteWholeFile("MENUREC.TXT", "");
        LogError(c.code, std::string(300, 'x') + "end");
        CHECK(Log().starts_with(c.start));
        CHECK(Log().size() == 255);
        CHECK(Log().ends_with("x\r\n"));
    }
    WriteWholeFile("MENUREC.TXT", "");
    LogError(0, "PLATE\r\n#0000 : forged");
    CHECK(Log() == "#0000 : PLATE  #0000 : forged\r\n");
    CHECK(ErrorCode == 42);
}

TEST_CASE("a command is logged with its name and marked once when it was aborted")
{
    CommandTextProc = [](int command) { return std::string(command == 43 ? "Alles" : ""); };
    for (const int command : {0, 43, 632, 43, 7926}) {
        CurrentCommand = command;
        LogCurrentCommand();
    }
    LogError(0, "a note behind it");
    LogCommandAbort(43);
    LogCommandAbort(43);
    LogCommandAbort(99);
    CHECK(Log() == "#0043 : 24.12.25  13:05:09 h  Alles\r\n"
                   "#0632 : 24.12.25  13:05:09 h  UnDo\r\n"
                   "#0043 : 24.12.25  13:05:09 h  Alles : AbbruchEsc\r\n"
                   "#0000 : a note behind it\r\n");
    CurrentCommand = 0;
    CommandTextProc = nullptr;
}

TEST_CASE("a start keeps the last thousand lines")
{
    for (const int lines : {1000, 1001}) {
        std::string old;
        for (int line = 1; line <= lines; line++) old += "line " + std::to_string(line) + "\r\n";
        WriteWholeFile("MENUREC.TXT", old);
        StartSessionLog("7.0");
        CAPTURE(lines);
        CHECK(Log().starts_with("line " + std::to_string(lines - 999) + "\r\n"));
        CHECK(Log().find("\r\n#0000 : ----------\r\n#0000 : Start 7.0:  24.12.25  13:05:09 h \r\n#0000 : AktVerz=") != std::string::npos);
    }
}
