#include "relief/space_picture.h"

#include <limits>

#include "store/extents.h"
#include "ui/drawing.h"
#include "ui/soft_cursor.h"
#include "ui/world_view.h"

namespace {

constexpr float LineLift = 3;                 // pixels towards the viewer

// The part of a line, as shares of its length, that lies between 0 and the size along one axis.
void ClipShares(double from, double to, int size, double& first, double& last)
{
    if (from == to) {
        if (from < 0 || from > size - 1) last = -1;
        return;
    }
    const double atZero = -from / (to - from), atSize = (size - 1 - from) / (to - from);
    first = std::max(first, std::min(atZero, atSize));
    last = std::min(last, std::max(atZero, atSize));
}

}  // namespace

TProjection ProjectionOf(const TExtents3D& box, float turn, float tilt)
{
    return {TViewTurn(turn, tilt), {KindPoint, (box.min.x + box.max.x) / 2, (box.min.y + box.max.y) / 2, (box.min.z + box.max.z) / 2}};
}

TExtentsRecord ProjectedBox(const TProjection& projection, const TExtents3D& box)
{
    TExtents3D seen;
    for (int corner = 0; corner < 8; corner++) {
        const auto at = projection(corner & 1 ? box.max.x : box.min.x, corner & 2 ? box.max.y : box.min.y,
            corner & 4 ? box.max.z : box.min.z);
        WidenExtentsXY(seen, {KindPoint, at.x, at.y, 0});
    }
    return FlatExtents(seen);
}

TSpacePicture::TSpacePicture(const TProjection& seenAs) : projection(seenAs)
{
    HideSoftCursor();
    pixels = SaveScreenRect(WorkLeft, WorkTop, WorkRight - 1, WorkBottom - 1);
    nearest.assign(size_t(pixels.Width()) * size_t(pixels.Height()), std::numeric_limits<float>::lowest());
}

TSpacePicture::TCorner TSpacePicture::corner(float x, float y, float z, uint32_t color) const
{
    const auto at = projection(x, y, z);
    return {(at.x - ViewMinX) * ScaleX, float(WorkBottom - WorkTop) - (at.y - ViewMinY) * ScaleY, at.z * ScaleX, color};
}

void TSpacePicture::triangle(const TCorner& a, const TCorner& b, const TCorner& c)
{
    const auto firstPixel = [](float at, int size) { return at > 0 ? int(std::ceil(std::min(at, float(size)))) : 0; };
    const auto lastPixel = [](float at, int size) { return at >= 0 ? int(std::min(at, float(size - 1))) : -1; };
    const int left = firstPixel(std::min({a.x, b.x, c.x}), pixels.Width()), right = lastPixel(std::max({a.x, b.x, c.x}), pixels.Width());
    const int top = firstPixel(std::min({a.y, b.y, c.y}), pixels.Height()), bottom = lastPixel(std::max({a.y, b.y, c.y}), pixels.Height());
    const float area = (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x);
    if (left > right || !(std::abs(area) > 1e-9f)) return;

    constexpr float edge = -1e-4f;            // so that rounding leaves no pixel between two triangles
    const float perArea = 1 / area;
    for (int y = top; y <= bottom; y++)
        for (int x = left; x <= right; x++) {
            const float dx = float(x) - a.x, dy = float(y) - a.y;
            const float ofB = (dx * (c.y - a.y) - dy * (c.x - a.x)) * perArea, ofC = (dy * (b.x - a.x) - dx * (b.y - a.y)) * perArea;
            const float ofA = 1 - ofB - ofC;
            if (!(ofA >= edge && ofB >= edge && ofC >= edge)) continue;
            const float nearness = ofA * a.nearness + ofB * b.nearness + ofC * c.nearness;
            float& before = nearest[size_t(y) * size_t(pixels.Width()) + size_t(x)];
            if (nearness <= before) continue;
            before = nearness;
            const auto channel = [&](int shift) {
                const auto of = [=](const TCorner& corner) { return float(corner.color >> shift & 255); };
                return uint32_t(std::clamp(ofA * of(a) + ofB * of(b) + ofC * of(c) + 0.5f, 0.0f, 255.0f)) << shift;
            };
            pixels.Row(y)[x] = channel(16) | channel(8) | channel(0);
        }
}

void TSpacePicture::linePixel(int x, int y, float nearness, uint32_t color)
{
    if (x < 0 || y < 0 || x >= pixels.Width() || y >= pixels.Height()) return;
    if (nearness + LineLift >= nearest[size_t(y) * size_t(pixels.Width()) + size_t(x)]) pixels.Row(y)[x] = color;
}

void TSpacePicture::line(const TCorner& from, const TCorner& to)
{
    const double dx = to.x - from.x, dy = to.y - from.y;
    if (!std::isfinite(dx + dy)) return;
    double first = 0, last = 1;
    ClipShares(from.x, to.x, pixels.Width(), first, last);
    ClipShares(from.y, to.y, pixels.Height(), first, last);
    if (first > last) return;
    const int steps = int((last - first) * std::max(std::abs(dx), std::abs(dy))) + 1;
    for (int step = 0; step <= steps; step++) {
        const double share = first + (last - first) * step / steps;
        linePixel(int(std::lround(from.x + share * dx)), int(std::lround(from.y + share * dy)), std::lerp(from.nearness, to.nearness, float(share)), to.color);
    }
}

void TSpacePicture::dot(const TCorner& at)
{
    const int x = NearestWithin(at.x, -2, pixels.Width()), y = NearestWithin(at.y, -2, pixels.Height());
    for (const TPixel offset : {TPixel{0, 0}, {1, 0}, {0, 1}, {1, 1}}) linePixel(x + offset.x, y + offset.y, at.nearness, at.color);
}

void TSpacePicture::show() const { DrawBitmapAt(WorkLeft, WorkTop, pixels); }
