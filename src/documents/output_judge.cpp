#include "documents/output_judge.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <memory>
#include <optional>
#include <ranges>
#include <utility>

#include "documents/known_contours.h"
#include "documents/path_sources.h"
#include "documents/tool_cuts.h"
#include "paths/contour_areas.h"
#include "paths/contour_paths.h"
#include "paths/contours.h"
#include "paths/depth_passes.h"
#include "paths/narrow_places.h"
#include "paths/offset_cells.h"
#include "paths/path_connection.h"
#include "paths/welding.h"
#include "services/drawing_state.h"
#include "services/error_reporter.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/drawing_texts.h"
#include "store/elements.h"
#include "store/extents.h"
#include "store/path_header.h"
#include "store/plane_geometry.h"
#include "store/tool_table.h"
#include "tools/operation_list.h"
#include "tools/path_file_tools.h"
#include "ui/drawing.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/choice_box.h"
#include "ui/work_area.h"
#include "vectorops/layout_files.h"

namespace {

// --- tools and their numbers ---------------------------------------------------------------------

struct TJobTool {
    TToolRecord tool;
    int layer, row;                           // of the tool list; -1: none
    bool isListed;                            // as it was there, and not changed for its path alone
    bool cutsOut;
};

std::vector<TJobTool> ToolsOfJob(const TVectorArray& job)
{
    std::vector<TJobTool> tools;
    for (const auto& [tool, record] : CollectPathTools(job)) {
        const auto source = SourceOfPath(job, size_t(record));
        const bool isListed = source ? source->hasToolOfList() : tool.PathKind == FamilyStamps && tool.DepthPassMark == 0;
        const TJobTool next{tool, LayerInJob(job, size_t(record)), source ? +source->settings().ToolNumber : -1, isListed, source && source->cutsOut()};
        const auto isSame = [&](const TJobTool& t) {
            return t.layer == next.layer && t.tool.WSt == tool.WSt && !IsOtherToolOfStation(t.tool, tool) && t.tool.FEt == tool.FEt &&
                   t.isListed == next.isListed && t.cutsOut == next.cutsOut;
        };
        if (tool.WSt != 0 && std::ranges::none_of(tools, isSame)) tools.push_back(next);
    }
    return tools;
}

std::string TextOfTool(const TToolName& tool) { return 'T' + std::to_string(tool.first) + (tool.second.empty() ? "" : ' ' + tool.second); }

std::string OtherData(const std::string& tools) { return tools + ": " + GetProgramText(1496) + ' ' + GetProgramText(1497); }

// The machine changes its tool by the number alone.
void FindTwoTools(std::span<const TJobTool> tools, TJobFindings& found)
{
    for (size_t i = 0; i < tools.size(); i++) {
        const auto& next = tools[i];
        const auto before = std::ranges::find_if(tools.first(i), [&](const TJobTool& t) { return IsOtherToolOfStation(t.tool, next.tool); });
        if (before == tools.begin() + i) continue;
        const auto layers = "Layer: " + std::to_string(before->layer) + (before->layer == next.layer ? "" : " + " + std::to_string(next.layer));
        found.ofCutter.push_back(OtherData(next.layer < 0 ? TextOfTool(NameOf(before->tool)) + " + " + NameOf(next.tool).second : layers));
        if (next.layer >= 0 && !found.toolToChange) found.toolToChange = {next.layer, next.tool.WSt};
        return;
    }
}

std::unique_ptr<TToolTable> ToolsBeforeJob;

// Rows behind those of the layers don't belong to a drawing: another one may have changed their depth before this one was opened.
bool WasSoBefore(int row, const TToolRecord& tool)
{
    const auto now = ReadToolRecord(row);
    return row >= LayerToolCount && ToolsBeforeJob && now.WSt == tool.WSt && !IsOtherToolOfStation(now, tool) && (*ToolsBeforeJob)[row].FEt == now.FEt;
}

// What the machine holds is what the user's list says: paths keep the tool that they were made with, and some modules bring their own.
// Whoever has made others with the depth of the list changed it from one job to the next, and the common cutters take the thickness of the
// plate: no pocket does. But all parts are cut out of the same plate, and only for a pocket or an engraving their cutter is made less deep.
void FindOtherToolsInList(std::span<const TJobTool> tools, TJobFindings& found)
{
    constexpr int otherValues = 6431, enterTool = 6990, makePathsAnew = 6701;
    const auto table = GetParam(ToolTableBlock);
    const std::span all(table.data(), ToolCount - 1), ofLayers = all.first(LayerToolCount);           // those of stamps may stand behind them
    for (const auto& [tool, layer, row, isListed, cutsOut] : tools) {
        const auto hasNumber = [&](const TToolRecord& t) { return t.WSt == tool.WSt; };
        const auto list = row >= 0 && row < std::ssize(all) && hasNumber(all[row]) ? all.subspan(row, 1) : ofLayers;
        const auto isInUse = [&](float depth) {
            return std::ranges::any_of(tools, [&](const TJobTool& other) {
                if (other.tool.FEt != depth) return false;
                if (cutsOut) return depth < tool.FEt && hasNumber(other.tool) && !other.cutsOut;
                return other.isListed && (hasNumber(other.tool) || other.cutsOut);
            });
        };
        const auto isCutter = [&](const TToolRecord& t) { return hasNumber(t) && !IsOtherToolOfStation(t, tool); };
        const bool goesAsDeep = !isListed || std::ranges::any_of(all, [&](const TToolRecord& t) { return isCutter(t) && t.FEt == tool.FEt; });
        const auto isAlike = [&](const TToolRecord& t) { return isCutter(t) && (goesAsDeep || isInUse(t.FEt)); };
        const auto first = std::ranges::find_if(list, hasNumber);
        if (IsLasersOwn(tool) || first == list.end() || std::ranges::any_of(list, isAlike) || WasSoBefore(row, tool)) continue;
        const bool changed = isListed || NameOf(*first) == NameOf(tool);
        const auto depths = IsOtherToolOfStation(*first, tool) ? "" : ", " + RealToText(0, 1, tool.FEt) + " -> " + RealToText(0, 1, first->FEt) + " mm";
        const auto place = layer < 0 ? "" : "Layer " + std::to_string(layer) + ", ";
        const auto line = changed ? place + TextOfTool(NameOf(tool)) + depths + ": " + GetProgramText(otherValues) + ' ' + GetProgramText(makePathsAnew)
                                  : OtherData(TextOfTool(NameOf(tool)) + " + " + NameOf(*first).second) + "\r\n" + TextLines({enterTool, makePathsAnew});
        if (!std::ranges::count(found.ofCutter, line)) found.ofCutter.push_back(line);
    }
}

bool IsTooDeep(const TBite& bite)
{
    constexpr float hair = 0.02f;
    return bite.depth > bite.thickness + hair;
}

bool IsThread(const TVectorArray& job, const TPathTool& path)
{
    const auto source = SourceOfPath(job, size_t(path.Record));
    return source && source->settings().cutsThread();
}

// They lie in their core holes, whichever comes first, and can't be cut in passes.
TVectorArray WithoutThreads(TVectorArray job)
{
    for (const auto& path : CollectPathTools(job) | std::views::reverse)
        if (const auto start = size_t(path.Record); IsThread(job, path))
            job.erase(job.begin() + start - RecordsBeforeTool, job.begin() + EndOfPath(job, start));
    return job;
}

void FindDeepBites(const TVectorArray& job, const TVectorArray& cutBefore, TJobFindings& found)
{
    constexpr int deeperThanThick = 6430, fallsFaster = 6434, inPasses = 7332;
    bool needsPasses = false;
    for (const auto& [tool, bite] : DeepestBites(WithoutThreads(job), cutBefore)) {
        const bool deep = IsTooDeep(bite);
        if (deep || bite.fallsFast)
            found.ofCutter.push_back(TextOfTool(tool) + ", " + RealToText(0, 1, bite.depth) + " mm: " + GetProgramText(deep ? deeperThanThick : fallsFaster));
        needsPasses = needsPasses || deep;
    }
    if (needsPasses) found.ofCutter.push_back(GetProgramText(inPasses));
}

// Where a pocket or the ground around a relief is deep already, a path of lesser depth goes through the air: letters in a pocket's floor,
// or the cut-out of a coin. What is cut out is as thick as its relief is deep, at least.
void FindPathsInAir(const TVectorArray& job, const TVectorArray& relief, TJobFindings& found)
{
    constexpr int alreadyDeeper = 7280, enterDepth = 7281, directions = 8;
    constexpr float mostSquares = 1e6f, hair = 0.1f, along = 1, core = 0.7f;       // what is left beside a wall doesn't count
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

void AppendContour(TVectorArray& records, const TPolygon& polygon)
{
    for (const auto& p : polygon) records.push_back({&p == &polygon.front() ? KindContour : KindLine, float(p.x), float(p.y)});
    records.push_back({KindLine, float(polygon.front().x), float(polygon.front().y)});
}

TPolygon CircleAround(TPlanePoint place, double radius)
{
    constexpr int corners = 16;
    TPolygon circle;
    for (int i = 0; i < corners; i++)
        circle.push_back({place.x + radius * std::cos(i * 2 * M_PI / corners), place.y + radius * std::sin(i * 2 * M_PI / corners)});
    return circle;
}

// A thread mill only cuts the thread: in the solid it breaks.
void FindThreadsWithoutHole(const TVectorArray& job, const TVectorArray& cutBefore, TJobFindings& found)
{
    constexpr int noCoreHole = 7750;
    if (!CutsThreads(job)) return;
    auto threads = MadePathsIn(job);
    std::erase_if(threads, [](const TMadePath& path) { return !path.settings().cutsThread(); });
    const auto others = WithoutThreads(job);
    for (const auto& thread : threads) {
        auto solid = thread.contoursBeside();
        const auto drill = [&](const TToolRecord& tool, const TCut& cut) {
            std::erase_if(solid, [&](const TKnownContour& hole) {
                const double reach = std::max<double>((hole.right - hole.left) / 2, RadiusOf(tool));
                return cut.to.z > thread.depth / 2 && std::hypot(cut.to.x - hole.x, cut.to.y - hole.y) < reach;
            });
        };
        VisitCuts(others, drill);
        VisitCuts(cutBefore, drill);
        const auto line = OfLayer(thread.layer) + GetProgramText(noCoreHole);
        if (!solid.empty() && !std::ranges::count(found.ofCutter, line)) found.ofCutter.push_back(line);
    }
}

// Where the cutter had no room, or so little that nothing is left of a contour's form: the path would look like the whole job. What other paths
// have cut is none of it.
void FindNarrowPlaces(const TVectorArray& job, const TVectorArray& cutBefore, TJobFindings& found)
{
    constexpr int tooNarrow = 5203;
    constexpr double little = 0.1;
    struct TTrack { TCut cut; float radius; };
    std::vector<TTrack> tracks;
    for (const auto* cuts : {&job, &cutBefore}) VisitCuts(*cuts, [&](const TToolRecord& tool, const TCut& cut) { tracks.push_back({cut, RadiusOf(tool)}); });
    const auto passes = [&](TPlanePoint place, float depth, auto reachOf) {    // engraving takes nothing of it away
        return std::ranges::any_of(tracks, [&](const TTrack& track) {
            const auto& [from, to] = track.cut;
            return to.z > depth / 2 && DistanceToLine(place, {from.x, from.y}, {to.x, to.y}) <= reachOf(track.radius);
        });
    };
    std::optional<TMadePaths> drawing;
    std::map<std::pair<long, long>, int> layers;           // by places, as two paths may leave out the same
    TVectorArray narrow;
    for (const auto& path : MadePathsIn(job)) {
        const auto settings = path.settings();
        if (!path.runsBesideContours() || settings.ExplicitOffset > 0) continue;
        if (!drawing) drawing.emplace();
        TVectorArray contours, ways;          // those that are still there
        for (const auto& contour : path.contoursBeside())
            if (IsAmong(drawing->drawn, contour)) contours.insert(contours.end(), contour.places.begin(), contour.places.end());
        for (const auto& way : ContoursIn({job.begin() + path.first + RecordsBeforeTool, job.begin() + path.last}))
            ways.insert(ways.end(), way.places.begin(), way.places.end());

        const auto tell = [&](TPlanePoint place, const TPolygon& shape) {
            if (layers.emplace(std::pair{std::lround(place.x * 10), std::lround(place.y * 10)}, path.layer).second) AppendContour(narrow, shape);
        };
        const double own = RadiusOf(path.tool);
        const auto besideThinner = [&](double radius) { return radius < own ? own : 0; };
        const auto beside = [&](double radius) { return std::max(besideThinner(radius), radius * (1 + little)); };
        const auto welded = WeldedContours(contours);
        auto places = PlacesWithoutRoom(welded, settings, path.tool);
        if (settings.MachiningSide == SideRaised) std::ranges::copy(CommonEdges(contours, welded, own), std::back_inserter(places));
        for (const auto& place : places)
            if (!passes(place, path.depth, beside)) tell(place, CircleAround(place, own));
        const auto shapes = path.tool.FWi > 0 ? std::vector<TPolygon>() : PolygonsOf(ChainPathEnds(contours, {}).records);
        for (const int shape : SpoiltShapes(shapes, ways, own + settings.Allowance, own))
            if (const auto place = shapes[size_t(shape)].front(); !passes(place, path.depth, besideThinner)) tell(place, shapes[size_t(shape)]);
    }
    ShowMarked(narrow);
    std::map<int, int> counts;
    for (const auto& [place, layer] : layers) counts[layer]++;
    for (const auto& [layer, count] : counts)
        found.ofCutter.push_back(OfLayer(layer) + GetProgramText(tooNarrow) + ' ' + std::to_string(count));
}

// Parts that lie closer together than the cutter is wide: its ways go round them all.
void FindPartsLeftTogether(const TVectorArray& job, TJobFindings& found)
{
    constexpr int leftTogether = 7440;
    auto cuts = MadePathsIn(job);
    std::erase_if(cuts, [](const TMadePath& cut) { return !cut.cutsOut(); });
    TVectorArray ways, marked;
    const auto add = [&](const TToolRecord&, const TCut& cut) {
        if (ways.empty() || !SamePoint(ways.back(), cut.from)) ways.push_back({KindContour, cut.from.x, cut.from.y});
        ways.push_back({KindLine, cut.to.x, cut.to.y});
    };
    for (const auto& cut : cuts) VisitCuts({job.begin() + cut.first, job.begin() + cut.last}, add);
    if (ways.empty()) return;
    const TContourMap loops(PolygonsOf(ways));
    for (const auto& cut : cuts) {
        TVectorArray contours;
        for (const auto& contour : cut.contoursBeside()) contours.insert(contours.end(), contour.places.begin(), contour.places.end());
        const auto parts = PolygonsOf(ChainPathEnds(contours, {}).records);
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

struct TDeepWay {
    TKnownContour line;
    float depth;
    bool isPointed, isDrawn;                  // along an open line of the drawing, that is
    int layer, station;
    bool isMeant, isPocket, isThread;         // as deep as it is; it keeps a floor, or goes a pitch through its part
};

bool IsPocket(const TMadePath& path)
{
    constexpr int clearing[] = {50, 855, 1408, 4131, 4132};          // "Hatch area", "Clear plate", and what menus call a pocket
    const auto settings = path.settings();
    const bool clearsPlate = settings.Command == 0 && settings.MachiningSide == SideRaised && settings.ClearingMethod != ClearingNone;
    return clearsPlate || path.clearsPocket() || std::ranges::count(clearing, +settings.Command) > 0;
}

// "As drawn" engraves, unless its user has picked the cutter.
bool IsMeantAsDeep(const TPathSettings& path)
{
    constexpr int asDrawn = 798;
    return path.Command != asDrawn || path.ToolIsChosen == 'J';
}

// Depth passes go along an open line there and back: it counts once, as it was drawn.
std::vector<TDeepWay> DeepWaysOf(const TVectorArray& job, std::span<const TMadePath> made, float least)
{
    std::vector<TDeepWay> ways;
    for (const auto& [tool, record] : CollectPathTools(job)) {
        const auto path = std::ranges::find(made, size_t(record) - RecordsBeforeTool, &TMadePath::first);
        const bool hasPath = path != made.end(), isPocket = hasPath && IsPocket(*path), isThread = hasPath && path->settings().cutsThread();
        const bool isMeant = hasPath && IsMeantAsDeep(path->settings());
        const auto add = [&](const TKnownContour& way, float depth, bool isDrawn) {
            if (way.length < ContourSlack || depth <= least) return;           // a drilled hole
            ways.push_back({way, depth, tool.FWi > 0, isDrawn, LayerInJob(job, size_t(record)), tool.WSt, isMeant, isPocket, isThread});
        };
        const auto isOpen = [](const TKnownContour& contour) { return !SamePoint(contour.places.front(), contour.places.back()); };
        const auto all = ContoursIn({job.begin() + record, job.begin() + EndOfPath(job, size_t(record))});
        auto followed = hasPath ? path->contoursBeside() : TKnownContours{};
        TKnownLines milled(all), lines(followed);
        std::erase_if(followed, [&](const TKnownContour& contour) { return !isOpen(contour) || !milled.hold(contour); });
        for (const auto& line : followed) add(line, path->depth, true);
        for (const auto& way : all)
            if (!lines.hold(way)) add(way, DepthOf(way.places, tool), !hasPath && tool.PathKind == 0 && isOpen(way));
    }
    return ways;
}

bool Overlap(const TKnownContour& a, const TKnownContour& b)                // or touch
{
    constexpr double slack = ContourSlack;
    return a.left < b.right + slack && b.left < a.right + slack && a.bottom < b.top + slack && b.bottom < a.top + slack;
}

// By the tool list, in which another cutter than that of the part has got its depth since.
bool HasGotDepthOf(const TMadePath& cut, const TToolRecord& tool)
{
    const auto table = GetParam(ToolTableBlock);
    return tool.WSt != cut.tool.WSt && std::ranges::any_of(std::span(table.data(), ToolCount - 1), [&](const TToolRecord& listed) {
        return listed.WSt == tool.WSt && !IsOtherToolOfStation(listed, tool) && listed.FEt == cut.tool.FEt;
    });
}

// Whoever wants less than an opening enters its depth, or calls it a pocket or an inlay.
bool IsMeantToGoThrough(const TMadePath& path, const TMadePath& cut, const TKnownContours& texts)
{
    constexpr int notThrough[] = {1403, 1408, 6179};       // countersinks, pockets, lines that are followed
    const auto settings = path.settings();
    const bool isOpening = path.runsBesideContours() ? settings.MachiningSide == SideRecessed && settings.ExplicitOffset <= 0
                                                     : path.tool.PathKind == FamilyHoles && !std::ranges::count(notThrough, +settings.Command);
    const auto isText = [&](const TKnownContour& contour) { return IsAmong(texts, contour); };
    return isOpening && !path.cutsPartsOut() && HasGotDepthOf(cut, path.tool) && std::ranges::none_of(path.contoursBeside(), isText);
}

// Along one straight line that doesn't go from edge to edge.
bool IsSlot(const TDeepWay& way, std::span<const TDeepWay> ways, const TPartsWithin& parts)
{
    const auto& places = way.line.places;
    if (!way.isMeant || !way.isDrawn || places.size() != 2) return false;
    const auto crosses = [&](const TDeepWay& other) { return &other != &way && other.isDrawn && Overlap(other.line, way.line); };
    const auto staysInPart = [&](float share) {
        return parts.hold(TVectorRecord{KindPoint, std::lerp(+places[0].x, +places[1].x, share), std::lerp(+places[0].y, +places[1].y, share)});
    };
    return (staysInPart(-0.05f) || staysInPart(1.05f)) && std::ranges::none_of(ways, crosses);
}

bool RunsWithin(const TPartsWithin& parts, const TDeepWay& way)           // in the middle; but the rows of a levelled plate go from edge to edge
{
    constexpr double step = 5;
    const auto& places = way.line.places;
    const size_t middle = places.size() / 2;
    if (!way.isPocket) return parts.hold(MidpointRecord(places[middle - 1], places[middle]));
    for (size_t i = 1; i < places.size(); i++) {
        const auto &from = places[i - 1], &to = places[i];
        const int steps = 1 + int(PointDistance(from, to) / step);
        for (int at = 0; at < steps; at++) {
            const double share = (at + 0.5) / steps;
            if (parts.hold(TVectorRecord{KindPoint, float(std::lerp(+from.x, +to.x, share)), float(std::lerp(+from.y, +to.y, share))})) return true;
        }
    }
    return false;
}

// In a part that is cut out, only its openings go as deep as its outline, and nothing goes deeper: letters would lose their middles, pockets their
// floor, and lines part it. Openings that go less deep were milled before the thickness of the plate was entered.
void FindWrongDepthsInParts(const TVectorArray& job, TJobFindings& found)
{
    constexpr int inPart = 7490, isMarked = 7491;
    constexpr float hair = 0.02f, deeper = 0.6f;           // a skin may hold the part, while its openings go through
    const auto made = MadePathsIn(job);
    float shallowest = INFINITY;
    for (const auto& cut : made)
        if (cut.freesParts()) shallowest = std::min(shallowest, cut.depth);
    if (!std::isfinite(shallowest)) return;
    const auto ways = DeepWaysOf(job, made, shallowest * MostOfPart - hair);
    auto texts = ContoursIn(DrawingTexts.vectors(-1));
    for (const auto& path : made) {
        const auto letters = DrawnInParts(path.contoursBeside(), !path.goesRoundThem()).surely;
        const bool mayBeOpenings = !path.runsBesideContours() || path.cutsAlongThem();         // by their user's choice
        if (!mayBeOpenings || AreLetters(letters)) std::ranges::copy(letters, std::back_inserter(texts));
    }
    std::ranges::sort(texts, {}, &TKnownContour::left);

    TVectorArray marked;
    struct TFinding { std::string line; int station; };
    std::map<int, TFinding> layers;
    const auto tell = [&](int layer, int station, float depth, float through, const TKnownContour& line) {
        marked.insert(marked.end(), line.places.begin(), line.places.end());
        const auto depths = RealToText(0, 1, depth) + ' ' + GetProgramText(inPart) + ' ' + RealToText(0, 1, through) + ' ' + GetProgramText(isMarked);
        layers.try_emplace(layer, depths, station);
    };
    for (const auto& cut : made) {
        if (!cut.freesParts()) continue;
        const float through = cut.depth;
        const TKnownContour around{.left = cut.box.min.x, .bottom = cut.box.min.y, .right = cut.box.max.x, .top = cut.box.max.y};
        auto outlines = cut.contoursBeside();
        std::erase_if(outlines, [&](const TKnownContour& contour) { return IsAmong(texts, contour); });
        const TPartsWithin parts(outlines);
        TKnownContours letters;
        std::ranges::copy_if(texts, std::back_inserter(letters), [&](const auto& letter) { return Overlap(letter, around) && parts.hold(letter); });
        for (const auto& way : ways) {
            if (!Overlap(way.line, around)) continue;
            const bool isEngraving = way.isDrawn || std::ranges::any_of(letters, [&](const TKnownContour& letter) { return Overlap(way.line, letter); });
            const float most = isEngraving ? through * (way.isPointed ? 1 : MostOfPart) - hair : way.isPocket ? through - hair : through + deeper;
            const bool isTooDeep = way.depth > through + deeper;             // in an opening, too: a countersink comes out below
            if (way.depth <= most || way.isThread) continue;
            if (!(isTooDeep ? parts.goRoundSomeOf({way.line}) : RunsWithin(parts, way))) continue;
            if (!isTooDeep && IsSlot(way, ways, parts)) continue;
            tell(way.layer, way.station, way.depth, through, way.line);
        }
        for (const auto& path : made) {
            for (const auto& part : CutOutOfPart(path, cut, made)) tell(path.layer, path.tool.WSt, path.depth, through, part);
            for (const auto& pocket : IsPocket(path) ? path.milled : TKnownContours{})
                if (IsAmong(cut.milled, pocket) && LiesWithinSome(cut.milled, pocket))         // an opening by now
                    tell(path.layer, path.tool.WSt, through, through, pocket);
            if (path.tool.FEt > through - hair || path.depth > through - hair) continue;
            if (!parts.holdSomeOf(path.milled) || !IsMeantToGoThrough(path, cut, texts)) continue;
            for (const auto& opening : path.milled) tell(path.layer, path.tool.WSt, path.tool.FEt, through, opening);
        }
    }
    for (const auto& [layer, finding] : layers) {
        const auto name = OfLayer(layer);
        if (std::ranges::any_of(found.ofCutter, [&](const std::string& line) { return line.starts_with(name); })) continue;      // they have no path yet
        found.ofCutter.push_back(name + finding.line);
        if (!found.toolToChange) found.toolToChange = {layer, finding.station};
    }
    ShowMarked(marked);
}

// A cutter that follows the edge of the plate, or cuts out a part along it, still touches the plate. Around a part that lies on it, pointed corners
// and lead-ins go farther out.
TExtentsRecord RoomOf(const TVectorArray& job, const TPathTool& path)
{
    const auto start = size_t(path.Record), end = EndOfPath(job, start);
    const auto source = SourceOfPath(job, start);
    const auto drawn = source && source->runsBesideContours() ? source->contoursOf(std::span(job).subspan(start, end - start)) : std::nullopt;
    const auto part = drawn ? VectorArrayExtents(*drawn) : TExtentsRecord{};
    auto [low, high] = PlateExtents;
    const bool isOnPlate = !IsEmptyExtents(part) && part.min.x >= low.x - ContourSlack && part.min.y >= low.y - ContourSlack &&
                           part.max.x <= high.x + ContourSlack && part.max.y <= high.y + ContourSlack;
    const float radius = isOnPlate ? INFINITY : RadiusOf(path.Tool);
    low.x -= radius, low.y -= radius, high.x += radius, high.y += radius;
    return {low, high};
}

bool IsBeyondPlate(const TVectorArray& job)
{
    const auto isBeyond = [&](size_t first, size_t last, const TExtentsRecord& room) {
        constexpr float near = 0.0005f;
        return std::ranges::any_of(std::span(job).subspan(first, last - first), [&](const TVectorRecord& r) {
            const bool isCut = StartsElement(r.kind) || (IsLineTo(r) && r.z >= 0);
            return isCut && (r.x < room.min.x - near || r.y < room.min.y - near || r.x > room.max.x + near || r.y > room.max.y + near);
        });
    };
    return std::ranges::any_of(StretchesWithoutTool(job), [&](const TStretch& drawn) { return isBeyond(drawn.first, drawn.last, PlateExtents); }) ||
           std::ranges::any_of(CollectPathTools(job), [&](const TPathTool& path) {
               return isBeyond(size_t(path.Record), EndOfPath(job, size_t(path.Record)), RoomOf(job, path));
           });
}

}  // namespace

void NoteToolsBeforeJob() { ToolsBeforeJob = std::make_unique<TToolTable>(GetParam(ToolTableBlock)); }

std::string OfLayer(int layer) { return "Layer " + std::to_string(layer) + ": "; }

void ShowMarked(const TVectorArray& records)
{
    if (records.empty()) return;
    HideSoftCursor();
    DrawVectors(records, ColorSelected);
}

TJobFindings JudgeJob(const TVectorArray& job, const TVectorArray& cutBefore, TJobFindings found, const TVectorArray& relief)
{
    constexpr int beyondPlate = 1973, isLooseByThen = 7200, changeOrder = 7201;
    const auto tools = ToolsOfJob(job);
    if (IsBeyondPlate(job)) found.lines.push_back(GetProgramText(beyondPlate));
    const size_t before = found.ofCutter.size();
    FindOtherToolsInList(tools, found);
    if (found.ofCutter.size() == before) FindTwoTools(tools, found);
    FindWrongDepthsInParts(job, found);
    auto ground = cutBefore;
    ground.insert(ground.end(), relief.begin(), relief.end());
    FindDeepBites(job, ground, found);
    FindThreadsWithoutHole(job, cutBefore, found);
    FindPathsInAir(WithoutThreads(job), relief, found);
    FindNarrowPlaces(job, cutBefore, found);
    FindPartsLeftTogether(job, found);
    if (const auto layer = LayerThatMillsLoosePart(job))
        found.ofCutter.push_back(OfLayer(*layer) + GetProgramText(isLooseByThen) + ' ' + GetProgramText(changeOrder));
    return found;
}

TJobAnswer AskAboutJob(const TJobFindings& found, bool linesHavePaths)
{
    constexpr int output = 193, goOn = 15, pathsAndLines = 6420, whatIsMilled = 6421;
    auto lines = found.lines;
    lines.insert(lines.end(), found.ofCutter.begin(), found.ofCutter.end());
    if (lines.empty() && !linesHavePaths) return TJobAnswer::GoOn;
    std::string message;
    for (const auto& line : lines) message += line + "\r\n";
    if (linesHavePaths && !found.remark.empty()) message += found.remark + "\r\n";
    message += linesHavePaths ? TextLines({pathsAndLines, whatIsMilled}) : GetProgramText(goOn);

    std::vector<TJobAnswer> answers{TJobAnswer::GoOn};
    std::vector<TChoiceButton> buttons{{GetProgramText(linesHavePaths ? 6422 : 1493), "OK"}};
    const auto add = [&](TJobAnswer answer, int text, const char* icon) { answers.push_back(answer), buttons.push_back({GetProgramText(text), icon}); };
    if (linesHavePaths) add(TJobAnswer::MillAll, 6423, "Fraesweg");
    if (found.canLeaveOut) add(TJobAnswer::LeaveOut, 7261, "Loeschen");
    if (found.toolToChange) add(TJobAnswer::ChangeTool, 1494, "Werkzeug");
    add(TJobAnswer::Cancel, 609, "Abbruch");
    const int harmless = lines.empty() ? 1 : int(answers.size());        // what F1 takes, too, as it accepts dialogs
    const int chosen = ShowChoiceBox(GetProgramText(output), message, buttons, harmless, harmless == 1 ? 2 : 1, false);
    return chosen == 0 ? TJobAnswer::Cancel : answers[chosen - 1];
}

bool CutsThreads(const TVectorArray& job)
{
    return std::ranges::any_of(CollectPathTools(job), [&](const TPathTool& path) { return IsThread(job, path); });
}

bool NeedsPasses(const TVectorArray& job)
{
    return std::ranges::any_of(DeepestBites(WithoutThreads(job), {}), [](const auto& tool) { return IsTooDeep(tool.second); });
}

bool MayGoOut(std::string_view file, std::string_view cutBefore)
{
    const auto before = cutBefore.empty() ? TVectorArray{} : ReadVectorFile(cutBefore);
    return AskAboutJob(JudgeJob(ReadVectorFile(file), before), false) == TJobAnswer::GoOn || Fail(ErrorAborted);
}
