// Plane geometry on drawing points. Unless a line says otherwise only x and y count, results are of kind 10
// with z 0, angles are radians and positive counter-clockwise. Points closer than 0.001 mm are the same.
#pragma once
#include <cmath>
#include <optional>
#include <span>

#include "services/tool_record.h"
#include "services/vector_records.h"

constexpr float SamePointDistance = 0.001f;
constexpr double Pi = 3.14159265358979323846, Degree = Pi / 180;
constexpr float Radians(float degrees) { return float(degrees * Pi / 180); }

struct TPlanePoint { double x = 0, y = 0; };  // a place or a way
constexpr TPlanePoint operator+(TPlanePoint a, TPlanePoint b) { return {a.x + b.x, a.y + b.y}; }
constexpr TPlanePoint operator-(TPlanePoint a, TPlanePoint b) { return {a.x - b.x, a.y - b.y}; }
constexpr TPlanePoint operator*(TPlanePoint a, double factor) { return {a.x * factor, a.y * factor}; }
constexpr double Dot(TPlanePoint a, TPlanePoint b) { return a.x * b.x + a.y * b.y; }
constexpr double Cross(TPlanePoint a, TPlanePoint b) { return a.x * b.y - a.y * b.x; }     // above 0: b points to the left of a
constexpr TPlanePoint LeftOf(TPlanePoint a) { return {-a.y, a.x}; }
inline double Length(TPlanePoint a) { return std::hypot(a.x, a.y); }
inline double Direction(TPlanePoint a) { return std::atan2(a.y, a.x); }
constexpr TPlanePoint PlaceOf(const TVectorRecord& r) { return {r.x, r.y}; }
constexpr TPlanePoint Way(const TVectorRecord& from, const TVectorRecord& to) { return PlaceOf(to) - PlaceOf(from); }
constexpr TVectorRecord RecordAt(TPlanePoint p, uint8_t kind = KindPoint, double z = 0) { return {kind, float(p.x), float(p.y), float(z)}; }

struct TPlaneMap {                            // what a move, a turn, a mirror or a scaling does to every point: a matrix between two places
    double xx = 1, xy = 0, yx = 0, yy = 1;
    TPlanePoint to, from;
    TPlanePoint operator()(TPlanePoint p) const;
    void apply(TVectorRecord& record) const;  // x and y, whatever the kind
    TPlaneMap then(const TPlaneMap& next) const;
    bool onlyMoves() const { return xx == 1 && xy == 0 && yx == 0 && yy == 1; }
    bool mirrors() const { return xx * yy < xy * yx; }
    TVectorRecord landed(double angle) const; // the way of 1 mm in that direction
    float turned(float degrees) const;        // the direction of that way
};
TPlaneMap MapBetween(std::span<const TVectorRecord> before, std::span<const TVectorRecord> now);       // of the same points, at least one

float PointDistance(const TVectorRecord& a, const TVectorRecord& b);
float PointDistance3D(const TVectorRecord& a, const TVectorRecord& b);
bool SamePoint(const TVectorRecord& a, const TVectorRecord& b);
TVectorRecord PointAlong(const TVectorRecord& from, const TVectorRecord& to, double share);
TVectorRecord MidpointRecord(const TVectorRecord& a, const TVectorRecord& b);

using TCircleRecord = TVectorRecord;          // x and y the centre, z the radius; kind 0: no circle
TCircleRecord CircleThrough3Points(const TVectorRecord& a, const TVectorRecord& b, const TVectorRecord& c);
float DistanceFromCircle(const TCircleRecord& circle, const TVectorRecord& point);
double AngleOnCircle(const TVectorRecord& point, const TVectorRecord& centre);    // 0 to 2 pi

std::optional<float> PointSegmentDistanceSq(const TVectorRecord& start, const TVectorRecord& end, const TVectorRecord& point);   // none: the foot lies outside
std::optional<TVectorRecord> NearestPointOnSegment(const TVectorRecord& start, const TVectorRecord& end, const TVectorRecord& point);
float SegmentDistance(const TVectorRecord& start, const TVectorRecord& end, const TVectorRecord& point);   // as picking measures it
TVectorRecord SegmentNormal(const TVectorRecord& start, const TVectorRecord& end, float length);           // a vector to the left
std::optional<TVectorRecord> IntersectSegments(const TVectorRecord& a1, const TVectorRecord& a2, const TVectorRecord& b1, const TVectorRecord& b2);
std::optional<TVectorRecord> LineCrossing(const TVectorRecord& a1, const TVectorRecord& a2, const TVectorRecord& b1, const TVectorRecord& b2);

bool TurnsLeft(const TVectorRecord& a, const TVectorRecord& b, const TVectorRecord& c);
bool ContourIsCounterClockwise(std::span<const TVectorRecord> contour);
float CornerThreshold(float degrees);         // for IsCorner: turns by more than this are corners
bool IsCorner(const TVectorRecord& previous, const TVectorRecord& point, const TVectorRecord& next, float threshold);

TVectorRecord RotatePointAround(TVectorRecord point, const TVectorRecord& centre, float angle);   // keeps kind and z

float CuttingRadius(const TToolRecord& tool);  // at its depth
float CuttingWidthAtDepth(TToolRecord& tool); // the same; notes WidthClamped, lifts a negative depth
float RoundToDecimals(float value, int decimals);        // 0 to 5, halves to even
