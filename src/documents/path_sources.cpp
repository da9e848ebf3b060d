#include "documents/path_sources.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <memory>
#include <optional>
#include <ranges>
#include <utility>

#include "paths/milling_params.h"
#include "services/drawing_state.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/drawing_texts.h"
#include "store/elements.h"
#include "store/layer_files.h"
#include "store/line_grid.h"
#include "store/plane_geometry.h"
#include "store/selection.h"
#include "store/tool_table.h"
#include "tools/made_paths.h"
#include "tools/operation_list.h"
#include "tools/path_file_tools.h"

namespace {

// --- contours that are alike ---------------------------------------------------------------------

constexpr double Slack = 0.05;

struct TShape {                               // the same wherever a contour begins, which way it runs and how many points it has
    double left = 1e9, bottom = 1e9, right = -1e9, top = -1e9, length = 0, x = 0, y = 0;     // x and y are the middle of its lines,
    double spread = 0;                        // and this is how far they lie around it
    int madeInto = std::numeric_limits<int>::max();        // the first path
};

bool AreNear(double a, double b) { return std::abs(a - b) < Slack; }
bool HasSameForm(const TShape& a, const TShape& b) { return std::abs(a.length - b.length) < Slack + a.length * 0.002 && AreNear(a.spread, b.spread); }
bool LiesSame(const TShape& a, const TShape& b)
{
    return AreNear(a.left, b.left) && AreNear(a.bottom, b.bottom) && AreNear(a.right, b.right) && AreNear(a.top, b.top) &&
           AreNear(a.x, b.x) && AreNear(a.y, b.y);
}

// One box over the other, as a share of both. Straight lines have a width, too.
double Overlap(const TShape& a, const TShape& b)
{
    constexpr double width = 0.5;
    const auto area = [](double x, double y) { return std::max(x + width, 0.0) * std::max(y + width, 0.0); };
    const double both = area(std::min(a.right, b.right) - std::max(a.left, b.left), std::min(a.top, b.top) - std::max(a.bottom, b.bottom));
    return both / (area(a.right - a.left, a.top - a.bottom) + area(b.right - b.left, b.top - b.bottom) - both);
}

TShape ShapeOf(std::span<const TVectorRecord> element)
{
    TShape shape;
    for (const auto& r : element) {
        shape.left = std::min<double>(shape.left, r.x), shape.right = std::max<double>(shape.right, r.x);
        shape.bottom = std::min<double>(shape.bottom, r.y), shape.top = std::max<double>(shape.top, r.y);
    }
    const auto sum = [&](auto value) {        // over all lines, by their lengths
        double total = 0;
        for (size_t i = 1; i < element.size(); i++) {
            const auto &from = element[i - 1], &to = element[i];
            const double length = PointDistance(from, to);
            total += length * value((double(from.x) + to.x) / 2, (double(from.y) + to.y) / 2, length);
        }
        return total;
    };
    shape.length = sum([](double, double, double) { return 1; });
    const double whole = std::max(shape.length, 1e-9);
    shape.x = sum([](double x, double, double) { return x; }) / whole, shape.y = sum([](double, double y, double) { return y; }) / whole;
    const auto around = [&](double x, double y, double length) { return (x - shape.x) * (x - shape.x) + (y - shape.y) * (y - shape.y) + length * length / 12; };
    shape.spread = std::sqrt(sum(around) / whole);
    return shape;
}

bool IsInside(const TVectorRecord& at, const TVectorArray& closed)
{
    bool inside = false;
    for (size_t i = 1; i < closed.size(); i++) {
        const auto &a = closed[i - 1], &b = closed[i];
        if ((a.y > at.y) != (b.y > at.y) && at.x < a.x + (at.y - a.y) * (b.x - a.x) / (b.y - a.y)) inside = !inside;
    }
    return inside;
}

struct TContours {
    std::vector<TVectorArray> lines;          // places alone
    std::vector<TShape> shapes;
};

void Append(TContours& contours, TVectorArray records)
{
    PenUpPointsToStarts(records);
    for (const auto& [first, last] : ElementsOf(records)) {
        TVectorArray places;
        std::copy_if(records.begin() + first, records.begin() + last, std::back_inserter(places), [](const auto& r) { return !ChangesFeed(r.kind); });
        if (places.size() < 2) continue;
        contours.shapes.push_back(ShapeOf(places));
        contours.lines.push_back(std::move(places));
    }
}

class TDrawn {                                // all contours and texts of the drawing
public:
    explicit TDrawn(TContours contours) : drawn(std::move(contours)) { std::ranges::sort(drawn.shapes, {}, &TShape::left); }
    std::span<const TShape> shapes() const { return drawn.shapes; }

    // True: it is still there, if only as part of a longer line or in pieces.
    bool note(const TVectorArray& lines, const TShape& shape, int path)
    {
        bool found = false;
        const auto first = std::ranges::lower_bound(drawn.shapes, shape.left - Slack, {}, &TShape::left);
        for (auto it = first; it != drawn.shapes.end() && it->left < shape.left + Slack; ++it)
            if (LiesSame(*it, shape) && HasSameForm(*it, shape)) it->madeInto = std::min(it->madeInto, path), found = true;
        return found || covers(lines);
    }

private:
    bool covers(const TVectorArray& lines)
    {
        if (!grid) {
            for (const auto& contour : drawn.lines)
                for (size_t i = 1; i < contour.size(); i++) all.push_back({contour[i - 1].x, contour[i - 1].y, contour[i].x, contour[i].y});
            if (all.empty()) return false;
            grid = std::make_unique<TLineGrid>(all);
        }
        for (size_t i = 1; i < lines.size(); i++) {
            const auto &from = lines[i - 1], &to = lines[i];
            const double length = PointDistance(from, to), acrossX = (from.y - to.y) / length, acrossY = (to.x - from.x) / length;
            for (const double at : {0.1, 0.35, 0.65, 0.9})
                if (length > Slack && !hasLineAt(std::lerp(+from.x, +to.x, at), std::lerp(+from.y, +to.y, at), acrossX, acrossY)) return false;
        }
        return true;
    }
    bool hasLineAt(double x, double y, double acrossX, double acrossY) const
    {
        const TPlaneLine across{x - acrossX * Slack, y - acrossY * Slack, x + acrossX * Slack, y + acrossY * Slack};
        const auto isInside = [](double share) { return share > -1e-6 && share < 1 + 1e-6; };
        return grid->visitCells(across, [&](int cell) {
            return std::ranges::any_of(grid->linesIn(cell), [&](int line) {
                const auto crossing = CrossingOf(across, all[line]);
                return crossing && isInside(crossing->onFirst) && isInside(crossing->onSecond);
            });
        });
    }

    TContours drawn;
    std::vector<TPlaneLine> all;
    std::unique_ptr<TLineGrid> grid;
};

// --- paths and their contours --------------------------------------------------------------------

struct TMadePath {
    int layer = 0;
    size_t first = 0, last = 0;               // records of its layer
    TToolRecord tool;
    int operation = NoOperation;              // that worked on the contours: depth passes lead to the one before them
    TCamOperation made, passes;
    TContours contours, missing = {};

    TContourMillingParams settings() const { return SettingsOf<TContourMillingParams>(made); }
};

// Without its contours.
std::optional<TMadePath> MadePathAt(const TVectorArray& layer, size_t start)
{
    TMadePath path{.first = start - RecordsBeforeTool, .operation = FindPathOperation(layer, start)};
    if (path.operation == NoOperation) return {};
    path.made = ReadCamOperation(path.operation);
    if (path.made.Kind == OperationDepthPasses) {
        path.passes = path.made;
        path.operation = FindPathOperation(ReadVectorFile(path.passes.QueueFile), 0);
        path.made = ReadCamOperation(path.operation);
    }
    if (path.made.Kind != OperationContourMilling && path.made.Kind != OperationMadeOnce) return {};
    const auto end = std::find_if(layer.begin() + start + 1, layer.end(), [](const auto& r) { return r.kind == KindPathEnd || r.kind == KindBoxMin; });
    path.last = size_t(end - layer.begin()) + (end != layer.end() && end->kind == KindPathEnd);
    return path;
}

std::vector<TMadePath> MadePathsIn(const TVectorArray& layer)
{
    std::vector<TMadePath> paths;
    for (const auto& [tool, record] : CollectPathTools(layer)) {
        auto path = MadePathAt(layer, size_t(record));
        if (!path) continue;
        path->tool = tool;
        const auto source = ReadVectorFile(path->made.QueueFile);
        if (CollectPathTools(source).empty()) Append(path->contours, source);  // another path is no contour of the drawing
        paths.push_back(std::move(*path));
    }
    return paths;
}

// Nothing: nobody knows where they would lie.
std::optional<TContours> MovedWithPath(const TMadePath& path, const TVectorArray& layer)
{
    const std::span now(layer.begin() + path.first, layer.begin() + path.last);
    const bool inPasses = path.passes.Kind != OperationNone;
    const auto before = inPasses ? ReadVectorFile(path.passes.QueueFile) : TVectorArray{};
    const auto first = FindMadePath(PathMadeBy(path.made), inPasses ? before : now);
    const auto then = inPasses ? FindMadePath(PathMadeBy(path.passes), now) : TFoundPath{};
    if (!first || !then) return {};
    TContours moved;
    for (auto lines : path.contours.lines) {
        first->since.apply(lines);
        then->since.apply(lines);
        Append(moved, lines);
    }
    return moved;
}

class TMadePaths {                            // of the drawing
public:
    TMadePaths() : drawn(ReadDrawing())
    {
        for (auto& path : paths) {
            path.missing = lookFor(path, path.contours);
            const bool deleted = path.settings().DeleteOriginals == 'J';
            if (!path.missing.shapes.empty() && !deleted) {
                const auto moved = MovedWithPath(path, layers[size_t(path.layer)]);
                path.missing = moved ? lookFor(path, *moved) : TContours{};
            } else path.missing = {};
        }
    }
    std::vector<TMadePath> paths;

    // What was there before the path was made, or when it was, is no successor. Forms that lie elsewhere were moved there.
    template <class TAccepts>
    bool isOld(const TMadePath& path, TAccepts accepts) const
    {
        constexpr size_t mostToLookFor = 100;
        constexpr double alike = 0.2;
        const auto missing = std::span(path.missing.shapes).first(std::min(path.missing.shapes.size(), mostToLookFor));
        return std::ranges::any_of(drawn.shapes(), [&](const TShape& now) {
            return now.madeInto > path.operation && accepts(now) &&
                   std::ranges::any_of(missing, [&](const TShape& then) { return HasSameForm(then, now) || Overlap(then, now) > alike; });
        });
    }

    bool isDrawn(const TShape& shape) const
    {
        return std::ranges::any_of(drawn.shapes(), [&](const TShape& now) { return LiesSame(now, shape) && HasSameForm(now, shape); });
    }

private:
    TContours ReadDrawing()
    {
        TContours contours;
        for (int layer = 0; layer <= HighestLayer; layer++) {
            layers.push_back(LayerRecordCounts[layer] > 0 ? ReadVectorFile(LayerFileName(layer)) : TVectorArray{});
            const auto& records = layers.back();
            for (const auto& [first, last] : StretchesWithoutTool(records)) Append(contours, {records.begin() + first, records.begin() + last});
            Append(contours, DrawingTexts.vectors(layer));
            for (auto& path : MadePathsIn(records)) path.layer = layer, paths.push_back(std::move(path));
        }
        for (const auto& [file, used] : {std::pair{SelectionFile, SelectionActive}, {ParkedFile, SelectionParked}})
            if (used) Append(contours, ReadVectorFile(file));
        return contours;
    }
    TContours lookFor(const TMadePath& path, const TContours& contours)        // what isn't there
    {
        TContours missing;
        for (size_t i = 0; i < contours.shapes.size(); i++) {
            if (drawn.note(contours.lines[i], contours.shapes[i], path.operation)) continue;
            missing.lines.push_back(contours.lines[i]);
            missing.shapes.push_back(contours.shapes[i]);
        }
        return missing;
    }

    std::vector<TVectorArray> layers;
    TDrawn drawn;
};

bool IsSameCutter(const TToolRecord& a, const TToolRecord& b) { return a.FrS == b.FrS && a.FWi == b.FWi && a.FrK == b.FrK; }

// The list has other values for it by now.
bool WasChanged(const TMadePath& before, const TMadePath& now)
{
    return now.settings().ToolNumber >= 0 && before.settings().ToolNumber == now.settings().ToolNumber && before.tool.WSt == now.tool.WSt;
}

// Roughing leaves an allowance, each depth is a pass of its own, and copies of a path lie elsewhere. Of other commands only the same path is
// one too many.
bool IsSecondTry(const TMadePath& before, const TVectorArray& layer, const TMadePath& now)
{
    if (before.tool.FEt != now.tool.FEt && !WasChanged(before, now)) return false;
    if (before.made.Kind != OperationContourMilling) {
        const auto found = FindMadePath(PathMadeBy(now.made), std::span(layer).subspan(before.first, before.last - before.first));
        return found && !found->edited && found->since == TPathMap{};
    }
    const auto contours = before.settings().Allowance == now.settings().Allowance ? MovedWithPath(before, layer) : std::nullopt;
    const auto isAmong = [](const TShape& then, const TContours& others) {
        return std::ranges::any_of(others.shapes, [&](const TShape& shape) { return LiesSame(then, shape) && HasSameForm(then, shape); });
    };
    const auto isMilledNow = [&](const TShape& then) { return isAmong(then, now.contours); };
    return contours && std::ranges::any_of(contours->shapes, isMilledNow) &&
           std::ranges::all_of(contours->shapes, [&](const TShape& then) { return isMilledNow(then) || isAmong(then, before.missing); });
}

}  // namespace

std::vector<int> LayersWithOldContours(std::span<const int> layers)
{
    const TMadePaths made;
    std::vector<int> found;
    for (const auto& path : made.paths) {
        const bool counts = std::ranges::count(layers, path.layer) > 0 && std::ranges::count(found, path.layer) == 0;
        if (counts && made.isOld(path, [](const TShape&) { return true; })) found.push_back(path.layer);
    }
    return found;
}

TVectorArray WithoutReplacedPaths(int layer, const TVectorArray& added)
{
    auto records = ReadVectorFile(LayerFileName(layer));
    const auto news = MadePathsIn(added);
    if (news.empty()) return records;
    const TMadePaths made;
    const auto isReplaced = [&](const TMadePath& path) {
        return std::ranges::any_of(news, [&](const TMadePath& now) {
            if (path.made.Kind != now.made.Kind || path.tool.PathKind != now.tool.PathKind) return false;
            if (!IsSameCutter(path.tool, now.tool) && !WasChanged(path, now)) return false;
            const auto isMilledNow = [&](const TShape& shape) {
                return std::ranges::any_of(now.contours.shapes, [&](const TShape& milled) { return LiesSame(milled, shape); });
            };
            return made.isOld(path, isMilledNow) || IsSecondTry(path, records, now);
        });
    };
    std::vector<std::pair<size_t, size_t>> replaced;
    for (const auto& path : made.paths)
        if (path.layer == layer && isReplaced(path)) replaced.emplace_back(path.first, path.last);
    for (const auto& [first, last] : replaced | std::views::reverse) records.erase(records.begin() + first, records.begin() + last);
    return records;
}

bool LieInCutOutPart(const TVectorArray& contours)
{
    TContours inner;
    Append(inner, contours);
    if (inner.shapes.empty()) return false;
    const TMadePaths made;
    const auto liesIn = [&](const TVectorArray& lines, const TShape& shape) {  // one that is still there
        const auto& asked = inner.shapes.front();
        const bool isLarger = std::max({shape.left - asked.left, shape.bottom - asked.bottom, asked.right - shape.right, asked.top - shape.top}) < -Slack;
        return isLarger && made.isDrawn(shape) && IsInside(inner.lines.front().front(), lines);
    };
    return std::ranges::any_of(made.paths, [&](const TMadePath& path) {
        int around = 0;
        for (size_t i = 0; i < path.contours.shapes.size(); i++) around += liesIn(path.contours.lines[i], path.contours.shapes[i]);
        return around % 2 == 1 && path.made.Kind == OperationContourMilling && path.settings().MachiningSide == SideRaised;
    });
}

int ToolRowOf(const TVectorArray& layer, size_t pathStart)
{
    const auto path = MadePathAt(layer, pathStart);
    return path ? path->settings().ToolNumber : -1;
}

void TakeFeedsOfToolList(TVectorArray& layer)
{
    for (const auto& [tool, record] : CollectPathTools(layer)) {
        const auto path = MadePathAt(layer, size_t(record));
        const int row = path ? path->settings().ToolNumber : -1;
        const auto listed = ReadToolRecord(row);
        if (row < 0 || listed.WSt == 0 || !IsSameCutter(listed, tool)) continue;
        const float along = tool.VXY > 0 ? listed.VXY / tool.VXY : 1, down = tool.EVZ > 0 ? listed.EVZ / tool.EVZ : 1;
        const auto head = layer.begin() + record;
        for (auto& r : std::span(head, layer.begin() + path->last)) {          // on their way, ramps and ends are slower
            if (r.kind == KindToolPlunge && r.z > 0) r.z *= down;
            if (r.kind != KindToolDepths) continue;
            r.x = r.x == tool.VXY ? +listed.VXY : r.x * std::min(along, down);
            if (r.z == tool.Off) r.z = listed.Off;
        }
        auto now = tool;
        now.FrText = listed.FrText, now.SnR = listed.SnR, now.VXY = listed.VXY, now.EVZ = listed.EVZ, now.Off = listed.Off;
        now.Spd = listed.Spd, now.StZ = listed.StZ, now.WSt = listed.WSt;
        const int operation = FindPathOperation(layer, size_t(record));
        WriteToolToPathHeader(std::span(head, 8).first<8>(), now);
        LinkPathToOperation(layer, size_t(record), operation);
    }
}
