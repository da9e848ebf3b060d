#include "store/redraw.h"

#include <cmath>

#include "services/vector_arrays.h"
#include "store/cam_sort.h"
#include "store/frame_and_tracks.h"
#include "store/screen.h"
#include "store/vectors.h"
#include "store/view_marks.h"
#include "ui/vector_painter.h"
#include "ui/world_view.h"

namespace {

int ColorAt(float x, float y) { return PixelColorIndex(WorldToScreenX(x), WorldToScreenY(y)); }
std::string BoxText(const TExtentsRecord& box) { return Text({{box.min.kind, box.min.x, box.min.y, 0}, {box.max.kind, box.max.x, box.max.y, 0}}); }

void Cross(const std::string& file, float x, float y)
{
    WriteVectorFile(file, TVectorArray{Start(x - 10, y), P(x + 10, y), Start(x, y - 10), P(x, y + 10)});
    CountAllLayers();
}

}  // namespace

TEST_CASE_FIXTURE(TEmptyDrawing, "shown layers are drawn in their colours, the current one and the selection on top")
{
    Cross("Layer2.TMP", 50, 50);
    Cross("Layer3.TMP", 50, 50);
    Cross("Layer4.TMP", 100, 50);
    LayerActive[4] = 0;
    CurrentLayer = 2;
    RedrawInMode(ModeDrawing);
    CHECK(ColorAt(45, 50) == LayerColor(2));
    CHECK(ColorAt(95, 50) == ColorAt(97, 53));                       // hidden: nothing but the plate
    Cross("VekAR1.TMP", 50, 50);
    SetSelectionActive(true);
    RedrawInMode(ModeDrawing);
    CHECK(ColorAt(45, 50) == 12);
    CHECK(SelectionHandlesPending);
}

TEST_CASE_FIXTURE(TEmptyDrawing, "a redraw keeps the view, unless something else has moved it")
{
    const TExtentsRecord part{{KindBoxMin, 10, 10}, {KindBoxMax, 60, 50}};
    RedrawToExtents("", part, ModeDrawing);
    RedrawInMode(ModeDrawing);
    CHECK(BoxText(LastZoomExtents) == BoxText(part));
    StoredViewValid = ViewOfOthers;
    RedrawInMode(ModeDrawing);
    CHECK(BoxText(LastZoomExtents) == BoxText(PlateExtents));
    CHECK(StoredViewValid == ViewOfDrawing);
}

TEST_CASE_FIXTURE(TEmptyDrawing, "what has failed is still known after the redraw that follows, but an Esc is over")
{
    Cross("Layer2.TMP", 50, 50);
    for (const int code : {ErrorAborted, ErrorBlockRead}) {
        Fail(code);
        RedrawInMode(ModeDrawing);
        CHECK(ErrorCode == (code == ErrorAborted ? 0 : code));
        CHECK(ColorAt(45, 50) == LayerColor(2));
    }
    ErrorCode = 0;
}

TEST_CASE_FIXTURE(TEmptyDrawing, "each mode zooms to what it shows")
{
    Cross("Layer2.TMP", 50, 50);
    Cross("WLayer1.TMP", 80, 80);
    Cross("VekAR2.TMP", 500, 500);
    Cross("VekAR1.TMP", 20, 220);
    SetSelectionActive(true);
    const struct { int mode; const char* box; } cases[] = {
        {0, "1(40 40) 5(60 60)"}, {1, "1(490 490) 5(510 510)"}, {2, "1(0 0) 5(300 230)"}, {3, "1(70 70) 5(90 90)"}, {13, "1(10 210) 5(30 230)"},
        {21, "1(490 490) 5(510 510)"}, {23, "1(0 0) 5(300 200)"}, {18, "1(-1 -1) 5(1 1)"}, {20, "1(-1 -1) 5(1 1)"},      // these stay where they are
    };
    for (const auto& c : cases) {
        CAPTURE(c.mode);
        RedrawToExtents("", {{KindBoxMin, -1, -1}, {KindBoxMax, 1, 1}}, ModeDrawing);
        ZoomToDataSet("VekAR2.TMP", c.mode);
        CHECK(BoxText(LastZoomExtents) == c.box);
    }
    ClearSelection();
    CreateEmptyFile("Layer2.TMP");
    CHECK(BoxText(UnionLayerExtents(DrawingLayers)) == BoxText(PlateExtents));
    CHECK(BoxText(UnionLayerExtents(DrawingLayers | UnionWithoutPlate)) == "1(100000 100000) 5(-100000 -100000)");
}

TEST_CASE_FIXTURE(TEmptyDrawing, "zooming out triples the view, and the plate is shown in any size")
{
    ViewMinX = 50, ViewMaxX = 150, ViewMinY = 0, ViewMaxY = 50;
    ZoomOut("", 2);
    CHECK(BoxText(LastZoomExtents) == "1(-50 -50) 5(250 100)");
    ZoomToPlateScale("", 2, 0.5f);
    CHECK(BoxText(LastZoomExtents) == BoxText(PlateExtents));
    ZoomToPlateScale("", 2, 1);
    CHECK(BoxText(LastZoomExtents) == "1(-150 -100) 5(450 300)");
}

TEST_CASE_FIXTURE(TEmptyDrawing, "a deleted selection leaves the screen and comes back")
{
    Cross("Layer2.TMP", 50, 50);
    CurrentLayer = 2;
    SelectWholeCurrentLayer();
    DeleteSelection();
    CHECK_FALSE(SelectionActive);
    CHECK(ColorAt(45, 50) == ColorAt(45, 55));
    CHECK(RestoreUndoSnapshot(false));
    CHECK(VectorRecordCount("VekAR1.TMP") == 4);
}

TEST_CASE_FIXTURE(TEmptyDrawing, "a track is as wide as its tool cuts at each depth")
{
    const TVectorArray path{{KindToolShape, 10, 0.5f, 45}, {KindToolDepths, 1, 4}, Start(50, 50), Line(150, 50, 0), Line(250, 50, 8)};
    WriteVectorFile("A.TMP", path);
    DrawMillingTrack("A.TMP", 0, 10);
    const auto width = [](float x) {
        int rows = 0;
        for (int y = WorkTop + 1; y < WorkBottom; y++) rows += PixelColorIndex(WorldToScreenX(x), y) == 10;
        return float(rows) / ScaleY;
    };
    CHECK(width(100) == doctest::Approx(1).epsilon(0.4));              // the tip alone
    CHECK(width(200) == doctest::Approx(2 * 4.5).epsilon(0.1));
    CHECK(width(249) == doctest::Approx(2 * 8.4).epsilon(0.1));
}

TEST_CASE_FIXTURE(TEmptyDrawing, "the order of a machining job is read, however damaged its file is")
{
    const auto object = [](float x, int points, const char* name) {
        TVectorArray records{{97, x, 0, 0}, {0, x + 10, 5, 0}, {0, FloatOfWhole(points), 0, 0}, {95}, {94}, {93}, {0, x, 1, 0}};
        std::strncpy(reinterpret_cast<char*>(&records[3]) + 1, name, 12);
        for (int i = 0; i < points; i++) records.push_back(P(x, 1));
        return records;
    };
    auto records = object(0, 2, "Schild");
    for (const auto& next : {TVectorArray(8, {96}), object(50, 0, ""), object(100, -3, ""), object(150, 1, "")})
        records.insert(records.end(), next.begin(), next.end());
    WriteVectorFile("CAMSortDat.LG1", records);
    const auto objects = ReadCamSortObjects("CAMSortDat.LG1");
    REQUIRE(objects.size() == 2);                                      // what follows a negative length can't be found
    CHECK(objects[0].name == "Schild");
    CHECK(objects[0].count == 9);
    CHECK(objects[1].x2 == 60);
    ShowCamSortOrder(ModeFileOnGrid);
}
