// The object that adds no shape but reworks the relief below it: smoothed and multiplied, inside its contours or along them.
#include "relief/scan_lines.h"
#include "reliefobjects/kernels/band_sweep.h"
#include "reliefobjects/kernels/distance_fill.h"
#include "reliefobjects/kernels/profiles_and_smoothing.h"
#include "reliefobjects/object_kinds.h"
#include "reliefobjects/object_rows.h"

namespace {

enum TSmoothedPart { AlongLines = 0, InsideArea = 1, ContourBand = 3 };

constexpr float LeastRunOut = 0.01f, MaskStep = 0.001f;

struct TScaleSmoothObject : TReliefObject {
    TScaleSmoothObject() : TReliefObject(ObjectScaleAndSmooth, CombineCopy) {}

    TSmoothing smoothing{.transition = TransitionCubic, .radius = 0.5f};
    float runOut = 0;                         // from the edge inwards the radius grows over so many millimetres
    int part = InsideArea;

    void Values(TPropertyValues& line) override
    {
        int unused = 0;
        line.Number(smoothing.factor, 1);
        line.Byte(smoothing.transition, {.highest = TransitionCubic, .outside = TransitionCubic, .missing = TransitionCubic});
        line.Number(smoothing.radius, 0.5f);
        line.Byte(unused);
        line.Byte(combineMode);
        line.Number(runOut);
        line.Byte(part, {.outside = InsideArea, .missing = InsideArea});
        if (smoothing.factor < 0.1f || smoothing.factor > 10) smoothing.factor = 1;
        if (smoothing.radius < 0.01f) smoothing.radius = 0.5f;
    }

    bool Begin() override
    {
        if (ClassesOfContours(contours) != ClosedContours) part = AlongLines;
        return true;
    }

    TObjectRows Rows() override
    {
        const std::vector<TRowChoice> parts{{AlongLines, 1958, "RelLLin"}, {InsideArea, 4459}, {ContourBand, 4460}};
        return {
            ObjectRow::Number(6004, "1_VTRLEVEL32", smoothing.factor, {0.1f, 10, 0.1f}),
            ObjectRow::Transition(smoothing.transition),
            ObjectRow::Number(3113, "1_VTRGLRADIUS32", smoothing.radius, {0.01f, 100, 0.1f}),
            ObjectRow::Number(3432, "1_VTRAUSLAUF32", runOut, {0, 100, 0.1f}),
            ObjectRow::Cycle(3462, "RichtFlaech", part, parts).onlyIf(part != AlongLines || (ClassesOfContours(contours) & ClosedContours)),
            ObjectRow::CombineMode(combineMode),
        };
    }

    // By the distance from the contours: 1 where the whole radius counts, less towards the edge.
    TProfileTable MaskProfile() const
    {
        const float radius = smoothing.radius;
        if (runOut <= LeastRunOut) return BuildShapeProfileTable(ShapeLevelFirst, 1, 0, part == InsideArea ? LeastRunOut : radius);
        if (part == AlongLines) return BuildShapeProfileTable(ShapeFallingSlope, 1, std::min(runOut / radius, 1.0f), radius);
        if (part == InsideArea) return BuildShapeProfileTable(ShapeRisingSlope, 1, 0, runOut);
        const float ramp = std::min(runOut, radius);
        return BuildShapeProfileTable(ShapeFallingSlope, 1, (radius - ramp) / ramp, ramp, ramp / runOut);
    }

    bool DrawMask(TReliefGrid& mask) const
    {
        mask.header.ZFactor = MaskStep;
        const auto profile = MaskProfile();
        if (part == InsideArea) return FillContoursByDistance(mask, contours, profile);
        auto lines = contours;
        UnmarkLineRecords(lines);
        return SweepPolylines(mask, {.profile = profile}, lines);
    }

    bool Compute(TReliefGrid& grid, const TReliefGrid& below) override
    {
        if (!DrawMask(grid)) return false;
        if (part == AlongLines || runOut > LeastRunOut) return SmoothReliefByMask(below, grid, smoothing);
        for (size_t i = 0; i < grid.cells.size(); i++)
            if (!IsEmptyCell(grid.cells[i])) grid.cells[i] = below.cells[i];
        return SmoothGridByProfile(grid, smoothing);
    }

    TDependence Dependence() const override { return OnReliefBelow; }

    TObjectSummary Summary() override { return {ListNumbers({smoothing.radius, smoothing.factor}) + MenuText()}; }
};

}  // namespace

std::unique_ptr<TReliefObject> NewScaleAndSmoothObject() { return std::make_unique<TScaleSmoothObject>(); }
