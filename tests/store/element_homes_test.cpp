#include "store/element_homes.h"

#include "documents/new_drawing.h"
#include "paths/shapes.h"
#include "services/vector_arrays.h"
#include "store/file_contents.h"
#include "store/path_header.h"
#include "store/screen.h"
#include "store/vectors.h"
#include "support/limits.h"
#include "tools/operation_list.h"
#include "ui/world_view.h"

namespace {

TVectorArray Elements(std::string_view names)                          // 'a' lies at x 1, 'b' at x 2
{
    TVectorArray records;
    for (const char name : names) records.insert(records.end(), {Start(float(name - 'a' + 1), 0), P(float(name - 'a' + 1), 1)});
    return records;
}

std::string Names(const TVectorArray& records)
{
    std::string names;
    for (const auto& r : records)
        if (r.kind == KindContour) names += char('a' + std::lround(r.x) - 1);
    return names;
}

struct TLayerOfFive : TEmptyDrawing {
    TLayerOfFive()
    {
        ProtectPathsOption = ProtectLinesOption = false;
        WriteVectorFile("Layer0.TMP", Elements("abcde"));
        CountAllLayers();
    }
    static void take(char name)
    {
        const float x = float(name - 'a' + 1);
        TakeElementsInBox("Layer0.TMP", {{KindBoxMin, x - 0.1f, -1}, {KindBoxMax, x + 0.1f, 2}}, 0);
        UpdateCurrentLayerCount();
    }
    static std::string layer(int number = 0) { return Names(ReadVectorFile(LayerFileName(number))); }
    static std::string selected() { return SelectionActive ? Names(ReadVectorFile("VekAR1.TMP")) : "-"; }
};

}  // namespace

TEST_CASE_FIXTURE(TLayerOfFive, "selected elements go back to their places, whatever happened to them")
{
    take('d');
    take('b');
    CHECK(selected() == "db");
    CHECK(layer() == "ace");
    CHECK(Names(WholeLayer(0)) == "abcde");
    const char* back = "abcde";
    SUBCASE("nothing") {}
    SUBCASE("all were moved")
    {
        TransformFilePoints("VekAR1.TMP", {MovePoints, 20});
        back = "avcxe";
    }
    SUBCASE("one was deleted")
    {
        WriteVectorFile("VekAR1.TMP", Elements("b"));
        back = "abce";
    }
    SUBCASE("one was deleted, and another one joined them")
    {
        WriteVectorFile("VekAR1.TMP", Elements("d"));
        take('e');
        back = "acde";
    }
    SUBCASE("one more was made")
    {
        AppendVectorFile("VekAR1.TMP", Elements("z"));
        back = "abcdez";
    }
    SUBCASE("one was split in three")
    {
        WriteVectorFile("VekAR1.TMP", Elements("dxyz"));
        CHECK(Names(WholeLayer(0)) == "axyzcde");
        take('e');
        back = "axyzcde";
    }
    SUBCASE("something was made of them")
    {
        CHECK(Names(SelectedInOrder()) == "bd");
        CHECK(ReturnSelectionAs(Elements("xyz")));
        back = "axcyze";
    }
    SUBCASE("they became one, which comes loose last")
    {
        CHECK(ReturnSelectionAs(Elements("x")));
        back = "acxe";
    }
    SUBCASE("one went back before the others")
    {
        Script::Call([] {});                   // it waits for the mouse button first
        Script::Click(WorldToScreenX(2), WorldToScreenY(0.5f));
        DeselectPickedElements();
        CHECK(selected() == "d");
        CHECK(layer() == "abce");
    }
    SUBCASE("cut and pasted")
    {
        CutSelection();
        CHECK(Names(WholeLayer(0)) == "ace");
        PasteVectorClipboard();
    }
    SUBCASE("a copy was pasted, too")
    {
        CopySelection();
        PasteVectorClipboard();
        back = "abcdedb";
    }
    CHECK(ReturnSelectionToLayer());
    CHECK(layer() == back);
}

TEST_CASE_FIXTURE(TLayerOfFive, "what is cut has its place as long as the layer has the same paths; copies of what lies in a path stay in it")
{
    const auto path = [](std::string_view names) {
        TVectorArray records;
        const size_t start = StartPathHeader(records, 0, {}, 50);
        records = records + Elements(names);
        FinishPathHeader(records, start);
        return records;
    };
    const auto behindPath = [] {
        const auto records = ReadVectorFile("Layer0.TMP");
        return Names({std::ranges::find(records, uint8_t(KindPathEnd), &TVectorRecord::kind), records.end()});
    };
    SUBCASE("milled in between")
    {
        take('b');
        CutSelection();
        WriteVectorFile("Layer0.TMP", path("acde"));
        PasteVectorClipboard();
        CHECK(ReturnSelectionToLayer());
        CHECK(behindPath() == "b");
    }
    SUBCASE("another drawing")
    {
        take('b');
        CutSelection();
        EmptyWorkFiles(WorkSelection);
        PasteVectorClipboard();
        CHECK(ReturnSelectionToLayer());
        CHECK(layer() == "acdeb");
    }
    SUBCASE("another drawing, whose operations made other paths")
    {
        auto linked = path("ab");
        LinkPathToOperation(linked, 0, 0);
        for (const bool isOther : {false, true}) {
            WriteVectorFile("Layer0.TMP", linked);
            SelectWholeCurrentLayer();
            CutSelection();
            if (isOther) EmptyWorkFiles(WorkSelection);
            PasteVectorClipboard();
            CHECK((FindPathOperation(ReadVectorFile("VekAR1.TMP"), 0) == NoOperation) == isOther);
            ClearSelection();
        }
    }
    SUBCASE("all are selected while a part of a path is")
    {
        WriteVectorFile("Layer0.TMP", path("abc"));
        take('b');
        SelectWholeCurrentLayer();
        CHECK(Text(ReadVectorFile("VekAR1.TMP")) == Text(path("abc")));
    }
    SUBCASE("out of several paths")
    {
        WriteVectorFile("Layer0.TMP", path("ab") + path("cd") + path("ef"));
        for (const char name : {'b', 'c', 'e'}) take(name);
        CopySelection();
        for (const auto& expected : {path("abb") + path("ccd") + path("eef"), path("abbb") + path("cccd") + path("eeef")}) {
            PasteVectorClipboard();
            CHECK(ReturnSelectionToLayer());
            CHECK(layer() == Names(expected));
            CHECK(std::ranges::equal(ReadVectorFile("Layer0.TMP"), expected, {}, &TVectorRecord::kind, &TVectorRecord::kind));
        }
    }
    SUBCASE("out of a path")
    {
        WriteVectorFile("Layer0.TMP", path("abc") + Elements("d"));
        take('b');
        SUBCASE("by the clipboard")
        {
            CopySelection();
            CHECK(ReturnSelectionToLayer());
            PasteVectorClipboard();
            TransformFilePoints("VekAR1.TMP", {MovePoints, 10});
            CHECK(ReturnSelectionToLayer());
            CHECK(layer() == "ablcd");
            PasteVectorClipboard();
            CHECK(ReturnSelectionToLayer());
            CHECK(behindPath() == "d");
        }
        SUBCASE("cut and pasted")
        {
            CutSelection();
            PasteVectorClipboard();
            CHECK(ReturnSelectionToLayer());
            CHECK(layer() == "abcd");
        }
    }
}

TEST_CASE_FIXTURE(TLayerOfFive, "parked elements stay in their layer when the module chooses another one")
{
    take('b');
    ParkSelection();
    CHECK(Names(WholeLayer(0)) == "abcde");
    CurrentLayer = 3;
    AppendVectorFile("VekArZw.TMP", Elements("z"));                    // a contour that the module made
    RestoreParkedSelection();
    CHECK(layer() == "abcde");
    CHECK(selected() == "z");
    CHECK(ReturnSelectionToLayer());
    CHECK(layer(3) == "z");
}

TEST_CASE_FIXTURE(TLayerOfFive, "a step of undo holds the whole drawing, whatever is parked then and now")
{
    take('b');
    const auto expect = [](const char* inLayer, const char* inSelection) {
        CHECK(Names(WholeLayer(0)) == inLayer);
        CHECK(selected() == inSelection);
    };
    SUBCASE("taken in a module, undone in the drawing")
    {
        ParkSelection();
        TakeUndoSnapshot();
        AppendVectorFile("Layer7.TMP", Elements("z"));
        SUBCASE("beside it") {}
        SUBCASE("it became something else there") { CreateEmptyFile("VekArZw.TMP"); }
        RestoreParkedSelection();
        CHECK(RestoreUndoSnapshot(false));
        expect("abcde", "b");
        CHECK(layer(7).empty());
    }
    SUBCASE("taken in the drawing, undone in a module")
    {
        TakeUndoSnapshot();
        AppendVectorFile("Layer0.TMP", Elements("z"));
        ParkSelection();
        CHECK(RestoreUndoSnapshot(false));
        expect("abcde", "-");
        RestoreParkedSelection();
        expect("abcde", "b");
    }
    CHECK(RestoreUndoSnapshot(true));
}

TEST_CASE_FIXTURE(TLayerOfFive, "on a full disk no element gets lost on the way into a module or back")
{
    take('b');
    const auto onFullDisk = [](void (*step)()) {
        const TFullDisk full(0);
        Script::PressKeys("\r");
        step();
    };
    SUBCASE("into it")
    {
        onFullDisk(ParkSelection);
        CHECK(Names(WholeLayer(0)) == "abcde");
        SetSelectionActive(true);
        AppendVectorFile("VekAR1.TMP", Elements("z"));
    }
    SUBCASE("into it, and the module lets them go")
    {
        onFullDisk(ParkSelection);
        CHECK(ReturnSelectionToFile("VekArZw.TMP"));
        AppendVectorFile("VekArZw.TMP", Elements("z"));
    }
    SUBCASE("back")
    {
        ParkSelection();
        AppendVectorFile("VekArZw.TMP", Elements("z"));
        onFullDisk(RestoreParkedSelection);
    }
    CHECK(Names(WholeLayer(0)) == "abcdez");
    RestoreParkedSelection();
    CHECK_FALSE(SelectionParked);
    CHECK(ReturnSelectionToLayer());
    CHECK(layer() == "abcdez");
}

TEST_CASE_FIXTURE(TLayerOfFive, "what a module has picked among the parked elements goes back to its places after a crash")
{
    take('b');
    take('d');
    ParkSelection();
    CHECK(TakeElementsInBox("VekArZw.TMP", {{KindBoxMin, 1.9f, -1}, {KindBoxMax, 2.1f, 2}}, 0));
    CurrentLayer = 3;                                                  // the next start
    RecoverSelection();
    CHECK(layer() == "abcde");
    CHECK(selected() == "-");
    CHECK_FALSE(SelectionParked);
}

TEST_CASE_FIXTURE(TLayerOfFive, "elements stay in their layer when the disk has no room for the note of their places")
{
    const TVectorArray marks(20, Start(1, 1));
    WriteVectorFile("Layer0.TMP", marks);
    {
        const TFullDisk full(marks.size() * sizeof marks[0]);          // but for them
        Script::PressButton("OK");
        SUBCASE("all of them") { SelectWholeCurrentLayer(); }
        SUBCASE("in a box") { CHECK_FALSE(TakeElementsInBox("Layer0.TMP", {{KindBoxMin, 0, 0}, {KindBoxMax, 2, 2}}, 0)); }
        CHECK(Script::Done());
    }
    CHECK(selected() == "-");
    CHECK(VectorRecordCount("Layer0.TMP") == std::ssize(marks));
}

TEST_CASE_FIXTURE(TLayerOfFive, "selected elements come back when a power cut has emptied their note")
{
    take('b');
    CreateEmptyFile("VekAR1.LAY");
    RecoverSelection();
    CHECK(layer() == "acdeb");
    WriteVectorFile("VekAR1.TMP", Elements("z"));                      // an export that crashed
    RecoverSelection();
    CHECK(layer() == "acdeb");
}
