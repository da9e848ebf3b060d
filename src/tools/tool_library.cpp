#include "tools/tool_library.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <functional>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

#include "services/file_handles.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/quiet_files.h"
#include "services/whole_files.h"
#include "store/layer_choice.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/text_store.h"
#include "store/tool_changes.h"
#include "store/tool_table.h"
#include "ui/forms/file_dialog.h"
#include "ui/vector_painter.h"

namespace {

constexpr int GroupSize = 10, FirstGroup = 50;
constexpr TToolFileKind Library{".WZB", 11};

struct TNote { TText<50> lines[4]; };          // what the user wrote about the file; the tools follow
static_assert(sizeof(TNote) == ToolFileNoteSize);

// The dialog lets the user write the note of the drawing. A library has one of its own.
class TOwnNote {
public:
    TOwnNote() : before(current.begin(), current.end()) { std::ranges::fill(current, TText<50>{}); }
    ~TOwnNote() { std::ranges::copy(before, current.begin()); }
    TOwnNote(const TOwnNote&) = delete;
    TNote Written() const
    {
        TNote note;
        std::copy_n(current.begin(), std::min(current.size(), std::size(note.lines)), note.lines);
        return note;
    }
private:
    std::span<TText<50>> current = FileNoteProc();
    std::vector<TText<50>> before;
};

std::string_view BytesOf(const auto* first, size_t count) { return {reinterpret_cast<const char*>(first), count * sizeof *first}; }

void SaveTools(int first, int count)
{
    const auto table = std::make_unique<TToolTable>(GetParam(ToolTableBlock));
    SaveToolFile(Library, BytesOf(&(*table)[first], count));
}

bool IsUnset(TToolRecord tool)
{
    tool.FrText = {};                         // a layer's name, which imports may have given
    return IsEmptyTool(tool);
}

// No undo brings them back, but this library does. Loaded itself, it changes places with the tools of now.
bool KeepReplaced(const TToolTable& before, const TToolTable& now)
{
    constexpr int fileName = 7120;
    const auto isLost = [](const TToolRecord& was, const TToolRecord& is) { return !IsUnset(was) && std::memcmp(&was, &is, sizeof is) != 0; };
    if (std::ranges::equal(before, now, std::not_fn(isLost))) return true;
    const TNote note{};
    return WriteWholeFile(DataFolder + GetProgramText(fileName) + ".WZB", std::string(BytesOf(&note, 1)) + std::string(BytesOf(before.data(), before.size())));
}

// A damaged one doesn't replace any.
void LoadTools(int first, int most)
{
    const auto name = ChooseToolFile(Library, OpenExisting);
    if (name.empty()) return;
    ErrorCode = 0;
    auto tools = ReadToolLibrary(name);
    if (!tools) return;
    const auto table = std::make_unique<TToolTable>(GetParam(ToolTableBlock));
    std::vector<int> refused;
    for (int i = 0; i < std::min(int(tools->size()), most); i++) {
        auto& tool = (*tools)[i];
        UpgradeToolRecord(tool);
        tool.ToolColor = uint16_t(LayerColor(first + i));      // that of the layer it now belongs to
        if (IsImplausibleTool(tool)) refused.push_back(first + i);
        else (*table)[first + i] = tool;
    }
    if (!KeepReplaced(GetParam(ToolTableBlock), *table)) return;
    EnterTools(*table);
    TellRefusedTools(refused);
}

bool IsGroup(int first) { return first >= FirstGroup && first <= ToolCount - GroupSize; }

}  // namespace

std::optional<std::vector<TToolRecord>> ReadToolLibrary(std::string_view name)
{
    const auto bytes = ReadWholeFile(name);
    if (ErrorCode > 0) return {};
    const size_t toolBytes = bytes.size() - std::min(bytes.size(), sizeof(TNote)), count = toolBytes / sizeof(TToolRecord);
    if (count == 0 || count > ToolCount || toolBytes % sizeof(TToolRecord) != 0) {
        constexpr int incomplete = 5;
        InfoBox(GetProgramText(incomplete));
        return {};
    }
    std::vector<TToolRecord> tools(count);
    std::memcpy(static_cast<void*>(tools.data()), bytes.data() + sizeof(TNote), toolBytes);
    return tools;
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

std::unique_ptr<TToolTable> OfferedTools()
{
    auto tools = std::make_unique<TToolTable>(GetParam(ToolTableBlock));
    const auto own = std::span(*tools).first(OwnToolCount);
    if (std::ranges::all_of(own, IsUnset)) TakeStartTools(*tools);
    return tools;
}

static bool HasShape(const TToolRecord& tool) { return tool.FWi > 0 || CheckTool(tool, NeedsTip) == 0; }
static bool CutsOut(const TToolRecord& tool) { return UseOf(tool) == ToolForParts && CheckTool(tool) == 0; }

// The thickness of the plate doesn't make common ones others.
static bool IsSameTool(TToolRecord common, const TToolRecord& tool)
{
    common.ToolColor = tool.ToolColor, common.FrText = tool.FrText, common.FEt = tool.FEt, common.DepthOrigin = tool.DepthOrigin;
    return std::memcmp(&common, &tool, sizeof tool) == 0;
}

std::vector<int> TypedTools(const TToolTable& tools)
{
    TToolTable common;
    TakeStartTools(common);
    const auto isCommon = [&](const TToolRecord& tool) { return std::ranges::any_of(common, [&](const auto& other) { return IsSameTool(other, tool); }); };
    std::vector<int> rows;
    for (int row = 0; row < OwnToolCount; row++)
        if (!IsUnset(tools[row]) && !isCommon(tools[row])) rows.push_back(row);
    return rows;
}

bool IsOwnTool(const TToolTable& tools, int row) { return std::ranges::count(TypedTools(tools), row) > 0; }

static std::vector<int> TypedCutters(const TToolTable& tools)
{
    auto rows = TypedTools(tools);
    std::erase_if(rows, [&](int row) { return !CutsOut(tools[row]); });
    return rows;
}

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
    if (const auto typed = TypedCutters(tools); !typed.empty()) return typed.front();
    const auto own = std::span(tools).first(OwnToolCount);
    const auto found = std::ranges::find_if(own, CutsOut);
    return found == own.end() ? -1 : int(found - own.begin());
}

int OwnToolInPlaceOf(const TToolTable& tools, int row)
{
    const auto typed = TypedCutters(tools);
    if (!CutsOut(tools[row]) || std::ranges::count(typed, row) > 0) return row;
    if (!typed.empty()) return typed.front();
    TToolTable common;
    TakeStartTools(common);
    const int first = FirstCutter(tools);
    const auto isUntouched = [&](int r) { return IsSameTool(common[r], tools[r]) && tools[r].FEt == tools[first].FEt; };
    return isUntouched(first) && isUntouched(row) ? first : row;
}

static float WidthOf(TToolRecord tool) { return 2 * CuttingWidthAtDepth(tool); }

int ToolToCutOut(const TToolTable& tools, int preferred, float room)
{
    const auto widthOf = [&](int row) { return WidthOf(tools[row]); };
    int row = CutsOut(tools[preferred]) ? preferred : FirstCutter(tools);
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

bool LayerIsUsed(int layer) { return LayerRecordCounts[layer] > 0 || CountTextLines(layer) > 0; }

int FreeToolRow(const TToolTable& tools)
{
    for (int row = 0; row < LayerToolCount; row++)
        if (IsEmptyTool(tools[row]) && !LayerIsUsed(row)) return row;
    return -1;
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
    TToolTable common;
    TakeStartTools(common);
    const auto engraves = [](const TToolRecord& tool) { return UseOf(tool) == ToolForLines; };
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
    WriteWholeFile(DataFolder + EnteredToolsFile, BytesOf(list.data(), list.size()));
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
    if (TypedTools(*entered).empty()) {        // common ones, which are offered again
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

void StoreOfferedTools(TToolTable& tools, int chosen, int layer, TToolEntry entry)
{
    const auto offered = OfferedTools();
    const auto own = GetParam(ToolTableBlock);
    const auto isUntouched = [&](int row) { return std::memcmp(&(*offered)[row], &tools[row], sizeof tools[row]) == 0; };
    const auto kindOf = [](const TToolRecord& tool) { return tool.FrK > 0 ? ToolForRoundings : UseOf(tool); };           // all balls do for reliefs
    for (auto& tool : std::span(tools).first(OwnToolCount)) {
        const auto hasItsName = [&](const TToolRecord& other) { return other.FrText == std::string_view(tool.FrText); };
        if (!tool.FrText.empty() && std::ranges::none_of(*offered, hasItsName)) tool.IsNamed = 1;
    }
    const auto typed = TypedTools(tools);      // of his own: others of that kind or number that were only offered aren't there
    for (int row = 0; row < LayerToolCount; row++) {
        const auto& common = (*offered)[row];
        const auto hasItsNumber = [&](int other) { return IsOtherToolOfStation(tools[other], common); };
        const auto replaces = [&](int other) { return kindOf(tools[other]) == kindOf(common) || hasItsNumber(other); };
        if (row == chosen || !isUntouched(row) || IsUnset(common) || std::ranges::count(typed, row) > 0) continue;
        if (IsUnset(own[row]) && std::ranges::any_of(typed, replaces)) tools[row] = own[row];
        if (!IsUnset(own[row]) && !LayerIsUsed(row) && std::ranges::any_of(typed, hasItsNumber)) tools[row] = InitToolRecord(common.ToolColor);
    }
    for (int row = 0; row < OwnToolCount; row++) {
        if (own[row].WSt == 0 && !isUntouched(row)) NumberTool(tools[row], tools);
        if (row == chosen || !isUntouched(row)) BluntPoint(tools[row]);
    }
    ChangeCopies(tools, own);
    TakeThickness(tools, *offered);
    for (int other = 0; other < LayerToolCount; other++) {
        const bool isTouched = other == chosen || other == layer || !isUntouched(other);
        if (isTouched || !IsUnset(own[other]) || !LayerIsUsed(other)) continue;
        auto cutter = std::exchange(tools[other], own[other]);
        const int free = FreeToolRow(tools);
        if (free < 0 || IsUnset(cutter)) continue;
        cutter.ToolColor = tools[free].ToolColor;
        tools[free] = cutter;
    }
    EnterTools(tools, entry);
}

void LoadStartToolLibrary()
{
    if (AnyToolDefined(LayerToolCount - 1)) return;
    const auto tools = OfferedTools();
    StoreOfferedTools(*tools, -1, -1);
}

std::string ChooseToolFile(const TToolFileKind& kind, TFileDialogMode mode)
{
    const auto folder = GetParam(ToolFolderBlock);
    auto name = RunFileDialog(folder.empty() ? DataFolder : folder.str(), kind.extension, kind.dialogKind, mode);
    if (!name.empty()) PutParam(ToolFolderBlock, TText<255>(ExtractFileFolder(name)));
    return name;
}

void SaveToolFile(const TToolFileKind& kind, std::string_view bytes)
{
    const TOwnNote note;
    const auto name = ChooseToolFile(kind, SaveAs);
    if (name.empty()) return;
    const auto written = note.Written();
    WriteWholeFile(name, std::string(BytesOf(&written, 1)) + std::string(bytes));
}

void SaveToolLibrary() { SaveTools(0, ToolCount); }
void LoadToolLibrary() { LoadTools(0, ToolCount); }

void SaveToolGroup(int first)
{
    if (IsGroup(first)) SaveTools(first, GroupSize);
}

void LoadToolGroup(int first)
{
    if (IsGroup(first)) LoadTools(first, GroupSize);
}
