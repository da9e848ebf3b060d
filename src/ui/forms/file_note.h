// The file note: up to four lines of 50 characters that the user wrote for a drawing, a tool library or a parameter
// set. Texts here are in the program's own set, their lines divided by "\n".
#pragma once
#include <string>
#include <string_view>

constexpr int FileNoteLines = 4, FileNoteLength = 50;

std::string ReadFileNote(std::string_view file);           // empty for files without one, damaged ones included
bool RunNoteEditor(std::string& note);                     // true when the user confirmed
