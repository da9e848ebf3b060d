#include "platform/font.h"

#include <cmath>
#include <map>
#include <memory>
#include <string>
#include <tuple>
#include <utility>
#include <vector>

#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_TRUETYPE_TABLES_H

#include <QString>

#include "platform/character_set.h"
#include "platform/text.h"

constinit bool DosConversion = true;

namespace {

constexpr const char* FaceFiles[] = {          // by FontFace
    "liberation/LiberationMono-Regular.ttf", "dejavu/DejaVuSans.ttf", "dejavu/DejaVuSans-Bold.ttf",
};
constexpr std::string_view FontFolder = "/usr/share/fonts/truetype/";

FT_Face openFace(TFontFace face)
{
    static FT_Library library = [] { FT_Library made{}; FT_Init_FreeType(&made); return made; }();
    static std::map<TFontFace, FT_Face> open;
    const auto [place, isNew] = open.try_emplace(face, nullptr);
    if (isNew && FT_New_Face(library, (std::string(FontFolder) + FaceFiles[int(face)]).c_str(), 0, &place->second)) place->second = nullptr;
    return place->second;
}

float averageSmallLetter(FT_Face face)         // as a part of the font's size
{
    float sum = 0;
    for (FT_ULong letter = 'a'; letter <= 'z'; letter++) {
        FT_Load_Char(face, letter, FT_LOAD_NO_SCALE);
        sum += float(face->glyph->metrics.horiAdvance);
    }
    return sum / 26 / face->units_per_EM;
}

using TMask = std::vector<uint8_t>;

// Counter-clockwise, pixel for pixel: an upright letter stays as crisp as it was.
void quarterTurn(TFont::TGlyph& glyph, TMask& mask)
{
    const TFont::TGlyph flat = glyph;
    TMask turned;
    for (int x = flat.width - 1; x >= 0; x--)
        for (int y = 0; y < flat.height; y++) turned.push_back(mask[y * flat.width + x]);
    mask = std::move(turned);
    glyph = {.left = flat.top, .top = -(flat.left + flat.width), .width = flat.height, .height = flat.width,
             .advanceX = flat.advanceY, .advanceY = -flat.advanceX};
}

void addGlyph(TFont& font, int code, const FT_GlyphSlot slot, int quarterTurns)
{
    const FT_Bitmap& bitmap = slot->bitmap;
    TFont::TGlyph glyph{
        .left = slot->bitmap_left, .top = -slot->bitmap_top, .width = int(bitmap.width), .height = int(bitmap.rows),
        .advanceX = float(slot->advance.x) / 64, .advanceY = -float(slot->advance.y) / 64,
    };
    TMask mask;
    for (int y = 0; y < glyph.height; y++) mask.insert(mask.end(), bitmap.buffer + y * bitmap.pitch, bitmap.buffer + y * bitmap.pitch + glyph.width);
    for (int i = 0; i < quarterTurns; i++) quarterTurn(glyph, mask);
    glyph.mask = uint32_t(font.masks.size());
    font.masks.insert(font.masks.end(), mask.begin(), mask.end());
    font.glyphs[code] = glyph;
}

char32_t shownCode(char character) { return UnicodeOfChar(DosConversion ? character : ExchangedCode(character)); }

std::unique_ptr<TFont> makeFont(TFontFace wanted, int height, int width, int angle)
{
    auto font = std::make_unique<TFont>();
    font->height = height;
    const FT_Face face = openFace(wanted);
    const auto* metrics = face ? static_cast<const TT_OS2*>(FT_Get_Sfnt_Table(face, FT_SFNT_OS2)) : nullptr;
    if (!metrics || height <= 0) return font;

    const float ascent = float(metrics->usWinAscent) / face->units_per_EM, descent = float(metrics->usWinDescent) / face->units_per_EM;
    const float size = float(height) / (ascent + descent);
    const float sizeAcross = width > 0 ? float(width) / averageSmallLetter(face) : size;
    FT_Set_Char_Size(face, FT_F26Dot6(std::lround(sizeAcross * 64)), FT_F26Dot6(std::lround(size * 64)), 72, 72);

    const double turn = angle * 3.14159265358979 / 1800;
    font->baseX = float(std::sin(turn)) * std::round(size * ascent);
    font->baseY = float(std::cos(turn)) * std::round(size * ascent);

    // Stems on whole pixels are what makes small texts crisp. A slanted text has none to gain.
    const bool slanted = angle % 900 != 0;
    const auto sine = FT_Fixed(slanted ? std::lround(std::sin(turn) * 65536) : 0),
        cosine = FT_Fixed(slanted ? std::lround(std::cos(turn) * 65536) : 65536);
    FT_Matrix matrix{cosine, -sine, sine, cosine};
    FT_Set_Transform(face, &matrix, nullptr);
    const int hints = slanted ? FT_LOAD_NO_HINTING : face->style_flags & FT_STYLE_FLAG_BOLD ? FT_LOAD_TARGET_LIGHT : FT_LOAD_FORCE_AUTOHINT;
    const int quarterTurns = slanted ? 0 : (angle / 900 % 4 + 4) % 4;
    for (int code = 0; code < 256; code++)
        if (!FT_Load_Char(face, shownCode(char(code)), FT_LOAD_RENDER | FT_LOAD_NO_BITMAP | hints)) addGlyph(*font, code, face->glyph, quarterTurns);
    return font;
}

}  // namespace

const TFont& FontOf(TFontFace face, int height, int width, int angle)
{
    static std::map<std::tuple<TFontFace, int, int, int, bool>, std::unique_ptr<TFont>> fonts;
    std::unique_ptr<TFont>& font = fonts[{face, height, width, angle, DosConversion}];
    if (!font) font = makeFont(face, height, width, angle);
    return *font;
}

int TFont::TextWidth(std::string_view text) const
{
    float x = 0, y = 0;
    for (const char character : text) {
        x += glyphs[uint8_t(character)].advanceX;
        y += glyphs[uint8_t(character)].advanceY;
    }
    return int(std::lround(std::hypot(x, y)));
}
