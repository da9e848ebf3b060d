// A new relief over the plate, and relief files opened and saved by the user. A cancel sets ErrorCode 1 and changes nothing.
#pragma once
#include <string_view>

bool NewReliefCommand();
bool CreateNewRelief(float depth, float zOffset);         // asks, proposing these
void NewReliefSizeDialog();                               // the proposals alone

void OpenReliefFile();
bool LoadReliefFile(std::string_view file);               // .HRL, .HRP, .HRS or .RLF becomes the current relief; no redraw
bool SaveReliefAs();                                      // true only when all of it is in the file
void ReliefSaveMenu();
