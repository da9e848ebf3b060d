#include "fonts/editor/characters.h"

#include <array>

#include "fonts/editor/glyph_view.h"
#include "fonts/font_list.h"
#include "fonts/glyph_vectors.h"
#include "fonts/hze_font.h"
#include "services/byte_reader.h"
#include "services/file_handles.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/whole_files.h"
#include "ui/forms/file_dialog.h"
#include "ui/forms/text_editor.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/widgets/status_line.h"

namespace {

constexpr int TextSource = 407, TextTarget = 408, GlyphCount = LastGlyph - FirstGlyph + 1;

int NextWithGlyph(int character)
{
    for (int next = character + 1; next <= LastGlyph; next++)
        if (GlyphDefined(next)) return next;
    return character;
}

bool MayReplace(int character) { return !GlyphDefined(character) || AskYesNoTwoLines(GetProgramText(409), GetProgramText(QuestionOverwrite)); }

std::string ChooseFontAs(int prompt)
{
    PrintStatusLine(-1, GetProgramText(prompt));
    const auto file = ChooseFont(FontEditor.font, {}, FontToEdit);
    ClearStatusLine();
    return file;
}

int ShiftedCode(int character, int places) { return FirstGlyph + ((character - FirstGlyph + places) % GlyphCount + GlyphCount) % GlyphCount; }

bool ShowListOfMoves(int places)
{
    constexpr std::string_view listFile = "VerschCharListe.txt";
    constexpr int shiftedBy = 5756, placesText = 5757, heads = 5758, width = 50;
    const auto entry = [](int code) { return ZeroPaddedLongText(code, 3) + "  '" + char(code) + '\''; };
    std::string list = "Font: " + FontEditor.font + "  '" + FontHeader.title.str().substr(0, 20) + "'\r\n";
    list += GetProgramText(shiftedBy) + ' ' + PadLeft((places > 0 ? "+" : "") + IntToText(places), 4) + ' ' + TextLines({placesText, heads}) + "\r\n";
    for (int code = FirstGlyph; code <= LastGlyph; code++) list += entry(ShiftedCode(code, -places)) + "  >  " + entry(code) + "\r\n";
    if (!WriteWholeFile(listFile, TextToAnsi(list))) return false;
    EditTextFile(listFile, width);
    DeleteFileIfThere(listFile);
    return true;
}

// The kerning table and the glyphs behind the header stay as they are.
void NameIfUntitled(const std::string& file)
{
    auto bytes = ReadWholeFile(file);
    TByteReader in{bytes};
    auto header = Read<THzeFontHeader>(in);
    const auto title = TrimTrailingBlanks(header.title.str());
    if (in.failed || (!title.empty() && title != THzeFontHeader().title.str())) return;
    header.title = "-> " + SplitFileName(file).base;
    WriteWholeFile(file, bytes.replace(0, sizeof header, reinterpret_cast<const char*>(&header), sizeof header));
}

}  // namespace

void CopyCharacters(TCopiedSource afterwards)
{
    for (int source = 'A', target = 'A'; LoadEditedFont(); source = NextWithGlyph(source)) {
        const auto from = ChooseCharacter(TextSource, source);
        if (!from) return;
        EditCharacter(source = *from);
        const auto to = ChooseCharacter(TextTarget, target);
        if (!to) return;
        target = *to;
        if (target == source || !MayReplace(target)) continue;
        SetGlyph(target, GlyphRecords(source), GlyphWidth(source));
        if (afterwards == SourceIsCleared) SetGlyph(source, {}, GlyphWidth(source));
        if (!SaveEditedFont()) return;
    }
}

void DeleteCharacters()
{
    constexpr int textDelete = 4508, questionDelete = 310;
    for (int character = 'A'; LoadEditedFont(); character = NextWithGlyph(character)) {
        const auto chosen = ChooseCharacter(textDelete, character);
        if (!chosen) return;
        EditCharacter(character = *chosen);
        if (!AskYesNoText(questionDelete)) continue;
        SetGlyph(character, {}, GlyphWidth(character));
        if (!SaveEditedFont()) return;
        EditCharacter(character);
    }
}

void CopyFromAnotherFont()
{
    constexpr int messageSameFonts = 391;
    const auto sourceFont = ChooseFontAs(411);
    const auto targetFont = sourceFont.empty() ? "" : ChooseFontAs(412);
    if (targetFont.empty()) return;
    if (sourceFont == targetFont) return ErrorBox(messageSameFonts);
    for (int source = 'A', target = 'A';;) {
        FontEditor.font = sourceFont;
        const auto from = LoadEditedFont() ? ChooseCharacter(TextSource, source) : std::nullopt;
        if (!from) break;
        EditCharacter(*from);
        const float width = GlyphWidth(*from);
        source = NextWithGlyph(*from);

        FontEditor.font = targetFont;
        const auto to = LoadEditedFont() ? ChooseCharacter(TextTarget, target) : std::nullopt;
        if (!to) break;
        target = *to + 1;
        if (!MayReplace(*to)) continue;
        SetGlyph(*to, FontEditor.glyph, width);
        if (!SaveEditedFont()) break;
    }
    EditFont(targetFont);
}

void NewFont()
{
    const auto chosen = RunFileDialog(ExpandPath(""), ".HZE", 0, SaveAs);
    const bool confirmed = UpperCaseGerman(chosen) == UpperCaseGerman(ExpandPath(FontFileName(chosen)));      // else it gets another name or folder
    const auto file = confirmed ? FontFileName(chosen) : AskFontTargetName(chosen);
    if (file.empty()) return;
    ResetFontHeader();
    FontHeader.title = SplitFileName(file).base;
    if (!SaveFont(file)) return;
    FontEditor.font = file;
    AskRebuildFontList();
    SetGlyphEditBox();
}

void FontNameDialog()
{
    if (!LoadEditedFont()) return;
    struct TName { std::string title; } name{FontHeader.title.str()};
    const auto clearance = GetProgramText(431) + ' ' + RealToText(2, 2, FontHeader.kerningClearance / 100.0);
    const auto caption = GetProgramText(428) + ' ' + FontEditor.font + ",  " + clearance;
    if (!EditSettings(name, caption, {{432, &TName::title, Row::Text(32)}}) || name.title == FontHeader.title.str()) return;
    FontHeader.title = name.title;
    if (SaveEditedFont()) AskRebuildFontList();
    DrawFontEditorView();
}

void ShiftGlyphCodes(int places)
{
    struct TOldGlyph {
        std::string program;
        uint16_t width;
        std::array<int8_t, LastGlyph + 1> kerning;
    };
    std::vector<TOldGlyph> old(LastGlyph + 1);
    for (int c = FirstGlyph; c <= LastGlyph; c++) {
        auto& glyph = old[ShiftedCode(c, places)];
        glyph = {std::string(GlyphProgram(c)), FontHeader.glyphs[c - FirstGlyph].width, {}};
        for (int next = FirstGlyph; next <= LastGlyph; next++) glyph.kerning[ShiftedCode(next, places)] = int8_t(KerningOf(c, next));
    }
    for (int c = FirstGlyph; c <= LastGlyph; c++) {
        const auto& glyph = old[c];
        SetGlyphProgram(c, glyph.program);
        FontHeader.glyphs[c - FirstGlyph].width = glyph.width;
        for (int next = FirstGlyph; next <= LastGlyph; next++) SetKerning(c, next, glyph.kerning[next]);
    }
}

void ShiftCharacterCodes()
{
    if (!LoadEditedFont()) return;
    PrintStatusLine(-1, GetProgramText(4096) + ' ' + GetProgramText(4098));
    const auto from = ChooseCharacter(4097, FontEditor.character);
    const auto to = from ? ChooseCharacter(4099, *from) : std::nullopt;
    if (!to || *to == *from) return;
    if (!ShowListOfMoves(*to - *from) || !LoadEditedFont()) return;
    ShiftGlyphCodes(*to - *from);
    if (SaveEditedFont()) ShowFontOverview();
}

void NameUntitledFonts()
{
    constexpr int anyKind = 0;
    const auto chosen = AskFileToOpen(ImportFolderBlock, ".HZE", anyKind);
    if (chosen.empty()) return;
    const auto folder = ExtractFileFolder(chosen);
    for (const auto& entry : FindEntries(folder + "*.HZE")) {
        if (EscPressed()) break;
        NameIfUntitled(folder + entry.name);
    }
    FreeFontCache();
    if (UpperCaseGerman(folder) == UpperCaseGerman(ExpandPath(""))) AskRebuildFontList();
    DrawFontEditorView();
}
