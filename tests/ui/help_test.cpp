#include "ui/help_texts.h"

#include <doctest/doctest.h>

#include <algorithm>

#include "platform/text.h"
#include "screen.h"
#include "services/number_input.h"
#include "services/whole_files.h"

namespace {

struct TOwnHelp {                              // a help file of this test, in place of the program's
    std::string before = ProgramFolder;
    explicit TOwnHelp(std::string_view text)
    {
        ProgramFolder = DataFolder;
        WriteWholeFile("Q7HELP.TXT", text);
    }
    ~TOwnHelp() { ProgramFolder = before; }
};

int PaintedRows()                              // of the screen
{
    int rows = 0;
    for (int y = 0; y <= ScreenMaxY; y++) {
        const auto* row = DrawingTarget().Row(y);
        rows += std::any_of(row, row + ScreenMaxX + 1, [](uint32_t pixel) { return pixel != SwapRedBlue(GroundColor); });
    }
    return rows;
}

}  // namespace

TEST_CASE("a help topic is found by its number, with the lines of others that it includes")
{
    const TOwnHelp help("lost\r\n#0042 Kreis\r\n!Kreis\r\n$0007\r\n$9999\r\nEnde\r\n#42   Falsch\r\nno\r\n#0007 Maße\r\nin Millimetern\r\n\r\n");
    CHECK(ReadHelpTopic(42).title == "Kreis");
    CHECK(ReadHelpTopic(42).lines == TInfoLines{"!Kreis", "in Millimetern", "Ende"});
    CHECK(ReadHelpTopic(7).lines == TInfoLines{"in Millimetern"});         // the file's last line doesn't count
    CHECK(ReadHelpTopic(8).lines.empty());
    CHECK(ReadHelpTopic(7).lines == TInfoLines{"in Millimetern"});
    CHECK(ReadHelpTopic(8).lines.empty());
}

TEST_CASE("a help note shows the first part of a topic and goes without a trace")
{
    StartScreen();
    const TOwnHelp help("#0001 A\r\neins\r\nzwei\r\n\r\ndrei\r\n#0002 B\r\neins\r\n#0003 C\r\n|nur ein Hinweis\r\n\r\n");
    CursorX = 500, CursorY = 300;
    TPopupWindowRecord note;
    const auto rowsOf = [&](int topic) {
        const bool open = OpenHelpNote(topic, note, false);
        const int rows = PaintedRows();
        CloseHelpNote(note);
        CHECK(GroundIsWhole());
        return open ? rows : 0;
    };
    CHECK(rowsOf(1) == rowsOf(2) + 2 * InfoLineHeight);                    // another line, and that there is more
    CHECK(rowsOf(3) == 0);
    CHECK(rowsOf(4) == 0);
}

TEST_CASE("help opens in its window and leaves with the right button")
{
    StartScreen();
    const TOwnHelp help("#0001 A\r\neins\r\n&Kreis\r\n&Kreis 60 40\r\n&Kreis -5 x\r\n\r\n");
    Script::Click(50, 20, MouseButton::Right);
    ShowHelpTopic(1);
    Script::PressKeys("\x1B");
    ShowHelpTopic(2);                          // "Help not found!"
    CHECK(Script::Done());
}

TEST_CASE("F9 finds something short and clear for every command of the menus, in both languages")
{
    for (const std::string language : {"DE", "EN"}) {
        CAPTURE(language);
        const auto menus = ReadWholeFile(ProgramFolder + "Voxa7_" + language + ".TXT");
        const TOwnHelp help(ReadWholeFile(ProgramFolder + "Q7HELP" + language + ".TXT"));
        constexpr size_t lineLength = 42, commandAt = 36;
        REQUIRE(menus.size() > 20'000);
        for (size_t line = 0; line + lineLength <= menus.size(); line += lineLength) {
            const int command = TextToInt(TrimLeadingBlanks(menus.substr(line + commandAt, 4))).value;
            if (command == 0) continue;
            CAPTURE(command);
            const auto topic = ReadHelpTopic(command);
            CHECK_FALSE(topic.title.empty());
            const auto end = std::ranges::find(topic.lines, "");
            CHECK(end != topic.lines.begin());
            CHECK(end - topic.lines.begin() <= 4);                     // a note beside the pointer
        }
    }
}

TEST_CASE("what the manual's jobs tell the user to click is on the screen under that name")
{
    for (const auto& [language, page] : {std::pair{"DE", "de"}, {"EN", "en"}}) {
        const auto captions = ReadWholeFile(ProgramFolder + "Voxa7_" + language + ".TXT") + ReadWholeFile(ProgramFolder + "Voxa_" + language + ".TX0");
        const auto manual = ReadWholeFile(ProgramFolder + "help\\_VoxaKalmo_" + page + ".htm");
        const size_t end = manual.find("<h3 id=\"c7905\"");            // the first help topic
        REQUIRE(end != manual.npos);
        int quoted = 0;
        for (size_t at = manual.find("<main>"); (at = manual.find_first_of("<\"", at)) < end;) {
            const size_t close = manual.find(manual[at] == '<' ? '>' : '"', at + 1);
            if (manual[at] == '"') {
                const auto caption = TextFromUtf8(manual.substr(at + 1, close - at - 1));
                CAPTURE(caption);
                CHECK(std::ranges::any_of(std::string_view(" :"), [&](char next) { return captions.find('\n' + caption + next) != captions.npos; }));
                quoted++;
            }
            at = close + 1;
        }
        CHECK(quoted > 100);
    }
}
