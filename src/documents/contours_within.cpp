#include "documents/contours_within.h"

#include <algorithm>
#include <iterator>
#include <ranges>

#include "paths/welding.h"
#include "store/plane_geometry.h"

TKnownContour BoxAround(const TKnownContours& contours)
{
    TKnownContour box;
    for (const auto& contour : contours) {
        box.left = std::min(box.left, contour.left), box.right = std::max(box.right, contour.right);
        box.bottom = std::min(box.bottom, contour.bottom), box.top = std::max(box.top, contour.top);
    }
    return box;
}

bool BoxesMeet(const TKnownContour& a, const TKnownContour& b, double slack)
{
    return a.left < b.right + slack && b.left < a.right + slack && a.bottom < b.top + slack && b.bottom < a.top + slack;
}

bool LiesWithin(const TKnownContour& outer, const TKnownContour& contour)
{
    return outer.left < contour.left && outer.right > contour.right && outer.bottom < contour.bottom && outer.top > contour.top;
}

bool LiesWithinSome(const TKnownContours& others, const TKnownContour& contour)
{
    return std::ranges::any_of(others, [&](const TKnownContour& other) { return LiesWithin(other, contour); });
}

bool StaysWithin(const TKnownContour& outer, const TKnownContour& contour)
{
    constexpr double slack = ContourSlack;
    return contour.left > outer.left - slack && contour.right < outer.right + slack && contour.bottom > outer.bottom - slack && contour.top < outer.top + slack;
}

TKnownContours DrawnWithin(const TKnownContour& outline, const TKnownContours& others)
{
    const TKnownContours around{outline};
    const TPartsWithin inside(around);
    TKnownContours drawn;
    const auto first = std::ranges::lower_bound(others, outline.left - ContourSlack, {}, &TKnownContour::left);
    const auto last = std::ranges::upper_bound(first, others.end(), outline.right, {}, &TKnownContour::left);
    std::copy_if(first, last, std::back_inserter(drawn), [&](const TKnownContour& c) { return StaysWithin(outline, c) && inside.hold(c); });
    return drawn;
}

std::vector<TPolygon> PlacesOfEach(const TKnownContours& contours)
{
    std::vector<TPolygon> lines;
    for (const auto& contour : contours)
        for (auto& line = lines.emplace_back(); const auto& place : contour.places) line.push_back({place.x, place.y});
    return lines;
}

std::vector<TPolygon> PolygonsOfAll(const TKnownContours& outlines)
{
    std::vector<TPolygon> polygons;
    for (const auto& outline : outlines)
        if (auto same = SameAs(outline, outlines); same.empty() || &same.front() == &outline)
            std::ranges::copy(PolygonsOf(outline.places), std::back_inserter(polygons));
    return polygons;
}

TOwnedPolygons PolygonsWithOwners(const TKnownContours& outlines)
{
    TOwnedPolygons all;
    for (const auto& outline : outlines)
        for (const auto& polygon : PolygonsOf(outline.places)) all.polygons.push_back(polygon), all.owners.push_back(&outline);
    return all;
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

TPartsWithin::TPartsWithin(const TKnownContours& outlines) : TPartsWithin(outlines, PolygonsOfAll(outlines)) {}

TPartsWithin::TPartsWithin(const TKnownContours& outlines, const std::vector<TPolygon>& polygons) : edges(outlines), map(polygons)
{
    for (const auto& polygon : polygons) {
        const auto [left, right] = std::ranges::minmax(polygon | std::views::transform(&TPlanePoint::x));
        const auto [bottom, top] = std::ranges::minmax(polygon | std::views::transform(&TPlanePoint::y));
        sizes.push_back((right - left) * (top - bottom));
    }
}

std::map<int, int> TPartsWithin::around(const TKnownContour& contour) const
{
    constexpr double slack = 0.99;
    const double size = slack * (contour.right - contour.left) * (contour.top - contour.bottom);
    auto windings = map.windings({contour.within.x, contour.within.y});
    std::erase_if(windings, [&](const auto& w) { return sizes[size_t(w.first)] < size; });
    return windings;
}

static bool AreOdd(const std::map<int, int>& windings)
{
    return std::ranges::count_if(windings, [](const auto& w) { return w.second % 2 != 0; }) % 2 == 1;
}

bool TPartsWithin::hold(const TVectorRecord& place) const { return AreOdd(map.windings({place.x, place.y})); }

bool TPartsWithin::hold(const TKnownContour& contour) const { return !IsAmong(edges, contour) && AreOdd(around(contour)); }

bool TPartsWithin::holdSomeOf(const TKnownContours& contours) const
{
    return std::ranges::any_of(contours, [&](const TKnownContour& contour) { return hold(contour); });
}

bool TPartsWithin::goRound(const TVectorRecord& place) const { return !map.windings({place.x, place.y}).empty(); }

bool TPartsWithin::goRoundSomeOf(const TKnownContours& contours) const
{
    return std::ranges::any_of(contours, [&](const TKnownContour& contour) { return !around(contour).empty(); });
}

bool TPartsWithin::reachSomeOf(const TKnownContours& contours) const
{
    const auto reachLine = [&](const TVectorRecord& from, const TVectorRecord& to) { return goRound(MidpointRecord(from, to)); };
    const auto reach = [&](const TKnownContour& contour) { return std::ranges::adjacent_find(contour.places, reachLine) != contour.places.end(); };
    return goRoundSomeOf(contours) || std::ranges::any_of(contours, reach);
}
