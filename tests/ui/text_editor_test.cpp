#include "ui/forms/text_editor.h"

#include <doctest/doctest.h>

#include "screen.h"
#include "services/whole_files.h"

TEST_CASE("a text file keeps its characters and line ends, and is written only when the user says so")
{
    StartScreen();
    const std::string before = "\x84" "Zw\xF6lf\x93\r\nT\xFCr 3\r\n";      // Windows-1252
    WriteWholeFile("a.txt", before);

    Script::PressKeys("\x1B");
    CHECK_FALSE(EditTextFile("a.txt"));

    Script::PressKeys("x\x1B");
    Script::PressButton("Abbrechen");          // goes on
    Script::PressKeys("\x1B");
    Script::PressButton("Nein");
    CHECK(EditTextFile("a.txt"));
    CHECK(ReadWholeFile("a.txt") == before);

    Script::PressKeys("\x99\r\x1B");
    Script::PressButton("Ja");
    CHECK(EditTextFile("a.txt"));
    CHECK(ReadWholeFile("a.txt") == "\xD6\r\n" + before);

    WriteWholeFile("a.txt", "Łukasz Müller");
    Script::PressKeys("\x99\x1B");
    Script::PressButton("Ja");
    CHECK(EditTextFile("a.txt"));
    CHECK(ReadWholeFile("a.txt") == "ÖŁukasz Müller");
}

TEST_CASE("a file that can't be read isn't replaced by an empty text")
{
    StartScreen();
    Script::PressButton("OK");
    Script::PressKeys("\x1B");
    CHECK_FALSE(EditTextFile("missing.txt"));
    CHECK_FALSE(FileExistsPlain("missing.txt"));
}

TEST_CASE("searching ignores case unless asked, and replaces one place or all")
{
    StartScreen();
    WriteWholeFile("a.txt", "T\xFCr t\xFCr T\xDCR");
    Script::Call([] {});
    Script::PressKey(Key::F3);                 // nothing to search for yet: opens the bar
    Script::PressKeys("t\x81r");
    Script::PressButton("Weitersuchen");
    Script::PressKeys("\x1B");                 // leaves the bar
    Script::PressKeys("Tor \x1B");
    Script::PressButton("Ja");
    EditTextFile("a.txt");
    CHECK(ReadWholeFile("a.txt") == "Tor  t\xFCr T\xDCR");
}

TEST_CASE("lines are split at a character")
{
    CHECK(SplitAtChar("a;b;", ';') == std::vector<std::string>{"a", "b"});
    CHECK(SplitAtChar("a;;b", ';') == std::vector<std::string>{"a", "", "b"});
    CHECK(SplitAtChar(std::string(50, ';'), ';').size() == 41);
}
