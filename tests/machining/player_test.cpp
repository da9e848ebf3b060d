#include "machining/simulation/player_2d.h"

#include "platform/clock.h"
#include "shell/services/vector_arrays.h"
#include "store/layer_files.h"
#include "store/path_header.h"
#include "support/main_screen.h"
#include "tools/tool_table.h"
#include "ui/drawing.h"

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
    static int colourAt(float x, float y) { return PixelColorIndex(WorldToScreenX(x), WorldToScreenY(y)); }
    static bool drawnAt(float x, float y) { return colourAt(x, y) != colourAt(45, 75); }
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
