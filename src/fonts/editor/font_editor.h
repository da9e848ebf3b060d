// The module in which vector fonts are made and changed. Glyphs are drawn in the drawing, capitals 10 mm high on the x axis:
// the selection comes along into the editor, and a glyph that was copied there is the selection afterwards.
#pragma once

void FontEditorMenu();                        // 9911
