#include "store/frame_and_tracks.h"

#include <algorithm>
#include <cmath>

#include "services/drawing_state.h"
#include "services/file_handles.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/clipping.h"
#include "store/file_contents.h"
#include "store/plane_geometry.h"
#include "store/tool_table.h"
#include "ui/drawing.h"
#include "ui/soft_cursor.h"
#include "ui/vector_painter.h"
#include "ui/widgets/fields.h"
#include "ui/work_area.h"
#include "ui/world_view.h"

constinit bool TrackAsPointMarks = false;

std::string FrameFileName()
{
    return (DisplayFlags & DisplayFrameFile) && VectorRecordCount(WorkFrameFile) > 3 ? std::string(WorkFrameFile) : "";
}

void XorWorldBox(const TExtentsRecord& box, int color)
{
    if (box.min.x < ViewMinX || box.max.x > ViewMaxX || box.min.y < ViewMinY || box.max.y > ViewMaxY) return;
    HideSoftCursor();
    SetDrawMode(XorMode, color);
    const auto left = WorldToScreenX(box.min.x), right = WorldToScreenX(box.max.x) + 1;
    for (int y = WorldToScreenY(box.max.y); y <= WorldToScreenY(box.min.y); y++) DrawLine(left, y, right, y);
}

// --- one track ---

TToolTrack::TToolTrack(bool inWorkArea_) : inWorkArea(inWorkArea_), height(inWorkArea_ ? WorkBottom - WorkTop : ScreenMaxY - TopBarHeight)
{
    const float margin = 100 / ScaleX;        // wide tools reach into the view from outside
    window = {{KindBoxMin, ViewMinX - margin, ViewMinY - margin}, {KindBoxMax, ViewMaxX + margin, ViewMaxY + margin}};
    HideSoftCursor();
    if (inWorkArea) SetWorkAreaViewport();
}

TToolTrack::~TToolTrack()
{
    if (inWorkArea) ResetViewport();
}

void TToolTrack::moveTo(const TVectorRecord& point)
{
    last = point;
    lifted = true;
}

void TToolTrack::circle(double radius) const
{
    if (radius < 0.5) return;
    const auto at = [](double v) { return int(std::lround(v)); };
    DrawEllipse(at(pixelX - radius), at(pixelY - radius), at(pixelX + radius), at(pixelY + radius));
}

// Between the two lines that touch the circle at the last pixel and the one at this.
void TToolTrack::band(double x, double y, double startRadius, double endRadius) const
{
    const double length = std::hypot(x - pixelX, y - pixelY);
    if (length <= std::abs(endRadius - startRadius)) return;          // one circle covers the other
    const double dx = (x - pixelX) / length, dy = (y - pixelY) / length;
    const double along = (startRadius - endRadius) / length, across = std::sqrt(1 - along * along);
    const auto touch = [&](double px, double py, double radius, int side) {
        return TPixel{int(std::lround(px + radius * (dx * along - side * dy * across))), int(std::lround(py + radius * (dy * along + side * dx * across)))};
    };
    const TPixel corners[] = {touch(pixelX, pixelY, startRadius, 1), touch(x, y, endRadius, 1),
                             touch(x, y, endRadius, -1), touch(pixelX, pixelY, startRadius, -1)};
    ScreenPolygon(corners);
}

void TToolTrack::lineTo(const TVectorRecord& point, float startRadius, float endRadius)
{
    TClipPoint from{last.x, last.y, startRadius}, to{point.x, point.y, endRadius};
    last = point;
    if (!ClipToBox(from, to, window)) {
        lifted = true;
        return;
    }
    const auto pixelsX = [](double x) { return (x - ViewMinX) * ScaleX; };
    const auto pixelsY = [this](double y) { return height - (y - ViewMinY) * ScaleY; };
    if (lifted || std::hypot(pixelsX(from.x) - pixelX, pixelsY(from.y) - pixelY) > 1) {        // it comes back into the window
        pixelX = pixelsX(from.x), pixelY = pixelsY(from.y);
        circle(from.z);
        lifted = false;
    }
    const double x = pixelsX(to.x), y = pixelsY(to.y);
    if (from.z == 0 && to.z == 0) {
        const int x1 = int(std::lround(pixelX)), y1 = int(std::lround(pixelY)), x2 = int(std::lround(x)), y2 = int(std::lround(y));
        DrawLine(x1, y1, x1 == x2 && y1 == y2 ? x2 + 1 : x2, y2);
    } else {
        band(x, y, from.z, to.z);
    }
    pixelX = x, pixelY = y;
    circle(to.z);
}

void DrawToolTrack(const TVectorArray& records, int color, bool workArea, float radius)
{
    constexpr size_t recordsBetweenLooks = 5000;
    TToolTrack track(workArea);
    SetDrawMode(CopyMode, color);
    SetFillStyle(1, color);
    for (size_t i = 0; i < records.size(); i++) {
        const auto& r = records[i];
        if (i % recordsBetweenLooks == 0 && EscPressedUnclipped()) return;
        if (r.kind == KindContour || r.kind == KindPenUp || StartsGroupShape(r)) track.moveTo(r);
        else if (r.kind == KindPoint || r.kind == KindLine) track.lineTo(r, radius * ScaleX, radius * ScaleX);
    }
}

// --- a file of paths, each with its own tool ---

namespace {

class TTrackPainter {
public:
    TTrackPainter(int flags_, int rasterOperation, const TToolRecord& tool_, int color_) : flags(flags_), tool(tool_), color(color_)
    {
        SetROP(rasterOperation);
        applyColor();
        pathWidth = lastWidth = widthAt(tool.FEt);
    }
    void draw(const TVectorRecord& r);

private:
    void applyColor() const
    {
        SetPenColor(flags & TrackInColor12 ? 12 : std::abs(color));
        SetFillStyle(1, std::abs(color));
    }
    float widthAt(float depth)
    {
        if (flags & TrackPlainWidth) return tool.FrS * ScaleX;
        tool.FEt = depth;
        return CuttingRadius(tool) * ScaleX;
    }
    void takeColor(int index)
    {
        if (color > 0) color = index;
        applyColor();
    }
    void pointOrLine(const TVectorRecord& r, float startWidth, float endWidth)
    {
        const bool hasOwnWidth = r.kind == KindLine && endWidth > 0;       // which is a raster's tone
        if (!TrackAsPointMarks || hasOwnWidth) return track.lineTo(r, startWidth, endWidth);
        const int x = WorldToScreenX(r.x) - WorkLeft, y = WorldToScreenY(r.y) - WorkTop;
        DrawRect(x, y, x + 1, y + 1);
    }

    int flags;
    TToolRecord tool;
    int color;
    TToolTrack track;
    float pathWidth = 0, lastWidth = 0, pathDepth = 0;
};

void TTrackPainter::draw(const TVectorRecord& r)
{
    const bool headsCount = !(flags & TrackIgnoresPathHeads);
    const int lowFlags = flags & TrackPlainWidth;
    const bool flatLine = r.kind == KindLine && lowFlags == TrackDeepLinesFlat && r.z >= pathDepth && lastWidth > 0.5f;
    if (StartsGroupShape(r) || r.kind == KindContour || r.kind == KindPenUp) {
        lastWidth = 0;
        track.moveTo(r);
    } else if (r.kind == KindPoint || flatLine) {
        pointOrLine(r, pathWidth, pathWidth);
    } else if (r.kind == KindLine && lowFlags == 0 && (r.z >= 0 || lastWidth > 0.5f)) {
        const float width = widthAt(r.z);
        pointOrLine(r, lastWidth, width);
        lastWidth = width;
    } else if (r.kind == KindLine) {
        track.moveTo(r);
    } else if (r.kind == KindLayer && r.x >= 0 && r.x < LayerCount) {
        takeColor(LayerColor(int(std::lround(r.x))));
    } else if (r.kind == KindToolShape && headsCount) {
        tool.SnR = r.x, tool.FrS = r.y, tool.FWi = r.z;
    } else if (r.kind == KindToolCorner && headsCount) {
        tool.FrK = r.x;
        takeColor(ColorIndexOfRecord(r));
    } else if (r.kind == KindToolDepths && headsCount) {
        pathDepth = std::max(r.y - 0.001f, 0.0f);
        pathWidth = widthAt(r.y);
    }
}

}  // namespace

void DrawVectorArrayWithTool(const TVectorArray& records, int flags, int rasterOperation, TToolRecord tool, int color)
{
    if (records.size() < 2) return;
    TTrackPainter painter(flags, rasterOperation, tool, color);
    for (size_t i = 0; i < records.size(); i++) {
        painter.draw(records[i]);
        if (i % 128 == 127 && EscPressedUnclipped()) return;
    }
}

void DrawMillingTrack(std::string_view name, int flags, int color)
{
    if (!FileThere(name)) return;
    const TToolRecord plainTool{.Off = 0.5f, .FrS = 0.1f};
    DrawVectorArrayWithTool(ReadVectorFile(name), flags, CopyMode, flags & TrackWithLayerTool ? ReadToolRecord(CurrentLayer) : plainTool, color);
}
