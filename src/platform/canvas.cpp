#include "platform/canvas.h"

#include <array>
#include <cmath>
#include <cstdlib>
#include <cstring>

#include "platform/font.h"

namespace {

constexpr int TileBits = 6;                    // 64 x 64 pixels

constexpr uint8_t HatchRows[8][8] = {          // one bit a pixel, by Hatch
    {255, 255, 255, 255, 255, 255, 255, 255},
    {},
    {0, 0, 0, 255, 0, 0, 0, 0},
    {16, 16, 16, 16, 16, 16, 16, 16},
    {1, 2, 4, 8, 16, 32, 64, 128},
    {128, 64, 32, 16, 8, 4, 2, 1},
    {16, 16, 16, 255, 16, 16, 16, 16},
    {129, 66, 36, 24, 24, 36, 66, 129},
};

constexpr int64_t floorDivide(int64_t a, int64_t b) { return a >= 0 ? a / b : -((-a + b - 1) / b); }   // b above 0
constexpr int64_t ceilDivide(int64_t a, int64_t b) { return -floorDivide(-a, b); }

uint32_t mixed(uint32_t below, uint32_t above, int alpha)
{
    const auto share = uint32_t(alpha + (alpha >> 7));       // 0 to 256, so that 255 covers fully
    const uint32_t redBlue = (below & 0xFF00FF) * (256 - share) + (above & 0xFF00FF) * share;
    const uint32_t green = (below & 0xFF00) * (256 - share) + (above & 0xFF00) * share;
    return (redBlue >> 8 & 0xFF00FF) | (green >> 8 & 0xFF00);
}

}  // namespace

TCanvas::TCanvas(int width, int height, uint32_t color)
    : width_(std::max(width, 0)), height_(std::max(height, 0)), pixels_(size_t(width_) * size_t(height_), color),
      clip_{0, 0, width_, height_}, tileColumns_((width_ >> TileBits) + 1), tiles_(size_t(tileColumns_) * size_t((height_ >> TileBits) + 1), 1),
      anyChange_(true)
{
}

void TCanvas::Resize(int width, int height)
{
    TCanvas larger(width, height);
    larger.Copy(*this, {0, 0, width_, height_}, 0, 0);
    std::swap(width_, larger.width_);
    std::swap(height_, larger.height_);
    std::swap(tileColumns_, larger.tileColumns_);
    pixels_.swap(larger.pixels_);
    tiles_.swap(larger.tiles_);
    origin_ = {};
    clip_ = larger.clip_;
    anyChange_ = true;
}

// The raster operations are numbered so that the bits of number - 1 are their truth table.
TCanvas::TMixer TCanvas::MixerOf(TRop rop, uint32_t color)
{
    const int table = int(rop) - 1;
    const auto select = [&](int withPen, int without) {
        return ((table >> withPen & 1) ? color : 0) | ((table >> without & 1) ? ~color : 0);
    };
    const uint32_t fromBlack = select(2, 0) & 0xFFFFFF, fromWhite = select(3, 1) & 0xFFFFFF;
    return {fromBlack ^ fromWhite, fromBlack};
}

void TCanvas::SetClip(TRect clip) { clip_ = Intersection(clip, {0, 0, width_, height_}); }

void TCanvas::SetPen(uint32_t color, TRop rop, uint16_t pattern, int width)
{
    rop_ = rop;
    pattern_ = pattern;
    penWidth_ = std::max(width, 1);
    pen_ = MixerOf(rop, color);
    brush_ = MixerOf(rop, brushColor_);
}

void TCanvas::SetBrush(uint32_t color, TBrushHatch hatch)
{
    brushColor_ = color;
    hatch_ = hatch;
    brush_ = MixerOf(rop_, color);
}

// --- which parts changed -------------------------------------------------------------------------

// Corners included, inside the canvas.
void TCanvas::Mark(int x1, int y1, int x2, int y2)
{
    anyChange_ = true;
    for (int row = y1 >> TileBits; row <= y2 >> TileBits; row++)
        std::fill_n(tiles_.begin() + row * tileColumns_ + (x1 >> TileBits), (x2 >> TileBits) - (x1 >> TileBits) + 1, uint8_t(1));
}

void TCanvas::Touch(TRect box)
{
    box = Intersection(box, {0, 0, width_, height_});
    if (!box.Empty()) Mark(box.left, box.top, box.right - 1, box.bottom - 1);
}

std::vector<TRect> TCanvas::TakeChanges()
{
    std::vector<TRect> changes;
    if (!anyChange_) return changes;
    const int rows = int(tiles_.size()) / tileColumns_;
    for (int row = 0; row < rows; row++) {
        uint8_t* tiles = tiles_.data() + row * tileColumns_;
        for (int column = 0; column < tileColumns_; column++) {
            if (!tiles[column]) continue;
            const int first = column;
            while (column < tileColumns_ && tiles[column]) tiles[column++] = 0;
            const TRect box = Intersection({first << TileBits, row << TileBits, column << TileBits, (row + 1) << TileBits}, {0, 0, width_, height_});
            if (box.Empty()) continue;
            if (!changes.empty() && changes.back().left == box.left && changes.back().right == box.right && changes.back().bottom == box.top)
                changes.back().bottom = box.bottom;
            else changes.push_back(box);
        }
    }
    anyChange_ = false;
    return changes;
}

// --- pixels and rows -----------------------------------------------------------------------------

void TCanvas::Pixel(int x, int y, uint32_t color)
{
    x += origin_.x;
    y += origin_.y;
    if (!clip_.Contains(x, y)) return;
    Row(y)[x] = color;
    Mark(x, y, x, y);
}

uint32_t TCanvas::PixelAt(int x, int y) const
{
    x += origin_.x;
    y += origin_.y;
    return x >= 0 && y >= 0 && x < width_ && y < height_ ? Row(y)[x] : 0;
}

// x2 is left out, as in a Rect. Whoever calls it marks the change.
void TCanvas::Span(int x1, int x2, int y, TMixer mixer)
{
    if (y < clip_.top || y >= clip_.bottom) return;
    uint32_t* const pixels = Row(y);
    x1 = std::max(x1, clip_.left);
    x2 = std::min(x2, clip_.right);
    if (mixer.keep == 0) {
        if (x1 < x2) std::fill(pixels + x1, pixels + x2, mixer.flip);
        return;
    }
    for (int x = x1; x < x2; x++) pixels[x] = (pixels[x] & mixer.keep) ^ mixer.flip;
}

void TCanvas::BrushSpan(int x1, int x2, int y)
{
    if (hatch_ == TBrushHatch::Solid) return Span(x1, x2, y, brush_);
    if (hatch_ == TBrushHatch::Hollow || y < clip_.top || y >= clip_.bottom) return;
    const int bits = HatchRows[int(hatch_)][y & 7];
    uint32_t* const pixels = Row(y);
    for (int x = std::max(x1, clip_.left); x < std::min(x2, clip_.right); x++)
        if (bits >> (x & 7) & 1) pixels[x] = (pixels[x] & brush_.keep) ^ brush_.flip;
}

// --- lines ---------------------------------------------------------------------------------------

void TCanvas::MoveTo(int x, int y)
{
    position_ = {x, y};
    patternStep_ = 0;
}

void TCanvas::LineTo(int x, int y)
{
    const TPixel from = position_;
    position_ = {x, y};
    if (penWidth_ > 1) WideLine(from.x + origin_.x, from.y + origin_.y, x + origin_.x, y + origin_.y);
    else ThinLine(from.x + origin_.x, from.y + origin_.y, x + origin_.x, y + origin_.y);
}

void TCanvas::Line(int x1, int y1, int x2, int y2)
{
    MoveTo(x1, y1);
    LineTo(x2, y2);
}

void TCanvas::Polyline(std::span<const TPixel> points)
{
    if (points.empty()) return;
    MoveTo(points[0].x, points[0].y);
    for (const TPixel& point : points.subspan(1)) LineTo(point.x, point.y);
}

// Sets the same pixels whatever the clip rectangle is: step i along the longer side lies at
// the nearest pixel of the shorter one, and clipping only decides which steps are taken.
void TCanvas::ThinLine(int x1, int y1, int x2, int y2)
{
    const int dx = std::abs(x2 - x1), dy = std::abs(y2 - y1);
    const bool steep = dy > dx;
    const int64_t length = steep ? dy : dx, rise = steep ? dx : dy;
    const int firstStep = patternStep_;
    patternStep_ += int(length);
    if (length == 0 || clip_.Empty()) return;
    const int along = steep ? y1 : x1, across = steep ? x1 : y1;
    const int alongStep = (steep ? y2 < y1 : x2 < x1) ? -1 : 1, acrossStep = (steep ? x2 < x1 : y2 < y1) ? -1 : 1;
    const int alongLow = steep ? clip_.top : clip_.left, alongHigh = (steep ? clip_.bottom : clip_.right) - 1;
    const int acrossLow = steep ? clip_.left : clip_.top, acrossHigh = (steep ? clip_.right : clip_.bottom) - 1;

    // How many steps until the line is within the clip rectangle, and the last one that is.
    const int64_t enter = alongStep > 0 ? int64_t(alongLow) - along : int64_t(along) - alongHigh;
    const int64_t leave = alongStep > 0 ? int64_t(alongHigh) - along : int64_t(along) - alongLow;
    const int64_t rows1 = acrossStep > 0 ? int64_t(acrossLow) - across : int64_t(across) - acrossHigh;
    const int64_t rows2 = acrossStep > 0 ? int64_t(acrossHigh) - across : int64_t(across) - acrossLow;
    if (rows2 < 0) return;
    int64_t first = std::max<int64_t>(enter, 0), last = std::min(leave, length - 1);
    if (rise == 0) {
        if (rows1 > 0) return;
    } else {                                   // the row of step i is (2 i rise + length) / (2 length)
        if (rows1 > 0) first = std::max(first, ceilDivide(length * (2 * rows1 - 1), 2 * rise));
        last = std::min(last, ceilDivide(length * (2 * rows2 + 1), 2 * rise) - 1);
    }
    if (first > last) return;

    const int64_t reached = 2 * first * rise + length;
    const auto row1 = int(reached / (2 * length));
    auto error = reached % (2 * length);
    const int count = int(last - first) + 1;
    const ptrdiff_t forward = steep ? ptrdiff_t(width_) * alongStep : alongStep;
    const ptrdiff_t sideways = steep ? acrossStep : ptrdiff_t(width_) * acrossStep;
    const int a = along + int(first) * alongStep, b = across + row1 * acrossStep;
    uint32_t* at = steep ? Row(a) + b : Row(b) + a;

    MarkLine(a, b, alongStep * (count - 1), acrossStep * int((error + 2 * int64_t(count - 1) * rise) / (2 * length)), steep);
    const auto run = [&](auto put) {
        const auto full = 2 * length, part = 2 * rise;
        for (int i = count; i > 0; i--) {
            put(at);
            error += part;
            const bool over = error >= full;
            error -= over ? full : 0;
            at += forward + (over ? sideways : 0);
        }
    };
    const TMixer pen = pen_;
    if (pattern_ != 0xFFFF) {
        int step = firstStep + int(first);
        run([&](uint32_t* pixel) {
            if (pattern_ >> (15 - (step++ & 15)) & 1) *pixel = (*pixel & pen.keep) ^ pen.flip;
        });
    } else if (pen.keep == 0) {
        run([&](uint32_t* pixel) { *pixel = pen.flip; });
    } else {
        run([&](uint32_t* pixel) { *pixel = (*pixel & pen.keep) ^ pen.flip; });
    }
}

// A long slanted line marks the tiles it runs through, not its whole box.
void TCanvas::MarkLine(int along, int across, int alongLength, int acrossLength, bool steep)
{
    const int pieces = std::min(std::abs(alongLength), std::abs(acrossLength)) >> TileBits;
    for (int i = 0; i <= pieces; i++) {
        const auto part = [&](int length, int k) { return int(int64_t(length) * k / (pieces + 1)); };
        int a1 = along + part(alongLength, i), a2 = along + part(alongLength, i + 1);
        int b1 = across + part(acrossLength, i), b2 = across + part(acrossLength, i + 1);
        if (a1 > a2) std::swap(a1, a2);
        if (b1 > b2) std::swap(b1, b2);
        if (steep) Mark(b1, a1, b2, a2);
        else Mark(a1, b1, a2, b2);
    }
}

// The pen is a disc that moves from pixel to pixel, both ends included. Its rows are collected first,
// so that each pixel is drawn once.
void TCanvas::WideLine(int x1, int y1, int x2, int y2)
{
    const int size = penWidth_, before = size / 2;
    const TRect reach = Intersection({std::min(x1, x2) - before, std::min(y1, y2) - before, std::max(x1, x2) + size, std::max(y1, y2) + size}, clip_);
    if (reach.Empty()) return;
    std::vector<int> inset(size, 0);                 // pixels of the disc's box that its row leaves out on each side
    for (int i = 0; i < size; i++) {
        const float y = float(i) + 0.5f - float(size) / 2;
        inset[i] = int(std::lround(float(size) / 2 - std::sqrt(float(size * size) / 4 - y * y)));
    }
    std::vector<std::array<int, 2>> rows(reach.Height(), {reach.right, reach.left});
    const int length = std::max(std::abs(x2 - x1), std::abs(y2 - y1));
    for (int i = 0; i <= length; i++) {
        const double part = length ? double(i) / length : 0;
        const int x = int(std::lround(x1 + part * (x2 - x1))) - before, y = int(std::lround(y1 + part * (y2 - y1))) - before;
        for (int k = std::max(0, reach.top - y); k < std::min(size, reach.bottom - y); k++) {
            auto& [left, right] = rows[y + k - reach.top];
            left = std::min(left, x + inset[k]);
            right = std::max(right, x + size - inset[k]);
        }
    }
    for (int i = 0; i < reach.Height(); i++) Span(rows[i][0], rows[i][1], reach.top + i, pen_);
    Touch(reach);
}

// --- shapes --------------------------------------------------------------------------------------

void TCanvas::Rectangle(TRect box)
{
    if (box.Empty()) return;
    const TRect inside{box.left + origin_.x + 1, box.top + origin_.y + 1, box.right + origin_.x - 1, box.bottom + origin_.y - 1};
    for (int y = std::max(inside.top, clip_.top); y < std::min(inside.bottom, clip_.bottom); y++) BrushSpan(inside.left, inside.right, y);
    Touch(Intersection(inside, clip_));
    const int right = box.right - 1, bottom = box.bottom - 1;
    if (box.Width() == 1 || box.Height() == 1) return Line(box.left, box.top, box.Width() == 1 ? box.left : box.right,
        box.Width() == 1 ? box.bottom : box.top);
    MoveTo(box.left, box.top);
    LineTo(right, box.top);
    LineTo(right, bottom);
    LineTo(box.left, bottom);
    LineTo(box.left, box.top);
}

void TCanvas::Ellipse(TRect box)
{
    if (box.Empty()) return;
    box = {box.left + origin_.x, box.top + origin_.y, box.right + origin_.x, box.bottom + origin_.y};
    // The first pixel of each row whose centre lies inside; past the top and bottom there is none.
    const auto firstOfRow = [](TRect shape, int y) {
        const double a = shape.Width() / 2.0, b = shape.Height() / 2.0, v = (y + 0.5 - shape.top - b) / b;
        if (a <= 0 || b <= 0 || std::abs(v) >= 1) return shape.left + (shape.Width() + 1) / 2;
        return shape.left + int(std::ceil(a - a * std::sqrt(1 - v * v) - 0.5));
    };
    const int wide = penWidth_ - 1;
    const TRect outer{box.left - wide / 2, box.top - wide / 2, box.right + wide / 2, box.bottom + wide / 2};
    const TRect inner{outer.left + wide, outer.top + wide, outer.right - wide, outer.bottom - wide};
    for (int y = std::max(outer.top, clip_.top); y < std::min(outer.bottom, clip_.bottom); y++) {
        const int left = firstOfRow(outer, y), right = outer.left + outer.right - left;
        int inside = firstOfRow(inner, y);
        if (wide == 0) {                       // the edge reaches to where the next row outwards begins
            const int next = firstOfRow(outer, 2 * y + 1 < outer.top + outer.bottom ? y - 1 : y + 1);
            inside = std::max(left + 1, next);
        }
        const int beyond = std::max(outer.left + outer.right - inside, inside);
        if (inside >= beyond) { Span(left, right, y, pen_); continue; }
        Span(left, inside, y, pen_);
        BrushSpan(inside, beyond, y);
        Span(beyond, right, y, pen_);
    }
    Touch(Intersection(outer, clip_));
}

void TCanvas::Polygon(std::span<const TPixel> points)
{
    if (points.size() < 2) return;
    if (hatch_ != TBrushHatch::Hollow) FillPolygon(points);
    Polyline(points);
    if (points.front() != points.back()) LineTo(points.front().x, points.front().y);
}

void TCanvas::FillPolygon(std::span<const TPixel> points)
{
    TRect reach = clip_;
    const auto [lowest, highest] = std::ranges::minmax(points, {}, &TPixel::y);
    reach.top = std::max(reach.top, lowest.y + origin_.y);
    reach.bottom = std::min(reach.bottom, highest.y + origin_.y);
    if (reach.Empty()) return;

    // Where the edges cross the middle of each row, sorted by row.
    struct Crossing { int y, x; };
    std::vector<Crossing> crossings;
    for (size_t i = 0; i < points.size(); i++) {
        TPixel a = points[i], b = points[(i + 1) % points.size()];
        if (a.y == b.y) continue;
        if (a.y > b.y) std::swap(a, b);
        const double slope = double(b.x - a.x) / (b.y - a.y);
        for (int y = std::max(a.y + origin_.y, reach.top); y < std::min(b.y + origin_.y, reach.bottom); y++) {
            const double x = a.x + origin_.x + (y + 0.5 - a.y - origin_.y) * slope;
            crossings.push_back({y, int(std::ceil(std::clamp(x, double(reach.left), double(reach.right)) - 0.5))});
        }
    }
    std::ranges::sort(crossings, [](const Crossing& a, const Crossing& b) { return a.y != b.y ? a.y < b.y : a.x < b.x; });
    for (size_t i = 0; i + 1 < crossings.size(); i += 2) BrushSpan(crossings[i].x, crossings[i + 1].x, crossings[i].y);
    Touch(reach);
}

void TCanvas::Fill(TRect box, uint32_t color)
{
    box = Intersection({box.left + origin_.x, box.top + origin_.y, box.right + origin_.x, box.bottom + origin_.y}, clip_);
    for (int y = box.top; y < box.bottom; y++) std::fill(Row(y) + box.left, Row(y) + std::max(box.left, box.right), color);
    Touch(box);
}

void TCanvas::Blend(TRect box, uint32_t color, int alpha)
{
    box = Intersection({box.left + origin_.x, box.top + origin_.y, box.right + origin_.x, box.bottom + origin_.y}, clip_);
    for (int y = box.top; y < box.bottom; y++)
        for (int x = box.left; x < box.right; x++) Row(y)[x] = mixed(Row(y)[x], color, alpha);
    Touch(box);
}

// --- pictures and texts --------------------------------------------------------------------------

void TCanvas::Copy(const TCanvas& from, TRect part, int x, int y, TRop rop)
{
    const int shiftX = x + origin_.x - part.left, shiftY = y + origin_.y - part.top;
    part = Intersection(part, {0, 0, from.width_, from.height_});
    const TRect to = Intersection({part.left + shiftX, part.top + shiftY, part.right + shiftX, part.bottom + shiftY}, clip_);
    if (to.Empty()) return;
    for (int i = 0; i < to.Height(); i++) {
        const int line = shiftY > 0 ? to.bottom - 1 - i : to.top + i;       // a canvas may be moved within itself
        const uint32_t* source = from.Row(line - shiftY) + to.left - shiftX;
        uint32_t* target = Row(line) + to.left;
        if (rop == TRop::Copy) {
            std::memmove(target, source, size_t(to.Width()) * sizeof(uint32_t));
            continue;
        }
        for (int k = 0; k < to.Width(); k++) {
            const TMixer mixer = MixerOf(rop, source[k]);
            target[k] = (target[k] & mixer.keep) ^ mixer.flip;
        }
    }
    Touch(to);
}

void TCanvas::Stretch(const TCanvas& from, TRect part, TRect to)
{
    part = Intersection(part, {0, 0, from.width_, from.height_});
    to = {to.left + origin_.x, to.top + origin_.y, to.right + origin_.x, to.bottom + origin_.y};
    const TRect seen = Intersection(to, clip_);
    if (part.Empty() || seen.Empty()) return;
    // The pixels of the source that fall into one of ours: at least one.
    const auto covered = [](int first, int length, int i, int parts) {
        const int start = first + int(int64_t(length) * i / parts), end = first + int(int64_t(length) * (i + 1) / parts);
        return std::pair{start, std::max(end, start + 1)};
    };
    for (int y = seen.top; y < seen.bottom; y++) {
        const auto [top, bottom] = covered(part.top, part.Height(), y - to.top, to.Height());
        for (int x = seen.left; x < seen.right; x++) {
            const auto [left, right] = covered(part.left, part.Width(), x - to.left, to.Width());
            uint64_t red = 0, green = 0, blue = 0;
            for (int v = top; v < bottom; v++)
                for (const uint32_t pixel : std::span(from.Row(v) + left, right - left)) {
                    red += pixel >> 16 & 255;
                    green += pixel >> 8 & 255;
                    blue += pixel & 255;
                }
            const auto count = uint64_t(bottom - top) * uint64_t(right - left);
            Row(y)[x] = uint32_t((red + count / 2) / count << 16 | (green + count / 2) / count << 8 | (blue + count / 2) / count);
        }
    }
    Touch(seen);
}

void TCanvas::Text(const TFont& font, int x, int y, std::string_view text, uint32_t color, TRop rop)
{
    float penX = float(x + origin_.x) + font.baseX, penY = float(y + origin_.y) + font.baseY;
    const TMixer mixer = MixerOf(rop, color);
    for (const char character : text) {
        const TFont::TGlyph& glyph = font.glyphs[uint8_t(character)];
        const int left = int(std::lround(penX)) + glyph.left, top = int(std::lround(penY)) + glyph.top;
        const TRect seen = Intersection({left, top, left + glyph.width, top + glyph.height}, clip_);
        for (int line = seen.top; line < seen.bottom; line++) {
            const uint8_t* mask = font.masks.data() + glyph.mask + (line - top) * glyph.width - left;
            uint32_t* const pixels = Row(line);
            for (int column = seen.left; column < seen.right; column++) {
                const int cover = mask[column];
                if (rop == TRop::Copy) pixels[column] = mixed(pixels[column], color, cover);
                else if (cover >= 128) pixels[column] = (pixels[column] & mixer.keep) ^ mixer.flip;
            }
        }
        Touch(seen);
        penX += glyph.advanceX;
        penY += glyph.advanceY;
    }
}
