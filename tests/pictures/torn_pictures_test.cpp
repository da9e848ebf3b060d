#include <filesystem>
#include <random>

#include <tiffio.h>

#include "pictures/scan_files.h"
#include "pictures/scan_raster.h"
#include "platform/picture.h"
#include "program/user.h"
#include "relief/picture_to_relief.h"
#include "relief/relief_to_picture.h"
#include "services/file_handles.h"
#include "services/folders.h"

namespace {

constexpr int Width = 50, Height = 40;

TPicture Noise(int bits)
{
    std::mt19937 random(1);
    TPicture picture{.width = Width, .height = Height, .bits = bits};
    for (int i = 0; i < Width * Height * std::max(bits / 8, 1); i++) picture.pixels.push_back(uint8_t(bits == 1 ? random() % 2 : random()));
    for (uint32_t i = 0; bits <= 8 && i < 1u << bits; i++) picture.palette.push_back(bits == 1 ? i * 0xFFFFFF : i * 0x010101);
    return picture;
}

TReliefGrid NoiseRelief()
{
    SavePicture("noise.tif", Noise(16));
    return PictureAsWorkGrid("noise.tif");
}

// As scanners write them, with the tags in front of the pixels. Every 16-bit sample holds its column.
struct TTiffKind { int bits = 1, compression = COMPRESSION_NONE, format = SAMPLEFORMAT_UINT; bool tiled = false; };
void WriteTiff(const char* file, TTiffKind kind)
{
    constexpr int tile = 16;
    TIFF* tiff = TIFFOpen(SystemPath(file).c_str(), "w");
    for (const auto& [tag, value] : {std::pair{TIFFTAG_IMAGEWIDTH, Width}, {TIFFTAG_IMAGELENGTH, Height}, {TIFFTAG_BITSPERSAMPLE, kind.bits},
                                     {TIFFTAG_COMPRESSION, kind.compression}, {TIFFTAG_SAMPLEFORMAT, kind.format}, {TIFFTAG_PHOTOMETRIC, 1}})
        TIFFSetField(tiff, uint32_t(tag), value);
    for (const uint32_t tag : {TIFFTAG_XRESOLUTION, TIFFTAG_YRESOLUTION}) TIFFSetField(tiff, tag, 300.0);      // of no unit
    if (kind.tiled) for (const uint32_t tag : {TIFFTAG_TILEWIDTH, TIFFTAG_TILELENGTH}) TIFFSetField(tiff, tag, tile);
    TIFFWriteCheck(tiff, kind.tiled, "test");
    TIFFCheckpointDirectory(tiff);
    auto noise = Noise(8).pixels;
    for (uint32_t y = 0; !kind.tiled && y < Height; y++) TIFFWriteScanline(tiff, &noise[y * 8], y);
    for (uint32_t i = 0; kind.tiled && i < TIFFNumberOfTiles(tiff); i++) {
        uint16_t samples[tile * tile];
        for (uint32_t k = 0; k < tile * tile; k++) samples[k] = uint16_t(i % 4 * tile + k % tile);
        TIFFWriteEncodedTile(tiff, i, samples, sizeof samples);
    }
    TIFFClose(tiff);
}

void WriteRunLengthBmp(const char* file)
{
    SavePicture(file, Noise(8));
    auto bytes = ReadWholeFile(file).substr(0, 1078);
    bytes[30] = 1;
    for (int row = 0; row < Height; row++) {
        for (int pixel = 0; pixel < Width; pixel++) bytes += {1, char(pixel)};
        bytes += {0, row + 1 < Height ? '\0' : '\1'};
    }
    WriteWholeFile(file, bytes);
}

struct TConverterUser : TProgramUser {
    const std::string folderBefore = std::exchange(ProgramFolder, ExpandPath(""));
    ~TConverterUser() { ProgramFolder = folderBefore; }
    static void install(const std::string& script)
    {
        WriteWholeFile("ImageConvert.exe", "#!/bin/sh\nfile=${1#-i:}\n" + script + "\nexit\n" + std::string(100'000, '#'));
        std::filesystem::permissions(SystemPath("ImageConvert.exe"), std::filesystem::perms::owner_all);
    }
};

}  // namespace

TEST_CASE_FIXTURE(TProgramUser, "a whole picture of every kind loads; half of it is refused, and the relief and the scan at hand stay")
{
    const struct { const char* file; void (*write)(const char*); bool scans = false; } cases[] = {
        {"1.bmp", [](auto file) { SavePicture(file, Noise(1)); }, true},
        {"8.bmp", [](auto file) { SavePicture(file, Noise(8)); }},
        {"24.bmp", [](auto file) { SavePicture(file, Noise(24)); }},
        {"runs.bmp", WriteRunLengthBmp},
        {"8.gif", [](auto file) { SavePicture(file, Noise(8)); }},
        {"24.jpg", [](auto file) { SavePicture(file, Noise(24)); }},
        {"1.pcx", [](auto file) { WriteWholeFile(file, BlackAndWhitePcx(Noise(8).pixels, Width)); }, true},
        {"8.pcx", [](auto file) { WriteReliefPcx(NoiseRelief(), file); }},
        {"1.tif", [](auto file) { WriteTiff(file, {}); }, true},
        {"fax.tif", [](auto file) { WriteTiff(file, {.compression = COMPRESSION_CCITTFAX4}); }, true},
        {"8.tif", [](auto file) { WriteTiff(file, {.bits = 8, .compression = COMPRESSION_PACKBITS}); }},
        {"16.tif", [](auto file) { WriteReliefTiff(NoiseRelief(), file); }},
        {"tiles.tif", [](auto file) { WriteTiff(file, {.bits = 16, .tiled = true}); }},
        {"24.tif", [](auto file) { SavePicture(file, Noise(24)); }},
    };
    std::vector<std::string> messages;
    Script::LeaveAllBoxes(messages);
    for (const auto& c : cases) {
        const std::string file = c.file;
        CAPTURE(file);
        c.write(c.file);
        REQUIRE(PictureToRelief(file, ReliefFileName));
        CHECK(+ReadCurrentReliefHeader().Rows == Height);
        if (c.scans) REQUIRE(LoadScanPicture(file));
        const auto relief = ReadWholeFile(ReliefFileName), whole = ReadWholeFile(file);
        const auto scan = ReadScanRaster();

        WriteWholeFile(file, whole.substr(0, whole.size() / 2));
        messages.clear();
        CHECK(!PictureToRelief(file, ReliefFileName));
        CHECK(!LoadScanPicture(file));
        CHECK(messages.size() == 2);
        CHECK((ReadWholeFile(ReliefFileName) == relief && ReadScanRaster() == scan));
    }
}

TEST_CASE_FIXTURE(TProgramUser, "a fax or a photo with a hole in its middle is no picture")
{
    WriteTiff("fax.tif", {.compression = COMPRESSION_CCITTRLE});
    SavePicture("photo.jpg", Noise(24));
    for (const char* file : {"fax.tif", "photo.jpg"}) {
        const auto bytes = ReadWholeFile(file);
        const auto hole = bytes[0] == 'I' ? std::string(40, '\x55') : "\xFF\xD9";
        WriteWholeFile(file, std::string(bytes).replace(bytes.size() * 2 / 3, hole.size(), hole));
        CHECK(LoadPicture(file).torn);
    }
}

TEST_CASE_FIXTURE(TProgramUser, "a height map in tiles keeps its 16 bits, and fractions aren't taken for whole numbers")
{
    for (const auto& [format, lowest] : {std::pair{SAMPLEFORMAT_UINT, -16384}, {SAMPLEFORMAT_INT, 0}}) {
        WriteTiff("map.tif", {.bits = 16, .format = format, .tiled = true});
        const auto grid = PictureAsWorkGrid("map.tif");
        CHECK(grid.at(0, 48) == lowest + 24);
        CHECK(+grid.header.SpacingX == 0.05f);
        CHECK(grid.header.Name.str() == "map");
    }
    WriteTiff("map.tif", {.bits = 16, .format = SAMPLEFORMAT_IEEEFP, .tiled = true});
    CHECK(LoadPicture("map.tif").bits == 0);
}

TEST_CASE_FIXTURE(TProgramUser, "the tones of a PCX relief count from black, and a BMP is padded with zeros")
{
    WriteReliefPcx({InitReliefHeader({.rows = 2, .columns = 1, .rawMax = 255}), {100, 200}}, "grey.pcx");
    REQUIRE(PictureToRelief("grey.pcx", ReliefFileName));
    const auto h = ReadCurrentReliefHeader();
    CHECK((h.RawMin == 0 && h.RawMax == 200 && h.Name.str() == "PCX" && h.ShortName.str() == "grey"));

    auto mixed = ReadWholeFile("grey.pcx");                // other programs list the greys in any order
    const auto palette = mixed.end() - 3 * 256;
    std::swap_ranges(palette + 3 * 100, palette + 3 * 101, palette + 3 * 200);
    WriteWholeFile("mixed.pcx", mixed);
    CHECK(PictureAsWorkGrid("mixed.pcx").cells == std::vector<int16_t>{200, 100});

    WriteReliefBitmap({InitReliefHeader({.rows = 2, .columns = 1, .rawMax = 255}), {100, 200}}, "grey.bmp");
    const auto bytes = ReadWholeFile("grey.bmp");
    CHECK(bytes.substr(46, 8) == std::string("\0\1\0\0\0\0\0\0", 8));
    CHECK(bytes.substr(1078) == std::string("\x64\0\0\0\xC8\0\0\0", 8));
}

TEST_CASE_FIXTURE(TConverterUser, "the user's converter writes and reads TIFF files; when it fails, we write them and read none")
{
    const auto relief = NoiseRelief();
    install(R"(case $file in *.raw) cp "$file" "${file%.*}.TIF";; *) cp "$file" "${file%.*}.RAW";; esac)");       // its pictures are raw ones
    REQUIRE(ReliefToTiff(relief, "out.tif"));
    CHECK(FileByteSize("out.tif") == 32 + 2 * Width * Height);
    const auto back = PictureAsWorkGrid("out.tif");
    REQUIRE(back.rows() == Height);
    CHECK(std::abs(back.at(3, 7) - relief.at(3, 7)) < 50);
    CHECK(+back.header.SpacingY == doctest::Approx(0.05));
    CHECK(FindEntries("LKorrTiff.*").empty());

    install("");
    REQUIRE(ReliefToTiff(relief, "out.tif"));
    CHECK(LoadPicture("out.tif").bits == 16);
    Script::PressButton("OK");
    CHECK(PictureAsWorkGrid("out.tif").empty());
}
