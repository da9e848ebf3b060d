#include "reliefobjects/kernels/relief_placement.h"

#include "paths/path_optimisation.h"
#include "relief/gap_filling.h"
#include "relief/heights_and_boxes.h"
#include "relief/levels.h"
#include "relief/relief_settings.h"
#include "reliefobjects/kernels/cell_fill.h"
#include "services/file_handles.h"
#include "services/program_texts.h"
#include "store/extents.h"
#include "store/plane_geometry.h"
#include "ui/forms/file_dialog.h"
#include "ui/packed_relief.h"
#include "vectorops/profiles/project_profiles.h"

namespace {

constexpr int ReliefFileKind = 13;
constexpr std::string_view UnpackedFile = "RELAR2.TMR";

TReliefGrid LoadPacked(std::string_view file)
{
    auto grid = ReadHrpRelief(file, UnpackedFile) ? LoadReliefGridAsWork(UnpackedFile) : TReliefGrid();
    DeleteFileIfThere(UnpackedFile);
    return grid;
}

// Between the four cells around a place, which counts in cells. None outside, and next to an empty one.
std::optional<double> RawAt(const TReliefGrid& placed, double column, double row)
{
    constexpr double onTheEdge = 0.001;
    const int lastColumn = placed.columns() - 1, lastRow = placed.rows() - 1;
    if (!(column >= -onTheEdge && column <= lastColumn + onTheEdge && row >= -onTheEdge && row <= lastRow + onTheEdge)) return {};
    const int c = std::min(int(column), lastColumn - 1), r = std::min(int(row), lastRow - 1);
    const int16_t corners[] = {placed.at(r, c), placed.at(r, c + 1), placed.at(r + 1, c), placed.at(r + 1, c + 1)};
    if (IsEmptyCell(std::ranges::min(corners))) return {};
    const double lower = corners[0] + (column - c) * (corners[1] - corners[0]), upper = corners[2] + (column - c) * (corners[3] - corners[2]);
    return lower + (row - r) * (upper - lower);
}

}  // namespace

std::string ChooseReliefFile()
{
    const auto file = RunFileDialog(ReliefFolder(), "", ReliefFileKind, OpenExisting);
    if (file.empty()) return file;
    SetReliefFolder(file);
    return TakeIntoProject(file);
}

TReliefGrid LoadPlacedRelief(std::string_view file, int mirror)
{
    if (file.empty()) return {};
    auto placed = UpperCaseGerman(ExtractFilePart(file, 'E')) == ".HRP" ? LoadPacked(file) : LoadReliefGridAsWork(file);
    if (placed.empty() || placed.rows() < 2 || placed.columns() < 2) return {};
    UpdateGridRange(placed);
    if (mirror & PlacedInverted) MirrorGrid(placed, InvertRelief);
    if (mirror & PlacedMirroredY) MirrorGrid(placed, MirrorReliefY);
    if (mirror & PlacedMirroredX) MirrorGrid(placed, MirrorReliefX);
    placed.header.OriginX = placed.header.OriginY = placed.header.ZOffset = 0;
    return placed;
}

TReliefSize PlacedReliefSize(const TReliefGrid& placed)
{
    const auto box = ReliefHeaderBox(placed.header, false);
    return {box.max.x - box.min.x, box.max.y - box.min.y, box.max.z - box.min.z};
}

TVectorRecord PlacedPoint(const TReliefPlacement& p, TVectorRecord point)
{
    return RotatePointAround({point.kind, p.x + point.x * p.scaleX, p.y + point.y * p.scaleY, 0}, {KindPoint, p.x, p.y, 0}, p.angle);
}

TReliefPlacement CentredPlacement(const TReliefGrid& placed, TReliefPlacement placement)
{
    const auto size = PlacedReliefSize(placed);
    const auto corner = PlacedPoint(placement, {KindPoint, -size.x / 2, -size.y / 2, 0});
    placement.x = corner.x;
    placement.y = corner.y;
    return placement;
}

TVectorArray BuildPlacementOutline(const TReliefGrid& placed, const TReliefPlacement& placement)
{
    const auto size = PlacedReliefSize(placed);
    TVectorArray outline{{KindContour, 0, 0}, {KindPoint, size.x, 0}, {KindPoint, size.x, size.y}, {KindPoint, 0, size.y}, {KindPoint, 0, 0}};
    for (auto& corner : outline) corner = PlacedPoint(placement, corner);
    return outline;
}

TVectorArray BuildReliefContourPreview(TReliefGrid placed)
{
    constexpr double mostCells = 60'000;      // so that the lines keep up with the mouse
    constexpr int levels = 10;
    if (double(placed.cells.size()) > mostCells) ResampleRelief(placed, float(std::sqrt(mostCells / double(placed.cells.size()))));
    UpdateGridRange(placed);
    const int lowest = placed.header.RawMin, range = placed.header.RawMax - lowest;
    TVectorArray lines;
    for (int level = 1; level <= levels && range > 0; level++) {
        const auto traced = TraceReliefLevel(placed, lowest + range * level / (levels + 1));
        Append(lines, traced);
    }
    return OptimisedPaths(lines, {.minRecords = 4, .tolerance = placed.header.SpacingX / 2});
}

TRowRange RowsOfPlacement(const TReliefHeader& header, const TReliefGrid& placed, const TReliefPlacement& placement)
{
    const auto box = VectorArrayExtents(BuildPlacementOutline(placed, placement));
    return placed.empty() ? TRowRange() : RowsBetween(header, box.min.y, box.max.y);
}

void PlaceReliefIntoRows(TReliefGrid& grid, TRowRange rows, const TReliefGrid& placed, const TReliefPlacement& p)
{
    const auto header = grid.header, own = placed.header;
    const auto box = VectorArrayExtents(BuildPlacementOutline(placed, p));
    const auto columns = ColumnsBetween(header, box.min.x, box.max.x);
    const double cosine = std::cos(p.angle), sine = std::sin(p.angle), heightOfRaw = double(own.ZFactor) * p.scaleZ;
    for (int row = rows.bottom; row <= rows.top; row++)
        for (int column = columns.first; column <= columns.last; column++) {
            const double dx = XOfColumn(header, column) - p.x, dy = YOfRow(header, row) - p.y;
            const auto raw = RawAt(placed, (dx * cosine + dy * sine) / p.scaleX / own.SpacingX, (dy * cosine - dx * sine) / p.scaleY / own.SpacingY);
            if (raw && (*raw - own.RawMin) * heightOfRaw > header.ZFactor / 2) RaiseCell(header, grid.at(row, column), *raw * heightOfRaw + p.z);
        }
}

bool PlaceReliefIntoGrid(TReliefGrid& grid, const TReliefGrid& placed, const TReliefPlacement& placement)
{
    return DrawShapes(grid.header, 1, [&](size_t) { return RowsOfPlacement(grid.header, placed, placement); },
                      [&](size_t, TRowRange rows) { PlaceReliefIntoRows(grid, rows, placed, placement); });
}
