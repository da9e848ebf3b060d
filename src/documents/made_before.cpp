#include "documents/made_before.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "documents/contours_within.h"
#include "documents/drawn_in_parts.h"
#include "documents/known_contours.h"
#include "documents/parts_around.h"
#include "documents/texts_in_parts.h"
#include "paths/contours.h"
#include "services/current_command.h"
#include "services/drawing_state.h"
#include "services/parameter_store.h"
#include "store/drawing_texts.h"
#include "store/layer_choice.h"
#include "store/tool_table.h"

namespace {

// What is left of what a path was made from, and what has come in the place of the rest; in a pocket also what was drawn into it. None of these has a
// path of its own.
struct TPathNow { TKnownContours contours, added; };

TPathNow NowOf(const TMadePaths& made, const TMadePath& path, const TKnownContours& shapes)
{
    TPathNow now{Without(path.contoursBeside(), path.missing)};
    std::vector<const TKnownContour*> free;
    for (const auto& shape : made.drawn)
        if (shape.madeInto == NoPath) free.push_back(&shape);
    const auto left = now.contours;
    const TPartsWithin outline(left);
    const auto liesInMilled = [&](const TKnownContour& shape) {
        return std::ranges::any_of(made.drawn, [&](const TKnownContour& other) { return other.madeInto != NoPath && LiesWithin(other, shape); });
    };
    for (const auto& then : path.someMissing()) {
        constexpr int sameForm = 0, inItsPlace = 1, other = 2;
        const auto difference = [&](const TKnownContour* shape) {
            const auto became = [&] {
                if (!TMadePaths::became(path, then, *shape) || (outline.goRound(then.within) && !outline.goRound(shape->within))) return false;
                return !left.empty() || !LiesWithin(*shape, then) || liesInMilled(*shape);          // else it is the part around it
            };
            return std::pair(!became() ? other : HasSameForm(then, *shape) ? sameForm : inItsPlace, std::abs(shape->left - then.left) +
                             std::abs(shape->right - then.right) + std::abs(shape->bottom - then.bottom) + std::abs(shape->top - then.top));
        };
        const auto next = std::ranges::min_element(free, {}, difference);
        if (next == free.end() || difference(*next).first == other) continue;
        now.contours.push_back(**next);
        free.erase(next);
    }
    std::ranges::sort(now.contours, {}, &TKnownContour::left);
    if (!path.clearsPocket() || path.tool.FWi > 0) return now;
    const auto known = now.contours;
    const TPartsWithin pocket(known);
    for (const auto* shape : free)
        if (IsClosed(*shape) && IsAmong(shapes, *shape) && pocket.hold(*shape)) now.added.push_back(*shape);
    Add(now.contours, now.added);
    return now;
}

}  // namespace

TKnownContours ContoursSince(const TMadePath& path, const TMadePaths& made) { return NowOf(made, path, {}).contours; }

TChangedPocket ChangedPocket()
{
    const auto texts = DrawingTexts.vectors(CurrentLayer), lines = JoinContours({LinesOfLayer(CurrentLayer), texts});
    const auto shapes = ContoursIn(lines), letters = ContoursIn(texts);
    const TMadePaths made;
    for (const auto& path : made.paths) {
        if (!path.runsBesideContours() || path.freesParts() || path.tool.FWi > 0) continue;
        const auto [contours, added] = NowOf(made, path, shapes);
        const auto hasNewPath = [&](const TMadePath& other) { return other.operation > path.operation && AreAllAmong(contours, other.contoursBeside()); };
        const bool isName = AreAllAmong(contours, letters);          // that may have got more of them
        const bool hasOtherCutter = !IsSameCutter(path.tool, ReadToolRecord(path.settings().ToolNumber)) && path.settings().ToolNumber >= 0;
        const bool isOld = !path.missing.empty() || !added.empty() || path.hasOldPasses() || (hasOtherCutter && !IsOpeningOfPart(path, made.paths));
        if (isName || !isOld || !AreAllAmong(contours, shapes) || std::ranges::any_of(made.paths, hasNewPath)) continue;
        return {Divide(lines, contours).known, path.missing.empty() ? Divide(lines, added).known : TVectorArray{}};
    }
    return {};
}

TVectorArray FreeShapesWithin(const TVectorArray& pocket)
{
    const auto outline = ContoursIn(pocket);
    const TPartsWithin area(outline);
    const auto goesOut = GetParam(OutputLayersBlock);
    TVectorArray drawn;
    for (int layer = 0; layer <= HighestLayer; layer++)
        if (goesOut[layer] & IsMilled) drawn = JoinContours({drawn, LinesOfLayer(layer), DrawingTexts.vectors(layer)});
    auto within = ContoursIn(drawn);
    std::erase_if(within, [&](const TKnownContour& shape) { return !IsClosed(shape) || !area.hold(shape); });
    bool isMilledAnew = false;
    for (const auto& path : TMadePaths().paths) {
        const auto contours = path.contoursBeside();
        const bool isOfThis = path.isMadeBy(CommandPocket) && AreAllAmong(outline, contours);
        if (!isOfThis) within = Without(within, contours);
        isMilledAnew = isMilledAnew || isOfThis;
    }
    return Divide(drawn, isMilledAnew ? within : DrawnInParts(within, true).surely).known;
}

std::optional<TMadePath> LastPathOf(const TVectorArray& contours, int command)
{
    const auto asked = ContoursIn(contours);
    const auto isAsked = [&](const TKnownContour* now) { return IsAmong(asked, *now); };
    const TMadePaths made;
    const TMadePath* last = nullptr;
    for (const auto& path : made.paths) {
        const bool isNewer = path.isMadeBy(command) && (!last || path.operation > last->operation);
        if (isNewer && std::ranges::any_of(made.contoursNow(path), isAsked)) last = &path;
    }
    return last ? std::optional(*last) : std::nullopt;
}

std::optional<TMadeBefore> SettingsToMakeAnew(const TVectorArray& contours, int operationKind)
{
    const auto asked = ContoursIn(contours);
    const bool areTexts = AreTexts(contours);
    const TMadePaths made;
    const auto seats = ContoursOf(made.paths, &TMadePath::contours, &TMadePath::isSeat);
    const TMadePath* last = nullptr;
    bool hasMore = false;
    for (const auto& path : made.paths) {
        const bool isOfCommand = operationKind == OperationContourMilling ? path.likeContour().has_value() :
                                 path.made.Kind == operationKind && path.isMadeBy(CurrentCommand);
        if (!isOfCommand || (last && path.operation < last->operation)) continue;
        const auto now = NowOf(made, path, asked);
        const auto all = path.freesParts() ? Without(now.contours, seats) : now.contours;        // these were its openings first
        const auto isAsked = [&](const TKnownContour& contour) { return IsAmong(asked, contour) && !(areTexts && IsAmong(now.added, contour)); };
        const bool hasSome = std::ranges::any_of(all, isAsked);             // a name on the floor of a pocket is none of it
        if (hasSome && (areTexts || (AreAllAmong(all, asked) && AreAllAmong(asked, all)))) last = &path, hasMore = !now.added.empty();
    }
    if (!last) return {};
    const auto isOldCopy = [&](const TMadePath& path) { return path.operation == last->operation && !path.missing.empty(); };
    const bool isOld = hasMore || std::ranges::any_of(made.paths, isOldCopy) || HasOtherToolInList(*last);
    TMadeBefore before{last->likeContour().value_or(last->settings()), isOld, last->depth};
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
    const bool isInPart = LayerThatCutsOut(contours).has_value();
    std::vector<TInlayPart> parts;
    for (const auto& path : made.paths) {
        const auto settings = path.settings();
        if (!path.isOfInlay()) continue;
        const bool isMoved = std::ranges::any_of(made.successorsOf(path), [&](const TKnownContour* now) { return IsAmong(asked, *now); });
        const bool isOfThese = isMoved || AreSomeAmong(path.contours, asked);
        const auto fits = [&](const TKnownContour& contour) {
            return std::ranges::any_of(asked, [&](const TKnownContour& other) { return HasSameForm(contour, other); });
        };
        const bool isForThese = !isOfThese && settings.MachiningSide == SideRecessed && !isInPart && std::ranges::any_of(path.contours, fits) &&
                                LayerThatCutsOut(RecordsOf(path.contours));
        parts.push_back({path.layer, path.operation, settings, isOfThese, isMoved || (isOfThese && HasOtherToolInList(path)), isForThese});
    }
    std::ranges::sort(parts, {}, [](const TInlayPart& part) { return std::pair(part.isOfThese, part.operation); });
    return parts;
}
