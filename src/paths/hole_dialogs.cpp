#include "paths/hole_dialogs.h"

#include "shell/services/not_built.h"

bool RunHoleOperationWindow(std::string_view, const TDialogPicture&, int&, int&, const std::vector<THoleValue>&)
{
    NotBuilt("RunHoleOperationWindow");
    return false;
}

void EditCutOutSettings() { NotBuilt("EditCutOutSettings"); }
void EditDrillRowSettings() { NotBuilt("EditDrillRowSettings"); }
void EditHoleSettings() { NotBuilt("EditHoleSettings"); }
