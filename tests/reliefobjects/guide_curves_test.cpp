#include "reliefobjects/kernels/guide_surface.h"
#include "reliefobjects/kinds/guide_profile.h"
#include "reliefobjects/objects.h"

namespace {

constexpr float Separator = -10001;
const TVectorArray Lower{Start(5, 5), Line(5, 5, 0), P(35, 5)}, Upper{P(5, 17, Separator), Line(5, 17, 0), P(35, 17)};

struct TGuideUser : TObjectUser {
    TGuideUser() { pool({Start(5, 5), P(35, 5), Start(5, 13), P(35, 13), Start(4, 7), P(36, 7)}); }
    static void pickCurves()
    {
        clickAt(20, 5);
        clickAt(20, 13);
    }
    static void acceptProfile() { Script::Click(ScreenMaxX - 37, (WorkTop + 30) / 16 * 16 + 14); }
};

}  // namespace

TEST_CASE("a guide curve object stretches its profile between two curves")
{
    WriteProfile("GABLE.PLI", {Start(0, 0), {KindApex, 3, 1, 0}, P(6, 0)});
    WriteProfile("LEVEL.PLI", {Start(0, 0), P(6, 0)});
    SUBCASE("as high as it is, on its base height")
    {
        CheckHeights(Computed("LEITKU 2 0 5 0 1 \"GABLE.PLI\"", Lower + Upper), {{20, 11, 6}, {20, 8, 5.5f}, {20, 4, Nothing}, {36, 11, Nothing}});
    }
    SUBCASE("higher where they lie further apart")
    {
        CheckHeights(Computed("LEITKU 2 0 0 1 1 \"GABLE.PLI\"", Lower + TVectorArray{P(5, 11, Separator), P(35, 29)}), {{10, 9.5f, 1.5f}, {30, 15.5f, 3.5f}});
    }
    SUBCASE("up to a target height") { CheckHeights(Computed("LEITKU 2 10 0 0 1 \"GABLE.PLI\"", Lower + Upper), {{20, 11, 10}, {20, 8, 5}}); }
    SUBCASE("on the heights of the curves")
    {
        CheckHeights(Computed("LEITKU 0 0 0 0 1 \"LEVEL.PLI\"", Lower + TVectorArray{P(5, 17, Separator), Line(5, 17, 2), Line(35, 17, 4)}), {{20, 11, 1.5f}});
    }
    SUBCASE("with its apex on the middle curve, as far as that goes")
    {
        const TVectorArray middle{P(5, 7, Separator), Line(5, 7, 1), Line(20, 7, 1)};
        CheckHeights(Computed("LEITKU 2 0 0 1 1 \"GABLE.PLI\"", Lower + Upper + middle), {{10, 7, 2}, {10, 12, 1}, {30, 11, 1}});
        CheckHeights(Computed("LEITKU 2 0 0 1 1 \"LEVEL.PLI\"", Lower + Upper + middle), {{10, 7, 1}, {10, 12, 0.5f}});
    }
    SUBCASE("without holes or roughness, however fine the profile")
    {
        TVectorArray ramp{Start(0, 0)};
        for (int i = 1; i <= 80; i++) ramp.push_back(P(float(i), float(i) / 10));
        WriteProfile("RAMP.PLI", ramp);
        const auto grid = Computed("LEITKU 2 0 0 0 1 \"RAMP.PLI\"", {Start(5, 2), P(15, 28), P(21, 2, Separator), P(31, 28)});
        float worst = 0;
        for (float y = 2; y <= 28; y += 0.25f)
            for (float x = 15; x <= 21; x += 0.25f) worst = std::max(worst, std::abs(HeightAt(grid, x, y) - (x - 5 - (y - 2) / 2.6f) / 2));
        CHECK(worst < 0.002f);
    }
    SUBCASE("but not from a point")
    {
        CheckHeights(Computed("LEITKU 2 0 0 1 1 \"GABLE.PLI\"", Lower + TVectorArray{P(5, 17, Separator), P(5, 17)}), {{10, 7, Nothing}});
    }
}

TEST_CASE("the file of a guide profile holds its values and its apex")
{
    const TGuideProfileParams written{0.5f, 30, 2, 10, -20, 0.25f, 70};
    REQUIRE(WriteGuideProfileFile(written, "G.PLI"));
    TGuideProfileParams read;
    CHECK(ReadGuideProfileParameters(read, "G.PLI"));
    CHECK(read == written);
    const auto points = ReadProfileFile("G.PLI");
    REQUIRE(points.size() == 83);
    CHECK(Text({points[0], points[1], points[41], points[81], points[82]}) == "11(0 0) 10(0 0.5) 16(3 2) 10(6 0.25) 10(6 0)");
}

TEST_CASE_FIXTURE(TGuideUser, "a guide curve object is made from three picked curves and a profile of its editor")
{
    pickCurves();
    clickAt(20, 7);
    ChooseEntry(8);
    acknowledge();                            // no profile yet
    ChooseEntry(1);
    type("");
    type("");
    type("2");
    acceptProfile();
    ChooseEntry(8);
    run(NewGuideCurves);
    CHECK(ReadObjectProperties(1) == "LEITKU 2 0 0 0 1 \"LEITK0001.PLI\"");
    CHECK(objects() == "11(5 5 -1001) 12(5 5) 10(35 5) 10(5 13 -10001) 12(5 13) 10(35 13) 10(4 7 -10001) 12(4 7) 10(36 7)");
    CHECK(pool() == "");
    CheckHeights(relief(), {{20, 7, 2}, {20, 15, 0}});
}

TEST_CASE_FIXTURE(TGuideUser, "a guide profile that is shaped twice is one file")
{
    pickCurves();
    cancel();                                 // no middle curve
    ChooseEntry(1);
    type("0.5");
    acceptProfile();
    ChooseEntry(1);
    type("0.25");
    acceptProfile();
    ChooseEntry(8);
    run(NewGuideCurves);
    CHECK(ReadObjectProperties(1) == "LEITKU 2 0 0 1 1 \"LEITK0001.PLI\"");
    CHECK(std::ranges::distance(std::filesystem::directory_iterator("PROJECT"), std::filesystem::directory_iterator()) == 1);
}

TEST_CASE_FIXTURE(TGuideUser, "the curves of a cancelled guide curve object go back to the pool")
{
    pickCurves();
    cancel();                                 // no middle curve
    cancel();
    run(NewGuideCurves);
    CHECK(objects() == "");
    CHECK(pool() == "11(4 7) 10(36 7) 11(5 5) 10(35 5) 11(5 13) 10(35 13)");
}

TEST_CASE_FIXTURE(TGuideUser, "the editor of guide profiles leaves a drawn profile alone")
{
    WriteProfile("DRAWN.PLI", {Start(0, 0), P(3, 1), P(6, 0)});
    type("0.5");
    acceptProfile();
    CHECK(ProjectRelativeName(EditGuideCurveProfile("DRAWN.PLI")) == "LEITK0001.PLI");
    CHECK(ReadProfileFile(ObjectFile("DRAWN.PLI")).size() == 3);
}
