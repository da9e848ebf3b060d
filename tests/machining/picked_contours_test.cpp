// Holding tabs and approach moves, in plain contours and in tool paths.
#include "machining/approach_moves.h"
#include "machining/holding_tabs.h"
#include "machining/machined_path.h"
#include "machining/workshop.h"
#include "paths/contours.h"
#include "paths/hole_properties.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/elements.h"
#include "store/passes.h"
#include "tools/path_file_tools.h"

namespace {

const TVectorArray Box = Rectangle(20, 20, 60, 40);

struct TPicker : TMachinist {
    TGeneralSettings settings;

    TPicker() { settings.TabWidth = 4, settings.TabHeight = 0.5f, settings.TabMode = TabAtPoint; }
    void pick(int command, const std::string& steps) const
    {
        PutParam(GeneralBlock, settings);
        run(command, steps);
    }
    static TBlock Cut() { return TBlock(Paths(0), EndMill); }
    static TVectorArray AsPath(const TVectorArray& contours, float depth)
    {
        auto tool = EndMill;
        tool.FEt = depth;
        return WithPathHeader(contours, {}, {tool});
    }
};

}  // namespace

TEST_CASE_FIXTURE(TPicker, "a tab ends where it was picked, also across the contour's start, and a second one keeps the first")
{
    Draw(Box, false);
    pick(854, "f1 @40,40 @23,20 esc");
    const auto block = Cut();
    for (const auto& [x, y] : {std::pair{41.2, 40.0}, {44.8, 40.0}, {21.8, 20.0}, {20.0, 21.8}}) CHECK(block.at(x, y) == doctest::Approx(2.5));
    for (const auto& [x, y] : {std::pair{40.8, 40.0}, {45.2, 40.0}, {22.2, 20.0}, {20.0, 22.2}, {60.0, 30.0}}) CHECK(block.at(x, y) == 3);
    CHECK(RestoreUndoSnapshot(false));
    CHECK(Text(Paths(0)) == Text(Box));
}

TEST_CASE_FIXTURE(TPicker, "the grid catches the place of a tab, but not its contour")
{
    Draw(Box + Rectangle(21.5f, 21.5f, 58.5f, 38.5f), false);
    GridX = GridY = 10;
    DrawGrid();
    pick(HoldingTabs, "f1 @42,38.5 esc");
    GridX = GridY = 0;
    DrawGrid();
    CHECK(Text(Paths(0)).ends_with("12(46 38.5 2.5) 12(40 38.5 2.5)"));
}

TEST_CASE_FIXTURE(TPicker, "a tab keeps its width and height for another cutter, and a path round its contour is said to have none")
{
    settings.TabMode = TabsEverywhere;
    Draw(Box, false);
    pick(854, "f1");
    auto thick = EndMill;
    thick.FrS = thick.SnR = 2, thick.FEt = 5;
    StoreToolRecord(0, thick);
    const TBlock block(Paths(0), thick);
    for (const double y : {22.4, 25.6}) CHECK(block.at(20, y) == doctest::Approx(4.5));
    for (const double y : {21.6, 26.4}) CHECK(block.at(20, y) == 5);
    SelectWholeCurrentLayer();
    run(MillSelected, "[Nein]");
    CHECK(Paths().empty());
}

TEST_CASE_FIXTURE(TPicker, "a group with tabs stays a group")
{
    auto group = Box + Rectangle(30, 25, 50, 35);
    JoinToGroup(group);
    for (const auto& [mode, steps] : {std::pair(TabAtPoint, "f1 @40,35 esc"), {TabsEverywhere, "f1"}}) {
        settings.TabMode = mode;
        Draw(group, false);
        pick(854, steps);
        CHECK(ElementsOf(Paths(0)).size() == 1);
        auto shapes = Paths(0);
        PenUpPointsToStarts(shapes);
        CHECK(std::ranges::count_if(SplitContours(shapes), HasTabs) == (mode == TabAtPoint ? 1 : 2));
    }
}

TEST_CASE_FIXTURE(TPicker, "a contour loses its property for a tab, all of its group does, and all others keep theirs")
{
    auto group = Rectangle(20, 20, 60, 50) + Rectangle(25, 25, 55, 45);
    JoinToGroup(group);
    TVectorArray hole{Start(10, 10), P(10, 10)};
    group[0].z = hole[0].z = float(MarkOutside);
    for (const auto& [mode, steps] : {std::pair(TabAtPoint, "f1 @40,45 [Ja] esc"), {TabAtPoint, "f1 @40,50 [Ja] esc"}, {TabsEverywhere, "f1 [Ja]"}}) {
        CAPTURE(std::string(steps));
        settings.TabMode = mode;
        Draw(hole + group, false);
        pick(854, steps);
        const auto drawing = Paths(0);
        CHECK(Text({drawing.begin(), drawing.begin() + 2}) == Text(hole));
        CHECK(+drawing[2].z == 0);
        CHECK(HasTabs({drawing.begin() + 2, drawing.end()}));
    }
}

TEST_CASE_FIXTURE(TPicker, "contours that can't hold a tab or an approach stay as they are")
{
    const TVectorArray open(Box.begin(), Box.end() - 1);
    const struct { int command; TVectorArray drawing; const char* steps; } cases[] = {
        {854, open, "f1 @40,20 [OK] esc"},
        {854, Rectangle(20, 20, 25, 25), "f1 @22,20 [OK] esc"},
        {860, Box, "[OK]"},                                 // no tool paths
        {853, open, "#13 @40,20 [OK] esc"},
    };
    for (const auto& c : cases) {
        CAPTURE(std::string(c.steps));
        Draw(c.drawing, false);
        pick(c.command, c.steps);
        CHECK(Text(Paths(0)) == Text(c.drawing));
    }
}

TEST_CASE_FIXTURE(TPicker, "in tool paths each tab follows its own tool, and each contour stays in its path")
{
    const auto paths = AsPath(Rectangle(10, 10, 30, 30) + Rectangle(10, 40, 11, 41), 2) + AsPath(Rectangle(40, 10, 70, 30), 5);
    Draw(paths, false);
    settings.TabMode = TabsEverywhere;
    pick(854, "f1");
    CHECK(Cut().at(10, 13) == doctest::Approx(1.5));
    CHECK(Cut().at(40, 13) == doctest::Approx(4.5));
    CHECK(Cut().at(10, 40) == 2);                           // shorter than a tab: it is cut through

    Draw(paths, false);
    pick(860, "f1 @20,10 esc");
    CHECK(Cut().at(17, 10) == doctest::Approx(1.5));
    CHECK(Cut().at(30, 20) == 2);
    CHECK(Cut().at(40, 13) == 5);
    const auto changed = Paths(0);
    CHECK(changed[size_t(WholeOfFloat(changed[0].z)) - 1].kind == KindPathEnd);
}

TEST_CASE_FIXTURE(TPicker, "an approach comes from its side and spares the other")
{
    for (const int16_t kind : {ApproachArc, ApproachArcAndLeave, ApproachRamp, ApproachRampFromSide})
        for (const int16_t side : {ApproachFromRight, ApproachFromLeft}) {
            CAPTURE(kind);
            CAPTURE(side);
            settings.ApproachKind = kind, settings.ApproachSide = side, settings.RampSideAngle = 5;
            Draw(Box, false);
            pick(853, "#13 @45,20 esc");
            const auto block = Cut();
            const float inside = block.between(Box, 1.05, Far).most, outside = block.between(Box, -Far, -1.05).most;
            CHECK((side == ApproachFromLeft ? outside : inside) == 0);
            CHECK(((side == ApproachFromLeft ? inside : outside) > 0) == (kind != ApproachRamp));
            CHECK(block.between(Box, -0.9, 0.9).least == doctest::Approx(3));
            CHECK(block.deepest() == doctest::Approx(3));
            CHECK(+Paths(0).front().x < 45);
            CHECK(+Paths(0).back().x == doctest::Approx(kind == ApproachArcAndLeave ? 47 : 45).epsilon(0.005));
        }
}

TEST_CASE_FIXTURE(TPicker, "an approach out of the part that was milled is asked about")
{
    milling.ClearingMethod = ClearingNone;
    for (const int16_t direction : {ClimbMilling, ConventionalMilling})
        for (const int16_t side : {ApproachFromRight, ApproachFromLeft}) {
            CAPTURE(direction);
            CAPTURE(side);
            CurrentLayer = 0;
            Draw(Box, false);
            milling.MillingDirection = direction;
            run(MillContour, "f1");
            CurrentLayer = Target;
            auto paths = Paths();
            const auto [tool, record] = CollectPathTools(paths).at(0);
            WriteToolToPathHeader(std::span(paths).subspan(size_t(record)), tool);                      // by hand; it is the same path
            WriteVectorFile(LayerFileName(Target), paths);
            const auto before = Text(Paths());
            settings.ApproachSide = side;
            const bool intoPart = (direction == ClimbMilling) == (side == ApproachFromRight);
            pick(853, intoPart ? "#13 @45,19 [Nein] esc" : "#13 @45,19 esc");
            CHECK((Text(Paths()) == before) == intoPart);
            CHECK(TBlock(Paths()).between(Box, 0.1, Far).most == 0);
        }
}

TEST_CASE_FIXTURE(TPicker, "an approach leaves the tabs standing")
{
    for (const int16_t kind : {ApproachArc, ApproachRamp}) {
        CAPTURE(kind);
        settings.ApproachKind = kind;
        Draw(Box, false);
        pick(854, "f1 @40,20 esc");
        const auto drawn = Text(Paths(0));
        if (kind == ApproachArc) {
            pick(853, "#13 @40.5,20 [OK] esc");          // it would come through the tab
            CHECK(Text(Paths(0)) == drawn);
        }
        pick(853, kind == ApproachArc ? "#13 @43,20 esc" : "#13 @40.5,20 esc");
        CHECK(Cut().at(kind == ApproachRamp ? 38.8 : 37, 20) == doctest::Approx(2.5));
        CHECK(Cut().at(50, 20) == 3);
    }
}

TEST_CASE_FIXTURE(TPicker, "the end of an approached contour is cut slowly, and the full feed comes back")
{
    cutOut.EndFeedPercent = 25, cutOut.EndFeedDistance = 5;
    Draw(Box, false);
    pick(853, "#13 @45,20 esc");
    const auto path = Paths(0);
    const auto slow = std::ranges::find(path, 156, &TVectorRecord::kind);
    REQUIRE(slow != path.end());
    CHECK(+slow->x == EndMill.VXY / 4);
    CHECK(+slow[-1].x == doctest::Approx(40).epsilon(0.005));
    CHECK(path.back().kind == 156);
    CHECK(+path.back().x == +EndMill.VXY);
}

TEST_CASE_FIXTURE(TPicker, "tabs on all contours hold behind every approach")
{
    cutOut.EndFeedPercent = 50, cutOut.EndFeedDistance = 2;
    for (const int16_t kind : {ApproachArc, ApproachArcAndLeave, ApproachRamp, ApproachRampFromSide}) {
        CAPTURE(kind);
        settings.ApproachKind = kind, settings.ApproachSide = ApproachFromRight;
        Draw(Box, false);
        settings.TabMode = TabAtPoint;
        pick(853, "#13 @45,20 esc");
        settings.TabMode = TabsEverywhere;
        pick(854, "f1");
        const auto block = Cut();
        for (const double x : {40.2, 42.0}) CHECK(block.at(x, 20) == doctest::Approx(2.5));
        for (const auto& [x, y] : {std::pair{35.0, 20.0}, {46.4, 20.0}, {60.0, 30.0}, {20.0, 30.0}}) CHECK(block.at(x, y) == 3);
        CHECK(std::ranges::count(Paths(0), 156, &TVectorRecord::kind) == 2);
    }
}

TEST_CASE_FIXTURE(TPicker, "contours that are cut in several passes get no approach and no tab")
{
    const struct { const char* what; float angle; char contourWise; } cases[] = {
        {"layer by layer", 90, 'N'}, {"one after the other", 90, 'J'}, {"as a helix", 0, 'J'},
    };
    for (const auto& c : cases) {
        CAPTURE(c.what);
        Draw(Box, false);
        settings.Infeed = 1, settings.RampAngle = c.angle, settings.ContourWise = c.contourWise;
        pick(83, "f1");
        const auto passes = Text(Paths(0));
        CHECK(passes != Text(Box));
        settings.RampAngle = 30;
        pick(853, "#13 @40,20 [OK] esc");
        pick(854, "f1 @40,20 [OK] esc");
        CHECK(Text(Paths(0)) == passes);
    }
}

TEST_CASE_FIXTURE(TPicker, "tabs on all contours leave out those that are cut in passes, and say so once")
{
    settings.ApproachKind = ApproachRamp, settings.ApproachSide = ApproachFromRight;
    Draw(AsPath(Rectangle(10, 45, 40, 55), 2), false);
    pick(LeadIn, "#13 @25,45 esc");
    const auto withRamp = Paths(0);
    settings.Infeed = 1, settings.RampAngle = 90;
    Draw(Rectangle(10, 10, 30, 40) + Rectangle(40, 10, 70, 40), false);
    pick(DepthPasses, "f1");
    const auto passes = Paths(0);
    Draw(AsPath(passes, 3) + withRamp, false);
    settings.TabMode = TabsEverywhere;
    std::vector<std::string> told;
    Script::LeaveAllBoxes(told);
    const auto timesTold = [&](int text) {
        return std::ranges::count_if(told, [=](const auto& box) { return box.starts_with(GetProgramText(text)); });
    };
    for (const int run : {1, 2}) {
        CAPTURE(run);
        pick(HoldingTabs, "f1");
        CHECK(timesTold(7732) == run);
        CHECK(timesTold(2362) == run - 1);    // there is one by now
        CHECK(Cut().at(22, 45) == doctest::Approx(1.5));
        CHECK(Cut().at(10, 13) == 3);
    }
}

TEST_CASE_FIXTURE(TPicker, "a tab as a band is a closed contour beside the one that was picked")
{
    settings.TabMode = TabAsBand;
    Draw(Box, false);
    pick(854, "f1 @40,20 esc");
    const auto contours = SplitContours(Paths(0));
    REQUIRE(contours.size() == 2);
    CHECK(Text(contours[0]) == Text(Box));
    CHECK(std::abs(Area(contours[1])) == doctest::Approx(6 * 0.02).epsilon(0.001));
    CHECK(DistanceTo(contours[1], 40, 18) < 0.001);
}
