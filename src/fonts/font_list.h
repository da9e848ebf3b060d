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

std::vector<TFontEntry> ReadFontList();               // made anew when it is missing or damaged
void RebuildFontList(bool byFileName);                // from the folder, else by title; over-long names are shortened
void AskRebuildFontList();                            // after an import
void CheckFontFilesPresent();                         // at start-up: says so when there is no font
std::string ReadFontTitle(std::string_view file);
void WriteFontHeaderFile(std::string_view file);
std::string FontTitleSortKey(std::string_view title);

std::string ChooseFont(std::string_view current, std::string_view sample = {});   // the file; empty when cancelled
void DrawFontPreview(std::string_view file, std::string_view sample, const TScreenRegion& box);
