// Plain lists of texts, a line each, as spreadsheets and editors write them.
#pragma once
#include <span>
#include <string>
#include <string_view>
#include <vector>

// In the program's own set. A file that is valid UTF-8 is read as such, any other as Windows-1252; lines end with LF or CR LF.
std::vector<std::string> ReadListLines(std::string_view file);
bool WriteListLines(std::string_view file, std::span<const std::string> lines);       // Windows-1252, as the text editor wants it

std::string ChooseListFile(std::string_view extension, int kind);     // begins in the folder of the last one; empty: none
