// Picture files: BMP, GIF, JPEG, TIFF and PNG, and PCX to read. What a file is, its first bytes tell; what it becomes, its extension.
#pragma once
#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "platform/canvas.h"

// A picture as its file has it. Rows run from the top, without padding.
struct TPicture {
    int width = 0, height = 0;
    int bits = 0;                          // of a pixel: 1, 8, 16, 24 or 32; 0 when there is no picture
    std::vector<uint8_t> pixels;           // 1 and 8: one byte, an index; 16: grey, low byte first; 24: red, green, blue; 32: and opacity
    std::vector<uint32_t> palette;         // 0xRRGGBB, for 1 and 8 bits
    float dotsPerInch = 0;                 // 0 when the file doesn't say
    float dotsPerInchY = 0;                // 0: as across
    bool torn = false;                     // why there is no picture: its kind is known, but pixels are missing or damaged
};

TPicture LoadPicture(std::string_view file);                // all of it, or none
TPicture LoadScannedPicture(std::string_view file);         // the same, but black and white ones may be as large as a poster
// False when the extension is unknown or the disk full; the old file stays then. Quality, 0 to 100, is that of JPEG.
bool SavePicture(std::string_view file, const TPicture& picture, int quality = 90);

// PCX files. Neither side may have more than 65535 pixels.
std::string BlackAndWhitePcx(std::span<const uint8_t> rows, int rowBytes);         // a bit for each pixel, set for black
std::string GreyPcx(std::span<const uint8_t> rows, int rowBytes, int dotsPerInch, int dotsPerInchY);       // each row has a byte more than pixels

TCanvas CanvasOf(const TPicture& picture);
TPicture PictureOf(const TCanvas& canvas);                   // 24 bits
TCanvas LoadCanvas(std::string_view file);                  // empty when it can't be read
// For a look at a file that nobody has vouched for: takes a second or so at most. A large JPEG comes smaller.
struct TPreviewPicture { TCanvas canvas; bool tooBig = false; };
TPreviewPicture LoadPreviewPicture(std::string_view file);
bool SaveCanvas(std::string_view file, const TCanvas& canvas, int quality = 90);
