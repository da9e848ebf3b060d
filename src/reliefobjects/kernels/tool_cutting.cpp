#include "reliefobjects/kernels/tool_cutting.h"

#include "store/plane_geometry.h"

TProfileTable BuildToolProfile(const TToolShape& tool, float deepest)
{
    TProfileTable profile;
    if (!(tool.SnR > 0) || !(tool.FrS > 0 || tool.FrK > 0 || tool.FWi > 0)) return profile;
    profile.length = float(ToolKernelRadius(tool, std::max(deepest, 0.001f)));
    profile.step = profile.length / (ProfileSamples - 1);
    for (size_t i = 0; i < profile.samples.size(); i++)
        profile.samples[i] = -float(ToolProfileHeight(tool, std::min(float(i) * profile.step, profile.length)).value_or(deepest));
    profile.endHeight = profile.samples.back();
    return profile;
}

static void AddMove(TBandStrokes& strokes, const TVectorRecord& from, const TVectorRecord& to, float step)
{
    constexpr int mostSteps = 100'000;
    if (from.z <= 0 && to.z <= 0) return;     // above the work
    const float length = PointDistance(from, to);
    if (length > 0) strokes.push_back({from, to});
    const int steps = from.z == to.z ? 1 : NearestWithin(std::floor(length / step), 0, mostSteps) + 1;
    for (int i = 1; i <= steps; i++) {
        const float t = float(i) / float(steps);
        const TVectorRecord at{KindLine, std::lerp(from.x, to.x, t), std::lerp(from.y, to.y, t), std::lerp(from.z, to.z, t)};
        strokes.push_back({at, at});
    }
}

TBandStrokes StrokesOfToolPath(std::span<const TVectorRecord> path, float step)
{
    TBandStrokes strokes;
    TVectorRecord tool;
    for (const auto& r : path) {
        const bool cuts = r.kind == KindPoint || r.kind == KindLine;
        if (cuts && tool.kind == KindContour && tool.z > 0) strokes.push_back({tool, tool});
        if (cuts && tool.kind != KindEmpty) AddMove(strokes, tool, r, step);
        if (cuts || r.kind == KindContour || r.kind == KindArc || r.kind == KindPenUp) tool = r;
    }
    return strokes;
}

void CutToolAlongPath(TReliefGrid& grid, const TProfileTable& toolProfile, std::span<const TVectorRecord> path, float step)
{
    SweepStrokesQuietly(grid, ToolSweep(toolProfile), StrokesOfToolPath(path, step));
}
