#include "documents/rest_of_layer.h"

#include <algorithm>
#include <cmath>
#include <ranges>
#include <span>

#include "documents/contours_within.h"
#include "documents/known_contours.h"
#include "documents/replaced_paths.h"
#include "services/vector_arrays.h"
#include "store/elements.h"
#include "store/extents.h"
#include "store/layer_files.h"
#include "store/tool_table.h"

namespace {

bool Meet(const TExtentsRecord& a, const TExtentsRecord& b)
{
    return a.min.x < b.max.x && b.min.x < a.max.x && a.min.y < b.max.y && b.min.y < a.max.y;
}

// What is engraved, drilled or bevelled comes while the plate still holds the part: before the cut that frees it, and those of other parts right
// before that one. What was made at its place after the cut stays before it, though. The plate is levelled before all.
size_t PlaceBeforeCuts(const std::vector<TMadePath>& layer, const std::vector<TMadePath>& news, size_t end)
{
    if (std::ranges::any_of(news, [](const TMadePath& now) { return now.isMadeBy(CommandClearPlate); })) return 0;
    const auto frees = [&](const TMadePath& cut) {
        return std::ranges::any_of(news, [&](const TMadePath& now) {
            const auto outlines = Without(cut.milled, now.contours);       // an opening lies within the others, and what is milled in it would fall out
            return (outlines.size() < cut.milled.size() && now.made.Kind != OperationContourMilling) || TPartsWithin(outlines).reachSomeOf(now.contours);
        });
    };
    size_t place = end;
    for (const auto& path : layer | std::views::reverse) {
        const bool isNextCut = place < end && place == path.last;
        if (!path.cutsPartsOut() && std::ranges::any_of(news, [&](const TMadePath& now) { return Meet(path.box, now.box); })) break;
        if (path.cutsPartsOut() && (isNextCut || frees(path))) place = path.first;
    }
    return place;
}

TVectorArray BeforePasses(const TMadePath& path, TRestOfLayer& rest)
{
    if (path.passes.Kind == OperationNone) return path.recordsIn(rest.records);
    rest.passes = DepthPassSettingsOf(SettingsOf<TDepthPassOperation>(path.passes));
    return ReadVectorFile(path.passes.QueueFile);
}

// The way that runs along the original, moved to its copy.
TVectorArray WayOfCopy(const TVectorArray& path, std::span<const TElementRange> ways, const TKnownContour& original, const TKnownContour& copy)
{
    const auto distance = [&](const TElementRange& way) {
        const auto [low, high] = VectorArrayExtents({path.begin() + way.first, path.begin() + way.last});
        return std::abs(low.x - original.left) + std::abs(low.y - original.bottom) + std::abs(high.x - original.right) + std::abs(high.y - original.top);
    };
    const auto [first, last] = *std::ranges::min_element(ways, {}, distance);
    TVectorArray way(path.begin() + first, path.begin() + last);
    TransformRecords({MovePoints, float(copy.left - original.left), float(copy.bottom - original.bottom)}, way);
    return way;
}

// One more of a part that is cut out in this layer is held and divided as that one is.
void TakeFromOriginals(TRestOfLayer& rest, const std::vector<TMadePath>& layer, const std::vector<TMadePath>& news)
{
    auto copies = ContoursOf(news, &TMadePath::parts);
    for (const auto& path : layer) copies = Without(copies, path.contoursBeside());
    for (const auto& path : layer) {
        const auto originals = Without(path.parts(), path.missing);
        TVectorArray made, taken;
        std::erase_if(copies, [&](const TKnownContour& copy) {
            const auto original = std::ranges::find_if(originals, [&](const TKnownContour& part) { return IsCopyOf(part, copy); });
            if (original == originals.end()) return false;
            if (made.empty()) made = BeforePasses(path, rest);
            const auto ways = ElementsOf(made);
            if (ways.empty()) return false;
            if (taken.empty()) taken.assign(made.begin(), made.begin() + ways[0].first);
            std::ranges::copy(WayOfCopy(made, ways, *original, copy), std::back_inserter(taken));
            return true;
        });
        if (!taken.empty()) rest.ofOriginals.push_back(std::move(taken));
    }
}

// So is an opening that its part gets later, by the same cutter.
void TakePassesOfPart(TRestOfLayer& rest, const std::vector<TMadePath>& layer, const std::vector<TMadePath>& news)
{
    for (const auto& cut : layer) {
        if (cut.passes.Kind == OperationNone || !cut.freesParts()) continue;
        const TPartsWithin parts(cut.milled);
        const auto isItsOpening = [&](const TMadePath& now) {
            return now.mayBeOpening() && now.tool.FEt >= cut.tool.FEt && IsSameCutter(now.tool, cut.tool) && parts.holdSomeOf(now.contours);
        };
        if (std::ranges::any_of(news, isItsOpening)) rest.passes = DepthPassSettingsOf(SettingsOf<TDepthPassOperation>(cut.passes));
    }
}

// Paths that stay, and what they had no room for.
std::vector<TVectorArray> LeavingSome(std::span<const TMadePath> layer, const TPathList& replaced, std::span<const TMadePath> news, const TVectorArray& records)
{
    std::vector<TVectorArray> leavingSome;
    for (const auto& path : layer) {
        const auto leftOut = [&](const TKnownContour& contour) { return IsAmong(path.contoursBeside(), contour) && !IsAmong(path.milled, contour); };
        const auto millsRest = [&](const TMadePath& now) { return now.tool.FWi == 0 && std::ranges::any_of(now.contours, leftOut); };
        if (std::ranges::count(replaced, &path) == 0 && std::ranges::any_of(news, millsRest))
            leavingSome.push_back(path.recordsIn(records));
    }
    return leavingSome;
}

}  // namespace

void TRestOfLayer::replace(const TMadePath& path)
{
    replaced.push_back(BeforePasses(path, *this));
    records.erase(records.begin() + path.first, records.begin() + path.last);
    if (path.first < place) place -= path.last - path.first;
}

TRestOfLayer WithoutReplacedPaths(int number, const TVectorArray& added)
{
    TRestOfLayer rest{ReadVectorFile(LayerFileName(number)), {}};
    rest.place = rest.records.size();
    const auto news = MadePathsIn(added);
    if (news.empty()) return rest;
    const TMadePaths made;
    auto layer = made.paths;
    std::erase_if(layer, [=](const TMadePath& path) { return path.layer != number; });
    const auto replaced = ReplacedPaths(layer, news, made, rest.records);
    rest.leavingSome = LeavingSome(layer, replaced, news, rest.records);
    if (replaced.empty()) rest.place = PlaceBeforeCuts(layer, news, rest.place);
    else rest.place = (std::ranges::any_of(news, &TMadePath::cutsPartsOut) ? replaced.back() : replaced.front())->first;
    TakeFromOriginals(rest, layer, news);
    TakePassesOfPart(rest, layer, news);
    for (const auto* path : replaced | std::views::reverse) rest.replace(*path);
    return rest;
}
