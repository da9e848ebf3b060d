#include "documents/layer_report.h"
#include "paths/hole_properties.h"
#include "paths/shapes.h"
#include "services/vector_arrays.h"
#include "store/helix_preview.h"
#include "store/overview_window.h"
#include "store/plane_geometry.h"
#include "store/redraw.h"
#include "store/screen.h"
#include "store/text_store.h"
#include "store/tool_table.h"
#include "store/vectors.h"
#include "ui/world_view.h"

TEST_CASE_FIXTURE(TEmptyDrawing, "the report tells what a layer holds and how long it will take")
{
    ResetTextStore();
    auto tool = ReadToolRecord(0);
    tool.FrText = "Stichel";
    tool.WSt = 1;
    tool.FEt = 2;
    tool.VXY = 0.6f;                                       // 10 mm a second
    tool.EVZ = 0.06f;
    tool.FrS = 0.1f;
    StoreToolRecord(0, tool);
    WriteVectorFile("Layer0.TMP", TVectorArray{Start(0, 0), P(10, 0), Start(10, 500), P(10, 500)});
    CountAllLayers();
    Script::PressKeys("\x1B");                             // the editor
    WriteLayerContentsReport(ReportCurrentLayer);
    const auto report = ReadWholeFile("LAYERINH.TXT");
    for (const char* part : {"\"Stichel ", "Anzahl Konturen             2\r\n", "14.000 mm   Zeit: 00:00:05", "500.000 mm   Zeit: 00:00:05"}) {
        CAPTURE(std::string(part));
        CHECK(report.find(part) != report.npos);
    }
}

TEST_CASE_FIXTURE(TEmptyDrawing, "lengths are those of the program, also for groups with depths and contours with properties")
{
    ResetTextStore();
    StoreToolRecord(0, {.FEt = 3, .FrS = 1, .SnR = 1, .VXY = 0.6f, .WSt = 1, .STi = 3});
    const TVectorArray holes{Start(0, 0), Line(0, 0, 3), P(10, 0, PenUpDepth), Line(10, 0, 3)};
    auto outside = Rectangle(0, 0, 10, 10);
    outside[0].z = float(MarkOutside);
    const struct { TVectorArray drawn; const char* length; } cases[] = {{holes, " 6.000 mm"}, {Rectangle(0, 0, 10, 10), " 43.000 mm"}, {outside, " 50.025 mm"}};
    for (const auto& c : cases) {
        CAPTURE(std::string(c.length));
        WriteVectorFile("Layer0.TMP", c.drawn);
        CountAllLayers();
        Script::PressKeys("\x1B");
        WriteLayerContentsReport(ReportCurrentLayer);
        const auto report = ReadWholeFile("LAYERINH.TXT");
        CAPTURE(report);
        CHECK(report.find(c.length) != report.npos);
    }
}

TEST_CASE_FIXTURE(TEmptyDrawing, "helices turn down by their pitch, and up again where they came from")
{
    const THelix helix{.x = 50, .y = 60, .radius = 5, .step = float(Pi / 90), .pitch = 1, .depth = 2};
    TVectorArray down, both, up;
    REQUIRE(GenerateHelixDown(down, helix));
    CHECK(down.size() == 361);                             // two turns of 180 points
    CHECK(Text({down.front(), down[45], down.back()}) == "11(55 60) 12(50 55 0.25) 12(55 60 2)");
    REQUIRE(GenerateHelixDownAndUp(both, helix));
    CHECK(Text({both[360], both[361], both.back()}) == "12(55 60 2) 12(55 60 2) 12(54.997 59.826 0.006)");
    REQUIRE(GenerateHelixUp(up, helix));
    CHECK(Text({up[0], up[1], up[2]}) == "11(50 60) 12(50 60 2) 12(55 60 2)");
    CHECK(std::abs(up.back().z) < 0.006f);

    for (const auto& wrong : {THelix{.radius = 0.009f, .step = 0.1f, .pitch = 1, .depth = 1}, THelix{.radius = 5, .step = 0.01f, .pitch = 0.01f, .depth = 500}})
        CHECK_FALSE(GenerateHelixDown(down, wrong));
}

TEST_CASE_FIXTURE(TEmptyDrawing, "the overview moves the view to where its frame is clicked")
{
    RedrawToExtents("", {{KindBoxMin, 10, 10}, {KindBoxMax, 70, 50}}, ModeDrawing);
    Script::PressKeys("\x1B");
    OverviewWindowCommand();
    CHECK(ViewMaxX < 100);
    Script::MoveMouse(560, 370);
    Script::Click(560, 371);
    OverviewWindowCommand();
    CHECK(ViewMinX > 150);
    CHECK(ViewMinY > 100);
    CHECK(ViewMaxX - ViewMinX < 100);
}

TEST_CASE_FIXTURE(TEmptyDrawing, "the hand moves the view and leaves its scale")
{
    RedrawToExtents("", {{KindBoxMin, 10, 10}, {KindBoxMax, 70, 50}}, ModeDrawing);
    const float scale = ScaleX, left = ViewMinX;
    for (int i = 0; i < 3; i++) {
        Script::Drag(500, 400, 400, 400);
        PanViewCommand(false);
    }
    CHECK(ScaleX == doctest::Approx(scale));
    CHECK(ViewMinX == doctest::Approx(left + 300 / scale));
}
