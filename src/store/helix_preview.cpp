#include "store/helix_preview.h"

#include <algorithm>
#include <cmath>

#include "services/vector_arrays.h"
#include "store/extents.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "ui/drawing.h"
#include "ui/vector_painter.h"
#include "ui/widgets/fields.h"
#include "ui/world_view.h"

// --- helices -------------------------------------------------------------------------------------

namespace {

constexpr size_t MostHelixPoints = 1'000'000;

class THelixPath {
public:
    THelixPath(TVectorArray& out, const THelix& shape) : records(out), first(out.size()), helix(shape) { SetDrawMode(CopyMode, CurrentLayerColor()); }

    bool full() const { return records.size() - first >= MostHelixPoints; }
    void add(float x, float y, float z)
    {
        records.push_back({records.size() == first ? KindContour : KindLine, x, y, z});
        DrawVectorRecordPlain(records.back());
    }
    void addStep(int step, float z)                        // steps count along the turns, from the start angle on
    {
        const double angle = helix.startAngle + step * double(helix.step);
        add(float(helix.x + helix.radius * std::cos(angle)), float(helix.y + helix.radius * std::sin(angle)), z);
    }

private:
    TVectorArray& records;
    size_t first;
    const THelix& helix;
};

bool MakesSense(const THelix& helix)
{
    constexpr float smallest = 0.009f, smallestStep = float(Pi / 2000);
    return helix.radius > smallest && helix.pitch > smallest && helix.depth > smallest && helix.step > smallestStep;
}

double DropOfStep(const THelix& helix) { return helix.pitch * helix.step / (2 * Pi); }

// The number of the last point, which lies at the depth or less than a step above it.
int Descend(THelixPath& path, const THelix& helix)
{
    constexpr double rounding = 1e-6;
    const double drop = DropOfStep(helix);
    const int last = int(std::min(helix.depth / drop + rounding, 1e9));
    for (int i = 0; i <= last && !path.full(); i++) path.addStep(-i, float(i * drop));
    return last;
}

}  // namespace

bool GenerateHelixDown(TVectorArray& out, const THelix& helix)
{
    if (!MakesSense(helix)) return false;
    THelixPath path(out, helix);
    return Descend(path, helix) < int(MostHelixPoints);
}

bool GenerateHelixDownAndUp(TVectorArray& out, const THelix& helix)
{
    if (!MakesSense(helix)) return false;
    THelixPath path(out, helix);
    const int last = Descend(path, helix);
    for (int i = last; i > 0 && !path.full(); i--) path.addStep(-i, float(i * DropOfStep(helix)));
    return 2 * int64_t(last) < int64_t(MostHelixPoints);
}

bool GenerateHelixUp(TVectorArray& out, const THelix& helix)
{
    if (!MakesSense(helix)) return false;
    THelixPath path(out, helix);
    path.add(helix.x, helix.y, 0);
    path.add(helix.x, helix.y, helix.depth);
    path.addStep(0, helix.depth);
    double z = helix.depth;
    for (int i = 1; z >= 0; i++) {
        if (path.full()) return false;
        z = helix.depth - i * DropOfStep(helix);
        path.addStep(i, float(z));
    }
    return true;
}

// --- points in space -----------------------------------------------------------------------------

TVectorRecord2D ProjectPoint(const TProjectedPreview& p, float x, float y, float z)
{
    const auto turned = RotatePointAround({KindPoint, x, y, 0}, p.centre, p.rotation);
    return {KindPoint, turned.x, turned.y * p.cosTilt - z * p.sinTilt};
}

void DrawDepthGradientSegment(const TVectorRecord& from, const TVectorRecord& to, float lowest, float scale)
{
    const auto colorOf = [&](const TVectorRecord& r) { return std::max(PaletteSize - int(std::lround((r.z - lowest) * scale)), 0); };
    const int first = colorOf(from), last = colorOf(to), pieces = std::abs(last - first) + 1, step = last < first ? -1 : 1;
    WorldMoveTo(from.x, from.y);
    for (int i = 1; i <= pieces; i++) {
        const float share = float(i) / float(pieces);
        SetPenColor(first + step * (i - 1));
        WorldLineTo(from.x + (to.x - from.x) * share, from.y + (to.y - from.y) * share);
    }
}

namespace {

constexpr int ColorFrame = 11, ColorOrigin = 14;
constexpr auto Project = ProjectPoint;

void DrawFrameLine(const TVectorRecord2D& from, const TVectorRecord2D& to)
{
    WorldMoveTo(from.x, from.y);
    WorldLineTo(to.x, to.y);
}

void DrawBoxFrame(const TProjectedPreview& p, int color)
{
    SetDrawMode(CopyMode, color);
    for (int i = 0; i < 4; i++) {
        const int next = (i + 1) % 4;
        DrawFrameLine(p.corners[i][0], p.corners[next][0]);
        DrawFrameLine(p.corners[i][1], p.corners[next][1]);
        DrawFrameLine(p.corners[i][0], p.corners[i][1]);
    }
}

void DrawFrontEdges(const TProjectedPreview& p, int color)            // once more, over the paths
{
    SetDrawMode(CopyMode, color);
    constexpr int corners[] = {3, 0, 1, 2};
    for (int i = 0; i < 3; i++) DrawFrameLine(p.corners[corners[i]][0], p.corners[corners[i + 1]][0]);
    for (const int i : {0, 1}) DrawFrameLine(p.corners[i][0], p.corners[i][1]);
}

void MarkOrigin(const TProjectedPreview& p)
{
    const auto origin = Project(p, 0, 0, 0);
    const auto at = WorldToScreen(origin.x, origin.y);
    DrawCrossMarker(at.x, at.y, ColorOrigin);
}

TExtentsRecord BoxOfCorners(const TProjectedPreview& p)
{
    TExtents3D box;
    for (const auto& corner : p.corners)
        for (const auto& point : corner) WidenExtentsXY(box, {KindPoint, point.x, point.y, 0});
    return FlatExtents(box);
}

void Record(TProjectedPreview& p, uint8_t kind, const TVectorRecord2D& point)
{
    if (p.recording) Put(p.recorded, TVectorRecord{kind, point.x, point.y, 0});
}

void MoveTo(TProjectedPreview& p, const TVectorRecord2D& point)
{
    WorldMoveTo(point.x, point.y);
    Record(p, KindContour, point);
}

void LineTo(TProjectedPreview& p, const TVectorRecord2D& point, int color)
{
    SetPenColor(color);
    WorldLineTo(point.x, point.y);
    Record(p, KindPoint, point);
}

}  // namespace

void InitPreview(TProjectedPreview& preview, const TExtents3D& box, const TPreviewOptions& options)
{
    preview = {};
    const bool brightPlate = PolygonColorIndex == 257 || PolygonColorIndex == ColorLightGrey || PolygonColorIndex == ColorWhite;
    preview.colorLow = brightPlate ? 8 : 7;
    preview.colorHigh = brightPlate ? 7 : 8;
    preview.rotation = Radians(options.rotation);
    preview.cosTilt = float(std::cos(options.tilt * Degree));
    preview.sinTilt = float(std::sin(options.tilt * Degree));
    preview.centre = {KindPoint, (box.min.x + box.max.x) / 2, (box.min.y + box.max.y) / 2, 0};
    preview.penDown = options.penDown;
    preview.recording = options.record;
    if (options.record) preview.recorded = WriteNewFile("VekAR2.TMP");

    const TVectorRecord2D corners[] = {{0, box.min.x, box.min.y}, {0, box.max.x, box.min.y}, {0, box.max.x, box.max.y}, {0, box.min.x, box.max.y}};
    for (int i = 0; i < 4; i++) {
        preview.corners[i][0] = Project(preview, corners[i].x, corners[i].y, box.min.z);
        preview.corners[i][1] = Project(preview, corners[i].x, corners[i].y, box.max.z);
    }
    if (options.fitView && !options.record) ZoomToExtents(BoxOfCorners(preview));
    DrawBoxFrame(preview, ColorFrame);
    MarkOrigin(preview);
}

void PreviewMoveTo(TProjectedPreview& preview, float x, float y, float z)
{
    preview.lastZ = z;
    MoveTo(preview, Project(preview, x, y, z));
}

void PreviewStep(TProjectedPreview& preview, float x, float y, float z)
{
    constexpr int colorPenDown = 7;
    preview.lastZ = z;
    if (preview.penDown) LineTo(preview, Project(preview, x, y, z), colorPenDown);
    else MoveTo(preview, Project(preview, x, y, z));
}

void PreviewLineToByLevel(TProjectedPreview& preview, float x, float y, float z)
{
    const bool high = preview.lastZ > preview.referenceLevel || z > preview.referenceLevel;
    preview.lastZ = z;
    LineTo(preview, Project(preview, x, y, z), high ? preview.colorHigh : preview.colorLow);
}

void FinishPreview(TProjectedPreview& preview)
{
    if (preview.recording) FinishFile(preview.recorded, false);
    preview.recording = false;
    const bool flat = preview.corners[0][0].y == preview.corners[0][1].y;      // its edges would hide the outermost lines
    if (!flat) DrawFrontEdges(preview, ColorFrame);
}

// --- whole drawings ------------------------------------------------------------------------------

bool PreviewFile3D(std::string_view file, const TExtents3D& box)
{
    constexpr int colorLabels = ColorRed;
    TProjectedPreview preview;
    InitPreview(preview, box, {.rotation = 20, .tilt = 60, .fitView = true});
    SetDrawMode(CopyMode, LayerColor(0));
    bool finished = true;
    auto in = OpenVectorFile(file);
    for (auto block = NextBlock(in); finished && !block.empty(); block = NextBlock(in)) {
        for (const auto& r : block) {
            const auto point = Project(preview, r.x, r.y, r.z);
            if (r.kind == KindContour) WorldMoveTo(point.x, point.y);
            else if (r.kind == KindPoint || r.kind == KindLine) WorldLineTo(point.x, point.y);
        }
        finished = !EscPressed();
    }
    FinishPreview(preview);
    const auto &left = preview.corners[0][1], &right = preview.corners[2][0];
    DrawWorldLabel("lu", colorLabels, 0, left.x, left.y);
    DrawWorldLabel("ro", colorLabels, 0, right.x, right.y);
    return finished;
}
