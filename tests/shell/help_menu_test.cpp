#include "screen/apply_settings.h"
#include "services/drawing_state.h"
#include "services/vector_arrays.h"
#include "services/whole_files.h"
#include "shell/help_menu.h"

#include "screen/language.h"
#include "services/file_handles.h"
#include "services/parameter_store.h"
#include "store/layer_files.h"
#include "support/main_screen.h"
#include "support/menus.h"
#include "ui/soft_cursor.h"

namespace {

void Choose(int entry)                                 // and leave the menu, which comes again
{
    CursorX = 300, CursorY = 300;
    ChooseEntry(entry);
}
void Leave()
{
    for (int turn = 0; turn < 3; turn++) Script::Call([] {});
    Script::Click(900, 700, MouseButton::Right);
    ProgramHelpMenu();
    CHECK(Script::Done());
}
TGeneralSettings General() { return GetParam(GeneralBlock); }

}  // namespace

TEST_CASE("the help menu switches the start dialog, and resets all settings but the language")
{
    const TMainScreen screen;
    Choose(1);
    Leave();
    CHECK((General().StartOptions & StartDialogOn) == 0);

    auto changed = General();
    changed.LanguageNumber = 2;
    changed.StrokeWidth = 7;
    PutParam(GeneralBlock, changed);
    CreateEmptyFile("HS07.TMP");
    Choose(2);
    Script::PressButton("Ja");
    Leave();
    CHECK(+General().LanguageNumber == 2);
    CHECK(+General().StrokeWidth == TGeneralSettings{}.StrokeWidth);
    CHECK((General().StartOptions & StartDialogOn) != 0);

    PutParam(GeneralBlock, TGeneralSettings{});                   // boxes speak German again
    ApplyLanguageNumber();
}

TEST_CASE("a reset keeps the layers that hold work, and the old settings in the file before")
{
    const TMainScreen screen;
    ApplySettingsProc = ApplyParamSettings;
    auto view = GetParam(ViewBlock);
    view.NumberOfLayers = 51;
    PutParam(ViewBlock, view);
    ApplyParamSettings();
    WriteVectorFile(LayerFileName(40), TVectorArray{{KindContour, 1, 1, 0}, {KindPoint, 9, 9, 0}});
    CurrentLayer = 45;
    Choose(2);
    Script::PressButton("Ja");
    Leave();
    CHECK(HighestLayer == 40);
    CHECK(CurrentLayer == 0);

    KeepParams();
    REQUIRE(SaveParamFile());
    CopyFileBytes("VoxaAlt.PAR", "Voxa.PAR");
    OpenParameterStore();
    CHECK(HighestLayer == 50);
}
