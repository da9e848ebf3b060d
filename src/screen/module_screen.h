// The one way into a module and back, and the loop of commands in it.
#pragma once
#include <functional>

#include "services/current_command.h"
#include "services/parameter_store.h"
#include "ui/main_window.h"
#include "ui/widgets/button_bar.h"

enum TModuleSelection { SelectionReturns, SelectionWaits, SelectionStays };       // to its layer; parked until the end; in the module's hands

// The screen belongs to the module for as long as this lives; then the main screen is as it was, with the drawing,
// its selection, layer bar, menus and buttons, whatever the module or the settings in it have changed.
class TModuleScreen {
public:
    // The buttons are those that the module obeys. One with menus of its own shows them itself.
    TModuleScreen(TActiveModule module, TButtonBarMode buttons, TModuleSelection selection = SelectionReturns, bool withMenus = false);
    ~TModuleScreen();
    TModuleScreen(const TModuleScreen&) = delete;

private:
    const bool parks;
};

bool LeadsBack(int command);                  // from a module to what was there before

// Runs the user's commands, each within memory, until one leads back. Tells what went wrong, and keeps the settings.
struct TModuleLoop {
    std::function<void()> prepare = [] {};    // before each wait; a click into the work area runs what it leaves in CurrentCommand
    std::function<void(int command)> run;     // one that has ended the module leaves CommandLeaveModule in CurrentCommand
    std::function<bool(int command)> ends = LeadsBack;
    void (*release)() = WaitMouseRelease;     // CheckPointerLeftView where a press may already choose what comes next
    std::function<void()> keepSettings = KeepParams;
};
void RunModuleLoop(const TModuleLoop& loop);
