// Bevels, inlays, trochoidal and spiral paths, rounded offsets and turning, by what is left of the material.
#include "machining/lathe.h"
#include "machining/radius_correction.h"
#include "machining/stone_placing.h"
#include "machining/workshop.h"
#include "paths/contours.h"
#include "platform/files.h"
#include "post/dialects.h"
#include "services/parameter_store.h"
#include "services/whole_files.h"
#include "store/extents.h"
#include "tools/operation_list.h"
#include "ui/widgets/status_message.h"

namespace {

const TVectorArray Shape = LShape(), Box = Rectangle(20, 20, 50, 40);

}  // namespace

TEST_CASE_FIXTURE(TMachinist, "a bevel has its size whatever the tool's tip, and the wall below it stays")
{
    for (const float tip : {0.0f, 0.5f})
        for (const bool byWidth : {true, false}) {
            CAPTURE(tip);
            CAPTURE(byWidth);
            const float slope = std::tan(Radians(30)), width = byWidth ? 2 : 2 * slope;
            StoreToolRecord(0, {.FEt = 5, .FrS = tip, .FWi = 30, .SnR = 5, .WSt = 1});
            milling.BevelSize = 2;
            Draw(Box, byWidth);
            run(BevelledEdges, byWidth ? "#1 f1" : "#2 f1");
            const TBlock block(Paths());
            for (const double in : {0.0, 0.4, 1.0, 1.4, 2.2})
                CHECK(block.at(35, 20 + in) == doctest::Approx(std::max((width - in) / slope, 0.0)).epsilon(0.005));
            CHECK(Text(Drawing()) == Text(Box));
        }
}

TEST_CASE_FIXTURE(TMachinist, "a rounded edge is a quarter circle, and one undo takes all its passes back")
{
    for (const float tip : {0.0f, 0.5f}) {
        CAPTURE(tip);
        StoreToolRecord(0, {.FEt = 5, .FrS = tip, .FrK = 1, .SnR = 1 + tip, .WSt = 1});
        milling.RoundingRadius = 2, milling.RoundingPasses = 20;
        Draw(Box);
        run(BevelledEdges, "#3 f1");
        const TBlock block(Paths());
        for (const double in : {0.2, 0.6, 1.0, 1.6}) CHECK(std::abs(block.at(35, 20 + in) - (2 - std::sqrt(4 - (2 - in) * (2 - in)))) < 0.03);
        CHECK(block.between(Box, 2.6, Far).most == 0);
        CHECK(RestoreUndoSnapshot(false));
        CHECK(Paths().empty());
    }
}

TEST_CASE_FIXTURE(TMachinist, "a tool that can't make the edge is refused, and the dialog comes back")
{
    const struct { TToolRecord tool; const char* entry; } cases[] = {
        {EndMill, "#1"}, {{.FEt = 1.1f, .FWi = 45, .WSt = 1}, "#2"},
        {EndMill, "#3"}, {{.FEt = 5, .FWi = 10, .FrK = 1, .WSt = 1}, "#3"}, {{.FEt = 0.5f, .FrK = 1, .WSt = 1}, "#3"},
    };
    for (const auto& c : cases) {
        StoreToolRecord(0, c.tool);
        Draw(Box);
        run(BevelledEdges, std::string(c.entry) + " f1 [OK] esc");
        CHECK(Paths().empty());
    }
}

TEST_CASE_FIXTURE(TMachinist, "what another command or drawing has left can be seen and changed in every dialog")
{
    auto table = GetParam(LayerCorrectionBlock);
    table[0] = {.TargetLayer = Target, .Allowance = 4, .MachiningSide = SideRaised, .ClearingMethod = ClearingNone};
    PutParam(LayerCorrectionBlock, table);
    milling.Allowance = 4, milling.ClearingMethod = ClearingNone;
    for (const int command : {MillContour, MillLayer}) {
        CAPTURE(command);
        Draw(Box, false);
        run(command, "enter enter 0 f1");
        REQUIRE(!Paths().empty());
        for (const auto& r : PointsOf(Paths())) CHECK(DistanceTo(Box, r.x, r.y) < 1.01);
    }
    milling.StoreWithTool = 'N';
    Draw(Box);
    run(Trochoids, "#3 enter enter J f1");
    REQUIRE(!Paths().empty());
    CHECK(Paths()[0].kind == KindBoxMin);
}

TEST_CASE_FIXTURE(TMachinist, "the allowance of an inlay is proposed for the next one, and \"Mill contour\" keeps its own")
{
    milling.Allowance = 0.3f, milling.ClearingMethod = ClearingNone;
    const struct { int command; const char* steps; double distance; } cases[] = {
        {InlayClearing, "f1", 1.3}, {InlayClearing, "enter enter -0.1 f1", 0.9}, {MillContour, "f1", 1.3}, {InlayClearing, "f1", 0.9}, {Inlays, "#1 f1", 0.9},
    };
    for (const auto& c : cases) {
        CAPTURE(c.command);
        Draw(Box);
        run(c.command, c.steps);
        CHECK(+VectorArrayExtents(PointsOf(Paths())).max.x == doctest::Approx(VectorArrayExtents(Box).max.x + c.distance));
        milling = GetParam(MillingBlock);
        CHECK(+milling.Allowance == 0.3f);
    }
}

TEST_CASE_FIXTURE(TMachinist, "an inlay fits its pocket, in every corner")
{
    milling.ClearingMethod = ClearingNone;
    Draw(Shape);
    run(InlayClearing, "f1");
    const TBlock piece(Paths());
    CHECK(Area(PointsOf(Paths())) < 0);                     // climb milling, as along any raised contour
    CHECK(piece.at(15.2, 15.2) == 3);                       // as round as the pocket will be

    for (const int16_t method : {ClearingSortedLines, ClearingPlainLines, ClearingOffsets}) {
        CAPTURE(method);
        milling.MachiningSide = SideRecessed, milling.ClearingMethod = method;
        milling.FinishAllowance = method == ClearingOffsets ? 20 : 0;
        Draw(Shape);
        run(InlayClearing, "f1");
        const TBlock pocket(Paths());
        CHECK(pocket.at(35.2, 32.2) == 3);                  // room for what the tool leaves in the piece's inner corner
        CHECK(pocket.between(Shape, 0.35, Far).least == 3);
        CHECK(pocket.between(Shape, -Far, -0.35).most == 0);
        const auto stays = [&](double x, double y) {
            return DistanceTo(Shape, x, y) < 1 && piece.at(x - 0.2, y) + piece.at(x + 0.2, y) + piece.at(x, y - 0.2) + piece.at(x, y + 0.2) == 0;
        };
        CHECK(pocket.where(stays).least == 3);
        CHECK(Text(Drawing()) == Text(Shape));
    }
}

TEST_CASE_FIXTURE(TMachinist, "an inlay that gives no path keeps its contours")
{
    milling.DeleteOriginals = 'J';
    const auto narrow = Rectangle(20, 20, 21, 40);
    Draw(narrow);
    run(InlayClearing, "f1 [OK]");
    CHECK(Paths().empty());
    CHECK(Text(Drawing()) == Text(narrow));

    const TVectorArray line{{KindContour, 5, 5}, {KindPoint, 75, 5}};
    Draw(Box + line);
    run(InlayClearing, "f1");
    CHECK(Text(Drawing()) == Text(Box + line));
    const auto operation = ReadCamOperation(FindPathOperation(Paths(), 0));
    CHECK(Text(ReadVectorFile(operation.QueueFile)) == Text(Box));
}

TEST_CASE_FIXTURE(TMachinist, "an inlay leaves out what is narrower than its tool, on both sides, and says so")
{
    for (const int16_t side : {SideRaised, SideRecessed})
        for (const bool withNarrow : {true, false}) {
            CAPTURE(side);
            CAPTURE(withNarrow);
            milling.MachiningSide = side;
            for (const auto& [command, steps] : {std::pair{713, "f1"}, {709, "#1 f1"}}) {
                CAPTURE(command);
                ShowLeftMessages();            // of others
                const auto drawn = withNarrow ? Box + Rectangle(60, 20, 61, 40) : Box;
                Draw(drawn);
                run(command, steps);
                CHECK(ShowLeftMessages() == withNarrow);
                const auto operation = ReadCamOperation(FindPathOperation(Paths(), 0));
                CHECK(Text(ReadVectorFile(operation.QueueFile)) == Text(drawn));
                CHECK((SettingsOf<TPathSettings>(operation).TooNarrow > 0) == withNarrow);
            }
        }
}

TEST_CASE_FIXTURE(TMachinist, "a shoulder is a step along the wall, and the small tool clears where the large one has no room")
{
    TVectorArray pocket;
    AddContour(pocket, {{15, 15}, {40, 15}, {40, 27}, {65, 27}, {65, 32}, {40, 32}, {40, 45}, {15, 45}});
    StoreToolRecord(0, {.FEt = 3, .FrS = 3, .SnR = 3, .WSt = 1});
    StoreToolRecord(1, {.FEt = 9, .FrS = 0.5f, .SnR = 0.5f, .WSt = 2});
    milling.MachiningSide = SideRecessed;
    milling.SecondTool = 1, milling.SecondLayer = 6, milling.ShoulderWidth = 0.7f, milling.ShoulderDepth = 1;
    Draw(pocket);
    run(Inlays, "#1 f1");
    const TBlock block(Paths() + Paths(6));
    CHECK(block.at(25, 15.4) == 1);
    CHECK(block.at(25, 15.8) == 3);
    CHECK(block.between(pocket, -Far, -0.2).most == 0);
    CHECK(block.between(pocket, 0.2, 5).least == 1);
    CHECK(block.at(55, 29.4) == 1);
    CHECK(RestoreUndoSnapshot(false));
    CHECK(Paths().size() + Paths(6).size() == 0);

    StoreToolRecord(0, {.FEt = 3, .FrS = 1.5f, .SnR = 3, .WSt = 1});
    milling.ShoulderWidth = 5;                              // is cut to what the second tool can do
    Draw(Rectangle(15, 15, 65, 45));
    run(Inlays, "#1 f1");
    CHECK(+GetParam(MillingBlock).ShoulderWidth == doctest::Approx(0.999));
    CHECK(DistanceTo(PointsOf(Paths(6)), 40, 16.5) > 0.99);       // along a plain wall nothing is left to clear
    CHECK(TBlock(Paths() + Paths(6)).between(Rectangle(15, 15, 65, 45), 0.3, 3.8).least == 1);

    milling.SecondLayer = int16_t(HighestLayer + 5);        // there were more once
    Draw(Rectangle(15, 15, 65, 45));
    run(Inlays, "#1 f1 [OK] f1");
    CHECK(Paths(HighestLayer).size() > 0);

    milling.ShoulderDepth = 3;                              // that is no step
    Draw(pocket);
    run(Inlays, "#1 f1 [OK] esc");
    CHECK(Paths().empty());
}

TEST_CASE_FIXTURE(TMachinist, "loops and spirals clear what they are asked to, at the full depth")
{
    const struct { const char* entry; double from, to, sparedFrom, sparedTo; int16_t clearing = ClearingSortedLines; } cases[] = {
        {"#1", -2, 2, 2.55, Far},
        {"#2", 0.35, 5, -Far, -Hair},
        {"#3", -5, -Hair, Hair, Far},
        {"#4", 0.35, Far, -Far, -Hair},
        {"#4", 0.35, Far, -Far, -Hair, ClearingOffsets},
        {"#5", 0.35, Far, -Far, -Hair},
    };
    for (const auto& c : cases) {
        CAPTURE(std::string(c.entry));
        CAPTURE(c.clearing);
        milling.ClearingMethod = c.clearing;
        Draw(Turned(Box));
        run(Trochoids, std::string(c.entry) + " f1");
        const TBlock block(Paths());
        CHECK(block.between(Box, c.from, c.to).least == doctest::Approx(3));
        CHECK(block.between(Box, c.sparedFrom, c.sparedTo).most == 0);
        CHECK(block.deepest() == doctest::Approx(3));
        CHECK(Text(Drawing()) == Text(Turned(Box)));
    }
}

TEST_CASE_FIXTURE(TMachinist, "a groove of loops is as wide at its ends as between them")
{
    const TVectorArray line{{KindContour, 20, 30}, {KindPoint, 57.3f, 30}};
    for (const char plunge : {'J', 'N'}) {
        CAPTURE(plunge);
        cutOut.HelicalPlunge = plunge;
        Draw(line);
        run(Trochoids, "#1 f1");
        const TBlock block(Paths());
        CHECK(block.where([&](double x, double y) { return DistanceTo(line, x, y) < 2.4; }).least == doctest::Approx(3));
    }
}

TEST_CASE_FIXTURE(TMachinist, "loops, spirals and the holes of rhinestones sink no faster than their tool may plunge")
{
    auto tool = EndMill;
    tool.VXY = 2, tool.EVZ = 0.1f;
    StoreToolRecord(0, tool);
    cutOut.LoopRadius = 0.5f, cutOut.PlungePitch = 100;
    for (const char* entry : {"#2 f1", "#4 f1", "#5 f1"}) {
        CAPTURE(std::string(entry));
        Draw(Box);
        run(Trochoids, entry);
        CHECK(FastestRamp(Paths(), 0) > 0);
        CHECK(FastestRamp(Paths(), 0) < 1.05 * tool.EVZ);
    }
    TStoneSettings stones;
    stones.Layer = Target, stones.HoleDiameter = 5;
    PutParamPart(HolePatternBlock, stones);
    Draw({}, false);
    WriteVectorFile(LayerFileName(Target), TVectorArray{{KindContour, 30, 30}, {KindPoint, 30, 30}});
    CountAllLayers();
    run(Rhinestones, "#6 f1");
    CHECK(FastestRamp(Paths(), 0) > 0);
    CHECK(FastestRamp(Paths(), 0) < 1.05 * tool.EVZ);
}

TEST_CASE_FIXTURE(TMachinist, "loops that have no room or no size leave no path")
{
    const struct { TVectorArray drawing; TToolRecord tool; const char* steps; } cases[] = {
        {Rectangle(20, 20, 24, 40), EndMill, "#2 f1 [OK]"},
        {Box, {.FEt = 3, .FrK = 1, .WSt = 1}, "#1 f1 [OK]"},
        {Box, EndMill, "#4 esc #6 esc esc"},
    };
    for (const auto& c : cases) {
        CAPTURE(std::string(c.steps));
        StoreToolRecord(0, c.tool);
        Draw(c.drawing);
        run(Trochoids, c.steps);
        CHECK(Paths().empty());
        CHECK(Text(Drawing()) == Text(c.drawing));
    }
}

TEST_CASE_FIXTURE(TMachinist, "offsets there and back round the corners")
{
    const double corner = 4 - Pi;                           // what one of radius 2 loses
    milling.MillPathDistance = 2;
    milling.MillPathKind = 8;
    Draw(Turned(Shape));
    run(MillPath, "f1");
    CHECK(-Area(PointsOf(Paths())) == doctest::Approx(Area(Shape) - 5 * corner + corner).epsilon(0.0003));

    milling.MillPathKind = 7;
    Draw(Turned(Box));
    run(MillPath, "f1");
    CHECK(Area(PointsOf(Paths())) == doctest::Approx(34 * 24 - 4 * 4 * corner).epsilon(0.002));
}

TEST_CASE_FIXTURE(TMachinist, "mill paths lie in holes and around parts, whichever way these were drawn")
{
    const auto part = Rectangle(10, 10, 70, 50), hole = Rectangle(30, 20, 50, 40);
    milling.MillPathDistance = 1, milling.MillPathValue = 3;
    for (const int kind : {2, 3, 4})
        for (const auto& drawing : {part + hole, Turned(part) + hole, part + Turned(hole)}) {
            CAPTURE(kind);
            CAPTURE(Text(drawing));
            milling.MillPathKind = int16_t(kind);
            Draw(drawing);
            run(MillPath, "f1");
            const auto path = PointsOf(Paths());
            CHECK(std::ranges::any_of(path, [&](const auto& r) { return Winding(hole, r.x, r.y) != 0 && DistanceTo(hole, r.x, r.y) > 0.5; }));
            for (const auto& r : path) CHECK((Winding(part, r.x, r.y) == 0 || Winding(hole, r.x, r.y) != 0 || DistanceTo(drawing, r.x, r.y) < 0.01));
        }
}

TEST_CASE_FIXTURE(TMachinist, "an open line gets no mill path beside it, and stays")
{
    const TVectorArray line{{KindContour, 5, 5}, {KindPoint, 75, 5}, {KindPoint, 75, 55}};
    const auto box = Rectangle(30, 30, 40, 40);
    milling.MillPathDistance = 1, milling.MillPathValue = 3, milling.DeleteOriginals = 'J';
    for (const int kind : {2, 3, 4, 7}) {
        CAPTURE(kind);
        milling.MillPathKind = int16_t(kind);
        Draw(line + box);
        run(MillPath, "f1");
        const auto path = PointsOf(Paths());
        CHECK(path.size() > 4);
        if (kind != 2)                        // that one clears the plate
            for (const auto& r : path) CHECK(DistanceTo(box, r.x, r.y) < 5);
        CHECK(Text(Drawing()) == Text(line));
    }
}

TEST_CASE_FIXTURE(TMachinist, "a turning path goes down by the infeed and never below the contour")
{
    const TVectorArray drawn{{KindContour, 10, 30}, {KindPoint, 15, 26.5f}, {KindPoint, 30, 26.5f}, {KindPoint, 40, 30}};
    const auto lowest = [](float x) { return std::max({-3.5f, (10 - x) * 0.7f, (x - 40) * 0.35f}); };
    for (const int16_t strategy : {LatheContourOnly, LatheLines, LatheScaledPasses}) {
        CAPTURE(strategy);
        PutParam(LatheBlock, TLatheContourParams{.Strategy = strategy});
        Draw(drawn);
        run(TurnOnLathe, "f1 [Nein]");
        const auto cuts = SplitContours(ReadVectorFile("VekAR2.TMP"));
        float reached = 0;
        for (const auto& cut : cuts) {
            for (const auto& r : cut) CHECK(+r.y >= lowest(r.x) - 0.001f);
            const float bottom = VectorArrayExtents(cut).min.y;
            if (strategy != LatheContourOnly) CHECK(reached - bottom <= 1.01f);
            reached = bottom;
        }
        CHECK(reached == -3.5f);
        CHECK(Text(Drawing()) == Text(drawn));
    }
}

TEST_CASE_FIXTURE(TMachinist, "a turning contour above the surface, or several, give no program")
{
    for (const int16_t placement : {LatheAsDrawn, LatheShiftedToTop}) {
        PutParam(LatheBlock, TLatheContourParams{.Placement = placement});
        WriteVectorFile("VekAR2.TMP", {});
        Draw(Box + Shape);
        run(TurnOnLathe, "f1 [OK]");
        CHECK(ReadVectorFile("VekAR2.TMP").empty());
    }
}

TEST_CASE_FIXTURE(TMachinist, "a turning path is written as a program when the user says yes, and goes round no cylinder")
{
    auto settings = ReadDinIsoSettings();
    settings.CylinderDiameter = 40;
    StoreDinIsoSettings(settings);
    Draw({{KindContour, 10, 0}, {KindPoint, 15, -3.5f}, {KindPoint, 42.5f, -3.5f}});
    Script::PressKey(Key::F1);
    Script::PressButton("Ja");
    Script::PressKeys("TURNED.NC\r");
    RunCommand(TurnOnLathe);
    const auto programs = FindEntries("TURNED*");
    REQUIRE(programs.size() == 1);
    const auto program = ReadWholeFile(programs[0].name);
    CHECK(program.find("42.5") != std::string::npos);
    CHECK(program.find("-3.5") != std::string::npos);
}

TEST_CASE_FIXTURE(TMachinist, "an arm of a pocket that is too narrow for loops keeps no rib")
{
    TVectorArray pocket;
    AddContour(pocket, {{10, 10}, {40, 10}, {40, 25}, {70, 25}, {70, 29.8}, {40, 29.8}, {40, 50}, {10, 50}});
    Draw(pocket);
    run(Trochoids, "#4 f1");
    const TBlock block(Paths());
    CHECK(block.between(pocket, 0.35, Far).least == doctest::Approx(3));
    CHECK(block.between(pocket, -Far, -Hair).most == 0);
}
