#include "relief/relief_results.h"
#include "relief/size_commands.h"
#include "reliefobjects/objects.h"
#include "reliefobjects/recompute.h"
#include "store/contour_reversal.h"
#include "store/plane_geometry.h"
#include "store/undo.h"
#include "ui/soft_cursor.h"

namespace {

enum TWays { AnyWay, NoQuarterTurn };

TVectorArray Net(const TVectorArray& contour)
{
    auto element = contour;
    for (const float y : {5.0f, 15.0f, 25.0f}) {
        element.push_back(P(10, y, y == 5 ? -10001 : PenUpDepth));
        for (const float x : {10.0f, 20.0f, 30.0f}) element.push_back(Line(x, y, x == 20 && y == 15 ? 4 : x / 20));
    }
    return element;
}

// A step from the lower left to the upper right, so that no two ways of lying look the same.
void WriteShapes()
{
    WriteProfile("ROOF.PLI", {Start(0, 2), P(4, 0)});
    WriteProfile("RAMP.PLI", {Start(0, 0), P(4, 4)});
    WriteProfile("FLAT.PLI", {Start(0, 2), P(4, 2)});
    WriteProfile("CONE.PLI", {Start(0, 0), P(12, 5)});
    WriteProfile("THIN.PLI", {Start(0, 1), P(0.6f, 0)});
    auto grid = AllocReliefGrid(InitReliefHeader({.rows = 11, .columns = 13, .spacingX = 1, .spacingY = 1, .zFactor = 0.01f}));
    for (int row = 0; row < grid.rows(); row++)
        for (int column = 0; column < grid.columns(); column++) grid.at(row, column) = int16_t(100 + 20 * column + 5 * row);
    REQUIRE(SaveWorkGrid(grid, ProjectFolder() + "WEDGE.HRL"));
}

// Where both have the same height, or none. Edges fall into other cells, so some places may differ.
double ShareOfSameHeights(const TReliefGrid& before, const TReliefGrid& after, const TPlaneMap& map)
{
    int same = 0, all = 0;
    for (float x = 10; x < 30; x += 0.75f)
        for (float y = 5; y < 25; y += 0.75f) {
            TVectorRecord landed{KindPoint, x, y, 0};
            map.apply(landed);
            const float was = HeightAt(before, x, y), is = HeightAt(after, landed.x, landed.y);
            if (was == Nothing && is == Nothing) continue;
            all++;
            same += std::abs(was - is) < 0.12f;
        }
    REQUIRE(all > 50);
    return double(same) / all;
}

}  // namespace

TEST_CASE("a relief object that is moved, turned or mirrored with its drawing keeps its shape")
{
    WriteShapes();
    MovedPropertiesProc = MovedPropertyLine;
    const auto field = Rectangle(12.1f, 10.1f, 28.1f, 18.1f);
    const TVectorArray bent{Start(12, 10), P(20, 10), P(24, 20)}, straight{Start(12, 11), P(27, 16)};
    const struct { std::string line; TVectorArray element; TWays ways = AnyWay; } objects[] = {
        {std::string("SCHRÄG 12 18 0 28 18 4 12 10 1 4 a 0 0 0"_t), field},
        {std::string("SCHRÄG -8 4 0 8 4 4 -8 -4 1 4 r 0 0 0"_t), field},
        {"BALLFL 3 0 1 0.1 0.5 16 13 6 6 4", field},
        {"BALLFL 3 0 1 0.1 0.5 16 13 9 6 4", field, NoQuarterTurn},
        {"RSCHNE \"THIN.PLI\" 20 15 7 0 2 30 2 0.1 4 N 0 1", {Start(20, 15), P(20, 15)}},
        {"KOZYLI \"ROOF.PLI\" 0.5 12 12 28 15 4", field},
        {"LINIEA 4 14 12 24 13 4 0 1", field},
        {"SURFAR 30 1 \"RAMP.PLI\" \"*\" 4 0 0", field},
        {"SURFA2 2 0 0.5 -0.3 1.2 0.8 0 1 1 4", field},
        {"FLAE3D 1 0 0 2 20 45 1 0", field, NoQuarterTurn},
        {"SURFAS 1 3 3 1 4", Net(Rectangle(11, 6, 29, 24))},
        {"SURFAS 1 3 3 0 4", Net(Rectangle(11, 6, 29, 24))},
        {"STRECK \"ROOF.PLI\" 0 4 0 1", bent},
        {"STRECK \"ROOF.PLI\" 0 4 0 2", bent},
        {"LINVER \"ROOF.PLI\" \"RAMP.PLI\" 0 4", straight},
        {"POLYRA \"CONE.PLI\" 0 4 0", straight},
        {"KORDEL \"FLAT.PLI\" 25 100 45 0 4", bent},
        {"VERLAU 5 1 4", {Start(10, 20), Line(10, 10, -1), P(10, 10), Line(10, 10, -2), P(28, 10), P(28, 20), P(10, 20)}},
        {"RELIEF \"WEDGE.HRL\" 13 10 0.5 1 1 1 0 4 0", Rectangle(13, 10, 25, 20)},
    };
    constexpr float quarter = float(Pi / 2);
    const TPointTransform changes[] = {
        {MovePoints, 3, -2}, {MirrorPointsX, 40}, {MirrorPointsY, 0, 30}, {TurnPoints, 2 * quarter, 0, 20, 15}, {TurnPoints, quarter, 0, 20, 15},
    };
    for (const auto& object : objects)
        for (const auto& change : changes) {
            if (object.ways == NoQuarterTurn && change.a == quarter) continue;
            CAPTURE(object.line);
            CAPTURE(change.mode);
            CAPTURE(change.a);
            auto element = object.element;
            element.front().z = ObjectNumberInZ(0, 1);
            REQUIRE(WriteObjectProperties(1, object.line));
            TransformElements(change, element);
            if (MapOf(change).mirrors()) ReverseMirroredContours(element);
            const auto line = ReadObjectProperties(1);
            CAPTURE(line);
            CHECK(ShareOfSameHeights(Computed(object.line, object.element), Computed(line, element), MapOf(change)) > 0.88);
        }
}

TEST_CASE_FIXTURE(TObjectUser, "a relief takes its objects to its new place, where they give it again")
{
    constexpr int aboveCursor = 32, firstRow = 38, rowHeight = 21;
    MovedPropertiesProc = MovedPropertyLine;
    const auto field = Rectangle(5.1f, 6.1f, 21.1f, 14.1f);
    store(std::string("SCHRÄG 5 14 0 21 14 4 5 6 1 4 a 0 0 0"_t), field);
    store("BALLFL 3 0 1 0.1 0.5 25 20 6 6 4", Rectangle(21.1f, 16.1f, 29.1f, 24.1f));
    const TVectorArray loose{Start(12, 8), P(14, 9)};
    pool(loose);
    REQUIRE(RecomputeReliefObjects());
    const auto before = relief();
    const auto objectsBefore = objects();
    PlateExtents = {{KindBoxMin, 0, 0}, {KindBoxMax, 60, 50}};

    const struct { void (*menu)(); int row; std::string pool; } cases[] = {
        {ReliefMirrorRotateMenu, 2, "11(28 8) 10(26 9)"}, {ReliefMirrorRotateMenu, 3, "11(12 22) 10(14 21)"},
        {ReliefMirrorRotateMenu, 4, "11(22 12) 10(21 14)"}, {ReliefMirrorRotateMenu, 5, "11(8 28) 10(9 26)"},
        {ReliefPositionMenu, 2, "11(22 18) 10(24 19)"}, {ReliefPositionMenu, 3, "11(-18 -17) 10(-16 -16)"},
    };
    for (const auto& c : cases) {
        CAPTURE(c.pool);
        CursorX = CursorY = 200;
        Script::Click(260, 200 - aboveCursor + firstRow + rowHeight * (c.row - 1));
        c.menu();
        CHECK(pool() == c.pool);
        CHECK(FitsRelief(ReliefOfObjects));
        const auto moved = relief();
        REQUIRE(RecomputeReliefObjects());
        const auto again = relief();
        REQUIRE(SameCells(moved.header, again.header));
        int other = 0;
        for (size_t i = 0; i < moved.cells.size(); i++) other += std::abs(moved.cells[i] - again.cells[i]) > 120;
        CHECK(other < 200);                   // cells at the edges

        for (int steps = 0; steps < 2 && objects() != objectsBefore; steps++) RestoreUndoSnapshot(false);      // "Recalculate" is one if an edge has moved
        CHECK(objects() == objectsBefore);
        CHECK(pool() == Text(loose));
        CHECK(relief().cells == before.cells);
    }
}
