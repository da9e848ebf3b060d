#include "edit/path_collection.h"

#include <algorithm>
#include <string>
#include <utility>
#include <vector>

#include "services/file_handles.h"
#include "services/parameter_store.h"
#include "services/vector_arrays.h"
#include "services/whole_files.h"
#include "services/work_file_names.h"
#include "store/correction_parameters.h"
#include "store/layer_files.h"
#include "store/path_header.h"
#include "store/taken_paths.h"
#include "ui/drawing.h"
#include "ui/vector_painter.h"
#include "ui/work_area.h"

namespace {

constexpr int PathLayerCount = 16, LastByWish = 10;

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

bool HasPathHead(const TVectorArray& records)
{
    return records[0].kind == KindBoxMin && records[1].kind == KindBoxMax && records[2].kind == KindPathHead && records[3].kind == KindPathIndex;
}

// Complete, whoever wrote it: with its box, its length and its end.
TVectorArray ReadPath(const std::string& file)
{
    constexpr size_t headLength = std::size(TPathHeader{}.records);
    auto path = ReadVectorFile(file);
    if (path.size() <= headLength) return {};
    if (!HasPathHead(path)) return path;
    if (path.back().kind != KindPathEnd) path.push_back({KindPathEnd, 0, 0, 0});
    UpdatePathBoxes(path);
    return path;
}

bool HasRoomFor(const std::string& file)
{
    constexpr int64_t megabyte = 1 << 20, reserve = 500;
    return CheckDiskSpace(FileByteSize(file) / megabyte + reserve) == 0;
}

std::string ChecksumsOf(TLayerFamily family)
{
    std::string sums;
    for (int layer = 0; layer < PathLayerCount; layer++)
        if (const auto file = LayerFileOfFamily(family, layer); FileByteSize(file) > 0) sums += ChecksumOfFile(file) + '\n';
    return sums;
}

}  // namespace

TCollectedPaths ReadPathLayers(int flags)
{
    const auto family = flags & CollectPathLayers ? PathLayers3D : ReliefPathLayers;
    TCollectedPaths collected;
    for (const int layer : LayersInOrder(flags)) {
        const auto file = LayerFileOfFamily(family, layer);
        if (!FileThere(file)) continue;
        const auto path = ReadPath(file);
        if (path.empty()) continue;
        if (!HasRoomFor(file)) {
            collected.error = ErrorDiskSpace;
            continue;
        }
        DrawVectorFile(file, CopyMode, LayerColor(layer), 0);
        collected.paths.insert(collected.paths.end(), path.begin(), path.end());
    }
    return collected;
}

bool PathsWait(TLayerFamily family)
{
    return AnyLayerFileUsed(family) && (!FileThere(NoteOfTaken(family)) || ReadWholeFile(NoteOfTaken(family)) != ChecksumsOf(family));
}

void NotePathsTaken(TLayerFamily family) { WriteWholeFile(NoteOfTaken(family), ChecksumsOf(family)); }

void WriteLayersToVectorFile(std::string_view target, int flags)
{
    if (!(flags & CollectKeepsWorkArea)) ClearWorkArea();
    const auto [paths, error] = ReadPathLayers(flags);
    const bool written = flags & CollectAppends ? AppendVectorFile(target, paths) : WriteVectorFile(target, paths);
    if (written) ErrorCode = error;
}

void TakePathLayer(int layer)
{
    auto correction = GetParam(CorrectionBlock);
    if (!std::exchange(correction.PathLayers[layer], 1)) PutParam(CorrectionBlock, correction);
}
