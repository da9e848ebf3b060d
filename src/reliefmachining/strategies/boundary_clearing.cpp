#include "reliefmachining/strategies/boundary_clearing.h"

#include <algorithm>
#include <cmath>

#include "paths/hatch_fill.h"
#include "paths/offset_clearing.h"
#include "paths/offset_curves.h"
#include "paths/offset_engine.h"
#include "paths/path_sorting.h"
#include "store/plane_geometry.h"

namespace {

bool Append(TVectorArray& paths, const std::optional<TVectorArray>& more)
{
    if (more) Append(paths, *more);
    return more.has_value();
}

std::optional<TVectorArray> HatchAcross(const TVectorArray& contours, float step, float degrees, bool linked)
{
    return HatchLinesOf(contours, {.Spacing = step, .Clearance = step / 2, .Angle = Radians(std::fmod(degrees, 360.0f)),
                                   .LinkPaths = linked, .LineMode = 1});
}

std::optional<TVectorArray> BorderRings(const TVectorArray& contours, float step, const TCorrectionParams& correction)
{
    constexpr int count = 3;
    const float rounding = Radians(std::clamp(+correction.RoundingAngle, 10.0f, 30.0f));
    const TOffsetSettings settings{.side = correction.Side, .limit = OffsetToleranceOfDistance(count * step), .roundingAngle = rounding, .closes = true};
    const auto offsets = PrepareOffsets(WithInsideBeside(contours, correction.Side), settings);
    if (!offsets) return std::nullopt;
    TVectorArray rings;
    for (int ring = 1; ring <= count; ring++)
        Append(rings, RecordsOfCurves(OffsetCurves(offsets->cells, double(ring) * step).closed, settings.side));
    return rings;
}

}  // namespace

std::optional<TVectorArray> ContourHatchOrOffsetPaths(const TPlanePattern& pattern, int parts, const TVectorArray& contours,
                                                      const TCorrectionParams& correction)
{
    TVectorArray paths;
    const bool meanders = parts & HatchedMeanders, throughout = parts & RingsThroughout;
    if ((meanders || parts & HatchedLines) && !Append(paths, HatchAcross(contours, pattern.step, pattern.hatchAngle, meanders))) return std::nullopt;
    if (parts & Crosswise && !Append(paths, HatchAcross(contours, pattern.step, pattern.hatchAngle + 90, meanders))) return std::nullopt;
    if (parts & ContoursThemselves) Append(paths, contours);
    if (!throughout && !(parts & RingsAtBorder)) return paths;

    const auto rings = throughout ? OffsetRingsInside(contours, pattern.step, pattern.fillsMiddle, correction)
                                  : BorderRings(contours, pattern.step, correction);
    const TPathSorting order{.tolerance = pattern.step, .ignoreDistance = true, .fromFirst = throughout && pattern.inwards};
    if (!rings) return std::nullopt;
    Append(paths, SortedPaths(*rings, contours, order));
    return paths;
}

std::optional<TVectorArray> BoxHatchPaths(const TPlanePattern& pattern, const TPatternBox& box, int parts)
{
    return ContourHatchOrOffsetPaths(pattern, parts, ContourOfBox(box), {});
}
