#include "text/block_view.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "platform/clock.h"
#include "store/extents.h"
#include "store/redraw.h"
#include "text/text_blocks.h"
#include "text/text_layout.h"
#include "ui/drawing.h"
#include "ui/soft_cursor.h"
#include "ui/vector_painter.h"
#include "ui/widgets/status_line.h"
#include "ui/world_view.h"

namespace {

constexpr TTextBlock NoLines{0, 0};

bool Same(const TTextBlock& a, const TTextBlock& b) { return a.first == b.first && a.last == b.last; }

void DrawOutline(const TVectorArray& outline)
{
    SetDrawMode(XorMode, XorColorIndex);
    SetLineStyle(4, DottedLine, 1);
    for (const auto& r : outline) r.kind == KindContour ? WorldMoveTo(r.x, r.y) : WorldLineTo(r.x, r.y);
    SetLineStyle(0, SolidLine, 1);
    SetCopyMode();
}

}  // namespace

TBlockView::~TBlockView() { TextLinesInWork = NoLines; }

bool TBlockView::Load()
{
    const auto store = ReadTextStore();
    const auto block = FindTextBlock(CurrentTextLineNumber, TextBlockMode);
    const int last = std::min(block.last, int(store.lines.size()));
    settings = store.header;
    lines.assign(store.lines.begin() + std::min(block.first - 1, last), store.lines.begin() + last);
    for (auto& slot : lines) slot.frame = LayoutTextLine(settings, slot.line);
    return Same(block, std::exchange(TextLinesInWork, block));
}

void TBlockView::Show()
{
    if (!Load() || behind.Width() == 0) RedrawAround();
    else ShowMoved(0, 0);
}

void TBlockView::ShowAll()
{
    Load();
    RedrawAround();
}

// The view without the block, which the overlay then puts on top.
void TBlockView::RedrawAround()
{
    const bool first = behind.Width() == 0;
    if (first) overlay.Add([this] { DrawAgain(); });
    RedrawInMode(ModeDrawing);
}

// After a redraw: what is there now lies behind the block.
void TBlockView::DrawAgain()
{
    HideSoftCursor();
    behind = SaveScreenRect(WorkLeft, WorkTop, WorkRight, WorkBottom);
    Draw();
}

void TBlockView::ShowMoved(float dx, float dy)
{
    const auto moved = [=](auto& place, float sign) { place.x += sign * dx, place.y += sign * dy; };
    const auto moveAll = [&](float sign) {
        for (auto& [line, frame] : lines) {
            moved(line, sign);
            for (auto& corner : frame.corners) moved(corner, sign);
        }
    };
    HideSoftCursor();
    DrawBitmapAt(WorkLeft, WorkTop, behind);
    moveAll(1);
    Draw();
    moveAll(-1);
}

void TBlockView::Draw()
{
    DrawFrame();                              // first: strokes may lie on it
    for (const auto& [line, frame] : lines) {
        SetDrawMode(CopyMode, LayerColor(line.layer));
        DrawTextLineVectors(settings, line, frame);
    }
    caretShown = false;
    blinked = TickCount();
    FlipCaret();
}

void TBlockView::DrawFrame() const
{
    if (lines.empty()) return;
    if (lines.size() == 1) return DrawOutline(TextFrameOutline(lines[0].frame));
    TExtents3D box;
    for (const auto& slot : lines)
        for (const auto& corner : slot.frame.corners) WidenExtentsXY(box, {KindPoint, corner.x, corner.y, 0});
    const auto& [min, max] = box;
    DrawOutline({{KindContour, min.x, min.y}, {KindPoint, max.x, min.y}, {KindPoint, max.x, max.y}, {KindPoint, min.x, max.y}, {KindPoint, min.x, min.y}});
}

void TBlockView::PlaceCaret(int character)
{
    HideSoftCursor();
    if (caretShown) FlipCaret();
    caret = character;
    blinked = TickCount();
    FlipCaret();
}

void TBlockView::Blink()
{
    constexpr int interval = 50;              // hundredths of a second
    if (caret >= 0 && HundredthsElapsed(blinked, interval)) FlipCaret();
}

// Two pixels wide, with a bar at each end.
void TBlockView::FlipCaret()
{
    const auto current = size_t(CurrentTextLineNumber - TextLinesInWork.first);
    if (caret < 0 || current >= lines.size()) return;
    HideSoftCursor();
    caretShown = !caretShown;
    const auto& [line, frame] = lines[current];
    const auto [bottom, top] = CaretInLine(settings, line, frame, caret);
    const auto low = WorldToScreen(bottom.x, bottom.y), high = WorldToScreen(top.x, top.y);
    const double length = std::max(std::hypot(high.x - low.x, high.y - low.y), 1.0);
    const double across = (high.y - low.y) / length, along = -(high.x - low.x) / length;
    constexpr int bar = 4;
    const int barX = int(std::lround(across * bar)), barY = int(std::lround(along * bar));
    const int nextX = std::abs(across) >= std::abs(along) ? 1 : 0, nextY = 1 - nextX;
    const auto viewport = CurrentViewport();
    IntersectClip(WorkLeft, WorkTop, WorkRight, WorkBottom);
    SetDrawMode(XorMode, XorColorIndex);
    DrawLine(low.x, low.y, high.x, high.y);
    DrawLine(low.x + nextX, low.y + nextY, high.x + nextX, high.y + nextY);
    for (const auto& end : {low, high}) DrawLine(end.x - barX, end.y - barY, end.x + barX, end.y + barY);
    SetCopyMode();
    SetViewport(viewport);
}

int TBlockView::CharacterNear(const TVectorRecord2D& point) const
{
    const auto current = size_t(CurrentTextLineNumber - TextLinesInWork.first);
    if (current >= lines.size()) return 0;
    const auto& [line, frame] = lines[current];
    int nearest = 0;
    double least = 1e9;
    for (int i = 0; i <= int(line.text.size()); i++) {
        const auto [bottom, top] = CaretInLine(settings, line, frame, i);
        const double distance = std::hypot((bottom.x + top.x) / 2 - point.x, (bottom.y + top.y) / 2 - point.y);
        if (distance >= least) continue;
        least = distance;
        nearest = i;
    }
    return nearest;
}
