// Plain lists of texts, a line each, as spreadsheets and editors write them.
#pragma once
#include <span>
#include <string>
#include <string_view>
#include <vector>

// In the program's own set. A file that is valid UTF-8 is read as such, any other as Windows-1252; lines end with LF or CR LF.
// Characters that the set lacks become question marks; of a list to engrave the user is told which lines were hit.
enum TListUse { ListToShow, ListToEngrave };
std::vector<std::string> ReadListLines(std::string_view file, TListUse use = ListToShow);
bool WriteListLines(std::string_view file, std::span<const std::string> lines);       // as the text editor wants it
bool SplitCellsIntoLines(std::string_view file);                      // at the tabs; every character stays

std::string ChooseListFile(std::string_view extension, int kind);     // begins in the folder of the last one; empty: none
