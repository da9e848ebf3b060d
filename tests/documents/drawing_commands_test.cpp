#include <array>

#include "documents/drawing_file.h"
#include "documents/new_drawing.h"
#include "documents/save_or_discard.h"
#include "pictures/scan_raster.h"
#include "services/parameter_store.h"
#include "services/vector_arrays.h"
#include "store/drawing_texts.h"
#include "store/layer_choice.h"
#include "store/screen.h"
#include "store/text_store.h"
#include "store/vectors.h"
#include "support/menus.h"
#include "text/text_objects.h"
#include "ui/main_window.h"

namespace {

struct TCommandsTest : TEmptyDrawing {
    TCommandsTest()
    {
        ConnectDrawingTexts();
        ResetTextStore();
        PutParam(DrawingFolderBlock, TText<255>(DataFolder));
        PutParam(DrawingNameBlock, TText<255>(""));
        PutParam(RecentBlock, std::array<TText<255>, 10>{});
        Draw();
    }
    ~TCommandsTest() { DrawingTexts = {}; }
    static void Draw()
    {
        WriteVectorFile("Layer0.TMP", TVectorArray{Start(1, 1), P(50, 60)});
        CountAllLayers();
    }
};

}  // namespace

TEST_CASE_FIXTURE(TCommandsTest, "a drawing is saved under a name, then without a question, and opened again")
{
    SelectWholeCurrentLayer();                             // what is selected belongs to the drawing
    Script::PressKeys("Plan\r");
    CHECK(SaveDrawing(false));
    CHECK(CurrentDrawingName() == DataFolder + "Plan.SLD");
    CHECK(SaveDrawing(false));

    Script::PressButton("Nein");                           // it needn't be saved once more
    Script::PressKeys("Plan.SLD\r");
    ResetWorkFiles(WorkEverything);
    Draw();
    AppendVectorFile("Layer0.TMP", TVectorArray{Start(7, 7)});
    OpenDrawingCommand();
    CHECK(Text(ReadVectorFile("Layer0.TMP")) == "11(1 1) 10(50 60)");
    CHECK(CurrentDrawingName() == DataFolder + "Plan.SLD");
}

TEST_CASE_FIXTURE(TCommandsTest, "after an opened drawing was emptied, the next one doesn't get its name")
{
    REQUIRE(WriteSldFile("Theirs.SLD"));
    REQUIRE(LoadDrawingFile("Theirs.SLD"));
    EmptyLayer(0);
    CHECK(QuerySaveOrDiscard(DiscardAllButRelief, 0) == QueryDiscarded);
    CHECK(CurrentDrawingName().empty());
}

TEST_CASE_FIXTURE(TCommandsTest, "parked elements go with the drawing, not with the relief")
{
    SelectWholeCurrentLayer();
    ParkSelection();
    ResetWorkFiles(WorkRelief);
    CHECK(Text(WholeLayer(0)) == "11(1 1) 10(50 60)");
    ResetWorkFiles(WorkEverything & ~WorkRelief);
    RestoreParkedSelection();
    CHECK(WholeLayer(0).empty());
}

TEST_CASE_FIXTURE(TCommandsTest, "a scanned picture stays when another drawing begins, with its resolution")
{
    REQUIRE(StoreScanRaster(TBitRaster(16, 8)));
    auto settings = LoadScanSettings();
    settings.ScanResolution = 600;
    SaveScanSettings(settings);
    REQUIRE(WriteSldFile("Next.SLD"));
    REQUIRE(LoadDrawingFile("Next.SLD"));
    CHECK((ReadScanRaster().Width() == 16 && LoadScanSettings().ScanResolution == 600));
    CHECK(QuerySaveOrDiscard(DiscardAllButRelief, 0) == QueryDiscarded);
    CHECK(ReadVectorFile("Layer0.TMP").empty());
    CHECK((ReadScanRaster().Width() == 16 && LoadScanSettings().ScanResolution == 600));
}

TEST_CASE_FIXTURE(TCommandsTest, "a drawing that isn't saved after all stays")
{
    Script::PressButton("Ja");
    Script::PressKeys("\x1B");                             // no name, so the question comes again
    Script::PressKeys("\x1B");                             // no answer
    CHECK_FALSE(OfferSaveDrawing());
    Script::PressKeys("\x1B");
    OpenDrawingCommand();                                  // asks for no file to open
    CHECK(Text(ReadVectorFile("Layer0.TMP")) == "11(1 1) 10(50 60)");
    CHECK(Script::Done());
}

TEST_CASE_FIXTURE(TCommandsTest, "a relief goes with the drawing only after a question of its own")
{
    CreateEmptyFile("Layer0.TMP");
    CountAllLayers();
    REQUIRE(WriteWholeFile(ReliefFileName, std::string(500, 'r')));
    Script::PressButton("Nein");
    CHECK(OfferSaveDrawing());
    CHECK(Script::Done());
}

TEST_CASE_FIXTURE(TCommandsTest, "the drawings used last are offered again, the newest first")
{
    for (int i = 0; i < 12; i++) {
        const auto name = DataFolder + "D" + std::to_string(i) + ".SLD";
        REQUIRE(WriteSldFile(name));
        REQUIRE(LoadDrawingFile(name));
    }
    REQUIRE(LoadDrawingFile(DataFolder + "D5.SLD"));
    std::string names;
    for (const auto& name : GetParam(RecentBlock)) names += FileBaseName(name) + ' ';
    CHECK(names == "D5 D11 D10 D9 D8 D7 D6 D4 D3 D2 ");

    DeleteFileIfThere(DataFolder + "D11.SLD");
    ChooseEntry(2);
    Script::PressButton("OK");                             // it isn't there any more
    RecentDrawingsMenu();
    CHECK(CurrentDrawingName() == DataFolder + "D5.SLD");
    ChooseEntry(3);
    Script::PressButton("Nein");
    RecentDrawingsMenu();
    CHECK(CurrentDrawingName() == DataFolder + "D10.SLD");
}
