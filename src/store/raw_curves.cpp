#include "store/raw_curves.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <utility>

#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/curve_points.h"
#include "store/file_contents.h"
#include "store/plane_geometry.h"

namespace {

constexpr int MostCurveDivisions = 80;

class TResolver {
public:
    TResolver(float distance, int options) : tolerance(distance), flags(options) {}
    void add(const TVectorRecord& r, const TVectorRecord& next);
    void finishCurve();
    TVectorArray out;

private:
    void emit(TVectorRecord r);
    void emitCurve(TVectorArray& points, float z);
    void flushStart(float z);
    void addArc(double radiusX, double radiusY, double start, double sweep, const TVectorRecord& next);
    void addCurveRecord(const TVectorRecord& r);

    static constexpr TVectorRecord nowhere{KindEmpty, -99999, -99999, 0};
    float tolerance;
    int flags;
    TVectorRecord pending, current, written = nowhere;
    float arcStrays = 0;                      // so far beside its end may the arc end that was just added
    bool startPending = false;
    size_t begun = 0;                         // where the contour's start lies
    std::optional<TVectorRecord> contourStart;
    TVectorRecord control1, control2, radii;
    TVectorArray splineControls, curve;       // of a curve through points: the one before it, then its own
};

// What lies on the last record written adds nothing. A point that closes its contour takes that one's place.
void TResolver::emit(TVectorRecord r)
{
    current = r;
    if (r.kind == written.kind && r.z == written.z && PointDistance(r, written) <= tolerance) {
        if (begun + 2 >= out.size() || r.x != out[begun].x || r.y != out[begun].y) return;
        out.pop_back();
    }
    out.push_back(r);
    written = r;
}

void TResolver::emitCurve(TVectorArray& points, float z)
{
    for (auto& p : points) emit({uint8_t(flags & RawCurvesWithDepth ? KindLine : KindPoint), p.x, p.y, z});
}

void TResolver::flushStart(float z)
{
    if (!startPending) return;
    startPending = false;
    const bool closed = begun + 2 < out.size() && SamePoint(out[begun], written);
    const bool goesOn = !(flags & RawStartsStay) && !closed && SamePoint(pending, written) && pending.z == z;
    if (goesOn) return;
    emit(pending);
    begun = out.size() - 1;
}

void TResolver::addArc(double radiusX, double radiusY, double start, double sweep, const TVectorRecord& next)
{
    flushStart(pending.z);
    TVectorArray points;
    ArcToPoints(points, current, radiusX, radiusY, start, sweep);
    if (contourStart) {
        const float gap = PointDistance(points.back(), *contourStart);
        if (gap > 0 && gap < 0.02f) points.push_back(*contourStart);
    }
    if (!(flags & RawArcsLeadToPoints)) return emitCurve(points, current.z);
    const bool deep = next.kind == KindLine;
    for (const auto& p : points) emit({uint8_t(deep ? KindLine : KindPoint), p.x, p.y, deep ? next.z : current.z});
    constexpr float ofRadius = 0.002f, ofAngles = 0.001f;
    arcStrays = ofRadius + ofAngles * float(std::max(radiusX, radiusY));
}

void TResolver::addCurveRecord(const TVectorRecord& r)
{
    if (r.kind == KindCurvePoint) {
        if (!curve.empty()) curve.push_back({KindPoint, r.x, r.y, current.z});
    } else if (curve.empty()) {
        flushStart(r.z);
        curve = {{KindPoint, 2 * current.x - r.x, 2 * current.y - r.y, current.z}, current};
    } else {
        TVectorArray points;
        const TVectorRecord after{KindPoint, r.x, r.y, current.z};
        CurveThroughPoints(points, curve.front(), std::span(curve).subspan(1), after, std::min(CurveDivisions, MostCurveDivisions));
        curve.clear();
        emitCurve(points, current.z);
    }
}

// One that never ended becomes lines from point to point.
void TResolver::finishCurve()
{
    if (curve.empty()) return;
    TVectorArray points(curve.begin() + 2, curve.end());
    curve.clear();
    emitCurve(points, current.z);
}

void TResolver::add(const TVectorRecord& r, const TVectorRecord& next)
{
    if (r.kind != KindCurveEnd && r.kind != KindCurvePoint) finishCurve();
    const float strays = std::exchange(arcStrays, 0.0f);
    TVectorArray points;
    switch (r.kind) {
    case KindPoint: case KindLine:
        if (strays > 0 && written.kind != KindContour && PointDistance(r, written) <= strays) {
            out.pop_back();
            written = out.back();
        }
        flushStart(r.z);
        emit(r);
        break;
    case KindContour:
        pending = r;
        startPending = true;
        if (flags & RawArcsCloseContours) contourStart = r;
        break;
    case KindPenUp: emit(r); break;
    case KindArc: addArc(r.x, r.x, r.y, r.z, next); break;
    case KindEllipseRadii: radii = r; break;
    case KindEllipseArc:
        if (radii.x > 0 && radii.y > 0) addArc(radii.x, radii.y, r.x, r.y, next);
        break;
    case KindFirstControl: control1 = r; break;
    case KindSecondControl: control2 = r; break;
    case KindBezierEnd: {
        flushStart(r.z);
        const TVectorRecord controls[] = {current, control1, control2, r};
        BezierToPoints(points, controls, CurveDivisions);
        emitCurve(points, 0);
        break;
    }
    case KindCurveEnd: case KindCurvePoint: addCurveRecord(r); break;
    case KindSplineControl: splineControls.push_back(r); break;
    case KindSplineEnd:
        flushStart(r.z);
        SplineToPoints(points, current, splineControls, r, CurveDivisions);
        splineControls.clear();
        emitCurve(points, flags & RawCurvesWithDepth ? +current.z : 0);
        break;
    case KindLayer: {
        const int layer = int(std::fmod(std::nearbyint(r.x), HighestLayer + 1));
        out.push_back({KindLayer, float(std::max(layer, 0)), r.y, r.z});
        written = nowhere;
        break;
    }
    default:
        if (!IsPathHeadKind(r.kind)) break;
        out.push_back(r);
        written = nowhere;                    // a path needs its own start, even where the last one ended
    }
}

bool HasPlace(const TVectorRecord& r) { return std::isfinite(r.x) && std::isfinite(r.y) && std::isfinite(r.z); }

}  // namespace

TVectorArray ResolveRawRecords(const TVectorArray& records, float tolerance, int flags)
{
    TResolver resolver(tolerance, flags);
    for (size_t i = 0; i < records.size(); i++)
        if (HasPlace(records[i]) || IsPathHeadKind(records[i].kind)) resolver.add(records[i], i + 1 < records.size() ? records[i + 1] : TVectorRecord{});
    resolver.finishCurve();
    return std::move(resolver.out);
}

// Where the curve would go on: its end mirrored through the last point.
TVectorRecord PhantomEndPoint(const TVectorRecord& a, const TVectorRecord& b, const TVectorRecord& c, bool atStart)
{
    const double t = atStart ? 0.1 : 0.9;
    const auto& end = atStart ? a : c;
    const auto reflect = [&](float p0, float p1, float p2, float pEnd) {
        const double middle = (double(p0) + p2) / 2, out = p1 - middle, c1 = out + (p0 + middle) / 2, c2 = out + (p2 + middle) / 2, s = 1 - t;
        return float(2.0 * pEnd - (s * s * s * p0 + 3 * s * s * t * c1 + 3 * s * t * t * c2 + t * t * t * p2));
    };
    return {KindPoint, reflect(a.x, b.x, c.x, end.x), reflect(a.y, b.y, c.y, end.y), reflect(a.z, b.z, c.z, end.z)};
}

TVectorArray SmoothPolyline(const TVectorArray& points, int steps)
{
    if (points.size() < 3) return points;
    const size_t n = points.size();
    TVectorArray smooth{points.front()};
    CurveThroughPoints(smooth, PhantomEndPoint(points[0], points[1], points[2], true), points,
                       PhantomEndPoint(points[n - 3], points[n - 2], points[n - 1], false), std::min(steps, MostCurveDivisions));
    for (size_t i = 1; i < smooth.size(); i++) smooth[i].kind = KindLine;
    return smooth;
}

bool FileContourClosed(std::string_view name, bool showMessage)
{
    const auto records = ReadVectorFile(name);
    if (records.size() >= 2 && SamePoint(records.front(), records.back())) return true;
    if (showMessage) ErrorBoxText(GetProgramText(672));
    return false;
}

bool AllTurnsSameDirection(const TVectorArray& records)
{
    std::optional<bool> left;
    bool same = true;
    const auto judge = [&](const TVectorRecord& a, const TVectorRecord& b, const TVectorRecord& c) {
        const bool turn = TurnsLeft(a, b, c);
        same = same && left.value_or(turn) == turn;
        left = turn;
    };
    TVectorArray contour;
    const auto finish = [&] {
        const size_t n = contour.size();
        for (size_t i = 2; i < n; i++) judge(contour[i - 2], contour[i - 1], contour[i]);
        if (n > 3 && SamePoint(contour.front(), contour.back())) judge(contour[n - 2], contour[0], contour[1]);
        contour.clear();
    };
    for (const auto& r : records) {
        if (r.kind == KindContour) finish();
        if (r.kind == KindPoint || r.kind == KindContour || r.kind == KindLine) contour.push_back(r);
    }
    finish();
    return left.has_value() && same;
}
