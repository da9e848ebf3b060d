#include "ui/thumbnails.h"

#include <doctest/doctest.h>

#include <array>
#include <cstring>
#include <random>

#include "platform/picture.h"
#include "services/relief_header.h"
#include "services/whole_files.h"

namespace {

template <class T>
std::string Bytes(const T& records) { return {reinterpret_cast<const char*>(&records), sizeof records}; }

constexpr TVectorRecord Square[] = {{KindContour, 10, 10, 0}, {KindPoint, 20, 10, 0}, {KindPoint, 20, 20, 0}, {KindPoint, 10, 20, 0}, {KindPoint, 10, 10, 0}};

std::string Drawing()                          // a square on a plate of 100 x 50 mm
{
    TTextStoreHeader header;
    header.version = 10;
    header.plate = {{KindBoxMin, 0, 0}, {KindBoxMax, 100, 50}};
    header.lineCount = 1;
    header.layerSection = sizeof header + sizeof(TTextLineRecord);
    header.guideSection = int32_t(size_t(header.layerSection) + sizeof Square);
    return Bytes(header) + Bytes(TTextLineRecord{}) + Bytes(Square);
}

std::string Relief(uint8_t cellKind = CellsInt16)      // rises to the right; its upper left cell is empty
{
    TReliefHeader header{.CellKind = cellKind, .Rows = 40, .Columns = 60, .RawMin = 0, .RawMax = 590};
    std::string bytes = Bytes(header);
    for (int y = 0; y < 40; y++)
        for (int x = 0; x < 60; x++) bytes += Bytes(int16_t(x + y == 0 ? -32767 : 10 * x));
    return bytes;
}

std::string RlfRelief()
{
    std::string bytes(128, '\0');
    const auto put = [&](size_t at, int16_t value) { std::memcpy(bytes.data() + at, &value, 2); };
    put(9, 40), put(11, 60), put(29, 0), put(31, 590);
    for (int y = 0; y < 40; y++)
        for (int x = 0; x < 64; x++) bytes += Bytes(int16_t(10 * x));
    return bytes;
}

TCanvas Thumbnail(std::string_view file, std::string_view bytes)
{
    WriteWholeFile(file, bytes);
    TCanvas canvas(100, 60);
    DrawThumbnail(canvas, file);
    return canvas;
}

int Light(const TCanvas& canvas, int x, int y) { return int(canvas.PixelAt(x, y) >> 8 & 255); }

}  // namespace

TEST_CASE("drawings fill their picture, with the plate around them")
{
    const TCanvas alone = Thumbnail("a.lg1", Bytes(Square));
    CHECK(Light(alone, 24, 30) < 200);         // the square's left side, 4 pixels from the edges above and below
    CHECK(Light(alone, 50, 30) == 255);
    const TCanvas plate = Thumbnail("a.SLD", Drawing());
    CHECK(Light(plate, 50, 4) < 250);          // outside the plate
    CHECK(Light(plate, 50, 30) == 255);
    CHECK(Light(plate, 13, 40) < 200);         // the square, 10 mm from the plate's corner
}

TEST_CASE("reliefs are shaded by height in every format")
{
    for (const auto& [file, bytes] : {std::pair{"a.hrl", Relief()}, {"b.hrl", Relief(CellsInt16RangeUnknown)}, {"a.rlf", RlfRelief()}}) {
        CAPTURE(file);
        const TCanvas picture = Thumbnail(file, bytes);
        CHECK(Light(picture, 22, 30) < 60);    // 60 x 40 cells in the middle, not enlarged
        CHECK(Light(picture, 50, 30) > Light(picture, 30, 30));
        CHECK(Light(picture, 78, 30) > 230);
        CHECK(Light(picture, 10, 30) == 255);
    }
}

TEST_CASE("a damaged file harms nothing: no picture is made of it, and no other file changes")
{
    SaveCanvas("p.jpg", TCanvas(50, 40, 0x808080));
    SaveCanvas("p.gif", TCanvas(50, 40, 0x808080));
    const std::pair<const char*, std::string> files[] = {
        {"a.lg1", Bytes(Square)}, {"a.h2r", Bytes(Square)}, {"a.sld", Drawing()}, {"a.hrl", Relief()}, {"a.hrs", Relief()}, {"a.rlf", RlfRelief()},
        {"a.hrp", Relief()},
        {"a.jpg", ReadWholeFile("p.jpg")}, {"a.gif", ReadWholeFile("p.gif")}, {"a.pcx", "\x0A\x05\x01\x08" + Relief()}, {"a.pro", "\2"},
        {"a.stl", "solid"}, {"a.sor", "?"},
    };
    std::mt19937 random(7);
    for (const auto& [name, bytes] : files) {
        CAPTURE(name);
        const size_t head = std::min(bytes.size(), size_t(400));
        for (int i = 0; i < 60; i++) {
            std::string damaged = bytes;
            for (int k = 0; k < 4; k++) damaged[random() % head] = char(random());
            if (i % 3 == 0) damaged.resize(random() % head);
            Thumbnail(name, damaged);
            RemoveFile(name);
        }
    }
    CHECK(ErrorCode == 0);
    CHECK(FindEntries("*.*").size() == 2);
}

TEST_CASE("a small file that claims a huge picture is too big for a preview")
{
    using namespace std::string_literals;
    const auto gif = [](const std::string& screen, const std::string& frame) {
        return "GIF89a" + screen + "\x80\0\0\0\0\0\xFF\xFF\xFF,\0\0\0\0"s + frame + "\0\2\2\x44\1\0;"s;
    };
    const std::string huge = "\x20\x4E\x20\x4E", tiny = "\1\0\1\0"s;
    const std::string bitmap = "BM\0\0\0\0\0\0\0\0\x3E\0\0\0\x28\0\0\0\x10\x27\0\0\x10\x27\0\0\1\0\1\0"s + std::string(40, '\0');
    for (const auto& bytes : {gif(huge, tiny), gif(tiny, huge), bitmap, gif(tiny, tiny)}) {
        WriteWholeFile("a.JPG", bytes);
        const auto preview = LoadPreviewPicture("a.JPG");
        CHECK(preview.tooBig == (bytes != gif(tiny, tiny)));
        CHECK(preview.canvas.Empty() == preview.tooBig);
    }
}
