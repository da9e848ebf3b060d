#include "paths/stamp_layers.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "paths/contours.h"
#include "paths/offset_clearing.h"
#include "paths/offset_extraction.h"
#include "services/parameter_store.h"
#include "services/vector_arrays.h"
#include "store/extents.h"
#include "store/file_contents.h"
#include "store/layer_files.h"
#include "store/path_header.h"
#include "store/plane_geometry.h"
#include "store/point_grid.h"
#include "store/tool_table.h"
#include "store/view_marks.h"
#include "ui/drawing.h"
#include "ui/vector_painter.h"
#include "ui/work_area.h"

namespace {

constexpr float SmallestRadius = 0.01f, SmallestFlank = 0.001f;
constexpr float SharpCorner = float(Pi / 5);  // radians
// In widths of the flank. Where the tool turns back in a narrow gap, the two lines meet far away, behind whatever stands between.
constexpr float LongestCornerMove = 4;
constexpr int ErrorIncompleteRow = 54;

// --- depths from levels ---------------------------------------------------------------------------

// The part of a line on which the depth lies between two limits, as shares of its length.
struct TShares { double from = 0, to = 1; };
std::optional<TShares> SharesWithin(double a, double b, double low, double high)
{
    if (std::max(a, b) <= low || std::min(a, b) >= high) return {};
    if (a == b) return TShares{};
    const double atLow = (low - a) / (b - a), atHigh = (high - a) / (b - a);
    const TShares shares{std::max(0.0, std::min(atLow, atHigh)), std::min(1.0, std::max(atLow, atHigh))};
    return shares.from < shares.to ? std::optional(shares) : std::nullopt;
}

void AppendDepthLine(TVectorArray& path, const TVectorArray& contour, float depth, double deepest)
{
    const auto at = [](const TVectorRecord& a, const TVectorRecord& b, double share) {
        const float t = float(share);
        return TVectorRecord{KindLine, std::lerp(+a.x, +b.x, t), std::lerp(+a.y, +b.y, t), std::lerp(+a.z, +b.z, t)};
    };
    bool goesOn = false;
    for (size_t i = 1; i < contour.size(); i++) {
        const auto &a = contour[i - 1], &b = contour[i];
        const auto shares = SharesWithin(a.z, b.z, 0, deepest);
        if (!shares) {
            goesOn = false;
            continue;
        }
        const auto from = at(a, b, shares->from);
        if (!goesOn || shares->from > 0) path.insert(path.end(), {{KindContour, from.x, from.y, 0}, from});
        const bool flat = a.z >= depth && b.z >= depth;      // at the tool's own depth
        path.push_back(flat ? TVectorRecord{KindPoint, b.x, b.y, 0} : at(a, b, shares->to));
        goesOn = shares->to == 1;
    }
}

TVectorArray DepthsOf(const TVectorArray& levels, const TLevelDepths& how)
{
    constexpr float full = 0.99999f;
    const bool shankCuts = how.flankDepth < how.depth - SmallestFlank;
    TVectorArray depths;
    for (size_t i = 0; i < levels.size(); i++) {
        const auto add = [&](float z) { depths.push_back({levels[i].kind, levels[i].x, levels[i].y, z}); };
        const float onFlank = (shankCuts ? how.flankDepth : how.depth) * ((levels[i].z - 1) * how.factor + 1);
        if (!shankCuts || levels[i].z < full) {
            add(onFlank);
            continue;
        }
        if (i > 0 && levels[i - 1].z < full) add(onFlank);
        add(how.depth);
        if (i + 1 < levels.size() && levels[i + 1].z < full) add(onFlank);
    }
    return depths;
}

// --- corners --------------------------------------------------------------------------------------

double TurnAt(const TVectorRecord& before, const TVectorRecord& corner, const TVectorRecord& after)     // radians, to the left
{
    const double x1 = double(corner.x) - before.x, y1 = double(corner.y) - before.y, x2 = double(after.x) - corner.x, y2 = double(after.y) - corner.y;
    return std::atan2(x1 * y2 - y1 * x2, x1 * x2 + y1 * y2);
}

// Where the tip alone would touch both lines.
std::optional<TVectorRecord> TipInCorner(const TVectorRecord& before, const TVectorRecord& corner, const TVectorRecord& after, float distanceToLeft)
{
    const auto moved = [](TVectorRecord p, const TVectorRecord& by) { return p.x += by.x, p.y += by.y, p; };
    const auto first = SegmentNormal(before, corner, distanceToLeft), second = SegmentNormal(corner, after, distanceToLeft);
    return LineCrossing(moved(before, first), moved(corner, first), moved(corner, second), moved(after, second));
}

struct TCornerMoves {
    const TStampPassRow& row;
    float side;                               // 1: the contours lie at the left

    void append(TVectorArray& output, const TVectorRecord& before, const TVectorRecord& corner, const TVectorRecord& after) const
    {
        const float depth = DepthOf(corner);
        if (depth < 0.01f || -side * TurnAt(before, corner, after) <= SharpCorner) return;
        const float flank = depth * std::tan(Radians(row.FlankAngle));
        const auto tip = TipInCorner(before, corner, after, side * flank);
        if (!tip) return;
        const float share = std::min(LongestCornerMove * flank / PointDistance(corner, *tip), 1.0f);
        const TVectorRecord top{KindLine, std::lerp(+corner.x, +tip->x, share), std::lerp(+corner.y, +tip->y, share), 0};
        output.insert(output.end(), {top, {KindLine, corner.x, corner.y, depth}});
    }
    float DepthOf(const TVectorRecord& r) const { return r.kind == KindLine ? +r.z : +row.Depth; }
};

size_t SharpestCorner(const TVectorArray& contour, bool rightTurns)
{
    size_t sharpest = 0;
    double most = 0;
    for (size_t i = 0; i + 1 < contour.size(); i++) {
        const auto& before = i == 0 ? contour[contour.size() - 2] : contour[i - 1];
        const double turn = TurnAt(before, contour[i], contour[i + 1]) * (rightTurns ? -1 : 1);
        if (turn > most) most = turn, sharpest = i;
    }
    return sharpest;
}

size_t MiddleOfLongestLine(TVectorArray& contour)
{
    size_t longest = 1;
    for (size_t i = 2; i < contour.size(); i++)
        if (PointDistance(contour[i - 1], contour[i]) > PointDistance(contour[longest - 1], contour[longest])) longest = i;
    auto middle = MidpointRecord(contour[longest - 1], contour[longest]);
    middle.kind = contour[longest].kind;
    middle.z = contour[longest].z;
    contour.insert(contour.begin() + longest, middle);
    return longest;
}

// --- single lines ---------------------------------------------------------------------------------

bool IsSingleLine(const TVectorArray& element) { return element.size() == 3 && element[1].kind == KindLine && element[2].kind == KindPoint; }

// The lines that no other path goes on from, as V-shaped cuts may leave them. Two equal ones are meant.
std::vector<size_t> IsolatedLines(const std::vector<TVectorArray>& elements)
{
    TVectorArray starts, ends;
    for (const auto& element : elements) starts.push_back(element.front()), ends.push_back(element.back());
    TPointGrid free(starts), reached(ends);
    const auto touches = [](TPointGrid& grid, size_t own, const TVectorRecord& place) {
        grid.remove(int(own));
        const bool found = grid.nearest(place, SamePointDistance) >= 0;
        grid.restore(int(own));
        return found;
    };
    std::vector<size_t> isolated;
    for (size_t i = 0; i < elements.size(); i++) {
        if (!IsSingleLine(elements[i])) continue;
        const bool doubled = touches(free, i, starts[i]) && touches(reached, i, ends[i]);
        if (!doubled && !touches(reached, i, starts[i]) && !touches(free, i, ends[i])) isolated.push_back(i);
    }
    return isolated;
}

}  // namespace

TVectorArray StampLayerHeader(int layer, const TToolRecord& tool)
{
    TVectorArray header;
    StartPathHeader(header, layer, tool, FamilyStamps);
    return header;
}

bool WriteWLayerHeader(int layer, const TToolRecord& tool) { return WriteVectorFile(WLayerFileName(layer), StampLayerHeader(layer, tool)); }

float FlankDepth(float flankWidth, float flankAngle) { return flankAngle > 0 ? flankWidth / std::tan(Radians(flankAngle)) : 1e30f; }

TVectorArray LevelsToDepthPath(const TVectorArray& levels, const TLevelDepths& how)
{
    constexpr double aboveFullDepth = 0.02;
    TVectorArray path;
    for (const auto& contour : SplitContours(levels))
        AppendDepthLine(path, DepthsOf(contour, how), how.depth * 0.9999f, how.clipped ? how.depth - aboveFullDepth : 1e30);
    if (how.pen >= 0) DrawVectors(path, how.pen);
    return path;
}

TVectorArray FlankPath(const TPreparedOffsets& offsets, const TStampPassRow& row, float extraDistance)
{
    const float distance = row.CuttingRadius + extraDistance, flank = row.CuttingRadius - row.TipRadius;
    if (flank < SmallestFlank) return ClearWithRetry(offsets, distance, row.Color);
    return LevelsToDepthPath(OffsetLevels(offsets, distance), {row.Depth, distance / flank, row.Strategy == 'A', row.Color, FlankDepth(flank, row.FlankAngle)});
}

bool AddCornerMoves(TVectorArray& output, const TVectorArray& paths, bool contoursAtLeft, const TStampPassRow& row)
{
    if (row.Depth < SmallestRadius || row.FlankAngle < 1 || row.CuttingRadius < SmallestRadius) return Fail(ErrorIncompleteRow);
    const TCornerMoves moves{row, contoursAtLeft ? 1.0f : -1.0f};
    for (const auto& path : SplitContours(paths)) {
        output.push_back(path[0]);
        for (size_t i = 1; i < path.size(); i++) {
            output.push_back(path[i]);
            if (path[i].kind == KindPoint) output.back().z = row.Depth;
            const bool closed = i + 1 == path.size() && path.size() > 3 && SamePoint(path[0], path[i]);
            if (closed || i + 1 < path.size()) moves.append(output, path[i - 1], path[i], path[closed ? 1 : i + 1]);
        }
    }
    return true;
}

void ChooseContourStarts(TVectorArray& contours, bool rightTurns, int start)
{
    constexpr size_t smallest = 3;
    if (start != StartAtSharpestCorner && start != StartInLongestLine) return;
    auto split = SplitContours(contours);
    for (auto& contour : split) {
        if (contour.size() <= smallest || !SamePoint(contour.front(), contour.back())) continue;
        const size_t point = start == StartInLongestLine ? MiddleOfLongestLine(contour) : SharpestCorner(contour, rightTurns);
        contour = StartingAt(contour, point);
    }
    contours = JoinContours(split);
}

TExtentsRecord GrowBoxWithPlate(const TExtentsRecord& box, float margin)
{
    auto grown = box;
    grown.min.x -= margin, grown.min.y -= margin;
    grown.max.x += margin, grown.max.y += margin;
    return UnionExtents(grown, PlateExtents);
}

void RemoveIsolatedLines()
{
    auto marks = GetParam(CrossingMarksBlock);
    for (int layer = 0; layer < StampClearingLayer; layer++) {
        const auto file = WLayerFileName(layer);
        if (VectorRecordCount(file) <= PathHeaderLength) continue;
        const auto records = ReadVectorFile(file);
        auto elements = SplitContours(records);
        const auto isolated = IsolatedLines(elements);
        if (isolated.empty()) continue;
        SetDrawMode(CopyMode, 13);
        for (const size_t i : isolated) {
            const auto start = elements[i].front();
            DrawPointMarker(1, start.x, start.y);
            marks.Add(start.x, start.y);
            elements[i].clear();
        }
        TVectorArray kept;
        size_t started = 0;
        for (const auto& r : records) {           // the layer may hold several paths, and each needs its header
            started += r.kind == KindContour;
            if (IsPathHeadKind(r.kind) || started == 0 || !elements[started - 1].empty()) kept.push_back(r);
        }
        UpdatePathBoxes(kept);
        WriteVectorFile(file, kept);
    }
    PutParam(CrossingMarksBlock, marks);
}
