#include "relief/picture_to_relief.h"

#include "platform/picture.h"
#include "relief/reliefs.h"
#include "services/current_command.h"
#include "services/whole_files.h"
#include "store/undo.h"

namespace {

// 201 x 16 pixels: the upper half white, the lower one black.
TPicture HalfWhite(int bits, float dotsPerInch)
{
    TPicture picture{.width = 201, .height = 16, .bits = bits, .dotsPerInch = dotsPerInch};
    picture.pixels.resize(size_t(201 * 16 * bits / 8));
    std::fill_n(picture.pixels.begin(), picture.pixels.size() / 2, 255);
    for (size_t opacity = 3; bits == 32 && opacity < picture.pixels.size(); opacity += 4) picture.pixels[opacity] = 255;
    for (uint32_t i = 0; bits == 8 && i < 256; i++) picture.palette.push_back(i * 0x010101);
    return picture;
}

}  // namespace

TEST_CASE_FIXTURE(TReliefScreen, "white becomes high, the top stays on top, and the resolution gives the size")
{
    const struct { const char* file; int bits; float dotsPerInch, spacing; int black, white; float zFactor; } cases[] = {
        {"A.BMP", 24, 254, 0.1f, 0, 25500, 0.0002f},
        {"B.BMP", 8, 254, 0.1f, 0, 255, 0.02f},
        {"C.GIF", 8, 0, 0.5f, 0, 255, 0.02f},
        {"D.JPG", 24, 300, 0.084667f, 0, 25500, 0.0002f},
        {"E.jpeg", 24, 10, 0.352778f, 0, 25500, 0.0002f},
        {"F.TIF", 16, 300, 0.084667f, -16384, 16383, 0.0001f},
        {"G.TIF", 8, 0, 0.05f, 0, 255, 0.01f},
        {"H.TIF", 32, 0, 0.05f, 0, 25500, 0.0002f},
    };
    for (const auto& c : cases) {
        CAPTURE(c.file);
        REQUIRE(SavePicture(c.file, HalfWhite(c.bits, c.dotsPerInch), 100));
        const auto grid = PictureAsWorkGrid(c.file);
        REQUIRE(grid.columns() == 201);
        CHECK(grid.at(0, 7) == c.black);
        CHECK(grid.at(15, 7) == c.white);
        CHECK(+grid.header.ZFactor == c.zFactor);
        CHECK(+grid.header.SpacingY == doctest::Approx(c.spacing).epsilon(0.0001));
    }
    auto transparent = HalfWhite(32, 0);
    std::ranges::fill(transparent.pixels, uint8_t(0));
    REQUIRE(SavePicture("I.TIF", transparent));
    CHECK(PictureAsWorkGrid("I.TIF").at(0, 7) == 25500);
}

TEST_CASE_FIXTURE(TReliefScreen, "a picture replaces the relief only when it can be read, and can be undone")
{
    setRelief(Pyramid());
    SavePicture("GUT.BMP", HalfWhite(24, 254));
    SavePicture("BILD.PNG", HalfWhite(24, 254));
    WriteWholeFile("KURZ.BMP", ReadWholeFile("GUT.BMP").substr(0, 30));
    for (const char* file : {"BILD.PNG", "KURZ.BMP", "FEHLT.JPG"}) {
        CAPTURE(file);
        Script::PressButton("OK");
        CHECK_FALSE(ImportPictureAsRelief(file, ImportShallow));
        CHECK(relief().cells == Pyramid().cells);
    }

    Script::PressKeys("100\r\r\r\r");
    REQUIRE(ImportPictureAsRelief("GUT.BMP", ImportShallow));
    const auto h = relief().header;
    CHECK(+h.SpacingX == doctest::Approx(0.5));
    CHECK(+h.SpacingY == doctest::Approx(0.5));
    CHECK(+h.HeightMax == doctest::Approx(0.5).epsilon(0.001));
    ActiveModule = ModuleReliefEditor;        // where it is seen
    RestoreUndoSnapshot(false);
    CHECK(relief().cells == Pyramid().cells);
}
