#include "edit/contour_points.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "services/program_texts.h"
#include "store/plane_geometry.h"

namespace {

TVectorRecord At(const TVectorRecord& place, const TVectorRecord& kindAndDepth) { return {kindAndDepth.kind, place.x, place.y, kindAndDepth.z}; }

TContour ContourOf(std::span<const TVectorRecord> records)
{
    TContour contour{records[0], {records.begin(), records.end()}};
    auto& points = contour.points;
    contour.feeds = TakeFeeds(points);
    points[0] = {KindPoint, points[0].x, points[0].y, 0};
    if (points.size() > 1 && SamePoint(points[0], points[1])) {
        contour.flatStart = points[1].kind == KindPoint && points.size() > 2 && points[2].kind == KindLine;
        if (contour.flatStart || points[1].kind == KindLine) points.erase(points.begin());
    } else if (points.size() > 1 && points[1].kind == KindLine) {
        contour.slopesDown = true;
        points[0].kind = KindLine;
    }
    contour.closed = points.size() > 1 && SamePoint(points.front(), points.back());
    if (!contour.closed) return contour;
    contour.end = points.back();
    points.pop_back();
    return contour;
}

// The first point as a way that comes there finds it, and once more where it goes on at another depth, as behind a tab.
TVectorArray FirstPassed(const TContour& contour)
{
    const auto &first = contour.points[0], end = At(first, contour.end);
    const bool startsFlat = first.kind == KindPoint && (contour.flatStart || (contour.points.size() > 1 && contour.points[1].kind == KindPoint));
    const bool goesOnElsewhere = first.kind == KindLine ? end.kind != KindLine || first.z != end.z : startsFlat && end.kind == KindLine;
    return goesOnElsewhere ? TVectorArray{end, first} : TVectorArray{end};
}

}  // namespace

void AddContour(TVectorArray& records, const TContour& contour)
{
    if (contour.points.empty()) return;
    const auto& first = contour.points[0];
    const bool slopesDown = contour.slopesDown && first.z == 0 && contour.points.size() > 1 && contour.points[1].kind == KindLine;
    const bool ownRecord = (first.kind == KindLine && !slopesDown) || (contour.flatStart && contour.points.size() > 1 && contour.points[1].kind == KindLine);
    TVectorArray shape{At(first, contour.start)};
    shape.insert(shape.end(), contour.points.begin() + !ownRecord, contour.points.end());
    if (contour.closed) shape.push_back(At(first, contour.end));
    PutFeedsBack(shape, contour.feeds);
    Append(records, shape);
}

TVectorArray RecordsOf(const TContour& contour)
{
    TVectorArray records;
    AddContour(records, contour);
    return records;
}

TElement ElementOf(std::span<const TVectorRecord> records)
{
    TElement element{records[0]};
    while (!records.empty()) {
        const auto next = std::find_if(records.begin() + 1, records.end(), StartsGroupShape);
        const auto length = size_t(next - records.begin());
        element.shapes.push_back(ContourOf(records.first(length)));
        records = records.subspan(length);
    }
    element.group = element.shapes.size() > 1;
    return element;
}

void AddElement(TVectorArray& records, TElement element)
{
    for (auto& shape : element.shapes) {
        if (element.group) shape.start = &shape == &element.shapes[0] ? element.start : TVectorRecord{KindPoint, 0, 0, PenUpDepth};
        AddContour(records, shape);
    }
}

bool ChangeElements(TVectorArray& records, const std::function<bool(TElement& element)>& change)
{
    bool any = false;
    TVectorArray changed;
    changed.reserve(records.size());
    for (auto r = records.begin(); r != records.end();) {
        if (!StartsElement(r->kind)) {
            changed.push_back(*r++);
            continue;
        }
        const auto first = size_t(r - records.begin());
        const auto end = records.begin() + ElementEnd(records, first);
        auto element = ElementOf({r, end});
        element.record = first;
        if (change(element)) {
            AddElement(changed, std::move(element));
            any = true;
        } else {
            changed.insert(changed.end(), r, end);
        }
        r = end;
    }
    records = std::move(changed);
    return any;
}

size_t SegmentCount(const TContour& contour) { return contour.points.size() - !contour.closed; }
const TVectorRecord& PointOf(const TContour& contour, size_t index) { return contour.points[index % contour.points.size()]; }

size_t NearestPoint(const TContour& contour, const TVectorRecord& at)
{
    const auto distance = [&](const TVectorRecord& point) { return PointDistance(point, at); };
    return std::ranges::min_element(contour.points, {}, distance) - contour.points.begin();
}

size_t NearestSegment(const TContour& contour, const TVectorRecord& at)
{
    size_t nearest = 0;
    float least = 0;
    for (size_t i = 1; i <= SegmentCount(contour); i++) {
        const float distance = SegmentDistance(contour.points[i - 1], PointOf(contour, i), at);
        if (nearest != 0 && distance >= least) continue;
        nearest = i;
        least = distance;
    }
    return nearest;
}

TVectorArray Run(const TContour& contour, size_t from, size_t to)
{
    TVectorArray run;
    for (size_t i = from; i <= to; i++) {
        const auto passed = i > from && i == contour.points.size() ? FirstPassed(contour) : TVectorArray{PointOf(contour, i)};
        run.insert(run.end(), passed.begin(), i < to ? passed.end() : passed.begin() + 1);
    }
    return run;
}

// On the way, a flat point lies at the depth of the tool.
TContour Piece(const TContour& contour, size_t from, size_t to)
{
    return {.start = contour.start, .points = Run(contour, from, to), .flatStart = from > 0 || contour.flatStart,
            .slopesDown = from == 0 && contour.slopesDown};
}

bool IsInside(const TVectorRecord& r, const TExtentsRecord& box)
{
    return r.x >= box.min.x && r.x <= box.max.x && r.y >= box.min.y && r.y <= box.max.y;
}

TVectorArray RectangleOutline(const TVectorRecord& corner, const TVectorRecord& opposite)
{
    const float x1 = corner.x, y1 = corner.y, x2 = opposite.x, y2 = opposite.y;
    return {{KindContour, x1, y1, 0}, {KindPoint, x2, y1, 0}, {KindPoint, x2, y2, 0}, {KindPoint, x1, y2, 0}, {KindPoint, x1, y1, 0}};
}

TVectorArray OutlineOf(const TExtentsRecord& box) { return RectangleOutline({KindPoint, box.min.x, box.min.y, 0}, {KindPoint, box.max.x, box.max.y, 0}); }

void StartAt(TContour& contour, size_t index)
{
    if (index == 0) return;
    TVectorArray turned(contour.points.begin() + index, contour.points.end());
    const auto passed = FirstPassed(contour);
    Append(turned, passed);
    turned.insert(turned.end(), contour.points.begin() + 1, contour.points.begin() + index);
    contour.points = std::move(turned);
    contour.flatStart = contour.points[0].kind == KindPoint && !SamePoint(contour.points[0], PointOf(contour, 1));
    contour.end = contour.points[0];
}

void RemovePoint(TContour& contour, size_t index)
{
    // A closed contour that loses its start begins at the point before.
    auto count = ptrdiff_t(1);
    if (index == 0 && contour.closed && contour.points.size() > 1) {
        count = std::ssize(FirstPassed(contour));
        StartAt(contour, contour.points.size() - 1);
        index = 1;
    }
    const auto first = contour.points.begin() + index;
    contour.points.erase(first, first + count);
    contour.flatStart |= index == 0;
}

void ReplaceStart(TContour& contour, TVectorArray corner)
{
    auto& points = contour.points;
    const auto first = points[0], end = contour.end;
    const bool bothDeep = first.kind == KindLine && end.kind == KindLine;
    const bool changesDepth = first.kind != end.kind || (bothDeep && first.z != end.z);
    const bool tabEnds = changesDepth && end.kind == KindLine && !(bothDeep && first.z < end.z);
    points.erase(points.begin());
    if (changesDepth)
        for (auto& r : corner) r = At(r, first);
    while (tabEnds && corner.size() > 1) {
        points.push_back(At(corner[0], end));
        corner.erase(corner.begin());
    }
    points.insert(points.begin(), corner.begin(), corner.end());
    contour.end = changesDepth ? At(points[0], end) : points[0];
}

void Reverse(TContour& contour)
{
    auto& points = contour.points;
    if (std::exchange(contour.slopesDown, false) && points.size() > 1) points[0] = At(points[0], points[1]);         // as in ReversedShape
    std::reverse(points.begin() + contour.closed, points.end());
    contour.flatStart = true;
    if (contour.closed) contour.end = std::exchange(points[0], At(points[0], contour.end));
}

void Close(TContour& contour, float mergedGap)
{
    auto& points = contour.points;
    if (points.size() > 1 && PointDistance(points.front(), points.back()) <= mergedGap) points.pop_back();
    contour.closed = true;
    contour.end = points.front();
}

void GiveDepths(TVectorArray& points, const TVectorRecord& from, const TVectorRecord& to)
{
    for (auto& point : points) point = {KindPoint, point.x, point.y, 0};
    if (from.kind != KindLine || to.kind != KindLine) return;
    double length = 0;
    auto last = from;
    std::vector<double> ways;
    for (const auto& point : points) {
        ways.push_back(length += PointDistance(last, point));
        last = point;
    }
    length += PointDistance(last, to);
    for (size_t i = 0; i < points.size(); i++) {
        const double share = length > 0 ? ways[i] / length : 0;
        points[i].kind = KindLine;
        points[i].z = float(from.z + (double(to.z) - from.z) * share);
    }
}

std::optional<TVectorRecord> EvenDepth(std::span<const TContour> contours)
{
    constexpr float difference = 0.0005f;
    const auto depth = contours[0].points.back();
    const auto isSame = [&](const TVectorRecord& r) { return r.kind == depth.kind && std::abs(r.z - depth.z) < difference; };
    for (const auto& contour : contours) {
        auto points = contour.points;
        if (contour.closed) points[0] = FirstPassed(contour)[0];
        if (std::ranges::all_of(points, isSame)) continue;
        return TellOfDepths(), std::nullopt;
    }
    return depth;
}

void TellOfDepths()
{
    constexpr int messageSeveral = 6610;
    ErrorBoxText(TextLines({MessageImpossible, messageSeveral}));
}

void GiveDepth(TContour& contour, const TVectorRecord& depth)
{
    for (auto& point : contour.points) point = At(point, depth);
    contour.end = At(contour.end, depth);
}

std::optional<TVectorRecord> MeetingPoint(const TVectorRecord& a1, const TVectorRecord& a2, const TVectorRecord& b1, const TVectorRecord& b2)
{
    constexpr float farthest = 1e5f;          // millimetres: no drawing is there
    const auto point = LineCrossing(a1, a2, b1, b2);
    return point && PointDistance(*point, a1) < farthest ? point : std::nullopt;
}
