#include "pictures/mono_bitmap.h"

#include <algorithm>
#include <cmath>

#include "store/clipping.h"

namespace {

constexpr int SparePixels = 3;
constexpr double MostBytes = 16777215, WidestReach = 1000;

void ThinLine(TBitRaster& pixels, Point from, Point to, int size)
{
    const int steps = std::max(std::abs(to.x - from.x), std::abs(to.y - from.y));
    for (int step = 0; step <= steps; step++) {
        const double share = steps > 0 ? double(step) / steps : 0;
        const int x = int(std::lround(std::lerp(from.x, to.x, share))), y = int(std::lround(std::lerp(from.y, to.y, share)));
        pixels.Fill({x, y, x + size, y + size}, InkSet);
    }
}

void Disc(TBitRaster& pixels, Point centre, int radius)
{
    for (int y = -radius; y <= radius; y++) {
        const int reach = int(std::sqrt(radius * (radius + 1) - y * y));
        pixels.Fill({centre.x - reach, centre.y + y, centre.x + reach + 1, centre.y + y + 1}, InkSet);
    }
}

// A disc at both ends, and between them the band that it sweeps.
void ThickLine(TBitRaster& pixels, Point from, Point to, int radius)
{
    Disc(pixels, from, radius);
    Disc(pixels, to, radius);
    const double length = std::hypot(to.x - from.x, to.y - from.y);
    if (length == 0) return;
    const double sideX = (from.y - to.y) * (radius + 0.5) / length, sideY = (to.x - from.x) * (radius + 0.5) / length;
    const auto corner = [&](Point pixel, int side) {
        return Point{int(std::lround(pixel.x + 0.5 + side * sideX)), int(std::lround(pixel.y + 0.5 + side * sideY))};
    };
    const Point band[] = {corner(from, 1), corner(to, 1), corner(to, -1), corner(from, -1)};
    pixels.FillPolygon(band, InkSet);
}

}  // namespace

std::optional<TMonoBitmap> CreateMonoBitmap(const TExtentsRecord& box, float cellWidth, float cellHeight, TOversize oversize)
{
    constexpr float growth = 1.25f;
    const double width = box.max.x - box.min.x, height = box.max.y - box.min.y;
    if (!(width > 0 && height > 0 && cellWidth > 0 && cellHeight > 0 && std::isfinite(width * height))) return {};
    for (;;) {
        const double columns = std::trunc(width / cellWidth) + SparePixels, rows = std::trunc(height / cellHeight) + SparePixels;
        if (std::ceil(columns / 8) * rows <= MostBytes) return TMonoBitmap{box, cellWidth, cellHeight, TBitRaster(int(columns), int(rows))};
        if (oversize == OversizeRefused) return {};
        cellWidth *= growth;
        cellHeight *= growth;
    }
}

Point MonoPixelOf(const TMonoBitmap& bitmap, float x, float y)
{
    const auto column = std::lrint((x - bitmap.box.min.x) / bitmap.cellWidth), row = std::lrint((y - bitmap.box.min.y) / bitmap.cellHeight);
    return {int(column), bitmap.pixels.Height() - 2 - int(row)};
}

void DrawVectorsMono(TMonoBitmap& bitmap, std::span<const TVectorRecord> records, float halfWidth)
{
    const int radius = int(std::lrint(std::clamp<double>(halfWidth / bitmap.cellWidth, 0, WidestReach)));
    const float reachX = float(radius) * bitmap.cellWidth, reachY = float(radius) * bitmap.cellHeight;
    const auto [low, high] = bitmap.box;
    const TExtentsRecord reached{{KindBoxMin, low.x - reachX, low.y - reachY}, {KindBoxMax, high.x + reachX, high.y + reachY}};
    TVectorRecord pen;
    for (const auto& record : records) {
        if (record.kind != KindContour && record.kind != KindPoint && record.kind != KindLine) continue;
        TClipPoint from{pen.x, pen.y, 0}, to{record.x, record.y, 0};
        const bool draws = record.kind != KindContour && pen.kind != KindEmpty;
        pen = record;
        if (!draws || !ClipToBox(from, to, reached)) continue;
        const Point start = MonoPixelOf(bitmap, float(from.x), float(from.y)), end = MonoPixelOf(bitmap, float(to.x), float(to.y));
        if (radius > 0) ThickLine(bitmap.pixels, start, end, radius);
        else ThinLine(bitmap.pixels, start, end, halfWidth > 0 ? 2 : 1);
    }
}
