#include "paths/cut_out_paths.h"

#include <optional>

#include "paths/end_feed.h"
#include "paths/offset_clearing.h"
#include "paths/orientation.h"
#include "paths/welding.h"
#include "services/logged_files.h"
#include "store/raw_curves.h"
#include "tools/milling_params.h"

namespace {

struct TWaysBeside {
    TVectorArray roughing, finishing;         // the second only for a tool with a finishing share
    TTabbedPasses passes;
};

// Climb milling keeps the material that stays on the cutter's right.
std::optional<TWaysBeside> WaysBeside(const TVectorArray& contour, bool inside, const TCutOutJob& job)
{
    constexpr float roundingAngle = 20;
    const bool climbs = job.settings.Direction == ClimbMilling;
    const auto turned = inside == climbs ? WeldedContours(contour) : ReversedContours(WeldedContours(contour));
    const float distance = climbs ? job.radius : -job.radius, share = job.tool.Sof / 100;
    TWaysBeside ways{OffsetBy(turned, distance * (1 + share), roundingAngle), {}, PassesOf(job.tool, job.settings)};
    if (ErrorCode <= 0 && share > 0 && distance != 0) ways.finishing = OffsetBy(turned, distance, roundingAngle);
    ways.passes.withApproach = job.withApproach;
    return ErrorCode <= 0 ? std::optional(std::move(ways)) : std::nullopt;
}

TVectorArray PathOf(const TWaysBeside& ways)
{
    TVectorArray path;
    AppendDepthPasses(path, ways.roughing, ways.finishing, ways.passes);
    return path;
}

}  // namespace

TTabbedPasses PassesOf(const TToolRecord& tool, const TCutOutParams& settings)
{
    return {.finalDepth = tool.FEt, .finishingDepth = tool.FEt, .infeed = tool.STi, .rampFromVertical = settings.RampFromVertical};
}

TVectorArray CutOutPath(const TVectorArray& contour, bool inside, const TCutOutJob& job)
{
    auto ways = WaysBeside(contour, inside, job);
    if (!ways) return {};
    if (!ways->finishing.empty()) ways->passes.finalDepth *= 1 - job.tool.Sof / 100;
    ways->passes.tabCount = job.settings.TabCount;
    ways->passes.tabAngle = job.settings.TabAngle;
    ways->passes.tabWidth = job.settings.TabWidth + 2 * job.radius;
    ways->passes.tabHeight = job.settings.TabHeight;
    return PathOf(*ways);
}

// Its passes go down to the floor, as the finishing contour cleans the wall alone.
TVectorArray PocketPath(const TVectorArray& contour, const TCutOutJob& job)
{
    auto ways = WaysBeside(contour, true, job);
    if (!ways) return {};
    if (job.startsAtTop) MoveStartToTopPoint(ways->roughing);
    ways->passes.crossesArea = AllTurnsSameDirection(ways->roughing);
    return AddHatchFill(ways->roughing, job.pen, 1.4f * job.tool.FrS) ? PathOf(*ways) : TVectorArray{};
}
