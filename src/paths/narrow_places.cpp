#include "paths/narrow_places.h"

#include <algorithm>
#include <optional>
#include <set>

#include "paths/offset_curves.h"
#include "paths/welding.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/plane_geometry.h"
#include "store/view_marks.h"
#include "ui/widgets/status_message.h"

namespace {

constexpr double Full = 1 - 1e-6, SamePlace = 0.01;

double Distance(TPlanePoint a, TPlanePoint b) { return Length(a.x - b.x, a.y - b.y); }

struct TStation : TLimitPoint { bool added = false; };      // on a straight stretch

std::vector<TStation> StationsOf(const std::vector<TLimitPoint>& line, double step)
{
    std::vector<TStation> stations;
    for (size_t i = 0; i < line.size(); i++) {
        const auto &a = line[i], &b = line[(i + 1) % line.size()];
        const int count = std::min(a.level, b.level) >= Full ? 1 : 1 + int(Distance(a.at, b.at) / step);
        for (int k = 0; k < count; k++) {
            const double t = double(k) / count;
            stations.push_back({{{std::lerp(a.at.x, b.at.x, t), std::lerp(a.at.y, b.at.y, t)}, std::lerp(a.level, b.level, t)}, k > 0});
        }
    }
    return stations;
}

// Between two places where the cutter touches the contour, its centre would have to follow the middle of the room there is.
struct TNarrowStretch {
    std::span<const TLimitPoint> points;      // from one of them to the other
    double distance = 0, radius = 0;

    // How far it goes on beyond what the cutter clears. A corner does that, too: even one of 20 degrees, as in a W, ends before five
    // times what it lacks in room. But between two places a web would stay standing.
    double beyond(const TLimitPoint& p) const
    {
        constexpr double least = 0.1, cornerLength = 5;
        const bool leadsThrough = Distance(points.front().at, points.back().at) > SamePlace;
        const double uncut = std::min(Distance(p.at, points.front().at), Distance(p.at, points.back().at)) - (1 + least) * radius;
        return leadsThrough ? uncut : uncut - cornerLength * distance * (1 - p.level);
    }
    std::optional<TPlanePoint> place() const
    {
        double most = 0;
        std::optional<TPlanePoint> found;
        const auto look = [&](const TLimitPoint& p) {
            if (const double here = beyond(p); here > most) most = here, found = p.at;
        };
        for (size_t i = 1; i < points.size(); i++) {
            const auto &a = points[i - 1], &b = points[i];
            look({{(a.at.x + b.at.x) / 2, (a.at.y + b.at.y) / 2}, (a.level + b.level) / 2});      // a slot has points at its ends alone
            look(b);
        }
        return found;
    }
};

// One point for each place beside contours that have room elsewhere. The corners that the cutter rounds off are none.
std::vector<TPlanePoint> NarrowStretches(const TOffsetCells& cells, double distance, double radius)
{
    constexpr double leastRoom = 0.0005;      // as for the paths: none leads into a slot that is wider by less
    constexpr double sharpCorner = 0.6;       // radians: the middle of the room leads into corners that turn more
    std::vector<TPlanePoint> places;
    std::set<std::pair<long, long>> mouths;   // the other wall of a slot has the same
    const auto isNewPlace = [&](TPlanePoint from, TPlanePoint to) {
        const auto known = [&](TPlanePoint p) { return !mouths.insert({std::lround(p.x * 100), std::lround(p.y * 100)}).second; };
        const bool knewFrom = known(from), knewTo = known(to);
        return !knewFrom && (!knewTo || Distance(from, to) <= SamePlace);
    };
    for (auto& line : LimitLines(cells, distance + leastRoom, sharpCorner)) {
        const auto first = std::ranges::find_if(line, [](const auto& p) { return p.level >= Full; });
        if (first == line.end()) continue;
        std::ranges::rotate(line, first);
        line.push_back(line.front());
        for (size_t from = 0, to = 1; to < line.size(); to++) {
            if (line[to].level < Full) continue;
            const TNarrowStretch stretch{std::span(line).subspan(from, to - from + 1), distance, radius};
            const auto place = to - from > 1 ? stretch.place() : std::nullopt;
            if (place && isNewPlace(line[from].at, line[to].at)) places.push_back(*place);
            from = to;
        }
    }
    return places;
}

// A round hole has room for one point.
TVectorArray WayThrough(std::span<const TStation> stations, bool closes, double yScale)
{
    TVectorArray way;
    TPlanePoint last;
    const auto add = [&](TPlanePoint at) {
        if (way.size() > 1 && Distance(at, last) < SamePlace) return;
        way.push_back({way.empty() ? KindContour : KindPoint, float(at.x), float(yScale * at.y)});
        last = at;
    };
    add(stations.front().at);
    for (const auto& station : stations.subspan(1))
        if (!station.added || &station == &stations.back()) add(station.at);
    if (closes || way.size() == 1) add(stations.front().at);
    return way;
}

}  // namespace

float TightDistance(float distance)
{
    constexpr float hair = 0.009f, share = 0.02f;          // round holes have corners
    return distance - std::min(hair, share * distance);
}

TVectorArray WaysOfTightPlaces(const TPreparedOffsets& offsets, const TVectorArray& paths, float distance)
{
    constexpr double leastRoom = 0.0011;      // where there is more, there is always a path beside the walls
    const auto& [settings, cells] = offsets;
    const double most = distance + leastRoom, tight = TightDistance(distance) / most, yScale = settings.side == OffsetRight ? -1 : 1;
    const double reach = std::max(distance / 10, 10 * (distance - TightDistance(distance)));      // the paths' ends leave no more than that
    std::optional<TContourMap> map;
    const auto isOnPath = [&](TPlanePoint at) {
        if (!map) {
            auto polygons = PolygonsOf(paths);
            for (auto& polygon : polygons)
                for (auto& place : polygon) place.y *= yScale;
            map.emplace(polygons);
        }
        return !map->near(at, reach).empty();
    };
    std::vector<TPlanePoint> reached;         // from the other wall of a slot
    const auto isLeft = [&](const TStation& s) {
        const auto isNear = [&](TPlanePoint p) { return Distance(p, s.at) < reach; };
        return s.level >= tight && s.level < Full && !isOnPath(s.at) && std::ranges::none_of(reached, isNear);
    };
    TVectorArray ways;
    for (size_t i = 0; i + 1 < cells.firstEdges.size(); i++) {
        const auto line = LimitLine(cells, i, most, Pi);
        if (std::ranges::all_of(line, [](const auto& p) { return p.level >= Full; })) continue;
        auto stations = StationsOf(line, reach);
        const auto first = std::ranges::find_if_not(stations, isLeft);
        const bool closes = first == stations.end();
        if (!closes) std::ranges::rotate(stations, first);
        for (auto from = stations.begin(); (from = std::find_if(from, stations.end(), isLeft)) != stations.end();) {
            const auto to = std::find_if_not(from, stations.end(), isLeft);
            const auto way = WayThrough({from, to}, closes, yScale);
            Append(ways, way);
            for (; from != to; ++from) reached.push_back(from->at);
        }
    }
    return ways;
}

TVectorArray TellNarrowPlaces(const TPreparedOffsets& offsets, float distance, float radius)
{
    constexpr int messageTooNarrow = 5203;
    const auto& [settings, cells] = offsets;
    auto places = NarrowStretches(cells, distance, radius);
    std::vector<TPolygon> contours;
    for (size_t i = 0; i + 1 < cells.firstEdges.size(); i++) {
        if (HasOffset(cells, i, distance)) continue;
        const auto line = LimitLine(cells, i, distance, settings.cornerLimit);
        const auto widest = std::ranges::max_element(line, {}, &TLimitPoint::level);
        if (widest == line.end() || widest->level >= Full) continue;
        places.push_back(widest->at);
        contours.emplace_back();
        for (int edge = cells.firstEdges[i]; edge < cells.firstEdges[i + 1]; edge++) contours.back().push_back(cells.edges[size_t(edge)].start);
    }
    if (settings.side == OffsetRight)
        for (auto& place : places) place.y = -place.y;
    TellUnmilled(messageTooNarrow, places);
    return RecordsOfCurves(contours, settings.side);
}

void TellUnmilled(int message, const std::vector<TPlanePoint>& places)
{
    if (places.empty()) return;
    auto marks = GetParam(CrossingMarksBlock);
    for (const auto& place : places) marks.Add(float(place.x), float(place.y));
    PutParam(CrossingMarksBlock, marks);
    ShowStatusMessage(GetProgramText(message) + ' ' + std::to_string(places.size()));
}
