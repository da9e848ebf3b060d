#include "fonts/glyph_shapes.h"

#include <algorithm>
#include <cmath>

#include "fonts/glyph_interpreter.h"
#include "fonts/glyph_vectors.h"
#include "paths/arc_fitting.h"
#include "paths/contours.h"
#include "services/general_settings.h"
#include "services/parameter_store.h"
#include "store/curve_points.h"
#include "store/extents.h"
#include "store/plane_geometry.h"
#include "vectorops/contour_sorting.h"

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
        backwards.insert(backwards.begin() + ptrdiff_t(pieceBegins), As(kind, pen));
        pen = point;
    };
    for (const auto& r : std::span(contour).subspan(1)) {
        switch (r.kind) {
        case GlyphBezierFirst: backwards.push_back(As(GlyphBezierSecond, r)); continue;
        case GlyphBezierSecond: backwards.push_back(As(GlyphBezierFirst, r)); continue;
        case GlyphSplineControl: backwards.push_back(r); continue;
        case KindPoint: case KindCurvePoint: case GlyphBezierEnd: case GlyphSplineEnd: reach(r, r.kind); break;
        case GlyphCurveDirection:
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
        for (int around = parents[i]; around != NoParent; around = parents[size_t(around)]) isHole = !isHole;
        if (ContourIsCounterClockwise(outlines[i]) == isHole) *closed[i] = ReversedContour(*closed[i]);
    }
    return JoinContours(contours);
}

TVectorArray GlyphOfLines(const TVectorArray& drawing)
{
    TVectorArray lines;
    for (const auto& contour : SplitContours(drawing))
        for (size_t i = 0; i < contour.size() && contour.size() > 1; i++) lines.push_back(As(i == 0 ? KindContour : KindPoint, contour[i]));
    const float tolerance = GetParam<TGeneralSettings>(GeneralBlock).ArcTolerance;
    return tolerance > 0 ? FitArcsInRecords(lines, {.mode = ArcsWithAngles | ArcsWithoutProgress, .tolerance = tolerance}) : lines;
}
