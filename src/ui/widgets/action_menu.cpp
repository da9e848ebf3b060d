#include "ui/widgets/action_menu.h"

#include "ui/main_window.h"
#include "ui/soft_cursor.h"

bool RunActionMenu(const TDialogText& title, const std::vector<TMenuAction>& actions) { return RunActionMenuAt({CursorX, CursorY - 32}, title, actions); }

bool RunActionMenuAt(Point corner, const TDialogText& title, const std::vector<TMenuAction>& actions)
{
    TPopupMenuRecord menu{.X = corner.x, .Y = corner.y, .Title = title.str(), .DimBackground = false};
    for (const auto& action : actions) menu.Entries.push_back({action.text.str(), std::string(action.icon), action.state});
    const int chosen = ShowPopupMenu(menu);
    if (chosen < 1) return false;
    WaitMouseRelease();
    actions[size_t(chosen - 1)].run();
    return true;
}

bool AskNumber(const TDialogText& title, const TDialogText& caption, float& value, TRowKind limits)
{
    struct TNumber { float Value; } number{value};
    if (!EditSettings(number, title, {{caption, &TNumber::Value, std::move(limits)}})) return false;
    value = number.Value;
    return true;
}
