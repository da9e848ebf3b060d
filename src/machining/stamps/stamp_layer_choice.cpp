#include "machining/stamps/stamp_layer_choice.h"

#include "paths/stamp_layers.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/correction_parameters.h"
#include "store/file_contents.h"
#include "store/layer_files.h"
#include "store/path_header.h"
#include "ui/widgets/parameter_dialog.h"

namespace {

constexpr int StampLayerCount = 12;

// "#2 [3D]": which one it is, and what it holds.
std::string LabelOf(int layer)
{
    const auto file = WLayerFileName(layer);
    const bool hasPaths = VectorRecordCount(file) > int(std::size(TPathHeader{}.records));
    const std::string content = !hasPaths ? "-" : FileHasLines(file) ? "3D" : "2D";
    const auto name = layer == StampClearingLayer ? GetProgramText(1439) : layer == StampProfileLayer ? GetProgramText(1440) : '#' + std::to_string(layer);
    return name + " [" + content + ']';
}

}  // namespace

bool ChooseStampLayers()
{
    auto params = GetParam<TCorrectionParams>(CorrectionBlock);
    std::vector<TParamDialogItem> items;
    const auto add = [&](std::string caption, bool yes) { items.push_back({.Caption = std::move(caption), .Kind = 'C', .Value = float(yes), .Min = 0, .Max = 1}); };
    for (int layer = 0; layer < StampLayerCount; layer++) add(LabelOf(layer), params.PathLayers[layer] != 0);
    add(GetProgramText(671), params.LayerChoice1 == 0);
    add(GetProgramText(1284), params.LayerChoice2 == 0);
    if (!RunParamDialog(GetProgramText(920), items, {.Position = DialogTopRight})) return false;

    for (int layer = 0; layer < StampLayerCount; layer++) params.PathLayers[layer] = items[size_t(layer)].Value == 1;
    params.LayerChoice1 = items[StampLayerCount].Value != 1;
    params.LayerChoice2 = items[StampLayerCount + 1].Value != 1;
    PutParam(CorrectionBlock, params);
    return true;
}
