#include "documents/old_paths.h"

#include <algorithm>
#include <span>
#include <utility>

#include "documents/contours_within.h"
#include "documents/known_contours.h"
#include "documents/known_paths.h"
#include "documents/path_sources.h"
#include "paths/contours.h"
#include "relief/relief_results.h"
#include "services/drawing_state.h"
#include "services/vector_arrays.h"
#include "store/drawing_texts.h"
#include "store/layer_files.h"
#include "tools/path_file_tools.h"

namespace {

constinit TKnownContours Missing, KnownToBeMissing;         // of the paths that were found last, and of those that went out all the same

bool LacksContours(const TMadePath& path)
{
    return path.settings().DeleteOriginals != 'J' && !AreAllAmong(path.missing, KnownToBeMissing);
}

// Of a part that has got more openings since, in a new path or in one of their own. It lies elsewhere, alone.
bool IsCopyOfOldPart(const TMadePath& path, const TMadePaths& made)
{
    if (!path.cutsOut() || !path.missing.empty() || AreSomeAmong(path.contoursBeside(), made.drawn)) return false;
    const TPartsWithin original(path.contours), copy(path.contoursBeside());
    return std::ranges::any_of(made.paths, [&](const TMadePath& other) {
        if (other.operation <= path.operation) return false;
        const auto cameAlong = [&](const TMadePath& own) { return own.operation == other.operation && copy.holdSomeOf(own.contoursBeside()); };
        const bool hasMore = other.cutsOut() && other.contours.size() > path.contours.size() && AreAllAmong(path.contours, other.contours);
        return hasMore || (other.mayBeOpening() && original.holdSomeOf(other.contours) && std::ranges::none_of(made.paths, cameAlong));
    });
}

bool LieInOutline(const TMadePath& path, const TMadePaths& made)            // its holes, in a part of now
{
    TKnownContours outlines;
    std::ranges::copy_if(made.drawn, std::back_inserter(outlines), IsClosed);
    const TPartsWithin parts(outlines);
    return std::ranges::all_of(path.places, [&](const TVectorRecord& place) { return parts.hold(place); });
}

// By later paths: all that its contours have become.
bool AreMilledSince(const TMadePath& path, const TMadePaths& made)
{
    return std::ranges::all_of(made.contoursNow(path), [&](const TKnownContour* contour) {
        return std::ranges::any_of(made.paths, [&](const TMadePath& other) {
            return other.operation > path.operation && IsAmong(other.contoursBeside(), *contour);
        });
    });
}

// "Mill contour" makes its paths anew from there.
int LayerToMillAnew(const TMadePath& path, std::span<const TKnownContour* const> successors)
{
    for (int layer = 0; layer <= HighestLayer && path.runsBesideContours() && !successors.empty(); layer++)
        if (IsAmong(ContoursIn(JoinContours({LinesOfLayer(layer), DrawingTexts.vectors(layer)})), *successors[0])) return layer;
    return path.layer;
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
        const auto isSuccessor = [&](const TKnownContour& now) {
            const auto became = [&](const TKnownContour& then) { return HasSameForm(then, now) || LiesInPlaceOf(then, now); };
            return !IsAmong(collected, now) && std::ranges::any_of(before, became);
        };
        return !before.empty() && !drawn.empty() && !AreSomeAmong(before, drawn) && std::ranges::none_of(drawn, isSuccessor);
    }

private:
    const TKnownContours& drawn;
    TKnownContours collected;
};

}  // namespace

TOldPaths FindOldPaths(std::span<const int> layers)
{
    Missing.clear();
    if (layers.empty()) return {};
    TMadePaths made;
    const TDeletedContours deleted(made.drawn);
    TOldPaths old;
    bool someAreNeeded = false;
    for (const int number : layers) {
        const auto records = ReadVectorFile(LayerFileName(number));
        const auto add = [&](const TKnownContours& missing, const TVectorArray& path) {
            Missing.insert(Missing.end(), missing.begin(), missing.end());
            std::ranges::copy_if(path, std::back_inserter(old.ways), IsWay);
        };
        for (auto& path : made.paths) {
            if (path.layer != number) continue;
            const auto successors = made.successorsOf(path);
            for (const auto* contour : successors) old.contours.insert(old.contours.end(), contour->places.begin(), contour->places.end());
            const bool isOldCopy = IsCopyOfOldPart(path, made);
            if (isOldCopy) path.missing = path.contoursBeside();
            const bool isDeleted = successors.empty() && path.lacksAll() && !isOldCopy;
            if (successors.empty() && (!LacksContours(path) || (path.isPlaced() && LieInOutline(path, made)))) continue;       // which was drawn anew
            if (isDeleted && made.drawn.empty()) continue;
            isDeleted ? old.deleted.insert(number) : old.changed.insert(LayerToMillAnew(path, successors));
            add(path.missing, path.recordsIn(records));
            if (AreMilledSince(path, made)) old.superfluous.push_back({number, path.number});
            else someAreNeeded = true;
        }
        for (int i = -1; const auto& path : CollectPathTools(records)) {
            i++;
            const auto before = ContoursIn(ContoursOfCollected(records, path));
            if (!deleted.hold(before) || AreAllAmong(before, KnownToBeMissing)) continue;
            old.deleted.insert(number);
            add(before, {records.begin() + path.Record, records.begin() + EndOfPath(records, size_t(path.Record))});
            old.superfluous.push_back({number, i});
        }
    }
    std::ranges::sort(old.superfluous, {}, [](const TOldPaths::TPlace& place) { return std::pair(place.layer, place.number); });
    if (someAreNeeded) old.superfluous.clear();
    return old;
}

void LetOldPathsGoOut()
{
    Add(KnownToBeMissing, Missing);
    Missing.clear();
}

bool MayGoOutAsOld(const TMadePath& path) { return !path.missing.empty() && AreAllAmong(path.missing, KnownToBeMissing); }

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
    const auto hasOthers = [&](const TPathTool& path) {
        const auto before = ContoursIn(ContoursOfCollected(layer, path));
        return !AreAllAmong(before, drawn) && !deleted.hold(before);
    };
    return !drawn.empty() && std::ranges::any_of(CollectPathTools(layer), hasOthers) ? otherContours : 0;
}
