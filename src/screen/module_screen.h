// The one way into a module and back. The screen belongs to it for as long as this lives; then the main screen is as it was,
// with the drawing, its selection, layer bar, menus and buttons, whatever the module or the settings in it have changed.
#pragma once
#include "services/current_command.h"
#include "ui/widgets/button_bar.h"

enum TModuleSelection { SelectionReturns, SelectionWaits, SelectionStays };       // to its layer; parked until the end; in the module's hands

class TModuleScreen {
public:
    // The buttons are those that the module obeys. One with menus of its own shows them itself.
    TModuleScreen(TActiveModule module, TButtonBarMode buttons, TModuleSelection selection = SelectionReturns, bool withMenus = false);
    ~TModuleScreen();
    TModuleScreen(const TModuleScreen&) = delete;

private:
    const bool parks;
};
