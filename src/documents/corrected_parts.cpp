#include "documents/corrected_parts.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "documents/known_paths.h"
#include "paths/contours.h"
#include "screen/menus.h"
#include "services/current_command.h"
#include "services/program_texts.h"
#include "store/elements.h"
#include "tools/path_file_tools.h"
#include "ui/widgets/choice_box.h"

namespace {

bool HaveOnePlace(const TKnownContour& a, const TKnownContour& b)
{
    constexpr double most = 0.5;
    const auto areaOf = [](double width, double height) { return std::max(width, 0.0) * std::max(height, 0.0); };
    const double shared = areaOf(std::min(a.right, b.right) - std::max(a.left, b.left), std::min(a.top, b.top) - std::max(a.bottom, b.bottom));
    return shared > most * (areaOf(a.right - a.left, a.top - a.bottom) + areaOf(b.right - b.left, b.top - b.bottom) - shared);
}

// It may have another size by now, or the old one was moved in the plate.
bool TakesPlaceOf(const TKnownContour& part, const TKnownContour& shape)
{
    return (HaveOnePlace(part, shape) || (HasSameForm(part, shape) && LiesInPlaceOf(part, shape))) && RoundOf(shape.places);
}

// Most of what lay in the old one, or little else. Names and scales come in a file of their own, with the outline of their front panel.
bool BringsAgain(const TKnownContour& part, const TKnownContours& there, const TKnownContour& shape, const TKnownContours& drawn)
{
    constexpr size_t enough = 100;
    auto before = DrawnWithin(part, there), now = before.empty() ? before : DrawnWithin(shape, drawn);
    if (before.size() > now.size()) std::swap(before, now);
    before.resize(std::min(before.size(), enough));
    const auto again = std::ranges::count_if(before, [&](const TKnownContour& contour) {
        return std::ranges::any_of(now, [&](const TKnownContour& other) { return HasSameForm(contour, other) || HaveOnePlace(contour, other); });
    });
    return again > 0 && 2 * again >= std::ssize(before);
}

bool IsOtherPanel(const TKnownContour& part, const TKnownContours& there, const TKnownContour& shape, const TKnownContours& drawn)
{
    const bool crosses = !AreSame(part, shape) && !LiesWithin(part, shape) && !LiesWithin(shape, part);
    const auto contents = crosses ? DrawnWithin(shape, drawn) : TKnownContours{};
    return !contents.empty() && contents.size() + 1 == drawn.size() && !DrawnWithin(part, there).empty();
}

// With what is in it, or some of that.
bool IsCopiedTo(const TKnownContour& part, const TKnownContour& copy, const TKnownContours& there)
{
    const auto contents = DrawnWithin(copy, there);
    return IsCopyOf(part, copy) && !contents.empty() && std::ranges::all_of(contents, [&](const TKnownContour& contour) {
        return IsAmong(there, Moved(contour, part.left - copy.left, part.bottom - copy.bottom));
    });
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

}  // namespace

std::optional<TPartsDrawnAnew> PartsDrawnAnew(const TVectorArray& added)
{
    constexpr int isThere = 3758, replace = 3603, append = 2083, cancel = 609;
    const auto drawn = ContoursIn(added);
    TKnownLines lines(drawn);
    const TMadePaths made;
    const auto finished = ContoursOf(made.paths, &TMadePath::parts, [](const TMadePath& path) { return path.missing.empty(); });
    auto parts = Outermost(made.drawn);
    std::erase_if(parts, [&](const TKnownContour& part) { return IsAmong(finished, part); });
    Add(parts, finished);
    const auto shapeFor = [&](const TKnownContour& part) {
        const auto first = std::ranges::lower_bound(drawn, 2 * part.left - part.right, {}, &TKnownContour::left);
        const auto last = std::ranges::upper_bound(drawn, part.right, {}, &TKnownContour::left);
        const auto found = std::find_if(first, last, [&](const TKnownContour& shape) { return TakesPlaceOf(part, shape); });
        return found == last ? drawn.end() : found;
    };
    const auto bringsAgain = [&](const TKnownContour& part) { return BringsAgain(part, made.drawn, *shapeFor(part), drawn); };
    const auto others = std::ranges::partition(parts, [&](const TKnownContour& part) {
        const auto shape = shapeFor(part);
        if (shape == drawn.end()) return IsAmong(finished, part) && lines.hold(part);
        return !LiesWithin(part, *shape) || bringsAgain(part);             // else it is a border, or a field
    });
    TPartsDrawnAnew anew{{parts.begin(), others.begin()}};
    if (std::ranges::none_of(anew.old, [&](const TKnownContour& part) {
        return IsAmong(finished, part) || bringsAgain(part) || IsOtherPanel(part, made.drawn, *shapeFor(part), drawn);
    })) return TPartsDrawnAnew{};
    const int answer = ShowChoiceBox(MenuTextOfCommand(CurrentCommand), GetProgramText(isThere),
                                     {{GetProgramText(replace), "OK"}, {GetProgramText(append)}, {GetProgramText(cancel), "Abbruch"}});
    if (answer != 1) return answer == 2 ? std::optional(TPartsDrawnAnew{}) : std::nullopt;
    for (const auto& copy : others) {
        const auto part = std::find_if(parts.begin(), others.begin(), [&](const TKnownContour& old) { return IsCopiedTo(old, copy, made.drawn); });
        if (part == others.begin() || shapeFor(*part) == drawn.end()) continue;
        anew.old.push_back(copy);
        anew.copies.push_back({*shapeFor(*part), float(copy.left - part->left), float(copy.bottom - part->bottom)});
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
