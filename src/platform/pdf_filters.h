// A few bytes of a PDF file can unpack to any size, and qpdf unpacks some streams on its own while it looks for an object.
// These filters take the place of its own, and all of them together give no more than they were allowed.
#pragma once
#include <cstddef>

void AllowPdfUnpacking(size_t bytes);         // from now on
bool PdfUnpackedTooMuch();                    // since then
