// The ellipse object: the cap of an ellipsoid at one point, as a dome or hollow as a bowl.
#include "relief/dialog/point_markers.h"
#include "reliefobjects/kernels/cell_fill.h"
#include "reliefobjects/kernels/placement_shapes.h"
#include "reliefobjects/kinds/centre_point.h"
#include "reliefobjects/object_kinds.h"
#include "reliefobjects/object_rows.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "store/layer_files.h"
#include "ui/widgets/spin_box.h"

namespace {

constexpr int TextHeight = 1981, TextRadiusX = 1982, TextRadiusY = 1983, TextTooHigh = 1984, TextParameters = 2102;
constexpr float Least = 0.001f, Most = 9999;  // of a length; radii stay by the least above the height

struct TCap {
    float height = -0.1f;                     // below 0: a bowl, which rises from 0 in its middle
    float radiusX = 10, radiusY = 10;         // of the ellipsoid, which is as high as it is wide in y

    float highest() const { return std::min(radiusX, radiusY); }
    bool hasShape() const { return std::abs(height) >= Least && highest() >= Least; }
    double depth() const { return std::min<double>(std::abs(height), highest() - 0.0002); }
    double baseRadiusY() const { return std::sqrt(depth() * (2.0 * radiusY - depth())); }
    double baseRadiusX() const { return baseRadiusY() * radiusX / radiusY; }

    TVectorArray outlineAt(const TVectorRecord& centre) const
    {
        return hasShape() ? BuildRingOutline({centre.x, centre.y, float(baseRadiusX()), float(baseRadiusY())}, 0) : TVectorArray();
    }

    TCap withHeight(float wanted) const       // the radii grow with it
    {
        return {wanted, std::max(radiusX, std::abs(wanted) + Least), std::max(radiusY, std::abs(wanted) + Least)};
    }
    TCap withRadii(float x, float y) const    // the height shrinks with them
    {
        TCap cap{height, std::max(x, Least), std::max(y, Least)};
        cap.height = std::clamp(height, Least - cap.highest(), cap.highest() - Least);
        return cap;
    }
    TCap standingOn(THalfAxes base) const     // with its height, if that fits on there
    {
        const double rise = std::min<double>(std::abs(height), base.y), radius = (base.y * base.y + rise * rise) / (2 * rise);
        return withRadii(float(radius * base.x / base.y), float(radius));
    }
};

bool RasteriseEllipsoidCap(TReliefGrid& grid, const TCap& cap, double centreX, double centreY)
{
    if (!cap.hasShape()) return true;
    const auto header = grid.header;
    const double radius = cap.radiusY, squeeze = radius / cap.radiusX, depth = cap.depth(), base = cap.baseRadiusY();
    const auto columns = ColumnsBetween(header, centreX - cap.baseRadiusX(), centreX + cap.baseRadiusX());
    return DrawShapes(header, 1, [&](size_t) { return RowsBetween(header, centreY - base, centreY + base); }, [&](size_t, TRowRange rows) {
        for (int row = rows.bottom; row <= rows.top; row++)
            for (int column = columns.first; column <= columns.last; column++) {
                const double distance = std::hypot((XOfColumn(header, column) - centreX) * squeeze, YOfRow(header, row) - centreY);
                if (distance >= base) continue;
                const double belowTop = radius - std::sqrt(radius * radius - distance * distance);
                RaiseCell(header, grid.at(row, column), cap.height > 0 ? depth - belowTop : belowTop);
            }
    });
}

struct TEllipseObject : TReliefObject {
    TEllipseObject() : TReliefObject(ObjectEllipse) {}

    TCap cap;

    void Values(TPropertyValues& line) override
    {
        float sunk = 0 - cap.height;          // the line counts downwards
        for (float* value : {&sunk, &cap.radiusX, &cap.radiusY}) line.Number(*value);
        line.Byte(combineMode, ByteOr4);
        cap.height = 0 - sunk;
    }

    bool Suits() const override { return ClassesOfContours(contours) == SinglePoints; }

    bool Begin() override
    {
        contours = ContourAtPlateCentre();
        return true;
    }

    // Each step starts from the cap as it was, so that turning back also takes back what the other values had to yield.
    void EditLive(int title, float value, float least, const std::function<TCap(const TCap&, float)>& changed)
    {
        const auto before = cap;
        if (!AskLiveValue(GetProgramText(title), value, {least, Most, SpinStepFor(value)}, [&] { cap = changed(before, value); })) cap = before;
    }

    void EditParameters()
    {
        struct T { float x, y, height, radiusX, radiusY; };
        T values{contours.front().x, contours.front().y, cap.height, cap.radiusX, cap.radiusY};
        const auto any = Row::Number(-10000, 10000);
        const bool accepted = EditSettings(values, TextParameters, {
            {GetProgramText(TextCentre) + " X", &T::x, any},
            {GetProgramText(TextCentre) + " Y", &T::y, any},
            {TextHeight, &T::height, any},
            {TextRadiusX, &T::radiusX, any},
            {TextRadiusY, &T::radiusY, any},
        });
        if (!accepted) return;
        contours = ContourAt(values.x, values.y);
        cap = TCap{0, values.radiusX, values.radiusY}.withHeight(values.height);
    }

    TObjectRows Rows() override
    {
        const auto height = [](const TCap& c, float value) { return c.withHeight(value); };
        const auto radiusX = [](const TCap& c, float value) { return c.withRadii(value, c.radiusY); };
        const auto radiusY = [](const TCap& c, float value) { return c.withRadii(c.radiusX, value); };
        const auto bothRadii = [](const TCap& c, float value) { return c.withRadii(value, c.radiusY + value - c.radiusX); };
        return {
            ObjectRow::Point(TextCentre, contours.front(), 0, SnapCurrentLayer, [this](const auto& at) { return cap.outlineAt(at); })
                .then([this] { contours = ContourAt(contours.front().x, contours.front().y); }),
            ObjectRow::Value(TextHeight, RealToText(0, 3, cap.height), "1_VTRSKALZ32", [=, this] { EditLive(TextHeight, cap.height, -Most, height); }),
            ObjectRow::Value(TextRadiusX, RealToText(0, 3, cap.radiusX), "ProjER", [=, this] { EditLive(TextRadiusX, cap.radiusX, Least, radiusX); }),
            ObjectRow::Value(TextRadiusY, RealToText(0, 3, cap.radiusY), "ProjER", [=, this] { EditLive(TextRadiusY, cap.radiusY, Least, radiusY); }),
            ObjectRow::Action(GetProgramText(TextRadiusX) + "+Y", "ProjER", [=, this] { EditLive(TextRadiusX, cap.radiusX, Least, bothRadii); }),
            ObjectRow::Action(TextParameters, "Parameter", [this] { EditParameters(); }),
            ObjectRow::CombineMode(combineMode),
        };
    }

    bool Check() override
    {
        if (std::abs(cap.height) < cap.highest()) return true;
        ErrorBox(TextTooHigh);
        cap = cap.withRadii(cap.radiusX, cap.radiusY);
        return cap.hasShape();
    }

    bool Compute(TReliefGrid& grid, const TReliefGrid&) override
    {
        return contours.empty() || RasteriseEllipsoidCap(grid, cap, contours.front().x, contours.front().y);
    }

    // Its axes stay level and upright, as those of a ball surface.
    bool Follows(const TPlaneMap& map) const override { return std::abs(cap.radiusX - cap.radiusY) < Least || (map.xy == 0 && map.yx == 0); }

    void Moved(const TPlaneMap& map) override
    {
        if (map.onlyMoves() || !cap.hasShape()) return;
        const auto base = MovedEllipse({cap.baseRadiusX(), cap.baseRadiusY()}, map);
        if (base.y > 0) cap = cap.standingOn(base);
    }

    void DrawMarks() const override
    {
        const auto centre = contours.front();
        DrawVectors(cap.outlineAt(centre), ColorOfCentre);
        DrawCentreLines(centre);
        DrawNumberedMarker(centre, ColorOfCentre, 0, cap.height);
    }

    TObjectSummary Summary() override { return {ListNumbers({cap.height}) + MenuText()}; }
};

}  // namespace

std::unique_ptr<TReliefObject> NewEllipseObject() { return std::make_unique<TEllipseObject>(); }
