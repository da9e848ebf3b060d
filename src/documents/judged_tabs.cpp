// Whether parts that stand on holding tabs are held by them.
#include <algorithm>
#include <set>
#include <vector>

#include "documents/judged_job.h"
#include "documents/tool_cuts.h"
#include "paths/contour_areas.h"
#include "paths/offset_cells.h"
#include "services/program_texts.h"
#include "store/elements.h"
#include "store/plane_geometry.h"
#include "store/tool_changes.h"

namespace {

struct TTabbedWay {
    int layer;
    float depth, radius;
    std::vector<TVectorArray> tabs;
    TVectorArray way;
    bool isHeld = false;
    std::set<size_t> neighbours = {};         // whose tabs or parts its own tabs end at
};

std::vector<TTabbedWay> TabbedWaysIn(const TJudgedJob& job)
{
    std::vector<TTabbedWay> ways;
    for (const auto& path : job.made) {
        if (!path.hasTabs) continue;
        const auto records = path.recordsIn(job.paths);
        for (const auto& [first, last] : ElementsOf(records)) {
            const TVectorArray way(records.begin() + first, records.begin() + last);
            if (auto tabs = TabsOf(way); !tabs.empty()) ways.push_back({path.layer, path.depth, path.tool.FrS, std::move(tabs), way});
        }
    }
    return ways;
}

// Just beside the cut, on both sides, where the tab isn't narrowed by the round ends of the cut.
std::vector<TPlanePoint> PlacesBeside(const TVectorArray& tab, float radius)
{
    constexpr float step = 0.2f, beside = 0.1f;
    std::vector<TPlanePoint> places;
    for (size_t i = 1; i < tab.size(); i++) {
        const auto &from = tab[i - 1], &to = tab[i];
        if (SamePoint(from, to)) continue;
        const auto across = SegmentNormal(from, to, radius + beside);
        const int pieces = 2 * (1 + int(PointDistance(from, to) / step));
        for (int at = 0; at <= pieces; at++) {
            const auto on = PlaceOn({from, to}, float(at) / float(pieces));
            if (std::min(PointDistance(on, tab.front()), PointDistance(on, tab.back())) < radius) continue;
            places.push_back({double(on.x) + across.x, double(on.y) + across.y});
            places.push_back({double(on.x) - across.x, double(on.y) - across.y});
        }
    }
    return places;
}

// Each tab ends at what holds the part, or at others.
void FindHolds(std::vector<TTabbedWay>& ways, const TTracks& tracks)
{
    constexpr float hair = 0.05f;
    const auto isCutAway = [&](TPlanePoint place, float depth) {
        return tracks.anyBeside(place, [&](const auto& track, double distance) {
            return std::min(+track.cut.from.z, +track.cut.to.z) > depth - hair && distance <= track.tip + hair;        // as wide as below
        });
    };
    std::vector<TPolygon> rounds;
    for (const auto& way : ways)
        for (auto& round = rounds.emplace_back(); const auto& r : way.way) round.push_back({r.x, r.y});
    const TContourMap map(rounds);
    for (size_t i = 0; i < ways.size(); i++)
        for (const auto& tab : ways[i].tabs) {
            if (ways[i].isHeld) break;
            auto places = PlacesBeside(tab, ways[i].radius);
            std::erase_if(places, [&](TPlanePoint place) { return map.windings(place).contains(int(i)); });
            const auto cutAway = std::erase_if(places, [&](TPlanePoint place) { return isCutAway(place, ways[i].depth); });
            if (places.size() < cutAway) continue;         // it ends at a thin wedge, at most
            for (const auto& place : places) {
                std::set<size_t> there;
                for (const auto& [round, winding] : map.windings(place)) there.insert(size_t(round));
                for (const int round : map.near(place, ways[i].radius)) there.insert(size_t(round));
                ways[i].isHeld |= there.empty();
                ways[i].neighbours.merge(there);
            }
        }
}

}  // namespace

// Other paths have cut away what their tabs would hold on to. Parts whose tabs end at each other come out together.
void FindTabsWithoutHold(const TJudgedJob& job, TJobFindings& found)
{
    constexpr int holdNothing = 8200;
    auto ways = TabbedWaysIn(job);
    if (ways.empty()) return;
    FindHolds(ways, TTracks(job));
    const auto becomesHeld = [&](const TTabbedWay& way) {
        return !way.isHeld && std::ranges::any_of(way.neighbours, [&](size_t other) { return ways[other].isHeld; });
    };
    for (auto way = ways.begin(); (way = std::ranges::find_if(ways, becomesHeld)) != ways.end();) way->isHeld = true;

    std::set<int> layers;
    TVectorArray marked;
    for (const auto& way : ways) {
        if (way.isHeld) continue;
        layers.insert(way.layer);
        for (const auto& tab : way.tabs)
            for (const auto& r : tab) marked.push_back({&r == &tab.front() ? KindContour : KindLine, r.x, r.y});
    }
    ShowMarked(marked);
    for (const int layer : layers) found.ofCutter.push_back(OfLayer(layer) + GetProgramText(holdNothing));
}
