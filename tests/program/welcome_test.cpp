// What a user can begin with at the start of the program.
#include "program/user.h"
#include "services/parameter_store.h"
#include "services/vector_arrays.h"
#include "shell/welcome.h"
#include "store/layer_files.h"

namespace {

struct TGuest : TProgramUser {                 // sees the dialog again, with a drawing of the last run
    TGuest()
    {
        auto settings = GetParam(GeneralBlock);
        settings.StartOptions |= StartDialogOn;
        PutParam(GeneralBlock, settings);
        WriteVectorFile("Layer0.TMP", TVectorArray{{KindContour, 1, 2, 0}, {KindPoint, 3, 4, 0}});
        CountAllLayers();
    }
    void begin(int row) const
    {
        for (int i = 0; i < row; i++) Script::PressKey(Key::Down);
        Script::PressKeys("\r");
    }
};

}  // namespace

TEST_CASE_FIXTURE(TGuest, "the start dialog goes on with the last drawing, and stays away when it is told to")
{
    begin(3);
    RunStartDialog();
    CHECK(TotalLayerRecords() == 2);
    begin(6);
    RunStartDialog();
    RunStartDialog();
    CHECK(Script::Done());
}

TEST_CASE_FIXTURE(TGuest, "a new drawing only takes the old one's place when that was saved or isn't wanted")
{
    begin(1);
    Script::PressKeys("\x1B");
    RunStartDialog();
    CHECK(TotalLayerRecords() == 2);

    begin(1);
    Script::PressButton("Ja");                 // saved, but the file dialog is left without a name: the question comes again
    Script::PressButton("Abbruch");
    Script::PressKeys("\x1B");
    RunStartDialog();
    CHECK(TotalLayerRecords() == 2);

    begin(1);
    Script::PressButton("Nein");
    Script::PressKeys("\x1B");                 // the size of the new plate
    RunStartDialog();
    CHECK(TotalLayerRecords() == 0);
    CHECK(Script::Done());
}
