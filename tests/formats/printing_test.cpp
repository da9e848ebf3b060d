#include "formats/printing.h"

#include "platform/picture.h"
#include "services/file_handles.h"
#include "services/parameter_store.h"
#include "services/vector_arrays.h"
#include "support/main_screen.h"
#include "ui/drawing.h"
#include "ui/vector_painter.h"

namespace {

const TVectorArray Drawing{                    // as it is collected: in layer 4 a square with a square hole, in layer 2 an open corner
    {KindLayer, 0, 0, 5},
    {KindContour, 10, 10, 0}, {KindPoint, 50, 10, 0}, {KindPoint, 50, 50, 0}, {KindPoint, 10, 50, 0}, {KindPoint, 10, 10, 0},
    {KindPoint, 20, 20, PenUpDepth}, {KindPoint, 40, 20, 0}, {KindPoint, 40, 40, 0}, {KindPoint, 20, 40, 0}, {KindPoint, 20, 20, 0},
    {KindLayer, 1, 0, 3},
    {KindContour, 60, 60, 0}, {KindPoint, 90, 60, 0}, {KindPoint, 90, 90, 0},
};

struct TPictures : TMainScreen {
    TCanvas picture;                            // of the plate, ten pixels a millimetre
    TPictures()
    {
        PlateExtents = {{KindBoxMin, 0, 0}, {KindBoxMax, 100, 100}};
        WriteVectorFile("drawing.TMP", Drawing);
        PutParam(OutputFolderBlock, TText<255>(DataFolder));
    }
    void draw(char rendering, bool colored, uint8_t backgroundKind = 2)
    {
        TViewSettings settings;
        settings.BackgroundKind = backgroundKind;
        settings.PrintFilled = rendering;
        settings.PrintLayerColors = colored ? 'J' : 'N';
        settings.PrintPenWidth = 3;
        settings.PictureWidth = 1500;          // ten pixels a millimetre from the lower left corner, and the margin above
        settings.PictureHeight = 1009;
        PutParam(ViewBlock, settings);
        DeleteFileIfThere("picture.BMP");
        Script::PressKeys("picture.bmp\r");
        Script::PressKey(Key::F1);
        const float scale = ScaleX;
        ExportPicture("drawing.TMP");
        CHECK(ScaleX == scale);
        CHECK(Script::Done());
        picture = LoadCanvas("picture.BMP");
    }
    uint32_t at(int x, int y) const { return picture.PixelAt(10 * x, 1008 - 10 * y) & 0xFFFFFF; }
};

constexpr uint32_t White = 0xFFFFFF;
uint32_t ColorOfLayer(int layer) { return SwapRedBlue(ColorOfIndex(LayerColor(layer))); }

}  // namespace

TEST_CASE_FIXTURE(TPictures, "a picture shows the plate in outlines or filled, with holes, in the layers' colours or black")
{
    draw('N', true);
    REQUIRE(picture.Width() == 1500);
    CHECK(at(50, 30) == ColorOfLayer(4));
    CHECK(at(40, 30) == ColorOfLayer(4));
    CHECK(at(15, 15) == White);                // nothing between the two shapes
    CHECK(at(75, 60) == ColorOfLayer(2));

    draw('J', true);
    CHECK(at(15, 30) == ColorOfLayer(4));
    CHECK(at(30, 30) == White);
    CHECK(at(75, 60) == ColorOfLayer(2));
    CHECK(at(80, 70) == White);                // open, so it has no inside

    const auto onWhite = ColorOfLayer(4);
    constexpr uint8_t black = 4;              // the screen, not the paper
    draw('N', true, black);
    CHECK(at(50, 30) == onWhite);

    draw('J', false);
    CHECK(at(15, 30) == 0);
    CHECK(at(75, 60) == 0);
}
