#include "machining/stamps/stamp_contours.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <ranges>
#include <tuple>
#include <utility>

#include "documents/drawn_in_parts.h"
#include "documents/known_contours.h"
#include "edit/contour_points.h"
#include "edit/crossing_marks.h"
#include "edit/path_collection.h"
#include "machining/stamps/stamp_settings.h"
#include "machining/stroke_outlines.h"
#include "paths/contour_areas.h"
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
#include "store/extents.h"
#include "store/file_changes.h"
#include "store/file_contents.h"
#include "store/frame_and_tracks.h"
#include "store/layer_files.h"
#include "store/path_header.h"
#include "store/plane_geometry.h"
#include "store/redraw.h"
#include "store/text_store.h"
#include "text/text_layout.h"
#include "ui/widgets/status_line.h"
#include "ui/work_area.h"
#include "vectorops/contour_sorting.h"

namespace {

constinit bool MirrorOffered = false, IsMirrored = false;
constexpr float WidestStamp = 120;            // raised letters that are wider make a sign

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

// Texts lie behind the lines of their layer. Letters of single lines become as thick as those of a sign.
struct TLinesAndTexts { TVectorArray lines, texts; };
static TLinesAndTexts ReadStampSource()
{
    constexpr float heightOfSigns = 7;        // in strokes
    const auto source = ReadVectorFile(StampSourceFile);
    auto next = source.end() - ptrdiff_t(std::min(source.size(), DrawingTexts.vectors(CurrentLayer).size()));
    TLinesAndTexts read{{source.begin(), next}, {}};
    const auto store = ReadTextStore();
    for (const auto& [line, frame] : store.lines) {
        if (line.layer != CurrentLayer || !TextLineHasText(line)) continue;
        const auto end = next + std::min(source.end() - next, std::ssize(LettersOfLine(store.header, line)));
        const TVectorArray letters(std::exchange(next, end), end);
        read.texts = JoinContours({read.texts, HasSingleLines(store.header, line) ? StrokeOutline(letters, line.height / heightOfSigns) : letters});
    }
    read.texts.insert(read.texts.end(), next, source.end());
    return read;
}

bool HasStampSource()
{
    constexpr int notAllClosed = 1395, goOn = 15;
    ErrorCode = 0;
    const auto [lines, texts] = ReadStampSource();
    const auto source = JoinContours({lines, texts});
    if (!source.empty()) return ArrayContoursClosed(source) || AskYesNo(TextLines({notAllClosed, goOn}));
    ErrorBox(MessageNothingThere);
    return false;
}

static bool IsSymmetrical(const TVectorArray& source)
{
    auto mirrored = source;
    const auto box = VectorArrayExtents(source);
    TransformRecords({MirrorPointsX, box.min.x + box.max.x}, mirrored);
    return AreAllAmong(ContoursIn(mirrored), ContoursIn(source));
}

void OfferMirroredStamp(bool isRaised)
{
    if (!isRaised && IsMirrored) MirrorSource(), MirrorOffered = false;
    if (!isRaised) return;
    constexpr int printsMirrored = 6130, mirrorTexts = 6131, mirrorDrawing = 7650;
    const auto isMirrored = [](const TTextLineRecord& line) { return (line.widthKind == 'B' ? line.lineWidth : line.widthFactor) < 0; };
    auto texts = ReadTextStore().lines;
    std::erase_if(texts, [](const auto& slot) { return slot.line.layer != CurrentLayer || !TextLineHasText(slot.line); });
    const auto source = ReadVectorFile(StampSourceFile);
    const auto box = VectorArrayExtents(source);
    if (box.max.x - box.min.x > WidestStamp || std::exchange(MirrorOffered, true)) return;
    if (texts.empty() ? IsSymmetrical(source) : std::ranges::all_of(texts, [&](const auto& slot) { return isMirrored(slot.line); })) return;
    if (AskYesNo(TextLines({printsMirrored, texts.empty() ? mirrorDrawing : mirrorTexts}))) MirrorSource();
}

struct TStampSource { std::vector<TVectorArray> contours; size_t drawn; };        // texts behind
static TStampSource PreparedSource()
{
    const auto [lines, texts] = ReadStampSource();
    auto contours = SplitContours(PrepareContours(lines, {}));
    const size_t drawn = contours.size();
    std::ranges::move(SplitContours(PrepareContours(texts, {})), std::back_inserter(contours));
    return {std::move(contours), drawn};
}

// Drawn lines around texts, and plain ones around motifs. Else they are shapes with openings, or letters.
struct TPlates { std::vector<size_t> edges; bool holdTexts = true, holdFigures = true; };         // as letters are: others have eyes, or wheels
static TPlates PlatesIn(const TStampSource& source)
{
    struct TShape { double area; bool isConvex; std::vector<size_t> within; };
    std::vector<TShape> shapes;
    for (const auto& contour : source.contours) {
        const auto polygon = PolygonsOf(contour).front();
        shapes.push_back({std::abs(SignedArea(polygon)), IsConvex(polygon), {}});
    }
    const auto parents = ContourParents(source.contours);
    for (size_t i = 0; i < parents.size(); i++)
        if (parents[i] != NoParent) shapes[size_t(parents[i])].within.push_back(i);
    const auto isText = [&](size_t i) { return i >= source.drawn; };
    TPlates plates;
    for (size_t i = 0; i < source.drawn; i++) {
        if (parents[i] != NoParent) continue;
        const auto* around = &shapes[i];
        const auto nextLine = [&] {            // of a border
            return std::ranges::find_if(around->within, [&](size_t inner) { return !isText(inner) && shapes[inner].area > around->area / 2; });
        };
        bool isEdge = true;
        for (auto next = nextLine(); next != around->within.end(); next = nextLine(), isEdge = !isEdge) around = &shapes[*next];
        const auto& within = around->within;
        const bool holdsText = std::ranges::any_of(within, isText);
        const bool holdsFigures = !within.empty() && std::ranges::none_of(within, [&](size_t inner) { return shapes[inner].isConvex; });
        const bool holdsMotif = around->isConvex && (within.size() > 1 || holdsFigures);
        if (!isEdge || !(holdsText || holdsMotif)) continue;
        plates.edges.push_back(i);
        plates.holdTexts &= holdsText, plates.holdFigures &= holdsText || holdsFigures;
    }
    return plates;
}

static TVectorArray EdgeAround(const TVectorArray& contours)
{
    constexpr float away = 10;
    auto box = VectorArrayExtents(contours);
    box.min.x = std::max(box.min.x - away, +PlateExtents.min.x), box.min.y = std::max(box.min.y - away, +PlateExtents.min.y);
    box.max.x = std::min(box.max.x + away, +PlateExtents.max.x), box.max.y = std::min(box.max.y + away, +PlateExtents.max.y);
    return OutlineOf(box);
}

static bool IsSmallOnPlate(const TVectorArray& contours)
{
    constexpr float rest = 2;                 // a blank is little larger than its stamp
    const auto box = VectorArrayExtents(contours), cleared = VectorArrayExtents(EdgeAround(contours));
    const auto area = [](const TExtentsRecord& of) { return (of.max.x - of.min.x) * (of.max.y - of.min.y); };
    return box.max.x - box.min.x <= WidestStamp && area(PlateExtents) > rest * area(cleared);
}

TStampEdge EdgeOfStamp(bool isRaised, char clearing)
{
    constexpr int outlineAround = 7180, isItTheEdge = 7181, clearsAll = 8491, clearsAround = 8492;
    const auto source = PreparedSource();
    const auto plates = PlatesIn(source);
    const bool mayBeEdge = !plates.edges.empty() && (isRaised ? plates.holdFigures : !plates.holdTexts);         // a smiley prints as it is
    const bool isEdge = mayBeEdge ? AskYesNo(TextLines({outlineAround, isItTheEdge})) : !isRaised && !plates.edges.empty();
    if (isEdge) return isRaised ? EdgeStays : EdgeLeftOut;
    const bool clearsPlate = isRaised && clearing != ClearNothing && clearing != ClearOutline && clearing != ClearStrip && FrameFileName().empty();
    return clearsPlate && IsSmallOnPlate(JoinContours(source.contours)) && AskYesNo(TextLines({clearsAll, clearsAround})) ? EdgeAdded : NoEdge;
}

TVectorArray StampContours(const TCorrectionParams& correction, TStampEdge edge)
{
    constexpr std::string_view checked = "VekAR10.TMP";
    auto [contours, drawn] = PreparedSource();
    if (edge == EdgeLeftOut)
        for (const size_t plate : PlatesIn({contours, drawn}).edges | std::views::reverse) contours.erase(contours.begin() + ptrdiff_t(plate)), drawn--;
    if (contours.empty()) Fail(ErrorNoData);
    else if (correction.CrossingCheck && drawn > 0) {      // letters may run into each other
        const bool written = WriteVectorFile(checked, JoinContours({contours.begin(), contours.begin() + ptrdiff_t(drawn)}));
        if (written && MarkContourCrossings(checked, false)) Fail(ErrorCrossingsMarked);
    }
    if (edge == EdgeAdded) contours.push_back(EdgeAround(JoinContours(contours)));
    return ErrorCode > 0 ? TVectorArray{} : WeldedContours(JoinContours(contours));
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
