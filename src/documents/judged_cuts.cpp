// What breaks the cutter, and what cuts nothing.
#include <algorithm>
#include <cmath>

#include "documents/contours_within.h"
#include "documents/judged_job.h"
#include "documents/known_contours.h"
#include "documents/path_sources.h"
#include "documents/set_holes.h"
#include "documents/tool_cuts.h"
#include "paths/contour_areas.h"
#include "paths/contours.h"
#include "paths/welding.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "store/extents.h"
#include "tools/path_file_tools.h"

void FindDeepBites(const TJudgedJob& job, TJobFindings& found)
{
    constexpr int deeperThanThick = 6430, fallsFaster = 6434, inPasses = 7332;
    auto ground = job.cutBefore;
    ground.insert(ground.end(), job.relief.begin(), job.relief.end());
    bool needsPasses = false;
    for (const auto& [tool, bite] : DeepestBites(WithoutThreads(job.paths), ground)) {
        const bool deep = IsTooDeep(bite);
        if (deep || bite.fallsFast)
            found.ofCutter.push_back(TextOfTool(tool) + ", " + RealToText(0, 1, bite.depth) + " mm: " + GetProgramText(deep ? deeperThanThick : fallsFaster));
        needsPasses = needsPasses || deep;
    }
    if (needsPasses) found.ofCutter.push_back(GetProgramText(inPasses));
}

// A thread mill only cuts the thread: in the solid it breaks.
void FindThreadsWithoutHole(const TJudgedJob& job, TJobFindings& found)
{
    constexpr int noCoreHole = 7750;
    if (!CutsThreads(job.paths)) return;
    const auto others = WithoutThreads(job.paths);
    for (const auto& thread : job.made) {
        if (!thread.settings().cutsThread()) continue;
        auto solid = thread.contoursBeside();
        const auto drill = [&](const TToolRecord& tool, const TCut& cut) {
            std::erase_if(solid, [&](const TKnownContour& hole) {
                const double reach = std::max<double>((hole.right - hole.left) / 2, RadiusOf(tool));
                return cut.to.z > thread.depth / 2 && std::hypot(cut.to.x - hole.x, cut.to.y - hole.y) < reach;
            });
        };
        VisitCuts(others, drill);
        VisitCuts(job.cutBefore, drill);
        const auto line = OfLayer(thread.layer) + GetProgramText(noCoreHole);
        if (!solid.empty() && !std::ranges::count(found.ofCutter, line)) found.ofCutter.push_back(line);
    }
}

static TKnownContours OpeningsOf(const TMadePath& path)
{
    if (path.isPlaced() || !(path.cutsPartsOut() || path.mayBeOpening())) return {};
    return Without(path.milled, path.parts());
}

// The same once more and a little beside the first ones, as a corrected drawing that was added to the old one has them.
static bool HaveMoved(const TKnownContours& before, const TKnownContours& now)
{
    return std::ranges::any_of(now, [&](const TKnownContour& hole) {
        return std::ranges::any_of(before, [&](const TKnownContour& old) {
            return BoxesMeet(old, hole) && IsCopyOf(old, hole) && !AreSame(old, hole) && PolygonsMeet(PolygonsOf(JoinContours({old.places, hole.places})));
        });
    });
}

// Made one after the other.
void FindHolesThatOverlap(const TJudgedJob& job, TJobFindings& found)
{
    constexpr int holesOverlap = 6902;
    TVectorArray marked;
    std::vector<TKnownContours> openings;     // of each path
    for (const auto& path : job.made) {
        openings.push_back(OpeningsOf(path));
        for (size_t i = 0; i + 1 < openings.size(); i++) {
            const auto& other = job.made[i];
            if (!RunIntoEachOther(other, path) && !HaveMoved(openings[i], openings.back())) continue;
            const auto line = OfLayer(path.layer) + GetProgramText(holesOverlap);
            if (!std::ranges::count(found.ofCutter, line)) found.ofCutter.push_back(line);
            for (const auto* holes : {&other, &path}) std::ranges::copy(holes->waysIn(job.paths), std::back_inserter(marked));
        }
    }
    ShowMarked(marked);
}

// Where a pocket or the ground around a relief is deep already, a path of lesser depth goes through the air: letters in a pocket's floor,
// or the cut-out of a coin. What is cut out is as thick as its relief is deep, at least.
void FindPathsInAir(const TJudgedJob& judged, TJobFindings& found)
{
    constexpr int alreadyDeeper = 7280, enterDepth = 7281, directions = 8;
    constexpr float mostSquares = 1e6f, hair = 0.1f, along = 1, core = 0.7f;       // what is left beside a wall doesn't count
    const auto job = WithoutThreads(judged.paths);
    const auto& relief = judged.relief;
    const auto tools = CollectPathTools(job);
    if (tools.empty() || (relief.empty() && tools.size() == 1)) return;
    float widest = 0;
    for (const auto& [tool, record] : tools) widest = std::max(widest, RadiusOf(tool));
    auto box = VectorArrayExtents(job);
    box.min.x -= widest, box.min.y -= widest, box.max.x += widest, box.max.y += widest;
    const float square = std::max(0.2f, std::sqrt(WidthOf(box) * HeightOf(box) / mostSquares));
    TGround ground(box, square);

    const auto follow = [](const TCut& cut, float step, auto visit) {
        const int steps = 1 + int(PointDistance(cut.from, cut.to) / step);
        for (int i = 1; i <= steps; i++) visit(PlaceOn(cut, float(i) / float(steps)));
    };
    const auto mill = [&](const TVectorArray& paths) {
        VisitCuts(paths, [&](const TToolRecord& tool, const TCut& cut) {
            const float radius = RadiusOf(tool);
            follow(cut, std::max(radius, square) / 2, [&](const TVectorRecord& place) {
                if (place.x >= box.min.x && place.x <= box.max.x && place.y >= box.min.y && place.y <= box.max.y) ground.cut(place, radius);
            });
        });
    };
    mill(relief);
    float reliefDepth = 0;
    VisitCuts(relief, [&](const TToolRecord&, const TCut& cut) { reliefDepth = std::max(reliefDepth, +cut.to.z); });
    for (const auto& [tool, record] : tools) {
        const TVectorArray path(job.begin() + record, job.begin() + EndOfPath(job, size_t(record)));
        const float reach = RadiusOf(tool) * (tool.FWi > 0 ? 1 : core);
        float shallowest = INFINITY, deepest = 0;
        VisitCuts(path, [&](const TToolRecord&, const TCut& cut) {
            follow(cut, along, [&](const TVectorRecord& place) {
                deepest = std::max(deepest, +place.z);
                for (int i = 0; i < directions; i++) {
                    const double angle = i * 2 * M_PI / directions;
                    shallowest = std::min(shallowest, ground.at(place.x + reach * std::cos(angle), place.y + reach * std::sin(angle)));
                }
            });
        });
        mill(path);
        const auto source = SourceOfPath(job, size_t(record));
        const bool cutsReliefOut = reliefDepth > 0 && source && source->cutsOut();
        if (cutsReliefOut) shallowest = std::max(shallowest, reliefDepth);
        if (!std::isfinite(shallowest) || deepest + (cutsReliefOut ? -hair : hair) > shallowest) continue;
        const int layer = LayerInJob(job, size_t(record));
        found.ofCutter.push_back(OfLayer(layer) + GetProgramText(alreadyDeeper) + ' ' + RealToText(0, 1, shallowest) + " mm\r\n" + GetProgramText(enterDepth));
        found.toolToChange = {layer, tool.WSt};
        return;
    }
}
