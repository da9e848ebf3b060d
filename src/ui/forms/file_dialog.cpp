#include "ui/forms/file_dialog.h"

#include "shell/services/not_built.h"

bool FileDialogOpen = false;
TText<50>* (*FileNoteProc)() = [] { return static_cast<TText<50>*>(nullptr); };

std::string RunFileDialog(std::string_view, std::string_view, int, TFileDialogMode) { NotBuilt("RunFileDialog"); return {}; }
