#include "documents/collected_paths.h"

#include <algorithm>
#include <ranges>
#include <span>
#include <string>
#include <vector>

#include "documents/known_contours.h"
#include "documents/known_paths.h"
#include "documents/path_sources.h"
#include "edit/path_collection.h"
#include "paths/contours.h"
#include "screen/menus.h"
#include "services/file_handles.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/whole_files.h"
#include "services/work_file_names.h"
#include "store/correction_parameters.h"
#include "store/extents.h"
#include "store/file_contents.h"
#include "store/layer_choice.h"
#include "store/layer_window.h"
#include "store/path_header.h"
#include "store/tool_table.h"
#include "store/undo.h"
#include "tools/operation_list.h"
#include "tools/path_file_tools.h"
#include "ui/widgets/choice_box.h"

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

struct TNewPaths {
    TVectorArray records;
    std::string source;
    TKnownContours contours = {}, drawn = {}; // what they were made from, and all that is there
    TExtentsRecord box = {};                  // of the former
};

// What it was made from is milled again, or isn't there any more: a text was changed or moved.
bool IsMadeAnew(const TKnownContours& before, const TNewPaths& news)
{
    const auto [low, high] = news.box;
    return std::ranges::any_of(before, [&](const TKnownContour& then) {
        if (IsAmong(news.contours, then)) return true;
        const bool isUnderneath = then.x > low.x && then.x < high.x && then.y > low.y && then.y < high.y;
        const auto isSame = [&](const TKnownContour& now) { return HasSameForm(then, now); };
        return !IsAmong(news.drawn, then) && (isUnderneath || std::ranges::any_of(news.contours, isSame));
    });
}

// Those that came from here before the relief, the picture or the drawing was changed, or that come a second time.
std::vector<TStretch> ReplacedPaths(const TVectorArray& layer, const TNewPaths& news)
{
    std::vector<TStretch> replaced;
    if (news.source.empty()) return replaced;
    const auto kind = news.source.substr(0, news.source.find(':') + 1);
    const auto added = CollectPathTools(news.records);
    for (const auto& path : CollectPathTools(layer)) {
        const auto made = ReadCamOperation(FindPathOperation(layer, size_t(path.Record)));
        if (made.Kind != OperationCollected || !made.Data.starts_with(kind)) continue;
        const size_t first = size_t(path.Record) - RecordsBeforeTool;
        const auto before = ContoursIn(ContoursOfCollected(layer, path));
        const auto replaces = [&](const TPathTool& now) {
            const auto* newHead = &news.records[now.Record - RecordsBeforeTool];
            if (made.Data != news.source || HasReliefOf(PathsOfPhoto)) return HoldsMiddleOf(newHead, &layer[first]);         // or it is engraved in another way
            return IsSamePass(newHead, &layer[first]) && now.Tool.WSt == path.Tool.WSt && !IsOtherToolOfStation(now.Tool, path.Tool);
        };
        const bool areKnown = !before.empty() && !news.contours.empty();
        if (areKnown ? IsMadeAnew(before, news) : std::ranges::any_of(added, replaces))
            replaced.push_back({first, EndOfPath(layer, first)});
    }
    return replaced;
}

int LayerToPropose(const TNewPaths& news)
{
    constexpr int firstOfPaths = 16;          // where milling puts its own
    for (int layer = 0; layer <= HighestLayer; layer++)
        if (FileHasPathRecords(LayerFileName(layer)) && !ReplacedPaths(ReadVectorFile(LayerFileName(layer)), news).empty()) return layer;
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
    auto [paths, error] = ReadPathLayers(flags);
    if (paths.empty() && error == 0) return ErrorBox(MessageNothingThere);
    if (paths.empty()) return void(Fail(error));
    const auto source = flags & CollectPart ? "" : SourceOf(family);
    TNewPaths news{paths, source};
    if (!contours.empty()) news.contours = ContoursIn(contours), news.box = VectorArrayExtents(contours), news.drawn = TMadePaths().drawn;
    const auto layer = ChooseLayer(LayerToPropose(news));
    if (!layer) return;

    const auto name = LayerFileName(*layer);
    auto records = FileThere(name) ? ReadVectors(name) : TVectorArray();
    if (!records) return;
    const auto replaced = ReplacedPaths(*records, news);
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

std::string TextOfPathsIn(TLayerFamily family)
{
    constexpr int waitIn = 7520, wentOut = 7910, reliefs = 9945, stamps = 9929, photographs = 9923;
    const int module = family == ReliefPathLayers ? reliefs : HasReliefOf(PathsOfStamp) ? stamps : photographs;
    return GetProgramText(PathsWait(family) ? waitIn : wentOut) + " \"" + MenuTextOfCommand(module) + '"';
}

std::vector<TVectorArray> ContoursOfStamp()
{
    if (!HasReliefOf(PathsOfStamp) || !AnyLayerFileUsed(PathLayers3D) || !FileThere(StampedFile)) return {};
    auto contours = ReadVectorFile(StampedFile), mirrored = contours;
    const auto box = VectorArrayExtents(contours);
    TransformRecords({MirrorPointsX, box.min.x + box.max.x}, mirrored);
    return {contours, mirrored};
}

void NoteStampGoneOut()
{
    NotePathsTaken(PathLayers3D);
    AppendVectorFile(StampsGoneOut, JoinContours(ContoursOfStamp()));
}

bool TakePathLayers(TReliefResult owner)
{
    constexpr int reallyDelete = 1019;
    if (HasReliefOf(owner)) return true;
    if (PathsWait(PathLayers3D) && !AskYesNo(TextOfPathsIn(PathLayers3D) + "\r\n" + GetProgramText(reallyDelete))) return false;
    ClearWLayerFiles();
    return true;
}
