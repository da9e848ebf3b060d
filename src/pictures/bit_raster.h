// A black and white picture in memory. Rows run from the top and are whole bytes, the highest bit is the leftmost pixel,
// and a set bit is ink. What lies outside is background, and can't be changed.
#pragma once
#include <cstdint>
#include <span>
#include <vector>

#include "platform/canvas.h"

enum TInkChange { InkClear = 0, InkSet = 1, InkInvert = 2 };

class TBitRaster {
public:
    TBitRaster() = default;
    TBitRaster(int leastWidth, int rows);     // without ink; the width is rounded up to whole bytes
    bool operator==(const TBitRaster&) const = default;

    int Width() const { return rowBytes * 8; }
    int Height() const { return height; }
    int RowBytes() const { return rowBytes; }
    bool Contains(int x, int y) const { return unsigned(x) < unsigned(Width()) && unsigned(y) < unsigned(height); }

    std::span<uint8_t> Bytes() { return bytes; }
    std::span<const uint8_t> Bytes() const { return bytes; }
    std::span<uint8_t> Row(int y) { return Bytes().subspan(IndexOf(0, y), size_t(rowBytes)); }
    std::span<const uint8_t> Row(int y) const { return Bytes().subspan(IndexOf(0, y), size_t(rowBytes)); }

    bool At(int x, int y) const { return Contains(x, y) && (bytes[IndexOf(x, y)] & MaskOf(x)); }
    void Set(int x, int y, bool ink = true)
    {
        if (!Contains(x, y)) return;
        uint8_t& byte = bytes[IndexOf(x, y)];
        byte = uint8_t(ink ? byte | MaskOf(x) : byte & ~MaskOf(x));
    }
    void Fill(TRect area, TInkChange change);
    // The corners are those of pixels, and it closes itself. The pixels behind its right edges belong to it.
    void FillPolygon(std::span<const TPixel> corners, TInkChange change);
    void ClearBorder();                       // the first and the last row and column

private:
    size_t IndexOf(int x, int y) const { return size_t(y) * size_t(rowBytes) + size_t(x >> 3); }
    static int MaskOf(int x) { return 0x80 >> (x & 7); }

    int rowBytes = 0, height = 0;
    std::vector<uint8_t> bytes;
};
