#include "documents/path_sources.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <memory>
#include <optional>
#include <ranges>
#include <set>
#include <utility>

#include "paths/contour_areas.h"
#include "paths/welding.h"
#include "relief/relief_results.h"
#include "services/current_command.h"
#include "services/drawing_state.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/drawing_texts.h"
#include "store/elements.h"
#include "store/layer_files.h"
#include "store/line_grid.h"
#include "store/plane_geometry.h"
#include "store/selection.h"
#include "store/tool_changes.h"
#include "store/tool_table.h"
#include "tools/made_paths.h"
#include "tools/path_file_tools.h"

namespace {

// --- contours that are alike ---------------------------------------------------------------------

constexpr double Slack = 0.05;
constexpr int NoPath = std::numeric_limits<int>::max();

struct TContour {                             // the same wherever it begins, which way it runs and how many points it has
    TVectorArray places;
    double left = 1e9, bottom = 1e9, right = -1e9, top = -1e9, length = 0, x = 0, y = 0;     // x and y are the middle of its lines,
    double spread = 0;                        // and this is how far they lie around it
    int madeInto = NoPath;                    // the first one
};
using TContours = std::vector<TContour>;      // by their left edges

bool AreNear(double a, double b) { return std::abs(a - b) < Slack; }
bool HasSameForm(const TContour& a, const TContour& b) { return std::abs(a.length - b.length) < Slack + a.length * 0.002 && AreNear(a.spread, b.spread); }
bool IsSame(const TContour& a, const TContour& b)
{
    return AreNear(a.left, b.left) && AreNear(a.bottom, b.bottom) && AreNear(a.right, b.right) && AreNear(a.top, b.top) &&
           AreNear(a.x, b.x) && AreNear(a.y, b.y) && HasSameForm(a, b);
}

auto SameAs(const TContour& wanted, auto& contours)
{
    const auto first = std::ranges::lower_bound(contours, wanted.left - Slack, {}, &TContour::left);
    const auto last = std::ranges::upper_bound(contours, wanted.left + Slack, {}, &TContour::left);
    return std::ranges::subrange(first, last) | std::views::filter([&](const TContour& contour) { return IsSame(contour, wanted); });
}
bool IsAmong(const TContours& contours, const TContour& wanted) { return !SameAs(wanted, contours).empty(); }

// One box over the other, as a share of both. Straight lines have a width, too.
double Overlap(const TContour& a, const TContour& b)
{
    constexpr double width = 0.5;
    const auto area = [](double x, double y) { return std::max(x + width, 0.0) * std::max(y + width, 0.0); };
    const double both = area(std::min(a.right, b.right) - std::max(a.left, b.left), std::min(a.top, b.top) - std::max(a.bottom, b.bottom));
    return both / (area(a.right - a.left, a.top - a.bottom) + area(b.right - b.left, b.top - b.bottom) - both);
}

TContour ContourOf(TVectorArray places)
{
    TContour contour;
    for (const auto& r : places) {
        contour.left = std::min<double>(contour.left, r.x), contour.right = std::max<double>(contour.right, r.x);
        contour.bottom = std::min<double>(contour.bottom, r.y), contour.top = std::max<double>(contour.top, r.y);
    }
    const auto sum = [&](auto value) {        // over all lines, by their lengths
        double total = 0;
        for (size_t i = 1; i < places.size(); i++) {
            const auto &from = places[i - 1], &to = places[i];
            const double length = PointDistance(from, to);
            total += length * value((double(from.x) + to.x) / 2, (double(from.y) + to.y) / 2, length);
        }
        return total;
    };
    contour.length = sum([](double, double, double) { return 1; });
    const double whole = std::max(contour.length, 1e-9);
    contour.x = sum([](double x, double, double) { return x; }) / whole, contour.y = sum([](double, double y, double) { return y; }) / whole;
    contour.spread = std::sqrt(sum([&](double x, double y, double length) {
        return (x - contour.x) * (x - contour.x) + (y - contour.y) * (y - contour.y) + length * length / 12;
    }) / whole);
    contour.places = std::move(places);
    return contour;
}

void Append(TContours& contours, TVectorArray records, size_t leastPlaces = 2)
{
    PenUpPointsToStarts(records);
    for (const auto& [first, last] : ElementsOf(records)) {
        TVectorArray places;
        std::copy_if(records.begin() + first, records.begin() + last, std::back_inserter(places), [](const auto& r) { return !ChangesFeed(r.kind); });
        if (places.size() >= leastPlaces) contours.push_back(ContourOf(std::move(places)));
    }
}

TContours ContoursIn(const TVectorArray& records)         // with the places that were given by numbers
{
    TContours contours;
    Append(contours, records, 1);
    std::ranges::sort(contours, {}, &TContour::left);
    return contours;
}

// --- paths and their contours --------------------------------------------------------------------

struct TMadePath : TPathSource {
    int layer = 0;
    size_t first = 0, last = 0;               // records of its layer
    TToolRecord tool;
    TExtentsRecord box;
    TContours contours, missing = {};
    std::optional<TContours> moved;

    const TContours& contoursBeside() const { return moved ? *moved : contours; }       // where the path is
    bool goesRoundThem() const                // it doesn't run within them, nor on their lines
    {
        return std::ranges::all_of(contoursBeside(), [&](const TContour& c) {
            return box.min.x < c.left - Slack && box.min.y < c.bottom - Slack && box.max.x > c.right + Slack && box.max.y > c.top + Slack;
        });
    }
};

std::vector<TMadePath> MadePathsIn(const TVectorArray& layer)
{
    std::vector<TMadePath> paths;
    for (const auto& [tool, record] : CollectPathTools(layer)) {
        const auto source = SourceOfPath(layer, size_t(record));
        if (!source) continue;
        TMadePath path{*source, 0, size_t(record) - RecordsBeforeTool, EndOfPath(layer, size_t(record)), tool, {}};
        const auto &low = layer[path.first], &high = layer[path.first + 1];
        path.box = {{KindBoxMin, low.x, low.y}, {KindBoxMax, high.x, high.y}};
        path.contours = ContoursIn(source->contours());
        if (const auto moved = source->contoursOf(std::span(layer).subspan(path.first, path.last - path.first))) path.moved = ContoursIn(*moved);
        paths.push_back(std::move(path));
    }
    return paths;
}

std::span<const TContour> SomeOf(const TContours& contours)          // they tell enough
{
    constexpr size_t most = 100;
    return std::span(contours).first(std::min(contours.size(), most));
}

class TMadePaths {                            // of the drawing
public:
    TMadePaths()
    {
        for (int layer = 0; layer <= HighestLayer; layer++) {
            const auto records = LayerRecordCounts[layer] > 0 ? ReadVectorFile(LayerFileName(layer)) : TVectorArray{};
            for (const auto& [first, last] : StretchesWithoutTool(records)) Append(drawn, {records.begin() + first, records.begin() + last});
            Append(drawn, DrawingTexts.vectors(layer));
            for (auto& path : MadePathsIn(records)) path.layer = layer, paths.push_back(std::move(path));
        }
        for (const auto& [file, used] : {std::pair{SelectionFile, SelectionActive}, {ParkedFile, SelectionParked}})
            if (used) Append(drawn, ReadVectorFile(file));
        std::ranges::sort(drawn, {}, &TContour::left);
        std::set<int> operations;
        for (auto& path : paths) {
            path.missing = lookFor(path.contours, path.operation);
            const bool isCopy = !operations.insert(path.operation).second;
            if (path.missing.empty() && !isCopy) continue;
            path.missing = path.moved && path.settings().DeleteOriginals != 'J' ? lookFor(*path.moved, path.operation) : TContours{};
        }
    }
    std::vector<TMadePath> paths;
    TContours drawn;                          // with all texts

    // What one that a path was made from has become. What was there before the path, or when it was made, is no successor. Forms that lie
    // elsewhere were moved there.
    static bool became(const TMadePath& path, const TContour& then, const TContour& now)
    {
        constexpr double alike = 0.2;
        return now.madeInto > path.operation && (HasSameForm(then, now) || (Overlap(then, now) > alike && !path.isPlaced()));
    }
    std::vector<const TContour*> successorsOf(const TMadePath& path) const
    {
        std::vector<const TContour*> successors;
        for (const auto& now : drawn)
            if (std::ranges::any_of(SomeOf(path.missing), [&](const TContour& then) { return became(path, then, now); })) successors.push_back(&now);
        return successors;
    }
    // All that it was made from, or what that has become, is milled now or has got its path since. Of parts that are alike, each new one stands
    // for one old one, which it takes.
    using TTaken = std::set<std::pair<const TMadePath*, const TContour*>>;
    bool isMilledAnew(const TMadePath& before, const TMadePath& now, TTaken& taken) const
    {
        bool some = false;
        for (const auto& then : before.contoursBeside()) {
            const bool wentAlong = then.places.size() < 2 && !before.missing.empty();       // a place beside its contour
            if (wentAlong || IsAmong(before.missing, then)) continue;
            if (!IsAmong(now.contours, then)) return false;
            some = true;
        }
        for (const auto& then : SomeOf(before.missing)) {
            bool isMilled = false, isLeft = false;
            for (const auto& contour : drawn) {
                if (!became(before, then, contour)) continue;
                if (!IsAmong(now.contours, contour)) isLeft |= contour.madeInto == NoPath;
                else if (!HasSameForm(then, contour) || taken.insert({&now, &contour}).second) isMilled = true;
                if (isMilled) break;
            }
            if (isLeft && !isMilled) return false;
            some |= isMilled;
        }
        return some;
    }
    std::vector<const TContour*> contoursNow(const TMadePath& path) const
    {
        auto now = successorsOf(path);
        for (const auto& contour : path.contoursBeside())
            for (const auto& same : SameAs(contour, drawn)) now.push_back(&same);
        return now;
    }

private:
    TContours lookFor(const TContours& contours, int path)           // what isn't there, not even as part of a longer line or in pieces
    {
        TContours missing;
        for (const auto& contour : contours) {
            if (contour.places.size() < 2) continue;       // nobody has drawn it
            auto same = SameAs(contour, drawn);
            for (auto& now : same) now.madeInto = std::min(now.madeInto, path);
            if (same.empty() && !covers(contour)) missing.push_back(contour);
        }
        return missing;
    }
    bool covers(const TContour& contour)
    {
        if (contour.length < Slack) return false;
        if (!grid) {
            for (const auto& other : drawn)
                for (size_t i = 1; i < other.places.size(); i++)
                    lines.push_back({other.places[i - 1].x, other.places[i - 1].y, other.places[i].x, other.places[i].y});
            if (lines.empty()) return false;
            grid = std::make_unique<TLineGrid>(lines);
        }
        for (size_t i = 1; i < contour.places.size(); i++) {
            const auto &from = contour.places[i - 1], &to = contour.places[i];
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
                const auto crossing = CrossingOf(across, lines[line]);
                return crossing && isInside(crossing->onFirst) && isInside(crossing->onSecond);
            });
        });
    }

    std::vector<TPlaneLine> lines;            // of all that is drawn
    std::unique_ptr<TLineGrid> grid;
};

constinit TContours Missing, KnownToBeMissing;         // of the paths that were found last, and of those that went out all the same

bool LacksSomeContours(const TMadePath& path)
{
    if (path.missing.size() == path.contours.size() || path.settings().DeleteOriginals == 'J') return false;
    return std::ranges::any_of(path.missing, [](const TContour& contour) { return !IsAmong(KnownToBeMissing, contour); });
}

bool CutsPartsOut(const TMadePath& path) { return path.made.Kind == OperationContourMilling && path.settings().MachiningSide == SideRaised; }

class TParts {                                // that outlines go round; their openings are none of them
public:
    explicit TParts(const TContours& outlines) : edges(outlines), map(polygonsOf(outlines)) {}

    bool hold(const TContour& contour) const
    {
        const auto around = map.windings({contour.places[0].x, contour.places[0].y});
        return !IsAmong(edges, contour) && std::ranges::count_if(around, [](const auto& w) { return w.second % 2 != 0; }) % 2 == 1;
    }
    bool holdSomeOf(const TContours& contours) const { return std::ranges::any_of(contours, [&](const TContour& contour) { return hold(contour); }); }

private:
    static std::vector<TPolygon> polygonsOf(const TContours& outlines)
    {
        std::vector<TPolygon> polygons;
        for (const auto& outline : outlines) std::ranges::copy(PolygonsOf(outline.places), std::back_inserter(polygons));
        return polygons;
    }
    const TContours& edges;
    TContourMap map;
};

bool IsSameCutter(const TToolRecord& a, const TToolRecord& b) { return a.FrS == b.FrS && a.FWi == b.FWi && a.FrK == b.FrK; }

// The list has other values for it by now.
bool WasChanged(const TMadePath& before, const TMadePath& now)
{
    const bool isSameRow = now.settings().ToolNumber >= 0 && before.settings().ToolNumber == now.settings().ToolNumber && before.tool.WSt == now.tool.WSt;
    return isSameRow && (!IsSameCutter(before.tool, now.tool) || (before.tool.FEt != now.tool.FEt && before.hasToolOfList() && now.hasToolOfList()));
}

bool HasOtherToolInList(const TMadePath& path)
{
    const int row = path.settings().ToolNumber;
    const auto listed = ReadToolRecord(row);
    return row >= 0 && (!IsSameCutter(path.tool, listed) || (path.hasToolOfList() && path.tool.FEt != listed.FEt));
}

// How much farther it goes beyond its contours, to each side.
std::array<double, 4> GrowthOf(const TMadePath& before, const TMadePath& now)
{
    const auto reach = [](const TMadePath& path) {
        TContour whole;
        for (const auto& contour : path.contoursBeside()) {
            whole.left = std::min(whole.left, contour.left), whole.right = std::max(whole.right, contour.right);
            whole.bottom = std::min(whole.bottom, contour.bottom), whole.top = std::max(whole.top, contour.top);
        }
        return std::array{whole.left - path.box.min.x, whole.bottom - path.box.min.y, path.box.max.x - whole.right, path.box.max.y - whole.top};
    };
    const auto then = reach(before);
    auto growth = reach(now);
    for (size_t side = 0; side < growth.size(); side++) growth[side] -= then[side];
    return growth;
}

// It reaches as far as before, but for what a changed cutter is thicker; a lead-in may stand out on one side.
bool ReachesAsFar(const TMadePath& before, const TMadePath& now)
{
    constexpr double mostRadii = 5;           // of loops
    if (now.tool.PathKind == FamilyLines) return true;     // rows of an area
    const auto radius = [](TToolRecord tool) { return double(CuttingWidthAtDepth(tool)); };
    const double thicker = std::max<double>(std::abs(radius(before.tool) - radius(now.tool)), std::abs(before.tool.FrS - now.tool.FrS));
    return std::ranges::count_if(GrowthOf(before, now), [=](double growth) { return std::abs(growth) <= thicker * mostRadii + Slack; }) >= 3;
}

// Nobody wants two sizes at one place with one tool and depth.
bool HasOtherHoleSize(const TMadePath& before, const TMadePath& now)
{
    const auto [least, most] = std::ranges::minmax(GrowthOf(before, now));
    return now.tool.PathKind == FamilyHoles && most - least < 2 * Slack && std::abs(most) > Slack;
}

bool RunsOnSameLine(const TPathSettings& a, const TPathSettings& b)           // another cutter finds nothing left there, so it was taken in place of the first
{
    constexpr int ofContours = 0, asDrawn = 798;
    if (a.Command != b.Command || a.Command != ofContours) return a.Command == b.Command && a.Command == asDrawn;
    return a.MachiningSide == b.MachiningSide && a.ClearingMethod == ClearingNone && b.ClearingMethod == ClearingNone && a.Allowance == b.Allowance;
}

// The same settings, for changed contours or a changed tool. Where both are as they were, the settings were corrected; but roughing leaves an
// allowance, and the wall of a pocket may get a round of its own.
bool IsSecondTry(const TMadePath& before, const TVectorArray& layer, const TMadePath& now)
{
    const auto first = before.settings(), second = now.settings();
    const bool hasOtherTool = WasChanged(before, now), isAsItWas = !hasOtherTool && before.missing.empty();
    if (isAsItWas && !IsSameCutter(before.tool, now.tool)) return RunsOnSameLine(first, second);
    if (!hasOtherTool && (!IsSameCutter(before.tool, now.tool) || before.tool.FEt != now.tool.FEt)) return false;
    if (before.made.Kind == OperationContourMilling) {
        const bool clearedThen = first.ClearingMethod != ClearingNone, clearsNow = second.ClearingMethod != ClearingNone;
        const bool finishesPocket = first.MachiningSide == SideRecessed && clearedThen && !clearsNow;
        const bool isAlike = first.MachiningSide == second.MachiningSide && clearedThen == clearsNow;
        return first.Allowance == second.Allowance && (isAlike || (isAsItWas && !finishesPocket));
    }
    if (first.Command != second.Command && first.Command != 0) return false;
    if (!isAsItWas) return ReachesAsFar(before, now);
    return IsPartOf(std::span(layer).subspan(before.first, before.last - before.first), PathMadeBy(now.made)) || HasOtherHoleSize(before, now);
}

}  // namespace

TPathSettings TPathSource::settings() const { return SettingsOf<TPathSettings>(made); }

bool TPathSource::hasToolOfList() const
{
    const auto noted = settings();
    return noted.ToolNumber >= 0 && noted.HasOwnDepth != 'J';
}

TVectorArray TPathSource::contours() const
{
    const auto source = ReadVectorFile(made.QueueFile);
    return CollectPathTools(source).empty() ? source : TVectorArray{};       // another path is no contour of the drawing
}

std::optional<TVectorArray> TPathSource::contoursOf(std::span<const TVectorRecord> path) const
{
    const bool inPasses = passes.Kind != OperationNone;
    const auto before = inPasses ? ReadVectorFile(passes.QueueFile) : TVectorArray{};
    const auto first = FindMadePath(PathMadeBy(made), inPasses ? before : path);
    const auto then = inPasses ? FindMadePath(PathMadeBy(passes), path) : TFoundPath{};
    if (!first || !then) return {};
    auto moved = contours();
    first->since.apply(moved);
    then->since.apply(moved);
    return moved;
}

std::optional<TPathSource> SourceOfPath(const TVectorArray& layer, size_t start)
{
    TPathSource source{.operation = FindPathOperation(layer, start)};
    source.made = ReadCamOperation(source.operation);
    if (source.made.Kind == OperationDepthPasses) {
        source.passes = source.made;
        source.operation = FindPathOperation(ReadVectorFile(source.passes.QueueFile), 0);
        source.made = ReadCamOperation(source.operation);
    }
    if (source.made.Kind != OperationContourMilling && source.made.Kind != OperationMadeOnce) return {};
    return source;
}

TOldPaths FindOldPaths(std::span<const int> layers)
{
    Missing.clear();
    if (layers.empty()) return {};
    const TMadePaths made;
    TOldPaths old;
    for (const auto& path : made.paths) {
        if (std::ranges::count(layers, path.layer) == 0) continue;
        const auto successors = made.successorsOf(path);
        for (const auto* contour : successors) old.contours.insert(old.contours.end(), contour->places.begin(), contour->places.end());
        if (successors.empty() && !LacksSomeContours(path)) continue;
        Missing.insert(Missing.end(), path.missing.begin(), path.missing.end());
        if (std::ranges::count(old.layers, path.layer) == 0) old.layers.push_back(path.layer);
        const auto records = ReadVectorFile(LayerFileName(path.layer));
        const auto isWay = [](const auto& r) { return r.kind < KindToolShape; };
        std::copy_if(records.begin() + path.first, records.begin() + path.last, std::back_inserter(old.ways), isWay);
    }
    return old;
}

static bool Meet(const TExtentsRecord& a, const TExtentsRecord& b)
{
    return a.min.x < b.max.x && b.min.x < a.max.x && a.min.y < b.max.y && b.min.y < a.max.y;
}

// What is engraved, drilled or bevelled comes while the plate still holds the part: before the cut that frees it, and those of other parts right
// before that one. What was made at its place after the cut stays before it, though.
static size_t PlaceBeforeCuts(const std::vector<TMadePath>& layer, const std::vector<TMadePath>& news, size_t end)
{
    const auto frees = [&](const TMadePath& cut) {
        const auto& outlines = cut.contoursBeside();
        const TParts parts(outlines);
        const auto isEdge = [&](const TContour& contour) { return IsAmong(outlines, contour); };
        return std::ranges::any_of(news, [&](const TMadePath& now) {
            return parts.holdSomeOf(now.contours) || (now.made.Kind != OperationContourMilling && std::ranges::any_of(now.contours, isEdge));
        });
    };
    size_t place = end;
    for (const auto& path : layer | std::views::reverse) {
        const bool isNextCut = place < end && place == path.last;
        if (!CutsPartsOut(path) && std::ranges::any_of(news, [&](const TMadePath& now) { return Meet(path.box, now.box); })) break;
        if (CutsPartsOut(path) && (isNextCut || frees(path))) place = path.first;
    }
    return place;
}

void LetOldPathsGoOut()
{
    KnownToBeMissing.insert(KnownToBeMissing.end(), Missing.begin(), Missing.end());
    std::ranges::sort(KnownToBeMissing, {}, &TContour::left);
    Missing.clear();
}

int ChangeOfRelief(const TVectorArray& layer)
{
    for (const auto& path : CollectPathTools(layer)) {
        const auto made = ReadCamOperation(FindPathOperation(layer, size_t(path.Record)));
        const auto &low = layer[path.Record - RecordsBeforeTool], &high = layer[path.Record - RecordsBeforeTool + 1];
        const TVectorRecord middle{KindPoint, (low.x + high.x) / 2, (low.y + high.y) / 2};
        const int change = made.Kind == OperationCollected ? ChangeSince(made.Data, middle) : 0;
        if (change > 0) return change;
    }
    return 0;
}

TRestOfLayer WithoutReplacedPaths(int layer, const TVectorArray& added)
{
    TRestOfLayer rest{ReadVectorFile(LayerFileName(layer)), {}};
    auto& records = rest.records;
    rest.place = records.size();
    const auto news = MadePathsIn(added);
    if (news.empty()) return rest;
    TMadePaths made;
    std::erase_if(made.paths, [&](const TMadePath& path) { return path.layer != layer; });
    std::vector<const TMadePath*> replaced;
    TMadePaths::TTaken taken;
    for (const auto& path : made.paths) {
        const auto replaces = [&](const TMadePath& now) {
            const bool isSuchAPath = path.made.Kind == now.made.Kind && path.tool.PathKind == now.tool.PathKind;
            return isSuchAPath && IsSecondTry(path, records, now) && made.isMilledAnew(path, now, taken);
        };
        if (std::ranges::any_of(news, replaces)) replaced.push_back(&path);
    }
    if (replaced.empty()) rest.place = PlaceBeforeCuts(made.paths, news, records.size());
    else rest.place = (std::ranges::any_of(news, CutsPartsOut) ? replaced.back() : replaced.front())->first;
    for (const auto* path : replaced | std::views::reverse) {
        const auto first = records.begin() + path->first, last = records.begin() + path->last;
        const bool inPasses = path->passes.Kind != OperationNone;
        if (inPasses) rest.passes = DepthPassSettingsOf(SettingsOf<TDepthPassOperation>(path->passes));
        rest.replaced.push_back(inPasses ? ReadVectorFile(path->passes.QueueFile) : TVectorArray(first, last));
        records.erase(first, last);
        if (path->first < rest.place) rest.place -= path->last - path->first;
    }
    return rest;
}

bool LastPathMillsAgain(int layer)
{
    const auto records = ReadVectorFile(LayerFileName(layer));
    const auto paths = MadePathsIn(records);
    if (paths.empty()) return false;
    const auto& last = *std::ranges::max_element(paths, {}, &TMadePath::operation);
    const auto isMilledLast = [&](const TContour& contour) { return IsAmong(last.contours, contour); };
    const auto holdsSuch = [&](const TMadePath& path) { return &path != &last && std::ranges::any_of(path.contours, isMilledLast); };
    return std::ranges::any_of(paths, holdsSuch);
}

TVectorArray PlacesWithContours(const TVectorArray& places)
{
    TVectorArray found;
    for (const auto& place : places) found.push_back({KindContour, place.x, place.y});
    for (const auto& contour : TMadePaths().drawn) {
        const auto holds = [&](const auto& place) {
            return place.x > contour.left - Slack && place.x < contour.right + Slack && place.y > contour.bottom - Slack && place.y < contour.top + Slack;
        };
        if (std::ranges::any_of(places, holds)) found.insert(found.end(), contour.places.begin(), contour.places.end());
    }
    return found;
}

std::vector<TMilledContours> ContoursMilledBy(const TVectorArray& job)
{
    std::set<int> operations;
    for (const auto& path : CollectPathTools(job)) {
        const auto source = SourceOfPath(job, size_t(path.Record));
        if (source && source->made.Kind == OperationContourMilling && source->settings().ExplicitOffset <= 0) operations.insert(source->operation);
    }
    std::vector<TMilledContours> milled;
    if (operations.empty()) return milled;
    for (const auto& path : TMadePaths().paths) {
        if (!operations.contains(path.operation)) continue;
        auto& next = milled.emplace_back(path.layer, +path.settings().Allowance, TVectorArray{}, PathMadeBy(path.made));
        for (const auto& contour : path.contoursBeside())
            if (!IsAmong(path.missing, contour)) next.contours.insert(next.contours.end(), contour.places.begin(), contour.places.end());
    }
    return milled;
}

std::optional<int> LayerThatMillsLoosePart(const TVectorArray& job)
{
    const auto all = CollectPathTools(job);
    float through = 0;
    for (const auto& path : all) through = std::max(through, +path.Tool.FEt);
    for (const auto& cut : MadePathsIn(job)) {
        const auto ways = std::span(job).subspan(cut.first, cut.last - cut.first);
        const bool frees = CutsPartsOut(cut) && cut.settings().ClearingMethod == ClearingNone && cut.tool.FWi == 0 && cut.tool.FEt == through;
        if (!frees || StandsOnTabs({ways.begin(), ways.end()})) continue;
        const TParts parts(cut.contoursBeside());
        for (const auto& later : all) {
            if (size_t(later.Record) < cut.last) continue;
            const auto first = job.begin() + later.Record;
            if (parts.holdSomeOf(ContoursIn({first, job.begin() + EndOfPath(job, size_t(later.Record))})))
                return int(job[later.Record - 2].z) - 1;
        }
    }
    return {};
}

TVectorArray WithoutMilledPockets(const TVectorArray& drawn)
{
    TContours pockets, milled;
    for (const auto& path : TMadePaths().paths) {
        if (path.isPlaced()) continue;
        const bool isPocket = path.made.Kind == OperationContourMilling && path.settings().MachiningSide == SideRecessed && path.missing.empty();
        std::ranges::copy(path.contoursBeside(), std::back_inserter(isPocket ? pockets : milled));
    }
    std::ranges::sort(pockets, {}, &TContour::left);
    std::ranges::sort(milled, {}, &TContour::left);
    TVectorArray rest, inner;
    for (const auto& [first, last] : ElementsOf(drawn)) {
        const TVectorArray element(drawn.begin() + first, drawn.begin() + last);
        const auto areAllIn = [&, contours = ContoursIn(element)](const TContours& others) {
            return std::ranges::all_of(contours, [&](const TContour& contour) { return IsAmong(others, contour); });
        };
        const bool isPocket = areAllIn(pockets);
        if (!isPocket && areAllIn(milled)) return drawn;
        auto& records = isPocket ? inner : rest;
        records.insert(records.end(), element.begin(), element.end());
    }
    const auto outlines = ContoursIn(rest), inside = ContoursIn(inner);
    const TParts parts(outlines);
    return std::ranges::all_of(inside, [&](const TContour& pocket) { return parts.hold(pocket); }) ? rest : drawn;
}

std::optional<int> LayerThatCutsOut(const TVectorArray& contours)
{
    auto inner = ContoursIn(contours);
    const TMadePaths made;
    std::optional<int> layer;
    for (const auto& path : made.paths) {
        if (path.isPlaced() || !path.goesRoundThem()) continue;
        auto outlines = path.contoursBeside();             // that are still there
        std::erase_if(outlines, [&](const TContour& contour) { return !IsAmong(made.drawn, contour); });
        const TParts parts(outlines);
        const auto found = std::erase_if(inner, [&](const TContour& contour) { return parts.hold(contour); });
        if (found > 0 && !layer) layer = path.layer;
    }
    return inner.empty() ? layer : std::nullopt;
}

std::optional<TMadeBefore> SettingsToMakeAnew(const TVectorArray& contours, int operationKind)
{
    const auto asked = ContoursIn(contours);
    const TMadePaths made;
    const TMadePath* last = nullptr;
    for (const auto& path : made.paths) {
        const bool isOfCommand = path.made.Kind == operationKind && (operationKind != OperationMadeOnce || path.settings().Command == CurrentCommand);
        if (!isOfCommand || (last && path.operation < last->operation)) continue;
        TContours now;
        for (const auto* contour : made.contoursNow(path)) now.push_back(*contour);
        std::ranges::sort(now, {}, &TContour::left);
        const auto areAllIn = [](const TContours& some, const TContours& others) {
            return std::ranges::all_of(some, [&](const TContour& contour) { return IsAmong(others, contour); });
        };
        if (!now.empty() && areAllIn(now, asked) && areAllIn(asked, now)) last = &path;
    }
    if (!last) return {};
    TMadeBefore before{last->settings(), !last->missing.empty() || HasOtherToolInList(*last)};
    before.settings.TargetLayer = int16_t(last->layer);
    return before;
}

std::vector<TInlayPart> InlayParts(const TVectorArray& contours)
{
    const auto asked = ContoursIn(contours);
    const TMadePaths made;
    std::vector<TInlayPart> parts;
    for (const auto& path : made.paths) {
        const auto settings = path.settings();
        if (settings.ExplicitOffset <= 0) continue;        // of inlays alone
        const auto isAsked = [&](const TContour& contour) { return IsAmong(asked, contour); };
        const auto successors = made.successorsOf(path);
        const bool isMoved = std::ranges::any_of(successors, [&](const TContour* contour) { return isAsked(*contour); });
        const bool isOfThese = isMoved || std::ranges::any_of(path.contours, isAsked);
        parts.push_back({path.layer, path.operation, settings, isOfThese, isMoved || (isOfThese && HasOtherToolInList(path))});
    }
    std::ranges::sort(parts, {}, [](const TInlayPart& part) { return std::pair(part.isOfThese, part.operation); });
    return parts;
}

int ToolRowOf(const TVectorArray& layer, size_t pathStart)
{
    const auto source = SourceOfPath(layer, pathStart);
    return source ? source->settings().ToolNumber : -1;
}

void TakeFeedsOfToolList(TVectorArray& layer)
{
    for (const auto& [tool, record] : CollectPathTools(layer)) {
        const int row = ToolRowOf(layer, size_t(record));
        const auto listed = ReadToolRecord(row);
        if (row < 0 || listed.WSt == 0 || !IsSameCutter(listed, tool)) continue;
        const float along = tool.VXY > 0 ? listed.VXY / tool.VXY : 1, down = tool.EVZ > 0 ? listed.EVZ / tool.EVZ : 1;
        const auto head = layer.begin() + record;
        for (auto& r : std::span(head, layer.begin() + EndOfPath(layer, size_t(record)))) {          // on their way, ramps and ends are slower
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
