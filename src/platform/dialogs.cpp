#include "platform/dialogs.h"

#include "shell/services/not_built.h"

BoxAnswer ShowMessageBox(std::string_view, std::string_view, BoxIcon, BoxButtons) { NotBuilt("messageBox"); return {}; }
std::optional<std::string> ChooseFile(FileDialogRequest&) { NotBuilt("fileDialog"); return {}; }
std::optional<std::string> ChooseFolder(std::string_view, const std::string&) { NotBuilt("folderDialog"); return {}; }
