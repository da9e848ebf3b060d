#include "pictures/scan_view.h"

#include <algorithm>
#include <cmath>

#include "store/redraw.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/work_area.h"
#include "ui/world_view.h"

namespace {

constexpr int MostSamples = 4;                // along each side of a pixel of the screen

// The picture's columns or rows that a run of the screen's pixels shows, so many for each.
struct TSamples {
    int first = 0, each = 1;
    std::vector<int> places;

    // The origin is where the picture begins on the screen.
    TSamples(int low, int high, double origin, double zoom, int pictureSize) : each(std::clamp(int(std::ceil(1 / zoom)), 1, MostSamples))
    {
        first = int(std::clamp<double>(std::round(origin), low, high));
        const int end = int(std::clamp<double>(std::round(origin + pictureSize * zoom), first, high));
        for (int pixel = first; pixel < end; pixel++)
            for (int k = 0; k < each; k++) places.push_back(int(std::floor((pixel + (k + 0.5) / each - origin) / zoom)));
    }
    int Count() const { return int(places.size()) / each; }
    std::span<const int> Of(int index) const { return std::span(places).subspan(size_t(index * each), size_t(each)); }
};

}  // namespace

void DrawScanPicture()
{
    const auto raster = ReadScanRaster();
    const double pixelSize = ScanPixelSize(LoadScanSettings());
    const TSamples columns(WorkLeft, WorkRight + 1, WorkLeft - double(ViewMinX) * ScaleX, pixelSize * ScaleX, raster.Width());
    const TSamples rows(WorkTop, WorkBottom + 1, WorkBottom - (raster.Height() * pixelSize - ViewMinY) * ScaleY, pixelSize * ScaleY, raster.Height());
    if (columns.Count() == 0) return;

    std::vector<TColor> shades, line(size_t(columns.Count()));
    const int samples = columns.each * rows.each;
    const double strength = GraphicMode == ModeScan ? 1 : 0.5;         // the drawing's lines have to show on it
    for (int ink = 0; ink <= samples; ink++) shades.push_back(MixRGB(ScanPaperColor, ScanInkColor, strength * ink / samples));
    HideSoftCursor();
    for (int row = 0; row < rows.Count(); row++) {
        for (int column = 0; column < columns.Count(); column++) {
            size_t ink = 0;
            for (const int y : rows.Of(row))
                for (const int x : columns.Of(column)) ink += raster.At(x, y);
            line[size_t(column)] = shades[ink];
        }
        DrawRGBImage(columns.first, rows.first + row, columns.Count(), line);
    }
}

void FitScanToView()
{
    constexpr float largestZoom = 4;          // pixels of the screen for one of the picture
    auto box = ScanRasterPresent() ? ScanWorldBox() : PlateExtents;
    box.max.y = std::max(+box.max.y, box.min.y + float(WorkBottom - WorkTop) / largestZoom * ScanPixelSize(LoadScanSettings()));
    GridShown = false;                        // or it would catch the cursor
    RedrawToExtents("", box, ModeScan);
}

void RedrawScanView() { RedrawView("", ModeScan); }
