// Finds a workpiece's zero point from touches of its edges: by the probe of a LANG MCG, or driven by hand on any machine.
// Only a real touch counts.
#pragma once
#include <array>
#include <optional>

#include "machines/machine_record.h"

enum TEdgeCycle { CycleRectangle, CycleRectangleSpecial, CycleCircle, CycleBore };
using TEdgeTouches = std::array<std::optional<TMachinePoint>, 4>;     // towards +X, +Y, -X, -Y, or the points of a circle

struct TEdgeResult {
    std::optional<float> x, y, radius;
};
TEdgeResult EdgeResultOf(const TMachineRecord& machine, TEdgeCycle cycle, const TEdgeTouches& touches);
TEdgeResult RunEdgeProbing(TMachineRecord& machine, TEdgeCycle cycle);            // empty after a cancel; the caller stores the record

int TouchCount(TEdgeCycle cycle);
TMachinePoint& ProbeStart(TMachineRecord& machine, TEdgeCycle cycle, int touch);
bool ProbesAutomatically(const TMachineRecord& machine);
// From above the start and back there. The angle counts as the axes run on the screen.
bool ProbeEdges(TMachineRecord& machine, TEdgeCycle cycle, int touch, TEdgeTouches& touches);     // a bore: all three
std::optional<float> ProbeDownwards(TMachineRecord& machine, TMachinePoint start);
