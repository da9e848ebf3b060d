#include "fonts/import/type1.h"

#include <algorithm>
#include <charconv>
#include <map>
#include <sstream>

#include "fonts/font_list.h"
#include "fonts/glyph_shapes.h"
#include "fonts/import/truetype.h"
#include "platform/outlines.h"
#include "services/file_handles.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/whole_files.h"
#include "ui/drawing.h"
#include "ui/forms/file_dialog.h"
#include "ui/widgets/popup_window.h"

namespace {

using TCodesOfGlyphs = std::multimap<std::string, int>;

// The rest of the line behind the key.
std::string MetricOf(std::string_view metrics, std::string_view key)
{
    const size_t found = metrics.find(key);
    if (found == std::string_view::npos) return {};
    const auto rest = metrics.substr(found + key.size());
    return std::string(rest.substr(0, rest.find_first_of("\r\n")));
}

int NumberOf(std::string_view text)
{
    int number = 0;
    std::from_chars(text.data(), text.data() + text.size(), number);
    return number;
}

TCodesOfGlyphs AssignedCodes(std::string assignment)
{
    std::ranges::replace(assignment, ';', ' ');
    TCodesOfGlyphs codes;
    std::istringstream in(assignment);
    int code = 0;
    for (std::string key, value; in >> key;) {
        if (key == "C" && in >> value) code = NumberOf(value);
        else if (key == "N" && in >> value && code >= FirstGlyph && code <= LastGlyph) codes.emplace(value, code);
    }
    return codes;
}

TCodesOfGlyphs OwnCodes(const TOutlineFont& font)
{
    TCodesOfGlyphs codes;
    for (int code = FirstGlyph; code <= LastGlyph; code++)
        if (const char32_t character = UnicodeOfChar(char(code)); character != '?' || code == '?') codes.emplace(font.GlyphName(character), code);
    return codes;
}

float CapitalHeight(const TOutlineFont& font, std::string_view metrics)
{
    constexpr float lowest = 11, highest = 29999, wholeSquare = 1000;
    const float stated = float(NumberOf(MetricOf(metrics, "CapHeight "))), measured = GlyphExtents(RecordsOfOutline(font.Outline('E'))).max.y;
    for (const float height : {stated, measured})
        if (height >= lowest && height <= highest) return height;
    return wholeSquare;
}

std::string OptionalFile(std::string_view name) { return FileThere(name) ? ReadWholeFile(name) : ""; }

constexpr std::string_view AssignmentFile = "ZUORD.ASC";

enum TImportResult { ResultDone = 0, ResultNoFile = -1, ResultNotEncrypted = -21, ResultNoGlyphs = -22, ResultNoMetrics = -25 };

TImportResult ResultOf(const TType1Fonts& fonts, std::string_view bytes, std::string_view metrics)
{
    if (bytes.empty()) return ResultNoFile;
    if (!metrics.empty() && metrics.find("StartCharMetrics ") == std::string_view::npos) return ResultNoMetrics;
    return HasGlyphs(fonts.main) ? ResultDone : bytes.find("eexec") == std::string_view::npos ? ResultNotEncrypted : ResultNoGlyphs;
}

// The source, the two fonts and the assignment.
void DrawNotice(const TPopupWindowRecord& window, const std::array<std::string, 4>& files)
{
    constexpr int title = 402;
    constexpr size_t longest = 29;
    DrawWindowBoxStd(window.X1, window.Y1, window.X2, window.Y2, GetProgramText(title));
    SetPenColor(ColorBlack);
    for (int line = 0; const auto& file : files) {
        const int y = window.Y1 + 36 + 18 * line++;
        DrawTextDialogFont(window.X1 + 12, y, GetProgramText(title + line));
        DrawTextDialogFont(window.X1 + 120, y, file.substr(file.size() - std::min(file.size(), longest)));
    }
}

std::string ConvertAndInstall(const std::string& source, const std::string& name, const std::string& specialName)
{
    constexpr int leftOut = 5759;
    const auto bytes = OptionalFile(source), metrics = OptionalFile(ReplaceExtension(source, ".afm"));
    const auto fonts = ConvertType1Font(bytes, metrics, OptionalFile(AssignmentFile));
    if (const auto result = ResultOf(fonts, bytes, metrics); result != ResultDone) {
        ErrorBoxText(GetProgramText(MessageImpossible) + "\r\n" + std::to_string(result));
        return {};
    }
    const auto file = InstallFont(fonts.main, name, source);
    if (file.empty()) return {};
    if (HasGlyphs(fonts.special)) InstallFont(fonts.special, specialName, source);
    if (fonts.leftOut > 0) InfoBox(FontFileName(specialName) + "\r\n" + GetProgramText(leftOut) + ' ' + std::to_string(fonts.leftOut));
    AskRebuildFontList();
    return file;
}

}  // namespace

TType1Fonts ConvertType1Font(std::string_view bytes, std::string_view metrics, std::string_view assignment)
{
    const TOutlineFont font(TOutlineFont::Bytes{std::string(bytes)});
    const auto codes = assignment.empty() ? OwnCodes(font) : AssignedCodes(std::string(assignment));
    const float scale = 10 / CapitalHeight(font, metrics);
    TType1Fonts fonts;
    size_t nextSpecial = FirstGlyph;
    for (const auto& name : font.GlyphNames()) {
        TImportedGlyph glyph{RecordsOfOutline(font.OutlineOfGlyph(name))};
        if (glyph.records.empty()) continue;
        ScaleGlyph(glyph.records, 0, scale);
        glyph.records = WeldedGlyph(glyph.records);
        glyph.width = NormaliseGlyph(glyph.records);
        const auto [first, end] = codes.equal_range(name);
        for (auto code = first; code != end; ++code) fonts.main.glyphs[code->second] = glyph;
        if (first != end) continue;
        if (nextSpecial <= LastGlyph) fonts.special.glyphs[nextSpecial++] = glyph;
        else fonts.leftOut++;
    }
    fonts.main.glyphs[' '].width = fonts.main.glyphs['E'].width;
    fonts.main.title = MetricOf(metrics, "FullName ");
    if (fonts.main.title.empty()) fonts.main.title = font.Name();
    fonts.special.title = "SonderZ. " + fonts.main.title;
    return fonts;
}

std::string ImportType1Font()
{
    constexpr int type1Files = 12;
    constexpr size_t nameLength = 8;
    const auto source = AskFileToOpen(ImportFolderBlock, ".PFB", type1Files);
    if (source.empty()) return {};
    const auto name = SplitFileName(source).base.substr(0, nameLength);
    auto specialName = name;
    specialName.resize(nameLength - 1, '_');
    specialName += name.size() == nameLength && std::toupper(name.back()) == 'S' ? '_' : 'S';

    const auto assignment = FileThere(AssignmentFile) ? std::string(AssignmentFile) : "-";
    TPopupWindowRecord window(WorkLeft + 8, WorkLeft + 360, WorkTop + 32, WorkTop + 148);
    const auto draw = [&] { DrawNotice(window, {source.substr(0, source.rfind('.')), FontFileName(name), FontFileName(specialName), assignment}); };
    OpenPopupWindowSlot(draw, window);
    draw();
    return ConvertAndInstall(source, name, specialName);
}
