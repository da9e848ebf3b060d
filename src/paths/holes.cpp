#include "paths/holes.h"

#include <algorithm>
#include <cmath>

#include "paths/cut_out_settings.h"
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

constexpr int MessageToolTooWide = 1425, MessageConeAlone = 7100;
constexpr float Drilled = 0.01f, SmallestInfeed = 0.1f, Rounding = 0.0005f;

bool IsTooWide(float wayRadius)
{
    constexpr float corners = 0.002f;         // between them a drawn circle is narrower
    return wayRadius < -corners;
}

// Shows which one of many holes is refused.
bool Refuse(int message, const TVectorRecord& at)
{
    ErrorBoxText(GetProgramText(message) + "\r\nX " + RealToText(0, 3, at.x) + ", Y " + RealToText(0, 3, at.y));
    return false;
}

float TipRadius(const TToolRecord& tool) { return tool.FrS + tool.FrK; }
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

bool HasCone(const TCountersink& sink)
{
    constexpr float flattest = 89.9f, steepest = 0.1f;
    return sink.halfAngle > steepest && sink.halfAngle < flattest && sink.outerRadius > sink.radius;
}

// Rounds of 0.2 mm along the cone's face, from its edge down. Returns how deep the cone is.
float AppendCone(TVectorArray& path, const TSinkWay& way, float fromDepth, float halfAngle)
{
    constexpr float pitch = 0.2f;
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

bool MayDrillTooWide() { return AskGoOn({MessageToolTooWide}); }

bool AppendHoleAtPoint(TVectorArray& path, const TVectorRecord& point, const TToolRecord& tool, float radius, float toolRadius)
{
    const float way = radius - toolRadius, share = tool.Sof / 100;
    if (IsTooWide(way)) return Refuse(MessageToolTooWide, point);
    TDrillCycle cycle{.finalDepth = tool.FEt, .peckDepth = InfeedOf(tool), .retract = tool.BrZ};
    if (way < Drilled) return AppendDrillHole(path, point.x, point.y, tool, cycle), true;
    return AppendHole(path, point.x, point.y, tool, {
        .roughingRadius = std::max(way - toolRadius * share, 0.0f), .radius = way, .roughingDepth = tool.FEt * (1 - share), .depth = tool.FEt,
        .rampFromVertical = RampFromVertical(), .drilling = cycle,
    });
}

int HelicesInHole(float wayRadius, float toolRadius)
{
    return toolRadius > 0 ? std::max(int(std::ceil(wayRadius / toolRadius - Rounding)), 1) : 1;
}

bool AppendSpiralDrillAtPoint(TVectorArray& path, const TVectorRecord& point, const TToolRecord& tool, float radius, float pitch, float toolRadius)
{
    if (IsTooWide(radius - toolRadius)) return Refuse(MessageToolTooWide, point);
    const float way = std::max(radius - toolRadius, 0.0f);
    const int helices = HelicesInHole(way, toolRadius);
    for (int i = 1; i <= helices; i++) {
        const float around = way * float(i) / float(helices);
        const bool turns = AppendSpiral(path, {
            .circles = 'J', .centreX = point.x, .centreY = point.y, .startRadius = around, .endRadius = around,
            .angleStep = -0.0872665f, .depthPitch = pitch, .finalDepth = tool.FEt,
        });
        if (turns) path.push_back({KindLine, point.x, point.y, tool.FEt});
        else AppendDrillHole(path, point.x, point.y, tool, {.finalDepth = tool.FEt, .peckDepth = InfeedOf(tool), .retract = tool.BrZ});
    }
    return true;
}

int ObstacleToSink(const TToolRecord& tool, const TCountersink& sink)
{
    constexpr int flatterThanSink = 3220;
    if (IsTooWide(sink.radius - TipRadius(tool))) return MessageToolTooWide;
    if (tool.FWi > sink.halfAngle) return flatterThanSink;
    return tool.FWi > 0 && !HasCone(sink) ? MessageConeAlone : 0;
}

bool AppendCountersinkAtPoint(TVectorArray& path, const TVectorRecord& point, const TToolRecord& tool, const TCountersink& sink)
{
    constexpr int sinkIsDeep = 5204, holeIsMissing = 7101;
    if (const int obstacle = ObstacleToSink(tool, sink)) return Refuse(obstacle, point);
    const float tip = TipRadius(tool);
    const bool coneAlone = tool.FWi > 0;
    const TSinkWay way{point.x, point.y, std::max(sink.radius - tip, 0.0f), sink.outerRadius - tip, tip};
    const size_t before = path.size();
    if (!coneAlone) AppendCounterbore(path, way, sink.boreDepth, InfeedOf(tool));
    float bored = path.size() > before ? sink.boreDepth : 0;               // one as wide as the hole is part of that
    if (bored == 0) path.push_back({KindContour, point.x, point.y, 0});
    const float infeed = InfeedOf(tool) < SmallestInfeed ? sink.boreDepth : InfeedOf(tool);
    while (coneAlone && bored < sink.boreDepth && ErrorCode != ErrorPathTooLong) {           // cone below cone, as its tip is too fine to clear the cylinder
        AppendCone(path, way, bored, sink.halfAngle);
        path.push_back({KindContour, point.x + way.outer, point.y, 0});
        bored = std::min(bored + infeed, sink.boreDepth);
    }
    const float depth = bored + (HasCone(sink) ? AppendCone(path, way, bored, sink.halfAngle) : 0);
    if (ErrorCode == ErrorPathTooLong) return false;
    if (depth > tool.FEt + Rounding) ShowStatusMessage(GetProgramText(sinkIsDeep) + ' ' + RealToText(0, 3, depth) + " mm");     // the table may be near
    if (coneAlone) ShowStatusMessage(GetProgramText(MessageConeAlone) + ' ' + GetProgramText(holeIsMissing));
    if (coneAlone || depth >= tool.FEt) return true;
    return AppendHole(path, point.x, point.y, tool, {
        .roughingRadius = std::max(way.inner - tip * tool.Sof / 100, 0.0f), .radius = way.inner,
        .roughingDepth = tool.FEt, .depth = tool.FEt, .rampFromVertical = RampFromVertical(),
        .drilling = {.startDepth = depth, .peckDepth = InfeedOf(tool), .retract = tool.BrZ, .firstPlungePercent = sink.firstPlungePercent},
    });
}
