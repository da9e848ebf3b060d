#include "reliefmachining/strategies/draping.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "ui/progress.h"
#include "ui/widgets/fields.h"

TReliefSurface::TReliefSurface(const TReliefGrid& workGrid, bool projection)
    : grid(workGrid), zero(projection ? -double(workGrid.header.ZOffset) : double(workGrid.header.RawMax) * workGrid.header.ZFactor)
{
}

std::optional<float> TReliefSurface::depthAt(double x, double y) const
{
    constexpr double onEdge = 1e-3;           // cells
    const double across = (x - grid.header.OriginX) / grid.header.SpacingX, up = (y - grid.header.OriginY) / grid.header.SpacingY;
    const bool inside = across >= -onEdge && across <= grid.columns() - 1 + onEdge && up >= -onEdge && up <= grid.rows() - 1 + onEdge;
    if (!inside || grid.columns() < 2 || grid.rows() < 2) return std::nullopt;
    const int column = std::min(int(across), grid.columns() - 2), row = std::min(int(up), grid.rows() - 2);
    const int16_t a = grid.at(row, column), b = grid.at(row, column + 1), c = grid.at(row + 1, column), d = grid.at(row + 1, column + 1);
    if (IsEmptyCell(std::min({a, b, c, d}))) return std::nullopt;
    const double right = across - column, lower = a + right * (b - a), upper = c + right * (d - c);
    return depthOfRaw(lower + (up - row) * (upper - lower));
}

namespace {

// Where a line passes the grid's columns or its rows, as shares of its length, one after the other.
class TGridCrossings {
public:
    TGridCrossings(double from, double to, int count) : start(from), span(to - from), sense(to > from ? 1 : -1)    // in cells
    {
        line = to > from ? std::max(std::floor(from) + 1, -1.0) : std::min(std::ceil(from) - 1, double(count));
        last = to > from ? count : -1;
    }
    double share() const { return span == 0 || (last - line) * sense < 0 ? 1 : std::min((line - start) / span, 1.0); }
    void pass(double reached)
    {
        if (share() <= reached) line += sense;
    }

private:
    double start, span, sense, line, last;
};

struct TSample { double share, depth; };

// Lets a line run on for as long as it passes all samples since its start within the tolerance.
class TPointRun {
public:
    TPointRun(TSample start, double allowed) : anchor(start), newest(start), tolerance(allowed) {}

    std::optional<TSample> add(TSample sample)        // answers with the end of a line
    {
        std::optional<TSample> ended;
        if (const double slope = slopeTo(sample, 0); slope < flattest || slope > steepest) {
            ended = anchor = newest;
            flattest = -Any;
            steepest = Any;
        }
        flattest = std::max(flattest, slopeTo(sample, -tolerance));
        steepest = std::min(steepest, slopeTo(sample, tolerance));
        newest = sample;
        return ended;
    }

private:
    static constexpr double Any = std::numeric_limits<double>::infinity();
    double slopeTo(TSample sample, double more) const { return (sample.depth + more - anchor.depth) / (sample.share - anchor.share); }

    TSample anchor, newest;
    double tolerance, flattest = -Any, steepest = Any;
};

}  // namespace

// The surface has its edges along the grid's lines, so it is looked at wherever the line passes one, and between two of
// them where it runs at a slant: samples at even distances would cut off the tops of walls.
void DrapeLine(TVectorArray& out, const TReliefSurface& surface, const TVectorRecord& from, const TVectorRecord& to, float tolerance)
{
    constexpr double finest = 1e-5, sameShare = 1e-9;
    const auto& header = surface.grid.header;
    const double dx = double(to.x) - from.x, dy = double(to.y) - from.y, dz = double(to.z) - from.z;
    const auto sampleAt = [&](double share) {
        return TSample{share, surface.depthOrZero(from.x + share * dx, from.y + share * dy) + from.z + share * dz};
    };
    const auto write = [&](TSample s) { out.push_back({to.kind, float(from.x + s.share * dx), float(from.y + s.share * dy), float(s.depth)}); };
    const auto crossings = [](double a, double b, double origin, double spacing, int count) {
        return TGridCrossings((a - origin) / spacing, (b - origin) / spacing, count);
    };

    auto columns = crossings(from.x, to.x, header.OriginX, header.SpacingX, header.Columns);
    auto rows = crossings(from.y, to.y, header.OriginY, header.SpacingY, header.Rows);
    TPointRun run(sampleAt(0), std::max(double(tolerance), finest));
    const auto look = [&](double share) {
        if (const auto ended = run.add(sampleAt(share))) write(*ended);
    };
    for (double reached = 0; reached < 1;) {
        const double next = std::min(columns.share(), rows.share());
        columns.pass(next + sameShare);
        rows.pass(next + sameShare);
        if (next <= reached) continue;
        if (dx != 0 && dy != 0) look((reached + next) / 2);
        look(next);
        reached = next;
    }
    write(sampleAt(1));
}

std::optional<TVectorArray> DrapePathsOnRelief(const TVectorArray& plane, const TReliefSurface& surface, float tolerance, float allowance)
{
    constexpr size_t linesBetweenLooks = 64;  // for Esc
    const float lifted = -std::max(allowance, 0.0f);
    TVectorArray draped;
    std::optional<TVectorRecord> last;
    bool begun = false;
    ProgressStartIfOn(int(plane.size()));
    for (size_t i = 0; i < plane.size(); i++) {
        if (i % linesBetweenLooks == 0) {
            ProgressUpdate(int(i));
            if (EscPressed()) return std::nullopt;
        }
        if (plane[i].kind != KindContour && plane[i].kind != KindPoint) continue;
        const TVectorRecord point{KindLine, plane[i].x, plane[i].y, lifted};
        if (plane[i].kind == KindContour || !last) {
            begun = false;
        } else if (point.x != last->x || point.y != last->y) {
            if (!begun)
                draped.insert(draped.end(), {{KindContour, last->x, last->y, 0},
                                             {KindLine, last->x, last->y, surface.depthOrZero(last->x, last->y) + lifted}});
            begun = true;
            DrapeLine(draped, surface, *last, point, tolerance);
        }
        last = point;
    }
    return draped;
}
