#include "shell/help_menu.h"

#include "shell/services/not_built.h"

void ProgramHelpMenu() { NotBuilt("ProgramHelpMenu"); }
