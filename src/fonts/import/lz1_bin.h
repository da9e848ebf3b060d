// Two older kinds of font files: LZ1 holds vector records, BIN programs for a pen in numbers of seven bits a byte.
#pragma once
#include "fonts/import/imported_font.h"

enum TBinVariant { BinAllCodes, BinControlCodes };        // the latter puts the codes 0 to 31 at 32 to 63

TImportedFont ReadLz1Font(std::string_view bytes);
TImportedFont ReadBinFont(std::string_view bytes, TBinVariant variant);

// These return the new font's file, or nothing.
std::string ImportLz1Font();
std::string ImportBinFont(TBinVariant variant);
