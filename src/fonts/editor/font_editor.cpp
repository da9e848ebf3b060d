#include "fonts/editor/font_editor.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "fonts/editor/characters.h"
#include "fonts/editor/font_transforms.h"
#include "fonts/editor/glyph_view.h"
#include "fonts/editor/kerning.h"
#include "fonts/editor/path_font.h"
#include "fonts/font_list.h"
#include "fonts/glyph_interpreter.h"
#include "fonts/glyph_shapes.h"
#include "fonts/glyph_vectors.h"
#include "fonts/hze_font.h"
#include "fonts/import/lz1_bin.h"
#include "fonts/import/truetype.h"
#include "fonts/import/type1.h"
#include "fonts/zei_font.h"
#include "screen/menus.h"
#include "screen/module_screen.h"
#include "screen/settings_menu.h"
#include "services/file_handles.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/curve_points.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/undo.h"
#include "ui/main_window.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/operation_menu.h"
#include "ui/world_view.h"
#include "vectorops/cursor_preview.h"

namespace {

constexpr int TextChooseCharacter = 2128;

std::optional<TVectorArray> CopiedGlyph;      // during one visit

// --- one glyph -----------------------------------------------------------------------------------

bool LoadCharacter()
{
    const auto chosen = LoadEditedFont() ? ChooseCharacter(TextChooseCharacter, FontEditor.character) : std::nullopt;
    if (chosen) EditCharacter(*chosen);
    return chosen.has_value();
}

void StoreCharacter(int character, float width)
{
    SetGlyph(character, FontEditor.glyph, width);
    if (SaveEditedFont()) EditCharacter(character);
}

void StoreGlyph()
{
    constexpr float largest = 300;
    constexpr int messageTooLarge = 392, textTarget = 408;
    if (!LoadEditedFont()) return;
    if (FontEditor.glyph.size() < 2) return ErrorBox(MessageNothingThere);
    const auto [min, max] = GlyphExtents(FontEditor.glyph);
    if (std::max({-min.x, -min.y, +max.x, +max.y}) > largest) return ErrorBox(messageTooLarge);
    if (const auto target = ChooseCharacter(textTarget, FontEditor.character)) StoreCharacter(*target, max.x);
}

// An upright line follows the cursor in tenths; the keys F and A switch it to the glyph's points and back.
std::optional<float> AskPlaceInGlyph(const std::string& prompt, float lowest)
{
    constexpr int questionSave = 40;
    bool snaps = false;
    const auto placeOf = [&](const TVectorRecord2D& cursor) {
        std::vector<float> places;
        TVectorRecord pen;
        for (const auto& r : FontEditor.glyph) {
            if (!snaps || (r.kind != KindArc && !EndsGlyphPiece(r.kind))) continue;
            pen = r.kind == KindArc ? ArcEndPoint(pen, {r.x, r.y, r.z}) : r;
            places.push_back(+pen.x);
        }
        if (places.empty()) places.push_back(std::round(cursor.x * 10) / 10);
        return std::max(std::ranges::min(places, {}, [&](float x) { return std::abs(x - cursor.x); }), lowest);
    };
    const auto input = AskPointWithPreview(prompt, {
        .lines = [&](const TVectorRecord2D& cursor) { return TVectorArray{{KindContour, placeOf(cursor), -3}, {KindPoint, placeOf(cursor), 12}}; },
        .notice = [&](const TVectorRecord2D& cursor) { return RealToText(3, 3, placeOf(cursor)); },
        .letters = "FA",
        .takeLetter = [&](char letter) { snaps = letter == 'F'; },
        .caughtOnTheWay = false,
        .numbers = 1,
    });
    if (!input) return {};
    const float place = input->typed.Count == 1 ? std::max(+input->typed.Points[0].x, lowest) : placeOf(CursorWorldPos);
    if (!AskYesNoTwoLines(FontEditor.font + "   " + RealToText(3, 3, place), GetProgramText(questionSave))) return {};
    return place;
}

void SetAdvanceWidth()
{
    if (!LoadCharacter()) return;
    const auto width = AskPlaceInGlyph(GetProgramText(421) + " (" + RealToText(3, 3, GlyphWidth(FontEditor.character)) + ')', 0);
    if (width && LoadEditedFont()) StoreCharacter(FontEditor.character, *width);
}

void ShiftCharacter()
{
    constexpr float leftmost = -300;
    if (!LoadCharacter()) return;
    const auto start = AskPlaceInGlyph(GetProgramText(422), leftmost);
    if (!start || !LoadEditedFont()) return;
    ShiftGlyph(FontEditor.glyph, *start);
    StoreCharacter(FontEditor.character, GlyphWidth(FontEditor.character) - *start);
}

// --- to and from the drawing ---------------------------------------------------------------------

TVectorArray ClipboardLines() { return CopiedGlyph ? *CopiedGlyph : ReadVectors(ParkedFile).value_or(TVectorArray{}); }

void PasteClipboard()
{
    const auto pasted = GlyphOfLines(ClipboardLines());
    Append(FontEditor.glyph, pasted);
}

void CopyGlyph()
{
    auto lines = LinesOfGlyph(FontEditor.glyph);
    std::erase_if(lines, [](const auto& r) { return r.kind == KindLayer; });
    CopiedGlyph = lines;
}

void ClipboardMenu()
{
    const auto availableIf = [](bool available) { return available ? EntryBlack : MenuUnavailable; };
    RunOperationMenu(1354, {
        {1631, "TextClr",    [] { FontEditor.glyph.clear(); }},
        {1355, "Einfuegen",  PasteClipboard, availableIf(!ClipboardLines().empty())},
        {1017, "Kopieren_W", CopyGlyph, availableIf(!FontEditor.glyph.empty())},
    });
    SetGlyphEditBox();
}

void SelectCopiedGlyph()
{
    const auto lines = std::exchange(CopiedGlyph, std::nullopt);
    if (!lines || !ReturnSelectionToLayer()) return;
    TakeUndoSnapshot();
    if (!WriteVectorFile(SelectionFile, *lines)) return;
    SetSelectionActive(true);
    constexpr float room = 8;                 // for its handles, and to draw
    const auto [min, max] = GlyphExtents(*lines);
    RedrawToExtentsInMode({{KindBoxMin, min.x - room, min.y - room}, {KindBoxMax, max.x + room, max.y + room}}, ModeDrawing);
}

// --- fonts ---------------------------------------------------------------------------------------

void OpenFont()
{
    const auto file = ChooseFont(FontEditor.font, {}, FontToEdit);
    if (file.empty()) return;
    EditFont(file);
    if (VectorRecordCount(ParkedFile) > 0) SetGlyphEditBox();          // with what was brought along
}

void ImportMenu()
{
    const auto editing = [](std::string (*import)()) {
        return [import] {
            if (const auto file = import(); !file.empty()) EditFont(file);
        };
    };
    RunOperationMenu(1352, {
        {808,  "IMPORT", editing(ImportType1Font)},
        {4507, "IMPORT", editing(ImportTrueTypeFont)},
        {810,  "IMPORT", editing([] { return ImportBinFont(BinAllCodes); })},
        {811,  "IMPORT", editing([] { return ImportBinFont(BinControlCodes); })},
        {812,  "IMPORT", editing(ImportFontFromZei)},
        {813,  "IMPORT", editing(ImportLz1Font)},
        {814,  "ListeLayer", AskRebuildFontList},
    });
}

// --- the module ----------------------------------------------------------------------------------

void ZoomIntoRectangle()
{
    const auto box = PickRectangle();
    if (!box) return;
    ZoomToExtents(*box);
    DrawFontEditorView();
}

void ShowWholeView() { FontEditor.showsOverview ? ShowFontOverview() : SetGlyphEditBox(); }

void RunEditorCommand(int command)
{
    static constexpr struct { int number; void (*run)(); } commands[] = {
        {1092, ColorSettingsMenu},
        {1102, DrawFontEditorView},
        {1105, ShowWholeView},
        {1106, ShowWholeView},
        {1107, ZoomIntoRectangle},
        {1111, ShowWholeView},
        {8971, ImportMenu},
        {8973, OpenFont},
        {8974, [] { LoadCharacter(); }},
        {8975, StoreGlyph},
        {8976, ShiftCharacter},
        {8977, SetAdvanceWidth},
        {8978, DeriveToolPathFont},
        {8979, GlyphOperationsMenu},
        {8980, [] { CopyCharacters(SourceIsCleared); }},
        {8981, [] { CopyCharacters(SourceStays); }},
        {8982, DeleteCharacters},
        {8983, CopyFromAnotherFont},
        {8984, NewFont},
        {8986, AskAutoKern},
        {8987, FontNameDialog},
        {8988, [] { EditFont(std::string(FontEditor.font)); }},
        {8990, ShiftCharacterCodes},
        {8994, NameUntitledFonts},
        {8995, TransformFont},
        {8996, ClipboardMenu},
    };
    constexpr int leadToAnotherFont[] = {8971, 8973, 8978, 8984};
    if (std::ranges::binary_search(leadToAnotherFont, command)) DeleteFontBackup();
    const auto found = std::ranges::find(commands, command, [](const auto& c) { return c.number; });
    if (found != std::end(commands)) found->run();
}

void RunEditor()
{
    RestoreMainScreenPicture(FontEditorPage, "M7-FontEdit.gif");
    if (!FileThere(FontEditor.font)) FontEditor = {};
    FontEditor.glyph.clear();
    PasteClipboard();
    SetGlyphEditBox();
    RestoreButtonBar();
    RunModuleLoop({.run = RunEditorCommand});
    DeleteFontBackup();
    ResetFontHeader();                        // texts read it again: its file may have been put back
    ErrorCode = 0;
}

}  // namespace

void FontEditorMenu()
{
    {
        const TModuleScreen screen(ModuleFontEditor, ZoomButtons, SelectionWaits);
        const auto viewBefore = LastZoomExtents;
        const auto modeBefore = std::exchange(GraphicMode, uint8_t(ModeOfModule));
        const auto redrawBefore = std::exchange(RedrawProc, DrawFontEditorView);
        RunEditor();
        RedrawProc = redrawBefore;
        GraphicMode = modeBefore;
        ZoomToExtents(viewBefore);
    }
    SelectCopiedGlyph();
}
