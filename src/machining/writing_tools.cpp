#include "machining/writing_tools.h"

#include <algorithm>
#include <functional>

#include "documents/followed_lines.h"
#include "documents/texts_in_parts.h"
#include "machining/milling_settings.h"
#include "machining/other_contours.h"
#include "paths/contours.h"
#include "services/parameter_store.h"
#include "store/drawing_texts.h"
#include "store/extents.h"
#include "store/plane_geometry.h"
#include "store/tool_table.h"
#include "tools/tool_choice.h"
#include "tools/tool_list.h"
#include "vectorops/layout_files.h"

bool FitsIntoLetters(TToolRecord tool, const TVectorArray& letters, double room)
{
    return StrokeWidth(letters) >= room * 2 * CuttingWidthAtDepth(tool);
}

bool MayBePartsOfBoard(const TVectorArray& letters, const TToolRecord& tool, double wide)
{
    return CheckTool(tool) == 0 && UseOf(tool) == ToolForParts && FitsIntoLetters(tool, letters, wide) && !LieInOutline(letters);
}

int16_t ToolToEngrave(int16_t proposed, bool fits, float part, bool clears)
{
    const bool goesThrough = part > 0 && ReadToolRecord(proposed).FEt >= part;
    return fits && !goesThrough ? proposed : ToolToFollow(proposed, clears);
}

int16_t CutterToEngrave(int16_t proposed, const TVectorArray& letters)
{
    const auto tools = GetParam(ToolTableBlock);
    const auto fits = [&](int row) { return FitsIntoLetters(tools[size_t(row)], letters); };
    auto rows = TypedCutters(tools);
    if (rows.empty() || fits(proposed)) return proposed;
    std::ranges::sort(rows, std::greater(), [&](int row) { return +tools[size_t(row)].FrS; });
    const auto widest = std::ranges::find_if(rows, fits);
    return int16_t(widest == rows.end() ? rows.back() : *widest);
}

bool WritesClearly(TToolRecord tool, const TVectorArray& letters)
{
    constexpr float boldest = 1 / 6.0f;       // stroke, of a letter's height
    float height = 0;
    for (const auto& letter : SplitContours(letters)) {
        const auto size = VectorArrayExtents(letter);
        height = std::max({height, WidthOf(size), HeightOf(size)});
    }
    const bool areOutlines = std::ranges::all_of(SplitContours(letters), [](const auto& letter) { return RoundOf(letter).has_value(); });
    const bool isThin = 2 * CuttingWidthAtDepth(tool) <= boldest * height && (!areOutlines || FitsIntoLetters(tool, letters, 2));
    return UseOf(tool) == ToolForLines || (isThin && !IsForPartsAlone(GetParam(ToolTableBlock), tool));
}

bool FollowsClearly(const TToolRecord& tool, const TVectorArray& lines) { return !IsTooThick(tool, lines) && (!AreTexts(lines) || WritesClearly(tool, lines)); }

int16_t OwnToolToWrite(int16_t pointed, const TVectorArray& lines, float part)
{
    const auto tools = GetParam(ToolTableBlock);
    const auto typed = TypedTools(tools);
    const auto writes = [&](int row) {
        const auto& tool = tools[row];
        const bool goesThrough = part > 0 && tool.FEt >= part;
        return CheckTool(tool) == 0 && !goesThrough && WritesClearly(tool, lines) && !IsTooThick(tool, lines);
    };
    const auto own = std::ranges::count(typed, pointed) > 0 ? typed.end() : std::ranges::find_if(typed, writes);
    return own == typed.end() ? pointed : int16_t(*own);
}
