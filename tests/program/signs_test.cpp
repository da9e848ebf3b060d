// A sign maker's first job, from an empty plate to a drawing that is opened again.
#include <algorithm>

#include "platform/clipboard.h"
#include "program/user.h"
#include "screen/menus.h"
#include "services/relief_header.h"
#include "services/vector_arrays.h"
#include "store/text_store.h"
#include "store/vectors.h"
#include "text/text_layout.h"
#include "text/text_options.h"
#include "text/text_tool_settings.h"
#include "ui/drawing.h"
#include "ui/soft_cursor.h"
#include "ui/work_area.h"

namespace {

// An entry of the editor's side menu.
void ClickEntry(const TProgramUser& user, int command)
{
    constexpr int rowHeight = 17;
    const auto page = ReadMenuPage(SignPage);
    const auto row = std::ranges::find(page, command, &TMenuLine::command) - page.begin();
    user.waitForButtons();
    Script::Click(1180, ReadoutTop + rowHeight * int(row + 1) + 8);
    user.waitForButtons();
}

TCanvas Picture(int top = 0)
{
    HideSoftCursor();
    return SaveScreenRect(WorkLeft, WorkTop + top, WorkRight, WorkBottom);
}

int Differences(const TCanvas& a, const TCanvas& b)
{
    int count = 0;
    for (int y = 0; y < a.Height(); y++)
        for (int x = 0; x < a.Width(); x++) count += a.Row(y)[x] != b.Row(y)[x];
    return count;
}

}  // namespace

TEST_CASE("a door sign with two lines in two fonts and a frame is made, saved, closed and opened again")
{
    const TProgramUser user{"G1500010.HZE", "LatoB.HZE", "Libertine.HZE"};
    user.choose(CommandTextEditor);            // the editor begins with an empty line
    Script::PressKeys("Müller\rGoldschmied"_t);
    ClickEntry(user, 1335);                    // single lines
    ClickEntry(user, 1320);
    Script::PressKey(Key::Down);
    Script::PressKey(Key::Down);
    Script::PressKeys("\r");
    user.waitForButtons();
    Script::PressKey(Key::Up);                 // to the first line
    ClickEntry(user, 1320);
    Script::PressKey(Key::Down);
    Script::PressKeys("\r");
    ClickEntry(user, 1322);
    Script::PressKeys("14\r");
    ClickEntry(user, 1301);                    // onto the middle of the plate
    Script::PressKeys("\r");
    user.waitForButtons();
    Script::PressKeys("\x1B");                 // no more typing
    user.waitForButtons();
    Script::PressKeys("%");
    user.choose(BackToDrawing);
    user.choose(Rectangles);
    Script::PressKeys("5 25\r95 75\r\x1B");

    TCanvas made(0, 0), opened(0, 0);
    user.choose(CommandRedraw);
    Script::Call([&] { made = Picture(); });
    user.choose(SaveDrawingAs);
    Script::PressKeys("Schild\r");
    user.choose(NewDrawing);
    Script::Click((WorkLeft + WorkRight) / 2, (WorkTop + WorkBottom) / 2 + 41);           // "No": it is saved
    Script::PressKeys("\x1B");                 // the plate as it is
    user.choose(OpenDrawing);
    Script::PressKeys("Schild.SLD\r");
    user.choose(CommandRedraw);
    Script::Call([&] { opened = Picture(); });
    user.run();

    const auto lines = ReadTextStore().lines;
    REQUIRE(lines.size() == 2);
    CHECK(lines[0].line.text == "Müller"_t);
    CHECK(lines[0].line.font == "LatoB.HZE");
    CHECK(+lines[0].line.height == 14);
    CHECK(lines[1].line.text == "Goldschmied");
    CHECK(lines[1].line.font == "Libertine");
    CHECK(+lines[1].line.height == 10);
    CHECK(Text(ReadVectorFile("Layer0.TMP")) == "11(5 25) 10(95 25) 10(95 75) 10(5 75) 10(5 25)");
    CHECK(made.Width() > 0);
    CHECK(Differences(made, opened) == 0);
}

TEST_CASE("texts are marked, moved, scaled and turned into vectors together")
{
    const TProgramUser user;
    for (int i = 1; i <= 3; i++) {
        auto line = DefaultTextLine();
        line.widthKind = i == 3 ? 'B' : 'V';
        line.x = 50, line.y = float(80 - 20 * i), line.height = 8, line.alignment = 76, line.text = "I";
        WriteTextLine(i, line);
    }
    user.choose(CommandTextEditor);
    user.choose(CommandManyTexts);             // begins with the first line marked
    user.choose(MarkTexts);                    // all of them
    user.choose(MoveTexts);
    Script::PressKeys("5 -10\r");              // by a distance
    user.choose(HeightOfText);
    Script::PressKeys("10\r");
    user.choose(WidthOfText);
    Script::PressKeys("0.5\r");
    user.choose(AlignTexts);
    Script::PressKeys("30\r");
    user.choose(CommandUndo);                  // back to where they were
    Script::Call([] {
        const auto lines = ReadTextStore().lines;
        CHECK(+lines[2].line.x == 55);
        CHECK(+lines[2].line.y == 10);
        CHECK(+lines[2].line.height == 10);
        CHECK(+lines[2].line.widthKind == 'V');
        CHECK(+lines[2].line.widthFactor == 0.5f);
    });
    user.choose(TextsToVectors);
    ChooseEntry(2);                            // the texts go
    user.waitForButtons();
    ChooseEntry(5);
    user.choose(BackToDrawing);
    user.run();

    CHECK(ReadTextStore().lines.empty());
    CHECK(Text(ReadVectorFile("Layer0.TMP")) == "11(55 50) 10(55 60) 11(55 30) 10(55 40) 11(55 10) 10(55 20)");
}

TEST_CASE_FIXTURE(TProgramUser, "a text in a selection fills its box, whatever the last text looked like")
{
    PutParam(TextDefaultsBlock, TTextLineRecord{.radius = 30, .side = 'N'});
    choose(Rectangles);
    Script::PressKeys("5 25\r95 45\r\x1B");
    choose(SelectAll);
    choose(GraphicText);
    Script::PressKeys("Ofen\x1B");
    choose(BackToDrawing);
    Script::PressButton("Nein");               // the box stays
    run();

    auto line = ReadTextLine(1);
    const auto frame = LayoutTextLine(ReadTextStoreHeader(), line);
    CheckPoint({KindPoint, frame.corners[0].x, frame.corners[0].y}, 5, 25);
    CheckPoint({KindPoint, frame.corners[2].x, frame.corners[2].y}, 95, 45);
}

TEST_CASE_FIXTURE(TProgramUser, "a text in a selection keeps its box when it is undone once too often, and one undo takes it back")
{
    choose(Rectangles);
    Script::PressKeys("5 25\r95 45\r\x1B");
    choose(SelectAll);
    choose(GraphicText);
    Script::PressKeys("Uhr");
    waitForButtons();
    for (int i = 0; i < 2; i++) Script::PressKeys("\x1A");
    waitForButtons();
    Script::PressKeys("\r");                  // the step before was in the drawing
    waitForButtons();
    Script::PressKeys("Ofen\x1B");
    choose(BackToDrawing);
    Script::PressButton("Nein");
    Script::Call([] {
        CHECK(ReadTextLine(1).text == "Ofen");
        CHECK(+ReadTextLine(1).height == 20);
    });
    choose(CommandUndo);
    run();
    CHECK(CountTextLines(-1) == 0);
}

TEST_CASE_FIXTURE(TProgramUser, "nobody asks whether a selection shall go for a text that wasn't written")
{
    choose(Rectangles);
    Script::PressKeys("5 25\r95 45\r\x1B");
    choose(SelectAll);
    choose(GraphicText);
    Script::PressKeys("\x1B");
    choose(BackToDrawing);
    Script::PressKeys("\r");                   // would be "yes"
    run();
    CHECK(ReadVectorFile("Layer0.TMP").size() == 5);
}

TEST_CASE_FIXTURE(TProgramUser, "the text settings of a drawing don't outlast it")
{
    const auto setWordSpace = [](float factor) {
        auto header = ReadTextStoreHeader();
        header.wordSpace = factor;
        WriteTextStoreHeader(header);
    };
    choose(Rectangles);
    Script::PressKeys("5 25\r95 45\r\x1B");
    Script::Call([=] { setWordSpace(0.2f); });
    choose(SaveDrawingAs);
    Script::PressKeys("Eng\r");
    const auto newDrawing = [&] {
        choose(NewDrawing);
        Script::Click((WorkLeft + WorkRight) / 2, (WorkTop + WorkBottom) / 2 + 41);       // "No": it is saved
        Script::PressKeys("\x1B");
        waitForButtons();
    };
    newDrawing();
    Script::Call([=] { setWordSpace(0.8f); });
    choose(OpenDrawing);
    Script::PressKeys("Eng.SLD\r");
    waitForButtons();
    Script::Call([] { CHECK(+ReadTextStoreHeader().wordSpace == 0.2f); });
    newDrawing();
    run();
    CHECK(+ReadTextStoreHeader().wordSpace == 0.8f);
}

TEST_CASE_FIXTURE(TProgramUser, "a text that begins at a click lies in the current layer, not in that of the text before")
{
    for (const char* keys : {"", "\r"}) {      // after Enter an empty line of the old text goes there
        Script::Call([] {
            ResetTextStore();
            WriteTextLine(1, {.x = 50, .y = 80, .text = "OBEN"});
            CurrentLayer = 3;
        });
        choose(CommandTextEditor);
        Script::PressKeys(keys);
        waitForButtons();
        Script::Click((WorkLeft + WorkRight) / 2, WorkBottom - 100);
        waitForButtons();
        Script::PressKeys("UNTEN");
        waitForButtons();
        Script::PressKeys("\x1B");
        choose(BackToDrawing);
        Script::Call([] {
            const auto texts = ReadTextStore().lines;
            REQUIRE(texts.size() == 2);
            CHECK(+texts[0].line.layer == 0);
            CHECK(texts[1].line.text == "UNTEN");
            CHECK(+texts[1].line.layer == 3);
        });
    }
    run();
}

TEST_CASE_FIXTURE(TProgramUser, "what is typed into an empty box of a sign stands alone in it")
{
    const TTextLineRecord box{.widthKind = 'T', .lineWidth = 50, .text = " "};
    for (int i = 1; i <= 2; i++) WriteTextLine(i, box);
    auto fresh = box;
    fresh.text = "\x01";
    WriteTextLine(1, fresh);
    WriteTextLine(3, {});                      // left free by a list
    WriteTextLine(4, {.text = "Huber"});
    choose(CommandTextEditor);
    Script::PressKeys("Meier");
    for (const char* next : {"A B", "Eva"}) {
        waitForButtons();
        Script::PressKey(Key::Down);
        Script::PressKeys(next);
    }
    waitForButtons();
    Script::PressKeys("\x1B");
    choose(BackToDrawing);
    run();
    CHECK(ReadTextLine(1).text == "Meier");
    CHECK(ReadTextLine(2).text == "A B");
    CHECK(ReadTextLine(3).text == "Eva");
    CHECK(ReadTextLine(4).text == "Huber");
}

TEST_CASE_FIXTURE(TProgramUser, "the width of a text that came from a list is its own, and accepting it leaves the letters alone")
{
    WriteTextLine(1, {.lineWidth = 8, .text = "I"});
    WriteWholeFile("HS05.TMP", "Goldschmied\r\n");
    ImportTextsFromList(TextStoreFile, true, false);
    choose(CommandTextEditor);
    ClickEntry(*this, 1325);
    Script::PressKeys("\r");
    waitForButtons();
    run();
    CHECK(+ReadTextLine(1).widthKind == 'B');
    CHECK(+ReadTextLine(1).widthFactor == doctest::Approx(1));
}

TEST_CASE_FIXTURE(TProgramUser, "a new text has the sizes that were typed last, not those of a fitted text or of one that was undone, whose place it takes")
{
    auto settings = GetParam(TextToolSettingsBlock);
    settings.Distortion = 'E';
    PutParam(TextToolSettingsBlock, settings);
    const auto leave = [&] {
        Script::PressKeys("\x1B");
        choose(BackToDrawing);
    };
    choose(CommandTextEditor);
    Script::Click((WorkLeft + WorkRight) / 2, WorkBottom - 100);
    waitForButtons();
    Script::PressKeys("Anna");
    waitForButtons();
    ClickEntry(*this, 1322);
    Script::PressKeys("14\r");
    ClickEntry(*this, 1301);                   // as wide as the plate
    Script::PressKeys("\r");
    waitForButtons();
    leave();
    Script::Call([] { CHECK(+ReadTextLine(1).widthFactor > 1.5f); });
    for (int step = 0; step < 3; step++) choose(CommandUndo);          // the width, the height, the letters
    Script::Call([] { CHECK(CountTextLines(-1) == 0); });
    choose(CommandTextEditor);
    Script::PressKeys("Bert");
    waitForButtons();
    leave();
    run();
    CHECK(ReadTextLine(1).text == "Bert");
    CHECK(+ReadTextLine(1).y < 40);
    CHECK(+ReadTextLine(1).height == 14);
    CHECK(+ReadTextLine(1).widthFactor == 1);
}

TEST_CASE_FIXTURE(TProgramUser, "lines that move with a line that is changed alone are shown where they are")
{
    for (int i = 1; i <= 3; i++) WriteTextLine(i, {.x = 50, .y = float(85 - 15 * i), .text = "Anna"});
    choose(CommandTextEditor);
    ClickEntry(*this, 1335);                   // single lines
    ClickEntry(*this, 1322);
    Script::PressKeys("14\r");
    waitForButtons();
    constexpr int belowFirst = 300;            // in which the text cursor blinks
    TCanvas changed(0, 0), redrawn(0, 0);
    Script::Call([&] { changed = Picture(belowFirst); });
    choose(CommandRedraw);
    Script::Call([&] { redrawn = Picture(belowFirst); });
    run();
    CHECK(+ReadTextLine(3).y < 40);
    CHECK(Differences(changed, redrawn) == 0);
}

TEST_CASE_FIXTURE(TProgramUser, "pasted lines follow each other as if they had been typed, and go with one undo")
{
    SetClipboardText("Anna\r\nBert\r\n");      // as spreadsheets copy cells
    choose(CommandTextEditor);
    Script::PressKeys("Die ");
    waitForButtons();
    Script::PressKeys("\x16");
    waitForButtons();
    Script::Call([] {
        REQUIRE(ReadTextStore().lines.size() == 2);
        CHECK(ReadTextLine(1).text == "Die Anna");
        CHECK(ReadTextLine(2).text == "Bert");
        CHECK(ReadTextLine(2).y + 15 == ReadTextLine(1).y);
    });
    Script::PressKeys("\x1A");
    waitForButtons();
    run();
    REQUIRE(ReadTextStore().lines.size() == 1);
    CHECK(ReadTextLine(1).text == "Die ");
}

TEST_CASE_FIXTURE(TProgramUser, "of several pasted lines the first comes alone where Enter leads to another text")
{
    SetClipboardText("Eva\r\nHuber\r\n");
    WriteTextLine(1, {.x = 50, .y = 50, .radius = 40, .text = "Hallo "});
    WriteTextLine(2, {.x = 50, .y = 20, .text = "A8 b"});
    choose(CommandTextEditor);
    Script::PressKeys("\x16");
    waitForButtons();
    run();
    CHECK(ReadTextLine(1).text == "Hallo Eva");
    CHECK(ReadTextLine(2).text == "A8 b");
}

TEST_CASE_FIXTURE(TProgramUser, "pasted lines fill the free boxes of a sign, and end before the next text")
{
    SetClipboardText("Eva\r\n\r\nBert\r\nClara\r\n");
    TTextLineRecord box{.widthKind = 'T', .lineWidth = 50, .text = "\x01"};
    for (int i = 1; i <= 2; i++) WriteTextLine(i, box);
    box.text = " ";                            // as a list leaves it
    WriteTextLine(3, box);
    WriteTextLine(4, {.text = "Huber"});
    const auto texts = [] {
        std::string all;
        for (const auto& slot : ReadTextStore().lines) all += slot.line.text.str() + '|';
        return all;
    };
    choose(CommandTextEditor);
    Script::PressKeys("\x16");
    waitForButtons();
    Script::Call([&] { CHECK(texts() == "Eva|\x01|Bert|Huber|"); });
    Script::PressKeys("\x1A");
    waitForButtons();
    run();
    CHECK(texts() == "\x01|\x01| |Huber|");
}

TEST_CASE_FIXTURE(TProgramUser, "marked texts get the height of the first one, also when that stays as it is, and keep their places")
{
    for (int i = 1; i <= 3; i++) {
        auto line = DefaultTextLine();
        line.height = float(12 - 2 * i), line.text = "I", line.y = float(20 * i);
        WriteTextLine(i, line);
    }
    choose(CommandTextEditor);
    choose(CommandManyTexts);
    choose(MarkTexts);
    choose(HeightOfText);
    Script::PressKeys("\r");
    waitForButtons();
    choose(BackToDrawing);
    run();
    for (int i = 1; i <= 3; i++) {
        CHECK(+ReadTextLine(i).height == 10);
        CHECK(+ReadTextLine(i).y == 20 * i);
    }
}

TEST_CASE_FIXTURE(TProgramUser, "the sign wizard's picture stays behind the drawing, and the plate as large as it")
{
    const TReliefHeader header{.Rows = 41, .Columns = 81, .SpacingX = 1, .SpacingY = 1, .ZFactor = 0.001f};
    WriteWholeFile("LOGO.HRL", std::string(reinterpret_cast<const char*>(&header), sizeof header) + std::string(2 * 41 * 81, 'p'));
    choose(SignWizard);
    ChooseEntry(1);
    Script::PressKeys("LOGO.HRL\r" "7\rJ\r");
    Script::PressButton("Ja");
    Script::PressKeys("\x1B");
    run();
    const auto view = GetParam(ViewBlock);
    CHECK((view.DisplayFlags & DisplayPicture) != 0);
    CHECK(+view.PictureContrast == -7);
    CHECK(+view.Plate.max.x == 80);
    CHECK(+PlateExtents.max.y == 40);
}
