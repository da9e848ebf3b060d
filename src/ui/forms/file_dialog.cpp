#include "ui/forms/file_dialog.h"

#include "shell/services/not_built.h"

std::string RunFileDialog(std::string_view, std::string_view, int, TFileDialogMode) { NotBuilt("RunFileDialog"); return {}; }
