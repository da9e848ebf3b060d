#include "text/character_picker.h"

#include "fonts/editor/glyph_view.h"
#include "fonts/hze_font.h"

int CharacterChooser(std::string_view font)
{
    constexpr int title = 2128;
    return LoadTextFont(font) ? ChooseCharacter(title, 'A', true).value_or(0) : 0;
}
