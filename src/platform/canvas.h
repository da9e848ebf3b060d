// Pixels to draw on: the screen, a bitmap or a page for the printer. Colours are 0xRRGGBB.
// A Rect ends before its right and bottom edge. Points count from the origin, the clip rectangle
// from the canvas's own corner. Whatever is drawn twice with Rop::Xor is gone again.
#pragma once
#include <algorithm>
#include <cstdint>
#include <span>
#include <string_view>
#include <vector>

struct TPixel {
    int x = 0, y = 0;
    bool operator==(const TPixel&) const = default;
};

struct TRect {
    int left = 0, top = 0, right = 0, bottom = 0;
    int Width() const { return right - left; }
    int Height() const { return bottom - top; }
    bool Empty() const { return right <= left || bottom <= top; }
    bool Contains(int x, int y) const { return x >= left && x < right && y >= top && y < bottom; }
    bool operator==(const TRect&) const = default;
};
inline TRect Intersection(TRect a, TRect b)
{
    return {std::max(a.left, b.left), std::max(a.top, b.top), std::min(a.right, b.right), std::min(a.bottom, b.bottom)};
}

// What a drawn pixel P makes of the pixel D below it. Other modules keep these numbers.
enum class TRop : uint8_t {
    Black = 1, NotMerge, MaskNot, NotCopy, MaskPenNot, Invert, Xor, NotMask,
    Mask, NotXor, Nop, MergeNot, Copy, MergePenNot, Merge, White,
};

enum class TBrushHatch : uint8_t { Solid, Hollow, Horizontal, Vertical, ForwardDiagonal, BackwardDiagonal, Cross, DiagonalCross };

class TFont;

class TCanvas {
public:
    TCanvas() = default;
    TCanvas(int width, int height, uint32_t color = 0xFFFFFF);
    void Resize(int width, int height);                        // keeps what fits, pen and brush; the clip rectangle is all of it
    int Width() const { return width_; }
    int Height() const { return height_; }
    bool Empty() const { return pixels_.empty(); }
    uint32_t* Row(int y) { return pixels_.data() + size_t(y) * size_t(width_); }               // whoever writes here calls Touch()
    const uint32_t* Row(int y) const { return pixels_.data() + size_t(y) * size_t(width_); }

    void SetOrigin(int x, int y) { origin_ = {x, y}; }         // where point (0, 0) lies from now on
    void SetClip(TRect clip);                                   // cut to the canvas
    TPixel Origin() const { return origin_; }
    TRect Clip() const { return clip_; }

    // The pattern's highest bit is the first pixel of a line; 0 bits are left out.
    void SetPen(uint32_t color, TRop rop = TRop::Copy, uint16_t pattern = 0xFFFF, int width = 1);
    void SetBrush(uint32_t color, TBrushHatch hatch = TBrushHatch::Solid);

    void Pixel(int x, int y, uint32_t color);                 // always copied
    uint32_t PixelAt(int x, int y) const;                      // 0 outside the canvas
    // The end pixel is left out, so that joined lines don't draw it twice. The pattern runs on until the next MoveTo.
    void MoveTo(int x, int y);
    void LineTo(int x, int y);
    TPixel Position() const { return position_; }
    void Line(int x1, int y1, int x2, int y2);
    void Polyline(std::span<const TPixel> points);
    void Rectangle(TRect box);                                  // edge with the pen, inside with the brush
    void Ellipse(TRect box);
    void Polygon(std::span<const TPixel> points);               // closes itself; inside is where a ray crosses an odd number of edges
    void Fill(TRect box, uint32_t color);                      // always copied, without an edge
    void Blend(TRect box, uint32_t color, int alpha);          // 0 leaves the picture, 255 covers it

    void Copy(const TCanvas& from, TRect part, int x, int y, TRop rop = TRop::Copy);
    void Stretch(const TCanvas& from, TRect part, TRect to);      // smaller ones are averaged, larger ones repeat pixels
    // The top left corner of the text's line box is at x, y.
    void Text(const TFont& font, int x, int y, std::string_view text, uint32_t color, TRop rop = TRop::Copy);

    // Which parts changed since the last call, in tiles; the window paints only those.
    void Touch(TRect box);                                      // in the canvas's own pixels
    std::vector<TRect> TakeChanges();
    bool Changed() const { return anyChange_; }

private:
    struct TMixer { uint32_t keep, flip; };                     // every raster operation: p = (p & keep) ^ flip
    static TMixer MixerOf(TRop rop, uint32_t color);

    void ThinLine(int x1, int y1, int x2, int y2);
    void WideLine(int x1, int y1, int x2, int y2);
    void MarkLine(int along, int across, int alongLength, int acrossLength, bool steep);
    void FillPolygon(std::span<const TPixel> points);
    void Span(int x1, int x2, int y, TMixer mixer);
    void BrushSpan(int x1, int x2, int y);
    void Mark(int x1, int y1, int x2, int y2);

    int width_ = 0, height_ = 0;
    std::vector<uint32_t> pixels_;
    TPixel origin_, position_;
    TRect clip_;
    uint32_t brushColor_ = 0xFFFFFF;
    TRop rop_ = TRop::Copy;
    TBrushHatch hatch_ = TBrushHatch::Solid;
    uint16_t pattern_ = 0xFFFF;
    int penWidth_ = 1, patternStep_ = 0;
    TMixer pen_{0, 0}, brush_{0, 0xFFFFFF};
    int tileColumns_ = 0;
    std::vector<uint8_t> tiles_;
    bool anyChange_ = false;
};
