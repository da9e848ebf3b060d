// Elements are picked, moved, copied, mirrored and turned in one session, as a user goes from one command to the next.
#include <doctest/doctest.h>

#include <utility>

#include "platform/script.h"
#include "shell/program.h"
#include "shell/services/current_command.h"
#include "shell/services/file_handles.h"
#include "shell/services/not_built.h"
#include "shell/services/vector_arrays.h"
#include "store/layer_files.h"
#include "store/vectors.h"
#include "ui/main_window.h"

namespace {

// What is typed while a command still waits for the mouse button doesn't count.
void WaitForButtons()
{
    for (int turn = 0; turn < 3; turn++) Script::Call([] {});
}

void Choose(int command)
{
    WaitForButtons();
    Script::Call([command] {
        CurrentCommand = command;
        CommandReady = true;
    });
    WaitForButtons();
}

}  // namespace

TEST_CASE("elements are moved, copied, mirrored and turned one after the other")
{
    const auto notBuilt = std::exchange(NotBuiltProc, [](std::string_view) {});
    Script::Start();
    CopyFileBytes(ProgramFolder + "G1500010.HZE", "G1500010.HZE");
    static char name[] = "voxa";
    static char* arguments[] = {name, nullptr};
    static int count = 1;
    REQUIRE(StartProgram(count, arguments));
    WriteVectorFile("Layer0.TMP", TVectorArray{Start(10, 10), P(30, 10), P(30, 20), P(10, 10)});
    CountAllLayers();

    Script::MoveMouse(600, 500);               // at the border the view would follow it
    Choose(57);                                // a row of two; nothing is selected yet, so the program asks for it
    Script::PressKey(Key::F1);
    WaitForButtons();
    Script::PressKeys("2\r50\r0\r");
    Choose(43);                                // all, which stays selected from here on
    Choose(61);                                // mirrored at the Y axis
    Script::PressKeys("0,0\r0,10\rJ");
    Choose(63);                                // slanted, and given up
    Script::PressKeys("45\x1B");
    Choose(63);
    Script::PressKeys("-45\r");
    Choose(632);                               // undone
    WaitForButtons();
    Script::Call([] { CloseProc(); });
    RunSession();
    CHECK(Script::Done());
    CHECK(Text(ReadVectorFile("VekAR1.TMP")) == "11(-10 10) 10(-30 20) 10(-30 10) 10(-10 10) 11(-60 10) 10(-80 20) 10(-80 10) 10(-60 10)");
    NotBuiltProc = notBuilt;
}
