#include "documents/incoming_drawing.h"

#include <algorithm>
#include <utility>

#include "documents/new_drawing.h"
#include "documents/vector_import.h"
#include "services/file_handles.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/file_changes.h"
#include "store/file_contents.h"
#include "store/layer_choice.h"
#include "store/layer_files.h"
#include "store/selection.h"

namespace {

constexpr int MessageIncomplete = 5;

std::string BytesOf(const TVectorArray& records) { return {reinterpret_cast<const char*>(records.data()), records.size() * sizeof(TVectorRecord)}; }

int HighestLayerOf(const TIncomingDrawing& drawing)
{
    int highest = LayerCount - 1;
    while (highest > 0 && drawing.layers[size_t(highest)].empty()) highest--;
    return highest;
}

void RaiseLayerCount(int highest)
{
    if (highest <= HighestLayer) return;
    EnsureLayerCount(highest + 1);
    InfoBox(TextLines({1513, 1514}));
}

bool TakePlaces(const std::vector<TFileContent>& files)
{
    if (ReplaceFiles(files)) return true;
    ErrorBox(MessageShortWrite);
    return false;
}

}  // namespace

bool ReplaceDrawing(TIncomingDrawing drawing)
{
    RaiseLayerCount(HighestLayerOf(drawing));
    std::vector<TFileContent> files{
        {std::string(TextStoreFile), TextStoreBytes({drawing.textSettings, drawing.texts})},
        {"RAHMEN.TMP", drawing.frame},
        {"EIGENSCH.TMP", std::move(drawing.properties)},
        {std::string(SelectionFile), {}},                                // selected elements would return into the new drawing
        SelectionNote(false, 0),
    };
    for (int layer = 0; layer <= HighestLayer; layer++) files.push_back({LayerFileName(layer), std::move(drawing.layers[size_t(layer)])});
    if (!TakePlaces(files)) return false;
    EmptyWorkFiles(WorkEverything & ~(WorkLayers | WorkTexts | WorkFrame | WorkObjectProperties));
    CountAllLayers();
    return true;
}

bool AddToDrawing(const TIncomingDrawing& drawing)
{
    std::vector<TFileContent> files;
    for (int layer = 0; layer < LayerCount; layer++) {
        const auto& records = drawing.layers[size_t(layer)];
        if (records.empty()) continue;
        const auto name = LayerFileName(layer);
        const auto there = FileThere(name) ? ReadVectors(name) : TVectorArray();
        if (!there) return false;
        files.push_back({name, BytesOf(*there) + records});
    }
    if (!drawing.texts.empty()) {
        auto store = ReadTextStore();
        store.lines.insert(store.lines.end(), drawing.texts.begin(), drawing.texts.end());
        if (store.lines.size() > MaxTextLines) return ErrorBox(3849), false;
        files.push_back({std::string(TextStoreFile), TextStoreBytes(store)});
    }
    RaiseLayerCount(HighestLayerOf(drawing));
    if (!TakePlaces(files)) return false;
    CountAllLayers();
    return true;
}

void AddRecord(TIncomingDrawing& drawing, int layer, const TVectorRecord& record)
{
    drawing.layers[size_t(layer)].append(reinterpret_cast<const char*>(&record), sizeof record);
}

bool AddPoint(TIncomingDrawing& drawing, int layer, const TVectorRecord& point)
{
    const bool starts = point.kind == KindContour || point.kind == KindPenUp || StartsGroupShape(point);
    if (!IsPossiblePoint(point)) {
        drawing.startLost = drawing.startLost || starts;
        return false;
    }
    const bool standsIn = std::exchange(drawing.startLost, false) && !starts;
    if (standsIn) AddRecord(drawing, layer, {KindContour, point.x, point.y, 0});
    if (!standsIn || point.kind != KindPoint) AddRecord(drawing, layer, point);
    return true;
}

int LayerOfFile(int layer) { return std::min(layer, std::max(HighestLayer, LayerCount - 2)); }

void TellDamagedFile(std::string_view name) { InfoBox(std::string(name) + "\r\n" + GetProgramText(MessageIncomplete)); }
