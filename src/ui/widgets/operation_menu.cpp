#include "ui/widgets/operation_menu.h"

#include "ui/main_window.h"
#include "ui/soft_cursor.h"

static TPixel AboveCursor() { return {CursorX, CursorY - 32}; }

TPopupMenuRecord MenuAtCursor(const TDialogText& title) { return {.X = AboveCursor().x, .Y = AboveCursor().y, .Title = title.str()}; }
TPopupMenuRecord UndimmedMenu(const TDialogText& title) { return UndimmedMenu(title, AboveCursor()); }
TPopupMenuRecord UndimmedMenu(const TDialogText& title, TPixel corner) { return {.X = corner.x, .Y = corner.y, .Title = title.str(), .DimBackground = false}; }

int RunOperationMenu(TPopupMenuRecord& menu, const std::vector<TOperation>& operations)
{
    menu.Entries.clear();
    for (const auto& operation : operations) menu.Entries.push_back({operation.text.str(), operation.icon, operation.state});
    const int chosen = ShowPopupMenu(menu);
    if (chosen < 1) return chosen;
    WaitMouseRelease();
    operations[chosen - 1].run();
    return chosen;
}

int RunOperationMenu(TPopupMenuRecord&& menu, const std::vector<TOperation>& operations) { return RunOperationMenu(menu, operations); }
int RunOperationMenu(int title, const std::vector<TOperation>& operations) { return RunOperationMenu(MenuAtCursor(title), operations); }
