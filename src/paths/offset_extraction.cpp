#include "paths/offset_extraction.h"

#include "paths/offset_curves.h"
#include "services/error_reporter.h"
#include "services/logged_files.h"
#include "store/layer_files.h"

namespace {

TVectorArray LimitRecords(const TPreparedOffsets& offsets, double distance)
{
    const bool upsideDown = offsets.settings.side == OffsetRight;
    TVectorArray records;
    for (const auto& line : LimitLines(offsets.cells, distance, offsets.settings.cornerLimit)) {
        if (line.empty()) continue;
        const size_t first = records.size();
        const auto add = [&](const TLimitPoint& point) {
            const auto x = float(point.at.x), y = float(upsideDown ? -point.at.y : point.at.y);
            const TVectorRecord record{records.size() == first ? KindContour : KindPoint, x, y, float(point.level)};
            const bool same = records.size() > first && records.back().x == record.x && records.back().y == record.y && records.back().z == record.z;
            if (!same) records.push_back(record);
        };
        for (const auto& point : line) add(point);
        add(line.front());
    }
    return records;
}

TVectorArray RecordsOf(const TOffsetCurves& curves, int side, int pen)
{
    if (curves.open > 0) return Fail(ErrorPathOpen), TVectorArray{};
    auto records = RecordsOfCurves(curves.closed, side);
    if (records.empty()) Fail(ErrorNoData);
    if (pen >= 0) DrawVectors(records, pen);
    return records;
}

// Limit lines always close, also on the wrong side of a contour. Only the offset shows that.
bool OffsetCloses(const TPreparedOffsets& offsets, double distance)
{
    const auto closes = [&](double more) { return OffsetCurves(offsets.cells, distance + more).open == 0; };
    return closes(0) || closes(0.0002) || closes(0.0005);
}

bool IsWithinLimit(const TPreparedOffsets& offsets, float distance)
{
    return (distance > 0 && distance <= offsets.settings.limit) || Fail(ErrorNoPath);
}

}  // namespace

TVectorArray OffsetAndJoinContours(const TPreparedOffsets& offsets, float distance, int pen)
{
    if (!IsWithinLimit(offsets, distance)) return {};
    return RecordsOf(OffsetCurves(offsets.cells, distance), offsets.settings.side, pen);
}

TVectorArray OffsetLevels(const TPreparedOffsets& offsets, float distance)
{
    if (!IsWithinLimit(offsets, distance)) return {};
    if (!OffsetCloses(offsets, distance)) return Fail(ErrorNoPath), TVectorArray{};
    return LimitRecords(offsets, distance);
}

TVectorArray OffsetLimits(const TPreparedOffsets& offsets) { return LimitRecords(offsets, offsets.settings.limit); }

TVectorArray OffsetCornerPieces(const TPreparedOffsets& offsets, float larger, float smaller, int pen)
{
    if (!IsWithinLimit(offsets, larger) || !IsWithinLimit(offsets, smaller)) return {};
    return RecordsOf(RestCurves(offsets.cells, larger, smaller), offsets.settings.side, pen);
}
