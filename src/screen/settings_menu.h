// The settings of view, display, layers, corrections and texts, and the colour scheme, on one panel with tabs.
#pragma once

void ColorSettingsMenu();                 // command 1092
void DisplaySettingsCommand();            // command 1094: the second tab alone
