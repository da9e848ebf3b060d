// Draws a character of the current font: its lines, arcs and curves become short lines, placed and
// turned as the context says. The larger the text, the shorter they are beside it.
#pragma once
#include <span>

#include "services/vector_records.h"

struct TGlyphContext {
    int character = 0;
    float x = 0, y = 0;                       // the glyph's origin in millimetres
    float size = 1;                           // millimetres per font unit: a tenth of the text height
    float widthFactor = 1;
    float slant = 0;                          // tangents
    float verticalShear = 0;
    float rotation = 0;                       // radians, counter-clockwise
    bool centred = false;                     // the vertical shear is taken about the middle of the character
};

// Appends kinds 11 and 10, and 128 as it stands. A damaged character gives nothing and false; the user was told.
bool InterpretGlyph(const TGlyphContext& context, TVectorArray& records);
TVectorArray LinesOfGlyph(const TVectorArray& glyph); // the same of records (glyph_vectors.h), in font units

// Makes records in font units a character of the current font, in memory. It begins at 0 and is as wide as its ink;
// what hangs below the line, such as the foot of a j, may reach under the letter before.
void SetGlyphOfRecords(int character, TVectorArray records);

void DrawGlyphRecords(std::span<const TVectorRecord> records);        // on the work area, in the current pen
