#include "documents/path_records.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <set>

#include "paths/path_connection.h"
#include "relief/relief_results.h"
#include "services/drawing_state.h"
#include "services/parameter_store.h"
#include "services/vector_arrays.h"
#include "store/drawing_texts.h"
#include "store/elements.h"
#include "store/extents.h"
#include "store/file_contents.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/tool_table.h"
#include "tools/made_paths.h"
#include "tools/milling_params.h"
#include "tools/operation_list.h"
#include "tools/path_file_tools.h"

static constexpr double Touch = 0.05;

// --- known lines ---------------------------------------------------------------------------------

void TKnownLines::add(std::span<const TVectorRecord> shapes, std::optional<TToolRecord> cutter)
{
    const int path = cutter ? ++paths : NoPath;
    const auto cutBetween = [&](const TVectorRecord& from, const TVectorRecord& to) -> TCut {
        if (!cutter) return {};
        const auto widthAt = [&](const TVectorRecord& r) {
            auto tool = *cutter;
            if (r.kind == KindLine) tool.FEt = r.z;
            return CuttingRadius(tool);
        };
        return {path, widthAt(IsLineTo(from) ? from : to), widthAt(to), cutter->FWi > 0 ? +cutter->FrS : +cutter->SnR};
    };
    VisitLines(shapes, [&](const TVectorRecord& from, const TVectorRecord& to) {
        const auto cut = cutBetween(from, to);
        const auto addLine = [&](const TPlaneLine& line) { lines.push_back(line), cuts.push_back(cut); };
        if (SamePoint(from, to)) {            // a point is two short lines, as it has no direction
            addLine({to.x - Touch, to.y, to.x + Touch, to.y});
            addLine({to.x, to.y - Touch, to.x, to.y + Touch});
        } else addLine({from.x, from.y, to.x, to.y});
        widest = std::max({widest, cut.widthFrom, cut.widthTo});
    });
    grid.reset();
}

// Each path is judged alone, as one may engrave into the floor that another has cleared.
bool TKnownLines::reach(double x, double y, double acrossX, double acrossY) const
{
    struct TBeside {
        bool runsThere = false, touches = false, cutsLeft = false, cutsRight = false, tipCuts = false;
        // What it cuts from both sides lies in a cleared area, whose rows have nothing to do with what is drawn there.
        bool mills() const { return !(cutsLeft && cutsRight) && (runsThere || (touches && !tipCuts)); }
    };
    constexpr double fineRows = 4 * Touch;    // apart; they would lie on half of any line
    std::map<int, TBeside> found;
    const double half = std::max<double>(widest, fineRows) + 2 * Touch;
    const TPlaneLine across{x - acrossX * half, y - acrossY * half, x + acrossX * half, y + acrossY * half};
    const bool isContour = grid->visitCells(across, [&](int cell) {
        for (const int i : grid->linesIn(cell)) {
            const auto& line = lines[size_t(i)];
            const auto& cut = cuts[size_t(i)];
            const auto crossing = CrossingOf(across, line);
            if (!crossing || crossing->onSecond < -1e-6 || crossing->onSecond > 1 + 1e-6) continue;
            const double place = (crossing->onFirst * 2 - 1) * half, distance = std::abs(place);
            if (cut.path == NoPath && distance <= Touch) return true;
            const double wayX = line.x2 - line.x1, wayY = line.y2 - line.y1;
            const bool onlyCrosses = std::abs(wayX * acrossX + wayY * acrossY) > std::abs(wayX * acrossY - wayY * acrossX);
            if (cut.path == NoPath || onlyCrosses) continue;
            const double width = std::lerp(cut.widthFrom, cut.widthTo, crossing->onSecond), tip = std::min<double>(cut.tip, width);
            auto& path = found[cut.path];
            path.runsThere |= distance <= Touch;
            path.touches |= distance >= tip - Touch && distance <= width + Touch;        // with its flank
            path.tipCuts |= distance < tip - Touch;
            if (distance > Touch && distance < std::max(width - Touch, fineRows + Touch)) (place > 0 ? path.cutsLeft : path.cutsRight) = true;
        }
        return false;
    });
    return isContour || std::ranges::any_of(found, [](const auto& path) { return path.second.mills(); });
}

TKnownLines::TShare TKnownLines::shareOf(std::span<const TVectorRecord> shapes) const
{
    constexpr int mostPlaces = 20;            // on a line
    if (!grid && !lines.empty()) grid = std::make_unique<TLineGrid>(lines);
    TShare share;
    VisitLines(shapes, [&](const TVectorRecord& from, const TVectorRecord& to) {
        const double length = std::max<double>(PointDistance(from, to), SamePointDistance);
        const int places = std::min(1 + int(length), mostPlaces);
        const bool isPoint = length <= SamePointDistance;
        const double alongX = isPoint ? 0 : (to.x - from.x) / length, alongY = isPoint ? 1 : (to.y - from.y) / length;
        share.whole += length;
        for (int i = 0; i < places && grid; i++) {
            const double at = (i + 0.5) / places;
            if (reach(std::lerp(+from.x, +to.x, at), std::lerp(+from.y, +to.y, at), -alongY, alongX)) share.known += length / places;
        }
    });
    return share;
}

bool TKnownLines::comeInto(const TExtentsRecord& box) const
{
    const auto isIn = [&](double x, double y) { return x >= box.min.x && x <= box.max.x && y >= box.min.y && y <= box.max.y; };
    return std::ranges::any_of(lines, [&](const TPlaneLine& line) { return isIn(line.x1, line.y1) || isIn(line.x2, line.y2); });
}

// --- paths and their contours --------------------------------------------------------------------

namespace {

struct TContours {
    TVectorArray then, now;                   // as they were recorded, and moved, turned or mirrored with their path since
    size_t tooNarrow = 0;                     // so many records at their end
    bool stayed() const { return std::ranges::equal(then, now, SamePoint); }
};

TContours ContoursOf(const TVectorArray& path, int operation)
{
    const auto made = ReadCamOperation(operation);
    if (made.Kind == OperationNone) return {};
    const auto then = ReadVectorFile(made.QueueFile);
    auto now = then;
    if (const auto found = FindMadePath(PathMadeBy(made), path)) MoveWithPath(now, found->since);
    if (made.Kind == OperationDepthPasses) return ContoursOf(now, FindPathSource(now, 0, operation));
    if (!CollectPathTools(then).empty()) return {};        // another path is no contour of the drawing
    return {then, now, std::min(size_t(SettingsOf<TPathSettings>(made).TooNarrow), then.size())};
}

int CountMissing(TShape contours, const TKnownLines& drawn)
{
    constexpr double gap = LargestGapInContours;           // they were closed for milling
    return int(std::ranges::count_if(ElementsOf(contours), [&](const TElementRange& element) {
        const auto [whole, known] = drawn.shareOf(contours.subspan(element.first, element.last - element.first));
        return whole - known > std::min(gap, whole / 2);
    }));
}

// A path and its copies have one record. One of them may have been moved away from its contours: it has those that were recorded, unless another
// path still lies there. The others have theirs where they are, or went to a blank place without them.
int TakeContours(TRecordedPath& path, const TContours& found, std::set<int>& taken, const TKnownLines& drawn)
{
    const auto countMissing = [&](TShape contours) { return CountMissing(contours.first(contours.size() - found.tooNarrow), drawn); };
    path.contours = found.now;
    const int missing = countMissing(found.now);
    if (missing == 0 || found.stayed()) return missing;
    if (!taken.insert(FindPathSource(path.way, 0)).second) return drawn.comeInto(VectorArrayExtents(path.way)) ? missing : 0;
    const int missingThen = countMissing(found.then);
    if (missingThen < missing) path.contours = found.then;
    return std::min(missing, missingThen);
}

void FindContours(std::vector<TRecordedPath>& paths, const TKnownLines& drawn)
{
    constexpr int otherContours = 6761;
    std::vector<TContours> found;
    std::set<int> taken;                      // operations whose contours have a path that lies there
    for (const auto& path : paths) {
        const int operation = FindPathSource(path.way, 0);
        found.push_back(ContoursOf(path.way, operation));
        if (found.back().stayed()) taken.insert(operation);
    }
    for (size_t i = 0; i < paths.size(); i++) {
        auto& path = paths[i];
        const int missing = TakeContours(path, found[i], taken, drawn);
        path.tooNarrow.assign(path.contours.end() - ptrdiff_t(found[i].tooNarrow), path.contours.end());
        path.contours.resize(path.contours.size() - found[i].tooNarrow);
        const auto made = ReadFirstOperation(FindPathSource(path.way, 0));
        const bool deletesThem = made.Kind != OperationCollected && SettingsOf<TContourMillingParams>(made).DeleteOriginals == 'J';
        const auto origin = OriginOf(made);
        path.layerOfContours = origin.toolRow == NoToolRow ? path.layer : origin.layer;
        path.hasRecord = made.Kind == OperationCollected || !found[i].then.empty();
        path.isForeign = !path.hasRecord && made.Data.empty();
        path.change = missing > 0 && !deletesThem && !drawn.isEmpty() ? otherContours : ChangeOfRelief(made);
        std::erase_if(path.way, [](const auto& r) { return IsPathHeadKind(r.kind); });
    }
}

TKnownLines LinesOfDrawing(std::span<const TVectorArray> layers)
{
    TKnownLines drawn;
    for (const auto& layer : layers) drawn.add(WithoutToolPaths(layer));
    for (int layer = 0; layer <= HighestLayer; layer++) drawn.add(DrawingTexts.vectors(layer));
    return drawn;
}

void AddPaths(std::vector<TRecordedPath>& paths, const TVectorArray& records, int layer)
{
    for (const auto& path : CollectPathTools(records)) {
        const auto head = records.begin() + path.Record;
        const auto end = std::find_if(head, records.end(), [](const auto& r) { return r.kind == KindPathEnd || r.kind == KindBoxMin; });
        paths.push_back({layer, path.Tool, {head - RecordsBeforeTool, end}});
    }
}

}  // namespace

std::vector<TRecordedPath> PathsOfDrawing(std::span<const TVectorArray> layers)
{
    std::vector<TRecordedPath> paths;
    for (size_t layer = 0; layer < layers.size(); layer++) AddPaths(paths, layers[layer], int(layer));
    FindContours(paths, LinesOfDrawing(layers));
    return paths;
}

std::vector<TRecordedPath> PathsOfModule(const TVectorArray& job)
{
    const auto compareWith = [&](const TKnownLines& drawn) {
        std::vector<TRecordedPath> paths;
        AddPaths(paths, job, InNoLayer);
        FindContours(paths, drawn);
        return paths;
    };
    auto paths = compareWith({});
    const bool followLines = std::ranges::any_of(paths, [](const TRecordedPath& path) { return !path.contours.empty(); });
    const auto layers = followLines ? ReadAllLayers() : std::nullopt;      // a relief goes out whatever font the drawing lacks
    return layers ? compareWith(LinesOfDrawing(*layers)) : paths;
}

void RecordToolsOfPaths()
{
    const auto table = GetParam(ToolTableBlock);
    const auto tools = std::span(table).first(LayerToolCount);         // what the machine holds
    std::map<ptrdiff_t, int> operations;      // of each row
    for (int layer = 0; layer <= HighestLayer; layer++) {
        if (LayerRecordCounts[layer] == 0 || !FileHasPathRecords(LayerFileName(layer))) continue;
        auto records = ReadVectorFile(LayerFileName(layer));
        for (const auto& [tool, record] : CollectPathTools(records)) {
            const auto isListed = [&](const TToolRecord& t) { return t.WSt == tool.WSt && t.FEt == tool.FEt && !IsOtherToolOfStation(t, tool); };
            const auto row = std::ranges::find_if(tools, isListed) - tools.begin();
            if (tool.WSt == 0 || row == std::ssize(tools) || FindPathSource(records, size_t(record)) != NoOperation) continue;
            const auto [found, isNew] = operations.try_emplace(row, NoOperation);
            if (isNew) found->second = RecordCamOperation(OperationMadeOnce, {}, "", {}, int(row));
            LinkPathToOperation(records, size_t(record), found->second);
        }
        WriteVectorFile(LayerFileName(layer), records);
    }
}

TKnownLines LinesWithPath(std::span<const TRecordedPath> paths)
{
    TKnownLines milled;
    for (const auto& path : paths) {
        if (path.hasRecord) milled.add(path.contours);
        else milled.add(path.way, path.tool);
    }
    return milled;
}

static bool IsThinner(const TToolRecord& tool, const TToolRecord& other)       // the first may be missing yet
{
    const bool isPointed = tool.FWi > 0 && tool.FrS < other.FrS;         // however wide it is at its depth
    return tool.WSt != 0 && (isPointed || CuttingRadius(tool) < CuttingRadius(other));
}

TKnownLines LinesTooNarrow(std::span<const TRecordedPath> paths, const TToolRecord& follower)
{
    TKnownLines narrow;
    for (const auto& path : paths)
        if (!IsThinner(follower, path.tool)) narrow.add(path.tooNarrow);
    return narrow;
}

TVectorArray WithoutShapes(const TVectorArray& layer, const std::function<bool(TShape)>& staysOut)
{
    TVectorArray rest;
    size_t taken = 0;
    const auto take = [&](size_t first, size_t last) { rest.insert(rest.end(), layer.begin() + first, layer.begin() + last); };
    for (const auto& [begin, end] : StretchesWithoutTool(layer)) {
        const auto stretch = std::span(layer).subspan(begin, end - begin);
        for (const auto& [first, last] : ElementsOf(stretch)) {
            TVectorArray shapes(stretch.begin() + first, stretch.begin() + last), left;
            PenUpPointsToStarts(shapes);       // of a group
            for (const auto& [from, to] : ElementsOf(shapes))
                if (!staysOut(std::span(shapes).subspan(from, to - from))) left.insert(left.end(), shapes.begin() + from, shapes.begin() + to);
            if (left.size() == shapes.size()) continue;
            take(taken, begin + first);
            Append(rest, left);
            taken = begin + last;
        }
    }
    take(taken, layer.size());
    return rest;
}
