// Bit rasters as tests write and read them: rows of "#" and ".", with blanks between them.
#pragma once
#include <sstream>
#include <string>

#include "pictures/bit_raster.h"

inline TBitRaster RasterOf(const std::string& text)
{
    std::vector<std::string> rows;
    std::istringstream in(text);
    for (std::string row; in >> row;) rows.push_back(row);
    TBitRaster raster(int(rows[0].size()), int(rows.size()));
    for (size_t y = 0; y < rows.size(); y++)
        for (size_t x = 0; x < rows[y].size(); x++) raster.Set(int(x), int(y), rows[y][x] == '#');
    return raster;
}

inline std::string Text(const TBitRaster& raster)
{
    std::string text;
    for (int y = 0; y < raster.Height(); y++) {
        if (y > 0) text += ' ';
        for (int x = 0; x < raster.Width(); x++) text += raster.At(x, y) ? '#' : '.';
    }
    return text;
}

inline TBitRaster RasterWhere(int width, int height, auto isInk)
{
    TBitRaster raster(width, height);
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width; x++) raster.Set(x, y, isInk(x + 0.5, height - y - 0.5));       // as the drawing counts
    return raster;
}
