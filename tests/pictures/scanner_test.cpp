#include <filesystem>

#include "pictures/rasters.h"
#include "pictures/scan_files.h"
#include "pictures/scan_view.h"
#include "platform/clipboard.h"
#include "platform/files.h"
#include "platform/picture.h"
#include "platform/text.h"
#include "program/user.h"
#include "services/parameter_store.h"
#include "services/vector_arrays.h"
#include "store/vectors.h"
#include "ui/drawing.h"
#include "ui/soft_cursor.h"
#include "ui/world_view.h"

namespace {

const char* const Sample = "#............... .##.....###..... ################ ..###.#.....#... ...............#";

struct TScannerUser : TProgramUser {
    TScannerUser()
    {
        SaveScanSettings({.ScanResolution = 254});
        TBitRaster raster(200, 160);
        raster.Fill({20, 20, 120, 140}, InkSet);
        StoreScanRaster(raster);
    }
    // Wherever the view has this pixel of the picture by then.
    void click(TPixel pixel, MouseButton button = MouseButton::Left) const
    {
        Script::Call([=] {
            const TPixel at = WorldToScreen((float(pixel.x) + 0.3f) / 10, (160 - float(pixel.y) - 0.3f) / 10);
            const auto held = uint8_t(button == MouseButton::Left ? 1 : 2);
            SendInput({.kind = InputEvent::Kind::MouseMove, .x = at.x, .y = at.y});
            SendInput({.kind = InputEvent::Kind::MouseDown, .button = button, .buttons = held, .x = at.x, .y = at.y});
            SendInput({.kind = InputEvent::Kind::MouseUp, .button = button, .x = at.x, .y = at.y});
        });
        waitForButtons();
    }
};

}  // namespace

TEST_CASE_FIXTURE(TProgramUser, "a picture comes back from a PCX file, and from a BMP file whichever colour that names first")
{
    const auto sample = RasterOf(Sample);
    REQUIRE(SaveScanAsPcx("a.pcx", sample));
    REQUIRE(LoadScanPicture("a.pcx"));
    CHECK(Text(ReadScanRaster()) == Sample);

    for (const bool blackFirst : {true, false}) {
        TPicture picture{.width = 13, .height = 5, .bits = 1, .palette = {blackFirst ? 0u : 0xFFFFFFu, blackFirst ? 0xFFFFFFu : 0u}};
        for (int i = 0; i < 13 * 5; i++) picture.pixels.push_back(sample.At(i % 13, i / 13) != blackFirst);
        REQUIRE(SavePicture("a.bmp", picture));
        REQUIRE(LoadScanPicture("a.bmp"));
        CHECK(Text(ReadScanRaster()) == "#............... .##.....###..... #############... ..###.#.....#... ................");
    }
}

TEST_CASE_FIXTURE(TProgramUser, "what can't be read leaves the picture alone, and a strip that is too long is cut")
{
    StoreScanRaster(RasterOf(Sample));
    WriteWholeFile("damaged.tif", "II*\0 no picture at all");
    SaveCanvas("colours.bmp", TCanvas(20, 20, 0xFF0000));
    for (const char* file : {"damaged.tif", "colours.bmp"}) {
        Script::PressKeys("\r");
        CHECK(!LoadScanPicture(file));
    }
    CHECK(Text(ReadScanRaster()) == Sample);

    SavePicture("strip.bmp", {.width = 70000, .height = 5, .bits = 1, .pixels = std::vector<uint8_t>(350000), .palette = {0, 0xFFFFFF}});
    Script::PressButton("OK");
    CHECK(LoadScanPicture("strip.bmp"));
    CHECK(ReadScanRaster().Width() == LongestScanSide);
}

TEST_CASE_FIXTURE(TProgramUser, "the picture keeps its size when a crash has cost the settings")
{
    StoreScanRaster(RasterOf(Sample));
    SaveScanSettings({.ScanWidth = 8, .ScanHeight = 10});
    PrepareScanRaster();
    CHECK(Text(ReadScanRaster()) == Sample);
    CHECK(ScanPixelSize(LoadScanSettings()) == 1387.0f / 16384);
}

TEST_CASE_FIXTURE(TScannerUser, "a picture is retouched and traced, and the drawing has its outlines")
{
    choose(Scanner);
    Script::Call([] {
        HideSoftCursor();
        const TPixel ink = WorldToScreen(3, 3), paper = WorldToScreen(13, 3);
        CHECK(DrawingTarget().PixelAt(ink.x, ink.y) == ScanInkColor);
        CHECK(DrawingTarget().PixelAt(paper.x, paper.y) == ScanPaperColor);
    });
    choose(ClearScanBox);                      // a notch
    for (const TPixel pixel : {TPixel{100, 10}, {150, 60}, {150, 60}}) click(pixel);
    choose(FillScanPolygon);
    for (const TPixel pixel : {TPixel{140, 100}, {180, 100}, {180, 140}, {140, 140}}) click(pixel);
    click({150, 60}, MouseButton::Right);
    click({150, 60});
    choose(ScanPen);
    click({190, 30});
    click({50, 50}, MouseButton::Right);
    Script::PressKeys("\x1B");
    choose(ScanToOutlines);
    Script::PressKey(Key::F2);                 // the list of resolutions, closed without a choice
    waitForButtons();
    Script::PressKeys("\x1B");
    waitForButtons();
    Script::PressKeys("\r\r\r");
    waitForButtons();
    Script::PressKeys("\r\r\r\r");
    waitForButtons();
    Script::Call([] { CHECK(ActiveModule == ModuleMain); });
    run();

    const auto raster = ReadScanRaster();
    CHECK(raster.At(190, 30));
    CHECK(!raster.At(50, 50));
    auto outlines = ReadVectorFile("Layer0.TMP");
    CHECK(std::ranges::count(outlines, KindContour, &TVectorRecord::kind) == 2);
    for (const auto corner : {P(2, 14), P(10, 14), P(12, 10), P(12, 2), P(14, 6), P(18.1f, 2)})
        CHECK(std::ranges::any_of(outlines, [&](const auto& r) { return std::hypot(r.x - corner.x, r.y - corner.y) < 0.01f; }));
}

TEST_CASE_FIXTURE(TScannerUser, "a layer that was to be replaced stays when the tracing is cancelled")
{
    WriteVectorFile("Layer0.TMP", TVectorArray{Start(1, 2), P(3, 4)});
    choose(Scanner);
    choose(ScanToOutlines);
    Script::PressKey(Key::F1);
    waitForButtons();
    Script::PressKeys("\x1B");
    choose(CommandLeaveModule);
    run();
    CHECK(Text(ReadVectorFile("Layer0.TMP")) == "11(1 2) 10(3 4)");
}

TEST_CASE_FIXTURE(TScannerUser, "the scanner's picture goes before one that was on the clipboard already")
{
    SaveScanAsPcx("page.pcx", RasterOf(Sample));
    WriteWholeFile("scan", "#!/bin/sh\ncp page.pcx Scanned.PCX\n");
    std::filesystem::permissions(SystemPath("scan"), std::filesystem::perms::owner_all);
    PutParam(ScannerProgramBlock, TText<255>(ExpandPath("scan")));
    TCanvas copied(8, 5, 0);
    copied.Row(0)[2] = 0x101010;                            // only black is ink
    SetClipboardPicture(copied);
    choose(Scanner);
    choose(ScannerAndPictures);
    pick(2);
    Script::Call([] {
        CHECK(Text(ReadScanRaster()) == Sample);
        WriteWholeFile("scan", "#!/bin/sh\n");
    });
    choose(ScannerAndPictures);
    pick(2);
    Script::PressButton("OK");                 // it left nothing
    Script::Call([] { CHECK(Text(ReadScanRaster()) == Sample); });
    choose(ScannerAndPictures);
    pick(1);
    run();
    CHECK(Text(ReadScanRaster()) == "##.##### ######## ######## ######## ########");
}
