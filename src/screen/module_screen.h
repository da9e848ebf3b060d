// The screen belongs to a module for as long as this lives; then the main screen is as it was, with the drawing.
#pragma once
#include "services/current_command.h"

class TModuleScreen {
public:
    explicit TModuleScreen(TActiveModule module, bool keepsSelection = false);
    ~TModuleScreen();
    TModuleScreen(const TModuleScreen&) = delete;

private:
    const int pageBefore;
};
