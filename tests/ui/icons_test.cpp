#include "ui/icons.h"

#include <doctest/doctest.h>

#include "services/command_names.h"
#include "ui/drawing.h"

namespace {

int ChangedPixels(std::string_view name, int size)
{
    constexpr uint32_t ground = 0xDCDCF0;
    TCanvas canvas(size + 8, size + 8, ground);
    const TDrawOn on(canvas);
    DrawNamedBitmap(4, 4, size, size, name);
    int inside = 0;
    for (int y = 0; y < canvas.Height(); y++)
        for (int x = 0; x < canvas.Width(); x++) {
            if (canvas.Row(y)[x] == ground) continue;
            REQUIRE(TRect{4, 4, size + 4, size + 4}.Contains(x, y));
            inside++;
        }
    return inside;
}

}  // namespace

TEST_CASE("every command and every button has a picture, at every size")
{
    for (int command = 1; command < 10000; command++) {
        const auto name = CommandNameOf(command);
        CAPTURE(name);
        if (!name.empty()) REQUIRE(HasNamedBitmap(name));
    }
    for (const char* name : {"Abbruch", "grafikneu", "_RCGrafVol", "StepPlus", "SpeichUnter"})
        for (const int size : {16, 24, 32}) {
            CAPTURE(name);
            CHECK(ChangedPixels(name, size) > size);
        }
    CHECK(ChangedPixels("NoSuchPicture", 16) == 0);
}

TEST_CASE("lines of a picture are sharp at twice its size")
{
    TCanvas canvas(32, 32);
    const TDrawOn on(canvas);
    DrawNamedBitmap(0, 0, 32, 32, "RECHTECK");     // a rectangle from 2, 4 to 14, 12 with lines of 2
    const auto ink = canvas.PixelAt(16, 7);
    CHECK(canvas.PixelAt(16, 5) == 0xFFFFFF);
    CHECK(canvas.PixelAt(16, 6) == ink);
    CHECK(canvas.PixelAt(16, 9) == ink);
    CHECK(canvas.PixelAt(16, 10) == 0xFFFFFF);
}
