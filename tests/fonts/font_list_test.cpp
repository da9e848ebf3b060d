#include "fonts/font_list.h"

#include <doctest/doctest.h>

#include "fonts/hze_font.h"
#include "platform/script.h"
#include "services/file_handles.h"
#include "services/whole_files.h"
#include "ui/drawing.h"

namespace {

void SaveTitled(std::string_view file, std::string_view title)
{
    ResetFontHeader();
    FontHeader.title = title;
    SaveFont(file);
}

std::string Files()
{
    std::string files;
    for (const auto& font : ReadFontList()) files += font.file + " ";
    return files;
}

}  // namespace

TEST_CASE("the font list is sorted by file or by title, umlauts where readers look for them")
{
    Script::Start();
    SaveTitled("A.HZE", "Zebra");
    SaveTitled("B.HZE", "Ärmel"_t);
    SaveTitled("C.HZE", "Adler");
    RebuildFontList(true);
    CHECK(Files() == "A.HZE B.HZE C.HZE ");
    RebuildFontList(false);
    CHECK(Files() == "C.HZE B.HZE A.HZE ");
    CHECK(ReadFontList()[1].title == "Ärmel"_t);
}

TEST_CASE("fonts that are copied into the folder or deleted there are known at once, in the user's order")
{
    Script::Start();
    SaveTitled("A.HZE", "Z");
    SaveTitled("B.HZE", "Y");
    RebuildFontList(true);
    SaveTitled("C.HZE", "X");
    CHECK(Files() == "A.HZE B.HZE C.HZE ");
    RebuildFontList(false);
    DeleteFileIfThere("B.HZE");
    CHECK(Files() == "C.HZE A.HZE ");
}

TEST_CASE("long file names are shortened, and no font takes another one's place")
{
    Script::Start();
    SaveTitled("Schreibschrift-fein.HZE", "fein");
    SaveTitled("Schreibschrift-fett.HZE", "fett");
    RebuildFontList(true);
    CHECK(Files() == "Schreibsch01.HZE Schreibschri.HZE ");
    CHECK(ReadFontTitle("Schreibschri.HZE") == "fein");

    SaveTitled("Schreibschrift-neu.HZE", "neu");
    for (int i = 2; i <= 99; i++) SaveTitled("Schreibsch" + std::string(i < 10 ? "0" : "") + std::to_string(i) + ".HZE", "x");
    RebuildFontList(true);
    CHECK(ReadFontList().size() == 100);
    CHECK(ReadFontTitle("Schreibschrift-neu.HZE") == "neu");
}

TEST_CASE("the user picks a font from the list by keys and clicks")
{
    Script::Start();
    for (const auto& font : FindEntries(ProgramFolder + "*.HZE")) CopyFileBytes(ProgramFolder + font.name, font.name);
    RebuildFontList(true);
    Script::PressKey(Key::Down);
    Script::PressKeys("\r");
    CHECK(ChooseFont("G1500010.HZE", {}) == "Lato.HZE");
    Script::PressKeys("\x1B");
    CHECK(ChooseFont("Lato.HZE", "Praxis Dr. Weiß").empty());
}

TEST_CASE("each letter of the sample has a place of its own, an I of a single line, too")
{
    Script::Start();
    CopyFileBytes(ProgramFolder + "G1500010.HZE", "G1500010.HZE");
    const auto strokes = [](std::string_view sample) {
        const TScreenRegion box{true, 100, 100, 400, 180};
        DrawFontPreview("G1500010.HZE", sample, box);
        const auto isInk = [&](int x) { return DrawingTarget().PixelAt(x, 140) != DrawingTarget().PixelAt(box.x2 - 3, 140); };
        int count = 0;
        for (int x = box.x1 + 3; x < box.x2 - 3; x++) count += isInk(x) && !isInk(x - 1);
        return count;
    };
    CHECK(strokes("I") == 1);
    CHECK(strokes("III") == 3);
}
