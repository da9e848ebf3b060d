#include "edit/shapes.h"

#include "edit/user.h"
#include "services/parameter_store.h"
#include "store/extents.h"
#include "store/plane_geometry.h"

namespace {

constexpr double Round = 3.14159265358979;

double Area(const TVectorArray& contour)       // below 0: clockwise
{
    double twice = 0;
    for (size_t i = 1; i < contour.size(); i++) twice += double(contour[i - 1].x) * contour[i].y - double(contour[i].x) * contour[i - 1].y;
    return twice / 2;
}

void CheckShape(const TVectorArray& shape, double area, const TExtentsRecord& box)
{
    REQUIRE(shape.size() > 3);
    CHECK(int(shape.front().kind) == KindContour);
    CHECK(PointDistance(shape.front(), shape.back()) == 0);
    CHECK(Area(shape) == doctest::Approx(area).epsilon(0.002));
    const auto found = VectorArrayExtents(shape);
    CHECK(std::abs(found.min.x - box.min.x) < 0.02);
    CHECK(std::abs(found.min.y - box.min.y) < 0.02);
    CHECK(std::abs(found.max.x - box.max.x) < 0.02);
    CHECK(std::abs(found.max.y - box.max.y) < 0.02);
}

}  // namespace

TEST_CASE("rectangles with worked corners, turned about their reference point")
{
    const TRectShapeParams centred{.width = 40, .height = 20, .radius = 5, .reference = 5};
    const auto with = [&](int reference, float angle) {
        auto shape = centred;
        shape.reference = uint8_t(reference), shape.x = 100, shape.y = 50, shape.angle = angle;
        return shape;
    };
    const double corner = 25;
    CheckShape(RoundedRectPoints(centred, CornersRounded), -(800 - 4 * corner + corner * Round), {{1, -20, -10}, {5, 20, 10}});
    CheckShape(RoundedRectPoints(centred, CornersRoundedInwards), -(800 - corner * Round), {{1, -20, -10}, {5, 20, 10}});
    CheckShape(RoundedRectPoints(centred, CornersChamfered), -(800 - 2 * corner), {{1, -20, -10}, {5, 20, 10}});
    CheckShape(RoundedRectPoints(centred, CornersNotched), -(800 - 4 * corner), {{1, -20, -10}, {5, 20, 10}});
    CheckShape(RoundedRectPoints(with(1, 0), CornersChamfered), -750, {{1, 100, 30}, {5, 140, 50}});
    CheckShape(RoundedRectPoints(with(9, 90), CornersChamfered), -750, {{1, 80, 10}, {5, 100, 50}});
    CheckShape(EllipsePoints(with(8, 0)), 200 * Round, {{1, 80, 50}, {5, 120, 70}});
    CHECK(Text(RhombusPoints(centred)) == "11(-20 0) 10(0 10) 10(20 0) 10(0 -10) 10(-20 0)");
}

TEST_CASE("slots, straight and along a circle, as their numbers say")
{
    const TSlotParams straight{.length = 20, .width = 10};
    const auto slot = LinearSlotPoints(straight);
    CheckPoint(slot[0], -5, 5);
    CheckPoint(slot[1], 5, 5);
    CheckShape(slot, -(100 + 25 * Round), {{1, -10, -5}, {5, 10, 5}});
    CHECK(LinearSlotPoints({.length = 10, .width = 10}).empty());

    // A quarter of a ring between radii of 45 and 55, with its ends rounded.
    const double ends = std::asin(5 / 50.0), area = -(1000 * (Round / 4 - ends) + 25 * Round);
    const TSlotParams quarter{.position = 1, .width = 10, .radius = 50, .arc = SlotMiddleAndSweep, .middleAngle = 45, .sweep = 90};
    const float chord = 50 * 2 * float(std::sin(Round / 4 - ends)) + 10;
    const TSlotParams same[] = {
        quarter,
        {.position = 1, .length = chord, .width = 10, .radius = 50, .arc = SlotMiddleAndChord, .middleAngle = 45},
        {.position = 1, .width = 10, .radius = 50, .arc = SlotStartAndSweep, .sweep = 90, .startAngle = 90},
        {.position = 1, .width = 10, .radius = 50, .arc = SlotStartAndEnd, .startAngle = 90, .endAngle = 0},
        {.position = 1, .width = 10, .radius = 50, .arc = SlotStartAndEnd, .startAngle = 90, .endAngle = -360},
        {.position = 2, .x = 50 * std::cos(float(Round / 4)), .y = 50 * std::sin(float(Round / 4)), .width = 10, .radius = 50, .arc = SlotMiddleAndSweep,
         .middleAngle = 45, .sweep = 90},
    };
    for (const auto& s : same) {
        CAPTURE(int(s.arc));
        const auto box = VectorArrayExtents(CurvedSlotPoints(s)), expected = VectorArrayExtents(CurvedSlotPoints(quarter));
        CheckShape(CurvedSlotPoints(s), area, expected);
        CHECK(float(box.min.x) > -0.01f);
    }
    auto wide = quarter;
    wide.width = 100;
    CHECK(CurvedSlotPoints(wide).empty());
}

TEST_CASE_FIXTURE(TDrawingUser, "shapes from the menus are drawn, and asked for again when they can't be")
{
    PutParam(RectShapeBlock, TRectShapeParams{.width = 40, .height = 20, .radius = 5, .reference = 5});
    const struct { int command; const char* steps; const char* layer; } cases[] = {
        {PolygonsAndStars, "#6 esc", "11(0 0) 10(300 0) 10(300 200) 10(0 200) 10(0 0)"},                    // the plate
        {PolygonsAndStars, "#9 40 20 11 enter 60 30 0 [OK] 40 20 5 enter 60 30 90",
         "11(65 10) 10(55 10) 10(50 15) 10(50 45) 10(55 50) 10(65 50) 10(70 45) 10(70 15) 10(65 10)"},
        {PolygonsAndStars, "#11 40 20 enter 60 30 0", "11(40 30) 10(60 40) 10(80 30) 10(60 20) 10(40 30)"},
        {PolygonsAndStars, "#11 40 esc", ""},
    };
    for (const auto& c : cases) {
        CAPTURE(std::string(c.steps));
        Restart();
        Run(c.command, c.steps);
        CHECK(Layer() == c.layer);
    }
    CHECK(GetParam(RectShapeBlock).reference == 5);
}
