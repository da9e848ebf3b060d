#include "paths/offset_extraction.h"

#include "paths/offset_curves.h"
#include "paths/offset_engine.h"
#include "services/error_reporter.h"
#include "services/vector_arrays.h"
#include "store/layer_files.h"

namespace {

TVectorArray LimitRecords(double distance)
{
    const auto& prepared = PreparedOffsets();
    const bool upsideDown = prepared.settings.side == OffsetRight;
    TVectorArray records;
    for (const auto& line : LimitLines(prepared.cells, distance, prepared.settings.cornerLimit)) {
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

bool Write(std::string_view target, const TVectorArray& records, int pen)
{
    if (pen >= 0 && ErrorCode >= CodePrivate) DrawVectors(records, pen);
    return WriteVectorFile(target, records);
}

// A failure leaves nothing in the target that a caller could take for an offset.
bool WriteCurves(std::string_view target, const TOffsetCurves& curves, int pen)
{
    if (curves.open == 0) return Write(target, RecordsOfCurves(curves.closed, PreparedOffsets().settings.side), pen);
    return WriteVectorFile(target, {}) && Fail(ErrorPathOpen);
}

// Limit lines always close, also on the wrong side of a contour. Only the offset shows that.
bool OffsetCloses(double distance)
{
    const auto closes = [&](double more) { return OffsetCurves(PreparedOffsets().cells, distance + more).open == 0; };
    return closes(0) || closes(0.0002) || closes(0.0005);
}

bool IsWithinLimit(std::string_view target, float distance)
{
    if (distance > 0 && distance <= PreparedOffsets().settings.limit) return true;
    return WriteVectorFile(target, {}) && Fail(ErrorNoPath);
}

}  // namespace

bool OffsetContoursToFile(std::string_view target, const TOffsetLines& lines)
{
    if (!IsWithinLimit(target, lines.distance)) return false;
    if (!lines.offsetOnly && !OffsetCloses(lines.distance)) return WriteVectorFile(target, {}) && Fail(ErrorNoPath);
    if (!lines.offsetOnly) return Write(target, LimitRecords(lines.distance), lines.pen);
    return WriteCurves(target, OffsetCurves(PreparedOffsets().cells, lines.distance), lines.pen);
}

bool OffsetAndJoinContours(std::string_view target, float distance, int pen)
{
    if (!OffsetContoursToFile(target, {.distance = distance, .pen = pen})) return false;
    return VectorRecordCount(target) > 0 || Fail(ErrorNoData);
}

TVectorArray OffsetLimits() { return LimitRecords(PreparedOffsets().settings.limit); }

bool OffsetCornerPieces(std::string_view target, float distance, float secondDistance, int pen)
{
    if (!IsWithinLimit(target, distance) || !IsWithinLimit(target, secondDistance)) return false;
    if (!WriteCurves(target, RestCurves(PreparedOffsets().cells, distance, secondDistance), pen)) return false;
    return VectorRecordCount(target) > 0 || Fail(ErrorNoData);
}
