#include "paths/open_outlines.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "paths/contours.h"
#include "paths/path_connection.h"
#include "paths/welding.h"
#include "store/elements.h"
#include "store/file_contents.h"
#include "store/plane_geometry.h"

static double LengthOf(const TVectorArray& contour)
{
    double length = 0;
    for (size_t i = 1; i < contour.size(); i++) length += PointDistance(contour[i - 1], contour[i]);
    return length;
}

static bool IsFlatPiece(const TVectorArray& element)
{
    const auto isFlat = [](const TVectorRecord& r) { return r.kind == KindPoint && !StartsGroupShape(r); };
    return element.size() > 1 && element[0].kind == KindContour && element[0].z == 0 && std::all_of(element.begin() + 1, element.end(), isFlat) &&
           !ArrayContoursClosed(element);
}

TClosedOutlines WithClosedOutlines(const TVectorArray& drawn)
{
    constexpr float largestGap = 40;
    const auto elementAt = [&](const TElementRange& place) { return TVectorArray(drawn.begin() + place.first, drawn.begin() + place.last); };
    auto places = ElementsOf(drawn);
    std::erase_if(places, [&](const TElementRange& place) { return !IsFlatPiece(elementAt(place)); });
    TVectorArray pieces, closed;
    for (const auto& place : places) pieces.insert(pieces.end(), drawn.begin() + place.first, drawn.begin() + place.last);
    const auto chained = ConnectPathsIterative(pieces, {.keepPoints = true}, largestGap);
    const auto chains = SplitContours(chained.records);
    TClosedOutlines outlines;
    std::set<size_t> joined;
    for (size_t i = 0; i < chains.size(); i++) {
        const double length = LengthOf(chains[i]);
        double gap = length;
        for (const size_t piece : chained.pieces[i]) gap -= LengthOf(elementAt(places[piece]));
        const bool isOutline = SamePoint(chains[i].front(), chains[i].back()) && std::abs(SignedArea(PolygonsOf(chains[i]))) > gap * length;
        if (!isOutline) continue;
        closed.insert(closed.end(), chains[i].begin(), chains[i].end());
        joined.insert(chained.pieces[i].begin(), chained.pieces[i].end());
        outlines.gap = std::max({outlines.gap, float(gap), 0.0f});
    }
    auto& records = outlines.records;
    auto from = drawn.begin();
    for (const size_t piece : joined) {
        records.insert(records.end(), from, drawn.begin() + places[piece].first);
        from = drawn.begin() + places[piece].last;
    }
    records.insert(records.end(), from, drawn.end());
    records.insert(records.end(), closed.begin(), closed.end());
    return outlines;
}
