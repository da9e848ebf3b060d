#include "screen/settings_menu.h"

#include "services/file_handles.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/layer_files.h"
#include "support/main_screen.h"
#include "ui/drawing.h"

namespace {

struct TSettingsUser : TMainScreen {                   // with the plain window of 1280 x 1024, where the panel lies in the middle
    TSettingsUser()
    {
        HighestLayer = 15;
        CurrentLayer = 0;
        for (int layer = 0; layer <= HighestLayer; layer++) CreateEmptyFile(LayerFileName(layer));
        CountAllLayers();
    }
    ~TSettingsUser()
    {
        HighestLayer = 15;
        CurrentLayer = 0;
        PutParam(ViewBlock, TViewSettings{});
        LoadColorScheme();
    }
    static void wait()
    {
        for (int turn = 0; turn < 5; turn++) Script::Call([] {});
    }
    static void openTab(int tab)
    {
        wait();
        Script::Click(400 + 93 * tab, 310);
        wait();
    }
    static void close()
    {
        wait();
        Script::Click(20, 900, MouseButton::Right);
        ColorSettingsMenu();
        CHECK(Script::Done());
    }
    static void layers(std::string_view count)         // typed and accepted
    {
        openTab(2);
        Script::PressKeys(count);
        Script::PressKey(Key::F1);
    }
};

}  // namespace

TEST_CASE_FIXTURE(TSettingsUser, "layers come and go, but none that holds something")
{
    layers("20");
    close();
    CHECK(HighestLayer == 19);
    CHECK(FileThere("Layer19.TMP"));

    WriteVectorFile("Layer17.TMP", TVectorArray{{KindContour, 1, 2, 0}, {KindPoint, 3, 4, 0}});
    layers("16");
    Script::PressButton("OK");                         // a message
    close();
    CHECK(HighestLayer == 19);
    CHECK(FileByteSize("Layer17.TMP") > 0);

    CreateEmptyFile("Layer17.TMP");
    CurrentLayer = 15;
    layers("16");
    close();
    CHECK(HighestLayer == 15);
    CHECK(CurrentLayer == 0);
    CHECK_FALSE(FileThere("Layer16.TMP"));
}

TEST_CASE_FIXTURE(TSettingsUser, "a click on another tab keeps what was changed, and Esc drops it")
{
    PlateExtents.max.x = 321;                          // not in the settings yet
    wait();
    Script::PressKeys("40");
    openTab(1);
    Script::PressKeys("\x1B");
    wait();
    openTab(0);
    Script::PressKeys("50\x1B");
    close();
    CHECK(+GetParam(ViewBlock).ArcResolution == 40);
    CHECK(+PlateExtents.max.x == 321);
    PlateExtents.max.x = 100;
}

TEST_CASE_FIXTURE(TSettingsUser, "a click on the small picture of a colour scheme puts it to use")
{
    openTab(5);
    Script::Click(365 + 3 + 137 + 60, 327 + 15 + 111 + 50);
    ColorSettingsMenu();
    CHECK(Script::Done());
    CHECK(+GetParam(ViewBlock).ColorSchemeNumber == 6);
    const auto shown = ColorScheme.Button;
    ApplyColorScheme(6);
    CHECK(ColorScheme.Button == shown);
}
