#include "paths/layer_depths.h"

#include "paths/cuts.h"
#include "paths/stamp_layers.h"
#include "services/vector_arrays.h"
#include "store/layer_choice.h"
#include "store/tool_table.h"
#include "store/vectors.h"
#include "support/main_screen.h"

TEST_CASE_FIXTURE(TMainScreen, "the path layers are cut in passes, each in its own way, and only once")
{
    ClearWLayerFiles();
    const auto square = Rectangle(10, 10, 40, 40);
    for (const int layer : {0, 2, 5}) {
        WriteWLayerHeader(layer, {.FEt = 3, .FWi = 20, .SnR = 2, .WSt = 1});
        AppendVectorFile(WLayerFileName(layer), square);
    }
    Script::PressKeys("3\r\r90\r");                          // layer 0: three passes, straight down
    Script::PressKeys("1\r\r90\r");                          // layer 2 stays as it is
    Script::PressKeys("2\r\r30\r0\r");                      // layer 5
    Script::PressKey(Key::F1);
    CutLayerDepths(true);
    CHECK(Script::Done());

    const auto lifts = [](int layer) {
        const auto records = ReadVectorFile(WLayerFileName(layer));
        CHECK(DeepestOf(records) == (layer == 2 ? 0 : 3));
        return std::ranges::count(records, uint8_t(KindContour), &TVectorRecord::kind);
    };
    CHECK(lifts(0) == 3);
    CHECK(lifts(2) == 1);
    CHECK(lifts(5) == 2);
    const auto ramped = ReadVectorFile(WLayerFileName(5));
    CHECK(FarthestCut({ramped.begin() + PathHeaderLength, ramped.end()}, square) < 0.001);
    CHECK(FastestRamp(ramped, 0) == doctest::Approx(1).epsilon(0.03));         // as it may plunge

    const auto before = ReadVectorFile(WLayerFileName(0));
    Script::PressButton("OK");
    CutLayerDepths(true);
    CHECK(Text(ReadVectorFile(WLayerFileName(0))) == Text(before));
}
