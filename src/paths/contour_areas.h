// What closed contours enclose together, however they cross, touch or lie on each other. Geometry in memory, under welding.h.
// A place's winding tells how often the contours go round it counter-clockwise.
#pragma once
#include <map>
#include <optional>

#include "paths/edge_tree.h"

double SignedArea(const TPolygon& polygon);   // above 0: it runs counter-clockwise
double SignedArea(std::span<const TPolygon> polygons);
double Perimeter(const TPolygon& polygon);

constexpr int Alone = -1;
// Which polygons cross or touch each other, directly or through others: the same number for all of them. Alone: it meets none, not even itself.
std::vector<int> MeetingGroups(std::span<const TPolygon> polygons);
bool PolygonsMeet(std::span<const TPolygon> polygons);

enum TFillRule { FillAboveZero, FillNotZero };
struct TFilledArea {
    std::vector<TPolygon> contours;           // with the area on their left; none crosses another. Points move by 0.0001 at most
    int lowest = 0, highest = 0;              // of all windings
    bool overlaps() const { return lowest < 0 || highest > 1; }
};
// A polygon counts as often as its weight says; without weights, once. Others may go round all of them.
TFilledArea FilledArea(std::span<const TPolygon> polygons, TFillRule rule, std::span<const int> weights = {}, int windingAround = 0);
std::vector<TPolygon> CommonArea(std::span<const TPolygon> some, std::span<const TPolygon> others);       // of what they enclose

class TContourMap {                           // answers questions about places quickly
public:
    explicit TContourMap(std::span<const TPolygon> polygons);
    TContourMap(const TContourMap&) = delete;

    int winding(TPlanePoint p) const;
    std::map<int, int> windings(TPlanePoint p) const;             // by the number of each polygon; one that isn't named has none
    std::optional<int> leftOf(TPlanePoint p) const;                // the nearest polygon on the left
    std::vector<int> near(TPlanePoint p, double distance) const;  // the polygons that come so near
    std::vector<double> cuts(TPlanePoint from, TPlanePoint to) const;      // the shares of the line at which it meets them, from 0 to 1

private:
    template <class TVisit>
    void visit(const TBox& box, TVisit each) const;

    std::vector<TContourEdge> edges;          // only their starts and followers count here
    std::vector<int> owners;
    TEdgeTree tree;
};
