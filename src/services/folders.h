// Where the program finds its files. Both folders end with a backslash and are the same today; the current
// folder is that folder too, so a bare name means a file of the drawing.
#pragma once
#include <string>

extern std::string ProgramFolder;         // texts, menus, fonts, icons; set at start
extern std::string DataFolder;            // work files, settings, session log; set at start
inline std::string ProjectFolder() { return DataFolder + "PROJECT\\"; }            // drawings and profiles of the project that is open
