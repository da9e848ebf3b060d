// A project is the drawing with all files its reliefs refer to, packed into one (.PRO): a head with the file note, and
// an LHA archive of the project folder. Opening one unpacks and checks it first; then folder and drawing change at once.
#pragma once
#include <string_view>

bool LiesInProject(std::string_view file);    // in the folder of the project that is open
bool SaveProject();                           // true when the project file is written
void OpenProject();
void CloseProjectPrompt();
void FollowMovedProject();                    // at start-up: in a copy of the program's folder "Save" must not write into the original

// Without any question; for the commands above and whoever brings projects from elsewhere.
bool WriteProjectFile(std::string_view name);
bool LoadProjectFile(std::string_view name);             // the project folder then holds what was in the file and nothing else, and its drawing is open
