#include "tools/required_tools.h"

#include <algorithm>

#include "services/number_format.h"
#include "services/program_texts.h"
#include "store/plane_geometry.h"
#include "store/tool_table.h"
#include "tools/tool_dialog.h"
#include "tools/tool_list.h"

// It comes into the layer's row.
static bool ChooseForLayer(std::string_view title, TToolTable& tools, int row, int layer)
{
    const auto typed = TypedTools(tools);
    if (!ChooseTool(title, tools, row, ToolPagePlain)) return false;
    if (row != layer) {
        const auto former = tools[layer], own = ReadToolRecord(row);
        const bool wasOffered = IsUnset(own) && LayerIsUsed(row);
        PutIntoRow(tools, layer, tools[row]);
        if (wasOffered) tools[row] = own;
        const auto isSame = [&](const TToolRecord& tool) { return tool.WSt == former.WSt && !IsOtherToolOfStation(tool, former); };
        const bool isLost = std::ranges::count(typed, layer) > 0 && std::ranges::none_of(tools, isSame);
        const int free = row < LayerToolCount && !LayerIsUsed(row) ? row : isLost || wasOffered ? FreeToolRow(tools) : -1;
        if (free >= 0) PutIntoRow(tools, free, former);
    }
    StoreOfferedTools(tools, row, layer, EnteredForJob);
    return true;
}

bool ChooseToolOfLayer(std::string_view title, int layer, TToolUse wanted, float room)
{
    const auto tools = OfferedTools();
    const auto typed = TypedTools(*tools);
    const auto value = [&](int row) {
        const auto& tool = (*tools)[row];
        return tool.WSt == 0 ? 0 : wanted != ToolAsProposed && UseOf(tool) != wanted ? 1 : std::ranges::count(typed, row) > 0 ? 3 : 2;
    };
    int row = layer;
    for (int other = 0; other < ToolCount; other++)
        if (value(other) > value(row)) row = other;
    if (wanted == ToolForParts) row = ToolToCutOut(*tools, row, room);
    if (wanted == ToolForDrilling) row = ToolForDrillPoints(*tools, row, room);
    return ChooseForLayer(title, *tools, row, layer);
}

bool ChooseToolForHoles(std::string_view title, int layer, float diameter)
{
    const auto tools = OfferedTools();
    const int row = ToolForHole(*tools, layer, diameter), free = FreeToolRow(*tools);
    auto drill = (*tools)[row];               // as deep as the cutter that is too thick, and no faster
    if (UseOf(drill) != ToolForParts || 2 * CuttingWidthAtDepth(drill) <= diameter || free < 0) return ChooseForLayer(title, *tools, row, layer);
    drill.FrText = "Drill D" + RealToText(0, 3, diameter);
    drill.FrS = drill.SnR = diameter / 2;
    drill.WSt = FreeStation(*tools);
    drill.ToolColor = (*tools)[free].ToolColor;
    (*tools)[free] = drill;
    return ChooseForLayer(title, *tools, free, layer);
}

bool RequireTool(int number, int needs, TToolUse use, float room)
{
    constexpr int nothingThere = NeedsDepth | NeedsTip | NeedsStation;         // needs no telling
    const bool isListed = number >= 0 && number < ToolCount;
    const auto tool = ReadToolRecord(number);
    if ((!isListed || CheckTool(tool, nothingThere) != nothingThere) && ValidateTool(tool, needs)) return true;
    return isListed && ChooseToolOfLayer(GetProgramText(540), number, use, room) && ValidateTool(ReadToolRecord(number), needs);
}
