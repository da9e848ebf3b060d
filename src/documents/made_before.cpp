#include "documents/made_before.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "documents/known_contours.h"
#include "documents/known_paths.h"
#include "documents/texts_in_parts.h"
#include "paths/contours.h"
#include "services/current_command.h"
#include "services/drawing_state.h"
#include "services/parameter_store.h"
#include "store/drawing_texts.h"
#include "store/tool_table.h"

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

TVectorArray FreeShapesWithin(const TVectorArray& pocket)
{
    constexpr int millPocket = 1408;
    const auto outline = ContoursIn(pocket);
    const TPartsWithin area(outline);
    const auto drawn = JoinContours({LinesOfLayer(CurrentLayer), DrawingTexts.vectors(CurrentLayer)});
    auto within = ContoursIn(drawn);
    std::erase_if(within, [&](const TKnownContour& shape) { return !RoundOf(shape.places) || !area.hold(shape); });
    for (const auto& path : TMadePaths().paths) {
        const auto contours = path.contoursBeside();
        const bool isOfThis = path.settings().Command == millPocket && AreAllAmong(outline, contours);
        if (!isOfThis) std::erase_if(within, [&](const TKnownContour& shape) { return IsAmong(contours, shape); });
    }
    return Divide(drawn, within).known;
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
