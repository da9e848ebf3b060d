#include "machining/milling_settings.h"

#include <algorithm>
#include <functional>
#include <set>

#include "documents/followed_lines.h"
#include "documents/parts_around.h"
#include "documents/texts_in_parts.h"
#include "machining/milling_rows.h"
#include "paths/contour_paths.h"
#include "paths/welding.h"
#include "services/drawing_state.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/drawing_texts.h"
#include "store/layer_choice.h"
#include "store/plane_geometry.h"
#include "store/tool_table.h"
#include "tools/required_tools.h"
#include "tools/tool_choice.h"
#include "tools/tool_list.h"
#include "ui/widgets/parameter_dialog.h"

int16_t ProposedTool(int last, bool chosen)
{
    chosen |= last != TContourMillingParams{}.ToolNumber;
    const auto tools = GetParam(ToolTableBlock);
    const bool isLayers = !chosen && (CheckTool(tools[CurrentLayer]) == 0 || CheckTool(tools[last]) != 0);
    return int16_t(isLayers ? OwnToolInPlaceOf(tools, CurrentLayer) : std::max(last, 0));
}

TContourMillingParams ProposedMilling()
{
    auto params = GetParam(MillingBlock);
    params.ToolNumber = ProposedTool(params.ToolNumber, params.ToolIsChosen == 'J');
    params.TargetLayer = int16_t(LayerForNewPaths(params.TargetLayer));
    return params;
}

float RoomForCutter(const TVectorArray& contours, const TContourMillingParams& params)
{
    const auto tools = OfferedTools();
    const auto widthOf = [&](int row) { return 2 * CuttingWidthAtDepth((*tools)[row]); };
    const int preferred = ToolToCutOut(*tools, params.ToolNumber);
    std::set<float, std::greater<>> widths{widthOf(preferred)};
    for (const int row : CuttersInPlaceOf(*tools, preferred))
        if (widthOf(row) < widthOf(preferred)) widths.insert(widthOf(row));
    const float room = WidestThatFits(WeldedContours(contours), params, {widths.begin(), widths.end()});
    return room > 0 ? room : AnyRoom;
}

std::string WhatIsMilled(const std::vector<TParamDialogItem>& items, float part)
{
    constexpr int raised = 6100, recessed = 6102, deep = 6105, of = 6107;
    const float depth = ReadToolRecord(int(items.front().Value)).FEt;
    const bool clears = int(LineWith(2896, items).Value) != ClearingNone;
    const int made = (int(LineWith(1480, items).Value) == SideRaised ? raised : recessed) + clears;
    const auto ofPart = depth < part ? ' ' + GetProgramText(of) + ' ' + RealToText(0, 3, part) : "";
    return RealToText(0, 3, depth) + ofPart + ' ' + GetProgramText(deep) + ' ' + GetProgramText(made);
}

void KeepMilling(TContourMillingParams params, const TContourMillingParams& proposed)
{
    using T = TContourMillingParams;
    const auto last = GetParam(MillingBlock);
    if (params.ToolNumber != proposed.ToolNumber) params.ToolIsChosen = 'J';
    params.IsPocket = 'N';                    // that is said of some shapes alone
    const auto keep = [&](auto field) {
        if (FieldOf(params, field) == FieldOf(proposed, field)) SetFieldOf(params, field, FieldOf(last, field));
    };
    for (const auto field : {&T::ToolNumber, &T::TargetLayer, &T::MachiningSide, &T::ClearingMethod, &T::SecondTool, &T::SecondLayer}) keep(field);
    for (const auto field : {&T::Allowance, &T::ShoulderWidth, &T::ShoulderDepth}) keep(field);
    PutParam(MillingBlock, params);
}

bool TargetLayerExists(TContourMillingParams& params)
{
    if (params.TargetLayer <= HighestLayer) return true;
    InfoBox(GetProgramText(1513) + "?\r\n" + GetProgramText(1423));
    params.TargetLayer = int16_t(HighestLayer);
    return false;
}

std::optional<TToolRecord> ToolToMill(const TContourMillingParams& params, TToolUse use)
{
    if (!RequireTool(params.ToolNumber, NeedsEverything, use)) return {};
    return ReadToolRecord(params.ToolNumber);
}

std::optional<TToolRecord> ToolOfHeader(const TContourMillingParams& params, TToolUse use)
{
    return params.StoreWithTool == 'J' ? ToolToMill(params, use) : TToolRecord{};
}

int16_t ToolToFollow(int16_t proposed, bool clears)
{
    const auto tools = GetParam(ToolTableBlock);
    const int pointed = BestTool(tools, CurrentLayer, [&](int row) { return UseOf(tools[row]) != ToolForLines ? 0 : clears && tools[row].FrK == 0 ? 2 : 1; });
    return pointed >= 0 ? int16_t(pointed) : proposed;
}

TContourMillingParams ProposedToFollow()
{
    auto params = ProposedMilling();
    if (IsTooThick(ReadToolRecord(params.ToolNumber), ContoursToMachine())) params.ToolNumber = ToolToFollow(params.ToolNumber);
    return params;
}

bool MayCutAsDrawn(const TToolRecord& tool, const TVectorArray& lines)
{
    constexpr int tooThick = 6980, goOn = 15;
    return !IsTooThick(tool, lines) || AskYesNo(TextLines({tooThick, goOn}));
}

bool MayFollowLines(const TToolRecord& tool, bool onThem, const TVectorArray& lines)
{
    constexpr int cutOnLine = 6975, pathsBeside = 7010, goOn = 15;
    const bool spoilsPart = onThem && SpoilsOutline(tool, WithoutTexts(lines)) && tool.FEt >= DepthOfPartAround(lines);
    return spoilsPart ? AskYesNo(TextLines({cutOnLine, pathsBeside, goOn})) : MayCutAsDrawn(tool, lines);
}

TContourMillingParams PlainOffsetParams(TContourMillingParams params, float distance)
{
    params.CorrectionMethod = Correction2D;
    params.ClearingMethod = ClearingNone;
    params.ExplicitOffset = distance;
    return params;
}
