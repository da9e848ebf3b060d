#include "ui/forms/text_editor.h"

#include "shell/services/not_built.h"

bool EditTextFile(std::string_view, int, int) { NotBuilt("EditTextFile"); return false; }
std::vector<std::string> SplitAtChar(std::string_view, char) { NotBuilt("SplitAtChar"); return {}; }
void SplitTextFileLines(std::string_view, std::string_view, char, std::string_view) { NotBuilt("SplitTextFileLines"); }
