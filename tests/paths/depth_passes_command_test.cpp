#include "paths/depth_passes_command.h"

#include "paths/contours.h"
#include "paths/cuts.h"
#include "paths/depth_passes.h"
#include "services/error_reporter.h"
#include "services/file_handles.h"
#include "services/parameter_store.h"
#include "store/drawing_texts.h"
#include "store/layer_files.h"
#include "store/path_header.h"
#include "store/tool_table.h"
#include "store/undo.h"
#include "store/vectors.h"
#include "support/main_screen.h"

namespace {

const TVectorArray Stroke{Start(10, 10), P(50, 10), P(50, 50)};

struct TLayerToCut : TMainScreen {
    TLayerToCut()
    {
        CurrentLayer = 1;
        ClearSelection();
        for (int layer = 0; layer <= HighestLayer; layer++) CreateEmptyFile(LayerFileName(layer));
        StoreToolRecord(1, {.FEt = 3, .FrS = 1, .VXY = 2, .EVZ = 1, .WSt = 1});
    }
    static TVectorArray cut(std::string_view keys)
    {
        Script::PressKeys(keys);
        CutDepthPassesCommand();
        CHECK(Script::Done());
        return ReadVectorFile(CurrentLayerFile());
    }
};

}  // namespace

TEST_CASE_FIXTURE(TLayerToCut, "plain contours are cut to the depth of their tool, selected ones go back to their layer")
{
    WriteVectorFile(CurrentLayerFile(), Stroke);
    CHECK(Text(cut("\r\x1B")) == Text(Stroke));              // cancelled

    WriteVectorFile(CurrentLayerFile(), {});
    WriteVectorFile("VekAR1.TMP", Stroke);
    SetSelectionActive(true);
    const auto passes = cut("\r1\r90\r\r\r");
    CHECK(Text({passes.begin(), passes.begin() + 4}) == "11(10 10) 12(10 10 1) 12(50 10 1) 12(50 50 1)");
    CHECK(passes.size() == 12);
    CHECK_FALSE(SelectionActive);
    CHECK(RestoreUndoSnapshot(false));
    CHECK(Text(ReadVectorFile("VekAR1.TMP")) == Text(Stroke));
}

TEST_CASE_FIXTURE(TLayerToCut, "a hole that is cut in passes is still cut before the outline around it")
{
    const TVectorArray hole{Start(20, 20), P(30, 20), P(30, 30), P(20, 20)}, outline{Start(10, 10), P(60, 10), P(60, 60), P(10, 10)};
    WriteVectorFile(CurrentLayerFile(), JoinContours({hole, outline}));
    TakeElementsInBox(CurrentLayerFile(), {{KindBoxMin, 15, 15}, {KindBoxMax, 35, 35}}, 0);
    const auto passes = cut("\r1\r90\r\r\r");
    REQUIRE(passes.size() > 8);
    CHECK(Text({passes.end() - 4, passes.end()}) == Text(outline));
}

TEST_CASE_FIXTURE(TLayerToCut, "the letters of a layer are cut in passes, too")
{
    static bool removed = false;
    DrawingTexts.vectors = [](int) { return TVectorArray{Start(60, 10), P(70, 10)}; };
    DrawingTexts.remove = [](int) { return removed = true; };
    Script::PressButton("Nein");
    CHECK(cut("").empty());
    CHECK_FALSE(removed);
    Script::PressButton("Ja");
    CHECK(Text(cut("\r1\r90\r\r\r")) == "11(60 10) 12(60 10 1) 12(70 10 1) 11(60 10) 12(60 10 2) 12(70 10 2) 11(60 10) 12(60 10 3) 12(70 10 3)");
    CHECK(removed);
}

TEST_CASE_FIXTURE(TLayerToCut, "a slip of the keyboard asks for no more passes than the memory holds")
{
    TVectorArray scan{Start(0, 0)};
    for (int i = 1; i < 20'000; i++) scan.push_back(P(float(i) / 100, float(i % 2)));
    for (const bool equal : {true, false}) {
        CHECK_FALSE(CutInDepthPasses(scan, {.FEt = 20}, {.infeed = 0.001f, .equalPasses = equal}));
        CHECK(ErrorCode == ErrorPathTooLong);
    }
    CHECK(DepthPassCount(20, 0.001f) == 999);
}

TEST_CASE_FIXTURE(TLayerToCut, "a path is cut once, unless the user wants it twice; more depth than it has is asked about")
{
    TVectorArray path;
    const size_t start = StartPathHeader(path, 0, {.FEt = 2}, 50);
    path.insert(path.end(), Stroke.begin(), Stroke.end());
    FinishPathHeader(path, start);
    WriteVectorFile(CurrentLayerFile(), path);

    // Half a millimetre too many: no. Then the infeed, which can't be more than the depth of the path.
    Script::PressKeys("0.5\r1\r90\r\r\r");
    Script::PressButton("Nein");
    Script::PressKeys("\r3\r\r\r\r");
    const auto passes = cut("");
    CHECK(DeepestOf(passes) == 2);
    CHECK(std::ranges::count(passes, uint8_t(KindContour), &TVectorRecord::kind) == 1);
    CHECK(+GetParam(GeneralBlock).Infeed == 2);
    Script::PressButton("Nein");
    CHECK(Text(cut("")) == Text(passes));
}
