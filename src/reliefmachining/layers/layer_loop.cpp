#include "reliefmachining/layers/layer_loop.h"

#include <algorithm>
#include <cmath>

#include "paths/contours.h"
#include "paths/depth_passes.h"
#include "paths/hatch_fill.h"
#include "paths/offset_clearing.h"
#include "paths/path_optimisation.h"
#include "paths/path_sorting.h"
#include "relief/heights_and_boxes.h"
#include "relief/levels.h"
#include "relief/scaling_and_cropping.h"
#include "relief/scan_lines.h"
#include "reliefmachining/relief_preparation.h"
#include "reliefmachining/strategies/draping.h"
#include "reliefmachining/strategies/plane_pattern.h"
#include "services/error_reporter.h"
#include "services/logged_files.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "store/clipping.h"
#include "store/extents.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/point_grid.h"
#include "ui/palettes.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/status_line.h"
#include "ui/widgets/status_message.h"
#include "vectorops/merging.h"
#include "vectorops/rounding.h"

namespace {

constexpr int MostLayers = 1000, TextHatchedInstead = 5829;
constexpr size_t MostLaserRecords = 50'000'000;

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

float RadiansInOneTurn(float degrees) { return Radians(std::fmod(degrees, 360.0f)); }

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

TReliefGrid ReliefForLayers(const TReliefGrid& relief, TToolRecord tool, const TReliefLayerJob& job)
{
    const auto reduced = ReduceReliefResolution(relief, job.cellSize);
    if (reduced.empty()) return {};
    auto shape = EnlargeToolByCell(ShapeOfTool(tool), relief, reduced);
    shape.FrS += SideAllowance(job.allowance);
    shape.SnR += SideAllowance(job.allowance);
    auto raised = CompensatedRelief(reduced, shape);
    if (raised.empty()) return {};
    if (job.cutsOverEdge) raised = ExtendGridMargin(raised, {.width = std::max(CuttingRadius(tool), ToolWidth(tool)), .repeatsEdge = true});
    SetRawRange(raised.header, relief.header.RawMin, relief.header.RawMax);      // a floor that the tool can't reach is the floor still
    return raised;
}

// Only the part of it that lies inside the frame, where there is one.
TReliefGrid InsideFrame(TReliefGrid grid, const TVectorArray& frame)
{
    ScanRowsOfOutline(grid, frame, OutsideOutline, EmptyCell);
    return grid;
}

// Among thousands of ragged areas the offsets fail now and then. That layer is hatched and counted, and the job goes on.
std::optional<TVectorArray> FillingOf(const TVectorArray& area, const TReliefLayerJob& job, float toolWidth, int& hatchedInstead)
{
    if (job.clearing == LayerOutlinesOnly || area.empty()) return TVectorArray{};
    if (job.clearing == LayerByOffsets) {
        if (const auto rings = OffsetRingsInside(area, job.step, job.step > toolWidth, job.correction))
            return SortedPaths(*rings, area, {.tolerance = 2 * job.step, .fromFirst = false});
        if (ErrorCode != ErrorNoPath && ErrorCode != ErrorContoursCross && ErrorCode != ErrorNoData) return std::nullopt;
        ErrorCode = 0;
        hatchedInstead++;
    }
    return HatchLinesOf(area, {.Spacing = job.step, .Clearance = job.step / 4, .Angle = RadiansInOneTurn(job.hatchAngle), .LinkPaths = 1});
}

TVectorArray Smoothed(const TVectorArray& filling, float step)
{
    constexpr int linesOfCorner = 5;
    constexpr float smooth = 0.005f;          // a corner that is rounded by less stays one point
    return OptimisedPaths(RoundedCorners(filling, {.mode = linesOfCorner, .distance = step / 2}), {.tolerance = smooth});
}

// Always on to the start that lies nearest. No path changes its direction.
TVectorArray InOrderOfNearest(const TVectorArray& paths, TVectorRecord here)
{
    const auto strokes = SplitContours(paths);
    if (strokes.empty()) return {};
    TVectorArray starts, ordered;
    for (const auto& stroke : strokes) starts.push_back(stroke.front());
    TPointGrid waiting(starts);
    for (int next = waiting.nearest(here); next >= 0; next = waiting.nearest(ordered.back())) {
        Append(ordered, strokes[next]);
        waiting.remove(next);
    }
    return ordered;
}

// --- lasers ---

void AppendPathsAtDepth(TVectorArray& paths, const TVectorArray& plane, float depth)
{
    for (const auto& point : plane) {
        if (point.kind == KindContour) paths.push_back({KindContour, point.x, point.y, 0});
        paths.push_back({KindLine, point.x, point.y, depth});
    }
}

int ColorOfSlice(int number, int count)
{
    constexpr int firstColor = 16;
    return NearestWithin((number + 1) * double(ShadeScale(count + 3, 0)), 0, 255 - firstColor) + firstColor;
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
    const bool hasFrame = job.clearing == LayerByOffsets && !job.frame.empty();
    const auto framed = hasFrame ? std::optional(TFreeAreas(InsideFrame(raised, job.frame), job.projection)) : std::nullopt;
    const TFreeAreas areas(std::move(raised), job.projection);
    const int count = std::clamp(job.layers, 1, MostLayers);
    const float thickness = (areas.bottom - areas.top) / float(count);
    const float stepThatReachesEdge = job.clearing == LayerByOffsets ? ToolWidth(tool) / 2 : ToolWidth(tool);
    const bool fillingMissesEdge = job.clearing != LayerOutlinesOnly && job.step >= stepThatReachesEdge;
    TVectorArray paths;
    int hatchedInstead = 0;
    for (int layer = 1; layer <= count && thickness > 0; layer++) {
        const float depth = layer == count ? areas.bottom : areas.top + float(layer) * thickness;
        if (!GoesOnWithLayer(layer, count, depth)) return std::nullopt;
        const auto area = areas.at(depth + job.allowance);
        if (area.empty()) break;
        const auto filling = FillingOf(framed ? framed->at(depth + job.allowance) : area, job, ToolWidth(tool), hatchedInstead);
        const auto outline = fillingMissesEdge ? areas.heldInside(area) : areas.walls(area);
        const auto walls = framed ? ClipToOutline(outline, TOutline(job.frame)) : outline;
        if (!filling || !walls || ErrorCode > 0) return std::nullopt;
        auto plane = Smoothed(areas.heldInside(*filling), job.step);
        if (job.clearing != LayerByHatch) Append(plane, *walls);
        TVectorArray level;
        AppendPathsAtDepth(level, InOrderOfNearest(plane, paths.empty() ? area.front() : paths.back()), depth);
        AppendWithRampPlunges(paths, level, job.rampAngle, depth - thickness, depth, tool);
    }
    if (hatchedInstead > 0) ShowStatusMessage(GetProgramText(TextHatchedInstead) + " " + IntToText(hatchedInstead));
    return paths;
}

// A few slices tell how many records all will hold: nobody waits minutes for a job that is too large.
static bool HoldsTooMuch(const TFreeAreas& areas, const TLayerHatchParams& params, int count)
{
    constexpr int samples = 8;
    constexpr double doubt = 1.2;
    TVectorArray hatch;
    for (int i = 0; i < samples && count > 10 * samples; i++)
        if (!HatchOneSlice(hatch, areas, areas.bottom * (float(i) + 0.5f) / samples, params)) return false;
    return double(hatch.size()) / samples * count > doubt * MostLaserRecords;
}

std::optional<TLaserSlices> LaserSlicePaths(const TReliefGrid& workGrid, const TLayerHatchParams& params)
{
    constexpr int messageTooMany = 4800;
    const auto refuse = [] {
        ErrorBox(messageTooMany);
        Fail(ErrorAborted);
        return std::nullopt;
    };
    if (!PathDistanceUsable(params.Spacing, workGrid.header)) return std::nullopt;
    const TFreeAreas areas(workGrid, false);
    if (areas.bottom <= areas.top) return TLaserSlices{};
    TLaserSlices slices{.count = int(std::clamp(double(areas.bottom) / params.Thickness + 1e-4, 1.0, 1e7))};
    if (HoldsTooMuch(areas, params, slices.count)) return refuse();
    if (ErrorCode > 0) return std::nullopt;   // stopped meanwhile
    for (int slice = 1; slice <= slices.count; slice++) {
        const float way = std::min(float(slice) * params.Thickness, areas.bottom), depth = params.Upwards ? areas.bottom - way : way;
        TVectorArray hatch;
        if (!GoesOnWithLayer(slice, slices.count, depth) || !HatchOneSlice(hatch, areas, depth, params)) return std::nullopt;
        DrawVectors(hatch, ColorOfSlice(slice, slices.count));
        Append(slices.paths, hatch);
        if (slices.paths.size() > MostLaserRecords) return refuse();
    }
    return slices;
}
