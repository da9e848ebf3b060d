// The polyline balance: inside its contours a surface that falls from curves with heights, its second part, to 0 on them.
#include <cmath>

#include "relief/gap_filling.h"
#include "reliefobjects/balance.h"
#include "reliefobjects/height_curves.h"
#include "reliefobjects/kernels/contour_distance.h"
#include "reliefobjects/object_kinds.h"
#include "reliefobjects/object_rows.h"
#include "reliefobjects/point_tools.h"
#include "services/program_texts.h"
#include "store/extents.h"

namespace {

enum THeightMode { NearestCurve = 1, HighestCurve = 2 };
constexpr int MostPasses = 5, TextNoCurve = 5057;

struct TRidgePoint { double distance = AnyDistance, height = 0; };

// A sampled curve. Its box and its top tell without a look at its lines that it can't count for a place.
struct TRidge {
    explicit TRidge(TVectorArray sampled) : points(std::move(sampled)), box(VectorArrayExtents(points))
    {
        for (const auto& point : points) top = std::max<double>(top, point.z);
    }
    TVectorArray points;
    TExtentsRecord box;
    double top = 0;

    double leastDistance(double x, double y) const
    {
        const double dx = std::max({box.min.x - x, x - box.max.x, 0.0}), dy = std::max({box.min.y - y, y - box.max.y, 0.0});
        return std::sqrt(dx * dx + dy * dy);
    }

    TRidgePoint nearest(double x, double y) const
    {
        double best = AnyDistance * AnyDistance, height = 0;
        for (size_t i = 1; i < points.size(); i++) {
            const auto &from = points[i - 1], &to = points[i];
            const double dx = to.x - from.x, dy = to.y - from.y, px = x - from.x, py = y - from.y, square = dx * dx + dy * dy;
            const double share = square > 0 ? std::clamp((px * dx + py * dy) / square, 0.0, 1.0) : 0;
            const double awayX = px - share * dx, awayY = py - share * dy, away = awayX * awayX + awayY * awayY;
            if (away >= best) continue;
            best = away;
            height = from.z + share * (to.z - from.z);
        }
        return {std::sqrt(best), height};
    }
};

struct TRidges {
    std::vector<TRidge> all;
    int transition;

    double heightByNearest(double x, double y, double toContour) const
    {
        TRidgePoint best;
        for (const auto& ridge : all) {
            if (ridge.leastDistance(x, y) >= best.distance) continue;
            if (const auto point = ridge.nearest(x, y); point.distance < best.distance) best = point;
        }
        return best.height * BalanceWeight(transition, toContour, best.distance);
    }

    double heightByHighest(double x, double y, double toContour) const
    {
        double best = 0;
        for (const auto& ridge : all) {
            if (ridge.top * BalanceWeight(transition, toContour, ridge.leastDistance(x, y)) <= best) continue;
            const auto point = ridge.nearest(x, y);
            best = std::max(best, point.height * BalanceWeight(transition, toContour, point.distance));
        }
        return best;
    }
};

struct TPolylineBalanceObject : TReliefObject {
    TPolylineBalanceObject() : TReliefObject(ObjectPolylineBalance, CombineMax) {}

    float baseHeight = 0;
    int transition = BalanceParabola;
    int columnStep = 3, smoothing = 1;
    int heightMode = HighestCurve;
    float wheelStep = 0.1f;                   // of the dialog alone

    void Values(TPropertyValues& line) override
    {
        line.Number(baseHeight);
        for (int* value : {&combineMode, &transition, &columnStep, &smoothing, &heightMode}) line.Byte(*value);
        columnStep = std::clamp(columnStep, 1, WidestBalanceStep);
        smoothing = std::min(smoothing, MostPasses);
    }

    bool Reopen() override
    {
        secondPart = WholeHeightCurves(secondPart);
        return true;
    }

    TObjectRows Rows() override
    {
        const bool hasCurves = !secondPart.empty();
        return {
            ObjectRow::Action(2567, "ErsBogen", [this] { InputHeightCurves(secondPart); }),
            ObjectRow::Action(2568, "1_POSVERSCH32", [this] { MoveHeightCurvePoints(secondPart); }).onlyIf(hasCurves),
            ObjectRow::Action(2569, "KurveLoeschen", [this] { DeleteHeightCurve(secondPart); }).onlyIf(hasCurves),
            ObjectRow::Action(2137, "ScrollZ", [this] { WheelPointHeights({secondPart}, {wheelStep}); }).onlyIf(hasCurves),
            ObjectRow::Action(2138, "ZEIGEPOS3DZ", [this] { TypePointHeights({secondPart}); }).onlyIf(hasCurves),
            BalanceTransitionRow(transition),
            ObjectRow::BaseHeight(baseHeight),
            ObjectRow::Interpolation(columnStep, WidestBalanceStep),
            ObjectRow::Smoothing(smoothing),
            ObjectRow::Count(1030, "RelPolyAusgl", heightMode, NearestCurve, HighestCurve),
            ObjectRow::Number(3197, "ScrollZ", wheelStep, {0.01f, 10, 0.05f}),
            ObjectRow::CombineMode(combineMode),
        };
    }

    bool Compute(TReliefGrid& grid, const TReliefGrid&) override
    {
        TRidges ridges{{}, transition};
        for (auto& points : SampleHeightCurves(WholeHeightCurves(secondPart))) ridges.all.emplace_back(std::move(points));
        if (ridges.all.empty()) return Refuse(GetProgramText(TextNoCurve));
        const TContourDistance edge(contours);
        const auto heightAt = [&](double x, double y) {
            const double toContour = edge.nearest(x, y, AnyDistance);
            return baseHeight + (heightMode == HighestCurve ? ridges.heightByHighest(x, y, toContour) : ridges.heightByNearest(x, y, toContour));
        };
        if (!FillInsideInSteps(grid, contours, heightAt, columnStep)) return false;
        for (int pass = 0; pass < smoothing; pass++) SmoothReliefGrid7(grid, smoothing);
        return true;
    }

    void DrawMarks() const override { DrawHeightCurves(secondPart); }

    TObjectSummary Summary() override { return {MenuText(), BalanceTransitionIcon(transition)}; }
};

}  // namespace

std::unique_ptr<TReliefObject> NewPolylineBalanceObject() { return std::make_unique<TPolylineBalanceObject>(); }
