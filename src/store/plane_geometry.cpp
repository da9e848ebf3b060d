#include "store/plane_geometry.h"

#include "shell/services/not_built.h"


float PointDistance(const TVectorRecord&, const TVectorRecord&)
{
    NotBuilt("PointDistance");
    return {};
}
float PointDistance3D(const TVectorRecord&, const TVectorRecord&)
{
    NotBuilt("PointDistance3D");
    return {};
}
bool SamePoint(const TVectorRecord&, const TVectorRecord&)
{
    NotBuilt("SamePoint");
    return {};
}
TVectorRecord MidpointRecord(const TVectorRecord&, const TVectorRecord&)
{
    NotBuilt("MidpointRecord");
    return {};
}
TCircleRecord CircleThrough3Points(const TVectorRecord&, const TVectorRecord&, const TVectorRecord&)
{
    NotBuilt("CircleThrough3Points");
    return {};
}
float DistanceFromCircle(const TCircleRecord&, const TVectorRecord&)
{
    NotBuilt("DistanceFromCircle");
    return {};
}
bool CircleWellInside(const TCircleRecord&, const TCircleRecord&)
{
    NotBuilt("CircleWellInside");
    return {};
}
float AngleOnCircle(const TVectorRecord&, const TVectorRecord&, float)
{
    NotBuilt("AngleOnCircle");
    return {};
}
std::optional<float> PointSegmentDistanceSq(const TVectorRecord&, const TVectorRecord&, const TVectorRecord&)
{
    NotBuilt("PointSegmentDistanceSq");
    return {};
}
std::optional<TVectorRecord> NearestPointOnSegment(const TVectorRecord&, const TVectorRecord&, const TVectorRecord&)
{
    NotBuilt("NearestPointOnSegment");
    return {};
}
float SegmentDistance(const TVectorRecord&, const TVectorRecord&, const TVectorRecord&)
{
    NotBuilt("SegmentDistance");
    return {};
}
TVectorRecord SegmentNormal(const TVectorRecord&, const TVectorRecord&, float)
{
    NotBuilt("SegmentNormal");
    return {};
}
std::optional<TVectorRecord> IntersectSegments(const TVectorRecord&, const TVectorRecord&, const TVectorRecord&, const TVectorRecord&)
{
    NotBuilt("IntersectSegments");
    return {};
}
std::optional<TVectorRecord> LineCrossing(const TVectorRecord&, const TVectorRecord&, const TVectorRecord&, const TVectorRecord&)
{
    NotBuilt("LineCrossing");
    return {};
}
bool TurnsLeft(const TVectorRecord&, const TVectorRecord&, const TVectorRecord&)
{
    NotBuilt("TurnsLeft");
    return {};
}
bool ContourIsCounterClockwise(std::span<const TVectorRecord>)
{
    NotBuilt("ContourIsCounterClockwise");
    return {};
}
float CornerThreshold(float)
{
    NotBuilt("CornerThreshold");
    return {};
}
bool IsCorner(const TVectorRecord&, const TVectorRecord&, const TVectorRecord&, float)
{
    NotBuilt("IsCorner");
    return {};
}
TVectorRecord RotatePointAround(TVectorRecord, const TVectorRecord&, float)
{
    NotBuilt("RotatePointAround");
    return {};
}
float CuttingWidthAtDepth(TToolRecord&)
{
    NotBuilt("CuttingWidthAtDepth");
    return {};
}
float RoundToDecimals(float, int)
{
    NotBuilt("RoundToDecimals");
    return {};
}
