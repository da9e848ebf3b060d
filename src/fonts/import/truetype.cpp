#include "fonts/import/truetype.h"

#include <algorithm>
#include <array>

#include "fonts/editor/glyph_view.h"
#include "fonts/editor/kerning.h"
#include "fonts/font_list.h"
#include "fonts/glyph_interpreter.h"
#include "fonts/glyph_shapes.h"
#include "fonts/glyph_vectors.h"
#include "fonts/hze_font.h"
#include "fonts/import/font_chooser.h"
#include "services/program_texts.h"
#include "ui/widgets/popup_window.h"
#include "ui/widgets/status_line.h"

namespace {

constexpr int FirstCharacter = 32, LastCharacter = 255;

using TLetters = std::array<TVectorArray, LastCharacter + 1>;

void ScaleLetter(TVectorArray& records, float factor)
{
    for (auto& record : records) record.x *= factor, record.y *= factor;
}

float CapitalHeight(const TLetters& letters)
{
    const int letter = letters['F'].size() >= letters['E'].size() ? 'F' : 'E';
    TVectorArray lines;
    SetGlyphProgram(letter, ProgramOfRecords(letters[letter]));
    InterpretGlyph({.character = letter}, lines);
    float height = 0;
    for (const TVectorRecord point : lines) height = std::max(height, float(point.y));
    return height < 10 ? 1000 : height;
}

// The step before stays in the first line.
void ShowStep(std::string_view before, std::string_view step, const std::string& family)
{
    const auto line = [&](std::string_view text) { return text.empty() ? "" : std::string(text) + '"' + family + '"'; };
    PrintStatusLine(0, line(before));
    PrintStatusLine(1, line(step));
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
            records.insert(records.end(), {{KindSplineControl, piece.x1, piece.y1, 0}, {KindSplineEnd, piece.x, piece.y, 0}});
            break;
        case TOutlinePiece::Cubic:
            records.insert(records.end(), {{KindFirstControl, piece.x1, piece.y1, 0}, {KindSecondControl, piece.x2, piece.y2, 0},
                                           {KindBezierEnd, piece.x, piece.y, 0}});
            break;
        }
        x = piece.x, y = piece.y;
    }
    return records;
}

bool ConvertTrueTypeFont(const TOutlineFont& font, std::string_view title, std::string_view file)
{
    ResetFontHeader();
    FontHeader.title = title;
    TLetters letters;
    for (int c = FirstCharacter; c <= LastCharacter; c++)
        if (const char32_t code = UnicodeOfChar(char(c)); code != '?' || c == '?') letters[c] = RecordsOfOutline(font.Outline(code));
    if (std::ranges::all_of(letters, &TVectorArray::empty)) return false;
    const float scale = 10 / CapitalHeight(letters);
    for (int c = FirstCharacter; c <= LastCharacter; c++) {
        ScaleLetter(letters[c], scale);
        SetGlyphOfRecords(c, WeldedGlyph(letters[c]));
    }
    FontHeader.glyphs[0].width = FontHeader.glyphs['E' - FirstCharacter].width;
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

    ShowStep("", "1 Import font ", family);
    const TOutlineFont font(chosen->file, chosen->face);
    if (!ConvertTrueTypeFont(font, family + style, file)) {
        ErrorBoxText(family + "\r\n" + GetProgramText(1234));
        return {};
    }
    ShowStep("1 Import font ", "2 Show font ", family);
    EditFont(file);
    ShowStep("2 Show Font ", "3 Calculate kerning ", family);
    if (!AutoKernImportedFont()) return {};
    ShowStep("3 Calculate kerning ", "4 install HZE ", family);
    AskRebuildFontList();
    InfoBox("The font import is completed.\r\nPlease check the result.");
    return file;
}
