#include "pictures/raster_passes.h"

#include <algorithm>
#include <array>
#include <string_view>

namespace {

// --- eight pixels at a time ----------------------------------------------------------------------

struct TEightPixels { int left, own, right; };            // each bit's neighbours stand in its place

TEightPixels PixelsAt(std::span<const uint8_t> row, size_t byte)
{
    const int before = byte > 0 ? row[byte - 1] : 0, own = row[byte], behind = byte + 1 < row.size() ? row[byte + 1] : 0;
    return {before << 7 | own >> 1, own, own << 1 | behind >> 7};
}

int All(TEightPixels p) { return p.left & p.own & p.right; }
int Any(TEightPixels p) { return p.left | p.own | p.right; }

TBitRaster CombineRows(const TBitRaster& raster, auto combine)
{
    TBitRaster result(raster.Width(), raster.Height());
    for (int y = 1; y + 1 < raster.Height(); y++) {
        const auto above = raster.Row(y - 1), own = raster.Row(y), below = raster.Row(y + 1);
        const auto out = result.Row(y);
        for (size_t i = 0; i < out.size(); i++) out[i] = uint8_t(combine(PixelsAt(above, i), PixelsAt(own, i), PixelsAt(below, i)));
    }
    return result;
}

// --- by the nine pixels around each one ----------------------------------------------------------

// Written as in "010/110/000": the row above, its own and the one below. As a number, the first pixel is the highest bit.
constexpr int NeighbourhoodCount = 512;

int NeighbourhoodAt(const TBitRaster& raster, int x, int y)
{
    int bits = 0;
    for (int row = y - 1; row <= y + 1; row++)
        for (int column = x - 1; column <= x + 1; column++) bits = bits << 1 | raster.At(column, row);
    return bits;
}

constexpr void ForEachNeighbourhood(std::string_view list, auto visit)
{
    int bits = 0, count = 0;
    for (const char pixel : list) {
        if (pixel != '0' && pixel != '1') continue;
        bits = (bits << 1 | (pixel - '0')) % NeighbourhoodCount;
        if (++count % 9 == 0) visit(bits);
    }
}

// Pixels two steps away tell whether a line is two pixels thick; then only one of its sides may go.
struct TFarPixels {
    bool overLeft, over, overRight;           // two rows above
    bool leftAbove, left, leftBelow, right;   // two columns aside

    TFarPixels(const TBitRaster& r, int x, int y)
        : overLeft(r.At(x - 1, y - 2)), over(r.At(x, y - 2)), overRight(r.At(x + 1, y - 2)),
          leftAbove(r.At(x - 2, y - 1)), left(r.At(x - 2, y)), leftBelow(r.At(x - 2, y + 1)), right(r.At(x + 2, y))
    {
    }
    bool AllOver() const { return overLeft && over && overRight; }
    bool AnyOver() const { return overLeft || over || overRight; }
};

using TThinningTest = bool (*)(const TFarPixels&);
constexpr struct { std::string_view neighbourhoods; TThinningTest goes; } ThinningRules[] = {
    {"000/010/000 000/010/001 000/010/010 000/010/011 000/010/100 000/010/110 000/010/111 000/011/000 000/011/001 "
     "000/011/010 000/011/011 000/011/110 000/011/111 000/110/000 000/110/010 000/110/100 000/110/110 000/110/111 "
     "000/111/111 001/010/000 001/011/000 001/011/001 001/011/010 001/011/011 001/011/110 001/011/111 001/111/111 "
     "010/010/000 010/011/000 010/011/001 010/011/011 010/011/111 010/110/000 011/010/000 011/011/000 011/011/001 "
     "011/011/011 011/011/111 100/010/000 100/110/000 100/110/100 110/010/000 110/011/000 110/011/001 110/011/010 "
     "110/011/011 110/011/110 110/011/111 110/110/000 111/010/000 111/011/000 111/011/001 111/011/011 111/011/111",
     [](const TFarPixels&) { return true; }},
    {"001/111/010 001/111/011 010/111/000 010/111/001 011/111/000 011/111/001", [](const TFarPixels& p) { return !p.left; }},
    {"100/110/010 100/110/110 100/110/111 100/111/111 101/111/010 101/111/011 101/111/110 101/111/111 110/110/100 "
     "110/110/110 111/110/100", [](const TFarPixels& p) { return p.left; }},
    {"010/110/110", [](const TFarPixels& p) { return !p.AnyOver(); }},
    {"010/111/100", [](const TFarPixels& p) { return p.left && p.AnyOver(); }},
    {"011/110/000", [](const TFarPixels& p) { return p.over && !p.leftAbove && !p.left && !p.leftBelow; }},
    {"110/110/111", [](const TFarPixels& p) { return p.over && p.left && !p.right; }},
    {"110/111/000", [](const TFarPixels& p) { return p.over || p.overRight; }},
    {"111/110/000", [](const TFarPixels& p) { return p.AllOver(); }},
    {"111/110/110 111/110/111", [](const TFarPixels& p) { return p.AllOver() && p.left && !p.right; }},
    {"111/111/000", [](const TFarPixels& p) { return p.over; }},
    {"111/111/001", [](const TFarPixels& p) { return p.over && p.right; }},
    {"111/111/100", [](const TFarPixels& p) { return p.AllOver() && p.left; }},
};

constexpr auto ThinningTests = [] {
    std::array<TThinningTest, NeighbourhoodCount> tests{};
    for (const auto& rule : ThinningRules) ForEachNeighbourhood(rule.neighbourhoods, [&](size_t bits) { tests[bits] = rule.goes; });
    return tests;
}();

// Whether the ink around a pixel is in one piece without it: its sides are walked round, and the gaps counted.
constexpr auto HoldsTogether = [] {
    constexpr int around[8] = {0200, 0100, 0010, 0001, 0002, 0004, 0040, 0400};       // an octal digit for each row; clockwise from above
    std::array<bool, NeighbourhoodCount> holds{};
    for (int bits = 0; bits < NeighbourhoodCount; bits++) {
        int gaps = 0;
        for (int side = 0; side < 8; side += 2) gaps += !(bits & around[side]) && (bits & (around[side + 1] | around[(side + 2) % 8]));
        holds[bits] = gaps <= 1;
    }
    return holds;
}();

constexpr auto SmoothingFlips = [] {
    constexpr std::string_view corners = "010/011/000 011/011/000 010/110/000 110/110/000 000/011/010 000/110/010 000/011/011 000/110/110";
    constexpr std::string_view notches = "111/001/001 111/100/100 001/001/111 100/100/111";
    std::array<bool, NeighbourhoodCount> flips{};
    for (const auto list : {corners, notches}) ForEachNeighbourhood(list, [&](size_t bits) { flips[bits] = true; });
    return flips;
}();

// No rule changes a pixel whose neighbours are all like itself, and most of a picture is so.
void ForEachPixelNearEdge(const TBitRaster& raster, auto visit)
{
    const std::vector<uint8_t> blank(raster.RowBytes());
    for (int y = 0; y + 1 < raster.Height(); y++) {
        const auto aboveRow = y > 0 ? raster.Row(y - 1) : std::span(blank), ownRow = raster.Row(y), belowRow = raster.Row(y + 1);
        for (size_t i = 0; i < ownRow.size(); i++) {
            const auto above = PixelsAt(aboveRow, i), own = PixelsAt(ownRow, i), below = PixelsAt(belowRow, i);
            const auto mixed = uint8_t((Any(above) | Any(own) | Any(below)) & ~(All(above) & All(own) & All(below)));
            for (int x = int(i) * 8; mixed != 0 && x < int(i + 1) * 8; x++) visit(x, y);
        }
    }
}

}  // namespace

TBitRaster ErodeScanRaster(const TBitRaster& raster)
{
    return CombineRows(raster, [](auto above, auto own, auto below) { return All(above) & All(own) & All(below); });
}

TBitRaster DilateScanRaster(const TBitRaster& raster)
{
    auto result = CombineRows(raster, [](auto above, auto own, auto below) { return Any(above) | Any(own) | Any(below); });
    result.ClearBorder();
    return result;
}

TBitRaster MarkScanEdgePixels(const TBitRaster& raster)
{
    return CombineRows(raster, [](auto above, auto own, auto below) { return own.own & ~(above.own & All(own) & below.own); });
}

TBitRaster ThinScanRasterPass(const TBitRaster& raster)
{
    auto result = raster;
    ForEachPixelNearEdge(raster, [&](int x, int y) {
        const auto goes = raster.At(x, y) ? ThinningTests[NeighbourhoodAt(raster, x, y)] : nullptr;
        if (!goes || !goes({raster, x, y})) return;
        // Where strokes meet, the rules would take two pixels that each count on the other.
        if (HoldsTogether[NeighbourhoodAt(result, x, y)]) result.Set(x, y, false);
    });
    result.ClearBorder();
    return result;
}

TBitRaster ScanSmoothPass(TBitRaster raster)
{
    ForEachPixelNearEdge(raster, [&](int x, int y) {      // each decision sees those before it
        if (x > 0 && SmoothingFlips[NeighbourhoodAt(raster, x, y)]) raster.Set(x, y, !raster.At(x, y));
    });
    return raster;
}

TBitRaster DoubleScanRaster(const TBitRaster& raster)
{
    constexpr uint8_t doubled[16] = {0x00, 0x03, 0x0C, 0x0F, 0x30, 0x33, 0x3C, 0x3F, 0xC0, 0xC3, 0xCC, 0xCF, 0xF0, 0xF3, 0xFC, 0xFF};
    TBitRaster result(2 * raster.Width(), 2 * raster.Height());
    for (int y = 0; y < result.Height(); y++) {
        auto out = result.Row(y).begin();
        for (const uint8_t byte : raster.Row(y / 2)) {
            *out++ = doubled[byte >> 4];
            *out++ = doubled[byte & 15];
        }
    }
    return result;
}

TBitRaster CropScanRaster(const TBitRaster& raster, TRect area)
{
    area = Intersection(area, {0, 0, raster.Width(), raster.Height()});
    if (area.Empty()) return raster;
    const int firstByte = area.left / 8;
    TBitRaster result(area.right - firstByte * 8, (area.Height() + 15) / 16 * 16);
    for (int y = area.top; y < area.bottom; y++)
        std::copy_n(raster.Row(y).begin() + firstByte, result.RowBytes(), result.Row(y - area.top).begin());
    return result;
}
