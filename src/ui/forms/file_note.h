// The file note: four lines that the user wrote for a drawing, a project, a tool library or a parameter set. Files hold them in
// Windows-1252. As a text they are in the program's own set, divided by "\n", without empty lines at the end.
#pragma once
#include <span>
#include <string>
#include <string_view>

#include "platform/text.h"

constexpr int FileNoteLines = 4, FileNoteLength = 50;

std::string TextOfNote(std::span<const TText<FileNoteLength>> note);
void SetNote(std::span<TText<FileNoteLength>> note, std::string_view text);        // what is too long is cut

std::string ReadFileNote(std::string_view file);           // empty for files without one, damaged ones included
bool RunNoteEditor(std::string& text);                     // true when the user confirmed
