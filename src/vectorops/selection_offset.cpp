#include "vectorops/selection_offset.h"

#include <algorithm>
#include <cmath>

#include "paths/contours.h"
#include "paths/offset_clearing.h"
#include "paths/offset_engine.h"
#include "paths/offset_extraction.h"
#include "paths/orientation.h"
#include "paths/path_sorting.h"
#include "paths/welding.h"
#include "services/error_reporter.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/clipping.h"
#include "store/contour_preparation.h"
#include "store/extents.h"
#include "store/frame_and_tracks.h"
#include "store/plane_geometry.h"
#include "store/point_grid.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/spin_box.h"
#include "ui/work_area.h"

namespace {

constexpr int DrawnColor = 8;
constexpr float RoundCorners = 20, SharpCornersBelow = 160;       // degrees

TCorrectionParams OutsideParams()
{
    auto params = GetParam(CorrectionBlock);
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

TVectorArray OneOffset(const TVectorArray& contours, float distance) { return OffsetWithParams(contours, distance, OutsideParams(), DrawnColor); }

TVectorArray Rings(const TVectorArray& contours, TExtentsRecord box, float distance)
{
    const auto first = OneOffset(contours, distance);
    if (first.empty()) return {};
    box.min.x -= distance, box.min.y -= distance;
    box.max.x += distance, box.max.y += distance;
    const auto params = OutsideParams();
    box = UnionExtents(box, PlateExtents);
    const auto rings = ConcentricOffsets(contours, {FrameFileName(), box}, {.pitch = distance, .pen = DrawnColor}, params);
    if (!rings) return {};
    return SortedPaths(*rings, first, {.tolerance = 2 * distance, .ignoreDistance = params.IgnoreDistance != 0});
}

// Limit lines reach the contours in their sharp corners, where z is 0. The tool goes as far as it touches the corner's point.
struct TSharpCorners { TVectorArray fromLine, ends; };
TSharpCorners SharpCorners(const TPreparedOffsets& offsets, float distance)
{
    TSharpCorners corners;
    const auto limits = OffsetLimits(offsets);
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
        if (corner >= 0) all.insert(all.end(), {corners.ends[corner], r});
    }
    return all;
}

TVectorArray OffsetAsDrawn(const TVectorArray& contours, int side, float distance, float roundingDegrees)
{
    const TOffsetSettings settings{.side = side, .limit = OffsetToleranceOfDistance(distance), .roundingAngle = Radians(roundingDegrees)};
    ErrorCode = 0;
    const auto offsets = PrepareOffsets(contours, settings);
    return Told(offsets ? ClearWithRetry(*offsets, distance) : TVectorArray{});
}

TVectorArray GradientFromOffsetResult(const TVectorArray& limits)
{
    float deepest = 0;
    for (const auto& r : limits) deepest = std::max(deepest, +r.z);
    TVectorArray lines;
    for (const auto& r : limits) {
        if (r.kind == KindContour) lines.push_back({KindContour, r.x, r.y, 0});
        else if (PointDistance(lines.back(), r) < 0.0001f) continue;
        lines.push_back({KindLine, r.x, r.y, deepest > 0 ? r.z / deepest : 0});
    }
    return lines;
}

}  // namespace

TVectorArray OutlineSelectionBy(const TVectorArray& contours, int flags, float distance)
{
    ErrorCode = 0;
    const auto welded = WeldedContours(contours);
    return Told(flags & OutlineClearsAround ? Rings(welded, VectorArrayExtents(contours), distance) : OneOffset(welded, distance));
}

TVectorArray OutlineSelectionOuter(const TVectorArray& contours, float distance)
{
    const TContourPreparation thinning{.tolerance = 0.0001f, .scaleMode = -OutsideParams().Preparation, .sizeFactor = OffsetTolerance(PlateExtents, distance)};
    return OutlineSelectionBy(PrepareContours(contours, thinning), 0, distance);
}

TVectorArray OffsetSelectionForRadiusCorrection(const TVectorArray& contours, bool rounded, float distance)
{
    const auto oriented = WeldedContours(contours);
    return OffsetAsDrawn(distance > 0 ? oriented : ReversedContours(oriented), OffsetRight, std::abs(distance),
        rounded ? RoundCorners : SharpCornersBelow);
}

TVectorArray MillPathOutline(const TVectorArray& contours, float distance)
{
    ErrorCode = 0;
    const auto offsets = PrepareOffsets(WeldedContours(contours), {OffsetRight, distance, Radians(OutsideParams().RoundingAngle), float(Pi / 5), true});
    return Told(offsets ? WithSharpCorners(ClearWithRetry(*offsets, distance), SharpCorners(*offsets, distance)) : TVectorArray{});
}

TVectorArray OffsetGradientOfSelection(const TVectorArray& contours, int side, float cornerLimit, float distance)
{
    ErrorCode = 0;
    const TOffsetSettings settings{side, distance, Radians(OutsideParams().RoundingAngle), cornerLimit, true};
    const auto offsets = PrepareOffsets(JoinContours(SplitContours(contours)), settings);
    return Told(offsets ? GradientFromOffsetResult(OffsetLimits(*offsets)) : TVectorArray{});
}

TVectorArray OffsetOpenProfileLine(const TVectorArray& profile, bool reachesLeft, float distance)
{
    if (distance <= 0 || profile.size() < 2) return profile;
    const auto [min, max] = VectorArrayExtents(profile);
    const auto first = profile[0], last = *std::ranges::max_element(profile, {}, [](const auto& r) { return r.x; });
    TVectorArray body{{KindContour, min.x - distance, min.y - distance, 0}, {KindPoint, first.x - distance, first.y, 0}};
    for (const auto& r : profile) body.push_back({KindPoint, r.x, r.y, 0});
    body.insert(body.end(), {{KindPoint, last.x + distance, last.y, 0}, {KindPoint, max.x + distance, min.y - distance, 0}, StartAsPoint(body)});

    const float left = reachesLeft && max.y > first.y ? distance : 0, hair = 0.0001f;      // level lines lie on the box's edges
    const TExtentsRecord shown{{KindBoxMin, min.x - left, min.y + distance - hair}, {KindBoxMax, max.x + distance, max.y + distance + hair}};
    return ClipVectors(OffsetAsDrawn(body, OffsetLeft, distance, RoundCorners), shown);
}

bool AskOffsetDistance(float& distance)
{
    constexpr int textDistance = 1446, row = 6;
    constexpr float smallest = 0.001f, largest = 1000, step = 0.1f;
    return AskRealValue(GetProgramText(textDistance), row, distance, 0, largest, step) != LeaveCancel && distance >= smallest;
}
