#include "ui/pictures.h"

#include <doctest/doctest.h>

#include "services/logged_files.h"
#include "ui/drawing.h"
#include "ui/palettes.h"

TEST_CASE("colours become grey by weights that always sum up to one")
{
    ResetGreyWeights();
    CHECK(GreyOfRGB(255, 0, 0) == 76);
    CHECK(GreyOfRGB100(255, 0, 0) == 7650);
    CHECK(GreyOfRGB(255, 255, 255) == 255);
    SetRedWeight(0.5f);
    CHECK(GreyWeights.green == doctest::Approx(0.4214).epsilon(0.001));
    CHECK(GreyWeights.blue == doctest::Approx(0.0786).epsilon(0.001));
    SetRedWeight(7);                           // all of it, and back
    CHECK(GreyWeights.green == 0);
    SetRedWeight(0.3f);
    CHECK(GreyWeights.green == doctest::Approx(0.59));
    BitmapToGreyRows({}, false);
    CHECK(GreyWeights.red == 0.3f);
}

TEST_CASE("rows of a picture keep to its depth")
{
    const TPicture wide{.width = 1, .height = 1, .bits = 32, .pixels = {255, 0, 0, 255}};
    ErrorCode = 0;
    CHECK(BitmapToGreyRows(wide, false).width == 0);
    CHECK(ErrorCode == 200);
    ErrorCode = 0;

    const TPicture bits{.width = 2, .height = 1, .bits = 1, .pixels = {0, 1}, .palette = {0, 0xFFFFFF}};
    CHECK(BitmapToGreyRows(bits, true).values == std::vector<int16_t>{0, 255});
    const TPicture colors{.width = 2, .height = 1, .bits = 8, .pixels = {1, 0}, .palette = {0x0000FF, 0xFF0000}};
    CHECK(BitmapToGreyRows(colors, false).values == std::vector<int16_t>{76, 28});
}

TEST_CASE("palettes shade from dark to bright, or the other way")
{
    SetStandardPalette();
    const auto brightness = [](int index) { const auto c = GetPaletteRGB(index); return c.red + c.green + c.blue; };
    const struct { int kind, first, last; } cases[] = {
        {1006, 0, 765}, {1007, 765, 0}, {0, 0, 765}, {1009, 130, 765}, {1001, 131 * 2 + 3, 255 + 255 + 53 * 4 + 3}, {1023, 0, 306},
    };
    for (const auto& c : cases) {
        CAPTURE(c.kind);
        SelectPalette(c.kind);
        CHECK(brightness(32) == c.first);
        CHECK(brightness(PaletteSize) == c.last);
    }
    CHECK(GetPaletteRGB(15).red == 255);       // the fixed colours stay
    CHECK(ShadeScale(100, 100) == 213);
    const TShadeTable table = BuildShadeTable(213, 0);
    CHECK(table[0] == 42);
    CHECK(table[100] == 142);
    CHECK(table[65535] == 255);
}
