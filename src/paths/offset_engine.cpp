#include "paths/offset_engine.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "paths/error_reporter.h"
#include "shell/services/vector_arrays.h"
#include "store/content_tests.h"
#include "ui/progress.h"
#include "ui/widgets/fields.h"

static TPreparedOffsets Prepared;

namespace {

constexpr float PointsMeet = 0.003f;          // the end of a contour and its start; a smaller contour is none
constexpr double ThinningError = 0.0001;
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
    bool upsideDown = false;
    std::vector<TPolygon> contours;
    std::set<TPolygon> seen;                  // a drawing may hold a contour twice
    size_t points = 0;
};

// False: the contour isn't closed.
bool TakeContour(TContourReader& reader, const TVectorArray& points)
{
    if (!IsContour(points)) return true;
    if (!MeetsFirst(points.back(), points)) return false;
    TPolygon contour;
    for (size_t i = 0; i + 1 < points.size(); i++) contour.push_back({points[i].x, reader.upsideDown ? -points[i].y : points[i].y});
    contour = ThinnedPolygon(contour, ThinningError);
    if (contour.size() < 3) return true;
    reader.points += contour.size();
    TPolygon known = contour;
    std::ranges::rotate(known, std::ranges::min_element(known));
    if (reader.seen.insert(std::move(known)).second) reader.contours.push_back(std::move(contour));
    return true;
}

bool TakeContours(TContourReader& reader, const TVectorArray& records)
{
    TVectorArray contour;
    for (const auto& record : records) {
        const bool starts = record.kind == KindContour || StartsGroupShape(record);
        if (!starts && record.kind != KindPoint) continue;
        if (starts) {
            if (!TakeContour(reader, contour)) return false;
            contour.clear();
        }
        contour.push_back(record);
    }
    return TakeContour(reader, contour);
}

}  // namespace

bool OffsetContours(std::string_view file, const TOffsetSettings& settings)
{
    Prepared = {settings, {}};
    if (ErrorCode > 0) return false;
    const auto records = ReadVectorFile(file);
    if (ErrorCode > 0) return false;
    if (records.size() < 4) return Fail(ErrorNoData);

    TContourReader reader{settings.side == OffsetRight};
    if (!TakeContours(reader, records)) return Fail(ErrorContourFault);
    if (reader.points > MostPoints) return Fail(ErrorTooManyPoints);
    reader.seen.clear();

    constexpr int Steps = 1000;
    ProgressStartIfOn(Steps);
    const double limit = settings.limit * 1.001 + 0.001;      // so that there is room beside the last offset too
    auto cells = FindOffsetCells(reader.contours, limit, settings.roundingAngle, [](double done) {
        ProgressUpdate(int(done * Steps));
        return !EscPressed();
    });
    ClearProgressBox();
    if (cells.stopped) return Fail(ErrorAborted);
    if (cells.cross) return Fail(ErrorContoursCross);
    Prepared.cells = std::move(cells);
    return true;
}

const TPreparedOffsets& PreparedOffsets() { return Prepared; }

float OffsetTolerance(const TExtentsRecord& drawing, float distance)
{
    const float width = drawing.max.x - drawing.min.x, height = drawing.max.y - drawing.min.y;
    return std::max({OffsetToleranceOfDistance(distance), 0.0002f * width, 0.0002f * height});
}

float OffsetToleranceOfDistance(float distance) { return std::max({1.05f * distance, 0.03f, distance + 0.01f}); }
