// Patterns that clear the plate.
#include "machining/area_clearing.h"
#include "machining/plate_patterns.h"
#include "machining/workshop.h"
#include "services/parameter_store.h"
#include "store/relief_path_settings.h"

TEST_CASE_FIXTURE(TMachinist, "every pattern sweeps all of its box and stays in it")
{
    for (const TExtentsRecord box : {TExtentsRecord{{0, 10, 10}, {0, 50, 34}}, {{0, 10, 10}, {0, 27.3f, 41.1f}}})
        for (const char strategy : {'H', 'V', 'S', 'R', 'U', 'T'})
            for (const int variant : {0, 1}) {
                CAPTURE(+box.max.x);
                CAPTURE(strategy);
                CAPTURE(variant);
                const bool zigzag = strategy == 'H' || strategy == 'V';
                const auto path = zigzag ? ZigzagOver(box, strategy, 1.2f, variant == 1) : RectSpiralOver(box, strategy, 1.2f, 2.0f * float(variant));
                const auto outline = Rectangle(box.min.x, box.min.y, box.max.x, box.max.y);
                const TBlock block(path, EndMill);
                CHECK(block.between(outline, 0, Far).least == 3);
                CHECK(block.between(outline, -Far, -1.01).most == 0);
                CHECK(std::ranges::count(path, KindContour, &TVectorRecord::kind) == 1);
                if (zigzag) continue;
                CHECK((Area(Moved(path, 0, -20, -22)) > 0) == (strategy == 'S' || strategy == 'T'));
                CHECK((DistanceTo(outline, path[0].x, path[0].y) < 1) == (strategy == 'S' || strategy == 'U'));
            }
}

TEST_CASE_FIXTURE(TMachinist, "the smooth spiral leaves nothing standing")
{
    for (const char strategy : {'U', 'T'}) {
        CAPTURE(strategy);
        CHECK(TBlock(SmoothSpiralOver({{0, 10, 10}, {0, 50, 34}}, strategy, 1), EndMill).between(Rectangle(10, 10, 50, 34), 0, Far).least == 3);
    }
}

TEST_CASE_FIXTURE(TMachinist, "a pattern joins the layer and leaves alone what is drawn there")
{
    auto params = GetParam(ReliefPathBlock);
    params.RectStrategy = SweepOutwardsLeft;
    params.CircleCentreX = 40, params.CircleCentreY = 30, params.CircleRadius2 = 15;
    PutParam(ReliefPathBlock, &params, sizeof params);
    const auto drawn = Rectangle(1, 1, 3, 3);
    for (int entry = 1; entry <= 7; entry++) {
        CAPTURE(entry);
        Draw(drawn);
        run(ClearPlate, "[Ja] #" + std::to_string(entry) + (entry < 7 ? " f1" : ""));
        const auto layer = Paths(0);
        REQUIRE(layer.size() >= 2 * drawn.size());
        CHECK(Text({layer.begin(), layer.begin() + 5}) == Text(drawn));
        if (entry < 7) CHECK(TBlock(layer, EndMill).where([](double x, double y) { return std::hypot(x - 40, y - 30) < 14; }).least == 3);
        CHECK(RestoreUndoSnapshot(false));
        CHECK(Text(Paths(0)) == Text(drawn));
    }
}

TEST_CASE_FIXTURE(TMachinist, "a strategy is chosen by its letter, and upright rows keep their spacing")
{
    Draw({}, false);
    run(ClearPlate, "#4 v enter 0 7 f1");
    CHECK(GetParam(ReliefPathBlock).RectStrategy == SweepUpright);
    CHECK(+Paths(0).back().x == 77);
}

TEST_CASE_FIXTURE(TMachinist, "a spiral of too many points is refused")
{
    Draw({}, false);
    run(ClearPlate, "#1 0 0 0 9999 0.01 0.5 f1 [OK]");
    CHECK(Paths(0).empty());
}
