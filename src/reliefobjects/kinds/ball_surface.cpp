// The ball surface: inside its contours the cap of a sphere that is stretched along x, faded out towards them.
#include <cmath>
#include <optional>

#include "relief/dialog/point_markers.h"
#include "reliefobjects/kernels/cell_fill.h"
#include "reliefobjects/kernels/contour_distance.h"
#include "reliefobjects/kinds/centre_point.h"
#include "reliefobjects/kinds/last_values.h"
#include "reliefobjects/object_kinds.h"
#include "reliefobjects/object_rows.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/extents.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"

namespace {

constexpr int TextHeight = 1954, TextRadius = 3107, TextNoDome = 5053;
constexpr int ColorOfFootprint = 13;
constexpr float LeastSize = 0.001f;
constexpr TValueRange HeightRange{0.01f, 1000}, EdgeWidthRange{0.01f, 1000, 0.5f};

struct TDome {
    TVectorRecord centre{KindPoint};
    float height = 1;
    float radiusX = 0, radiusY = 0;           // the sphere has that of y

    bool exists() const { return std::min({height, radiusX, radiusY}) >= LeastSize; }
    double footprintY() const { return std::sqrt(std::max(height * (2.0 * radiusY - height), 0.0)); }      // half of it
    double stretch() const { return radiusY >= LeastSize ? double(radiusX) / radiusY : 1; }

    void standOn(double halfY, double stretchX)
    {
        radiusY = float((halfY * halfY + double(height) * height) / (2 * height));
        radiusX = float(radiusY * stretchX);
    }

    void keepRadiiAboveHeight()
    {
        radiusX = std::max(radiusX, height + LeastSize);
        radiusY = std::max(radiusY, height + LeastSize);
    }

    double heightAt(double x, double y) const
    {
        const double dx = (x - centre.x) / stretch(), dy = y - centre.y, square = double(radiusY) * radiusY - dx * dx - dy * dy;
        return square < 0 ? 0 : std::max(std::sqrt(square) - radiusY + height, 0.0);
    }

    TVectorArray footprintAt(const TVectorRecord& at) const
    {
        constexpr int corners = 120;
        TVectorArray outline;
        for (int i = 0; i <= corners; i++) {
            const double angle = 2 * Pi * i / corners;
            outline.push_back({i == 0 ? KindContour : KindLine, float(at.x + footprintY() * stretch() * std::cos(angle)),
                               float(at.y + footprintY() * std::sin(angle))});
        }
        return outline;
    }
};

float EdgeWidthFor(float radius)
{
    constexpr struct { float upTo, width; } widths[] = {{1, 0.2f}, {2, 0.3f}, {5, 0.5f}, {10, 0.8f}, {20, 1.3f}, {50, 2}};
    for (const auto& row : widths)
        if (radius <= row.upTo) return row.width;
    return 3;
}

struct TFootprint { double halfY = 0, stretch = 1; };

struct TBallSurfaceObject : TReliefObject {
    TBallSurfaceObject() : TReliefObject(ObjectBallSurface) {}

    TDome dome;
    std::optional<TFootprint> fitted;         // until a radius is set by hand
    int edge = TransitionRadius, reserved = 1;
    float edgeWidth = 1, baseHeight = 0;

    void Values(TPropertyValues& line) override
    {
        float x = dome.centre.x, y = dome.centre.y;
        line.Number(dome.height);
        line.Byte(edge);
        line.Byte(reserved);
        for (float* value : {&edgeWidth, &baseHeight, &x, &y, &dome.radiusX, &dome.radiusY}) line.Number(*value);
        line.Byte(combineMode);
        dome.centre = {KindPoint, x, y};
        edgeWidth = std::max(edgeWidth, EdgeWidthRange.min);
    }

    // The footprint becomes the smallest ellipse of the proportions of their box that holds the contours.
    void FitBallToContour()
    {
        const auto box = VectorArrayExtents(contours);
        const double width = box.max.x - box.min.x, depth = box.max.y - box.min.y;
        const double stretch = std::min(width, depth) < LeastSize ? 1 : width / depth;
        dome.centre = {KindPoint, (box.min.x + box.max.x) / 2, (box.min.y + box.max.y) / 2};
        double halfX = 1;
        for (const auto& point : contours) halfX = std::max(halfX, std::hypot(point.x - dome.centre.x, (point.y - dome.centre.y) * stretch));
        fitted = {halfX / stretch, stretch};
        dome.standOn(fitted->halfY, stretch);
        edgeWidth = EdgeWidthFor(std::min(dome.radiusX, dome.radiusY));
        dome.keepRadiiAboveHeight();
    }

    bool Begin() override
    {
        const auto last = GetParam(BallBlock);
        dome.height = std::clamp(+last.height, HeightRange.min, HeightRange.max);
        baseHeight = last.baseHeight;
        edge = last.edge;
        reserved = last.reserved;
        combineMode = last.combineMode & ~CombineInactive;
        FitBallToContour();
        return true;
    }

    bool Reopen() override                    // one that still fits its contours goes on doing so
    {
        constexpr float rounding = 0.002f;
        const auto stored = dome;
        const float width = edgeWidth;
        FitBallToContour();
        const auto same = [](float a, float b) { return std::abs(a - b) <= rounding * std::max(a, 1.0f); };
        if (!same(dome.radiusX, stored.radiusX) || !same(dome.radiusY, stored.radiusY)) fitted.reset();
        dome = stored;
        edgeWidth = width;
        return true;
    }

    bool Store() override
    {
        PutParam(BallBlock, TBallSettings{dome.height, edgeWidth, baseHeight, uint8_t(edge), uint8_t(reserved), uint8_t(combineMode)});
        return TReliefObject::Store();
    }

    void EditBallHeight()                     // the footprint stays
    {
        constexpr int inputRow = 6;
        const auto [halfY, stretch] = fitted.value_or(TFootprint{dome.footprintY(), dome.stretch()});
        if (!InputValueOrPick(GetProgramText(TextHeight), dome.height, inputRow)) return;
        dome.height = std::clamp(dome.height, HeightRange.min, HeightRange.max);
        dome.standOn(halfY, stretch);
    }

    // A flat dome on a large sign is fitted with more than the usual range.
    TObjectRow RadiusRow(const char* axis, const char* icon, float& radius)
    {
        return ObjectRow::LiveNumber(GetProgramText(TextRadius) + axis, icon, radius, {0.01f, std::max(10000.0f, 2 * radius), 1})
            .then([this] { fitted.reset(); });
    }

    TObjectRows Rows() override
    {
        return {
            ObjectRow::Value(TextHeight, RealToText(0, 3, dome.height), "RelSpiegRad", [this] { EditBallHeight(); }),
            ObjectRow::Value(2641, TransitionTypeName(edge), TransitionTypeIcon(edge), [this] { edge = ChooseTransitionType(edge); }),
            ObjectRow::Number(3109, "_RelSpiegelBr", edgeWidth, EdgeWidthRange).then([this] { dome.keepRadiiAboveHeight(); }),
            ObjectRow::BaseHeight(baseHeight),
            ObjectRow::Point(TextCentre, dome.centre, 0, SnapCurrentLayer, [this](const auto& at) { return dome.footprintAt(at); }),
            RadiusRow(" X", "_ElRadiusX", dome.radiusX),
            RadiusRow(" Y", "_ElRadiusY", dome.radiusY),
            ObjectRow::CombineMode(combineMode),
        };
    }

    bool Compute(TReliefGrid& grid, const TReliefGrid&) override
    {
        if (!dome.exists()) return Refuse(GetProgramText(TextNoDome));
        const auto fading = BuildShapeProfileTable(edge, 1, 0, edgeWidth);
        const TContourDistance toEdge(contours);
        return FillInside(grid, contours, [&](double x, double y) {
            return ProfileHeightAt(fading, float(toEdge.nearest(x, y, fading.length))) * dome.heightAt(x, y) + baseHeight;
        });
    }

    // Its axes stay level and upright: turned by less than a quarter, an oval dome becomes the one that reaches as far.
    bool Follows(const TPlaneMap& map) const override { return std::abs(dome.stretch() - 1) < 0.001 || (map.xy == 0 && map.yx == 0); }

    void Moved(const TPlaneMap& map) override
    {
        map.apply(dome.centre);
        if (map.onlyMoves()) return;
        const auto moved = MovedEllipse({dome.footprintY() * dome.stretch(), dome.footprintY()}, map);
        if (moved.y > 0) dome.standOn(moved.y, moved.x / moved.y);
    }

    void DrawMarks() const override
    {
        if (dome.exists()) DrawVectors(dome.footprintAt(dome.centre), ColorOfFootprint);
        DrawCentreLines(dome.centre);
        DrawNumberedMarker(dome.centre, ColorOfCentre, 0, dome.height);
    }

    TObjectSummary Summary() override { return {ListNumbers({dome.height}) + MenuText()}; }
};

}  // namespace

std::unique_ptr<TReliefObject> NewBallSurfaceObject() { return std::make_unique<TBallSurfaceObject>(); }
