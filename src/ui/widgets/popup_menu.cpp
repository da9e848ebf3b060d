#include "ui/widgets/popup_menu.h"

#include "shell/services/not_built.h"

int ShowPopupMenu(TPopupMenuRecord&) { NotBuilt("ShowPopupMenu"); return {}; }
int ShowPopupMenuEx(TPopupMenuRecord&, int, int, int, int) { NotBuilt("ShowPopupMenuEx"); return {}; }
void InitPopupMenu(TPopupMenuRecord&) { NotBuilt("InitPopupMenu"); }
void SetPopupStates(TPopupMenuRecord&, int) { NotBuilt("SetPopupStates"); }
