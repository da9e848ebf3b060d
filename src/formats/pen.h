// The pen with which readers draw: moves, lines, arcs and curves become vector records. Whatever a file does, every line
// has a contour start before it, every start a line behind it and every tool path its end. The pen begins at 0, 0.
#pragma once
#include <cmath>
#include <optional>

#include "services/tool_record.h"
#include "services/vector_records.h"
#include "store/curve_points.h"
#include "store/plane_geometry.h"

constexpr double MillimetresPerInch = 25.4, MillimetresPerPoint = MillimetresPerInch / 72;
constexpr size_t MostImportedRecords = 10'000'000;        // a few bytes of a file can ask for any number of them

struct TPenPoint { double x = 0, y = 0; };
constexpr TPenPoint operator+(TPenPoint a, TPenPoint b) { return {a.x + b.x, a.y + b.y}; }
constexpr TPenPoint operator-(TPenPoint a, TPenPoint b) { return {a.x - b.x, a.y - b.y}; }
constexpr TPenPoint operator*(TPenPoint a, double factor) { return {a.x * factor, a.y * factor}; }
constexpr double Dot(TPenPoint a, TPenPoint b) { return a.x * b.x + a.y * b.y; }
constexpr double Cross(TPenPoint a, TPenPoint b) { return a.x * b.y - a.y * b.x; }     // above 0: b points to the left of a
constexpr TPenPoint LeftOf(TPenPoint a) { return {-a.y, a.x}; }
inline double Length(TPenPoint a) { return std::hypot(a.x, a.y); }
inline double Direction(TPenPoint a) { return std::atan2(a.y, a.x); }
inline TPenPoint Polar(double length, double direction) { return {length * std::cos(direction), length * std::sin(direction)}; }
inline bool SamePlace(TPenPoint a, TPenPoint b) { return Length(a - b) < SamePointDistance; }
inline TPenPoint PlaceOf(const TVectorRecord& record) { return {record.x, record.y}; }
inline TVectorRecord RecordAt(TPenPoint p, uint8_t kind = KindPoint, double z = 0) { return {kind, float(p.x), float(p.y), float(z)}; }

// Ends that lie in one direction from the centre give a whole circle.
TArc ArcAbout(TPenPoint centre, TPenPoint from, TPenPoint to, bool counterClockwise);
std::optional<TArc> ArcThrough(TPenPoint from, TPenPoint by, TPenPoint to);      // nothing: they lie in a line
TPenPoint EndOfArc(TPenPoint from, const TArc& arc);

struct TPlacement {                           // x becomes a x + c y + e, y becomes b x + d y + f
    double a = 1, b = 0, c = 0, d = 1, e = 0, f = 0;
    TPenPoint operator()(TPenPoint p) const { return {a * p.x + c * p.y + e, b * p.x + d * p.y + f}; }
    TPlacement then(const TPlacement& outer) const;
};
constexpr TPlacement Moved(TPenPoint by) { return {.e = by.x, .f = by.y}; }
constexpr TPlacement Scaled(double x, double y) { return {.a = x, .d = y}; }
TPlacement Turned(double angle);

class TPen {
public:
    TPenPoint at() const { return place; }
    bool isDown() const { return !lifted; }
    bool isFull() const { return records.size() > MostImportedRecords; }
    void expect(size_t count);                             // of records: spares a large file the copying

    void moveTo(TPenPoint to);
    void continueAt(TPenPoint from);                       // a move, unless the last flat line ended there and left its contour open
    void lineTo(TPenPoint to) { draw(to, KindPoint, 0); }
    void draw(TPenPoint to, uint8_t kind, double z);       // KindPoint, KindLine with its depth, or the rapid move KindPenUp
    void dot(TPenPoint where);
    void rectangle(TPenPoint corner, TPenPoint opposite);
    void curveTo(TPenPoint first, TPenPoint second, TPenPoint end, int leastLines);      // cubic; large ones get more, so that they stay round

    // From where the pen is. Without a density, in lines for each radian, as the settings want it. Radii below 0.001 draw nothing.
    void arc(const TArc& arc, double density);
    void arcTo(TPenPoint end, const TArc& arc, uint8_t kind = KindPoint, double fromZ = 0, double toZ = 0);

    void add(const TVectorRecord& record);                 // one that draws nothing
    void markLayer(int layer);
    void startPath(const TToolRecord& tool, float operation);     // ends the one before; a path without points leaves nothing
    void splitPath();                                      // from the contour that began last on, with the same tool
    void cutAt(double feed) { nextFeed = feed; }           // the lines from here on; 0: as fast as the path's tool
    TToolRecord* pathTool() { return path ? &path->tool : nullptr; }     // may be changed until the path ends

    TVectorArray finish();

private:
    void endPath();
    void settleFeeds();

    struct TOpenPath { size_t start; TToolRecord tool; float operation; };
    TVectorArray records;
    std::optional<TOpenPath> path;
    TPenPoint place, contourStart;
    size_t linesOfContour = 0, contourAt = 0;              // with the rapid moves to it
    bool lifted = true;                       // the next line begins a contour
    std::optional<double> nextFeed;
    bool toldFeeds = false;
};
