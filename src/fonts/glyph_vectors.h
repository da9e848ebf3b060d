// A character's program as vector records in font units, so that the drawing tools can change it.
// Records keep their curves: 13 arc (radius, start, sweep), 14 to 16 Bezier, 17 and 18 smooth
// curve, 25 and 26 spline, 128 a raw record.
#pragma once
#include <string>
#include <string_view>

#include "shell/services/vector_records.h"

TVectorArray GlyphRecords(std::string_view program);                  // damaged numbers become 0, and the user is told
std::string ProgramOfRecords(const TVectorArray& records);            // kinds that a glyph can't hold are left out

void GlyphToVectorFile(std::string_view vectorFile, int character);
void ReplaceGlyphFromVectorFile(std::string_view vectorFile, int character);
