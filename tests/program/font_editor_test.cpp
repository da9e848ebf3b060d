#include "fonts/editor/glyph_view.h"
#include "fonts/editor/path_font.h"
#include "fonts/glyph_vectors.h"
#include "fonts/hze_font.h"
#include "paths/shapes.h"
#include "program/user.h"
#include "services/file_handles.h"
#include "services/vector_arrays.h"
#include "store/selection.h"
#include "store/text_store.h"
#include "store/vectors.h"

namespace {

struct TFontUser : TProgramUser {
    TFontUser()
    {
        ResetFontHeader();
        CreateKerningClassTable();
        SetKerning('A', 'V', -9);
        SetGlyph('A', {Start(1, 0), P(6, 10)}, 6);
        SaveFont("Probe.HZE");
        FontEditor = {.font = "Probe.HZE"};
    }
    void type(std::string_view keys) const
    {
        Script::PressKeys(keys);
        waitForButtons();
    }
    static std::string Stored(int character)
    {
        FreeFontCache();
        LoadHzeFont("Probe.HZE");
        return Text(GlyphRecords(character));
    }
};

}  // namespace

TEST_CASE_FIXTURE(TFontUser, "the selection becomes a character of the font, and is still selected afterwards")
{
    const TVectorArray drawn{Start(0, 0), P(7.5f, 0), P(7.5f, 10)};
    WriteVectorFile("VekAR1.TMP", drawn);
    SetSelectionActive(true);
    choose(FontEditors);
    choose(StoreLetter);
    type("L\r");
    choose(CommandLeaveModule);
    Script::Call([&] { CHECK(Text(ReadVectorFile("VekAR1.TMP")) == Text(drawn)); });
    run();
    CHECK(Stored('L') == Text(drawn));
    CHECK(GlyphWidth('L') == 7.5f);
    CHECK(KerningOf('A', 'V') == -9);
}

TEST_CASE_FIXTURE(TFontUser, "a character is shifted, given a width and moved to another code")
{
    choose(FontEditors);
    choose(ShiftLetter);
    type("A\r");
    type("F1\r");                              // the letter only switches the snap on
    Script::PressButton("Ja");
    choose(LetterWidth);
    type("\r");
    type("5.5\r");
    Script::PressButton("Ja");
    choose(MoveLetters);
    type("A\r");
    type("B\r");
    type("\x1B");
    choose(CommandLeaveModule);
    run();
    CHECK(Stored('A') == "");
    CHECK(Stored('B') == "11(0 0) 10(5 10)");
    CHECK(GlyphWidth('B') == 5.5f);
}

TEST_CASE_FIXTURE(TFontUser, "the place where a character begins is caught by the end of an arc")
{
    SetGlyph('A', {Start(1, 0), {KindArc, 4, 3.14159f, -3.14159f}}, 12);
    SaveFont("Probe.HZE");
    choose(FontEditors);
    choose(ShiftLetter);
    type("A\r");
    Script::PressKey(Key::F2);                 // would look for points of the drawing, which isn't there
    type("F\r");                               // with the pointer near 9
    Script::PressButton("Ja");
    choose(CommandLeaveModule);
    run();
    CHECK(Stored('A').starts_with("11(-8 0)"));
    CHECK(GlyphWidth('A') == 3);
}

TEST_CASE_FIXTURE(TFontUser, "a glyph that is copied in the editor takes the place of the selection, which goes back to its layer")
{
    WriteVectorFile("VekAR1.TMP", TVectorArray{Start(20, 20), P(30, 20)});
    SetSelectionActive(true);
    choose(FontEditors);
    choose(LoadLetter);
    type("A\r");
    Script::MoveMouse(400, 300);
    choose(LetterClipboard);
    ChooseEntry("Kopieren");
    choose(CommandLeaveModule);
    Script::Call([] {
        CHECK(Text(ReadVectorFile("VekAR1.TMP")) == "11(1 0) 10(6 10)");
        CHECK(Text(ReadVectorFile("Layer0.TMP")) == "11(20 20) 10(30 20)");
    });
    run();
}

TEST_CASE_FIXTURE(TFontUser, "a font that is transformed has its backup until the editor ends")
{
    const auto before = ReadWholeFile("Probe.HZE");
    choose(FontEditors);
    choose(TransformLetters);
    Script::PressKey(Key::F1);
    waitForButtons();
    Script::Call([&] { CHECK(ReadWholeFile("Probe.BAK") == before); });
    choose(CommandLeaveModule);
    run();
    CHECK(Stored('A') == "11(0 0) 10(5 10)");
    CHECK_FALSE(FileThere("Probe.BAK"));
}

TEST_CASE_FIXTURE(TFontUser, "the font as it was, put back from its backup, is the one that is edited from then on")
{
    choose(FontEditors);
    choose(TransformLetters);
    Script::PressKey(Key::F1);
    waitForButtons();
    Script::Call([] { CopyFileBytes("Probe.BAK", "Probe.HZE"); });
    choose(MoveLetters);
    type("A\r");
    type("B\r");
    type("\x1B");
    choose(CommandLeaveModule);
    run();
    CHECK(Stored('B') == "11(1 0) 10(6 10)");
}

TEST_CASE_FIXTURE(TFontUser, "a new font gets a name and letters of another one, and loses one again")
{
    constexpr int deleteCharacters = 8982, copyFromFont = 8983, newFont = 8984, fontName = 8987, nameUntitled = 8994, pathFont = 8978;
    SaveFont("Ohne.HZE");                      // nobody gave it a title
    choose(FontEditors);
    choose(newFont);
    type("Neu.HZE\r");
    type("\x1B");                              // the list stays as it is
    choose(fontName);
    type("\x19Schild\r");
    Script::PressKey(Key::F1);
    type("\x1B");
    choose(copyFromFont);
    Script::PressKey(Key::End);
    for (int i = 0; i < 3; i++) Script::PressKey(Key::Down);          // the last one
    type("\r");
    type("\r");                                // into this one
    for (const char* key : {"A\r", "B\r", "A\r", "C\r", "\x1B"}) type(key);
    choose(deleteCharacters);
    type("B\r");
    Script::PressButton("Ja");
    type("\x1B");
    choose(nameUntitled);
    type("Ohne.HZE\r");
    type("\x1B");
    choose(pathFont);
    Script::PressKey(Key::F1);
    Script::PressButton("OK");
    type("\x1B");
    choose(CommandLeaveModule);
    run();
    FreeFontCache();
    REQUIRE(LoadHzeFont("Neu.HZE"));
    CHECK(FontHeader.title == "Schild");
    CHECK_FALSE(GlyphDefined('B'));
    CHECK(Text(GlyphRecords('C')) == "11(1 0) 10(6 10)");
    REQUIRE(LoadHzeFont("Ohne.HZE"));
    CHECK(FontHeader.title == "-> Ohne");
    CHECK(FileThere("Keu.HZE"));
}

TEST_CASE_FIXTURE(TFontUser, "letters that the cutter is too wide for are named")
{
    constexpr int pathFont = 8978;
    SetGlyph('A', Rectangle(0, 0, 1, 9), 1);
    SetGlyph('B', Rectangle(0, 0, 9, 9), 9);
    SaveFont("Probe.HZE");
    PutParam(PathFontBlock, TPathFontSettings{.CutRadius = 2});
    std::vector<std::string> told;
    Script::LeaveAllBoxes(told);
    choose(FontEditors);
    choose(pathFont);
    Script::PressKey(Key::F1);
    choose(CommandLeaveModule);
    run();
    CHECK(std::ranges::any_of(told, [](const std::string& text) { return text.find("Nicht umgewandelt: A\n") != text.npos; }));
}

TEST_CASE_FIXTURE(TFontUser, "Esc ends a font of tool paths that waits for a key after each letter")
{
    constexpr int pathFont = 8978;
    const auto square = Rectangle(0, 0, 9, 9);
    for (const char letter : {'A', 'B', 'C'}) SetGlyph(letter, square, 9);
    SaveFont("Probe.HZE");
    PutParam(PathFontBlock, TPathFontSettings{.Pacing = 2});
    choose(FontEditors);
    choose(pathFont);
    Script::PressKey(Key::F1);
    type(" ");                                 // on to the B
    type("\x1B");
    Script::PressButton("Ja");
    Script::PressButton("OK");
    type("\x1B");                              // the list stays as it is
    choose(CommandLeaveModule);
    run();
    FreeFontCache();
    REQUIRE(LoadHzeFont("Krobe.HZE"));
    CHECK(Text(GlyphRecords('B')) != Text(square));
    CHECK(Text(GlyphRecords('C')) == Text(square));
}

TEST_CASE_FIXTURE(TFontUser, "the room around a letter is changed from within a text, and stays with the font")
{
    WriteTextLine(1, {.font = "Probe.HZE", .text = "A"});
    choose(CommandTextEditor);
    type("\x02");                              // Ctrl+B
    type("0.5\r");
    type("1\r");
    Script::PressKey(Key::F1);
    choose(CommandLeaveModule);
    run();
    CHECK(Stored('A') == "11(0.5 0) 10(5.5 10)");
    CHECK(GlyphWidth('A') == 6.5f);
    CHECK(KerningOf('A', 'V') == -9);
}
