// The relief editor's small menus about how the relief is shown.
#pragma once

bool ReliefDisplaySettingsMenu();             // true: the view wants to be drawn again
void ReliefShadingPaletteMenu();
void ReliefGraphicMenu();
void ShowReliefScreenPicture();
