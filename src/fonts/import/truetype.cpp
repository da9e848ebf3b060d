#include "fonts/import/truetype.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "fonts/font_list.h"
#include "fonts/glyph_interpreter.h"
#include "fonts/glyph_vectors.h"
#include "fonts/hze_font.h"
#include "fonts/import/font_chooser.h"
#include "services/program_texts.h"
#include "services/text_records.h"
#include "ui/widgets/popup_window.h"
#include "ui/widgets/status_line.h"

namespace {

constexpr int FirstCharacter = 32, LastCharacter = 255;

struct TLetter {
    TVectorArray records;
    TInk ink;
};
using TLetters = std::array<TLetter, LastCharacter + 1>;

void ScaleLetter(TVectorArray& records, float factor)
{
    for (auto& record : records) record.x *= factor, record.y *= factor;
}

float CapitalHeight(const TLetters& letters)
{
    const int letter = letters['F'].records.size() >= letters['E'].records.size() ? 'F' : 'E';
    TVectorArray lines;
    SetGlyphProgram(letter, ProgramOfRecords(letters[size_t(letter)].records));
    InterpretGlyph({.character = letter}, lines);
    float height = 0;
    for (const TVectorRecord point : lines) height = std::max(height, float(point.y));
    return height < 10 ? 1000 : height;
}

bool CanBeKerned(int character, const TLetters& letters)
{
    return !letters[size_t(character)].records.empty() && KerningPairIndex(true, 'A', character) >= 0;
}

void TakeSpacing(const OutlineFont& font, const TLetters& letters, float scale)
{
    const float usual = TTextLineRecord().letterSpacing;
    CreateKerningClassTable();
    for (int a = FirstCharacter + 1; a <= LastCharacter; a++) {
        if (!CanBeKerned(a, letters)) continue;
        for (int b = FirstCharacter + 1; b <= LastCharacter; b++) {
            if (!CanBeKerned(b, letters)) continue;
            const float gap = font.Advance(UnicodeOfChar(char(a)), UnicodeOfChar(char(b))) * scale + letters[size_t(b)].ink.left - letters[size_t(a)].ink.right;
            SetKerning(a, b, int(std::lround((gap - usual) * 10)));
        }
    }
}

}  // namespace

TVectorArray RecordsOfOutline(const std::vector<TOutlinePiece>& outline)
{
    TVectorArray records;
    float x = 0, y = 0;
    for (const auto& piece : outline) {
        const bool still = piece.x == x && piece.y == y;
        switch (piece.kind) {
        case TOutlinePiece::Move: records.push_back({KindContour, piece.x, piece.y, 0}); break;
        case TOutlinePiece::Line:
            if (!still) records.push_back({KindPoint, piece.x, piece.y, 0});
            break;
        case TOutlinePiece::Quadratic:
            records.insert(records.end(), {{25, piece.x1, piece.y1, 0}, {26, piece.x, piece.y, 0}});
            break;
        case TOutlinePiece::Cubic:
            records.insert(records.end(), {{14, piece.x1, piece.y1, 0}, {15, piece.x2, piece.y2, 0}, {16, piece.x, piece.y, 0}});
            break;
        }
        x = piece.x, y = piece.y;
    }
    return records;
}

bool ConvertTrueTypeFont(const OutlineFont& font, std::string_view title, std::string_view file)
{
    ResetFontHeader();
    FontHeader.title = title;
    TLetters letters;
    for (int c = FirstCharacter; c <= LastCharacter; c++) letters[size_t(c)].records = RecordsOfOutline(font.Outline(UnicodeOfChar(char(c))));
    if (std::ranges::all_of(letters, [](const TLetter& letter) { return letter.records.empty(); })) return false;
    const float scale = 10 / CapitalHeight(letters);
    for (int c = FirstCharacter; c <= LastCharacter; c++) {
        auto& [records, ink] = letters[size_t(c)];
        if (records.empty()) continue;
        ScaleLetter(records, scale);
        ink = SetGlyphOfRecords(c, records);
    }
    FontHeader.glyphs[0].width = FontHeader.glyphs['E' - FirstCharacter].width;
    TakeSpacing(font, letters, scale);
    return SaveFont(file);
}

std::string ImportTrueTypeFont()
{
    const auto chosen = [] {
        const TModalScreen modal;
        return ChooseInstalledFont();
    }();
    if (!chosen) return {};
    const std::string family = TextFromUtf8(chosen->family), style = chosen->bold ? chosen->italic ? "K" : "B" : chosen->italic ? "I" : "";
    const std::string file = AskFontTargetName(family.substr(0, 12 - style.size()) + style);
    if (file.empty()) return {};

    PrintStatusLine(-1, "1 Import font \"" + family + "\"");
    const OutlineFont font(chosen->file, chosen->face);
    if (!ConvertTrueTypeFont(font, family + style, file)) {
        ErrorBoxText(family + "\r\n" + GetProgramText(1234));
        return {};
    }
    PrintStatusLine(-1, "4 install HZE \"" + family + "\"");
    AskRebuildFontList();
    InfoBox("The font import is completed.\r\nPlease check the result.");
    return file;
}
