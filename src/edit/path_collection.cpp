#include "edit/path_collection.h"

#include <algorithm>
#include <set>
#include <utility>

#include "services/file_handles.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/whole_files.h"
#include "store/correction_parameters.h"
#include "store/extents.h"
#include "store/layer_choice.h"
#include "store/layer_files.h"
#include "store/layer_window.h"
#include "store/path_header.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/undo.h"
#include "tools/path_file_tools.h"
#include "ui/drawing.h"
#include "ui/vector_painter.h"
#include "ui/widgets/choice_box.h"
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
        paths.insert(paths.end(), path.begin(), path.end());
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

static TWayOfCopying AskWayOfCopying(int layer, bool madeAnew)
{
    if (LayerRecordCounts[layer] == 0) return AddPaths;
    const int answer = ShowChoiceBox(GetProgramText(2080), TextLines({2081, 2082}),
                                     {{GetProgramText(2083), "OK"}, {GetProgramText(2084), "LOESCHEN"}, {GetProgramText(609), "Abbruch"}},
                                     ReplaceLayer, 3, madeAnew ? ReplaceLayer : AddPaths);
    return answer == AddPaths || answer == ReplaceLayer ? TWayOfCopying(answer) : Cancelled;
}

namespace {

constexpr std::string_view CopyNote = "COPIED.SUM";        // the layer that got paths last, and a checksum of them

std::string NoteOfCopy(int layer) { return std::to_string(layer) + ' ' + ChecksumOfFile(LayerFileName(layer)); }

TVectorArray LastCopy(int& layer)              // empty when it has changed since
{
    const auto note = FileThere(CopyNote) ? ReadWholeFile(CopyNote) : "";
    layer = std::clamp(std::atoi(note.c_str()), 0, HighestLayer);
    return note == NoteOfCopy(layer) ? ReadVectorFile(LayerFileName(layer)) : TVectorArray{};
}

// By the same tools and in the same place. Roughing and finishing of a relief belong together.
bool AreMadeAnew(const TVectorArray& paths, const TVectorArray& before)
{
    const auto toolsOf = [](const TVectorArray& records) {
        std::set<std::string> tools;
        for (const auto& path : CollectPathTools(records)) tools.insert(std::to_string(path.Tool.WSt) + path.Tool.FrText.str());
        return tools;
    };
    if (before.empty() || toolsOf(paths) != toolsOf(before)) return false;
    const auto a = VectorArrayExtents(paths), b = VectorArrayExtents(before);
    return a.min.x < b.max.x && b.min.x < a.max.x && a.min.y < b.max.y && b.min.y < a.max.y;
}

}  // namespace

void CopyLayerInto(TLayerFamily family, int flags)
{
    constexpr int firstOfPaths = 16;          // where milling puts its own
    const auto used = [=](int layer) { return VectorRecordCount(LayerFileOfFamily(family, layer)) > 0; };
    if (std::ranges::none_of(LayersInOrder(flags), used)) return ErrorBox(MessageNothingThere);
    TVectorArray paths;
    for (const int number : LayersInOrder(flags))
        if (used(number)) std::ranges::copy(ReadPath(LayerFileOfFamily(family, number)), std::back_inserter(paths));
    int last = 0;
    const bool madeAnew = AreMadeAnew(paths, LastCopy(last));
    const auto layer = ChooseLayer(madeAnew ? last : EmptyLayerFrom(firstOfPaths));
    if (!layer) return;
    const auto way = AskWayOfCopying(*layer, madeAnew && *layer == last);
    if (way == Cancelled) return;
    const bool alone = way == ReplaceLayer || LayerRecordCounts[*layer] == 0;
    flags |= family == PathLayers3D ? CollectPathLayers : CollectReliefPathLayers;
    if (way == AddPaths) flags |= CollectAppends;
    if (family == PathLayers3D && !GetParam(CorrectionBlock).ClearingFirst) flags |= CollectLayer10Last;
    TakeUndoSnapshot();
    WriteLayersToVectorFile(LayerFileName(*layer), flags);
    UpdateLayerCount(*layer);
    if (alone) WriteWholeFile(CopyNote, NoteOfCopy(*layer));
    else DeleteFileIfThere(CopyNote);
    LetLayerGoOut(*layer);
}
