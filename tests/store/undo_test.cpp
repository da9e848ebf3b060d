#include "services/current_command.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "store/redraw.h"
#include "store/undo.h"

#include "services/vector_arrays.h"
#include "store/screen.h"
#include "store/vectors.h"

namespace {

void Draw(int layer, float x)
{
    AppendVectorFile(LayerFileName(layer), TVectorArray{Start(x, 0), P(x, 1)});
}

std::string Drawing()
{
    std::string text;
    for (int layer = 0; layer < 3; layer++) text += Text(ReadVectors(LayerFileName(layer)).value_or(TVectorArray{})) + "|";
    return text + (SelectionActive ? Text(ReadVectorFile("VekAR1.TMP")) : "-");
}

}  // namespace

TEST_CASE_FIXTURE(TEmptyDrawing, "undo goes back step by step, redo forward, a new change ends the way forward")
{
    std::vector<std::string> states;
    for (int i = 0; i < 20; i++) {
        states.push_back(Drawing());
        TakeUndoSnapshot();
        Draw(0, float(i));
    }
    const auto last = Drawing();
    for (int i = 0; i < 17; i++) {
        CHECK(RestoreUndoSnapshot(false));
        CHECK(Drawing() == states[size_t(19 - i)]);
    }
    for (int i = 0; i < 16; i++) CHECK(RestoreUndoSnapshot(true));
    CHECK(Drawing() == states[19]);           // sixteen steps forward are kept
    CHECK(RestoreUndoSnapshot(false));
    TakeUndoSnapshot();                       // a command that is cancelled
    CHECK(RestoreUndoSnapshot(true));
    CHECK(RestoreUndoSnapshot(false));
    TakeUndoSnapshot();
    Draw(0, 99);
    Script::PressKeys("\r");                  // nothing to redo, says a box
    CHECK_FALSE(RestoreUndoSnapshot(true));
}

TEST_CASE_FIXTURE(TEmptyDrawing, "undo and redo never lose or double selected elements")
{
    Draw(0, 1);
    Draw(0, 2);
    Draw(1, 7);
    std::vector<std::string> states;
    const auto step = [&] { states.push_back(Drawing()); TakeUndoSnapshot(); };

    step();
    TakeElementFromFile("Layer0.TMP", {0, 2, 1}, TakeCuts);
    step();
    TransformFilePoints("VekAR1.TMP", {MovePoints, 50});
    step();
    CurrentLayer = 1;                         // a click in the layer bar takes the selection along
    SetSelectionActive(true);
    step();
    CreateEmptyFile("Layer1.TMP");
    states.push_back(Drawing());

    for (size_t i = states.size() - 1; i-- > 0;) {
        CHECK(RestoreUndoSnapshot(false));
        CHECK(Drawing() == states[i]);
    }
    CHECK(CurrentLayer == 0);
    for (size_t i = 1; i < states.size(); i++) {
        CHECK(RestoreUndoSnapshot(true));
        CHECK(Drawing() == states[i]);
    }
    CHECK(CurrentLayer == 1);
}

TEST_CASE_FIXTURE(TEmptyDrawing, "undo passes over commands that were cancelled")
{
    Draw(0, 1);
    const auto before = Drawing();
    TakeUndoSnapshot(UndoTexts | UndoPlate);
    Draw(0, 2);
    TakeUndoSnapshot(UndoTexts | UndoPlate);
    TakeUndoSnapshot();
    CHECK(RestoreUndoSnapshot(false));
    CHECK(Drawing() == before);
}

TEST_CASE_FIXTURE(TEmptyDrawing, "elements selected since then go back to their layer")
{
    Draw(0, 1);
    Draw(2, 9);
    TakeUndoSnapshot();
    Draw(0, 3);
    CurrentLayer = 2;
    TakeElementFromFile("Layer2.TMP", {0, 9, 1}, TakeCuts);
    const auto selected = Drawing();
    CHECK(RestoreUndoSnapshot(false));
    CHECK(Drawing() == "11(1 0) 10(1 1)||11(9 0) 10(9 1)|-");
    CHECK(RestoreUndoSnapshot(true));
    CHECK(Drawing() == selected);
    CHECK(CurrentLayer == 2);
}

TEST_CASE_FIXTURE(TEmptyDrawing, "an import that added layers is undone with them, and so is a new plate")
{
    const int layers = HighestLayer;
    const auto plate = PlateExtents;
    TakeUndoSnapshot(UndoPlate);
    HighestLayer = layers + 5;
    Draw(layers + 3, 1);
    PlateExtents.max.x = 777;
    StoreExtentsInParams();
    CHECK(RestoreUndoSnapshot(false));
    CHECK(+GetParam(ViewBlock).Plate.max.x == +plate.max.x);      // for the start after a crash
    CHECK(TotalLayerRecords() == 0);
    CHECK(+PlateExtents.max.x == +plate.max.x);
    CHECK(RestoreUndoSnapshot(true));
    CHECK(LayerRecordCounts[size_t(layers + 3)] == 2);
    CHECK(+PlateExtents.max.x == 777);
    HighestLayer = layers;
    PlateExtents = plate;
}

TEST_CASE_FIXTURE(TEmptyDrawing, "relief and drawing go back together, step by step")
{
    const auto state = [] { return ReadWholeFile(ReliefFileName) + Drawing(); };
    std::vector<std::string> states;
    const auto change = [&](const char* relief, float x) {
        states.push_back(state());
        const TOneUndoStep step;
        TakeUndoSnapshot();
        if (x > 0) Draw(0, x);
        TakeUndoSnapshot(UndoReliefFile);
        WriteWholeFile(ReliefFileName, relief);
    };
    WriteWholeFile(ReliefFileName, "first");
    change("second", 0);
    change("third", 1);
    change("third", 2);
    states.push_back(state());
    for (size_t i = states.size() - 1; i-- > 0;) {
        CHECK(RestoreUndoSnapshot(false));
        CHECK(state() == states[i]);
    }
    for (size_t i = 1; i < states.size(); i++) {
        CHECK(RestoreUndoSnapshot(true));
        CHECK(state() == states[i]);
    }
}

TEST_CASE_FIXTURE(TEmptyDrawing, "the relief editor takes back only what was done there")
{
    Draw(0, 1);
    TakeUndoSnapshot();
    Draw(0, 2);
    const auto drawn = Drawing();
    ActiveModule = ModuleReliefEditor;
    TakeUndoSnapshot(UndoReliefFile);
    WriteWholeFile(ReliefFileName, "relief");
    CHECK(RestoreUndoSnapshot(false));
    Script::PressKeys("\r");                  // says where the last change was
    CHECK_FALSE(RestoreUndoSnapshot(false));
    CHECK(Drawing() == drawn);
    ActiveModule = ModuleMain;
    CHECK(RestoreUndoSnapshot(false));
}

TEST_CASE_FIXTURE(TEmptyDrawing, "a command that asks for more memory than there is leaves the drawing as it was")
{
    Draw(0, 1);
    TakeUndoSnapshot();
    Draw(0, 2);
    const auto before = Drawing();
    enum { Nothing, Changed, ChangedAndUndone };
    for (const int done : {Nothing, Changed, ChangedAndUndone}) {
        Script::PressButton("OK");
        CHECK_FALSE(RunWithinMemory([=] {
            TakeUndoSnapshot();
            CurrentLayer = 1;
            if (done != Nothing) Draw(0, 3);
            if (done == ChangedAndUndone) RestoreUndoSnapshot(false);
            throw std::bad_alloc();
        }));
        CHECK(Script::Done());
        CHECK(Drawing() == before);
        CHECK(CurrentLayer == 0);
    }
    CHECK(RestoreUndoSnapshot(false));        // the step before
    CHECK(Drawing() != before);
}
