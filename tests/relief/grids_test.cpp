#include "relief/combining.h"
#include "relief/filters.h"
#include "relief/levels.h"
#include "relief/relief_info.h"
#include "relief/reliefs.h"
#include "relief/retouching.h"
#include "relief/scan_lines.h"
#include "relief/size_commands.h"
#include "relief/tool_compensation.h"
#include "relief/work_files.h"
#include "services/current_command.h"
#include "store/undo.h"
#include "support/menus.h"
#include "ui/soft_cursor.h"

namespace {

TReliefGrid Peak(int height) { return GridOf(21, 21, [=](int column, int row) { return column == 10 && row == 10 ? height : 0; }); }

// Of each contour; above 0 when it runs counter-clockwise.
std::vector<double> AreasOf(const TVectorArray& contours)
{
    std::vector<double> areas;
    for (size_t i = 0; i < contours.size(); i++) {
        if (contours[i].kind == KindContour) areas.push_back(0);
        else areas.back() += (double(contours[i - 1].x) * contours[i].y - double(contours[i].x) * contours[i - 1].y) / 2;
    }
    std::ranges::sort(areas);
    return areas;
}

}  // namespace

TEST_CASE("each combine mode makes its cell, and an empty one leaves the relief alone")
{
    const struct { TCombineMode mode; int expected; } cases[] = {
        {CombineCopy, 200}, {CombineMax, 300}, {CombineMin, 200}, {CombineAdd, 500}, {CombineSubtract, 100},
        {CombineInverse, -100}, {CombineScale, 600}, {CombinePressIn, -200},
    };
    for (const auto& c : cases) {
        CAPTURE(int(c.mode));
        auto relief = GridOf(2, 1, [](int, int) { return 300; });
        CombineGrids(relief, GridOf(2, 1, [](int column, int) { return column == 0 ? 200 : EmptyCell; }), c.mode);
        CHECK(relief.at(0, 0) == c.expected);
        CHECK(relief.at(0, 1) == 300);
    }
}

TEST_CASE_FIXTURE(TReliefScreen, "level curves run round hills one way and round holes the other, and fill what they were traced from")
{
    auto crater = Pyramid();
    for (auto& cell : crater.cells) cell = cell > 800 ? int16_t(1600 - cell) : cell;
    const auto curves = TraceReliefLevel(crater, 725);
    const auto areas = AreasOf(curves);
    REQUIRE(areas.size() == 2);
    CHECK(areas[0] == doctest::Approx(-5 * 5).epsilon(0.03));
    CHECK(areas[1] == doctest::Approx(11 * 11).epsilon(0.03));

    auto outline = curves;
    auto filled = AllocReliefGrid(crater.header, 0);
    REQUIRE(ScanRowsOfOutline(filled, outline, InsideOutline, 1));
    CHECK(filled.at(20, 16) == 1);
    CHECK(filled.at(20, 20) == 0);
    CHECK(filled.at(20, 10) == 0);

    CHECK(TraceReliefLevel(crater, 801).empty());
    CHECK(AreasOf(TraceReliefLevel(crater, 0))[0] == doctest::Approx(41 * 41).epsilon(0.01));      // half a cell outside the edge
}

TEST_CASE_FIXTURE(TReliefScreen, "a tool that follows the compensated relief touches it and never cuts into it")
{
    const auto flat = DilateGridByTool(Peak(100), {.FrS = 3, .SnR = 3}, CompensateExact);
    CHECK(flat.at(12, 12) == 100);
    CHECK(flat.at(13, 13) == 0);

    const auto ball = DilateGridByTool(Peak(1000), {.FrK = 5, .SnR = 5}, CompensateExact);
    CHECK(ball.at(10, 10) == 1000);
    CHECK(ball.at(10, 13) == doctest::Approx(900).epsilon(0.003));
    CHECK(ball.at(14, 10) == doctest::Approx(800).epsilon(0.003));
}

TEST_CASE_FIXTURE(TReliefScreen, "a smoothed or tilted picture has no terraces between its greys")
{
    const auto checkRises = [](const TReliefGrid& grid, double expected) {
        for (int column = 12; column < 48; column++) {
            const float rise = HeightOfRaw(grid.header, grid.at(5, column)) - HeightOfRaw(grid.header, grid.at(5, column - 1));
            CHECK(rise == doctest::Approx(expected).epsilon(0.7));
        }
    };
    auto picture = GridOf(60, 10, [](int column, int) { return column / 6; });
    picture.header.ZFactor = 0.02f;
    setRelief(picture);
    for (int i = 0; i < 3; i++) ApplyReliefFilter(FilterMean7);
    checkRises(relief(), 0.02 / 6);

    auto flat = GridOf(60, 10, [](int, int) { return 100; });
    flat.header.ZFactor = 0.02f;
    TiltGrid(flat, 0.004, 0);
    checkRises(flat, 0.004);
}

TEST_CASE_FIXTURE(TReliefScreen, "a black and white picture can be raised by less than it is high")
{
    auto picture = GridOf(20, 10, [](int column, int) { return column < 10; });
    picture.header.ZFactor = 3;
    setRelief(picture);
    ChooseEntry(1);
    Script::PressKeys("0.5\r");
    ReliefPercentScaleMenu();
    const auto raised = relief();
    CHECK(HeightOfRaw(raised.header, raised.at(5, 5)) == doctest::Approx(3.5));
    CHECK(HeightOfRaw(raised.header, raised.at(5, 15)) == doctest::Approx(0.5));
}

TEST_CASE_FIXTURE(TReliefScreen, "filters keep the grid, leave empty cells empty and make the range true")
{
    const struct { TReliefFilter filter; int peak; } cases[] = {
        {FilterMean3, 100}, {FilterMean5, 36}, {FilterMean7, 18}, {FilterMedian, 0}, {FilterSpikes, 0},
        {FilterSmooth, 100}, {FilterSharpen, 900}, {FilterContrast, 900}, {FilterSteps, 900},
    };
    auto grid = Peak(900);
    grid.at(0, 3) = EmptyCell;
    for (const auto& c : cases) {
        CAPTURE(int(c.filter));
        setRelief(grid);
        ApplyReliefFilter(c.filter);
        const auto filtered = relief();
        CHECK(SameCells(filtered.header, grid.header));
        CHECK(filtered.at(10, 10) == c.peak);
        CHECK(+filtered.header.RawMax == c.peak);
        CHECK(IsEmptyCell(filtered.at(0, 3)) == (c.filter != FilterMedian));      // to which it is a spike downwards
    }
    ApplyReliefFilter(FilterGaps);
    CHECK(relief().at(0, 3) == 0);
}

TEST_CASE_FIXTURE(TReliefScreen, "reliefs are added and subtracted where they lie, whatever their cells")
{
    setRelief(Pyramid());
    SaveReliefBackground();
    auto finer = AllocReliefGrid(InitReliefHeader({.rows = 101, .columns = 101, .spacingX = 0.5f, .spacingY = 0.5f, .zFactor = 0.01f, .originX = -5}), 0);
    setRelief(finer);
    ChooseEntry(2);                           // the sum
    ReliefDifferenceMenu();
    const auto sum = relief();
    const auto heightAt = [&](float x, float y) { return HeightOfRaw(sum.header, sum.at(GridRowOfY(sum.header, y), GridColumnOfX(sum.header, x))); };
    CHECK(heightAt(20, 20) == doctest::Approx(10));
    CHECK(heightAt(10.5f, 20) == doctest::Approx(5.25));
    CHECK(heightAt(-2, 20) == 0);
    CHECK(heightAt(20, 45) == 0);
}

TEST_CASE("a tilt that outgrows the cells makes their steps coarser, and levelling takes it away again")
{
    auto grid = Pyramid();
    grid.header.ZFactor = 0.0001f;            // room for 3 mm
    TiltGrid(grid, 0.5, -0.25);
    const auto height = [&](int row, int column) { return HeightOfRaw(grid.header, grid.at(row, column)); };
    CHECK(height(0, 40) == doctest::Approx(15));
    CHECK(height(40, 0) == doctest::Approx(-15));
    LevelGrid(grid);
    CHECK(std::abs(height(0, 40)) < 0.001);
    CHECK(height(20, 20) == doctest::Approx(0.1).epsilon(0.001));
}

TEST_CASE("turned and mirrored, cells land where they belong; cropped, they stay where they are")
{
    const auto numbered = GridOf(3, 2, [](int column, int row) { return 10 * row + column; });
    auto grid = numbered;
    RotateGrid(grid, true);
    CHECK(grid.cells == std::vector<int16_t>{10, 0, 11, 1, 12, 2});
    RotateGrid(grid, false);
    MirrorGrid(grid, MirrorReliefXAndInvert);
    CHECK(grid.cells == std::vector<int16_t>{10, 11, 12, 0, 1, 2});

    const auto part = CropGrid(numbered, {1, 1, 9, 9});
    CHECK(part.cells == std::vector<int16_t>{11, 12});
    CHECK(XOfColumn(part.header, 0) == 1);
    CHECK(YOfRow(part.header, 0) == 1);
}

TEST_CASE("volume and surface are those of the body")
{
    const auto [volume, area] = MeasureRelief(Pyramid());
    CHECK(volume == doctest::Approx(40 * 40 * 10 / 3.0).epsilon(0.01));
    CHECK(area == doctest::Approx(40 * 40 * std::hypot(1, 0.5)).epsilon(0.01));
}

TEST_CASE("retouching changes only the cells that it is pointed at")
{
    auto grid = Pyramid();
    RampRectangle(grid, {10, 16, 30, 24});
    CHECK(grid.at(20, 20) == 800);
    CHECK(grid.at(20, 9) == Pyramid().at(20, 9));

    grid = Pyramid();
    InterpolateLine(grid, {20, 20}, {20, 20});
    CHECK(grid.cells == Pyramid().cells);
    InterpolateLine(grid, {0, 20}, {30, 20});
    CHECK(grid.at(20, 15) == 250);
    CHECK(grid.at(21, 15) == 750);

    const auto twoHills = GridOf(9, 3, [](int column, int row) { return row == 1 && column % 4 != 0 ? 50 + column : 0; });
    const auto region = RegionAround(twoHills, {2, 1});
    CHECK(std::ranges::count_if(region.cells, [](int16_t cell) { return !IsEmptyCell(cell); }) == 2);
}

TEST_CASE_FIXTURE(TReliefScreen, "a stroke of the brush is kept when the command ends, as one step of undo")
{
    setRelief(Peak(1000));
    CursorX = CursorY = 200;
    const auto from = WorldToScreen(3, 3), to = WorldToScreen(17, 3);
    ChooseEntry(2);                           // raise
    Script::Call([] {});
    Script::Drag(from.x, from.y, to.x, to.y);
    SUBCASE("by the right button") { Script::Click(to.x, to.y, MouseButton::Right); }
    SUBCASE("by Esc") { Script::PressKeys("\x1B"); }
    ReliefBrushCommand();
    CHECK(relief().at(3, 3) > 0);
    CHECK(relief().at(3, 10) > 0);
    CHECK(relief().at(18, 10) == 0);
    ActiveModule = ModuleReliefEditor;        // where it is seen
    RestoreUndoSnapshot(false);
    CHECK(relief().cells == Peak(1000).cells);
}
