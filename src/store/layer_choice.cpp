#include "store/layer_choice.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>
#include <vector>

#include "services/current_command.h"
#include "services/file_handles.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/session_log.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/drawing_texts.h"
#include "store/layer_files.h"
#include "store/layer_window.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/text_store.h"
#include "store/undo.h"
#include "ui/drawing.h"
#include "ui/main_caption.h"
#include "ui/main_window.h"
#include "ui/vector_painter.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/status_message.h"
#include "ui/world_view.h"

bool (*LayerWindowProc)(int mode, TLayerFlags& flags) = RunLayerWindow;

namespace {

void AnnounceCurrentLayer()
{
    DrawLayerButton(CurrentLayer, false);
    UpdateMainCaption();
    LogError(CurrentCommand, "AktLayer# " + std::to_string(CurrentLayer));
}

void TellWhatMoved(int layer)
{
    constexpr int movedTo = 6660, element = 6664, elements = 6665;
    const auto count = ElementsOf(ReadVectorFile(SelectionFile)).size();
    const auto what = std::to_string(count) + ' ' + GetProgramText(count == 1 ? element : elements);
    ShowStatusMessage(GetProgramText(movedTo) + ' ' + std::to_string(layer) + ": " + what, ColorSelected);
}

}  // namespace

bool RunLayerChoice(int mode, TLayerFlags& flags) { return LayerWindowProc && LayerWindowProc(mode, flags); }

void LetLayerGoOut(int layer)
{
    auto flags = GetParam(OutputLayersBlock);
    flags[layer] |= IsMilled;
    PutParam(OutputLayersBlock, flags);
}

void ChooseLayers(bool withRedraw)
{
    DrawLayerButton(CurrentLayer, true);
    const int before = CurrentLayer;
    const bool changed = RunLayerChoice(withRedraw ? ChooseCurrentAndShownLayers : ChooseCurrentLayer, LayerActive);
    const int chosen = std::exchange(CurrentLayer, before);
    if (chosen == before || ReturnSelectionToLayer()) CurrentLayer = chosen;
    AnnounceCurrentLayer();
    if (changed && withRedraw) RedrawInMode(ModeDrawing);
}

std::optional<int> LayerUnderPointer()
{
    constexpr int rowHeight = 20;
    if (!LayerBarRegion.Used || !LayerBarRegion.Contains(MouseX, MouseY)) return {};
    const int layer = (MouseY - LayerBarRegion.y1) / rowHeight;
    return layer > HighestLayer ? std::nullopt : std::optional(layer);
}

void SelectLayerInBar()
{
    const auto layer = LayerUnderPointer();
    if (!layer || layer == CurrentLayer) return;
    const bool moves = SelectionActive && !SelectionParked;               // what is picked in a module keeps its home
    if (moves) {
        TakeUndoSnapshot();
        DrawVectorFile(SelectionFile, CopyMode, LayerColor(*layer), 0);
    }
    CurrentLayer = *layer;
    if (moves) SetSelectionActive(true);                  // it belongs to this layer now
    AnnounceCurrentLayer();
    if (!moves) return;
    Delay(200);
    DrawVectorFile(SelectionFile, CopyMode, ColorSelected, 0);
    TellWhatMoved(*layer);
}

void EmptyLayer(int layer)
{
    CreateEmptyFile(LayerFileName(layer));
    LayerRecordCounts[layer] = 0;
}

void DeleteChosenLayers()
{
    TLayerFlags marked{};
    if (!RunLayerChoice(MarkLayersToEmpty, marked) || !ReturnSelectionToLayer()) return;
    TakeUndoSnapshot();
    for (int layer = 0; layer <= HighestLayer; layer++)
        if (marked[layer]) EmptyLayer(layer);
    RedrawInMode(ModeDrawing);
}

void ClearWLayerFiles()
{
    for (int layer = 0; layer < PathLayerCount; layer++) CreateEmptyFile(WLayerFileName(layer));
}

void CreateMissingLayerFiles()
{
    for (int layer = 0; layer <= HighestLayer; layer++) EnsureFile(LayerFileName(layer));
}

void EnsureLayerCount(int count)
{
    if (count - 1 <= HighestLayer) return;
    HighestLayer = count - 1;
    CreateMissingLayerFiles();
    auto settings = GetParam(ViewBlock);
    settings.NumberOfLayers = int16_t(count);
    PutParam(ViewBlock, settings);
    SaveParamFile();                                      // after a crash the program must know how many there are
}

void RaiseLayerCount(int highest)
{
    if (highest <= HighestLayer) return;
    EnsureLayerCount(highest + 1);
    InfoBox(TextLines({1513, 1514}));
}

bool LayerHoldsWork(int layer)
{
    const auto isHomeOf = [=](std::string_view file, bool used) {
        const auto home = used && VectorRecordCount(file) > 0 ? ReadHome(file) : std::nullopt;
        return home && home->layer == layer;
    };
    return VectorRecordCount(LayerFileName(layer)) > 0 || isHomeOf(SelectionFile, SelectionActive) || isHomeOf(ParkedFile, SelectionParked) ||
        (FileThere(TextStoreFile) && CountTextLines(layer) > 0);
}

void ShowAllUsedLayers()
{
    int highest = LayerCount - 1;
    while (highest > HighestLayer && !LayerHoldsWork(highest)) highest--;
    if (std::exchange(HighestLayer, highest) < highest) CreateMissingLayerFiles();
    if (CurrentLayer > HighestLayer) CurrentLayer = 0;
}

// --- what the drawing holds ---

TDrawingContent CheckDrawingContent()
{
    return {AnyLayerFileUsed(DrawingLayers) || ElementsAwayFromLayers(), DrawingTexts.any()};
}

// --- filled contours, line by line ---

namespace {

// Where the level cuts the contours, from left to right. Empty when it meets a point or finds an odd number.
std::vector<float> CrossingsAt(const TVectorArray& records, double level)
{
    std::vector<float> crossings;
    for (size_t i = 1; i < records.size(); i++) {
        const auto &from = records[i - 1], &to = records[i];
        if (to.y == level) return {};
        if (to.kind != KindPoint || (from.y < level) == (to.y < level)) continue;
        crossings.push_back(float(from.x + (level - from.y) / (double(to.y) - from.y) * (double(to.x) - from.x)));
    }
    if (crossings.size() % 2) return {};
    std::sort(crossings.begin(), crossings.end());
    return crossings;
}

}  // namespace

void FillContoursByScanLines(const TVectorArray& records, int color, float spacing)
{
    constexpr int tries = 6;
    float lowest = 1e9f, highest = -1e9f;
    for (const auto& r : records) {
        if (r.kind != KindPoint && r.kind != KindLine) continue;
        lowest = std::min(lowest, +r.y);
        highest = std::max(highest, +r.y);
    }
    if (!(spacing > 0)) return;
    SetPenColor(color);
    for (double level = highest - spacing / 20; level > lowest && !EscPressed(); level -= spacing) {
        auto crossings = CrossingsAt(records, level);
        for (int i = 1; i < tries && crossings.empty(); i++) crossings = CrossingsAt(records, level += spacing / 20);
        for (size_t i = 0; i + 1 < crossings.size(); i += 2) {
            WorldMoveTo(crossings[i], float(level));
            WorldLineTo(crossings[i + 1], float(level));
        }
    }
}
