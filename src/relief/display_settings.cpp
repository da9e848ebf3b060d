#include "relief/display_settings.h"

#include "shell/services/not_built.h"

bool ReliefDisplaySettingsMenu() { NotBuilt("ReliefDisplaySettingsMenu"); return {}; }
void ReliefShadingPaletteMenu() { NotBuilt("ReliefShadingPaletteMenu"); }
void ReliefGraphicMenu() { NotBuilt("ReliefGraphicMenu"); }
void ShowReliefScreenPicture() { NotBuilt("ShowReliefScreenPicture"); }
void ReliefProjectionShapeMenu() { NotBuilt("ReliefProjectionShapeMenu"); }
