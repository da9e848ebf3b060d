// The 3-D surface object: its vectors become walls, perhaps with a floor, or cut a piece out of the relief below.
// That body is turned and tilted, and what is seen of it from above becomes the heights.
#include <algorithm>
#include <cmath>

#include "relief/facets.h"
#include "relief/gap_filling.h"
#include "relief/scan_lines.h"
#include "reliefobjects/kernels/cell_fill.h"
#include "reliefobjects/object_kinds.h"
#include "reliefobjects/object_rows.h"
#include "services/drawing_state.h"
#include "services/file_handles.h"
#include "services/program_texts.h"
#include "store/extents.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/redraw.h"
#include "ui/main_window.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/spin_box.h"

namespace {

enum TBodyShape { ShapeWalls, ShapeWallsAndFloor, ShapeRelief };
constexpr int ShapeNames[] = {3396, 1734, 697}, TextView = 3392, ColorOfBody = 12;
constexpr float MostHeight = 1000;

struct TPlane {
    TVectorRecord point;
    double riseX = 0, riseY = 0;
    double at(double x, double y) const { return point.z + riseX * (x - point.x) + riseY * (y - point.y); }
};

std::optional<TPlane> PlaneOf(const TVectorArray& p)       // of three points; none when it stands on its edge
{
    const double ux = p[1].x - p[0].x, uy = p[1].y - p[0].y, uz = p[1].z - p[0].z;
    const double vx = p[2].x - p[0].x, vy = p[2].y - p[0].y, vz = p[2].z - p[0].z;
    const double area = ux * vy - uy * vx;
    if (std::abs(area) <= 1e-4 * std::hypot(ux, uy, uz) * std::hypot(vx, vy, vz)) return {};
    return TPlane{p[0], (uz * vy - vz * uy) / area, (vz * ux - uz * vx) / area};
}

TVectorArray ReferencePoints(const TExtentsRecord& box, float z)
{
    return {{KindPenUp, box.min.x, box.max.y, z}, {KindPenUp, box.max.x, box.max.y, z}, {KindPenUp, (box.min.x + box.max.x) / 2, box.min.y, z}};
}

struct TProjection {                          // from the body to the heights
    TVectorRecord centre;
    TTurns turns;
    std::optional<float> top = {};            // heights count down from it
    TPlane level = {};
    float scale = 1, baseHeight = 0;

    TVectorArray operator()(TVectorArray points) const
    {
        points = RotatedPoints3D(std::move(points), centre, turns);
        for (auto& p : points) p.z = float(((top ? *top - p.z : p.z) - level.at(p.x, p.y)) * scale + baseHeight);
        return points;
    }
};

TVectorArray AtHeight(TVectorArray contours, float z)
{
    DropHeights(contours);
    for (auto& r : contours) r.z = z;
    return contours;
}

// Between two rows of as many points. A start begins another strip.
bool RasterizeStrip(TReliefGrid& grid, const TVectorArray& first, const TVectorArray& second)
{
    constexpr size_t quadsBetweenLooks = 2000;
    for (size_t i = 1; i < first.size(); i++) {
        if (i % quadsBetweenLooks == 1 && EscPressed()) return false;
        if (first[i].kind == KindContour) continue;
        RasterizeFacet(grid, first[i - 1], first[i], second[i]);
        RasterizeFacet(grid, first[i - 1], second[i], second[i - 1]);
    }
    return true;
}

void DrawStrip(TVectorArray first, TVectorArray second)
{
    TVectorArray lines = first;
    Append(lines, second);
    for (size_t i = 0; i < first.size(); i++) lines.insert(lines.end(), {{KindContour, first[i].x, first[i].y}, {KindPoint, second[i].x, second[i].y}});
    DrawVectors(AtHeight(std::move(lines), 0), ColorOfBody);
}

// A row of the piece with one more cell at each end, so that its edges come down to the ground. Quads without any height are left out.
TVectorArray RowOfPiece(const TReliefGrid& piece, int row, int rowBeside, float factor)
{
    const auto cell = [&](int r, int c) { return piece.contains(r, c) ? piece.at(r, c) : int16_t(-1); };
    TVectorArray points;
    for (int column = -1; column <= piece.columns(); column++) {
        const bool hollow = std::max({cell(row, column - 1), cell(row, column), cell(rowBeside, column - 1), cell(rowBeside, column)}) < 0;
        const float z = float(std::max<int>(cell(row, column), 0)) * piece.header.ZFactor * factor;
        points.push_back({hollow ? KindContour : KindPoint, float(XOfColumn(piece.header, column)), float(YOfRow(piece.header, row)), z});
    }
    return points;
}

struct TSurface3DObject : TReliefObject {
    TSurface3DObject() : TReliefObject(ObjectSurface3D, CombineCopy) {}

    float zScale = 0.2f, baseHeight = 0;
    float height = 1, turn = 10, tilt = 35;   // the height of walls, or a factor on that of the relief; degrees
    int shape = ShapeWalls, levelling = 0;
    bool turning = false;                     // the view panel is open
    TReliefGrid turnedPiece;                  // a coarse one, for that time

    static float AsByte(float value) { return value > -0.5f && value < 255.5f ? std::nearbyint(value) + 0.0f : 0; }

    // In their places height, turn and tilt are read as bytes. Where that would change one, all three follow at the end.
    void Values(TPropertyValues& line) override
    {
        const auto view = {&height, &turn, &tilt};
        line.Number(zScale);
        line.Number(baseHeight);
        line.Byte(combineMode);
        for (float* value : view) {
            line.Number(*value);
            if (line.Reading()) *value = AsByte(*value);
        }
        line.Byte(shape, {.highest = ShapeRelief});
        line.Byte(levelling);
        if (line.Reading() ? line.AtEnd() : std::ranges::all_of(view, [](const float* value) { return AsByte(*value) == *value; })) return;
        for (float* value : view) line.Number(*value);
        height = std::clamp(height, -MostHeight, MostHeight);
    }

    bool IsClosed() const { return ClassesOfContours(contours) == ClosedContours; }

    bool Reopen() override
    {
        if (!IsClosed()) shape = ShapeWalls;
        return true;
    }

    TObjectRows Rows() override
    {
        const auto nextShape = [this] { shape = shape == ShapeWalls ? ShapeWallsAndFloor : ShapeWalls; };
        return {
            ObjectRow::Value(3399, GetProgramText(ShapeNames[shape]), "1_VTRSURFFORM32", nextShape).onlyIf(IsClosed()),
            ObjectRow::Action(TextView, "1_VTRSURFWINK32", [this] { RunViewPanel(); }),
            ObjectRow::Cycle(3400, "1_VTRSURFLAGE32", levelling, {{0, 3397}, {1, 3398}}),
            ObjectRow::Number(GetProgramText(712) + " Z", "1_VTRSURFSKAL32", zScale, {0.01f, 10, 0.1f}).onlyIf(shape != ShapeRelief),
            ObjectRow::BaseHeight(baseHeight),
            ObjectRow::CombineMode(combineMode),
        };
    }

    TExtentsRecord Box() const
    {
        auto box = VectorArrayExtents(contours);
        const float moreX = box.max.x - box.min.x < 1 ? 0.5f : 0, moreY = box.max.y - box.min.y < 1 ? 0.5f : 0;
        return {{KindBoxMin, box.min.x - moreX, box.min.y - moreY}, {KindBoxMax, box.max.x + moreX, box.max.y + moreY}};
    }

    TProjection Turned(float centreZ) const
    {
        const auto box = Box();
        return {{KindPoint, (box.min.x + box.max.x) / 2, (box.min.y + box.max.y) / 2, centreZ}, {turn * Degree, tilt * Degree}};
    }

    TProjection Levelled(TProjection project, float referenceZ) const
    {
        if (levelling == 1) project.level = PlaneOf(project(ReferencePoints(Box(), referenceZ))).value_or(TPlane());
        project.baseHeight = baseHeight;
        return project;
    }

    float TopOfWalls(const TExtentsRecord& box) const
    {
        const auto project = Turned(height / 2);
        float top = -HUGE_VALF;
        for (const auto& points : {AtHeight(contours, 0), AtHeight(contours, height), ReferencePoints(box, height)})
            for (const auto& p : project(points)) top = std::max(top, +p.z);
        return top;
    }

    TProjection ProjectionOfWalls() const
    {
        auto project = Turned(height / 2);
        project.top = TopOfWalls(Box());
        project = Levelled(project, height);
        project.scale = zScale;
        return project;
    }

    bool ProjectExtrudedShape(TReliefGrid& grid) const
    {
        const auto project = ProjectionOfWalls();
        const auto feet = project(AtHeight(contours, 0));
        if (!RasterizeStrip(grid, feet, project(AtHeight(contours, height)))) return false;
        const auto floor = shape == ShapeWallsAndFloor ? PlaneOf(project(ReferencePoints(Box(), 0))) : std::nullopt;
        return !floor || FillInside(grid, feet, [&](double x, double y) { return floor->at(x, y); });
    }

    bool ForEachStripOf(const TReliefGrid& piece, const std::function<bool(const TVectorArray&, const TVectorArray&)>& take) const
    {
        const auto project = Levelled(Turned(float(piece.header.RawMin + piece.header.RawMax) / 2 * piece.header.ZFactor), 0);
        for (int row = 0; row <= piece.rows() && !piece.empty(); row++)
            if (!take(project(RowOfPiece(piece, row - 1, row, height)), project(RowOfPiece(piece, row, row - 1, height)))) return false;
        return true;
    }

    bool ProjectReliefShape(TReliefGrid& grid, const TReliefGrid& below) const
    {
        const auto piece = CutGridToContours(below, AtHeight(contours, 0));
        return ErrorCode == 0 && ForEachStripOf(piece, [&](const auto& first, const auto& second) { return RasterizeStrip(grid, first, second); });
    }

    bool Compute(TReliefGrid& grid, const TReliefGrid& below) override
    {
        return shape == ShapeRelief ? ProjectReliefShape(grid, below) : ProjectExtrudedShape(grid);
    }

    TDependence Dependence() const override { return shape == ShapeRelief ? OnReliefBelow : OnItself; }

    bool Follows(const TPlaneMap& map) const override { return map.xy == 0 && map.yx == 0; }      // it is tilted about a level axis

    void Moved(const TPlaneMap& map) override
    {
        if (map.mirrors()) turn = -turn;
        if (map.yy >= 0) return;
        tilt = -tilt;
        if (shape == ShapeRelief || levelling == 1) return;
        const auto box = Box();               // its reference points aren't the same above and below
        const TExtentsRecord upsideDown{{KindBoxMin, box.min.x, box.max.y}, {KindBoxMax, box.max.x, box.min.y}};
        baseHeight += (TopOfWalls(upsideDown) - TopOfWalls(box)) * zScale;
    }

    void DrawMarks() const override
    {
        if (!turning) return;
        if (shape != ShapeRelief) {
            const auto project = ProjectionOfWalls();
            return DrawStrip(project(AtHeight(contours, 0)), project(AtHeight(contours, height)));
        }
        ForEachStripOf(turnedPiece, [](const auto& first, const auto& second) {
            DrawStrip(first, second);
            return true;
        });
    }

    std::vector<TMultiSpinEntry> ViewFields() const
    {
        const bool ofRelief = shape == ShapeRelief;
        const float degrees = ofRelief ? 2 : 5;
        return {
            {GetProgramText(3393), height, ofRelief ? -MostHeight : 0.01f, MostHeight, ofRelief ? 0.1f : 0.5f},
            {GetProgramText(3394), turn, -180, 180, degrees},
            {GetProgramText(3395), tilt, -180, 180, degrees},
        };
    }

    void TakeViewFields(const std::vector<TMultiSpinEntry>& fields)
    {
        height = fields[0].Value;
        turn = fields[1].Value;
        tilt = fields[2].Value;
    }

    void RunViewPanel()
    {
        constexpr int panelRow = 7, panelColumns = 36;
        const auto before = ViewFields();
        auto fields = before;
        if (shape == ShapeRelief) turnedPiece = CutGridToContours(LoadReliefGridAsWork(ReliefFileName), AtHeight(contours, 0));
        if (!turnedPiece.empty()) ResampleRelief(turnedPiece, 0.2f);
        turning = true;

        const TModalScreen modal(false);
        TPopupWindowRecord window;
        const int column = ScreenMaxX / 8 - panelColumns;
        LayOutMultiSpinWindow(column, column + 4, panelRow, fields, window, GetProgramText(TextView));
        WaitMouseRelease();
        int code = LeaveNone;
        while (code == LeaveNone) {
            RefreshView();
            DrawMultiSpinWindow(fields, window, GetProgramText(TextView));
            code = RunMultiSpinWindow(fields);
            ClosePopupWindowSlot(window);
            TakeViewFields(code == LeaveCancel ? before : fields);
        }
        turning = false;
        turnedPiece = {};
    }

    TObjectSummary Summary() override { return {ListNumbers({zScale}) + MenuText()}; }
};

}  // namespace

std::unique_ptr<TReliefObject> NewSurface3DObject() { return std::make_unique<TSurface3DObject>(); }
