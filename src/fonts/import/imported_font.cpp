#include "fonts/import/imported_font.h"

#include <algorithm>

#include "fonts/font_list.h"
#include "fonts/glyph_vectors.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/quiet_files.h"
#include "services/whole_files.h"
#include "ui/forms/file_dialog.h"

bool HasGlyphs(const TImportedFont& font)
{
    return std::ranges::any_of(font.glyphs, [](const auto& glyph) { return !glyph.records.empty(); });
}

std::string InstallFont(const TImportedFont& font, std::string_view name, std::string_view source)
{
    constexpr int messageFaulty = 1234;
    if (!HasGlyphs(font)) {
        ErrorBoxText(std::string(source) + "\r\n" + GetProgramText(messageFaulty));
        return {};
    }
    if (font.damaged && !AskGoOn(std::string(source) + "\r\n" + GetProgramText(MessageIncomplete))) return {};
    const auto file = AskFontTargetName(name);
    if (file.empty()) return {};
    ResetFontHeader();
    if (!font.title.empty()) FontHeader.title = font.title;
    for (int c = FirstGlyph; c <= LastGlyph; c++) SetGlyph(c, font.glyphs[c].records, font.glyphs[c].width);
    return SaveFont(file) ? file : "";
}

std::string ImportFontFile(std::string_view extension, const std::function<TImportedFont(std::string_view)>& read)
{
    const auto source = AskFileToOpen(ImportFolderBlock, extension, 0);
    if (source.empty()) return {};
    const auto file = InstallFont(read(ReadWholeFile(source)), SplitFileName(source).base, source);
    if (!file.empty()) AskRebuildFontList();
    return file;
}
