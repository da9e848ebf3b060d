#include "reliefobjects/kernels/band_sweep.h"

#include "store/plane_geometry.h"

namespace {

class TBandPainter {
public:
    TBandPainter(TReliefGrid& target, const TBandSweep& how)
        : grid(target), sweep(how), valley(how.valley ? *how.valley : ProfileIsNotFlat(how.profile)),
          sunk(how.subtract && !how.scaled ? ProfileMaximum(how.profile) : 0) {}

    TRowRange rowsOf(const TBandStroke& stroke) const
    {
        return sweep.profile.length > 0 ? TStrokeFrame(stroke).rows(grid.header, sweep.profile.length) : TRowRange();
    }

    void paint(const TBandStroke& stroke, TRowRange rows) const
    {
        const auto header = grid.header;
        const TStrokeFrame frame(stroke);
        const bool disc = frame.length == 0;
        const double start = stroke.from.z - sunk, rise = disc ? 0 : (stroke.to.z - stroke.from.z) / frame.length;
        for (int row = rows.bottom; row <= rows.top; row++) {
            const double y = YOfRow(header, row);
            const auto columns = frame.columns(header, row, sweep.profile.length);
            for (int column = columns.first; column <= columns.last; column++) {
                const double x = XOfColumn(header, column), along = frame.along(x, y), aside = frame.toLeft(x, y);
                const double distance = disc ? std::sqrt(along * along + aside * aside) : std::abs(aside);
                const double ofPath = start + along * rise, ofProfile = InterpolatedProfileHeight(sweep.profile, distance);
                put(grid.at(row, column), sweep.scaled ? ofPath * ofProfile : ofPath + ofProfile);
            }
        }
    }

private:
    void put(int16_t& cell, double height) const
    {
        if (sweep.subtract && height <= LeastHeight) return;
        const int16_t raw = RawOfHeight(grid.header, height + sweep.baseHeight);
        if (valley ? raw < cell || IsEmptyCell(cell) : raw > cell) cell = raw;
    }

    TReliefGrid& grid;
    const TBandSweep& sweep;
    bool valley;
    double sunk;
};

// A start has no height of its own: a line that stays there gives it one.
TVectorArray PointsWithHeights(TVectorArray points)
{
    for (auto& point : points)
        if (point.kind == KindPoint) point.z = 0;
    if (SamePoint(points[0], points[1])) points.erase(points.begin());
    return points;
}

// Narrows the x range to where slope * x + offset lies between low and high.
void Narrow(double& left, double& right, double slope, double offset, double low, double high)
{
    constexpr double level = 1e-9, onTheEdge = 1e-5;
    if (std::abs(slope) < level) {
        if (offset < low - onTheEdge || offset > high + onTheEdge) right = left - 1e9;
        return;
    }
    const double a = (low - offset) / slope, b = (high - offset) / slope;
    left = std::max(left, std::min(a, b));
    right = std::min(right, std::max(a, b));
}

}  // namespace

TStrokeFrame::TStrokeFrame(const TBandStroke& stroke) : x(stroke.from.x), y(stroke.from.y), length(std::hypot(stroke.to.x - x, stroke.to.y - y))
{
    if (length == 0) return;
    directionX = (stroke.to.x - x) / length;
    directionY = (stroke.to.y - y) / length;
}

TRowRange TStrokeFrame::rows(const TReliefHeader& header, double reach) const
{
    const double endY = y + length * directionY, margin = reach * std::abs(directionX);
    return RowsBetween(header, std::min(y, endY) - margin, std::max(y, endY) + margin);
}

TColumnRange TStrokeFrame::columns(const TReliefHeader& header, int row, double reach) const
{
    const double dy = YOfRow(header, row) - y;
    if (length == 0) {
        const double halfChord = std::sqrt(std::max(reach * reach - dy * dy, 0.0));
        return ColumnsBetween(header, x - halfChord, x + halfChord);
    }
    double left = -length - reach, right = length + reach;
    Narrow(left, right, directionX, dy * directionY, 0, length);
    Narrow(left, right, -directionY, dy * directionX, -reach, reach);
    return ColumnsBetween(header, x + left, x + right);
}

double InterpolatedProfileHeight(const TProfileTable& profile, double distance)
{
    if (!(distance < profile.length)) return profile.endHeight;
    const double place = std::max(distance, 0.0) / profile.step;
    const auto i = size_t(std::min(place, ProfileSamples - 2.0));
    return profile.samples[i] + (place - double(i)) * (profile.samples[i + 1] - profile.samples[i]);
}

TBandStrokes StrokesOfPaths(std::span<const TVectorRecord> paths, bool roundEnds)
{
    if (paths.size() == 2 && SamePoint(paths[0], paths[1])) return {{paths[1], paths[1]}};       // a lone point stands at its own z
    TBandStrokes strokes;
    for (auto& polyline : SplitIntoPolylines(paths)) {
        const auto points = PointsWithHeights(std::move(polyline));
        const bool capped = roundEnds || SamePoint(points.front(), points.back());
        for (size_t i = 0; i < points.size(); i++) {
            if (i > 0 && (points[i - 1].x != points[i].x || points[i - 1].y != points[i].y)) strokes.push_back({points[i - 1], points[i]});
            if (capped || (i > 0 && i + 1 < points.size())) strokes.push_back({points[i], points[i]});
        }
    }
    return strokes;
}

bool SweepStrokes(TReliefGrid& grid, const TBandSweep& sweep, std::span<const TBandStroke> strokes)
{
    const TBandPainter painter(grid, sweep);
    return DrawShapes(grid.header, strokes.size(), [&](size_t i) { return painter.rowsOf(strokes[i]); },
                      [&](size_t i, TRowRange rows) { painter.paint(strokes[i], rows); });
}

void SweepStrokesQuietly(TReliefGrid& grid, const TBandSweep& sweep, std::span<const TBandStroke> strokes)
{
    const TBandPainter painter(grid, sweep);
    for (const auto& stroke : strokes) painter.paint(stroke, painter.rowsOf(stroke));
}

bool SweepPolylines(TReliefGrid& grid, const TBandSweep& sweep, std::span<const TVectorRecord> paths)
{
    return SweepStrokes(grid, sweep, StrokesOfPaths(paths, sweep.roundEnds));
}
