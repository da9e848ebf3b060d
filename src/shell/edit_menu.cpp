#include "shell/edit_menu.h"

#include "shell/services/not_built.h"


bool RunEditPopupMenu() { NotBuilt("RunEditPopupMenu"); return {}; }
TGroupState SelectionGroupState(std::string_view) { NotBuilt("SelectionGroupState"); return {}; }
void ReturnSelectionWithUndo() { NotBuilt("ReturnSelectionWithUndo"); }
void PickInAnyLayerCommand() { NotBuilt("PickInAnyLayerCommand"); }
void ShowPathInfoCommand() { NotBuilt("ShowPathInfoCommand"); }
