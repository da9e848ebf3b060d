// Plane geometry on drawing points. Unless a line says otherwise only x and y count, results are of kind 10
// with z 0, angles are radians and positive counter-clockwise. Points closer than 0.001 mm are the same.
#pragma once
#include <optional>
#include <span>

#include "services/tool_record.h"
#include "services/vector_records.h"

constexpr float SamePointDistance = 0.001f;
constexpr double Pi = 3.14159265358979323846, Degree = Pi / 180;
constexpr float Radians(float degrees) { return float(degrees * Pi / 180); }

float PointDistance(const TVectorRecord& a, const TVectorRecord& b);
float PointDistance3D(const TVectorRecord& a, const TVectorRecord& b);
bool SamePoint(const TVectorRecord& a, const TVectorRecord& b);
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

float CuttingWidthAtDepth(TToolRecord& tool); // the radius it cuts at its depth; notes WidthClamped, lifts a negative depth
float RoundToDecimals(float value, int decimals);        // 0 to 5, halves to even
