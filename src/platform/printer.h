// Paper. What the user chose last, printer, paper and all, lasts for the run and for every dialog that prints.
#pragma once
#include <string>
#include <string_view>

#include "platform/canvas.h"

bool ChoosePrinter(std::string_view title);                // of what is printed; false when cancelled
std::string PrinterName();                                 // empty while it prints into a file

// The part of the paper that the printer reaches, as fine as it prints and as memory allows.
struct TPrintSheet { int width = 0, height = 0; float dotsPerMillimetre = 0; };
TPrintSheet SheetOfPrinter();
bool PrintPage(const TCanvas& page, const TPrintSheet& sheet);           // false when the printer doesn't take it

bool PrintRawFile(std::string_view file, const std::string& printer);      // byte for byte, for plotters
