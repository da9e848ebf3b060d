#include "text/signs/layout_previews.h"

#include <algorithm>

#include "services/number_format.h"
#include "text/text_layout.h"
#include "ui/drawing.h"
#include "ui/vector_painter.h"
#include "ui/work_area.h"
#include "ui/world_view.h"

namespace {

constexpr int BoxColor = 3, SignColor = 4;

// Whatever is drawn meanwhile stays in the work area.
class TInWorkArea {
public:
    TInWorkArea() { IntersectClip(WorkLeft, WorkTop, WorkRight, WorkBottom); }
    ~TInWorkArea() { SetViewport(before); }
    TInWorkArea(const TInWorkArea&) = delete;
private:
    const TViewport before = CurrentViewport();
};

void DrawMargin(float x1, float y1, float x2, float y2)
{
    constexpr int tick = 3;
    const float length = x2 - x1 + y2 - y1;
    if (length <= 0) return;
    const TInWorkArea clipped;
    const TPixel a = WorldToScreen(x1, y1), b = WorldToScreen(x2, y2);
    const bool upright = x1 == x2;
    const auto text = RealToText(2, 2, length);
    SetDrawMode(CopyMode, ColorBlack);
    DrawLine(a.x, a.y, b.x, b.y);
    for (const TPixel end : {a, b}) DrawLine(end.x - tick * upright, end.y - tick * !upright, end.x + tick * upright, end.y + tick * !upright);
    DrawTextDialogFont(upright ? a.x + 5 : (a.x + b.x - TextWidthDialogFont(text)) / 2, upright ? (a.y + b.y) / 2 - 5 : a.y - 15, text);
}

}  // namespace

TExtentsRecord SignBox(float width, float height, float left, float bottom)
{
    return {{KindBoxMin, left, bottom}, {KindBoxMax, left + width, bottom + height}};
}

void FillWorldBox(const TExtentsRecord& box, TColor fill, int outline)
{
    const TInWorkArea clipped;
    const TPixel low = WorldToScreen(box.min.x, box.min.y), high = WorldToScreen(box.max.x, box.max.y);
    FillRectRGB(low.x, high.y, high.x, low.y, fill);
    SetDrawMode(CopyMode, outline);
    DrawWorldRect(box);
}

void DrawNumberedBox(const TLayoutBox& box, int number, TColor fill)
{
    constexpr int lowestLabelled = 12, lowestWithLargeMark = 22, largeMark = 9, smallMark = 14, sizeIndent = 48;
    if (box.width <= 0 || box.height <= 0) return;
    FillWorldBox(SignBox(box.width, box.height, box.left, box.bottom), fill, BoxColor);
    const float pixelsHigh = box.height * ScaleY, pixelsWide = box.width * ScaleX;
    if (pixelsHigh <= lowestLabelled) return;
    const float share = box.alignment == 'L' ? 0 : box.alignment == 'R' ? 1 : 0.5f;
    if (box.alignment) DrawPointMarker(pixelsHigh > lowestWithLargeMark ? largeMark : smallMark, box.left + share * box.width, box.bottom);

    const TInWorkArea clipped;
    const TPixel corner = WorldToScreen(box.left, box.bottom + box.height);
    const auto label = '<' + ZeroPaddedLongText(number, 3) + '>', size = RealToText(0, 3, box.width) + " x " + RealToText(0, 3, box.height);
    SetPenColor(ColorBlack);
    if (float(TextWidthDialogFont(label)) < pixelsWide) DrawTextDialogFont(corner.x + 2, corner.y + 3, label);
    if (float(sizeIndent + TextWidthDialogFont(size)) < pixelsWide) DrawTextDialogFont(corner.x + sizeIndent, corner.y + 3, size);
}

void DrawLayoutPreview(const TSignLayout& layout)
{
    const auto [width, height, left, bottom, right, top] = layout.Size;
    ClearWorkArea();
    FillWorldBox(SignBox(width, height), SignPreviewColor, SignColor);
    int number = 0;
    for (const auto& box : LayoutBoxes(layout)) DrawNumberedBox(box, ++number, RgbColor(255, 210, 210));
    DrawMargin(0, height / 2, left, height / 2);
    DrawMargin(width - right, height / 2, width, height / 2);
    DrawMargin(width / 2, 0, width / 2, bottom);
    DrawMargin(width / 2, height - top, width / 2, height);
}

void DrawTextLineBoxes()
{
    auto store = ReadTextStore();
    int number = 0;
    for (auto& [line, oldFrame] : store.lines) {
        const auto frame = LayoutTextLine(store.header, line);
        const auto low = frame.corners[0], high = frame.corners[2];
        const auto alignment = char((line.alignment & AlignColumn) | AlignBaseLine);
        const auto [left, right] = std::minmax({low.x, high.x});      // a mirrored text begins at the right
        DrawNumberedBox({left, low.y, right - left, high.y - low.y, alignment}, ++number, RgbColor(240, 235, 235));
    }
}
