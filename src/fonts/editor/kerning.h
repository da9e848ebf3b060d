// The room between the letters of a font: worked out for all pairs, or set by eye for one letter.
#pragma once
#include "services/text_records.h"

// Fills the class table of the current font, in memory. Pairs move together by their narrowest gap, the more so the
// more empty area lies between them. The clearance is in font units.
void AutoKernFont(float clearance);
bool AutoKernImportedFont();                  // the current one, and into its file
void AskAutoKern();                           // 8986

// The room before and behind the character at a position (from 0) of the line, seen between its neighbours. It belongs to the font.
void EditGlyphSpacing(const TTextLineRecord& line, size_t position);
