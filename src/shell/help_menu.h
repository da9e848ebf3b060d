// The menu of what a user needs around the program itself: help, language, session log, a fresh start of all settings.
#pragma once

void ProgramHelpMenu();                   // command 7901
