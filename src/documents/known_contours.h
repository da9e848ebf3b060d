// Drawn contours that are known again, wherever they begin and however many points they have.
#pragma once
#include <cmath>
#include <limits>
#include <memory>
#include <ranges>
#include <vector>

#include "paths/contour_areas.h"
#include "services/vector_records.h"
#include "store/line_grid.h"

constexpr double ContourSlack = 0.05;         // between two that are the same
constexpr int NoPath = std::numeric_limits<int>::max();

struct TKnownContour {                        // the same wherever it begins, which way it runs and how many points it has
    TVectorArray places;
    double left = 1e9, bottom = 1e9, right = -1e9, top = -1e9, length = 0, x = 0, y = 0;     // x and y are the middle of its lines,
    double spread = 0;                        // and this is how far they lie around it
    TVectorRecord within;                     // a place just inside, as its points may lie on its neighbours; the middle of what isn't closed
    int madeInto = NoPath;                    // the first one
};
using TKnownContours = std::vector<TKnownContour>;        // by their left edges

TKnownContours ContoursIn(const TVectorArray& records);   // with the places that were given by numbers
TVectorArray RecordsOf(const TKnownContours& contours);
void AddContours(TKnownContours& contours, TVectorArray records, size_t leastPlaces = 2);
void Add(TKnownContours& contours, const TKnownContours& more);
TVectorArray LinesOfLayer(int number);        // what is drawn there, selected or not
TVectorArray LinesOfOtherLayers(int number);  // that go out

bool AreSame(const TKnownContour& a, const TKnownContour& b);
bool HasSameForm(const TKnownContour& a, const TKnownContour& b);
double SharedBox(const TKnownContour& a, const TKnownContour& b, double lineWidth = 0);          // what lies in both, as a share of all that they take
bool LiesInPlaceOf(const TKnownContour& then, const TKnownContour& now);
bool IsClosed(const TKnownContour& contour);
bool IsDisc(const TKnownContour& contour);    // or a hole that is drilled
bool IsCopyOf(const TKnownContour& original, const TKnownContour& copy);       // neither turned nor scaled
TKnownContour Moved(TKnownContour contour, double x, double y);
auto SameAs(const TKnownContour& wanted, auto& contours)
{
    const auto first = std::ranges::lower_bound(contours, wanted.left - ContourSlack, {}, &TKnownContour::left);
    const auto last = std::ranges::upper_bound(contours, wanted.left + ContourSlack, {}, &TKnownContour::left);
    return std::ranges::subrange(first, last) | std::views::filter([&](const TKnownContour& contour) { return AreSame(contour, wanted); });
}
bool IsAmong(const TKnownContours& contours, const TKnownContour& wanted);
bool AreAllAmong(const TKnownContours& some, const TKnownContours& others);
bool AreSomeAmong(const TKnownContours& some, const TKnownContours& others);
TKnownContours Without(TKnownContours contours, const TKnownContours& others);
struct TElements { TVectorArray known, others; };
TElements Divide(const TVectorArray& drawn, const TKnownContours& known);

class TKnownLines {                           // of these contours, which have to stay where they are
public:
    explicit TKnownLines(const TKnownContours& contours) : known(contours) {}
    bool hold(const TKnownContour& contour);   // as it is, as part of a longer line, or in pieces

private:
    bool cover(double x, double y, double acrossX, double acrossY) const;

    const TKnownContours& known;
    std::vector<TPlaneLine> lines;
    std::unique_ptr<TLineGrid> grid;
};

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
