// Cut-outs, pockets, holes and hole patterns, by what is left of the material.
#include <utility>

#include "machining/drill_patterns.h"
#include "machining/workshop.h"
#include "paths/depth_passes.h"

namespace {

const TVectorArray Shape = LShape();

TVectorArray Circle(double x, double y, double radius) { return Moved(AroundCentre(72, [=](double) { return radius; }), 0, x, y); }
TVectorArray Dot(float x, float y) { return {{KindContour, x, y, 0}, {KindPoint, x, y, 0}}; }

std::string Places(const TVectorArray& points)
{
    std::string text, last;
    for (const auto& r : PointsOf(points)) {
        const auto place = std::to_string(std::lround(r.x)) + ',' + std::to_string(std::lround(r.y)) + ' ';
        if (place != std::exchange(last, place)) text += place;
    }
    return text;
}

double FarthestFrom(const TVectorArray& path, double x, double y)
{
    double farthest = 0;
    for (const auto& r : PointsOf(path)) farthest = std::max(farthest, std::hypot(r.x - x, r.y - y));
    return farthest;
}

}  // namespace

TEST_CASE_FIXTURE(TMachinist, "helical holes take the size of the drawn circles, and leave no crescent at the wall")
{
    for (const char* entry : {"#6 f1", "#9 f1"}) {
        CAPTURE(entry);
        Draw(Circle(20, 30, 2.5) + Circle(50, 30, 2.5));
        run(Holes, entry);
        const TBlock block(Paths());
        for (const double x : {20, 50}) {
            const auto ring = [=](double from, double to) {
                return block.where([=](double px, double py) { return std::hypot(px - x, py - 30) > from && std::hypot(px - x, py - 30) < to; });
            };
            CHECK(ring(1, 2.4).least == 3);
            CHECK(ring(2.6, 5).most == 0);
        }
    }
}

TEST_CASE_FIXTURE(TMachinist, "a circle proposes the diameter that was typed, the first of several for all, and one in single lines is one hole")
{
    TVectorArray lines;
    const auto circle = Circle(20.3, 30.7, 2.5);
    for (size_t i = 1; i < circle.size(); i++) lines.insert(lines.end(), {{KindContour, circle[i - 1].x, circle[i - 1].y}, circle[i]});
    const auto coarse = Moved(AroundCentre(30, [](double) { return 2.5; }), 0, 20.3, 30.7);
    for (const auto& drawn : {circle, lines, coarse})
        for (const char* entry : {"#5 f1", "#6 f1", "#7 f1", "#8 f1", "#9 f1"}) {
            CAPTURE(std::string(entry));
            Draw(drawn);
            run(Holes, entry);
            CHECK(+GetParam(CutOutBlock).HoleDiameter == doctest::Approx(5).epsilon(0.0001));
            CHECK(FarthestFrom(Paths(), 20.3, 30.7) == doctest::Approx(1.5).epsilon(0.001));
        }
    for (const auto& several : {circle + Circle(50, 30, 4), Dot(20.3f, 30.7f) + circle, coarse + Dot(20.3f, 30.7f)}) {
        Draw(several);
        run(Holes, "#5 f1");
        CHECK(+GetParam(CutOutBlock).HoleDiameter == doctest::Approx(5).epsilon(0.0001));
    }
}

TEST_CASE_FIXTURE(TMachinist, "a circle with its centre point is one hole")
{
    for (const auto& drawn : {Dot(30, 30) + Circle(30, 30, 2.5), Circle(30, 30, 2.5) + Dot(30, 30)}) {
        Draw(Circle(30, 30, 2.5));
        run(Holes, "#5 f1");
        const auto once = Text(PointsOf(Paths()));
        Draw(drawn);
        run(Holes, "#5 f1");
        CHECK(Text(PointsOf(Paths())) == once);
    }
}

TEST_CASE_FIXTURE(TMachinist, "a hole narrower than its tool is asked about")
{
    cutOut.HoleDiameter = 1.9f;
    for (const bool wanted : {false, true}) {
        Draw(Dot(30, 30));
        run(Holes, wanted ? "#5 f1 [Ja]" : "#5 f1 [Nein]");
        CHECK(Paths().empty() != wanted);
    }
}

TEST_CASE_FIXTURE(TMachinist, "a cut-out goes through on its side of the line, however the contour was drawn")
{
    for (const bool inside : {true, false})
        for (const uint8_t direction : {ClimbMilling, ConventionalMilling})
            for (const float share : {0.0f, 10.0f}) {
                CAPTURE(inside);
                CAPTURE(direction);
                CAPTURE(share);
                auto tool = EndMill;
                tool.Sof = share;
                StoreToolRecord(0, tool);
                cutOut.Direction = direction;
                const auto drawn = share > 0 ? Turned(Shape) : Shape;
                Draw(drawn);
                run(Holes, inside ? "#1 f1" : "#2 f1");
                const TBlock block(Paths());
                CHECK((inside ? block.between(Shape, -Far, -Hair) : block.between(Shape, Hair, Far)).most == 0);
                CHECK((inside ? block.between(Shape, 0.35, 1.9) : block.between(Shape, -1.9, -0.35)).least == doctest::Approx(3));
                CHECK(block.deepest() == doctest::Approx(3));
                CHECK((Area(Moved(PointsOf(Paths()), 0, -25, -25)) > 0) == (inside == (direction == ClimbMilling)));
                CHECK(Text(Drawing()) == Text(drawn));
            }
}

TEST_CASE_FIXTURE(TMachinist, "the tabs of a cut-out are as wide and as high as they were set, also when depth passes go deeper")
{
    cutOut.TabCount = 2, cutOut.TabAngle = 0, cutOut.TabWidth = 4, cutOut.TabHeight = 0.5f;
    auto tool = EndMill;
    tool.STi = 1.2f;                          // the second pass ends just above the tabs
    StoreToolRecord(0, tool);
    Draw(Rectangle(20, 20, 60, 40));
    run(Holes, "#2 f1");
    for (const float extra : {0.0f, 0.2f}) {
        CAPTURE(extra);
        const TBlock block(CutInDepthPasses(Paths(), EndMill, {.extraDepth = extra, .infeed = 0}).value());
        for (const double y : {19.0, 41.0}) {
            for (const double x : {38.2, 40.0, 41.8}) CHECK(block.at(x, y) == doctest::Approx(2.5));
            for (const double x : {37.8, 42.2}) CHECK(block.at(x, y) == doctest::Approx(3 + extra));
        }
    }
}

TEST_CASE_FIXTURE(TMachinist, "the number of tabs that is typed for a path is proposed for the next one, and milling properties keep theirs")
{
    cutOut.TabCount = 4;
    for (const char* steps : {"#2 enter enter 0", "#2 f1"}) {
        CAPTURE(std::string(steps));
        Draw(Shape);
        run(Holes, steps);
        CHECK(TBlock(Paths()).between(Shape, -1.9, -0.35).least == doctest::Approx(3));
        cutOut = GetParam(CutOutBlock);
        CHECK(+cutOut.TabCount == 4);
    }
    Draw(Shape);
    run(Holes, "#11 enter enter enter enter enter enter 3 f1 esc");         // whoever sets it there wants it for both
    cutOut = GetParam(CutOutBlock);
    Draw(Shape);
    run(Holes, "#2 f1");
    CHECK(TBlock(Paths()).between(Shape, -1.9, -0.35).least < 3);
}

TEST_CASE_FIXTURE(TMachinist, "a pocket has a level floor and whole walls")
{
    for (const float share : {0.0f, 20.0f})
        for (const float angle : {0.0f, 15.0f}) {
            CAPTURE(share);
            CAPTURE(angle);
            const double slope = 3 * std::tan(angle * Pi / 180);
            auto tool = EndMill;
            tool.Sof = share, tool.FWi = angle, tool.SnR = 3;
            StoreToolRecord(0, tool);
            Draw(Shape);
            run(Holes, "#3 f1");
            const TBlock block(Paths());
            CHECK(block.between(Shape, -Far, -Hair).most == 0);
            CHECK(block.between(Shape, 2 * slope + 0.45, Far).least == doctest::Approx(3));
            CHECK(block.deepest() == doctest::Approx(3));
        }
}

TEST_CASE_FIXTURE(TMachinist, "what can't be milled leaves no path, and the selection once")
{
    const struct { TVectorArray drawing; const char* steps; int station = 1; } cases[] = {
        {Rectangle(20, 20, 21, 40), "#1 f1 [OK]"},          // narrower than the tool
        {Shape + Rectangle(65, 20, 70, 40), "#3 [OK]"},
        {Shape, "#2 f1 [OK]", 0},
        {Shape, "#2 esc"},
        {Circle(30, 30, 0.5), "#10 f1 [OK] esc"},           // a countersink smaller than its hole
    };
    for (const auto& c : cases) {
        CAPTURE(std::string(c.steps));
        auto tool = EndMill;
        tool.WSt = uint16_t(c.station);
        StoreToolRecord(0, tool);
        Draw(c.drawing);
        run(Holes, c.steps);
        CHECK(Paths().empty());
        CHECK(Text(Drawing()) == Text(c.drawing));
    }
}

TEST_CASE_FIXTURE(TMachinist, "holes get the drawn diameter and the tool's depth, at each element")
{
    for (const char* entry : {"#5", "#6", "#7", "#8", "#9"}) {
        CAPTURE(std::string(entry));
        Draw(Dot(50, 30) + Circle(20, 20, 1.8));
        run(Holes, std::string(entry) + " f1");
        const TBlock block(Paths());
        const auto fromHoles = [](double x, double y) { return std::min(std::hypot(x - 20, y - 20), std::hypot(x - 50, y - 30)); };
        CHECK(block.where([&](double x, double y) { return fromHoles(x, y) > 1.81; }).most == 0);
        CHECK(block.where([&](double x, double y) { return fromHoles(x, y) < 1.75; }).least >= 3 - cutOut.HelixPitch);
        CHECK(block.deepest() == doctest::Approx(3));
    }
}

TEST_CASE_FIXTURE(TMachinist, "a helix leaves no core in a wide hole, whether a circle follows or not")
{
    for (const char* entry : {"#6 f1", "#9 f1"}) {
        CAPTURE(std::string(entry));
        Draw(Circle(30, 30, 3.5));
        run(Holes, entry);
        CHECK(TBlock(Paths()).where([](double x, double y) { return std::hypot(x - 30, y - 30) < 3.4; }).least >= 3 - cutOut.HelixPitch);
    }
}

TEST_CASE_FIXTURE(TMachinist, "holes and cut-outs are true to size with a drill and a ball nose, too, whose tips have no width")
{
    const TToolRecord drill{.FEt = 3, .FrS = 0.05f, .FWi = 59, .SnR = 1.5f, .WSt = 1}, ball{.FEt = 3, .FrK = 1, .SnR = 1, .WSt = 1};
    cutOut.HoleDiameter = 3;
    for (const auto& tool : {drill, ball}) {
        const float radius = tool.SnR;
        CAPTURE(radius);
        StoreToolRecord(0, tool);
        Draw(Dot(50, 30));
        run(Holes, "#5 f1");
        CHECK(FarthestFrom(Paths(), 50, 30) == doctest::Approx(1.5 - radius));
    }
    Draw(Shape);
    run(Holes, "#2 f1");
    CHECK(TBlock(Paths()).between(Shape, Hair, Far).most == 0);
}

TEST_CASE_FIXTURE(TMachinist, "a single circle is drilled as large as it was drawn, and a countersink slopes to its hole")
{
    Draw(Circle(30, 30, 4));
    run(Holes, "#5 f1");
    CHECK(TBlock(Paths()).at(33.8, 30) == doctest::Approx(3));
    CHECK(TBlock(Paths()).at(34.2, 30) == 0);

    cutOut.HoleDiameter = 4, cutOut.BoreDepth = 0.5f;
    Draw(Circle(30, 30, 4));
    run(Holes, "#10 f1");
    const TBlock block(Paths());
    CHECK(block.at(34.2, 30) == 0);
    CHECK(block.at(33, 30) == doctest::Approx(1.5).epsilon(0.1));
    CHECK(block.at(31.8, 30) == doctest::Approx(3));
}

TEST_CASE_FIXTURE(TMachinist, "a pointed tool makes a countersink's cone alone, however deep its list says, and is refused where it is flatter")
{
    cutOut.HoleDiameter = 5;
    for (const float above : {0.0f, 1.5f})                  // the cylinder for the screw's head, which the tool's flank opens
        for (const float depth : {6.0f, 2.5f, 1.0f}) {
            CAPTURE(above);
            CAPTURE(depth);
            cutOut.BoreDepth = above;
            StoreToolRecord(0, {.FEt = depth, .FWi = 45, .SnR = 6, .WSt = 1, .STi = 1});
            Draw(Circle(30, 30, 5));
            run(Holes, "#10 f1");
            const TBlock block(Paths());
            CHECK(block.where([=](double x, double y) { return std::hypot(x - 30, y - 30) > 5.05 + above; }).most < 0.05);
            CHECK(block.at(33.6, 30) == doctest::Approx(1.4 + above).epsilon(0.1));
            CHECK(block.at(34.8, 30) >= above);
            CHECK(block.deepest() == doctest::Approx(2.5 + above).epsilon(0.01));
        }
    for (const float angle : {60.0f, 180.0f}) {             // narrower than the tool, and without a cone
        cutOut.SinkAngle = angle;
        Draw(Circle(30, 30, 5));
        run(Holes, "#10 f1 [OK] esc");
        CHECK(Paths().empty());
    }
}

TEST_CASE_FIXTURE(TMachinist, "a countersink as wide as its hole has no bore, and the hole below begins at the surface")
{
    cutOut.HoleDiameter = cutOut.SinkDiameter = 8, cutOut.BoreDepth = 2.5f;
    Draw(Dot(30, 30));
    run(Holes, "#10 f1");
    const auto path = PointsOf(Paths());
    for (size_t i = 1; i < path.size(); i++)
        if (path[i - 1].kind == KindContour && path[i].kind == KindLine) CHECK(+path[i].z <= EndMill.STi);
    CHECK(TBlock(path, EndMill).at(33, 30) == doctest::Approx(3));
}

TEST_CASE("the holes of a pattern lie in the order in which they are drilled")
{
    const TVectorRecord origin{KindPoint, 0, 0, 0};
    CHECK(Places(HolesOnCircle(origin, 4, 45, 100)) == "35,35 -35,35 -35,-35 35,-35 ");
    const struct { THoleMatrix matrix; const char* places; } cases[] = {
        {{3, 2, 10, 5}, "0,0 10,0 20,0 20,5 10,5 0,5 "},
        {{3, 2, 10, 10, 50, RowsToRight, RowsUpwards}, "0,0 10,0 20,0 5,10 15,10 "},
        {{3, 2, 10, 10, 50, RowsToLeft, RowsDownwards}, "20,10 10,10 0,10 15,0 5,0 "},
        {{2, 2, -10, -5}, "0,0 -10,0 -10,-5 0,-5 "},
    };
    for (const auto& c : cases) CHECK(Places(HolesInMatrix(origin, c.matrix)) == c.places);
}

TEST_CASE_FIXTURE(TMachinist, "hole patterns are drilled where the user says")
{
    const struct { const char* steps; const char* places; } cases[] = {
        {"#1 @30,20 f1", "30,20 "},
        {"#2 40,30 enter enter 2 0 20 f1", "50,30 30,30 "},
        {"#3 10,10 3 5 2 f1", "10,10 15,12 20,14 "},
        {"#3 10,10 1 0 0 [OK]", ""},
        {"#4 10,10 300 300 1 1 [OK]", ""},                  // too many
        {"#6 f1", "40,30 "},
        {"#8 f1 f1", "10,10 40,10 70,10 70,30 70,50 40,50 10,50 10,30 "},
        {"#9 20 f1", "20,20 40,20 40,40 20,40 "},
        {"#10 f1", "20,20 40,20 40,40 20,40 "},
    };
    cutOut.HoleDiameter = 2;
    for (const auto& c : cases) {
        CAPTURE(std::string(c.steps));
        Draw(Rectangle(20, 20, 40, 40));
        run(DrillRow, c.steps);
        CHECK(Places(Paths()) == c.places);
        if (*c.places) CHECK(DeepestOf(Paths()) == 3);
        CHECK(Drawing().size() == 5);
    }
    Draw(TVectorArray{{KindContour, 8, 52}} + Rectangle(20, 20, 40, 40) + Rectangle(40, 20, 60, 40));      // neighbours from an inserted file
    run(DrillRow, "#10 f1");
    CHECK(Places(Paths()) == "20,20 40,20 40,40 20,40 60,20 60,40 ");
}

TEST_CASE_FIXTURE(TMachinist, "the curves into a finishing contour keep off the wall across a narrow place")
{
    TVectorArray keyhole;
    AddContour(keyhole, {{30, 33.05}, {30, 50}, {10, 50}, {10, 30}, {70, 30}, {70, 33.05}});
    StoreToolRecord(0, {.FEt = 3, .FrS = 1.5f, .SnR = 1.5f, .WSt = 1, .Sof = 20});
    Draw(keyhole);
    run(Holes, "#1 f1");
    const auto cuts = CutsOf(PointsOf(Paths()));
    REQUIRE(cuts.size() > 10);
    for (const auto& cut : cuts) CHECK(DistanceTo(keyhole, cut.to.x, cut.to.y) > 1.495);
}
