#include "paths/offset_engine.h"

#include <algorithm>
#include <cmath>

#include "paths/contour_areas.h"
#include "paths/offset_curves.h"
#include "services/error_reporter.h"
#include "services/logged_files.h"
#include "store/contour_preparation.h"
#include "store/file_contents.h"
#include "ui/progress.h"
#include "ui/widgets/fields.h"

namespace {

constexpr float PointsMeet = 0.003f;          // the end of a contour and its start; a smaller contour is none
constexpr float FinestThinning = 0.0001f, CoarsestThinning = 0.002f;
constexpr size_t MostPoints = 2'500'000;      // they take about 1 GB

bool MeetsFirst(const TVectorRecord& point, const TVectorArray& contour)
{
    return std::abs(point.x - contour.front().x) <= PointsMeet && std::abs(point.y - contour.front().y) <= PointsMeet;
}

bool IsContour(const TVectorArray& points)
{
    return points.size() > 2 && !std::ranges::all_of(points, [&](const auto& point) { return MeetsFirst(point, points); });
}

struct TContourReader {
    const TOffsetSettings& settings;
    std::vector<TPolygon>& contours;
    double thinning = 0;
    size_t points = 0;
};

// False: the contour isn't closed.
bool TakeContour(TContourReader& reader, const TVectorArray& points)
{
    if (!IsContour(points)) return true;
    const bool closed = MeetsFirst(points.back(), points);
    if (!closed && !reader.settings.closes) return false;
    TPolygon contour;
    for (const auto& point : points) contour.push_back({point.x, reader.settings.side == OffsetRight ? -point.y : point.y});
    if (closed) contour.pop_back();
    contour = ThinnedPolygon(contour, reader.thinning);
    if (contour.size() < 3) return true;
    reader.points += contour.size();
    reader.contours.push_back(std::move(contour));
    return true;
}

TOffsetCells CellsWithProgress(std::span<const TPolygon> contours, float limit, float roundingAngle)
{
    constexpr int Steps = 1000;
    ProgressStartIfOn(Steps);
    auto cells = FindOffsetCells(contours, limit * 1.001 + 0.001, roundingAngle, [](double done) {     // room beside the last offset too
        ProgressUpdate(int(done * Steps));
        return !EscPressed();
    });
    ClearProgressBox();
    return cells;
}

// Of contours that overlap in one direction. Nothing: they run both ways, and there is no telling which side is meant.
std::vector<TPolygon> UnionOf(std::span<const TPolygon> contours)
{
    const bool clockwise = SignedArea(contours) < 0;
    auto area = FilledArea(contours, FillAboveZero, std::vector(contours.size(), clockwise ? -1 : 1));
    if (area.lowest < 0) return {};
    if (clockwise)
        for (auto& contour : area.contours) std::ranges::reverse(contour);
    return std::move(area.contours);
}

}  // namespace

bool TakeContours(const TVectorArray& records, const TOffsetSettings& settings, std::vector<TPolygon>& contours)
{
    const double scale = PreparationScale(records, {.scaleMode = -settings.preparation, .sizeFactor = settings.limit});
    TContourReader reader{settings, contours, std::clamp<double>(FinestThinning * scale, FinestThinning, CoarsestThinning)};
    TVectorArray contour;
    for (const auto& record : records) {
        const bool starts = record.kind == KindContour || StartsGroupShape(record);
        if (!starts && record.kind != KindPoint && record.kind != KindLine) continue;       // depths don't matter beside the contour
        if (starts) {
            if (!TakeContour(reader, contour)) return Fail(ErrorContourFault);
            contour.clear();
        }
        contour.push_back(record);
    }
    if (!TakeContour(reader, contour)) return Fail(ErrorContourFault);
    return reader.points <= MostPoints || Fail(ErrorTooManyPoints);
}

TVectorArray RecordsOfCurves(std::span<const TPolygon> curves, int side)
{
    TVectorArray records;
    for (const auto& curve : curves) {
        const size_t first = records.size();
        const auto add = [&](TPlanePoint at) {
            const TVectorRecord record{records.size() == first ? KindContour : KindPoint, float(at.x),
                float(side == OffsetRight ? -at.y : at.y)};
            const bool same = records.size() > first && records.back().x == record.x && records.back().y == record.y;
            if (!same) records.push_back(record);         // floats can't tell all points apart
        };
        for (const auto& point : curve) add(point);
        add(curve.front());
        if (records.size() < first + 4) records.resize(first);
    }
    return records;
}

bool FindCells(std::span<const TPolygon> contours, float limit, float roundingAngle, TOffsetCells& cells)
{
    cells = CellsWithProgress(contours, limit, roundingAngle);
    if (cells.stopped) return Fail(ErrorAborted);
    const bool outside = SignedArea(contours) < 0;         // there, neighbours are one shape, whatever rounding did to their corners
    const auto opens = [&](float distance) { return OffsetCurves(cells, distance).open > 0; };
    if (cells.cross || (cells.abut && outside) || (cells.graze && (opens(limit / 2) || opens(limit))))
        if (const auto united = UnionOf(contours); !united.empty()) cells = CellsWithProgress(united, limit, roundingAngle);
    if (cells.stopped) return Fail(ErrorAborted);
    return !cells.cross || Fail(ErrorContoursCross);
}

std::optional<TPreparedOffsets> PrepareOffsets(const TVectorArray& contours, const TOffsetSettings& settings)
{
    if (contours.size() < 4) return Fail(ErrorNoData), std::nullopt;
    std::vector<TPolygon> taken;
    TPreparedOffsets offsets{settings, {}};
    if (!TakeContours(contours, settings, taken) || !FindCells(taken, settings.limit, settings.roundingAngle, offsets.cells)) return std::nullopt;
    return offsets;
}

float OffsetTolerance(const TExtentsRecord& drawing, float distance)
{
    const float width = drawing.max.x - drawing.min.x, height = drawing.max.y - drawing.min.y;
    return std::max({OffsetToleranceOfDistance(distance), 0.0002f * width, 0.0002f * height});
}

float OffsetToleranceOfDistance(float distance) { return std::max({1.05f * distance, 0.03f, distance + 0.01f}); }
