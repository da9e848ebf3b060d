// Runs a character's program: lines, arcs, Bezier curves, smooth curves and splines become short
// lines, placed and turned as the context says.
#pragma once
#include <span>

#include "shell/services/vector_records.h"

struct TGlyphContext {
    int character = 0;
    float x = 0, y = 0;                       // the glyph's origin in millimetres
    float size = 1;                           // millimetres per font unit: a tenth of the text height
    float widthFactor = 1;
    float slant = 0;                          // tangents
    float verticalShear = 0;
    float rotation = 0;                       // radians, counter-clockwise
    bool centred = false;                     // rotation and shear about the middle of the width; the origin stays
};

void InterpretGlyph(const TGlyphContext& context, TVectorArray& records);     // appends kinds 11, 10 and raw 128
void DrawGlyphRecords(std::span<const TVectorRecord> records);                // in the current pen

struct TPlanePoint { float x, y; };
TPlanePoint RotatePointAroundCentre(TPlanePoint point, TPlanePoint centre, float angle);
float TanOfDegrees(float angle);
