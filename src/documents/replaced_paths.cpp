#include "documents/replaced_paths.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <set>
#include <utility>

#include "documents/contours_within.h"
#include "documents/known_contours.h"
#include "documents/old_paths.h"
#include "documents/parts_around.h"
#include "documents/set_holes.h"
#include "services/drawing_state.h"
#include "store/drawing_texts.h"
#include "store/path_header.h"
#include "store/plane_geometry.h"
#include "store/tool_table.h"
#include "tools/made_paths.h"

namespace {

// The list has other values for it by now.
bool WasChanged(const TMadePath& before, const TMadePath& now)
{
    const bool isSameRow = now.settings().ToolNumber >= 0 && before.settings().ToolNumber == now.settings().ToolNumber && before.tool.WSt == now.tool.WSt;
    return isSameRow && (!IsSameCutter(before.tool, now.tool) || (before.tool.FEt != now.tool.FEt && before.hasToolOfList() && now.hasToolOfList()));
}

// How much farther it goes beyond its contours, to each side.
std::array<double, 4> GrowthOf(const TMadePath& before, const TMadePath& now)
{
    const auto reach = [](const TMadePath& path) {
        const auto whole = BoxAround(path.contoursBeside());
        return std::array{whole.left - path.box.min.x, whole.bottom - path.box.min.y, path.box.max.x - whole.right, path.box.max.y - whole.top};
    };
    const auto then = reach(before);
    auto growth = reach(now);
    for (size_t side = 0; side < growth.size(); side++) growth[side] -= then[side];
    return growth;
}

float RadiusOf(TToolRecord tool) { return CuttingWidthAtDepth(tool); }

// It reaches as far as before, but for what a changed cutter is thicker; a lead-in may stand out on one side.
bool ReachesAsFar(const TMadePath& before, const TMadePath& now)
{
    constexpr double mostRadii = 5;           // of loops
    const double thicker = std::max<double>(std::abs(RadiusOf(before.tool) - RadiusOf(now.tool)), std::abs(before.tool.FrS - now.tool.FrS));
    return std::ranges::count_if(GrowthOf(before, now), [=](double growth) { return std::abs(growth) <= thicker * mostRadii + ContourSlack; }) >= 3;
}

// Nobody wants two sizes at one place with one tool and depth.
bool HasOtherHoleSize(const TMadePath& before, const TMadePath& now)
{
    const auto [least, most] = std::ranges::minmax(GrowthOf(before, now));
    return now.tool.PathKind == FamilyHoles && most - least < 2 * ContourSlack && std::abs(most) > ContourSlack;
}

bool RunsOnLines(const TPathSettings& path) { return path.Command == CommandAsDrawn || path.Command == CommandFollowLine; }

// Nothing of a part that is cut out by now would be left.
bool ClearsPartAway(const TMadePath& before, const TMadePath& now)
{
    return before.isMadeBy(CommandHatch) && before.tool.FEt >= now.tool.FEt && AreSomeAmong(now.parts(), before.contoursBeside());
}

// Whoever takes another command for the same parts doesn't want them cut out twice. What ran on their lines with the same cutter would have
// spoilt them; a bevel has its own.
bool CutsOutAnew(const TMadePath& before, const TMadePath& now)
{
    const auto first = before.settings(), second = now.settings();
    const auto isCutOutside = [](const TMadePath& path) { return path.cutsOut() || path.isMadeBy(CommandCutOutside); };
    if (ClearsPartAway(before, now)) return true;
    if (RunsOnLines(first)) return IsSameCutter(before.tool, now.tool) && (now.made.Kind == OperationContourMilling || isCutOutside(now));
    const auto isCutInside = [](const TMadePath& path) {
        return path.isMadeBy(CommandCutInside) || (path.cutsAlongThem() && path.settings().MachiningSide == SideRecessed);
    };
    const bool isSameSide = (isCutOutside(before) && isCutOutside(now)) || (isCutInside(before) && isCutInside(now));
    return first.Command != second.Command && isSameSide && first.Allowance <= second.Allowance;
}

// It clears what a thinner one has cleared before, or goes less deep, and finds nothing left. Pointed ones and ball noses may finish corners
// and floor.
bool ClearsNothingMore(const TMadePath& before, const TMadePath& now)
{
    const auto first = before.settings(), second = now.settings();
    const bool clearBoth = first.ClearingMethod != ClearingNone && second.ClearingMethod != ClearingNone;
    const bool isSameArea = first.MachiningSide == second.MachiningSide && first.Allowance <= second.Allowance;
    const bool isFlat = now.tool.FWi == 0 && now.tool.FrK == 0;
    const bool isLost = now.tool.FEt < before.tool.FEt || (isFlat && RadiusOf(before.tool) < RadiusOf(now.tool));
    return now.made.Kind == OperationContourMilling && clearBoth && isSameArea && isLost;
}

// Nobody wants both along the same contours, but for the edges that a pointed cutter breaks.
bool AreLineAndPocket(const TMadePath& before, const TMadePath& now, std::span<const TMadePath> all)
{
    const bool isLine = RunsOnLines(now.settings());
    if (isLine == RunsOnLines(before.settings())) return false;
    const auto &line = isLine ? now : before, &pocket = isLine ? before : now;
    const bool breaksEdges = line.tool.FWi > 0 && (isLine || !IsSameCutter(line.tool, pocket.tool));          // of a pocket that is as it should be
    return (pocket.clearsPocket() || pocket.isMadeBy(CommandPocket)) && (!breaksEdges || GoesThroughPart(pocket, all));
}

// It would clear new islands away.
bool IsOlderPocket(const TMadePath& before, const TMadePath& now)
{
    if (!before.clearsPocket() || !now.clearsPocket()) return false;
    const auto left = Without(before.contoursBeside(), before.missing), added = Without(now.contours, left);
    const bool isChanged = !before.missing.empty() || before.hasOldPasses() || TPartsWithin(left).goRoundSomeOf(added);
    return !left.empty() && AreAllAmong(left, now.contours) && isChanged;
}

bool RunsOnSameLine(const TPathSettings& a, const TPathSettings& b)           // another cutter finds nothing left there, so it was taken in place of the first
{
    constexpr int ofContours = 0;
    if (a.Command != b.Command || a.Command != ofContours) return a.Command == b.Command && a.Command == CommandAsDrawn;
    return a.MachiningSide == b.MachiningSide && a.ClearingMethod == ClearingNone && b.ClearingMethod == ClearingNone && a.Allowance <= b.Allowance;
}

// They were made smaller since.
bool GetsIntoNone(const TMadePath& before, const TMadePath& now)
{
    const double width = 2 * RadiusOf(before.tool);
    const bool areOpenings = before.settings().MachiningSide == SideRecessed && now.settings().MachiningSide == SideRecessed;
    return areOpenings && before.lacksAll() && std::ranges::all_of(now.contours, [=](const TKnownContour& opening) {
        return std::min(opening.right - opening.left, opening.top - opening.bottom) < width - ContourSlack;
    });
}

// The same settings, for changed contours or a changed tool. Where both are as they were, the settings were corrected; but roughing leaves an
// allowance, and the wall of a pocket may get a round of its own.
bool IsSecondTry(const TMadePath& before, const TVectorArray& layer, const TMadePath& now)
{
    const auto first = before.settings(), second = now.settings();
    const bool hadOwnTool = first.ToolNumber < 0;             // it was changed for this path alone
    const bool hasOtherTool = WasChanged(before, now) || (hadOwnTool && !before.missing.empty()), isAsItWas = !hasOtherTool && before.missing.empty();
    const bool levelBoth = first.Command == CommandClearPlate && second.Command == CommandClearPlate && ReachesAsFar(before, now);
    if (first.Command == CommandEdges && second.Command == CommandEdges) return true;        // it has one form and size
    if (!hasOtherTool && !IsSameCutter(before.tool, now.tool))
        return levelBoth || RunsOnSameLine(first, second) || ClearsNothingMore(before, now) || GetsIntoNone(before, now);
    const bool keepsDepth = hadOwnTool && now.cutsPartsOut() && now.tool.FEt < before.tool.FEt;            // now it gets that one, too
    if (!hasOtherTool && !keepsDepth && before.tool.FEt != now.tool.FEt) return false;
    if (now.made.Kind == OperationContourMilling) {
        const bool clearedThen = first.ClearingMethod != ClearingNone, clearsNow = second.ClearingMethod != ClearingNone;
        const bool isSameSide = first.MachiningSide == second.MachiningSide, isNewOpening = !before.missing.empty() && second.MachiningSide == SideRecessed;
        const bool isAlike = isSameSide && (clearedThen == clearsNow || isNewOpening);          // its size tells whether it is cleared
        const bool finishesPocket = isSameSide && first.MachiningSide == SideRecessed && clearedThen && !clearsNow;
        return first.Allowance <= second.Allowance && (isAlike || (isAsItWas && !finishesPocket));
    }
    if (first.Command != second.Command && first.Command != 0) return false;
    if (now.tool.PathKind == FamilyLines) return first.MachiningSide == second.MachiningSide;        // rows of an area
    if (!isAsItWas) return ReachesAsFar(before, now) || (!hasOtherTool && HasOtherHoleSize(before, now));
    const auto path = std::span(layer).subspan(before.first, before.last - before.first);
    return first.Command == CommandPocket || RunsOnSameLine(first, second) || IsPartOf(path, PathMadeBy(now.made)) || HasOtherHoleSize(before, now);
}

// All that it was made from, or what that has become, is milled now or has got its path since. Of parts that are alike, each new one stands
// for one old one, which it takes.
using TTaken = std::set<std::pair<const TMadePath*, const TKnownContour*>>;
bool IsMilledAnew(const TMadePath& before, const TMadePath& now, const TKnownContours& drawn, const TKnownContours& pockets, TTaken& taken)
{
    bool some = false;
    TKnownLines milled(now.contours);
    for (const auto& then : before.contoursBeside()) {
        const bool wentAlong = then.places.size() < 2 && !before.missing.empty();       // a place beside its contour
        if (wentAlong || IsAmong(before.missing, then)) continue;
        const bool isMilled = milled.hold(then);
        if (!isMilled && !IsAmong(pockets, then)) return false;      // as which it has its own path by now
        some |= isMilled;
    }
    for (const auto& then : before.someMissing()) {
        bool isMilled = false, isLeft = false;
        for (const auto& contour : drawn) {
            if (!TMadePaths::became(before, then, contour)) continue;
            if (!IsAmong(now.contours, contour)) isLeft |= contour.madeInto == NoPath;
            else if (!HasSameForm(then, contour) || taken.insert({&now, &contour}).second) isMilled = true;
            if (isMilled) break;
        }
        if (isLeft && !isMilled) return false;
        some |= isMilled;
    }
    return some;
}

// Where all that it was made from is milled now, nobody wants both.
bool IsForSameWork(const TMadePath& before, const TVectorArray& layer, const TMadePath& now, std::span<const TMadePath> all)
{
    const bool isSuchAPath = before.made.Kind == now.made.Kind && before.tool.PathKind == now.tool.PathKind;
    if ((isSuchAPath && IsSecondTry(before, layer, now)) || CutsOutAnew(before, now) || AreLineAndPocket(before, now, all)) return true;
    const bool getsSameFloor = before.clearsPocket() && !before.hasToolOfList() && now.clearsPocket() && GoesThroughPart(now, all);
    if (isSuchAPath && getsSameFloor) return true;
    const auto isMoved = [&](const TKnownContour& then) {
        return std::ranges::any_of(now.contours, [&](const TKnownContour& contour) { return HasSameForm(then, contour); });
    };
    return IsCutOutOfPart(before, all) || (now.cutsOut() && IsOpeningOfPart(before, all) && std::ranges::all_of(before.someMissing(), isMoved));
}

// By later paths that are second tries at the same, one by one.
TKnownContours MilledSince(const TMadePath& before, std::span<const TMadePath> ofLayer, const TVectorArray& layer)
{
    return before.missing.empty() ? TKnownContours{} : ContoursOf(ofLayer, &TMadePath::milled, [&](const TMadePath& other) {
        return other.operation > before.operation && other.made.Kind == before.made.Kind && IsSecondTry(before, layer, other);
    });
}

TPathList MilledAnew(std::span<const TMadePath> ofLayer, std::span<const TMadePath> news, const TMadePaths& made, const TVectorArray& layer)
{
    const auto pockets = ContoursOf(made.paths, &TMadePath::milled, [](const TMadePath& path) { return path.isMadeBy(CommandPocket) || path.isSeat(); });
    const auto elsewhere = ContoursIn(LinesOfOtherLayers(CurrentLayer));
    const auto texts = ContoursIn(DrawingTexts.vectors(-1));
    const auto isText = [&](const TKnownContour& contour) { return IsAmong(texts, contour); };
    auto lines = made.drawn;                  // no hole has become the letter that lies there since its part was made larger
    std::erase_if(lines, isText);
    TPathList replaced;
    TTaken taken;
    for (const auto& path : ofLayer) {
        auto since = pockets;
        if (path.freesParts()) Add(since, Without(elsewhere, path.parts()));         // openings that were moved there get paths of their own
        Add(since, MilledSince(path, ofLayer, layer));
        const auto isReplacedBy = [&](const TMadePath& now) {
            if (IsOlderPocket(path, now) || AreSetAnew(path, now, WasChanged(path, now))) return true;
            const auto& drawn = path.freesParts() && std::ranges::none_of(now.contours, isText) ? lines : made.drawn;
            return IsForSameWork(path, layer, now, made.paths) && IsMilledAnew(path, now, drawn, since, taken);
        };
        if (std::ranges::any_of(news, isReplacedBy)) replaced.push_back(&path);
    }
    return replaced;
}

// With a part that is cut out anew goes what was milled as its opening, but isn't drawn any more.
void AddLostOpenings(TPathList& replaced, std::span<const TMadePath> ofLayer, std::span<const TMadePath> news, const TMadePaths& made)
{
    std::vector<TMadePath> cutAnew;
    for (const auto* path : replaced) cutAnew.push_back(*path);
    const auto isMilled = [&](const auto* contour) { return std::ranges::any_of(news, [&](const auto& now) { return IsAmong(now.contours, *contour); }); };
    for (const auto& path : ofLayer) {
        const bool isLost = path.lacksAll() && path.settings().DeleteOriginals != 'J' && !MayGoOutAsOld(path) && IsOpeningOfPart(path, cutAnew);
        if (isLost && std::ranges::count(replaced, &path) == 0 && std::ranges::all_of(made.successorsOf(path), isMilled)) replaced.push_back(&path);
    }
}

// Whoever roughs out anew finishes the part once more, too, and is told of that path until he has.
void KeepFinishingPaths(TPathList& replaced, float allowance)
{
    const auto hasSame = [=](const TMadePath* path) { return path->settings().Allowance == allowance; };
    if (std::ranges::any_of(replaced, hasSame)) std::erase_if(replaced, [=](const TMadePath* path) { return path->settings().Allowance < allowance; });
}

}  // namespace

TPathList ReplacedPaths(std::span<const TMadePath> ofLayer, std::span<const TMadePath> news, const TMadePaths& made, const TVectorArray& layer)
{
    auto replaced = MilledAnew(ofLayer, news, made, layer);
    AddLostOpenings(replaced, ofLayer, news, made);
    std::ranges::sort(replaced);
    KeepFinishingPaths(replaced, news[0].settings().Allowance);
    return replaced;
}
