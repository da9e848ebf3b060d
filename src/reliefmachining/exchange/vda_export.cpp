#include "reliefmachining/exchange/vda_export.h"

#include <array>
#include <cstdio>

#include "services/number_format.h"
#include "services/program_texts.h"

namespace {

using TCubic = std::array<double, 4>;         // factors of 1, t, t^2 and t^3
using TPatch = std::array<TCubic, 4>;         // [j][i] is the factor of u^i v^j; u runs down the rectangle, v across it

double ValueAt(const TCubic& c, double t) { return ((c[3] * t + c[2]) * t + c[1]) * t + c[0]; }

TCubic CubicThroughThirds(const TCubic& h)
{
    return {h[0], -5.5 * h[0] + 9 * h[1] - 4.5 * h[2] + h[3], 9 * h[0] - 22.5 * h[1] + 18 * h[2] - 4.5 * h[3], 4.5 * (h[3] - h[0]) + 13.5 * (h[1] - h[2])};
}

double RawBetweenCells(const TReliefGrid& grid, double column, double row)
{
    const int left = std::min(int(column), grid.columns() - 2), top = std::min(int(row), grid.rows() - 2);
    const auto inRow = [&](int r) { return std::lerp(double(grid.at(r, left)), double(grid.at(r, left + 1)), column - left); };
    return std::lerp(inRow(top), inRow(top + 1), row - top);
}

TPatch RawPatchOf(const TReliefGrid& grid, const TGridRectangle& r)
{
    TPatch columns, patch;
    for (size_t j = 0; j < 4; j++) {
        TCubic heights;
        for (size_t i = 0; i < 4; i++) heights[i] = RawBetweenCells(grid, r.left + r.width() * double(j) / 3, r.top + r.height() * double(i) / 3);
        columns[j] = CubicThroughThirds(heights);
    }
    for (size_t i = 0; i < 4; i++) {
        const auto across = CubicThroughThirds({columns[0][i], columns[1][i], columns[2][i], columns[3][i]});
        for (size_t j = 0; j < 4; j++) patch[j][i] = across[j];
    }
    return patch;
}

bool PatchFits(const TReliefGrid& grid, const TGridRectangle& r, double rawTolerance)
{
    const auto patch = RawPatchOf(grid, r);
    for (int row = r.top; row <= r.bottom; row++) {
        const double u = double(row - r.top) / r.height();
        const TCubic across{ValueAt(patch[0], u), ValueAt(patch[1], u), ValueAt(patch[2], u), ValueAt(patch[3], u)};
        for (int column = r.left; column <= r.right; column++)
            if (std::abs(ValueAt(across, double(column - r.left) / r.width()) - grid.at(row, column)) > rawTolerance) return false;
    }
    return true;
}

std::array<TPatch, 3> CoordinatesOf(const TReliefGrid& grid, const TGridRectangle& r)
{
    const auto& header = grid.header;
    const auto corner = PointOfNode(header, r.left, r.top, 0);
    TPatch x{}, y{}, z = RawPatchOf(grid, r);
    x[0][0] = corner.x;
    x[1][0] = r.width() * double(header.SpacingX);
    y[0][0] = corner.y;
    y[0][1] = -r.height() * double(header.SpacingY);
    for (auto& cubic : z)
        for (double& factor : cubic) factor *= header.ZFactor;
    z[0][0] += header.ZOffset;
    return {x, y, z};
}

std::string VdaNumber(double value)           // "-1.2345678E+0001"
{
    char text[32];
    std::snprintf(text, sizeof text, "% .7E", std::abs(value) < 1e-10 ? 0.0 : value);
    std::string number = text;
    number.replace(2, 1, ".");                // whatever the locale
    return number.insert(number.size() - 2, "00");
}

class TVdaLines {                             // of 80 characters, numbered in tens
public:
    explicit TVdaLines(TFileWriter& file) : out(file) {}
    void put(std::string_view text) { PutLine(out, PadRight(text, 72) + ZeroPaddedLongText(++count % 10'000'000, 7) + "0"); }

private:
    TFileWriter& out;
    int64_t count = 0;
};

}  // namespace

std::optional<std::vector<TGridRectangle>> BezierRectangles(const TReliefGrid& grid, double rawTolerance)
{
    constexpr int largestBlock = 200;
    return SubdivideGrid(grid, std::min(BlockSideOf(grid.columns()), largestBlock), std::min(BlockSideOf(grid.rows()), largestBlock),
                         [&](const TGridRectangle& r) { return PatchFits(grid, r, rawTolerance); });
}

void PutVdaSurfaces(TFileWriter& out, const TReliefGrid& grid, std::span<const TGridRectangle> rectangles)
{
    const std::string stars(70, '*');
    TVdaLines lines(out);
    for (const char* line : {"VDADAT    = HEADER / 3", stars.c_str(), "VDAFS Version      : 2.0", stars.c_str()}) lines.put(line);
    int64_t name = 0;
    for (const auto& rectangle : rectangles) {
        lines.put("S" + ZeroPaddedLongText(++name, 7) + "  = SURF / 1,1,0.,1.,0.,1.,4,4,");
        const auto coordinates = CoordinatesOf(grid, rectangle);
        for (const auto& patch : coordinates)
            for (const auto& cubic : patch) {
                std::string line;
                for (const double factor : cubic) line += VdaNumber(factor) + ",";
                if (&cubic == &coordinates.back().back()) line.pop_back();
                lines.put(line);
            }
    }
    lines.put("VDADAT    = END");
}
