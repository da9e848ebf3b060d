#include "platform/outlines.h"

#include <algorithm>
#include <cstdlib>
#include <tuple>

#include <fontconfig/fontconfig.h>
#include <ft2build.h>
#include FT_FREETYPE_H
#include FT_OUTLINE_H
#include <hb.h>

namespace {

struct TFoundFont {
    std::string sortedBy;
    int distance;                             // from the plain or bold weight and the normal width
    TInstalledFont font;

    auto order() const { return std::tie(sortedBy, font.family, font.bold, font.italic, distance, font.file); }
};

std::string TextField(FcPattern* pattern, const char* field)
{
    FcChar8* text = nullptr;
    FcPatternGetString(pattern, field, 0, &text);
    return text ? reinterpret_cast<char*>(text) : "";
}

int NumberField(FcPattern* pattern, const char* field, int otherwise)
{
    int number = otherwise;
    FcPatternGetInteger(pattern, field, 0, &number);
    return number;
}

TFoundFont ReadPattern(FcPattern* pattern)
{
    const int weight = NumberField(pattern, FC_WEIGHT, FC_WEIGHT_REGULAR);
    const bool bold = weight >= FC_WEIGHT_DEMIBOLD;
    const bool italic = NumberField(pattern, FC_SLANT, FC_SLANT_ROMAN) != FC_SLANT_ROMAN;
    const std::string family = TextField(pattern, FC_FAMILY);
    FcChar8* small = FcStrDowncase(reinterpret_cast<const FcChar8*>(family.c_str()));
    const std::string sortedBy = small ? reinterpret_cast<char*>(small) : "";
    FcStrFree(small);
    return {sortedBy,
            std::abs(weight - (bold ? FC_WEIGHT_BOLD : FC_WEIGHT_REGULAR)) + std::abs(NumberField(pattern, FC_WIDTH, FC_WIDTH_NORMAL) - FC_WIDTH_NORMAL),
            {family, bold, italic, TextField(pattern, FC_FILE), NumberField(pattern, FC_INDEX, 0)}};
}

}  // namespace

std::vector<TInstalledFont> InstalledFonts()
{
    FcPattern* wanted = FcPatternBuild(nullptr, FC_SCALABLE, FcTypeBool, FcTrue, FC_VARIABLE, FcTypeBool, FcFalse, nullptr);
    FcObjectSet* fields = FcObjectSetBuild(FC_FAMILY, FC_FILE, FC_INDEX, FC_WEIGHT, FC_SLANT, FC_WIDTH, FC_FONTFORMAT, nullptr);
    FcFontSet* set = FcFontList(nullptr, wanted, fields);
    std::vector<TFoundFont> found;
    for (int i = 0; set && i < set->nfont; i++) {
        const std::string format = TextField(set->fonts[i], FC_FONTFORMAT);
        TFoundFont font = ReadPattern(set->fonts[i]);
        const bool instance = font.font.face > 0xFFFF;        // one of the named styles of a variable font
        if ((format == "TrueType" || format == "CFF") && !font.font.family.empty() && !instance) found.push_back(std::move(font));
    }
    if (set) FcFontSetDestroy(set);
    FcObjectSetDestroy(fields);
    FcPatternDestroy(wanted);

    std::sort(found.begin(), found.end(), [](const TFoundFont& a, const TFoundFont& b) { return a.order() < b.order(); });
    std::vector<TInstalledFont> fonts;
    for (const auto& [sortedBy, distance, font] : found)
        if (fonts.empty() || std::tie(fonts.back().family, fonts.back().bold, fonts.back().italic) != std::tie(font.family, font.bold, font.italic))
            fonts.push_back(font);
    return fonts;
}

struct TOutlineFont::Inside {
    std::string bytes;                        // of a font that isn't read from its file
    FT_Library library = nullptr;
    FT_Face face = nullptr;
    hb_font_t* shaper = nullptr;              // knows the kerning of every kind of font

    ~Inside()
    {
        hb_font_destroy(shaper);
        if (face) FT_Done_Face(face);
        if (library) FT_Done_FreeType(library);
    }
};

TOutlineFont::TOutlineFont(const std::string& file, int face) : inside(std::make_unique<Inside>())
{
    if (FT_Init_FreeType(&inside->library) != 0) return;
    if (FT_New_Face(inside->library, file.c_str(), face, &inside->face) != 0 || !FT_IS_SCALABLE(inside->face)) return;
    FT_Select_Charmap(inside->face, FT_ENCODING_UNICODE);
    hb_blob_t* bytes = hb_blob_create_from_file_or_fail(file.c_str());
    if (!bytes) return;
    hb_face_t* tables = hb_face_create(bytes, unsigned(face));
    inside->shaper = hb_font_create(tables);
    hb_face_destroy(tables);
    hb_blob_destroy(bytes);
}

TOutlineFont::TOutlineFont(Bytes bytes) : inside(std::make_unique<Inside>())
{
    inside->bytes = std::move(bytes.file);
    const auto* first = reinterpret_cast<const FT_Byte*>(inside->bytes.data());
    if (FT_Init_FreeType(&inside->library) != 0) return;
    if (FT_New_Memory_Face(inside->library, first, FT_Long(inside->bytes.size()), 0, &inside->face) != 0 || !FT_IS_SCALABLE(inside->face)) return;
    FT_Select_Charmap(inside->face, FT_ENCODING_UNICODE);
    inside->shaper = hb_font_get_empty();
}

TOutlineFont::~TOutlineFont() = default;

bool TOutlineFont::IsOpen() const { return inside->shaper != nullptr; }

std::string TOutlineFont::Name() const
{
    if (!IsOpen() || !inside->face->family_name) return {};
    const std::string style = inside->face->style_name ? inside->face->style_name : "";
    return inside->face->family_name + (style.empty() || style == "Regular" ? "" : ' ' + style);
}

std::string TOutlineFont::NameAt(unsigned glyph) const
{
    char name[128] = "";
    return glyph != 0 && FT_Get_Glyph_Name(inside->face, glyph, name, sizeof name) == 0 ? name : "";
}

std::vector<std::string> TOutlineFont::GlyphNames() const
{
    std::vector<std::string> names;
    for (FT_Long glyph = 1; IsOpen() && glyph < inside->face->num_glyphs; glyph++) names.push_back(NameAt(unsigned(glyph)));
    return names;
}

std::string TOutlineFont::GlyphName(char32_t character) const { return NameAt(IsOpen() ? FT_Get_Char_Index(inside->face, character) : 0); }

std::vector<TOutlinePiece> TOutlineFont::Outline(char32_t character) const { return OutlineAt(IsOpen() ? FT_Get_Char_Index(inside->face, character) : 0); }

std::vector<TOutlinePiece> TOutlineFont::OutlineOfGlyph(const std::string& name) const
{
    return OutlineAt(IsOpen() ? FT_Get_Name_Index(inside->face, name.c_str()) : 0);
}

std::vector<TOutlinePiece> TOutlineFont::OutlineAt(unsigned glyph) const
{
    std::vector<TOutlinePiece> pieces;
    if (glyph == 0 || FT_Load_Glyph(inside->face, glyph, FT_LOAD_NO_SCALE) != 0 || inside->face->glyph->format != FT_GLYPH_FORMAT_OUTLINE) return pieces;

    using Pieces = std::vector<TOutlinePiece>;
    using Vector = const FT_Vector*;
    const auto add = [](void* out, TOutlinePiece::TKind kind, Vector a, Vector b, Vector to) {
        static_cast<Pieces*>(out)->push_back({kind, float(a->x), float(a->y), float(b->x), float(b->y), float(to->x), float(to->y)});
        return 0;
    };
    static const auto piece = add;
    const FT_Outline_Funcs receivers = {
        [](Vector to, void* out) { return piece(out, TOutlinePiece::Move, to, to, to); },
        [](Vector to, void* out) { return piece(out, TOutlinePiece::Line, to, to, to); },
        [](Vector a, Vector to, void* out) { return piece(out, TOutlinePiece::Quadratic, a, a, to); },
        [](Vector a, Vector b, Vector to, void* out) { return piece(out, TOutlinePiece::Cubic, a, b, to); },
        0, 0,
    };
    if (FT_Outline_Decompose(&inside->face->glyph->outline, &receivers, &pieces) != 0) pieces.clear();
    return pieces;
}

float TOutlineFont::Advance(char32_t character, char32_t next) const
{
    if (!IsOpen()) return 0;
    const hb_codepoint_t text[2] = {character, next};
    hb_buffer_t* buffer = hb_buffer_create();
    hb_buffer_add_codepoints(buffer, text, next ? 2 : 1, 0, next ? 2 : 1);
    hb_buffer_guess_segment_properties(buffer);
    constexpr hb_tag_t replacements[] = {HB_TAG('l', 'i', 'g', 'a'), HB_TAG('c', 'l', 'i', 'g'), HB_TAG('c', 'a', 'l', 't'), HB_TAG('r', 'l', 'i', 'g')};
    hb_feature_t off[4];                      // each letter stays the one that is engraved
    for (int i = 0; i < 4; i++) off[i] = {replacements[i], 0, HB_FEATURE_GLOBAL_START, HB_FEATURE_GLOBAL_END};
    hb_shape(inside->shaper, buffer, off, 4);
    unsigned count = 0;
    const hb_glyph_position_t* places = hb_buffer_get_glyph_positions(buffer, &count);
    float distance = 0;
    if (count > 0) distance = float(places[0].x_advance);
    if (count > 1) distance += float(places[1].x_offset - places[0].x_offset);
    hb_buffer_destroy(buffer);
    return distance;
}
