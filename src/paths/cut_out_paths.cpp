#include "paths/cut_out_paths.h"

#include <optional>

#include "paths/end_feed.h"
#include "paths/orientation.h"
#include "paths/welding.h"
#include "services/logged_files.h"
#include "store/raw_curves.h"
#include "tools/milling_params.h"

namespace {

struct TWaysBeside {
    TPathBeside roughing, finishing;          // the second only for a tool with a finishing share
    TTabbedPasses passes;
};

// Climb milling keeps the material that stays on the cutter's right.
std::optional<TWaysBeside> WaysBeside(const TVectorArray& contour, bool inside, const TCutOutJob& job)
{
    constexpr float roundingAngle = 20;
    const bool climbs = job.settings.Direction == ClimbMilling;
    const auto turned = inside == climbs ? WeldedContours(contour) : ReversedContours(WeldedContours(contour));
    const float distance = climbs ? job.radius : -job.radius, share = job.tool.Sof / 100;
    TWaysBeside ways{PathBeside(turned, distance * (1 + share), roundingAngle), {}, PassesOf(job.tool, job.settings)};
    if (ErrorCode <= 0 && share > 0 && distance != 0) ways.finishing = PathBeside(turned, distance, roundingAngle);
    ways.passes.withApproach = job.withApproach;
    return ErrorCode <= 0 ? std::optional(std::move(ways)) : std::nullopt;
}

TPathBeside PathOf(TWaysBeside ways)
{
    auto& atWall = ways.finishing.path.empty() ? ways.roughing : ways.finishing;
    TPathBeside all{{}, std::move(atWall.offsets)};
    AppendDepthPasses(all.path, ways.roughing.path, ways.finishing.path, ways.passes);
    return all;
}

}  // namespace

TTabbedPasses PassesOf(const TToolRecord& tool, const TCutOutParams& settings)
{
    return {.finalDepth = tool.FEt, .finishingDepth = tool.FEt, .infeed = tool.STi, .rampFromVertical = settings.RampFromVertical};
}

TPathBeside CutOutPath(const TVectorArray& contour, bool inside, const TCutOutJob& job)
{
    auto ways = WaysBeside(contour, inside, job);
    if (!ways) return {};
    if (!ways->finishing.path.empty()) ways->passes.finalDepth *= 1 - job.tool.Sof / 100;
    ways->passes.tabCount = job.settings.TabCount;
    ways->passes.tabAngle = job.settings.TabAngle;
    ways->passes.tabWidth = job.settings.TabWidth + 2 * job.radius;
    ways->passes.tabHeight = job.settings.TabHeight;
    return PathOf(std::move(*ways));
}

// Its passes go down to the floor, as the finishing contour cleans the wall alone.
TPathBeside PocketPath(const TVectorArray& contour, const TCutOutJob& job)
{
    auto ways = WaysBeside(contour, true, job);
    if (!ways) return {};
    if (job.startsAtTop) MoveStartToTopPoint(ways->roughing.path);
    ways->passes.crossesArea = AllTurnsSameDirection(ways->roughing.path);
    return AddHatchFill(ways->roughing.path, job.pen, 1.4f * job.tool.FrS) ? PathOf(std::move(*ways)) : TPathBeside{};
}
