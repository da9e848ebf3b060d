#include "relief/level_chooser.h"

#include <array>

#include "relief/size_commands.h"
#include "services/whole_files.h"
#include "support/main_screen.h"
#include "support/menus.h"
#include "ui/drawing.h"

namespace {

// Two by two cells of 50 mm: 0 and 4 mm below, 8 mm and an empty one above.
struct TFourCells : TMainScreen {
    TReliefHeader header;
    TFourCells()
    {
        header.Rows = header.Columns = 2;
        header.RawMin = 0, header.RawMax = 8;
        header.SpacingX = header.SpacingY = 50;
        header.ZFactor = 1;
        header.OriginX = header.OriginY = 25;
        const std::array<int16_t, 4> cells{8, -32767, 0, 4};
        WriteWholeFile("RELAR0.TMR", std::string(reinterpret_cast<const char*>(&header), sizeof header) +
                                     std::string(reinterpret_cast<const char*>(cells.data()), sizeof cells));
        ZoomToExtents({{KindBoxMin, 0, 0}, {KindBoxMax, 100, 100}});
    }
    static uint32_t at(float x, float y)
    {
        const TPixel pixel = WorldToScreen(x, y);
        return DrawingTarget().PixelAt(pixel.x, pixel.y);
    }
    static std::array<uint32_t, 4> shown() { return {at(20, 20), at(80, 20), at(20, 80), at(80, 80)}; }      // 0, 4, 8 mm, empty
};

}  // namespace

TEST_CASE_FIXTURE(TFourCells, "what lies beyond the level looks flat, and empty cells stay apart")
{
    DrawReliefRaster();
    const auto [low, middle, high, empty] = shown();
    CHECK(low != middle);
    CHECK(middle != high);
    const struct { float level; TReliefLevelMark mark; std::array<uint32_t, 4> expected; } cases[] = {
        {4, FlattenAbove, {low, high, high, empty}}, {4, FlattenBelow, {low, low, high, empty}},
        {99, FlattenAbove, {low, middle, high, empty}}, {-99, FlattenAbove, {high, high, high, empty}},
        {-99, FlattenBelow, {low, middle, high, empty}}, {99, FlattenBelow, {low, low, low, empty}},
    };
    for (const auto& c : cases) {
        CAPTURE(c.level);
        CAPTURE(int(c.mark));
        DrawReliefAtLevel(c.level, c.mark);
        CHECK(shown() == c.expected);
    }
}

TEST_CASE_FIXTURE(TFourCells, "a chosen level comes back within its limits, a cancelled one doesn't")
{
    const int minusX = ScreenMaxX - 160, minusY = 130;
    for (int click = 0; click < 3; click++) Script::Click(minusX, minusY);
    Script::PressKey(Key::F1);
    CHECK(ChooseReliefLevel(0.3f, {0, 8}, header) == 0);
    Script::Click(minusX, minusY);
    Script::PressKeys("\x1B");
    CHECK_FALSE(ChooseReliefLevel(5, {0, 8}, header));
    CHECK(Script::Done());
}

TEST_CASE_FIXTURE(TFourCells, "heights are limited where the user says, also between a picture's greys")
{
    ChooseEntry(1);                           // the upper limit
    for (int click = 0; click < 3; click++) Script::Click(ScreenMaxX - 160, 130);
    Script::PressKey(Key::F1);
    ReliefLimitsPopup();
    const auto limited = LoadReliefGridAsWork(ReliefFileName);
    CHECK(HeightOfRaw(limited.header, limited.at(1, 0)) == doctest::Approx(7.52));
    CHECK(HeightOfRaw(limited.header, limited.at(0, 1)) == doctest::Approx(4));
}
