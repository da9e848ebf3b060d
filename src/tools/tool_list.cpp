#include "tools/tool_list.h"

#include <algorithm>
#include <cstring>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

#include "services/file_handles.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "services/whole_files.h"
#include "store/layer_choice.h"
#include "store/layer_files.h"
#include "store/text_store.h"
#include "store/tool_changes.h"
#include "store/tool_table.h"
#include "tools/tool_library.h"
#include "ui/vector_painter.h"

bool IsUnset(TToolRecord tool)
{
    tool.FrText = {};                         // a layer's name, which imports may have given
    return IsEmptyTool(tool);
}

static std::optional<std::vector<TToolRecord>> StartTools()
{
    const auto library = DataFolder + "StartWerkz.WZB", shipped = ProgramFolder + "StartWerkz.WZB";
    const auto& file = FileThere(library) ? library : shipped;
    return FileThere(file) ? ReadToolLibrary(file) : std::nullopt;
}

static void TakeStartTools(TToolTable& table)
{
    const auto tools = StartTools();
    for (size_t row = 0; tools && row < tools->size() && IsUnset(table[row]); row++) {
        const auto before = std::exchange(table[row], (*tools)[row]);
        table[row].ToolColor = before.ToolColor;
        if (!before.FrText.empty()) table[row].FrText = before.FrText;
    }
}

static TToolTable CommonTools()
{
    TToolTable common;
    TakeStartTools(common);
    return common;
}

std::unique_ptr<TToolTable> OfferedTools()
{
    auto tools = std::make_unique<TToolTable>(GetParam(ToolTableBlock));
    const auto own = std::span(*tools).first(OwnToolCount);
    if (std::ranges::all_of(own, IsUnset)) TakeStartTools(*tools);
    return tools;
}

static bool HasShape(const TToolRecord& tool) { return tool.FWi > 0 || CheckTool(tool, NeedsTip) == 0; }
bool CutsOut(const TToolRecord& tool) { return UseOf(tool) == ToolForParts && CheckTool(tool) == 0; }

// The thickness of the plate doesn't make common ones others.
static bool IsSameTool(const TToolRecord& offered, const TToolRecord& tool)
{
    auto common = offered;
    common.ToolColor = tool.ToolColor, common.FrText = tool.FrText, common.FEt = tool.FEt, common.DepthOrigin = tool.DepthOrigin;
    return std::memcmp(&common, &tool, sizeof tool) == 0;
}

// With the feeds of its user's machine it stays a common one.
static bool IsSameButFeeds(const TToolRecord& common, const TToolRecord& tool)
{
    return IsSameTool(common, tool) || (common.FrText == tool.FrText.str() && common.SnR == tool.SnR && IsSameCutter(common, tool));
}

static std::vector<int> RowsBesideCommonOnes(const TToolTable& tools, bool (*isSame)(const TToolRecord& common, const TToolRecord& tool))
{
    const auto common = CommonTools();
    const auto isCommon = [&](const TToolRecord& tool) { return std::ranges::any_of(common, [&](const auto& other) { return isSame(other, tool); }); };
    std::vector<int> rows;
    for (int row = 0; row < OwnToolCount; row++)
        if (!IsUnset(tools[row]) && !isCommon(tools[row])) rows.push_back(row);
    return rows;
}

std::vector<int> TypedTools(const TToolTable& tools) { return RowsBesideCommonOnes(tools, IsSameButFeeds); }
static std::vector<int> ChangedTools(const TToolTable& tools) { return RowsBesideCommonOnes(tools, IsSameTool); }

bool IsOwnTool(const TToolTable& tools, int row) { return std::ranges::count(TypedTools(tools), row) > 0; }

static std::vector<int> CuttersAmong(std::vector<int> rows, const TToolTable& tools)
{
    std::erase_if(rows, [&](int row) { return !CutsOut(tools[row]); });
    return rows;
}

std::vector<int> TypedCutters(const TToolTable& tools) { return CuttersAmong(TypedTools(tools), tools); }
std::vector<int> ChangedCutters(const TToolTable& tools) { return CuttersAmong(ChangedTools(tools), tools); }

bool HasEngraversAlone(const TToolTable& tools)
{
    const auto typed = TypedTools(tools);
    return !typed.empty() && std::ranges::all_of(typed, [&](int row) { return UseOf(tools[row]) == ToolForLines; });
}

bool IsAsItCame(const TToolTable& tools, int row)
{
    const auto common = CommonTools();
    return IsSameTool(common[row], tools[row]);
}

bool LayerIsUsed(int layer) { return LayerRecordCounts[layer] > 0 || CountTextLines(layer) > 0; }

int FreeToolRow(const TToolTable& tools)
{
    for (int row = 0; row < LayerToolCount; row++)
        if (IsEmptyTool(tools[row]) && !LayerIsUsed(row)) return row;
    return -1;
}

void PutIntoRow(TToolTable& tools, int row, TToolRecord tool)
{
    const auto common = CommonTools();
    const auto layer = ReadToolRecord(row);
    const auto same = std::ranges::find_if(common, [&](const TToolRecord& other) { return IsSameTool(other, tool); });
    if (same != common.end()) tool.FrText = IsUnset(layer) && !layer.FrText.empty() ? layer.FrText : same->FrText;
    tool.ToolColor = tools[row].ToolColor;
    tools[row] = tool;
}

static float DeepestOfCutters(const TToolTable& tools)
{
    float deepest = 0;
    for (const auto& tool : tools)
        if (CutsOut(tool)) deepest = std::max(deepest, +tool.FEt);
    return deepest;
}

void TypeTool(TToolTable& tools, int row, const TToolRecord& typed)
{
    const bool isOwn = IsOwnTool(tools, row);
    tools[row] = typed;
    if (!isOwn && typed.DepthOrigin != DepthTyped) tools[row].DepthOrigin = DepthProposed;
    auto known = tools;
    for (auto& tool : known)
        if (tool.DepthOrigin == DepthProposed) tool = {};
    float thickness = 0;
    for (const int own : TypedTools(known))
        if (UseOf(known[own]) == ToolForParts && HasShape(known[own])) thickness = std::max(thickness, +known[own].FEt);
    if (thickness == 0) thickness = DeepestOfCutters(known);
    const auto common = CommonTools();
    const auto engraves = [](const TToolRecord& tool) {
        const auto use = UseOf(tool);
        return use == ToolForLines || (use != ToolForDrilling && tool.FrS + tool.FrK <= WidestEngraver);
    };
    const auto engraver = std::ranges::find_if(common, engraves);
    for (auto& tool : tools) {
        const float depth = !engraves(tool) ? thickness : engraver != common.end() ? +engraver->FEt : 0;
        if (tool.DepthOrigin == DepthProposed && HasShape(tool) && depth > 0) tool.FEt = depth;
    }
}

// A part and its openings are cut through the same plate: whoever has entered its thickness for one cutter needn't for the common ones.
static void TakeThickness(TToolTable& tools, TToolTable& offered)
{
    const float before = DeepestOfCutters(offered), thickness = DeepestOfCutters(tools);
    for (auto* const table : {&tools, &offered}) {
        const auto typed = TypedCutters(*table);
        for (int row = 0; row < LayerToolCount; row++)
            if (auto& tool = (*table)[row]; CutsOut(tool) && tool.FEt == before && std::ranges::count(typed, row) == 0) tool.FEt = thickness;
    }
}

static bool IsSameButColor(TToolRecord a, const TToolRecord& b)
{
    a.ToolColor = b.ToolColor;
    return std::memcmp(&a, &b, sizeof a) == 0;
}

// Parts that were distributed took a copy of their cutter along, to the layers of tool paths, and their originals went grey: it is one cutter,
// whichever row is changed. Other rows that are alike were copied to become different.
static void ChangeCopies(TToolTable& tools, const TToolTable& before)
{
    constexpr int firstOfPaths = 16;
    const auto follow = [&](int row, int changed) {
        if (!IsSameButColor(tools[row], before[row]) || IsSameButColor(tools[changed], before[changed])) return;
        const auto color = tools[row].ToolColor;
        tools[row] = tools[changed];
        tools[row].ToolColor = color;
    };
    const auto goesOut = GetParam(OutputLayersBlock);
    for (int copy = firstOfPaths; copy < LayerToolCount; copy++)
        for (int row = 0; row < firstOfPaths && !IsUnset(before[copy]); row++)
            if (!(goesOut[row] & IsMilled) && IsSameButColor(before[row], before[copy])) follow(copy, row), follow(row, copy);
}

// Common tools, in whose place the first ones are typed, have a number and a speed. Empty rows have none. A cutter that is typed once more, with
// another depth, is in the machine already.
static void NumberTool(TToolRecord& tool, const TToolTable& tools)
{
    if (tool.WSt > 0 || !HasShape(tool)) return;
    const auto other = std::ranges::find_if(tools, [](const TToolRecord& t) { return t.WSt > 0; });
    if (tool.Spd == 0 && other != tools.end()) tool.Spd = other->Spd;
    const auto isSame = [typed = tool](const TToolRecord& t) mutable { return (typed.WSt = t.WSt) > 0 && !IsOtherToolOfStation(typed, t); };
    const auto same = std::ranges::find_if(tools, isSame);
    tool.WSt = same != tools.end() ? +same->WSt : FreeStation(tools);
}

// A V cutter is typed without a tip radius, and none is that sharp.
static void BluntPoint(TToolRecord& tool)
{
    constexpr float sharpest = 0.05f;
    if (tool.WSt > 0 && tool.FWi > 0 && CheckTool(tool, NeedsTip) != 0) tool.FrS = sharpest;
}

static std::unique_ptr<TToolTable> EnteredTools()
{
    auto tools = std::make_unique<TToolTable>();
    const auto bytes = FileThere(DataFolder + EnteredToolsFile) ? ReadWholeFile(DataFolder + EnteredToolsFile) : "";
    std::memcpy(static_cast<void*>(tools->data()), bytes.data(), std::min(bytes.size(), LayerToolCount * sizeof(TToolRecord)));
    return tools;
}

// Of a tool that was known, a depth counts only where it is typed in the tool list. Copies for other layers would stay behind when it changes.
static void KeepEntered(const TToolTable& before, const TToolTable& now, TToolEntry entry)
{
    const auto entered = EnteredTools();
    const auto list = std::span(*entered).first(LayerToolCount);
    for (int row = 0; row < LayerToolCount; row++) {
        const auto& tool = now[row];
        if (IsSameButColor(tool, before[row])) continue;
        const auto isSame = [](const TToolRecord& a, const TToolRecord& b) { return a.WSt == b.WSt && !IsOtherToolOfStation(a, b); };
        const auto& wanted = entry == EnteredForJob ? tool : before[row];           // a job may have moved it
        const auto known = std::ranges::find_if(list, [&](const TToolRecord& t) {
            return isSame(t, wanted) && (entry == EnteredForJob || !isSame(t, now[size_t(&t - list.data())]));
        });
        auto listed = list.begin() + row;
        if (!isSame(*listed, wanted) && known != list.end()) listed = known;
        const bool keepsDepth = isSame(*listed, tool) && (entry == EnteredForJob || tool.FEt == before[row].FEt);
        const float depth = keepsDepth ? listed->FEt : tool.FEt;
        *listed = tool;
        listed->FEt = depth;
    }
    for (size_t row = 0; row < list.size(); row++)
        if (std::ranges::any_of(list.first(row), [&](const auto& other) { return IsSameButColor(other, list[row]); })) list[row] = {};
    WriteWholeFile(DataFolder + EnteredToolsFile, {reinterpret_cast<const char*>(list.data()), list.size_bytes()});
}

void EnterTools(const TToolTable& tools, TToolEntry entry)
{
    const auto general = GetParam(GeneralBlock);
    if (!general.ToolsStay || !general.ToolsWithDrawing) KeepEntered(GetParam(ToolTableBlock), tools, entry);
    ChangeTools(tools);
}

void BeginToolList()
{
    ResetLayerTools();
    const auto entered = EnteredTools();
    if (ChangedTools(*entered).empty()) {      // common ones, which are offered again
        CreateEmptyFile(DataFolder + EnteredToolsFile);
        return;
    }
    auto tools = GetParam(ToolTableBlock);
    for (int row = 0; row < LayerToolCount; row++) {
        tools[row] = (*entered)[row];
        tools[row].ToolColor = uint16_t(LayerColor(row));
    }
    PutParam(ToolTableBlock, tools);
}

static bool IsTouched(const TToolRecord& offered, const TToolRecord& tool) { return std::memcmp(&offered, &tool, sizeof tool) != 0; }

static void NoteNames(TToolTable& tools, const TToolTable& offered)
{
    const auto common = CommonTools();
    for (auto& tool : std::span(tools).first(OwnToolCount)) {
        const auto hasItsName = [&](const TToolRecord& other) { return other.FrText == std::string_view(tool.FrText); };
        if (!tool.FrText.empty() && std::ranges::none_of(offered, hasItsName) && std::ranges::none_of(common, hasItsName)) tool.IsNamed = 1;
    }
}

// Those of the kind or number of a typed one were only offered.
static void LeaveCommonToolsOut(TToolTable& tools, const TToolTable& offered, const TToolTable& own, int chosen)
{
    const auto kindOf = [](const TToolRecord& tool) { return tool.FrK > 0 ? ToolForRoundings : UseOf(tool); };           // all balls do for reliefs
    const auto typed = TypedTools(tools);
    for (int row = 0; row < LayerToolCount; row++) {
        const auto& common = offered[row];
        const auto hasItsNumber = [&](int other) { return IsOtherToolOfStation(tools[other], common); };
        const auto replaces = [&](int other) { return kindOf(tools[other]) == kindOf(common) || hasItsNumber(other); };
        if (row == chosen || IsTouched(common, tools[row]) || IsUnset(common) || std::ranges::count(typed, row) > 0) continue;
        if (IsUnset(own[row]) && std::ranges::any_of(typed, replaces)) tools[row] = own[row];
        if (!IsUnset(own[row]) && !LayerIsUsed(row) && std::ranges::any_of(typed, hasItsNumber)) tools[row] = InitToolRecord(common.ToolColor);
    }
}

static void CompleteTypedTools(TToolTable& tools, const TToolTable& offered, const TToolTable& own, int chosen)
{
    for (int row = 0; row < OwnToolCount; row++) {
        const auto isTouched = [&] { return IsTouched(offered[row], tools[row]); };
        if (own[row].WSt == 0 && isTouched()) NumberTool(tools[row], tools);
        if (row == chosen || isTouched()) BluntPoint(tools[row]);
    }
}

// What was offered for them finds a free row.
static void LeaveOtherLayersWithoutTool(TToolTable& tools, const TToolTable& offered, const TToolTable& own, int chosen, int layer)
{
    for (int other = 0; other < LayerToolCount; other++) {
        const bool isMeant = other == chosen || other == layer || IsTouched(offered[other], tools[other]);
        if (isMeant || !IsUnset(own[other]) || !LayerIsUsed(other)) continue;
        const auto cutter = std::exchange(tools[other], own[other]);
        if (const int free = FreeToolRow(tools); free >= 0 && !IsUnset(cutter)) PutIntoRow(tools, free, cutter);
    }
}

void StoreOfferedTools(TToolTable& tools, int chosen, int layer, TToolEntry entry)
{
    const auto offered = OfferedTools();
    const auto own = GetParam(ToolTableBlock);
    NoteNames(tools, *offered);
    LeaveCommonToolsOut(tools, *offered, own, chosen);
    CompleteTypedTools(tools, *offered, own, chosen);
    ChangeCopies(tools, own);
    TakeThickness(tools, *offered);
    LeaveOtherLayersWithoutTool(tools, *offered, own, chosen, layer);
    EnterTools(tools, entry);
}

void LoadStartToolLibrary()
{
    if (AnyToolDefined(LayerToolCount - 1)) return;
    const auto tools = OfferedTools();
    StoreOfferedTools(*tools, -1, -1);
}
