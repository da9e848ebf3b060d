#include "tools/tool_choice.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <vector>

#include "services/parameter_store.h"
#include "store/plane_geometry.h"
#include "store/tool_table.h"
#include "tools/tool_list.h"

std::vector<int> CuttersInPlaceOf(const TToolTable& tools, int row)
{
    const auto typed = TypedCutters(tools);
    const bool isTyped = std::ranges::count(typed, row) > 0;
    std::vector<int> rows;
    for (int other = 0; other < OwnToolCount; other++)
        if (CutsOut(tools[other]) && tools[other].FEt >= tools[row].FEt && (!isTyped || std::ranges::count(typed, other) > 0)) rows.push_back(other);
    return rows;
}

static int FirstCutter(const TToolTable& tools)            // -1: none
{
    for (const auto& rows : {TypedCutters(tools), ChangedCutters(tools)})
        if (!rows.empty()) return rows.front();
    int first = -1;                            // common ones are numbered as they are proposed, whichever row they came into
    for (int row = 0; row < OwnToolCount; row++)
        if (CutsOut(tools[row]) && (first < 0 || tools[row].WSt < tools[first].WSt)) first = row;
    return first;
}

int OwnToolInPlaceOf(const TToolTable& tools, int row)
{
    const auto changed = ChangedCutters(tools);
    if (!CutsOut(tools[row]) || std::ranges::count(changed, row) > 0) return row;
    const int first = FirstCutter(tools);
    if (!changed.empty()) return first;
    const auto isUntouched = [&](int r) { return IsAsItCame(tools, r) && tools[r].FEt == tools[first].FEt; };
    return isUntouched(first) && isUntouched(row) ? first : row;
}

static float WidthOf(TToolRecord tool) { return 2 * CuttingWidthAtDepth(tool); }

int ToolToCutOut(const TToolTable& tools, int preferred, float room)
{
    const auto widthOf = [&](int row) { return WidthOf(tools[row]); };
    const bool isOnlyOffered = IsUnset(ReadToolRecord(preferred));
    int row = CutsOut(tools[preferred]) && !isOnlyOffered ? preferred : FirstCutter(tools);
    if (row < 0) return preferred;
    if (widthOf(row) <= room) return row;
    for (const int other : CuttersInPlaceOf(tools, row))
        if (widthOf(other) <= room && (widthOf(row) > room || widthOf(other) > widthOf(row))) row = other;
    return row;
}

int BestTool(const TToolTable& tools, int preferred, const std::function<int(int row)>& quality)
{
    constexpr int own = 1000;
    const auto typed = TypedTools(tools);
    int best = -1, most = 0;
    for (int row = 0; row < OwnToolCount; row++) {
        const int good = CheckTool(tools[row]) == 0 ? quality(row) : 0;
        const int value = good == 0 ? 0 : 2 * good + (row == preferred) + (std::ranges::count(typed, row) > 0 ? own : 0);
        if (value > most) most = value, best = row;
    }
    return best;
}

int ToolForHole(const TToolTable& tools, int preferred, float diameter)
{
    constexpr float sameWidth = 0.02f;
    const auto isAsWide = [&](int row) { return std::abs(WidthOf(tools[row]) - diameter) <= sameWidth; };
    const int drill = BestTool(tools, preferred, [&](int row) { return UseOf(tools[row]) == ToolForDrilling && isAsWide(row); });
    return drill >= 0 ? drill : ToolToCutOut(tools, preferred, diameter);
}

int ToolForDrillPoints(const TToolTable& tools, int preferred, float diameter)
{
    const auto isDrill = [&](int row) { return UseOf(tools[row]) == ToolForDrilling && CheckTool(tools[row]) == 0; };
    const auto typed = TypedTools(tools);
    const int fitting = ToolForHole(tools, preferred, diameter);
    const auto own = isDrill(fitting) ? typed.end() : std::ranges::find_if(typed, isDrill);
    return own == typed.end() ? fitting : *own;
}

int ToolForSink(const TToolTable& tools, int preferred, float halfAngle, float diameter)
{
    const int sinker = BestTool(tools, preferred, [&](int row) {
        const auto& tool = tools[row];
        if (CutsOut(tool)) return int(WidthOf(tool) <= diameter);
        return tool.FWi > 0 && tool.FWi <= halfAngle && 2 * tool.FrS <= diameter ? tool.FWi == halfAngle ? 2 : 1 : 0;
    });
    return sinker >= 0 ? sinker : preferred;
}

int ToolForThread(const TToolTable& tools, int preferred, float coreDiameter)
{
    const int mill = BestTool(tools, preferred, [&](int row) { return UseOf(tools[row]) == ToolForThreads && WidthOf(tools[row]) < coreDiameter; });
    return mill >= 0 ? mill : ToolToCutOut(tools, preferred, coreDiameter);
}

bool IsForPartsAlone(const TToolTable& tools, const TToolRecord& tool)
{
    const auto typed = TypedTools(tools);
    const auto engraves = [&](int row) { return UseOf(tools[row]) == ToolForLines; };
    const auto goesDeeper = [&](int row) { return CutsOut(tools[row]) && tools[row].FEt > tool.FEt; };
    const bool goesThrough = UseOf(tool) == ToolForParts && tool.FEt >= WidthOf(tool);
    return goesThrough && std::ranges::any_of(typed, engraves) && std::ranges::none_of(typed, goesDeeper);
}

int OwnToolForReliefs(int chosen)
{
    constexpr float usualBall = 1;
    const auto tools = GetParam(ToolTableBlock);
    auto rows = TypedTools(tools);
    std::erase_if(rows, [&](int row) { return tools[row].FrK == 0 || CheckTool(tools[row], NeedsEverything & ~NeedsDepth) != 0; });
    if (rows.empty()) rows = TypedCutters(tools);
    if (chosen >= 0 || rows.empty()) return ToolForReliefs(chosen);
    return *std::ranges::min_element(rows, {}, [&](int row) { return std::abs(tools[row].FrS + tools[row].FrK - usualBall); });
}
