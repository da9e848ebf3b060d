#include "reliefmachining/layers/layer_loop.h"

#include <algorithm>
#include <cmath>

#include "paths/depth_passes.h"
#include "paths/path_optimisation.h"
#include "relief/heights_and_boxes.h"
#include "relief/levels.h"
#include "relief/scaling_and_cropping.h"
#include "reliefmachining/relief_preparation.h"
#include "reliefmachining/strategies/boundary_clearing.h"
#include "reliefmachining/strategies/draping.h"
#include "services/error_reporter.h"
#include "services/logged_files.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "store/clipping.h"
#include "store/extents.h"
#include "store/plane_geometry.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/status_line.h"
#include "vectorops/rounding.h"

namespace {

constexpr int MostLayers = 1000;

// Where a tool may go at a depth. The relief is held upside down: what is traced as high there is the room above it.
class TFreeAreas {
public:
    TFreeAreas(TReliefGrid workGrid, bool projection) : upsideDown(std::move(workGrid)), floor(upsideDown.header.RawMin)
    {
        const TReliefSurface surface(upsideDown, projection);
        top = std::min(surface.top(), 0.0f);
        bottom = surface.bottom();
        box = PatternBoxOf(FlatExtents(ReliefHeaderExtents(upsideDown.header)));
        for (auto& cell : upsideDown.cells)
            if (!IsEmptyCell(cell)) cell = CellOfRaw(-cell);
        UpdateGridRange(upsideDown);
    }

    float top = 0, bottom = 0;                // depths
    TPatternBox box;

    // Closed contours around what lies deeper. The relief's floor is free at any depth.
    TVectorArray at(float depth) const
    {
        const auto& header = upsideDown.header;
        const double level = floor + (double(bottom) - depth) / header.ZFactor;
        const int highestFree = std::max(NearestWithin(level, floor, HighestRaw) - 1, floor + 1);
        return TraceReliefLevel(upsideDown, -highestFree);
    }

    // Without the stretches along the edge of the relief, where there is no wall to follow.
    TVectorArray walls(const TVectorArray& area) const { return ClipVectors(area, box.extents()); }

    TVectorArray heldInside(TVectorArray paths) const
    {
        for (auto& point : paths) {
            point.x = float(std::clamp<double>(point.x, box.left, box.right));
            point.y = float(std::clamp<double>(point.y, box.bottom, box.top));
        }
        return paths;
    }

private:
    TReliefGrid upsideDown;
    int floor;                                // raw
};

void Append(TVectorArray& paths, const TVectorArray& more) { paths.insert(paths.end(), more.begin(), more.end()); }
float RadiansInOneTurn(float degrees) { return float(std::fmod(degrees, 360) * Pi / 180); }

bool GoesOnWithLayer(int number, int count, float depth)
{
    constexpr int textLayer = 851;
    PrintStatusLine(-1, GetProgramText(textLayer) + " " + IntToText(number) + "/" + IntToText(count) + RealToText(9, 3, depth) + "mm");
    return !EscPressed();
}

// --- milling ---

// The allowance counts in full downwards only: at walls a quarter of what exceeds the first 0.2 mm is enough.
float SideAllowance(float allowance)
{
    constexpr float inFull = 0.2f;
    return allowance <= inFull ? allowance : inFull + (allowance - inFull) / 4;
}

// An outline runs anywhere between two cells, and a coarse cell stands for fine ones around it: the tool keeps a cell
// away for each.
TReliefGrid ReliefForLayers(const TReliefGrid& relief, TToolRecord tool, const TReliefLayerJob& job)
{
    const auto reduced = ReduceReliefResolution(relief, job.cellSize);
    if (reduced.empty()) return {};
    auto shape = EnlargeToolByCell(ShapeOfTool(tool), reduced.header);
    if (reduced.cells.size() < relief.cells.size()) shape = EnlargeToolByCell(shape, reduced.header);
    shape.FrS += SideAllowance(job.allowance);
    shape.SnR += SideAllowance(job.allowance);
    auto raised = CompensatedRelief(reduced, shape);
    if (raised.empty()) return {};
    if (job.cutsOverEdge) raised = ExtendGridMargin(raised, {.width = std::max(CuttingWidthAtDepth(tool), ToolWidth(tool)), .repeatsEdge = true});
    SetRawRange(raised.header, relief.header.RawMin, relief.header.RawMax);      // a floor that the tool can't reach is the floor still
    return raised;
}

// Among thousands of ragged areas the offsets fail now and then. That layer is hatched, and the job goes on.
std::optional<TVectorArray> FillingOf(const TVectorArray& area, const TReliefLayerJob& job)
{
    if (job.clearing == LayerOutlinesOnly) return TVectorArray{};
    if (job.clearing == LayerByOffsets) {
        if (const auto rings = OffsetRingsInside(area, job.step, job.correction))
            return SortedPaths(*rings, area, {.tolerance = 2 * job.step, .fromFirst = false});
        if (ErrorCode != ErrorNoPath && ErrorCode != ErrorContoursCross && ErrorCode != ErrorNoData) return std::nullopt;
        ErrorCode = 0;
    }
    return HatchLinesOf(area, {.Spacing = job.step, .Clearance = job.step / 4, .Angle = RadiansInOneTurn(job.hatchAngle), .LinkPaths = 1});
}

std::optional<TVectorArray> ClearedArea(const TFreeAreas& areas, const TVectorArray& area, const TReliefLayerJob& job)
{
    constexpr int linesOfCorner = 5;
    constexpr float smooth = 0.005f;          // a corner that is rounded by less stays one point
    const auto filling = FillingOf(area, job);
    if (!filling) return std::nullopt;
    auto paths = OptimisedPaths(RoundedCorners(areas.heldInside(*filling), {.mode = linesOfCorner, .distance = job.step / 4}), {.tolerance = smooth});
    if (job.clearing != LayerByHatch) Append(paths, areas.walls(area));
    return paths;
}

// --- lasers ---

void AppendPathsAtDepth(TVectorArray& paths, const TVectorArray& plane, float depth)
{
    for (const auto& point : plane) {
        if (point.kind == KindContour) paths.push_back({KindContour, point.x, point.y, 0});
        paths.push_back({KindLine, point.x, point.y, depth});
    }
}

bool HatchOneSlice(TVectorArray& paths, const TFreeAreas& areas, float depth, const TLayerHatchParams& params)
{
    const auto area = areas.at(depth);
    if (area.empty()) return true;
    const int directions = std::max<int>(params.Directions, 1);
    for (int direction = 0; direction < directions; direction++) {
        const auto lines = HatchLinesOf(area, {.Spacing = params.Spacing, .Clearance = params.Spacing / 4, .Angle = float(direction * Pi / directions),
                                               .LinkPaths = params.LinksLines == 'J', .LineMode = params.OneWay});
        if (!lines) return false;
        AppendPathsAtDepth(paths, params.LinksLines == 'J' ? areas.heldInside(*lines) : ClipVectors(*lines, areas.box.extents()), depth);
    }
    if (params.CutsOutlines == 'J') AppendPathsAtDepth(paths, areas.walls(area), depth);
    return true;
}

}  // namespace

std::optional<TVectorArray> ReliefLayerPaths(const TReliefGrid& workGrid, const TToolRecord& tool, const TReliefLayerJob& job)
{
    if (job.clearing != LayerOutlinesOnly && !PathDistanceUsable(job.step, workGrid.header)) return std::nullopt;
    auto raised = ReliefForLayers(workGrid, tool, job);
    if (raised.empty()) return std::nullopt;
    const TFreeAreas areas(std::move(raised), job.projection);
    const int count = std::clamp(job.layers, 1, MostLayers);
    const float thickness = (areas.bottom - areas.top) / float(count);
    TVectorArray paths;
    for (int layer = 1; layer <= count && thickness > 0; layer++) {
        const float depth = layer == count ? areas.bottom : areas.top + float(layer) * thickness;
        if (!GoesOnWithLayer(layer, count, depth)) return std::nullopt;
        const auto area = areas.at(depth + job.allowance);
        if (area.empty()) break;
        auto plane = ClearedArea(areas, area, job);
        if (!plane) return std::nullopt;
        TVectorArray level;
        AppendPathsAtDepth(level, *plane, depth);
        AppendWithRampPlunges(paths, level, job.rampAngle, depth - thickness, depth);
    }
    return paths;
}

std::optional<TLaserSlices> LaserSlicePaths(const TReliefGrid& workGrid, const TLayerHatchParams& params)
{
    constexpr size_t mostRecords = 50'000'000;
    constexpr int messageTooMany = 4800;
    if (!PathDistanceUsable(params.Spacing, workGrid.header)) return std::nullopt;
    const TFreeAreas areas(workGrid, false);
    TLaserSlices slices{.count = int(std::min(double(areas.bottom) / params.Thickness + 1e-4, 1e7))};
    for (int slice = 1; slice <= slices.count; slice++) {
        const float way = std::min(float(slice) * params.Thickness, areas.bottom), depth = params.Upwards ? areas.bottom - way : way;
        if (!GoesOnWithLayer(slice, slices.count, depth) || !HatchOneSlice(slices.paths, areas, depth, params)) return std::nullopt;
        if (slices.paths.size() > mostRecords) {
            ErrorBox(messageTooMany);
            Fail(ErrorAborted);
            return std::nullopt;
        }
    }
    return slices;
}
