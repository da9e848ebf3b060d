#include "store/curve_points.h"

#include "shell/services/not_built.h"


TArc ArcThrough3Points(const TVectorRecord&, const TVectorRecord&, const TVectorRecord&)
{
    NotBuilt("ArcThrough3Points");
    return {};
}
TArc ArcFromCentre(const TVectorRecord&, const TVectorRecord&, const TVectorRecord&)
{
    NotBuilt("ArcFromCentre");
    return {};
}
TArc ArcFromCentreRadius(const TVectorRecord&, const TVectorRecord&, const TVectorRecord&, float)
{
    NotBuilt("ArcFromCentreRadius");
    return {};
}
TVectorRecord ArcEndPoint(const TVectorRecord&, const TArc&)
{
    NotBuilt("ArcEndPoint");
    return {};
}
TVectorRecord ArcExtensionPoint(const TVectorRecord&, const TVectorRecord&, const TVectorRecord&, bool)
{
    NotBuilt("ArcExtensionPoint");
    return {};
}
void ArcToPoints(TVectorArray&, const TVectorRecord&, double, double, double, double) { NotBuilt("ArcToPoints"); }
void ArcToPoints(TVectorArray&, const TVectorRecord&, const TArc&) { NotBuilt("ArcToPoints"); }
void ArcToPointsDistinct(TVectorArray&, const TVectorRecord&, double, double, double, double) { NotBuilt("ArcToPointsDistinct"); }
TVectorArray EllipseInBoxToPoints(const TExtentsRecord&)
{
    NotBuilt("EllipseInBoxToPoints");
    return {};
}
void BezierToPoints(TVectorArray&, std::span<const TVectorRecord>, int) { NotBuilt("BezierToPoints"); }
void BezierToPoints3D(TVectorArray&, std::span<const TVectorRecord>, int) { NotBuilt("BezierToPoints3D"); }
void SplineToPoints(TVectorArray&, const TVectorRecord&, std::span<const TVectorRecord>, const TVectorRecord&, int) { NotBuilt("SplineToPoints"); }
void CurveThroughPoints(TVectorArray&, const TVectorRecord&, std::span<const TVectorRecord>, const TVectorRecord&, int) { NotBuilt("CurveThroughPoints"); }
