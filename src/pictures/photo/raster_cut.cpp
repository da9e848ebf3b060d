#include "pictures/photo/raster_cut.h"

#include <random>

#include "pictures/photo/raster_pages.h"
#include "platform/clock.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "store/plane_geometry.h"
#include "ui/drawing.h"
#include "ui/progress.h"
#include "ui/soft_cursor.h"
#include "ui/world_view.h"

namespace {

// In the order in which they are added as a cell gets darker; in pitches from its middle.
struct TDot { float x, y; };
constexpr TDot Dots9[] = {{0, 0}, {1, 1}, {-1, -1}, {-1, 1}, {1, -1}, {0, 1}, {0, -1}, {-1, 0}, {1, 0}};
constexpr TDot Dots16[] = {
    {-0.5, 0.5},  {1.5, -1.5}, {-1.5, -1.5}, {1.5, 1.5}, {-1.5, 1.5}, {0.5, -0.5}, {-1.5, -0.5}, {1.5, 0.5},
    {-0.5, -1.5}, {-0.5, 1.5}, {-0.5, -0.5}, {0.5, 0.5}, {-1.5, 0.5}, {0.5, 1.5},  {1.5, -0.5},  {0.5, -1.5},
};
constexpr TDot Dots25[] = {
    {-1, 1}, {1, 0},  {0, -2},  {-2, -1}, {1, 2}, {2, -2}, {-1, 0},  {-2, 2}, {2, 1}, {1, -1}, {-2, -2}, {-2, 1}, {0, 2},
    {2, 0},  {0, -1}, {-1, -2}, {0, 1},   {2, 2}, {2, -1}, {-1, -1}, {0, 0},  {1, 1}, {1, -2}, {-2, 0},  {-1, 2},
};

std::span<const TDot> DitherPattern(int method)           // none for the cuts
{
    if (method == Dither9) return Dots9;
    if (method == Dither16) return Dots16;
    if (method == Dither25) return Dots25;
    return {};
}

class TRasterCutter {
public:
    TRasterCutter(const TReliefGrid& picture, const TPhotoCutParams& settings, unsigned seed) : photo(picture), params(settings), random(seed) {}
    std::optional<TVectorArray> cutAll();

private:
    std::vector<double> cutWidths(const std::vector<double>& columnSums, int rows) const;
    void cutLine(const std::vector<double>& widths, double y);
    void previewCell(double width, double x, double y) const;
    void cutCell(double width, double x, double y);
    void ditherCell(double darkness, double x, double y, int mirror);
    void add(TVectorRecordKind kind, double x, double y, double z = 0)
    {
        paths.push_back({kind, float(photo.header.OriginX + x), float(photo.header.OriginY + y), float(z)});
    }

    const TReliefGrid& photo;
    const TPhotoCutParams params;
    std::mt19937 random;
    const double cell = RasterCellSize(params), half = cell / 2;
    const double widening = 1 + params.WidthPercent / 100.0, depthOfWidth = widening / FlankSlope(params);
    const std::span<const TDot> pattern = DitherPattern(params.RasterMethod);
    const TGreyCurve curve{params.GreyCurve};
    int direction = 1;                        // of the next line
    TVectorArray paths;
};

std::optional<TVectorArray> TRasterCutter::cutAll()
{
    const auto& h = photo.header;
    const int black = std::min<int>(h.RawMin, 0);
    std::vector<double> columnSums(h.Columns);
    double limit = cell;
    ProgressStartIfOn(photo.rows());
    for (int read = 0, inBand = 0;;) {
        if (read * double(h.SpacingY) > limit) {
            if (inBand > 0) cutLine(cutWidths(columnSums, inBand), PhotoHeight(h) - (limit - half));
            if (!GoesOnAt(read)) return std::nullopt;
            std::ranges::fill(columnSums, 0);
            limit += cell;
            inBand = 0;
            continue;
        }
        if (read == photo.rows()) return std::move(paths);
        const auto row = photo.row(photo.rows() - ++read);
        for (size_t column = 0; column < row.size(); column++) columnSums[column] += (IsEmptyCell(row[column]) ? +h.RawMax : +row[column]) - black;
        inBand++;
    }
}

// How wide each cell of a band is cut: half a cell for black, 0 and less for white.
std::vector<double> TRasterCutter::cutWidths(const std::vector<double>& columnSums, int rows) const
{
    const int range = std::max(photo.header.RawMax - photo.header.RawMin, 1);
    std::vector<double> widths;
    double sum = 0, columns = 0;
    for (size_t column = 0;; column++) {
        while (double(column) * photo.header.SpacingX > double(widths.size() + 1) * cell) {
            widths.push_back((1 - sum / std::max(columns * rows, 1.0) / range) * half);
            sum = columns = 0;
        }
        if (column == columnSums.size()) return widths;
        sum += columnSums[column];
        columns++;
    }
}

void TRasterCutter::cutLine(const std::vector<double>& widths, double y)
{
    constexpr double leastWidth = 0.01;
    constexpr int previewColor = 13;
    if (widths.size() < 2) return;
    HideSoftCursor();
    SetDrawMode(CopyMode, previewColor);
    const bool skipsWhite = pattern.empty() || !params.Invert;           // or it gets the most dots
    bool lifted = true;
    int cut = 0;
    for (size_t step = 0; step < widths.size(); step++) {
        const size_t index = direction > 0 ? step : widths.size() - 1 - step;
        const double x = double(index) * cell + half;
        if (skipsWhite && widths[index] < leastWidth) {
            lifted = true;
            continue;
        }
        previewCell(widths[index], x, y);
        if (lifted) add(KindContour, params.RasterMethod == RasterSteps ? x - direction * half : x, y);
        lifted = false;
        if (pattern.empty()) cutCell(widths[index], x, y);
        else ditherCell(widths[index] / half, x, y, cut++);
    }
    direction = -direction;
}

// Cells smaller than the screen's pixels would only cover the picture.
void TRasterCutter::previewCell(double width, double x, double y) const
{
    const auto atX = float(photo.header.OriginX + x), atY = float(photo.header.OriginY + y);
    if (cell * ScaleX < 1 || atX <= ViewMinX || atX >= ViewMaxX || atY <= ViewMinY || atY >= ViewMaxY) return;
    const TPixel at = WorldToScreen(atX, atY);
    const int reach = NearestWithin(width * ScaleX, 0, 1000);
    if (reach == 0) SetPixelIndex(at.x, at.y, CurrentColorIndex);
    else DrawRectOutline(at.x - reach, at.y - reach, at.x + reach, at.y + reach);
}

// A cross is as long as it is wide, whatever the tool's angle: a longer one would cut through the cells beside it.
void TRasterCutter::cutCell(double width, double x, double y)
{
    const double depth = width * depthOfWidth, reach = direction * width * widening * widening;
    const int method = params.RasterMethod;
    if (method == RasterHoles) add(KindContour, x, y);
    if (method == RasterVCross) add(KindLine, x - reach, y, -params.Offset);
    add(KindLine, x, y, depth);
    if (method == RasterVCross) add(KindLine, x + reach, y, -params.Offset);
    if (method == RasterSteps) add(KindLine, x + direction * half, y, depth);
}

// The pattern is mirrored from cell to cell, or it would show as stripes.
void TRasterCutter::ditherCell(double darkness, double x, double y, int mirror)
{
    const double tone = (params.Invert ? 1 - curve(darkness) : curve(darkness)) - params.Brightness;
    const double pitch = cell / std::sqrt(pattern.size()), signX = mirror & 1 ? -1 : 1, signY = mirror & 2 ? -1 : 1;
    const auto stray = [&] { return std::uniform_real_distribution(-1.0, 1.0)(random) * params.Scatter; };
    const int most = int(pattern.size());
    for (const auto& dot : pattern.first(NearestWithin(tone * most, 0, most))) {
        const double dotX = x + pitch * (dot.x * signX + stray()), dotY = y + pitch * (dot.y * signY + stray());
        add(KindContour, dotX, dotY);
        add(KindPoint, dotX, dotY);
    }
}

TToolRecord RasterTool(const TPhotoCutParams& params)
{
    TToolRecord tool;
    tool.FrText = "RasterCut2" + RealToText(8, 3, RasterCellSize(params));
    tool.FrS = params.TipWidth;
    tool.FWi = std::max(+params.FlankAngle, LeastRasterAngle);
    tool.FEt = params.Depth;
    tool.Off = params.Offset;
    tool.VXY = tool.EVZ = 5;
    tool.Spd = 30000;
    tool.WSt = 1;
    tool.ToolColor = 1;
    return tool;
}

// The picture's, so that a zero point at its corner doesn't depend on what is white.
TExtents3D RasterBox(const TReliefHeader& h, const TPhotoCutParams& params)
{
    const double widening = DitherPattern(params.RasterMethod).empty() ? 1 + params.WidthPercent / 100.0 : 1;
    const auto depth = float(RasterCellSize(params) / 2 * widening / FlankSlope(params));
    return {{KindBoxMin, h.OriginX, h.OriginY, 0}, {KindBoxMax, h.OriginX + PhotoWidth(h), h.OriginY + PhotoHeight(h), depth}};
}

}  // namespace

float RasterCellSize(const TPhotoCutParams& params)
{
    const auto dots = DitherPattern(params.RasterMethod).size();
    if (dots == 0) return 2 * std::sqrt(std::nearbyint(+params.RasterCount)) * params.TipWidth;
    return float((params.Depth * FlankSlope(params) + params.TipWidth) * std::sqrt(dots) * (1 + params.Density));
}

std::optional<TVectorArray> RasterCutPaths(const TReliefGrid& photo, const TPhotoCutParams& params, unsigned seed)
{
    return TRasterCutter(photo, params, seed).cutAll();
}

bool GenerateRasterCut(TReliefGrid photo, const TPhotoCutParams& params)
{
    constexpr double mostCuts = 2e7;
    constexpr int textTooFine = 5106;
    const double cell = RasterCellSize(params), cutsOfCell = std::max<double>(double(DitherPattern(params.RasterMethod).size()), 1);
    auto& h = photo.header;
    if (!(cell > 0 && PhotoWidth(h) / cell * PhotoHeight(h) / cell * cutsOfCell <= mostCuts)) {
        ErrorBox(textTooFine);
        return false;
    }
    SetRawRange(h, std::min(+h.RawMin, +ReadCurrentReliefHeader().RawMin), h.RawMax);      // black may lie below the darkest pixel
    if (!WritePhotoPaths(RasterTool(params), RasterCutPaths(photo, params, TickCount()), RasterBox(h, params))) return false;
    ClearOtherPathLayers();
    return true;
}

bool RasterCutCommand(bool dithered)
{
    constexpr int textCellsBelowPixels = 5105;
    auto photo = LoadPhoto();
    if (photo.empty()) return false;
    const auto& h = photo.header;
    auto params = ReadPhotoParams();
    for (;;) {
        if (!(dithered ? RunDitherPage(params, h) : RunRasterPage(params, h))) return false;
        if (RasterCellSize(params) >= std::max(+h.SpacingX, +h.SpacingY)) break;
        InfoBox(GetProgramText(textCellsBelowPixels));     // a cell without a pixel would be cut black
    }
    params.ProgramWidth = float(h.Columns - 1) * h.SpacingX;
    params.ProgramHeight = float(h.Rows - 1) * h.SpacingY;
    StorePhotoParams(params);
    return GenerateRasterCut(std::move(photo), params);
}
