#include <doctest/doctest.h>

#include <random>

#include "pictures/raster_passes.h"
#include "pictures/rasters.h"

TEST_CASE("rectangles and polygons change their own pixels, and none outside the raster")
{
    TBitRaster raster(13, 3);
    raster.Fill({2, 0, 5, 1}, InkSet);
    raster.Fill({6, 1, 99, 99}, InkSet);
    raster.Fill({-5, 2, 9, 3}, InkInvert);
    raster.Fill({15, -1, 16, 2}, InkClear);
    CHECK(Text(raster) == "..###........... ......#########. ######...#######");

    TBitRaster triangle(8, 3);
    const TPixel corners[] = {{0, 0}, {8, 4}, {0, 4}};
    triangle.FillPolygon(corners, InkSet);
    CHECK(Text(triangle) == "#....... ###..... #####...");
}

TEST_CASE("erosion, dilation and edges agree with a look at each pixel's neighbours, across the bytes too")
{
    std::mt19937 random(7);
    for (const unsigned inkOfTen : {1u, 9u}) {
        const auto raster = RasterWhere(32, 20, [&](double, double) { return random() % 10 < inkOfTen; });
        TBitRaster eroded(32, 20), dilated(32, 20), edges(32, 20);
        for (int y = 1; y < 19; y++) {
            for (int x = 0; x < 32; x++) {
                int around = 0;
                for (int i = 0; i < 9; i++) around += raster.At(x + i % 3 - 1, y + i / 3 - 1);
                eroded.Set(x, y, around == 9);
                dilated.Set(x, y, around > 0 && x > 0 && x < 31);
                edges.Set(x, y, raster.At(x, y) && !(raster.At(x - 1, y) && raster.At(x + 1, y) && raster.At(x, y - 1) && raster.At(x, y + 1)));
            }
        }
        CHECK(Text(ErodeScanRaster(raster)) == Text(eroded));
        CHECK(Text(DilateScanRaster(raster)) == Text(dilated));
        CHECK(Text(MarkScanEdgePixels(raster)) == Text(edges));
    }
}

TEST_CASE("thinning takes specks and the ends of lines, and leaves the middle of a bar")
{
    CHECK(Text(ThinScanRasterPass(RasterOf("........ .#...... ........ .######. ........"))) == "........ ........ ........ ..####.. ........");

    TBitRaster bar(48, 11);
    bar.Fill({2, 2, 46, 9}, InkSet);
    for (int pass = 0; pass < 5; pass++) bar = ThinScanRasterPass(bar);
    for (int x = 10; x < 38; x++)
        for (int y = 0; y < 11; y++) CHECK(bar.At(x, y) == (y == 5));
}

TEST_CASE("smoothing, doubling and cropping")
{
    CHECK(Text(ScanSmoothPass(RasterOf("........ .#...... .##..... ........ ........"))) == "........ .#...... ..#..... ........ ........");
    CHECK(Text(ScanSmoothPass(RasterOf("######## ....#... ....#... ....#..."))) == "######## ...###.. ....#... ....#...");
    CHECK(Text(DoubleScanRaster(RasterOf("#..##.#."))) == "##....####..##.. ##....####..##..");

    const auto cropped = CropScanRaster(RasterOf("........#....... ........##....## ................"), {13, 1, 15, 2});
    CHECK(Text(cropped).substr(0, 17) == "##....## ........");
    CHECK(cropped.Height() == 16);
}
