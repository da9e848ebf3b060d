#include <doctest/doctest.h>

#include "documents/drawing_file.h"
#include "documents/save_or_discard.h"
#include "post/dialects.h"
#include "services/file_handles.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/whole_files.h"
#include "services/work_file_names.h"
#include "shell/edit_menu.h"
#include "store/layer_files.h"
#include "store/path_header.h"
#include "store/selection.h"
#include "store/text_store.h"
#include "store/tool_table.h"
#include "store/vectors.h"
#include "support/main_screen.h"
#include "support/menus.h"
#include "tools/operation_list.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/popup_menu.h"
#include "ui/work_area.h"

namespace {

const TVectorArray Square{{KindContour, 10, 10, 0}, {KindPoint, 50, 10, 0}, {KindPoint, 50, 50, 0}, {KindPoint, 10, 50, 0}, {KindPoint, 10, 10, 0}};

struct TScreenWithSquare : TMainScreen {
    TScreenWithSquare()
    {
        LoadColorScheme();
        REQUIRE(WriteVectorFile("Layer0.TMP", Square));
        CountAllLayers();
    }
};
bool SquareIsThere() { return ReadVectorFile("Layer0.TMP").size() == Square.size(); }

}  // namespace

TEST_CASE("work is discarded only after a clear answer")
{
    const TScreenWithSquare screen;
    SUBCASE("the question at the exit")
    {
        Script::PressKeys("\x1B");                             // that is no answer
        CHECK(QuerySaveOrDiscard(DiscardAtExit, QueryShortForm) == QueryCancelled);
        CHECK(SquareIsThere());
        Script::PressButton("Nein");
        CHECK(QuerySaveOrDiscard(DiscardAtExit, QueryShortForm) == QueryDiscarded);
        CHECK_FALSE(SquareIsThere());
    }
    SUBCASE("saving, but no file chosen: the question comes again")
    {
        Script::PressButton("Ja");
        Script::PressButton("Abbruch");
        Script::PressKeys("\x1B");
        CHECK(QuerySaveOrDiscard(DiscardAtExit, QueryShortForm) == QueryCancelled);
        CHECK(SquareIsThere());
    }
    SUBCASE("the drawing is saved, but no file chosen for the relief: that one is asked about again")
    {
        REQUIRE(WriteWholeFile(ReliefFileName, std::string(500, 'r')));
        Script::PressButton("Ja");
        Script::PressKeys("Saved\r");
        Script::PressKeys("\x1B");
        Script::PressKeys("\x1B");
        CHECK(QuerySaveOrDiscard(DiscardAtExit, QueryShortForm) == QueryCancelled);
        CHECK(DrawingIsInFile());
        CHECK(SquareIsThere());
    }
    SUBCASE("nothing to lose, but the last job's plate and layers; the cylinder stays")
    {
        CreateEmptyFile("Layer0.TMP");
        PlateExtents = {{0, -1, -2}, {0, 9, 8}};
        auto layers = GetParam(OutputLayersBlock);
        layers[3] = LayerActive[3] = 0;
        PutParam(OutputLayersBlock, layers);
        auto program = ReadDinIsoSettings();
        program.CylinderDiameter = 40;
        StoreDinIsoSettings(program);
        Script::PressKeys("30\r20\r");                         // width and height
        Script::PressKey(Key::F1);
        CHECK(QuerySaveOrDiscard(DiscardAllButRelief, QueryOpensPlate) == QueryDiscarded);
        CHECK(Text(TVectorArray{{0, PlateExtents.min.x, PlateExtents.min.y}, {0, PlateExtents.max.x, PlateExtents.max.y}}) == "0(0 0) 0(30 20)");
        CHECK(std::ranges::count(GetParam(OutputLayersBlock), 1) == LayerCount);
        CHECK(LayerActive[3] == 1);
        CHECK(ReadDinIsoSettings().CylinderDiameter == 40);
    }
    CHECK(Script::Done());
}

TEST_CASE("nobody is asked about a drawing that is in its file as it stands")
{
    const TScreenWithSquare screen;
    CopyFileBytes(ProgramFolder + "G1500010.HZE", "G1500010.HZE");
    TVectorArray path;
    const size_t start = StartPathHeader(path, 1, ReadToolRecord(3), 2);
    path.insert(path.end(), Square.begin(), Square.end());
    FinishPathHeader(path, start);
    LinkPathToOperation(path, start, RecordCamOperation(OperationMadeOnce, Square, "", path));
    WriteVectorFile("Layer3.TMP", path);
    CountAllLayers();
    Script::PressKeys("Saved\r");
    REQUIRE(SaveDrawing(true));
    constexpr struct { const char* what; void (*change)(); } changes[] = {
        {"a text", [] { auto line = DefaultTextLine(); line.text = "Huber"; WriteTextLine(1, line); }},
        {"a tool", [] { auto tool = ReadToolRecord(3); tool.WSt = 4; StoreToolRecord(3, tool); }},
        {"the plate", [] { PlateExtents.max.x += 10; }},
        {"the layers that go out", [] { auto layers = GetParam(OutputLayersBlock); layers[3] = 0; PutParam(OutputLayersBlock, layers); }},
        {"another drawing under its name", [] { WriteWholeFile(CurrentDrawingName(), "another"); }},
        {"a file that is gone", [] { DeleteFileIfThere(CurrentDrawingName()); }},
    };
    for (const auto& [what, change] : changes) {
        INFO(what);
        CHECK(DrawingIsInFile());
        change();
        CHECK_FALSE(DrawingIsInFile());
        REQUIRE(SaveDrawing(false));
    }
    const auto name = CurrentDrawingName();
    CHECK(QuerySaveOrDiscard(DiscardAtExit, QueryShortForm) == QueryDiscarded);
    CHECK(SquareIsThere());                                // for the next start
    LayerActive[3] = 0;
    CHECK(QuerySaveOrDiscard(DiscardAllButRelief, 0) == QueryDiscarded);
    CHECK_FALSE(SquareIsThere());
    CHECK(LayerActive[3] == 1);
    REQUIRE(LoadDrawingFile(name));
    CHECK(DrawingIsInFile());
    CHECK(Script::Done());
}

TEST_CASE("numbered texts fill their field or come without blanks")
{
    CHECK(GetProgramText(100) == "Ja");
    CHECK(GetProgramText(100, 5) == "Ja   ");
    CHECK(GetProgramText(9999, 3) == "   ");                   // the file has no such line
    CHECK(GetProgramText(14) == "Höhe"_t);
    CHECK(UpperCaseGerman("Größe äé"_t) == "GR\x99\xE1\x45 \x8E\xE9");
}

TEST_CASE("the menu of a right click groups, cuts and pastes the selection")
{
    const TScreenWithSquare screen;
    const auto choose = [](int entry) {
        Script::Call([=] { MouseX = MouseY = 0; });
        ChooseEntry(entry);
        return RunEditPopupMenu();
    };
    CursorX = 400;
    CursorY = 300;
    choose(1);                                                 // everything on the layer
    CHECK(SelectionActive);
    CHECK(SelectionGroupState("VekAR1.TMP") == NoGroup);
    choose(8);
    CHECK_FALSE(SelectionActive);
    choose(10);
    CHECK(VectorRecordCount("VekAR1.TMP") == int(Square.size()));
}
