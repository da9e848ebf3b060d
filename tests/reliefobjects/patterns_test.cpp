#include <set>

#include "reliefobjects/kernels/pattern_lattice.h"
#include "reliefobjects/kernels/shape_symbols.h"
#include "reliefobjects/object_dialog.h"
#include "reliefobjects/objects.h"

namespace {

const TVectorArray Field = Rectangle(0, 0, 30, 20);

void WriteMotifFiles()
{
    WriteProfile("ROOF.PLI", {Start(0, 2), P(2, 0)});
    WriteProfile("RAMP.PLI", {Start(0, 0), P(10, 10)});
    // A bar of 4 x 1 mm and 1 mm high, on a plate of 6 x 6 mm.
    auto bar = AllocReliefGrid(InitReliefHeader({.rows = 25, .columns = 25, .spacingX = 0.25f, .spacingY = 0.25f, .zFactor = 0.001f}), 0);
    for (int row = 10; row <= 14; row++) std::ranges::fill(bar.row(row).subspan(4, 17), 1000);
    REQUIRE(SaveWorkGrid(bar, ProjectFolder() + "BAR.TMR"));
}

void CheckLine(const std::string& line, const TVectorArray& vectors, std::initializer_list<THeightCase> heights)
{
    CAPTURE(line);
    const auto grid = Computed(line, vectors);
    REQUIRE(!grid.empty());
    CheckHeights(grid, heights, 0.02f);
}

}  // namespace

TEST_CASE("line patterns run through the contours")
{
    WriteMotifFiles();
    const auto lines = [](const std::string& layout, const std::string& rest = "0 1 0 0 0 0") { return "MUSTFL " + layout + " 1 1 1 \"ROOF.PLI\" " + rest; };
    CheckLine(lines("1 10 10 1 1 0 0"), Field, {{12, 15, 2}, {12, 6, 1}, {12, 10, Nothing}, {31, 15, Nothing}});
    CheckLine(lines("2 10 10 1 1 0 0", "0.5 1 0 1 0 0"), Field, {{6, 10, 2.5f}, {26, 10, 2.5f}, {11, 15, Nothing}});
    CheckLine(lines("3 10 4 1 2 0 0"), Field, {{10, 18, 2}, {10, 14, 2}, {10, 10, Nothing}, {10, 6, 2}, {25, 10, 2}});
    CheckLine(lines("4 10 10 1 1 0 0"), Field, {{5, 17.5f, 2}, {15, 12.5f, 2}, {10, 15, 2}});
    CheckLine(lines("5 10 10 1 1 0 0"), Field, {{7.5f, 15, 2}, {2.5f, 5, 2}});
    CheckLine(lines("7 10 10 1 1 0 0"), Field, {{10, 15, 4}, {5, 10, 2}});
    CheckLine(lines("8 10 10 1 1 0 0"), Field, {{10, 15, 2}, {5, 10, 4}});
    CheckLine(lines("1 10 10 1 1 0 90"), Field, {{10, 15, Nothing}, {5, 1, 2}, {5, 19, 2}, {25, 10, 2}});
}

TEST_CASE("motifs stand on a lattice inside the contours, or around them")
{
    WriteMotifFiles();
    CheckLine("MUSTFL 9 10 10 1 1 0 0 3 1 1 \"ROOF.PLI\" 0 1 0 0 0 0", Field, {{5, 15, 2}, {26, 5, 1}, {8, 15, Nothing}, {35, 15, Nothing}});
    CheckLine("MUSTFL 11 10 10 1 1 0 0 2 1 1 \"ROOF.PLI\" 0 1 0 0 0 0", Field, {{5, 17, 2}, {5, 18, 1}, {6, 15, 1}});
    CheckLine("MUSTFL 44 10 10 1 1 0 0 2 1 1 \"\" 0 1 0 0 0 0", Field, {{15, 5, 1}, {16, 5, 0.865f}, {15, 6.25f, Nothing}});
    CheckLine("MUSTFL 65 10 10 1 1 0 0 3 1 1 \"RAMP.PLI\" 0 1 0 0 0 0", Field, {{15, 5, 3}, {17, 5, 1}, {19, 5, Nothing}});
    CheckLine("MUSTFL 9 10 10 1 1 0 0 1 1 1 \"ROOF.PLI\" 0 1 1 0 -0.25 0", Rectangle(10, 10, 30, 20), {{5, 15, 2}, {15, 15, Nothing}, {35, 25, 2}});
    CheckLine("MUSTFL -1 10 10 1 1 0 0 1 1 2 \"BAR.TMR\" 1 1 0 0 0 0", Field, {{5, 15, 3}, {6.5f, 15, 3}, {5, 16.5f, Nothing}});
    CheckLine("MUSTFL -1 10 10 1 1 0 90 1 1 1 \"BAR.TMR\" 0 1 0 0 0 1", Field, {{15, 15, 1}, {15, 16.5f, 1}, {16.5f, 15, Nothing}});
    CHECK(Computed("MUSTFL -1 10 10 1 1 0 0 1 1 1 \"GONE.TMR\" 0 1 0 0 0 0", Field).empty());
    CHECK(Computed("MUSTFL 9 10 10 1 1 0 0 1 1 1 \"GONE.PLI\" 0 1 0 0 0 0", Field).empty());
}

TEST_CASE("lattices end, and a seed always gives the same one")
{
    const TExtentsRecord area{{KindBoxMin, 0, 0}, {KindBoxMax, 30, 2000}};
    const TPatternLattice doubling{.spacingY = 1, .growthX = 2}, random{.growthX = 2, .growthY = 2, .seed = 5};
    CHECK(BuildPatternPointLattice(area, doubling).value().size() < 20'000);
    CHECK(BuildReliefSymbolLattice(area, doubling).value().size() < 20'000);
    CHECK(!BuildPatternPointLattice(area, {.spacingX = 0.1f, .spacingY = 0.1f}));

    const auto first = BuildPatternPointLattice(area, random).value()[0];
    CHECK(float(first.x) == 5);
    CHECK(float(first.y) == doctest::Approx(2005 - 10 * (673'879'066 / 0x1p32 - 0.5)));
    CHECK(float(BuildPatternPointLattice(area, {}, true).value()[0].x) == -5);
    CHECK(float(BuildReliefSymbolLattice(area, {.offsetX = 4}).value()[0].x) == -1);
}

TEST_CASE("shape symbols all differ, and only the large circles leave their box")
{
    std::set<std::string> seen;
    for (int shape = 1; shape <= ShapeSymbolCount; shape++) {
        CAPTURE(shape);
        const auto strokes = BuildShapeSymbol(shape);
        CHECK(seen.insert(Text(strokes)).second);
        CHECK(std::ranges::any_of(strokes, [](const auto& p) { return std::abs(p.x) > 1.001f || std::abs(p.y) > 1.001f; }) == (shape == 25 || shape == 28));
        CHECK(ShapeSymbolLeavesItsBox(shape) == (shape == 25 || shape == 28));
    }
    CHECK(BuildShapeSymbol(ShapeSymbolCount + 1).empty());
}

TEST_CASE("motifs along a line are spread, sized and turned")
{
    WriteMotifFiles();
    const TVectorArray straight{Start(2, 10), P(38, 10)}, upwards{Start(10, 5), P(10, 5), P(10, 25)};
    const auto domes = [](const std::string& spread, const std::string& sizes = "0 1") { return "MUSTLI 1 \"\" " + spread + " 1 1 1 " + sizes + " N 0 1"; };
    CheckLine(domes("10 0"), straight, {{2, 10, 1}, {32, 10, 1}, {38, 10, Nothing}});
    CheckLine(domes("10 1"), straight, {{11, 10, 1}, {38, 10, 1}});
    CheckLine(domes("10 2"), straight, {{14, 10, 1}, {38, 10, 1}});
    CheckLine(domes("11 3"), straight, {{11, 10, 1}});
    CheckLine(domes("11.9 3"), straight, {{14, 10, 1}});
    CheckLine(domes("500 1"), straight, {{2, 10, 1}, {38, 10, 1}});
    CheckLine(domes("9 1", "0 2"), straight, {{2, 10, 2}, {38, 10, 2}});
    CheckLine(domes("9 1", "1 1.5"), straight, {{2, 10, 1}, {11, 10, 1.5f}, {38, 10, 3}});
    CheckLine(domes("9 1", "1 0.5"), straight, {{11, 10, 0.5f}, {38, 10, Nothing}});
    CheckLine(domes("9 1", "2 1.5"), straight, {{2, 10, 1}, {20, 10, 2}, {29, 10, 1.5f}, {38, 10, 1}});
    CheckLine(domes("10 1", "1 2"), Rectangle(10, 10, 20, 20), {{10, 10, 1}, {10, 20, 4}});
    CheckLine(domes("10 1", "2 2"), Rectangle(10, 10, 20, 20), {{10, 10, 1}, {20, 20, 3}, {10, 20, 2}});

    CheckLine("MUSTLI 24 \"ROOF.PLI\" 10 1 2 1 1 0 1 N 0 1", upwards, {{12, 5, 2}, {10, 6, 1}});
    CheckLine("MUSTLI 24 \"ROOF.PLI\" 10 1 2 1 1 0 1 J 0 1", upwards, {{11, 5, 1}, {10, 7, 2}, {10, 17, 2}});
    CheckLine("MUSTLI 6 \"RAMP.PLI\" 10 1 4 1 1 0 1 J 0 1", upwards, {{10, 15, 2}, {10, 18, 0.5f}, {10, 12, Nothing}});
    CheckLine("MUSTLI -1 \"BAR.TMR\" 10 1 1 1 1 0 2 J 0 1", upwards, {{10, 15, 2}, {10, 18, 2}, {12, 15, Nothing}});
}

TEST_CASE("the shapes of ornaments")
{
    WriteMotifFiles();
    const TVectorArray point{Start(20, 15), P(20, 15)};
    CheckLine("ORNPKT 5 1 4 \"\" 0", point, {{20, 15, 5}, {23, 15, 4}, {24, 19, Nothing}});
    CheckLine("ORNPKT 5 2 4 \"\" 1", point, {{20, 15, 6}, {24, 19, Nothing}});
    CheckLine("ORNPKT 10 3 4 \"\" 0", point, {{20, 23, 0.335f}, {20, 7, Nothing}});
    CheckLine("ORNPKT 10 5 4 \"\" 0", point, {{20, 15, 3.124f}, {28, 15, Nothing}});
    CheckLine("ORNPKT 9 23 4 \"RAMP.PLI\" 0", point, {{20, 15, Nothing}, {27.5f, 15, 1.5f}});
    CheckLine("ORNPKT 6 34 4 \"ROOF.PLI\" 0", point, {{16, 19, 2}, {20, 11, 2}, {16, 11, Nothing}});
    CheckLine("ORNPKT 0.005 24 4 \"ROOF.PLI\" 0", point, {{20, 15, Nothing}});
}

TEST_CASE("the lines of patterns")
{
    for (const char* line : {"MUSTFL 50 2 3 1.5 2.5 7 30 4 5 6 \"A B.PLI\" 0.5 129 1 -1 -2 1", "MUSTLI -1 \"A.TMR\" 7 3 2 3 4 2 1.5 J 0.25 5",
                             "ORNPKT 3.5 30 5 \"A.PLI\" 1", "STREKA \"leer\" 7 129 0.5 1"})
        CHECK(ReadAndWritten(line) == line);
    CHECK(ReadAndWritten("MUSTLI 1 \"\" 0 9") == "MUSTLI 1 \"\" 0.01 3 1 1 1 0 1 N 0 1");
}

TEST_CASE_FIXTURE(TObjectUser, "a pattern is chosen in its dialog, and a relief needs its file")
{
    pool(Field);
    ChooseEntry(2);                           // the shapes: the next one, and take it
    ChooseEntry(1);
    ChooseEntry(4);
    ChooseEntry(1);                           // a relief, but none
    ChooseEntry(12);
    acknowledge();
    ChooseEntry(1);
    ChooseEntry(12);
    run(NewPatternInContour);

    CHECK(ReadObjectProperties(1) == "MUSTFL 2 10 10 1 1 0 0 1 1 1 \"LINE0001.PLI\" 0 1 0 0 0 0");
    CheckHeights(relief(), {{5, 10, 1}, {10, 15, 0}, {35, 10, 0}});
}

TEST_CASE_FIXTURE(TObjectUser, "each point that is clicked or typed becomes an ornament of its own")
{
    ChooseEntry(3);
    type("3");
    ChooseEntry(6);
    clickAt(10, 10);
    type("30 20");
    cancel();
    CHECK(CreateReliefObject(ObjectOrnamentPoint));

    CHECK(Script::Done());
    CHECK(ReadObjectLayer().objects.size() == 2);
    for (int number : {1, 2}) CHECK(ReadObjectProperties(number) == "ORNPKT 3 1 4 \"\" 0");
    CheckHeights(relief(), {{10, 10, 3}, {30, 20, 3}, {20, 15, 0}});
}
