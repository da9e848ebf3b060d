#include "paths/hatch_fill.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <vector>

#include "services/error_reporter.h"
#include "services/logged_files.h"
#include "store/elements.h"
#include "store/line_grid.h"
#include "store/plane_geometry.h"
#include "ui/drawing.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/fields.h"
#include "ui/world_view.h"

namespace {

constexpr double BoxMargin = 0.01;            // around the contours

struct TPlace { double x, y; };
struct TBox { double left = 1e30, bottom = 1e30, right = -1e30, top = -1e30; };
struct THatchLine { double from, to, y; };
struct THatchRow { double y; size_t first, end; bool rightwards; };
struct THatch {
    std::vector<THatchLine> lines;
    std::vector<THatchRow> rows;
};

TPlace Turned(TPlace p, double angle)
{
    if (angle == 0) return p;
    const double sine = std::sin(angle), cosine = std::cos(angle);
    return {p.x * cosine - p.y * sine, p.x * sine + p.y * cosine};
}

void Widen(TBox& box, TPlace p)
{
    box = {std::min(box.left, p.x), std::min(box.bottom, p.y), std::max(box.right, p.x), std::max(box.top, p.y)};
}

TBox Grown(const TBox& box) { return {box.left - BoxMargin, box.bottom - BoxMargin, box.right + BoxMargin, box.top + BoxMargin}; }

std::vector<TPlaneLine> LinesOf(const TVectorArray& records, double angle)
{
    std::vector<TPlaneLine> lines;
    std::optional<TPlace> before;
    for (const auto& r : records) {
        if (!IsLineTo(r) && r.kind != KindContour && r.kind != KindPenUp && r.kind != KindContour28) continue;
        const auto place = Turned({r.x, r.y}, angle);
        if (DrawsLine(r) && before) lines.push_back({before->x, before->y, place.x, place.y});
        before = place;
    }
    return lines;
}

// Where horizontal lines cross the contours. They are asked for from the top down, but for small steps back.
class TScanner {
public:
    TScanner(const std::vector<TPlaneLine>& lines, double largestStepBack) : stepBack(largestStepBack)
    {
        for (const auto& line : lines) {
            levels.push_back(line.y1), levels.push_back(line.y2);
            if (line.y1 != line.y2) edges.push_back(line.y1 > line.y2 ? line : TPlaneLine{line.x2, line.y2, line.x1, line.y1});
        }
        std::ranges::sort(levels);
        std::ranges::sort(edges, std::ranges::greater{}, &TPlaneLine::y1);
    }

    double lowest() const { return levels.empty() ? 0 : levels.front(); }

    // None: a point lies on the line, or a contour is open there.
    std::optional<std::vector<double>> crossings(double y)
    {
        if (std::ranges::binary_search(levels, y)) return {};
        for (; next < edges.size() && edges[next].y1 > y; next++) active.push_back(edges[next]);
        std::erase_if(active, [&](const TPlaneLine& edge) { return edge.y2 > y + stepBack; });
        std::vector<double> found;
        for (const auto& edge : active)
            if (edge.y1 > y && edge.y2 < y) found.push_back(edge.x1 + (y - edge.y1) / (edge.y2 - edge.y1) * (edge.x2 - edge.x1));
        if (found.size() % 2 != 0) return {};
        std::ranges::sort(found);
        return found;
    }

private:
    double stepBack;
    std::vector<double> levels;               // heights of all points
    std::vector<TPlaneLine> edges, active;    // downwards
    size_t next = 0;
};

// The free pieces of one line from left to right; pieces that the clearance uses up are none.
std::vector<THatchLine> PiecesOf(const std::vector<double>& crossings, const TBox& box, const THatchParams& how, double y)
{
    std::vector<THatchLine> pieces;
    const double clearance = how.Clearance;
    const auto add = [&](double from, double to) {
        if (to > from) pieces.push_back({from, to, y});
    };
    if (how.BoxFromContours == 1) {
        for (size_t i = 0; i < crossings.size(); i += 2) add(crossings[i] + clearance, crossings[i + 1] - clearance);
        return pieces;
    }
    double from = box.left;
    for (size_t i = 0; i < crossings.size(); i += 2) {
        add(from, crossings[i] - clearance);
        from = crossings[i + 1] + clearance;
    }
    add(from, box.right);
    return pieces;
}

std::optional<THatch> MakeLines(const std::vector<TPlaneLine>& contours, const TBox& box, const THatchParams& how)
{
    constexpr int retries = 10;
    const double spacing = how.Spacing, retryStep = spacing / 20;
    const bool alternating = how.LinkPaths || how.LineMode == 0;
    TScanner scanner(contours, spacing);
    THatch hatch;
    bool rightwards = !alternating, last = false, closed = false;
    for (double y = box.top - spacing / 8; y > box.bottom;) {
        if (alternating) rightwards = !rightwards;
        auto crossings = scanner.crossings(y);
        for (int retry = 0; !crossings && retry < retries; retry++) {
            y += hatch.rows.empty() ? -retryStep : retryStep;
            crossings = scanner.crossings(y);
        }
        if (crossings) {
            auto pieces = PiecesOf(*crossings, box, how, y);
            if (!rightwards) {
                std::ranges::reverse(pieces);
                for (auto& piece : pieces) std::swap(piece.from, piece.to);
            }
            hatch.rows.push_back({y, hatch.lines.size(), hatch.lines.size() + pieces.size(), rightwards});
            Append(hatch.lines, pieces);
        } else if (alternating) rightwards = !rightwards;

        y -= spacing;                         // a last line where most of one would be missing
        if (!last && y <= box.bottom && y > box.bottom - spacing / 2) {
            y = box.bottom + spacing / 8;
            last = true;
        }
        if (how.LinkPaths && !closed && y <= box.bottom && y >= box.bottom - 0.75 * spacing) {
            y = box.bottom + std::min(BoxMargin, spacing / 4);
            if (std::abs(y - scanner.lowest()) < SamePointDistance) y = scanner.lowest();      // a box of the contours, but for rounding
            closed = true;
        }
        if (EscPressed()) return {};
    }
    return hatch;
}

// Joins lines to long paths. From the end of one it goes on to the nearest free start on a neighbouring line, as long as
// no contour lies between.
class TLinker {
public:
    TLinker(const THatch& lines, const std::vector<TPlaneLine>& contourLines, double distance)
        : hatch(lines), contours(contourLines), grid(contourLines), spacing(distance), before(lines.lines.size() + 1), after(lines.lines.size() + 1)
    {
        std::iota(before.begin(), before.end(), 0);
        std::iota(after.begin(), after.end(), 0);
    }

    std::optional<std::vector<std::vector<TPlace>>> Paths()
    {
        std::vector<std::vector<TPlace>> paths;
        size_t row = 0;
        for (size_t i = 0; i < hatch.lines.size(); i++) {
            while (hatch.rows[row].end <= i) row++;
            if (taken(i)) continue;
            paths.push_back(PathFrom(i, row));
            if (i % 256 == 255 && EscPressed()) return {};
        }
        return paths;
    }

private:
    struct TNext { size_t line, row; double distance; };

    std::vector<TPlace> PathFrom(size_t line, size_t row)
    {
        const auto* current = &hatch.lines[line];
        std::vector<TPlace> path{{current->from, current->y}, {current->to, current->y}};
        Take(line);
        while (const auto next = NearestStart(path.back(), row)) {
            const auto& to = hatch.lines[next->line];
            if (!IsFree(path.back(), {to.from, to.y})) {
                // Back along the line, to where the way over is shortest.
                const TPlace beside{to.from, current->y};
                const bool reaches = to.from >= std::min(current->from, current->to) && to.from <= std::max(current->from, current->to);
                if (!reaches || !IsFree(beside, {to.from, to.y})) break;
                path.push_back(beside);
            }
            path.push_back({to.from, to.y});
            path.push_back({to.to, to.y});
            Take(next->line);
            current = &to;
            row = next->row;
        }
        return path;
    }

    std::optional<TNext> NearestStart(TPlace end, size_t row)
    {
        const double farthest = 36 * spacing, reach = 1.9 * spacing;
        TNext best{0, 0, farthest * farthest};
        size_t first = row, last = row;
        while (first > 0 && hatch.rows[first - 1].y - end.y < reach) first--;
        while (last + 1 < hatch.rows.size() && end.y - hatch.rows[last + 1].y < reach) last++;
        for (size_t r = first; r <= last; r++) LookIntoRow(r, end, best);
        if (best.distance == farthest * farthest) return {};
        return best;
    }

    // The starts of a row stand in order, so the nearest free one is a neighbour of the place.
    void LookIntoRow(size_t r, TPlace end, TNext& best)
    {
        const auto& row = hatch.rows[r];
        const auto begin = hatch.lines.begin();
        const auto place = std::partition_point(begin + row.first, begin + row.end, [&](const THatchLine& line) {
            return row.rightwards ? line.from < end.x : line.from > end.x;
        });
        const auto compare = [&](size_t i) {
            const double dx = hatch.lines[i].from - end.x, dy = row.y - end.y, distance = dx * dx + dy * dy;
            if (distance < best.distance || (distance == best.distance && i < best.line)) best = {i, r, distance};
        };
        const size_t right = FreeFrom(after, place - begin);
        if (right < row.end) compare(right);
        const size_t left = FreeFrom(before, place - begin);          // one behind it, so that 0 means none
        if (left > row.first) compare(left - 1);
    }

    // Both lists lead past what is taken: after[i] from i on, before[i] from i - 1 down.
    static size_t FreeFrom(std::vector<size_t>& list, size_t i)
    {
        while (list[i] != i) i = list[i] = list[list[i]];
        return i;
    }
    void Take(size_t i) { after[i] = i + 1, before[i + 1] = i; }
    bool taken(size_t i) const { return after[i] != i; }

    bool IsFree(TPlace from, TPlace to) const
    {
        constexpr double low = -0.0001, high = 1.0001;
        const TPlaneLine link{from.x, from.y, to.x, to.y};
        return !grid.visitCells(link, [&](int cell) {
            return std::ranges::any_of(grid.linesIn(cell), [&](int i) {
                const auto crossing = CrossingOf(link, contours[i]);
                return crossing && std::min(crossing->onFirst, crossing->onSecond) >= low && std::max(crossing->onFirst, crossing->onSecond) <= high;
            });
        });
    }

    const THatch& hatch;
    const std::vector<TPlaneLine>& contours;
    TLineGrid grid;
    double spacing;
    std::vector<size_t> before, after;
};

std::vector<std::vector<TPlace>> SingleLines(const THatch& hatch)
{
    std::vector<std::vector<TPlace>> paths;
    for (const auto& line : hatch.lines) paths.push_back({{line.from, line.y}, {line.to, line.y}});
    return paths;
}

TVectorArray RecordsOf(const std::vector<std::vector<TPlace>>& paths, double angle)
{
    TVectorArray records;
    for (const auto& path : paths)
        for (size_t i = 0; i < path.size(); i++) {
            const auto place = Turned(path[i], angle);
            records.push_back({i == 0 ? KindContour : KindPoint, float(place.x), float(place.y)});
        }
    return records;
}

void Draw(const TVectorArray& records, int pen)
{
    HideSoftCursor();
    if (pen >= 0) SetDrawMode(CopyMode, pen);
    for (const auto& r : records) r.kind == KindContour ? WorldMoveTo(r.x, r.y) : WorldLineTo(r.x, r.y);
}

// --- the box ---

TBox BoxOf(const TVectorArray& records)
{
    TBox box;
    for (const auto& r : records)
        if (DrawsLine(r)) Widen(box, {r.x, r.y});
    return box;
}

void TakeBox(THatchParams& how, const TBox& box)
{
    how.XMin = float(box.left), how.YMin = float(box.bottom), how.XMax = float(box.right), how.YMax = float(box.top);
}

bool CheckSettings(const TVectorArray& records, const THatchParams& how)
{
    if (records.empty()) return Fail(ErrorHatchEmpty);
    if (!(std::abs(how.Angle) < 2 * Pi)) return Fail(ErrorHatchAngle);
    if (!(how.Spacing > 0)) return Fail(ErrorHatchData);
    const auto box = BoxOf(records);
    const bool inside = box.left >= how.XMin && box.right <= how.XMax && box.bottom >= how.YMin && box.top <= how.YMax;
    return how.BoxFromContours == 1 || inside || Fail(ErrorHatchBoundary);
}

// Turns the contours so that the lines run level. A given box then becomes one contour more.
std::vector<TPlaneLine> Prepare(TVectorArray records, THatchParams& how)
{
    if (how.BoxFromContours == 1) TakeBox(how, Grown(BoxOf(records)));
    if (how.Angle == 0) return LinesOf(records, 0);
    const TVectorRecord corners[] = {
        {KindContour, how.XMin, how.YMin}, {KindPoint, how.XMax, how.YMin}, {KindPoint, how.XMax, how.YMax},
        {KindPoint, how.XMin, how.YMax}, {KindPoint, how.XMin, how.YMin},
    };
    if (how.BoxFromContours != 1) records.insert(records.end(), std::begin(corners), std::end(corners));
    how.BoxFromContours = 1;
    TBox box;
    for (const auto& corner : corners) Widen(box, Turned({corner.x, corner.y}, -how.Angle));
    TakeBox(how, Grown(box));
    return LinesOf(records, -how.Angle);
}

}  // namespace

std::optional<TVectorArray> HatchLinesOf(const TVectorArray& contours, THatchParams params, int pen)
{
    params.Clearance = std::max(float(params.Clearance), 0.0f);
    if (!CheckSettings(contours, params)) return {};

    const auto borders = Prepare(contours, params);
    const auto hatch = MakeLines(borders, {params.XMin, params.YMin, params.XMax, params.YMax}, params);
    const auto paths = !hatch ? std::nullopt : params.LinkPaths ? TLinker(*hatch, borders, params.Spacing).Paths() : SingleLines(*hatch);
    if (!paths) return Fail(ErrorAborted), std::nullopt;
    auto lines = RecordsOf(*paths, params.Angle);
    if (pen >= 0 || !params.LinkPaths) Draw(lines, pen);
    return lines;
}
