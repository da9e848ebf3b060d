#include "reliefobjects/kernels/contour_distance.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "reliefobjects/kernels/cell_fill.h"

namespace {

constexpr int LinesOfGroup = 6;

class TOpenGroups {                           // those that wait to be looked at: one for each level at most
public:
    bool empty() const { return count == 0; }
    void push(int group) { groups[count++] = group; }
    int pop() { return groups[--count]; }

private:
    std::array<int, 64> groups{};
    size_t count = 1;                         // the one of all lines
};

double InversePower(double value, int power)
{
    const double inverse = 1 / value;
    double result = inverse;
    while (--power > 0) result *= inverse;
    return result;
}

}  // namespace

TContourDistance::TContourDistance(std::span<const TVectorRecord> contours)
{
    for (const auto& points : SplitIntoPolylines(contours))
        for (size_t i = 1; i < points.size(); i++) {
            const auto &from = points[i - 1], &to = points[i];
            lines.push_back({from.x, from.y, to.x, to.y, i == 1 ? to.z : from.z, to.z});       // a start has no height
        }
    if (!lines.empty()) addGroup(0, int(lines.size()));
}

int TContourDistance::addGroup(int first, int end)
{
    const auto own = std::span(lines).subspan(first, end - first);
    const auto count = double(own.size());
    TGroup g{own[0].x1, own[0].y1, own[0].x1, own[0].y1, 0, 0, 0, 0, 0, first, end};
    for (const auto& line : own) {
        g.minX = std::min({g.minX, line.x1, line.x2});
        g.minY = std::min({g.minY, line.y1, line.y2});
        g.maxX = std::max({g.maxX, line.x1, line.x2});
        g.maxY = std::max({g.maxY, line.y1, line.y2});
        g.x += line.x2 / count;
        g.y += line.y2 / count;
    }
    for (const auto& line : own) {
        g.xx += (line.x2 - g.x) * (line.x2 - g.x) / count;
        g.xy += (line.x2 - g.x) * (line.y2 - g.y) / count;
        g.yy += (line.y2 - g.y) * (line.y2 - g.y) / count;
    }
    const auto index = groups.size();
    groups.push_back(g);
    if (own.size() <= LinesOfGroup) return int(index);

    const int half = (end - first) / 2;
    std::ranges::nth_element(own, own.begin() + half, {}, [&](const TLine& line) { return g.xx > g.yy ? line.x1 + line.x2 : line.y1 + line.y2; });
    addGroup(first, first + half);
    const int second = addGroup(first + half, end);
    groups[index].second = second;
    return int(index);
}

TContourDistance::TFoot TContourDistance::nearestFoot(double x, double y, double limit) const
{
    const auto squareTo = [&](int group) {
        const auto& g = groups[group];
        const double dx = std::max(std::max(g.minX - x, x - g.maxX), 0.0), dy = std::max(std::max(g.minY - y, y - g.maxY), 0.0);
        return dx * dx + dy * dy;
    };
    TFoot best{limit * limit};
    for (TOpenGroups open; !groups.empty() && !open.empty();) {
        const int group = open.pop();
        const auto& g = groups[group];
        if (squareTo(group) >= best.square) continue;
        if (g.second > 0) {
            const bool firstIsNearer = squareTo(group + 1) < squareTo(g.second);
            open.push(firstIsNearer ? g.second : group + 1);
            open.push(firstIsNearer ? group + 1 : g.second);
            continue;
        }
        for (int i = g.first; i < g.end; i++) {
            const auto& line = lines[i];
            const double dx = double(line.x2) - line.x1, dy = double(line.y2) - line.y1, square = dx * dx + dy * dy;
            const double px = x - line.x1, py = y - line.y1;
            const double t = square > 0 ? std::clamp((px * dx + py * dy) / square, 0.0, 1.0) : 0;
            const double away = (px - t * dx) * (px - t * dx) + (py - t * dy) * (py - t * dy);
            if (away < best.square) best = {away, &line, t};
        }
    }
    return best;
}

double TContourDistance::nearest(double x, double y, double limit) const
{
    const auto foot = nearestFoot(x, y, limit);
    return foot.line ? std::sqrt(foot.square) : limit;
}

std::optional<TVectorRecord> TContourDistance::nearestPoint(double x, double y) const
{
    const auto foot = nearestFoot(x, y, HUGE_VAL);
    if (!foot.line) return {};
    const auto between = [&](double from, double to) { return float(from + foot.part * (to - from)); };
    return TVectorRecord{KindPoint, between(foot.line->x1, foot.line->x2), between(foot.line->y1, foot.line->y2), between(foot.line->z1, foot.line->z2)};
}

std::vector<TContourDistance::TMeeting> TContourDistance::meetings(double x, double y, double directionX, double directionY) const
{
    const auto toLeft = [&](double px, double py) { return (py - y) * directionX - (px - x) * directionY; };
    const auto along = [&](double px, double py) { return (px - x) * directionX + (py - y) * directionY; };
    std::vector<TMeeting> met;
    for (TOpenGroups open; !groups.empty() && !open.empty();) {
        const int group = open.pop();
        const auto& g = groups[group];
        const auto [least, most] = std::minmax({toLeft(g.minX, g.minY), toLeft(g.maxX, g.minY), toLeft(g.minX, g.maxY), toLeft(g.maxX, g.maxY)});
        if (least > 0 || most < 0) continue;
        if (g.second > 0) {
            open.push(g.second);
            open.push(group + 1);
            continue;
        }
        for (int i = g.first; i < g.end; i++) {
            const auto& line = lines[i];
            const double from = toLeft(line.x1, line.y1), to = toLeft(line.x2, line.y2);
            if (from == to || from * to > 0) continue;
            const double part = from / (from - to);
            met.push_back({std::lerp(along(line.x1, line.y1), along(line.x2, line.y2), part), line.z1 + part * (line.z2 - line.z1), (from > 0) != (to > 0)});
        }
    }
    std::ranges::sort(met, {}, &TMeeting::along);
    return met;
}

std::optional<TContourDistance::TMeeting> TContourDistance::nearestMeeting(double x, double y, double directionX, double directionY, double beyond) const
{
    std::optional<TMeeting> best;
    for (const auto& meeting : meetings(x, y, directionX, directionY))
        if (meeting.along > beyond && (!best || std::abs(meeting.along) < std::abs(best->along))) best = meeting;
    return best;
}

// A group that is small for its distance counts as a whole: by its centre, with a correction for its spread.
double TContourDistance::meanCloseness(double x, double y, int power) const
{
    constexpr double farAway = 25, veryNear = 1e-12;       // squares: the distance is five times the group's diagonal
    double sum = 0;
    for (TOpenGroups open; !groups.empty() && !open.empty();) {
        const int group = open.pop();
        const auto& g = groups[group];
        const double dx = g.x - x, dy = g.y - y, square = dx * dx + dy * dy, width = g.maxX - g.minX, height = g.maxY - g.minY;
        if (square > farAway * (width * width + height * height) + veryNear) {
            const double spreadAlong = (dx * dx * g.xx + 2 * dx * dy * g.xy + dy * dy * g.yy) / square;
            sum += (g.end - g.first) * InversePower(square, power) * (1 + power * (2 * (power + 1) * spreadAlong - g.xx - g.yy) / square);
        } else if (g.second > 0) {
            open.push(g.second);
            open.push(group + 1);
        } else {
            for (int i = g.first; i < g.end; i++) {
                const double px = lines[i].x2 - x, py = lines[i].y2 - y;
                sum += InversePower(std::max(px * px + py * py, veryNear), power);
            }
        }
    }
    return lines.empty() ? 0 : sum / double(lines.size());
}
