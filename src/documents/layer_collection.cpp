#include "documents/layer_collection.h"

#include <span>
#include <utility>

#include "documents/property_cuts.h"
#include "documents/tools_of_layers.h"
#include "documents/vector_import.h"
#include "paths/contour_machining.h"
#include "services/file_handles.h"
#include "services/vector_arrays.h"
#include "store/elements.h"
#include "store/layer_files.h"
#include "store/path_header.h"
#include "store/tool_changes.h"
#include "text/missing_fonts.h"
#include "text/text_layout.h"
#include "text/text_options.h"
#include "tools/path_file_tools.h"
#include "ui/widgets/fields.h"

namespace {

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
    out.written.insert(out.written.end(), texts.begin(), texts.end());
    return true;
}

void AppendRecords(TCollection& out, std::span<const TVectorRecord> layer)
{
    for (auto record : layer) {
        if (record.kind == 255) continue;
        if (StartsGroupShape(record)) record = {KindContour, record.x, record.y, 0};
        out.records.push_back(record);
    }
}

// The own number of a layer, for MarkOwnLayers: in the marks of plain layers, in the heads of tool paths, and in an empty record where
// lines go out without a tool, as a mark would choose one. 0: none is told.
float NumberToKeep(int layer) { return float(layer + 1); }

bool AppendWithLayerTool(TCollection& out, const TVectorArray& drawn, const std::vector<size_t>& texts, int number)
{
    const auto& tool = out.tools[number];
    const size_t start = tool.WSt ? StartPathHeader(out.records, number, tool, 0) : out.records.size();
    const auto appendDrawn = [&] { return AppendMachinedContours(WithPartsLast(drawn), number, tool, out.records); };
    if (HasPropertyCuts(drawn) ? !AppendTexts(out, texts) || !appendDrawn() : !appendDrawn() || !AppendTexts(out, texts)) return false;
    if (tool.WSt) FinishPathHeader(out.records, start);
    else if (out.records.size() > start) out.records.insert(out.records.begin() + start, {KindEmpty, 0, 0, NumberToKeep(number)});
    return true;
}

bool AppendToolPaths(TCollection& out, const TVectorArray& layer, int number)
{
    const auto drawn = StretchesWithoutTool(layer);
    if (!CheckPathTools(layer) || (!drawn.empty() && !PrepareTool(out, number, LinesOf(layer)))) return Fail(ErrorAborted);
    size_t taken = 0;
    for (const auto& [first, last] : drawn) {
        AppendRecords(out, std::span(layer).subspan(taken, first - taken));
        if (!AppendWithLayerTool(out, {layer.begin() + first, layer.begin() + last}, {}, number)) return false;
        taken = last;
    }
    AppendRecords(out, std::span(layer).subspan(taken));
    return true;
}

void KeepNumber(TCollection& out, size_t start, int layer)
{
    for (auto& r : std::span(out.records).subspan(start))
        if (r.kind == KindPathHead) r.z = NumberToKeep(layer);
}

}  // namespace

bool CollectToMill(TCollection& out, const TLayersToMill& job)
{
    out.records.clear();
    out.written.clear();
    for (const auto& [number, records, texts] : job) {
        const size_t start = out.records.size();
        if (CollectPathTools(records).empty()) {
            if (records.empty() && texts.empty()) continue;
            const auto before = CutOf(out.tools[number]);
            if (!PrepareTool(out, number, LinesOf(records), !texts.empty())) return Fail(ErrorAborted);
            auto drawn = records;
            FollowTool(drawn, {&before, 1}, CutOf(out.tools[number]));   // as the layer itself did, if the tool was changed just now
            if (!AppendWithLayerTool(out, drawn, texts, number)) return false;
        } else if (!AppendToolPaths(out, records, number)) return false;
        KeepNumber(out, start, number);
    }
    return true;
}

static bool CollectLayer(TCollection& out, int number, int position)
{
    const auto layer = FileThere(LayerFileName(number)) ? ReadVectors(LayerFileName(number)) : TVectorArray();
    if (!layer) return Fail(ErrorBlockRead);
    const auto texts = TextsOfLayer(out.texts, number);
    if (layer->empty() && texts.empty()) return true;
    const size_t start = out.records.size();
    if (!BeginsWithToolPath(*layer)) out.records.push_back({KindLayer, float(position), 0, NumberToKeep(number)});
    AppendRecords(out, *layer);
    KeepNumber(out, start, number);
    return AppendTexts(out, texts);
}

bool CollectDrawing(TCollection& out, const std::vector<int>& layers)
{
    for (size_t i = 0; i < layers.size(); i++)
        if (!CollectLayer(out, layers[i], int(i))) return false;
    return true;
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
