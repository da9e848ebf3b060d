#include "fonts/glyph_shapes.h"

#include <algorithm>
#include <cmath>
#include <functional>

#include "fonts/glyph_interpreter.h"
#include "fonts/glyph_vectors.h"
#include "paths/arc_fitting.h"
#include "paths/contours.h"
#include "paths/crossing_marks.h"
#include "paths/orientation.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "store/curve_points.h"
#include "store/elements.h"
#include "store/extents.h"
#include "store/plane_geometry.h"
#include "vectorops/contour_sorting.h"
#include "vectorops/merging.h"

namespace {

bool HasPlace(const TVectorRecord& r) { return r.kind != KindArc && r.kind != KindLayer; }

std::vector<TVectorArray> ContoursOfGlyph(const TVectorArray& glyph)
{
    std::vector<TVectorArray> contours;
    for (const auto& r : glyph) {
        if (r.kind == KindContour) contours.emplace_back();
        else if (contours.empty()) contours.push_back({{KindContour, 0, 0, 0}});       // the pen begins at the origin
        contours.back().push_back(r);
    }
    return contours;
}

TVectorRecord As(uint8_t kind, const TVectorRecord& point) { return {kind, point.x, point.y, 0}; }
TVectorRecord MirroredAt(const TVectorRecord& centre, const TVectorRecord& r) { return {r.kind, 2 * centre.x - r.x, 2 * centre.y - r.y, 0}; }

// Every piece is noted last record first, and in the end all of them are turned round.
TVectorArray ReversedContour(const TVectorArray& contour)
{
    TVectorArray backwards;
    auto pen = contour[0];
    size_t pieceBegins = 0;                   // there stands the point that it came from
    const auto reach = [&](const TVectorRecord& point, uint8_t kind) {
        backwards.insert(backwards.begin() + pieceBegins, As(kind, pen));
        pen = point;
    };
    for (const auto& r : std::span(contour).subspan(1)) {
        switch (r.kind) {
        case KindFirstControl: backwards.push_back(As(KindSecondControl, r)); continue;
        case KindSecondControl: backwards.push_back(As(KindFirstControl, r)); continue;
        case KindSplineControl: case KindLayer: backwards.push_back(r); continue;
        case KindPoint: case KindCurvePoint: case KindBezierEnd: case KindSplineEnd: reach(r, r.kind); break;
        case KindCurveEnd:
            backwards.push_back(MirroredAt(pen, r));
            break;
        case KindArc:
            backwards.push_back({KindArc, r.x, float(std::remainder(double(r.y) + r.z, 2 * Pi)), -r.z});
            pen = ArcEndPoint(pen, {r.x, r.y, r.z});
            break;
        }
        pieceBegins = backwards.size();
    }
    backwards.push_back(As(KindContour, pen));
    std::ranges::reverse(backwards);
    return backwards;
}

bool IsClosed(const TVectorArray& lines)
{
    constexpr float gap = 0.05f;
    return lines.size() > 3 && std::abs(lines.front().x - lines.back().x) <= gap && std::abs(lines.front().y - lines.back().y) <= gap;
}

// Each outer contour with its holes, which run the other way round. The largest contour is an outer one.
std::vector<TVectorArray> PartsOfOutline(std::vector<TVectorArray> contours)
{
    std::ranges::sort(contours, {}, [](const TVectorArray& contour) {
        const auto [min, max] = VectorArrayExtents(contour);
        return (max.x - min.x) * (max.y - min.y);
    });
    const bool outerDirection = ContourIsCounterClockwise(contours.back());
    std::vector<TVectorArray> parts, holes;
    for (auto& contour : contours) {
        if (ContourIsCounterClockwise(contour) != outerDirection) {
            holes.push_back(std::move(contour));
            continue;
        }
        const TOutline outline(contour);
        const auto isInside = [&](const TVectorArray& hole) { return std::ranges::all_of(hole, [&](const auto& r) { return outline.contains(r.x, r.y); }); };
        const auto own = std::ranges::partition(holes, std::not_fn(isInside));
        for (const auto& hole : own) Append(contour, hole);
        holes.erase(own.begin(), own.end());
        parts.push_back(std::move(contour));
    }
    return holes.empty() ? parts : std::vector<TVectorArray>();
}

bool CrossesItself(const TVectorArray& lines) { return FindCrossings(lines, false).crossings > 0; }

}  // namespace

TExtentsRecord GlyphExtents(const TVectorArray& glyph)
{
    const auto box = VectorArrayExtents(LinesOfGlyph(glyph));
    return box.min.x <= box.max.x ? box : TExtentsRecord{{KindBoxMin, 0, 0}, {KindBoxMax, 0, 0}};
}

void ShiftGlyph(TVectorArray& glyph, float leftwards)
{
    for (auto& r : glyph)
        if (HasPlace(r)) r.x -= leftwards;
}

void ScaleGlyph(TVectorArray& glyph, float raisedBy, float factor)
{
    for (auto& r : glyph) {
        if (r.kind != KindLayer) r.x *= factor;           // of an arc the radius
        if (HasPlace(r)) r.y = (r.y + raisedBy) * factor;
    }
}

float NormaliseGlyph(TVectorArray& glyph)
{
    const auto [min, max] = GlyphExtents(glyph);
    ShiftGlyph(glyph, min.x);
    return max.x - min.x;
}

TVectorArray ReversedGlyph(const TVectorArray& glyph)
{
    auto contours = ContoursOfGlyph(glyph);
    std::ranges::reverse(contours);
    std::ranges::transform(contours, contours.begin(), ReversedContour);
    return JoinContours(contours);
}

TVectorArray RepairGlyphOrientation(const TVectorArray& glyph)
{
    auto contours = ContoursOfGlyph(glyph);
    std::vector<TVectorArray> outlines;
    std::vector<TVectorArray*> closed;
    for (auto& contour : contours) {
        auto lines = LinesOfGlyph(contour);
        if (!IsClosed(lines)) continue;
        lines.push_back(As(KindPoint, lines[0]));
        outlines.push_back(std::move(lines));
        closed.push_back(&contour);
    }
    const auto parents = ContourParents(outlines);
    for (size_t i = 0; i < closed.size(); i++) {
        bool isHole = false;
        for (int around = parents[i]; around != NoParent; around = parents[around]) isHole = !isHole;
        if (ContourIsCounterClockwise(outlines[i]) == isHole) *closed[i] = ReversedContour(*closed[i]);
    }
    return JoinContours(contours);
}

TVectorArray WeldedGlyph(const TVectorArray& glyph)
{
    const auto lines = LinesOfGlyph(glyph);
    const auto parts = CrossesItself(lines) ? PartsOfOutline(SplitContours(lines)) : std::vector<TVectorArray>();
    if (parts.size() < 2) return glyph;
    std::optional welded = parts[0];
    for (size_t i = 1; i < parts.size() && welded; i++) welded = MergedContours(*welded, parts[i], MergeUnion);
    if (!welded || CrossesItself(*welded)) return glyph;
    const auto oriented = OrientedContours(*welded);
    const auto outerOf = [](const TVectorArray& records) { return SplitContours(records).front(); };
    return ContourIsCounterClockwise(outerOf(parts[0])) ? oriented : ReversedContours(oriented);       // as the other glyphs run
}

TVectorArray GlyphOfLines(const TVectorArray& drawing)
{
    const auto isCurve = [](int kind) { return (kind >= KindArc && kind <= KindCurvePoint) || kind == KindSplineControl || kind == KindSplineEnd; };
    const auto isStart = [](const auto& r) { return r.kind == KindContour; };
    TVectorArray lines;
    const auto dropLoneStart = [&] { if (!lines.empty() && isStart(lines.back())) lines.pop_back(); };
    for (const auto& r : drawing) {
        const bool starts = BeginsContour(r);
        if (starts) dropLoneStart();
        if (isCurve(r.kind) && !lines.empty()) lines.push_back(r);
        else if (starts || r.kind == KindPoint || r.kind == KindLine) lines.push_back(As(starts || lines.empty() ? KindContour : KindPoint, r));
    }
    dropLoneStart();
    const float tolerance = GetParam(GeneralBlock).ArcTolerance;
    return tolerance > 0 ? FitArcsInRecords(lines, {.mode = ArcsWithAngles | ArcsWithoutProgress, .tolerance = tolerance}) : lines;
}
