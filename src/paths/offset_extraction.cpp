#include "paths/offset_extraction.h"

#include "paths/error_reporter.h"
#include "paths/offset_curves.h"
#include "paths/offset_engine.h"
#include "shell/services/vector_arrays.h"
#include "store/layer_files.h"

namespace {

// Points that floats can't tell apart count once.
void AddPoint(TVectorArray& records, size_t first, TPlanePoint at, float z)
{
    const bool upsideDown = PreparedOffsets().settings.side == OffsetRight;
    const TVectorRecord record{records.size() == first ? KindContour : KindPoint, float(at.x), float(upsideDown ? -at.y : at.y), z};
    if (records.size() > first && records.back().x == record.x && records.back().y == record.y && records.back().z == record.z) return;
    records.push_back(record);
}

void CloseContour(TVectorArray& records, size_t first)
{
    if (records.size() == first) return;
    TVectorRecord end = records[first];
    end.kind = KindPoint;
    if (records.back().x != end.x || records.back().y != end.y) records.push_back(end);
}

TVectorArray RecordsOf(const TOffsetCurves& curves)
{
    TVectorArray records;
    for (const auto& curve : curves.closed) {
        const size_t first = records.size();
        for (const auto& point : curve) AddPoint(records, first, point, 0);
        CloseContour(records, first);
        if (records.size() < first + 4) records.resize(first);
    }
    return records;
}

TVectorArray LimitRecords(double distance)
{
    const auto& prepared = PreparedOffsets();
    TVectorArray records;
    for (const auto& line : LimitLines(prepared.cells, distance, prepared.settings.cornerLimit)) {
        const size_t first = records.size();
        for (const auto& point : line) AddPoint(records, first, point.at, float(point.level));
        CloseContour(records, first);
    }
    return records;
}

bool Write(std::string_view target, const TVectorArray& records, int pen)
{
    if (pen >= 0 && ErrorCode >= CodePrivate) DrawVectors(records, pen);
    return WriteVectorFile(target, records);
}

bool WriteCurves(std::string_view target, const TOffsetCurves& curves, int pen)
{
    const auto records = curves.open > 0 ? TVectorArray{} : RecordsOf(curves);
    if (!Write(target, records, pen)) return false;
    return curves.open > 0 ? Fail(ErrorPathOpen) : true;
}

// Nothing is left behind in the target for a caller to take for an offset.
bool IsWithinLimit(std::string_view target, float distance)
{
    if (distance > 0 && distance <= PreparedOffsets().settings.limit) return true;
    WriteVectorFile(target, {});
    return Fail(ErrorNoPath);
}

}  // namespace

bool OffsetContoursToFile(std::string_view target, const TOffsetLines& lines)
{
    if (!IsWithinLimit(target, lines.distance)) return false;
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
