#include "relief/relief_results.h"
#include "relief/size_commands.h"
#include "reliefobjects/objects.h"
#include "reliefobjects/recompute.h"
#include "store/contour_reversal.h"
#include "store/extents.h"
#include "store/plane_geometry.h"
#include "store/selection.h"
#include "store/undo.h"
#include "ui/soft_cursor.h"

namespace {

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
    REQUIRE(!before.empty());
    REQUIRE(!after.empty());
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

TEST_CASE("a relief object that is moved, turned or mirrored with its drawing keeps its shape, or says that it can't")
{
    WriteShapes();
    MovedPropertiesProc = MovedPropertyLine;
    const TVectorArray field{Start(12.1f, 8.1f), P(29.1f, 9.1f), P(24.1f, 22.1f), P(14.1f, 19.1f), P(12.1f, 8.1f)};
    const TVectorArray bent{Start(12, 10), P(20, 10), P(24, 20)}, straight{Start(12, 11), P(27, 16)}, point{Start(19, 14), P(19, 14)};
    const TVectorArray rising{Start(12, 10), Line(12, 10, 1), Line(24, 16, 3)};
    const struct { std::string line; TVectorArray element; int staysBehind = 0; } objects[] = {        // on so many of the ways below
        {std::string("SCHRÄG 12 18 0 28 18 4 12 10 1 4 a 0 0 0"_t), field},
        {std::string("SCHRÄG -8 4 0 8 4 4 -8 -4 1 4 r 0 0 0"_t), field},
        {"BALLFL 3 0 1 0.1 0.5 16 13 6 6 4", field},
        {"BALLFL 3 0 1 0.1 0.5 16 13 9 6 4", field, 2},
        {"ELLIPS -5 10 10 4", point},
        {"ELLIPS -3 9 6 4", point, 2},
        {"RSCHNE \"THIN.PLI\" 20 15 7 0 2 30 2 0.1 4 N 0 1", {Start(20, 15), P(20, 15)}},
        {"KOZYLI \"ROOF.PLI\" 0.5 12 12 28 15 4", field},
        {"LINIEA 4 14 12 24 13 4 0 1", field},
        {"SURFAR 30 1 \"RAMP.PLI\" \"*\" 4 0 0", field},
        {"SURFA2 2 0 0.5 -0.3 1.2 0.8 0 1 1 4", field, 1},
        {"FLAE3D 1 0 0 2 20 45 1 0", field, 2},
        {"FLAE3D 0.5 0 0 2 20 45 1 1", field, 2},
        {"SURFAS 1 3 3 1 4", Net(field), 1},
        {"SURFAS 1 3 3 0 4", Net(field), 1},
        {"STRECK \"ROOF.PLI\" 0 4 0 1", bent},
        {"STRECK \"ROOF.PLI\" 0 4 0 2", bent},
        {"LINVER \"ROOF.PLI\" \"RAMP.PLI\" 0 4", straight},
        {"POLYRA \"CONE.PLI\" 0 4 0", straight},
        {"KORDEL \"FLAT.PLI\" 25 100 45 0 4", bent},
        {"VERLAU 5 1 4", {Start(10, 20), Line(10, 10, -1), P(10, 10), Line(10, 10, -2), P(28, 10), P(28, 20), P(10, 20)}},
        {"RELIEF \"WEDGE.HRL\" 13 10 0.5 1 1 1 0 4 0", Rectangle(13, 10, 25, 20)},
        {"LINGRA \"ROOF.PLI\" 1 5 0 1", rising},
        {"LINE3D \"ROOF.PLI\" 9 9 1 4", rising},
        {"DREHBA 0 3 1.5 7 0.2 0 4 0", straight},
        {"GITTER \"THIN.PLI\" 6 0 2 2 0 0.5 0 4", field, 5},
        {"RMAUER \"THIN.PLI\" 7 4 0 0.5 0 5", field, 5},
        {"HAMMER 2 0 0.5 4 2 1 1 1 6 5 4 1 0", field, 5},
        {"MUSTFL 9 7 6 1 1 0 0 3 1 1 \"ROOF.PLI\" 0 1 0 0 0 0", field, 5},
        {"MUSTLI 24 \"ROOF.PLI\" 5 1 2 1 1 0 1 N 0 1", bent, 2},
        {"ORNPKT 9 34 4 \"ROOF.PLI\" 0", point, 4},
        {"SCULPT 0 \"\" 1 0 4 2 2 0 0 1 1 0 0 0.5 1", bent, 2},
        {"SCULPT 2 \"\" 1 0 4 2 2 0 0 1 1 0 0 0 1", bent},
    };
    constexpr float quarter = float(Pi / 2);
    const TPointTransform changes[] = {
        {MovePoints, 3, -2}, {MirrorPointsX, 40}, {MirrorPointsY, 0, 30}, {TurnPoints, 2 * quarter, 0, 20, 15}, {TurnPoints, quarter, 0, 20, 15},
        {TurnPoints, quarter / 3, 0, 20, 15},
    };
    for (const auto& object : objects) {
        int staysBehind = 0;
        REQUIRE(WriteObjectProperties(1, object.line));
        for (const auto& change : changes) {
            CAPTURE(object.line);
            CAPTURE(change.mode);
            CAPTURE(change.a);
            auto element = object.element;
            element.front().z = ObjectNumberInZ(0, 1);
            TObjectLines lines{{1, object.line}};
            if (!MoveElements({&change, 1}, element, lines).empty()) {
                staysBehind++;
                continue;
            }
            if (MapOf(change).mirrors()) ReverseMirroredContours(element);
            const auto line = lines.at(1);
            CAPTURE(line);
            const bool slanted = change.a == quarter / 3;  // edges run through more cells
            CHECK(ShareOfSameHeights(Computed(object.line, object.element), Computed(line, element), MapOf(change)) > (slanted ? 0.5 : 0.88));
        }
        CHECK_MESSAGE(staysBehind == object.staysBehind, object.line);
    }
}

struct TMovingUser : TObjectUser {
    enum { MirrorX = 2, MirrorY, TurnLeft, TurnRight };
    static void choose(void (*menu)(), int row, const char* answer = nullptr)
    {
        CursorX = CursorY = 200;
        ChooseEntry(row);
        if (answer) Script::PressButton(answer);
        menu();
        CHECK(Script::Done());
    }
    static int cellsOtherAfterRecompute()
    {
        const auto moved = relief();
        REQUIRE(RecomputeReliefObjects());
        const auto again = relief();
        REQUIRE(SameCells(moved.header, again.header));
        int other = 0;
        for (size_t i = 0; i < moved.cells.size(); i++) other += std::abs(moved.cells[i] - again.cells[i]) > 120;
        return other;
    }
};

TEST_CASE_FIXTURE(TMovingUser, "a relief takes its objects to its new place, where they give it again, and nothing else")
{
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

    const struct { void (*menu)(); int row; } cases[] = {
        {ReliefMirrorRotateMenu, MirrorX}, {ReliefMirrorRotateMenu, MirrorY}, {ReliefMirrorRotateMenu, TurnLeft}, {ReliefMirrorRotateMenu, TurnRight},
        {ReliefPositionMenu, 2}, {ReliefPositionMenu, 3},
    };
    for (const auto& c : cases) {
        CAPTURE(c.row);
        choose(c.menu, c.row);
        CHECK(objects() != objectsBefore);
        CHECK(pool() == Text(loose));                      // a lettering stays where it was drawn
        CHECK(FitsRelief(ReliefOfObjects));
        CHECK(cellsOtherAfterRecompute() < 200);           // at the edges

        for (int steps = 0; steps < 2 && objects() != objectsBefore; steps++) RestoreUndoSnapshot(false);      // "Recalculate" is one if an edge has moved
        CHECK(objects() == objectsBefore);
        CHECK(relief().cells == before.cells);
    }
}

TEST_CASE_FIXTURE(TMovingUser, "a mirrored relief takes inserted layers along, and what was selected goes home as it was")
{
    MovedPropertiesProc = MovedPropertyLine;
    const int own = std::exchange(ReliefObjectLayer, 2);
    store("BALLFL 3 0 1 0.1 0.5 25 20 6 6 4", Rectangle(21.1f, 16.1f, 29.1f, 24.1f));
    ReliefObjectLayer = own;
    store(std::string("EINFÜG 2 4"_t), Rectangle(0, 0, 40, 30));
    REQUIRE(RecomputeReliefObjects());
    RestoreParkedSelection();
    REQUIRE(WriteVectorFile(LayerFileName(0), Rectangle(5, 5, 15, 10)));
    CurrentLayer = 0;
    SelectWholeCurrentLayer();
    ParkSelection();

    choose(ReliefMirrorRotateMenu, MirrorX);
    CheckHeights(relief(), {{15, 20, 3.5f}, {25, 20, 0}}, 0.1f);
    CHECK(FitsRelief(ReliefOfObjects));
    CHECK(cellsOtherAfterRecompute() < 200);

    const TVectorArray levelCurve{Start(1, 1), P(2, 2)};
    REQUIRE(AppendVectorFile(PoolFile, levelCurve));
    CurrentLayer = 5;
    RestoreParkedSelection();
    const auto home = ReadVectorFile(LayerFileName(0));
    CHECK(ContourIsCounterClockwise(home));
    CHECK(+VectorArrayExtents(home).min.x == 5);
    CHECK(Text(ReadVectorFile(SelectionFile)) == Text(levelCurve));
}

TEST_CASE_FIXTURE(TMovingUser, "an object whose copy lies among the free contours goes its way once")
{
    MovedPropertiesProc = MovedPropertyLine;
    store("BALLFL 3 0 1 0.1 0.5 25 20 6 6 4", Rectangle(21.1f, 16.1f, 29.1f, 24.1f));
    REQUIRE(RecomputeReliefObjects());
    pool(ReadObjectLayer().records);
    choose(ReliefPositionMenu, 3);
    CHECK(cellsOtherAfterRecompute() < 200);
}

TEST_CASE_FIXTURE(TMovingUser, "a pattern can't follow a mirror: the user hears of it before, and the relief isn't what it makes")
{
    MovedPropertiesProc = MovedPropertyLine;
    WriteProfile("RIDGE.PLI", {Start(0, 1), P(1, 0)});
    store("GITTER \"RIDGE.PLI\" 6 0 2 2 0 0.5 0 4", Rectangle(4, 4, 27, 22));
    REQUIRE(RecomputeReliefObjects());
    const auto before = relief();
    choose(ReliefMirrorRotateMenu, MirrorX, "Nein");
    CHECK(relief().cells == before.cells);
    CHECK(FitsRelief(ReliefOfObjects));
    choose(ReliefMirrorRotateMenu, MirrorX, "Ja");
    CHECK(relief().cells != before.cells);
    CHECK_FALSE(FitsRelief(ReliefOfObjects));

    auto drawing = ReadObjectLayer().records;              // moved there, nobody needs to be told
    TransformElements({MovePoints, 3, 4}, drawing);
    TellObjectsLeftBehind();
    TransformElements({MirrorPointsX, 40}, drawing);
    Script::PressButton("OK");
    TellObjectsLeftBehind();
    TellObjectsLeftBehind();                  // once
    CHECK(Script::Done());
}

TEST_CASE_FIXTURE(TMovingUser, "a moved object whose line gets too long for its file's path takes the file into the project")
{
    MovedPropertiesProc = MovedPropertyLine;
    WriteShapes();
    const auto folder = DataFolder + std::string(209 - DataFolder.size(), 'x') + '\\';
    std::filesystem::create_directory(folder.substr(DataFolder.size(), 209 - DataFolder.size()));
    REQUIRE(CopyFileBytes(ProjectFolder() + "WEDGE.HRL", folder + "LONG.HRL"));
    auto element = Rectangle(13, 10, 25, 20);
    element.front().z = ObjectNumberInZ(0, 1);
    REQUIRE(WriteObjectProperties(1, "RELIEF " + QuoteText(folder + "LONG.HRL") + " 13 10 0.5 1 1 1 0 4 0"));
    REQUIRE(ReadObjectProperties(1).size() < 255);
    TransformElements({MovePoints, 100.125f, 50.375f}, element);
    CHECK(ReadObjectProperties(1) == "RELIEF \"LONG.HRL\" 113.125 60.375 0.5 1 1 1 0 4 0");
    CHECK(FileThere(ProjectFolder() + "LONG.HRL"));
}
