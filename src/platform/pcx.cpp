#include "platform/pcx.h"

#include <algorithm>
#include <cstring>

namespace {

#pragma pack(push, 1)
struct TPcxHeader {
    uint8_t maker = 0, version = 0, runs = 0;  // maker 10; runs 1: packed
    uint8_t bits = 0;                          // of a pixel, in each plane
    uint16_t left = 0, top = 0, right = 0, bottom = 0;
    uint16_t dotsPerInch = 0, dotsPerInchY = 0;
    uint8_t colors[48] = {};
    uint8_t reserved = 0;
    uint8_t planes = 0;
    uint16_t bytesPerLine = 0;                 // of one plane
    uint16_t paletteKind = 0;                  // 2: grey
    uint8_t rest[58] = {};
};
#pragma pack(pop)
static_assert(sizeof(TPcxHeader) == 128);

constexpr uint8_t RunMark = 0xC0, LongestRun = 63;
constexpr size_t PaletteLength = 768;          // at the end of the file, behind a mark
constexpr char PaletteMark = 12;

std::vector<uint32_t> ColorsOf(std::string_view triples)
{
    std::vector<uint32_t> colors(triples.size() / 3);
    for (size_t i = 0; i < colors.size(); i++)
        colors[i] = uint32_t(uint8_t(triples[3 * i]) << 16 | uint8_t(triples[3 * i + 1]) << 8 | uint8_t(triples[3 * i + 2]));
    return colors;
}

std::vector<uint32_t> PaletteOf(const TPcxHeader& header, std::string_view bytes)
{
    if (header.bits * header.planes == 1) return {0x000000, 0xFFFFFF};
    if (header.bits * header.planes <= 4) return ColorsOf({reinterpret_cast<const char*>(header.colors), sizeof header.colors});
    if (bytes.size() > sizeof header + PaletteLength && bytes[bytes.size() - PaletteLength - 1] == PaletteMark)
        return ColorsOf(bytes.substr(bytes.size() - PaletteLength));
    std::vector<uint32_t> greys(256);
    for (uint32_t i = 0; i < 256; i++) greys[i] = i * 0x010101;
    return greys;
}

struct TUnpacker {
    std::string_view bytes;
    bool runs;
    uint8_t value = 0;
    int left = 0;                              // of the run
    bool ranOut = false;

    uint8_t Next()
    {
        while (left == 0) {
            value = Take();
            left = 1;
            if (runs && value >= RunMark) left = value & LongestRun, value = Take();
        }
        left--;
        return value;
    }
    uint8_t Take()
    {
        ranOut |= bytes.empty();
        if (ranOut) return 0;
        const auto byte = uint8_t(bytes[0]);
        bytes.remove_prefix(1);
        return byte;
    }
};

uint8_t PixelOf(const uint8_t* plane, int x, int bits)
{
    const int perByte = 8 / bits;
    return uint8_t(plane[x / perByte] >> (8 - bits * (x % perByte + 1)) & ((1 << bits) - 1));
}

}  // namespace

TPicture ReadPcx(std::string_view bytes, int64_t mostPixels)
{
    TPcxHeader header;
    if (bytes.size() < sizeof header) return {};
    std::memcpy(&header, bytes.data(), sizeof header);
    const int width = header.right - header.left + 1, height = header.bottom - header.top + 1;
    const bool colored = header.bits == 8 && header.planes == 3;
    const int depth = header.bits * header.planes;
    const bool indexed = (header.bits == 1 || header.bits == 2 || header.bits == 4 || header.bits == 8) && header.planes >= 1 && depth <= 8;
    if (width < 1 || height < 1 || !(colored || indexed) || header.bytesPerLine * 8 < width * header.bits) return {};
    constexpr size_t mostOfAByte = 32;         // two bytes hold a run of 63: a size beyond that is a damaged file's
    if (size_t(header.bytesPerLine) * header.planes * size_t(height) > bytes.size() * mostOfAByte) return {.torn = true};
    if (int64_t(header.bytesPerLine) * 8 / header.bits * height > mostPixels) return {.width = width, .height = height};

    TPicture picture{.width = width, .height = height, .bits = colored ? 24 : depth == 1 ? 1 : 8, .dotsPerInch = float(header.dotsPerInch),
                    .dotsPerInchY = float(header.dotsPerInchY)};
    if (indexed) picture.palette = PaletteOf(header, bytes);
    const size_t pixelBytes = colored ? 3 : 1;
    picture.pixels.resize(size_t(width) * size_t(height) * pixelBytes);
    TUnpacker in{bytes.substr(sizeof header), header.runs == 1};
    std::vector<uint8_t> line(size_t(header.bytesPerLine) * header.planes);
    for (int y = 0; y < height; y++) {
        for (uint8_t& byte : line) byte = in.Next();
        if (in.ranOut) return {.torn = true};
        uint8_t* pixel = picture.pixels.data() + size_t(y) * size_t(width) * pixelBytes;
        for (int x = 0; x < width; x++, pixel += pixelBytes)
            for (int plane = 0; plane < header.planes; plane++) {
                const uint8_t value = PixelOf(line.data() + plane * header.bytesPerLine, x, header.bits);
                if (colored) pixel[plane] = value;
                else *pixel = uint8_t(*pixel | value << (plane * header.bits));
            }
    }
    return picture;
}

// Behind a header for rows of that length, each packed by itself. The mask turns bits round on the way.
static std::string Packed(TPcxHeader header, std::span<const uint8_t> rows, int rowBytes, uint8_t mask)
{
    header.maker = 10, header.version = 5, header.runs = header.left = header.top = header.planes = 1;
    header.bottom = uint16_t(rows.size() / size_t(rowBytes));
    header.bytesPerLine = uint16_t(rowBytes);
    std::string bytes(reinterpret_cast<const char*>(&header), sizeof header);
    for (size_t at = 0, count = 0; at < rows.size(); at += count) {
        count = 1;
        while (count < LongestRun && (at + count) % size_t(rowBytes) != 0 && rows[at + count] == rows[at]) count++;
        const auto value = uint8_t(rows[at] ^ mask);
        if (count > 1 || value >= RunMark) bytes += char(RunMark + count);
        bytes += char(value);
    }
    return bytes;
}

std::string BlackAndWhitePcx(std::span<const uint8_t> rows, int rowBytes)
{
    return Packed({.bits = 1, .right = uint16_t(rowBytes * 8), .colors = {0, 0, 0, 255, 255, 255, 255, 255, 0}}, rows, rowBytes, 0xFF);
}

std::string GreyPcx(std::span<const uint8_t> rows, int rowBytes, int dotsPerInch, int dotsPerInchY)
{
    auto bytes = Packed({.bits = 8, .right = uint16_t(rowBytes - 1), .dotsPerInch = uint16_t(dotsPerInch), .dotsPerInchY = uint16_t(dotsPerInchY),
                         .paletteKind = 2}, rows, rowBytes, 0) + PaletteMark;
    for (int grey = 0; grey < 256; grey++) bytes.append(3, char(grey));
    return bytes;
}
