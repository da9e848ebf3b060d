// The commands as a user meets them, in the whole program.
#include <filesystem>

#include "paths/contours.h"
#include "platform/files.h"
#include "platform/picture.h"
#include "post/iso_reader.h"
#include "program/user.h"
#include "relief/work_files.h"
#include "reliefmachining/exchange/facet_export.h"
#include "reliefmachining/machining_pages.h"
#include "reliefmachining/strategies/plane_pattern.h"
#include "reliefmachining/workpiece.h"
#include "services/file_handles.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/extents.h"
#include "store/selection.h"
#include "store/tool_table.h"
#include "ui/widgets/choice_box.h"
#include "ui/work_area.h"

namespace {

struct TCarver : TProgramUser {
    static constexpr int Flat = 0, Ball = 1;
    TReliefGrid relief = ReliefOf(Town);

    TCarver()
    {
        SaveWorkGrid(relief, ReliefFileName);
        StoreToolRecord(Flat, FlatTool(1.5f));
        StoreToolRecord(Ball, BallTool(1));
    }
    static void plan(TReliefMachiningRecord roughing, TReliefMachiningRecord finishing)
    {
        PutParam(ReliefMachiningBlock, TReliefMachiningParams{{roughing, {}, finishing}});
    }
    void accept() const
    {
        waitForButtons();
        Script::PressKey(Key::F1);
        waitForButtons();
    }
    static TVectorArray paths(int layer) { return VectorRecordCount(PLayerFileName(layer)) > 0 ? ReadVectorFile(PLayerFileName(layer)) : TVectorArray{}; }
};

}  // namespace

TEST_CASE_FIXTURE(TCarver, "the wizard takes an STL file to a program that mills it, and undo has the relief before")
{
    auto model = ReliefOf(Hills);
    ReverseRows(model);
    REQUIRE(WriteReliefSurface(model, "HILLS.STL", ExportStlConnected, 0.002f));
    plan({.ToolIndex = Flat, .Layers = 2}, {.ToolIndex = Ball, .Strategy = 'b', .SpacingPercent = 40});
    Script::Call([] {                          // a drawing that the solid has to fit: it stays where it is
        WriteVectorFile("Layer0.TMP", TVectorArray{{KindContour, 1, 1}, {KindPoint, 2, 2}});
        CountAllLayers();
    });
    choose(ReliefWizard);
    pick(1);
    Script::PressKeys("HILLS.STL\r");
    accept();                                  // as it lies
    Script::PressKeys("0,2");
    accept();
    pick(6);              // neither filtered nor mirrored
    pick(6);
    pick(4);
    accept();
    accept();                                  // the view of the paths
    pick(5);
    ChooseEntry("DIN/ISO");
    waitForButtons();
    accept();
    Script::PressKeys("hills\r");
    Script::PressButton("Ja");                 // two tools, and nothing stops the machine between them
    pick(9);
    decltype(paths(2)) milled;
    Script::Call([&] { milled = paths(2); });
    for (int step = 0; step < 2; step++) {     // the paths, and the model
        choose(UndoReliefStep);
        Script::PressButton("Ja");
    }
    choose(CommandLeaveModule);
    run();

    CHECK(LoadReliefGridAsWork(ReliefFileName).cells == relief.cells);
    TIsoReader machine;
    machine.Read(ReadWholeFile("hills.TXT"));
    TVectorArray moves;
    for (const auto& move : machine.path) {
        REQUIRE(move.motion < 2);
        if (move.motion == 0) CHECK((std::min(move.from.z, move.to.z) >= 0 || (move.from.x == move.to.x && move.from.y == move.to.y)));
        moves.push_back({uint8_t(move.motion == 0 ? KindContour : KindLine), float(move.to.x), float(move.to.y), float(-move.to.z)});
    }
    TWorkpiece work(ReliefOf(Hills));
    work.cut(milled, FlatTool(1.5f), 0.2);
    CHECK(work.deepestGouge() <= 0);
    CHECK(work.mostLeftWithin(1) < 1);
    work.cut(moves, BallTool(1));              // where the wider tool went, the ball takes nothing
    CHECK(work.deepestGouge(0.25) < 0.03);     // the rim of the solid lies between two cells
    CHECK(work.mostLeftWithin(1) < 0.06);
}

TEST_CASE_FIXTURE(TCarver, "selected contours limit the machining and are selected again afterwards")
{
    const auto square = ContourOfBox({21, 30, 27, 34});
    WriteVectorFile(CurrentLayerFile(), square);
    SelectWholeCurrentLayer();
    plan({}, {.ToolIndex = Ball});
    choose(ReliefEditor);
    choose(FinishRelief);
    accept();
    choose(CommandLeaveModule);
    Script::Call([] { CHECK(SelectionActive); });
    run();

    const auto box = VectorArrayExtents(paths(0));
    CHECK(std::array{box.min.x, box.min.y, box.max.x, box.max.y} == std::array<float, 4>{21, 30, 27, 34});
    CHECK(DeepestOf(paths(0)) == doctest::Approx(4));
}

TEST_CASE_FIXTURE(TCarver, "a group that was dissolved for the machining comes back by undo")
{
    auto group = JoinContours({ContourOfBox({21, 30, 23, 33}), ContourOfBox({24, 30, 27, 34})});
    JoinToGroup(group);
    WriteVectorFile(CurrentLayerFile(), group);
    SelectWholeCurrentLayer();
    plan({}, {.ToolIndex = Ball});
    choose(ReliefEditor);
    choose(FinishRelief);
    Script::PressButton("Ja");
    accept();
    choose(CommandLeaveModule);
    const auto groups = [] { return std::ranges::count_if(WholeLayer(0), StartsGroupShape); };
    Script::Call([=] { CHECK(groups() == 0); });
    choose(CommandUndo);
    run();
    CHECK(groups() == 1);
}

TEST_CASE_FIXTURE(TCarver, "a cancelled page keeps the old paths, a finer tool before a coarser one isn't accepted")
{
    plan({.ToolIndex = Flat, .Layers = 4}, {});
    TVectorArray before;
    choose(ReliefEditor);
    choose(MillInPasses);
    accept();
    Script::Call([&] {
        before = paths(0);
        plan({.ToolIndex = Ball}, {.ToolIndex = Flat});
    });
    choose(MillRelief);
    accept();
    Script::PressButton("OK");
    Script::PressKeys("\x1B");
    choose(CommandLeaveModule);
    run();

    CHECK(DeepestOf(before) == doctest::Approx(4));
    CHECK(paths(0).size() == before.size());
    CHECK(paths(2).empty());
}

TEST_CASE_FIXTURE(TCarver, "paths of a relief that has changed since are asked about, and good again once that is undone")
{
    plan({}, {.ToolIndex = Ball, .SpacingPercent = 100});
    choose(ReliefEditor);
    choose(FinishRelief);
    accept();
    choose(MirrorOrTurnRelief);
    pick(2);                                   // mirrored in X
    choose(ModuleOutput);
    Script::Call([] { CHECK(LastQuestion.find(GetProgramText(6700)) != std::string::npos); });
    Script::PressKeys("\r");
    waitForButtons();
    Script::Call([] { CHECK(CurrentCommand <= CommandSelect); });        // no list of formats
    choose(UndoReliefStep);
    choose(ModuleOutput);
    Script::Call([] { CHECK(CurrentCommand > CommandSelect); });
    Script::PressKeys("\x1B");
    choose(CommandLeaveModule);
    run();
}

TEST_CASE_FIXTURE(TCarver, "the wizard loads another relief without the paths of the former one, and one undo brings back both")
{
    auto other = ReliefOf(Hills);
    SaveWorkGrid(other, "HILLS.HRL");
    plan({}, {.ToolIndex = Ball, .SpacingPercent = 100});
    choose(ReliefEditor);
    choose(FinishRelief);
    accept();
    choose(CommandLeaveModule);
    const auto expect = [&](bool former) {
        Script::Call([this, former] {
            CHECK(AnyLayerFileUsed(ReliefPathLayers) == former);
            CHECK((LoadReliefGridAsWork(ReliefFileName).cells == relief.cells) == former);
        });
    };
    expect(true);
    choose(ReliefWizard);
    pick(1);
    Script::PressKeys("HILLS.HRL\r");
    waitForButtons();
    expect(false);
    pick(9);
    choose(UndoReliefStep);
    Script::PressButton("Ja");
    expect(true);
    choose(CommandLeaveModule);
    run();
}

TEST_CASE_FIXTURE(TCarver, "the user hears of a pass without room for a path, and of two tools with one number")
{
    auto ball = BallTool(1);
    ball.WSt = 2;
    StoreToolRecord(Ball, ball);
    WriteVectorFile(CurrentLayerFile(), ContourOfBox({21, 30, 27, 30.5f}));
    SelectWholeCurrentLayer();
    plan({.ToolIndex = Flat, .Strategy = 'A'}, {.ToolIndex = Ball, .Strategy = 'D'});
    choose(ReliefEditor);
    choose(MillRelief);
    accept();
    Script::PressButton("Ja");
    Script::PressButton("OK");
    choose(CommandLeaveModule);
    run();
}

TEST_CASE_FIXTURE(TCarver, "no pass is left behind when one of them fails, and undo brings back those of the job before")
{
    plan({}, {.ToolIndex = Ball, .SpacingPercent = 100});
    choose(ReliefEditor);
    choose(FinishRelief);
    accept();
    Script::Call([] {
        CHECK(AnyLayerFileUsed(ReliefPathLayers));
        StoreToolRecord(Ball, BallTool(0.0001f));
        plan({.ToolIndex = Flat}, {.ToolIndex = Ball});
    });
    choose(MillRelief);
    accept();
    Script::PressButton("OK");                 // no path distance
    choose(ModuleOutput);
    Script::PressButton("OK");                 // no paths
    Script::Call([] { CHECK_FALSE(AnyLayerFileUsed(ReliefPathLayers)); });
    choose(UndoReliefStep);
    choose(ModuleOutput);
    Script::Call([] { CHECK(CurrentCommand > CommandSelect); });
    Script::PressKeys("\x1B");
    choose(CommandLeaveModule);
    run();
}

TEST_CASE_FIXTURE(TCarver, "each slab is machined from its own top, and the relief stays whole")
{
    plan({}, {.ToolIndex = Ball});
    std::vector<float> depths, widths;
    choose(ReliefEditor);
    choose(SliceRelief);
    pick(5);
    for (int slab = 0; slab < 3; slab++) {
        accept();
        Script::Call([&] {
            CHECK(LoadReliefGridAsWork("RELAR0.TMR").cells == relief.cells);
            depths.push_back(DeepestOf(paths(0)));
            widths.push_back(VectorArrayExtents(paths(0)).max.x - VectorArrayExtents(paths(0)).min.x);
        });
        pick(5);
    }
    choose(CommandLeaveModule);
    run();

    CHECK(ReliefFileName == "RELAR0.TMR");
    REQUIRE(depths.size() == 3);
    for (const float depth : depths) CHECK(depth == doctest::Approx(4.0 / 3).epsilon(0.001));
    CHECK(widths[0] < 12);
    CHECK(widths[2] > 19);
}

TEST_CASE_FIXTURE(TCarver, "a drawing is engraved along the relief")
{
    auto graver = Graver(0.1f, 20);
    graver.FEt = 0.2f;
    StoreToolRecord(0, graver);
    WriteVectorFile(CurrentLayerFile(), TVectorArray{{KindContour, 11, 27}, {KindPoint, 15, 27}});
    choose(Projections);
    pick(2);
    accept();
    Script::PressKeys("\x1B");                 // into no layer
    waitForButtons();
    Script::PressKeys("\x1B");
    run();

    const auto engraved = paths(0);
    REQUIRE(engraved.size() > 15);
    CHECK(+engraved[13].z == doctest::Approx(3.2));
    CHECK(+engraved[engraved.size() - 2].z == doctest::Approx(0.2));
}

TEST_CASE_FIXTURE(TCarver, "the wizard loads a drawing, scales and centres it, and engraves it with the chosen tool")
{
    WriteVectorFile("MOTIV.LG1", ContourOfBox({0, 0, 8, 4}));
    auto graver = Graver(0.1f, 20);
    graver.FEt = 0.3f;
    StoreToolRecord(Flat, graver);
    const auto refused = [&](int command) {
        choose(command);
        Script::PressButton("OK");
    };
    choose(ReliefWizard);
    pick(9);
    refused(8762);                             // no drawing
    choose(LoadProjection);
    Script::PressKeys("MOTIV.LG1\r");
    refused(8759);                             // no paths
    choose(ScaleProjection);
    Script::PressKeys("200");
    accept();
    choose(CentreProjection);
    choose(MoveProjection);
    Script::PressKeys("0.5\r");                // a number is missing: no place of the pointer instead
    Script::PressButton("Nein");
    Script::PressKeys("0.5 0\r");
    choose(ProjectDrawing);
    accept();
    waitForButtons();
    Script::Call([] { CreateEmptyFile(ReliefFileName); });
    refused(8768);                             // no relief
    choose(CommandLeaveModule);
    run();

    const auto box = VectorArrayExtents(paths(0));
    CHECK(std::array{box.min.x, box.min.y, box.max.x, box.max.y} == std::array<float, 4>{12.5f, 23.5f, 28.5f, 31.5f});
    CHECK(DeepestOf(paths(0)) == doctest::Approx(4.3));
}

TEST_CASE_FIXTURE(TCarver, "a drawing that was saved with its rapid moves isn't engraved on the way from one line to the next")
{
    constexpr float lifted = -5;
    WriteVectorFile("LINES.LG1", TVectorArray{{KindArc, 11, 27, lifted}, {KindLine, 11, 27, 0.2f}, {KindLine, 14, 27, 0.2f}, {KindArc, 14, 27, lifted},
                                              {KindArc, 11, 30, lifted}, {KindLine, 11, 30, 0.2f}, {KindLine, 14, 30, 0.2f}, {KindArc, 14, 30, lifted}});
    auto graver = Graver(0.1f, 20);
    graver.FEt = 0.3f;
    StoreToolRecord(Flat, graver);
    choose(ReliefWizard);
    pick(9);
    choose(LoadProjection);
    Script::PressKeys("LINES.LG1\r");
    choose(ProjectDrawing);
    accept();
    choose(CommandLeaveModule);
    run();
    for (const auto& r : paths(0))
        if (r.kind == KindLine) CHECK((r.y == 27 || r.y == 30));
}

TEST_CASE_FIXTURE(TCarver, "the converter gets the chosen file and its solid comes in; undo has relief and plate as before")
{
    auto model = ReliefOf(Hills);
    ReverseRows(model);
    REQUIRE(WriteReliefSurface(model, "PART.IGS", ExportStl, 0.01f));
    WriteWholeFile("convert", "#!/bin/sh\ncp \"$1\" \"${1%.IGS}.STL\"\n");
    std::filesystem::permissions(SystemPath("convert"), std::filesystem::perms::owner_all);
    const auto plate = PlateExtents;
    const auto chooseIges = [&] {
        Script::MoveMouse(600, 500);
        choose(ThroughConverter);
        pick(1);
    };
    choose(ReliefEditor);
    chooseIges();                              // grey without a converter
    Script::PressKeys("\x1B");
    Script::Call([] { PutParam(ConverterBlock, TText<255>(DataFolder + "convert")); });
    chooseIges();
    Script::PressKeys("PART.IGS\r");
    waitForButtons();
    Script::PressKeys("PART.STL\r");
    accept();
    accept();
    Script::Call([] {
        CHECK(+PlateExtents.min.x == 0);
        CHECK(+PlateExtents.max.x == doctest::Approx(21));
    });
    choose(UndoReliefStep);
    choose(CommandLeaveModule);
    run();

    CHECK(LoadReliefGridAsWork(ReliefFileName).cells == relief.cells);
    CHECK(+PlateExtents.max.x == +plate.max.x);
}

TEST_CASE_FIXTURE(TCarver, "a picture becomes circles in a layer for each grey, with corner holes, and undo takes all of it back")
{
    REQUIRE(SavePicture("TWO.BMP", {.width = 4, .height = 2, .bits = 8, .pixels = {0, 0, 1, 1, 0, 0, 1, 1}, .palette = {0, 0xFFFFFF}}));
    const auto circlesIn = [](int layer) { return std::ranges::count(ReadVectorFile(LayerFileName(layer)), uint8_t(KindContour), &TVectorRecord::kind); };
    choose(DrillPatterns);
    Script::PressKeys("TWO.BMP\r");
    pick(1);
    Script::PressKeys("\r16\r");
    accept();
    pick(2);
    Script::PressKeys("2\r2");
    accept();
    pick(6);                  // too early
    Script::PressButton("OK");
    pick(3);
    pick(6);
    pick(8);
    accept();
    Script::Call([&] {
        CHECK(std::array{circlesIn(15), circlesIn(16), circlesIn(17)} == std::array<ptrdiff_t, 3>{20, 20, 0});
        CHECK(+PlateExtents.max.x == doctest::Approx(27.5));
    });
    choose(CommandUndo);
    run();

    CHECK(circlesIn(15) == 0);
    CHECK(+PlateExtents.max.x == 100);
    CHECK(LoadReliefGridAsWork(ReliefFileName).cells == relief.cells);
}

TEST_CASE("a stored strategy that the page doesn't offer gives way to one that it does")
{
    const struct { char stored; bool withContours, mayFollow; char offered; } cases[] = {
        {'R', true, false, 'A'}, {'A', false, false, 'R'}, {'H', false, false, 'B'}, {'y', true, true, 'y'}, {'y', true, false, 'A'},
            {'q', true, false, 'q'},
    };
    for (const auto& c : cases) CHECK(NormaliseStrategyLetter(c.stored, c.withContours, c.mayFollow) == c.offered);
}
