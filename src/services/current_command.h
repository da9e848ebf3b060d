// The command that was chosen or runs now, and who listens for the next one. Anybody may write these.
#pragma once

enum TActiveModule : int {
    ModuleMain = 0,
    ModuleReliefEditor = 1,
    ModuleView3D = 2,
    ModuleStamp = 3,
    ModuleScanner = 4,
    ModuleTexts = 5,                  // sign, scale and text editors
    ModuleRasterPhoto = 6,
    ModuleMachine = 12,
    ModuleReliefWizard = 15,
    ModuleFontEditor = 7,
    ModuleCurveEditor = 24,
    ModulePathSelection = 99,
    ModuleSignText = 261,
};

enum TMenuStateBits : int {
    MenuBarAccepts = 1,
    BarButtonsAccept = 2,
    TabPanelMayBeBuilt = 4,
};

constexpr int CommandSelect = 41, CommandLeaveModule = 9998, CommandExit = 9999;

extern int CurrentCommand;            // 0: none
extern bool CloseRequested;           // the window's close button: WaitForCommand answers with CommandExit, which then asks nothing
extern bool CommandReady;             // CurrentCommand was chosen just now: ends WaitForCommand
extern int ActiveModule;              // a TActiveModule, owns the input loop
extern int MainFunction;              // the program's main mode of work; some leave texts alone
extern int MenuState;                 // TMenuStateBits; change it with SetMenuState
extern bool MainScreenActive;         // off while a module owns the side panel
