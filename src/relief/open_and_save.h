// A new relief over the plate, and relief files opened and saved by the user. A cancel sets ErrorCode 1 and changes nothing.
#pragma once
#include <string>
#include <string_view>

#include "relief/relief_grid.h"
#include "ui/forms/file_dialog.h"

bool NewReliefCommand();
TReliefGrid CreateNewRelief(const TExtents3D& box);       // asks; a flat work grid at its bottom, for the caller to fill
void NewReliefSizeDialog();                               // the proposals alone

std::string AskReliefFile(int kind, std::string_view extension, TFileDialogMode mode);       // in the reliefs' folder; empty: cancelled
void OpenReliefFile();
void OpenReliefFileNamed(std::string_view file);          // and shows it
bool LoadReliefFile(std::string_view file);               // .HRL, .HRP, .HRS or .RLF becomes the current relief; no redraw
bool SaveReliefAs();                                      // true only when all of it is in the file
void ReliefSaveMenu();
