#include "pictures/scan_view.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "services/number_format.h"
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
    std::span<const int> Of(int index) const { return std::span(places).subspan(index * each, each); }
};

// Pixels of the screen for one of the picture: 1 to 6 or 8, or one for a whole number of them. So all are equally wide.
constexpr double LargestZoom = 8, SmallestZoom = 1.0 / 141;
constinit double AskedZoom = 0, ShownZoom = 0;            // the last ones; 0: the next has nothing to do with them

double WholeZoomUpTo(double zoom)
{
    if (zoom < 1) return std::max(1 / std::ceil(1 / zoom - 1e-6), SmallestZoom);
    return zoom >= LargestZoom ? LargestZoom : std::min(std::floor(zoom), 6.0);
}

double WholeZoomAbove(double zoom) { return zoom < 1 ? 1 / (std::round(1 / zoom) - 1) : zoom < 6 ? zoom + 1 : LargestZoom; }

// About the middle of the view. One notch of the wheel always makes a difference, and moving the view none.
void SetPreviewScale(double pixelSize)
{
    constexpr double noticeable = 1.1;
    const double asked = ScaleX * pixelSize;
    if (std::exchange(AskedZoom, asked) != asked) {
        if (ShownZoom == 0 || asked < ShownZoom / noticeable) ShownZoom = WholeZoomUpTo(asked);
        else if (asked > ShownZoom * noticeable) ShownZoom = std::max(WholeZoomUpTo(asked), WholeZoomAbove(ShownZoom));
    }
    const float middleX = (ViewMinX + ViewMaxX) / 2, middleY = (ViewMinY + ViewMaxY) / 2;
    ScaleX = ScaleY = float(ShownZoom / pixelSize);
    const float halfWidth = float(WorkRight - WorkLeft) / 2 / ScaleX, halfHeight = float(WorkBottom - WorkTop) / 2 / ScaleY;
    ViewMinX = middleX - halfWidth;
    ViewMaxX = middleX + halfWidth;
    ViewMinY = middleY - halfHeight;
    ViewMaxY = middleY + halfHeight;
    ClearWorkArea();                          // its rulers
}

// Beside the box of the coordinates, which would write over it at once.
void ShowPreviewFactor()
{
    constexpr int width = 48, height = 16;
    FillRectRGB(WorkRight - width, WorkTop, WorkRight - 1, WorkTop + height, ScanPaperColor);
    SetPenColor(ColorBlack);
    DrawTextDialogFont(WorkRight - width + 6, WorkTop + 4, ShownZoom < 1 ? "1/" + IntToText(std::lround(1 / ShownZoom)) : IntToText(std::lround(ShownZoom)));
}

}  // namespace

void DrawScanPicture()
{
    const auto raster = ReadScanRaster();
    const double pixelSize = ScanPixelSize(LoadScanSettings());
    HideSoftCursor();
    const bool alone = GraphicMode == ModeScan && raster.Height() > 0;
    if (alone) SetPreviewScale(pixelSize);
    const TSamples columns(WorkLeft, WorkRight + 1, WorkLeft - double(ViewMinX) * ScaleX, pixelSize * ScaleX, raster.Width());
    const TSamples rows(WorkTop, WorkBottom + 1, WorkBottom - (raster.Height() * pixelSize - ViewMinY) * ScaleY, pixelSize * ScaleY, raster.Height());
    if (columns.Count() == 0) return;

    std::vector<TColor> shades, line(columns.Count());
    const int samples = columns.each * rows.each;
    const double strength = alone ? 1 : 0.5;  // the drawing's lines have to show on it
    for (int ink = 0; ink <= samples; ink++) shades.push_back(MixRGB(ScanPaperColor, ScanInkColor, strength * ink / samples));
    for (int row = 0; row < rows.Count(); row++) {
        for (int column = 0; column < columns.Count(); column++) {
            size_t ink = 0;
            for (const int y : rows.Of(row))
                for (const int x : columns.Of(column)) ink += raster.At(x, y);
            line[column] = shades[ink];
        }
        DrawRGBImage(columns.first, rows.first + row, columns.Count(), line);
    }
    if (alone) ShowPreviewFactor();
}

void FitScanToView()
{
    constexpr float largestZoom = 4.5f;       // which shows as 4
    auto box = ScanRasterPresent() ? ScanWorldBox() : PlateExtents;
    const float spare = std::max(float(WorkBottom - WorkTop) / largestZoom * ScanPixelSize(LoadScanSettings()) - (box.max.y - box.min.y), 0.0f) / 2;
    box.min.y -= spare;
    box.max.y += spare;
    AskedZoom = ShownZoom = 0;
    GridShown = false;                        // or it would catch the cursor
    RedrawToExtents("", box, ModeScan);
}

void RedrawScanView() { RedrawView("", ModeScan); }
