#include "documents/parts_elsewhere.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <tuple>

#include "documents/contours_within.h"
#include "paths/contour_areas.h"
#include "paths/welding.h"
#include "services/drawing_state.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "vectorops/transform_selection.h"

// Whatever moves, turns or mirrors a closed contour keeps its turning sense. Else it was drawn anew, from another corner.
static bool KeepsSense(const TKnownContour& then, const TKnownContour& now)
{
    return (SignedArea(PolygonsOf(then.places)) > 0) == (SignedArea(PolygonsOf(now.places)) > 0);
}

std::vector<TPathMap> WaysBetween(const TKnownContour& then, const TKnownContour& now)
{
    if (!HasSameForm(then, now)) return {};
    auto ways = WaysSince(then.places, now.places);
    std::erase_if(ways, [](const TPathMap& way) { return !way.keepsSizes(); });
    const TPathMap move{.x = now.left - then.left, .y = now.bottom - then.bottom};
    if (IsCopyOf(then, now)) ways.insert(KeepsSense(then, now) ? ways.end() : ways.begin(), move);
    return ways;
}

std::optional<TPathMap> WayOfScaled(const TKnownContour& then, const TKnownContour& now)
{
    const double rounding = then.length * now.length * 0.001;
    const bool isAlike = std::abs(then.spread * now.length - now.spread * then.length) < rounding;
    const auto found = isAlike && !HasSameForm(then, now) ? FindMadePath(then.places, now.places) : std::nullopt;
    return found && !found->edited && found->since.keepsForms() ? std::optional(found->since) : std::nullopt;
}

// Squares and discs whose middle stays mostly are.
static bool IsDrawnAroundOthers(const TKnownContour& then, const TPathMap& scale)
{
    const double x = (then.left + then.right) / 2, y = (then.bottom + then.top) / 2;
    const bool staysInMiddle = std::hypot(scale.xx * x + scale.xy * y + scale.x - x, scale.yx * x + scale.yy * y + scale.y - y) < ContourSlack;
    return staysInMiddle && std::abs((then.right - then.left) - (then.top - then.bottom)) < ContourSlack;
}

bool MayBeDrawnAnew(const TKnownContour& then, const TPathMap& scale)
{
    const double factor = std::hypot(scale.xx, scale.yx), percent = 100 * factor;         // whoever scales mostly types a whole number
    if (WasScaledBy(factor)) return false;
    return IsDrawnAroundOthers(then, scale) || scale.mirrors() || std::abs(percent - std::round(percent)) > 0.01;
}

TKnownContours MovedBy(const TPathMap& way, const TKnownContours& contours)
{
    auto places = RecordsOf(contours);
    way.apply(places);
    return ContoursIn(places);
}

bool AreDrawn(const TKnownContours& contours, const TMadePaths& made)
{
    return std::ranges::all_of(contours, [&](const TKnownContour& contour) { return contour.places.size() < 2 || IsAmong(made.drawn, contour); });
}

namespace {

std::vector<TFinishedPart> FinishedParts(const TMadePaths& made)
{
    const auto milled = ContoursOf(made.paths, &TMadePath::contoursBeside);
    std::vector<TFinishedPart> parts;
    for (const auto& cut : made.paths)
        for (const auto& outline : cut.parts())
            parts.push_back({&cut, outline, IsAmong(cut.missing, outline), false, DrawnWithin(outline, milled), DrawnWithin(outline, made.drawn)});
    return parts;
}

TKnownContours OpeningsOf(const TFinishedPart& part)         // that were cut with it
{
    auto openings = part.cut->contoursBeside();
    std::erase_if(openings, [&](const TKnownContour& contour) { return !StaysWithin(part.outline, contour) || AreSame(part.outline, contour); });
    return openings;
}

// Scaled with what is in it.
std::vector<TPathMap> WaysWithScale(const TKnownContour& then, const TKnownContour& now)
{
    auto ways = WaysBetween(then, now);
    const auto scaled = ways.empty() ? WayOfScaled(then, now) : std::nullopt;
    if (scaled && !IsDrawnAroundOthers(then, *scaled)) ways.push_back(*scaled);
    return ways;
}

struct TSearch {
    const TMadePaths& made;
    const TKnownContours& shapes;
    TPartsElsewhere& found;

    bool isThere(const TKnownContour& contour, const TPathMap& way) const { return IsAmong(made.drawn, MovedBy(way, {contour}).front()); }

    // Others may have its form. What was milled in it tells, as drawings are gone with it, and so do those that went the same way.
    auto rankOf(const TFinishedPart& part, const TPathMap& way) const
    {
        constexpr size_t enough = 20;
        const auto countThere = [&](const TKnownContours& inner) {
            return std::ranges::count_if(std::span(inner).first(std::min(inner.size(), enough)), [&](const auto& contour) { return isThere(contour, way); });
        };
        const auto together = std::ranges::count_if(found.parts, [&](const TFinishedPart& other) { return isThere(other.outline, way); });
        return std::tuple{countThere(part.milled), way.keepsSizes(), part.isLookedFor(), countThere(part.drawn), together};
    }

    TPartElsewhere withTheLast(const TKnownContour& shape) const
    {
        if (found.gone.empty() || found.gone.back().how != TPartElsewhere::WasMoved) return {};
        const auto& way = found.gone.back().way;
        const auto part = std::ranges::find_if(found.parts, [&](const TFinishedPart& other) {
            return other.isLookedFor() && AreSame(MovedBy(way, {other.outline}).front(), shape);
        });
        return part == found.parts.end() ? TPartElsewhere{} : TPartElsewhere{&*part, way, TPartElsewhere::WasMoved, shape};
    }

    TPartElsewhere elsewhere(const TKnownContour& shape) const
    {
        auto best = withTheLast(shape);
        if (best.part) return best;
        decltype(rankOf(found.parts[0], {})) most;
        for (auto& part : found.parts)
            for (const auto& way : part.isLookedFor() ? WaysWithScale(part.outline, shape) : WaysBetween(part.outline, shape)) {
                const auto rank = rankOf(part, way);
                const bool holdsNothing = std::get<0>(rank) + std::get<3>(rank) == 0;
                const bool isOpening = !part.isLookedFor() && holdsNothing && LiesWithinSome(shapes, shape);         // of that size
                if (isOpening || (best.part && rank <= most)) continue;
                most = rank;
                best = {&part, way, part.isLookedFor() ? TPartElsewhere::WasMoved : TPartElsewhere::WasCopied, shape};
            }
        return best;
    }

    // A part of regular form is there as before: only its openings tell. Its outline begins elsewhere after "Set start point", too, or drawn anew.
    TPartElsewhere onSpot(TFinishedPart& part, const TKnownContour& shape) const
    {
        const auto& outline = part.outline;
        const double x = (outline.left + outline.right) / 2, y = (outline.bottom + outline.top) / 2;
        constexpr TPathMap turns[] = {{-1, 0, 0, 1}, {1, 0, 0, -1}, {-1, 0, 0, -1}, {0, -1, 1, 0}, {0, 1, -1, 0}};             // around its middle
        const auto openings = OpeningsOf(part);
        const auto gone = std::ranges::count_if(openings, [&](const TKnownContour& contour) { return IsAmong(part.cut->missing, contour); });
        if (gone == 0) return {};
        auto ways = WaysBetween(outline, shape);
        for (const auto& t : turns) ways.push_back({t.xx, t.xy, t.yx, t.yy, x - t.xx * x - t.xy * y, y - t.yx * x - t.yy * y});
        for (const auto& way : ways) {
            const bool isTurned = std::hypot(way.xx - 1, way.yy - 1) > 0.001;
            if (isTurned && AreDrawn(MovedBy(way, openings), made)) return {&part, way, TPartElsewhere::TurnedOnSpot, shape, gone > 1};
        }
        return {};
    }
};

}  // namespace

TPartsElsewhere FindPartsElsewhere(const TMadePaths& made)
{
    TPartsElsewhere found{FinishedParts(made), {}};
    if (found.parts.empty()) return found;
    auto shapes = ContoursIn(SelectionActive ? ReadVectorFile(SelectionFile) : LinesOfLayer(CurrentLayer));
    const auto cutOut = ContoursOf(made.paths, &TMadePath::contoursBeside, [](const TMadePath& path) { return path.freesParts(); });
    auto finished = shapes;
    const auto isFinished = [&](const TKnownContour& shape) { return IsAmong(cutOut, shape); };
    std::erase_if(finished, std::not_fn(isFinished)), std::erase_if(shapes, isFinished);
    const TSearch search{made, shapes, found};
    for (const auto& shape : shapes) {
        auto gone = search.elsewhere(shape);
        if (!gone.part) continue;
        const auto openings = OpeningsOf(*gone.part);
        gone.isSure = !openings.empty() && AreDrawn(MovedBy(gone.way, openings), made);
        for (auto& part : found.parts) part.isElsewhere |= AreSame(part.outline, gone.part->outline);           // it may have been cut twice
        found.gone.push_back(gone);
    }
    for (auto& part : found.parts)
        for (const auto& shape : SameAs(part.outline, finished))
            if (const auto turned = search.onSpot(part, shape); turned.part) found.gone.push_back(turned);
    return found;
}
