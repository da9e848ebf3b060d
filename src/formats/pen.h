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

inline TPlanePoint Polar(double length, double direction) { return {length * std::cos(direction), length * std::sin(direction)}; }
inline bool SamePlace(TPlanePoint a, TPlanePoint b) { return Length(a - b) < SamePointDistance; }

// Ends that lie in one direction from the centre give a whole circle.
TArc ArcAbout(TPlanePoint centre, TPlanePoint from, TPlanePoint to, bool counterClockwise);
std::optional<TArc> ArcThrough(TPlanePoint from, TPlanePoint by, TPlanePoint to);      // nothing: they lie in a line
TPlanePoint EndOfArc(TPlanePoint from, const TArc& arc);

constexpr TPlaneMap Moved(TPlanePoint by) { return {.to = by}; }
constexpr TPlaneMap Scaled(double x, double y) { return {.xx = x, .yy = y}; }
TPlaneMap Turned(double angle);

class TPen {
public:
    TPlanePoint at() const { return place; }
    bool isDown() const { return !lifted; }
    bool isFull() const { return records.size() > MostImportedRecords; }
    void expect(size_t count);                             // of records: spares a large file the copying

    void moveTo(TPlanePoint to);
    void continueAt(TPlanePoint from);                     // a move, unless the last flat line ended there and left its contour open
    void lineTo(TPlanePoint to) { draw(to, KindPoint, 0); }
    void draw(TPlanePoint to, uint8_t kind, double z);     // KindPoint, KindLine with its depth, or the rapid move KindPenUp
    void dot(TPlanePoint where);
    void rectangle(TPlanePoint corner, TPlanePoint opposite);
    void curveTo(TPlanePoint first, TPlanePoint second, TPlanePoint end, int leastLines);      // cubic; large ones get more, so that they stay round

    // From where the pen is. Without a density, in lines for each radian, as the settings want it. Radii below 0.001 draw nothing.
    void arc(const TArc& arc, double density);
    void arcTo(TPlanePoint end, const TArc& arc, uint8_t kind = KindPoint, double fromZ = 0, double toZ = 0);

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
    TPlanePoint place, contourStart;
    size_t linesOfContour = 0, contourAt = 0;              // with the rapid moves to it
    bool lifted = true;                       // the next line begins a contour
    std::optional<double> nextFeed;
    bool toldFeeds = false;
};
