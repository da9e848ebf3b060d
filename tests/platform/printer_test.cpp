#include "platform/printer.h"

#include <doctest/doctest.h>

#include <cmath>
#include <cstdlib>
#include <filesystem>

#include <QPdfDocument>

#include "platform/files.h"
#include "platform/script.h"

namespace {

constexpr double DotsOfLook = 10;                          // for each millimetre

// The dialog proposes a file in the user's own folder.
struct TGuestHome {
    std::string before = getenv("HOME") ? getenv("HOME") : "";
    TGuestHome() { setenv("HOME", std::filesystem::current_path().c_str(), 1); }
    ~TGuestHome() { setenv("HOME", before.c_str(), 1); }
};

// The first and the last dark pixel of the row or column through the middle, in millimetres of the paper.
struct TSpan { double first, last; };
TSpan DarkSpan(const QImage& image, bool upright)
{
    const int length = upright ? image.height() : image.width(), across = (upright ? image.width() : image.height()) / 2;
    const auto dark = [&](int i) {
        const QRgb pixel = upright ? image.pixel(across, i) : image.pixel(i, across);
        return qAlpha(pixel) > 128 && qGray(pixel) < 128;
    };
    int first = 0, last = length - 1;
    while (first < last && !dark(first)) first++;
    while (last > first && !dark(last)) last--;
    return {first / DotsOfLook, (last + 1) / DotsOfLook};
}

}  // namespace

TEST_CASE("a page comes out true to scale, or the caller hears that it doesn't")
{
    Script::Start();
    const TGuestHome home;
    Script::PressButton("Drucken");
    REQUIRE(ChoosePrinter("page"));
    const auto sheet = SheetOfPrinter();
    REQUIRE(sheet.dotsPerMillimetre > 5);

    constexpr double width = 120, height = 60;
    const auto dots = [&](double millimetres) { return int(std::lround(millimetres * double(sheet.dotsPerMillimetre))); };
    TCanvas page(sheet.width, sheet.height);
    const int left = (sheet.width - dots(width)) / 2, top = (sheet.height - dots(height)) / 2;
    page.Fill({left, top, left + dots(width), top + dots(height)}, 0);
    REQUIRE(PrintPage(page, sheet));

    QPdfDocument paper;
    paper.load("page.pdf");
    REQUIRE(paper.pageCount() == 1);
    const QSizeF points = paper.pagePointSize(0);
    const auto image = paper.render(0, (points / 72 * 25.4 * DotsOfLook).toSize());
    const auto across = DarkSpan(image, false), down = DarkSpan(image, true);
    CHECK(across.last - across.first == doctest::Approx(width).epsilon(0.002));
    CHECK(down.last - down.first == doctest::Approx(height).epsilon(0.002));

    std::filesystem::remove("page.pdf");
    std::filesystem::create_directory("page.pdf");         // nothing can be written there
    CHECK_FALSE(PrintPage(page, sheet));
}

TEST_CASE("plot files for a printer that isn't there are a failure")
{
    CHECK_FALSE(PrintRawFile("plot.plt", ""));
    CHECK_FALSE(PrintRawFile("plot.plt", "No such printer"));
}
