#include "paths/narrow_places.h"

#include <algorithm>
#include <array>
#include <functional>
#include <map>
#include <optional>
#include <set>

#include "paths/contours.h"
#include "paths/offset_curves.h"
#include "paths/offset_engine.h"
#include "paths/welding.h"
#include "services/error_reporter.h"
#include "services/logged_files.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/plane_geometry.h"
#include "store/view_marks.h"
#include "ui/widgets/status_message.h"

namespace {

constexpr double Full = 1 - 1e-6, SamePlace = 0.01;
constexpr double SharpCorner = 0.6;           // radians: the middle of the room leads into corners that turn more

double Distance(TPlanePoint a, TPlanePoint b) { return Length(a.x - b.x, a.y - b.y); }

// Between two places where the cutter touches the contour, its centre would have to follow the middle of the room there is.
struct TNarrowStretch {
    std::span<const TLimitPoint> points;      // from one of them to the other
    double distance = 0, radius = 0;

    bool leadsThrough() const { return Distance(points.front().at, points.back().at) > SamePlace; }
    double fromEnds(const TLimitPoint& p) const { return std::min(Distance(p.at, points.front().at), Distance(p.at, points.back().at)); }
    template <class TVisit> void walk(TVisit visit) const
    {
        constexpr double steps = 10, leastRadius = 0.1;        // in its radius: a slot has points at its ends alone
        for (size_t i = 1; i < points.size(); i++) {
            const auto &a = points[i - 1], &b = points[i];
            const int count = 1 + int(steps * Distance(a.at, b.at) / std::max(radius, leastRadius));
            for (int step = 1; step <= count; step++) {
                const double t = double(step) / count;
                visit(TLimitPoint{{std::lerp(a.at.x, b.at.x, t), std::lerp(a.at.y, b.at.y, t)}, std::lerp(a.level, b.level, t)});
            }
        }
    }
    // What stays standing between two places. Shapes that touch with hardly a gap beside are one, as a spoke that ends at its round hub.
    std::optional<TPlanePoint> web() const
    {
        constexpr double least = 0.1, hardly = 0.15;
        const double cleared = (1 + least) * radius;
        double most = cleared, widest = 0, narrowest = 1;
        std::optional<TPlanePoint> found;
        walk([&](const TLimitPoint& p) {
            const double here = fromEnds(p);
            if (here > most) most = here, found = p.at;
            if (here > cleared) widest = std::max(widest, p.level), narrowest = std::min(narrowest, p.level);
        });
        return narrowest * distance < SamePlace && widest * distance < hardly * radius ? std::nullopt : found;
    }
    // How deep the notch is that ends there: as far as the longer of its flanks leads out.
    double depthFrom(TPlanePoint end, const std::vector<TContourEdge>& edges) const
    {
        constexpr double leadsOut = 0.1;      // at least, of its own length
        const auto& middle = points.front().at;
        const double away = Distance(middle, end), x = (middle.x - end.x) / away, y = (middle.y - end.y) / away;
        int from = points.front().edge, to = points.back().edge;
        while (edges[from].tx * x + edges[from].ty * y < -leadsOut) from = edges[from].previous;
        while (edges[to].tx * x + edges[to].ty * y > leadsOut) to = edges[to].next;
        const auto height = [&](TPlanePoint p) { return (p.x - end.x) * x + (p.y - end.y) * y; };
        return std::max(height(edges[edges[from].next].start), height(edges[to].start));
    }
    // The end of an opening that the cutter doesn't get into: there the contour turns back. In an ordinary corner it turns less, or in a point, as
    // between round parts that touch; what is left there is a tip, unless it is very long, or most of a notch, as between the teeth of a gear.
    std::optional<TPlanePoint> end(const std::vector<TContourEdge>& edges, bool withTips, double mostOfNotch) const
    {
        constexpr double notch = 1.9, back = 2.6, touching = 2.85, little = 0.45;         // radians
        constexpr double point = 0.25, corner = 0.45, longTip = 5;          // in distances; a square corner keeps 0.41, one of 20 degrees 4.8
        struct TTurn { TPlanePoint at; double heading; };
        std::vector<TTurn> way{{points.front().at, 0}};
        size_t lowest = 0, first = 0, last = 0;             // between which it turns farthest to the left
        for (int edge = points.front().edge; edge != points.back().edge;) {
            edge = edges[edge].next;
            way.push_back({edges[edge].start, way.back().heading + edges[edge].turn});
            const double heading = way.back().heading;
            if (heading < way[lowest].heading) lowest = way.size() - 1;
            if (heading - way[lowest].heading > way[last].heading - way[first].heading) first = lowest, last = way.size() - 1;
        }
        const double start = way[first].heading, stop = way[last].heading;
        if (stop - start < notch) return {};
        const std::span turns(&way[first + 1], last - first);
        const auto placeAt = [&](double heading) { return std::ranges::find_if(turns, [=](const TTurn& t) { return t.heading > heading; })->at; };
        const auto left = [&](const TTurn& t) { return Distance(t.at, points.front().at) - distance; };
        const auto& farthest = *std::ranges::max_element(turns, {}, left);
        const bool isTip = stop - start < back || Distance(placeAt(start + little), placeAt(stop - little)) < point * distance;
        if (isTip && !withTips) return {};
        const double ordinary = !isTip ? 0 : stop - start < touching ? mostOfNotch * depthFrom(farthest.at, edges) : longTip * distance;
        return left(farthest) > std::max(corner * distance, ordinary) ? std::optional(farthest.at) : std::nullopt;
    }
};

// The second is called for contours beside which the cutter fits nowhere, or in one place alone, as in a round hole that is as wide as it.
template <class TVisit, class TVisitAll> void VisitNarrowStretches(const TOffsetCells& cells, double distance, double radius, TVisit visit, TVisitAll visitAll)
{
    constexpr double leastRoom = 0.0005;      // as for the paths: none leads into a slot that is wider by less
    for (auto& line : LimitLines(cells, distance + leastRoom, SharpCorner)) {
        const auto first = std::ranges::find_if(line, [](const auto& p) { return p.level >= Full; });
        if (std::none_of(first, line.end(), [&](const auto& p) { return p.level >= Full && Distance(p.at, first->at) > SamePlace; })) {
            if (!line.empty()) visitAll(*std::ranges::max_element(line, {}, &TLimitPoint::level));
            continue;
        }
        std::ranges::rotate(line, first);
        line.push_back(line.front());
        for (size_t from = 0, to = 1; to < line.size(); to++) {
            if (line[to].level < Full) continue;
            if (to - from > 1) visit(TNarrowStretch{std::span(line).subspan(from, to - from + 1), distance, radius});
            from = to;
        }
    }
}

// Where the cutter fits but for a hair, between walls that hardly come closer.
std::vector<TPlanePoint> TightPlaces(const TOffsetCells& cells, double distance, double tight)
{
    constexpr double exact = 0.1;             // of the hair, between two places: round parts as far apart as the cutter is thick
    const double hair = distance - tight;
    std::vector<TPlanePoint> places;
    const auto fits = [&](const TLimitPoint& p, double share = 1) { return distance * (1 - p.level) < hair * share; };
    VisitNarrowStretches(cells, distance, distance, [&](const TNarrowStretch& stretch) {
        const bool fitsThrough = stretch.leadsThrough() && std::ranges::all_of(stretch.points, [&](const TLimitPoint& p) { return fits(p, exact); });
        stretch.walk([&](const TLimitPoint& p) {
            if (fitsThrough || fits(p, std::min(1.0, stretch.fromEnds(p) / distance))) places.push_back(p.at);
        });
    }, [&](const TLimitPoint& widest) {
        if (fits(widest)) places.push_back(widest.at);
    });
    return places;
}

void AddMarks(const std::vector<TPlanePoint>& places, bool upsideDown)
{
    auto marks = GetParam(CrossingMarksBlock);
    for (const auto& place : places) {
        if (marks.count == MostCrossingMarks) break;
        marks.x[marks.count] = float(place.x);
        marks.y[marks.count++] = float(upsideDown ? -place.y : place.y);
    }
    PutParam(CrossingMarksBlock, marks);
}

void TellCount(int count)
{
    constexpr int messageTooNarrow = 5203;
    if (count > 0) ShowStatusMessage(GetProgramText(messageTooNarrow) + ' ' + std::to_string(count));
}

// Evenly along the polygon, with what lies close on both sides.
template <class TVisit>
void WalkAlong(const TPolygon& polygon, double step, TVisit visit)
{
    double ahead = step / 2;
    for (size_t i = 0; i < polygon.size(); i++) {
        const auto a = polygon[i], b = polygon[(i + 1) % polygon.size()];
        const double length = Distance(a, b), x = (b.x - a.x) / length, y = (b.y - a.y) / length;
        for (; ahead < length; ahead += step) {
            const TPlanePoint at{a.x + x * ahead, a.y + y * ahead};
            visit(at, TPlanePoint{at.x - y * SamePlace, at.y + x * SamePlace}, TPlanePoint{at.x + y * SamePlace, at.y - x * SamePlace});
        }
        ahead -= length;
    }
}

}  // namespace

std::vector<TPlanePoint> NarrowPlaces(const TOffsetCells& cells, double distance, double radius, bool withTips, double mostOfNotch)
{
    std::vector<TPlanePoint> places;
    std::set<std::pair<long, long>> mouths;   // the other wall of a slot has the same
    const auto isNewPlace = [&](TPlanePoint from, TPlanePoint to) {
        const auto known = [&](TPlanePoint p) { return !mouths.insert({std::lround(p.x * 100), std::lround(p.y * 100)}).second; };
        const bool knewFrom = known(from), knewTo = known(to);
        return !knewFrom && (!knewTo || Distance(from, to) <= SamePlace);
    };
    VisitNarrowStretches(cells, distance, radius, [&](const TNarrowStretch& stretch) {
        const auto place = stretch.leadsThrough() ? stretch.web() : stretch.end(cells.edges, withTips, mostOfNotch);
        if (place && isNewPlace(stretch.points.front().at, stretch.points.back().at)) places.push_back(*place);
    }, [&](const TLimitPoint& widest) {
        if (isNewPlace(widest.at, widest.at)) places.push_back(widest.at);
    });
    return places;
}

std::vector<TPlanePoint> ShallowNotches(const TOffsetCells& cells, double radius, double depth, double least)
{
    constexpr double straight = 0.01, square = 0.2;        // radians
    const auto& edges = cells.edges;
    const auto cornerFrom = [&](int corner, int TContourEdge::* to) {      // long edges are in pieces
        do corner = edges[corner].*to;
        while (std::abs(edges[corner].turn) < straight);
        return corner;
    };
    const auto isNotch = [&](const TContourEdge& bottom) {
        const auto turns = [](const TContourEdge& corner, double by) { return std::abs(corner.turn - by) < square; };
        if (!turns(bottom, Pi / 2)) return false;
        const int from = int(&bottom - edges.data()), to = cornerFrom(from, &TContourEdge::next);
        const int left = cornerFrom(from, &TContourEdge::previous), right = cornerFrom(to, &TContourEdge::next);
        const double flank = std::min(Distance(edges[left].start, bottom.start), Distance(edges[to].start, edges[right].start));
        const bool hasRoom = Distance(bottom.start, edges[to].start) >= 2 * radius;
        return hasRoom && turns(edges[to], Pi / 2) && turns(edges[left], -Pi / 2) && turns(edges[right], -Pi / 2) && flank > least && flank < depth;
    };
    std::vector<TPlanePoint> corners;
    for (const auto& edge : edges)
        if (isNotch(edge)) corners.push_back(edge.start);
    return corners;
}

float TightDistance(float distance)
{
    constexpr float hair = 0.02f, share = 0.02f;           // round openings have corners
    return distance - std::min(hair, share * distance);
}

TVectorArray WithTightWays(const TVectorArray& ways, float distance)
{
    const auto& prepared = PreparedOffsets();
    const bool upsideDown = prepared.settings.side == OffsetRight;
    constexpr float thinnest = 0.01f;         // offsets by less aren't prepared
    const float tight = TightDistance(distance), near = 2 * (distance - tight);
    const auto places = distance > thinnest ? TightPlaces(prepared.cells, distance, tight) : std::vector<TPlanePoint>();
    const auto curves = places.empty() ? TOffsetCurves{} : OffsetCurves(prepared.cells, tight);
    const TContourMap map(curves.closed);
    std::set<int> fitting;
    for (const auto& place : places)
        for (const int curve : map.near(place, near)) fitting.insert(curve);
    if (fitting.empty() || curves.open > 0) return ways;

    TVectorArray tightWays;
    for (const int curve : fitting) {
        const auto way = RecordsOfCurves(std::span(curves.closed).subspan(size_t(curve), 1), prepared.settings.side);
        tightWays.insert(tightWays.end(), way.begin(), way.end());
    }
    const auto isPartOfThem = [&](const TVectorArray& way) {
        const auto lengthTo = [](const TVectorRecord& to) { return PointDistance(*(&to - 1), to); };
        const auto& to = *std::max_element(way.begin() + 1, way.end(), [&](const auto& a, const auto& b) { return lengthTo(a) < lengthTo(b); });
        const auto& from = *(&to - 1);
        const double y = (double(from.y) + to.y) / 2;
        return std::ranges::any_of(map.near({(double(from.x) + to.x) / 2, upsideDown ? -y : y}, near), [&](int curve) { return fitting.contains(curve); });
    };
    auto all = SplitContours(ways);
    const auto first = std::ranges::find_if(all, isPartOfThem);
    const auto place = first == all.end() ? 0 : first - all.begin();       // openings come before what is around them
    std::erase_if(all, isPartOfThem);
    all.insert(all.begin() + place, tightWays);
    if (ErrorCode == ErrorNoData) ErrorCode = 0;
    return JoinContours(all);
}

void TellNarrowPlaces(float distance, float radius) { TellCount(MarkNarrowPlaces(distance, radius)); }

int MarkNarrowPlaces(float distance, float radius)
{
    const auto& prepared = PreparedOffsets();
    const auto places = NarrowPlaces(prepared.cells, distance, radius);
    if (!places.empty()) AddMarks(places, prepared.settings.side == OffsetRight);
    return int(places.size());
}

std::vector<TPlanePoint> CommonEdges(const TVectorArray& contours, const TVectorArray& welded, double radius)
{
    constexpr int samples = 8;
    constexpr double least = 1;
    const auto drawn = PolygonsOf(contours);
    const auto groups = MeetingGroups(drawn);
    const TContourMap map(drawn), staying(PolygonsOf(welded));
    std::vector<TPlanePoint> places;
    for (int i = 0; i < int(drawn.size()); i++) {
        if (groups[i] == Alone) continue;
        std::map<int, std::vector<TPlanePoint>> shared;    // with which other
        WalkAlong(drawn[i], std::max(radius, least) / samples, [&](TPlanePoint at, TPlanePoint left, TPlanePoint right) {
            const auto others = map.near(at, SamePlace / 2);
            if (others.size() < 2 || std::ranges::max(others) == i || staying.winding(left) == 0 || staying.winding(right) == 0) return;
            auto onLeft = map.windings(left), onRight = map.windings(right);
            if (onLeft[i] == 0) std::swap(onLeft, onRight);
            for (const int other : others)
                if (other > i && onRight[i] == 0 && onLeft[other] == 0 && onRight[other] != 0) shared[other].push_back(at);
        });
        // What stands with a whole side in the middle of a longer one is meant to be one with it, as a hat and its brim.
        const auto endsAtCorners = [&](int shape, const std::vector<TPlanePoint>& edge) {
            return std::ranges::count_if(std::array{edge.front(), edge.back()}, [&](TPlanePoint end) {
                return std::ranges::any_of(drawn[shape], [&](TPlanePoint corner) { return Distance(corner, end) < std::max(radius, least) / 2; });
            });
        };
        for (const auto& [other, edge] : shared) {
            const bool areOne = std::abs(endsAtCorners(i, edge) - endsAtCorners(other, edge)) == 2;
            if (edge.size() > samples && !areOne) places.push_back(edge[edge.size() / 2]);
        }
    }
    return places;
}

void TellCommonEdges(const TVectorArray& drawn, const TVectorArray& welded, float radius)
{
    const auto places = CommonEdges(drawn, welded, radius);
    if (places.empty()) return;
    AddMarks(places, false);
    TellCount(GetParam(CrossingMarksBlock).count);         // with the narrow places
}

std::vector<int> SpoiltShapes(std::span<const TPolygon> shapes, const TVectorArray& ways, double distance, double radius)
{
    constexpr double least = 0.75, little = 0.1;           // a square keeps more, also when the cutter just fits into it
    const auto boxOf = [](const TPolygon& polygon) {
        const auto [left, right] = std::ranges::minmax(polygon, {}, &TPlanePoint::x);
        const auto [bottom, top] = std::ranges::minmax(polygon, {}, &TPlanePoint::y);
        return std::array{left.x, bottom.y, -right.x, -top.y};
    };
    const auto areaOf = [&](int shape) { return std::abs(SignedArea(shapes[size_t(shape)])); };
    const TContourMap map(shapes);
    std::map<int, double> milled;
    std::set<std::array<double, 4>> known;                 // depth passes run there again
    auto loops = SplitContours(ways);
    std::erase_if(loops, [](const TVectorArray& way) { return !SamePoint(way.front(), way.back()); });
    for (const auto& loop : PolygonsOf(JoinContours(loops))) {
        const auto box = boxOf(loop);
        if (!known.insert(box).second) continue;
        auto around = map.near(loop.front(), distance + little);
        std::erase_if(around, [&](int shape) { return !std::ranges::equal(boxOf(shapes[size_t(shape)]), box, std::less()); });
        if (around.empty()) continue;
        const int shape = *std::ranges::min_element(around, {}, areaOf);       // not the part, if it is a hole at its edge
        milled[shape] += std::abs(SignedArea(loop)) + radius * Perimeter(loop) + M_PI * radius * radius;
    }
    std::vector<int> spoilt;
    for (const auto& [shape, area] : milled)
        if (area < least * areaOf(shape)) spoilt.push_back(shape);
    return spoilt;
}

void TellSpoiltShapes(const TVectorArray& drawn, const TVectorArray& ways, float distance, float radius)
{
    const auto shapes = PolygonsOf(drawn);
    std::vector<TPlanePoint> places;
    for (const int shape : SpoiltShapes(shapes, ways, distance, radius)) places.push_back(shapes[size_t(shape)].front());
    if (places.empty()) return;
    AddMarks(places, false);
    TellCount(GetParam(CrossingMarksBlock).count);
}

void ForgetMarks() { PutParam(CrossingMarksBlock, TCrossingMarks{}); }
