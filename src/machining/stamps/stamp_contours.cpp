#include "machining/stamps/stamp_contours.h"

#include <algorithm>
#include <cmath>
#include <tuple>
#include <utility>

#include "documents/known_contours.h"
#include "edit/crossing_marks.h"
#include "edit/path_collection.h"
#include "machining/machined_path.h"
#include "paths/contour_paths.h"
#include "paths/contours.h"
#include "paths/offset_engine.h"
#include "paths/orientation.h"
#include "paths/stamp_layers.h"
#include "paths/welding.h"
#include "relief/relief_results.h"
#include "services/drawing_state.h"
#include "services/error_reporter.h"
#include "services/file_handles.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/contour_preparation.h"
#include "store/drawing_texts.h"
#include "store/elements.h"
#include "store/extents.h"
#include "store/file_changes.h"
#include "store/file_contents.h"
#include "store/layer_files.h"
#include "store/path_header.h"
#include "store/plane_geometry.h"
#include "store/redraw.h"
#include "store/text_store.h"
#include "ui/widgets/status_line.h"
#include "vectorops/contour_sorting.h"

namespace {

constinit bool MirrorOffered = false, IsMirrored = false;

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
    auto source = ReadVectorFile(StampSourceFile);
    const auto box = VectorArrayExtents(source);
    TransformRecords({MirrorPointsX, box.min.x + box.max.x}, source);
    if (WriteVectorFile(StampSourceFile, source)) IsMirrored = !IsMirrored;
}

void ExtractSource()
{
    if (!ExtractLayerWithTexts(StampSourceFile, CurrentLayer)) CreateEmptyFile(StampSourceFile);
    IsMirrored = false;
}

}  // namespace

void LoadStampSource()
{
    ExtractSource();
    MirrorOffered = false;
    if (VectorRecordCount(StampSourceFile) == 0 || !AnyLayerFileUsed(PathLayers3D) || !HasReliefOf(PathsOfStamp) || FitsRelief(PathsOfStamp)) return;
    MirrorSource();                           // its paths may have been made like that
    MirrorOffered = FitsRelief(PathsOfStamp);
    if (!MirrorOffered) ExtractSource();
}

TVectorArray DrawnForStamp()
{
    auto drawn = ReadVectorFile(LayerFileName(CurrentLayer));
    const auto& texts = DrawingTexts.vectors(CurrentLayer);
    drawn.insert(drawn.end(), texts.begin(), texts.end());
    return drawn;
}

bool HasStampSource()
{
    constexpr int notAllClosed = 1395, goOn = 15;
    ErrorCode = 0;
    const auto source = ReadVectorFile(StampSourceFile);
    if (!source.empty()) return ArrayContoursClosed(source) || AskYesNo(TextLines({notAllClosed, goOn}));
    ErrorBox(MessageNothingThere);
    return false;
}

static bool IsSymmetrical(const TVectorArray& source)
{
    auto mirrored = source;
    const auto box = VectorArrayExtents(source);
    TransformRecords({MirrorPointsX, box.min.x + box.max.x}, mirrored);
    const auto contours = ContoursIn(source);
    return std::ranges::all_of(ContoursIn(mirrored), [&](const TKnownContour& contour) { return IsAmong(contours, contour); });
}

void OfferMirroredStamp(bool isRaised)
{
    if (!isRaised && IsMirrored) MirrorSource(), MirrorOffered = false;
    if (!isRaised) return;
    constexpr int printsMirrored = 6130, mirrorTexts = 6131, mirrorDrawing = 7650;
    constexpr float widestStamp = 120;        // raised letters that are wider make a sign
    const auto isMirrored = [](const TTextLineRecord& line) { return (line.widthKind == 'B' ? line.lineWidth : line.widthFactor) < 0; };
    auto texts = ReadTextStore().lines;
    std::erase_if(texts, [](const auto& slot) { return slot.line.layer != CurrentLayer || !TextLineHasText(slot.line); });
    const auto source = ReadVectorFile(StampSourceFile);
    const auto box = VectorArrayExtents(source);
    if (box.max.x - box.min.x > widestStamp || std::exchange(MirrorOffered, true)) return;
    if (texts.empty() ? IsSymmetrical(source) : std::ranges::all_of(texts, [&](const auto& slot) { return isMirrored(slot.line); })) return;
    if (AskYesNo(TextLines({printsMirrored, texts.empty() ? mirrorDrawing : mirrorTexts}))) MirrorSource();
}

static TVectorArray DrawnIn(TVectorArray source)          // without texts, which lie behind the lines of their layer
{
    source.resize(source.size() - std::min(source.size(), DrawingTexts.vectors(CurrentLayer).size()));
    return source;
}

static std::vector<TElementRange> FramesAroundText(const TVectorArray& source)
{
    const auto drawn = DrawnIn(source);
    const auto text = VectorArrayExtents({source.begin() + drawn.size(), source.end()});
    auto frames = drawn.size() == source.size() ? std::vector<TElementRange>() : ElementsOf(drawn);
    std::erase_if(frames, [&](const TElementRange& element) {
        const auto box = VectorArrayExtents({drawn.begin() + element.first, drawn.begin() + element.last});
        return box.min.x >= text.min.x || box.min.y >= text.min.y || box.max.x <= text.max.x || box.max.y <= text.max.y;
    });
    return frames;
}

bool FrameIsEdge()
{
    constexpr int frameAroundText = 7180, isItTheEdge = 7181;
    return FramesAroundText(ReadVectorFile(StampSourceFile)).size() % 2 == 1 && AskYesNo(TextLines({frameAroundText, isItTheEdge}));
}

static TVectorArray WithoutEdge(TVectorArray source)      // of the plate into which the text is sunk
{
    const auto frames = FramesAroundText(source);
    const auto leftOf = [&](const TElementRange& frame) { return +VectorArrayExtents({source.begin() + frame.first, source.begin() + frame.last}).min.x; };
    if (frames.size() % 2 == 0) return source;
    const auto edge = *std::ranges::min_element(frames, {}, leftOf);
    source.erase(source.begin() + edge.first, source.begin() + edge.last);
    return source;
}

TVectorArray StampContours(const TCorrectionParams& correction, bool sinksText)
{
    constexpr std::string_view checked = "VekAR10.TMP";
    const auto all = ReadVectorFile(StampSourceFile), source = sinksText ? WithoutEdge(all) : all, contours = PrepareContours(source, {});
    const auto drawn = correction.CrossingCheck ? PrepareContours(DrawnIn(source), {}) : TVectorArray{};      // letters may run into each other
    if (contours.empty()) Fail(ErrorNoData);
    else if (!drawn.empty() && WriteVectorFile(checked, drawn) && MarkContourCrossings(checked, false)) Fail(ErrorCrossingsMarked);
    return ErrorCode > 0 ? TVectorArray{} : WeldedContours(contours);
}

bool PrepareStampOffsets(const TVectorArray& contours, bool inside, float limit, const TCorrectionParams& correction)
{
    const bool onLeft = correction.Side == OffsetLeft;
    auto turned = inside == onLeft ? contours : ReversedContours(contours);
    ChooseContourStarts(turned, onLeft, correction.StartMode);
    return OffsetRecords(turned, {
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
        tile.insert(tile.end(), contours[i].begin(), contours[i].end());
    }
    for (const auto& [first, tile] : byFirst) tiles.inside.push_back(raised ? ReversedContours(tile) : tile);
    SortTiles(tiles.inside, VectorArrayExtents(oriented), order);
    return tiles;
}

bool StoreStampLayers(std::map<int, TVectorArray> layers, bool emptiesOthers)
{
    for (int layer = 0; emptiesOthers && layer < PathLayerCount; layer++) layers.try_emplace(layer);
    std::vector<TFileContent> files;
    for (const auto& [layer, records] : layers)
        files.push_back({WLayerFileName(layer), {reinterpret_cast<const char*>(records.data()), records.size() * sizeof(TVectorRecord)}});
    if (!ReplaceFiles(files)) return false;
    NoteReliefOf(PathsOfStamp);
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
