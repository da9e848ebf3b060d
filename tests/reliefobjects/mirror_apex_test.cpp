#include "reliefobjects/objects.h"

TEST_CASE("a mirror apex rises from its contour to the apex line, by the factors along that")
{
    const auto roof = Rectangle(5, 10, 35, 20) + TVectorArray{P(12, 12, -10001), Line(12, 12, 1), Line(28, 12, 2)};
    for (const auto* methodAndStep : {"1 4 \".pli\" 1", "2 4 \".pli\" 4", "3 4 \".pli\" 0"}) {
        INFO(std::string(methodAndStep));
        CheckHeights(Computed(std::string("SURFA3 2 0 0 1 1 ") + methodAndStep, roof),
                     {{20, 12, 4}, {20.25f, 11, 2.516f}, {20, 18, 1.75f}, {20, 10, 1}, {20, 9, Nothing}});
    }
    // Beside the line's end the methods differ: along the ray to 5, 19, or straight to the nearest edge.
    CheckHeights(Computed("SURFA3 2 0 0 0 1 1 4 \".pli\" 1", roof), {{7, 17, 0.571f}});
    CheckHeights(Computed("SURFA3 2 0 0 0 1 2 4 \".pli\" 1", roof), {{7, 17, 0.441f}});
    CHECK(PropertyLineOf(*NewMirrorApexObject()) == "SURFA3 1 0 0 0 2 2 4 \".pli\" 4");
}

TEST_CASE_FIXTURE(TObjectUser, "contour and apex line are picked one after the other")
{
    AutomarkOn = false;
    pool(Rectangle(5, 10, 35, 20) + TVectorArray{Start(12, 15), P(28, 15)});
    clickAt(20, 10);
    clickAt(20, 15);
    ChooseEntry(10);
    run(NewMirrorApex);
    CHECK(objects().ends_with("10(12 15 -10001) 12(12 15 1) 12(28 15 1)"));
    CHECK(pool() == "");
    CheckHeights(relief(), {{20, 15, 1}});
}
