#include "reliefobjects/kernels/pattern_stamps.h"

#include "reliefobjects/kernels/band_sweep.h"
#include "reliefobjects/kernels/contour_distance.h"
#include "reliefobjects/kernels/placement_shapes.h"
#include "reliefobjects/kernels/relief_placement.h"
#include "reliefobjects/kernels/shape_symbols.h"
#include "reliefobjects/kernels/stamping.h"
#include "store/plane_geometry.h"

namespace {

using TPlaces = std::span<const TMotifPlace>;

bool StampStrokes(TReliefGrid& grid, const TStamp& stamp, TPlaces places, const TVectorArray& symbol)
{
    const auto unitStrokes = StrokesOfPaths(symbol, true);
    TBandStrokes strokes;
    for (const auto& place : places) {
        const float size = stamp.size * place.scaleX, cosine = size * std::cos(place.angle), sine = size * std::sin(place.angle);
        const auto placed = [&](const TVectorRecord& p) {
            return TVectorRecord{KindPoint, place.x + p.x * cosine - p.y * sine, place.y + p.x * sine + p.y * cosine, 0};
        };
        for (const auto& stroke : unitStrokes) strokes.push_back({placed(stroke.from), placed(stroke.to)});
    }
    return SweepStrokes(grid, {.profile = stamp.profile, .baseHeight = stamp.baseHeight, .valley = false}, strokes);
}

// The formula gets the place and a cell's way from it, within the reach in x and in y.
template <class TReach, class THeight>
bool StampFormula(TReliefGrid& grid, TPlaces places, float baseHeight, TReach reachOf, THeight heightAt)
{
    const auto header = grid.header;
    const auto rowsOf = [&](size_t i) { return RowsBetween(header, places[i].y - reachOf(places[i]), places[i].y + reachOf(places[i])); };
    return DrawShapes(header, places.size(), rowsOf, [&](size_t i, TRowRange rows) {
        const auto& place = places[i];
        const auto columns = ColumnsBetween(header, place.x - reachOf(place), place.x + reachOf(place));
        for (int row = rows.bottom; row <= rows.top; row++)
            for (int column = columns.first; column <= columns.last; column++)
                if (const std::optional<double> height = heightAt(place, XOfColumn(header, column) - place.x, YOfRow(header, row) - place.y))
                    RaiseCell(header, grid.at(row, column), *height + baseHeight);
    });
}

bool LiesInside(const TVectorArray& outline, double x, double y)
{
    bool inside = false;
    for (size_t i = 1; i < outline.size(); i++) {
        const auto &a = outline[i - 1], &b = outline[i];
        if (b.kind != KindContour && (a.y > y) != (b.y > y) && x < a.x + (y - a.y) * (b.x - a.x) / (b.y - a.y)) inside = !inside;
    }
    return inside;
}

constexpr float OutlineSize = 20;             // what outlines are built at, so that their arcs have points enough for any stamp

// Each cell inside gets the profile's height at its distance from the outline.
bool StampOutline(TReliefGrid& grid, const TStamp& stamp, TPlaces places, const TVectorArray& outline, const TProfileTable& profile)
{
    if (outline.empty() || !(profile.length > 0)) return true;
    const TContourDistance distances(outline);
    const auto sizeAt = [&](const TMotifPlace& place) { return double(stamp.size) * place.scaleX; };
    return StampFormula(grid, places, stamp.baseHeight, sizeAt, [&](const TMotifPlace& place, double dx, double dy) -> std::optional<double> {
        const double scale = sizeAt(place) / OutlineSize, cosine = std::cos(place.angle), sine = std::sin(place.angle);
        const double x = (dx * cosine + dy * sine) / scale, y = (dy * cosine - dx * sine) / scale;
        if (!LiesInside(outline, x, y)) return {};
        return InterpolatedProfileHeight(profile, scale * distances.nearest(x, y, profile.length / scale));
    });
}

// The top of an ellipsoid that is as high as it is deep, down to where it is as high as its smaller radius.
bool StampEllipsoids(TReliefGrid& grid, const TStamp& stamp, TPlaces places)
{
    const auto reachOf = [&](const TMotifPlace& place) { return double(stamp.size) * std::max(place.scaleX, place.scaleY); };
    return StampFormula(grid, places, stamp.baseHeight, reachOf, [&](const TMotifPlace& place, double dx, double dy) -> std::optional<double> {
        const double radiusX = double(stamp.size) * place.scaleX, radiusY = double(stamp.size) * place.scaleY, x = dx * radiusY / radiusX;
        const double cut = radiusY - std::min(radiusX, radiusY) + 0.001, squared = radiusY * radiusY - x * x - dy * dy;
        if (!(squared > cut * cut)) return {};
        return std::sqrt(squared) - cut;
    });
}

bool StampRoundCushions(TReliefGrid& grid, const TStamp& stamp, TPlaces places)
{
    std::vector<TStampPlace> cushions;
    for (const auto& p : places) cushions.push_back({p.x, p.y, stamp.size * p.scaleX, stamp.size * p.scaleX, stamp.size, stamp.baseHeight});
    return StampCushions(grid, cushions, BuildShapeProfileTable(ShapeRisingBezier, 1, 0), 0, 0);
}

TProfileTable FlankOfStars(float size)        // rises at 30 degrees
{
    const float height = 4 * size, width = height * float(std::tan(Pi / 3));
    return ResampleProfile(TVectorArray{{KindContour, 0, 0, 0}, {KindPoint, width, height, 0}});
}

bool StampTriangleStars(TReliefGrid& grid, const TStamp& stamp, TPlaces places, int count)
{
    const auto flank = FlankOfStars(stamp.size);
    for (int i = 0; i < count; i++)
        if (!StampOutline(grid, stamp, places, BuildTriangleOutline({}, 0.4f * OutlineSize, OutlineSize, float(2 * Pi * i / count)), flank))
            return false;
    return true;
}

bool StampSpecialShape(TReliefGrid& grid, const TStamp& stamp, TPlaces places)
{
    switch (stamp.motif.shape) {
    case HalfEllipsoid: return StampEllipsoids(grid, stamp, places);
    case Cushion: return StampRoundCushions(grid, stamp, places);
    case ThreeTriangles: return StampTriangleStars(grid, stamp, places, 3);
    case FiveTriangles: return StampTriangleStars(grid, stamp, places, 5);
    default: return StampOutline(grid, stamp, places, BuildEightPointStar({}, OutlineSize), FlankOfStars(stamp.size));
    }
}

bool StampReliefSymbols(TReliefGrid& grid, const TStamp& stamp, TPlaces places)
{
    const auto size = PlacedReliefSize(stamp.relief);
    std::vector<TStampPlace> symbols;
    for (const auto& p : places)
        symbols.push_back({p.x, p.y, size.x * p.scaleX / 2, size.y * p.scaleY / 2, size.z * p.scaleZ, stamp.baseHeight, p.angle});
    return StampReliefs(grid, symbols, stamp.relief);
}

bool StampAll(TReliefGrid& grid, const TStamp& stamp, TPlaces places)
{
    const int shape = stamp.motif.shape;
    switch (stamp.motif.family) {
    case SpecialMotif: return StampSpecialShape(grid, stamp, places);
    case ElementMotif: return StampOutline(grid, stamp, places, BuildPlacementShape(shape, {0, 0, OutlineSize, OutlineSize}), stamp.profile);
    case SymbolMotif: return StampStrokes(grid, stamp, places, BuildShapeSymbol(shape));
    case KnobMotif: return StampStrokes(grid, stamp, places, {{KindContour, 0, 0, 0}, {KindPoint, 0, 0, 0}});
    case ReliefMotif: return StampReliefSymbols(grid, stamp, places);
    default: return true;
    }
}

}  // namespace

TMotif MotifOfStamp(int number)
{
    static_assert(StampCount == EightPointStar + int(PlacedRing) + ShapeSymbolCount);
    const int element = number - EightPointStar, symbol = element - PlacedRing;
    if (number < 1 || number > StampCount) return {};
    if (symbol > 0) return {SymbolMotif, symbol};
    return element > 0 ? TMotif{ElementMotif, element} : TMotif{SpecialMotif, number};
}

bool StampMotifs(TReliefGrid& grid, const TStamp& stamp, std::span<const TMotifPlace> places)
{
    constexpr float leastSize = 0.01f;
    constexpr size_t atOnce = 10'000;         // a symbol is a hundred strokes and more, which all need memory
    for (size_t first = 0; first < places.size() && stamp.size >= leastSize; first += atOnce)
        if (!StampAll(grid, stamp, places.subspan(first, std::min(atOnce, places.size() - first)))) return false;
    return true;
}
