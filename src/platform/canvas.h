// Pixels to draw on: the screen, a bitmap or a page for the printer. Colours are 0xRRGGBB.
// A Rect ends before its right and bottom edge. Points count from the origin, the clip rectangle
// from the canvas's own corner. Whatever is drawn twice with Rop::Xor is gone again.
#pragma once
#include <algorithm>
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

struct Point {
    int x = 0, y = 0;
    bool operator==(const Point&) const = default;
};

struct Rect {
    int left = 0, top = 0, right = 0, bottom = 0;
    int width() const { return right - left; }
    int height() const { return bottom - top; }
    bool empty() const { return right <= left || bottom <= top; }
    bool contains(int x, int y) const { return x >= left && x < right && y >= top && y < bottom; }
    bool operator==(const Rect&) const = default;
};
inline Rect intersection(Rect a, Rect b)
{
    return {std::max(a.left, b.left), std::max(a.top, b.top), std::min(a.right, b.right), std::min(a.bottom, b.bottom)};
}

// What a drawn pixel P makes of the pixel D below it. Other modules keep these numbers.
enum class Rop : uint8_t {
    Black = 1, NotMerge, MaskNot, NotCopy, MaskPenNot, Invert, Xor, NotMask,
    Mask, NotXor, Nop, MergeNot, Copy, MergePenNot, Merge, White,
};

enum class Hatch : uint8_t { Solid, Hollow, Horizontal, Vertical, ForwardDiagonal, BackwardDiagonal, Cross, DiagonalCross };

class Font;

class Canvas {
public:
    Canvas() = default;
    Canvas(int width, int height, uint32_t colour = 0xFFFFFF);
    int width() const { return width_; }
    int height() const { return height_; }
    bool empty() const { return pixels_.empty(); }
    uint32_t* row(int y) { return pixels_.data() + size_t(y) * size_t(width_); }               // whoever writes here calls touch()
    const uint32_t* row(int y) const { return pixels_.data() + size_t(y) * size_t(width_); }

    void setOrigin(int x, int y) { origin_ = {x, y}; }         // where point (0, 0) lies from now on
    void setClip(Rect clip);                                   // cut to the canvas
    Point origin() const { return origin_; }
    Rect clip() const { return clip_; }

    // The pattern's highest bit is the first pixel of a line; 0 bits are left out.
    void setPen(uint32_t colour, Rop rop = Rop::Copy, uint16_t pattern = 0xFFFF, int width = 1);
    void setBrush(uint32_t colour, Hatch hatch = Hatch::Solid);

    void pixel(int x, int y, uint32_t colour);                 // always copied
    uint32_t pixelAt(int x, int y) const;                      // 0 outside the canvas
    void line(int x1, int y1, int x2, int y2);                 // end pixel left out, so that lines join without drawing it twice
    void polyline(std::span<const Point> points);
    void rectangle(Rect box);                                  // edge with the pen, inside with the brush
    void ellipse(Rect box);
    void polygon(std::span<const Point> points);               // closes itself; inside is where a ray crosses an odd number of edges
    void fill(Rect box, uint32_t colour);                      // always copied, without an edge
    void blend(Rect box, uint32_t colour, int alpha);          // 0 leaves the picture, 255 covers it

    void copy(const Canvas& from, Rect part, int x, int y, Rop rop = Rop::Copy);
    void stretch(const Canvas& from, Rect part, Rect to);      // smaller ones are averaged, larger ones repeat pixels
    // The top left corner of the text's line box is at x, y.
    void text(const Font& font, int x, int y, std::string_view text, uint32_t colour, Rop rop = Rop::Copy);

    // Which parts changed since the last call, in tiles; the window paints only those.
    void touch(Rect box);                                      // in the canvas's own pixels
    std::vector<Rect> takeChanges();
    bool changed() const { return anyChange_; }

private:
    struct Mixer { uint32_t keep, flip; };                     // every raster operation: p = (p & keep) ^ flip
    static Mixer mixerOf(Rop rop, uint32_t colour);

    void line1(int x1, int y1, int x2, int y2);
    void wideLine(int x1, int y1, int x2, int y2);
    void span(int x1, int x2, int y, Mixer mixer);
    void brushSpan(int x1, int x2, int y);
    void mark(int x1, int y1, int x2, int y2);

    int width_ = 0, height_ = 0;
    std::vector<uint32_t> pixels_;
    Point origin_;
    Rect clip_;
    uint32_t penColour_ = 0, brushColour_ = 0xFFFFFF;
    Rop rop_ = Rop::Copy;
    Hatch hatch_ = Hatch::Solid;
    uint16_t pattern_ = 0xFFFF;
    int penWidth_ = 1, patternStep_ = 0;
    Mixer pen_{0, 0}, brush_{0, 0xFFFFFF};
    int tileColumns_ = 0;
    std::vector<uint8_t> tiles_;
    bool anyChange_ = false;
};
