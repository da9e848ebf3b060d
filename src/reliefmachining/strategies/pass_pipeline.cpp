#include "reliefmachining/strategies/pass_pipeline.h"

#include <algorithm>

#include "reliefmachining/relief_preparation.h"
#include "reliefmachining/strategies/box_patterns.h"
#include "reliefmachining/strategies/draping.h"
#include "reliefmachining/strategies/relief_depth_passes.h"
#include "reliefmachining/strategies/strategies.h"
#include "store/plane_geometry.h"

namespace {

constexpr float NoRamps = 90;

// Rounded corners lie farther apart than their sides. What roughing leaves there would meet the finishing tool at full depth.
TPlanePattern PatternOf(const TReliefMachiningRecord& record, const TToolRecord& tool, const TReliefJob& job, bool finishing)
{
    const int percent = StrategyOf(record.Strategy).has(RoundsCorners) && !finishing ? std::min<int>(record.SpacingPercent, 100) : record.SpacingPercent;
    return {record.Side == 'A', ToolPercentDistance(tool, float(percent)), Radians(job.spiralAngleStep),
            record.CornerRadius, record.HatchAngle, percent >= 100};
}

// Finishing after roughing takes one layer. Where round patterns left the corners of the relief standing, it takes theirs.
int LayersOf(const TReliefMachiningParams& params, TReliefPass pass)
{
    const auto& [roughing, intermediate, finishing] = params.passes;
    const auto clearsCorners = [](const TReliefMachiningRecord& record) {
        return record.ToolIndex != NoTool && !StrategyOf(record.Strategy).has(OutlineIsEllipse);
    };
    if (pass != PassFinishing || roughing.ToolIndex == NoTool) return params.passes[pass].Layers;
    return clearsCorners(finishing) && !clearsCorners(roughing) && !clearsCorners(intermediate) ? roughing.Layers : 1;
}

std::optional<TVectorArray> PlanePaths(char letter, const TPlanePattern& pattern, const TReliefHeader& header, const TReliefJob& job, bool finishing)
{
    const auto& strategy = StrategyOf(letter, finishing);
    const auto paths = strategy.paths(pattern, header, job);
    return paths && strategy.has(finishing ? JoinsStrokes : JoinsStrokes | JoinsWhenRoughing) ? JoinAlternateStrokes(*paths) : paths;
}

// A slot round the area, in passes of its own: there the tool cuts with its whole width.
std::optional<TVectorArray> OutlinePass(const TReliefSurface& surface, const TStrategy& strategy, float infeed, const TReliefJob& job,
                                        TReliefPasses passes)
{
    if (!strategy.has(OutlineIsBox | OutlineIsEllipse)) return TVectorArray{};
    const auto outline = OutlinePath(InsetBox(surface.grid.header), strategy.has(OutlineIsEllipse));
    const auto draped = DrapePathsOnRelief(outline, surface, job.tolerance, job.allowance);
    if (!draped || draped->empty()) return draped;
    const float deepest = std::ranges::max(*draped, {}, [](const TVectorRecord& r) { return +r.z; }).z + job.allowance;
    passes.count = int(std::clamp(deepest / infeed, 0.0f, 1000.0f)) + 1;
    passes.bottom = deepest;
    return CutDepthPassesOnRelief(*draped, passes);
}

TReliefGrid ReliefForTool(const TReliefGrid& relief, TReliefPass pass, const TToolRecord& tool, TReliefMachiningParams params)
{
    constexpr int spikeStrength = 5;
    const auto& record = params.passes[pass];
    if (pass != PassFinishing) {
        const auto reduced = ReduceReliefResolution(relief, record.ReducesRelief ? ToolPercentDistance(tool, record.SpacingPercent) / 4 : 0);
        return CompensatedRelief(reduced, EnlargeToolByCell(ShapeOfTool(tool), relief, reduced));
    }
    auto raised = CompensatedRelief(relief, ShapeOfTool(tool));
    if (!raised.empty() && params.filtersSpikes()) {
        const int lowest = raised.header.RawMin;
        RemoveGridSpikes(raised, spikeStrength);
        SetRawRange(raised.header, lowest, relief.header.RawMax);          // the top of the work stays where it is
    }
    return raised;
}

}  // namespace

std::optional<TVectorArray> ReliefPassPaths(const TReliefGrid& workGrid, TReliefPass pass, const TToolRecord& tool, TReliefJob job)
{
    constexpr int leastOutline = 10, mostOutline = 998;
    const auto record = job.params.passes[pass];
    const bool finishing = pass == PassFinishing, afterRoughing = pass != PassRoughing && job.params.passes[PassRoughing].ToolIndex != NoTool;
    const auto pattern = PatternOf(record, tool, job, finishing);
    if (!PathDistanceUsable(pattern.step, workGrid.header)) return std::nullopt;
    const auto raised = ReliefForTool(workGrid, pass, tool, job.params);
    if (raised.empty()) return std::nullopt;

    const TReliefSurface surface(raised, job.projection);
    TReliefPasses passes{.top = surface.top(), .bottom = surface.bottom(), .rampAngle = job.rampAngle, .tolerance = job.tolerance, .tool = tool};
    std::optional<TVectorArray> paths = TVectorArray{};
    if (pass != PassIntermediate && !afterRoughing && pattern.inwards && record.OutlineValue >= leastOutline && record.OutlineValue <= mostOutline)
        paths = OutlinePass(surface, StrategyOf(record.Strategy), ToolPercentDistance(tool, record.OutlineValue), job, passes);

    passes.count = LayersOf(job.params, pass);
    passes.skipsTop = finishing && job.params.skipsTop();
    if (StrategyOf(record.Strategy).has(WithoutRamps)) passes.rampAngle = NoRamps;
    auto clearing = paths ? PlanePaths(record.Strategy, pattern, raised.header, job, finishing) : std::nullopt;
    if (clearing) clearing = DrapePathsOnRelief(*clearing, surface, job.tolerance, finishing ? 0 : job.allowance);
    if (clearing) clearing = CutDepthPassesOnRelief(*clearing, passes);
    if (!clearing) return std::nullopt;
    paths->insert(paths->end(), clearing->begin(), clearing->end());
    return paths;
}
