#include "paths/dashes.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "paths/contours.h"
#include "store/curve_points.h"
#include "store/plane_geometry.h"
#include "store/point_grid.h"

namespace {

constexpr double ShortestPeriod = 0.01, MostDashes = 1e7, Rounding = 1e-5;

std::vector<double> LengthsOf(const TDashPattern& pattern)
{
    std::vector<double> lengths;
    for (int i = 0; i < std::min<int>(pattern.Count, MostDashLengths); i++) lengths.push_back(+pattern.Lengths[i]);
    return lengths;
}

double PeriodOf(const std::vector<double>& lengths)
{
    double period = 0;
    for (const double length : lengths) period += std::abs(length);
    return period;
}

// Walks along a contour, never back.
class TDashCutter {
public:
    TDashCutter(TVectorArray& output, const TRun& way) : out(output), run(way) {}

    void cut(double from, double to)
    {
        if (std::abs(from - reached) > Rounding) {
            while (line + 1 < run.points.size() && run.lengths[line] <= from + Rounding) line++;
            const auto start = pointAt(from);
            out.push_back({KindContour, start.x, start.y, 0});
            if (start.kind == KindLine) out.push_back(start);
        }
        for (; line + 1 < run.points.size() && run.lengths[line] < to - Rounding; line++) out.push_back(run.points[line]);
        out.push_back(pointAt(to));
        reached = to;
    }

private:
    TVectorRecord pointAt(double length) const
    {
        const auto &a = run.points[line - 1], &b = run.points[line];
        const double whole = run.lengths[line] - run.lengths[line - 1];
        const float share = whole > 0 ? float(std::clamp((length - run.lengths[line - 1]) / whole, 0.0, 1.0)) : 1;
        const float z = a.kind == KindLine && b.kind == KindLine ? std::lerp(+a.z, +b.z, share) : +b.z;
        return {b.kind, std::lerp(+a.x, +b.x, share), std::lerp(+a.y, +b.y, share), z};
    }

    TVectorArray& out;
    const TRun& run;
    size_t line = 1;                          // the point that ends it
    double reached = -1;                      // by the last dash
};

void AppendDashes(TVectorArray& out, const TRun& run, const std::vector<double>& lengths, bool fitted)
{
    const double whole = run.lengths.back(), period = PeriodOf(lengths), periods = std::round(whole / period);
    const double scale = fitted && lengths.size() > 1 && periods >= 2 ? whole / (periods * period) : 1;
    TDashCutter cutter(out, run);
    double at = 0;
    for (size_t i = 0; at < whole + Rounding; i = (i + 1) % lengths.size()) {
        const double end = at + std::abs(lengths[i]) * scale;
        const bool fits = lengths[i] == 0 || at == 0 || at < whole - Rounding;
        if (lengths[i] >= 0 && fits) cutter.cut(std::min(at, whole), std::min(end, whole));
        at = end;
    }
}

TVectorArray Symbol(int kind, float x, float y)           // half its sizes
{
    if (kind == SymbolTriangle) return {{KindContour, -x, -y}, {KindPoint, x, -y}, {KindPoint, 0, y}, {KindPoint, -x, -y}};
    if (kind == SymbolRectangle) return {{KindContour, -x, -y}, {KindPoint, x, -y}, {KindPoint, x, y}, {KindPoint, -x, y}, {KindPoint, -x, -y}};
    TVectorArray ellipse{{KindContour, x, 0}};
    ArcToPoints(ellipse, {KindContour, x, 0}, x, y, 0, 2 * Pi);
    ellipse.back() = {KindPoint, x, 0};
    return ellipse;
}

bool DotBeginsAt(const TVectorArray& records, size_t i)
{
    const auto isPoint = [&](size_t at) { return at < records.size() && records[at].kind == KindPoint; };
    return records[i].kind == KindContour && isPoint(i + 1) && !isPoint(i + 2) && records[i].x == records[i + 1].x && records[i].y == records[i + 1].y;
}

}  // namespace

TDashPattern DashPatternOf(const std::vector<float>& lengths)
{
    TDashPattern pattern{.Count = 1};
    for (size_t i = 0; i < std::min<size_t>(lengths.size(), MostDashLengths); i++) {
        pattern.Lengths[i] = lengths[i];
        if (lengths[i] != 0) pattern.Count = uint8_t(i + 1);
    }
    pattern.Period = float(PeriodOf(LengthsOf(pattern)));
    return pattern;
}

TVectorArray ApplyDashPattern(const TVectorArray& records, const TDashPattern& pattern, bool fitted)
{
    const auto lengths = LengthsOf(pattern);
    const double period = PeriodOf(lengths);
    if (!(period >= ShortestPeriod - Rounding)) return {};
    TVectorArray dashes;
    for (const auto& contour : SplitContours(records)) {
        const auto run = RunAlong(contour, std::numeric_limits<double>::max());
        if (!(double(dashes.size()) + run.lengths.back() / period * double(lengths.size()) < MostDashes)) return {};
        if (run.points.size() > 1) AppendDashes(dashes, run, lengths, fitted);
    }
    return dashes;
}

TVectorArray DotsAlong(const TVectorArray& records, float spacing)
{
    auto places = ApplyDashPattern(records, DashPatternOf({0, -spacing}), true);
    std::erase_if(places, [](const auto& r) { return r.kind != KindContour; });
    if (places.empty()) return {};
    TPointGrid kept(places);
    for (size_t i = places.size(); i-- > 0;) kept.remove(int(i));
    TVectorArray dots;
    for (size_t i = 0; i < places.size(); i++) {
        if (kept.nearest(places[i], spacing / 100) >= 0) continue;
        kept.restore(int(i));
        dots.insert(dots.end(), {places[i], {KindPoint, places[i].x, places[i].y, 0}});
    }
    return dots;
}

TVectorArray SymbolsAtDots(const TVectorArray& records, int kind, float width, float height)
{
    const auto symbol = Symbol(kind, width / 2, height / 2);
    TVectorArray out;
    for (size_t i = 0; i < records.size(); i++) {
        if (!DotBeginsAt(records, i)) {
            out.push_back(records[i]);
            continue;
        }
        for (const auto& r : symbol) out.push_back({r.kind, records[i].x + r.x, records[i].y + r.y, 0});
        i++;
    }
    return out;
}
