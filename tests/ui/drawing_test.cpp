#include "ui/drawing.h"

#include <algorithm>
#include <cmath>
#include <doctest/doctest.h>

#include "screen.h"
#include "ui/palettes.h"
#include "ui/progress.h"
#include "ui/vector_painter.h"

TEST_CASE("exclusive or with colour 12 takes the colour that shows on this background")
{
    StartScreen();
    SetStandardPalette();
    XorColorIndex = ColorWhite;
    SetDrawMode(XorMode, XorColor);
    CHECK(CurrentColorIndex == ColorWhite);
    SetDrawMode(CopyMode, XorColor);
    CHECK(CurrentColorIndex == 12);
    CHECK(ColorOfIndex(12) == RgbColor(255, 35, 35));
    DrawRect(10, 10, 10, 10);
    CHECK(PixelColorIndex(10, 10) == 12);
    CHECK(DrawingTarget().PixelAt(11, 10) == SwapRedBlue(GroundColor));
}

TEST_CASE("the screen behind dialogs is dimmed once and comes back with the last one")
{
    StartScreen();
    const auto isDimmed = [] { return DrawingTarget().PixelAt(500, 500) != SwapRedBlue(GroundColor); };
    for (int level = 0; level < 3; level++) DimScreen(80);
    CHECK(isDimmed());
    UndimScreen();
    UndimScreen();
    CHECK(isDimmed());
    UndimScreen();
    CHECK(GroundIsWhole());

    DimScreen(255);
    CHECK_FALSE(isDimmed());
    UndimScreen();
    CHECK(GroundIsWhole());
}

TEST_CASE("drawing goes to another canvas for a while, and the pen is as it was")
{
    StartScreen();
    SetStandardPalette();
    SetDrawMode(CopyMode, 12);
    TCanvas picture(50, 50);
    {
        const TDrawOn target(picture);
        SetFillRGB(0);
        DrawRect(0, 0, 10, 10);
        SetDrawMode(XorMode, ColorWhite);
    }
    CHECK(picture.PixelAt(5, 5) == 0);
    CHECK(GroundIsWhole());
    DrawLine(20, 20, 30, 20);
    CHECK(PixelColorIndex(25, 20) == 12);
}

TEST_CASE("the progress bar only grows, and a total of nothing is full at once")
{
    StartScreen();
    SetStandardPalette();
    const auto lengthOfBar = [] {
        int x = ScreenMaxX - 174;
        while (x <= ScreenMaxX && PixelColorIndex(x, ReadoutTop + 14) == 12) x++;
        return x - (ScreenMaxX - 175) - 1;
    };
    ProgressStart(200);
    ProgressUpdate(50);
    CHECK(lengthOfBar() == 44);
    ProgressUpdate(49);
    CHECK(lengthOfBar() == 44);
    ProgressStart(0);
    ProgressUpdate(5);
    CHECK(lengthOfBar() == 175);
}

TEST_CASE("the lines of every layer show on the plate, white or black, and its number on them")
{
    const auto brightness = [](TColor color) {
        const auto linear = [](int channel) { return std::pow(channel / 255.0, 2.2); };
        return 0.2126 * linear(RedOf(color)) + 0.7152 * linear(GreenOf(color)) + 0.0722 * linear(BlueOf(color)) + 0.05;
    };
    const auto contrast = [&](int a, int b) {
        const double first = brightness(ColorOfIndex(a)), second = brightness(ColorOfIndex(b));
        return std::max(first, second) / std::min(first, second);
    };
    const int before = PolygonColorIndex;
    for (const int plate : {int(ColorWhite), int(ColorBlack)}) {
        PolygonColorIndex = plate;
        SetStandardPalette();
        for (int layer = 0; layer < 27; layer++) {
            CAPTURE(plate);
            CAPTURE(layer);
            CHECK(contrast(LayerColor(layer), plate) > 2);
            CHECK(contrast(LayerColor(layer), LayerTextColor(layer)) > 2.5);
        }
    }
    PolygonColorIndex = before;
}
