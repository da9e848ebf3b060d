#include "pictures/tracing/outline_tracer.h"

#include <algorithm>
#include <functional>

#include "services/logged_files.h"
#include "ui/progress.h"
#include "ui/widgets/fields.h"

namespace {

constexpr int LongestSpeck = 6, RowsBetweenPolls = 64;    // steps around it

// Counter-clockwise as seen on the screen, where rows grow downwards.
constexpr TPixel Moves[8] = {{1, 0}, {1, -1}, {0, -1}, {-1, -1}, {-1, 0}, {-1, 1}, {0, 1}, {1, 1}};
constexpr int East = 0, West = 4;

using TBoundary = std::vector<TPixel>;         // pixels with the ink on their right; the last is the first again

// Every boundary passes the left or right side of some pixel, and no two pass the same one. So these sides are noted,
// and one that isn't yet begins a new boundary: that finds the hole behind a wall of a single pixel, too.
class TBoundaryFinder {
public:
    explicit TBoundaryFinder(const TBitRaster& picture) : raster(picture), passedWest(picture.Width(), picture.Height()), passedEast(passedWest)
    {
        raster.ClearBorder();
    }
    bool VisitAll(const std::function<void(const TBoundary&)>& visit);        // false: stopped by the user

private:
    int NextDirection(TPixel pixel, int from);
    TBoundary TraceOneOutline(TPixel start, int background);

    TBitRaster raster, passedWest, passedEast;
};

// The first ink clockwise from a neighbour; -1: there is none.
int TBoundaryFinder::NextDirection(TPixel pixel, int from)
{
    for (int turn = 1; turn <= 8; turn++) {
        const int direction = (from - turn) & 7;
        if (raster.At(pixel.x + Moves[direction].x, pixel.y + Moves[direction].y)) return direction;
        if (direction == West) passedWest.Set(pixel.x, pixel.y);
        if (direction == East) passedEast.Set(pixel.x, pixel.y);
    }
    return -1;
}

// An outline may come through its start several times, and is done when it would go on from there as at first.
TBoundary TBoundaryFinder::TraceOneOutline(TPixel start, int background)
{
    TBoundary boundary{start};
    const int first = NextDirection(start, background);
    if (first < 0) return boundary;
    TPixel pixel = start;
    int direction = first;
    do {
        pixel = {pixel.x + Moves[direction].x, pixel.y + Moves[direction].y};
        boundary.push_back(pixel);
        direction = NextDirection(pixel, direction + 4);
    } while (pixel != start || direction != first);
    return boundary;
}

bool TBoundaryFinder::VisitAll(const std::function<void(const TBoundary&)>& visit)
{
    ProgressStartIfOn(raster.Height());
    for (int y = 1; y + 1 < raster.Height(); y++) {
        if (y % RowsBetweenPolls == 0) {
            ProgressUpdate(y);
            if (EscPressed()) return Fail(ErrorAborted);
        }
        const auto row = raster.Row(y);
        bool inside = false;
        for (size_t byte = 0; byte < row.size(); byte++) {
            if (row[byte] == (inside ? 0xFF : 0)) continue;
            for (int x = int(byte) * 8; x < int(byte + 1) * 8; x++) {
                if (raster.At(x, y) == inside) continue;
                inside = !inside;
                if (inside && !passedWest.At(x, y)) visit(TraceOneOutline({x, y}, West));
                if (!inside && !passedEast.At(x - 1, y)) visit(TraceOneOutline({x - 1, y}, East));
            }
        }
    }
    return true;
}

// In pixels, y upwards from the raster's lower edge.
TTracedLine LineOf(std::span<const TPixel> pixels, int height)
{
    TTracedLine line;
    line.reserve(pixels.size());
    for (const TPixel pixel : pixels) line.push_back({double(pixel.x), double(height - pixel.y)});
    return line;
}

void AppendPlaced(TVectorArray& records, const TTracedLine& line, const TRasterPlace& place)
{
    const size_t first = records.size();
    for (const auto& point : line) {
        const uint8_t kind = &point == &line.front() ? KindContour : KindPoint;
        records.push_back({kind, float(point.x * place.scaleX + place.offsetX), float(point.y * place.scaleY + place.offsetY)});
    }
    if (place.echo) place.echo(std::span(records).subspan(first));
}

TVectorArray TraceOutlines(const TBitRaster& raster, const TRasterPlace& place, int leastPoints,
                           const std::function<TTracedLine(const TTracedLine&)>& stage)
{
    TVectorArray records;
    const bool done = TBoundaryFinder(raster).VisitAll([&](const TBoundary& boundary) {
        if (int(boundary.size()) > leastPoints) AppendPlaced(records, stage(LineOf(boundary, raster.Height())), place);
    });
    return done ? records : TVectorArray{};
}

}  // namespace

TVectorArray TraceScanOutlines(const TBitRaster& raster, const TRasterPlace& place, const TPointReduction& reduction)
{
    return TraceOutlines(raster, place, LongestSpeck, [&](const TTracedLine& line) { return ReducedPoints(OffsetOutline(line, HalfPixel), reduction); });
}

TVectorArray TraceScanApproximated(const TBitRaster& raster, const TRasterPlace& place, const TApproximation& how)
{
    constexpr int mostForSpecks = 20;
    constexpr float widestOffset = 2;
    return TraceOutlines(raster, place, std::clamp(how.leastPoints, LongestSpeck, mostForSpecks), [&](const TTracedLine& line) {
        return SmoothedOutline(OffsetOutline(line, std::min(how.offset, widestOffset)), how.smoothing);
    });
}

TVectorArray TraceScanLines(const TBitRaster& raster, const TRasterPlace& place, const TPointReduction& reduction)
{
    TVectorArray records;
    TBitRaster drawn(raster.Width(), raster.Height());
    const auto append = [&](std::span<const TPixel> run) {
        const auto leadsAway = [&](TPixel pixel) { return std::abs(pixel.x - run[0].x) > 1 || std::abs(pixel.y - run[0].y) > 1; };
        if (std::ranges::any_of(run, leadsAway)) AppendPlaced(records, ReducedPoints(LineOf(run, raster.Height()), reduction), place);
    };
    const bool done = TBoundaryFinder(raster).VisitAll([&](const TBoundary& boundary) {
        size_t first = 0;                     // a line begins on the last pixel that is drawn already, so that they touch
        for (size_t i = 1; i < boundary.size(); i++) {
            if (drawn.At(boundary[i].x, boundary[i].y)) {
                append(std::span(boundary).subspan(first, i - first));
                first = i;
            }
            drawn.Set(boundary[i].x, boundary[i].y);
        }
        append(std::span(boundary).subspan(first));
    });
    return done ? records : TVectorArray{};
}
