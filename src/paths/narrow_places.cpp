#include "paths/narrow_places.h"

#include <algorithm>
#include <optional>

#include "paths/offset_curves.h"
#include "paths/offset_engine.h"
#include "paths/welding.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/plane_geometry.h"
#include "store/view_marks.h"
#include "ui/widgets/status_message.h"

namespace {

constexpr double Full = 1 - 1e-6;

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

// A round hole has room for one point.
TVectorArray WayThrough(std::span<const TStation> stations, bool closes, double yScale)
{
    constexpr double samePlace = 0.01;
    TVectorArray way;
    TPlanePoint last;
    const auto add = [&](TPlanePoint at) {
        if (way.size() > 1 && Distance(at, last) < samePlace) return;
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

TVectorArray WaysOfTightPlaces(const TVectorArray& paths, float distance)
{
    constexpr double leastRoom = 0.0011;      // where there is more, there is always a path beside the walls
    const auto& [settings, cells] = PreparedOffsets();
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
            ways.insert(ways.end(), way.begin(), way.end());
            for (; from != to; ++from) reached.push_back(from->at);
        }
    }
    return ways;
}

TVectorArray TellNarrowPlaces(float distance)
{
    constexpr int messageTooNarrow = 5203;
    const auto& [settings, cells] = PreparedOffsets();
    std::vector<TPlanePoint> places;
    std::vector<TPolygon> contours;
    for (size_t i = 0; i + 1 < cells.firstEdges.size(); i++) {
        if (HasOffset(cells, i, distance)) continue;
        const auto line = LimitLine(cells, i, distance, settings.cornerLimit);
        const auto widest = std::ranges::max_element(line, {}, &TLimitPoint::level);
        if (widest == line.end() || widest->level >= Full) continue;
        places.push_back({widest->at.x, settings.side == OffsetRight ? -widest->at.y : widest->at.y});
        contours.emplace_back();
        for (int edge = cells.firstEdges[i]; edge < cells.firstEdges[i + 1]; edge++) contours.back().push_back(cells.edges[size_t(edge)].start);
    }
    TellUnmilled(messageTooNarrow, places);
    return RecordsOfCurves(contours, settings.side);
}

void TellUnmilled(int message, const std::vector<TPlanePoint>& places)
{
    if (places.empty()) return;
    auto marks = GetParam(CrossingMarksBlock);
    for (const auto& place : places) {
        if (marks.count == MostCrossingMarks) break;
        marks.x[marks.count] = float(place.x);
        marks.y[marks.count++] = float(place.y);
    }
    PutParam(CrossingMarksBlock, marks);
    ShowStatusMessage(GetProgramText(message) + ' ' + std::to_string(places.size()));
}

void ForgetMarks() { PutParam(CrossingMarksBlock, TCrossingMarks{}); }
