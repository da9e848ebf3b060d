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

// The cells of a table's row, between tabs and without the quotes that spreadsheets put around some; none behind the last that says something.
std::vector<std::string> CellsOfRow(std::string_view row);
// Every row becomes as many lines as the longest has cells. So many, or 0: there is none, or a sign's template stands before it.
int SplitCellsIntoLines(std::string_view file, char listMark = '~');

std::string ChooseListFile(std::string_view extension, int kind);     // begins in the folder of the last one; empty: none
