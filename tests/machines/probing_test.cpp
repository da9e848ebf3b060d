// A LANG MCG with a probe, and a workpiece on its table that the program knows nothing about.
#include "formats/format_text.h"
#include "machines/probing/edge_probing.h"
#include "machines/probing/probe_and_mill.h"
#include "machines/probing/probing_menu.h"
#include "machines/probing/surface_probing.h"
#include "machines/workshop.h"
#include "relief/relief_grid.h"
#include "services/file_handles.h"
#include "services/parameter_store.h"
#include "ui/soft_cursor.h"

namespace {

// The top of a dome around the jobs' 20, 10: two millimetres above the zero point, and below it further out.
double Dome(double x, double y) { return Surface - 2 + (std::pow(x - 120, 2) + std::pow(y - 90, 2)) / 150; }

struct TProbingShop : TWorkshop {
    TProbingShop()
    {
        PutParam(SurfaceProbeBlock, TSurfaceProbeSettings{.CentreX = 20, .CentreY = 10, .ProbeLength = 1});
        machine.ToolLengthControl = 1;
        far.touches = [](TSpot at) { return at.z >= Dome(at.x, at.y); };
    }
    static void Choose(int entry)             // of the menu that opens next
    {
        CursorX = CursorY = 100;
        ChooseAndSettle(entry);
    }
    // No move dives into the dome by more than the depth, and the cuts lie just there.
    void CheckEngraving(double depth, double length)
    {
        far.Settle();
        double cut = 0, deepest = 0;
        for (const auto& move : far.moves) {
            const double way = std::hypot(move.to.x - move.from.x, move.to.y - move.from.y);
            const bool engraves = move.spindle && move.speed > 0 && way > 0;
            if (engraves) cut += way;
            for (double t = 0; t <= 1; t += 1 / 64.0) {
                const double below = std::lerp(move.from.z, move.to.z, t) - Dome(std::lerp(move.from.x, move.to.x, t), std::lerp(move.from.y, move.to.y, t));
                const bool mayCut = engraves || (way == 0 && move.spindle && (move.speed > 0 || move.to.z < move.from.z));
                deepest = std::max(deepest, engraves ? std::abs(below - depth) : below - (mayCut ? depth : 0));
            }
        }
        CHECK(deepest < 0.04);
        CHECK(cut == doctest::Approx(length).epsilon(0.01));
    }
};

const TVectorArray AcrossTheDome{
    {KindContour, 0, 10}, {KindPoint, 20, 10}, {KindContour, 20, 25}, {KindPoint, 20, 20}, {KindContour, 20, -5}, {KindPoint, 32, 11},
};

}  // namespace

TEST_CASE("the middle of a plate is found from its four edges")
{
    for (const char letter : {'X', 'x'}) {
        TWorkshop shop;
        auto& m = shop.machine;
        m.AxisLetters[0] = letter;
        shop.far.touches = [](TSpot at) { return at.z > Surface && std::abs(at.x - 61.37) < 20 && std::abs(at.y - 52.5) < 10; };
        const float left = letter == 'X' ? 30.0f : 90.0f;
        const TMachinePoint starts[] = {{left, 50, 12}, {60, 35, 12}, {120 - left, 50, 12}, {60, 70, 12}};
        std::ranges::copy(starts, m.RectProbeStarts);
        for (int side = 0; side < 4; side++) {
            Script::PressKey(Key::F3);
            LetItSettle();
            Script::PressKey(Key::PageDown);
        }
        Script::PressKey(Key::F1);
        Script::PressButton("OK");
        const auto centre = RunEdgeProbing(m, CycleRectangle);
        CHECK(centre.x.value_or(0) == doctest::Approx(61.37).epsilon(0.0002));
        CHECK(centre.y.value_or(0) == doctest::Approx(52.5).epsilon(0.0002));
        shop.far.Settle();
        CHECK(std::ranges::none_of(shop.far.moves, [&](const auto& move) { return shop.Cuts(move) && move.to.z != move.from.z; }));
        CHECK(shop.far.at.z == 0);
    }
}

TEST_CASE("a bore is found from one start inside it")
{
    TWorkshop shop;
    shop.machine.BoreProbeCentre = {52, 41, 12}, shop.machine.ProbeDiameter = 2;
    shop.far.touches = [](TSpot at) { return std::hypot(at.x - 50, at.y - 40) + 1 >= 8; };
    TEdgeTouches touches;
    CHECK(ProbeEdges(shop.machine, CycleBore, 0, touches));
    const auto bore = EdgeResultOf(shop.machine, CycleBore, touches);
    CHECK(std::hypot(bore.x.value_or(0) - 50, bore.y.value_or(0) - 40) < 0.015);
    CHECK(bore.radius.value_or(0) == doctest::Approx(8).epsilon(0.002));

    Script::PressButton("OK");                // the cutter takes the probe's place
    CHECK(shop.Mill(JobOf({{Cutter(), Stroke(0, 0, 9, 0)}})));
}

TEST_CASE("a probe that touches nothing, or is stuck from the start, gives no edge")
{
    for (const bool stuck : {false, true}) {
        TWorkshop shop;
        shop.machine.ProbingDistance = 3, shop.machine.RectProbeStarts[0] = {30, 50, 12};
        shop.far.touches = [=](TSpot) { return stuck; };
        TEdgeTouches touches{TMachinePoint{1, 1}, std::nullopt, TMachinePoint{9, 1}};
        CHECK(!ProbeEdges(shop.machine, CycleRectangle, 0, touches));
        CHECK(!EdgeResultOf(shop.machine, CycleRectangle, touches).x);
        shop.far.Settle();
        CHECK(Text(shop.far.at) == "30 50 0");
    }
}

TEST_CASE("Esc while an edge is felt for takes the probe back and up")
{
    TWorkshop shop;
    shop.machine.RectProbeStarts[0] = {30, 50, 12};
    TEdgeTouches touches;
    shop.StopAtQuestion(5);
    CHECK(!ProbeEdges(shop.machine, CycleRectangle, 0, touches));
    shop.CheckLeftSafe();
    CHECK(Text(shop.far.moves.back().from) == "30 50 12");
}

TEST_CASE("the probe goes the way that the axes' letters give")
{
    const struct { char first, second; int touch; const char* end; } cases[] = {
        {'x', 'Y', 0, "28 50 12"}, {'X', 'y', 1, "30 48 12"}, {'Y', 'X', 0, "32 50 12"},
        {'y', 'X', 1, "30 48 12"}, {'Y', 'x', 0, "28 50 12"}, {'y', 'x', 0, "32 50 12"},
    };
    for (const auto& c : cases) {
        TWorkshop shop;
        shop.machine.AxisLetters = {c.first, c.second, 'Z', 'A'}, shop.machine.ProbingDistance = 2, shop.machine.RectProbeStarts[c.touch] = {30, 50, 12};
        TEdgeTouches touches;
        ProbeEdges(shop.machine, CycleRectangle, c.touch, touches);
        shop.far.Settle();
        CHECK(Text(shop.far.moves.end()[-2].from) == c.end);
    }
}

TEST_CASE("touches give only what they determine")
{
    const TMachineRecord machine{.AxisLetters = {'X', 'y', 'Z', 'A'}, .EdgeOffsetY = 5};
    const TEdgeTouches inLine{TMachinePoint{0, 0}, TMachinePoint{1, 1}, TMachinePoint{4, 4}};
    CHECK(!EdgeResultOf(machine, CycleCircle, inLine).x);
    CHECK(EdgeResultOf(machine, CycleRectangle, inLine).x == 2);
    CHECK(!EdgeResultOf(machine, CycleRectangle, inLine).y);
    CHECK(EdgeResultOf(machine, CycleRectangleSpecial, inLine).y == -4);
}

TEST_CASE("the height of the work is probed, or left as it was")
{
    TWorkshop shop;
    for (const double top : {12.34, 999.0}) {
        shop.far.touches = [=](TSpot at) { return at.z >= top - 1e-4; };
        Script::PressKeys("\r\r\r20\r");
        ProbeZLevel(shop.machine);
        CHECK(+CurrentDevice(shop.machine).Z == doctest::Approx(32.34).epsilon(0.0004));
    }
    CHECK(std::ranges::none_of(shop.far.moves, [&](const auto& move) { return move.to.z > shop.machine.TravelZ; }));
}

TEST_CASE("a probed rectangle becomes a relief that rises where the surface does")
{
    TProbingShop shop;
    shop.far.touches = [](TSpot at) { return at.z >= 20 - 0.1 * at.x - 0.5 * at.y - 1e-4; };
    const TSurfaceProbeSettings field{.Corner0 = {20, 16, 5}, .Corner1 = {10, 10, 6}, .SpacingX = 3, .SpacingY = 2};
    REQUIRE(ProbeSurfaceGrid(shop.machine, field));
    CHECK(+shop.machine.SpindleTool == UnknownTool);       // the next job asks for its cutter
    const auto relief = LoadReliefGridAsWork(ReliefFileName);
    REQUIRE((relief.columns() == 4 && relief.rows() == 3));
    CHECK((relief.header.OriginX == 10 && relief.header.OriginY == 10));
    for (int row = 0; row < 3; row++)
        for (int column = 0; column < 4; column++) CHECK(std::abs(relief.at(row, column) * relief.header.ZFactor - (0.3 * column + row)) < 0.015);

    CHECK(+relief.header.ZOffset == doctest::Approx(6.1).epsilon(0.002));

    const auto before = ReadWholeFile(ReliefFileName);
    shop.StopAtQuestion(4);
    CHECK(!ProbeSurfaceGrid(shop.machine, field));
    shop.CheckLeftSafe();
    CHECK(ReadWholeFile("VekAR2.TMP").size() == sizeof field + 3 * sizeof(float));

    shop.far.moves.clear();
    shop.far.afterMove = [&] { if (shop.far.moves.size() == 12) shop.far.Unplug(); };
    Script::PressButton("OK");
    CHECK(!ProbeSurfaceGrid(shop.machine, field));
    CHECK(Script::Done());
    CHECK(ReadWholeFile(ReliefFileName) == before);
}

TEST_CASE("an engraving follows the probed surface, and is cut again deeper without probing")
{
    const struct { const char* what; char useZOffset; std::vector<TTestPath> paths; } cases[] = {
        {"on a grid", 'J', {{Cutter(), AcrossTheDome}}},
        {"from a flying height", 'N', {{Cutter(), AcrossTheDome}}},
        {"along a profile", 'J', {{Cutter(301), AcrossTheDome}, {Cutter(9003), Stroke(20, 10, 42, 10)}}},
    };
    for (const auto& c : cases) {
        CAPTURE(c.what);
        TProbingShop shop;
        shop.machine.UseZOffset = c.useZOffset;
        if (c.useZOffset == 'N') CurrentDevice(shop.machine).Z -= 1;
        const auto job = JobOf(c.paths);
        shop.Choose(4);
        Script::PressButton("OK");            // the probe
        Script::PressButton("OK");            // the cutter
        Script::PressKeys("\x1B");
        RunProbeAndMillMenu(shop.machine, job);
        shop.CheckEngraving(0.5, 45);

        auto stored = LoadStoredProjection();
        REQUIRE(stored);
        stored->Sinking = 2;                  // more than the height at which it crosses
        StoreProjection(*stored);
        shop.far.moves.clear();
        shop.far.touches = [](TSpot) { FAIL("probed again"); return true; };
        shop.Choose(5);
        Script::PressButton("Ja");
        Script::PressButton("Nein");
        Script::PressKeys("\x1B");
        RunProbeAndMillMenu(shop.machine, JobOf({{Cutter(7), Stroke(0, 0, 1, 1)}}));
        shop.CheckEngraving(2.5, 45);
        CHECK(+CurrentDevice(ReadMachineRecord()).Z == (c.useZOffset == 'J' ? 11 : 10));
    }
}

TEST_CASE("infeeds are cut on a probed surface, too")
{
    TProbingShop shop;
    auto job = JobOf({{Cutter(1, 1.5f), {{KindContour, 0, 10}, {KindPoint, 20, 10}, {KindLine, 40, 10, 0.75f}}}});
    job.Tools[0].Zu[0] = 0.5f, job.Tools[0].Zu[1] = 1, job.Tools[0].ZuFlags = 0b11;
    Script::PressButton("OK");
    const auto projected = ProjectAllPaths(shop.machine, job);
    REQUIRE(projected);
    std::string depths;
    for (const auto& r : *projected)
        if (r.kind == KindLine && (r.x == 0 || r.x == 40)) depths += ShortNumber(r.z - (Dome(100 + r.x, 90) - Surface), 1) + ' ';
    CHECK(depths == "0.5 0.5 1 0.8 1.5 0.8 ");
}

TEST_CASE("a probing that is stopped, or has too many points, mills nothing and keeps the last projection")
{
    for (const bool stopped : {true, false}) {
        TProbingShop shop;
        StoreProjection({"earlier", 0, PathRecords({{Cutter(), Stroke(0, 0, 1, 1)}})});
        shop.Choose(4);
        Script::PressButton("OK");
        if (stopped) shop.far.afterMove = [&] { if (shop.far.moves.size() == 30) PushKey(27); };
        else PutParam(SurfaceProbeBlock, TSurfaceProbeSettings{.SpacingX = 0.01f, .ProbeLength = 1});
        Script::PressButton(stopped ? "Ja" : "OK");
        Script::PressKeys("\x1B");
        RunProbeAndMillMenu(shop.machine, JobOf({{Cutter(), Stroke(0, 0, 200, 0)}}));
        shop.far.Settle();
        CHECK(std::ranges::none_of(shop.far.moves, &TSeenMove::spindle));
        CHECK(shop.far.at.z == 0);
        CHECK(LoadStoredProjection()->Note == "earlier");
    }
}

TEST_CASE("nothing is probed unless the user confirms that the probe is in")
{
    TProbingShop shop;
    Script::PressButton("Abbrechen");
    CHECK(!ProjectAllPaths(shop.machine, JobOf({{Cutter(), AcrossTheDome}})));
    shop.CheckLeftSafe();
    CHECK((shop.far.moves.empty() && shop.machine.SpindleTool == UnknownTool));
}

TEST_CASE("nothing is probed for milling while tool lengths are switched off")
{
    TProbingShop shop;
    shop.machine.ToolLengthControl = 0;
    Script::PressButton("OK");
    RunProbeAndMillMenu(shop.machine, JobOf({{Cutter(), AcrossTheDome}}));
    CHECK(Script::Done());
    CHECK(shop.far.received == "");
}

TEST_CASE("a path takes the profile line of its hundreds, or else the common one")
{
    const auto line = Stroke(0, 0, 1, 1);
    const auto job = JobOf({{Cutter(305), line}, {Cutter(7), line}, {Cutter(412), line}, {Cutter(9999), line}, {Cutter(9003), line}, {Cutter(9000), line}});
    CHECK(ProfileOfPath(job, 0) == 4);
    CHECK(ProfileOfPath(job, 1) == 5);
    CHECK(ProfileOfPath(job, 2) == 3);
    CHECK(!ProfileOfPath(JobOf({{Cutter(305), line}, {Cutter(9004), line}}), 0));
}
