#include "store/layer_window.h"

#include <doctest/doctest.h>

#include "store/export_settings.h"
#include "store/layer_choice.h"
#include "store/text_store.h"
#include "support/main_screen.h"

namespace {

struct TLayers : TMainScreen {
    TLayers()
    {
        HighestLayer = 15;
        CurrentLayer = 3;
        LayerActive.fill(1);
        LayerRecordCounts.fill(0);
    }
};

// Where the window at the right edge has the row of a layer.
void ClickLayer(int layer) { Script::Click(ScreenMaxX - 592 + 40 + layer / 8 * 280, 48 + layer % 8 * 20); }

}  // namespace

TEST_CASE("a click on a layer chooses it or switches it")
{
    const struct { int mode, layer; bool result; int current; bool flag; } cases[] = {
        {ChooseCurrentLayer, 6, true, 6, true},
        {ChooseCurrentLayer, 3, false, 3, true},              // it is the current one already
        {ChooseTargetLayer, 3, true, 3, true},
        {MarkLayers, 12, true, 3, false},
        {MarkLayersToEmpty, 6, true, 3, false},
    };
    const TLayers screen;
    for (const auto& c : cases) {
        CAPTURE(c.mode);
        CurrentLayer = 3;
        auto flags = LayerActive;
        ClickLayer(c.layer);
        if (c.mode >= MarkLayersToEmpty) Script::PressKey(Key::F1);
        CHECK(RunLayerWindow(c.mode, flags) == c.result);
        CHECK(CurrentLayer == c.current);
        CHECK(bool(flags[size_t(c.layer)]) == c.flag);
    }
}

TEST_CASE("cancelling leaves the flags alone, and asking for a layer the current one")
{
    const TLayers screen;
    auto flags = LayerActive;
    ClickLayer(2);
    Script::PressKeys("\x1B");
    CHECK_FALSE(RunLayerWindow(MarkLayers, flags));
    CHECK(flags == LayerActive);

    ClickLayer(7);
    CHECK(ChooseLayer(5) == 7);
    CHECK(CurrentLayer == 3);
}

TEST_CASE("the order of the layers is what was typed last, also behind Ctrl+Y")
{
    const TLayers screen;
    auto flags = LayerActive;
    Script::Click(ScreenMaxX - 500, 240);
    Script::PressKeys("12\x19" "3,1\r");
    Script::PressKey(Key::F1);
    CHECK(RunLayerWindow(MarkLayers | WithLayerOrder, flags));
    CHECK(Script::Done());
    CHECK(GetParam(ExportSettingsBlock).LayerOrder == "3,1");
}
