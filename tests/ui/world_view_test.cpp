#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "ui/world_view.h"

#include <cmath>
#include <doctest/doctest.h>

#include "screen.h"
#include "services/drawing_state.h"
#include "services/vector_arrays.h"
#include "ui/palettes.h"
#include "ui/vector_painter.h"
#include "ui/work_area.h"

namespace {

TExtentsRecord Box(float x1, float y1, float x2, float y2) { return {{KindBoxMin, x1, y1}, {KindBoxMax, x2, y2}}; }

void StartView()                               // 1000 x 500 pixels for 100 x 50 mm
{
    StartScreen();
    SetStandardPalette();
    PolygonColorIndex = XorColorIndex = ColorWhite;
    WorkAreaRegion = {false, 10, 100, 1010, 600};
    ZoomToExtents(Box(0, 0, 100, 50));
    SetFillRGB(RgbColor(255, 255, 255));
    DrawRect(WorkLeft, WorkTop, WorkRight, WorkBottom);
}

int ColorAt(float x, float y)
{
    const TPixel at = WorldToScreen(x, y);
    return PixelColorIndex(at.x, at.y);
}

}  // namespace

TEST_CASE("zooming fits the box into the work area, with a margin")
{
    StartView();
    CHECK(ScaleY == doctest::Approx(9.84));
    CHECK(ViewMinX == doctest::Approx(-4 / 9.84));
    CHECK(WorldToScreen(0, 0) == TPixel{14, 596});
    CHECK(WorldToScreen(1e9f, -1e9f) == TPixel{32000, 32000});
    ZoomToExtents(Box(5, 5, 5, 5));            // a single point
    CHECK(ScaleX == 1);
    CHECK(ViewMaxX == 40);
}

TEST_CASE("a line that leaves the view and comes back shows where it is in it")
{
    StartView();
    SetDrawMode(CopyMode, 12);
    WorldMoveTo(50, 25);
    WorldLineTo(50, 1e6f);
    WorldLineTo(30, 1e6f);
    WorldLineTo(30, 25);
    CHECK(ColorAt(50, 40) == 12);
    CHECK(ColorAt(30, 40) == 12);
    CHECK(ColorAt(40, 40) == 15);
    CHECK(ColorAt(40, 50) == 15);
}

TEST_CASE("the wheel zooms by half as much again, and the mouse stays on its point")
{
    StartView();
    GraphicMode = 1;
    Script::MoveMouse(300, 400);
    while (!Script::Done()) TrackCursor();
    TrackCursor();
    const auto before = CursorWorldPos;
    const float width = ViewMaxX - ViewMinX;
    Script::TurnWheel(120);
    while (UiInterrupt != InterruptRedrawn) TrackCursor();
    CHECK((ViewMaxX - ViewMinX) * 1.5f == doctest::Approx(width).epsilon(0.03));
    while (!Script::Done()) TrackCursor();
    TrackCursor();
    CHECK(+CursorWorldPos.x == doctest::Approx(+before.x).epsilon(0.01));
    CHECK(+CursorWorldPos.y == doctest::Approx(+before.y).epsilon(0.01));
}

TEST_CASE("points snap to the grid while it is wide enough to be seen")
{
    StartView();
    const struct { float grid; bool shown; float x; } cases[] = {{10, true, 30}, {0.3f, false, 0}, {0, false, 0}};
    for (const auto& c : cases) {
        CAPTURE(c.grid);
        GridX = GridY = c.grid;
        DrawGrid();
        CHECK(GridShown == c.shown);
        if (!c.shown) continue;
        CursorKind = CursorCrosshair;
        Script::MoveMouse(WorldToScreenX(28), WorldToScreenY(12));
        while (!Script::Done()) TrackCursor();
        TrackCursor();
        CHECK(+CursorWorldPos.x == c.x);
        CHECK(+CursorWorldPos.y == 10);
        HideSoftCursor();
    }
    GridX = GridY = 0;
}

TEST_CASE("rulers and grids stay quick far from the origin")
{
    StartView();
    GridX = GridY = 0.001f;
    WorkAreaRegion.Used = true;
    ZoomToExtents(Box(1e6f, 1e6f, 1e6f + 0.5f, 1e6f + 0.5f));
    DrawGrid();
    DrawPlate(true);
    GridX = GridY = 0;
}

TEST_CASE("the cursor leaves no trace, whatever changed since it was drawn")
{
    StartScreen();
    ToolRadiusPx = 30;
    BuildToolCircleTable();
    for (const int kind : {CursorCrosshair, CursorSolidCrosshair, CursorBox, CursorDrawnArrow}) {
        CAPTURE(kind);
        CursorKind = uint8_t(kind);
        CursorBoxHalfX = CursorBoxHalfY = 12;
        DrawSoftCursor(400, 300);
        CursorKind = CursorArrow;
        ToolRadiusPx = 10;
        BuildToolCircleTable();
        SetViewport(100, 100, 200, 200);
        HideSoftCursor();
        ResetViewport();
        CHECK(GroundIsWhole());
    }
    ToolRadiusPx = 0;
}

TEST_CASE("the steps of a ruler")
{
    const struct { float scale; double step; int decimals; } cases[] = {{1, 50, 0}, {3, 20, 0}, {10, 5, 0}, {1000, 0.1, 2}, {0.01f, 5000, 0}};
    for (const auto& c : cases) {
        CAPTURE(c.scale);
        CHECK(RulerStep(c.scale).step == doctest::Approx(c.step));
        CHECK(RulerStep(c.scale).decimals == c.decimals);
    }
    CHECK(FormatRulerNumber(12.5, 2) == "12.5");
    CHECK(FormatRulerNumber(20, 1) == "20");
    CHECK(FormatRulerNumber(20, 0) == "20");
}

TEST_CASE("notches that wait zoom around the same point, and a held button stays held")
{
    StartView();
    GraphicMode = 0;
    SendInput({.kind = InputEvent::Kind::MouseDown, .button = MouseButton::Left, .buttons = 1, .x = 200, .y = 600});
    TrackCursor();
    const auto before = CursorWorldPos;
    const float scale = ScaleX;
    for (int notch = 0; notch < 4; notch++) {
        SendInput({.kind = InputEvent::Kind::Wheel, .wheel = 120});
        SendInput({.kind = InputEvent::Kind::MouseMove, .buttons = 1, .x = 200, .y = 600});        // a hand trembles
    }
    for (int notch = 0; notch < 4; notch++) TrackCursor();
    CHECK(ScaleX > 4 * scale);
    CHECK(std::abs(CursorWorldPos.x - before.x) < 1 / scale);
    CHECK(std::abs(CursorWorldPos.y - before.y) < 1 / scale);
    CHECK(MouseState() == MouseLeft);
}

TEST_CASE("margins are percent or millimetres, and leave something of the plate")
{
    PlateExtents = Box(0, 0, 100, 200);
    PlateMargins = {.left = 10, .bottom = 5, .right = 95, .top = -30};
    const TPlateMargins margins = PlateMarginsOf();
    CHECK(margins.left == doctest::Approx(10.0 / 105 * 99));
    CHECK(margins.right == doctest::Approx(95.0 / 105 * 99));
    CHECK(margins.bottom == doctest::Approx(10));
    CHECK(margins.top == doctest::Approx(30));
}

TEST_CASE("a vector file shows in the colours of its layers and paths")
{
    StartView();
    HighestLayer = 15;
    const float red = std::bit_cast<float>(RgbColor(255, 0, 0));
    WriteVectorFile("a.tmp", TVectorArray{
        {KindLayer, 2, 0, 0}, {KindContour, 10, 10, 0}, {KindPoint, 90, 10, 0},
        {KindLayer, 40, 0, 0}, {KindContour, 10, 20, 0}, {KindPoint, 90, 20, 0},       // above the highest: that one's colour
        {KindLayer, 60, 0, 0}, {KindContour, 10, 25, 0}, {KindPoint, 90, 25, 0},       // no such layer
        {KindToolCorner, 0, 0, red}, {KindContour, 10, 30, 0}, {KindPoint, 90, 30, 0}, {KindPenUp, 90, 40, 0}, {KindLine, 10, 40, 0},
    });
    DrawVectorFile("a.tmp", CopyMode, 6, 0);
    CHECK(ColorAt(50, 10) == LayerColor(2));
    CHECK(ColorAt(50, 20) == LayerColor(15));
    CHECK(ColorAt(50, 25) == LayerColor(15));
    CHECK(ColorAt(50, 30) == 12);
    CHECK(ColorAt(50, 40) == 12);
    CHECK(ColorAt(90, 35) == 15);              // travel doesn't show
    DrawVectorFile("a.tmp", CopyMode, 6, KeepLayerColors | KeepPathColors);
    for (const float y : {10.0f, 20.0f, 30.0f}) CHECK(ColorAt(50, y) == 6);
    DrawVectorFile("a.tmp", CopyMode, 6, DrawTravel);
    CHECK(ColorAt(90, 35) == 7);
}

TEST_CASE("holes that are smaller than a pixel show")
{
    StartView();
    constexpr float drills = 70, small = 0.01f;
    TVectorArray path{{KindToolPlunge, drills, 0, 0}};
    for (const float x : {20.0f, 40.0f}) path.insert(path.end(), {{KindContour, x, 20, 0}, {KindLine, x + small, 20, 1}, {KindLine, x, 20, 1}});
    path.push_back({KindPathEnd, 0, 0, 0});
    WriteVectorFile("a.tmp", path);
    DrawVectorFile("a.tmp", CopyMode, 6, 0);
    for (const float x : {20.0f, 40.0f}) {
        const TPixel hole = WorldToScreen(x, 20);
        int drawn = 0;
        for (int i = -4; i <= 4; i++) drawn += PixelColorIndex(hole.x + i, hole.y) == 6;
        CHECK(drawn > 1);
    }
}

TEST_CASE("closed shapes are marked with dots, also the last one of a file")
{
    StartView();
    TVectorArray records{{KindContour, 10, 10, -1}};
    for (const auto& [x, y] : {std::pair(90.0f, 10.0f), {90.0f, 40.0f}, {10.0f, 40.0f}, {10.0f, 10.0f}}) records.push_back({KindPoint, x, y, 0});
    for (const bool closed : {false, true}) {
        CAPTURE(closed);
        records[0].z = closed ? -1.0f : 0.0f;
        WriteVectorFile("a.tmp", records);
        DrawVectorFile("a.tmp", CopyMode, 6, 0);
        int drawn = 0;
        const TPixel start = WorldToScreen(20, 10);
        for (int i = 0; i < 100; i++) drawn += PixelColorIndex(start.x + i, start.y) == 6;
        CHECK(drawn == (closed ? 50 : 100));
    }
}

TEST_CASE("Esc stops the drawing of a long file when the user says so")
{
    StartView();
    WriteVectorFile("a.tmp", TVectorArray(12000, {KindPoint, 20, 20, 0}));
    PutParam(GeneralBlock, TGeneralSettings{});
    PushKey(27);
    DrawVectorFile("a.tmp", CopyMode, 6, 0);                   // fast drawing leaves the key to the command
    CHECK(ReadKeyCode() == 27);
    PutParam(GeneralBlock, TGeneralSettings{.FastPathLimit = 1});
    for (const bool stops : {true, false}) {
        CAPTURE(stops);
        ErrorCode = 0;
        PushKey(27);
        Script::PressButton(stops ? "Ja" : "Nein");
        DrawVectorFile("a.tmp", CopyMode, 6, 0);
        CHECK(ErrorCode == (stops ? 1 : 0));
    }
}
