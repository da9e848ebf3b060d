#include "formats/pen.h"

#include <algorithm>
#include <span>
#include <utility>

#include "formats/format_text.h"
#include "platform/large_pages.h"
#include "store/path_header.h"

TArc ArcAbout(TPlanePoint centre, TPlanePoint from, TPlanePoint to, bool counterClockwise)
{
    constexpr double noAngle = 1e-9;
    const double start = Direction(from - centre);
    double sweep = std::remainder(Direction(to - centre) - start, 2 * Pi);
    if (counterClockwise && sweep < noAngle) sweep += 2 * Pi;
    if (!counterClockwise && sweep > -noAngle) sweep -= 2 * Pi;
    return {Length(from - centre), start, sweep};
}

std::optional<TArc> ArcThrough(TPlanePoint from, TPlanePoint by, TPlanePoint to)
{
    if (SamePlace(from, by)) return std::nullopt;
    if (SamePlace(from, to)) return ArcAbout((from + by) * 0.5, from, from, true);
    const auto second = by - from, third = to - from;
    const double turn = Cross(second, third);
    if (std::abs(turn) < SamePointDistance * Length(third)) return std::nullopt;
    const auto toCentre = LeftOf(third * Dot(second, second) - second * Dot(third, third)) * (-0.5 / turn);
    return ArcAbout(from + toCentre, from, to, turn > 0);
}

TPlanePoint EndOfArc(TPlanePoint from, const TArc& arc) { return from - Polar(arc.radius, arc.start) + Polar(arc.radius, arc.start + arc.sweep); }

TPlaneMap Turned(double angle) { return {std::cos(angle), -std::sin(angle), std::sin(angle), std::cos(angle)}; }

void TPen::expect(size_t count)
{
    records.reserve(std::min(count, MostImportedRecords));
    PreferLargePages(records.data(), records.capacity() * sizeof(TVectorRecord));
}

void TPen::add(const TVectorRecord& record)
{
    if (!isFull()) records.push_back(record);
}

void TPen::moveTo(TPlanePoint to)
{
    place = to;
    lifted = true;
}

void TPen::continueAt(TPlanePoint from)
{
    const bool closed = linesOfContour > 1 && SamePlace(place, contourStart);
    if (lifted || closed || records.back().kind != KindPoint || !SamePlace(from, place)) moveTo(from);
}

void TPen::draw(TPlanePoint to, uint8_t kind, double z)
{
    if (lifted) contourStart = place, linesOfContour = 0;
    if (lifted || (kind == KindPenUp && records.back().kind != KindPenUp)) contourAt = records.size();
    if (lifted && kind != KindPenUp) add(RecordAt(place, KindContour));
    if (path && nextFeed && kind != KindPenUp) {
        add({KindToolDepths, float(*std::exchange(nextFeed, std::nullopt)), 0, 0});
        toldFeeds = true;
    }
    add(RecordAt(to, kind, z));
    linesOfContour++;
    place = to;
    lifted = false;
}

void TPen::dot(TPlanePoint where)
{
    moveTo(where);
    lineTo(where);
    moveTo(where);
}

void TPen::rectangle(TPlanePoint corner, TPlanePoint opposite)
{
    moveTo(corner);
    for (const TPlanePoint next : {{opposite.x, corner.y}, opposite, {corner.x, opposite.y}, corner}) lineTo(next);
}

void TPen::curveTo(TPlanePoint first, TPlanePoint second, TPlanePoint end, int leastLines)
{
    constexpr double deviation = 0.002;       // millimetres: fine enough to become arcs again, and to be enlarged a little
    constexpr int mostLines = 1000;
    const double bend = std::max(Length(place - first * 2 + second), Length(first - second * 2 + end));
    const int lines = std::max(leastLines, RoundedWithin(std::ceil(std::sqrt(0.75 * bend / deviation)), 1, mostLines));
    const TVectorRecord controls[] = {RecordAt(place), RecordAt(first), RecordAt(second), RecordAt(end)};
    TVectorArray points;
    BezierToPoints(points, controls, lines);
    points.pop_back();
    for (const auto& point : points) lineTo(PlaceOf(point));
    lineTo(end);
}

void TPen::arc(const TArc& arc, double density)
{
    constexpr int mostLines = 2000;
    if (std::abs(arc.radius) < SamePointDistance) return;
    const auto from = place;
    const int lines = RoundedWithin(std::abs(arc.sweep) * density, 2, mostLines);
    for (int i = 1; i <= lines; i++) lineTo(EndOfArc(from, {arc.radius, arc.start, arc.sweep * i / lines}));
}

void TPen::arcTo(TPlanePoint end, const TArc& arc, uint8_t kind, double fromZ, double toZ)
{
    if (std::abs(arc.radius) < SamePointDistance) return;
    const auto from = place;
    TVectorArray points;                      // seen from the start, where floats are exact enough
    ArcToPoints(points, {}, arc);
    for (size_t i = 1; i < points.size(); i++)
        draw(from + PlaceOf(points[i - 1]), kind, fromZ + (toZ - fromZ) * double(i) / double(points.size()));
    draw(end, kind, toZ);
}

void TPen::markLayer(int layer)
{
    add({KindLayer, float(layer), 0, 0});
    lifted = true;
}

void TPen::startPath(const TToolRecord& tool, float operation)
{
    endPath();
    path = TOpenPath{StartPathHeader(records, tool.WSt, tool, operation), tool, operation};
    lifted = true;
}

void TPen::splitPath()
{
    if (!path) return;
    const auto [start, tool, operation] = *path;
    const auto from = records.begin() + (lifted ? records.size() : contourAt);
    const TVectorArray contour(from, records.end());
    records.erase(from, records.end());
    endPath();
    path = TOpenPath{StartPathHeader(records, tool.WSt, tool, operation), tool, operation};
    contourAt = records.size();
    Append(records, contour);
}

// Only now it is known how fast and how high the tool goes on the whole path.
void TPen::settleFeeds()
{
    const auto& tool = path->tool;
    float feed = tool.VXY;
    auto kept = records.begin() + path->start + PathHeaderLength;
    for (auto r : std::span(kept, records.end())) {
        if (r.kind == KindToolDepths) r = {KindToolDepths, r.x > 0 ? +r.x : +tool.VXY, tool.FEt, tool.Off};
        if (r.kind != KindToolDepths || std::exchange(feed, +r.x) != r.x) *kept++ = r;
    }
    records.erase(kept, records.end());
}

void TPen::endPath()
{
    if (!path) return;
    if (toldFeeds) settleFeeds();
    const auto header = BuildPathHeader(path->tool.WSt, path->tool, path->operation);
    std::ranges::copy(header.records, records.begin() + path->start);
    if (records.size() == path->start + std::size(header.records) && !isFull()) records.resize(path->start);
    else FinishPathHeader(records, path->start);
    path.reset();
}

TVectorArray TPen::finish()
{
    endPath();
    lifted = true;
    return std::move(records);
}
