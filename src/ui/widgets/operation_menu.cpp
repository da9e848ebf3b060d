#include "ui/widgets/operation_menu.h"

#include "services/program_texts.h"
#include "ui/soft_cursor.h"

TPopupMenuRecord MenuAtCursor(int title) { return {.X = CursorX, .Y = CursorY - 32, .Title = GetProgramText(title)}; }

int RunOperationMenu(TPopupMenuRecord& menu, const std::vector<TOperation>& operations)
{
    menu.Entries.clear();
    for (const auto& operation : operations) menu.Entries.push_back({operation.text.str(), operation.icon, operation.state});
    const int chosen = ShowPopupMenu(menu);
    if (chosen > 0) operations[size_t(chosen - 1)].run();
    return chosen;
}

int RunOperationMenu(int title, const std::vector<TOperation>& operations)
{
    auto menu = MenuAtCursor(title);
    return RunOperationMenu(menu, operations);
}
