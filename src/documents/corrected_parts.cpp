#include "documents/corrected_parts.h"

#include <algorithm>

#include "documents/known_paths.h"
#include "screen/menus.h"
#include "services/current_command.h"
#include "services/program_texts.h"
#include "store/elements.h"
#include "tools/path_file_tools.h"
#include "ui/widgets/choice_box.h"

std::optional<TKnownContours> PartsDrawnAnew(const TVectorArray& added)
{
    constexpr int isThere = 3758, replace = 3603, append = 2083, cancel = 609;
    const auto drawn = ContoursIn(added);
    TKnownLines lines(drawn);
    const auto paths = TMadePaths().paths;
    auto parts = ContoursOf(paths, &TMadePath::parts, [](const TMadePath& path) { return path.missing.empty(); });
    std::erase_if(parts, [&](const TKnownContour& part) { return !lines.hold(part); });
    const int answer = parts.empty() ? 2 : ShowChoiceBox(MenuTextOfCommand(CurrentCommand), GetProgramText(isThere),
                                                         {{GetProgramText(replace), "OK"}, {GetProgramText(append)}, {GetProgramText(cancel), "Abbruch"}});
    if (answer == 1) return parts;
    return answer == 2 ? std::optional(TKnownContours{}) : std::nullopt;
}

TVectorArray WithoutDrawnIn(const TKnownContours& parts, const TVectorArray& layer)
{
    const auto isInPart = [&](const TKnownContour& contour) {
        return std::ranges::any_of(parts, [&](const TKnownContour& part) { return StaysWithin(part, contour); });
    };
    TVectorArray rest;
    size_t next = 0;
    for (const auto& lines : StretchesWithoutTool(layer))
        for (const auto& [first, last] : ElementsOf({layer.begin() + lines.first, layer.begin() + lines.last})) {
            const auto start = layer.begin() + lines.first + first, end = layer.begin() + lines.first + last;
            if (!std::ranges::all_of(ContoursIn({start, end}), isInPart)) continue;
            rest.insert(rest.end(), layer.begin() + next, start);
            next = lines.first + last;
        }
    rest.insert(rest.end(), layer.begin() + next, layer.end());
    return rest;
}
