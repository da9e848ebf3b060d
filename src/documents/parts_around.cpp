#include "documents/parts_around.h"

#include <algorithm>
#include <set>

#include "documents/contours_within.h"
#include "documents/known_contours.h"
#include "documents/known_paths.h"
#include "documents/parts_elsewhere.h"
#include "paths/contours.h"
#include "paths/path_check.h"
#include "services/drawing_state.h"
#include "services/parameter_store.h"
#include "services/vector_arrays.h"
#include "store/drawing_texts.h"
#include "store/layer_choice.h"
#include "tools/tool_choice.h"
#include "tools/tool_list.h"

std::optional<int> LayerThatCutsOut(const TVectorArray& contours)
{
    const auto asked = ContoursIn(contours);
    auto inner = asked;
    const TMadePaths made;
    std::optional<int> layer;
    for (const auto& path : made.paths) {
        if (path.isPlaced() || !path.goesRoundThem()) continue;
        auto outlines = path.milled;          // that are still there; its openings lie within the others
        const bool areDeleted = path.settings().DeleteOriginals == 'J';
        std::erase_if(outlines, [&](const TKnownContour& contour) { return !(areDeleted || IsAmong(made.drawn, contour)) || IsAmong(asked, contour); });
        const TPartsWithin parts(outlines);
        const auto found = std::erase_if(inner, [&](const TKnownContour& contour) { return parts.hold(contour); });
        if (found > 0 && !layer) layer = path.layer;
    }
    return inner.empty() ? layer : std::nullopt;
}

float DepthOfPartsIn(int layer)
{
    float depth = 0;
    for (const auto& path : MadePathsIn(ReadVectorFile(LayerFileName(layer))))
        if (path.cutsPartsOut()) depth = std::max(depth, path.depth);
    return depth;
}

static float DepthToCutOutAround(const TVectorArray& contours)
{
    const auto tools = GetParam(ToolTableBlock);
    if (HasEngraversAlone(tools)) return 0;
    const auto asked = ContoursIn(contours);
    float depth = 0;
    for (int layer = 0; layer <= HighestLayer; layer++) {
        const auto outlines = Without(ContoursIn(ClassifyContours(LinesOfLayer(layer)).closed), asked);
        const TPartsWithin parts(outlines);
        const auto& cutter = tools[size_t(ToolToCutOut(tools, layer))];
        if (std::ranges::all_of(asked, [&](const TKnownContour& contour) { return parts.hold(contour); })) depth = std::max(depth, +cutter.FEt);
    }
    return depth;
}

float DepthOfPartAround(const TVectorArray& contours)
{
    const auto around = LayerThatCutsOut(contours);
    return around ? DepthOfPartsIn(*around) : DepthToCutOutAround(contours);
}

static std::optional<int> LayerOfSome(const TKnownContours& contours)
{
    for (int layer = 0; layer <= HighestLayer && !contours.empty(); layer++) {
        const auto drawn = ContoursIn(JoinContours({LinesOfLayer(layer), DrawingTexts.vectors(layer)}));
        if (AreSomeAmong(drawn, contours)) return layer;
    }
    return {};
}

std::optional<int> LayerCutOutWithin(int operation)
{
    const auto paths = TMadePaths().paths;
    TKnownContours inner;
    for (const auto& cut : paths)
        if (cut.operation == operation) Add(inner, ContoursOf(paths, [&](const TMadePath& path) { return CutOutOfPart(path, cut, paths); }));
    return LayerOfSome(inner);
}

std::map<int, int> ScaledSince()
{
    const TMadePaths made;
    std::map<int, int> scaled;
    for (const auto& path : made.paths) {
        if (!path.lacksAll() || path.isPlaced()) continue;
        const auto isScaled = [&](const TKnownContour& now) {
            const auto isLarger = [&](const TKnownContour& then) { return WayOfScaled(then, now).has_value(); };
            return now.madeInto == NoPath && (IsAmong(path.scaled, now) || std::ranges::any_of(path.someMissing(), isLarger));
        };
        const auto now = std::ranges::find_if(made.drawn, isScaled);
        if (now == made.drawn.end()) continue;
        if (const auto layer = LayerOfSome({*now})) scaled[path.operation] = *layer;
    }
    return scaled;
}

std::vector<int> LayersOnPartsOf(int layer)
{
    const auto paths = TMadePaths().paths;
    const auto milled = ContoursOf(paths, &TMadePath::contoursBeside);
    const auto edges = ContoursOf(paths, &TMadePath::milled, [=](const TMadePath& path) { return path.layer == layer && path.freesParts(); });
    const TPartsWithin parts(edges);
    std::vector<int> layers;
    for (int other = 0; other <= HighestLayer; other++) {
        auto work = Without(ContoursIn(JoinContours({LinesOfLayer(other), DrawingTexts.vectors(other)})), milled);
        Add(work, ContoursOf(paths, &TMadePath::contoursBeside, [=](const TMadePath& path) { return path.layer == other; }));
        if (!work.empty() && std::ranges::all_of(work, [&](const TKnownContour& contour) { return parts.hold(contour); })) layers.push_back(other);
    }
    return layers;
}

void LetSeatsGoOut(int layer)
{
    const auto paths = TMadePaths().paths;
    const auto goesOut = GetParam(OutputLayersBlock);
    const auto edges = ContoursOf(paths, &TMadePath::milled, [=](const TMadePath& path) { return path.layer == layer && path.freesParts(); });
    const auto seats = ContoursOf(paths, &TMadePath::contours, &TMadePath::isSeat);
    const TPartsWithin parts(edges);
    std::set<int> pieces;
    for (const auto& path : paths)
        if (path.isOfInlay() && path.cutsPartsOut() && parts.holdSomeOf(path.contours) && AreSomeAmong(path.contours, seats)) pieces.insert(path.layer);
    if (std::ranges::none_of(pieces, [&](int piece) { return (goesOut[piece] & IsMilled) != 0; })) return;
    for (const int other : LayersOnPartsOf(layer)) LetLayerGoOut(other);
    for (const int piece : pieces) LetLayerGoOut(piece, piece == layer);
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

TKnownContours CutOutOfPart(const TMadePath& path, const TMadePath& around, std::span<const TMadePath> all)
{
    const auto& [low, high] = path.box;
    const auto& [lowest, highest] = around.box;
    const bool liesWithin = low.x > lowest.x && low.y > lowest.y && high.x < highest.x && high.y < highest.y;
    if (!liesWithin || !path.freesParts() || path.hasTabs || !around.freesParts()) return {};
    const TPartsWithin parts(around.milled);
    const auto liesInOpening = [&](const TKnownContour& contour) {
        return std::ranges::any_of(all, [&](const TMadePath& other) {
            if (path.isOfInlay() && other.isSeat() && IsAmong(other.contours, contour)) return true;       // it has its own plate
            const bool mayBeOpening = !other.cutsPartsOut() && other.depth > MostOfPart * path.depth && parts.holdSomeOf(other.milled);
            return mayBeOpening && TPartsWithin(other.milled).hold(contour);
        });
    };
    auto found = path.parts();
    std::erase_if(found, [&](const TKnownContour& contour) { return !parts.hold(contour) || liesInOpening(contour); });
    return found;
}

bool IsCutOutOfPart(const TMadePath& path, std::span<const TMadePath> all)
{
    return std::ranges::any_of(all, [&](const TMadePath& around) { return !CutOutOfPart(path, around, all).empty(); });
}

bool IsOpeningOfPart(const TMadePath& path, std::span<const TMadePath> all)
{
    const bool isHole = path.mayBeOpening() && !path.clearsPocket() && !path.settings().cutsThread() && path.tool.FWi == 0;
    return isHole && !path.isPlaced() && path.hasToolOfList() && GoesThroughPart(path, all);
}

bool GoesThroughPart(const TMadePath& path, std::span<const TMadePath> all)
{
    return std::ranges::any_of(all, [&](const TMadePath& cut) {
        const auto parts = cut.parts();       // without their openings: it may lie where one has been
        return path.depth >= cut.depth && TPartsWithin(parts).holdSomeOf(path.milled);
    });
}
