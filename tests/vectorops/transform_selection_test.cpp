#include "vectorops/transform_selection.h"

#include <random>

#include "store/redraw.h"
#include "store/reference_point.h"
#include "tools/operation_list.h"
#include "vectorops/selection.h"

TEST_CASE_FIXTURE(TSelectedDrawing, "typed values transform the selection")
{
    constexpr bool asked = true;               // first for the reference point, here 10,10
    const struct { std::string name; int mode; const char* keys; std::string after; bool reference = false; } cases[] = {
        {"move by", TransformMove, "5 -2\r", "11(15 8) 10(35 8) 10(35 18) 10(15 8)", asked},
        {"move to", TransformMove | TransformToPosition, "5 -2\r", "11(5 -2) 10(25 -2) 10(25 8) 10(5 -2)", asked},
        {"move in X", TransformMoveX, "2.5\r", "11(12.5 10) 10(32.5 10) 10(32.5 20) 10(12.5 10)", asked},
        {"move in Y to", TransformMoveY | TransformToPosition, "0\r", "11(10 0) 10(30 0) 10(30 10) 10(10 0)", asked},
        {"scale", TransformScale, "150\r", "11(10 10) 10(40 10) 10(40 25) 10(10 10)"},
        {"stretch in X", TransformStretchX, "50\r", "11(10 10) 10(20 10) 10(20 20) 10(10 10)"},
        {"stretch in Y", TransformStretchY, "-100\r", "11(10 10) 10(30 0) 10(30 10) 10(10 10)"},
        {"slant", TransformSlant, "-45\r", "11(10 10) 10(30 10) 10(40 20) 10(10 10)"},
        {"slant without an end", TransformSlant, "90\r", "11(10 10) 10(30 10) 10(30 20) 10(10 10)"},
        {"turn", TransformRotate, "90\r", "11(10 10) 10(10 30) 10(0 30) 10(10 10)", asked},
        {"Esc", TransformScale, "15\x1B", "11(10 10) 10(30 10) 10(30 20) 10(10 10)"},
    };
    const auto before = ReadVectorFile("VekAR1.TMP");
    for (const auto& c : cases) {
        CAPTURE(c.name);
        Select(before);
        if (c.reference) Script::PressKeys("10 10\r");
        Script::PressKeys(c.keys);
        TransformSelectionInteractively(c.mode, TransformWithoutCopies);
        CHECK(Script::Done());
        CHECK(Selected() == c.after);
    }
}

TEST_CASE_FIXTURE(TSelectedDrawing, "a click does what the same numbers do, and can be undone")
{
    const struct { std::string name; int mode; float x, y; bool reference; TVectorArray after; } cases[] = {
        {"move", TransformMove, 40, 30, true, {Start(40, 30), P(60, 30), P(60, 40), P(40, 30)}},
        {"move in Y", TransformMoveY, 40, 30, true, {Start(10, 30), P(30, 30), P(30, 40), P(10, 30)}},
        {"scale in proportion", TransformScale, 50, 25, false, {Start(10, 10), P(40, 10), P(40, 25), P(10, 10)}},
        {"scale beyond the reference", TransformScale, -10, 30, false, {Start(10, 10), P(-10, 20), P(-10, 10), P(10, 10)}},
        {"stretch", TransformStretchY, 50, 30, false, {Start(10, 10), P(30, 10), P(30, 30), P(10, 10)}},
        {"turn upright", TransformRotate, 10, 40, true, {Start(10, 10), P(10, 30), P(0, 30), P(10, 10)}},
    };
    ZoomToExtents({{KindBoxMin, -20, 0}, {KindBoxMax, 80, 70}});
    const auto before = ReadVectorFile("VekAR1.TMP");
    for (const auto& c : cases) {
        CAPTURE(c.name);
        Select(before);
        if (c.reference) Script::PressKeys("10 10\r");
        Click(c.x, c.y);
        TransformSelectionInteractively(c.mode, TransformWithoutCopies);
        const auto after = ReadVectorFile("VekAR1.TMP");
        REQUIRE(after.size() == c.after.size());
        for (size_t i = 0; i < after.size(); i++) CHECK(std::hypot(after[i].x - c.after[i].x, after[i].y - c.after[i].y) < 2 / ScaleX);
        RestoreUndoSnapshot(false);
        CHECK(Selected() == Text(before));
    }
}

TEST_CASE_FIXTURE(TSelectedDrawing, "the point by which the selection is moved is caught by the selection")
{
    CursorBoxHalf = 8;
    Click(30.3f, 20.3f);
    Pause();
    Script::PressKeys("50 50\r");
    TransformSelectionInteractively(TransformMove | TransformToPosition, TransformWithoutCopies);
    CHECK(Selected() == "11(30 40) 10(50 40) 10(50 50) 10(30 40)");
}

TEST_CASE_FIXTURE(TSelectedDrawing, "transforms that undo one another give the drawing back")
{
    std::mt19937 random(3);
    std::uniform_real_distribution<float> place(-500, 500);
    TVectorArray drawing;
    for (int i = 0; i < 200; i++)
        drawing.push_back({uint8_t(i % 20 == 0 ? KindContour : i % 20 == 10 ? KindPenUp : i % 20 > 10 ? KindLine : KindPoint),
            place(random),
                           place(random), i % 20 == 5 ? PenUpDepth : -1});
    const struct { std::string name; int mode; const char *there, *back; } cases[] = {
        {"move", TransformMove, "123.456 -78.9\r", "-123.456 78.9\r"},
        {"scale", TransformScale, "250\r", "40\r"},
        {"stretch", TransformStretchX, "-12.5\r", "-800\r"},
        {"slant", TransformSlant, "31\r", "-31\r"},
        {"turn", TransformRotate, "37.5\r", "-37.5\r"},
    };
    for (const auto& c : cases) {
        CAPTURE(c.name);
        Select(drawing);
        KeepReferencePoint({KindPoint, 20, 10}, drawing);              // or the second transform begins at another corner
        for (const char* keys : {c.there, c.back}) {
            Script::PressKeys(keys);
            TransformSelectionInteractively(c.mode, TransformWithoutCopies);
        }
        const auto after = ReadVectorFile("VekAR1.TMP");
        for (size_t i = 0; i < drawing.size(); i++) {
            CHECK(std::hypot(after[i].x - drawing[i].x, after[i].y - drawing[i].y) < 0.0005);
            CHECK(+after[i].z == +drawing[i].z);
        }
    }
    Select(drawing);
    for (int i = 0; i < 4; i++) RotateSelectionQuarter(true);
    CHECK(Selected() == Text(drawing));
}

TEST_CASE_FIXTURE(TSelectedDrawing, "the preview leaves nothing behind, not even after a zoom")
{
    RedrawInMode(ModeDrawing);
    HideSoftCursor();
    const auto screen = [] {
        HideSoftCursor();
        std::vector<uint32_t> pixels;
        for (int y = WorkTop + 1; y < WorkBottom; y++) pixels.insert(pixels.end(), DrawingTarget().Row(y) + WorkLeft + 1, DrawingTarget().Row(y) + WorkRight);
        return pixels;
    };
    const auto before = screen();
    bool zoomed = false;
    SUBCASE("") {}
    SUBCASE("zoomed") { zoomed = true; }
    for (const int x : {200, 400, 300}) Script::MoveMouse(x, 300);
    std::vector<uint32_t> during;
    Script::Call([&] { during = screen(); });
    if (zoomed) {
        Script::TurnWheel(120);
        Script::MoveMouse(500, 400);
    }
    Script::PressKeys("\x1B");
    TransformSelectionInteractively(TransformScale, TransformWithoutCopies);
    CHECK(during != before);
    const auto after = screen();
    RedrawInMode(ModeDrawing);
    CHECK(after == screen());
}

TEST_CASE_FIXTURE(TSelectedDrawing, "mirrored at an edge or a line, in place or as a copy")
{
    const auto before = ReadVectorFile("VekAR1.TMP");
    Choose(3);
    Script::PressKeys("N");
    MirrorAtBoxEdge();
    CHECK(Selected() == "11(50 10) 10(30 20) 10(30 10) 10(50 10)");
    CHECK(Layer() == Text(before));

    Select(before);
    Choose(7);
    Script::PressKeys("0 0\r10 10\rJ");
    MirrorAtBoxEdge();
    CHECK(Selected() == "11(10 10) 10(20 30) 10(10 30) 10(10 10)");
    CHECK(Layer() == Text(before));
}

TEST_CASE_FIXTURE(TSelectedDrawing, "scaled to a length; a length of 0 is refused")
{
    Script::PressKeys("60\r");
    ScaleSelectionToLength(ScaledWidth);
    CHECK(Selected() == "11(10 10) 10(70 10) 10(70 40) 10(10 10)");
    Script::PressKeys("0\r");
    Script::PressButton("OK");
    ScaleSelectionToLength(ScaledHeight);
    CHECK(Selected() == "11(10 10) 10(70 10) 10(70 40) 10(10 10)");
}

TEST_CASE_FIXTURE(TSelectedDrawing, "tabs aren't made smaller without a question")
{
    const TVectorArray tabbed{Start(10, 10), P(30, 10), P(30, 20), P(20, 15), Line(20, 15, 1), Line(10, 10, 1)};
    Select(tabbed);
    Script::PressKeys("10\rN");
    ScaleSelectionToLength(ScaledWidth);
    CHECK(Selected() == Text(tabbed));
    Script::PressKeys("10\rJ");
    ScaleSelectionToLength(ScaledWidth);
    CHECK(Selected() == "11(10 10) 10(20 10) 10(20 15) 10(15 12.5) 12(15 12.5 1) 12(10 10 1)");
}

TEST_CASE_FIXTURE(TSelectedDrawing, "a path out of a file leads to no operation of this drawing")
{
    TVectorArray path;
    StartPathHeader(path, 0, {}, 50);
    LinkPathToOperation(path, 0, 0);
    path = path + TVectorArray{Start(1, 1), P(2, 1)};
    FinishPathHeader(path, 0);
    WriteVectorFile("TEIL.LG1", path);
    Script::PressKeys("TEIL.LG1\r");
    Script::PressButton("Ja");
    Script::PressKeys("50 20\r");
    InsertVectorFileAtPoint();
    CHECK(FindPathOperation(ReadVectorFile("VekAR1.TMP"), 0) == NoOperation);
}

TEST_CASE_FIXTURE(TSelectedDrawing, "a file is placed by its origin")
{
    WriteVectorFile("TEIL.LG1", TVectorArray{{KindLayer, 4, 0, 0}, Start(1, 1), P(2, 1)});
    Script::PressKeys("TEIL.LG1\r");
    SUBCASE("typed")
    {
        Script::PressKeys("50 20\r");
        InsertVectorFileAtPoint();
        CHECK(Selected() == "11(51 21) 10(52 21)");
        CHECK(Layer() == "11(10 10) 10(30 10) 10(30 20) 10(10 10)");           // what was selected before
        Script::PressKeys("1 1\r");
        TransformSelectionInteractively(TransformMove, TransformWithoutCopies);
        RestoreUndoSnapshot(false);
        CHECK(Selected() == "11(51 21) 10(52 21)");
        Script::PressKeys("2\r");
        ScaleSelectionToLength(ScaledWidth);                           // the origin isn't part of it
        ReturnSelectionToLayer();
        CHECK(Layer() == "11(10 10) 10(30 10) 10(30 20) 10(10 10) 11(52 22) 10(54 22)");
    }
    SUBCASE("cancelled")
    {
        Script::PressKeys("\x1B");
        InsertVectorFileAtPoint();
        CHECK(Selected() == "-");
    }
}
