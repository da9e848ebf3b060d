#include "relief/tool_compensation.h"

#include "relief/parallel_rows.h"
#include "services/number_format.h"
#include "store/plane_geometry.h"

namespace {

// Where the corner's arc ends, as the angle of its surface.
double CornerAngle(const TToolShape& tool)
{
    const double toShank = (double(tool.SnR) - tool.FrS) / tool.FrK;
    return std::min((90 - tool.FWi) * Degree, std::asin(std::clamp(toShank, 0.0, 1.0)));
}

// The tool's surface at the offsets from its axis that a mode looks at. Each stands for its mirror images too.
struct TKernelPoint { int columns; float height; };        // in the grid's own unit of height
using TKernel = std::vector<std::vector<TKernelPoint>>;    // by the offset in rows

TKernel BuildToolKernel(const TReliefHeader& header, const TToolShape& tool, double span, int mode)
{
    const double radius = ToolKernelRadius(tool, span) * (1 + 1e-6);
    const int across = int(std::min(radius / header.SpacingX, header.Columns - 1.0)), up = int(std::min(radius / header.SpacingY, header.Rows - 1.0));
    TKernel kernel(size_t(up) + 1);
    const auto add = [&](int rows, int columns) {
        const double distance = std::hypot(rows * double(header.SpacingY), columns * double(header.SpacingX));
        if (const auto height = distance <= radius ? ToolProfileHeight(tool, std::min(distance, double(tool.SnR))) : std::nullopt)
            kernel[rows].push_back({columns, float(*height / header.ZFactor)});
    };
    for (int rows = 0; rows <= up; rows++)
        for (int columns = 0; columns <= across; columns++) {
            const bool onDiagonal = std::abs(rows * across - columns * up) * 2 <= std::max(across, up);
            if (mode >= CompensateExact || rows == 0 || columns == 0 || (mode == CompensateWithDiagonals && onDiagonal)) add(rows, columns);
        }
    return kernel;
}

// The rows above and below share their kernel points, and so do left and right: a quarter of the tool is walked,
// each point in one run along the row. A run that can't raise anything is left out.
void DilateRow(const TReliefGrid& grid, const TKernel& kernel, int row, std::span<int16_t> result)
{
    constexpr size_t piece = 64;
    const size_t columns = result.size(), pieces = (columns + piece - 1) / piece, margin = (size_t(kernel[0].back().columns) / piece + 1) * piece;
    const float nothing = -1e30f;
    std::vector<float> highest(pieces * piece, nothing), pair(pieces * piece + 2 * margin, nothing), topOfPiece(pair.size() / piece);
    for (int rows = 0; rows < int(kernel.size()); rows++) {
        if (row - rows < 0 && row + rows >= grid.rows()) break;
        const auto below = grid.row(row - rows >= 0 ? row - rows : row + rows),
            above = grid.row(row + rows < grid.rows() ? row + rows : row - rows);
        for (size_t i = 0; i < columns; i++) pair[margin + i] = float(std::max(below[i], above[i]));
        for (size_t p = 0; p < topOfPiece.size(); p++) topOfPiece[p] = *std::max_element(&pair[p * piece], &pair[p * piece] + piece);
        for (size_t p = 0; p < pieces; p++) {
            float* const out = &highest[p * piece];
            const float lowest = *std::min_element(out, out + std::min(piece, columns - p * piece));
            const float top = *std::max_element(&topOfPiece[p], &topOfPiece[p] + 2 * margin / piece + 1);
            for (const auto [away, height] : kernel[rows]) {
                if (top - height <= lowest) break;         // the tool rises from its axis outwards
                const float *left = &pair[margin + p * piece - size_t(away)], *right = &pair[margin + p * piece + size_t(away)];
                for (size_t i = 0; i < piece; i++) out[i] = std::max(out[i], std::max(left[i], right[i]) - height);
            }
        }
    }
    for (size_t i = 0; i < columns; i++) result[i] = int16_t(std::nearbyint(highest[i]));
}

}  // namespace

double ToolKernelRadius(const TToolShape& tool, double height)
{
    double radius = tool.FrS, cornerHeight = 0;
    if (tool.FrK > 0) {
        const double angle = CornerAngle(tool), corner = tool.FrK;
        cornerHeight = (1 - std::cos(angle)) * corner;
        if (cornerHeight > height) return std::min(radius + std::sqrt(corner * corner - (corner - height) * (corner - height)), double(tool.SnR));
        radius += std::sin(angle) * corner;
    }
    if (tool.FWi > 0) radius += std::tan(std::min(tool.FWi, 89.99f) * Degree) * (height - cornerHeight);
    return std::max(std::min(radius, double(tool.SnR)), 0.0);
}

std::optional<double> ToolProfileHeight(const TToolShape& tool, double radius)
{
    const double beyondTip = radius - tool.FrS, corner = tool.FrK;
    if (beyondTip <= 0) return 0;
    if (radius > tool.SnR) return {};
    if (corner <= 0) return tool.FWi > 0 ? beyondTip / std::tan(tool.FWi * Degree) : 0;
    const double angle = CornerAngle(tool);
    if (tool.FWi > 0 && beyondTip > std::sin(angle) * corner) return corner + std::tan(angle) * beyondTip - corner / std::cos(angle);
    return corner - std::sqrt(std::max(corner * corner - beyondTip * beyondTip, 0.0));
}

void SetToolShapeName(TReliefHeader& header, const TToolShape& tool)
{
    const auto value = [](float number) { return RealToText(0, 2, number); };
    header.Name = "WZ: FrS=" + value(tool.FrS) + "mm FrK=" + value(tool.FrK) + "mm FWi=" + value(tool.FWi) + "\xB0 Snr=" + value(tool.SnR) + "mm";
}

TReliefGrid DilateGridByTool(const TReliefGrid& grid, const TToolShape& tool, int mode)
{
    if (grid.empty() || mode < CompensateAlongAxes || mode > CompensatePointed) return {};
    auto result = grid;
    UpdateGridRange(result);
    const double span = result.header.HeightMax - result.header.HeightMin;
    const bool hasHoles = std::ranges::any_of(grid.cells, [](int16_t cell) { return IsEmptyCell(cell); });      // which a tool reaches into
    const auto kernel = BuildToolKernel(grid.header, tool, hasHoles ? HUGE_VAL : span, mode);
    if (!ForEachRowWithProgress(grid.rows(), [&](int row) { DilateRow(grid, kernel, row, result.row(row)); })) return {};
    UpdateGridRange(result);
    result.header.Format = 255;
    SetToolShapeName(result.header, tool);
    return result;
}

void RemoveGridSpikes(TReliefGrid& grid, int strength)
{
    const auto source = grid;
    ForEachRow(grid.rows(), [&](int row) {
        if (row == 0 || row == grid.rows() - 1) return;
        for (int column = 1; column < grid.columns() - 1; column++) {
            const auto *below = &source.row(row - 1)[column], *own = &source.row(row)[column], *above = &source.row(row + 1)[column];
            const auto [lowest, highest] = std::minmax({below[-1], below[0], below[1], own[-1], own[1], above[-1], above[0], above[1]});
            if (*own > highest + strength) grid.at(row, column) = highest;
            else if (*own < lowest - strength) grid.at(row, column) = lowest;
        }
    });
    UpdateGridRange(grid);
}
