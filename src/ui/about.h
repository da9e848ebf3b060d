// What the program and the computer are, in windows and in the session log.
#pragma once

void ShowAboutWindow();                   // command 1091
void ShowPerformanceInfo();               // command 1090
void LogSystemFacts();
