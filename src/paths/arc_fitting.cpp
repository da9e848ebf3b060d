#include "paths/arc_fitting.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "paths/path_optimisation.h"
#include "services/logged_files.h"
#include "services/parameter_store.h"
#include "store/curve_points.h"
#include "store/elements.h"
#include "store/plane_geometry.h"
#include "ui/progress.h"
#include "ui/widgets/fields.h"

namespace {

constexpr size_t LongestRun = 1000;           // a longer curve comes out in pieces
constexpr float CornerOf50Degrees = 3.2855752f;
constexpr double SmallestRadius = 0.2, SmallestSweep = Degree;
constexpr double CrowdedDistance = 0.05;      // points of almost straight runs that lie nearer add nothing

struct TPlace { double x, y; };
struct TCircle { double x = 0, y = 0, radius = 0; };           // radius 0: there is none
struct TFittedArc { double x = 0, y = 0, radius = 0, start = 0, sweep = 0; };

TCircle CircleFromOrigin(TPlace by, TPlace to)
{
    const double det = 2 * (by.x * to.y - by.y * to.x);
    if (det == 0) return {};
    const double byby = by.x * by.x + by.y * by.y, toto = to.x * to.x + to.y * to.y;
    const double x = (to.y * byby - by.y * toto) / det, y = (by.x * toto - to.x * byby) / det;
    return {x, y, std::hypot(x, y)};
}

double LengthSquared(TPlace way) { return way.x * way.x + way.y * way.y; }

// The first record of a run is out already, the others wait until no arc takes more of them.
class TArcFitter {
public:
    TArcFitter(const TVectorArray& input, const TArcFitting& fitting, const TRadiusFeedTable& table)
        : records(input), how(fitting), feeds(table), feed{KindToolDepths, table.MaxFeed, 0, 0}, feedWritten(table.MaxFeed) {}

    TVectorArray Fit()
    {
        const bool progress = !(how.mode & ArcsWithoutProgress);
        if (progress) ProgressStartIfOn(int(records.size()));
        out.reserve(records.size());
        for (size_t i = 0; i < records.size(); i++) {
            Take(i);
            if (i % 1024 != 1023) continue;
            if (progress) ProgressUpdate(int(i));
            stopped = stopped || EscPressed();
        }
        WriteRun(run.size());
        return std::move(out);
    }

private:
    // --- runs ---
    void Take(size_t i)
    {
        const auto& record = records[i];
        if (!ContinuesRun(i)) return BeginRun(i);
        run.push_back({record.x - double(records[first].x), record.y - double(records[first].y)});
        if (run.size() < 3) return;
        if (run.size() < LongestRun && LiesOnArc()) return;
        WriteRun(run.size() - 1);
        first = i - 1;
        run = {{0, 0}, {record.x - double(records[first].x), record.y - double(records[first].y)}};
        chord = 0;
    }

    bool ContinuesRun(size_t i) const
    {
        const auto& record = records[i];
        if (run.empty()) return false;
        const int before = records[i - 1].kind;
        if (record.kind == KindPoint) return before != KindLine && before != KindCurvePoint && !StartsGroupShape(record);
        return record.kind == KindLine && record.z == records[first].z && (before != KindPoint || run.size() == 1);
    }

    void BeginRun(size_t i)
    {
        auto record = records[i];
        WriteRun(run.size());
        run.clear();
        chord = 0;
        if (record.kind == KindToolDepths) feed = record, feedWritten = record.x;
        if (record.kind == KindCurvePoint) record.kind = KindPoint;
        if (record.kind == KindPoint || record.kind == KindLine) SetFeed(AllowedFeed());
        out.push_back(record);
        constexpr int places[] = {KindPoint, KindLine, KindContour, KindContour28, KindPenUp};
        if (std::ranges::find(places, record.kind) == std::end(places)) return;      // what it holds is no point to go on from
        first = i;
        run.push_back({0, 0});
    }

    // --- does an arc take them all? ---
    bool LiesOnArc()
    {
        if (stopped) return false;
        const auto* last = &records[first + run.size() - 1];
        if (!(how.mode & ArcMiddleFromBisector) && IsCorner(last[-2], last[-1], last[0], CornerOf50Degrees)) return false;
        const double before = chord;
        chord = LengthSquared(run[run.size() - 2]);
        if (chord < before) return false;                      // past its widest point
        return FollowsCircle(CircleOfRun(run.size()));
    }

    TCircle CircleOfRun(size_t count) const { return CircleFromOrigin(MiddleOfRun(count), run[count - 1]); }

    TPlace MiddleOfRun(size_t count) const
    {
        const auto end = run[count - 1];
        const double half = LengthSquared(end) / 2;
        if (!(how.mode & ArcMiddleFromBisector) || half == 0) return run[count / 2];
        double before = -half;
        for (size_t i = 1;; i++) {                             // the end lies beyond the bisector, so this finds it
            const double beyond = run[i].x * end.x + run[i].y * end.y - half;
            if (beyond >= 0) {
                const double share = before / (before - beyond);
                return {run[i - 1].x + share * (run[i].x - run[i - 1].x), run[i - 1].y + share * (run[i].y - run[i - 1].y)};
            }
            before = beyond;
        }
    }

    bool FollowsCircle(const TCircle& circle) const
    {
        if (circle.radius == 0) return false;
        const auto limit = [&](double distance) { return std::copysign(distance * distance, distance); };
        const double slack = how.tolerance, slackBetween = slack * ArcToleranceFactor(float(circle.radius));
        const double inner = limit(circle.radius - slack), outer = limit(circle.radius + slack);
        const double innerBetween = limit(circle.radius - slackBetween), outerBetween = limit(circle.radius + slackBetween);
        const auto middle = MiddleOfRun(run.size());
        const double sense = middle.x * run.back().y - middle.y * run.back().x;
        bool near = true;
        for (size_t i = 1; i < run.size(); i++) {              // no way out half-way: several at a time are faster
            const TPlace before{run[i - 1].x - circle.x, run[i - 1].y - circle.y}, point{run[i].x - circle.x, run[i].y - circle.y};
            const double distance = LengthSquared(point), between = LengthSquared({(before.x + point.x) / 2, (before.y + point.y) / 2});
            near &= (distance >= inner) & (distance <= outer) & (between > innerBetween) & (between < outerBetween);
            near &= sense * (before.x * point.y - before.y * point.x) >= 0;       // a way back would become all the rest of the circle
        }
        return near;
    }

    // --- writing ---
    void WriteRun(size_t count)
    {
        if (count < 2) return;
        const bool curved = count > 2;
        const auto arc = curved ? ArcOfRun(count) : TFittedArc{};
        SetFeed(curved && (how.mode & ArcsLimitFeeds) ? FeedOfRadius(arc.radius) : AllowedFeed());
        if (curved) WriteBetweenEnds(arc, count);
        out.push_back(records[first + count - 1]);
    }

    TFittedArc ArcOfRun(size_t count) const
    {
        const auto circle = CircleOfRun(count);
        const auto end = run[count - 1], middle = MiddleOfRun(count);
        const double start = std::atan2(-circle.y, -circle.x);
        double sweep = std::atan2(end.y - circle.y, end.x - circle.x) - start;
        const bool left = middle.x * end.y - middle.y * end.x > 0;
        if (left && sweep < 0) sweep += 2 * Pi;
        if (!left && sweep > 0) sweep -= 2 * Pi;
        return {records[first].x + circle.x, records[first].y + circle.y, circle.radius, start < 0 ? start + 2 * Pi : start, sweep};
    }

    bool StraysAsWritten(const TFittedArc& arc) const
    {
        if (how.angleStep == 0) return false;
        const auto written = [&](double angle) { return std::nearbyint(angle / how.angleStep) * how.angleStep; };
        const auto way = [&](double start, double sweep) {
            return TPlace{arc.radius * (std::cos(start + sweep) - std::cos(start)), arc.radius * (std::sin(start + sweep) - std::sin(start))};
        };
        const auto meant = way(arc.start, arc.sweep), told = way(written(arc.start), written(arc.sweep));
        return LengthSquared({told.x - meant.x, told.y - meant.y}) > double(how.tolerance) * how.tolerance;
    }

    void WriteBetweenEnds(const TFittedArc& arc, size_t count)
    {
        const bool small = arc.radius < SmallestRadius, flat = std::abs(arc.sweep) <= SmallestSweep || arc.radius >= how.maxRadius || StraysAsWritten(arc);
        if (!(how.mode & ArcsLimitFeeds) && !small && !flat) return WriteArc(arc, records[first + count - 1]);
        const bool thinned = !(how.mode & ArcsLimitFeeds) && !small;
        for (size_t i = first + 1; i < first + count - 1; i++)
            if (!thinned || PointDistance(records[i], out.back()) > CrowdedDistance) out.push_back(records[i]);
    }

    void WriteArc(const TFittedArc& arc, const TVectorRecord& last)
    {
        const auto centre = [&](double z) { return TVectorRecord{KindArcCentre, float(arc.x), float(arc.y), float(z)}; };
        switch (how.mode & 7) {
        case ArcsWithAngles: out.push_back({KindArc, float(arc.radius), float(arc.start), float(arc.sweep)}); break;
        case ArcsWithSweep: out.push_back(centre(arc.sweep)); break;
        case ArcsAsPoints: WriteArcPoints(arc, last); break;
        case ArcsWithDirection: {
            const int pieces = int(std::ceil(std::abs(arc.sweep) / std::max(how.maxSweep, float(SmallestSweep))));
            for (int i = 1; i <= pieces; i++) {
                out.push_back(centre(arc.sweep > 0));
                const double angle = arc.start + arc.sweep * i / pieces;
                if (i < pieces) out.push_back({last.kind, float(arc.x + arc.radius * std::cos(angle)), float(arc.y + arc.radius * std::sin(angle)), last.z});
            }
        }
        }
    }

    void WriteArcPoints(const TFittedArc& arc, const TVectorRecord& last)
    {
        const auto begin = out.size();
        ArcToPoints(out, records[first], {arc.radius, arc.start, arc.sweep});
        out.pop_back();
        for (size_t i = begin; i < out.size(); i++) out[i].kind = last.kind, out[i].z = last.z;
    }

    // --- feeds ---
    float AllowedFeed() const
    {
        const float wanted = feed.x, most = feeds.MaxFeed;
        return std::min(wanted, most);
    }

    float FeedOfRadius(double radius) const
    {
        int i = 0;
        while (i < 13 && radius > feeds.Radii[i]) i++;
        const double next = feeds.Radii[i], nextPercent = feeds.Percentages[i];
        double percent = nextPercent;
        if (i > 0 && radius < next) {
            const double before = feeds.Radii[i - 1], beforePercent = feeds.Percentages[i - 1];
            percent = beforePercent + (radius - before) / (next - before) * (nextPercent - beforePercent);
        }
        return std::min(AllowedFeed(), float(std::nearbyint(percent) / 100 * feeds.MaxFeed));
    }

    void SetFeed(float value)
    {
        if (!feeds.Limited || value == feedWritten) return;
        out.push_back({KindToolDepths, value, feed.y, feed.z});
        feedWritten = value;
    }

    const TVectorArray& records;
    const TArcFitting& how;
    const TRadiusFeedTable& feeds;
    TVectorArray out;
    size_t first = 0;                         // record of the run
    std::vector<TPlace> run;                  // seen from there, in doubles: large circles need them
    double chord = 0;                         // squared, up to the last point but one
    TVectorRecord feed;                       // the last one in the input
    float feedWritten;
    bool stopped = false;
};

}  // namespace

float ArcToleranceFactor(float radius)
{
    constexpr struct { float below, factor; } factors[] = {{5, 1.2f}, {50, 1.5f}, {250, 2}, {1000, 4}, {5000, 6}};
    for (const auto& row : factors)
        if (radius < row.below) return row.factor;
    return 8;
}

TVectorArray FitArcsInRecords(const TVectorArray& records, const TArcFitting& how, const TRadiusFeedTable& feeds)
{
    return TArcFitter(records, how, feeds).Fit();
}

std::optional<TVectorArray> CleanAndFitArcs(TVectorArray records, const TArcFitting& how)
{
    records = SnapPathsToGrid(records, how.mode | SnapKeepsShapes, 0.001f);
    auto fitted = FitArcsInRecords(records, how, GetParam(FeedTableBlock));
    return ErrorCode == ErrorAborted ? std::nullopt : std::optional(std::move(fitted));
}
