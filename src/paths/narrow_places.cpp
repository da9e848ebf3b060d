#include "paths/narrow_places.h"

#include <algorithm>
#include <optional>
#include <set>

#include "paths/offset_curves.h"
#include "paths/offset_engine.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/view_marks.h"
#include "ui/widgets/status_message.h"

namespace {

constexpr double Full = 1 - 1e-6, SamePlace = 0.01;
constexpr double SharpCorner = 0.6;           // radians: the middle of the room leads into corners that turn more

using TLimitLine = std::vector<TLimitPoint>;

double Distance(TPlanePoint a, TPlanePoint b) { return Length(a.x - b.x, a.y - b.y); }

// A contour beside which the cutter touches nothing at all.
std::optional<TPlanePoint> WidestIfAllIsNarrow(const TLimitLine& line)
{
    if (line.empty() || std::ranges::any_of(line, [](const auto& p) { return p.level >= Full; })) return {};
    return std::ranges::max_element(line, {}, &TLimitPoint::level)->at;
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

}  // namespace

std::vector<TPlanePoint> NarrowPlaces(const TOffsetCells& cells, double distance, double radius)
{
    constexpr double leastRoom = 0.0005;      // as for the paths: none leads into a slot that is wider by less
    std::vector<TPlanePoint> places;
    std::set<std::pair<long, long>> mouths;   // the other wall of a slot has the same
    const auto isNewPlace = [&](TPlanePoint from, TPlanePoint to) {
        const auto known = [&](TPlanePoint p) { return !mouths.insert({std::lround(p.x * 100), std::lround(p.y * 100)}).second; };
        const bool knewFrom = known(from), knewTo = known(to);
        return !knewFrom && (!knewTo || Distance(from, to) <= SamePlace);
    };
    for (auto& line : LimitLines(cells, distance + leastRoom, SharpCorner)) {
        if (const auto widest = WidestIfAllIsNarrow(line); widest && isNewPlace(*widest, *widest)) places.push_back(*widest);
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

void TellNarrowPlaces(float distance, float radius)
{
    constexpr int messageTooNarrow = 5203;
    const auto& prepared = PreparedOffsets();
    const auto places = NarrowPlaces(prepared.cells, distance, radius);
    if (places.empty()) return;
    auto marks = GetParam(CrossingMarksBlock);
    for (const auto& place : places) {
        if (marks.count == MostCrossingMarks) break;
        marks.x[marks.count] = float(place.x);
        marks.y[marks.count++] = float(prepared.settings.side == OffsetRight ? -place.y : place.y);
    }
    PutParam(CrossingMarksBlock, marks);
    ShowStatusMessage(GetProgramText(messageTooNarrow) + ' ' + std::to_string(places.size()));
}

void ForgetMarks() { PutParam(CrossingMarksBlock, TCrossingMarks{}); }
