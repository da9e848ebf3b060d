// A pop-up menu whose entries each run something, as nearly all menus of the relief's commands do.
#pragma once
#include <functional>

#include "platform/canvas.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/widgets/popup_menu.h"

constexpr int StateChosen = 33;               // of an entry that says what is in force

struct TMenuAction {
    TDialogText text;
    std::string_view icon;
    std::function<void()> run;
    int state = 1;
};
bool RunActionMenu(const TDialogText& title, const std::vector<TMenuAction>& actions);       // false: closed without a choice
bool RunActionMenuAt(Point corner, const TDialogText& title, const std::vector<TMenuAction>& actions);

bool AskNumber(const TDialogText& title, const TDialogText& caption, float& value, TRowKind limits);       // false: cancelled
