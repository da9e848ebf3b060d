// What lies in what: holes in their parts, letters in their border.
#pragma once
#include <cmath>
#include <map>
#include <vector>

#include "documents/known_contours.h"
#include "paths/contour_areas.h"
#include "services/vector_records.h"

bool AnyAlong(const TKnownContour& way, double step, auto isMeant)           // isMeant(place)
{
    for (size_t i = 1; i < way.places.size(); i++) {
        const auto &from = way.places[i - 1], &to = way.places[i];
        const int steps = 1 + int(std::hypot(to.x - from.x, to.y - from.y) / step);
        for (int at = 0; at < steps; at++) {
            const double share = (at + 0.5) / steps;
            if (isMeant(TVectorRecord{KindPoint, float(std::lerp(+from.x, +to.x, share)), float(std::lerp(+from.y, +to.y, share))})) return true;
        }
    }
    return false;
}

TKnownContour BoxAround(const TKnownContours& contours);
bool BoxesMeet(const TKnownContour& a, const TKnownContour& b, double slack = 0);
bool LiesWithin(const TKnownContour& outer, const TKnownContour& contour);             // by their boxes, as a hole in its part
bool StaysWithin(const TKnownContour& outer, const TKnownContour& contour);            // they may touch
TKnownContours DrawnWithin(const TKnownContour& outline, const TKnownContours& others);          // without itself
bool LiesWithinSome(const TKnownContours& others, const TKnownContour& contour);
bool HoldEachOther(const TKnownContours& contours);        // some of them

std::vector<TPolygon> PlacesOfEach(const TKnownContours& contours);        // closed or not
std::vector<TPolygon> PolygonsOfAll(const TKnownContours& outlines);       // each once: two on the same place would count as an outline and its opening
struct TOwnedPolygons {
    std::vector<TPolygon> polygons;
    std::vector<const TKnownContour*> owners;
};
TOwnedPolygons PolygonsWithOwners(const TKnownContours& outlines);

class TPartsWithin {                          // what outlines go round; their openings are none of them
public:
    explicit TPartsWithin(const TKnownContours& outlines);
    bool hold(const TKnownContour& contour) const;
    bool hold(const TVectorRecord& place) const;
    bool holdSomeOf(const TKnownContours& contours) const;
    bool goRound(const TVectorRecord& place) const;                  // also where it lies in an opening
    bool goRoundSomeOf(const TKnownContours& contours) const;
    bool reachSomeOf(const TKnownContours& contours) const;          // also where they lie across an edge

private:
    TPartsWithin(const TKnownContours& outlines, const std::vector<TPolygon>& polygons);
    std::map<int, int> around(const TKnownContour& contour) const;   // none that is smaller, as a groove across it

    const TKnownContours& edges;
    TContourMap map;
    std::vector<double> sizes;                // of their boxes
};
