// The command that was chosen or runs now, and who listens for the next one. Anybody may write these.
#pragma once
#include <utility>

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

// Commands that are spoken of outside the table in which they stand.
enum TCommandNumber : int {
    CommandStartPoints = 40,
    CommandSelect = 41,
    CommandElementMenu = 45,          // the right button
    CommandUndo = 632,
    CommandRedo = 636,
    CommandToolLibrary = 944,
    CommandToolOfLayer = 945,
    CommandSettings = 1092,
    CommandRedraw = 1102,
    CommandShowPlate = 1105,
    CommandZoomOut = 1106,
    CommandZoomWindow = 1107,
    CommandShowAll = 1111,
    CommandPan = 1112,
    CommandZoomMenu = 1114,
    CommandMillingTrack = 1306,
    CommandMoveGuideLine = 1695,
    CommandNewHorizontalGuideLine = 1696,
    CommandNewVerticalGuideLine = 1697,
    CommandGuideLineMenu = 1698,
    CommandSave = 3113,
    CommandProgramHelp = 7901,
    CommandChooseLayer = 7926,
    CommandClickedLayer = 7927,       // in the bar
    CommandTextEditor = 9920,
    CommandManyTexts = 9921,
    CommandLeaveModule = 9998,
    CommandExit = 9999,
};

extern int CurrentCommand;            // 0: none
extern bool CloseRequested;           // the window's close button: WaitForCommand answers with CommandExit, which then asks nothing
extern bool CommandReady;             // CurrentCommand was chosen just now: ends WaitForCommand
extern int ActiveModule;              // a TActiveModule, owns the input loop
extern int MainFunction;              // the program's main mode of work; some leave texts alone
extern int MenuState;                 // TMenuStateBits; change it with SetMenuState
extern bool MainScreenActive;         // off while a module owns the side panel

class THelpAbout {                    // what the help key explains as long as this lives, in place of CurrentCommand
public:
    explicit THelpAbout(int topic) : before(std::exchange(Topic, topic)) {}
    ~THelpAbout() { Topic = before; }
    THelpAbout(const THelpAbout&) = delete;
    static int Now() { return Topic ? Topic : CurrentCommand; }

private:
    static int Topic;
    const int before;
};
