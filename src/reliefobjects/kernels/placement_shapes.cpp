#include "reliefobjects/kernels/placement_shapes.h"

#include <cmath>

#include "store/curve_points.h"
#include "store/plane_geometry.h"

static TVectorArray Closed(TVectorArray corners)
{
    corners.push_back(corners.front());
    corners.front().kind = KindContour;
    return corners;
}

static TVectorRecord OnEllipse(const TShapePlace& place, double angle, double inset = 0)
{
    return {KindPoint, float(place.x + (place.radiusX - inset) * std::cos(angle)), float(place.y + (place.radiusY - inset) * std::sin(angle)), 0};
}

TVectorArray BuildPlacementShape(int shape, const TShapePlace& place)
{
    const auto [x, y, b, a] = place;
    if (a < 0.01f || b < 0.01f || shape < PlacedRectangle || shape > PlacedRing) return {};
    if (shape == PlacedRectangle)
        return Closed({{KindPoint, x - b, y + a}, {KindPoint, x + b, y + a}, {KindPoint, x + b, y - a}, {KindPoint, x - b, y - a}});
    if (shape < PlacedStar) return BuildRegularPolygon(shape - PlacedTriangle + 3, place);
    if (shape < PlacedEllipse) return BuildStarOutline(shape - PlacedStar + 3, place, (a + b) / 3);
    return BuildRingOutline(place, shape == PlacedRing ? (a + b) / 6 : 0);
}

TVectorArray BuildRegularPolygon(int sides, const TShapePlace& place, const TPolygonForm& form)
{
    if (sides < 3) return {};
    const double step = 2 * Pi / sides, start = form.startAngle + (form.onEdge ? (step - Pi) / 2 : 0);
    const auto widening = float(form.edgesTouch ? 1 / std::cos(step / 2) : 1);
    const TShapePlace throughCorners{place.x, place.y, place.radiusX * widening, place.radiusY * widening};
    TVectorArray corners;
    for (int i = 0; i < sides; i++) corners.push_back(OnEllipse(throughCorners, start + i * step));
    return Closed(corners);
}

TVectorArray BuildStarOutline(int points, const TShapePlace& place, float notchDepth, double startAngle)
{
    if (points < 1 || notchDepth >= place.radiusX || notchDepth >= place.radiusY) return {};
    TVectorArray corners;
    for (int i = 0; i < 2 * points; i++) corners.push_back(OnEllipse(place, startAngle + i * Pi / points, i % 2 ? notchDepth : 0));
    return Closed(corners);
}

TVectorArray BuildRingOutline(const TShapePlace& place, float ringWidth)
{
    if (ringWidth >= place.radiusX || ringWidth >= place.radiusY) return {};
    TVectorArray outline;
    const auto addEllipse = [&](float inset) {
        const TVectorRecord start{KindContour, place.x + place.radiusX - inset, place.y, 0};
        outline.push_back(start);
        ArcToPoints(outline, start, place.radiusX - inset, place.radiusY - inset, 0, 2 * Pi);
    };
    addEllipse(0);
    if (ringWidth > 0) addEllipse(ringWidth);
    return outline;
}

TVectorArray BuildEightPointStar(const TVectorRecord& centre, float scale)
{
    struct TCorner { float x, y; } quarter[] = {{0.707f, 0}, {0.5f, 0.207f}, {0.5f, 0.5f}, {0.207f, 0.5f}};
    TVectorArray corners;
    for (int turn = 0; turn < 4; turn++)
        for (auto& corner : quarter) {
            corners.push_back({KindPoint, centre.x + corner.x * scale, centre.y + corner.y * scale, centre.z});
            corner = {-corner.y, corner.x};
        }
    return Closed(corners);
}

TVectorArray BuildTriangleOutline(const TVectorRecord& centre, float halfBase, float apexY, float angle)
{
    const auto corner = [&](float x, float y) { return RotatePointAround({KindPoint, centre.x + x, centre.y + y, centre.z}, centre, angle); };
    return Closed({corner(halfBase, -0.8f * halfBase), corner(0, apexY), corner(-halfBase, -0.8f * halfBase)});
}
