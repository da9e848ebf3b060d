#include "pictures/bit_raster.h"

#include <algorithm>
#include <cmath>

TBitRaster::TBitRaster(int leastWidth, int rows)
    : rowBytes((std::max(leastWidth, 0) + 7) / 8), height(std::max(rows, 0)), bytes(size_t(rowBytes) * size_t(height))
{
}

void TBitRaster::Fill(TRect area, TInkChange change)
{
    area = Intersection(area, {0, 0, Width(), height});
    if (area.Empty()) return;
    for (int y = area.top; y < area.bottom; y++) {
        for (int x = area.left & ~7; x < area.right; x += 8) {
            const int mask = (0xFF >> std::max(area.left - x, 0)) & (0xFF << std::max(x + 8 - area.right, 0));
            uint8_t& byte = bytes[IndexOf(x, y)];
            byte = uint8_t(change == InkSet ? byte | mask : change == InkClear ? byte & ~mask : byte ^ mask);
        }
    }
}

void TBitRaster::FillPolygon(std::span<const TPixel> corners, TInkChange change)
{
    if (corners.empty()) return;
    const auto [top, bottom] = std::ranges::minmax(corners, {}, &TPixel::y);
    std::vector<int> crossings;
    for (int y = std::max(top.y, 0); y < std::min(bottom.y, height); y++) {
        crossings.clear();
        for (size_t i = 0; i < corners.size(); i++) {
            const TPixel from = corners[i], to = corners[(i + 1) % corners.size()];
            if ((from.y <= y) == (to.y <= y)) continue;
            crossings.push_back(int(std::lrint(std::lerp(from.x, to.x, (y + 0.2 - from.y) / (to.y - from.y)))));
        }
        std::ranges::sort(crossings);
        for (size_t i = 1; i < crossings.size(); i += 2) Fill({crossings[i - 1], y, crossings[i] + 1, y + 1}, change);
    }
}

void TBitRaster::ClearBorder()
{
    const int width = Width();
    for (const TRect edge : {TRect{0, 0, width, 1}, {0, height - 1, width, height}, {0, 0, 1, height}, {width - 1, 0, width, height}}) Fill(edge, InkClear);
}
