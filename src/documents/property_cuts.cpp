#include "documents/property_cuts.h"

#include <algorithm>
#include <cmath>

#include "documents/known_contours.h"
#include "paths/contours.h"
#include "paths/hole_properties.h"
#include "paths/holes.h"
#include "store/elements.h"
#include "store/extents.h"
#include "store/file_contents.h"
#include "store/object_properties.h"
#include "store/plane_geometry.h"
#include "tools/tool_choice.h"
#include "vectorops/contour_sorting.h"
#include "vectorops/layout_files.h"

constexpr int DrillIsNarrower = 7780;

static bool IsCut(const TVectorRecord& start) { return start.kind == KindContour && start.z < 0 && start.z != float(MarkAsPath); }

static std::vector<TVectorArray> ShapesOf(TVectorArray drawn)        // also of groups
{
    PenUpPointsToStarts(drawn);
    return SplitContours(drawn);
}

bool HasPropertyCuts(const TVectorArray& drawn) { return std::ranges::any_of(drawn, IsCut); }

float RoomOfPropertyCuts(const TVectorArray& drawn)
{
    const auto objects = ReadAllObjectProperties();
    float room = AnyRoom;
    for (const auto& contour : ShapesOf(drawn)) {
        if (!IsCut(contour.front()) || contour.front().z == float(MarkOutside)) continue;
        const auto [kind, values] = HoleOperationOfElement(contour.front().z, objects);
        const auto box = VectorArrayExtents(contour);
        const bool isHole = kind == ObjectDrilling || kind == ObjectSpiralDrilling;
        if (kind != ObjectCountersink) room = std::min(room, isHole ? 2 * values[0] : std::min(WidthOf(box), HeightOf(box)));
    }
    return room;
}

static bool IsNarrower(float drillRadius, float radius)
{
    constexpr float little = 0.25f;
    return radius > drillRadius + little;
}

int FaultOfToolForHoles(TToolRecord tool, const TVectorArray& drawn)
{
    constexpr int holeIsSmaller = 1425;
    if (!HoldsOnlyPoints(drawn) || !HasPropertyCuts(drawn)) return 0;
    const float radius = RoomOfPropertyCuts(drawn) / 2, ofTool = CuttingWidthAtDepth(tool);
    if (!GoesIntoHole(tool, radius, ofTool)) return holeIsSmaller;
    return UseOf(tool) == ToolForDrilling && IsNarrower(ofTool, radius) ? DrillIsNarrower : 0;
}

int FaultOfHoles(TToolRecord tool, const TVectorArray& drawn, const TVectorArray& job)
{
    constexpr int nothingDrills = 8040, narrowBelow = 8041;
    constexpr float near = 0.1f;
    const bool isDrill = UseOf(tool) == ToolForDrilling;
    if (!isDrill && tool.FWi == 0 && tool.FrK == 0) return 0;
    const float radius = CuttingWidthAtDepth(tool);
    const auto objects = ReadAllObjectProperties();
    const auto all = ShapesOf(job);
    const auto hasHole = [&](const TVectorRecord& sink, float sinkRadius) {            // beside itself
        return std::ranges::count_if(all, [&](const TVectorArray& other) {
            const auto [low, high] = VectorArrayExtents(other);
            return high.x - low.x < 2 * sinkRadius && std::abs(low.x + high.x - 2 * sink.x) + std::abs(low.y + high.y - 2 * sink.y) < near;
        }) > 1;
    };
    for (const auto& contour : ShapesOf(drawn)) {
        if (!IsCut(contour.front())) continue;
        const auto [kind, values] = HoleOperationOfElement(contour.front().z, objects);
        const bool isBore = kind == ObjectDrilling || kind == ObjectSpiralDrilling;
        if (isBore && (!isDrill || IsNarrower(radius, values[0]))) return isDrill ? DrillIsNarrower : narrowBelow;
        if (kind == ObjectCountersink && tool.FWi > 0 && !hasHole(contour.front(), values[1])) return nothingDrills;
    }
    return 0;
}

TVectorArray WithPartsLast(const TVectorArray& drawn)
{
    const auto isPlain = [](const TVectorRecord& r) { return r.kind == KindContour || r.kind == KindPoint || r.kind == KindLine; };
    return HasPropertyCuts(drawn) && std::ranges::all_of(drawn, isPlain) ? WithInnerFirst(JoinContours(ShapesOf(drawn))) : drawn;
}

TKnownContours PartsIn(const TVectorArray& drawn)
{
    auto contours = ShapesOf(drawn);
    std::erase_if(contours, [](const TVectorArray& contour) { return contour.front().z != float(MarkOutside) || !RoundOf(contour); });
    return ContoursIn(JoinContours(contours));
}

TKnownContours PocketsIn(const TVectorArray& drawn)
{
    if (!HasPropertyCuts(drawn)) return {};
    const auto objects = ReadAllObjectProperties();
    auto pockets = ShapesOf(drawn);
    std::erase_if(pockets, [&](const TVectorArray& contour) { return HoleOperationOfElement(contour.front().z, objects).Kind != ObjectPocket; });
    return ContoursIn(JoinContours(pockets));
}

TKnownContours SingleLinesIn(const TVectorArray& drawn)
{
    auto lines = ShapesOf(drawn);
    std::erase_if(lines, [](const TVectorArray& line) { return line.front().z != 0 || SamePoint(line.front(), line.back()); });
    return ContoursIn(JoinContours(lines));
}
