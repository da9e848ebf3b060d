#include "reliefobjects/engraved_lines.h"
#include "reliefobjects/object_dialog.h"
#include "reliefobjects/objects.h"
#include "services/parameter_store.h"

namespace {

const TVectorArray Bow{Start(10, 10), Line(10, 10, 1), Line(20, 20, 2), Line(30, 10, 1)};

struct TEngraver : TObjectUser {
    static void draw(TLineInputType how)
    {
        PutParam(LineInputBlock, TLineInputSettings{.InputType = how, .Depth = 0.5f, .MaxDepth = 1.2f, .DepthStep = 0.5f});
        ChooseEntry(5);
    }
    static TVectorArray lines() { return ReadObjectLayer().load(0)->contours; }
};

}  // namespace

TEST_CASE("the groove of a line engraving is as deep as its points, and no wider than its profile is there")
{
    WriteProfile("ROOF.PLI", {Start(0, 2), P(4, 0)});
    CheckHeights(Computed("LINGRA \"ROOF.PLI\" 1 5 0 1", {Start(10, 10), Line(10, 10, 0), Line(30, 10, 2)}),
                 {{20, 10, 1}, {20, 11, 0.5f}, {20, 12.5f, Nothing}, {32, 10, 1}});
    CheckHeights(Computed("LINGRA \"ROOF.PLI\" 1 5 0.5 3", SplineFromControlPoints(Bow)), {{10, 10, 1.5f}, {20, 20, 2.5f}, {20, 10, Nothing}});
}

TEST_CASE("an engraved spline gives its control points back, and keeps within their depths")
{
    const TVectorArray dot{Start(1, 1), Line(1, 1, 1)}, stroke = dot + TVectorArray{Line(5, 1, 2)};
    const auto steep = stroke + TVectorArray{Line(6, 1, 5), Line(20, 4, 5), Line(21, 4, 1)};
    for (const auto& controls : {dot, stroke, Bow, steep}) {
        const auto spline = SplineFromControlPoints(controls);
        CHECK(Text(KeepControlPoints(spline)) == Text(controls));
        CHECK(std::ranges::all_of(std::span(spline).subspan(1), [](const auto& r) { return r.z >= 1 && r.z <= 5; }));
    }
    CHECK(Text(SplineFromControlPoints(stroke + TVectorArray{Line(5, 1, 2)})) == Text(SplineFromControlPoints(stroke)));
}

TEST_CASE_FIXTURE(TEngraver, "a line engraving is drawn with depths that F3 and F4 change within their limits")
{
    draw(InputByPositions);
    type("10 10");
    Script::PressKey(Key::F3);
    Script::PressKey(Key::F3);
    type("20 10");
    Script::PressKey(Key::F4);
    type("20 20");
    Script::PressKeys("\x1B");
    run(NewLineEngraving);

    CHECK(ReadObjectProperties(1) == "LINGRA \"LINE0001.PLI\" 1 5 0 1");
    CHECK(objects() == "11(10 10 -1001) 12(10 10 0.5) 12(20 10 1.2) 12(20 20 0.7)");
    CHECK(+GetParam(LineInputBlock).Depth == doctest::Approx(0.7));
    CheckHeights(relief(), {{20, 10, -1.2f}, {10, 20, 0}}, 0.03f);
}

TEST_CASE_FIXTURE(TEngraver, "the right button ends an engraved spline with a point of its own, and before the first one cancels")
{
    draw(InputAsSpline);
    cancel();
    ChooseEntry(5);
    type("10 10");
    type("20 20");
    Script::Click(WorldToScreenX(30), WorldToScreenY(10), MouseButton::Right);
    run(NewLineEngraving);

    const auto controls = KeepControlPoints(lines());
    REQUIRE(controls.size() == 4);
    CHECK(std::hypot(controls[3].x - 30, controls[3].y - 10) < 0.1f);
    CHECK(lines().size() > 40);
}

TEST_CASE_FIXTURE(TEngraver, "freehand strokes become one engraving, each with its ramp")
{
    draw(InputFreehand);
    for (const float y : {10.0f, 20.0f}) {
        Script::Drag(WorldToScreenX(10), WorldToScreenY(y), WorldToScreenX(30), WorldToScreenY(y));
        type("0.5");
        type("1.5");
    }
    cancel();
    run(NewLineEngraving);

    CHECK(ReadObjectLayer().objects.size() == 1);
    CheckHeights(relief(), {{20, 10, -1}, {25, 20, -1.25f}, {20, 15, 0}}, 0.05f);
    CHECK(+GetParam(LineInputBlock).RampEnd == 1.5f);
}

TEST_CASE_FIXTURE(TEngraver, "a stored spline is edited by its control points")
{
    store("LINGRA \"#Rad003.000\" 1 5 0 3", SplineFromControlPoints(Bow));
    ChooseEntry(4);
    clickAt(13, 13);
    type("8 12");
    cancel();
    ChooseEntry(6);
    clickAt(20, 19);
    type("1.5");
    cancel();
    ChooseEntry(8);
    ChooseEntry(9);
    CHECK(OpenReliefObjectDialog(0));

    CHECK(Text(lines()) == Text(SplineFromControlPoints({Start(8, 12), Line(8, 12, 1), Line(20, 20, 1.5f), Line(30, 10, 1)})));
}

TEST_CASE_FIXTURE(TEngraver, "an engraving that was changed cuts into what all others have made, and one that is only looked at keeps its place")
{
    WriteProfile("ROOF.PLI", {Start(0, 2), P(4, 0)});
    store("LINGRA \"ROOF.PLI\" 1 5 0 0", {Start(10, 10), Line(10, 10, 1), Line(30, 10, 1)});
    store("STRECK \"ROOF.PLI\" 1 4 0 0", {Start(20, 2), P(20, 20)});
    const auto numbers = [] {
        std::string found;
        for (const auto& object : ReadObjectLayer().objects) found += std::to_string(object.number);
        return found;
    };
    for (const bool changes : {false, true}) {
        if (changes) ChooseEntry(2);          // round ends
        ChooseEntry(9);
        CHECK(OpenReliefObjectDialog(0));
        CHECK(Script::Done());
        CHECK(numbers() == (changes ? "21" : "12"));
    }
}
