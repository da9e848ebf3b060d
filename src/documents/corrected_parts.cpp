#include "documents/corrected_parts.h"

#include <algorithm>

#include "documents/known_paths.h"
#include "paths/contours.h"
#include "screen/menus.h"
#include "services/current_command.h"
#include "services/program_texts.h"
#include "store/elements.h"
#include "tools/path_file_tools.h"
#include "ui/widgets/choice_box.h"

// It may have another size by now, or the old one was moved into the plate.
static bool TakesPlaceOf(const TKnownContour& part, const TKnownContour& drawn)
{
    constexpr double most = 0.65;
    const auto areaOf = [](double width, double height) { return std::max(width, 0.0) * std::max(height, 0.0); };
    const double shared = areaOf(std::min(part.right, drawn.right) - std::max(part.left, drawn.left),
                                 std::min(part.top, drawn.top) - std::max(part.bottom, drawn.bottom));
    const double both = areaOf(part.right - part.left, part.top - part.bottom) + areaOf(drawn.right - drawn.left, drawn.top - drawn.bottom);
    return RoundOf(drawn.places) && shared > most * (both - shared);
}

std::optional<TKnownContours> PartsDrawnAnew(const TVectorArray& added)
{
    constexpr int isThere = 3758, replace = 3603, append = 2083, cancel = 609;
    const auto drawn = ContoursIn(added);
    TKnownLines lines(drawn);
    const auto paths = TMadePaths().paths;
    auto parts = ContoursOf(paths, &TMadePath::parts, [](const TMadePath& path) { return path.missing.empty(); });
    std::erase_if(parts, [&](const TKnownContour& part) {
        return !lines.hold(part) && std::ranges::none_of(drawn, [&](const TKnownContour& shape) { return TakesPlaceOf(part, shape); });
    });
    const int answer = parts.empty() ? 2 : ShowChoiceBox(MenuTextOfCommand(CurrentCommand), GetProgramText(isThere),
                                                         {{GetProgramText(replace), "OK"}, {GetProgramText(append)}, {GetProgramText(cancel), "Abbruch"}});
    if (answer == 1) return parts;
    return answer == 2 ? std::optional(TKnownContours{}) : std::nullopt;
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

TVectorArray WithoutDrawnIn(const TKnownContours& parts, const TVectorArray& layer)
{
    TVectorArray rest;
    size_t next = 0;
    for (const auto& lines : StretchesWithoutTool(layer))
        for (const auto& [first, last] : ElementsOf({layer.begin() + lines.first, layer.begin() + lines.last})) {
            const auto start = layer.begin() + lines.first + first, end = layer.begin() + lines.first + last;
            if (!AreDrawnIn(parts, {start, end})) continue;
            rest.insert(rest.end(), layer.begin() + next, start);
            next = lines.first + last;
        }
    rest.insert(rest.end(), layer.begin() + next, layer.end());
    return rest;
}
