// The main screen as a user sees it, without a main loop behind it: a test runs what it wants to see.
#pragma once
#include <doctest/doctest.h>

#include "platform/script.h"
#include "screen/menus.h"
#include "screen/screen_layout.h"
#include "services/current_command.h"
#include "services/drawing_state.h"
#include "services/folders.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "store/selection.h"
#include "ui/main_window.h"
#include "ui/work_area.h"
#include "ui/world_view.h"

// The main screen as a user sees it, without a main loop behind it: what is chosen is looked at, not run.
struct TMainScreen {
    explicit TMainScreen(int layoutMode = 2, int width = 1280, int height = 1024)
    {
        static char name[] = "voxa";
        static char* arguments[] = {name, nullptr};
        int count = 1;
        Script::Start(width, height);
        CreateMainWindow(count, arguments);
        REQUIRE(LoadMenuTexts(ProgramFolder + "Voxa.TXT"));
        auto settings = GetParam(ViewBlock);
        settings.HelpNoteDelay = 0;
        PutParam(ViewBlock, settings);
        GraphicMode = 2;
        MenuLayoutMode = layoutMode;
        ActiveModule = ModuleMain;
        SetSelectionActive(false);
        MenuState = MenuBarAccepts | BarButtonsAccept | TabPanelMayBeBuilt;
        MainScreenActive = true;
        LoadColorScheme();
        ComputeScreenLayout();
        ZoomToExtents(PlateExtents);
        InitMenus();
    }
};
