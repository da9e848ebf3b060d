#include "reliefmachining/hole_patterns.h"

#include "reliefmachining/workpiece.h"
#include "support/main_screen.h"

TEST_CASE("a picture's greys are sorted into classes on a raster of the wanted size")
{
    const auto picture = ReliefOf([](double x, double y) { return y > 7 ? 3 : x < 10 ? 0 : 1.4; }, 80, 60);
    const auto classes = ClassifyPictureCells(RasterOfPicture(picture, 40, 30, 2), 3);
    CHECK(std::array{classes[0].size(), classes[1].size(), classes[2].size()} == std::array<size_t, 3>{70, 70, 160});
    CHECK(std::array{classes[2][0].x, classes[2][0].y} == std::array<float, 2>{1, 29});
    CHECK(std::array{classes[1].back().x, classes[1].back().y} == std::array<float, 2>{39, 1});

    CHECK(ClassifyPictureCells(RasterOfPicture(ReliefOf([](double, double) { return 2; }, 2, 2), 10, 10, 1), 6)[0].size() == 100);     // one grey
    CHECK(RasterOfPicture(picture, 10000, 10000, 0.1f).empty());
}

TEST_CASE_FIXTURE(TMainScreen, "holes get their diameter and the tool's depth, milled or drilled")
{
    auto tool = FlatTool(0.5f);
    tool.FEt = 2;
    tool.STi = 0.7f;
    tool.Sof = 10;
    const TVectorArray centres{{KindContour, 13, 23}, {KindContour, 17, 23}};
    for (const float diameter : {1.0f, 1.8f}) {
        CAPTURE(diameter);
        TWorkpiece work(ReliefOf([](double, double) { return 0; }, 201, 101, 0.05));
        work.cut(*HolePaths(centres, diameter, tool), tool);
        for (const double x : {3, 7}) {
            CHECK(work.depthAt(x + diameter / 2 - 0.05, 3) == doctest::Approx(2));
            CHECK(work.depthAt(x, 3 - diameter / 2 + 0.05) == doctest::Approx(2));
            CHECK(work.depthAt(x + diameter / 2 + 0.05, 3) == 0);
        }
        CHECK(work.depthAt(5, 3) == 0);
    }
    for (const auto& point : HoleCircles({centres[0]}, 3)) CHECK(std::hypot(point.x - 13, point.y - 23) == doctest::Approx(1.5));
}
