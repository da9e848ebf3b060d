// The one dialog in which the user chooses a file to open or names one to save, with a picture and the note of it.
#pragma once
#include <span>
#include <string>
#include <string_view>

#include "platform/text.h"

enum TFileDialogMode { OpenExisting = 0, SaveAs = 1, OpenToDelete = 2, OpenToCopy = 3 };     // the last two differ in their title

// The full name with its extension in upper case; empty when cancelled or of a kind that isn't accepted. The
// first name may be a folder. The kind is the list of extensions; 10 takes the default extension or any.
// Replacing an existing file was confirmed by the user.
std::string RunFileDialog(std::string_view initialName, std::string_view defaultExtension, int kind, TFileDialogMode mode);
// The same from the folder that a parameter block keeps, which is the chosen file's afterwards.
std::string ChooseFileInKeptFolder(int folderBlock, std::string_view defaultExtension, int kind, TFileDialogMode mode);
std::string AskFileToOpen(int folderBlock, std::string_view defaultExtension, int kind);

extern bool FileDialogOpen;

enum TFileAnswer { FileNotAsked, FileChosen, FileRefused };
extern TFileAnswer LastFileAnswer;             // who wants to know how a command ended sets FileNotAsked before it
extern std::string LastChosenFile;

// Four lines that are stored with a drawing, a tool library or a parameter set, in Windows-1252 as files hold them.
// The text store sets this; the save dialogs of these three let the user edit them.
extern std::span<TText<50>> (*FileNoteProc)();
