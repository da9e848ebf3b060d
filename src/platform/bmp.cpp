#include "platform/bmp.h"

#include <algorithm>
#include <cmath>
#include <cstring>

namespace {

enum TCompression : uint32_t { Plain = 0, Runs8 = 1, Runs4 = 2 };
constexpr double InchesPerMetre = 1000 / 25.4;

#pragma pack(push, 1)
struct TBmpHeader {
    char mark[2] = {'B', 'M'};
    uint32_t fileSize = 0, reserved = 0, pixelsAt = 0;
    uint32_t infoSize = 40;                    // from here to the palette
    int32_t width = 0, height = 0;             // a negative height: the top row comes first
    uint16_t planes = 1, bits = 0;
    uint32_t compression = Plain, pixelBytes = 0;
    int32_t pixelsPerMetre = 0, pixelsPerMetreY = 0;
    uint32_t colors = 0, importantColors = 0;
};
#pragma pack(pop)
static_assert(sizeof(TBmpHeader) == 54);
constexpr size_t InfoAt = offsetof(TBmpHeader, infoSize), OldestInfoSize = 12;

TBmpHeader HeaderOf(std::string_view bytes)
{
    TBmpHeader header;
    std::memcpy(&header, bytes.data(), std::min(sizeof header, bytes.size()));
    if (header.infoSize != OldestInfoSize) return header;
    return {.pixelsAt = header.pixelsAt, .infoSize = OldestInfoSize, .width = header.width & 0xFFFF, .height = header.width >> 16 & 0xFFFF,
            .bits = uint16_t(header.height >> 16)};        // its fields have half the length
}

int64_t StrideOf(const TBmpHeader& header) { return (int64_t(header.width) * header.bits + 31) / 32 * 4; }
int64_t RowsOf(const TBmpHeader& header) { return std::abs(int64_t(header.height)); }

// Pairs of a count and a value. After the count 0 comes an order, or the number of pixels that follow as they are.
bool RunsReachTheirEnd(std::string_view runs, const TBmpHeader& header)
{
    enum { EndOfRow, EndOfPicture, Jump };
    int64_t rows = 0;
    for (size_t at = 0; at + 1 < runs.size(); at += 2) {
        if (runs[at] != 0) continue;
        const size_t order = uint8_t(runs[at + 1]);
        if (order == EndOfPicture || (order == EndOfRow && ++rows == RowsOf(header))) return true;
        at += order == Jump ? 2 : (order * header.bits + 15) / 16 * 2;
    }
    return false;
}

}  // namespace

bool IsWholeBmp(std::string_view bytes)
{
    const auto header = HeaderOf(bytes);
    if (header.pixelsAt > bytes.size() || header.pixelsAt < InfoAt + header.infoSize || StrideOf(header) < 1) return false;
    const auto pixels = bytes.substr(header.pixelsAt);
    if (header.compression == Runs8 || header.compression == Runs4) return RunsReachTheirEnd(pixels, header);
    return std::ssize(pixels) / StrideOf(header) >= RowsOf(header);
}

TPicture ReadBlackAndWhiteBmp(std::string_view bytes, int64_t mostPixels)
{
    const auto header = HeaderOf(bytes);
    const size_t paletteAt = InfoAt + header.infoSize, colorBytes = header.infoSize == OldestInfoSize ? 3 : 4;
    if (header.bits != 1 || header.compression != Plain || paletteAt + 2 * colorBytes > header.pixelsAt) return {};
    if (header.height == 0 || header.width * RowsOf(header) > mostPixels) return {};
    TPicture picture{.width = header.width, .height = int(RowsOf(header)), .bits = 1, .palette = {0, 0},
                    .dotsPerInch = float(header.pixelsPerMetre / InchesPerMetre)};
    for (size_t i = 0; i < 2; i++) std::memcpy(&picture.palette[i], &bytes[paletteAt + i * colorBytes], 3);
    picture.pixels.resize(size_t(picture.width) * size_t(picture.height));
    uint8_t* to = picture.pixels.data();
    for (int y = 0; y < picture.height; y++) {
        const char* row = bytes.data() + header.pixelsAt + StrideOf(header) * (header.height < 0 ? y : picture.height - 1 - y);
        for (int x = 0; x < picture.width; x++) *to++ = row[x >> 3] >> (7 - (x & 7)) & 1;
    }
    return picture;
}

std::string IndexedBmpBytes(const TPicture& picture)
{
    const auto perMetre = [](float dotsPerInch) { return int32_t(std::lround(std::clamp(dotsPerInch * InchesPerMetre, 0.0, 2e9))); };
    auto palette = picture.palette;
    palette.resize(256);
    TBmpHeader header{.pixelsAt = sizeof header + 256 * 4, .width = picture.width, .height = picture.height, .bits = 8,
                      .pixelsPerMetre = perMetre(picture.dotsPerInch),
                      .pixelsPerMetreY = perMetre(picture.dotsPerInchY > 0 ? picture.dotsPerInchY : picture.dotsPerInch), .colors = 256};
    header.pixelBytes = uint32_t(StrideOf(header) * picture.height);
    header.fileSize = header.pixelsAt + header.pixelBytes;
    std::string bytes(header.fileSize, 0);
    std::memcpy(bytes.data(), &header, sizeof header);
    std::memcpy(bytes.data() + sizeof header, palette.data(), 256 * 4);
    const uint8_t* row = picture.pixels.data();
    for (int y = picture.height - 1; y >= 0; y--, row += picture.width)
        std::memcpy(bytes.data() + header.pixelsAt + StrideOf(header) * y, row, picture.width);
    return bytes;
}
