// What the cutter can't get into: it stays uncut, and parts stay together.
#include <algorithm>
#include <cmath>
#include <map>
#include <optional>
#include <set>
#include <string>
#include <utility>
#include <vector>

#include "documents/contours_within.h"
#include "documents/judged_job.h"
#include "documents/tool_cuts.h"
#include "paths/contour_areas.h"
#include "paths/contour_paths.h"
#include "paths/narrow_places.h"
#include "paths/offset_cells.h"
#include "paths/path_connection.h"
#include "paths/welding.h"
#include "services/program_texts.h"
#include "store/plane_geometry.h"

namespace {

TPolygon CircleAround(TPlanePoint place, double radius)
{
    constexpr int corners = 16;
    TPolygon circle;
    for (int i = 0; i < corners; i++)
        circle.push_back({place.x + radius * std::cos(i * 2 * M_PI / corners), place.y + radius * std::sin(i * 2 * M_PI / corners)});
    return circle;
}

// Inlays are made in passes of their own. A piece with a shoulder is mirrored: nothing tells where its narrow places lie.
std::optional<TContourMillingParams> SettingsBesideContours(const TMadePath& path)
{
    TContourMillingParams settings = path.settings();
    const bool isHatched = path.isMadeBy(CommandHatch) && path.tool.FWi == 0 && !path.goesRoundThem();
    if (isHatched) settings.MachiningSide = SideRecessed;
    if (settings.ExplicitOffset <= 0) return path.runsBesideContours() || isHatched ? std::optional(settings) : std::nullopt;
    const bool isShoulder = settings.TargetLayer == settings.SecondLayer, isBySecond = settings.ShoulderMode == ShoulderBySecondTool;
    if (settings.ShoulderWidth > 0 && settings.MachiningSide == SideRaised) return {};
    if (settings.ShoulderWidth > 0 && isShoulder != isBySecond) settings.Allowance += settings.ShoulderWidth;
    settings.ExplicitOffset = -1;
    return settings;
}

struct TOutline { TPolygon polygon; const TMadePath* path; };

// Parts that were milled one after the other: what frees one takes an edge off the next, or its lead-in does.
std::vector<TOutline> OutlinesCutInto(const TJudgedJob& job)
{
    constexpr double hair = 0.1;
    if (std::ranges::count_if(job.made, &TMadePath::freesParts) < 2) return {};
    std::vector<TPolygon> polygons;
    std::vector<const TMadePath*> paths;
    for (const auto& path : job.made)
        for (const auto& polygon : path.freesParts() ? PolygonsOfAll(path.milled) : std::vector<TPolygon>())
            polygons.push_back(polygon), paths.push_back(&path);
    const TContourMap map(polygons);
    std::set<int> spoilt;
    for (const auto& path : job.made) {
        const double reach = RadiusOf(path.tool);
        if (!path.freesParts() || reach <= hair) continue;
        VisitCuts(path.recordsIn(job.paths), [&](const TToolRecord&, const TCut& cut) {
            const int steps = 1 + int(2 * PointDistance(cut.from, cut.to) / reach);
            for (int i = 0; i <= steps; i++) {
                const auto place = PlaceOn(cut, float(i) / float(steps));
                for (const int near : map.near({place.x, place.y}, reach - hair))
                    if (paths[size_t(near)] != &path) spoilt.insert(near);
            }
        });
    }
    std::vector<TOutline> outlines;
    for (const int i : spoilt) outlines.push_back({polygons[size_t(i)], paths[size_t(i)]});
    return outlines;
}

}  // namespace

TTracks::TTracks(const TJudgedJob& job) : map([&] {
    std::vector<TPolygon> lines;
    const auto add = [&](const TToolRecord& tool, const TCut& cut) {
        tracks.push_back({cut, RadiusOf(tool), tool.FrS});
        lines.push_back({{cut.from.x, cut.from.y}, {cut.to.x, cut.to.y}});
        widest = std::max<double>(widest, tracks.back().radius);
    };
    VisitCuts(job.paths, add);
    VisitCuts(job.cutBefore, add);
    return lines;
}()) {}

// Where the cutter had no room, or so little that nothing is left of a contour's form: the path would look like the whole job. What other paths
// have cut is none of it.
void FindNarrowPlaces(const TJudgedJob& job, TJobFindings& found)
{
    constexpr int tooNarrow = 5203;
    constexpr double little = 0.1;
    std::optional<TTracks> tracks;
    const auto passes = [&](TPlanePoint place, float depth, auto reachOf) {    // engraving takes nothing of it away
        if (!tracks) tracks.emplace(job);
        return tracks->anyBeside(place, [&](const auto& track, double distance) { return track.cut.to.z > depth / 2 && distance <= reachOf(track.radius); });
    };
    std::optional<TMadePaths> drawing;
    std::map<std::pair<long, long>, int> layers;           // by places, as two paths may leave out the same
    TVectorArray narrow;
    const auto tell = [&](int layer, TPlanePoint place, const TPolygon& shape) {
        if (layers.emplace(std::pair{std::lround(place.x * 10), std::lround(place.y * 10)}, layer).second) AppendContour(narrow, shape);
    };
    for (const auto& [outline, path] : OutlinesCutInto(job)) tell(path->layer, outline.front(), outline);
    for (const auto& path : job.made) {
        const auto settings = SettingsBesideContours(path);
        if (!settings) continue;
        if (!drawing) drawing.emplace();
        auto left = path.contoursBeside();
        std::erase_if(left, [&](const TKnownContour& contour) { return !IsAmong(drawing->drawn, contour); });
        const auto contours = RecordsOf(left);
        const auto ways = RecordsOf(ContoursIn(path.waysIn(job.paths)));
        const double own = RadiusOf(path.tool);
        const auto besideThinner = [&](double radius) { return radius < own ? own : 0; };
        const auto beside = [&](double radius) { return std::max(besideThinner(radius), radius * (1 + little)); };
        const auto welded = WeldedContours(contours);
        auto places = PlacesWithoutRoom(welded, *settings, path.tool);
        if (settings->MachiningSide == SideRaised) std::ranges::copy(CommonEdges(contours, welded, own), std::back_inserter(places));
        for (const auto& place : places)
            if (!passes(place, path.depth, beside)) tell(path.layer, place, CircleAround(place, own));
        const auto shapes = path.tool.FWi > 0 ? std::vector<TPolygon>() : PolygonsOf(ChainPathEnds(contours, {}).records);
        for (const int shape : SpoiltShapes(shapes, ways, own + settings->Allowance, own))
            if (const auto place = shapes[size_t(shape)].front(); !passes(place, path.depth, besideThinner)) tell(path.layer, place, shapes[size_t(shape)]);
    }
    ShowMarked(narrow);
    std::map<int, int> counts;
    for (const auto& [place, layer] : layers) counts[layer]++;
    for (const auto& [layer, count] : counts)
        found.ofCutter.push_back(OfLayer(layer) + GetProgramText(tooNarrow) + ' ' + std::to_string(count));
}

// Parts that lie closer together than the cutter is wide: its ways go round them all.
void FindPartsLeftTogether(const TJudgedJob& job, TJobFindings& found)
{
    constexpr int leftTogether = 7440;
    auto cuts = job.made;
    std::erase_if(cuts, [](const TMadePath& cut) { return !cut.cutsOut(); });
    TVectorArray ways, marked;
    const auto add = [&](const TToolRecord&, const TCut& cut) {
        if (ways.empty() || !SamePoint(ways.back(), cut.from)) ways.push_back({KindContour, cut.from.x, cut.from.y});
        ways.push_back({KindLine, cut.to.x, cut.to.y});
    };
    for (const auto& cut : cuts) VisitCuts(cut.recordsIn(job.paths), add);
    if (ways.empty()) return;
    const TContourMap loops(PolygonsOf(ways));
    for (const auto& cut : cuts) {
        const auto parts = PolygonsOf(ChainPathEnds(RecordsOf(cut.contoursBeside()), {}).records);
        const auto groups = MeetingGroups(parts);
        const TContourMap outlines(parts);
        std::map<std::map<int, int>, std::vector<size_t>> pieces;      // by the ways around them
        for (size_t i = 0; i < parts.size(); i++) {
            auto others = outlines.windings(parts[i].front());
            others.erase(int(i));
            const auto around = loops.windings(parts[i].front());
            if (groups[i] == Alone && others.empty() && !around.empty()) pieces[around].push_back(i);
        }
        size_t count = 0;
        for (const auto& [around, together] : pieces) {
            if (together.size() < 2) continue;
            count += together.size();
            for (const size_t i : together) AppendContour(marked, parts[i]);
        }
        if (count > 0) found.ofCutter.push_back(OfLayer(cut.layer) + GetProgramText(leftTogether) + ' ' + std::to_string(count));
    }
    ShowMarked(marked);
}
