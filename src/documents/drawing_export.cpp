#include "documents/drawing_export.h"

#include <algorithm>
#include <utility>

#include "documents/collected_job.h"
#include "services/drawing_state.h"
#include "services/error_reporter.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/layer_files.h"
#include "store/path_header.h"
#include "store/selection.h"
#include "text/text_layout.h"

static struct { std::vector<size_t> texts; bool wentOut = false; } LastCollection;     // texts by their places in the store

bool FailWithoutData(const TOutputLayerList& layers)
{
    constexpr int allAreGrey = 6433;
    const auto isGrey = [&](int layer) { return std::ranges::find(layers, layer) == layers.end(); };
    const auto texts = ReadTextStore();
    for (int layer = 0; layer <= HighestLayer; layer++) {
        if (!isGrey(layer) || (LayerRecordCounts[layer] == 0 && TextsOfLayer(texts, layer).empty())) continue;
        InfoBox(GetProgramText(allAreGrey));
        return Fail(ErrorAborted);
    }
    return Fail(ErrorNoData);
}

bool WriteLayersForExport(std::string_view target, const TOutputLayerList& layers, bool withPaths, bool asks)
{
    ErrorCode = 0;
    LastCollection = {};
    if (!ReturnSelectionToLayer()) return Fail(ErrorAborted);          // its file is where exports are collected
    TCollection out{.texts = ReadTextStore(), .tools = GetParam(ToolTableBlock)};
    const auto drawing = ReadAllLayers();
    if (!drawing) return Fail(ErrorBlockRead);
    if (!(withPaths ? CollectJob(out, *drawing, layers, asks) : CollectDrawing(out, *drawing, layers))) return false;
    if (withPaths) LastCollection.texts = out.textsInIt;   // a drawing for the customer uses up no number
    if (out.records.empty()) return FailWithoutData(layers);
    UnlinkPaths(out.records);
    return WriteVectorFile(target, out.records);
}

bool WriteDrawingOfJob(std::string_view target, const TOutputLayerList& layers)
{
    const auto job = LastCollection;
    const bool written = WriteLayersForExport(target, layers, false);
    LastCollection = job;
    return written;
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
        if (const auto rest = std::span(*collected).subspan(i); BeginsPath(rest)) mark(LayerOfPath(rest));
        if ((r.kind == KindEmpty && r.z > 0) || (r.kind == KindLayer && r.y == 0)) {
            mark(r.z > 0 ? LayerOfZ(r.z) : +r.x);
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
