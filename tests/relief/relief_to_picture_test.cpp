#include "relief/relief_to_picture.h"

#include "relief/picture_to_relief.h"
#include "relief/reliefs.h"

TEST_CASE_FIXTURE(TReliefScreen, "a relief that left as a picture comes back in its size and shape, with empty cells at the bottom")
{
    auto grid = GridOf(71, 2, [](int column, int row) { return row == 1 ? 100 : column == 0 ? EmptyCell : column == 1 ? -100 : 0; });
    grid.header.SpacingX = 0.1f;
    grid.header.SpacingY = 0.2f;
    const struct { const char* file; bool (*write)(const TReliefGrid&, std::string_view); int lowest, middle, highest; } cases[] = {
        {"A.BMP", WriteReliefBitmap, 0, 127, 255},
        {"A.PCX", WriteReliefPcx, 0, 127, 255},
        {"A.TIF", WriteReliefTiff, -16384, 0, 16383},
    };
    for (const auto& c : cases) {
        CAPTURE(c.file);
        REQUIRE(c.write(grid, c.file));
        const auto back = PictureAsWorkGrid(c.file);
        REQUIRE(back.columns() == 71);
        CHECK(back.at(0, 0) == c.lowest);
        CHECK(back.at(0, 1) == c.lowest);
        CHECK(back.at(0, 70) == c.middle);
        CHECK(back.at(1, 70) == c.highest);
        CHECK(+back.header.SpacingX == doctest::Approx(0.1));
        CHECK(+back.header.SpacingY == doctest::Approx(0.2));
    }
    REQUIRE(WriteReliefBitmap(grid, "A.JPG"));             // whose heights are only near
    const auto h = PictureAsWorkGrid("A.JPG").header;
    CHECK(h.SpacingX * 10 + h.SpacingY == doctest::Approx(1.2));
}
