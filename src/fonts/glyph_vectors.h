// A character's program as vector records in font units, so that it can be drawn and the drawing tools
// can change it. Records keep their curves: 13 arc (radius, start, sweep), 14 to 16 Bezier curve,
// 17 and 18 smooth curve, 25 and 26 spline, 128 a raw record.
#pragma once
#include <string>
#include <string_view>

#include "services/vector_records.h"

constexpr uint8_t GlyphBezierFirst = 14, GlyphBezierSecond = 15, GlyphBezierEnd = 16, GlyphCurveDirection = 17, GlyphSplineControl = 25, GlyphSplineEnd = 26;
constexpr bool EndsGlyphPiece(int kind)                   // the pen comes to this point
{
    return kind == KindPoint || kind == KindContour || kind == KindCurvePoint || kind == GlyphBezierEnd || kind == GlyphSplineEnd;
}

struct TGlyphRecords {
    TVectorArray records;
    int damaged = 0;                                      // numbers that can't be meant; they became 0
};
TGlyphRecords RecordsOfProgram(std::string_view program);         // ends at the first byte that is no operation
std::string ProgramOfRecords(const TVectorArray& records);        // kinds that a glyph can't hold are left out

// Of the current font, in memory: SaveFont when all are there.
TVectorArray GlyphRecords(int character);
void SetGlyph(int character, const TVectorArray& records, float width);
