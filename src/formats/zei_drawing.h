// Drawings in ZEI files, which are numbered from 01. A project has such a row of files for each tool path, told apart by a
// letter in front of the number.
#pragma once
#include <string_view>

#include "formats/imported.h"

// The name is that which the user chose; it is cut so that letter and number fit into eight characters. False: he was told.
bool WriteZeiDrawing(const TVectorArray& records, std::string_view name);
bool WriteZeiProject(const TVectorArray& records, std::string_view name);
TImported ReadZeiProject(std::string_view anyOfItsFiles);

void ExportZei(std::string_view file);        // 3101
void ExportZeiProject(std::string_view file); // 3127
void ImportZeiCharacter();                    // 3002
void ImportZeiProject();                      // 3003
