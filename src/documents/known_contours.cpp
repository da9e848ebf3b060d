#include "documents/known_contours.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <functional>
#include <map>
#include <numeric>
#include <ranges>
#include <set>
#include <utility>

#include "paths/contours.h"
#include "paths/narrow_places.h"
#include "paths/welding.h"
#include "services/drawing_state.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/drawing_texts.h"
#include "store/elements.h"
#include "store/extents.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/selection.h"
#include "store/tool_changes.h"
#include "tools/path_file_tools.h"

// --- contours that are alike ---------------------------------------------------------------------

static bool AreNear(double a, double b) { return std::abs(a - b) < ContourSlack; }

bool HasSameForm(const TKnownContour& a, const TKnownContour& b)
{
    return std::abs(a.length - b.length) < ContourSlack + a.length * 0.002 && AreNear(a.spread, b.spread);
}

namespace {

bool AreSame(const TKnownContour& a, const TKnownContour& b)
{
    return AreNear(a.left, b.left) && AreNear(a.bottom, b.bottom) && AreNear(a.right, b.right) && AreNear(a.top, b.top) &&
           AreNear(a.x, b.x) && AreNear(a.y, b.y) && HasSameForm(a, b);
}

auto SameAs(const TKnownContour& wanted, auto& contours)
{
    const auto first = std::ranges::lower_bound(contours, wanted.left - ContourSlack, {}, &TKnownContour::left);
    const auto last = std::ranges::upper_bound(contours, wanted.left + ContourSlack, {}, &TKnownContour::left);
    return std::ranges::subrange(first, last) | std::views::filter([&](const TKnownContour& contour) { return AreSame(contour, wanted); });
}

// One box over the other, as a share of both. Straight lines have a width, too.
double Overlap(const TKnownContour& a, const TKnownContour& b)
{
    constexpr double width = 0.5;
    const auto area = [](double x, double y) { return std::max(x + width, 0.0) * std::max(y + width, 0.0); };
    const double both = area(std::min(a.right, b.right) - std::max(a.left, b.left), std::min(a.top, b.top) - std::max(a.bottom, b.bottom));
    return both / (area(a.right - a.left, a.top - a.bottom) + area(b.right - b.left, b.top - b.bottom) - both);
}

TVectorRecord PlaceWithin(const TVectorArray& places)      // beside its longest line
{
    constexpr double inwards = 0.01;
    if (places.size() < 2) return places.front();
    const size_t middle = places.size() / 2;  // what isn't closed may begin at an edge, and end there
    if (places.size() < 4 || !SamePoint(places.front(), places.back())) return MidpointRecord(places[middle - 1], places[middle]);
    size_t longest = 1;
    double area = 0;
    for (size_t i = 1; i < places.size(); i++) {
        const auto &from = places[i - 1], &to = places[i];
        area += (double(from.x) - places[0].x) * (double(to.y) - from.y) - (double(from.y) - places[0].y) * (double(to.x) - from.x);
        if (PointDistance(from, to) > PointDistance(places[longest - 1], places[longest])) longest = i;
    }
    const auto &from = places[longest - 1], &to = places[longest];
    const double share = std::copysign(inwards, area) / std::max<double>(PointDistance(from, to), inwards);
    const double x = std::midpoint(+from.x, +to.x) - (double(to.y) - from.y) * share, y = std::midpoint(+from.y, +to.y) + (double(to.x) - from.x) * share;
    return {KindPoint, float(x), float(y)};
}

TKnownContour ContourOf(TVectorArray places)
{
    TKnownContour contour;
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
    contour.within = PlaceWithin(places);
    contour.places = std::move(places);
    return contour;
}

void Append(TKnownContours& contours, TVectorArray records, size_t leastPlaces = 2)
{
    PenUpPointsToStarts(records);
    for (const auto& [first, last] : ElementsOf(records)) {
        TVectorArray places;
        std::copy_if(records.begin() + first, records.begin() + last, std::back_inserter(places), [](const auto& r) { return !ChangesFeed(r.kind); });
        if (places.size() >= leastPlaces) contours.push_back(ContourOf(std::move(places)));
    }
}

}  // namespace

bool LiesInPlaceOf(const TKnownContour& then, const TKnownContour& now)
{
    constexpr double alike = 0.2;
    return Overlap(then, now) > alike;
}

bool IsCopyOf(const TKnownContour& original, const TKnownContour& copy)
{
    const bool isAsWide = AreNear(copy.right - copy.left, original.right - original.left);
    return isAsWide && AreNear(copy.top - copy.bottom, original.top - original.bottom) && HasSameForm(original, copy);
}

TKnownContour Moved(TKnownContour contour, double x, double y)
{
    TransformRecords({MovePoints, float(x), float(y)}, contour.places);
    contour.within.x += float(x), contour.within.y += float(y);
    contour.left += x, contour.right += x, contour.x += x, contour.bottom += y, contour.top += y, contour.y += y;
    return contour;
}

bool IsAmong(const TKnownContours& contours, const TKnownContour& wanted) { return !SameAs(wanted, contours).empty(); }

TKnownContours ContoursIn(const TVectorArray& records)
{
    TKnownContours contours;
    Append(contours, records, 1);
    std::ranges::sort(contours, {}, &TKnownContour::left);
    return contours;
}

bool TKnownLines::hold(const TKnownContour& contour)
{
    if (IsAmong(known, contour)) return true;
    if (contour.length < ContourSlack) return false;
    if (!grid) {
        for (const auto& other : known)
            for (size_t i = 1; i < other.places.size(); i++)
                lines.push_back({other.places[i - 1].x, other.places[i - 1].y, other.places[i].x, other.places[i].y});
        if (lines.empty()) return false;
        grid = std::make_unique<TLineGrid>(lines);
    }
    for (size_t i = 1; i < contour.places.size(); i++) {
        const auto &from = contour.places[i - 1], &to = contour.places[i];
        const double length = PointDistance(from, to), acrossX = (from.y - to.y) / length, acrossY = (to.x - from.x) / length;
        for (const double at : {0.1, 0.35, 0.65, 0.9})
            if (length > ContourSlack && !cover(std::lerp(+from.x, +to.x, at), std::lerp(+from.y, +to.y, at), acrossX, acrossY)) return false;
    }
    return true;
}

bool TKnownLines::cover(double x, double y, double acrossX, double acrossY) const
{
    const TPlaneLine across{x - acrossX * ContourSlack, y - acrossY * ContourSlack, x + acrossX * ContourSlack, y + acrossY * ContourSlack};
    const auto isInside = [](double share) { return share > -1e-6 && share < 1 + 1e-6; };
    return grid->visitCells(across, [&](int cell) {
        return std::ranges::any_of(grid->linesIn(cell), [&](int line) {
            const auto crossing = CrossingOf(across, lines[line]);
            return crossing && isInside(crossing->onFirst) && isInside(crossing->onSecond);
        });
    });
}

// --- paths and their contours --------------------------------------------------------------------

std::span<const TKnownContour> TMadePath::someMissing() const
{
    constexpr size_t most = 100;
    return std::span(missing).first(std::min(missing.size(), most));
}

bool TMadePath::lacksAll() const
{
    const auto isThere = [&](const TKnownContour& contour) { return contour.places.size() > 1 && !IsAmong(missing, contour); };
    return !missing.empty() && std::ranges::none_of(contoursBeside(), isThere);
}

bool TMadePath::goesRoundThem() const
{
    constexpr double more = ContourSlack;
    return std::ranges::all_of(contoursBeside(), [&](const TKnownContour& c) {
        return box.min.x < c.left - more && box.min.y < c.bottom - more && box.max.x > c.right + more && box.max.y > c.top + more;
    });
}

bool TMadePath::wasScaled() const
{
    constexpr double rounding = 1e-3;
    const auto length = [](const TKnownContours& all) {
        return std::accumulate(all.begin(), all.end(), 0.0, [](double sum, const TKnownContour& contour) { return sum + contour.length; });
    };
    const double before = length(contours);
    return moved && runsBesideContours() && std::abs(length(*moved) - before) > ContourSlack + rounding * before;
}

bool TMadePath::cutsPartsOut() const
{
    if (made.Kind == OperationContourMilling) return settings().MachiningSide == SideRaised;
    constexpr int cutOutside = 1407;
    const bool isEndMill = tool.FWi == 0 && tool.FrK == 0;            // the others bevel an edge or round it
    const int command = settings().Command;   // unknown in older drawings
    const bool isHole = tool.PathKind == FamilyHoles && command != 0 && command != cutOutside;         // may be wider than its circle: a countersink
    return made.Kind == OperationMadeOnce && isEndMill && !isHole && !isPlaced() && goesRoundThem();
}

bool TMadePath::freesParts() const { return cutsPartsOut() && settings().ClearingMethod == ClearingNone && tool.FWi == 0; }

TKnownContours TMadePath::parts() const
{
    TKnownContours parts;
    const auto isPart = [&](const TKnownContour& contour) { return !LiesWithinSome(milled, contour); };
    if (freesParts()) std::ranges::copy_if(milled, std::back_inserter(parts), isPart);
    return parts;
}

bool TMadePath::clearsPocket() const
{
    const auto noted = settings();
    const bool clears = runsBesideContours() && noted.ClearingMethod != ClearingNone && noted.MachiningSide == SideRecessed;
    return clears && (HoldFields(contoursBeside(), tool) || HoldEachOther(contoursBeside()));
}

bool TMadePath::hasOldPasses() const
{
    constexpr float slack = 0.01f;
    return tool.DepthPassMark > 0 && std::abs(depth - tool.FEt) > slack;
}

bool TMadePath::clearsPlate() const
{
    const auto noted = settings();
    return runsBesideContours() && noted.MachiningSide == SideRaised && noted.ClearingMethod != ClearingNone;
}

bool TMadePath::mayBeOpening() const
{
    constexpr int notThrough[] = {1403, 1408, 6179};       // countersinks, pockets, lines that are followed
    const auto noted = settings();
    if (cutsPartsOut()) return false;
    return runsBesideContours() ? noted.MachiningSide == SideRecessed && noted.ExplicitOffset <= 0
                                : tool.PathKind == FamilyHoles && !std::ranges::count(notThrough, +noted.Command);
}

bool TMadePath::cutsAlongThem() const { return runsBesideContours() && settings().ClearingMethod == ClearingNone && tool.FWi == 0; }

// Beside which the path runs, with enough room. All of them when that can't be told.
static TKnownContours MilledBy(const TMadePath& path, const TVectorArray& records)
{
    constexpr double little = 0.1, places[] = {0.2, 0.5, 0.8};
    const auto& contours = path.contoursBeside();
    if (contours.size() < 2) return contours;
    TVectorArray ways;
    std::vector<TPolygon> lines, shapes;
    for (const auto& way : ContoursIn(records)) {
        ways.insert(ways.end(), way.places.begin(), way.places.end());
        for (auto& line = lines.emplace_back(); const auto& place : way.places) line.push_back({place.x, place.y});
    }
    for (const auto& contour : contours)
        for (auto& shape = shapes.emplace_back(); const auto& place : contour.places) shape.push_back({place.x, place.y});
    auto tool = path.tool;
    const double radius = CuttingWidthAtDepth(tool), distance = radius + std::max(+path.settings().Allowance, 0.0f);
    const auto spoilt = tool.FWi > 0 ? std::vector<int>() : SpoiltShapes(shapes, ways, distance, radius);
    const TContourMap map(lines);
    const auto isReached = [&](const TVectorRecord& from, const TVectorRecord& to) {
        return std::ranges::any_of(places, [&](double at) {
            return !map.near({std::lerp(+from.x, +to.x, at), std::lerp(+from.y, +to.y, at)}, distance + little * (1 + radius)).empty();
        });
    };
    TKnownContours milled;
    for (size_t i = 0; i < contours.size(); i++) {
        const auto& drawn = contours[i].places;
        const bool hasWay = std::ranges::adjacent_find(drawn, isReached) != drawn.end();
        if (hasWay && std::ranges::count(spoilt, int(i)) == 0) milled.push_back(contours[i]);
    }
    return milled.empty() ? contours : milled;
}

float DepthOf(std::span<const TVectorRecord> way, const TToolRecord& tool)
{
    float depth = 0;
    for (const auto& r : way)
        if (IsLineTo(r)) depth = std::max(depth, r.kind == KindPoint ? tool.FEt : +r.z);
    return depth;
}

std::vector<TMadePath> MadePathsIn(const TVectorArray& layer)
{
    std::vector<TMadePath> paths;
    for (int number = -1; const auto& [tool, record] : CollectPathTools(layer)) {
        number++;
        const auto source = SourceOfPath(layer, size_t(record));
        if (!source) continue;
        TMadePath path{*source, LayerInJob(layer, size_t(record)), number, size_t(record) - RecordsBeforeTool, EndOfPath(layer, size_t(record)), tool};
        path.depth = DepthOf({layer.begin() + record, layer.begin() + path.last}, tool);
        const auto &low = layer[path.first], &high = layer[path.first + 1];
        path.box = {{KindBoxMin, low.x, low.y}, {KindBoxMax, high.x, high.y}};
        path.contours = ContoursIn(source->contours());
        if (const auto moved = source->contoursOf(std::span(layer).subspan(path.first, path.last - path.first))) path.moved = ContoursIn(*moved);
        path.milled = MilledBy(path, {layer.begin() + record, layer.begin() + path.last});
        path.hasTabs = path.freesParts() && StandsOnTabs({layer.begin() + path.first, layer.begin() + path.last});
        paths.push_back(std::move(path));
    }
    return paths;
}

TMadePaths::TMadePaths()
{
    for (int layer = 0; layer <= HighestLayer; layer++) {
        const auto records = LayerRecordCounts[layer] > 0 ? ReadVectorFile(LayerFileName(layer)) : TVectorArray{};
        for (const auto& [first, last] : StretchesWithoutTool(records)) Append(drawn, {records.begin() + first, records.begin() + last});
        Append(drawn, DrawingTexts.vectors(layer));
        for (auto& path : MadePathsIn(records)) path.layer = layer, paths.push_back(std::move(path));
    }
    for (const auto& [file, used] : {std::pair{SelectionFile, SelectionActive}, {ParkedFile, SelectionParked}})
        if (used) Append(drawn, ReadVectorFile(file));
    std::ranges::sort(drawn, {}, &TKnownContour::left);
    std::set<int> operations;
    for (auto& path : paths) {
        path.missing = lookFor(path.contours, path.operation);
        const bool isCopy = !operations.insert(path.operation).second;
        if (path.wasScaled() && path.settings().DeleteOriginals != 'J') {
            path.missing = *path.moved;        // its cutter didn't grow along
            continue;
        }
        if (path.missing.empty() && !isCopy) {
            const auto drawnOnes = std::ranges::count_if(path.contours, [](const TKnownContour& contour) { return contour.places.size() > 1; });
            auto others = path.moved ? lookFor(*path.moved, path.operation) : TKnownContours{};
            if (std::ssize(others) < drawnOnes) path.missing = std::move(others);              // else it was moved alone
            continue;
        }
        path.missing = path.moved && path.settings().DeleteOriginals != 'J' ? lookFor(*path.moved, path.operation) : TKnownContours{};
    }
    std::vector<TMadePath*> copies;
    for (auto& path : paths)
        if (path.lacksAll() && wasCopiedAlone(path)) copies.push_back(&path);
    for (auto* path : copies) path->missing.clear();
}

// The contours stand where they were, and no other copy has any beside it. Nothing is drawn at its place.
bool TMadePaths::wasCopiedAlone(const TMadePath& path) const
{
    const auto hasSuccessor = [&](const TKnownContour& then) {
        return std::ranges::any_of(drawn, [&](const TKnownContour& now) { return LiesInPlaceOf(then, now); });
    };
    if (std::ranges::any_of(path.someMissing(), hasSuccessor)) return false;
    bool isThere = false;
    for (const auto& other : paths) {
        if (other.operation != path.operation || other.lacksAll()) continue;
        if (!IsAmong(other.contours, other.contoursBeside().front())) return false;
        isThere = true;
    }
    return isThere;
}

bool TMadePaths::became(const TMadePath& path, const TKnownContour& then, const TKnownContour& now)
{
    return now.madeInto > path.operation && (HasSameForm(then, now) || (LiesInPlaceOf(then, now) && !path.isPlaced()));
}

std::vector<const TKnownContour*> TMadePaths::successorsOf(const TMadePath& path) const
{
    std::vector<const TKnownContour*> successors;
    for (const auto& now : drawn)
        if (std::ranges::any_of(path.someMissing(), [&](const TKnownContour& then) { return became(path, then, now); })) successors.push_back(&now);
    return successors;
}

std::vector<const TKnownContour*> TMadePaths::contoursNow(const TMadePath& path) const
{
    auto now = successorsOf(path);
    for (const auto& contour : path.contoursBeside())
        for (const auto& same : SameAs(contour, drawn)) now.push_back(&same);
    return now;
}

// What isn't there.
TKnownContours TMadePaths::lookFor(const TKnownContours& contours, int path)
{
    TKnownContours missing;
    for (const auto& contour : contours) {
        if (contour.places.size() < 2) continue;       // nobody has drawn it
        for (auto& now : SameAs(contour, drawn)) now.madeInto = std::min(now.madeInto, path);
        if (!drawnLines.hold(contour)) missing.push_back(contour);
    }
    return missing;
}

// --- parts ---------------------------------------------------------------------------------------

// Curved slots and keyholes are 3 % longer at most, a slim 1 is 5 %.
bool IsConvex(const TPolygon& polygon)
{
    constexpr int directions = 36;
    constexpr double slack = 1.04;
    double around = 0;
    for (int i = 0; i < directions; i++) {
        const double angle = i * M_PI / directions, x = std::cos(angle), y = std::sin(angle);
        const auto [low, high] = std::ranges::minmax(polygon | std::views::transform([=](const TPlanePoint& p) { return p.x * x + p.y * y; }));
        around += (high - low) * M_PI / directions;
    }
    return Perimeter(polygon) < slack * around;
}

bool LiesWithin(const TKnownContour& outer, const TKnownContour& contour)
{
    return outer.left < contour.left && outer.right > contour.right && outer.bottom < contour.bottom && outer.top > contour.top;
}

bool LiesWithinSome(const TKnownContours& others, const TKnownContour& contour)
{
    return std::ranges::any_of(others, [&](const TKnownContour& other) { return LiesWithin(other, contour); });
}

bool HoldFields(const TKnownContours& contours, TToolRecord tool)
{
    constexpr double cutters = 3;
    const double widestHole = cutters * 2 * CuttingWidthAtDepth(tool);
    return std::ranges::any_of(contours, [&](const TKnownContour& c) { return std::min(c.right - c.left, c.top - c.bottom) > widestHole; });
}

bool StaysWithin(const TKnownContour& outer, const TKnownContour& contour)
{
    constexpr double slack = ContourSlack;
    return contour.left > outer.left - slack && contour.right < outer.right + slack && contour.bottom > outer.bottom - slack && contour.top < outer.top + slack;
}

namespace {

constexpr int Nothing = -1;

struct TShape {
    const TKnownContour* contour;
    TExtentsRecord box;                       // while its part stands upright
    double area;
    bool isClosed, isRound, isPlain;          // convex, more or less: a hole, slot or window
    int around = Nothing, held = 0, meeting = Alone;
    bool holdsUneven = false, holdsLetters = false, isDrawn = false, isUnclear = false;

    double width() const { return box.max.x - box.min.x; }
    double height() const { return box.max.y - box.min.y; }
    double longSide() const { return std::max(width(), height()); }
    double shortSide() const { return std::min(width(), height()); }
    bool liesAslant() const { return !isRound && area < 0.8 * width() * height(); }        // no window, and no slot along a side of the part
};

// How they are turned: the long side of the largest that lies least aslant tells. Round ones have none.
float TurnOf(const TKnownContours& contours)
{
    constexpr double least = 0.1, quarter = M_PI / 2;
    double turn = quarter, largest = 0;
    for (const auto& contour : contours) {
        const double size = (contour.right - contour.left) * (contour.top - contour.bottom);
        for (size_t i = 1; i < contour.places.size() && size >= largest; i++) {
            const auto &from = contour.places[i - 1], &to = contour.places[i];
            const double side = std::remainder(std::atan2(double(to.y) - from.y, double(to.x) - from.x), quarter);
            if (PointDistance(from, to) <= least * contour.length || (size == largest && std::abs(side) >= std::abs(turn))) continue;
            turn = side, largest = size;
        }
    }
    return turn == quarter ? 0 : float(turn);
}

double GapBetween(const TExtentsRecord& a, const TExtentsRecord& b)       // below 0 where they overlap
{
    const double x = std::max(a.min.x - b.max.x, b.min.x - a.max.x), y = std::max(a.min.y - b.max.y, b.min.y - a.max.y);
    return std::min(x, y) > 0 ? std::hypot(x, y) : std::max(x, y);
}

// Names on upright plates run from the bottom to the top.
void TurnUpwards(std::vector<TShape*> letters, const std::vector<TShape*>& all)
{
    std::erase_if(letters, [](const TShape* letter) { return !letter->isClosed; });          // several lines make one letter
    constexpr float farther = 3;              // than the letters of a line that stand higher than others
    const auto spread = [&](auto centre) {
        const auto [least, most] = std::ranges::minmax(letters | std::views::transform(centre));
        return most - least;
    };
    const auto x = [](const TShape* s) { return s->box.min.x + s->box.max.x; };
    const auto y = [](const TShape* s) { return s->box.min.y + s->box.max.y; };
    if (letters.size() < 2 || spread(y) < farther * spread(x)) return;
    for (auto* shape : all) {
        auto& [low, high] = shape->box;
        const TExtentsRecord turned{{KindBoxMin, low.y, -high.x}, {KindBoxMax, high.y, -low.x}};
        shape->box = turned;
    }
}

// On the line of that letter, or a dot, comma or dash of it.
bool BelongsTo(const TShape& letter, const TShape& shape)
{
    constexpr double equal = 0.03, near = 0.4;
    const auto &[low, high] = shape.box;
    const auto &[lowest, highest] = letter.box;
    const double height = shape.height(), letterHeight = letter.height(), taller = std::max(height, letterHeight);
    const double besideX = std::max(low.x - highest.x, lowest.x - high.x), besideY = std::max(low.y - highest.y, lowest.y - high.y);
    if (besideX < 0 && besideY < 0) return false;          // the centre line of an opening
    const bool isAtFoot = std::abs(low.y - lowest.y) < equal * taller, isAsHigh = isAtFoot && std::abs(high.y - highest.y) < equal * taller;
    const bool isOnLine = std::min(+high.y, +highest.y) - std::max(+low.y, +lowest.y) > taller / 2;
    if (!shape.isRound && (isAsHigh || (isOnLine && besideX < near * taller && (letter.isClosed || isAtFoot)))) return true;
    if (!letter.isClosed || std::max({shape.longSide(), besideX, besideY}) > near * letterHeight) return false;
    return besideX < 0 || !shape.isRound || isAtFoot;
}

bool IsDotOf(const TShape& bar, const TShape& dot)        // of an i or !
{
    constexpr double alike = 0.7, longer = 2, inLine = 0.25;
    const double width = bar.shortSide(), size = dot.longSide(), gap = GapBetween(bar.box, dot.box);
    const double x = bar.box.min.x + bar.box.max.x - dot.box.min.x - dot.box.max.x, y = bar.box.min.y + bar.box.max.y - dot.box.min.y - dot.box.max.y;
    const bool areInLine = std::abs(bar.height() > bar.width() ? x : y) / 2 < inLine * width;
    return areInLine && gap > 0 && gap < size && bar.longSide() > longer * size && std::min(width, size) > alike * std::max(width, size);
}

// Convex shapes that lie aslant, or with hardly anything between them, may be a picture, with all that lies in it; round ones only close to them.
// So may a bar with its dot, and strokes beside that or beside letters. Any other alone is an opening.
void FindPictures(const std::vector<TShape*>& shapes, const std::vector<TShape*>& drawn)
{
    constexpr double little = 0.25, close = 0.5, touching = -0.01, stroke = 0.35;
    const auto letters = std::ranges::count_if(drawn, &TShape::isClosed);
    double tallest = 0;
    for (const auto* letter : drawn)          // one alone is a pictogram
        if (letters > 1 && letter->isClosed && (!letter->isPlain || letter->held > 0)) tallest = std::max(tallest, letter->height());
    TExtentsRecord picture;
    std::vector<const TShape*> pieces;
    for (auto* shape : shapes) {
        const bool isTile = std::ranges::any_of(shapes, [&](const TShape* other) {
            const double gap = GapBetween(shape->box, other->box);
            const bool areHoles = shape->isRound && other->isRound;          // they may be a sieve
            return !areHoles && gap > touching && gap < little * std::min(shape->shortSide(), other->shortSide());
        });
        if (isTile || shape->liesAslant()) picture = UnionExtents(picture, shape->box), pieces.push_back(shape);
        for (auto* dot : shapes)
            if (IsDotOf(*shape, *dot)) shape->isUnclear = dot->isUnclear = true, tallest = std::max(tallest, shape->longSide());
    }
    const bool isPicture = pieces.size() + (letters > 0) > 1;
    for (auto* shape : shapes) {
        const auto crosses = [&](const TShape* other) { return shape->meeting != Alone && shape->meeting == other->meeting; };
        const auto isClose = [&](const TShape* piece) { return GapBetween(shape->box, piece->box) < close * shape->shortSide(); };
        const bool liesInPicture = shape->isRound ? std::ranges::any_of(pieces, isClose) : GapBetween(shape->box, picture) < little * shape->shortSide();
        const bool isStroke = !shape->isRound && shape->shortSide() < stroke * tallest;
        shape->isUnclear |= (isPicture && liesInPicture) || isStroke || std::ranges::any_of(drawn, crosses);
    }
}

}  // namespace

TDrawnInParts DrawnInParts(const TKnownContours& contours, bool areInPart)
{
    constexpr double oval = 0.05;             // an O
    constexpr double wide = 0.4, bore = 0.5, boreInRings = 0.1;            // of the area around it
    if (contours.empty()) return {};
    std::vector<TPolygon> polygons;
    std::vector<TShape> shapes;
    for (const float turn = TurnOf(contours); const auto& contour : contours) {
        auto places = contour.places;
        RotateRecords(places, 0, 0, -turn);
        const auto box = VectorArrayExtents(places);
        const float width = box.max.x - box.min.x, height = box.max.y - box.min.y;
        const bool isClosed = RoundOf(contour.places).has_value();
        const auto& polygon = polygons.emplace_back(isClosed ? PolygonsOf(contour.places).front() : TPolygon{});
        const bool isRound = isClosed && IsRound(polygon) && std::abs(width - height) < oval * height;
        shapes.push_back({&contour, box, std::abs(SignedArea(polygon)), isClosed, isRound, isClosed && IsConvex(polygon)});
    }
    const TContourMap map(polygons);
    std::map<int, std::vector<TShape*>> neighbours;        // in a part, by what lies around them
    for (auto& shape : shapes) {
        for (const auto& [other, winding] : map.windings({shape.contour->within.x, shape.contour->within.y})) {
            const bool isAround = shapes[other].area > shape.area && StaysWithin(*shapes[other].contour, *shape.contour);          // an ear reaches out
            if (isAround && (shape.around == Nothing || shapes[other].area < shapes[shape.around].area)) shape.around = other;
        }
        if (areInPart || shape.around != Nothing) neighbours[shape.around].push_back(&shape);
    }
    const auto joined = MeetingGroups(polygons);
    for (size_t i = 0; i < shapes.size(); i++) shapes[i].meeting = joined[i];
    std::set<int> wheels;                     // hub and spokes are joined to their round opening, and so is what they hold
    for (const auto& shape : shapes) {
        if (shape.around == Nothing || shape.meeting == Alone || shape.meeting != shapes[shape.around].meeting) continue;
        const auto& opening = shapes[shape.around];
        const bool isWide = opening.around != Nothing && opening.area > wide * shapes[opening.around].area;
        if (opening.isRound && isWide && shape.area < bore * opening.area) wheels.insert(shape.meeting);
    }
    for (const auto& shape : shapes) {
        if (shape.around == Nothing || !shape.isClosed || wheels.contains(shapes[shape.around].meeting)) continue;
        auto& outer = shapes[shape.around];
        outer.held++, outer.holdsUneven |= !shape.isRound, outer.holdsLetters |= !shape.isPlain;
    }
    const auto isBorder = [&](const TShape& shape) {       // in which all is as in the part itself
        return shape.around == Nothing ? !shape.isRound && shape.holdsLetters : shape.area > wide * shapes[shape.around].area;
    };
    for (const auto& all : neighbours | std::views::values) {
        std::vector<TShape*> letters, others;
        for (auto* shape : all) {
            shape->isDrawn = !shape->isPlain || shape->held > 0;
            if (!shape->isDrawn) others.push_back(shape);
            else if (!isBorder(*shape) && (!shape->isRound || (shape->held == 1 && shape->holdsUneven))) letters.push_back(shape);
        }
        TurnUpwards(letters, all);
        for (size_t i = 0; i < letters.size(); i++)
            std::erase_if(others, [&, &letter = *letters[i]](TShape* shape) {
                shape->isDrawn = BelongsTo(letter, *shape);
                if (shape->isDrawn) letters.push_back(shape);
                return shape->isDrawn;
            });
        FindPictures(others, letters);
    }
    const std::function<bool(int)> isPicture = [&](int i) {                // and so is what lies in it
        if (i == Nothing || !shapes[i].isDrawn) return false;
        return !shapes[i].isPlain || ((shapes[i].holdsUneven || shapes[i].liesAslant()) && !isBorder(shapes[i])) || isPicture(shapes[i].around);
    };
    const auto isRing = [&](const TShape& shape) {         // a bore is narrower than its step, and far narrower than a target's rings
        if (shape.around == Nothing || !shapes[shape.around].isDrawn || shapes[shape.around].held > 1) return false;
        const auto& outer = shapes[shape.around];
        return !shape.isRound || shape.area > outer.area * (isBorder(outer) ? boreInRings : bore);
    };
    TDrawnInParts found;
    for (const auto& shape : shapes) {
        if (shape.isClosed && (shape.isDrawn || isPicture(shape.around) || isRing(shape))) found.surely.push_back(*shape.contour);
        else if (shape.isUnclear) found.maybe.push_back(*shape.contour);
    }
    return found;
}

// Each once: two on the same place would count as an outline and its opening.
static std::vector<TPolygon> PolygonsOfAll(const TKnownContours& outlines)
{
    std::vector<TPolygon> polygons;
    for (const auto& outline : outlines)
        if (auto same = SameAs(outline, outlines); same.empty() || &same.front() == &outline)
            std::ranges::copy(PolygonsOf(outline.places), std::back_inserter(polygons));
    return polygons;
}

bool HoldEachOther(const TKnownContours& contours)
{
    const auto polygons = PolygonsOfAll(contours);
    const TContourMap map(polygons);
    for (size_t i = 0; i < polygons.size(); i++) {
        const auto liesInOther = [&](TPlanePoint place) {
            return std::ranges::any_of(map.windings(place), [&](const auto& w) { return size_t(w.first) != i; });
        };
        constexpr size_t quarters = 4;         // as it may lie across an edge
        for (size_t quarter = 0; quarter < quarters; quarter++)
            if (liesInOther(polygons[i][polygons[i].size() * quarter / quarters])) return true;
    }
    return false;
}

bool AreLetters(const TKnownContours& contours)
{
    const auto polygons = PolygonsOfAll(contours);
    const TContourMap map(polygons);
    std::set<int> holders;
    std::map<std::set<int>, std::vector<int>> neighbours;  // by what lies around them
    for (int i = 0; i < std::ssize(polygons); i++) {
        std::set<int> around;
        for (const auto& [other, winding] : map.windings(polygons[size_t(i)].front()))
            if (other != i) around.insert(other);
        holders.insert(around.begin(), around.end());
        neighbours[around].push_back(i);
    }
    return std::ranges::any_of(neighbours | std::views::values, [&](const std::vector<int>& shapes) {
        return shapes.size() > 1 && std::ranges::any_of(shapes, [&](int shape) { return holders.contains(shape); });
    });
}

TPartsWithin::TPartsWithin(const TKnownContours& outlines) : edges(outlines), map(PolygonsOfAll(outlines)) {}

bool TPartsWithin::hold(const TVectorRecord& place) const
{
    const auto around = map.windings({place.x, place.y});
    return std::ranges::count_if(around, [](const auto& w) { return w.second % 2 != 0; }) % 2 == 1;
}

bool TPartsWithin::hold(const TKnownContour& contour) const { return !IsAmong(edges, contour) && hold(contour.within); }

bool TPartsWithin::holdSomeOf(const TKnownContours& contours) const
{
    return std::ranges::any_of(contours, [&](const TKnownContour& contour) { return hold(contour); });
}

bool TPartsWithin::goRound(const TVectorRecord& place) const { return !map.windings({place.x, place.y}).empty(); }

bool TPartsWithin::goRoundSomeOf(const TKnownContours& contours) const
{
    return std::ranges::any_of(contours, [&](const TKnownContour& contour) { return goRound(contour.within); });
}

TKnownContours CutOutOfPart(const TMadePath& path, const TMadePath& around, std::span<const TMadePath> all)
{
    const auto& [low, high] = path.box;
    const auto& [lowest, highest] = around.box;
    const bool liesWithin = low.x > lowest.x && low.y > lowest.y && high.x < highest.x && high.y < highest.y;
    if (!liesWithin || !path.freesParts() || path.hasTabs || !around.freesParts()) return {};
    const TPartsWithin parts(around.milled);
    const auto liesInOpening = [&](const TKnownContour& contour) {
        return std::ranges::any_of(all, [&](const TMadePath& other) {
            const bool mayBeOpening = !other.cutsPartsOut() && other.depth > MostOfPart * path.depth && parts.holdSomeOf(other.milled);
            return mayBeOpening && TPartsWithin(other.milled).hold(contour);
        });
    };
    auto found = path.parts();
    std::erase_if(found, [&](const TKnownContour& contour) { return !parts.hold(contour) || liesInOpening(contour); });
    return found;
}

bool IsCutOutOfPart(const TMadePath& path, std::span<const TMadePath> all)
{
    return std::ranges::any_of(all, [&](const TMadePath& around) { return !CutOutOfPart(path, around, all).empty(); });
}

bool IsOpeningOfPart(const TMadePath& path, std::span<const TMadePath> all)
{
    const bool isHole = path.mayBeOpening() && !path.clearsPocket() && !path.settings().cutsThread() && path.tool.FWi == 0;
    if (!isHole || path.isPlaced() || !path.hasToolOfList()) return false;
    return std::ranges::any_of(all, [&](const TMadePath& cut) {
        return cut.freesParts() && path.depth >= cut.depth && TPartsWithin(cut.milled).holdSomeOf(path.milled);
    });
}

bool IsSameCutter(const TToolRecord& a, const TToolRecord& b) { return a.FrS == b.FrS && a.FWi == b.FWi && a.FrK == b.FrK; }
