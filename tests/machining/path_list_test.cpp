// The list of a layer's tool paths.
#include <ranges>

#include "machining/machined_path.h"
#include "machining/workshop.h"
#include "platform/files.h"
#include "services/file_handles.h"
#include "store/extents.h"
#include "store/file_contents.h"
#include "tools/path_list.h"

namespace {

struct TListUser : TMachinist {
    // One square for each station, side by side.
    static TVectorArray PathsOf(std::initializer_list<int> stations)
    {
        TVectorArray layer;
        for (const int station : stations) {
            auto tool = EndMill;
            tool.WSt = uint16_t(station);
            layer = layer + WithPathHeader(Rectangle(10 * station, 10, 10 * station + 5, 15), {}, {tool});
        }
        return layer;
    }
    static std::string Stations()
    {
        std::string stations;
        for (const auto& path : TPathList(Paths(0)).paths) stations += std::to_string(path.tool.WSt);
        return stations;
    }
    static void Edit(const std::string& steps)
    {
        MouseButtons = MouseNone;
        std::istringstream in(steps);
        for (std::string step; in >> step;) {
            if (step == "end") Script::PressKey(Key::End);
            else Plan(step);
        }
        RunCommand(PathList);
        CHECK(Script::Done());
    }
};

}  // namespace

TEST_CASE_FIXTURE(TListUser, "paths are chosen, moved and deleted, and what lies between them stays")
{
    const auto loose = Rectangle(1, 40, 9, 50);
    const struct { const char* steps; const char* stations; } cases[] = {
        {"#4 #4 #5 #2 #6 esc", "31245"},
        {"#5 #5 #5 #6 #6 esc", "2345"},                     // the moved one stays the current one
        {"#5 #3 esc esc", "12345"},
        {"end #6 #6 esc", "123"},
        {"r@41,11 #6 esc", "1235"},
        {"#6 #6 #6 #6 #6 [OK] esc", "5"},
    };
    for (const auto& c : cases) {
        CAPTURE(std::string(c.steps));
        const auto layer = PathsOf({1, 2}) + loose + PathsOf({3, 4, 5});
        Draw(layer, false);
        ZoomToExtents(PlateExtents);
        Edit(c.steps);
        CHECK(Stations() == c.stations);
        CHECK(Text(Paths(0)).find(Text(loose)) != std::string::npos);
        CHECK(LayerRecordCounts[0] == int(Paths(0).size()));
        if (Stations() != "12345") CHECK(RestoreUndoSnapshot(false));
        CHECK(Text(Paths(0)) == Text(layer));
    }
}

TEST_CASE_FIXTURE(TListUser, "a long list loses no path when it is reordered")
{
    TVectorArray layer;
    for (int i = 0; i < 250; i++) layer = layer + PathsOf({1 + i % 5});
    Draw(layer, false);
    const auto before = Stations();
    Edit("#5 #3 #6 esc");
    CHECK(Stations() == before.substr(1) + before[0]);
}

TEST_CASE_FIXTURE(TListUser, "depth passes are given to one path and taken from it again")
{
    const auto layer = PathsOf({1, 2, 3});
    Draw(layer, false);
    Edit("#4 #8 enter 1 f1 esc");
    const TPathList list(Paths(0));
    REQUIRE(list.paths.size() == 3);
    CHECK(list.paths[1].tool.DepthPassMark != 0);
    CHECK(CutsOf(list.recordsOf(1)).size() >= 3 * 4);
    CHECK(Text(list.recordsOf(2)) == Text(TPathList(layer).recordsOf(2)));
    Edit("#4 #14 f1 esc");                     // once more, and as deep at a time as before
    CHECK(CutsOf(TPathList(Paths(0)).recordsOf(1)).size() == CutsOf(list.recordsOf(1)).size());
    Edit("#4 #13 esc");
    CHECK(Text(Paths(0)) == Text(layer));
}

TEST_CASE_FIXTURE(TListUser, "who wants to change a path with depth passes hears how they go, also where the list can't remove them")
{
    constexpr int removeInList = 6170, deletePath = 7732;
    Draw(PathsOf({1}), false);
    Edit("#8 enter 1 f1 esc");
    auto opened = Paths(0);
    UnlinkPaths(opened);                       // as in a drawing that was opened again
    std::vector<std::string> boxes;
    Script::LeaveAllBoxes(boxes);
    for (const auto& [layer, message] : {std::pair{Paths(0), removeInList}, {opened, deletePath}})
        for (const int command : {StartElsewhere, HoldingTabs}) {
            WriteVectorFile(LayerFileName(0), layer);
            boxes.clear();
            run(command, command == HoldingTabs ? "f1 @12,10" : "@12,10");
            REQUIRE(!boxes.empty());
            CHECK(boxes[0].starts_with(GetProgramText(message)));
        }
}

TEST_CASE_FIXTURE(TListUser, "a path is milled again where it lies now, as often as it is there")
{
    milling.TargetLayer = 0, milling.DeleteOriginals = 'J', milling.ClearingMethod = ClearingNone;
    Draw(LShape());
    run(MillSelected, "f1");
    const auto made = Paths(0);
    const TPointTransform moved{MovePoints, 7, 5}, turned{TurnPoints, float(Pi / 2), 0, 30, 30}, mirrored{MirrorPointsX, 75};
    for (const auto& change : {moved, turned, mirrored}) {
        auto now = made;
        TransformRecords(change, now);
        const auto box = VectorArrayExtents(PointsOf(now));
        WriteVectorFile(LayerFileName(0), now);
        Edit("#14 f1 esc");
        const auto again = VectorArrayExtents(PointsOf(Paths(0)));
        for (const auto& [a, b] : {std::pair{+box.min.x, +again.min.x}, {+box.min.y, +again.min.y}, {+box.max.x, +again.max.x}, {+box.max.y, +again.max.y}})
            CHECK(a == doctest::Approx(b));
    }

    // Tabs and the like go only when the user agrees; what has become another path stays.
    auto tabbed = made;
    tabbed.insert(tabbed.end() - 2, {KindLine, 20, 20, 2});
    WriteVectorFile(LayerFileName(0), tabbed);
    Edit("#14 [Nein] esc");
    CHECK(Text(Paths(0)) == Text(tabbed));
    for (auto& r : tabbed)
        if (r.kind == KindPoint) r.x += r.y;
    WriteVectorFile(LayerFileName(0), tabbed);
    Edit("#14 [OK] esc");
    CHECK(Text(Paths(0)) == Text(tabbed));

    for (const auto& entry : FindEntries("CAMEdQDat*B.TMP")) DeleteFileIfThere(entry.name);      // an older version kept none
    WriteVectorFile(LayerFileName(0), made);
    Edit("#14 [Ja] f1 esc");
    CHECK(+VectorArrayExtents(PointsOf(Paths(0))).max.x == doctest::Approx(+VectorArrayExtents(PointsOf(made)).max.x));
}

TEST_CASE_FIXTURE(TListUser, "a path that begins elsewhere since is milled again in its size, when the user gives that start up")
{
    milling.TargetLayer = 0, milling.DeleteOriginals = 'J', milling.ClearingMethod = ClearingNone, milling.MachiningSide = SideRecessed;
    Draw(Rectangle(20, 20, 50, 40));
    run(MillSelected, "f1");
    const auto made = Text(Paths(0));
    run(StartElsewhere, "@35,21 @49,21");
    REQUIRE(Text(Paths(0)) != made);
    Edit("#14 [Ja] f1 esc");
    CHECK(Text(PointsOf(Paths(0))) == "11(21 21) 10(49 21) 10(49 39) 10(21 39) 10(21 21)");
}

TEST_CASE_FIXTURE(TListUser, "a path that is milled again keeps its turn, and stays when that is cancelled")
{
    milling.TargetLayer = 0, milling.DeleteOriginals = 'J', milling.ClearingMethod = ClearingNone;
    Draw(Rectangle(20, 20, 40, 40));
    run(MillSelected, "f1");
    AppendVectorFile(LayerFileName(0), PathsOf({2}));
    const auto before = Text(Paths(0));
    PutParam(MillingBlock, TContourMillingParams{.Allowance = 4});
    Edit("#14 esc esc");
    CHECK(Text(Paths(0)) == before);
    CHECK(+GetParam(MillingBlock).Allowance == 4);        // and the next "Mill contour" begins as the last one did

    StoreToolRecord(0, {.FEt = 3, .FrS = 4, .SnR = 4, .WSt = 7});
    Edit("#14 f1 esc");
    CHECK(Stations() == "72");
    CHECK(+VectorArrayExtents(TPathList(Paths(0)).recordsOf(0)).max.x == doctest::Approx(44));
}

TEST_CASE_FIXTURE(TListUser, "a path that is milled again is the one that its command makes with this tool, whatever had room for the earlier ones")
{
    milling.ClearingMethod = ClearingNone;
    const auto toolOf = [](float radius) { StoreToolRecord(0, {.FEt = 3, .FrS = radius, .SnR = radius, .WSt = 1}); };
    const auto mill = [&](std::initializer_list<float> radii) {
        toolOf(*radii.begin());
        Draw(Rectangle(20, 20, 50, 40) + Rectangle(25, 25, 26.8f, 26.8f) + Rectangle(35, 25, 45, 35), false);
        run(MillContour, "f1");
        CurrentLayer = Target;
        for (const float radius : radii | std::views::drop(1)) toolOf(radius), Edit("#14 f1 esc");
        CurrentLayer = 0;
        return Text(PointsOf(Paths()));
    };
    const auto thin = mill({0.5f}), thick = mill({1});
    REQUIRE(thin != thick);
    CHECK(mill({1, 0.5f}) == thin);
    CHECK(mill({0.5f, 1}) == thick);
    CHECK(mill({0.5f, 1, 0.5f}) == thin);
}
