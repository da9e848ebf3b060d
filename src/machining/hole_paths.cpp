#include "machining/hole_paths.h"

#include <cmath>

#include "machining/contour_milling.h"
#include "machining/contours_to_machine.h"
#include "machining/hole_jobs.h"
#include "machining/milling_settings.h"
#include "paths/contour_paths.h"
#include "paths/contours.h"
#include "paths/cut_out_paths.h"
#include "paths/holes.h"
#include "paths/narrow_places.h"
#include "paths/spirals.h"
#include "services/program_texts.h"
#include "store/extents.h"
#include "store/helix_preview.h"
#include "store/plane_geometry.h"
#include "ui/vector_painter.h"

namespace {

constexpr int MessageOutOfRange = 27;
constexpr float HelixStep = Radians(2);

// --- along contours -------------------------------------------------------------------------------

// Of the path beside a contour. Nothing comes back when it fails or is stopped; the user was told.
TVectorArray Told(TVectorArray path, const THoleJob& job)
{
    ForgetMarks();
    if (ErrorCode <= 0 && job.radius > SamePointDistance) TellNarrowPlaces(TightDistance(job.radius));
    if (ErrorCode <= 0) return path;
    ReportMachiningError();
    ErrorCode = ErrorAborted;
    return {};
}

template <bool inside>
TVectorArray CutOut(const THoleJob& job)
{
    TCutOutJob cut{.settings = job.settings, .tool = job.tool, .radius = job.radius, .withApproach = inside};
    cut.settings.TabAngle += 90;
    const auto contour = ContoursToMachine();
    auto path = Told(CutOutPath(inside ? WithRunOut(contour, job.tool) : contour, inside, cut), job);
    ReduceFeedAtContourEnd(path, inside ? cut.radius : 0, job.tool);
    return path;
}

TVectorArray Pocket(const THoleJob& job)
{
    return Told(PocketPath(WithRunOut(ContoursToMachine(), job.tool), {job.settings, job.tool, job.radius, LayerColor(job.settings.Layer)}), job);
}

TVectorArray PathAlongElements(const THoleJob& job)
{
    if (!MayFollowLines(job.tool)) return {};
    TVectorArray path;
    for (const auto& element : SplitContours(ContoursToMachine()))
        if (element.size() > 1 && !AppendDepthPasses(path, element, {}, PassesOf(job.tool, job.settings))) return {};
    return path;
}

// --- holes ----------------------------------------------------------------------------------------

TVectorArray DrilledHoles(const THoleJob& job) { return DrillAtPoints(CentresOf(ScrewHolesIn(ContoursToMachine()).outer), job); }

using THelixBuilder = bool (*)(TVectorArray& path, const THelix& helix);

bool HelixWithCircle(TVectorArray& path, const THelix& helix)
{
    return AppendSpiral(path, {
        .circles = 'J', .centreX = helix.x, .centreY = helix.y, .startRadius = helix.radius, .endRadius = helix.radius,
        .angleStep = helix.step, .depthPitch = helix.pitch, .finalDepth = helix.depth,
    });
}

// Without a last round at full depth a crescent would stay at the wall.
bool HelixToCentre(TVectorArray& path, const THelix& helix)
{
    if (!GenerateHelixDown(path, helix)) return false;
    const double end = std::atan2(double(path.back().y) - helix.y, double(path.back().x) - helix.x);
    for (double turned = 0; turned < 2 * Pi + helix.step; turned += helix.step)
        path.push_back({KindLine, float(helix.x + helix.radius * std::cos(end - turned)), float(helix.y + helix.radius * std::sin(end - turned)), helix.depth});
    path.push_back({KindLine, helix.x, helix.y, helix.depth});
    return true;
}

TVectorArray HelicalHoles(const THoleJob& job, THelixBuilder build, int helices = 1)
{
    const float radius = WayAround(job);
    TVectorArray path;
    for (const auto& centre : CentresOf(ContoursToMachine()))
        for (int i = 1; i <= helices; i++) {  // from the middle out
            const float around = radius * float(i) / float(helices);
            if (build(path, {centre.x, centre.y, around, 0, HelixStep, job.settings.HelixPitch, job.tool.FEt})) continue;
            ErrorBox(MessageOutOfRange);
            return {};
        }
    return path;
}

template <THelixBuilder build>
TVectorArray BoredHoles(const THoleJob& job)
{
    const float way = WayAround(job);
    if (way <= SamePointDistance) return DrillAtPoints(CentresOf(ContoursToMachine()), job);         // as wide as its cutter, which goes straight down
    return HelicalHoles(job, build, build == HelixToCentre ? HelicesInHole(way, job.radius) : 1);
}

template <THelixBuilder build>
TVectorArray Threads(const THoleJob& job) { return HelicalHoles(job, build); }

TVectorArray Cones(const THoleJob& job)
{
    const auto& settings = job.settings;
    const TCountersink sink{settings.BoreDepth, settings.SinkDiameter / 2, settings.SinkAngle / 2, settings.HoleDiameter / 2, settings.FirstPlungePercent};
    TVectorArray cones;
    for (const auto& centre : CentresOf(ScrewHolesIn(ContoursToMachine()).outer))
        if (!AppendCountersinkAtPoint(cones, centre, job.tool, sink)) return {};
    return cones;
}

constexpr struct { TPathCommand line; TVectorArray (*makePath)(const THoleJob& job); } Makers[] = {
    {CommandCutInside, CutOut<true>},
    {CommandCutOutside, CutOut<false>},
    {CommandPocket, Pocket},
    {CommandFollowLine, PathAlongElements},
    {CommandDrill, DrilledHoles},
    {CommandHelix, BoredHoles<HelixToCentre>},
    {CommandHelixWithCircle, BoredHoles<HelixWithCircle>},
    {CommandThreadDownAndUp, Threads<GenerateHelixDownAndUp>},
    {CommandThreadUp, Threads<GenerateHelixUp>},
    {CommandCountersink, Cones},
};

}  // namespace

TVectorArray CentresOf(const TVectorArray& drawn)
{
    TVectorArray centres;
    for (const auto& element : SplitContours(drawn)) {
        if (element.size() < 2) continue;     // a mark that an older drawing has kept
        const auto box = VectorArrayExtents(element);
        centres.push_back({KindPoint, (box.min.x + box.max.x) / 2, (box.min.y + box.max.y) / 2, 0});
    }
    return centres;
}

TScrewHoles ScrewHolesIn(const TVectorArray& drawn)
{
    const auto contours = SplitContours(drawn);
    const auto goesRound = [](const TVectorArray& outer, const TVectorArray& inner) {
        constexpr float near = 0.1f;
        const auto [low, high] = VectorArrayExtents(outer);
        const auto hole = VectorArrayExtents(inner);
        return hole.min.x > low.x && hole.max.x < high.x && std::abs(low.x + high.x - hole.min.x - hole.max.x) < near &&
               std::abs(low.y + high.y - hole.min.y - hole.max.y) < near;
    };
    TScrewHoles holes;
    for (const auto& contour : contours) {
        const bool isInner = std::ranges::any_of(contours, [&](const TVectorArray& other) { return goesRound(other, contour); });
        std::ranges::copy(contour, std::back_inserter(isInner ? holes.inner : holes.outer));
    }
    return holes;
}

float WayAround(const THoleJob& job) { return job.settings.HoleDiameter / 2 - job.radius; }

TVectorArray PathOfHoles(const THoleJob& job)
{
    const auto maker = std::ranges::find(Makers, job.menuLine, [](const auto& row) { return int(row.line); });
    return maker == std::end(Makers) ? TVectorArray{} : maker->makePath(job);
}
