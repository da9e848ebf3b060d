#include "documents/path_sources.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <map>
#include <optional>
#include <ranges>
#include <set>
#include <utility>

#include "documents/known_contours.h"
#include "paths/contour_machining.h"
#include "paths/contours.h"
#include "paths/offset_cells.h"
#include "paths/path_check.h"
#include "paths/path_connection.h"
#include "paths/welding.h"
#include "relief/relief_results.h"
#include "services/current_command.h"
#include "services/drawing_state.h"
#include "services/parameter_store.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/drawing_texts.h"
#include "store/elements.h"
#include "store/layer_files.h"
#include "store/object_properties.h"
#include "store/selection.h"
#include "store/tool_table.h"
#include "tools/made_paths.h"
#include "tools/path_file_tools.h"

namespace {

constinit TKnownContours Missing, KnownToBeMissing;         // of the paths that were found last, and of those that went out all the same

bool LacksContours(const TMadePath& path)
{
    const auto isNew = [](const TKnownContour& contour) { return !IsAmong(KnownToBeMissing, contour); };
    return path.settings().DeleteOriginals != 'J' && std::ranges::any_of(path.missing, isNew);
}

// Of a part that has got more openings since, and new paths around them. It lies elsewhere, alone.
bool IsCopyOfOldPart(const TMadePath& path, const TMadePaths& made)
{
    const auto isDrawn = [&](const TKnownContour& contour) { return IsAmong(made.drawn, contour); };
    const auto hasMore = [&](const TMadePath& other) {
        const auto isInOther = [&](const TKnownContour& contour) { return IsAmong(other.contours, contour); };
        return other.operation > path.operation && other.cutsOut() && other.contours.size() > path.contours.size() &&
               std::ranges::all_of(path.contours, isInOther);
    };
    return path.cutsOut() && path.missing.empty() && std::ranges::none_of(path.contoursBeside(), isDrawn) && std::ranges::any_of(made.paths, hasMore);
}

bool HasOtherToolInList(const TMadePath& path)
{
    const int row = path.settings().ToolNumber;
    const auto listed = ReadToolRecord(row);
    return row >= 0 && (!IsSameCutter(path.tool, listed) || (path.hasToolOfList() && path.tool.FEt != listed.FEt));
}

bool IsWay(const TVectorRecord& r) { return r.kind < KindToolShape; }

// Of stamps and drawings on a relief: nothing that they were made from is drawn any more, and what has its form or its place has other paths.
class TDeletedContours {
public:
    explicit TDeletedContours(const TKnownContours& all) : drawn(all)
    {
        TVectorArray contours;
        for (int layer = 0; layer <= HighestLayer && !drawn.empty(); layer++)
            if (LayerRecordCounts[layer] > 0)
                std::ranges::copy(ContoursOfCollected(ReadVectorFile(LayerFileName(layer))), std::back_inserter(contours));
        collected = ContoursIn(contours);
    }
    bool hold(const TKnownContours& before) const
    {
        const auto isThere = [&](const TKnownContour& then) { return IsAmong(drawn, then); };
        const auto isSuccessor = [&](const TKnownContour& now) {
            const auto became = [&](const TKnownContour& then) { return HasSameForm(then, now) || LiesInPlaceOf(then, now); };
            return !IsAmong(collected, now) && std::ranges::any_of(before, became);
        };
        return !before.empty() && !drawn.empty() && std::ranges::none_of(before, isThere) && std::ranges::none_of(drawn, isSuccessor);
    }

private:
    const TKnownContours& drawn;
    TKnownContours collected;
};

}  // namespace

TPathSettings TPathSource::settings() const { return SettingsOf<TPathSettings>(made); }

bool TPathSource::hasToolOfList() const
{
    const auto noted = settings();
    return noted.ToolNumber >= 0 && noted.HasOwnDepth != 'J';
}

bool TPathSource::cutsOut() const
{
    const auto noted = settings();
    return made.Kind == OperationContourMilling && noted.MachiningSide == SideRaised && noted.ClearingMethod == ClearingNone;
}

TVectorArray TPathSource::contours() const
{
    const auto source = ReadVectorFile(made.QueueFile);
    return CollectPathTools(source).empty() ? source : TVectorArray{};       // another path is no contour of the drawing
}

std::optional<TVectorArray> TPathSource::contoursOf(std::span<const TVectorRecord> path) const
{
    const bool inPasses = passes.Kind != OperationNone;
    const auto before = inPasses ? ReadVectorFile(passes.QueueFile) : TVectorArray{};
    const auto first = FindMadePath(PathMadeBy(made), inPasses ? before : path);
    const auto then = inPasses ? FindMadePath(PathMadeBy(passes), path) : TFoundPath{};
    if (!first || !then) return {};
    auto moved = contours();
    first->since.apply(moved);
    then->since.apply(moved);
    return moved;
}

std::optional<TPathSource> SourceOfPath(const TVectorArray& layer, size_t start)
{
    TPathSource source{.operation = FindPathOperation(layer, start)};
    source.made = ReadCamOperation(source.operation);
    if (source.made.Kind == OperationDepthPasses) {
        source.passes = source.made;
        source.operation = FindPathOperation(ReadVectorFile(source.passes.QueueFile), 0);
        source.made = ReadCamOperation(source.operation);
    }
    if (source.made.Kind != OperationContourMilling && source.made.Kind != OperationMadeOnce) return {};
    return source;
}

TOldPaths FindOldPaths(std::span<const int> layers)
{
    Missing.clear();
    if (layers.empty()) return {};
    TMadePaths made;
    TOldPaths old;
    bool someAreNeeded = false;
    std::pair<int, TVectorArray> layer{-1, {}};
    for (auto& path : made.paths) {
        if (std::ranges::count(layers, path.layer) == 0) continue;
        const auto successors = made.successorsOf(path);
        const bool isOldCopy = IsCopyOfOldPart(path, made);
        if (isOldCopy) path.missing = path.contoursBeside();
        for (const auto* contour : successors) old.contours.insert(old.contours.end(), contour->places.begin(), contour->places.end());
        const bool isDeleted = successors.empty() && path.lacksAll() && !isOldCopy;
        if (successors.empty() && !LacksContours(path)) continue;
        if (isDeleted && made.drawn.empty()) continue;
        Missing.insert(Missing.end(), path.missing.begin(), path.missing.end());
        (isDeleted ? old.deleted : old.changed).insert(path.layer);
        const auto hasNewPath = [&](const TKnownContour* contour) {
            return std::ranges::any_of(made.paths, [&](const TMadePath& other) {
                return other.operation > path.operation && IsAmong(other.contoursBeside(), *contour);
            });
        };
        if (std::ranges::all_of(made.contoursNow(path), hasNewPath)) old.superfluous.push_back({path.layer, path.number});
        else someAreNeeded = true;
        if (layer.first != path.layer) layer = {path.layer, ReadVectorFile(LayerFileName(path.layer))};
        const auto& records = layer.second;
        std::copy_if(records.begin() + path.first, records.begin() + path.last, std::back_inserter(old.ways), IsWay);
    }
    const TDeletedContours deleted(made.drawn);
    for (const int number : layers) {
        const auto records = ReadVectorFile(LayerFileName(number));
        for (int i = -1; const auto& path : CollectPathTools(records)) {
            i++;
            const auto before = ContoursIn(ContoursOfCollected(records, path));
            if (!deleted.hold(before) || std::ranges::all_of(before, [](const auto& contour) { return IsAmong(KnownToBeMissing, contour); })) continue;
            Missing.insert(Missing.end(), before.begin(), before.end());
            old.deleted.insert(number), old.superfluous.push_back({number, i});
            std::copy_if(records.begin() + path.Record, records.begin() + EndOfPath(records, size_t(path.Record)), std::back_inserter(old.ways), IsWay);
        }
    }
    std::ranges::sort(old.superfluous, {}, [](const TOldPaths::TPlace& place) { return std::pair(place.layer, place.number); });
    if (someAreNeeded) old.superfluous.clear();
    return old;
}

void LetOldPathsGoOut()
{
    KnownToBeMissing.insert(KnownToBeMissing.end(), Missing.begin(), Missing.end());
    std::ranges::sort(KnownToBeMissing, {}, &TKnownContour::left);
    Missing.clear();
}

TVectorArray ContoursOfCollected(const TVectorArray& layer, const TPathTool& path)
{
    const size_t first = size_t(path.Record) - RecordsBeforeTool;
    const auto source = ReadCamOperation(FindPathOperation(layer, size_t(path.Record)));
    const auto made = source.Kind == OperationCollected ? PathMadeBy(source) : TVectorArray{};
    if (made.empty()) return {};
    auto drawn = ReadVectorFile(source.QueueFile);
    if (const auto found = FindMadePath(made, std::span(layer).subspan(first, EndOfPath(layer, first) - first))) found->since.apply(drawn);
    return drawn;
}

TVectorArray ContoursOfCollected(const TVectorArray& layer)
{
    TVectorArray contours;
    for (const auto& path : CollectPathTools(layer)) std::ranges::copy(ContoursOfCollected(layer, path), std::back_inserter(contours));
    return contours;
}

TVectorArray ContoursBehind(const TVectorArray& layer)
{
    auto contours = ContoursOfCollected(layer);
    for (const auto& [first, last] : StretchesWithoutTool(layer)) contours.insert(contours.end(), layer.begin() + first, layer.begin() + last);
    for (const auto& path : MadePathsIn(layer))
        for (const auto& contour : path.contoursBeside()) contours.insert(contours.end(), contour.places.begin(), contour.places.end());
    return contours;
}

int ChangeOfRelief(const TVectorArray& layer)
{
    constexpr int otherContours = 6761;
    for (const auto& path : CollectPathTools(layer)) {
        const auto made = ReadCamOperation(FindPathOperation(layer, size_t(path.Record)));
        const auto &low = layer[path.Record - RecordsBeforeTool], &high = layer[path.Record - RecordsBeforeTool + 1];
        const TVectorRecord middle{KindPoint, (low.x + high.x) / 2, (low.y + high.y) / 2};
        const int change = made.Kind == OperationCollected ? ChangeSince(made.Data, middle) : 0;
        if (change > 0) return change;
    }
    const auto drawn = ContoursOfCollected(layer).empty() ? TKnownContours{} : TMadePaths().drawn;
    const TDeletedContours deleted(drawn);
    const auto isMissing = [&](const TKnownContour& contour) { return !IsAmong(drawn, contour); };
    const auto hasOthers = [&](const TPathTool& path) {
        const auto before = ContoursIn(ContoursOfCollected(layer, path));
        return std::ranges::any_of(before, isMissing) && !deleted.hold(before);
    };
    return !drawn.empty() && std::ranges::any_of(CollectPathTools(layer), hasOthers) ? otherContours : 0;
}

TVectorArray PlacesWithContours(const TVectorArray& places)
{
    TVectorArray found;
    for (const auto& place : places) found.push_back({KindContour, place.x, place.y});
    constexpr double more = ContourSlack;
    for (const auto& contour : TMadePaths().drawn) {
        const auto holds = [&](const auto& p) {
            return p.x > contour.left - more && p.x < contour.right + more && p.y > contour.bottom - more && p.y < contour.top + more;
        };
        if (std::ranges::any_of(places, holds)) found.insert(found.end(), contour.places.begin(), contour.places.end());
    }
    return found;
}

TVectorArray ContoursUnder(const TVectorArray& stones)
{
    constexpr int several = 2;
    constexpr double more = ContourSlack;
    TVectorArray found;
    for (const auto& contour : stones.empty() ? TKnownContours{} : TMadePaths().drawn) {
        const auto& places = contour.places;
        const auto isOnLine = [&](const TVectorRecord& stone) {
            if (stone.x < contour.left - more || stone.x > contour.right + more) return false;
            if (stone.y < contour.bottom - more || stone.y > contour.top + more) return false;
            for (size_t i = 1; i < places.size(); i++)
                if (DistanceToLine({stone.x, stone.y}, {places[i - 1].x, places[i - 1].y}, {places[i].x, places[i].y}) < more) return true;
            return false;
        };
        int count = 0;
        for (size_t i = 0; i < stones.size() && count < several && contour.length > more; i++) count += stones[i].kind == KindContour && isOnLine(stones[i]);
        if (count == several) found.insert(found.end(), places.begin(), places.end());
    }
    return found;
}

int LayerInJob(const TVectorArray& job, size_t pathStart) { return int(job[pathStart - 2].z) - 1; }

std::optional<int> LayerThatMillsLoosePart(const TVectorArray& job)
{
    struct TWay { size_t start; TKnownContours contours; };
    std::vector<TWay> all;
    for (const auto& [tool, record] : CollectPathTools(job))
        all.push_back({size_t(record), ContoursIn({job.begin() + record, job.begin() + EndOfPath(job, size_t(record))})});
    const auto made = MadePathsIn(job);
    float through = 0;
    for (const auto& cut : made)
        if (cut.freesParts()) through = std::max(through, +cut.tool.FEt);
    for (const auto& cut : made) {
        if (!cut.freesParts() || cut.tool.FEt != through || cut.hasTabs) continue;
        const TPartsWithin parts(cut.milled);
        for (const auto& later : all)
            if (later.start > cut.last && parts.goRoundSomeOf(later.contours)) return LayerInJob(job, later.start);
    }
    return {};
}

static bool AreAllAmong(const TKnownContours& some, const TKnownContours& others)
{
    return std::ranges::all_of(some, [&](const TKnownContour& contour) { return IsAmong(others, contour); });
}

static TElements Divide(const TVectorArray& drawn, const TKnownContours& known)
{
    TElements elements;
    const auto add = [](TVectorArray& records, const TVectorArray& more) { records.insert(records.end(), more.begin(), more.end()); };
    for (const auto& [first, last] : ElementsOf(drawn)) {
        TVectorArray element(drawn.begin() + first, drawn.begin() + last);
        const auto shapes = ContoursIn(element);
        const auto count = std::ranges::count_if(shapes, [&](const TKnownContour& shape) { return IsAmong(known, shape); });
        if (count > 0 && count < std::ssize(shapes)) {     // a group
            PenUpPointsToStarts(element);
            const auto divided = Divide(element, known);
            add(elements.known, divided.known), add(elements.others, divided.others);
        } else add(count > 0 ? elements.known : elements.others, element);
    }
    return elements;
}

static TVectorArray WithoutThoseWithin(const TVectorArray& drawn, const TKnownContours& known)
{
    auto [inner, rest] = Divide(drawn, known);
    const auto outlines = ContoursIn(ChainPathEnds(rest, {}).records);
    const TPartsWithin parts(outlines);
    for (const auto& [first, last] : ElementsOf(inner))
        if (const TVectorArray element(inner.begin() + first, inner.begin() + last); !parts.holdSomeOf(ContoursIn(element)))
            rest.insert(rest.end(), element.begin(), element.end());
    return rest;
}

// The holes of a part that is an object itself stay.
TVectorArray WithoutReliefsWithin(TVectorArray drawn)
{
    std::map<int, TVectorArray> outlines;
    for (const auto& contour : SplitContours(ReliefOutlines())) {
        auto& object = outlines[ObjectNumberOfZ(contour[0].z)];
        object.insert(object.end(), contour.begin(), contour.end());
    }
    std::vector<TKnownContours> objects;
    for (const auto& [number, contours] : outlines) objects.push_back(ContoursIn(contours));
    std::ranges::sort(objects, {}, [](const TKnownContours& object) { return object.front().left; });          // outer ones first
    for (const auto& object : objects) drawn = WithoutThoseWithin(drawn, object);
    return drawn;
}

TVectorArray WithoutTexts(const TVectorArray& contours) { return Divide(contours, ContoursIn(DrawingTexts.vectors(CurrentLayer))).others; }

static TVectorArray LinesOfLayer(int number)               // selected or not
{
    TVectorArray lines;
    const auto add = [&](const TVectorArray& records) {
        for (const auto& [first, last] : StretchesWithoutTool(records)) lines.insert(lines.end(), records.begin() + first, records.begin() + last);
    };
    if (SelectionActive && number == CurrentLayer) add(ReadVectorFile(SelectionFile));
    add(ReadVectorFile(LayerFileName(number)));
    return lines;
}

static const TDrawnInParts& DrawnAmong(const TVectorArray& lines, bool areInPart)
{
    struct TAnswer { TVectorArray lines; TDrawnInParts drawn; };
    static TAnswer answers[2];                // each step of a command asks for the same
    auto& [known, drawn] = answers[areInPart];
    const bool areKnown = std::ranges::equal(known, lines, [](const auto& a, const auto& b) { return std::memcmp(&a, &b, sizeof a) == 0; });
    if (!areKnown) drawn = DrawnInParts(ContoursIn(lines), areInPart), known = lines;
    return drawn;
}

static TDrawnInParts DrawnInLayer(int number, bool areInPart)
{
    const auto lines = LinesOfLayer(number);
    auto drawn = DrawnAmong(lines, false);
    auto [inOtherLayer, others] = DrawnAmong(lines, true);
    if (!areInPart) std::ranges::copy(others, std::back_inserter(inOtherLayer));           // nobody has called them holes
    std::ranges::sort(inOtherLayer, {}, &TKnownContour::left);
    if (inOtherLayer.size() > drawn.surely.size() && (areInPart || LayerThatCutsOut(lines))) drawn = {inOtherLayer, {}};
    if (!AreLetters(drawn.surely)) std::ranges::copy(std::exchange(drawn.surely, {}), std::back_inserter(drawn.maybe));
    const auto wereParts = [&](const TMadePath& path) {    // before the one around them was drawn
        const auto& cut = path.contoursBeside();
        const auto isOutline = [&](const TKnownContour& contour) { return IsAmong(cut, contour) && !LiesWithinSome(cut, contour); };
        return path.cutsPartsOut() && std::ranges::any_of(drawn.maybe, isOutline);
    };
    if (!drawn.maybe.empty())                 // some may have turned out to be openings
        for (const auto& path : TMadePaths().paths)
            if (path.cutsAlongThem() && !wereParts(path))
                std::erase_if(drawn.maybe, [&](const TKnownContour& contour) { return IsAmong(path.contoursBeside(), contour); });
    return drawn;
}

static TKnownContours LettersOfLayer(int number, bool areInPart = false, bool mayBeOpenings = true)
{
    auto [letters, others] = DrawnInLayer(number, areInPart);
    if (mayBeOpenings) std::ranges::copy(others, std::back_inserter(letters));
    std::ranges::copy(ContoursIn(DrawingTexts.vectors(-1)), std::back_inserter(letters));          // a part may have a border around those of another layer
    std::ranges::sort(letters, {}, &TKnownContour::left);
    return letters;
}

TElements TextsAndOthers(const TVectorArray& contours, bool areInPart) { return Divide(contours, LettersOfLayer(CurrentLayer, areInPart)); }

bool AreTexts(const TVectorArray& contours) { return !contours.empty() && AreAllAmong(ContoursIn(contours), LettersOfLayer(CurrentLayer)); }

struct TOwnedPolygons {
    std::vector<TPolygon> polygons;
    std::vector<const TKnownContour*> owners;
};
static TOwnedPolygons PolygonsWithOwners(const TKnownContours& outlines)
{
    TOwnedPolygons all;
    for (const auto& outline : outlines)
        for (const auto& polygon : PolygonsOf(outline.places)) all.polygons.push_back(polygon), all.owners.push_back(&outline);
    return all;
}

// They and the borders around them.
static TKnownContours TextsWithin(const TVectorArray& drawn, const TKnownContours& letters)
{
    const auto outlines = ContoursIn(ChainPathEnds(Divide(drawn, letters).others, {}).records);
    const auto [polygons, owners] = PolygonsWithOwners(outlines);
    const TContourMap map(polygons);
    const auto size = [&](const auto& around) { return std::abs(SignedArea(polygons[size_t(around.first)])); };
    TKnownContours engraved;
    for (const auto& letter : letters) {
        auto around = map.windings({letter.within.x, letter.within.y});
        std::erase_if(around, [&](const auto& outline) { return !StaysWithin(*owners[size_t(outline.first)], letter); });
        if (around.empty()) continue;
        const auto part = std::ranges::max_element(around, {}, size);
        engraved.push_back(letter);
        for (const auto& border : around)
            if (LiesWithin(*owners[size_t(part->first)], *owners[size_t(border.first)])) engraved.push_back(*owners[size_t(border.first)]);
    }
    std::ranges::sort(engraved, {}, &TKnownContour::left);
    return engraved;
}

TVectorArray WithoutTextsWithin(const TVectorArray& drawn, bool mayBeOpenings)
{
    return Divide(drawn, TextsWithin(drawn, LettersOfLayer(CurrentLayer, false, mayBeOpenings))).others;
}

TVectorArray PossibleOpenings(const TVectorArray& contours)
{
    auto shapes = DrawnInLayer(CurrentLayer, false).maybe;
    std::ranges::sort(shapes, {}, &TKnownContour::left);
    return Divide(WithoutTexts(contours), shapes).known;
}

TVectorArray WithoutBordersOfTexts(const TVectorArray& lines, int layer)
{
    const auto letters = LettersOfLayer(layer);
    auto borders = TextsWithin(LinesOfLayer(layer), letters);
    std::erase_if(borders, [&](const TKnownContour& contour) { return IsAmong(letters, contour); });
    return Divide(lines, borders).others;
}

static TKnownContours OutlinesAround(const TKnownContours& shapes, const TVectorArray& lines)
{
    auto outlines = ContoursIn(ChainPathEnds(lines, {}).records);
    std::erase_if(outlines, [](const TKnownContour& outline) { return !RoundOf(outline.places); });
    const auto [polygons, owners] = PolygonsWithOwners(outlines);
    const TContourMap map(polygons);
    std::set<const TKnownContour*> around;
    for (const auto& shape : shapes)
        for (const auto& [outline, winding] : map.windings({shape.within.x, shape.within.y})) around.insert(owners[size_t(outline)]);
    TKnownContours found;
    for (const auto* outline : around) found.push_back(*outline);
    return found;
}

static bool LieInOtherOutline(const TVectorArray& contours)
{
    const auto own = ContoursIn(contours);
    auto others = TMadePaths().drawn;
    std::erase_if(others, [&](const TKnownContour& contour) { return IsAmong(own, contour); });
    return TPartsWithin(others).holdSomeOf(own);
}

// The arcs that drawings have around holes with a thread.
static TKnownContours ThreadsAround(TKnownContours holes, const TVectorArray& lines)
{
    constexpr double widest = 1.3, deepest = 1.6;          // of the hole: M3 has 1.2; in mm: M24 has 1.5, and scales lie farther off
    std::erase_if(holes, [](const TKnownContour& hole) { return !RoundOf(hole.places) || !IsRound(PolygonsOf(hole.places).front()); });
    auto arcs = ContoursIn(lines);
    std::erase_if(arcs, [&](const TKnownContour& arc) {
        const auto isAround = [&](const TKnownContour& hole) {
            const double radius = (hole.right - hole.left) / 2, limit = std::min(radius * widest, radius + deepest);
            const auto away = [&](const TVectorRecord& place) { return std::hypot(place.x - hole.x, place.y - hole.y); };
            if (away(arc.places[0]) >= limit) return false;
            const auto [least, most] = std::ranges::minmax(arc.places | std::views::transform(away));
            return least > radius && most < limit && most - least < 2 * ContourSlack;
        };
        return arc.places.size() < 3 || RoundOf(arc.places) || std::ranges::none_of(holes, isAround);
    });
    return arcs;
}

TLeftUnmilled LeftUnmilled(std::span<const TVectorArray> paths, const TVectorArray& lines)
{
    TKnownContours milled, parts;
    for (const auto& layer : paths)
        for (const auto& path : MadePathsIn(layer)) {
            std::ranges::copy(path.milled, std::back_inserter(milled));
            std::ranges::copy(path.parts(), std::back_inserter(parts));
        }
    std::ranges::sort(milled, {}, &TKnownContour::left);
    const auto sheets = OutlinesAround(parts, lines);
    auto around = OutlinesAround(milled, ReliefOutlines());
    around.insert(around.end(), sheets.begin(), sheets.end());
    const TPartsWithin cut(milled);
    TLeftUnmilled left;
    const auto add = [](TVectorArray& records, const TKnownContour& contour) { records.insert(records.end(), contour.places.begin(), contour.places.end()); };
    for (const auto& sheet : sheets) add(left.lines, sheet);
    for (const auto& arc : ThreadsAround(milled, lines)) add(left.lines, arc);
    for (const auto& outline : around) {
        if (!IsAmong(milled, outline) && !cut.goRoundSomeOf({outline}) && !LiesWithinSome(around, outline)) add(left.outlines, outline);
    }
    return left;
}

static TKnownContours MilledSoFar(bool asParts)
{
    const TMadePaths made;
    TKnownContours milled;
    for (const auto& path : made.paths) {
        const bool leavesHole = path.settings().shapesEdge() && path.settings().ClearingMethod == ClearingNone;
        if (path.isPlaced() || !path.missing.empty() || leavesHole || path.cutsPartsOut() != asParts) continue;
        const bool isOld = HasOtherToolInList(path) && (asParts || IsOpeningOfPart(path, made.paths));
        if (!isOld && !(asParts && IsCutOutOfPart(path, made.paths))) std::ranges::copy(path.contoursBeside(), std::back_inserter(milled));
    }
    std::ranges::sort(milled, {}, &TKnownContour::left);
    return milled;
}

// What was milled as a ring is none of a step and its bore.
static bool AreMilledRing(const TVectorArray& outer, const TVectorArray& inner)
{
    const auto edges = ContoursIn(outer), all = ContoursIn(JoinContours({outer, inner}));
    const auto paths = TMadePaths().paths;
    return TPartsWithin(edges).holdSomeOf(ContoursIn(inner)) &&
           std::ranges::any_of(paths, [&](const TMadePath& path) { return AreAllAmong(all, path.contoursBeside()); });
}

static TVectorArray TextsOrOpenings(const TVectorArray& drawn)
{
    const auto [texts, openings] = TextsAndOthers(drawn);
    const bool standApart = !texts.empty() && !openings.empty() && WithoutTextsWithin(drawn).size() == drawn.size();
    if (!standApart || !LieInOtherOutline(drawn) || AreMilledRing(texts, openings)) return drawn;
    const auto engraved = MilledSoFar(false), outer = ContoursIn(texts), inner = ContoursIn(openings);
    if (AreAllAmong(inner, engraved)) return AreAllAmong(outer, engraved) ? openings : texts;
    const bool mayBeRing = outer.size() == 1 && inner.size() == 1 && TPartsWithin(outer).hold(inner[0]) && IsRound(PolygonsOf(outer[0].places).front());
    return mayBeRing ? drawn : openings;      // that is asked
}

// What is left of it, what has come in the place of the rest, and what was drawn into it: all that has no path of its own.
struct TPocketNow { TKnownContours contours, added; };
static TPocketNow PocketNow(const TMadePaths& made, const TMadePath& path, const TKnownContours& shapes)
{
    TPocketNow now;
    if (!path.clearsPocket() || path.tool.FWi > 0) return now;
    now.contours = path.contoursBeside();
    std::erase_if(now.contours, [&](const TKnownContour& contour) { return IsAmong(path.missing, contour); });
    if (!AreAllAmong(now.contours, shapes)) return {};
    auto free = made.drawn;
    std::erase_if(free, [&](const TKnownContour& shape) { return shape.madeInto != NoPath || !RoundOf(shape.places) || !IsAmong(shapes, shape); });
    const auto left = now.contours;
    const TPartsWithin outline(left);
    for (const auto& then : path.someMissing()) {
        const auto difference = [&](const TKnownContour& shape) {
            const bool isAround = left.empty() && LiesWithin(shape, then);           // its part
            const bool became = TMadePaths::became(path, then, shape) && !isAround && (!outline.goRound(then.within) || outline.goRound(shape.within));
            return became ? std::abs(shape.left - then.left) + std::abs(shape.right - then.right) + std::abs(shape.bottom - then.bottom) +
                            std::abs(shape.top - then.top) : INFINITY;
        };
        const auto next = std::ranges::min_element(free, {}, difference);
        if (next == free.end() || difference(*next) == INFINITY) continue;
        now.contours.push_back(*next);
        free.erase(next);
    }
    std::ranges::sort(now.contours, {}, &TKnownContour::left);
    const auto known = now.contours;
    const TPartsWithin pocket(known);
    std::ranges::copy_if(free, std::back_inserter(now.added), [&](const TKnownContour& shape) { return pocket.goRound(shape.within); });
    std::ranges::copy(now.added, std::back_inserter(now.contours));
    std::ranges::sort(now.contours, {}, &TKnownContour::left);
    return now;
}

TChangedPocket ChangedPocket()
{
    const auto texts = DrawingTexts.vectors(CurrentLayer), lines = JoinContours({LinesOfLayer(CurrentLayer), texts});
    const auto shapes = ContoursIn(lines), letters = ContoursIn(texts);
    const TMadePaths made;
    for (const auto& path : made.paths) {
        const auto [contours, added] = PocketNow(made, path, shapes);
        const auto hasNewPath = [&](const TMadePath& other) { return other.operation > path.operation && AreAllAmong(contours, other.contoursBeside()); };
        const bool isName = AreAllAmong(contours, letters);          // that may have got more of them
        const bool isAsMade = path.missing.empty() && added.empty() && !path.hasOldPasses();
        if (isName || isAsMade || std::ranges::any_of(made.paths, hasNewPath)) continue;
        return {Divide(lines, contours).known, path.missing.empty() ? Divide(lines, added).known : TVectorArray{}};
    }
    return {};
}

TSunkInCopies SunkInCopies(const TVectorArray& drawn)
{
    const TMadePaths made;
    auto news = ContoursIn(drawn);
    for (const auto& path : made.paths) std::erase_if(news, [&](const TKnownContour& shape) { return IsAmong(path.contoursBeside(), shape); });
    std::map<int, TKnownContours> sunk;       // by their operations, as originals may be copies themselves
    TSunkInCopies found;
    const auto copy = [&](const TMadePath& path, double x, double y) {
        auto contours = path.contoursBeside();
        for (auto& contour : contours) contour = Moved(contour, x, y);
        auto& known = sunk[path.operation];
        if (!AreAllAmong(contours, news) || IsAmong(known, contours.front())) return;
        std::ranges::copy(contours, std::back_inserter(known));
        std::ranges::sort(known, {}, &TKnownContour::left);
        const auto layer = ReadVectorFile(LayerFileName(path.layer));
        TVectorArray records(layer.begin() + path.first, layer.begin() + path.last);
        TransformRecords({MovePoints, float(x), float(y)}, records);
        found.paths[path.layer].insert(found.paths[path.layer].end(), records.begin(), records.end());
    };
    for (const auto& cut : made.paths)
        for (const auto& part : cut.parts())
            for (const auto& shape : news) {
                if (!IsCopyOf(part, shape) || IsAmong(cut.missing, part)) continue;
                for (const auto& path : made.paths) {
                    const bool isSunk = !path.cutsPartsOut() && !path.isPlaced() && path.missing.empty() && path.depth < cut.depth;
                    if (isSunk && LiesWithin(part, path.contoursBeside().front())) copy(path, shape.left - part.left, shape.bottom - part.bottom);
                }
            }
    found.others = drawn;
    for (const auto& [operation, contours] : sunk) found.others = Divide(found.others, contours).others;
    return found;
}

static TKnownContours RaisedSoFar()
{
    TKnownContours raised;
    for (const auto& path : TMadePaths().paths) {
        if (path.clearsPlate() && path.missing.empty()) std::ranges::copy(path.contoursBeside(), std::back_inserter(raised));
    }
    std::ranges::sort(raised, {}, &TKnownContour::left);
    return raised;
}

TVectorArray WithRaisedOnes(const TVectorArray& some)
{
    auto contours = RaisedSoFar();
    std::ranges::copy(ContoursIn(some), std::back_inserter(contours));
    std::ranges::sort(contours, {}, &TKnownContour::left);
    return Divide(JoinContours({LinesOfLayer(CurrentLayer), DrawingTexts.vectors(CurrentLayer)}), contours).known;
}

TVectorArray LeftToMill(const TVectorArray& drawn)
{
    if (auto one = TextsOrOpenings(drawn); one.size() < drawn.size()) return one;
    const auto engraved = MilledSoFar(false), cutOut = MilledSoFar(true);
    const auto letters = LettersOfLayer(CurrentLayer);
    const auto texts = ContoursIn(Divide(drawn, letters).known), parts = ContoursIn(Divide(WithoutTextsWithin(drawn), letters).others);
    const bool areTextsLeft = AreAllAmong(parts, cutOut) && !AreAllAmong(texts, cutOut) && !AreAllAmong(texts, engraved) &&
                              !AreAllAmong(texts, ContoursIn(ReliefOutlines()));
    if (areTextsLeft) return Divide(drawn, letters).known;
    const auto rest = Divide(Divide(drawn, engraved).others, RaisedSoFar()).others;
    const auto shapes = ContoursIn(ChainPathEnds(rest, {}).records);
    return std::ranges::any_of(shapes, [](const TKnownContour& shape) { return RoundOf(shape.places).has_value(); }) ? rest : drawn;
}

TVectorArray WithoutMilledContours(const TVectorArray& drawn)
{
    const auto isByOtherCommand = [](const TMadePath& path) {
        const int command = path.settings().Command;       // older ones don't know it
        return path.made.Kind == OperationContourMilling || (path.made.Kind == OperationMadeOnce && command != 0 && command != CurrentCommand);
    };
    TKnownContours milled;
    for (const auto& path : TMadePaths().paths)
        if (!path.isPlaced() && isByOtherCommand(path)) std::ranges::copy(path.contoursBeside(), std::back_inserter(milled));
    std::ranges::sort(milled, {}, &TKnownContour::left);
    const auto rest = Divide(drawn, milled).others;
    return rest.empty() ? drawn : rest;
}

bool AreMilled(const TVectorArray& contours)
{
    TKnownContours milled;
    for (const auto& path : TMadePaths().paths)
        if (!path.isPlaced()) std::ranges::copy(path.milled, std::back_inserter(milled));
    std::ranges::sort(milled, {}, &TKnownContour::left);
    return !contours.empty() && AreAllAmong(ContoursIn(contours), milled);
}

bool HoldOneMorePart(const TVectorArray& lines)
{
    auto shapes = ContoursIn(ChainPathEnds(lines, {}).records);
    if (shapes.empty()) return false;
    TKnownContours cut, parts;
    for (const auto& path : TMadePaths().paths) {
        if (!path.freesParts()) continue;
        std::ranges::copy(path.milled, std::back_inserter(cut));
        std::ranges::copy(path.parts(), std::back_inserter(parts));
    }
    std::ranges::sort(cut, {}, &TKnownContour::left);
    const TPartsWithin plates(cut);            // what lies in another part is drawn on it
    std::erase_if(shapes, [&](const TKnownContour& shape) { return plates.hold(shape); });
    return std::ranges::any_of(shapes, [&](const TKnownContour& shape) {
        return std::ranges::any_of(parts, [&](const TKnownContour& part) { return HasSameForm(part, shape); });
    });
}

std::optional<int> LayerThatCutsOut(const TVectorArray& contours)
{
    const auto asked = ContoursIn(contours);
    auto inner = asked;
    const TMadePaths made;
    std::optional<int> layer;
    for (const auto& path : made.paths) {
        if (path.isPlaced() || !path.goesRoundThem()) continue;
        auto outlines = path.milled;          // that are still there; its openings lie within the others
        std::erase_if(outlines, [&](const TKnownContour& contour) { return !IsAmong(made.drawn, contour) || IsAmong(asked, contour); });
        const TPartsWithin parts(outlines);
        const auto found = std::erase_if(inner, [&](const TKnownContour& contour) { return parts.hold(contour); });
        if (found > 0 && !layer) layer = path.layer;
    }
    return inner.empty() ? layer : std::nullopt;
}

float DepthToCutOutAround(const TVectorArray& contours)
{
    const auto asked = ContoursIn(contours);
    float depth = 0;
    for (int layer = 0; layer <= HighestLayer; layer++) {
        auto outlines = ContoursIn(ClassifyContours(LinesOfLayer(layer)).closed);
        std::erase_if(outlines, [&](const TKnownContour& outline) { return IsAmong(asked, outline); });
        const TPartsWithin parts(outlines);
        if (std::ranges::all_of(asked, [&](const TKnownContour& contour) { return parts.hold(contour); })) depth = std::max(depth, +ReadToolRecord(layer).FEt);
    }
    return depth;
}

std::optional<int> LayerCutOutWithin(int operation)
{
    const TMadePaths made;
    TKnownContours inner;
    for (const auto& cut : made.paths)
        for (const auto& path : made.paths)
            if (cut.operation == operation) std::ranges::copy(CutOutOfPart(path, cut, made.paths), std::back_inserter(inner));
    std::ranges::sort(inner, {}, &TKnownContour::left);
    for (int layer = 0; layer <= HighestLayer && !inner.empty(); layer++) {
        const auto drawn = ContoursIn(JoinContours({LinesOfLayer(layer), DrawingTexts.vectors(layer)}));
        if (std::ranges::any_of(drawn, [&](const TKnownContour& contour) { return IsAmong(inner, contour); })) return layer;
    }
    return {};
}

std::optional<int> LastLayerWithin(const TVectorArray& contours)
{
    const auto outlines = ContoursIn(contours);
    const TPartsWithin parts(outlines);
    std::optional<int> layer;
    for (const auto& path : TMadePaths().paths)
        if (parts.holdSomeOf(path.contoursBeside())) layer = std::max(layer.value_or(path.layer), path.layer);
    return layer;
}

std::optional<TToolRecord> OwnToolOfPocket(const TVectorArray& contour)
{
    constexpr int millPocket = 1408;
    const auto asked = ContoursIn(contour);
    const auto isAsked = [&](const TKnownContour* now) { return IsAmong(asked, *now); };
    const TMadePaths made;
    const TMadePath* last = nullptr;
    for (const auto& path : made.paths) {
        const bool isNewer = path.settings().Command == millPocket && (!last || path.operation > last->operation);
        if (isNewer && std::ranges::any_of(made.contoursNow(path), isAsked)) last = &path;
    }
    return last && !last->hasToolOfList() ? std::optional(last->tool) : std::nullopt;
}

std::optional<TMadeBefore> SettingsToMakeAnew(const TVectorArray& contours, int operationKind)
{
    const auto asked = ContoursIn(contours);
    const bool areTexts = AreTexts(contours);
    const TMadePaths made;
    const TMadePath* last = nullptr;
    bool hasMore = false;
    for (const auto& path : made.paths) {
        const bool isOfCommand = path.made.Kind == operationKind && (operationKind != OperationMadeOnce || path.settings().Command == CurrentCommand);
        if (!isOfCommand || (last && path.operation < last->operation)) continue;
        const auto pocket = PocketNow(made, path, asked);
        auto now = pocket.contours;
        if (now.empty())
            for (const auto* contour : made.contoursNow(path)) now.push_back(*contour);
        std::ranges::sort(now, {}, &TKnownContour::left);
        const bool hasSome = std::ranges::any_of(now, [&](const TKnownContour& contour) { return IsAmong(asked, contour); });
        if (hasSome && (areTexts || (AreAllAmong(now, asked) && AreAllAmong(asked, now)))) last = &path, hasMore = !pocket.added.empty();
    }
    if (!last) return {};
    const auto isOldCopy = [&](const TMadePath& path) { return path.operation == last->operation && !path.missing.empty(); };
    TMadeBefore before{last->settings(), hasMore || std::ranges::any_of(made.paths, isOldCopy) || HasOtherToolInList(*last)};
    before.settings.TargetLayer = int16_t(last->layer);
    const auto tools = GetParam(ToolTableBlock);
    const auto isPointed = [](const TToolRecord& tool) { return tool.FWi > 0; };
    if (auto& row = before.settings.ToolNumber; row < 0 || isPointed(tools[row]) != isPointed(last->tool)) {       // engraves by now, or no longer
        const auto same = std::ranges::find_if(tools, [&](const TToolRecord& tool) { return tool.WSt > 0 && IsSameCutter(tool, last->tool); });
        row = int16_t(same == tools.end() ? -1 : same - tools.begin());
    }
    return before;
}

std::vector<TInlayPart> InlayParts(const TVectorArray& contours)
{
    const auto asked = ContoursIn(contours);
    const TMadePaths made;
    std::vector<TInlayPart> parts;
    for (const auto& path : made.paths) {
        const auto settings = path.settings();
        if (settings.ExplicitOffset <= 0) continue;        // of inlays alone
        const auto isAsked = [&](const TKnownContour& contour) { return IsAmong(asked, contour); };
        const auto successors = made.successorsOf(path);
        const bool isMoved = std::ranges::any_of(successors, [&](const TKnownContour* contour) { return isAsked(*contour); });
        const bool isOfThese = isMoved || std::ranges::any_of(path.contours, isAsked);
        parts.push_back({path.layer, path.operation, settings, isOfThese, isMoved || (isOfThese && HasOtherToolInList(path))});
    }
    std::ranges::sort(parts, {}, [](const TInlayPart& part) { return std::pair(part.isOfThese, part.operation); });
    return parts;
}

int ToolRowOf(const TVectorArray& layer, size_t pathStart)
{
    const auto source = SourceOfPath(layer, pathStart);
    return source ? source->settings().ToolNumber : -1;
}

void TakeFeedsOfToolList(TVectorArray& layer)
{
    for (const auto& [tool, record] : CollectPathTools(layer)) {
        const int row = ToolRowOf(layer, size_t(record));
        const auto listed = ReadToolRecord(row);
        if (row < 0 || listed.WSt == 0 || !IsSameCutter(listed, tool)) continue;
        const float along = tool.VXY > 0 ? listed.VXY / tool.VXY : 1, down = tool.EVZ > 0 ? listed.EVZ / tool.EVZ : 1;
        const auto head = layer.begin() + record;
        for (auto& r : std::span(head, layer.begin() + EndOfPath(layer, size_t(record)))) {          // on their way, ramps and ends are slower
            if (r.kind == KindToolPlunge && r.z > 0) r.z *= down;
            if (r.kind != KindToolDepths) continue;
            r.x = r.x == tool.VXY ? +listed.VXY : r.x * std::min(along, down);
            if (r.z == tool.Off) r.z = listed.Off;
        }
        auto now = tool;
        now.FrText = listed.FrText, now.SnR = listed.SnR, now.VXY = listed.VXY, now.EVZ = listed.EVZ, now.Off = listed.Off;
        now.Spd = listed.Spd, now.StZ = listed.StZ, now.WSt = listed.WSt;
        const int operation = FindPathOperation(layer, size_t(record));
        WriteToolToPathHeader(std::span(head, 8).first<8>(), now);
        LinkPathToOperation(layer, size_t(record), operation);
    }
}
