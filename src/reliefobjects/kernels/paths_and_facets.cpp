#include "reliefobjects/kernels/paths_and_facets.h"

#include "relief/combining.h"
#include "relief/relief_drawing.h"
#include "relief/work_files.h"
#include "reliefobjects/kernels/tool_cutting.h"
#include "services/file_handles.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/extents.h"
#include "store/file_contents.h"
#include "store/plane_geometry.h"
#include "store/tool_table.h"
#include "ui/work_area.h"
#include "ui/world_view.h"

namespace {


bool IsUsable(const TToolRecord& tool) { return tool.FEt >= 0 && (tool.FrS > 0 || tool.FrK > 0) && tool.WSt != 0; }

// Gathers the paths of one tool shape with their true depths, and cuts them when another one comes.
class TPathCutter {
public:
    TPathCutter(TReliefGrid& target, const TToolRecord& first, bool movesCut, float zShift)
        : grid(target), tool(first), shape(ShapeOfTool(first)), hasTool(IsUsable(first)), cutMoves(movesCut), shift(zShift) {}
    bool take(const TVectorRecord& r);
    bool cut();

private:
    bool lineTo(const TVectorRecord& r, float depth);
    bool changeTool();

    TReliefGrid& grid;
    TToolRecord tool;
    TToolShape shape;
    bool hasTool, cutMoves;
    float shift;
    TVectorArray path;
    TVectorRecord start;                      // that no line has followed yet
};

bool TPathCutter::take(const TVectorRecord& r)
{
    const bool move = r.kind == KindPenUp || r.kind == KindArc;
    if (r.kind == KindContour || StartsGroupShape(r)) start = {KindContour, r.x, r.y, 0};
    else if (move && (!cutMoves || !hasTool || path.empty())) start = {KindContour, r.x, r.y, r.z + shift};
    else if (move || r.kind == KindLine) return lineTo(r, r.z + shift);
    else if (r.kind == KindPoint) return lineTo(r, tool.FEt + shift);
    else if (r.kind == KindPathEnd) hasTool = false;
    else ApplyPathHeaderRecord(r, tool);
    return r.kind != KindToolNumber || changeTool();
}

bool TPathCutter::lineTo(const TVectorRecord& r, float depth)
{
    if (!hasTool) {
        ErrorBox(MessageToolIncomplete);
        return false;
    }
    if (start.kind == KindContour) path.push_back({KindContour, start.x, start.y, r.kind == KindPoint ? depth : start.z});
    start = {};
    path.push_back({KindLine, r.x, r.y, depth});
    return true;
}

bool TPathCutter::changeTool()
{
    const bool sameShape = tool.FrS == shape.FrS && tool.FWi == shape.FWi && tool.FrK == shape.FrK && tool.SnR == shape.SnR;
    if (!sameShape && !cut()) return false;
    if (!path.empty()) start = {KindContour, path.back().x, path.back().y, 0};
    shape = ShapeOfTool(tool);
    hasTool = tool.SnR > 0 && (tool.FrS > 0 || tool.FrK > 0 || tool.FWi > 0);
    return true;
}

bool TPathCutter::cut()
{
    constexpr float cellsOfStep = 4;
    const auto profile = BuildToolProfile(shape, VectorArrayExtents3D(path).max.z);
    const auto strokes = StrokesOfToolPath(path, cellsOfStep * grid.header.SpacingX);
    path.clear();
    return strokes.empty() || SweepStrokes(grid, ToolSweep(profile), strokes);
}

// Paths that work above zero move the surface up there. A mere lift between two cuts doesn't: all grooves would be too wide.
float ShiftOf(const TVectorArray& paths)
{
    float highest = 0;
    for (size_t i = 1; i < paths.size(); i++) {
        const auto &from = paths[i - 1], &to = paths[i];
        const bool works = from.kind == KindLine && to.kind == KindLine && !SamePoint(from, to);
        if (works && from.z < 0 && to.z < 0) highest = std::max({highest, -from.z, -to.z});
    }
    return highest;
}

TReliefGrid MachinedSurface(const TVectorArray& paths, const TToolRecord& tool, const TExtents3D& box, float pixelsOfCell, float shift)
{
    ErrorCode = 0;
    const auto header = ReliefHeaderOverBox(box, pixelsOfCell);
    auto depths = AllocReliefGrid(header), surface = AllocReliefGrid(header, 0);
    if (depths.empty() || surface.empty() || !CutPathsIntoGrid(depths, paths, tool, true, shift)) return {};
    CombineGrids(surface, depths, CombineSubtract);
    UpdateGridRange(surface);
    return surface;
}

TExtents3D PlateBox()
{
    return {{KindBoxMin, PlateExtents.min.x, PlateExtents.min.y, 0}, {KindBoxMax, PlateExtents.max.x, PlateExtents.max.y, 0}};
}

}  // namespace

float PixelsOfResolution(int resolution)
{
    constexpr float pixels[] = {0.25f, 0.5f, 1, 2, 3, 4};
    return size_t(resolution) < std::size(pixels) ? pixels[resolution] : 1;
}

bool CutPathsIntoGrid(TReliefGrid& grid, std::span<const TVectorRecord> paths, const TToolRecord& tool, bool cutMoves, float zShift)
{
    TPathCutter cutter(grid, tool, cutMoves, zShift);
    return std::ranges::all_of(paths, [&](const TVectorRecord& r) { return cutter.take(r); }) && cutter.cut();
}

bool ComputeReliefFromVectors(std::string_view file, const TPathRelief& how)
{
    constexpr float smallestSide = 0.1f;
    if (RecordCount(file) < 2) return false;
    const auto paths = ReadVectorFile(file);
    const auto tool = ReadToolRecord(CurrentLayer);
    auto box = VectorArrayExtents3D(paths);
    box.max.z = std::max(+box.max.z, +tool.FEt);
    if (how.onPlate) box = UnionExtents3D(box, PlateBox());
    if (!(box.max.x - box.min.x >= smallestSide && box.max.y - box.min.y >= smallestSide)) return false;

    const auto surface = MachinedSurface(paths, tool, box, PixelsOfResolution(how.resolution), ShiftOf(paths));
    if (surface.empty()) return false;
    MakeReliefUndo();
    if (!SaveReliefGrid(surface, ReliefFileName, true)) {
        RevertReliefFromUndo();
        return false;
    }
    ZoomToExtents(FlatExtents(box));
    if (how.draw) DrawReliefRaster();
    return true;
}
