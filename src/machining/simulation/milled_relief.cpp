#include "machining/simulation/milled_relief.h"

#include "relief/scaling_and_cropping.h"
#include "relief/work_files.h"
#include "reliefobjects/kernels/paths_and_facets.h"
#include "reliefobjects/kernels/tool_cutting.h"
#include "store/extents.h"

TMilledRelief::TMilledRelief(const TExtents3D& box, int resolution, int samples) : deepest(box.max.z)
{
    constexpr float cellsOfSample[] = {2, 3, 4, 5, 7, 10};
    auto header = ReliefHeaderOverBox(box, PixelsOfResolution(resolution));
    sampleStep = header.SpacingX * cellsOfSample[std::clamp(samples, 0, 5)];
    depths = AllocReliefGrid(header);
    SetRawRange(header, -std::max(int(header.RawMax), 1), 0);
    if (!depths.empty()) heights = AllocReliefGrid(header, 0);
}

bool TMilledRelief::takeTool(const TToolShape& tool)
{
    const auto next = BuildToolProfile(tool, deepest);
    if (next.length > 0) profile = next;
    return next.length > 0;
}

TExtentsRecord TMilledRelief::cut(std::span<const TVectorRecord> path)
{
    CutToolAlongPath(depths, profile, path, sampleStep);

    TExtents3D reached;
    for (const auto& r : path) WidenExtentsXY(reached, r);
    const float margin = profile.length + 2 * heights.header.SpacingX;
    const TExtentsRecord box{{KindBoxMin, reached.min.x - margin, reached.min.y - margin}, {KindBoxMax, reached.max.x + margin, reached.max.y + margin}};
    const auto cells = CellsOfBox(heights.header, box);
    for (int row = cells.firstRow; row <= cells.lastRow; row++)
        for (int column = cells.firstColumn; column <= cells.lastColumn; column++) heights.at(row, column) = int16_t(-std::max<int>(depths.at(row, column), 0));
    return box;
}
