#include "paths/arc_fitting.h"

#include <algorithm>
#include <functional>

#include "services/file_handles.h"
#include "services/vector_arrays.h"
#include "store/plane_geometry.h"
#include "store/vectors.h"

namespace {

TVectorArray Curve(int lines, const std::function<TVectorRecord(double)>& at)
{
    TVectorArray points;
    for (int i = 0; i <= lines; i++) points.push_back(at(double(i) / lines));
    points[0].kind = KindContour;
    return points;
}

TVectorRecord OnCircle(double x, double y, double radius, double angle) { return P(float(x + radius * std::cos(angle)), float(y + radius * std::sin(angle))); }

TVectorArray RoundedRectangle()
{
    TVectorArray points{Start(15, 10), P(85, 10)};
    const double corners[4][3] = {{85, 15, -0.5}, {85, 45, 0}, {15, 45, 0.5}, {15, 15, 1}};
    for (const auto& [x, y, start] : corners)
        for (int i = 0; i <= 24; i++) points.push_back(OnCircle(x, y, 5, Pi * (start + i / 48.0)));
    return points;
}

// The path as a machine drives it: the points between the ends of an arc are its own.
TVectorArray Driven(const TVectorArray& records)
{
    TVectorArray path;
    for (size_t i = 0; i < records.size(); i++) {
        if (records[i].kind != KindArcCentre) {
            path.push_back(records[i]);
            continue;
        }
        const auto& centre = records[i];
        const double start = AngleOnCircle(path.back(), centre), radius = PointDistance(path.back(), centre);
        double sweep = AngleOnCircle(records[i + 1], centre) - start;
        CHECK(std::abs(PointDistance(records[i + 1], centre) - radius) < 0.002);         // or controllers refuse it
        if (centre.z == 1 && sweep < 0) sweep += 2 * Pi;
        if (centre.z == 0 && sweep > 0) sweep -= 2 * Pi;
        const int lines = int(std::ceil(std::abs(sweep) * std::sqrt(radius / 0.004)));       // within 0.0005 mm
        for (int line = 1; line < lines; line++) path.push_back(OnCircle(centre.x, centre.y, radius, start + sweep * line / lines));
    }
    return path;
}

double FarthestFrom(const TVectorArray& path, const TVectorArray& points)
{
    double farthest = 0;
    for (const auto& point : points) {
        double nearest = 1e9;
        for (size_t i = 1; i < path.size(); i++) nearest = std::min<double>(nearest, SegmentDistance(path[i - 1], path[i], point));
        farthest = std::max(farthest, nearest);
    }
    return farthest;
}

int Count(const TVectorArray& records, int kind)
{
    return int(std::ranges::count_if(records, [kind](const auto& r) { return r.kind == kind; }));
}

}  // namespace

TEST_CASE("arcs follow the points they replace")
{
    const struct { const char* name; TVectorArray points; float tolerance; int fewestArcs, mostRecords; } cases[] = {
        {"circle", Curve(180, [](double t) { return OnCircle(50, 50, 30, 2 * Pi * t); }), 0.01f, 2, 6},
        {"clockwise circle far away", Curve(720, [](double t) { return OnCircle(2500, -1800, 400, -2 * Pi * t); }), 0.01f, 2, 6},
        {"rounded rectangle", RoundedRectangle(), 0.01f, 4, 14},
        {"ellipse", Curve(400, [](double t) { return P(float(60 * std::cos(2 * Pi * t)), float(25 * std::sin(2 * Pi * t))); }), 0.02f, 8, 80},
        {"spiral", Curve(2000, [](double t) { return OnCircle(0, 0, 5 + 40 * t, 10 * Pi * t); }), 0.01f, 10, 400},
        {"wave", Curve(500, [](double t) { return P(float(200 * t), float(10 * std::sin(8 * Pi * t))); }), 0.01f, 16, 200},
        {"almost straight", Curve(100, [](double t) { return OnCircle(0, -8000, 8000, 1.6 - 0.1 * t); }), 0.01f, 1, 5},
        {"zigzag", Curve(40, [](double t) { return P(float(80 * t), float(int(40 * t + 0.5) % 2)); }), 0.01f, 0, 41},
    };
    for (const auto& c : cases)
        for (const int middle : {0, int(ArcMiddleFromBisector)}) {
            CAPTURE(c.name);
            CAPTURE(middle);
            const auto fitted = FitArcsInRecords(c.points, {.mode = ArcsWithDirection | ArcsWithoutProgress | middle, .tolerance = c.tolerance});
            const auto path = Driven(fitted);
            CHECK(Count(fitted, KindArcCentre) >= c.fewestArcs);
            CHECK(int(fitted.size()) <= c.mostRecords);
            CHECK(FarthestFrom(path, c.points) <= c.tolerance + 0.001);
            CHECK(FarthestFrom(c.points, path) <= c.tolerance * 8);
            CHECK(SamePoint(fitted.front(), c.points.front()));
            CHECK(SamePoint(fitted.back(), c.points.back()));
        }
}

TEST_CASE("an arc whose angles a file can't tell finely enough stays points")
{
    const auto flat = Curve(40, [](double t) { return OnCircle(0, 0, 3000, 0.30055 + 0.0333 * t); });
    const auto small = Curve(40, [](double t) { return OnCircle(0, 0, 5, 0.30055 + 2 * t); });
    for (const double step : {0.0, 0.001}) {
        CHECK(Count(FitArcsInRecords(flat, {.mode = ArcsWithoutProgress, .angleStep = step}), KindArc) == (step == 0));
        CHECK(Count(FitArcsInRecords(small, {.mode = ArcsWithoutProgress, .angleStep = step}), KindArc) == 1);
    }
}

TEST_CASE("an arc is written as its reader wants it")
{
    const auto quarter = Curve(20, [](double t) { return OnCircle(10, 10, 10, Pi / 2 * t); });
    const struct { int mode; const char* text; } cases[] = {
        {ArcsWithAngles, "11(20 10) 13(10 0 1.571) 10(10 20)"},
        {ArcsWithDirection, "11(20 10) 19(10 10 1) 10(18.66 15) 19(10 10 1) 10(15 18.66) 19(10 10 1) 10(10 20)"},
        {ArcsWithSweep, "11(20 10) 19(10 10 1.571) 10(10 20)"},
    };
    for (const auto& c : cases) CHECK(Text(FitArcsInRecords(quarter, {.mode = c.mode | ArcsWithoutProgress, .maxSweep = 0.6f})) == c.text);

    const auto points = FitArcsInRecords(Curve(6, [](double t) { return OnCircle(0, 0, 10, Pi / 2 * t); }),
                                         {.mode = ArcsAsPoints | ArcsWithoutProgress, .tolerance = 0.1f});
    CHECK(points.size() > 20);
    for (const auto& point : points) CHECK(std::hypot(point.x, point.y) == doctest::Approx(10).epsilon(1e-5));
}

TEST_CASE("no arc crosses where the tool lifts, changes its depth or its feed")
{
    const auto at = [](int i, TVectorRecord record) {
        const auto place = OnCircle(0, 0, 10, i * 0.1);
        record.x = place.x, record.y = place.y;
        return record;
    };
    const TVectorRecord breaks[] = {P(0, 0, PenUpDepth), {KindPenUp, 0, 0, 5}, Start(0, 0), Line(0, 0, -2), {KindCurvePoint, 0, 0, 0}};
    for (const auto& record : breaks) {
        CAPTURE(record.kind);
        TVectorArray points;
        for (int i = 0; i < 20; i++) points.push_back(at(i, i == 0 ? Start(0, 0) : i == 10 ? record : P(0, 0)));
        const auto fitted = FitArcsInRecords(points, {.mode = ArcsWithSweep | ArcsWithoutProgress});
        CHECK(Count(fitted, KindArcCentre) == 2);
        CHECK(std::ranges::any_of(fitted, [&](const auto& r) { return r.x == points[10].x && r.z == record.z; }));
    }

    // A record that holds no place is no point of an arc either.
    const TVectorArray withFeed{Start(0, 0), P(10, 0), {KindToolDepths, 9, 1, 1}, P(8, 2), P(7, 4), P(6, 6)};
    CHECK(Text(FitArcsInRecords(withFeed, {.mode = ArcsWithoutProgress, .tolerance = 1})) == Text(withFeed));
}

TEST_CASE("small radii are cut slower")
{
    TRadiusFeedTable feeds;
    feeds.Limited = 1;
    auto path = Curve(20, [](double t) { return OnCircle(0, 0, 3.5, Pi / 2 * t); });
    path.push_back(P(-50, 3.5f));
    const auto slowed = FitArcsInRecords(path, {.mode = ArcsLimitFeeds | ArcsWithoutProgress}, feeds);
    CHECK(slowed.size() == path.size() + 2);
    CHECK(Text({slowed[1]}) == "156(2.5 0)");                  // half-way between the rows of 2 and 5 mm
    CHECK(Text({slowed[slowed.size() - 2]}) == "156(10 0)");

    feeds.Limited = 0;
    CHECK(Text(FitArcsInRecords(path, {.mode = ArcsLimitFeeds | ArcsWithoutProgress}, feeds)) == Text(path));
}

TEST_CASE("a line that turns back on its way doesn't become a circle")
{
    const auto at = [](uint8_t kind, double angle) { return TVectorRecord{kind, float(3 * std::cos(angle)), float(3 * std::sin(angle)), 0}; };
    const TVectorArray thereAndBack{at(KindContour, 0), at(KindPoint, 0.05), at(KindPoint, 0.1), at(KindPoint, 0.15), at(KindPoint, 0.15), at(KindPoint, 0.03)};
    for (const int mode : {int(ArcsWithAngles), int(ArcMiddleFromBisector)})
        for (const auto& r : FitArcsInRecords(thereAndBack, {.mode = mode | ArcsWithoutProgress}))
            CHECK((r.kind != KindArc || std::abs(r.z) < 0.16f));
}
