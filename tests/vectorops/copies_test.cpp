#include "vectorops/copies.h"

#include <set>

#include "services/whole_files.h"
#include "store/layer_choice.h"
#include "store/object_properties.h"
#include "store/path_header.h"
#include "store/selection.h"
#include "store/text_store.h"
#include "store/tool_table.h"
#include "vectorops/layout_transforms.h"
#include "vectorops/selection.h"
#include "vectorops/transform_selection.h"

namespace {

std::string Texts()
{
    std::string all;
    for (const auto& slot : ReadTextStore().lines)
        all += std::string(slot.line.text) + "@" + std::to_string(int(slot.line.x)) + "," + std::to_string(int(slot.line.y)) + " ";
    return all;
}

void AddText(int layer, std::string_view text)
{
    auto line = DefaultTextLine();
    line.x = 5, line.y = 5, line.text = text, line.layer = int16_t(layer);
    WriteTextLine(ReadTextStoreHeader().lineCount + 1, line);
}

}  // namespace

TEST_CASE_FIXTURE(TSelectedDrawing, "copies of the selection lie in the layer, the first in its own place")
{
    const TVectorArray part{Start(0, 0), P(5, 0), {KindPenUp, 5, 3, 9}};
    const struct { std::string name; TCopyPattern pattern; const char* keys; std::string layer; } cases[] = {
        {"row", CopyRow, "3\r10\r2\r", "11(0 0) 10(5 0) 27(5 3 9) 11(10 2) 10(15 2) 27(15 5 9) 11(20 4) 10(25 4) 27(25 7 9)"},
        {"grid, to and fro", CopyGrid, "2\r2\r10\r20\r",
         "11(0 0) 10(5 0) 27(5 3 9) 11(10 0) 10(15 0) 27(15 3 9) 11(10 20) 10(15 20) 27(15 23 9) 11(0 20) 10(5 20) 27(5 23 9)"},
    };
    for (const auto& c : cases) {
        CAPTURE(c.name);
        CreateEmptyFile("Layer0.TMP");
        Select(part);
        Script::PressKeys(c.keys);
        CopyInRow(c.pattern);
        CHECK(Layer() == c.layer);
        CHECK(Selected() == "-");
        RestoreUndoSnapshot(false);
        CHECK(Selected() == Text(part));
    }
    for (const char* refused : {"1\r10\r10\r", "3\r0\r0\r", "3\r9000\r0\r", "3\r0\r9000\r"}) {
        Select(part);
        CreateEmptyFile("Layer0.TMP");
        Script::PressKeys(refused);
        Script::PressButton("OK");
        CopyInRow(CopyRow);
        CHECK(Selected() == Text(part));
    }
}

TEST_CASE_FIXTURE(TSelectedDrawing, "copies of a contour that lies in a tool path are cut with its tool, too")
{
    const struct { const char* what; int copies; void (*copy)(); } cases[] = {
        {"in a row", 2, [] {
            Script::PressKeys("3\r10\r2\r");
            CopyInRow(CopyRow);
        }},
        {"one after the other", 2, [] {
            for (const char* keys : {"10 10\r", "5 0\r", "10 10\r", "5 0\r"}) Script::PressKeys(keys);
            for (int i = 0; i < 2; i++) TransformSelectionInteractively(TransformMove, TransformLeavesCopies);
        }},
    };
    for (const auto& c : cases) {
        CAPTURE(c.what);
        TVectorArray layer;
        const size_t path = StartPathHeader(layer, 1, {}, 0);
        layer.insert(layer.end(), {Start(10, 10), P(30, 10), Start(10, 20), P(30, 20)});
        FinishPathHeader(layer, path);
        layer.insert(layer.end(), {Start(10, 50), P(30, 50)});
        ClearSelection();
        WriteVectorFile("Layer0.TMP", layer);
        TakeElementsInBox("Layer0.TMP", {{KindBoxMin, 5, 5}, {KindBoxMax, 35, 15}}, 0);
        c.copy();
        CHECK(ReturnSelectionToLayer());
        layer = ReadVectorFile("Layer0.TMP");
        const auto end = std::ranges::find(layer, uint8_t(KindPathEnd), &TVectorRecord::kind);
        CHECK(std::count_if(layer.begin(), end, [](const auto& r) { return r.kind == KindContour; }) == 2 + c.copies);
        CHECK(Text({layer.end() - 2, layer.end()}) == "11(10 50) 10(30 50)");
        CHECK(+(end - 1)->y == 20);                         // behind their original, and before the next one
    }
}

TEST_CASE_FIXTURE(TSelectedDrawing, "every copy of a relief object is one of its own")
{
    const struct { const char* what; void (*copy)(); } cases[] = {
        {"in a row", [] {
            Script::PressKeys("3\r10\r2\r");
            CopyInRow(CopyRow);
        }},
        {"one after the other", [] {
            for (const char* keys : {"10 10\r", "5 0\r", "10 10\r", "5 0\r"}) Script::PressKeys(keys);
            for (int i = 0; i < 2; i++) TransformSelectionInteractively(TransformMove, TransformLeavesCopies);
            ReturnSelectionToLayer();
        }},
        {"by the clipboard", [] {
            CopySelection();
            for (int i = 0; i < 2; i++) PasteVectorClipboard();
            ReturnSelectionToLayer();
        }},
    };
    for (const auto& c : cases) {
        CAPTURE(c.what);
        WriteObjectProperties(4, "STRECK 1 2");
        CreateEmptyFile("Layer0.TMP");
        Select({Start(10, 10, -1004), P(30, 10)});
        c.copy();
        std::set<int> numbers;
        const auto layer = ReadVectorFile("Layer0.TMP");
        for (const auto& r : layer)
            if (r.kind == KindContour) numbers.insert(ObjectNumberOfZ(r.z));
        CHECK(numbers.size() == 3);
        CHECK(Text({layer[0]}) == "11(10 10 -1004)");      // the original comes first, as before
        for (const int number : numbers) CHECK(ReadObjectProperties(number) == "STRECK 1 2");
    }
}

TEST_CASE_FIXTURE(TSelectedDrawing, "copies around a centre keep their direction or turn")
{
    for (const bool turned : {false, true}) {
        Select({Start(10, -1), P(10, 1)});
        CreateEmptyFile("Layer0.TMP");
        Script::PressKeys("0 0\r");
        Script::PressKeys(std::string("\r\r2\r\r180\r\r") + (turned ? "J\r" : "N\r"));       // the step follows from number and total: asked again
        Script::PressKeys("\r\r\r\r\r\r\r");
        CopyCircular();
        CHECK(Layer() == (turned ? "11(10 -1) 10(10 1) 11(1 10) 10(-1 10)" : "11(10 -1) 10(10 1) 11(0 9) 10(0 11)"));
    }
}

TEST_CASE_FIXTURE(TSelectedDrawing, "a holding tab is as high in the other layer, which is cut less deep")
{
    LayerWindowProc = [](int, TLayerFlags&) { CurrentLayer = 3; return true; };
    StoreToolRecord(0, {.FEt = 3, .FrS = 1});
    StoreToolRecord(3, {.FEt = 1.5f, .FrS = 1});
    for (const bool keep : {true, false}) {
        ClearSelection();
        CreateEmptyFile("Layer3.TMP");
        WriteVectorFile("Layer0.TMP", TVectorArray{Start(0, 0), P(9, 0), P(9, 9), P(0, 3), Line(0, 3, 2), Line(0, 0, 2)});
        SelectWholeCurrentLayer();
        CopyVectorsToLayer(keep);
        CHECK(Layer(3) == "11(0 0) 10(9 0) 10(9 9) 10(0 3) 12(0 3 0.5) 12(0 0 0.5)");
        CHECK(Layer(0) == (keep ? "11(0 0) 10(9 0) 10(9 9) 10(0 3) 12(0 3 2) 12(0 0 2)" : ""));
    }
}

TEST_CASE_FIXTURE(TSelectedDrawing, "the selection moves to another layer, or is copied there")
{
    LayerWindowProc = [](int, TLayerFlags&) { CurrentLayer = 3; return true; };
    const auto part = Selected();
    for (const bool keep : {true, false}) {
        CHECK(SelectionActive);
        CopyVectorsToLayer(keep);
        CHECK(CurrentLayer == 0);
        CHECK(Selected() == "-");
        CHECK(Layer(0) == (keep ? part : ""));
        CHECK(Layer(3) == part);
        RestoreUndoSnapshot(false);
        CHECK(Layer(3) == "");
    }

    CreateEmptyFile("Layer0.TMP");
    ClearSelection();
    WriteVectorFile("Layer3.TMP", TVectorArray{Start(50, 50), P(60, 50), Start(70, 10), P(80, 10)});
    CountAllLayers();
    Click(55, 50);
    Pause();
    Click(1, 1, MouseButton::Right);
    CopyFromLayer();
    CHECK(Layer(0) == "11(50 50) 10(60 50)");
    CHECK(VectorRecordCount("Layer3.TMP") == 4);
    LayerWindowProc = nullptr;
}

TEST_CASE_FIXTURE(TSelectedDrawing, "layers are copied with their texts, whose numbers go on")
{
    ClearSelection();
    ResetTextStore();
    WriteVectorFile("Layer0.TMP", TVectorArray{{KindBoxMin, 0, 0}, {KindBoxMax, 1, 0}, Start(0, 0), P(1, 0)});
    WriteVectorFile("Layer2.TMP", TVectorArray{Start(0, 5), P(1, 5)});
    CountAllLayers();
    AddText(0, "Nr \x08""007");
    AddText(2, "fest");
    SUBCASE("all")
    {
        Script::PressKeys("3\r10\r0\r");
        CopyLayoutInRows(CopyRow, DrawingLayers, true);
        CHECK(Layer(0) == "11(0 0) 10(1 0) 11(10 0) 10(11 0) 11(20 0) 10(21 0)");
        CHECK(Layer(2) == "11(0 5) 10(1 5) 11(10 5) 10(11 5) 11(20 5) 10(21 5)");
        CHECK(Texts() == "Nr \x08""007@5,5 fest@5,5 Nr \x08""008@15,5 fest@15,5 Nr \x08""009@25,5 fest@25,5 ");
    }
    SUBCASE("the current one")
    {
        LayoutAllLayers = false;
        Script::PressKeys("2\r10\r0\r");
        CopyLayoutInRows(CopyRow, DrawingLayers, true);
        CHECK(Layer(2) == "11(0 5) 10(1 5)");
        CHECK(Texts() == "Nr \x08""007@5,5 fest@5,5 Nr \x08""008@15,5 ");
    }
    SUBCASE("more texts than there is room for")
    {
        Script::PressKeys("99\r\r80\r80\r");
        Script::PressButton("OK");
        auto store = ReadTextStore();
        store.lines.insert(store.lines.end(), 98, store.lines[1]);
        WriteTextStore(store);
        CopyLayoutInRows(CopyGrid, DrawingLayers, true);
        CHECK(ReadTextStore().lines.size() == 4000);
    }
    LayoutAllLayers = true;
}
