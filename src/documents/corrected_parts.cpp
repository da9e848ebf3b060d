#include "documents/corrected_parts.h"

#include <algorithm>
#include <iterator>
#include <span>
#include <utility>

#include "documents/contours_within.h"
#include "documents/drawn_in_parts.h"
#include "documents/known_paths.h"
#include "documents/parts_elsewhere.h"
#include "documents/unmilled_lines.h"
#include "edit/contour_points.h"
#include "paths/contours.h"
#include "screen/menus.h"
#include "services/current_command.h"
#include "services/program_texts.h"
#include "store/elements.h"
#include "store/extents.h"
#include "tools/path_file_tools.h"
#include "ui/widgets/choice_box.h"

namespace {

bool HaveOnePlace(const TKnownContour& a, const TKnownContour& b)
{
    constexpr double most = 0.5;
    return SharedBox(a, b) > most;
}

// It may have another size by now, or the old one was moved in the plate.
bool TakesPlaceOf(const TKnownContour& part, const TKnownContour& shape)
{
    return (HaveOnePlace(part, shape) || (HasSameForm(part, shape) && LiesInPlaceOf(part, shape))) && IsClosed(shape);
}

// The old one was moved since, but not far enough.
bool LieAcross(const TKnownContour& part, const TKnownContour& shape)
{
    return BoxesMeet(part, shape, -ContourSlack) && !StaysWithin(part, shape) && !StaysWithin(shape, part);
}

bool Cross(const TKnownContour& a, const TKnownContour& b)
{
    const auto isInside = [](double share) { return share > 0 && share < 1; };
    const auto crossesB = [&](const TVectorRecord& from, const TVectorRecord& to) {
        return std::ranges::adjacent_find(b.places, [&](const TVectorRecord& start, const TVectorRecord& end) {
            const auto crossing = CrossingOf({from.x, from.y, to.x, to.y}, {start.x, start.y, end.x, end.y});
            return crossing && isInside(crossing->onFirst) && isInside(crossing->onSecond);
        }) != b.places.end();
    };
    return BoxesMeet(a, b, -ContourSlack) && std::ranges::adjacent_find(a.places, crossesB) != a.places.end();
}

TKnownContours Outermost(const TKnownContours& drawn)
{
    TKnownContours outlines;
    std::vector<const TKnownContour*> near;    // these reach as far as the next one
    for (const auto& contour : drawn) {
        std::erase_if(near, [&](const TKnownContour* outline) { return outline->right < contour.left; });
        if (std::ranges::any_of(near, [&](const TKnownContour* outline) { return LiesWithin(*outline, contour); })) continue;
        near.push_back(&contour);
        outlines.push_back(contour);
    }
    return outlines;
}

TKnownContours OpeningsOf(const TKnownContour& part, const TKnownContours& lines)
{
    auto openings = DrawnWithin(part, lines);
    const auto letters = DrawnInParts(openings, true).surely;
    std::erase_if(openings, [&](const TKnownContour& shape) { return !IsClosed(shape) || IsAmong(letters, shape); });
    return openings;
}
bool HasOpenings(const TKnownContour& part, const TKnownContours& lines) { return !OpeningsOf(part, lines).empty(); }

class TComparison {                           // of what is there with what is added
public:
    TComparison(const TVectorArray& added, const TVectorArray& letters, const TLayersWithMore& layers)
        : drawn(ContoursIn(JoinContours({added, letters}))), newLines(ContoursIn(added)), oldLines(ContoursIn(layers.withoutOtherTexts)),
          there(ContoursIn(layers.all)) {}

    TKnownContours parts() const
    {
        auto all = Without(Outermost(made.drawn), finished);
        Add(all, finished);
        return all;
    }
    const TKnownContour* newOutlineOf(const TKnownContour& part) const
    {
        const auto first = std::ranges::lower_bound(drawn, 2 * part.left - part.right, {}, &TKnownContour::left);
        const auto last = std::ranges::upper_bound(drawn, part.right, {}, &TKnownContour::left);
        const auto found = std::find_if(first, last, [&](const TKnownContour& shape) {
            return TakesPlaceOf(part, shape) || (LieAcross(part, shape) && bringsAgain(part, shape));
        });
        return found == last ? nullptr : &*found;
    }
    bool replaces(const TKnownContour& part)
    {
        const auto* outline = newOutlineOf(part);
        if (!outline) return IsAmong(finished, part) && lines.hold(part);
        return !LiesWithin(part, *outline) || bringsAgain(part, *outline);         // else it is a border, or a field
    }
    // What isn't milled yet may as well get more: names and scales come in a file of their own, with the outline of their front panel.
    bool corrects(const TKnownContour& part) const
    {
        if (IsAmong(finished, part)) return true;
        const auto& outline = *newOutlineOf(part);
        return bringsAgain(part, outline) || isOtherPanel(part, outline) || hasOtherOpenings(part, outline);
    }
    bool bringsMore(const TKnownContour& part) const       // and nothing anew: names for a plate that has its holes
    {
        const auto* outline = newOutlineOf(part);
        return outline && AreSame(part, *outline) && !bringsAgain(part, *outline) && !HasOpenings(*outline, newLines) && !liesOverOld(part, *outline);
    }
    bool crosses(std::span<const TKnownContour> old) const
    {
        return std::ranges::any_of(old, [&](const TKnownContour& a) {
            return IsAmong(there, a) && std::ranges::any_of(drawn, [&](const TKnownContour& b) { return Cross(a, b); });
        });
    }
    bool isOtherJob() const { return crosses(milled) || bringsOtherParts; }
    bool areEngraved(const TKnownContours& parts) const { return finished.empty() && AreAllAmong(parts, milled); }        // on a bought plate
    TPartsDrawnAnew otherJob() const          // all goes, but the sign that gets its next name
    {
        constexpr float limit = 1000000;
        TExtentsRecord box{{KindBoxMin, -limit, -limit}, {KindBoxMax, limit, limit}};
        const auto isAround = [&](const TKnownContour& sign) {
            return std::ranges::all_of(drawn, [&](const TKnownContour& shape) { return StaysWithin(sign, shape); }) && AreDrawnIn({sign}, RecordsOf(drawn));
        };
        const auto sign = Outermost(drawn).size() > 1 && !bringsOtherParts ? std::ranges::find_if(there, isAround) : there.end();
        const auto name = sign == there.end() ? TKnownContours{} : Without(DrawnWithin(*sign, there), OpeningsOf(*sign, there));
        TPartsDrawnAnew job{.isOtherJob = true};
        const auto goes = [&](const TMadePath& path) { return AreAllAmong(path.contoursBeside(), there); };
        if (!name.empty()) box = VectorArrayExtents(RecordsOf(name));
        else if (!finished.empty()) std::ranges::copy_if(made.paths, std::back_inserter(job.paths), goes);     // new engravings take the place of others
        job.old = ContoursIn(RectangleOutline({KindPoint, box.min.x, box.min.y}, {KindPoint, box.max.x, box.max.y}));
        return job;
    }
    std::optional<TPathMap> wayToCopy(const TKnownContour& part, const TKnownContour& copy) const      // with what is in it, or some of that
    {
        const auto& known = DrawnWithin(copy, oldLines).empty() ? made.drawn : oldLines;          // else it may have a name of its own
        const auto original = DrawnWithin(part, known), contents = DrawnWithin(copy, known);
        for (const auto& way : contents.empty() ? std::vector<TPathMap>{} : WaysBetween(part, copy))
            if (AreAllAmong(contents, MovedBy(way, original))) return way;
        return {};
    }

private:
    bool liesOnOther(const TKnownContour& part) const      // goes round it, or is a part of its own in it
    {
        return IsAmong(there, part) && std::ranges::any_of(drawn, [&](const TKnownContour& shape) {
            return LiesWithin(shape, part) ? !DrawnWithin(shape, {part}).empty() : LiesWithin(part, shape) && HasScrewHoles(shape, drawn);
        });
    }
    bool bringsAgain(const TKnownContour& part, const TKnownContour& outline) const        // most of what lay in it, or little else
    {
        constexpr size_t enough = 100;
        auto before = DrawnWithin(part, made.drawn), now = before.empty() ? before : DrawnWithin(outline, drawn);
        if (before.size() > now.size()) std::swap(before, now);
        before.resize(std::min(before.size(), enough));
        const auto again = std::ranges::count_if(before, [&](const TKnownContour& contour) {
            return std::ranges::any_of(now, [&](const TKnownContour& other) { return HasSameForm(contour, other) || HaveOnePlace(contour, other); });
        });
        return again > 0 && 2 * again >= std::ssize(before);
    }
    bool liesOverOld(const TKnownContour& part, const TKnownContour& outline) const        // as the next name does, but none in its border
    {
        const auto before = DrawnWithin(part, made.drawn), now = DrawnWithin(outline, drawn);
        const auto covers = [](const TKnownContour& a, const TKnownContour& b) { return BoxesMeet(a, b) && !LiesWithin(b, a); };
        return std::ranges::any_of(now, [&](const TKnownContour& a) { return std::ranges::any_of(before, [&](const auto& b) { return covers(a, b); }); });
    }
    bool isOtherPanel(const TKnownContour& part, const TKnownContour& outline) const       // across this one, and nothing else
    {
        const bool crosses = !AreSame(part, outline) && !LiesWithin(part, outline) && !LiesWithin(outline, part);
        const auto contents = crosses ? DrawnWithin(outline, drawn) : TKnownContours{};
        return !contents.empty() && contents.size() + 1 == drawn.size() && !DrawnWithin(part, made.drawn).empty();
    }
    bool hasOtherOpenings(const TKnownContour& part, const TKnownContour& outline) const
    {
        return AreSame(part, outline) && HasOpenings(outline, newLines) && HasOpenings(part, oldLines);
    }

    TKnownContours drawn, newLines, oldLines, there;
    TKnownLines lines{drawn};
    TMadePaths made;
    TKnownContours milled = ContoursOf(made.paths, &TMadePath::contoursBeside);
    TKnownContours finished = ContoursOf(made.paths, &TMadePath::parts, [](const TMadePath& path) { return path.missing.empty(); });
    bool bringsOtherParts = std::ranges::any_of(finished, [&](const TKnownContour& part) { return liesOnOther(part); });
};

}  // namespace

std::optional<TPartsDrawnAnew> PartsDrawnAnew(const TVectorArray& added, const TVectorArray& letters, const TLayersWithMore& layers)
{
    constexpr int isThere = 3758, replace = 3603, append = 2083, cancel = 609;
    TComparison comparison(added, letters, layers);
    auto parts = comparison.parts();
    const auto others = std::ranges::partition(parts, [&](const TKnownContour& part) { return comparison.replaces(part); });
    TPartsDrawnAnew anew{{parts.begin(), others.begin()}};
    const bool isCorrected = std::ranges::any_of(anew.old, [&](const TKnownContour& part) { return comparison.corrects(part); });
    if (!isCorrected && !comparison.isOtherJob()) return TPartsDrawnAnew{};
    const bool isMore = isCorrected && std::ranges::all_of(anew.old, [&](const TKnownContour& part) { return comparison.bringsMore(part); });
    const int answer = ShowChoiceBox(MenuTextOfCommand(CurrentCommand), GetProgramText(isThere),
                                     {{GetProgramText(replace), "OK"}, {GetProgramText(append)}, {GetProgramText(cancel), "Abbruch"}}, isMore ? 2 : 1);
    if (answer != 1) return answer == 2 ? std::optional(TPartsDrawnAnew{}) : std::nullopt;
    if (!isCorrected || comparison.areEngraved(parts) || comparison.crosses(others)) return comparison.otherJob();
    for (const auto& copy : others)
        for (const auto& part : std::span(parts.begin(), others.begin())) {
            const auto way = comparison.wayToCopy(part, copy);
            const auto* outline = way ? comparison.newOutlineOf(part) : nullptr;
            if (!outline) continue;
            anew.old.push_back(copy);
            anew.copies.push_back({*outline, *way});
            break;
        }
    return anew;
}

bool AreDrawnIn(const TKnownContours& parts, const TVectorArray& lines)
{
    const auto contours = ContoursIn(lines);
    return !contours.empty() && std::ranges::all_of(contours, [&](const TKnownContour& contour) {
        return std::ranges::any_of(parts, [&](const TKnownContour& part) {
            return StaysWithin(part, contour) && TPartsWithin({part}).goRound(contour.within);      // others may lie in its notches
        });
    });
}

TElements DivideByParts(const TVectorArray& layer, const TKnownContours& parts)
{
    TElements divided;
    size_t next = 0;
    for (const auto& lines : StretchesWithoutTool(layer))
        for (const auto& [first, last] : ElementsOf({layer.begin() + lines.first, layer.begin() + lines.last})) {
            const auto start = layer.begin() + lines.first + first, end = layer.begin() + lines.first + last;
            if (!AreDrawnIn(parts, {start, end})) continue;
            divided.known.insert(divided.known.end(), start, end);
            divided.others.insert(divided.others.end(), layer.begin() + next, start);
            next = lines.first + last;
        }
    divided.others.insert(divided.others.end(), layer.begin() + next, layer.end());
    return divided;
}
