#include "relief/relief_settings.h"
#include "reliefobjects/objects.h"
#include "services/parameter_store.h"
#include "services/whole_files.h"
#include "store/path_header.h"
#include "store/screen.h"
#include "store/undo.h"

namespace {

enum TLineRow { BaseHeightRow = 4, ModeRow, PreviewRow, AcceptRow };

const TVectorArray Straight{Start(10, 10), P(30, 10)};

struct TDialogUser : TObjectUser {
    TDialogUser() { WriteProfile("ROOF.PLI", {Start(0, 2), P(4, 0)}); }
    static void setBaseHeight(const std::string& height)
    {
        ChooseEntry(BaseHeightRow);
        type(height);
    }
};

}  // namespace

TEST_CASE_FIXTURE(TDialogUser, "a cancelled dialog leaves relief, pool, objects and project as they were")
{
    REQUIRE(CreateFilledRelief(TestHeader(), 3000));
    const auto before = ReadWholeFile(ReliefFileName);
    pool(Straight);
    ChooseEntry(PreviewRow);
    Script::Call([] { CheckHeights(relief(), {{20, 10, 1}, {20, 20, 0}}); });     // the object alone
    ChooseEntry(PreviewRow);
    cancel();
    run(NewLine);

    CHECK(ReadWholeFile(ReliefFileName) == before);
    CHECK(pool() == Text(Straight));
    CHECK(objects() == "");
    CHECK(ReadAllObjectProperties().empty());
    CHECK(!FileThere(ProjectFolder() + "LINE0001.PLI"));
}

TEST_CASE_FIXTURE(TDialogUser, "a preview shows what the object makes of a level plate")
{
    store("STRECK \"ROOF.PLI\" 1 1 -1 0", Straight);      // the higher of relief and object, whose edges lie below the relief
    clickAt(20, 10);
    ChooseEntry(PreviewRow);
    Script::Call([] { CheckHeights(relief(), {{20, 10, 1}, {20, 13.5f, 0}}); });
    cancel();
    run(EditObject);
}

TEST_CASE_FIXTURE(TDialogUser, "what is accepted counts, not what was previewed")
{
    store("STRECK \"ROOF.PLI\" 1 4 0 0", Straight);
    clickAt(20, 10);
    setBaseHeight("5");
    ChooseEntry(PreviewRow);
    setBaseHeight("1");
    ChooseEntry(AcceptRow);
    run(EditObject);

    CHECK(ReadObjectProperties(1) == "STRECK \"ROOF.PLI\" 1 4 1 0");
    CHECK(objects() == "11(10 10 -1001) 10(30 10)");
    CheckHeights(relief(), {{20, 10, 3}});
}

TEST_CASE_FIXTURE(TDialogUser, "a cancelled dialog keeps the profile of a stored object")
{
    store("STRECK \"ROOF.PLI\" 1 4 0 0", Straight);
    clickAt(20, 10);
    setBaseHeight("5");
    cancel();
    run(EditObject);
    CHECK(ReadObjectProperties(1) == "STRECK \"ROOF.PLI\" 1 4 0 0");
    CHECK(FileThere(ProjectFolder() + "ROOF.PLI"));
}

TEST_CASE_FIXTURE(TDialogUser, "the user is told before a missing profile is replaced")
{
    store("STRECK \"GONE.PLI\" 1 4 0 0", Straight);
    clickAt(20, 10);
    acknowledge();
    ChooseEntry(AcceptRow);
    run(EditObject);
    CHECK(ReadObjectProperties(1) == "STRECK \"LINE0001.PLI\" 1 4 0 0");
}

TEST_CASE_FIXTURE(TDialogUser, "a profile that was shaped stays only when its object is accepted")
{
    constexpr int profileRow = 1;
    pool(Straight);
    ChooseEntry(profileRow);
    type("3");                                // its height
    Script::Click(ScreenMaxX - 40, WorkTop + 31);          // the tick
    SUBCASE("accepted")
    {
        ChooseEntry(AcceptRow);
        run(NewLine);
        CheckHeights(relief(), {{20, 10, 3}});
        CHECK(FindEntries(ProjectFolder() + "LINE*").size() == 1);
    }
    SUBCASE("cancelled")
    {
        cancel();
        run(NewLine);
        CHECK(FindEntries(ProjectFolder() + "LINE*").empty());
    }
}

TEST_CASE_FIXTURE(TDialogUser, "a file whose path would push values out of the line is copied into the project")
{
    const std::string folder(230, 'f');
    std::filesystem::create_directory(folder);
    std::filesystem::rename("PROJECT/ROOF.PLI", folder + "/ROOF.PLI");
    WriteProfile("ROOF.PLI", {Start(0, 9), P(1, 0)});      // another one of that name
    const auto object = LoadReliefObject(Straight, "STRECK \"" + DataFolder + folder + "\\ROOF.PLI\" 1 4 0.5 0");
    REQUIRE(object->Store());
    CHECK(ReadObjectProperties(1) == "STRECK \"ROOF-2.PLI\" 1 4 0.5 0");
    CheckHeights(relief(), {{20, 10, 2.5f}});
}

TEST_CASE_FIXTURE(TDialogUser, "an object takes contours out of their tool path, and dissolved it gives them back")
{
    TVectorArray layer;
    const size_t start = StartPathHeader(layer, 0, {.FEt = 1, .FrS = 1}, 50);
    layer.insert(layer.end(), {Start(10, 20), P(30, 20), Start(10, 25), P(30, 25)});
    FinishPathHeader(layer, start);
    WriteVectorFile(LayerFileName(0), layer);
    CurrentLayer = 0;
    CountAllLayers();
    RestoreParkedSelection();
    TakeElementsInBox(CurrentLayerFile(), {{KindBoxMin, 0, 15}, {KindBoxMax, 40, 22}}, 0);
    ParkSelection();
    ChooseEntry(AcceptRow);
    run(NewLine);
    CHECK(objects() != "");
    CHECK(pool() == "");

    clickAt(20, 20);
    Script::PressKey(Key::F1);
    run(DeleteObjects);
    const TBoxesAnswered boxes;
    RestoreParkedSelection();
    CHECK(ReturnSelectionToLayer());
    CHECK(Text(ReadVectorFile(LayerFileName(0))) == Text(layer));
}

TEST_CASE_FIXTURE(TDialogUser, "vectors that don't suit a kind go back to the pool")
{
    pool(Straight);
    acknowledge();
    run(NewSlope);
    CHECK(pool() == Text(Straight));
    CHECK(objects() == "");
}

TEST_CASE_FIXTURE(TDialogUser, "without the automatic pass a new object shapes the relief as it stands")
{
    auto settings = GetParam(NewReliefBlock);
    settings.AutoRecompute = 0;
    PutParam(NewReliefBlock, settings);
    REQUIRE(CreateFilledRelief(TestHeader(), 3000));
    pool(Straight);
    ChooseEntry(AcceptRow);
    run(NewLine);
    CheckHeights(relief(), {{20, 10, 4}, {20, 20, 3}});
}

TEST_CASE_FIXTURE(TDialogUser, "an object beside the relief is stored, and the user hears of it")
{
    pool({Start(80, 10), P(100, 10)});
    ChooseEntry(AcceptRow);
    acknowledge();
    run(NewLine);
    CHECK(objects() != "");
}

TEST_CASE_FIXTURE(TDialogUser, "undo takes a new object back into the pool, and redo makes it again")
{
    pool(Straight);
    ChooseEntry(AcceptRow);
    run(NewLine);
    RestoreUndoSnapshot(false);
    CHECK(pool() == Text(Straight));
    CHECK(objects() == "");
    CheckHeights(relief(), {{20, 10, 0}});
    RestoreUndoSnapshot(true);
    CHECK(pool() == "");
    CheckHeights(relief(), {{20, 10, 1}});
}
