#include "machining/stamps/stamp_contours.h"

#include <algorithm>
#include <cmath>
#include <tuple>
#include <utility>

#include "edit/path_collection.h"
#include "machining/machined_path.h"
#include "paths/contour_paths.h"
#include "paths/contours.h"
#include "paths/crossing_marks.h"
#include "paths/orientation.h"
#include "paths/stamp_layers.h"
#include "paths/welding.h"
#include "relief/relief_results.h"
#include "services/error_reporter.h"
#include "services/file_handles.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/whole_files.h"
#include "store/contour_preparation.h"
#include "store/extents.h"
#include "store/file_changes.h"
#include "store/file_contents.h"
#include "store/layer_files.h"
#include "store/path_header.h"
#include "store/plane_geometry.h"
#include "store/redraw.h"
#include "store/text_store.h"
#include "tools/path_file_tools.h"
#include "ui/widgets/status_line.h"
#include "vectorops/contour_sorting.h"

namespace {

constexpr std::string_view SourceNote = "WLayer.SUM";     // of the last stamp: its texts may have been mirrored for it
constinit bool MirrorOffered = false;
TVectorArray SourceAsDrawn;                   // while the source is mirrored

// By the upper left corners of their boxes, in windows of a twentieth of the whole.
void SortTiles(std::vector<TVectorArray>& tiles, const TExtentsRecord& whole, int order)
{
    constexpr float windows = 20, smallestWindow = 2;
    const float width = std::max((whole.max.x - whole.min.x) / windows, smallestWindow);
    const float height = std::max((whole.max.y - whole.min.y) / windows, smallestWindow);
    std::vector<std::tuple<int, int, float, size_t>> keys;
    for (const auto& tile : tiles) {
        const auto box = VectorArrayExtents(tile);
        const float right = box.min.x - whole.min.x, down = whole.max.y - box.max.y;
        const int column = order == TilesFromCorner ? 0 : int(right / width), row = order == TilesFromCorner ? 0 : int(down / height);
        keys.emplace_back(order == TilesInRows ? row : column, order == TilesInRows ? column : row, std::hypot(right, down), keys.size());
    }
    std::ranges::sort(keys);
    std::vector<TVectorArray> sorted;
    for (const auto& key : keys) sorted.push_back(std::move(tiles[std::get<size_t>(key)]));
    tiles = std::move(sorted);
}

void MirrorSource()
{
    auto source = SourceAsDrawn = ReadVectorFile(StampSourceFile);
    const auto box = VectorArrayExtents(source);
    TransformRecords({MirrorPointsX, box.min.x + box.max.x}, source);
    WriteVectorFile(StampSourceFile, source);
}

void ExtractSource()
{
    SourceAsDrawn.clear();
    if (!ExtractLayerWithTexts(StampSourceFile, CurrentLayer)) CreateEmptyFile(StampSourceFile);
}

bool IsSourceOfStamp() { return ReadWholeFile(SourceNote) == ChecksumOfFile(StampSourceFile); }

}  // namespace

void LoadStampSource()
{
    ExtractSource();
    MirrorOffered = false;
    if (VectorRecordCount(StampSourceFile) == 0 || !AnyLayerFileUsed(PathLayers3D) || !FileThere(SourceNote) || IsSourceOfStamp()) return;
    MirrorSource();
    MirrorOffered = IsSourceOfStamp();
    if (!MirrorOffered) ExtractSource();
}

bool HasStampSource()
{
    ErrorCode = 0;
    const auto source = ReadVectorFile(StampSourceFile);
    if (!source.empty()) return ArrayContoursClosed(source) || AskGoOn({MessageNotClosed});
    ErrorBox(MessageNothingThere);
    return false;
}

void OfferMirroredTexts()
{
    const auto isMirrored = [](const TTextLineRecord& line) { return (line.widthKind == 'B' ? line.lineWidth : line.widthFactor) < 0; };
    const auto texts = ReadTextStore().lines;
    const auto reads = [&](const auto& slot) { return slot.line.layer == CurrentLayer && TextLineHasText(slot.line) && !isMirrored(slot.line); };
    if (std::exchange(MirrorOffered, true) || std::ranges::none_of(texts, reads)) return;
    if (AskYesNo(TextLines({6130, 6131}))) MirrorSource();
}

void TakeSourceAsDrawn()
{
    if (SourceAsDrawn.empty() || !WriteVectorFile(StampSourceFile, SourceAsDrawn)) return;
    SourceAsDrawn.clear();
    MirrorOffered = false;
}

TVectorArray StampContours(const TCorrectionParams& correction)
{
    const auto source = ReadVectorFile(StampSourceFile), contours = PrepareContours(source, {});
    const auto drawn = correction.CrossingCheck ? PrepareContours(WithoutLayerTexts(source), {}) : TVectorArray{};      // letters may run into each other
    if (contours.empty()) Fail(ErrorNoData);
    else if (!drawn.empty() && MarkContourCrossings(drawn, false)) Fail(ErrorCrossingsMarked);
    return ErrorCode > 0 ? TVectorArray{} : WeldedContours(contours);
}

std::optional<TPreparedOffsets> PrepareStampOffsets(const TVectorArray& contours, bool inside, float limit, const TCorrectionParams& correction)
{
    const bool onLeft = correction.Side == OffsetLeft;
    auto turned = inside == onLeft ? contours : ReversedContours(contours);
    ChooseContourStarts(turned, onLeft, correction.StartMode);
    return PrepareOffsets(turned, {
        .side = onLeft ? OffsetLeft : OffsetRight, .limit = limit,
        .roundingAngle = Radians(correction.OutlineAngle), .cornerLimit = float(Pi / 5), .closes = true, .preparation = correction.Preparation,
    });
}

TTiles SplitContoursIntoTiles(const TVectorArray& oriented, bool raised, int order)
{
    const auto contours = SplitContours(oriented);
    const auto parents = ContourParents(contours);
    const auto parentOf = [&](int contour) { return parents[contour]; };
    const auto beginsTile = [&](int contour) { return parentOf(contour) == NoParent || (raised && parentOf(parentOf(contour)) == NoParent); };
    TTiles tiles;
    std::map<int, TVectorArray> byFirst;
    for (int i = 0; i < int(contours.size()); i++) {
        int first = i;
        while (!beginsTile(first)) first = parentOf(first);
        auto& tile = raised && parentOf(i) == NoParent ? tiles.outermost : byFirst[first];
        Append(tile, contours[i]);
    }
    for (const auto& [first, tile] : byFirst) tiles.inside.push_back(raised ? ReversedContours(tile) : tile);
    SortTiles(tiles.inside, VectorArrayExtents(oriented), order);
    return tiles;
}

bool StoreStampLayers(std::map<int, TVectorArray> layers, bool emptiesOthers)
{
    for (int layer = 0; emptiesOthers && layer < PathLayerCount; layer++) layers.try_emplace(layer);
    const auto drawn = WithoutToolPaths(LayerWithTexts(CurrentLayer));     // what the output leaves out beside them isn't mirrored
    std::vector<TFileContent> files;
    for (auto& [layer, records] : layers) {
        if (!records.empty()) RecordSource(records, MadeFromDrawing, drawn);
        files.push_back({WLayerFileName(layer), std::string(BytesOf(records))});
    }
    if (!ReplaceFiles(files)) return false;
    WriteWholeFile(SourceNote, ChecksumOfFile(StampSourceFile));
    for (const auto& [layer, records] : layers)
        if (!records.empty()) TakePathLayer(layer);
    return true;
}

void EndStamp()
{
    ReportMachiningError();
    ErrorCode = 0;
    ClearStatusLine();
    RedrawView(StampSourceFile, ModeStampPaths);
}
