// The mirror apex: a roof that rises from its contours to an apex line. That is its second part, whose z are factors on the height.
#include <algorithm>
#include <cmath>

#include "relief/gap_filling.h"
#include "reliefobjects/kernels/cell_fill.h"
#include "reliefobjects/kernels/contour_distance.h"
#include "reliefobjects/object_dialog.h"
#include "reliefobjects/object_kinds.h"
#include "reliefobjects/object_rows.h"
#include "services/program_texts.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "ui/drawing.h"
#include "vectorops/depth_gradients.h"
#include "vectorops/profiles/section_profiles.h"

namespace {

constexpr int TextPickApex = 6018, MostColumnSteps = 5, ColorOfApex = 13;
constexpr float MostRadius = 1000, MostFlat = 100;

enum TApexMethod { FromNearestApexPoint = 1, BetweenNearestPoints = 2, ShorterOfBothLines = 3 };

struct TSlope {                               // from the edge up to the apex, through a cell
    double toEdge = 0, length = 0;
    double factor = 1;
};

class TRoof {
public:
    TRoof(const TVectorArray& contours, const TVectorArray& apexLine) : edges(contours), apex(apexLine) {}

    std::optional<TSlope> slopeThrough(double x, double y, int method) const
    {
        const TVectorRecord cell{KindPoint, float(x), float(y)};
        const auto top = apex.nearestPoint(x, y), edge = edges.nearestPoint(x, y);
        if (!top || !edge) return {};
        const double toTop = PointDistance(cell, *top), toEdge = PointDistance(cell, *edge);
        const TSlope between{toEdge, toEdge + toTop, top->z};
        if (method == BetweenNearestPoints || std::min(toTop, toEdge) < SamePointDistance) return between;

        std::optional<TSlope> slope;
        if (const auto met = edges.nearestMeeting(x, y, (top->x - x) / toTop, (top->y - y) / toTop))
            slope = TSlope{std::abs(met->along), std::abs(met->along - toTop), top->z};
        if (method != ShorterOfBothLines) return slope.value_or(between);
        const auto met = apex.nearestMeeting(x, y, (edge->x - x) / toEdge, (edge->y - y) / toEdge);
        if (met && (!slope || std::abs(met->along - toEdge) <= slope->length)) slope = TSlope{toEdge, std::abs(met->along - toEdge), met->z};
        return slope.value_or(between);
    }

private:
    TContourDistance edges, apex;
};

// Each start is followed by its own factor, and points without one count 1.
TVectorArray WithFactors(const TVectorArray& lines)
{
    TVectorArray apex;
    for (size_t i = 0; i < lines.size(); i++) {
        const auto& r = lines[i];
        if (r.kind != KindPoint) apex.push_back(r);
        const bool lacksFactor = r.kind == KindContour && i + 1 < lines.size() && lines[i + 1].kind == KindPoint;
        if (r.kind == KindPoint || lacksFactor) apex.push_back({KindLine, r.x, r.y, 1});
    }
    return apex;
}

struct TMirrorApexObject : TReliefObject {
    TMirrorApexObject() : TReliefObject(ObjectMirrorApex) {}

    float radius = 1, flat = 0, reserved = 0, baseHeight = 0;
    int transition = TransitionRadius, method = BetweenNearestPoints, columnStep = 4;

    void Values(TPropertyValues& line) override
    {
        std::string extension = ".pli";
        line.Number(radius);
        line.Number(flat);
        line.Number(reserved);
        line.Number(baseHeight);
        line.Byte(transition);
        line.Byte(method);
        line.Byte(combineMode);
        line.Text(extension);
        line.Byte(columnStep);
        columnStep = std::clamp(columnStep, 1, MostColumnSteps);
    }

    bool Begin() override
    {
        secondPart = WithFactors(PickMoreVectors(TextPickApex));
        return !secondPart.empty();
    }

    void RampApex()
    {
        if (auto ramped = RampDepthAlongPath(secondPart)) secondPart = std::move(*ramped);
    }

    TObjectRows Rows() override
    {
        return {
            ObjectRow::AnyHeight(1954, "RelSpiegRad", radius),
            ObjectRow::Number(703, "RelSpiegFla", flat, {0, MostFlat, 0.1f}),
            ObjectRow::Transition(transition),
            ObjectRow::Count(1030, "SelSurfScheitK", method, FromNearestApexPoint, ShorterOfBothLines),
            ObjectRow::BaseHeight(baseHeight),
            ObjectRow::Interpolation(columnStep, MostColumnSteps),
            ObjectRow::Action(2133, "LiearVerl3D", [this] { RampApex(); }),
            ObjectRow::CombineMode(combineMode, OfferScale | OfferPressIn),
        };
    }

    TVectorArray ProfilePoints() const { return GenerateShapeProfile(transition, std::clamp(radius, 0.0f, MostRadius), std::clamp(flat, 0.0f, MostFlat)); }

    bool Compute(TReliefGrid& grid, const TReliefGrid&) override
    {
        if (secondPart.empty()) return Refuse(GetProgramText(MessageUnsuitable));
        const auto table = ResampleProfile(ProfilePoints());
        const TRoof roof(contours, WithFactors(secondPart));
        const auto heightAt = [&](double x, double y) -> std::optional<double> {
            const auto slope = roof.slopeThrough(x, y, method);
            if (!slope) return {};
            if (slope->length <= 0) return baseHeight;
            return ProfileHeightAt(table, float(slope->toEdge / slope->length * table.length)) * slope->factor + baseHeight;
        };
        if (!FillInside(grid, contours, heightAt, columnStep)) return false;
        if (columnStep > 1) FillReliefGridGaps(grid, columnStep);
        return true;
    }

    void DrawMarks() const override { DrawVectors(secondPart, ColorOfApex); }
    bool HasBox() const override { return true; }

    void DrawBox(const TScreenRegion& box) override
    {
        FillRectRGB(box.x1, box.y1, box.x2, box.y2, ColorOfIndex(ColorWhite));
        DrawProfile(ProfilePoints(), box);
    }

    TObjectSummary Summary() override { return {ListNumbers({radius, flat})}; }
};

}  // namespace

std::unique_ptr<TReliefObject> NewMirrorApexObject() { return std::make_unique<TMirrorApexObject>(); }
