#include "paths/contour_paths.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "paths/contours.h"
#include "paths/crossing_marks.h"
#include "paths/hatch_clearing.h"
#include "paths/narrow_places.h"
#include "paths/offset_clearing.h"
#include "paths/offset_engine.h"
#include "paths/offset_extraction.h"
#include "paths/orientation.h"
#include "paths/path_sorting.h"
#include "paths/stamp_layers.h"
#include "services/error_reporter.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/extents.h"
#include "store/frame_and_tracks.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "ui/vector_painter.h"
#include "ui/work_area.h"

namespace {

constexpr float SmallestRadius = 0.001f;

struct TJob {
    TContourMillingParams params;
    TToolRecord tool;
    TCorrectionParams correction;
    float distance = 0;                       // of the tool's centre from the contours
    float tipDistance = 0;                    // where the tip alone would run
    int pen = -1;
    bool withFlank = false;                   // the paths rise where there is no room for the whole distance
};

TJob JobOf(const TContourMillingParams& params, TToolRecord tool)
{
    TJob job{params, tool, GetParam(CorrectionBlock)};
    job.distance = params.ExplicitOffset > 0 ? float(params.ExplicitOffset) : CuttingRadius(tool) + params.Allowance;
    job.tipDistance = tool.FrS + params.Allowance;
    job.pen = LayerColor(params.TargetLayer);
    job.withFlank = params.CorrectionMethod != Correction2D && tool.FWi > 0 && job.distance - job.tipDistance > SmallestRadius;
    job.correction.Side = params.MillingDirection == ConventionalMilling ? OffsetRight : OffsetLeft;
    return job;
}

bool CheckTool(const TJob& job)
{
    if (job.params.CorrectionMethod == Correction3D && !job.withFlank) return Fail(ErrorToolAngle);
    const bool ownDistance = job.params.ExplicitOffset < 0;
    if (job.distance <= SmallestRadius || (ownDistance && job.tipDistance <= SmallestRadius))
        return Fail(job.tool.FrS > 0 ? ErrorToolRadius : ErrorOfTip(job.tool.FrK));
    if (ownDistance && job.tool.FrK > 0) InfoBox(GetProgramText(1105));
    return true;
}

// The cutter runs on the side that the direction asks for, so the contours turn when that is the wrong one.
std::optional<TPreparedOffsets> OffsetsOf(const TJob& job, const TVectorArray& contours)
{
    const bool turns = job.params.MillingDirection == job.params.MachiningSide;
    return PrepareOffsets(turns ? ReversedContours(contours) : contours, {
        .side = job.correction.Side,
        .limit = OffsetTolerance(VectorArrayExtents(contours), job.distance),
        .roundingAngle = Radians(job.params.RoundingAngle),
        .cornerLimit = float(Pi / 5),
        .closes = true,
        .preparation = job.correction.Preparation,
    });
}

TVectorArray PathsAlongFlank(const TJob& job, const TPreparedOffsets& offsets)
{
    return LevelsToDepthPath(OffsetLevels(offsets, job.distance), {
        .depth = job.tool.FEt,
        .factor = job.distance / (job.distance - job.tipDistance),
        .clipped = job.params.CorrectionMethod == Correction3D,
        .pen = job.pen,
        .flankDepth = FlankDepth(job.distance - job.tipDistance, job.tool.FWi),
    });
}

// --- clearing ---

TAreaClearing ClearingOf(const TJob& job, const TVectorArray& contours, const TPreparedOffsets& offsets)
{
    const float pitch = (1 - job.params.Overlap / 100) * job.tool.FrS;
    const bool rings = job.params.ClearingMethod == ClearingOffsets;
    return {
        .method = job.params.ClearingMethod, .inside = job.params.MachiningSide == SideRecessed,
        .box = rings ? GrowBoxWithPlate(VectorArrayExtents(contours), offsets.settings.limit) : PlateExtents,
        .distance = job.distance, .spacing = 2 * pitch, .angle = Radians(job.params.HatchAngle),
        .rings = {.pitch = pitch, .pen = job.pen}, .correction = job.correction, .tipRadius = job.tool.FrS,
    };
}

// Lines that hardly overlap go nearer to the wall, or a tooth would stay standing between the ends of two.
float ClearanceOf(const TAreaClearing& clearing)
{
    constexpr float least = 0.01f, most = 0.25f;
    const float radius = clearing.tipRadius / std::max(clearing.spacing, SmallestRadius);
    return clearing.tipRadius > 0 ? std::clamp(std::sqrt(std::max(radius * radius - 0.25f, 0.0f)), least, most) : most;
}

// True: there are crossings, and the user has seen where.
bool ShowsCrossings(const TVectorArray& contours)
{
    const int code = std::exchange(ErrorCode, 0);
    const bool shown = MarkContourCrossings(contours, true);
    ErrorCode = code;
    return shown;
}

bool WantsClearing(const TJob& job)
{
    if (job.params.ClearingMethod == ClearingNone) return false;
    if (job.params.CorrectionMethod != Correction3D) return true;
    InfoBox(GetProgramText(2899) + "\r\n " + GetProgramText(2900));
    return false;
}

// The ways into what is as wide as the cutter.
TVectorArray TightWays(const TJob& job, const TPreparedOffsets& offsets, const TVectorArray& paths)
{
    if (job.withFlank || job.params.ExplicitOffset >= 0 || (ErrorCode > 0 && ErrorCode != ErrorNoData)) return {};
    auto ways = WaysOfTightPlaces(offsets, paths, job.distance);
    if (!ways.empty()) ErrorCode = 0;
    DrawVectors(ways, job.pen);
    return ways;
}

TContourPaths AllPaths(const TJob& job, const TVectorArray& contours, const TPreparedOffsets& offsets)
{
    const auto paths = job.withFlank ? PathsAlongFlank(job, offsets) : ClearWithRetry(offsets, job.distance, job.pen);
    const auto tight = TightWays(job, offsets, paths);
    TContourPaths all{JoinContours({tight, paths})};
    if (ErrorCode <= 0 && job.params.ExplicitOffset < 0) all.narrow = TellNarrowPlaces(offsets, job.withFlank ? job.tipDistance : TightDistance(job.distance));
    if (ErrorCode > 0 || !WantsClearing(job)) return all;

    const auto around = job.withFlank ? ClearWithRetry(offsets, job.distance) : paths;
    if (job.withFlank && ErrorCode == ErrorNoData) ErrorCode = 0;        // it is narrow everywhere, and the flank cuts it all
    if (ErrorCode > 0 || around.empty()) return all;
    const auto clearing = ClearingPaths(offsets, ClearingOf(job, contours, offsets), around);
    if (ErrorCode <= 0) all.records.insert(all.records.begin(), clearing.begin(), clearing.end());
    return all;
}

}  // namespace

TVectorArray ClearingPaths(const TPreparedOffsets& offsets, const TAreaClearing& clearing, const TVectorArray& around)
{
    const bool rings = clearing.method == ClearingOffsets;
    const int pen = clearing.rings.pen;
    const auto frame = FrameFileName();
    const THatchClearing hatch{frame, clearing.inside, clearing.spacing, clearing.angle, clearing.box, pen, ClearanceOf(clearing),
                               clearing.method != ClearingPlainLines};
    const auto passes = rings ? ClearOutside(offsets, {frame, clearing.box}, clearing.distance, clearing.rings, clearing.correction)
                              : HatchContourArea(around, hatch);
    if (!passes || clearing.method == ClearingPlainLines) return passes.value_or(TVectorArray{});

    auto barrier = around;
    if (!frame.empty() && !clearing.inside) {
        const auto border = ReadVectorFile(frame);
        Append(barrier, border);
    }
    const TPathSorting sorting{rings ? 2 * clearing.distance : clearing.spacing, pen, clearing.correction.IgnoreDistance != 0, !rings};
    return SortedPaths(*passes, barrier, sorting);
}

void ReportMachiningError()
{
    if (ErrorCode == ErrorNoData) ErrorBoxText(TextLines({5231, 5200}));
    else ReportCamError();
}

TContourPaths GenerateContourPaths(const TVectorArray& contours, const TContourMillingParams& params, const TToolRecord& tool)
{
    const int before = std::exchange(ErrorCode, 0);
    if (before == ErrorAborted && contours.empty()) return {.error = ErrorAborted};           // while they were welded
    const auto job = JobOf(params, tool);
    TContourPaths paths;
    if (auto offsets = CheckTool(job) ? OffsetsOf(job, contours) : std::nullopt) {
        paths = AllPaths(job, contours, *offsets);
        paths.offsets = std::move(*offsets);
    }
    if (ErrorCode == ErrorAborted) paths.records.clear();
    if (ErrorCode <= 0 && paths.records.empty()) Fail(ErrorNoData);       // the flank found nothing to cut
    paths.error = ErrorCode;
    if (ErrorCode == ErrorNoData && params.CorrectionMethod == Correction3D) ErrorBoxText(TextLines({5231, 6580, 6581}));
    else if (ErrorCode != ErrorContoursCross || !ShowsCrossings(contours)) ReportMachiningError();
    ErrorCode = 0;
    return paths;
}
