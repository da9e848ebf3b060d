#include "platform/dialogs.h"

#include "shell/services/not_built.h"

BoxAnswer messageBox(std::string_view, std::string_view, BoxIcon, BoxButtons) { NotBuilt("messageBox"); return {}; }
std::optional<std::string> fileDialog(FileDialogRequest&) { NotBuilt("fileDialog"); return {}; }
std::optional<std::string> folderDialog(std::string_view, const std::string&) { NotBuilt("folderDialog"); return {}; }
