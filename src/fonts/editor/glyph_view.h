// What the font editor works on and shows: one font, and one glyph that lies between the font's guide lines until it is stored.
#pragma once
#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "services/screen_region.h"
#include "services/vector_records.h"

struct TFontEditorState {
    std::string font;                         // its file; empty: none is chosen
    int character = 'A';
    TVectorArray glyph;
    bool showsOverview = false;               // all glyphs in place of the one
};
extern TFontEditorState FontEditor;           // the editor's commands change it; it stays from one visit to the next

bool LoadEditedFont();                        // as the current one. False: there is none, and the user was told
bool SaveEditedFont();                        // after changes in memory, which are forgotten when it fails
void EditFont(std::string_view file);         // chooses it and shows all its glyphs
void EditCharacter(int character);            // takes its glyph from the current font and shows it

void SetGlyphEditBox();                       // the view of one glyph
void ShowFontOverview();
void DrawFontEditorView();                    // into the view as it is

// Lines in font units at a pixel, in the current pen.
void DrawGlyphAtPixel(const TVectorArray& lines, float x, float baseLine, float pixelsInUnit);

// A table of all codes with their glyphs, to choose one with the mouse, the arrows or its own key; with onlyDefined
// none that the current font lacks.
struct TShownGlyph {
    TVectorArray lines;
    float width = 0;
};
std::optional<int> ChooseCharacter(std::string_view title, int first, const std::function<TShownGlyph(int character)>& glyphOf, bool onlyDefined = false);
std::optional<int> ChooseCharacter(int titleText, int first, bool onlyDefined = false);     // of the current font
