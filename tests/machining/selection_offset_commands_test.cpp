#include "machining/selection_offset_commands.h"

#include "edit/user.h"
#include "machining/stroke_outlines.h"
#include "paths/contours.h"
#include "paths/shapes.h"
#include "store/extents.h"
#include "store/file_contents.h"
#include "store/tool_table.h"
#include "vectorops/depth_gradients.h"
#include "vectorops/selection_offset.h"

namespace {

struct TOffsetUser : TDrawingUser {
    static void Select(const TVectorArray& records)
    {
        Restart();
        WriteVectorFile("VekAR1.TMP", records);
        SetSelectionActive(true);
    }
    static void Run(int command, const std::string& steps)         // a menu stays where it opened
    {
        std::istringstream in(steps);
        for (std::string step; in >> step; Plan(step))
            for (int turn = 0; turn < 3 && step[0] != '['; turn++) Script::Call([] { Mouse(InputEvent::Kind::MouseMove, {10, 65}, 0); });
        RunCommand(command);
        CHECK(Script::Done());
    }
    static std::string Boxes()                 // of the layer's contours
    {
        TVectorArray corners;
        for (const auto& contour : SplitContours(ReadVectorFile("Layer0.TMP"))) {
            const auto [min, max] = VectorArrayExtents(contour);
            const auto rounded = [](float value) { return std::round(value * 200) / 200; };
            corners.insert(corners.end(), {{1, rounded(min.x), rounded(min.y)}, {5, rounded(max.x), rounded(max.y)}});
        }
        return Text(corners);
    }
};

const TVectorArray Square = Rectangle(10, 10, 30, 30);
const std::string AsDrawn = "1(10 10) 5(30 30)";

}  // namespace

TEST_CASE_FIXTURE(TOffsetUser, "offset commands put their lines into the layer, and one undo takes them back")
{
    const TVectorArray twoLines{Start(10, 10), P(30, 10), P(10, 20, PenUpDepth), P(30, 20)};
    const TVectorArray noArea{Start(40, 10), Line(50, 10, 1), Line(50, 20, 2), Line(40, 10, 1), Start(60, 10), P(70, 10)};
    const struct { int command; TVectorArray selected; std::string steps, boxes; } cases[] = {
        {56, twoLines, "#1 2 #3", "1(9 9) 5(31 11) 1(9 19) 5(31 21)"},
        {70, Square, "2 [Ja] [Ja] [Nein]", AsDrawn + " 1(8 8) 5(32 32) 1(6 6) 5(34 34)"},
        {71, Turned(Square), "2", "1(8 8) 5(32 32)"},
        {71, Square + noArea, "2", "1(40 10) 5(50 20) 1(60 10) 5(70 10) 1(8 8) 5(32 32)"},
        {72, Square, "2", AsDrawn + " 1(8 8) 5(32 32)"},
        {74, Square, "1.5", "1(8.5 8.5) 5(31.5 31.5)"},
        {704, Square, "0.025", AsDrawn + " 1(9.97 9.97) 5(30.03 30.03)"},
        {705, Square, "#5 [OK] #1 3 #5", AsDrawn + " 1(7 7) 5(33 33)"},             // the distance is 0 at first
        {705, Square, "#2 #4 #5", "1(13 13) 5(27 27)"},
        {711, twoLines, "#4", "1(10 13) 5(30 13) 1(10 23) 5(30 23)"},
    };
    for (const auto& c : cases) {
        CAPTURE(c.command);
        Select(c.selected);
        Run(c.command, c.steps);
        CHECK(Boxes() == c.boxes);
        CHECK(Selected() == "-");
        RestoreUndoSnapshot(false);
        CHECK(Layer() == "");
        CHECK(Selected() == Text(c.selected));
    }
}

TEST_CASE_FIXTURE(TOffsetUser, "a hole that is replaced by its outline is still cut before what is around it")
{
    Restart(Text(Square + Rectangle(5, 5, 60, 60)));
    TakeElementsInBox("Layer0.TMP", {{KindBoxMin, 8, 8}, {KindBoxMax, 32, 32}}, 0);
    Run(OutlineSelected, "2");
    CHECK(Boxes() == "1(8 8) 5(32 32) 1(5 5) 5(60 60)");
}

TEST_CASE_FIXTURE(TOffsetUser, "contours that leave no room for an offset aren't lost")
{
    Select(Square);
    Run(RadiusCorrection, "#1 15 #2 #4 #5 [OK]");
    CHECK(Boxes() == AsDrawn);
}

TEST_CASE_FIXTURE(TOffsetUser, "round and sharp corners of a radius correction")
{
    CHECK(Area(OffsetSelectionForRadiusCorrection(Square, false, 2)) == doctest::Approx(24 * 24));
    CHECK(Area(OffsetSelectionForRadiusCorrection(Square, true, 2)) == doctest::Approx(24 * 24 - 16 + 4 * M_PI).epsilon(0.001));
}

TEST_CASE_FIXTURE(TOffsetUser, "sharp outlines of lines that turn, cross and go straight on")
{
    const auto circle = AroundCentre(200, [](double) { return 10.0; });
    const struct { TVectorArray lines; double area; size_t contours; } cases[] = {
        {Square, 22 * 22 - 18 * 18, 2},
        {{Start(0, 0), P(5, 0), P(10, 0), P(10, -10)}, 22 * 2, 1},
        {{Start(0, 0), P(10, 0), Start(5, -5), P(5, 5)}, 2 * 24 - 4, 1},
        {{Start(3, 3), P(3, 3)}, 4, 1},
        {circle, 40 * M_PI, 2},
    };
    for (const auto& c : cases) {
        const auto outline = SharpStrokeOutline(c.lines, 2);
        CHECK(Area(outline) == doctest::Approx(c.area).epsilon(0.001));
        CHECK(SplitContours(outline).size() == c.contours);
    }
}

TEST_CASE_FIXTURE(TOffsetUser, "outlines are as deep as their lines, which have one depth")
{
    const TVectorArray engraved{Start(0, 0), Line(0, 0, 0.4f), Line(20, 0, 0.4f)}, flat{Start(0, 50), P(20, 50)};
    const auto outlines = SplitContours(StrokeOutline(engraved + flat, 2));
    REQUIRE(outlines.size() == 2);
    for (const auto& outline : outlines)
        for (size_t i = 1; i < outline.size(); i++)
            CHECK((outline[i].kind == KindLine ? +outline[i].z : 0) == (outline[0].y < 25 ? 0.4f : 0));
    Script::PressButton("OK");
    CHECK(StrokeOutline({Start(0, 0), Line(0, 0, 0.4f), Line(20, 0, 1)}, 2).empty());
    CHECK(Script::Done());
}

TEST_CASE("a ramp runs along one line")
{
    const struct { TVectorArray line; std::string after; } cases[] = {
        {{Start(0, 0), P(10, 0)}, "11(0 0) 12(0 0 1) 12(10 0 3)"},
        {{Start(0, 0), Line(0, 0, 9), Line(3, 4, 9), P(3, 19)}, "11(0 0) 12(0 0 1) 12(3 4 1.5) 12(3 19 3)"},
        {{{KindToolShape, 7, 8, 9}, Start(0, 0), P(10, 0)}, "150(7 8 9) 11(0 0) 12(0 0 1) 12(10 0 3)"},
        {{Start(0, 0), P(10, 0), Start(0, 5), P(10, 5)}, ""},
        {{Start(0, 0), P(10, 0), P(0, 5, PenUpDepth), P(10, 5)}, ""},
        {{Start(0, 0), P(0, 0)}, ""},
    };
    for (const auto& c : cases) CHECK(Text(RampedAlongPath(c.line, 1, 3).value_or(TVectorArray{})) == c.after);
}

TEST_CASE_FIXTURE(TOffsetUser, "a gradient goes down to the tool's depth where it is farthest from its contour, and takes its place in the selection")
{
    StoreToolRecord(0, {.FEt = 0.2f});
    Select(Turned(Square));
    ChooseEntry(1);
    Run(SlopeInDepth, "4");
    CHECK(Boxes() == AsDrawn);
    const auto gradient = ReadVectorFile("VekAR1.TMP");
    CHECK(std::ranges::count_if(gradient, [](const auto& r) { return r.kind == KindLine && r.z == 0; }) >= 4);
    for (const auto& r : gradient)
        if (r.kind != KindContour) CHECK(DistanceTo(Square, r.x, r.y) == doctest::Approx(4 * r.z / 0.2).epsilon(0.001));
}

TEST_CASE_FIXTURE(TOffsetUser, "the offset of a profile lies above it, over its whole length")
{
    const TVectorArray profile{Start(0, 0), P(4, 0), P(8, 3), P(12, 3)};
    const auto above = OffsetOpenProfileLine(profile, false, 1);
    REQUIRE(SplitContours(above).size() == 1);
    CHECK(+VectorArrayExtents(above).min.x == doctest::Approx(0));
    CHECK(+VectorArrayExtents(above).max.x == doctest::Approx(13));
    for (const auto& r : above)
        if (r.x <= 12) CHECK(DistanceTo(profile, r.x, r.y) == doctest::Approx(1).epsilon(0.02));
}
