#include "platform/picture.h"

#include <cstdlib>
#include <doctest/doctest.h>

#include "platform/files.h"

namespace {

TCanvas Sample()                                // a red square on blue, on both sides of a middle line
{
    TCanvas canvas(37, 21, 0x2040C0);
    canvas.Fill({5, 3, 15, 13}, 0xE02010);
    return canvas;
}

bool Near(uint32_t a, uint32_t b, int distance)
{
    for (int shift = 0; shift < 24; shift += 8)
        if (std::abs(int(a >> shift & 255) - int(b >> shift & 255)) > distance) return false;
    return true;
}

}  // namespace

TEST_CASE("pictures come back from every kind of file, in the depth it keeps")
{
    const struct { const char* file; int bits, distance; } cases[] = {
        {"a.bmp", 24, 0}, {"a.PNG", 24, 0}, {"a.tif", 24, 0}, {"a.Gif", 8, 8}, {"a.jpeg", 24, 12},
    };
    for (const auto& c : cases) {
        CAPTURE(c.file);
        REQUIRE(SaveCanvas(c.file, Sample(), 95));
        const TPicture picture = LoadPicture(c.file);
        CHECK(picture.bits == c.bits);
        const TCanvas canvas = CanvasOf(picture);
        REQUIRE(canvas.Width() == 37);
        REQUIRE(canvas.Height() == 21);
        CHECK(Near(canvas.PixelAt(10, 8), 0xE02010, c.distance));
        CHECK(Near(canvas.PixelAt(30, 18), 0x2040C0, c.distance));
    }
}

TEST_CASE("black and white, indexed and 16-bit pictures keep their values")
{
    const struct { const char* file; int bits; } cases[] = {{"a.tif", 8}, {"a.tif", 16}, {"a.bmp", 1}, {"a.bmp", 8}, {"a.gif", 8}, {"a.png", 16}};
    for (const auto& c : cases) {
        CAPTURE(c.file);
        CAPTURE(c.bits);
        TPicture picture{.width = 3, .height = 2, .bits = c.bits, .pixels = {0, 1, 1, 0, 1, 0}, .palette = {0x000000, 0xFFFFFF}};
        if (c.bits == 16) picture = {.width = 3, .height = 1, .bits = 16, .pixels = {1, 0, 0, 1, 255, 255}};
        REQUIRE(SavePicture(c.file, picture));
        const TPicture read = LoadPicture(c.file);
        CHECK(read.bits == c.bits);
        CHECK(read.pixels == picture.pixels);
        if (c.bits <= 8) CHECK(read.palette[1] == 0xFFFFFF);
    }
}

TEST_CASE("what is transparent in a GIF is white, whatever colour it has there")
{
    using namespace std::string_view_literals;
    constexpr auto onePixel = "GIF89a\1\0\1\0\x80\0\0\0\0\0\xFF\0\0!\xF9\4\1\0\0\0\0,\0\0\0\0\1\0\1\0\0\2\2D\1\0;"sv;
    TDiskFile file;
    REQUIRE(OpenFile(file, "a.gif", TFileAccess::Create) == StatusDone);
    REQUIRE(WriteFile(file, onePixel) == StatusDone);
    CHECK(LoadCanvas("a.gif").PixelAt(0, 0) == 0xFFFFFF);
}

TEST_CASE("PCX pictures are read, packed and in planes")
{
    const auto head = [](char bits, char planes, char width, char height, char bytesPerLine) {
        std::string bytes = {10, 5, 1, bits, 0, 0, 0, 0, char(width - 1), 0, char(height - 1), 0};
        bytes.resize(128);
        bytes[65] = planes;
        bytes[66] = bytesPerLine;
        return bytes;
    };
    const struct { std::string bytes; int bits; std::vector<uint8_t> pixels; } cases[] = {
        {head(1, 1, 10, 2, 2) + "\xC1\xF0\x80\x0F\x40", 1, {1, 1, 1, 1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 0, 1, 1, 1, 1, 0, 1}},
        {head(4, 1, 3, 1, 2) + "\x12\x30", 8, {1, 2, 3}},
        {head(8, 1, 4, 1, 4) + "\xC3\x07\xC1\xC5", 8, {7, 7, 7, 0xC5}},
        {head(8, 3, 2, 1, 2) + "\x01\x02\x03\x04\x05\x06", 24, {1, 3, 5, 2, 4, 6}},
        {head(1, 4, 2, 1, 2) + std::string("\x80\0\x40\0\x80\0\x40\0", 8), 8, {5, 10}},
        {head(8, 1, 2, 3, 2) + "\x09\x08\x07", 0, {}},                          // cut short
        {head(8, 1, 100, 100, 100), 0, {}},
        {head(8, 1, 9, 1, 2) + "\x09\x08", 0, {}},
    };
    for (const auto& c : cases) {
        TDiskFile file;
        REQUIRE(OpenFile(file, "a.pcx", TFileAccess::Create) == StatusDone);
        REQUIRE(WriteFile(file, c.bytes) == StatusDone);
        const TPicture picture = LoadPicture("a.pcx");
        CHECK(picture.bits == c.bits);
        CHECK(picture.pixels == c.pixels);
    }
}

TEST_CASE("a file that is no picture, or only half of one, does no harm")
{
    CHECK(LoadPicture("missing.bmp").bits == 0);
    CHECK_FALSE(SaveCanvas("a.xyz", Sample()));
    for (const char* file : {"a.bmp", "a.png", "a.tif", "a.gif", "a.jpg"}) {
        REQUIRE(SaveCanvas(file, Sample()));
        std::string bytes;
        REQUIRE(ReadAll(file, bytes) == StatusDone);
        for (const size_t length : {size_t(4), size_t(30), bytes.size() / 2, bytes.size() - 3}) {
            TDiskFile cut;
            REQUIRE(OpenFile(cut, "cut", TFileAccess::Create) == StatusDone);
            REQUIRE(WriteFile(cut, bytes.substr(0, length)) == StatusDone);
            CloseFile(cut);
            const TPicture picture = LoadPicture("cut");
            CHECK((picture.bits == 0 || picture.width == 37));
        }
    }
}
