// What is known of a command by its number alone. What it does stands in the table of its module.
#pragma once
#include <string_view>

enum TCommandTraits : int {
    Repeats = 1,                              // runs again with every click in the drawing, until another command is chosen
    TakesClicks = 2,                          // works with clicks in the drawing; menus, dialogs and what acts at once don't
    NeedsSelection = 4,                       // without one the user picks first
    GreyedWithoutSelection = 8,               // the tab panel doesn't offer it then; most others that need one let the user pick
    SameEverywhere = 16,                      // modules with a loop of their own leave it to the main table
    SameInTextModes = 32,                     // as these do
    ChangesClicked = 64,                      // or deletes it: Esc leads back to selecting, as the next click is meant to select
};
bool CommandHas(int command, int trait);

std::string_view CommandNameOf(int command);  // short, and its icon has it too; empty when it has none. Icon names ignore case
std::string_view IconOfCommand(int command);  // its name's, or one of its own
