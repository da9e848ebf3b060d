#include "relief/relief_settings.h"
#include "relief/reliefs.h"
#include "relief/shading.h"
#include "relief/views_3d.h"
#include "relief/work_files.h"
#include "services/parameter_store.h"
#include "services/whole_files.h"
#include "store/relief_path_settings.h"

TEST_CASE_FIXTURE(TReliefScreen, "slopes that face the lamp are lighter, and a part is drawn like the whole")
{
    setRelief(Pyramid());
    CHECK(brightnessAt(10, 20) > brightnessAt(30, 20) + 30);
    CHECK(brightnessAt(20, 30) > brightnessAt(20, 10) + 30);

    const auto whole = SaveScreenRect(WorkLeft, WorkTop, WorkRight, WorkBottom);
    DrawWorkGrid(Pyramid(), {{KindBoxMin, 15, 12}, {KindBoxMax, 26, 23}});
    const auto again = SaveScreenRect(WorkLeft, WorkTop, WorkRight, WorkBottom);
    int differing = 0;
    for (int y = 0; y < whole.Height(); y++) differing += !std::equal(whole.Row(y), whole.Row(y) + whole.Width(), again.Row(y));
    CHECK(differing == 0);
}

TEST_CASE_FIXTURE(TReliefScreen, "a rendered relief holds its light, and the relief comes back afterwards")
{
    setRelief(Pyramid());
    const auto before = ReadWholeFile(ReliefFileName);
    for (const float tilt : {0.0f, 20.0f}) {
        CAPTURE(tilt);
        MakeReliefUndo();
        REQUIRE(FinishReliefCalculation({.tilt = tilt}));
        const auto shades = relief();
        const int middle = shades.rows() / 2;
        CHECK(HoldsShades(shades.header));
        CHECK(shades.at(middle, 10) > shades.at(middle, 30) + 1000);
        RevertReliefFromUndo();
        CHECK(ReadWholeFile(ReliefFileName) == before);
    }
}

TEST_CASE_FIXTURE(TReliefScreen, "in space, what is nearer hides what lies behind it")
{
    constexpr uint32_t red = 0xFF0000;
    const auto pyramid = Pyramid();
    const TExtents3D box{{KindBoxMin, 0, 0, 0}, {KindBoxMax, 40, 40, 10}};
    const auto showsLineAt = [&](float y, float turn) {
        const auto projection = ProjectionOf(box, turn, 90);
        ZoomToExtents(ProjectedBox(projection, box));
        TSpacePicture picture(projection);
        DrawReliefBlock(picture, pyramid, {turn, 90, ViewAsFaces});
        const auto middle = picture.corner(20, y, 5, red);
        picture.line(picture.corner(-1e6f, y, 5, red), middle);
        picture.show();
        return DrawingTarget().PixelAt(WorkLeft + int(std::lround(middle.x)), WorkTop + int(std::lround(middle.y))) == red;
    };
    CHECK(showsLineAt(0, 0));
    CHECK_FALSE(showsLineAt(40, 0));
    CHECK(showsLineAt(40, 180));
}

TEST_CASE_FIXTURE(TReliefScreen, "the view's dialog gives its angles back only when it is accepted")
{
    TViewAngles view{180, 85, 0};
    for (const char* end : {"\x1B", "\r"}) {
        for (const Key key : {Key::Right, Key::Up, Key::Up}) Script::PressKey(key);
        Script::PressKeys(end);
    }
    CHECK(View3DDialog(view) == ViewCancelled);
    CHECK(view.turn == 180);
    CHECK(View3DDialog(view) == ViewAccepted);
    CHECK(view.turn == -175);
    CHECK(view.tilt == 90);
}

TEST_CASE_FIXTURE(TReliefScreen, "a 3-D view remembers its angles and leaves the relief alone")
{
    setRelief(Pyramid());
    const auto before = ReadWholeFile(ReliefFileName);
    Script::PressKey(Key::Left);
    Script::PressKeys("\r");
    ShowLevelLines3D();
    CHECK(+GetParam(ReliefPathBlock).Turn == 25);

    Script::PressKey(Key::Left);
    SUBCASE("but not after a cancel")
    {
        Script::PressKeys("\x1B");
        ShowRelief3DView();
    }
    SUBCASE("but not those of a look at paths")
    {
        Script::PressKeys("\r");
        ShowVectorsIn3DView("PLayer");
    }
    CHECK(+GetParam(ReliefPathBlock).Turn == 25);
    CHECK(ReadWholeFile(ReliefFileName) == before);
}

TEST_CASE_FIXTURE(TReliefScreen, "a grid over a drawing that is far larger than the view stays small")
{
    const auto header = ReliefHeaderOverBox({{KindBoxMin, 0, 0, 0}, {KindBoxMax, 4500, 3500, 2}}, 0.25f);
    CHECK(header.Rows * header.Columns < 17'000'000);
    CHECK(XOfColumn(header, header.Columns - 1) == doctest::Approx(4500).epsilon(0.001));
}
