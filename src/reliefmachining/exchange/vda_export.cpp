#include "reliefmachining/exchange/vda_export.h"

#include <array>
#include <cstdio>

#include "platform/text.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "services/system.h"
#include "tools/contact_lines.h"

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

TPatch HeightsAtThirds(const TReliefGrid& grid, const TGridRectangle& r)
{
    TPatch heights;
    for (size_t j = 0; j < 4; j++)
        for (size_t i = 0; i < 4; i++) heights[j][i] = RawBetweenCells(grid, r.left + r.width() * double(j) / 3, r.top + r.height() * double(i) / 3);
    return heights;
}

TPatch PatchThrough(TPatch heights)
{
    TPatch patch;
    for (auto& column : heights) column = CubicThroughThirds(column);
    for (size_t i = 0; i < 4; i++) {
        const auto across = CubicThroughThirds({heights[0][i], heights[1][i], heights[2][i], heights[3][i]});
        for (size_t j = 0; j < 4; j++) patch[j][i] = across[j];
    }
    return patch;
}

struct TFit {
    TPatch patch;
    TPatch deviations = {};                   // the largest of the cells that lie nearest to each of the sixteen heights
    double worst = 0;
};

TFit FitOf(const TReliefGrid& grid, const TGridRectangle& r, const TPatch& heights)
{
    TFit fit{PatchThrough(heights)};
    for (int row = r.top; row <= r.bottom; row++) {
        const double u = double(row - r.top) / r.height();
        const TCubic across{ValueAt(fit.patch[0], u), ValueAt(fit.patch[1], u), ValueAt(fit.patch[2], u), ValueAt(fit.patch[3], u)};
        for (int column = r.left; column <= r.right; column++) {
            const double v = double(column - r.left) / r.width(), deviation = ValueAt(across, v) - grid.at(row, column);
            double& largest = fit.deviations[v < 0.5 ? 1 : 2][size_t(u * 3 + 0.5)];
            if (std::abs(deviation) > std::abs(largest)) largest = deviation;
            fit.worst = std::max(fit.worst, std::abs(deviation));
        }
    }
    return fit;
}

// Each round moves the heights of the two inner columns by half their deviation, for as long as that helps.
TFit FitPatchToGrid(const TReliefGrid& grid, const TGridRectangle& r, double rawTolerance)
{
    constexpr int mostRounds = 20;
    auto heights = HeightsAtThirds(grid, r);
    auto best = FitOf(grid, r, heights);
    for (int round = 0; round < mostRounds && best.worst > rawTolerance; round++) {
        for (size_t j = 1; j < 3; j++)
            for (size_t i = 0; i < 4; i++) heights[j][i] -= best.deviations[j][i] / 2;
        const auto next = FitOf(grid, r, heights);
        if (next.worst >= best.worst) break;
        best = next;
    }
    return best;
}

std::array<TPatch, 3> CoordinatesOf(const TReliefGrid& grid, const TGridRectangle& r, double rawTolerance)
{
    const auto& header = grid.header;
    const auto corner = PointOfNode(header, r.left, r.top, 0);
    TPatch x{}, y{}, z = FitPatchToGrid(grid, r, rawTolerance).patch;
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
    void put(std::string_view text) { PutLine(out, PadRight(TextToAnsi(text).substr(0, 71), 72) + ZeroPaddedLongText(++count % 10'000'000, 7) + "0"); }

private:
    TFileWriter& out;
    int64_t count = 0;
};

// The header names the sender, once the user has entered his address.
void WriteVdaHeader(TVdaLines& out, const TReliefHeader& header)
{
    const std::string stars(70, '*');
    const auto contact = ReadContactLines();
    std::vector<std::string> lines{stars, "VDAFS Version      : 2.0"};
    if (!contact[0].empty()) {
        lines.insert(lines.end(), {"-------- ANGABEN UEBER DEN ABSENDER ----------------------------------", "Sendefirma         : " + contact[0]});
        for (size_t i = 1; i < contact.size(); i++) lines.push_back("  Adresse          : " + contact[i]);
        lines.insert(lines.end(), {"Erzeugendes System : " + ProgramTitle(), "Erzeugungsdatum    : " + DateTimeText(),
                                   "Sende-Filename     : " + header.Name.str()});
    }
    lines.push_back(stars);
    out.put("VDADAT    = HEADER / " + std::to_string(lines.size()));
    for (const auto& line : lines) out.put(line);
}

}  // namespace

std::optional<std::vector<TGridRectangle>> BezierRectangles(const TReliefGrid& grid, double rawTolerance)
{
    constexpr int largestBlock = 200, smallest = 4;
    const auto fits = [&](const TGridRectangle& r) { return FitPatchToGrid(grid, r, rawTolerance).worst <= rawTolerance; };
    return SubdivideGrid(grid, {std::min(BlockSideOf(grid.columns()), largestBlock), std::min(BlockSideOf(grid.rows()), largestBlock), fits, smallest});
}

void PutVdaSurfaces(TFileWriter& out, const TReliefGrid& grid, std::span<const TGridRectangle> rectangles, double rawTolerance)
{
    TVdaLines lines(out);
    WriteVdaHeader(lines, grid.header);
    int64_t name = 0;
    for (const auto& rectangle : rectangles) {
        lines.put("S" + ZeroPaddedLongText(++name, 7) + "  = SURF / 1,1,0.,1.,0.,1.,4,4,");
        const auto coordinates = CoordinatesOf(grid, rectangle, rawTolerance);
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
