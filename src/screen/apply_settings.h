// Some settings have working variables in other modules, which commands may change for a while.
#pragma once

void ApplyParamSettings();                // sets them all from the parameter store, each within its range: its file may hold anything
void ApplyEditedSettings();               // those that a dialog changed while the program runs; the plate stays as it is
