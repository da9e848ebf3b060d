#include "services/current_command.h"

constinit int CurrentCommand = 0;
constinit bool CloseRequested = false;
constinit bool CommandReady = false;
constinit int ActiveModule = ModuleMain;
constinit int MainFunction = 0;
constinit int MenuState = 0;
constinit bool MainScreenActive = false;
constinit int THelpAbout::Topic = 0;
