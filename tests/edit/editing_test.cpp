#include <array>

#include "edit/user.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "store/contour_reversal.h"
#include "store/extents.h"
#include "store/file_contents.h"
#include "store/path_header.h"
#include "store/plane_geometry.h"
#include "store/redraw.h"
#include "support/limits.h"
#include "tools/milling_params.h"

namespace {

struct TEditCase {
    int command;
    const char *before, *steps, *after;
};

template <size_t N>
void CheckEdits(const TEditCase (&cases)[N])
{
    for (const auto& c : cases) {
        CAPTURE(c.command);
        CAPTURE(std::string(c.before));
        CAPTURE(std::string(c.steps));
        TDrawingUser::Restart(c.before);
        TDrawingUser::Run(c.command, c.steps);
        CHECK(TDrawingUser::Layer() == c.after);
    }
}

constexpr const char *Square = "11(10 10) 10(50 10) 10(50 50) 10(10 50) 10(10 10)",
                     *Path = "11(10 10) 10(20 10) 10(30 20) 10(40 10) 10(50 10)";

}  // namespace

TEST_CASE_FIXTURE(TDrawingUser, "the part of a contour between two points is replaced")
{
    constexpr int line = 614, corner = 615, nothing = 620;
    CheckEdits({
        {line, Path, "@20,10 @40,10 @30,20", "11(10 10) 10(20 10) 10(40 10) 10(50 10)"},
        {line, Square, "@50,10 @10,50 @50,50", "11(10 10) 10(50 10) 10(10 50) 10(10 10)"},
        {line, Square, "@50,10 @10,50 @10,10", "11(50 10) 10(50 50) 10(10 50) 10(50 10)"},
        {line, Square, "@10,10 @50,50 @50,30", "11(50 50) 10(10 50) 10(10 10) 10(50 50)"},
        {corner, Path, "@20,10 @40,10 @30,20 33,5", "11(10 10) 10(20 10) 10(33 5) 10(40 10) 10(50 10)"},
        {corner, Square, "@50,10 @10,50 @10,10 @20,20", "11(20 20) 10(50 10) 10(50 50) 10(10 50) 10(20 20)"},
        {nothing, Path, "@20,10 @40,10 @30,20", "11(40 10) 10(50 10) 11(10 10) 10(20 10)"},
        {nothing, Path, "@10,10 @40,10 @30,20", "11(40 10) 10(50 10)"},
        {nothing, Square, "@50,10 @10,50 @50,50", "11(10 50) 10(10 10) 10(50 10)"},
        {nothing, Square, "@50,10 @10,50 @10,10", "11(50 10) 10(50 50) 10(10 50)"},
        {line, Square, "@50,10 @10,50 @15,50", "11(10 10) 10(50 10) 10(10 50) 10(10 10)"},         // the line counts, also beside an end of the section
        {nothing, Square, "@50,10 @10,50 @10,45", "11(50 10) 10(50 50) 10(10 50)"},
        // cancelled, or there is nothing between, which is told
        {line, Path, "@20,10 @40,10 esc", Path},
        {line, Path, "@20,10 @30,20 @25,15 [OK] esc", Path},
        {line, Path, "@20,10 @40,10 @19,10 [OK] esc", Path},
        {corner, Path, "@20,10 @40,10 @30,20 r@33,5", Path},
    });
}

TEST_CASE_FIXTURE(TDrawingUser, "single points are deleted, moved and aligned")
{
    constexpr int align = 612, remove = 613, move = 618, removeSegment = 619;
    CheckEdits({
        {remove, Path, "@30,20 esc", "11(10 10) 10(20 10) 10(40 10) 10(50 10)"},
        {remove, Path, "@10,10 @50,10 esc", "11(20 10) 10(30 20) 10(40 10)"},
        {remove, Square, "@50,10 esc", "11(10 10) 10(50 50) 10(10 50) 10(10 10)"},
        {remove, Square, "@10,10 esc", "11(10 50) 10(50 10) 10(50 50) 10(10 50)"},
        {remove, "11(10 10) 10(20 10) 11(30 10) 10(40 10)", "@20,10 esc", "11(30 10) 10(40 10)"},
        {remove, "11(10 10) 12(10 10 -1) 12(20 10 -2) 12(30 10 -3)", "@10,10 esc", "11(20 10) 12(20 10 -2) 12(30 10 -3)"},
        {remove, "11(10 10) 10(50 10) 10(50 50) 10(10 10) 10(20 15 -10000) 10(30 15) 10(30 20) 10(20 15)", "@50,10 esc",
         "11(10 10) 10(50 50) 10(10 10) 10(20 15 -10000) 10(30 15) 10(30 20) 10(20 15)"},
        {move, Path, "@30,20 31,25 esc", "11(10 10) 10(20 10) 10(31 25) 10(40 10) 10(50 10)"},
        {move, Square, "@10,10 @5,6 esc", "11(5 6) 10(50 10) 10(50 50) 10(10 50) 10(5 6)"},
        {move, Path, "@30,20 esc", Path},
        {removeSegment, Path, "@25,15", "11(10 10) 10(20 10) 11(30 20) 10(40 10) 10(50 10)"},
        {removeSegment, Path, "@15,10", "11(20 10) 10(30 20) 10(40 10) 10(50 10)"},
        {removeSegment, Square, "@50,30", "11(10 10) 10(50 10) 11(50 50) 10(10 50) 10(10 10)"},
        {align, Path, "@30,20 @10,10 @50,10 esc", "11(10 10) 10(20 10) 10(30 10) 10(40 10) 10(50 10)"},
        {align, Path, "@30,40", Path},                                 // nothing is there
        {align, "11(10 10) 10(20 15) 10(30 20)", "@30,20 @10,10 @50,10 @80,60 @20,15 esc", "11(10 10) 10(20 10) 10(30 10)"},
        {align, Path, "@30,20 0,0 45 @50,10 esc", "11(10 10) 10(20 10) 10(25 25) 10(40 10) 10(30 30)"},
        {align, Path, "@30,20 esc 45 esc", Path},
        {align, Square, "@10,10 5,0 90 esc", "11(5 10) 10(50 10) 10(50 50) 10(10 50) 10(5 10)"},
    });
}

TEST_CASE_FIXTURE(TDrawingUser, "all points in a box are deleted, moved or given a depth")
{
    const struct { int command; const char *before, *after, *then; } cases[] = {
        {DeletePoints, Square, "11(50 10) 10(50 50) 10(10 50) 10(50 10)", "esc"},
        {DeletePoints, "11(10 10) 10(11 11) 11(12 10) 10(40 10) 10(50 10)", "11(40 10) 10(50 10)", "esc"},
        {ShiftPoints, Square, "11(12 13) 10(50 10) 10(50 50) 10(10 50) 10(12 13)", "12,13 esc"},
        {GiveDepths, Square, "11(10 10) 12(10 10 2.5) 10(50 10) 10(50 50) 10(10 50) 12(10 10 2.5)", "2.5"},
        {GiveDepths, Path, "11(10 10) 12(10 10 2.5) 12(20 10 2.5) 10(30 20) 10(40 10) 10(50 10)", "2.5"},
    };
    for (const auto& c : cases) {
        CAPTURE(c.command);
        CAPTURE(std::string(c.before));
        Restart(c.before);
        Script::Drag(WorldToScreenX(5), WorldToScreenY(5), WorldToScreenX(25), WorldToScreenY(25));
        Run(c.command, c.then);
        CHECK(Layer() == c.after);
    }
}

TEST_CASE_FIXTURE(TDrawingUser, "an edited contour stays in its tool path, whose box grows with it")
{
    TVectorArray layer{Start(0, 5), P(5, 5)};
    for (const float y : {10.0f, 30.0f}) {
        const size_t path = StartPathHeader(layer, 1, {}, 0);
        layer.insert(layer.end(), {Start(10, y), P(20, y), Start(10, y + 5), P(20, y + 5)});
        FinishPathHeader(layer, path);
    }
    const struct { int command; const char* steps; const char* first; } cases[] = {
        {ShiftPoints, "@20,10 60,10 esc", "11(10 10) 10(60 10) 11(10 15) 10(20 15)"},
        {ConnectLines, "@20,10 @20,15", "11(10 10) 10(20 10) 10(20 15) 10(10 15)"},
        {ToDrillHole, "@15,10", "11(15 10) 10(15 10) 11(10 15) 10(20 15)"},
    };
    for (const auto& c : cases) {
        CAPTURE(c.command);
        Restart();
        WriteVectorFile("Layer0.TMP", layer);
        Run(c.command, c.steps);
        const auto edited = ReadVectorFile("Layer0.TMP");
        const auto pathEnd = std::ranges::find(edited, KindPathEnd, &TVectorRecord::kind);
        REQUIRE(edited.end() - pathEnd == 18);                         // the other path
        CHECK(Text({edited.begin() + 14, pathEnd}) == c.first);
        const auto box = VectorArrayExtents({edited.begin() + 14, pathEnd});
        CHECK(float(edited[3].x) == float(box.max.x));
        CHECK(float(edited[3].y) == float(box.max.y));
    }
}

TEST_CASE_FIXTURE(TDrawingUser, "corners are rounded and chamfered until the user stops")
{
    constexpr int corner = 630;
    auto settings = GetParam(GeneralBlock);
    settings.CornerKind = 3;
    PutParam(GeneralBlock, settings);
    CheckEdits({
        {corner, Square, "10 enter @50,50 @10,10 esc", "11(10 20) 10(20 10) 10(50 10) 10(50 40) 10(40 50) 10(10 50) 10(10 20)"},
        {corner, Path, "5 enter @20,10 @10,10 [OK] @50,10 [OK] esc", "11(10 10) 10(17.929 10) 10(21.464 11.464) 10(30 20) 10(40 10) 10(50 10)"},
        {corner, Square, "41 enter @50,50 [OK] esc", Square},          // longer than its sides
        {corner, "11(60 45.3) 10(91.7 45.3) 10(91.7 58.1) 10(60 58.1) 10(60 45.3)", "6.4 enter @60,45.3 @91.7,45.3 @91.7,58.1 @60,58.1 esc",
         "11(60 51.7) 10(66.4 45.3) 10(85.3 45.3) 10(91.7 51.7) 10(91.7 51.7) 10(85.3 58.1) 10(66.4 58.1) 10(60 51.7) 10(60 51.7)"},      // half of the side
        {corner, "11(10 10) 12(10 10 -1) 12(50 10 -3) 12(50 50 -3)", "10 enter @50,10 esc", "11(10 10) 12(10 10 -1) 12(40 10 -2.5) 12(50 20 -3) 12(50 50 -3)"},
        {corner, Square, "esc", Square},
    });
    for (const int kind : {1, 2}) {
        CAPTURE(kind);
        settings.CornerKind = uint8_t(kind);
        PutParam(GeneralBlock, settings);
        Restart(Square);
        Run(corner, "10 enter @50,50 esc");
        const auto round = ReadVectorFile("Layer0.TMP");
        REQUIRE(round.size() > 8);
        CheckPoint(round[2], 50, 40);
        CheckPoint(round[round.size() - 3], 40, 50);
        for (size_t i = 2; i < round.size() - 2; i++) CHECK(PointDistance(round[i], kind == 1 ? P(40, 40) : P(50, 50)) == doctest::Approx(10));
        CHECK(RestoreUndoSnapshot(false));
        CHECK(Layer() == Square);
    }
}

TEST_CASE_FIXTURE(TDrawingUser, "contours are connected, closed, made longer and deleted")
{
    constexpr int connectEnds = 629, connect = 637, append = 638, remove = 640;
    constexpr auto two = "11(10 10) 10(30 10) 11(40 12) 10(60 30)", stroke = "11(10 10) 12(10 10 -1) 12(30 10 -2) 11(40 10) 12(40 10 -3) 12(60 10 -4)";
    CheckEdits({
        {connect, two, "@29,11 @41,12", "11(10 10) 10(30 10) 10(40 12) 10(60 30)"},
        {connect, two, "@11,11 60,30", "11(30 10) 10(10 10) 10(60 30) 10(40 12)"},
        {connect, "11(10 10) 10(30 10) 10(30 30)", "@30,30 @10,11", "11(10 10) 10(30 10) 10(30 30) 10(10 10)"},
        {connect, stroke, "@10,10 @60,10", "11(30 10) 12(30 10 -2) 12(10 10 -1) 12(60 10 -4) 12(40 10 -3)"},
        {connect, two, "@11,11 esc", two},
        {append, two, "@61,30 70,70", "11(10 10) 10(30 10) 11(40 12) 10(60 30) 10(70 70)"},
        {append, two, "@10,10 @5,5", "11(30 10) 10(10 10) 10(5 5) 11(40 12) 10(60 30)"},
        {append, two, "@10,10 r@5,5", two},
        {connectEnds, two, "@35,11", "11(10 10) 10(30 10) 10(40 12) 10(60 30)"},
        {connectEnds, "11(30 10) 10(10 10) 11(30.01 10) 10(60 30)", "@30,11", "11(60 30) 10(30.01 10) 10(10 10)"},
        {connectEnds, "11(10 10) 10(30 10) 10(30 30)", "@20,20", "11(10 10) 10(30 10) 10(30 30) 10(10 10)"},
        {connectEnds, two, "@35,50", two},                             // not what lies elsewhere
        {connect, two, "@30,10 @80,60", two},
        {append, two, "@33,10", two},
        {remove, two, "@60,70", two},
        {remove, two, "@50,22", "11(10 10) 10(30 10)"},
        {remove, two, "esc", two},
    });
}

TEST_CASE_FIXTURE(TDrawingUser, "what is joined is cut before what is around it, and nobody's neighbour disappears")
{
    constexpr int connectEnds = 629, connect = 637, hole = 622, circle = 634;
    constexpr auto shape = "11(10 10) 10(30 10) 10(30 30) 10(20 15 -10000) 10(30 15)";
    constexpr auto ramp = "11(5 10) 10(20 10) 11(30 10) 12(30 10 1) 12(70 10 1) 12(70 50 1) 12(30 10 1) 12(30 10 2) 12(70 10 2) 12(70 50 2) 12(30 10 2)";
    constexpr auto passes = "11(10 10) 12(10 10 1) 12(50 10 1) 12(50 50 1) 12(10 10 1) 11(10 10) 12(10 10 2) 12(50 10 2) 12(50 50 2) 12(10 10 2)";
    CheckEdits({
        {connect, "11(20 20) 10(30 20) 10(30 29) 11(30 30) 10(20 30) 10(20 21) 11(10 10) 10(50 10) 10(50 50) 10(10 10)", "@30,30 @30,29",
         "11(20 21) 10(20 30) 10(30 30) 10(30 29) 10(30 20) 10(20 20) 11(10 10) 10(50 10) 10(50 50) 10(10 10)"},
        {connect, "11(10 10) 10(30 10) 11(20 20) 10(25 20) 11(30 12) 10(40 12)", "@30,10 @30,12",
         "11(20 20) 10(25 20) 11(10 10) 10(30 10) 10(30 12) 10(40 12)"},
        {connect, shape, "@30,30 @30,15", "11(10 10) 10(30 10) 10(30 30) 10(30 15) 10(20 15)"},         // two shapes of one group
        {connect, ramp, "@20,10 @30,10 [OK]", ramp},
        {connectEnds, ramp, "@25,10 [OK]", ramp},
        {hole, passes, "@30,10 [OK]", passes},
        {circle, passes, "@30,10 [OK] esc", passes},
    });
}

TEST_CASE_FIXTURE(TDrawingUser, "contours are cut in two, bridged, opened, and get another point")
{
    constexpr int split = 631, open = 639, insert = 617, close = 610;
    constexpr auto ring = "11(10 10) 10(60 10) 10(60 60) 10(10 60) 10(10 10) 11(20 20) 10(30 20) 10(30 30) 10(20 30) 10(20 20)";
    CheckEdits({
        {split, Square, "@10,10 @50,50", "11(10 10) 10(50 50) 10(10 50) 10(10 10) 11(10 10) 10(50 10) 10(50 50) 10(10 10)"},
        {split, Square, "@10,10 @50,10", Square},                      // nothing would lie between
        {split, Square, "@10,10 @10,10", Square},
        {split, Path, "@10,10 [OK]", Path},
        {split, ring, "@10,10 @20,20", "11(10 10) 10(60 10) 10(60 60) 10(10 60) 10(10 10) 10(20 20) 10(20 30) 10(30 30) 10(30 20) 10(20 20) 10(10 10)"},
        {open, Path, "@30,21", "11(10 10) 10(20 10) 10(30 20) 11(30 20) 10(40 10) 10(50 10)"},
        {open, Square, "@50,50", "11(10 10) 10(50 10) 10(50 50) 11(50 50) 10(10 50) 10(10 10)"},
        {open, Square, "@10,10", Square},
        {open, "6(1 1) 11(10 10) 12(10 10 -1) 12(30 10 -2) 12(50 10 -3) 9(0 0)", "@30,10",
         "6(1 1) 11(10 10) 12(10 10 -1) 12(30 10 -2) 11(30 10) 12(30 10 -2) 12(50 10 -3) 9(0 0)"},
        {insert, Path, "@45,10 45,5 esc", "11(10 10) 10(20 10) 10(30 20) 10(40 10) 10(45 5) 10(50 10)"},
        {insert, Path, "@45,10.5 r@20,20 esc", "11(10 10) 10(20 10) 10(30 20) 10(40 10) 10(45 10) 10(50 10)"},
        {insert, Square, "@10,30 5,30 esc", "11(10 10) 10(50 10) 10(50 50) 10(10 50) 10(5 30) 10(10 10)"},
        {insert, "11(10 10) 12(10 10 -1) 12(50 10 -3)", "@30,10 30,10 esc", "11(10 10) 12(10 10 -1) 12(30 10 -2) 12(50 10 -3)"},
        {close, Path, "@10,10", "11(10 10) 10(20 10) 10(30 20) 10(40 10) 10(50 10) 10(10 10)"},
        {close, "11(10 10) 10(20 10)", "@10,10", "11(10 10) 10(20 10)"},
    });
}

TEST_CASE_FIXTURE(TDrawingUser, "the grid catches new points on a line, but neither ends nor the line itself")
{
    constexpr int connect = 637, insert = 617, cut = 621;
    constexpr auto upright = "11(11 10) 10(11 60) 11(12.4 10) 10(12.4 60)";
    GridX = GridY = 5;
    DrawGrid();
    CheckEdits({
        {connect, "11(10 10) 10(30 10) 11(32.4 12.4) 10(60 30)", "@30,10 @32.4,12.4", "11(10 10) 10(30 10) 10(32.4 12.4) 10(60 30)"},
        {cut, upright, "@12.4,32", "11(11 10) 10(11 60) 11(12.4 10) 10(12.4 30) 11(12.4 30) 10(12.4 60)"},
        {cut, upright, "12.4,32", "11(11 10) 10(11 60) 11(12.4 10) 10(12.4 32) 11(12.4 32) 10(12.4 60)"},       // typed
        {insert, upright, "@12.4,32 r@30,30", "11(11 10) 10(11 60) 11(12.4 10) 10(12.4 30) 10(12.4 60)"},
        {insert, Square, "@50,12 @60,21", "11(10 10) 10(50 10) 10(60 20) 10(50 50) 10(10 50) 10(10 10)"},
    });
    GridX = GridY = 0;
    DrawGrid();
}

TEST_CASE_FIXTURE(TDrawingUser, "a contour that changes loses its property after a question, and all others keep theirs")
{
    constexpr int insert = 617, startPoint = 607;
    constexpr auto marked = "11(10 10 -2) 10(50 10) 10(50 50) 10(10 10) 11(60 10 -2) 10(90 10) 10(90 40) 10(60 10) 11(60 50) 10(90 50)";
    CheckEdits({
        {insert, marked, "@30,10 30,5 [Ja] esc",
         "11(10 10) 10(30 5) 10(50 10) 10(50 50) 10(10 10) 11(60 10 -2) 10(90 10) 10(90 40) 10(60 10) 11(60 50) 10(90 50)"},
        {insert, marked, "@30,10 30,5 [Nein] esc", marked},
        {insert, marked, "@75,50 75,55 esc",
         "11(10 10 -2) 10(50 10) 10(50 50) 10(10 10) 11(60 10 -2) 10(90 10) 10(90 40) 10(60 10) 11(60 50) 10(75 55) 10(90 50)"},
        {startPoint, marked, "@30,10 @50,10 [Ja]", "11(50 10) 10(50 50) 10(10 10) 10(50 10) 11(60 10 -2) 10(90 10) 10(90 40) 10(60 10) 11(60 50) 10(90 50)"},
    });
}

TEST_CASE_FIXTURE(TDrawingUser, "a tab stays as it is when its contour begins elsewhere, is turned round or gets a point")
{
    constexpr int startPoint = 607, insert = 617, reverse = 55;
    constexpr auto tabbed = "11(10 10) 10(50 10) 10(50 50) 10(10 50) 10(10 20) 12(10 20 2) 12(10 10 2)";
    CheckEdits({
        {startPoint, tabbed, "@30,10 @50,50", "11(50 50) 10(10 50) 10(10 20) 12(10 20 2) 12(10 10 2) 10(10 10) 10(50 10) 10(50 50)"},
        {insert, tabbed, "@10,12 10,15 esc", "11(10 10) 10(50 10) 10(50 50) 10(10 50) 10(10 20) 12(10 20 2) 12(10 15 2) 12(10 10 2)"},
    });
    Restart(tabbed);
    SelectWholeCurrentLayer();
    Run(reverse, "");
    CHECK(Selected() == "11(10 10) 12(10 10 2) 12(10 20 2) 10(10 20) 10(10 50) 10(50 50) 10(50 10) 10(10 10)");
}

TEST_CASE_FIXTURE(TDrawingUser, "a tab at the corner where its contour starts outlives what happens to the corner")
{
    constexpr int move = 618, corner = 630, sharpen = 641;
    constexpr auto tabbed = "11(10 10) 10(50 10) 10(50 50) 10(10 50) 10(10 20) 12(10 20 2) 12(10 10 2)";
    auto settings = GetParam(GeneralBlock);
    settings.CornerKind = 3;
    PutParam(GeneralBlock, settings);
    CursorBoxHalfX = CursorBoxHalfY = 20;                              // 2 mm
    CheckEdits({
        {corner, tabbed, "3 enter @10,10 esc", "11(13 10) 10(50 10) 10(50 50) 10(10 50) 10(10 20) 12(10 20 2) 12(10 13 2) 12(13 10 2)"},
        {sharpen, "11(12 10) 10(50 10) 10(50 50) 10(10 50) 10(10 20) 12(10 20 2) 12(10 12 2) 12(12 10 2)", "@11,11", tabbed},
        {sharpen, "11(12 10) 10(50 10) 10(50 50) 10(10 50) 10(10 12) 12(10 12 2) 12(12 10 2)", "@11,11 [OK]",
         "11(12 10) 10(50 10) 10(50 50) 10(10 50) 10(10 12) 12(10 12 2) 12(12 10 2)"},         // all of the tab would go
        {move, tabbed, "@10,10 12,12 esc", "11(12 12) 10(50 10) 10(50 50) 10(10 50) 10(10 20) 12(10 20 2) 12(12 12 2)"},
    });
}

TEST_CASE_FIXTURE(TDrawingUser, "a flat start beside a corner with a depth of its own stays flat when something else changes")
{
    constexpr int removeSegment = 619, cut = 621, open = 639, reverse = 55, split = 59, optimise = 8800;
    constexpr auto sloping = "11(10 10) 10(10 10) 12(30 10 0.8) 10(30 30) 10(10 30) 10(10 10)";
    CheckEdits({
        {cut, sloping, "@20,30", "11(10 10) 10(10 10) 12(30 10 0.8) 10(30 30) 10(20 30) 11(20 30) 10(10 30) 10(10 10)"},
        {removeSegment, sloping, "@20,30", "11(10 10) 10(10 10) 12(30 10 0.8) 10(30 30) 11(10 30) 10(10 10)"},
        {open, sloping, "@30,30", "11(10 10) 10(10 10) 12(30 10 0.8) 10(30 30) 11(30 30) 10(10 30) 10(10 10)"},
    });
    for (const auto& [command, steps] : {std::pair{reverse, "[OK]"}, {split, ""}, {optimise, "f1"}}) {
        CAPTURE(command);
        Restart(sloping);
        SelectWholeCurrentLayer();
        Run(command, steps);
        ReturnSelectionToLayer();
        CHECK(Layer() == sloping);
    }
}

TEST_CASE_FIXTURE(TDrawingUser, "what is cut in several passes is refused by commands that would change one of them")
{
    constexpr auto passes = "11(10 10) 12(10 10 1) 12(50 10 1) 12(50 50 1) 12(10 10 1) 12(10 10 2) 12(50 10 2) 12(50 50 2) 12(10 10 2)";
    for (const auto& [command, steps] : {std::pair{int(StartElsewhere), "@30,10 [OK]"}, {InsertPoints, "@30,10 [OK]"}, {ReverseLines, "[OK]"}}) {
        CAPTURE(command);
        Restart(passes);
        if (command == ReverseLines) SelectWholeCurrentLayer();
        Run(command, steps);
        ReturnSelectionToLayer();
        CHECK(Layer() == passes);
    }
    CursorBoxHalfX = CursorBoxHalfY = 20;
    for (const std::string second : {"", "11(10 10) "}) {               // as one element, or as two
        const auto cut = "11(10 10) 12(10 10 1) 12(48 10 1) 12(50 12 1) 12(50 50 1) 12(10 10 1) " + second +
                         "12(10 10 2) 12(48 10 2) 12(50 12 2) 12(50 50 2) 12(10 10 2)";
        Restart(cut);
        Run(SharpenCorners, "@49,11 [OK]");
        CHECK(Layer() == cut);
    }
    Restart(passes);                           // opened at a point of each pass, they stay in their order
    Run(OpenAtPoint, "@50,10");
    CHECK(Layer() == "11(10 10) 12(10 10 1) 12(50 10 1) 11(50 10) 12(50 10 1) 12(50 50 1) 12(10 10 1) 12(10 10 2) 12(50 10 2) "
                     "11(50 10) 12(50 10 2) 12(50 50 2) 12(10 10 2)");
}

TEST_CASE_FIXTURE(TDrawingUser, "a line that slopes down at its start doesn't end deeper when it is turned round")
{
    for (const auto& [sloping, turned] : {std::pair{"11(10 10) 12(50 10 1) 12(50 50 2)", "11(50 50) 12(50 50 2) 12(50 10 1) 12(10 10 1)"},
                                          {"11(10 10) 12(50 10 1) 12(50 50 2) 12(10 10 1)", "11(10 10) 12(10 10 1) 12(50 50 2) 12(50 10 1) 12(10 10 1)"}}) {
        Restart(sloping);
        CHECK(Text(ReversedShape(ReadVectorFile("Layer0.TMP"))) == turned);
        SelectWholeCurrentLayer();
        Run(ReverseLines, "");
        ReturnSelectionToLayer();
        CHECK(Layer() == turned);
    }
}

TEST_CASE_FIXTURE(TDrawingUser, "a new point on a line that slopes down from the surface lies on the slope")
{
    constexpr int insert = 617, cut = 621;
    CheckEdits({
        {insert, "11(10 10) 12(50 10 1) 12(50 50 2)", "@30,10 @30,20", "11(10 10) 12(30 20 0.5) 12(50 10 1) 12(50 50 2)"},
        {insert, "11(10 10) 12(50 10 1) 12(50 50 2)", "@50,30 @60,30", "11(10 10) 12(50 10 1) 12(60 30 1.5) 12(50 50 2)"},
        {cut, "11(10 10) 12(50 10 1)", "@30,10", "11(10 10) 12(30 10 0.5) 11(30 10) 12(30 10 0.5) 12(50 10 1)"},
    });
}

TEST_CASE_FIXTURE(TDrawingUser, "contours become drill points, strokes end before other lines")
{
    constexpr int hole = 622, shorten = 626;
    auto settings = GetParam(GeneralBlock);
    settings.StrokeGap = 2;
    PutParam(GeneralBlock, settings);
    CheckEdits({
        {hole, Square, "@30,10", "11(30 30) 10(30 30)"},
        {hole, "11(10 10) 10(20 10) 10(20 30) 10(12 12 -10000) 10(14 12) 11(50 50) 10(60 50)", "@15,10",
         "11(15 20) 10(15 20) 10(13 12 -10000) 10(13 12) 11(50 50) 10(60 50)"},
        {shorten, "11(10 10) 10(40 10) 11(50 0) 10(50 30)", "@40,10", "11(10 10) 10(48 10) 11(50 0) 10(50 30)"},
        {shorten, "11(60 10) 10(40 10) 11(50 0) 10(50 30)", "@60,11", "11(48 10) 10(40 10) 11(50 0) 10(50 30)"},
        {shorten, "11(60 10) 10(40 10) 11(50 0) 10(50 30)", "@40,11", "11(60 10) 10(52 10) 11(50 0) 10(50 30)"},
        {shorten, "11(10 10) 10(49 10) 10(49.5 10) 11(50 0) 10(50 30)", "@49.5,10", "11(10 10) 10(49 10) 10(49 10) 11(50 0) 10(50 30)"},
        {shorten, "11(10 10) 10(40 10) 11(10 20) 10(40 20)", "@40,10 [OK]", "11(10 10) 10(40 10) 11(10 20) 10(40 20)"},
        {shorten, "11(10 10) 10(40 10)", "@40,10", "11(10 10) 10(40 10)"},
    });
    Restart("11(10 10) 10(20 10) 11(12 12) 10(16 12) 10(16 18) 11(24 10) 10(40 10)");
    Script::Drag(WorldToScreenX(5), WorldToScreenY(5), WorldToScreenX(25), WorldToScreenY(25));
    Run(hole, "");
    CHECK(Layer() == "11(15 10) 10(15 10) 11(14 15) 10(14 15) 11(24 10) 10(40 10)");
}

TEST_CASE_FIXTURE(TDrawingUser, "a widened stroke is one path of passes side by side")
{
    constexpr int widen = 625;
    auto settings = GetParam(GeneralBlock);
    settings.StrokeWidth = 4;
    settings.StrokePasses = 2;
    PutParam(GeneralBlock, settings);
    CheckEdits({
        {widen, "11(10 10) 10(50 10)", "@30,10", "11(10 12) 10(50 12) 10(50 8) 10(10 8)"},
        {widen, "11(10 10) 10(50 10) 10(50 50)", "@30,10", "11(10 12) 10(48 12) 10(48 50) 10(52 50) 10(52 8) 10(10 8)"},
        {widen, "11(10 10) 12(10 10 0.4) 12(50 10 0.4)", "@30,10", "11(10 12) 12(10 12 0.4) 12(50 12 0.4) 12(50 8 0.4) 12(10 8 0.4)"},
        {widen, "11(10 10) 12(10 10 1) 12(50 10 2)", "@30,10 [OK]", "11(10 10) 12(10 10 1) 12(50 10 2)"},
    });
    settings.StrokePasses = 3;
    PutParam(GeneralBlock, settings);
    CheckEdits({
        {widen, "11(10 10) 10(50 10)", "@30,10", "11(10 12) 10(50 12) 10(50 10) 10(10 10) 10(10 8) 10(50 8)"},
        {widen, "11(10 10) 10(30 10) 10(30 30) 10(10 30) 10(10 10)", "@20,10",
         "11(12 12) 10(28 12) 10(28 28) 10(12 28) 10(12 12) 10(10 10) 10(10 30) 10(30 30) 10(30 10) 10(10 10) 10(8 8) 10(32 8) 10(32 32) 10(8 32) 10(8 8)"},
    });
}

TEST_CASE_FIXTURE(TDrawingUser, "lines picked in the drawing make parallels and corners, which are selected")
{
    constexpr int tools = 698;
    const struct { const char *before, *steps, *selected; float distance = 5; } cases[] = {
        {Square, "#1 @30,10 f1", "11(10 5) 10(50 5)"},
        {Square, "#1 @30,10 f1", "11(10 15) 10(50 15)", -5},
        {Square, "#1 @30,10 esc", "-"},
        {"11(10 10 -1004) 10(50 10) 10(50 50) 10(10 10)", "#1 @30,10 f1", "11(10 5) 10(50 5)"},             // no second element of a relief object
        {"11(10 10 -2) 10(50 10) 10(50 50) 10(10 10)", "#3 @30,10 esc", "11(10 10) 10(50 10)"},
        {"11(10 10) 10(20 10) 11(40 20) 10(40 50)", "#2 @15,10 @40,30", "11(10 10) 10(40 10) 10(40 50)"},
        {"11(10 10) 10(60 10) 11(40 0) 10(40 50)", "#2 @30,10 @40,30", "11(40 50) 10(40 10) 10(60 10)"},
        {Square, "#2 @30,10 @30,50 [OK]", "-"},
        {Square, "#2 @30,10 esc", "-"},
        {Square, "#3 @50,30 @30,10 @30,10 @30,50 esc", "11(10 10) 10(50 10) 10(50 50) 10(10 50)"},
        {Square, "#3 @30,10 esc", "11(10 10) 10(50 10)"},
        {Square, "#3 esc", "-"},
        {Square, "#3 @30,10 @50,30 @-5,30", "11(10 10) 10(50 10) 10(50 50)"},          // another command is chosen
    };
    for (const auto& c : cases) {
        CAPTURE(std::string(c.before));
        CAPTURE(std::string(c.steps));
        Restart(c.before);
        PutParam(MillingBlock, TContourMillingParams{.OffsetDistance = c.distance});
        Run(tools, c.steps);
        CHECK(Selected() == c.selected);
        CHECK(Layer() == c.before);
    }
}

TEST_CASE_FIXTURE(TDrawingUser, "corners are sharpened, lines trimmed, contours cut and replaced by plain shapes")
{
    constexpr int sharpen = 641, trim = 660, cut = 621, rectangle = 633;
    CursorBoxHalfX = CursorBoxHalfY = 20;                              // 2 mm
    CheckEdits({
        {sharpen, "11(10 10) 10(48 10) 10(50 12) 10(50 40)", "@49,11", "11(10 10) 10(50 10) 10(50 40)"},
        {sharpen, "11(12 10) 10(50 10) 10(50 50) 10(10 50) 10(10 12) 10(12 10)", "@11,11", "11(10 10) 10(50 10) 10(50 50) 10(10 50) 10(10 10)"},
        {sharpen, "11(10 12) 10(12 10) 10(50 10) 10(50 50) 10(10 50) 10(10 12)", "@11,11", "11(10 10) 10(50 10) 10(50 50) 10(10 50) 10(10 10)"},
        {sharpen, "11(10 10) 10(49 10) 10(50 11) 10(90 15)", "@49,11 n", "11(10 10) 10(49 10) 10(50 11) 10(90 15)"},       // far off
        {sharpen, "11(10 10) 10(49 10) 10(50 11) 10(90 15)", "@49,11 j", "11(10 10) 10(40 10) 10(90 15)"},
        {sharpen, Path, "@50,10", Path},                               // an end
        {trim, "11(10 10) 10(50 10) 10(50 20) 10(40 20) 10(40 0)", "@30,10 @40,5", "11(10 10) 10(40 10) 10(40 0)"},
        {trim, "11(10 10) 10(50 10) 10(50 20) 10(40 20) 10(40 0)", "@40,5 @30,10", "11(40 10) 10(50 10) 10(50 20) 10(40 20) 10(40 10)"},
        {trim, "11(10 10) 12(10 10 2) 12(50 10 2) 12(50 20 2) 12(40 20 2) 12(40 0 2)", "@30,10 @40,5", "11(10 10) 12(10 10 2) 12(40 10 2) 12(40 0 2)"},
        {trim, Square, "@30,10 @30,50 [OK]", Square},
        {trim, Square, "@30,10 @10,30", Square},                       // they meet already
        {cut, Path, "@15,11", "11(10 10) 10(15 10) 11(15 10) 10(20 10) 10(30 20) 10(40 10) 10(50 10)"},
        {cut, Path, "@9,10", Path},
        {cut, Path, "@10,10", Path},
        {cut, Path, "@40,10", "11(10 10) 10(20 10) 10(30 20) 10(40 10) 11(40 10) 10(50 10)"},
        {rectangle, "11(10 10) 10(30 5) 10(50 40) 10(10 10)", "@10,10 esc", "11(10 5) 10(50 5) 10(50 40) 10(10 40) 10(10 5)"},
        {rectangle, "11(10 10) 10(10 10)", "@10,10 esc", "11(10 10) 10(10 10)"},
        {rectangle, "11(10 10) 12(10 10 0.4) 12(30 5 0.4) 12(50 40 0.4) 12(10 10 0.4)", "@10,10 esc",
         "11(10 5) 12(10 5 0.4) 12(50 5 0.4) 12(50 40 0.4) 12(10 40 0.4) 12(10 5 0.4)"},
        {rectangle, "11(10 10) 10(20 10) 10(20 20) 10(10 10) 10(30 10 -10000) 10(40 10) 10(40 20) 10(30 10)", "@10,10 esc",
         "11(10 10) 10(20 10) 10(20 20) 10(10 20) 10(10 10) 10(30 10 -10000) 10(40 10) 10(40 20) 10(30 20) 10(30 10)"},
        {rectangle, "11(10 10) 10(50 40) 10(30 5) 10(10 10)", "@10,10 esc", "11(10 5) 10(10 40) 10(50 40) 10(50 5) 10(10 5)"},
    });
    for (const int shape : {634, 635}) {
        CAPTURE(shape);
        Restart("11(10 10) 10(50 10) 10(50 30) 10(10 30) 10(10 10)");
        Run(shape, "@30,10 esc");
        const auto layer = ReadVectorFile("Layer0.TMP");
        const auto box = VectorArrayExtents(layer);
        CHECK(layer.size() > 20);
        CHECK(box.max.x - box.min.x == doctest::Approx(shape == 634 ? 30 : 40).epsilon(0.01));
        CHECK(box.max.y - box.min.y == doctest::Approx(shape == 634 ? 30 : 20).epsilon(0.01));
        CHECK(ContourIsCounterClockwise(layer));
    }
}

TEST_CASE_FIXTURE(TDrawingUser, "a section is shaped as a curve, by its points")
{
    constexpr int curve = 649;
    constexpr auto zigzag = "11(0 0) 10(10 10) 10(20 20) 10(30 10) 10(40 20) 10(50 10) 10(60 0)", section = "@10,10 @50,10 @30,10 ";
    const struct { const char *before, *steps, *after; } cases[] = {
        {zigzag, "!651 @20,20 esc !657", "11(0 0) 10(10 10) 10(30 10) 10(40 20) 10(50 10) 10(60 0)"},
        {zigzag, "!652 @35,15 45,30 esc !657", "11(0 0) 10(10 10) 10(20 20) 10(30 10) 10(45 30) 10(40 20) 10(50 10) 10(60 0)"},
        {zigzag, "!653 @30,10 30,5 esc !657", "11(0 0) 10(10 10) 10(20 20) 10(30 5) 10(40 20) 10(50 10) 10(60 0)"},
        {zigzag, "!653 @30,10 esc esc !657", zigzag},
        {zigzag, "!651 @20,20 esc esc ~1,1 ~2,2 ~3,3 !657",
         "11(0 0) 10(10 10) 10(30 10) 10(40 20) 10(50 10) 10(60 0)"},      // Esc loses nothing
        {zigzag, "!651 @10,10 esc !657", zigzag},                          // an end stays
        {zigzag, "!653 @30,10 30,5 esc !659", zigzag},
        {zigzag, "!651 @20,20 esc !651 @40,20 !654 !657", "11(0 0) 10(10 10) 10(23.333 10) 10(36.667 10) 10(50 10) 10(60 0)"},
        {"11(0 0) 10(10 10) 10(20 10) 10(30 10) 10(40 10) 10(50 20) 10(50 10) 10(60 0)", "!656 !657",
         "11(0 0) 10(10 10) 10(30 10) 10(40 10) 10(50 20) 10(50 10) 10(60 0)"},
    };
    for (const auto& c : cases) {
        CAPTURE(std::string(c.steps));
        Restart(c.before);
        Run(curve, std::string(section) + c.steps);
        CHECK(Layer() == c.after);
    }
    // The curve takes the section's place and goes through its points; the same point picked twice means the whole contour.
    const struct { const char *before, *steps; int points; } curves[] = {
        {zigzag, "@10,10 @50,10 @30,10 !658", 7 + 4 * (CurveDivisions - 1)},
        {zigzag, "@0,0 @0,0 !658", 7 + 6 * (CurveDivisions - 1)},
        {Square, "@10,10 @10,10 !658", 5 + 4 * (CurveDivisions - 1)},
        {Square, "@10,10 @50,50 @10,50 !658", 5 + 2 * (CurveDivisions - 1)},
    };
    for (const auto& c : curves) {
        CAPTURE(std::string(c.steps));
        Restart(c.before);
        const auto points = ReadVectorFile("Layer0.TMP");
        Run(curve, c.steps);
        const auto shaped = ReadVectorFile("Layer0.TMP");
        CHECK(int(shaped.size()) == c.points);
        CHECK(ArrayContoursClosed(shaped) == ArrayContoursClosed(points));
        for (const auto& point : points) CHECK(FindNearestRecord(shaped, {0, point.x, point.y}, 0).distance < 0.001);
    }
}

TEST_CASE_FIXTURE(TDrawingUser, "what is cancelled half-way, or only measured, leaves drawing and view as they were")
{
    constexpr auto drawing = "11(10 10) 10(20 10) 10(30 20) 10(40 10) 10(50 10) 11(60 10) 10(90 10) 10(90 60) 10(60 60) 10(60 10)";
    const struct { int command; const char* steps; } cases[] = {
        {MeasureOneDistance, "@10,10 @50,10 enter"}, {MeasureOneDistance, "@10,10 esc"}, {MeasureToThePlate, "@30,20 enter"},
        {MeasureDistances, "@30,20 ~50,50 esc"}, {StartElsewhere, "@75,10 esc"}, {PutCurves, "@20,10 @40,10 @30,20 ~50,50 esc esc"},
        {AlignPoints, "@30,20 @10,10 ~50,50 esc"}, {DeletePoints, "esc"}, {PutLines, "@20,10 esc esc"}, {PutArcs, "@20,10 @40,10 ~50,50 esc esc"},
        {ShiftPoints, "@30,20 ~50,50 esc esc"}, {DivideContours, "@60,10 esc"}, {ConnectLines, "@50,10 ~55,60 esc"},
        {ExtendContours, "@50,10 ~55,60 r@55,60"}, {OpenAtPoint, "~50,10 esc"}, {SharpenCorners, "~50,10 esc"}, {TrimToCrossing, "@15,10 esc"},
        {ParallelsAndCorners, "#1 @15,10 esc"}, {ParallelsAndCorners, "#2 @15,10 esc"},
    };
    const auto workArea = [] {
        HideSoftCursor();
        std::vector<uint32_t> pixels;
        for (int y = WorkTop; y < WorkBottom; y++) pixels.insert(pixels.end(), DrawingTarget().Row(y) + WorkLeft, DrawingTarget().Row(y) + WorkRight);
        return pixels;
    };
    for (const auto& c : cases) {
        CAPTURE(c.command);
        CAPTURE(std::string(c.steps));
        Restart(drawing);
        CountAllLayers();
        RedrawInMode(ModeDrawing);
        const auto before = workArea();
        Run(c.command, c.steps);
        CHECK((workArea() == before));
        CHECK(Layer() == drawing);
        Script::PressKeys("\r");                                        // a box says that there is nothing to undo
        CHECK_FALSE(RestoreUndoSnapshot(false));
    }
}

TEST_CASE_FIXTURE(TDrawingUser, "measuring goes on where it ended")
{
    for (const auto* steps : {"@30,20 esc", "@30,20 @-5,30"}) {        // the second click chooses another command
        CAPTURE(steps);
        Run(MeasureDistances, steps);
        const auto settings = GetParam(GeneralBlock);
        CheckPoint({KindPoint, settings.MeasureX, settings.MeasureY, 0}, 30, 20);
    }
}

TEST_CASE_FIXTURE(TDrawingUser, "a full disk costs an edit, never the drawing")
{
    constexpr auto drawing = "11(10 10) 10(20 10) 10(30 20) 10(40 10) 11(60 10) 10(60 50)";
    const struct { int command; const char* steps; } cases[] = {
        {ShiftPoints, "@30,20 33,33 [OK]"}, {PutLines, "@10,10 @40,10 @30,20 [OK]"}, {OpenAtPoint, "@30,20 [OK]"}, {DeleteClicked, "@30,20 [OK]"},
    };
    for (const auto& c : cases) {
        CAPTURE(c.command);
        Restart(drawing);
        const TFullDisk full(20);
        Run(c.command, c.steps);
        CHECK(Layer() == drawing);
    }
}
