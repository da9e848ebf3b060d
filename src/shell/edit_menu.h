// The menu of a right click in the drawing: what can be done with the selection.
#pragma once
#include <string_view>

bool RunEditPopupMenu();                              // true: elements were picked, and a text line may be meant

enum TGroupState { NoGroup, IsGroup, NothingThere };
TGroupState SelectionGroupState(std::string_view file);

void ReturnSelectionWithUndo();
void PickInAnyLayerCommand();
void ShowPathInfoCommand();
