// The font editor's commands that change all glyphs of a font, and the direction of their contours.
#pragma once

// These change the glyphs of the current font, in memory.
void ScaleFont(float raisedBy, float factor); // the widths stay
void NormaliseFont();                         // each glyph begins at 0 and is as wide as it draws; a narrow blank becomes as wide as E

void TransformFont();                         // 8995; the font as it was stays beside it as .BAK
void DeleteFontBackup();
void GlyphOperationsMenu();                   // 8979
