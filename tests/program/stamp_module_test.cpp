// The stamp module from the main screen and back.
#include <algorithm>

#include "paths/shapes.h"
#include "program/user.h"
#include "services/file_handles.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/selection.h"
#include "store/tool_table.h"
#include "ui/widgets/choice_box.h"

TEST_CASE("a stamp is made of the whole layer; its paths stay, and what was selected is back in the drawing")
{
    const TProgramUser user;
    const auto drawing = Rectangle(20, 20, 50, 40);
    Script::Call([&] {
        StoreToolRecord(0, {.FEt = 1, .FrS = 1, .FWi = 30, .SnR = 3, .WSt = 1});
        WriteVectorFile(LayerFileName(0), drawing);
        CountAllLayers();
        SelectWholeCurrentLayer();
    });
    user.choose(Stamps);
    user.choose(MillStamp);
    Script::PressKey(Key::F1);
    user.choose(BackToDrawing);
    Script::Call([&] {
        CHECK(ActiveModule == ModuleMain);
        CHECK(MainScreenActive);
        CHECK(ReadVectorFile(LayerFileName(0)).size() == drawing.size());
        for (const int layer : {0, 10}) CHECK(VectorRecordCount(WLayerFileName(layer)) > 16);
        CHECK_FALSE(FileThere("VekARH0.TMP"));
    });
    user.choose(Stamps);                      // the window may be closed in there, too
    user.run();
}

TEST_CASE("a stamp whose drawing has changed is asked about, and goes out")
{
    const TProgramUser user;
    const auto putOut = [&](bool asks) {
        constexpr int otherContours = 6761;
        user.choose(Stamps);
        Script::Call([] { LastQuestion = ""; });
        user.choose(ModuleOutput);
        Script::Call([=] { CHECK(LastQuestion.starts_with(GetProgramText(otherContours)) == asks); });
        if (asks) Script::PressKey(Key::F2);
        user.waitForButtons();
        Script::Call([] { CHECK(std::ranges::any_of(ShownMenuEntries, [](const auto& entry) { return entry.text.starts_with("DIN/ISO"); })); });
        Script::PressKeys("\x1B");
        user.choose(BackToDrawing);
    };
    Script::Call([] {
        StoreToolRecord(0, {.FEt = 1, .FrS = 1, .FWi = 30, .SnR = 3, .WSt = 1});
        WriteVectorFile(LayerFileName(0), Rectangle(20, 20, 50, 40));
        CountAllLayers();
    });
    user.choose(Stamps);
    user.choose(MillStamp);
    Script::PressKey(Key::F1);
    user.choose(BackToDrawing);
    putOut(false);
    Script::Call([] { WriteVectorFile(LayerFileName(0), Rectangle(20, 20, 50, 42)); });
    putOut(true);
    Script::Call([] { WriteVectorFile(LayerFileName(0), Rectangle(20, 20, 50, 40)); });
    putOut(false);
    user.run();
}

TEST_CASE("the depth hatch wants a tool, and sinks to the full height of the profile that it proposes")
{
    const TProgramUser user;
    Script::Call([] {
        WriteVectorFile(LayerFileName(0), Rectangle(20, 20, 30, 30));
        CountAllLayers();
    });
    user.choose(Stamps);
    user.choose(StampAsDrawn);
    Script::PressButton("OK");                // it has none yet
    Script::Call([] { StoreToolRecord(0, {.FrS = 0.05f, .FWi = 30, .SnR = 3, .WSt = 1}); });
    user.choose(StampAsDrawn);
    Script::Click(1205, 262);                 // Profile
    user.waitForButtons();
    Script::PressKey(Key::F1);
    user.waitForButtons();
    Script::Click(1210, 305);                 // Accept
    user.waitForButtons();
    Script::Call([] {
        float deepest = 0;
        for (const auto& r : ReadVectorFile(WLayerFileName(11)))
            if (r.kind == KindLine) deepest = std::max(deepest, +r.z);
        CHECK(deepest == doctest::Approx(1));
    });
    user.run();
}
