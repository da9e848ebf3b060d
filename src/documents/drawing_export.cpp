#include "documents/drawing_export.h"

#include <algorithm>
#include <charconv>
#include <cstdlib>
#include <span>
#include <string>
#include <utility>

#include "documents/vector_import.h"
#include "paths/contour_machining.h"
#include "services/drawing_state.h"
#include "services/error_reporter.h"
#include "services/file_handles.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/extents.h"
#include "store/file_contents.h"
#include "store/layer_files.h"
#include "store/path_header.h"
#include "store/plane_geometry.h"
#include "store/selection.h"
#include "store/text_store.h"
#include "store/tool_changes.h"
#include "store/tool_table.h"
#include "text/missing_fonts.h"
#include "text/text_layout.h"
#include "text/text_options.h"
#include "tools/path_file_tools.h"
#include "tools/tool_dialog.h"
#include "ui/widgets/choice_box.h"
#include "ui/widgets/fields.h"
#include "ui/work_area.h"

static struct { std::vector<size_t> texts; bool wentOut = false; } LastCollection;     // texts by their places in the store

namespace {

struct TLayerTool { int layer; TToolRecord tool; };

struct TCollection {
    TVectorArray records;
    TTextStore texts;
    TToolTable tools;
    std::vector<TLayerTool> machined;         // of layers and of finished paths
};

// --- texts ---------------------------------------------------------------------------------------

std::vector<size_t> TextsOfLayer(const TTextStore& texts, int layer)
{
    std::vector<size_t> found;
    for (size_t i = 0; i < texts.lines.size(); i++)
        if (texts.lines[i].line.layer == layer && TextLineHasText(texts.lines[i].line)) found.push_back(i);
    return found;
}

bool AppendTexts(TCollection& out, const std::vector<size_t>& texts)       // false: stopped by the user
{
    std::vector<TTextSlot> slots;
    for (const size_t text : texts) slots.push_back(out.texts.lines[text]);
    if (!RequireFonts(slots)) return false;
    WarnOfMissingGlyphs(slots);
    for (auto& [line, frame] : slots) {
        if (EscPressed()) return Fail(ErrorAborted);
        frame = LayoutTextLine(out.texts.header, line);
        if (!WriteTextLineVectors(out.texts.header, line, frame, out.records)) return false;
    }
    LastCollection.texts.insert(LastCollection.texts.end(), texts.begin(), texts.end());
    return true;
}

// --- layers as they are --------------------------------------------------------------------------

void AppendRecords(TCollection& out, std::span<const TVectorRecord> layer)
{
    for (auto record : layer) {
        if (record.kind == 255) continue;
        if (record.kind == KindToolCorner) record.y = 0;
        if (StartsGroupShape(record)) record = {KindContour, record.x, record.y, 0};
        out.records.push_back(record);
    }
}

// --- tool paths of layers that have none ---------------------------------------------------------

enum class TToolAnswer { Cancel, GoOn, Choose };

TToolAnswer AskAboutTool(const std::string& message)
{
    enum { Cancel = 1, GoOn = 2, Choose = 3 };
    const int answer = ShowChoiceBox(GetProgramText(1495), message,
                                     {{GetProgramText(609), "Abbruch"}, {GetProgramText(1493), "OK"}, {GetProgramText(1494), "Werkzeug"}}, GoOn, Choose);
    return answer == GoOn ? TToolAnswer::GoOn : answer == Choose ? TToolAnswer::Choose : TToolAnswer::Cancel;
}

void ChooseToolOfLayer(TCollection& out, int layer)
{
    int index = layer;
    if (ChooseTool(GetProgramText(1509), out.tools, index, ToolPagePlain) && out.tools[size_t(layer)].WSt != 0) ChangeTools(out.tools);
}

// The same tool number must mean the same tool everywhere: the machine changes by the number alone.
template <class F>
bool CheckToolConflict(TCollection& out, const TLayerTool& next, F changeTool)
{
    const auto other = std::ranges::find_if(out.machined, [&](const TLayerTool& before) { return IsOtherToolOfStation(before.tool, next.tool); });
    const int layer = other == out.machined.end() ? -1 : other->layer;
    out.machined.push_back(next);
    if (layer < 0) return true;
    const auto answer = AskAboutTool("Layer: " + std::to_string(layer) + (layer == next.layer ? "" : " + " + std::to_string(next.layer)) + "\r\n" +
                                     GetProgramText(1496) + ' ' + GetProgramText(1497));
    if (answer == TToolAnswer::GoOn) return true;
    if (answer == TToolAnswer::Cancel) return false;
    changeTool();
    InfoBox(TextLines({1498, 1499}));
    return false;
}

bool CheckToolsOfPaths(TCollection& out, const TVectorArray& layer, int number)
{
    const auto paths = CollectPathTools(layer);
    const size_t before = out.machined.size();
    for (size_t i = 0; i < paths.size(); i++) {
        const auto& tool = paths[i].Tool;
        const auto isSame = [&](const TLayerTool& known) { return known.tool.WSt == tool.WSt && !IsOtherToolOfStation(known.tool, tool); };
        if (tool.WSt == 0 || std::any_of(out.machined.begin() + ptrdiff_t(before), out.machined.end(), isSame)) continue;
        if (!CheckToolConflict(out, {number, tool}, [&] { EditPathFileTools(LayerFileName(number), int(i)); })) return false;
    }
    return true;
}

bool PrepareTool(TCollection& out, int layer)              // false: the user wants no output
{
    while (out.tools[size_t(layer)].WSt == 0) {
        const auto answer = AskAboutTool("Layer: " + std::to_string(layer) + "  " + GetProgramText(508));
        if (answer != TToolAnswer::Choose) return answer == TToolAnswer::GoOn;
        ChooseToolOfLayer(out, layer);
    }
    return CheckToolConflict(out, {layer, out.tools[size_t(layer)]}, [&] { ChooseToolOfLayer(out, layer); });
}

void CheckInsidePlate(const TVectorArray& records, size_t start)
{
    const auto box = VectorArrayExtents({records.begin() + ptrdiff_t(start), records.end()});
    constexpr float near = 0.0005f;
    const bool beyond = box.min.x < PlateExtents.min.x - near || box.min.y < PlateExtents.min.y - near ||
                        box.max.x > PlateExtents.max.x + near || box.max.y > PlateExtents.max.y + near;
    if (beyond) InfoBox(TextLines({1505, 1973}));
}

// The own number of a layer, for MarkOwnLayers: in the marks of plain layers, in the heads of tool paths, and in an empty record where
// lines go out without a tool, as a mark would choose one. 0: none is told.
float NumberToKeep(int layer) { return float(layer + 1); }

bool AppendWithLayerTool(TCollection& out, const TVectorArray& drawn, const std::vector<size_t>& texts, int number)
{
    const auto& tool = out.tools[size_t(number)];
    const size_t start = tool.WSt ? StartPathHeader(out.records, number, tool, 0) : out.records.size();
    if (!AppendMachinedContours(drawn, number, tool, out.records) || !AppendTexts(out, texts)) return false;
    if (tool.WSt) FinishPathHeader(out.records, start);
    else if (out.records.size() > start) out.records.insert(out.records.begin() + ptrdiff_t(start), {KindEmpty, 0, 0, NumberToKeep(number)});
    return true;
}

// --- layers that hold tool paths -----------------------------------------------------------------

// Mostly they are what the paths were made from, and cutting them too would spoil the part.
bool AskAboutDrawnLines(int layer, bool& mills)            // false: the user wants no output
{
    enum { PathsAlone = 1, All = 2, Cancel = 3 };
    const int answer = ShowChoiceBox("Layer " + std::to_string(layer), TextLines({6420, 6421}),
                                     {{GetProgramText(6422), "OK"}, {GetProgramText(6423), "Fraesweg"}, {GetProgramText(609), "Abbruch"}}, PathsAlone, All);
    mills = answer == All;
    return answer == PathsAlone || answer == All;
}

bool AppendToolPaths(TCollection& out, const TVectorArray& layer, int number)
{
    const auto drawn = StretchesWithoutTool(layer);
    bool mills = false;
    if (!CheckPathTools(layer) || !CheckToolsOfPaths(out, layer, number) || (!drawn.empty() && !AskAboutDrawnLines(number, mills)) || (mills && !PrepareTool(out, number))) return Fail(ErrorAborted);
    size_t taken = 0;
    for (const auto& [first, last] : drawn) {
        AppendRecords(out, std::span(layer).subspan(taken, first - taken));
        if (mills && !AppendWithLayerTool(out, {layer.begin() + ptrdiff_t(first), layer.begin() + ptrdiff_t(last)}, {}, number)) return false;
        taken = last;
    }
    AppendRecords(out, std::span(layer).subspan(taken));
    return true;
}

// --- one layer -----------------------------------------------------------------------------------

bool CollectPaths(TCollection& out, const TVectorArray& layer, int number)
{
    auto shown = WithoutReliefObjects(layer);
    const auto texts = TextsOfLayer(out.texts, number);
    if (shown.empty() && texts.empty()) return true;
    const size_t start = out.records.size();
    if (CollectPathTools(shown).empty()) {
        const auto before = CutOf(out.tools[size_t(number)]);
        if (!PrepareTool(out, number)) return Fail(ErrorAborted);
        FollowTool(shown, {&before, 1}, CutOf(out.tools[size_t(number)]));       // as the layer itself did, if the tool was changed just now
        if (!AppendWithLayerTool(out, shown, texts, number)) return false;
    } else {
        if (!texts.empty()) InfoBox("Layer " + std::to_string(number) + "\r\n" + TextLines({6424, 6425}));
        if (!AppendToolPaths(out, shown, number)) return false;
    }
    CheckInsidePlate(out.records, start);
    return true;
}

bool CollectLayer(TCollection& out, int number, int position, bool withPaths)
{
    const auto layer = FileThere(LayerFileName(number)) ? ReadVectors(LayerFileName(number)) : TVectorArray();
    if (!layer) return Fail(ErrorBlockRead);
    if (withPaths) return CollectPaths(out, *layer, number);
    const auto texts = TextsOfLayer(out.texts, number);
    if (layer->empty() && texts.empty()) return true;
    if (!BeginsWithToolPath(*layer)) out.records.push_back({KindLayer, float(position), 0, NumberToKeep(number)});
    AppendRecords(out, *layer);
    return AppendTexts(out, texts);
}

}  // namespace

bool WriteLayersForExport(std::string_view target, const TOutputLayerList& layers, bool withPaths)
{
    ErrorCode = 0;
    LastCollection = {};
    if (!ReturnSelectionToLayer()) return Fail(ErrorAborted);          // its file is where exports are collected
    TCollection out{.records = {}, .texts = ReadTextStore(), .tools = GetParam(ToolTableBlock), .machined = {}};
    for (size_t i = 0; i < layers.size(); i++) {
        const size_t start = out.records.size();
        if (!CollectLayer(out, layers[i], int(i), withPaths)) return false;
        for (auto& r : std::span(out.records).subspan(start))
            if (r.kind == KindPathHead) r.z = NumberToKeep(layers[i]);
    }
    if (out.records.empty()) return Fail(ErrorNoData);
    return WriteVectorFile(target, out.records);
}

bool MarkOwnLayers(std::string_view file)
{
    const auto collected = ReadVectors(file);
    if (!collected) return false;
    TVectorArray records;
    float current = -1;
    const auto mark = [&](float layer) {
        if (layer >= 0 && std::exchange(current, layer) != layer) records.push_back({KindLayer, layer, 0, 0});
    };
    for (size_t i = 0; i < collected->size(); i++) {
        auto r = (*collected)[i];
        const bool beginsPath = r.kind == KindBoxMin && i + 2 < collected->size() && (*collected)[i + 2].kind == KindPathHead;
        if (beginsPath) mark((*collected)[i + 2].z - 1);
        if ((r.kind == KindEmpty && r.z > 0) || (r.kind == KindLayer && r.y == 0)) {
            mark(r.z > 0 ? r.z - 1 : +r.x);
            continue;
        }
        if (r.kind == KindPathHead) r.z = 0;
        records.push_back(r);
    }
    return WriteVectorFile(file, records);
}

void NoteExportWentOut() { LastCollection.wentOut = true; }

void CountSerialNumbersOn()
{
    const auto [texts, wentOut] = std::exchange(LastCollection, {});
    if (!wentOut || texts.empty()) return;
    auto store = ReadTextStore();
    std::vector<TTextLineRecord*> lines;
    for (const size_t text : texts) lines.push_back(&store.lines.at(text).line);
    AdvanceSerialNumbers(lines, store.header.serialStart);
    for (const size_t text : texts) store.lines[text].frame = LayoutTextLine(store.header, store.lines[text].line);
    WriteTextStore(store);
}
