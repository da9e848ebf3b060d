#include "vectorops/selection_offset.h"

#include <algorithm>
#include <cmath>

#include "paths/error_reporter.h"
#include "paths/offset_clearing.h"
#include "paths/offset_engine.h"
#include "paths/offset_extraction.h"
#include "paths/orientation.h"
#include "paths/path_sorting.h"
#include "shell/services/file_handles.h"
#include "shell/services/parameter_store.h"
#include "shell/services/vector_arrays.h"
#include "store/file_copy.h"
#include "store/frame_and_tracks.h"
#include "store/plane_geometry.h"
#include "store/point_grid.h"
#include "ui/work_area.h"

namespace {

constexpr std::string_view ContourFile = "VekAR9.TMP", OffsetFile = "VekAR10.TMP", SortedFile = "VekAR3.TMP";
constexpr int DrawnColour = 8;

TCorrectionParams OutsideParams()
{
    auto params = GetParam<TCorrectionParams>(CorrectionBlock);
    params.Side = OffsetRight;                // of boundaries that run counter-clockwise
    return params;
}

TVectorArray Told(TVectorArray lines)
{
    if (ErrorCode > 0) lines.clear();
    ReportCamError();
    ErrorCode = 0;
    return lines;
}

TVectorArray OneOffset(float distance)
{
    return OffsetContourFile(ContourFile, OffsetFile, distance, OutsideParams(), DrawnColour) ? ReadVectorFile(OffsetFile) : TVectorArray{};
}

TVectorArray Rings(TExtentsRecord box, float distance)
{
    const auto first = OneOffset(distance);
    if (first.empty()) return {};
    box.min.x -= distance, box.min.y -= distance;
    box.max.x += distance, box.max.y += distance;
    const auto params = OutsideParams();
    CreateEmptyFile(OffsetFile);
    CreateEmptyFile(SortedFile);
    const bool done = ConcentricOffsets(ContourFile, OffsetFile, {FrameFileName(), UnionExtents(box, PlateExtents)}, {.pitch = distance, .pen = DrawnColour}, params) &&
                      SortPathsWithContours(OffsetFile, SortedFile, first, {.tolerance = 2 * distance, .ignoreDistance = params.IgnoreDistance != 0});
    return done ? ReadVectorFile(SortedFile) : TVectorArray{};
}

// Limit lines reach the contours in their sharp corners, where z is 0. The tool goes as far as it touches the corner's point.
struct TSharpCorners { TVectorArray fromLine, ends; };
TSharpCorners SharpCorners(float distance)
{
    TSharpCorners corners;
    const auto limits = OffsetLimits();
    for (size_t i = 1; i < limits.size(); i++) {
        const auto &corner = limits[i], &before = limits[i - 1];
        if (corner.kind != KindPoint || corner.z > 0.05f || before.z < 0.999f) continue;      // there is no room for the tool
        const double share = distance / std::max(PointDistance(before, corner), distance);
        corners.fromLine.push_back(before);
        corners.ends.push_back({KindPoint, float(std::lerp(double(corner.x), before.x, share)), float(std::lerp(double(corner.y), before.y, share)), 0});
    }
    return corners;
}

TVectorArray WithSharpCorners(const TVectorArray& lines, const TSharpCorners& corners)
{
    const TPointGrid places(corners.fromLine);
    TVectorArray all;
    for (const auto& r : lines) {
        all.push_back(r);
        const int corner = r.kind == KindPoint && !corners.ends.empty() ? places.nearest(r, 0.002) : -1;
        if (corner >= 0) all.insert(all.end(), {corners.ends[size_t(corner)], r});
    }
    return all;
}

}  // namespace

TVectorArray OutlineSelectionBy(const TVectorArray& contours, int flags, float distance)
{
    ErrorCode = 0;
    if (!WriteVectorFile(ContourFile, OrientedContours(contours))) return Told({});
    return Told(flags & OutlineClearsAround ? Rings(VectorArrayExtents(contours), distance) : OneOffset(distance));
}

TVectorArray MillPathOutline(const TVectorArray& contours, float distance)
{
    ErrorCode = 0;
    const float roundingAngle = float(OutsideParams().RoundingAngle * Pi / 180);
    if (!OffsetRecords(OrientedContours(contours), {OffsetRight, distance, roundingAngle, float(Pi / 5), true}) || !ClearWithRetry(OffsetFile, distance)) return Told({});
    return Told(WithSharpCorners(ReadVectorFile(OffsetFile), SharpCorners(distance)));
}
