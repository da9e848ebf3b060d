#include "shell/settings_menu.h"

#include "shell/services/not_built.h"

void ColorSettingsMenu() { NotBuilt("ColorSettingsMenu"); }
void DisplaySettingsCommand() { NotBuilt("EditDisplaySettings"); }
