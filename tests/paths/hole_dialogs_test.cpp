#include "paths/hole_dialogs.h"

#include "paths/cut_out_settings.h"
#include "paths/end_feed.h"
#include "services/parameter_store.h"
#include "store/screen.h"
#include "store/tool_table.h"
#include "store/vectors.h"
#include "tools/tool_sketch.h"

TEST_CASE_FIXTURE(TEmptyDrawing, "the hole window asks for tool, layer and sizes; cancelled, it changes nothing")
{
    ToolSketchHook = DrawToolOfIndex;
    StoreToolRecord(7, {.FEt = 3, .FrS = 1, .SnR = 1.5f, .WSt = 4});
    int tool = 0, layer = 2;
    float diameter = 5, pitch = 0.5f;
    const auto ask = [&](std::string_view keys) {
        Script::PressKeys(keys);
        return RunHoleOperationWindow("Spiralbohrung", {"SpBohrBild", 192, 64}, tool, layer,
                                      {{"Bohrungsdurchmesser (mm)", diameter}, {"Steigung (mm)", pitch, 0.01f}});
    };
    CHECK(ask("7\r5\r8\r0.7\r"));
    CHECK(tool == 7);
    CHECK(layer == 5);
    CHECK(diameter == 8);
    CHECK(pitch == 0.7f);
    Script::PressKeys("9\r6\r\x1B");
    CHECK_FALSE(RunHoleOperationWindow("Bohrung", {}, tool, layer, {{"Bohrungsdurchmesser (mm)", diameter}}));
    CHECK(tool == 7);
    CHECK(layer == 5);

    int ofLayer = -1;
    CurrentLayer = 3;
    Script::PressKey(Key::Down);
    Script::PressKeys("4\r");
    CHECK(RunHoleOperationWindow("Bohrung", {"BohrungBild", 80, 64}, ofLayer, layer, {{"Bohrungsdurchmesser (mm)", diameter}}));
    CHECK(ofLayer == 3);
    CHECK(diameter == 4);
}

TEST_CASE_FIXTURE(TEmptyDrawing, "the settings count the ramp from the vertical, the dialog from the surface")
{
    Script::PressKeys("60\r3\r45\r\r\r");
    EditHoleSettings();
    const auto settings = GetParam(CutOutBlock);
    CHECK(+settings.RampFromVertical == 30);
    CHECK(+settings.TabCount == 3);
    CHECK(+settings.TabAngle == 45);
}
