// The rotation band: a small closed shape runs along its paths and turns about them, like a twisted ribbon or a rope.
#include "relief/facets.h"
#include "relief/filters.h"
#include "relief/gap_filling.h"
#include "reliefobjects/kernels/band_sweep.h"
#include "reliefobjects/kernels/placement_shapes.h"
#include "reliefobjects/kernels/profiles_and_smoothing.h"
#include "reliefobjects/object_kinds.h"
#include "reliefobjects/object_rows.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "store/plane_geometry.h"
#include "ui/drawing.h"

namespace {

constexpr TValueRange ScaleRange{0.01f, 100, 0.1f}, ResolutionRange{0.01f, 1, 0.1f};

struct TBandStation { TVectorRecord point; double way; };  // from the path's start

// The stations along a line. Where it runs far beyond the grid, only those at its ends and within the reach of the grid.
std::vector<TBandStation> StationsOf(const TVectorArray& points, double resolution, const TReliefHeader& header, double reach)
{
    const double halfX = header.Columns * header.SpacingX / 2.0, halfY = header.Rows * header.SpacingY / 2.0;
    const double around = std::hypot(halfX, halfY) + reach + 2 * resolution;
    std::vector<TBandStation> stations{{points.front(), 0}};
    for (const auto& to : points) {
        const auto [from, way] = stations.back();
        if (SamePoint(from, to)) continue;
        const TStrokeFrame line({from, to});
        const double steps = line.length > resolution ? std::floor(line.length / resolution) + 1 : 1, step = line.length / steps;
        const double middle = line.along(header.OriginX + halfX, header.OriginY + halfY);
        const auto add = [&](double t) {
            const auto between = [t](double a, double b) { return float(std::lerp(a, b, t)); };
            stations.push_back({{KindPoint, between(from.x, to.x), between(from.y, to.y), between(from.z, to.z)}, way + line.length * t});
        };
        for (double i = std::max(std::floor((middle - around) / step), 1.0); i < steps && i * step < middle + around; i++) add(i / steps);
        add(1);
    }
    return stations;
}

// The axis points to the left, halfway between the lines that meet at a station, and has a length of 1.
TVectorRecord AxisAt(const std::vector<TBandStation>& stations, size_t i, bool closed)
{
    const size_t last = stations.size() - 1;
    const auto normalBefore = [&](size_t end) { return SegmentNormal(stations[end - 1].point, stations[end].point, 1); };
    const auto in = normalBefore(i > 0 ? i : closed ? last : 1), out = normalBefore(i < last ? i + 1 : closed ? 1 : last);
    const float length = std::hypot(in.x + out.x, in.y + out.y);
    return length < 0.001f ? in : TVectorRecord{KindPoint, (in.x + out.x) / length, (in.y + out.y) / length, 0};
}

TVectorArray SectionAt(const TVectorArray& shape, const TVectorRecord& centre, const TVectorRecord& axis, double angle)
{
    TVectorArray section;
    for (const auto& corner : shape) {
        const auto turned = RotatePointAround(corner, {}, float(std::fmod(angle, 2 * Pi)));
        section.push_back({corner.kind, centre.x + axis.x * turned.x, centre.y + axis.y * turned.x, centre.z + turned.y});
    }
    return section;
}

// Twist in radians a millimetre. A closed path gets whole turns, so that the band meets itself.
bool RaiseBand(TReliefGrid& grid, const TVectorArray& shape, const std::vector<TBandStation>& stations, double twist)
{
    constexpr size_t cornersAtOnce = 30'000;
    const bool closed = SamePoint(stations.front().point, stations.back().point);
    if (closed) twist = std::nearbyint(stations.back().way * twist / (2 * Pi)) * 2 * Pi / stations.back().way;
    TVectorArray facets, before;
    for (size_t i = 0; i < stations.size(); i++) {
        auto section = SectionAt(shape, stations[i].point, AxisAt(stations, i, closed), stations[i].way * twist);
        for (size_t k = 1; k < before.size(); k++) {
            if (section[k].kind == KindContour) continue;
            facets.insert(facets.end(), {before[k - 1], before[k], section[k]});
            facets.insert(facets.end(), {before[k - 1], section[k], section[k - 1]});
        }
        before = std::move(section);
        if (facets.size() < cornersAtOnce && i + 1 < stations.size()) continue;
        if (!RasterizeFacets(facets, grid, {}, {}, false)) return false;
        facets.clear();
    }
    return true;
}

struct TBandShape {
    int number = PlacedRectangle;
    float width = 1, height = 1;              // of its half

    TVectorArray outline() const
    {
        auto corners = BuildPlacementShape(number, {});
        for (auto& corner : corners) corner = {corner.kind, corner.x * width, corner.y * height, 0};
        return corners;
    }
};

struct TRotationBandObject : TReliefObject {
    TRotationBandObject() : TReliefObject(ObjectRotationBand) {}

    TBandShape shape;
    float twist = 18;                         // degrees a millimetre
    float resolution = 0.2f, baseHeight = 0, targetHeight = 0;
    TScreenRegion shownIn;

    void Values(TPropertyValues& line) override
    {
        line.Whole(shape.number);
        for (float* value : {&shape.width, &shape.height, &twist, &resolution, &baseHeight}) line.Number(*value);
        line.Byte(combineMode);
        line.Number(targetHeight);
        resolution = std::max(resolution, ResolutionRange.min);
    }

    bool Begin() override
    {
        DropHeights(contours);
        return true;
    }

    void ChooseShape()
    {
        const auto before = shape;
        const bool taken = RunRowsUntilAccepted(3458, [&]() -> TObjectRows {
            DrawBox(shownIn);
            return {
                ObjectRow::Action(3459, "_PLUSNAECHSTE", [&] { shape.number = std::min<int>(shape.number + 1, PlacedEllipse); }),
                ObjectRow::Action(3460, "_MINUSLETZTE", [&] { shape.number = std::max<int>(shape.number - 1, PlacedRectangle); }),
                ObjectRow::Number(3334, "_ELLIPSENVARX", shape.width, ScaleRange),
                ObjectRow::Number(3335, "_ELLIPSENVARY", shape.height, ScaleRange),
            };
        });
        if (!taken) shape = before;
    }

    TObjectRows Rows() override
    {
        return {
            ObjectRow::Value(3463, IntToText(shape.number), "Stern", [this] { ChooseShape(); }),
            ObjectRow::Number(1000, "_MUSTDREHWI", twist, twist < 0 ? TValueRange{-360, -0.01f, 1} : TValueRange{0.01f, 360, 1}),
            ObjectRow::Number(298, "_DrehAufl", resolution, ResolutionRange),
            ObjectRow::BaseHeight(baseHeight),
            ObjectRow::TargetHeight(targetHeight),
            ObjectRow::CombineMode(combineMode, OfferScale),
        };
    }

    bool Compute(TReliefGrid& grid, const TReliefGrid&) override
    {
        const auto outline = shape.outline();
        for (const auto& path : SplitIntoPolylines(contours)) {
            const auto stations = StationsOf(path, resolution, grid.header, std::hypot(shape.width, shape.height));
            if (stations.size() > 1 && !RaiseBand(grid, outline, stations, twist * Degree)) return false;
        }
        FillReliefGridGaps(grid, 3);
        SmoothReliefGrid3(grid);
        MedianFilterReliefGrid(grid);
        if (targetHeight > 0.009f) ScaleGridToHighest(grid, targetHeight);
        for (auto& cell : grid.cells)
            if (!IsEmptyCell(cell)) cell = CellOfRaw(cell + baseHeight / grid.header.ZFactor);
        return true;
    }

    void Moved(const TPlaneMap& map) override
    {
        if (map.mirrors()) twist = -twist;
    }

    bool HasBox() const override { return true; }
    void DrawBox(const TScreenRegion& box) override
    {
        shownIn = box;
        DrawWindowBoxStd(box.x1, box.y1, box.x2, box.y2, GetProgramText(3463) + " #" + IntToText(shape.number));
        const int top = box.y1 + 30, x = (box.x1 + box.x2) / 2, y = (top + box.y2 - 6) / 2;
        const float scale = std::min(float(x - box.x1 - 8) / std::max(shape.width, ScaleRange.min),
                                     float(y - top) / std::max(shape.height, ScaleRange.min));
        std::vector<TPixel> corners;
        for (const auto& corner : shape.outline())
            corners.push_back({x + NearestWithin(corner.x * scale, -80, 80), y - NearestWithin(corner.y * scale, -50, 50)});
        SetDrawMode(CopyMode, ColorBlack);
        ScreenPolyline(corners);
    }

    TObjectSummary Summary() override { return {"Band " + IntToText(shape.number)}; }
};

}  // namespace

std::unique_ptr<TReliefObject> NewRotationBandObject() { return std::make_unique<TRotationBandObject>(); }
