// What can be done to the records of a glyph (glyph_vectors.h) while its curves stay curves.
#pragma once
#include "services/vector_records.h"

TExtentsRecord GlyphExtents(const TVectorArray& glyph);           // of what it draws; all 0 when that is nothing
void ShiftGlyph(TVectorArray& glyph, float leftwards);
void ScaleGlyph(TVectorArray& glyph, float raisedBy, float factor);      // raised first
float NormaliseGlyph(TVectorArray& glyph);                        // it begins at x 0; returns its width

TVectorArray ReversedGlyph(const TVectorArray& glyph);            // backwards from its last point
TVectorArray RepairGlyphOrientation(const TVectorArray& glyph);   // outer contours counter-clockwise, holes clockwise; open ones stay
// Type designers lay a cedilla or a ring over its letter, and no cutter can follow that: such a glyph becomes the lines around all its parts.
TVectorArray WeldedGlyph(const TVectorArray& glyph);

TVectorArray GlyphOfLines(const TVectorArray& drawing);           // flat, and with arcs within the tolerance of the settings
