#include "edit/path_collection.h"

#include <algorithm>
#include <utility>

#include "services/file_handles.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/correction_parameters.h"
#include "store/layer_choice.h"
#include "store/layer_files.h"
#include "store/layer_window.h"
#include "store/path_header.h"
#include "store/undo.h"
#include "ui/drawing.h"
#include "ui/vector_painter.h"
#include "ui/widgets/choice_box.h"
#include "ui/work_area.h"

namespace {

constexpr int LastByWish = 10;

// In the order in which a machine shall work them off.
std::vector<int> LayersInOrder(int flags)
{
    std::vector<int> layers;
    for (int i = 0; i < PathLayerCount; i++) {
        const int layer = flags & CollectUpwards ? i : PathLayerCount - 1 - i;
        if (layer != LastByWish || !(flags & CollectLayer10Last)) layers.push_back(layer);
    }
    if (flags & CollectLayer10Last) layers.push_back(LastByWish);
    const auto correction = GetParam(CorrectionBlock);
    if (flags & CollectChosen) std::erase_if(layers, [&](int layer) { return !correction.PathLayers[layer]; });
    return layers;
}

// Complete, whoever wrote it: with its box, its length and its end.
TVectorArray ReadPath(const std::string& file)
{
    auto path = ReadVectorFile(file);
    if (path.size() <= PathHeaderLength) return {};
    if (!BeginsPath(path)) return path;
    if (path.back().kind != KindPathEnd) path.push_back({KindPathEnd, 0, 0, 0});
    UpdatePathBoxes(path);
    return path;
}

bool HasRoomFor(const std::string& file)
{
    constexpr int64_t megabyte = 1 << 20, reserve = 500;
    return CheckDiskSpace(FileByteSize(file) / megabyte + reserve) == 0;
}

}  // namespace

void WriteLayersToVectorFile(std::string_view target, int flags)
{
    const auto family = flags & CollectPathLayers ? PathLayers3D : ReliefPathLayers;
    TVectorArray paths;
    int error = 0;
    if (!(flags & CollectKeepsWorkArea)) ClearWorkArea();
    for (const int layer : LayersInOrder(flags)) {
        const auto file = LayerFileOfFamily(family, layer);
        if (!FileThere(file)) continue;
        const auto path = ReadPath(file);
        if (path.empty()) continue;
        if (!HasRoomFor(file)) {
            error = ErrorDiskSpace;
            continue;
        }
        DrawVectorFile(file, CopyMode, LayerColor(layer), 0);
        Append(paths, path);
    }
    const bool written = flags & CollectAppends ? AppendVectorFile(target, paths) : WriteVectorFile(target, paths);
    if (written) ErrorCode = error;
}

void TakePathLayer(int layer)
{
    auto correction = GetParam(CorrectionBlock);
    if (!std::exchange(correction.PathLayers[layer], 1)) PutParam(CorrectionBlock, correction);
}

// --- into a layer of the drawing -----------------------------------------------------------------

enum TWayOfCopying { Cancelled = 0, AddPaths = 1, ReplaceLayer = 2 };

static TWayOfCopying AskWayOfCopying(int layer)
{
    if (LayerRecordCounts[layer] == 0) return AddPaths;
    const int answer = ShowChoiceBox(GetProgramText(2080), TextLines({2081, 2082}),
                                     {{GetProgramText(2083), "OK"}, {GetProgramText(2084), "LOESCHEN"}, {GetProgramText(TextCancel), "Abbruch"}}, 2, 3);
    return answer == AddPaths || answer == ReplaceLayer ? TWayOfCopying(answer) : Cancelled;
}

void CopyLayerInto(TLayerFamily family, int flags)
{
    const auto used = [=](int layer) { return VectorRecordCount(LayerFileOfFamily(family, layer)) > 0; };
    if (std::ranges::none_of(LayersInOrder(flags), used)) return ErrorBox(MessageNothingThere);
    const auto layer = ChooseLayer(CurrentLayer);
    if (!layer) return;
    const auto way = AskWayOfCopying(*layer);
    if (way == Cancelled) return;
    flags |= family == PathLayers3D ? CollectPathLayers : CollectReliefPathLayers;
    if (way == AddPaths) flags |= CollectAppends;
    if (family == PathLayers3D && !GetParam(CorrectionBlock).ClearingFirst) flags |= CollectLayer10Last;
    TakeUndoSnapshot();
    WriteLayersToVectorFile(LayerFileName(*layer), flags);
    UpdateLayerCount(*layer);
    LetLayerGoOut(*layer);
}
