#include "platform/canvas.h"

#include <doctest/doctest.h>
#include <random>

#include "platform/font.h"

namespace {

bool SamePixels(const TCanvas& a, const TCanvas& b)
{
    return a.Width() == b.Width() && a.Height() == b.Height() && std::equal(a.Row(0), a.Row(0) + a.Width() * a.Height(), b.Row(0));
}

int CountPixels(const TCanvas& canvas, uint32_t color) { return int(std::count(canvas.Row(0), canvas.Row(0) + canvas.Width() * canvas.Height(), color)); }

TCanvas Noise(int width, int height)
{
    std::mt19937 random(1);
    TCanvas canvas(width, height);
    for (int i = 0; i < width * height; i++) canvas.Row(0)[i] = random() & 0xFFFFFF;
    return canvas;
}

}  // namespace

TEST_CASE("what was drawn with exclusive or goes away when it is drawn again, piece by piece under any clip rectangle")
{
    const TCanvas before = Noise(200, 150);
    TCanvas canvas = before;
    std::mt19937 random(2);
    const auto coordinate = [&](int size) { return random() % 4 ? int(random() % unsigned(size)) : int(random() % 64000) - 32000; };
    std::vector<TPixel> points;
    for (int i = 0; i < 400; i++) points.push_back({coordinate(200), coordinate(150)});
    for (const auto& [pattern, width] : {std::pair(0xFFFF, 1), {0xCCCC, 1}, {0xFFFF, 3}}) {
        CAPTURE(pattern);
        canvas.SetPen(0xFFFFFF, TRop::Xor, uint16_t(pattern), width);
        canvas.Polyline(points);
        CHECK_FALSE(SamePixels(canvas, before));
        for (const TRect clip : {TRect{0, 0, 77, 150}, {77, 0, 200, 40}, {77, 40, 200, 150}}) {
            canvas.SetClip(clip);
            canvas.Polyline(points);
        }
        CHECK(SamePixels(canvas, before));
        canvas.SetClip({0, 0, 200, 150});
    }
}

TEST_CASE("all sixteen raster operations")
{
    for (int rop = 1; rop <= 16; rop++) {
        CAPTURE(rop);
        TCanvas canvas(4, 1, 0);
        canvas.Fill({0, 0, 2, 1}, 0xFFFFFF);   // white, white, black, black below a pen that is white, then black
        canvas.SetPen(0xFFFFFF, TRop(rop));
        canvas.Line(0, 0, 1, 0);
        canvas.Line(2, 0, 3, 0);
        canvas.SetPen(0x000000, TRop(rop));
        canvas.Line(1, 0, 2, 0);
        canvas.Line(3, 0, 4, 0);
        const int table = (canvas.PixelAt(0, 0) ? 8 : 0) | (canvas.PixelAt(2, 0) ? 4 : 0)
            | (canvas.PixelAt(1, 0) ? 2 : 0) | (canvas.PixelAt(3, 0) ? 1 : 0);
        CHECK(table == rop - 1);
    }
}

TEST_CASE("shapes cover the pixels of their box and no more")
{
    const struct { void (*draw)(TCanvas&); int pixels; } cases[] = {
        {[](TCanvas& c) { c.Line(5, 5, 15, 5); }, 10},                      // the end pixel is left out
        {[](TCanvas& c) { c.Line(5, 5, 5, 5); }, 0},
        {[](TCanvas& c) { c.Rectangle({5, 5, 6, 6}); }, 1},
        {[](TCanvas& c) { c.Rectangle({5, 5, 15, 6}); }, 10},
        {[](TCanvas& c) { c.Rectangle({5, 5, 15, 25}); }, 200},
        {[](TCanvas& c) { c.Rectangle({-5, -5, 5, 5}); }, 25},
        {[](TCanvas& c) { c.Ellipse({5, 5, 15, 15}); }, 80},
        {[](TCanvas& c) { const TPixel corners[] = {{5, 5}, {15, 5}, {15, 15}, {5, 15}}; c.Polygon(corners); }, 121},
        {[](TCanvas& c) { c.SetOrigin(30, 30); c.Rectangle({5, 5, 15, 15}); }, 25},
    };
    for (const auto& c : cases) {
        CAPTURE(&c - cases);
        TCanvas canvas(40, 40, 0xFFFFFF);
        canvas.SetPen(0xFF0000);
        canvas.SetBrush(0xFF0000);
        c.draw(canvas);
        CHECK(CountPixels(canvas, 0xFF0000) == c.pixels);
    }
}

TEST_CASE("a canvas names the parts that changed, once")
{
    TCanvas canvas(1000, 500);
    canvas.TakeChanges();
    CHECK_FALSE(canvas.Changed());
    canvas.SetPen(0);
    canvas.Line(10, 10, 20, 12);
    canvas.Pixel(999, 499, 0);
    const auto changes = canvas.TakeChanges();
    REQUIRE(changes.size() == 2);
    CHECK(changes[0] == TRect{0, 0, 64, 64});
    CHECK(changes[1] == TRect{960, 448, 1000, 500});
    CHECK(canvas.TakeChanges().empty());
}

TEST_CASE("texts are as wide as asked for, and turned ones too")
{
    const TFont& mono = FontOf(TFontFace::Mono, 16, 8);
    CHECK(mono.TextWidth("Radius 12.5") == 88);
    const int flat = FontOf(TFontFace::Sans, 14, 6).TextWidth("abcdefghijklmnopqrstuvwxyz");
    CHECK(flat >= 150);
    CHECK(flat <= 162);
    for (const int angle : {900, 1800, 2700, 450}) CHECK(std::abs(FontOf(TFontFace::Sans, 14, 6, angle).TextWidth("abcdefghijklmnopqrstuvwxyz") - flat) <= 6);

    TCanvas canvas(100, 100);                   // upwards from the lower left corner
    canvas.Text(FontOf(TFontFace::Sans, 14, 6, 900), 10, 99, "Voxa", 0x000000);
    int left = 100, right = 0;
    for (int y = 0; y < 100; y++)
        for (int x = 0; x < 100; x++)
            if (canvas.PixelAt(x, y) != 0xFFFFFF) left = std::min(left, x), right = std::max(right, x);
    CHECK(left >= 10);
    CHECK(right < 10 + 14);
}
