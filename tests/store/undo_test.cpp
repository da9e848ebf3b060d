#include "services/current_command.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "store/redraw.h"
#include "store/text_store.h"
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
    for (int i = 0; i < 17; i++) CHECK(RestoreUndoSnapshot(true));
    CHECK(Drawing() == last);
    for (int i = 0; i < 2; i++) CHECK(RestoreUndoSnapshot(false));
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

TEST_CASE_FIXTURE(TEmptyDrawing, "a step is undone where it is seen: drawing, relief or both")
{
    enum { Drawn = 1, Formed = 2 };
    const auto relief = [] { return ReadWholeFile(ReliefFileName); };
    const auto change = [&](int what, float x) {
        const TOneUndoStep step;
        TakeUndoSnapshot();
        TakeUndoSnapshot(UndoReliefFile);
        if (what & Drawn) Draw(0, x);
        if (what & Formed) WriteWholeFile(ReliefFileName, "relief " + std::to_string(int(x)));
    };
    const auto cannot = [](bool redo) {       // says what it was, and where it can be undone
        Script::PressKeys("\r");
        CHECK_FALSE(RestoreUndoSnapshot(redo));
        CHECK(Script::Done());
    };
    WriteWholeFile(ReliefFileName, "relief 0");
    change(Drawn | Formed, 1);
    const auto one = Drawing();
    change(Drawn, 2);
    const auto two = Drawing();
    change(Formed, 3);

    SUBCASE("the drawing doesn't touch a relief that was formed later")
    {
        CHECK(RestoreUndoSnapshot(false));
        CHECK(Drawing() == one);
        CHECK(relief() == "relief 3");
        cannot(false);                        // the first step needs the relief as it was then
        change(Drawn, 4);
        ActiveModule = ModuleReliefWizard;
        CHECK(RestoreUndoSnapshot(false));
        CHECK(relief() == "relief 1");
        ActiveModule = ModuleMain;
        CHECK(RestoreUndoSnapshot(false));
        CHECK(Drawing() == one);
        CHECK(RestoreUndoSnapshot(false));
        CHECK(relief() == "relief 0");
        CHECK(Drawing() == "|||-");
    }
    SUBCASE("what is drawn next doesn't end the relief's way forward")
    {
        ActiveModule = ModuleReliefEditor;
        CHECK(RestoreUndoSnapshot(false));
        CHECK(relief() == "relief 1");
        cannot(false);                        // another layer isn't seen there
        CHECK(Drawing() == two);
        ActiveModule = ModuleMain;
        change(Drawn, 5);
        cannot(true);
        ActiveModule = ModuleReliefEditor;
        CHECK(RestoreUndoSnapshot(true));
        CHECK(relief() == "relief 3");
    }
    ActiveModule = ModuleMain;
}

TEST_CASE_FIXTURE(TEmptyDrawing, "text editors take back no step that would bring a selection")
{
    Draw(0, 1);
    TakeElementFromFile("Layer0.TMP", {0, 1, 1}, TakeCuts);
    TakeUndoSnapshot();
    TransformFilePoints("VekAR1.TMP", {MovePoints, 50});
    EndUndoStep();
    ReturnSelectionToLayer();
    ActiveModule = ModuleTexts;
    Script::PressKeys("\r");
    CHECK_FALSE(RestoreUndoSnapshot(false));
    ActiveModule = ModuleMain;
    CHECK(RestoreUndoSnapshot(false));
    CHECK(Drawing() == "|||11(1 0) 10(1 1)");
}

TEST_CASE_FIXTURE(TEmptyDrawing, "undo brings texts back as they were, but keeps the file note, text settings and the layer count")
{
    TTextLineRecord line;
    line.text = "Nr \b041";
    WriteTextLine(1, line);
    Draw(25, 1);
    TakeUndoSnapshot(UndoTexts);
    line.height = 99;
    WriteTextLine(1, line);
    CreateEmptyFile("Layer25.TMP");
    EndUndoStep();

    auto header = ReadTextStoreHeader();
    header.note[0] = "Kunde 4711";
    header.wordSpace = 3;
    WriteTextStoreHeader(header);
    line.text = "Nr \b042";                   // counted on by an output
    WriteTextLine(1, line);
    const int layers = std::exchange(HighestLayer, 15);

    CHECK(RestoreUndoSnapshot(false));
    CHECK(ReadTextStoreHeader().note[0] == "Kunde 4711");
    CHECK(+ReadTextStoreHeader().wordSpace == 3);
    CHECK(ReadTextLine(1).text == "Nr \b041");
    CHECK(+ReadTextLine(1).height != 99);
    CHECK(HighestLayer == 25);                // the contour is seen, saved and cut
    CHECK(RestoreUndoSnapshot(true));
    CHECK(ReadTextLine(1).text == "Nr \b042");
    CHECK(+ReadTextLine(1).height == 99);
    HighestLayer = layers;
}

TEST_CASE_FIXTURE(TEmptyDrawing, "a selection can come back to a layer that was taken away")
{
    const int layers = std::exchange(HighestLayer, 25);
    Draw(25, 1);
    CurrentLayer = 25;
    TakeElementFromFile("Layer25.TMP", {0, 1, 1}, TakeCuts);
    TakeUndoSnapshot();
    ClearSelection();
    DeleteFileIfThere("Layer25.TMP");
    HighestLayer = 15;
    CurrentLayer = 0;
    CHECK(RestoreUndoSnapshot(false));
    CHECK(HighestLayer == 25);
    CHECK(FileThere("Layer25.TMP"));
    ReturnSelectionToLayer();
    CHECK(VectorRecordCount("Layer25.TMP") == 2);
    HighestLayer = layers;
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
