#include "paths/holes.h"

#include <algorithm>
#include <cmath>

#include "paths/cut_out_settings.h"
#include "paths/end_feed.h"
#include "paths/ramps_and_tabs.h"
#include "paths/spirals.h"
#include "services/error_reporter.h"
#include "services/logged_files.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/plane_geometry.h"
#include "ui/widgets/status_message.h"

namespace {

constexpr int MessageToolTooWide = 1425, MessageSinkIsDeep = 5204;
constexpr float Drilled = 0.01f, SmallestInfeed = 0.1f, Rounding = 0.0005f;

bool ToolFits(float wayRadius)
{
    if (wayRadius < -Rounding) ErrorBox(MessageToolTooWide);
    return wayRadius >= -Rounding;
}

float InfeedOf(const TToolRecord& tool) { return tool.STi < SmallestInfeed ? +tool.FEt : +tool.STi; }
float RampFromVertical() { return GetParam(CutOutBlock).RampFromVertical; }

TVectorArray Circle(float x, float y, float radius)
{
    constexpr int lines = 72;
    TVectorArray circle;
    for (int i = 0; i <= lines; i++) {
        const double angle = 2 * Pi * (i % lines) / lines;
        circle.push_back({uint8_t(i == 0 ? KindContour : KindPoint), float(x + radius * std::cos(angle)), float(y + radius * std::sin(angle)), 0});
    }
    return circle;
}

// --- countersinks ---------------------------------------------------------------------------------

struct TSinkWay {                              // radii on which the tool's centre runs
    float x, y;
    float inner, outer, toolRadius;
};

void AppendCounterbore(TVectorArray& path, const TSinkWay& way, float depth, float infeed)
{
    for (float reached = 0; depth - 0.0001f > reached && ErrorCode != ErrorPathTooLong;) {
        const bool first = reached == 0;
        const float step = infeed < SmallestInfeed ? depth - reached : std::min(infeed, depth - reached);
        reached += step;
        AppendCircleClearing(path, {
            .mode = first ? TCircleClearing::FromCentre : TCircleClearing::Continued, .threeDimensional = true,
            .centreX = way.x, .centreY = way.y, .startRadius = way.inner, .endRadius = way.outer, .radialStep = way.toolRadius,
            .startDepth = reached, .endDepth = reached, .rampFromVertical = RampFromVertical(), .rampWidth = step / 2,
        });
    }
}

// Rounds of 0.2 mm along the cone's face, from its edge down. Returns how deep the cone is.
float AppendCone(TVectorArray& path, const TSinkWay& way, float fromDepth, float halfAngle)
{
    constexpr float flattest = 89.9f, steepest = 0.1f, pitch = 0.2f;
    if (halfAngle <= steepest || halfAngle >= flattest || way.outer <= way.inner) return 0;
    const float angle = Radians(halfAngle), across = std::sin(angle), down = std::cos(angle);
    const float depth = (way.outer - way.inner) / std::tan(angle);
    AppendSpiral(path, {
        .circles = 'J', .centreX = way.x, .centreY = way.y, .startRadius = way.outer - pitch / 2 * across, .endRadius = way.inner,
        .radialPitch = pitch * across, .depthPitch = pitch * down, .startDepth = fromDepth + pitch / 2 * down, .finalDepth = fromDepth + depth,
    });
    return depth;
}

}  // namespace

bool AppendHole(TVectorArray& path, float x, float y, const TToolRecord& tool, const THolePasses& hole)
{
    const bool finished = hole.radius > hole.roughingRadius + Rounding;
    if (hole.roughingRadius > Drilled) {
        return AppendDepthPasses(path, Circle(x, y, hole.roughingRadius), finished ? Circle(x, y, hole.radius) : TVectorArray{}, {
            .startDepth = hole.drilling.startDepth, .finalDepth = hole.roughingDepth, .finishingDepth = hole.depth,
            .infeed = hole.drilling.peckDepth, .rampFromVertical = hole.rampFromVertical,
        });
    }
    auto cycle = hole.drilling;
    cycle.finalDepth = hole.roughingDepth;
    AppendDrillHole(path, x, y, tool, cycle);
    if (!finished) return true;
    path.push_back({KindLine, x, y, hole.depth});            // cycles may end above the hole
    for (const auto& r : Circle(x, y, hole.radius)) path.push_back({KindLine, r.x, r.y, hole.depth});
    return true;
}

bool AppendHoleAtPoint(TVectorArray& path, const TVectorRecord& point, const TToolRecord& tool, float radius, float toolRadius)
{
    const float way = radius - toolRadius, share = tool.Sof / 100;
    if (!ToolFits(way)) return false;
    TDrillCycle cycle{.finalDepth = tool.FEt, .peckDepth = InfeedOf(tool), .retract = tool.BrZ};
    if (way < Drilled) return AppendDrillHole(path, point.x, point.y, tool, cycle), true;
    return AppendHole(path, point.x, point.y, tool, {
        .roughingRadius = std::max(way - toolRadius * share, 0.0f), .radius = way, .roughingDepth = tool.FEt * (1 - share), .depth = tool.FEt,
        .rampFromVertical = RampFromVertical(), .drilling = cycle,
    });
}

bool AppendSpiralDrillAtPoint(TVectorArray& path, const TVectorRecord& point, const TToolRecord& tool, float radius, float pitch, float toolRadius)
{
    const float way = radius - toolRadius;
    if (!ToolFits(way)) return false;
    const bool turns = AppendSpiral(path, {
        .circles = 'J', .centreX = point.x, .centreY = point.y, .startRadius = way, .endRadius = way,
        .angleStep = -0.0872665f, .depthPitch = pitch, .finalDepth = tool.FEt,
    });
    if (turns) path.push_back({KindLine, point.x, point.y, tool.FEt});
    else AppendDrillHole(path, point.x, point.y, tool, {.finalDepth = tool.FEt, .peckDepth = InfeedOf(tool), .retract = tool.BrZ});
    return true;
}

bool AppendCountersinkAtPoint(TVectorArray& path, const TVectorRecord& point, const TToolRecord& tool, const TCountersink& sink, float toolRadius)
{
    const TSinkWay way{point.x, point.y, sink.radius - toolRadius, sink.outerRadius - toolRadius, toolRadius};
    if (!ToolFits(way.inner)) return false;
    const size_t before = path.size();
    AppendCounterbore(path, way, sink.boreDepth, InfeedOf(tool));
    if (path.size() == before) path.push_back({KindContour, point.x, point.y, 0});
    const float depth = sink.boreDepth + AppendCone(path, way, sink.boreDepth, sink.halfAngle);
    if (ErrorCode == ErrorPathTooLong) return false;
    if (depth > tool.FEt + Rounding) ShowStatusMessage(GetProgramText(MessageSinkIsDeep) + ' ' + RealToText(0, 3, depth) + " mm");     // the table may be near
    if (depth >= tool.FEt) return true;
    return AppendHole(path, point.x, point.y, tool, {
        .roughingRadius = std::max(way.inner - toolRadius * tool.Sof / 100, 0.0f), .radius = std::max(way.inner, 0.0f),
        .roughingDepth = tool.FEt, .depth = tool.FEt, .rampFromVertical = RampFromVertical(),
        .drilling = {.startDepth = depth, .peckDepth = InfeedOf(tool), .retract = tool.BrZ, .firstPlungePercent = sink.firstPlungePercent},
    });
}
