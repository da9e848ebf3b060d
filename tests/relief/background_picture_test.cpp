#include "relief/background_picture.h"

#include <doctest/doctest.h>

#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "services/relief_header.h"
#include "services/whole_files.h"
#include "store/screen.h"
#include "support/menus.h"
#include "ui/main_window.h"

namespace {

// Entries of the menu, and files in the dialog after it.
void Choose(int entry)
{
    MouseX = 300, MouseY = 332;
    ChooseEntry(entry);
}

std::string Relief(char cell)
{
    const TReliefHeader header{.Rows = 2, .Columns = 2, .SpacingX = 1, .SpacingY = 1, .ZFactor = 0.001f};
    return std::string(reinterpret_cast<const char*>(&header), sizeof header) + std::string(8, cell);
}

}  // namespace

TEST_CASE_FIXTURE(TEmptyDrawing, "one background shows at a time, and the relief stays while a picture is loaded")
{
    PaletteSize = 245;
    DisplayFlags = DisplayStartPoints;
    WriteWholeFile("BILD.HRL", Relief('p'));
    Choose(2);                                 // no relief there
    Script::PressKeys("\x1B");
    RunBackgroundPicture();
    CHECK(DisplayFlags == DisplayStartPoints);

    Choose(1);                                 // nothing at all there: asks for a picture
    Script::PressKeys("BILD.HRL\r");
    RunBackgroundPicture();
    CHECK(DisplayFlags == (DisplayStartPoints | DisplayPicture));
    CHECK(ReadWholeFile("Hintergr.TMH") == Relief('p'));

    WriteWholeFile("RELAR0.TMR", Relief('r'));
    Choose(2);
    RunBackgroundPicture();
    CHECK(DisplayFlags == (DisplayStartPoints | DisplayRelief));
    CHECK(GetParam(ViewBlock).DisplayFlags == DisplayFlags);

    for (const auto& noPicture : {Relief('x').substr(0, 128), std::string(1024, 'x')}) {
        WriteWholeFile("LEER.HRL", noPicture);
        Choose(4);
        Script::PressKeys("LEER.HRL\r");
        Script::PressButton("OK");
        RunBackgroundPicture();
    }
    CHECK(DisplayFlags == (DisplayStartPoints | DisplayRelief));
    CHECK(ReadWholeFile("Hintergr.TMH") == Relief('p'));
    CHECK(ReadWholeFile("RELAR0.TMR") == Relief('r'));

    Choose(5);
    Script::PressKeys("7\rJ\r");
    RunBackgroundPicture();
    CHECK(+GetParam(ViewBlock).PictureContrast == -7);
}
