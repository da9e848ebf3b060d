#include "store/layer_choice.h"

#include "documents/new_drawing.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "services/vector_arrays.h"
#include "store/screen.h"
#include "store/tool_table.h"
#include "store/vectors.h"
#include "ui/main_window.h"
#include "ui/widgets/status_message.h"
#include "ui/world_view.h"

namespace {

void Draw(int layer)
{
    AppendVectorFile(LayerFileName(layer), TVectorArray{Start(float(layer), 0), P(float(layer), 9)});
    CountAllLayers();
}

}  // namespace

TEST_CASE_FIXTURE(TEmptyDrawing, "a click in the layer bar takes the selection to that layer")
{
    Draw(0);
    SelectWholeCurrentLayer();
    const auto clickRow = [](int row) { MouseX = 1110, MouseY = 100 + row * 20 + 5; SelectLayerInBar(); };
    ShowLeftMessages();
    clickRow(3);
    CHECK(CurrentLayer == 3);
    CHECK(ShowLeftMessages());                                         // the user is told, as nothing else shows it
    clickRow(16);
    CHECK(CurrentLayer == 3);
    RecoverSelection();                                                // as after a crash
    CHECK(VectorRecordCount("Layer3.TMP") == 2);
    CreateEmptyFile("Layer3.TMP");
    CHECK(RestoreUndoSnapshot(false));
    CHECK(CurrentLayer == 0);
}

TEST_CASE_FIXTURE(TEmptyDrawing, "choosing another layer returns the selection to the old one")
{
    Draw(0);
    SelectWholeCurrentLayer();
    LayerWindowProc = [](int, TLayerFlags&) { CurrentLayer = 5; return true; };
    ChooseLayers(true);
    CHECK(CurrentLayer == 5);
    CHECK(VectorRecordCount("Layer0.TMP") == 2);
    CHECK_FALSE(SelectionActive);
    LayerWindowProc = nullptr;
}

TEST_CASE_FIXTURE(TEmptyDrawing, "chosen layers are emptied, and come back")
{
    for (int layer = 0; layer < 4; layer++) Draw(layer);
    LayerWindowProc = [](int, TLayerFlags& marked) { marked[1] = marked[3] = 1; return true; };
    DeleteChosenLayers();
    CHECK(TotalLayerRecords() == 4);
    CHECK(LayerRecordCounts[1] == 0);
    CHECK(RestoreUndoSnapshot(false));
    CHECK(TotalLayerRecords() == 8);
    LayerWindowProc = nullptr;
}

TEST_CASE_FIXTURE(TEmptyDrawing, "a new drawing is empty; tools go along only when the settings want it")
{
    Draw(2);
    TakeUndoSnapshot();
    for (const auto* name : {"RO1.TMR", "PLayer3.TMP", "RELAR1.TMR", "JOBCAMEdQDat1.TMP"}) CreateEmptyFile(name);
    WriteVectorFile("WLayer3.TMP", TVectorArray{P(1, 1)});
    constexpr float depth = 7;
    auto tools = GetParam(ToolTableBlock);
    tools[0].FEt = depth;
    PutParam(ToolTableBlock, tools);
    auto settings = GetParam(GeneralBlock);
    settings.ToolsWithDrawing = 0;
    PutParam(GeneralBlock, settings);
    PutParam(DrawingNameBlock, "a.SLD");

    ResetWorkFiles(WorkTools);
    CHECK(+GetParam(ToolTableBlock)[0].FEt == depth);
    ResetWorkFiles(WorkEverything);
    CHECK(+GetParam(ToolTableBlock)[0].FEt == depth);
    CHECK(GetParam(DrawingNameBlock).empty());
    CHECK_FALSE(CheckDrawingContent().layers);
    for (const auto* name : {"RO1.TMR", "PLayer3.TMP", "RELAR1.TMR", "JOBCAMEdQDat1.TMP"}) CHECK_FALSE(FileThere(name));
    settings.ToolsWithDrawing = 1;
    PutParam(GeneralBlock, settings);
    ResetWorkFiles(WorkTools);
    CHECK(+GetParam(ToolTableBlock)[0].FEt != depth);
}

TEST_CASE_FIXTURE(TEmptyDrawing, "contours are filled line by line, but not their holes")
{
    const TVectorArray frame{Start(50, 50), P(150, 50), P(150, 150), P(50, 150), P(50, 50), Start(80, 80), P(120, 80), P(120, 120), P(80, 120), P(80, 80)};
    FillContoursByScanLines(frame, 4, 0.1f);
    const auto color = [](float x, float y) { return PixelColorIndex(WorldToScreenX(x), WorldToScreenY(y)); };
    CHECK(color(60, 100) == 4);
    CHECK(color(100, 60) == 4);
    CHECK(color(140, 140) == 4);
    CHECK(color(103, 103) != 4);
    CHECK(color(40, 103) != 4);
}
