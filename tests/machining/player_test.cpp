#include "machining/simulation/player_2d.h"

#include "machining/simulation/milled_relief.h"
#include "machining/simulation/simulation_menu.h"
#include "machining/simulation/virtual_milling.h"
#include "platform/clock.h"
#include "services/vector_arrays.h"
#include "services/whole_files.h"
#include "store/layer_files.h"
#include "store/path_header.h"
#include "store/tool_table.h"
#include "support/main_screen.h"
#include "support/menus.h"
#include "ui/drawing.h"
#include "ui/soft_cursor.h"

namespace {

const TToolRecord Cutter{.FEt = 1, .FrS = 2, .SnR = 2, .VXY = 1, .WSt = 1, .ToolColor = 4};

struct TPlate : TMainScreen {
    TPlate()
    {
        StoreToolRecord(0, Cutter);
        DisplayFlags = 0;
    }
    // In seconds.
    double play(const TVectorArray& records, const TPathPlay& how = {}) const
    {
        WriteVectorFile(LayerFileName(0), records);
        const auto start = TickCount();
        PlayPathFile2D(LayerFileName(0), how);
        return double(TickCount() - start) / 1000;
    }
    static int colorAt(float x, float y) { return PixelColorIndex(WorldToScreenX(x), WorldToScreenY(y)); }
    static bool drawnAt(float x, float y) { return colorAt(x, y) != colorAt(45, 75); }
};

TVectorArray Path(float feed)                             // two lines of 50 mm, 30 mm apart
{
    TVectorArray records;
    auto tool = Cutter;
    tool.VXY = feed;
    StartPathHeader(records, 0, tool, 50);
    for (const TVectorRecord& r : {TVectorRecord{KindContour, 20, 20}, {KindPoint, 70, 20}, {KindContour, 20, 50}, {KindPoint, 70, 50}}) records.push_back(r);
    FinishPathHeader(records, 0);
    return records;
}

}  // namespace

TEST_CASE_FIXTURE(TPlate, "paths are played at the speed of their tool")
{
    const double cutting = 0.102 * 60, back = 0.0583 / 5 * 60;         // metres at one a minute, with the way into the work
    const struct { float feed; TPathPlay how; double seconds; } cases[] = {
        {1, {}, cutting},
        {2, {}, cutting / 2},
        {1, {.feedFactor = 2}, cutting / 2},
        {1, {.rapidMoves = true, .feedFactor = 2}, cutting / 2 + back},
        {0, {}, cutting},                                               // imported without a feed
    };
    for (const auto& c : cases) {
        CAPTURE(&c - cases);
        CHECK(play(Path(c.feed), c.how) == doctest::Approx(c.seconds).epsilon(0.03));
    }
}

TEST_CASE_FIXTURE(TPlate, "what the tool cuts shows, and what it flies over doesn't")
{
    for (const bool track : {false, true})
        for (const bool withHeader : {true, false}) {
            CAPTURE(track);
            CAPTURE(withHeader);
            auto path = Path(1);
            if (!withHeader) path = {path.end() - 5, path.end() - 1};       // contours of the layer's tool
            play(path, {.track = track});
            CHECK(drawnAt(45, 20));
            CHECK(drawnAt(45, 50));
            CHECK(drawnAt(45, 21.5f) == track);
            CHECK_FALSE(drawnAt(45, 22.5f));
            CHECK_FALSE(drawnAt(45, 35));
        }
}

TEST_CASE_FIXTURE(TPlate, "virtual milling leaves grooves as wide as the tool, takes the machine's time and spares the relief")
{
    WriteWholeFile(ReliefFileName, "the user's");
    for (const float feed : {4.0f, 0.0f}) {               // without a feed: one metre a minute
        CAPTURE(feed);
        WriteVectorFile(LayerFileName(0), Path(feed));
        const auto start = TickCount();
        REQUIRE(RunVirtualMilling(LayerFileName(0), {.resolution = 4, .feedFactor = 2, .stepTime = 100}));
        CHECK(double(TickCount() - start) / 1000 == doctest::Approx(0.102 * 60 / 2 / std::max(feed, 1.0f)).epsilon(0.1));
        CHECK(drawnAt(45, 21.5f));
        CHECK(colorAt(70, 50) == colorAt(45, 20));      // the marker is gone
        CHECK_FALSE(drawnAt(45, 22.8f));
        CHECK_FALSE(drawnAt(45, 35));                     // the way from one line to the other
    }
    CHECK(ReadWholeFile(ReliefFileName) == "the user's");

    Script::PressButton("Ja");
    PushKey(27);
    CHECK_FALSE(RunVirtualMilling(LayerFileName(0), {.resolution = 4}));
    CHECK_FALSE(drawnAt(45, 50));
}

TEST_CASE_FIXTURE(TPlate, "behind a tab the simulated tool goes straight down again, as the program has it")
{
    const TVectorArray tabbed{{KindContour, 10, 20}, {KindPoint, 40, 20}, {KindLine, 40, 20, 0.2f}, {KindLine, 50, 20, 0.2f}, {KindPoint, 90, 20}};
    WriteVectorFile(LayerFileName(0), tabbed);
    CountAllLayers();
    CursorY = MouseY = 100;
    ChooseEntry("Virtuelles");
    ChooseEntry("Start");
    Script::Call([] {
        CHECK(colorAt(45, 20) != colorAt(25, 20));
        CHECK(colorAt(55, 20) == colorAt(25, 20));
    });
    Script::PressKeys(" ");
    SimulationMenu();
    CHECK(Script::Done());
}

TEST_CASE_FIXTURE(TPlate, "a graver cuts a V into the block, and a shallower cut later leaves it as it is")
{
    TMilledRelief block({{KindBoxMin, 0, 0, 0}, {KindBoxMax, 20, 20, 3}}, 2, 0);
    REQUIRE(block.takeTool({.FWi = 45, .SnR = 5}));
    block.cut(TVectorArray{{KindContour, 5, 10, 3}, {KindLine, 15, 10, 3}});
    block.cut(TVectorArray{{KindContour, 10, 2, 0.5f}, {KindLine, 10, 18, 0.5f}});
    for (const auto& [y, height] : {std::pair{10, -3.0}, {11, -2.0}, {8, -1.0}, {16, -0.5}}) {
        const auto& h = block.surface().header;
        CHECK(std::abs(HeightOfRaw(h, block.surface().at(GridRowOfY(h, y), GridColumnOfX(h, 10))) - height) < 0.08);
    }
}
