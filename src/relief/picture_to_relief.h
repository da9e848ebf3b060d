// Pictures as reliefs: dark and light become low and high, and the picture's resolution gives the size.
// A picture that can't be read whole changes nothing, and the user is told.
#pragma once
#include <string>
#include <string_view>

#include "relief/relief_grid.h"
#include "ui/forms/file_dialog.h"

// .BMP, .PCX, .GIF, .JPG and .TIF.
TReliefGrid PictureAsWorkGrid(std::string_view picture);
bool PictureToRelief(std::string_view picture, std::string_view reliefFile);        // the current relief can be brought back by undo
bool StorePictureRelief(TReliefGrid grid, std::string_view reliefFile);             // its second half; a black below all cells stays in the header

enum TPictureImport { ImportAsItIs = 0, ImportShallow = 1 };             // shallow: 0.5 mm high
bool ImportPictureAsRelief(std::string_view picture, int mode);          // and asks for its size
bool ImportPictureCommand(int mode = ImportAsItIs);

// In the folder that pictures came from last; kinds are those of the file dialog. Empty: cancelled.
constexpr int PictureFilesKind = 15;
std::string AskPictureFile(int kind = PictureFilesKind, std::string_view extension = "", TFileDialogMode mode = OpenExisting);
