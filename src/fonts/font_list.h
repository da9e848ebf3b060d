// The installed fonts, as the font chooser shows them: file names and titles, kept in one list file
// so that nobody has to open every font.
#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "services/screen_region.h"

struct TFontEntry {
    std::string file, title;
};

std::vector<TFontEntry> ReadFontList();               // made anew when the folder holds other fonts
void RebuildFontList(bool byFileName);                // from the folder, else by title; over-long names are shortened
void AskRebuildFontList();                            // after an import
void CheckFontFilesPresent();                         // at start-up: says so when there is no font
std::string ReadFontTitle(std::string_view file);
void WriteFontHeaderFile(std::string_view file);
std::string FontTitleSortKey(std::string_view title);

enum TFontUse { FontToWriteWith, FontToEdit };        // one without characters can only be edited
std::string ChooseFont(std::string_view current, std::string_view sample = {}, TFontUse use = FontToWriteWith);   // the file; empty when cancelled
void DrawFontPreview(std::string_view file, std::string_view sample, const TScreenRegion& box);
