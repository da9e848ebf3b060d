#include "vectorops/parts.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <utility>

#include "paths/contours.h"
#include "services/linked_groups.h"
#include "store/contour_reversal.h"
#include "store/elements.h"
#include "store/extents.h"
#include "store/path_header.h"
#include "store/plane_geometry.h"
#include "vectorops/contour_sorting.h"
#include "vectorops/outline.h"

namespace {

// What is asked for its place among the others: a closed contour whole, of an open one the start.
TVectorArray Shape(TVectorArray contour)
{
    std::erase_if(contour, IsToolRecord);
    if (!SamePoint(contour.front(), contour.back())) contour.resize(1);
    return contour;
}

// The passes of a tool path lie on top of each other, none within another.
using TPlace = std::array<long, 4>;
TPlace PlaceOf(const TVectorArray& contour)
{
    constexpr float stepsInMillimetre = 100;
    const auto [min, max] = VectorArrayExtents(contour);
    const auto step = [](float value) { return std::lround(value * stepsInMillimetre); };
    return {step(min.x), step(min.y), step(max.x), step(max.y)};
}

// Outer contours run counter-clockwise and holes clockwise; that tells on which side they are milled.
void Orient(TVectorArray& contour, int contoursAround)
{
    const bool hasArea = contour.size() > 3 && SamePoint(contour.front(), contour.back());
    if (hasArea && ContourIsCounterClockwise(contour) != (contoursAround % 2 == 0)) ReverseEachContour(contour);
}

// The strokes of a letter stay together, and a hole on the edge of a plate stays there.
void JoinTouchingLines(TLinkedGroups& groups, const std::vector<TVectorArray>& contours, const std::vector<TVectorArray>& shapes)
{
    std::vector<size_t> contourOfRecord;
    for (size_t i = 0; i < contours.size(); i++) contourOfRecord.insert(contourOfRecord.end(), contours[i].size(), i);
    const TOutline outline(JoinContours(contours));
    for (size_t i = 0; i < contours.size(); i++) {
        const auto& contour = contours[i];
        const auto join = [&](const TVectorRecord& from, const TVectorRecord& to) {
            for (const auto& crossing : outline.crossings(from, to)) groups.join(i, contourOfRecord[crossing.record]);
        };
        const auto& at = contour[0];
        if (std::ranges::all_of(contour, [&](const auto& r) { return !DrawsLine(r) || SamePoint(r, at); })) {      // a drill point
            join({KindPoint, at.x - SamePointDistance, at.y}, {KindPoint, at.x + SamePointDistance, at.y});
            join({KindPoint, at.x, at.y - SamePointDistance}, {KindPoint, at.x, at.y + SamePointDistance});
        }
        if (shapes[i].size() > 1) continue;   // closed
        for (size_t k = 1, previous = 0; k < contour.size(); k++)
            if (DrawsLine(contour[k])) join(contour[std::exchange(previous, k)], contour[k]);
    }
}

std::vector<TVectorArray> PartsOfContours(std::vector<TVectorArray> contours, bool orients)
{
    std::vector<TVectorArray> shapes, parts;
    std::ranges::transform(contours, std::back_inserter(shapes), Shape);
    const auto parents = ContourParents(shapes);
    TLinkedGroups groups(contours.size());
    for (size_t i = 0; i < contours.size(); i++) {
        if (parents[i] != NoParent) groups.join(i, parents[i]);
        if (i > 0 && StartsGroupShape(contours[i][0])) groups.join(i, i - 1);
    }
    JoinTouchingLines(groups, contours, shapes);
    std::map<size_t, size_t> partOfGroup;
    std::map<TPlace, size_t> partAtPlace;
    for (size_t i = 0; i < contours.size(); i++) {
        size_t outermost = i;
        int around = 0;
        for (; parents[outermost] != NoParent; around++) outermost = parents[outermost];
        if (orients) Orient(contours[i], around);
        const size_t group = groups.of(i);
        if (!partOfGroup.contains(group)) partOfGroup[group] = partAtPlace.try_emplace(PlaceOf(contours[outermost]), parts.size()).first->second;
        const size_t part = partOfGroup[group];
        if (part == parts.size()) parts.emplace_back();
        Append(parts[part], contours[i]);
    }
    return parts;
}

void AppendPartsOfPath(std::vector<TVectorArray>& parts, const TVectorArray& path)
{
    const auto points = std::ranges::find_if(path, [](const auto& r) { return BeginsContour(r) || DrawsLine(r); });
    TVectorArray body(points, path.end());
    PenUpPointsToStarts(body);
    for (auto& part : PartsOfContours(SplitContours(body, true), false)) {
        part.insert(part.begin(), path.begin(), points);
        part.push_back({KindPathEnd, 0, 0, 0});
        UpdatePathBoxes(part);
        parts.push_back(std::move(part));
    }
}

}  // namespace

std::vector<TVectorArray> BuildNestingParts(const TVectorArray& records) { return PartsOfContours(SplitContours(records), true); }

std::vector<TVectorArray> PartsOfLayer(const TVectorArray& records)
{
    std::vector<TVectorArray> parts;
    TVectorArray stretch;                     // a path, or what is drawn in front of one: it is milled first, too
    bool isPath = false;
    const auto endStretch = [&] {
        if (isPath) AppendPartsOfPath(parts, stretch);
        else std::ranges::move(BuildNestingParts(stretch), std::back_inserter(parts));
        stretch.clear();
    };
    for (size_t i = 0; i < records.size(); i++) {
        const bool beginsPath = BeginsPath(std::span(records).subspan(i));
        if (beginsPath || records[i].kind == KindPathEnd) endStretch(), isPath = beginsPath;
        stretch.push_back(records[i]);
    }
    endStretch();
    return parts;
}
