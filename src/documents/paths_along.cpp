#include "documents/paths_along.h"

#include <algorithm>
#include <map>
#include <ranges>

#include "documents/known_paths.h"
#include "services/drawing_state.h"
#include "services/vector_arrays.h"
#include "store/contour_reversal.h"
#include "store/file_changes.h"
#include "store/layer_files.h"
#include "tools/made_paths.h"

namespace {

struct TCutPart {
    const TMadePath* cut;
    TKnownContour outline;
    std::vector<const TMadePath*> paths;      // in it
    bool isMissing;                           // and nothing has taken its place so far
};

std::vector<TCutPart> PartsThatHoldPaths(const TMadePaths& made)
{
    std::vector<TCutPart> parts;
    for (const auto& cut : made.paths)
        for (const auto& outline : cut.parts()) {
            TCutPart part{&cut, outline, {}, IsAmong(cut.missing, outline)};
            const TKnownContours around{outline};
            const TPartsWithin inside(around);
            const auto liesInside = [&](const TKnownContour& contour) { return inside.goRound(contour.within); };
            for (const auto& path : made.paths) {
                const bool isWhole = path.missing.empty() || (part.isMissing && path.lacksAll());
                const bool isEndMill = path.tool.FWi == 0 && path.tool.FrK == 0;           // the others bevel its edge
                const bool isPocketForIt = isEndMill && !path.goesRoundThem() && !path.isPlaced() && IsAmong(path.contoursBeside(), outline);     // as an inlay
                if (!isWhole || path.freesParts() || isPocketForIt) continue;
                if (std::ranges::all_of(path.contoursBeside(), liesInside)) part.paths.push_back(&path);
            }
            if (part.paths.empty()) continue;
            if (part.isMissing && cut.lacksAll() && std::ranges::all_of(cut.contoursBeside(), liesInside)) part.paths.push_back(&cut);
            parts.push_back(std::move(part));
        }
    return parts;
}

// How it came to where the other is, if it is as large.
std::vector<TPathMap> WaysBetween(const TKnownContour& then, const TKnownContour& now)
{
    std::vector<TPathMap> ways;
    if (!HasSameForm(then, now)) return ways;
    const auto found = FindMadePath(then.places, now.places);
    if (found && found->since.keepsSizes()) ways.push_back(found->since);
    if (IsCopyOf(then, now)) ways.push_back({.x = now.left - then.left, .y = now.bottom - then.bottom});          // drawn anew
    return ways;
}

TKnownContours MovedBy(const TPathMap& way, const TKnownContours& contours)
{
    TVectorArray places;
    for (const auto& contour : contours) places.insert(places.end(), contour.places.begin(), contour.places.end());
    way.apply(places);
    return ContoursIn(places);
}

bool AreDrawn(const TKnownContours& contours, const TMadePaths& made)
{
    return std::ranges::all_of(contours, [&](const TKnownContour& contour) { return contour.places.size() < 2 || IsAmong(made.drawn, contour); });
}

bool HaveSuchPath(const TKnownContours& contours, const TMadePath& wanted, const TMadePaths& made)
{
    return std::ranges::any_of(made.paths, [&](const TMadePath& path) {
        return path.tool.PathKind == wanted.tool.PathKind && IsSameCutter(path.tool, wanted.tool) && AreAllAmong(contours, path.contoursBeside());
    });
}

}  // namespace

TPathsAlong::TPathsAlong()
{
    const TMadePaths made;
    auto parts = PartsThatHoldPaths(made);
    std::map<const TMadePath*, std::vector<TPathMap>> going;
    for (const auto& shape : parts.empty() ? TKnownContours{} : ContoursIn(LinesOfLayer(CurrentLayer))) {
        if (std::ranges::any_of(made.paths, [&](const TMadePath& path) { return path.freesParts() && IsAmong(path.contoursBeside(), shape); })) continue;
        struct { TCutPart* part = nullptr; TPathMap way; std::vector<const TMadePath*> paths; } best;
        for (auto& part : parts)
            for (const auto& way : WaysBetween(part.outline, shape)) {
                auto paths = part.paths;
                std::erase_if(paths, [&](const TMadePath* path) {
                    const auto contours = MovedBy(way, path->contoursBeside());
                    return !AreDrawn(contours, made) || HaveSuchPath(contours, *path, made);
                });
                const bool isAsGood = paths.size() == best.paths.size() && best.part && part.isMissing > best.part->isMissing;
                const bool isBetter = paths.size() > best.paths.size() || isAsGood;
                if (!paths.empty() && isBetter) best = {&part, way, std::move(paths)};
            }
        if (!best.part) continue;
        best.part->isMissing = false;
        for (const auto* path : best.paths) {
            going[path].push_back(best.way);
            auto contours = path->isPlaced() ? TKnownContours{} : path->contoursBeside();
            std::erase_if(contours, [&](const TKnownContour& contour) { return IsAmong(best.part->cut->contoursBeside(), contour); });
            std::ranges::copy(MovedBy(best.way, contours), std::back_inserter(finished));
        }
    }
    if (going.empty()) return;
    std::ranges::sort(finished, {}, &TKnownContour::left);

    std::map<int, TVectorArray> layers;
    for (const auto& path : made.paths | std::views::reverse) {
        if (!going.contains(&path)) continue;
        auto& layer = layers.try_emplace(path.layer, ReadVectorFile(LayerFileName(path.layer))).first->second;
        const auto first = layer.begin() + path.first, last = layer.begin() + path.last;
        const TVectorArray records(first, last);
        auto all = path.lacksAll() ? TVectorArray{} : records;
        for (const auto& way : going[&path]) {
            auto moved = records;
            way.apply(moved);
            if (way.mirrors()) ReverseMirroredContours(moved);
            all.insert(all.end(), moved.begin(), moved.end());
        }
        layer.insert(layer.erase(first, last), all.begin(), all.end());
    }
    TakeUndoSnapshot(UndoTexts);
    std::vector<TFileContent> files;
    for (const auto& [layer, records] : layers) files.push_back(VectorsAs(LayerFileName(layer), records));
    areBack = !ReplaceFiles(files);
    for (const auto& changed : layers) UpdateLayerCount(changed.first);
}

TPathsAlong::~TPathsAlong()
{
    if (!areBack) step.takeBack();
}
