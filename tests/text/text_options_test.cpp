#include "text/text_options.h"

#include <doctest/doctest.h>

#include "fonts/glyph_vectors.h"
#include "fonts/hze_font.h"
#include "services/file_handles.h"
#include "services/whole_files.h"
#include "store/text_store.h"
#include "support/main_screen.h"
#include "text/text_lists.h"
#include "ui/widgets/alignment_grid.h"

using doctest::Approx;

namespace {

void StoreTexts(std::initializer_list<std::string_view> texts)
{
    TTextStore store;
    for (const auto text : texts) store.lines.emplace_back().line.text = text;
    WriteTextStore(store);
}

std::string Texts()
{
    std::string texts;
    for (const auto& slot : ReadTextStore().lines) (texts += std::string_view(slot.line.text)) += '|';
    return texts;
}

}  // namespace

TEST_CASE("all texts go into a plain list and come back")
{
    StoreTexts({"A\x1E" "2\x1E", "", "Türen\x1A"_t});
    CHECK(ExportTextsToList("HS01.TMP", false) == 3);
    CHECK(ReadWholeFile("HS05.TMP") == "A\x1E" "2\x1E\r\n\r\nT\xFCren\x1A\r\n");
    ImportTextsFromList("HS01.TMP", true, false);
    CHECK(Texts() == "A\x1E" "2\x1E|T\x81ren\x1A|");      // the empty one is gone
}

TEST_CASE("a list replaces the texts in order")
{
    const struct { const char* list; bool replace, numbered; int first, last; const char* texts; } cases[] = {
        {"x\ny", true, false, 1, ToLastLine, "x|y|"},
        {"x\ny", false, false, 1, ToLastLine, "x|y| |"},
        {"x\ny\nz\nnew", false, false, 1, ToLastLine, "x|y|z|new|"},
        {"x\ny\nz", false, false, 2, 2, "a|x|c|"},
        {"\xEF\xBB\xBFMüller\nPeña", true, false, 1, ToLastLine, "M\x81ller|Pe\xB1" "a|"},
        {"x\r\ny\r\n\x1A", true, false, 1, ToLastLine, "x|y|"},       // as old programs end a file
        {"a\n\nc\n\n", true, false, 1, ToLastLine, "a| |c|"},       // the second was emptied, others keep their places
        {"a\n\nb\nc\n", true, false, 1, ToLastLine, "a|b|c|"},      // an empty line was added
        {"\nb\nc\n", false, false, 2, 3, "a|b|c|"},
        {"012:x\n12:y\n1000:z", true, true, 1, ToLastLine, "x|12:y|z|"},
        {"001:x\n002:\n\n003:z", true, true, 1, ToLastLine, "x| |z|"},
    };
    for (const auto& c : cases) {
        CAPTURE(c.list);
        StoreTexts({"a", "b", "c"});
        WriteWholeFile("HS05.TMP", c.list);
        ImportTextsFromList("HS01.TMP", c.replace, c.numbered, c.first, c.last);
        CHECK(Texts() == c.texts);
    }
    CHECK(ReadTextLine(3).y == Approx(0));
}

TEST_CASE("the user is told of characters that the program or the font lacks, and a list keeps them")
{
    const TMainScreen screen;
    ResetFontHeader();
    SetGlyph('a', {{KindContour, 0, 0}, {KindPoint, 1, 1}}, 1);
    SaveFont(DefaultFontFile);
    StoreTexts({"a"});
    WriteWholeFile("HS05.TMP", "aŁ\ta\n");
    CHECK(SplitCellsIntoLines("HS05.TMP"));
    Script::PressButton("OK");                 // Ł
    Script::PressButton("OK");                 // the question mark
    ImportTextsFromList("HS01.TMP", true, false);
    CHECK(Script::Done());
    CHECK(Texts() == "a?|a|");
    CHECK(ReadWholeFile("HS05.TMP") == "aŁ\r\na\r\n");
}

TEST_CASE("texts of the older character set keep their letters, once")
{
    TTextStore store;
    store.header.characterSet = 0;
    store.lines.emplace_back().line.text = "5\xB0 \xB1\xF1\xE9";
    WriteTextStore(store);
    CheckTextStoreHeader();
    CHECK(Texts() == "5° ±±é|"_t);
    auto line = ReadTextLine(1);
    line.text = TextFromUtf8("Peña");
    WriteTextLine(1, line);
    CheckTextStoreHeader();
    CHECK(Texts() == TextFromUtf8("Peña|"));
}

TEST_CASE("added lines stand below the last one")
{
    StoreTexts({"a"});
    WriteWholeFile("HS05.TMP", "a\r\nb\r\nc\r\n");
    ImportTextsFromList("HS01.TMP", true, false);
    CHECK(ReadTextLine(2).y == Approx(-15));
    CHECK(ReadTextLine(3).y == Approx(-30));
}

TEST_CASE("a text behind an empty one stays where it is when others are added")
{
    StoreTexts({"a", "", "c"});
    auto line = ReadTextLine(3);
    line.x = 50;
    WriteTextLine(3, line);
    WriteWholeFile("HS05.TMP", "a\n\nc\nnew\n");
    ImportTextsFromList("HS01.TMP", true, false);
    CHECK(Texts() == "a|c|new|");
    CHECK(+ReadTextLine(2).x == 50);
}

TEST_CASE("a list that is too long changes nothing")
{
    const TMainScreen screen;
    StoreTexts({"a"});
    std::string list;
    for (int i = 0; i <= MaxTextLines; i++) list += "x\n";
    WriteWholeFile("HS05.TMP", list);
    Script::PressButton("OK");
    ImportTextsFromList("HS01.TMP", true, false);
    CHECK(Script::Done());
    CHECK(Texts() == "a|");
}

TEST_CASE("the reference point is one of nine places")
{
    constexpr int baseLeft = 76, baseCentre = 90, middleRight = 146;
    const TMainScreen screen;
    const struct { std::string_view keys; Key arrow; int chosen; } cases[] = {
        {"\r", Key::Right, baseCentre}, {"\r", Key::Left, baseLeft}, {"\r", Key::Down, baseLeft}, {"\x1B", Key::Right, baseLeft},
    };
    for (const auto& c : cases) {
        Script::PressKey(c.arrow);
        Script::PressKeys(c.keys);
        CHECK(ChooseAlignment("Bezugspunkt", baseLeft).value_or(baseLeft) == c.chosen);
    }
    MouseX = 600, MouseY = 500;
    Script::Click(655, 515);
    Script::PressKeys("\r");
    CHECK(ChooseAlignment("Bezugspunkt", baseLeft) == middleRight);
}

TEST_CASE("line spacing is a percentage, a pitch or a gap")
{
    const TMainScreen screen;
    const struct { const char* typed; int y; float spacing; } cases[] = {{"200\r", 472, 20}, {"15\r", 520, 15}, {"5\r", 568, -5}, {"-2\r", 568, 8}};
    for (const auto& c : cases) {
        Script::Click(580, c.y);
        Script::PressKeys(c.typed);
        Script::PressKey(Key::F1);
        CHECK(LineSpacingDialog(12, 10).value() == Approx(c.spacing));
    }
}
