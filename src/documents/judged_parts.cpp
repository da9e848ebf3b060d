// How deep is cut in a part that comes out of its plate.
#include <algorithm>
#include <cmath>
#include <map>
#include <span>
#include <string>
#include <vector>

#include "documents/contours_within.h"
#include "documents/drawn_in_parts.h"
#include "documents/judged_job.h"
#include "documents/known_contours.h"
#include "documents/known_paths.h"
#include "documents/parts_around.h"
#include "documents/path_sources.h"
#include "paths/contour_areas.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/drawing_texts.h"
#include "store/plane_geometry.h"
#include "store/tool_table.h"
#include "tools/path_file_tools.h"

namespace {

using TToolOfPath = TJobFindings::TToolOfLayer;

TToolOfPath ToolOf(const TMadePath& path) { return {path.layer, path.tool.WSt, false, {path.operation}}; }

struct TDeepWay {
    TKnownContour line;
    float depth;
    bool isPointed, isDrawn;                  // along an open line of the drawing, that is
    TToolOfPath tool;
    const TMadePath* path;
    bool isMeant, isPocket, isThread;         // as deep as it is; it keeps a floor, or goes a pitch through its part
};

// "As drawn" engraves, unless its user has picked the cutter.
bool IsMeantAsDeep(const TPathSettings& path)
{
    return path.Command != CommandAsDrawn || path.ToolIsChosen == 'J';
}

// Depth passes go along an open line there and back: it counts once, as it was drawn.
std::vector<TDeepWay> DeepWaysOf(const TVectorArray& job, std::span<const TMadePath> made, float least)
{
    std::vector<TDeepWay> ways;
    const TMadePaths drawing;
    for (const auto& [tool, record] : CollectPathTools(job)) {
        const auto path = std::ranges::find(made, size_t(record) - RecordsBeforeTool, &TMadePath::first);
        const bool hasPath = path != made.end(), isPocket = hasPath && IsPocket(*path), isThread = hasPath && path->settings().cutsThread();
        const bool isMeant = hasPath && IsMeantAsDeep(path->settings());
        const auto ofPath = hasPath ? ToolOf(*path) : TToolOfPath{LayerInJob(job, size_t(record)), tool.WSt};
        const auto add = [&](const TKnownContour& way, float depth, bool isDrawn) {
            if (way.length < ContourSlack || depth <= least) return;           // a drilled hole
            ways.push_back({way, depth, tool.FWi > 0, isDrawn, ofPath, hasPath ? &*path : nullptr, isMeant, isPocket, isThread});
        };
        const auto isOpen = [](const TKnownContour& contour) { return !SamePoint(contour.places.front(), contour.places.back()); };
        const auto all = ContoursIn({job.begin() + record, job.begin() + EndOfPath(job, size_t(record))});
        auto followed = hasPath ? path->contoursBeside() : TKnownContours{};
        TKnownLines milled(all), lines(followed);
        std::erase_if(followed, [&](const TKnownContour& contour) { return !isOpen(contour) || !milled.hold(contour); });
        for (const auto& line : followed) add(line, path->depth, true);
        for (const auto& way : all)
            if (!lines.hold(way)) add(way, DepthOf(way.places, tool), !hasPath && tool.PathKind == 0 && isOpen(way) && IsAmong(drawing.drawn, way));
    }
    return ways;
}

bool Overlap(const TKnownContour& a, const TKnownContour& b) { return BoxesMeet(a, b, ContourSlack); }          // or touch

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
    const auto isText = [&](const TKnownContour& contour) { return IsAmong(texts, contour); };
    if (path.clearsPocket()) return false;
    const bool isHole = path.tool.FWi == 0;
    const bool isOldHole = isHole && path.hasToolOfList() && HasOtherToolInList(path) && !IsOtherToolOfStation(path.tool, cut.tool) &&
                           path.tool.WSt == cut.tool.WSt;          // its tool got the depth of a thicker plate
    const bool mayBeOpening = path.mayBeOpening() || (path.isMadeBy(CommandCountersink) && path.tool.FWi == 0);          // an end mill makes its hole, too
    return mayBeOpening && (isOldHole || HasGotDepthOf(cut, path.tool)) && std::ranges::none_of(path.contoursBeside(), isText);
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
    const auto isWithin = [&](const TVectorRecord& place) { return parts.hold(place); };
    const auto& places = way.line.places;
    const size_t middle = places.size() / 2;
    return way.isPocket || way.isDrawn ? AnyAlong(way.line, way.isPocket ? 5 : 1, isWithin) : isWithin(MidpointRecord(places[middle - 1], places[middle]));
}

TKnownContours TextsIn(std::span<const TMadePath> made)        // and in the drawing
{
    auto texts = ContoursIn(DrawingTexts.vectors(-1));
    for (const auto& path : made) {
        const auto letters = DrawnInParts(path.contoursBeside(), !path.goesRoundThem()).surely;
        const bool mayBeOpenings = !path.runsBesideContours() || path.cutsAlongThem();         // by their user's choice
        if (!mayBeOpenings || AreLetters(letters)) Add(texts, letters);
    }
    return texts;
}

class TWrongDepths {                          // a line for each layer
public:
    void tell(const TToolOfPath& tool, float depth, float through, const TKnownContour& line)
    {
        marked.push_back(line);
        auto& together = layers.try_emplace(tool.layer, DepthInPart(depth, through), tool).first->second.tool.operations;
        together.insert(together.end(), tool.operations.begin(), tool.operations.end());
    }
    void addTo(TJobFindings& found) const
    {
        for (const auto& [layer, finding] : layers) {
            if (IsToldOf(found, layer)) continue;              // they have no path yet
            found.ofCutter.push_back(OfLayer(layer) + finding.line);
            if (!found.toolToChange) found.toolToChange = finding.tool;
        }
        ShowMarked(RecordsOf(marked));
    }

private:
    TKnownContours marked;
    struct TFinding { std::string line; TToolOfPath tool; };
    std::map<int, TFinding> layers;
};

}  // namespace

std::string DepthInPart(float depth, float through)
{
    constexpr int inPart = 7490, isMarked = 7491;
    return RealToText(0, 1, depth) + ' ' + GetProgramText(inPart) + ' ' + RealToText(0, 1, through) + ' ' + GetProgramText(isMarked);
}

bool IsPocket(const TMadePath& path)
{
    constexpr int clearing[] = {CommandHatch, CommandClearPlate, CommandPocket, CommandLoopPocket, CommandSpiralPocket};
    return path.clearsPlate() || path.clearsPocket() || std::ranges::count(clearing, +path.settings().Command) > 0;
}

// In a part that is cut out, only its openings go as deep as its outline, and nothing goes deeper: letters would lose their middles, pockets their
// floor, and lines part it. Openings that go less deep were milled before the thickness of the plate was entered.
void FindWrongDepthsInParts(const TJudgedJob& job, TJobFindings& found)
{
    constexpr float hair = 0.02f, deeper = 0.6f;           // a skin may hold the part, while its openings go through
    const auto& made = job.made;
    float shallowest = INFINITY;
    for (const auto& cut : made)
        if (cut.freesParts()) shallowest = std::min(shallowest, cut.depth);
    if (!std::isfinite(shallowest)) return;
    const auto ways = DeepWaysOf(job.paths, made, shallowest * MostOfPart - hair);
    const auto texts = TextsIn(made);
    TWrongDepths wrong;
    for (const auto& cut : made) {
        if (!cut.freesParts()) continue;
        const float through = cut.depth;
        const TKnownContour around{.left = cut.box.min.x, .bottom = cut.box.min.y, .right = cut.box.max.x, .top = cut.box.max.y};
        auto outlines = cut.contoursBeside();
        const auto isText = [&](const TKnownContour& contour) { return IsAmong(texts, contour); };
        if (!std::ranges::all_of(outlines, isText)) std::erase_if(outlines, isText);          // a frame around letters may pass for one of them
        const TPartsWithin parts(outlines);
        TKnownContours letters;
        std::ranges::copy_if(texts, std::back_inserter(letters), [&](const auto& letter) { return Overlap(letter, around) && parts.hold(letter); });
        for (const auto& way : ways) {
            if (!Overlap(way.line, around)) continue;
            const bool isOpening = way.path && way.path->runsBesideContours() && std::ranges::none_of(way.path->contoursBeside(), isText);
            const auto meets = [&](const TKnownContour& letter) {          // a border may go round it
                return Overlap(way.line, letter) && !(isOpening && LiesWithin(letter, way.line));
            };
            const bool isEngraving = way.isDrawn || std::ranges::any_of(letters, meets);
            const float most = isEngraving ? through * (way.isPointed ? 1 : MostOfPart) - hair : way.isPocket ? through - hair : through + deeper;
            const bool isTooDeep = way.depth > through + deeper;             // in an opening, too: a countersink comes out below
            if (way.depth <= most || way.isThread) continue;
            if (!(isTooDeep ? parts.goRoundSomeOf({way.line}) : RunsWithin(parts, way))) continue;
            if (!isTooDeep && IsSlot(way, ways, parts)) continue;
            wrong.tell(way.tool, way.depth, through, way.line);
        }
        for (const auto& path : made) {
            for (const auto& part : CutOutOfPart(path, cut, made)) wrong.tell(ToolOf(path), path.depth, through, part);
            if (path.tool.FEt > through - hair || path.depth > through - hair) continue;
            if (!parts.holdSomeOf(path.milled) || !IsMeantToGoThrough(path, cut, texts)) continue;
            for (const auto& opening : path.milled)
                if (!path.isPlaced() || opening.places.size() == 1) wrong.tell(ToolOf(path), path.tool.FEt, through, opening);          // not what lies around
        }
    }
    wrong.addTo(found);
}

void FindLoosePartsMilled(const TJudgedJob& job, TJobFindings& found)
{
    constexpr int isLooseByThen = 7200, changeOrder = 7201;
    struct TWay { size_t start; TKnownContours contours; };
    std::vector<TWay> all;
    for (const auto& [tool, record] : CollectPathTools(job.paths))
        all.push_back({size_t(record), ContoursIn({job.paths.begin() + record, job.paths.begin() + EndOfPath(job.paths, size_t(record))})});
    for (const auto* cut : CutsThatFree(job.made)) {
        const TPartsWithin parts(cut->milled);
        const auto later = std::ranges::find_if(all, [&](const TWay& way) { return way.start > cut->last && parts.goRoundSomeOf(way.contours); });
        if (later == all.end()) continue;
        const int layer = LayerInJob(job.paths, later->start);
        return found.ofCutter.push_back(OfLayer(layer) + GetProgramText(isLooseByThen) + ' ' + GetProgramText(changeOrder));
    }
}
