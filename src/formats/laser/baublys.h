// The three formats of Baublys marking lasers. MW3 holds depths and tools, DIG and ".3" flat contours.
// What an MW3 file cuts with tool n comes to layer n - 1, whose tool has that number.
#pragma once
#include <string>
#include <string_view>

#include "formats/imported.h"

TImported ReadBaublysMw3(std::string_view bytes);
TImported ReadBaublysDig(std::string_view bytes);

std::string WriteBaublysMw3(const TVectorArray& records);
std::string WriteBaublysDig(const TVectorArray& records);
enum TBaublys3Variant { BaublysDc = 1, BaublysSmat = 2 };
std::string WriteBaublys3(const TVectorArray& records, std::string_view ownName, TBaublys3Variant variant);

void ImportBaublysMw3();
void ImportBaublysDig();
void ExportBaublysMw3(std::string_view file);
void ExportBaublysDig(std::string_view file);
void ExportBaublys3(std::string_view file);
