#include "vectorops/contour_sorting.h"

#include <algorithm>
#include <cmath>
#include <map>
#include <memory>
#include <numeric>
#include <span>
#include <tuple>

#include "paths/contours.h"
#include "paths/path_sorting.h"
#include "store/elements.h"
#include "store/extents.h"
#include "store/layer_files.h"
#include "store/passes.h"
#include "store/plane_geometry.h"
#include "store/point_grid.h"
#include "ui/drawing.h"
#include "ui/progress.h"
#include "ui/soft_cursor.h"
#include "ui/vector_painter.h"
#include "ui/world_view.h"
#include "vectorops/outline.h"

namespace {

using TOrder = std::vector<size_t>;

struct TContourList {
    std::span<const TVectorRecord> head;
    std::vector<std::span<const TVectorRecord>> contours;
    TVectorArray starts, ends;
};

TContourList ListOf(const TVectorArray& records)
{
    const auto isStart = [](const TVectorRecord& r) { return r.kind == KindContour; };
    auto first = std::ranges::find_if(records, isStart);
    TContourList list{.head = {records.begin(), first}};
    std::string wayBefore;
    while (first != records.end()) {
        const auto end = std::find_if(first + 1, records.end(), isStart);
        auto last = end - 1;
        while (!BeginsContour(*last) && !DrawsLine(*last)) --last;
        auto way = WayOf({first, end});
        if (way == wayBefore) {                            // its next pass
            list.contours.back() = {list.contours.back().data(), size_t(std::to_address(end) - list.contours.back().data())};
            list.ends.back() = *last;
        } else {
            list.contours.emplace_back(first, end);
            list.starts.push_back(*first);
            list.ends.push_back(*last);
        }
        wayBefore = std::move(way);
        first = end;
    }
    return list;
}

// What is cut layer by layer is put in order layer by layer, as each pass needs the ground above it gone.
template <class TOrdered>
TVectorArray PassByPass(const TVectorArray& records, TOrdered ordered)
{
    const auto list = ListOf(records);
    std::vector<TVectorArray> passes;
    const auto numbers = PassNumbers(list.contours);
    for (size_t i = 0; i < numbers.size(); i++) {
        passes.resize(std::max(passes.size(), size_t(numbers[i]) + 1));
        auto& pass = passes[numbers[i]];
        Append(pass, list.contours[i]);
    }
    if (passes.size() < 2) return ordered(records);
    for (auto& pass : passes)
        if (!pass.empty()) pass = ordered(pass);
    passes.insert(passes.begin(), {list.head.begin(), list.head.end()});
    return JoinContours(passes);
}

TOrder PresentOrder(const TContourList& list)
{
    TOrder order(list.contours.size());
    std::iota(order.begin(), order.end(), size_t(0));
    return order;
}

TVectorArray InOrder(const TContourList& list, const TOrder& order)
{
    TVectorArray records(list.head.begin(), list.head.end());
    for (const size_t i : order) Append(records, list.contours[i]);
    return records;
}

// --- short ways ----------------------------------------------------------------------------------

template <class TKeyOfStart>
TOrder OrderedBy(const TContourList& list, TKeyOfStart keyOf)
{
    auto order = PresentOrder(list);
    std::ranges::sort(order, {}, [&](size_t i) { return std::pair(keyOf(list.starts[i]), i); });
    return order;
}

// Like reading a page of twenty rows and columns.
TOrder GridSweep(const TContourList& list, const TExtentsRecord& box)
{
    constexpr float divisions = 20, smallestStep = 2;
    const float width = std::max((box.max.x - box.min.x) / divisions, smallestStep), height = std::max((box.max.y - box.min.y) / divisions, smallestStep);
    return OrderedBy(list, [&](const TVectorRecord& start) {
        const float row = std::max(std::ceil((box.max.y - start.y) / height) - 1, 0.0f);
        const float column = std::max(std::ceil((start.x - box.min.x) / width) - 1, 0.0f);
        return std::tuple(row, column, PointDistance(start, {KindPoint, box.min.x + column * width, box.max.y - row * height, 0}));
    });
}

TOrder NearestNeighbours(const TContourList& list, const TVectorRecord& from)
{
    TOrder order;
    TPointGrid waiting(list.starts);
    for (int next = waiting.nearest(from); next >= 0; next = waiting.nearest(list.ends[order.back()])) {
        order.push_back(next);
        waiting.remove(next);
    }
    return order;
}

double TravelOf(const TContourList& list, const TOrder& order)
{
    double travel = 0;
    for (size_t i = 1; i < order.size(); i++) travel += PointDistance(list.ends[order[i - 1]], list.starts[order[i]]);
    return travel;
}

// --- inside and outside --------------------------------------------------------------------------

// Well away from the contour's sides, which may be those of a neighbour, too.
TPlanePoint PointInside(const TVectorArray& contour, const TExtentsRecord& box)
{
    const double y = (double(box.min.y) + box.max.y) / 2;
    std::vector<double> crossings;
    for (size_t i = 1; i < contour.size(); i++) {
        const auto &a = contour[i - 1], &b = contour[i];
        if ((a.y < y) != (b.y < y)) crossings.push_back(a.x + (y - a.y) / (double(b.y) - a.y) * (double(b.x) - a.x));
    }
    if (crossings.size() < 2) return {(double(box.min.x) + box.max.x) / 2, y};        // a mark to drill, or flat
    std::ranges::partial_sort(crossings, crossings.begin() + 2);
    return {(crossings[0] + crossings[1]) / 2, y};
}

// Tells which of two contours lies around the other. One may touch all sides of the other's box.
struct TContourSize {
    float box;
    double area;
    auto operator<=>(const TContourSize&) const = default;
};

TContourSize SizeOf(const TVectorArray& contour, const TExtentsRecord& box)
{
    double area = 0;
    const auto x = [&](size_t i) { return double(contour[i].x) - contour[0].x; };
    const auto y = [&](size_t i) { return double(contour[i].y) - contour[0].y; };
    for (size_t i = 1; i < contour.size(); i++) area += x(i - 1) * y(i) - x(i) * y(i - 1);
    return {box.max.x - box.min.x + box.max.y - box.min.y, std::abs(area)};
}

struct TFamilies {
    TOrder outermost;
    std::vector<TOrder> children;
};

TFamilies FamiliesOf(const std::vector<TVectorArray>& contours)
{
    TFamilies families{.children = std::vector<TOrder>(contours.size())};
    const auto parents = ContourParents(contours, true);
    for (size_t i = 0; i < parents.size(); i++) (parents[i] == NoParent ? families.outermost : families.children[parents[i]]).push_back(i);
    return families;
}

// Elements that go round, a lead-in before that or not. Each lies where its largest contour does.
struct TParts {
    std::vector<TVectorArray> elements, outlines;
};

TVectorArray PartByPart(TParts parts)
{
    const auto families = FamiliesOf(parts.outlines);
    for (const size_t i : families.outermost) parts.elements[i][0].z = OutermostMark;
    TVectorArray records;
    for (TOrder waiting(families.outermost.rbegin(), families.outermost.rend()); !waiting.empty();) {
        const size_t next = waiting.back();
        waiting.pop_back();
        Append(records, parts.elements[next]);
        waiting.insert(waiting.end(), families.children[next].rbegin(), families.children[next].rend());
    }
    return records;
}

TVectorArray LevelByLevel(const TParts& parts)
{
    const auto families = FamiliesOf(parts.outlines);
    TVectorArray records;
    for (auto level = families.outermost; !level.empty();) {
        TOrder below;
        for (const size_t i : level) {
            Append(records, parts.elements[i]);
            Append(below, families.children[i]);
        }
        level = std::move(below);
    }
    return records;
}

TVectorArray WithShortWays(const TVectorArray& records)
{
    const auto list = ListOf(records);
    if (list.contours.size() < 2) return records;
    const auto box = VectorArrayExtents(records);
    const TVectorRecord corner{KindPoint, box.min.x, box.max.y, 0};
    const TOrder candidates[] = {
        GridSweep(list, box),
        OrderedBy(list, [](const TVectorRecord& start) { return float(start.y); }),
        OrderedBy(list, [](const TVectorRecord& start) { return float(start.x); }),
        OrderedBy(list, [&](const TVectorRecord& start) { return PointDistance(start, corner); }),
        NearestNeighbours(list, corner),
        PresentOrder(list),
    };
    return InOrder(list, *std::ranges::min_element(candidates, {}, [&](const TOrder& order) { return TravelOf(list, order); }));
}

TVectorArray Backwards(const TVectorArray& records)
{
    const auto list = ListOf(records);
    auto order = PresentOrder(list);
    std::ranges::reverse(order);
    return InOrder(list, order);
}

TVectorArray OutlineOf(const TVectorArray& element)       // nothing: it is open
{
    TVectorArray largest;
    TContourSize size{-1, 0};
    for (const auto& contour : SplitContours(element)) {
        const bool closed = contour.size() > 2 && SamePoint(contour.front(), contour.back());
        const auto round = closed ? TRound{0, contour.size() - 1} : RoundOf(contour);
        if (!round) continue;
        TVectorArray outline(contour.begin() + round->first, contour.begin() + round->last + 1);
        outline[0].kind = KindContour;
        if (const auto own = SizeOf(outline, VectorArrayExtents(outline)); own > size) size = own, largest = std::move(outline);
    }
    return largest;
}

// A group stays one, and its shapes are put in order among themselves.
TVectorArray InAndOut(const TVectorArray& records, TInsideOutOrder order)
{
    TParts closed;
    TVectorArray open;
    for (const auto& [first, last] : ElementsOf(records)) {
        TVectorArray element(records.begin() + first, records.begin() + last);
        if (element[0].kind != KindContour) element[0] = {KindContour, element[0].x, element[0].y, 0};
        if (std::ranges::any_of(element, StartsGroupShape)) {
            const float mark = element[0].z;
            PenUpPointsToStarts(element);
            element = InAndOut(element, order);
            element[0].z = mark;
            JoinToGroup(element);
        }
        if (auto outline = OutlineOf(element); outline.empty()) Append(open, element);
        else closed.elements.push_back(std::move(element)), closed.outlines.push_back(std::move(outline));
    }
    auto sorted = order == InnerContoursFirst ? PartByPart(std::move(closed)) : LevelByLevel(closed);
    Append(sorted, open);
    return order == InnerContoursFirst ? Backwards(sorted) : sorted;
}

}  // namespace

TVectorArray SortedByTravel(const TVectorArray& records) { return PassByPass(records, WithShortWays); }
TVectorArray InReverseOrder(const TVectorArray& records) { return PassByPass(records, Backwards); }

TVectorArray WithContourMoved(const TVectorArray& records, size_t record, int places)
{
    const auto list = ListOf(records);
    const auto place = std::ranges::count_if(list.contours, [&](const auto& contour) { return contour.data() <= records.data() + record; }) - 1;
    if (place < 0) return records;
    const auto numbers = PassNumbers(list.contours);
    const auto turn = std::count(numbers.begin(), numbers.begin() + place, numbers[place]);       // the same in each pass
    TOrder order;
    for (int pass = 0; order.size() < numbers.size(); pass++) {
        TOrder together;
        for (size_t i = 0; i < numbers.size(); i++)
            if (numbers[i] == pass) together.push_back(i);
        if (turn < std::ssize(together)) {
            const size_t moved = together[turn];
            together.erase(together.begin() + turn);
            together.insert(together.begin() + std::clamp<ptrdiff_t>(turn + places, 0, std::ssize(together)), moved);
        }
        Append(order, together);
    }
    return InOrder(list, order);
}

std::vector<int> ContourParents(const std::vector<TVectorArray>& contours, bool showsProgress)
{
    std::vector<size_t> contourOfRecord;
    std::vector<TExtentsRecord> boxes;
    std::vector<TContourSize> sizes;
    for (size_t i = 0; i < contours.size(); i++) {
        contourOfRecord.insert(contourOfRecord.end(), contours[i].size(), i);
        boxes.push_back(VectorArrayExtents(contours[i]));
        sizes.push_back(SizeOf(contours[i], boxes[i]));
    }
    const TOutline outline(JoinContours(contours));

    std::vector<int> parents(contours.size(), NoParent);
    if (showsProgress) ProgressStartIfOn(int(contours.size()));
    for (size_t i = 0; i < contours.size(); i++) {
        if (showsProgress) ProgressUpdate(int(i));
        std::map<size_t, bool> isAround;
        const auto inside = PointInside(contours[i], boxes[i]);
        for (const auto& crossing : outline.crossingsLeftOf(inside.x, inside.y)) {
            const size_t other = contourOfRecord[crossing.record];
            if (boxes[other].max.x < inside.x || sizes[other] <= sizes[i]) continue;      // two that cross mustn't hold each other
            isAround[other] = !isAround[other];
        }
        for (const auto& [other, around] : isAround)
            if (around && (parents[i] == NoParent || sizes[other] < sizes[parents[i]])) parents[i] = int(other);
    }
    if (showsProgress) ClearProgressBox();
    return parents;
}

TVectorArray SortedInsideOutside(const TVectorArray& records, TInsideOutOrder order)
{
    return PassByPass(records, [=](const TVectorArray& pass) { return InAndOut(pass, order); });
}

TVectorArray WithInnerFirst(const TVectorArray& closed)
{
    const auto contours = SplitContours(closed, true);
    const auto parents = ContourParents(SplitContours(closed));
    std::vector<std::tuple<int, int, size_t>> order;         // the first one that it has to go before, how far in it lies, itself
    for (size_t i = 0; i < contours.size(); i++) {
        int first = int(i), outwards = 0;
        for (int parent = parents[i]; parent != NoParent; parent = parents[parent], outwards--) first = std::min(first, parent);
        order.emplace_back(first, outwards, i);
    }
    std::ranges::sort(order);
    TVectorArray records;
    for (const auto& place : order) {
        const auto& contour = contours[std::get<size_t>(place)];
        Append(records, contour);
    }
    return records;
}

TVectorArray AutoSortLayer(const TVectorArray& clearing, const TVectorArray& contours, float tolerance)
{
    return SortedPaths(SortedByTravel(clearing), contours, {.tolerance = tolerance});
}

void NumberContourStarts(std::string_view file)
{
    constexpr int markColor = ColorRed, numberColor = 13;
    HideSoftCursor();
    int number = 0;
    for (const auto& r : ReadVectors(file).value_or(TVectorArray())) {
        if (r.kind != KindContour) continue;
        number++;
        if (r.x < ViewMinX || r.x > ViewMaxX || r.y < ViewMinY || r.y > ViewMaxY) continue;
        SetDrawMode(CopyMode, markColor);
        DrawSquareMarker(2, r.x, r.y);
        DrawPointLabel(std::to_string(number), numberColor, r.x, r.y);
    }
}
