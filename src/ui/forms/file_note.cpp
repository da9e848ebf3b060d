#include "ui/forms/file_note.h"

#include "shell/services/not_built.h"

std::string ReadFileNote(std::string_view) { NotBuilt("ReadFileNote"); return {}; }
bool RunNoteEditor(std::string&) { NotBuilt("RunNoteEditor"); return false; }
