#include "store/selection.h"

#include "platform/files.h"
#include "services/vector_arrays.h"
#include "store/file_contents.h"
#include "store/object_properties.h"
#include "store/path_header.h"
#include "store/screen.h"
#include "store/vectors.h"
#include "support/limits.h"
#include "ui/main_window.h"
#include "ui/world_view.h"

namespace {

// Two contours, a tool path with one more, and a group of two shapes.
const TVectorArray Drawing{
    Start(0, 0), P(10, 0), P(10, 10), Start(10, 10), P(20, 10), {KindBoxMin, 50, 50, 9}, {KindBoxMax, 60, 60}, {KindPathHead, 1}, {KindPathIndex, 1},
    {KindToolShape, 2}, {KindToolCorner, 2}, {KindToolName1}, {KindToolName2}, {KindToolUnused}, {KindToolPlunge, 50},
    {KindToolDepths, 55, 55}, {KindToolNumber, 55, 55, 3}, Start(50, 50), Line(60, 50, -1), {KindPathEnd},
    Start(70, 0), P(75, 0), P(70, 5, PenUpDepth), P(75, 5)};

struct TDrawing : TEmptyDrawing {
    TDrawing()
    {
        ZoomToExtents({{KindBoxMin, 0, 0}, {KindBoxMax, 100, 70}});
        ProtectPathsOption = ProtectLinesOption = false;
        WriteVectorFile("Layer0.TMP", Drawing);
        CountAllLayers();
    }
    std::string selected() { return SelectionActive ? Text(ReadVectorFile("VekAR1.TMP")) : "-"; }
    static void Click(float x, float y) { Script::Click(WorldToScreenX(x), WorldToScreenY(y)); }
};

}  // namespace

TEST_CASE_FIXTURE(TDrawing, "a click takes the nearest element out of its file, whole and alone")
{
    const struct { float x, y; int flags; const char* taken; } cases[] = {
        {5, 0.5f, TakeBySegment, "11(0 0) 10(10 0) 10(10 10)"},
        {5, 0.5f, 0, "-"},                                             // no point within 20 pixels
        {10, 10, 0, "11(0 0) 10(10 0) 10(10 10)"},                     // where one ends and the next starts, the first
        {10.2f, 10, TakeBySegment, "11(10 10) 10(20 10)"},
        {55, 50.5f, TakeBySegment, "11(50 50) 12(60 50 -1)"},          // the path keeps its head and end
        {72, 5.5f, TakeBySegment, "11(70 0) 10(75 0) 10(70 5 -10000) 10(75 5)"},
        {55, 54, TakeBySegment, "-"},                                  // feeds aren't points
        {72.5f, 2.5f, TakeBySegment, "-"},                             // between the shapes of a group is no line
    };
    for (const auto& c : cases) {
        CAPTURE(c.x);
        CAPTURE(c.y);
        CHECK(TakeElementFromFile("Layer0.TMP", {0, c.x, c.y}, c.flags | TakeCuts) == (*c.taken != '-'));
        CHECK(selected() == c.taken);
        CHECK(VectorRecordCount("Layer0.TMP") + VectorRecordCount("VekAR1.TMP") == int(Drawing.size()));
        ClearSelection();
        WriteVectorFile("Layer0.TMP", Drawing);
    }
}

TEST_CASE_FIXTURE(TDrawing, "a click takes all passes over a contour")
{
    const TVectorArray first{Start(0, 0), Line(0, 0, 1), Line(9, 0, 1), Line(9, 9, 1)}, other{Start(20, 0), P(29, 0)};
    const TVectorArray second{Start(0, 0), Line(0, 0, 2), Line(3, 0, 2), Line(3, 0, 1), Line(6, 0, 1), Line(6, 0, 2), Line(9, 0, 2), Line(9, 9, 2)};
    auto layer = first;                               // the second pass leaves a tab
    for (const auto* more : {&other, &second}) layer.insert(layer.end(), more->begin(), more->end());
    WriteVectorFile("Layer0.TMP", layer);
    CHECK(TakeElementFromFile("Layer0.TMP", {0, 5, 0}, TakeBySegment | TakeCuts));
    CHECK(Text(ReadVectorFile("Layer0.TMP")) == Text(other));
    CHECK(ReturnSelectionToLayer());
    CHECK(Text(ReadVectorFile("Layer0.TMP")) == Text(layer));
}

TEST_CASE_FIXTURE(TDrawing, "a box takes elements that lie in it, or that reach into it")
{
    const struct { TExtentsRecord box; int flags; const char* taken; } cases[] = {
        {{{KindBoxMin, -1, -1}, {KindBoxMax, 15, 15}}, 0, "11(0 0) 10(10 0) 10(10 10)"},
        {{{KindBoxMin, -1, -1}, {KindBoxMax, 15, 15}}, PickByVertex, "11(0 0) 10(10 0) 10(10 10) 11(10 10) 10(20 10)"},
        {{{KindBoxMin, 40, 40}, {KindBoxMax, 90, 90}}, 0, "11(50 50) 12(60 50 -1)"},
    };
    for (const auto& c : cases) {
        CHECK(TakeElementsInBox("Layer0.TMP", c.box, c.flags));
        CHECK(selected() == c.taken);
        CHECK(ReturnSelectionToLayer());
        CHECK(LayerRecordCounts[0] == int(Drawing.size()));
        WriteVectorFile("Layer0.TMP", Drawing);
    }
    // However long a contour is, it stays in one piece.
    TVectorArray zigzag{Start(0, 90)};
    for (int i = 1; i < 12000; i++) zigzag.push_back(P(float(i % 2 * 10), 90));
    WriteVectorFile("Layer0.TMP", zigzag);
    CHECK_FALSE(TakeElementsInBox("Layer0.TMP", {{KindBoxMin, -1, 80}, {KindBoxMax, 5, 99}}, 0));
    CHECK(TakeElementsInBox("Layer0.TMP", {{KindBoxMin, -1, 80}, {KindBoxMax, 5, 99}}, PickByVertex));
    CHECK(VectorRecordCount("VekAR1.TMP") == 12000);
}

TEST_CASE_FIXTURE(TDrawing, "the user picks with clicks and boxes, and undoes it")
{
    Click(5, 0);
    PickVectors("Layer0.TMP", 0);
    CHECK(selected() == "11(0 0) 10(10 0) 10(10 10)");
    Script::Drag(WorldToScreenX(8), WorldToScreenY(8), WorldToScreenX(25), WorldToScreenY(15));
    PickVectors("Layer0.TMP", 0);                                      // the first one went back
    CHECK(selected() == "11(10 10) 10(20 10)");
    CHECK(RestoreUndoSnapshot(false));
    CHECK(selected() == "11(0 0) 10(10 0) 10(10 10)");
    Script::Click(WorldToScreenX(5), WorldToScreenY(5), MouseButton::Right);
    PickVectors("Layer0.TMP", 0);
    CHECK(selected() == "11(0 0) 10(10 0) 10(10 10)");
    WaitMouseRelease();
    Script::PressKey(Key::F1);
    PickVectors("Layer0.TMP", 0);
    CHECK(VectorRecordCount("VekAR1.TMP") == int(Drawing.size()));
    Click(15, 10);
    DeselectPickedElements();
    CHECK(Text(ReadVectorFile("Layer0.TMP")) == "11(10 10) 10(20 10)");
}

TEST_CASE_FIXTURE(TDrawing, "the nearest element of all layers that are shown is picked, and its layer becomes current")
{
    WriteVectorFile("Layer4.TMP", TVectorArray{Start(30, 30), P(40, 30)});
    WriteVectorFile("Layer5.TMP", TVectorArray{Start(30, 31), P(40, 31)});
    LayerActive[5] = 0;
    CountAllLayers();
    Click(35, 31);
    while (MouseState() != MouseLeft) TrackCursor();
    PickNearestElementAnyLayer(TakeBySegment | TakeCuts);
    CHECK(selected() == "11(30 30) 10(40 30)");
    CHECK(CurrentLayer == 4);
}

TEST_CASE_FIXTURE(TDrawing, "cut, paste twice, and undo the cut")
{
    TakeElementFromFile("Layer0.TMP", {0, 15, 10}, TakeBySegment | TakeCuts);
    CutSelection();
    CHECK(selected() == "-");
    CutSelection();                                                    // without a selection the clipboard stays
    PasteVectorClipboard();
    PasteVectorClipboard();
    CHECK(selected() == "11(10 10) 10(20 10)");                        // the one before stays where it is
    CHECK(Text(ReadVectorFile("Layer0.TMP")).find("11(10 10) 10(20 10)") != std::string::npos);
    for (int i = 0; i < 3; i++) CHECK(RestoreUndoSnapshot(false));
    CHECK(selected() == "11(10 10) 10(20 10)");
}

TEST_CASE_FIXTURE(TDrawing, "a hole isn't pasted when the file of properties can't be written")
{
    WriteObjectProperties(3, "BOHRUN 4");
    WriteVectorFile("VekAR1.TMP", TVectorArray{Start(1, 1, ObjectNumberInZ(0, 3)), P(2, 2)});
    SetSelectionActive(true);
    CutSelection();
    DeleteFileIfThere("EIGENSCH.TMP");
    ForceFolders("EIGENSCH.TMP\\");
    Script::PressButton("OK");
    PasteVectorClipboard();
    CHECK(Script::Done());
    CHECK(selected() == "-");
    std::filesystem::remove("EIGENSCH.TMP");
    PasteVectorClipboard();
    CHECK(selected() == "11(1 1 -1003) 10(2 2)");
}

TEST_CASE_FIXTURE(TDrawing, "a crash leaves no element outside its layer")
{
    TakeElementFromFile("Layer0.TMP", {0, 5, 0}, TakeBySegment | TakeCuts);
    SUBCASE("selected") {}
    SUBCASE("parked")
    {
        ParkSelection();
        CHECK(SelectionParked);
        TakeElementFromFile("Layer0.TMP", {0, 15, 10}, TakeBySegment | TakeCuts);
    }
    SUBCASE("parked twice")
    {
        ParkSelection();
        ParkSelection();
    }
    CurrentLayer = 3;                                                  // the next start
    RecoverSelection();
    CHECK(VectorRecordCount("Layer0.TMP") == int(Drawing.size()));
    RecoverSelection();
    CHECK(VectorRecordCount("Layer0.TMP") == int(Drawing.size()));
}

TEST_CASE_FIXTURE(TDrawing, "what can't go back to its layer stays selected")
{
    TakeElementFromFile("Layer0.TMP", {0, 5, 0}, TakeBySegment | TakeCuts);
    CurrentLayer = 5;
    SetSelectionActive(true);
    DeleteFileIfThere("Layer5.TMP");
    ForceFolders("Layer5.TMP\\");                                      // nothing can be written there
    CurrentLayer = 0;
    Script::PressKeys("\r");
    RecoverSelection();
    CHECK(selected() == "11(0 0) 10(10 0) 10(10 10)");
    CHECK(CurrentLayer == 5);
}

TEST_CASE_FIXTURE(TDrawing, "what an output left in the selection's file is never selected, also when it can't be emptied")
{
    WriteVectorFile("VekAR1.TMP", TVectorArray{Start(1, 1), P(2, 2)});
    {
        const TReadOnlyFile left("VekAR1.TMP");
        for (int box = 0; box < 2; box++) Script::PressButton("OK");
        SelectWholeCurrentLayer();
        CHECK_FALSE(TakeElementFromFile("Layer0.TMP", {KindPoint, 5, 0.5f}, TakeBySegment));
    }
    CHECK(selected() == "-");
    CHECK(VectorRecordCount("Layer0.TMP") == int(Drawing.size()));
}

TEST_CASE_FIXTURE(TDrawing, "a parked selection comes back when the module ends")
{
    TakeElementFromFile("Layer0.TMP", {0, 5, 0}, TakeBySegment | TakeCuts);
    ParkSelection();
    CHECK(selected() == "-");
    Script::PressKeys("\r");                                         // its layer holds a tool path, says a box
    RestoreParkedSelection();
    CHECK(selected() == "11(0 0) 10(10 0) 10(10 10)");
    CHECK_FALSE(SelectionParked);
    CHECK(VectorRecordCount("VekArZw.TMP") == 0);
}

TEST_CASE_FIXTURE(TDrawing, "the contour whose end is nearest is picked")
{
    const struct { float x, y, limit; const char* taken; } cases[] = {
        {19, 11, 5, "11(10 10) 10(20 10)"},
        {1, 1, 5, "11(0 0) 10(10 0) 10(10 10)"},
        {23, 15, 5, ""},
        {59, 51, 5, "11(50 50) 12(60 50 -1)"},
    };
    for (const auto& c : cases) {
        CAPTURE(c.x);
        const auto picked = PickElementNearestEnd(Drawing, {0, c.x, c.y}, c.limit);
        CHECK(Text(picked.taken) == c.taken);
        CHECK(picked.taken.size() + picked.staying.size() == Drawing.size());
    }
}

TEST_CASE_FIXTURE(TDrawing, "a start that nothing follows yet is no selection to work with, and stays")
{
    WriteVectorFile("Layer0.TMP", TVectorArray{Start(60, 10)});
    SelectWholeCurrentLayer();
    CHECK_FALSE(SelectionHasRecords());
    CHECK(Text(ReadVectorFile("Layer0.TMP")) == "11(60 10)");
}

TEST_CASE("a selection is counted and measured")
{
    const auto s = SelectionStatistics({Start(0, 0), P(30, 0), P(30, 40), P(0, 0), Start(5, 5), Line(5, 15, -2), P(90, 90, PenUpDepth), P(90, 91)});
    CHECK(s.closed == 1);
    CHECK(s.open == 1);
    CHECK(s.threeD);
    CHECK(s.length == doctest::Approx(120 + 10 + 1));
    CHECK(+s.box.max.y == 91);
    const auto line = SelectionStatistics({Start(7, 0), P(7, 20, -901)});     // upright: a box without width
    CHECK(+line.box.min.x == 7);
    CHECK(SelectionStatistics({Start(0, 0), P(9, 0), P(9, 9), P(0, 0), P(2, 2, PenUpDepth), P(3, 2), P(3, 3), P(2, 2)}).closed == 1);      // a group
    CHECK(line.elementMark == -901);
}

TEST_CASE_FIXTURE(TDrawing, "shapes become one group and contours again")
{
    WriteVectorFile("A.TMP", TVectorArray{Start(0, 0, -3), P(1, 0), Start(5, 5, -3), P(6, 5)});
    CHECK(ConvertPenUpMarkers("A.TMP", ContoursToOneGroup));
    CHECK(Text(ReadVectorFile("A.TMP")) == "11(0 0 -3) 10(1 0) 10(5 5 -10000) 10(6 5)");
    CHECK(ConvertPenUpMarkers("A.TMP", ShapesToContours));
    CHECK(Text(ReadVectorFile("A.TMP")) == "11(0 0 -3) 10(1 0) 11(5 5 -3) 10(6 5)");
}
