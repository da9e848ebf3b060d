#include "reliefmachining/strategies/relief_depth_passes.h"

#include <algorithm>
#include <cmath>

#include "paths/contours.h"
#include "paths/end_feed.h"
#include "store/plane_geometry.h"
#include "ui/progress.h"
#include "ui/widgets/fields.h"

namespace {

constexpr int MostPasses = 100;
constexpr float BandOverlap = 0.01f;          // a pass goes so much deeper than the next one begins
constexpr float FlattestRamp = 5, SteepestRamp = 88;
constexpr float ShortestRamp = 0.05f, HarmlessPlunge = 0.05f;

struct TBand {
    float top = 0, bottom = 0;
    float rampLength = 0;
    double rampSlope = 0;
    TToolRecord tool = {};
};

TVectorRecord AtDepth(const TVectorRecord& from, const TVectorRecord& to, float depth)
{
    const double share = (double(depth) - from.z) / (double(to.z) - from.z);
    return {KindLine, float(from.x + share * (double(to.x) - from.x)), float(from.y + share * (double(to.y) - from.y)), depth};
}

// The cut goes straight on through its last point, which then adds nothing.
bool GoesStraightOn(const TVectorArray& cut, const TVectorRecord& next)
{
    constexpr double offLine = 2e-5;
    if (cut.size() < 2) return false;
    const auto &a = cut[cut.size() - 2], &b = cut.back();
    if (a.z != b.z || b.z != next.z) return false;
    const double x1 = double(b.x) - a.x, y1 = double(b.y) - a.y, x2 = double(next.x) - b.x, y2 = double(next.y) - b.y;
    return x1 * x2 + y1 * y2 > 0 && std::abs(x1 * y2 - x2 * y1) <= offLine * std::min(std::hypot(x1, y1), std::hypot(x2, y2));
}

void Extend(TVectorArray& cut, const TVectorRecord& point)
{
    if (!cut.empty() && cut.back().x == point.x && cut.back().y == point.y && cut.back().z == point.z) return;
    if (GoesStraightOn(cut, point)) cut.pop_back();
    cut.push_back(point);
}

// A cut that begins on a gentle slope is a ramp by itself.
bool NeedsRamp(const TRun& run, const TBand& band)
{
    for (size_t i = 0; i <= run.points.size() / 2; i++)
        if (run.points[i].z - band.top > run.lengths[i] * band.rampSlope + HarmlessPlunge) return true;
    return false;
}

// The tool comes down to the band's top, sinks on its way forth and back, and cuts on from where it began.
void AppendCut(TVectorArray& output, TVectorArray& cut, const TBand& band)
{
    if (cut.size() > 1) {
        TVectorArray ramp{{KindContour, cut[0].x, cut[0].y, 0}};
        const auto run = ThereAndBack(cut, band.rampLength / 2);
        if (const double whole = run.lengths.back(); band.rampLength > ShortestRamp && whole > 0 && NeedsRamp(run, band))
            for (size_t i = 0; i + 1 < run.points.size(); i++) {
                const auto& point = run.points[i];
                ramp.push_back({KindLine, point.x, point.y, std::lerp(band.top, point.z, float(run.lengths[i] / whole))});
            }
        ramp.push_back(cut[0]);
        SlowRamps(ramp, band.tool);
        Append(output, ramp);
        output.insert(output.end(), cut.begin() + 1, cut.end());
    }
    cut.clear();
}

// Lines are divided where they pass the band's limits: a slope is then followed all the way, however long its line is.
void AppendBand(TVectorArray& output, const TVectorArray& draped, const TBand& band, float fullDepth)
{
    TVectorArray cut;
    TVectorRecord last;
    for (auto point : draped) {
        if (point.kind == KindContour) {
            AppendCut(output, cut, band);
            last = {};
        }
        if (point.kind != KindLine && point.kind != KindPoint) continue;
        if (point.kind == KindPoint) point = {KindLine, point.x, point.y, fullDepth};
        if (last.kind != KindEmpty) {
            if (last.z < band.top && point.z >= band.top) Extend(cut, AtDepth(last, point, band.top));
            if ((last.z > band.bottom) != (point.z > band.bottom)) Extend(cut, AtDepth(last, point, band.bottom));
            if (last.z >= band.top && point.z < band.top) {
                Extend(cut, AtDepth(last, point, band.top));
                AppendCut(output, cut, band);
            }
        }
        if (point.z >= band.top) Extend(cut, {KindLine, point.x, point.y, std::min(+point.z, band.bottom)});
        last = point;
    }
    AppendCut(output, cut, band);
}

float SkippedAtTop(const TReliefPasses& passes)
{
    constexpr float least = 0.0002f, noTolerance = 0.00005f;
    if (!passes.skipsTop) return 0;
    return passes.tolerance < noTolerance ? least : passes.tolerance + least;
}

}  // namespace

std::optional<TVectorArray> CutDepthPassesOnRelief(const TVectorArray& draped, const TReliefPasses& passes)
{
    const int count = std::clamp(passes.count, 1, MostPasses);
    const float top = std::min(passes.top, 0.0f), height = (passes.bottom - top) / float(count);
    const double slope = std::tan(std::clamp(passes.rampAngle, FlattestRamp, SteepestRamp) * Degree);
    const float rampLength = passes.rampAngle > SteepestRamp ? 0 : float(height / slope);
    TVectorArray output;
    ProgressStartIfOn(count);
    for (int pass = 0; pass < count; pass++) {
        const float begin = pass == 0 ? top + SkippedAtTop(passes) : top + float(pass) * height;
        AppendBand(output, draped, {begin, top + float(pass + 1) * height + BandOverlap, rampLength, slope, passes.tool}, passes.bottom);
        ProgressUpdate(pass + 1);
        if (EscPressed()) return std::nullopt;
    }
    return output;
}

TVectorArray JoinAlternateStrokes(const TVectorArray& strokes)
{
    TVectorArray meander;
    bool backwards = false;
    for (auto& stroke : SplitContours(strokes)) {
        if (backwards) std::ranges::reverse(stroke);
        for (const auto& point : stroke) meander.push_back({meander.empty() ? KindContour : KindPoint, point.x, point.y});
        backwards = !backwards;
    }
    return meander;
}
