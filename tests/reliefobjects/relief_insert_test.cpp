#include "relief/relief_settings.h"
#include "reliefobjects/objects.h"
#include "reliefobjects/recompute.h"
#include "services/whole_files.h"

namespace {

// 10 x 5 mm, somewhere else; from 1 mm at the left edge, its lowest level, to 3 mm at the right one.
void WriteWedge()
{
    std::filesystem::create_directory("PROJECT");
    auto grid = AllocReliefGrid(InitReliefHeader({.rows = 6, .columns = 11, .spacingX = 1, .spacingY = 1, .zFactor = 0.01f, .originX = 100, .originY = 50}));
    for (int row = 0; row < grid.rows(); row++)
        for (int column = 0; column < grid.columns(); column++) grid.at(row, column) = int16_t(100 + 20 * column);
    REQUIRE(SaveWorkGrid(grid, ProjectFolder() + "WEDGE.HRL"));
}

TReliefGrid Inserted(const std::string& values) { return Computed("RELIEF \"WEDGE.HRL\" " + values, Rectangle(0, 0, 1, 1)); }

}  // namespace

TEST_CASE("a relief file is put into the relief")
{
    WriteWedge();
    SUBCASE("with its own heights, without its lowest level")
    {
        CheckHeights(Inserted("10 10 0 1 1 1 0 4 0"), {{15, 12, 2}, {12.25f, 15, 1.45f}, {20, 10, 3}, {10, 12, Nothing}, {21, 12, Nothing}, {15, 16, Nothing}});
    }
    SUBCASE("scaled and raised") { CheckHeights(Inserted("10 10 0.5 2 3 2 0 4 0"), {{20, 24, 4.5f}, {20, 26, Nothing}}); }
    SUBCASE("turned about its corner") { CheckHeights(Inserted("10 10 0 1 1 1 90 4 0"), {{8, 15, 2}, {12, 12, Nothing}}); }
    SUBCASE("mirrored, and inverted as well")
    {
        CheckHeights(Inserted("10 10 0 1 1 1 0 4 4"), {{12.5f, 12, 2.5f}});
        CheckHeights(Inserted("10 10 0 1 1 1 0 4 5"), {{12.5f, 12, 1.5f}});
    }
    SUBCASE("or beside it") { CHECK(std::ranges::all_of(Inserted("500 10 0 1 1 1 0 4 0").cells, [](int16_t cell) { return IsEmptyCell(cell); })); }
    SUBCASE("but no file that is missing or no relief")
    {
        WriteProfile("JUNK.HRL", Rectangle(0, 0, 1, 1));
        for (const std::string name : {"GONE.HRL", "JUNK.HRL"}) CHECK(Computed("RELIEF \"" + name + "\" 10 10 0 1 1 1 0 4 0", Rectangle(0, 0, 1, 1)).empty());
    }
}

TEST_CASE("the line of an inserted relief") { CHECK(ReadAndWritten("RELIEF \"A.HRL\" 1 2 3 1 1 1 90 300 9") == "RELIEF \"A.HRL\" 1 2 3 1 1 1 90 4 0"); }

TEST_CASE_FIXTURE(TObjectUser, "an inserted relief is moved and distorted by typed numbers, and its rectangle follows")
{
    enum { MoveInX = 2, Distort = 5, Accept = 12 };
    WriteWedge();
    store("RELIEF \"WEDGE.HRL\" 10 10 0 1 1 1 0 4 0", Rectangle(10, 10, 20, 15));
    clickAt(15, 10);
    ChooseEntry(MoveInX);
    type("-5");
    ChooseEntry(Distort);
    type("150 50");
    ChooseEntry(Accept);
    run(EditObject);
    CHECK(ReadObjectProperties(1) == "RELIEF \"WEDGE.HRL\" 5 10 0 1.5 0.5 1 0 4 0");
    CHECK(objects() == "11(5 10 -1001) 10(20 10) 10(20 12.5) 10(5 12.5) 10(5 10)");
    CheckHeights(relief(), {{12.5f, 11, 2}, {12.5f, 14, 0}});
}

TEST_CASE_FIXTURE(TObjectUser, "an inserted relief stands on its lowest level, at its own heights, or its whole height higher")
{
    enum { ZReference = 8, Accept = 12 };
    WriteWedge();
    store("RELIEF \"WEDGE.HRL\" 10 10 0.5 1 1 2 0 4 0", Rectangle(10, 10, 20, 15));
    int reference = 1;
    std::string z = "-2";
    SUBCASE("") {}
    SUBCASE("") { std::tie(reference, z) = std::pair(2, "0"); }
    SUBCASE("") { std::tie(reference, z) = std::pair(3, "2"); }
    clickAt(15, 10);
    ChooseEntry(ZReference);
    ChooseEntry(reference);
    Script::PressButton("Ja");
    ChooseEntry(Accept);
    run(EditObject);
    CHECK(ReadObjectProperties(1) == "RELIEF \"WEDGE.HRL\" 10 10 " + z + " 1 1 2 0 4 0");
}

TEST_CASE_FIXTURE(TObjectUser, "an inserted relief outlasts the move of its file")
{
    WriteWedge();
    store("RELIEF \"WEDGE.HRL\" 10 10 0 1 1 1 0 4 4", Rectangle(10, 10, 20, 15));
    std::string name = "WEDGE";
    SUBCASE("by its kept grid") { REQUIRE(RecomputeReliefObjects()); }
    SUBCASE("or the pass asks where it is now")
    {
        type(std::filesystem::absolute("PROJECT/MOVED.HRL"));
        name = "MOVED";
    }
    std::filesystem::rename("PROJECT/WEDGE.HRL", "PROJECT/MOVED.HRL");
    CHECK(RecomputeReliefObjects());
    CHECK(ReadObjectProperties(1) == "RELIEF \"" + name + ".HRL\" 10 10 0 1 1 1 0 4 4");
    CheckHeights(relief(), {{12.5f, 12, 2.5f}});
}

TEST_CASE_FIXTURE(TObjectUser, "a relief of another folder is inserted from a copy in the project, which a cancelled dialog takes away again")
{
    enum { Accept = 12 };
    constexpr int insertRelief = 1769;
    WriteWedge();
    std::filesystem::create_directory("Other");
    auto grid = LoadReliefGridAsWork(ProjectFolder() + "WEDGE.HRL");
    for (auto& cell : grid.cells) cell = int16_t(cell * 2);
    REQUIRE(SaveWorkGrid(grid, DataFolder + "Other\\WEDGE.HRL"));
    SetReliefFolder(DataFolder + "Other\\WEDGE.HRL");
    type("WEDGE.HRL");
    SUBCASE("cancelled")
    {
        cancel();
        run(insertRelief);
        CHECK(FindEntries(ProjectFolder() + "WEDGE*").size() == 1);
    }
    SUBCASE("accepted")
    {
        ChooseEntry(Accept);
        run(insertRelief);
        CHECK(ReadObjectProperties(1).starts_with("RELIEF \"WEDGE-2.HRL\""));
        CHECK((ReadWholeFile(ProjectFolder() + "WEDGE-2.HRL") == ReadWholeFile("Other\\WEDGE.HRL")));
    }
}
