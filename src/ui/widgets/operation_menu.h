// Pop-up menus as tables of entries, each with what it does.
#pragma once
#include <functional>
#include <string>
#include <vector>

#include "platform/canvas.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/widgets/popup_menu.h"

struct TOperation {
    TDialogText text;
    std::string icon;
    std::function<void()> run;
    int state = EntryBlack;                   // of a TPopupMenuEntry
};

TPopupMenuRecord MenuAtCursor(const TDialogText& title);
TPopupMenuRecord UndimmedMenu(const TDialogText& title);                    // at the cursor too; what lies behind it stays in full view
TPopupMenuRecord UndimmedMenu(const TDialogText& title, TPixel corner);

// Shows the menu with these entries and runs the chosen one. Returns its number from 1, or 0 and less for none.
int RunOperationMenu(TPopupMenuRecord& menu, const std::vector<TOperation>& operations);
int RunOperationMenu(TPopupMenuRecord&& menu, const std::vector<TOperation>& operations);
int RunOperationMenu(int title, const std::vector<TOperation>& operations);      // at the cursor
