#include "edit/path_collection.h"

#include <algorithm>
#include <ranges>
#include <string>
#include <utility>
#include <vector>

#include "services/file_handles.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/whole_files.h"
#include "services/work_file_names.h"
#include "store/correction_parameters.h"
#include "store/file_contents.h"
#include "store/layer_choice.h"
#include "store/layer_files.h"
#include "store/layer_window.h"
#include "store/path_header.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/tool_table.h"
#include "store/undo.h"
#include "tools/operation_list.h"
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

std::string_view NoteOfTaken(TLayerFamily family) { return family == PathLayers3D ? "WLayer.OUT" : "PLayer.OUT"; }

std::string ChecksumsOf(TLayerFamily family)
{
    std::string sums;
    for (int layer = 0; layer < PathLayerCount; layer++)
        if (const auto file = LayerFileOfFamily(family, layer); FileByteSize(file) > 0) sums += ChecksumOfFile(file) + '\n';
    return sums;
}

struct TCollected {
    TVectorArray paths;
    int error = 0;
};
TCollected CollectPaths(int flags)
{
    const auto family = flags & CollectPathLayers ? PathLayers3D : ReliefPathLayers;
    TCollected collected;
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

}  // namespace

bool PathsWait(TLayerFamily family)
{
    return AnyLayerFileUsed(family) && (!FileThere(NoteOfTaken(family)) || ReadWholeFile(NoteOfTaken(family)) != ChecksumsOf(family));
}

void NotePathsTaken(TLayerFamily family) { WriteWholeFile(NoteOfTaken(family), ChecksumsOf(family)); }

void WriteLayersToVectorFile(std::string_view target, int flags)
{
    if (!(flags & CollectKeepsWorkArea)) ClearWorkArea();
    const auto [paths, error] = CollectPaths(flags);
    const bool written = flags & CollectAppends ? AppendVectorFile(target, paths) : WriteVectorFile(target, paths);
    if (written) ErrorCode = error;
}

void TakePathLayer(int layer)
{
    auto correction = GetParam(CorrectionBlock);
    if (!std::exchange(correction.PathLayers[layer], 1)) PutParam(CorrectionBlock, correction);
}

// --- into a layer of the drawing -----------------------------------------------------------------

namespace {

// What these were made from, as relief/relief_results.h notes it: its kind stands before a colon.
std::string SourceOf(TLayerFamily family)
{
    const auto note = family == PathLayers3D ? ReliefOfPhotoFile : ReliefOfPathsFile;
    return FileThere(note) ? ReadWholeFile(note) : "";
}

bool HoldsMiddleOf(const TVectorRecord* box, const TVectorRecord* other)
{
    const float x = (other[0].x + other[1].x) / 2, y = (other[0].y + other[1].y) / 2;
    return x >= box[0].x && x <= box[1].x && y >= box[0].y && y <= box[1].y;
}

// Roughing and finishing may have the same tool and cover the same area, but are numbered apart.
bool IsSamePass(const TVectorRecord* a, const TVectorRecord* b)
{
    constexpr int pathIndex = 3;
    return a[0].x == b[0].x && a[0].y == b[0].y && a[1].x == b[1].x && a[1].y == b[1].y && WholeOfFloat(a[pathIndex].z) == WholeOfFloat(b[pathIndex].z);
}

// Those that came from here before the relief or the picture was changed, or that come a second time.
std::vector<TStretch> ReplacedPaths(const TVectorArray& layer, const TVectorArray& added, const std::string& source)
{
    std::vector<TStretch> replaced;
    if (source.empty()) return replaced;
    const auto kind = source.substr(0, source.find(':') + 1);
    const auto news = CollectPathTools(added);
    for (const auto& [tool, record] : CollectPathTools(layer)) {
        const auto made = ReadCamOperation(FindPathOperation(layer, size_t(record)));
        if (made.Kind != OperationCollected || !made.Data.starts_with(kind)) continue;
        const auto* head = &layer[record - RecordsBeforeTool];
        const auto replaces = [&](const TPathTool& now) {
            const auto* newHead = &added[now.Record - RecordsBeforeTool];
            if (made.Data != source) return HoldsMiddleOf(newHead, head);
            return IsSamePass(newHead, head) && now.Tool.WSt == tool.WSt && !IsOtherToolOfStation(now.Tool, tool);
        };
        const size_t first = size_t(record) - RecordsBeforeTool;
        if (std::ranges::any_of(news, replaces)) replaced.push_back({first, EndOfPath(layer, first)});
    }
    return replaced;
}

int LayerToPropose(const TVectorArray& paths, const std::string& source)
{
    constexpr int firstOfPaths = 16;          // where milling puts its own
    for (int layer = 0; layer <= HighestLayer; layer++)
        if (FileHasPathRecords(LayerFileName(layer)) && !ReplacedPaths(ReadVectorFile(LayerFileName(layer)), paths, source).empty()) return layer;
    return EmptyLayerFrom(firstOfPaths);
}

enum TWayOfCopying { Cancelled = 0, AddPaths = 1, ReplaceLayer = 2 };

TWayOfCopying AskWayOfCopying()
{
    const int answer = ShowChoiceBox(GetProgramText(2080), TextLines({2081, 2082}),
                                     {{GetProgramText(2083), "OK"}, {GetProgramText(2084), "LOESCHEN"}, {GetProgramText(609), "Abbruch"}},
                                     AddPaths, 3);
    return answer == AddPaths || answer == ReplaceLayer ? TWayOfCopying(answer) : Cancelled;
}

void LinkToSource(TVectorArray& paths, const std::string& source, const TVectorArray& contours)
{
    if (source.empty()) return;
    int operation = NoOperation;
    for (const auto& [tool, record] : CollectPathTools(paths)) {
        const size_t first = size_t(record) - RecordsBeforeTool;
        const auto path = std::span(paths).subspan(first, EndOfPath(paths, first) - first);
        if (!contours.empty()) operation = RecordCamOperation(OperationCollected, contours, source, path);
        else if (operation == NoOperation) operation = RecordCamOperation(OperationCollected, {paths.begin(), paths.begin() + 2}, source);
        LinkPathToOperation(paths, size_t(record), operation);
    }
}

}  // namespace

void CopyLayerInto(TLayerFamily family, int flags, const TVectorArray& contours)
{
    flags |= family == PathLayers3D ? CollectPathLayers : CollectReliefPathLayers;
    if (family == PathLayers3D && !GetParam(CorrectionBlock).ClearingFirst) flags |= CollectLayer10Last;
    auto [paths, error] = CollectPaths(flags);
    if (paths.empty() && error == 0) return ErrorBox(MessageNothingThere);
    if (paths.empty()) return void(Fail(error));
    const auto source = flags & CollectPart ? "" : SourceOf(family);
    const auto layer = ChooseLayer(LayerToPropose(paths, source));
    if (!layer) return;

    const auto name = LayerFileName(*layer);
    auto records = FileThere(name) ? ReadVectors(name) : TVectorArray();
    if (!records) return;
    const auto replaced = ReplacedPaths(*records, paths, source);
    for (const auto& [first, last] : replaced | std::views::reverse) records->erase(records->begin() + first, records->begin() + last);
    const auto way = records->empty() || !replaced.empty() ? AddPaths : AskWayOfCopying();
    if (way == Cancelled) return;
    if (way == ReplaceLayer) records->clear();
    LinkToSource(paths, source, contours);
    const size_t place = replaced.empty() ? records->size() : std::min(replaced[0].first, records->size());        // before a cut-out that follows
    records->insert(records->begin() + place, paths.begin(), paths.end());
    TakeUndoSnapshot();
    if (WriteVectorFile(name, *records)) ErrorCode = error, NotePathsTaken(family);
    UpdateLayerCount(*layer);
    LetLayerGoOut(*layer);
}
