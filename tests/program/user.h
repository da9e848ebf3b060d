// The whole program with a user in front of it: steps are written down first, then the session runs through them.
#pragma once
#include <doctest/doctest.h>

#include <initializer_list>
#include <utility>

#include "platform/script.h"
#include "services/current_command.h"
#include "services/drawing_state.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "services/whole_files.h"
#include "shell/program.h"
#include "store/layer_files.h"
#include "support/commands.h"
#include "support/menus.h"
#include "ui/main_window.h"

struct TProgramUser {
    TProgramUser(std::initializer_list<const char*> fonts = {"G1500010.HZE"})
    {
        Script::Start();
        for (const char* font : fonts) CopyFileBytes(ProgramFolder + font, font);
        static char name[] = "voxa";
        static char* arguments[] = {name, nullptr};
        static int count = 1;
        CurrentLayer = 0;                      // not that of the test before
        REQUIRE(StartProgram(count, arguments));
        CountAllLayers();
        auto settings = GetParam(GeneralBlock);
        settings.StartOptions &= ~StartDialogOn;
        PutParam(GeneralBlock, settings);
        Script::MoveMouse(600, 500);           // at the border the view would follow it
    }
    ~TProgramUser() { CloseRequested = false; }

    // What is typed while a command still waits for the mouse button doesn't count.
    void waitForButtons() const
    {
        for (int turn = 0; turn < 3; turn++) Script::Call([] {});
    }
    void choose(int command) const
    {
        waitForButtons();
        Script::Call([command] {
            CurrentCommand = command;
            CommandReady = true;
        });
        waitForButtons();
    }
    void pick(int entry) const                 // of the pop-up menu that is open
    {
        waitForButtons();
        ChooseEntry(entry);
        waitForButtons();
        Script::MoveMouse(600, 500);
    }
    void run() const                           // all steps, and then the window is closed
    {
        waitForButtons();
        Script::Call([] { CloseProc(); });
        RunSession();
        CHECK(Script::Done());
    }
};
