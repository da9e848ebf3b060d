// The open and save dialogs of the program, with previews and notes.
#pragma once
#include <string>
#include <string_view>

enum TFileDialogMode { OpenExisting = 0, SaveAs = 1 };

// The full name with its extension in upper case; empty when cancelled or of a kind that isn't accepted. The
// first name may be a folder. The kind is the list of extensions; 10 takes the default extension or any.
std::string RunFileDialog(std::string_view initialName, std::string_view defaultExtension, int kind, TFileDialogMode mode);
