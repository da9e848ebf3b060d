// Picture files: BMP, GIF, JPEG, TIFF and PNG, told apart by what they hold; saved by the name's extension.
#pragma once
#include <cstdint>
#include <string>
#include <vector>

#include "platform/canvas.h"

// A picture as its file has it: 1, 8, 24 or 32 bits a pixel. Rows run from the top, without padding.
struct Picture {
    int width = 0, height = 0;
    int bits = 0;                          // 0: not a picture that can be read
    std::vector<uint8_t> pixels;           // 1 and 8 bits: one byte, an index; 24: red, green, blue; 32: and alpha
    std::vector<uint32_t> palette;         // 0xRRGGBB, for 1 and 8 bits
    float dotsPerInch = 0;                 // 0 when the file doesn't say
};

Picture LoadPicture(const std::string& path);
Canvas CanvasOf(const Picture& picture);
Canvas LoadCanvas(const std::string& path);                                        // empty when it can't be read
bool SaveCanvas(const std::string& path, const Canvas& canvas, int quality = 90);  // quality of JPEG, 0 to 100
bool SavePicture(const std::string& path, const Picture& picture, int quality = 90);
