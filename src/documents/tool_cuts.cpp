#include "documents/tool_cuts.h"

#include <algorithm>
#include <cmath>
#include <deque>
#include <optional>
#include <ranges>

#include "documents/path_sources.h"
#include "paths/depth_passes.h"
#include "services/program_texts.h"
#include "tools/path_file_tools.h"

// What breaks is the thinnest part that cuts: of a pointed tool its shank, as the point only scratches.

bool IsCutter(const TToolRecord& tool)
{
    constexpr float widestBeam = 0.2f;
    return ThicknessOf(tool) > widestBeam;
}

namespace {

bool IsDeep(float bite, const TToolRecord& tool) { return bite > ThicknessOf(tool) * 0.8f; }         // passes that spare the cutter aren't asked about

// Faster than the cutter may plunge. Steeper moves are no slope: they get the plunge feed.
bool FallsFast(const TToolRecord& tool, const TCut& cut)
{
    constexpr float steepest = 5, tolerance = 1.05f;
    const float down = cut.to.z - cut.from.z, along = PointDistance(cut.from, cut.to);
    return down < along * steepest && tool.VXY * down > tool.EVZ * tolerance * std::hypot(down, along);
}

// The deepest bite of each tool: of what lies before its tip, and what no cut before has taken away.
class TBites {
public:
    TBites(const TVectorArray& paths, const TVectorArray& cutBefore)
    {
        constexpr double mostSquares = 4e6, none = 1e9;
        double thinnest = none;               // of those that go deep enough to break
        VisitCuts(paths, [&](const TToolRecord& tool, const TCut& cut) {
            if (IsCutter(tool) && IsDeep(cut.to.z, tool)) thinnest = std::min<double>(thinnest, RadiusOf(tool));
        });
        if (thinnest == none) return;
        const TVectorArray* const inTurn[] = {&cutBefore, &paths};
        const auto box = UnionExtents(VectorArrayExtents(paths), VectorArrayExtents(cutBefore));
        square = float(std::max({thinnest / 5, 0.02, std::sqrt(double(WidthOf(box)) * HeightOf(box) / mostSquares)}));
        ground.emplace(box, square);
        for (const auto* cuts : inTurn) {
            deepest.clear();
            VisitCuts(*cuts, [&](const TToolRecord& tool, const TCut& cut) { if (IsCutter(tool)) follow(tool, cut); });
        }
    }
    std::map<TToolName, TBite> deepest;

private:
    void follow(const TToolRecord& tool, const TCut& cut)
    {
        const float radius = std::max(RadiusOf(tool), 5 * square), near = radius - square, turn = 3 * near;
        const auto leave = [&](auto isLeft) {
            while (!trail.empty() && isLeft(trail.front())) ground->cut(trail.front().place, trail.front().radius), trail.pop_front();
        };
        if (trail.empty() || trail.back().place.x != cut.from.x || trail.back().place.y != cut.from.y) {
            leave([](const TStep&) { return true; });
            trail.push_back({looked = cut.from, radius, way = 0});
        }
        const float length = PointDistance(cut.from, cut.to);
        const bool dives = length > SamePointDistance && cut.to.z - cut.from.z > near;       // on the short line in a corner, where rows begin
        const int pieces = 1 + int(length / (radius / 5));
        for (int i = 1; i <= pieces; i++) {
            const auto place = PlaceOn(cut, float(i) / float(pieces));
            way += length / float(pieces);
            leave([&](const TStep& before) { return PointDistance(before.place, place) > near || way - before.way > turn; });
            if (const float since = PointDistance(looked, place); since > (dives && i == pieces ? SamePointDistance : near / 2)) {
                const float ahead = (radius - 3 * square) / since;
                const float bite = place.z - ground->at(place.x + (place.x - looked.x) * ahead, place.y + (place.y - looked.y) * ahead);
                auto& most = deepest[NameOf(tool)];
                if (bite > most.depth) most.depth = bite, most.thickness = ThicknessOf(tool);
                most.fallsFast = most.fallsFast || (IsDeep(bite, tool) && FallsFast(tool, cut));
                looked = place;
            }
            trail.push_back({place, radius, way});
        }
    }

    float square = 0;
    std::optional<TGround> ground;
    struct TStep { TVectorRecord place; float radius, way; };
    std::deque<TStep> trail;                  // so near behind the tool that it would hide what lies before it; a narrow helix comes round to it
    float way = 0;
    TVectorRecord looked;
};

}  // namespace

TToolName NameOf(const TToolRecord& tool) { return {tool.WSt, TrimTrailingBlanks(tool.FrText.str())}; }

std::map<TToolName, TBite> DeepestBites(const TVectorArray& paths, const TVectorArray& cutBefore) { return TBites(paths, cutBefore).deepest; }

std::string TextOfTool(const TToolName& tool) { return 'T' + std::to_string(tool.first) + (tool.second.empty() ? "" : ' ' + tool.second); }

bool IsTooDeep(const TBite& bite)
{
    constexpr float hair = 0.02f;
    return bite.depth > bite.thickness + hair;
}

static bool IsThread(const TVectorArray& job, const TPathTool& path)
{
    const auto source = SourceOfPath(job, size_t(path.Record));
    return source && source->settings().cutsThread();
}

bool CutsThreads(const TVectorArray& job)
{
    return std::ranges::any_of(CollectPathTools(job), [&](const TPathTool& path) { return IsThread(job, path); });
}

TVectorArray WithoutThreads(TVectorArray job)
{
    for (const auto& path : CollectPathTools(job) | std::views::reverse)
        if (const auto start = size_t(path.Record); IsThread(job, path))
            job.erase(job.begin() + start - RecordsBeforeTool, job.begin() + EndOfPath(job, start));
    return job;
}

bool NeedsPasses(const TVectorArray& job)
{
    return std::ranges::any_of(DeepestBites(WithoutThreads(job), {}), [](const auto& tool) { return IsTooDeep(tool.second); });
}
