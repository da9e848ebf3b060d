#include "ui/file_browser.h"

#include <doctest/doctest.h>

#include "screen.h"
#include "services/whole_files.h"

namespace {

void MakeFiles(int count)
{
    for (int i = 1; i <= count; i++) WriteWholeFile((i % 2 ? "t" : "T") + std::to_string(100 + i) + (i % 2 ? ".lg1" : ".SLD"), "");
    WriteWholeFile("a.txt", "");
    ForceFolders("ordner.sld\\");
}

std::string Browse(std::string_view patterns = "*.sld;*.lg1;*.h2r") { return BrowseLibrary(DataFolder, patterns); }
std::string Here(std::string_view name) { return DataFolder + std::string(name); }

}  // namespace

TEST_CASE("the library lists what matches, sorted in any case, and gives the chosen file")
{
    StartScreen();
    MakeFiles(13);
    Script::PressKey(Key::Right);
    Script::PressKey(Key::Down);
    Script::PressKeys("\r");
    CHECK(Browse() == Here("t105.lg1"));

    Script::PressKey(Key::End);                // turns the page
    Script::PressKeys("\r");
    CHECK(Browse() == Here("t113.lg1"));

    Script::PressKeys("\r");                   // nothing is selected yet
    Script::PressKeys("\x1B");
    CHECK(Browse() == "");
    CHECK(GroundIsWhole());
}

TEST_CASE("the library works with the mouse alone")
{
    StartScreen();
    MakeFiles(13);
    constexpr int x = 126, y = 159;            // the window's corner
    Script::TurnWheel(-120);                   // a page on, but the last row stays full: it begins with the sixth file
    Script::Click(x + 300, y + 60);
    Script::Click(x + 600, y + 478);
    CHECK(Browse() == Here("t107.lg1"));

    Script::Click(x + 300, y + 60, MouseButton::Right);
    Script::Call([] {});
    Script::PressKeys("\x1B");
    CHECK(Browse() == "");
    CHECK(GroundIsWhole());
}

TEST_CASE("a folder without a match isn't shown")
{
    StartScreen();
    MakeFiles(3);
    CHECK(Browse("*.stl") == "");
    CHECK(BrowseLibrary("C:\\nowhere\\", "*.sld") == "");
}
