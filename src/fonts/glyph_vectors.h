// A character's program as vector records in font units, so that it can be drawn and the drawing tools
// can change it. Records keep their curves; KindLayer is a raw record.
#pragma once
#include <string>
#include <string_view>

#include "services/vector_records.h"

constexpr bool EndsGlyphPiece(int kind)                   // the pen comes to this point
{
    return kind == KindPoint || kind == KindContour || kind == KindCurvePoint || kind == KindBezierEnd || kind == KindSplineEnd;
}

struct TGlyphRecords {
    TVectorArray records;
    int damaged = 0;                                      // numbers that can't be meant; they became 0
};
TGlyphRecords RecordsOfProgram(std::string_view program);         // ends at the first byte that is no operation
std::string ProgramOfRecords(const TVectorArray& records);        // kinds that a glyph can't hold are left out

// The glyphs of the current font, in memory: SaveFont when all are there.
TVectorArray GlyphRecords(int character);
void SetGlyph(int character, const TVectorArray& records, float width);
