// The selection as a file of its own: with a reference point, or as a profile.
#pragma once
#include <string_view>

void ChooseReferencePoint();                  // 77; in the file that point lies at the origin
void SaveSelectionAsProfile();                // asks to put right what a profile can't have
bool CheckProfileFile(std::string_view name); // x never falls; the first point that breaks this is marked and the user told
