// The line balance: inside its contours a surface that has its full height on a straight line and falls to 0 on them.
#include "relief/dialog/point_markers.h"
#include "reliefobjects/balance.h"
#include "reliefobjects/kernels/contour_distance.h"
#include "reliefobjects/object_axis.h"
#include "reliefobjects/object_kinds.h"
#include "reliefobjects/object_rows.h"
#include "services/program_texts.h"
#include "store/plane_geometry.h"
#include "ui/drawing.h"

namespace {

constexpr int ColorOfPoints = ColorRed;

struct TLineBalanceObject : TReliefObject {
    TLineBalanceObject() : TReliefObject(ObjectLineBalance) {}

    TObjectAxis ridge;
    float height = 1;
    int transition = BalanceLinear;
    int columnStep = 2;

    void Values(TPropertyValues& line) override
    {
        line.Byte(combineMode);
        ridge.Values(line);
        line.Number(height);
        line.Byte(transition);
        line.Byte(columnStep);
        columnStep = std::clamp(columnStep, 1, WidestBalanceStep);
    }

    TObjectRows Rows() override
    {
        return {
            ObjectRow::Action(1953, "Linie", [this] { ridge.Input(); }),
            ObjectRow::AnyHeight(1736, "RelLLevel", height),
            BalanceTransitionRow(transition),
            ObjectRow::Interpolation(columnStep, WidestBalanceStep),
            ObjectRow::CombineMode(combineMode),
        };
    }

    bool Check() override
    {
        constexpr int enterLineFirst = 5052;
        if (!ridge.entered) InfoBox(GetProgramText(enterLineFirst));
        return ridge.entered;
    }

    bool Compute(TReliefGrid& grid, const TReliefGrid&) override
    {
        const TContourDistance edge(contours);
        const auto heightAt = [&](double x, double y) {
            return height * BalanceWeight(transition, edge.nearest(x, y, AnyDistance), ridge.DistanceTo(x, y));
        };
        return FillInsideInSteps(grid, contours, heightAt, columnStep);
    }

    void Moved(const TPlaneMap& map) override { ridge.Move(map); }

    void DrawMarks() const override
    {
        if (!ridge.entered) return;
        ridge.Draw();
        DrawNumberedMarker(ridge.start, ColorOfPoints, 0, height);
        if (!SamePoint(ridge.start, ridge.end)) DrawNumberedMarker(ridge.end, ColorOfPoints, 1, height);
    }

    TObjectSummary Summary() override { return {MenuText(), BalanceTransitionIcon(transition)}; }
};

}  // namespace

std::unique_ptr<TReliefObject> NewLineBalanceObject() { return std::make_unique<TLineBalanceObject>(); }
