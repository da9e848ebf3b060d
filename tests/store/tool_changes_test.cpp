#include "store/tool_changes.h"

#include "services/vector_arrays.h"
#include "store/layer_files.h"
#include "store/screen.h"
#include "store/selection.h"
#include "store/undo.h"
#include "store/vectors.h"

namespace {

// A square with a tab of 1 mm, cut 3 mm deep by a cutter of radius 1: 3 mm before its end the tool rises.
const TVectorArray Tabbed{Start(0, 0), P(9, 0), P(9, 9), P(0, 9), P(0, 3), Line(0, 3, 2), Line(0, 0, 2)};
constexpr TToolCut Thin{3, 1};

void UseTool(int layer, TToolCut cut)
{
    auto tool = ReadToolRecord(layer);
    tool.FEt = cut.depth, tool.FrS = cut.radius;
    StoreToolRecord(layer, tool);
}

std::string LayerText(int layer) { return Text(ReadVectorFile(LayerFileName(layer))); }

}  // namespace

TEST_CASE_FIXTURE(TEmptyDrawing, "tabs and ramps follow another tool, and what has a depth for its own sake keeps it")
{
    const std::string way = "11(0 0) 10(9 0) 10(9 9) 10(0 9) ";
    const TVectorArray fromStart{Start(0, 0), Line(0, 0, 2), Line(3, 0, 2), P(3, 0), P(9, 0), P(9, 9), P(0, 0)};
    const TVectorArray path{{KindToolShape, 0, 0, 0}, Start(0, 0), P(0, 3), Line(0, 3, 2), Line(0, 0, 2), {KindPathEnd, 0, 0, 0}};
    const struct { const char* what; TVectorArray records; TToolCut now; std::string after; } cases[] = {
        {"deeper", Tabbed, {6, 1}, way + "10(0 3) 12(0 3 5) 12(0 0 5)"},
        {"less deep than the tab is high", Tabbed, {0.5f, 1}, way + "10(0 3) 12(0 3) 12(0 0)"},
        {"thicker", Tabbed, {3, 2}, way + "10(0 5) 12(0 5 2) 12(0 3 2) 12(0 0 2)"},
        {"thicker, round the corner", Tabbed, {3, 5}, "11(0 0) 10(9 0) 10(9 9) 10(2 9) 12(2 9 2) 12(0 9 2) 12(0 3 2) 12(0 0 2)"},
        {"thinner", Tabbed, {3, 0.5f}, way + "10(0 3) 10(0 2) 12(0 2 2) 12(0 0 2)"},
        {"it begins on its tab", fromStart, {4, 1.5f}, "11(0 0) 12(0 0 3) 12(3 0 3) 12(4 0 3) 10(4 0) 10(9 0) 10(9 9) 10(0 0)"},
        {"a ramp", {Start(0, 0), Line(0, 0, 0), Line(9, 0, 3), P(9, 9), P(0, 0)}, {1.5f, 1}, "11(0 0) 12(0 0) 12(9 0 1.5) 10(9 9) 10(0 0)"},
        {"a corner with its own depth", {Start(0, 0), P(5, 0), Line(9, 0, 0.8f), P(9, 9)}, {5, 1}, "11(0 0) 10(5 0) 12(9 0 0.8) 10(9 9)"},
        {"engraved", {Start(0, 0), Line(9, 0, 0.4f)}, {5, 1}, "11(0 0) 12(9 0 0.4)"},
        {"drawn deeper than the tool", {Start(0, 0), Line(0, 0, 4), Line(9, 0, 4), Line(9, 9, 4)}, {5, 1}, "11(0 0) 12(0 0 4) 12(9 0 4) 12(9 9 4)"},
        {"drawn as deep as the tool", {Start(0, 0), Line(0, 0, 3), Line(9, 0, 3)}, {5, 1}, "11(0 0) 12(0 0 3) 12(9 0 3)"},
        {"a slope, deeper than the tool", {Start(0, 0), Line(0, 0, 1), Line(9, 0, 4)}, {5, 1}, "11(0 0) 12(0 0 1) 12(9 0 4)"},
        {"a tool path", path, {5, 1}, Text(path)},
    };
    for (const auto& c : cases) {
        CAPTURE(c.what);
        auto records = c.records;
        CHECK_FALSE(FollowTool(records, {&Thin, 1}, c.now));
        CHECK(Text(records) == c.after);
    }
    for (const float extra : {0.0f, 0.2f}) {
        CAPTURE(extra);
        TVectorArray passes{Start(0, 0), Line(0, 0, 1.5f + extra), Line(9, 0, 1.5f + extra), Start(0, 0), Line(0, 0, 3 + extra), Line(9, 0, 3 + extra)};
        CHECK(FollowTool(passes, {&Thin, 1}, {5, 1}));
        CHECK_FALSE(FollowTool(passes, {&Thin, 1}, {3, 2}));
        passes.resize(3);                     // the only one of a path
        const TToolCut deepEnough{1.5f, 1, true};
        CHECK(FollowTool(passes, {&deepEnough, 1}, {5, 1}));
    }
}

TEST_CASE_FIXTURE(TEmptyDrawing, "tabs follow the layer's tool wherever their contour is by then: selected, in the clipboard, undone")
{
    UseTool(0, Thin);
    UseTool(1, {6, 1});
    WriteVectorFile(LayerFileName(0), Tabbed);
    UpdateCurrentLayerCount();
    const auto tabAt = [](const std::string& depth) { return "11(0 0) 10(9 0) 10(9 9) 10(0 9) 10(0 3) 12(0 3" + depth + ") 12(0 0" + depth + ")"; };

    SelectWholeCurrentLayer();
    CopySelection();
    UseTool(0, {5, 1});
    CHECK(Text(ReadVectorFile("VekAR1.TMP")) == tabAt(" 4"));
    CHECK(ReturnSelectionToLayer());
    CHECK(LayerText(0) == tabAt(" 4"));

    CurrentLayer = 1;
    PasteVectorClipboard();
    CHECK(ReturnSelectionToLayer());
    CHECK(LayerText(1) == tabAt(" 5"));

    UseTool(1, Thin);
    CHECK(RestoreUndoSnapshot(false));
    CHECK(LayerText(1) == "");
    UseTool(1, {2, 1});
    CHECK(RestoreUndoSnapshot(true));
    ReturnSelectionToLayer();
    CHECK(LayerText(1) == tabAt(" 1"));
}

TEST_CASE_FIXTURE(TEmptyDrawing, "a contour that is selected out of a tool path keeps its tab, also when it is undone under another tool")
{
    UseTool(0, Thin);
    WriteVectorFile(LayerFileName(0), TVectorArray{{KindToolShape, 0, 0, 0}, {KindPathEnd, 0, 0, 0}});
    WriteVectorFile("VekAR1.TMP", Tabbed);
    SetSelectionActive(true);
    TakeUndoSnapshot();
    ClearSelection();
    UseTool(0, {5, 2});
    CHECK(RestoreUndoSnapshot(false));
    UseTool(0, {6, 2});
    CHECK(Text(ReadVectorFile("VekAR1.TMP")) == Text(Tabbed));
}
