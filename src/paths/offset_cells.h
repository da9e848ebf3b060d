// How far every piece of contour reaches to its left before another piece is nearer: the geometry under
// offset_engine.h and offset_extraction.h, in memory.
// The plane left of the contours falls into cells, one for each edge and each outer corner. A point belongs to
// the cell of what it is nearest to, so an offset taken cell by cell has no loops that must be found and cut off.
#pragma once
#include <array>
#include <cmath>
#include <functional>
#include <span>
#include <vector>

#include "store/plane_geometry.h"

inline double Length(double x, double y) { return std::sqrt(x * x + y * y); }     // hypot takes ten times as long
using TPolygon = std::vector<TPlanePoint>;    // closed; the first point isn't repeated

struct TQuadratic {
    double a = 0, b = 0, c = 0;
    double operator()(double u) const { return (a * u + b) * u + c; }
    bool operator==(const TQuadratic&) const = default;
};

struct TContourEdge {
    TPlanePoint start;
    double tx = 1, ty = 0;                    // direction; its left normal is (-ty, tx)
    double length = 0;
    double turn = 0;                          // at the start, radians; above 0 to the left: an inner corner
    int previous = 0, next = 0;
};

// The cell is bounded by one curve after another. Along an edge, u is the distance from its start and the bound
// the height above it. Around a corner, u is the tangent of half the angle from the middle direction, clockwise,
// and a bound r is kept as -(1 + u * u) / r: so all bounds are quadratics, and the lowest is the nearest.
struct TCellBound {
    double end = 0;                           // it holds from the end of the one before
    TQuadratic value;
};

struct TOffsetCells {
    double limit = 0;                         // edges reach no farther, corners as far as their tips at that distance
    double roundingAngle = 0;
    bool cross = false;                       // contours cross each other: there are no cells
    bool graze = false;                       // they do by less than the touch distance
    bool abut = false;                        // somewhere they leave a gap without width
    bool stopped = false;                     // by the caller
    std::vector<TContourEdge> edges;
    std::vector<int> firstEdges;              // of each contour, and the end of the last
    struct TBlock {
        std::vector<int> first;               // bound of each cell, and the end of the last
        std::vector<TCellBound> bounds;
        std::vector<TPlanePoint> corners;     // their directions, halfway through the turn
    };
    std::vector<TBlock> blocks;               // of CellsInBlock cells each
};
constexpr int CellsInBlock = 128;
constexpr double TouchDistance = 0.0005;      // contours that overlap by less than this touch, they don't cross

// Cells 2k and 2k + 1 are the corner at the start of edge k and the edge itself. A corner that isn't an outer
// one has none.
constexpr bool IsCornerCell(int cell) { return cell % 2 == 0; }
std::span<const TCellBound> BoundsOf(const TOffsetCells& cells, int cell);

struct TCellRange { double from = 0, to = 0; };
TCellRange RangeOfCell(const TContourEdge& edge, bool corner);
TQuadratic RoomAbove(const TQuadratic& bound, bool corner, double height);     // above 0 where the bound is higher
double HeightAt(const TCellBound& bound, bool corner, double u);
TPlanePoint PointInCell(const TOffsetCells& cells, int cell, double u, double height);

// An outer corner that turns by less than the rounding angle stays sharp (0), others get this many facets.
int FacetsOfCorner(double turn, double roundingAngle);

// goesOn is asked now and then with the share done; false stops the work.
using TGoesOn = std::function<bool(double done)>;
TOffsetCells FindOffsetCells(std::span<const TPolygon> contours, double limit, double roundingAngle, const TGoesOn& goesOn = {});

struct TRoots { int count = 0; std::array<double, 2> at{}; };
TRoots RootsBetween(const TQuadratic& q, double from, double to);      // ascending
double LowestBetween(const TQuadratic& q, double from, double to);

double DistanceToLine(TPlanePoint p, TPlanePoint a, TPlanePoint b);    // from a to b, no farther
TPolygon ThinnedPolygon(const TPolygon& polygon, double tolerance);    // no point of it was farther than that from the new line
