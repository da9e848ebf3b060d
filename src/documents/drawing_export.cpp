#include "documents/drawing_export.h"

#include <algorithm>
#include <charconv>
#include <cstdlib>
#include <string>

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
#include "store/tool_table.h"
#include "text/text_layout.h"
#include "tools/path_file_tools.h"
#include "tools/tool_dialog.h"
#include "ui/widgets/choice_box.h"
#include "ui/widgets/fields.h"
#include "ui/work_area.h"

namespace {

struct TCollection {
    TVectorArray records;
    TTextStore texts;
    TToolTable tools;
    std::vector<int> machined;                // layers, one for each tool number
};

// --- texts ---------------------------------------------------------------------------------------

bool AppendTexts(TCollection& out, int layer)              // false: stopped by the user
{
    for (auto& [line, frame] : out.texts.lines) {
        if (line.layer != layer || !TextLineHasText(line)) continue;
        if (EscPressed()) return Fail(ErrorAborted);
        frame = LayoutTextLine(out.texts.header, line);
        if (!WriteTextLineVectors(out.texts.header, line, frame, out.records)) return false;
        AdvanceSerialNumber(line, out.texts.header.serialStart);
    }
    return true;
}

// --- layers as they are --------------------------------------------------------------------------

void AppendLayer(TCollection& out, const TVectorArray& layer)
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
    if (ChooseTool(GetProgramText(1509), out.tools, index, ToolPagePlain) && out.tools[size_t(layer)].WSt != 0) PutParam(ToolTableBlock, out.tools);
}

// Two layers with the same tool number must mean the same tool: the machine changes by the number alone.
int LayerWithOtherTool(const TCollection& out, int layer)
{
    for (const int other : out.machined)
        if (IsOtherToolOfStation(out.tools[size_t(other)], out.tools[size_t(layer)])) return other;
    return -1;
}

bool CheckToolConflict(TCollection& out, int layer)
{
    const int other = LayerWithOtherTool(out, layer);
    out.machined.push_back(layer);
    if (other < 0) return true;
    const auto answer = AskAboutTool("Layer: " + std::to_string(other) + " + " + std::to_string(layer) + "\r\n" +
                                     GetProgramText(1496) + ' ' + GetProgramText(1497));
    if (answer == TToolAnswer::GoOn) return true;
    if (answer == TToolAnswer::Cancel) return false;
    ChooseToolOfLayer(out, layer);
    InfoBox(TextLines({1498, 1499}));
    return false;
}

bool PrepareTool(TCollection& out, int layer)              // false: the user wants no output
{
    while (out.tools[size_t(layer)].WSt == 0) {
        const auto answer = AskAboutTool("Layer: " + std::to_string(layer) + "  " + GetProgramText(508));
        if (answer != TToolAnswer::Choose) return answer == TToolAnswer::GoOn;
        ChooseToolOfLayer(out, layer);
    }
    return CheckToolConflict(out, layer);
}

void CheckInsidePlate(const TVectorArray& records, size_t start)
{
    const auto box = VectorArrayExtents({records.begin() + ptrdiff_t(start), records.end()});
    constexpr float near = 0.0005f;
    const bool beyond = box.min.x < PlateExtents.min.x - near || box.min.y < PlateExtents.min.y - near ||
                        box.max.x > PlateExtents.max.x + near || box.max.y > PlateExtents.max.y + near;
    if (beyond) InfoBox(TextLines({1505, 1973}));
}

bool AppendPathsOfLayer(TCollection& out, const TVectorArray& layer, int number)
{
    if (!PrepareTool(out, number)) return Fail(ErrorAborted);
    const auto& tool = out.tools[size_t(number)];
    const size_t start = tool.WSt ? StartPathHeader(out.records, number, tool, 0) : out.records.size();
    if (!AppendMachinedContours(layer, number, tool, out.records) || !AppendTexts(out, number)) return false;
    CheckInsidePlate(out.records, start);
    if (tool.WSt) FinishPathHeader(out.records, start);
    return true;
}

// --- one layer -----------------------------------------------------------------------------------

bool CollectLayer(TCollection& out, int number, int position, bool withPaths)
{
    const auto layer = FileThere(LayerFileName(number)) ? ReadVectors(LayerFileName(number)) : TVectorArray();
    if (!layer) return Fail(ErrorBlockRead);
    const bool texts = std::ranges::any_of(out.texts.lines, [=](const TTextSlot& slot) { return slot.line.layer == number && TextLineHasText(slot.line); });
    if (layer->empty() && !texts) return true;

    const bool paths = BeginsWithToolPath(*layer);
    if (withPaths && !paths) return AppendPathsOfLayer(out, *layer, number);
    if (withPaths && !CheckPathTools(*layer)) return Fail(ErrorAborted);
    if (!paths) out.records.push_back({KindLayer, float(position), 0, 0});
    const size_t start = out.records.size();
    AppendLayer(out, *layer);
    if (!withPaths) return AppendTexts(out, number);
    CheckInsidePlate(out.records, start);
    return true;
}

}  // namespace

bool WriteLayersForExport(std::string_view target, const TOutputLayerList& layers, bool withPaths)
{
    ErrorCode = 0;
    if (!ReturnSelectionToLayer()) return Fail(ErrorAborted);          // its file is where exports are collected
    TCollection out{.records = {}, .texts = ReadTextStore(), .tools = GetParam<TToolTable>(ToolTableBlock), .machined = {}};
    for (size_t i = 0; i < layers.size(); i++)
        if (!CollectLayer(out, layers[i], int(i), withPaths)) return false;
    if (out.records.empty()) return Fail(ErrorNoData);
    return WriteVectorFile(target, out.records) && WriteTextStore(out.texts);
}
