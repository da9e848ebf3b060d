#include "documents/known_paths.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <numeric>
#include <set>
#include <utility>

#include "documents/contours_within.h"
#include "documents/drawn_in_parts.h"
#include "paths/contour_areas.h"
#include "paths/narrow_places.h"
#include "paths/welding.h"
#include "services/drawing_state.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/drawing_texts.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/selection.h"
#include "store/tool_changes.h"
#include "store/tool_table.h"
#include "tools/made_paths.h"
#include "tools/path_file_tools.h"

std::span<const TKnownContour> TMadePath::someMissing() const
{
    constexpr size_t most = 100;
    return std::span(missing).first(std::min(missing.size(), most));
}

TVectorArray TMadePath::waysIn(const TVectorArray& itsLayer) const { return {itsLayer.begin() + first + RecordsBeforeTool, itsLayer.begin() + last}; }

bool TMadePath::lacksAll() const
{
    const auto isThere = [&](const TKnownContour& contour) { return contour.places.size() > 1 && !IsAmong(missing, contour); };
    return !missing.empty() && std::ranges::none_of(contoursBeside(), isThere);
}

bool TMadePath::goesRoundThem() const
{
    constexpr double more = ContourSlack;
    return std::ranges::all_of(contoursBeside(), [&](const TKnownContour& c) {
        return box.min.x < c.left - more && box.min.y < c.bottom - more && box.max.x > c.right + more && box.max.y > c.top + more;
    });
}

bool TMadePath::wasScaled() const
{
    constexpr double rounding = 1e-3;
    const auto length = [](const TKnownContours& all) {
        return std::accumulate(all.begin(), all.end(), 0.0, [](double sum, const TKnownContour& contour) { return sum + contour.length; });
    };
    const double before = length(contours);
    return moved && runsBesideContours() && std::abs(length(*moved) - before) > ContourSlack + rounding * before;
}

bool TMadePath::cutsPartsOut() const
{
    if (made.Kind == OperationContourMilling) return settings().MachiningSide == SideRaised;
    const bool isEndMill = tool.FWi == 0 && tool.FrK == 0;            // the others bevel an edge or round it
    const int command = settings().Command;   // unknown in older drawings
    const bool isHole = tool.PathKind == FamilyHoles && command != 0 && command != CommandCutOutside;         // may be wider than its circle: a countersink
    return made.Kind == OperationMadeOnce && isEndMill && !isHole && !isPlaced() && goesRoundThem();
}

bool TMadePath::freesParts() const { return cutsPartsOut() && settings().ClearingMethod == ClearingNone && tool.FWi == 0; }

TKnownContours TMadePath::parts() const
{
    TKnownContours parts;
    const auto isPart = [&](const TKnownContour& contour) { return !LiesWithinSome(milled, contour); };
    if (freesParts()) std::ranges::copy_if(milled, std::back_inserter(parts), isPart);
    return parts;
}

bool TMadePath::clearsPocket() const
{
    const auto noted = settings();
    const bool isForInlay = isMadeBy(CommandClearInlay);
    const bool clears = (runsBesideContours() || isForInlay) && noted.ClearingMethod != ClearingNone && noted.MachiningSide == SideRecessed;
    return clears && (isForInlay || noted.IsPocket == 'J' || HoldFields(contoursBeside(), tool) || HoldEachOther(contoursBeside()));
}

bool TMadePath::hasOldPasses() const
{
    constexpr float slack = 0.01f;
    return tool.DepthPassMark > 0 && std::abs(depth - tool.FEt) > slack;
}

bool TMadePath::clearsPlate() const
{
    const auto noted = settings();
    return runsBesideContours() && noted.MachiningSide == SideRaised && noted.ClearingMethod != ClearingNone;
}

bool TMadePath::mayBeOpening() const
{
    constexpr int notThrough[] = {CommandCountersink, CommandPocket, CommandFollowLine};
    const auto noted = settings();
    if (cutsPartsOut()) return false;
    return runsBesideContours() ? noted.MachiningSide == SideRecessed && noted.ExplicitOffset <= 0
                                : tool.PathKind == FamilyHoles && !std::ranges::count(notThrough, +noted.Command);
}

std::optional<TContourMillingParams> TMadePath::likeContour() const
{
    auto noted = settings();
    if (runsBesideContours()) return noted;
    const bool isSunk = mayBeOpening() || noted.Command == CommandPocket;
    if (isPlaced() || noted.shapesEdge() || !(isSunk || cutsPartsOut())) return {};
    noted.MachiningSide = isSunk ? SideRecessed : SideRaised;
    return noted;
}

bool TMadePath::cutsAlongThem() const { return runsBesideContours() && settings().ClearingMethod == ClearingNone && tool.FWi == 0; }

// Beside which the path runs, with enough room. All of them when that can't be told.
static TKnownContours MilledBy(const TMadePath& path, const TVectorArray& records)
{
    constexpr double little = 0.1, places[] = {0.2, 0.5, 0.8};
    const auto& contours = path.contoursBeside();
    if (contours.size() < 2) return contours;
    const auto ways = ContoursIn(records);
    auto tool = path.tool;
    const double radius = CuttingWidthAtDepth(tool), distance = radius + std::max(+path.settings().Allowance, 0.0f);
    const auto spoilt = tool.FWi > 0 ? std::vector<int>() : SpoiltShapes(PlacesOfEach(contours), RecordsOf(ways), distance, radius);
    const auto lines = PlacesOfEach(ways);
    const TContourMap map(lines);
    const auto isReached = [&](const TVectorRecord& from, const TVectorRecord& to) {
        return std::ranges::any_of(places, [&](double at) {
            return !map.near({std::lerp(+from.x, +to.x, at), std::lerp(+from.y, +to.y, at)}, distance + little * (1 + radius)).empty();
        });
    };
    TKnownContours milled;
    for (size_t i = 0; i < contours.size(); i++) {
        const auto& drawn = contours[i].places;
        const bool hasWay = std::ranges::adjacent_find(drawn, isReached) != drawn.end();
        if (hasWay && std::ranges::count(spoilt, int(i)) == 0) milled.push_back(contours[i]);
    }
    return milled.empty() ? contours : milled;
}

float DepthOf(std::span<const TVectorRecord> way, const TToolRecord& tool)
{
    float depth = 0;
    for (const auto& r : way)
        if (IsLineTo(r)) depth = std::max(depth, r.kind == KindPoint ? tool.FEt : +r.z);
    return depth;
}

TVectorRecord MiddleOf(const TVectorArray& places)
{
    double x = 0, y = 0;
    for (const auto& place : places) x += place.x, y += place.y;
    const auto count = double(places.size());
    return {KindPoint, float(x / count), float(y / count)};
}

// Beside them stand the centre of their circle, where nothing is drilled, and the contours that they lie in.
static TVectorArray PlacesOf(const TPathSource& path, const TVectorArray& source, std::span<const TVectorRecord> way)
{
    TVectorArray places;
    for (size_t i = 0; i < source.size() && path.isPlaced(); i++)
        if (source[i].kind == KindContour && (i + 1 == source.size() || source[i + 1].kind == KindContour)) places.push_back(source[i]);
    if (places.size() < 2 || PointDistance(places.back(), MiddleOf(places)) > ContourSlack) return places;
    const double near = PointDistance(places.back(), places[0]) / 2;
    const auto isThere = [&](const TVectorRecord& r) { return r.kind < KindToolShape && PointDistance(r, places.back()) < near; };
    if (std::ranges::none_of(way, isThere)) places.pop_back();
    return places;
}

std::vector<TMadePath> MadePathsIn(const TVectorArray& layer)
{
    std::vector<TMadePath> paths;
    for (int number = -1; const auto& [tool, record] : CollectPathTools(layer)) {
        number++;
        const auto source = SourceOfPath(layer, size_t(record));
        if (!source) continue;
        TMadePath path{*source, LayerInJob(layer, size_t(record)), number, size_t(record) - RecordsBeforeTool, EndOfPath(layer, size_t(record)), tool};
        const auto records = path.recordsIn(layer), ways = path.waysIn(layer);
        path.depth = DepthOf(ways, tool);
        const auto &low = records[0], &high = records[1];
        path.box = {{KindBoxMin, low.x, low.y}, {KindBoxMax, high.x, high.y}};
        const auto contours = source->contours();
        const auto moved = source->contoursOf(records);
        path.contours = ContoursIn(contours);
        if (moved) path.moved = ContoursIn(*moved);
        path.places = PlacesOf(path, moved.value_or(contours), records);
        path.milled = MilledBy(path, ways);
        path.hasTabs = path.freesParts() && StandsOnTabs(records);
        paths.push_back(std::move(path));
    }
    return paths;
}

TKnownContours ContoursOf(std::span<const TMadePath> paths, const TContoursOfPath& which, const TIsMeant& isMeant)
{
    TKnownContours contours;
    for (const auto& path : paths)
        if (isMeant(path)) std::ranges::move(which(path), std::back_inserter(contours));
    std::ranges::sort(contours, {}, &TKnownContour::left);
    return contours;
}

TKnownContours OpeningsOf(std::span<const TMadePath> paths)
{
    return ContoursOf(paths, [](const TMadePath& path) {
        return Without(Without(path.milled, path.parts()), path.missing);
    }, [](const TMadePath& path) { return path.freesParts() || (path.mayBeOpening() && !path.clearsPocket() && path.tool.FWi == 0); });
}

TKnownContours EdgesOf(std::span<const TMadePath> paths)
{
    return ContoursOf(paths, &TMadePath::milled, [](const TMadePath& path) { return path.freesParts() || (path.mayBeOpening() && !path.clearsPocket()); });
}

std::vector<const TMadePath*> CutsThatFree(std::span<const TMadePath> job)
{
    std::vector<const TMadePath*> cuts;
    for (const auto& path : job)
        if (path.freesParts()) cuts.push_back(&path);
    float through = 0;
    for (const auto* cut : cuts) through = std::max(through, +cut->tool.FEt);
    std::erase_if(cuts, [&](const TMadePath* cut) { return cut->tool.FEt != through || cut->hasTabs; });
    return cuts;
}

// One hole, or a row of them, doesn't tell how it was turned or mirrored with the contours around it. It sees them as before.
static bool LiesAsBeside(const TVectorArray& places, const TKnownContour& then, const TKnownContours& drawn)
{
    return std::ranges::any_of(drawn, [&](const TKnownContour& now) {
        return HasSameForm(then, now) && std::ranges::any_of(WaysSince(then.places, now.places), [&](const TPathMap& way) {
            auto there = places;
            way.apply(there);
            return IsPartOf(there, places);
        });
    });
}

// Their part was scaled with them: they have other places and another size. Letters have other points then.
static TKnownContours ScaledAmong(const TKnownContours& drawn, const TKnownContours& then)
{
    const auto& longest = *std::ranges::max_element(then, {}, &TKnownContour::length);
    const bool mayBeOther = then.size() == 1 && IsClosed(longest) && IsConvex(PolygonsOf(longest.places).front());
    for (const auto& now : drawn) {
        const double scale = now.length / longest.length, x = now.left - scale * longest.left, y = now.bottom - scale * longest.bottom;
        const auto scaled = [=](const TKnownContour& c) {
            return TKnownContour{{}, scale * c.left + x, scale * c.bottom + y, scale * c.right + x, scale * c.top + y, scale * c.length,
                                 scale * c.x + x, scale * c.y + y, scale * c.spread};
        };
        const auto isThere = [&](const TKnownContour& contour) { return IsAmong(drawn, scaled(contour)); };
        if (mayBeOther || HasSameForm(longest, now) || !std::ranges::all_of(then, isThere)) continue;
        TKnownContours all;
        std::ranges::transform(then, std::back_inserter(all), scaled);
        return all;
    }
    return {};
}

TMadePaths::TMadePaths()
{
    for (int layer = 0; layer <= HighestLayer; layer++) {
        const auto records = LayerRecordCounts[layer] > 0 ? ReadVectorFile(LayerFileName(layer)) : TVectorArray{};
        for (const auto& [first, last] : StretchesWithoutTool(records)) AddContours(drawn, {records.begin() + first, records.begin() + last});
        AddContours(drawn, DrawingTexts.vectors(layer));
        for (auto& path : MadePathsIn(records)) path.layer = layer, paths.push_back(std::move(path));
    }
    for (const auto& [file, used] : {std::pair{SelectionFile, SelectionActive}, {ParkedFile, SelectionParked}})
        if (used) AddContours(drawn, ReadVectorFile(file));
    std::ranges::sort(drawn, {}, &TKnownContour::left);
    std::set<int> operations;
    for (auto& path : paths) {
        const bool isCopy = !operations.insert(path.operation).second;
        path.missing = missingOf(path, isCopy);
    }
    for (auto& path : paths)
        if (path.isPlaced() && path.moved) std::erase_if(path.missing, [&](const TKnownContour& then) { return LiesAsBeside(path.places, then, drawn); });
    std::vector<TMadePath*> copies;
    for (auto& path : paths)
        if (path.lacksAll() && wasCopiedAlone(path)) copies.push_back(&path);
    for (auto* path : copies) path->missing.clear();
    for (auto& path : paths)
        if (path.lacksAll() && !path.isPlaced() && !AreSomeAmong(path.missing, drawn)) path.scaled = ScaledAmong(drawn, path.missing);
}

TKnownContours TMadePaths::missingOf(const TMadePath& path, bool isCopy)
{
    const bool standThere = lookFor(path.contours, path.operation).empty() && !isCopy, wereDeleted = path.settings().DeleteOriginals == 'J';
    if (!wereDeleted && path.wasScaled()) return *path.moved;            // its cutter didn't grow along
    if (!path.moved || (wereDeleted && !standThere)) return {};
    const auto missing = lookFor(*path.moved, path.operation);
    const auto drawnOnes = std::ranges::count_if(path.contours, [](const TKnownContour& contour) { return contour.places.size() > 1; });
    const bool wasMovedAlone = standThere && std::ssize(missing) >= drawnOnes;
    return wasMovedAlone ? TKnownContours{} : missing;
}

// The contours stand where they were, and no other copy has any beside it. Nothing is drawn at its place.
bool TMadePaths::wasCopiedAlone(const TMadePath& path) const
{
    const auto hasSuccessor = [&](const TKnownContour& then) {
        return std::ranges::any_of(drawn, [&](const TKnownContour& now) { return LiesInPlaceOf(then, now); });
    };
    if (std::ranges::any_of(path.someMissing(), hasSuccessor)) return false;
    bool isThere = false;
    for (const auto& other : paths) {
        if (other.operation != path.operation || other.lacksAll()) continue;
        if (!IsAmong(other.contours, other.contoursBeside().front())) return false;
        isThere = true;
    }
    return isThere;
}

bool TMadePaths::became(const TMadePath& path, const TKnownContour& then, const TKnownContour& now)
{
    if (!path.scaled.empty()) return now.madeInto > path.operation && IsAmong(path.scaled, now);
    return now.madeInto > path.operation && (HasSameForm(then, now) || (LiesInPlaceOf(then, now) && !path.isPlaced()));
}

std::vector<const TKnownContour*> TMadePaths::successorsOf(const TMadePath& path) const
{
    std::vector<const TKnownContour*> successors;
    for (const auto& now : drawn)
        if (std::ranges::any_of(path.someMissing(), [&](const TKnownContour& then) { return became(path, then, now); })) successors.push_back(&now);
    return successors;
}

std::vector<const TKnownContour*> TMadePaths::contoursNow(const TMadePath& path) const
{
    auto now = successorsOf(path);
    for (const auto& contour : path.contoursBeside())
        for (const auto& same : SameAs(contour, drawn)) now.push_back(&same);
    return now;
}

// What isn't there. What is, remembers the first path that was made from it.
TKnownContours TMadePaths::lookFor(const TKnownContours& contours, int path)
{
    TKnownContours missing;
    for (const auto& contour : contours) {
        if (contour.places.size() < 2) continue;       // nobody has drawn it
        for (auto& now : SameAs(contour, drawn)) now.madeInto = std::min(now.madeInto, path);
        if (!drawnLines.hold(contour)) missing.push_back(contour);
    }
    return missing;
}

bool HoldFields(const TKnownContours& contours, TToolRecord tool)
{
    constexpr double cutters = 3;
    const double widestHole = cutters * 2 * CuttingWidthAtDepth(tool);
    return std::ranges::any_of(contours, [&](const TKnownContour& c) { return std::min(c.right - c.left, c.top - c.bottom) > widestHole; });
}

bool HasOtherToolInList(const TMadePath& path)
{
    const int row = path.settings().ToolNumber;
    const auto listed = ReadToolRecord(row);
    if (UseOf(listed) != UseOf(path.tool)) return false;           // it is for other work, and was typed over the one of this path
    return row >= 0 && (!IsSameCutter(path.tool, listed) || (path.hasToolOfList() && path.tool.FEt != listed.FEt));
}
