#include "text/character_picker.h"

#include <doctest/doctest.h>

#include "fonts/glyph_vectors.h"
#include "fonts/hze_font.h"
#include "ui/screen.h"

TEST_CASE("only characters that the font has can be picked for a text")
{
    StartScreen();
    ResetFontHeader();
    SetGlyph('A', {{KindContour, 0, 0, 0}, {KindLine, 7, 10, 0}}, 7);
    SaveFont("One.HZE");
    Script::PressKeys("B\rA\r");
    CHECK(CharacterChooser("One") == 'A');
    CHECK(Script::Done());
}
