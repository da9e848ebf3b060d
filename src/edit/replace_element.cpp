#include "edit/replace_element.h"

#include <array>
#include <cmath>

#include "edit/contour_section.h"
#include "edit/element_frame.h"
#include "edit/rubber_band.h"
#include "services/program_texts.h"
#include "store/curve_points.h"
#include "store/plane_geometry.h"
#include "ui/main_window.h"

namespace {

// --- the shapes that take its place --------------------------------------------------------------

TVectorArray ArcBetween(const TVectorRecord& from, const TVectorRecord& by, const TVectorRecord& to)
{
    TVectorArray points;
    if (const auto arc = ArcThrough3Points(from, by, to); arc.sweep != 0) ArcToPoints(points, from, arc);
    if (!points.empty()) points.pop_back();
    return points;
}

// Where the curve leaves and meets the rest of the contour: a third of the way, towards the point that was next there.
struct TTangents { TVectorRecord from, to; };
std::optional<TTangents> TangentsOf(const TContour& contour, const TSection& section)
{
    const size_t n = contour.points.size();
    const auto &from = PointOf(contour, section.from), &to = PointOf(contour, section.to);
    const auto &afterFrom = PointOf(contour, section.from + 1), &beforeTo = PointOf(contour, section.to + n - 1);
    if (SamePoint(from, afterFrom) || SamePoint(to, beforeTo)) return {};
    const double third = PointDistance(from, to) / 3.0;
    const auto towards = [third](const TVectorRecord& start, const TVectorRecord& end) {
        return PointAlong(start, end, third / PointDistance(start, end));
    };
    return TTangents{towards(from, afterFrom), towards(to, beforeTo)};
}

TVectorArray CurveBetween(const TVectorRecord& from, const TVectorRecord& handle, const TVectorRecord& to, const TTangents& tangents)
{
    TVectorArray points;
    if (ShiftKeyUp()) BezierToPoints(points, std::array{from, handle, to}, CurveDivisions);
    else BezierToPoints(points, std::array{from, tangents.from, handle, tangents.to, to}, CurveDivisions);
    if (!points.empty()) points.pop_back();
    return points;
}

using TShape = std::function<TVectorArray(const TVectorRecord& cursor)>;       // the points between the section's ends

std::optional<TVectorArray> PlaceShape(const TLayerEdit& edit, int promptText, const TVectorRecord& from, const TVectorRecord& to, const TShape& shape,
                                       bool pulled = false)
{
    const auto placed = edit.Place({promptText}, [&](const TVectorRecord& cursor) {
        auto band = shape(cursor);
        band.insert(band.begin(), {KindContour, from.x, from.y, 0});
        band.push_back({KindPoint, to.x, to.y, 0});
        if (pulled) AddDotted(band, std::array{from, cursor, to});
        return band;
    });
    if (!placed) return {};
    return shape(*placed);
}

std::optional<TVectorArray> NewPoints(const TLayerEdit& edit, const TContour& contour, const TSection& section, TReplacement kind)
{
    const auto from = PointOf(contour, section.from), to = PointOf(contour, section.to);
    switch (kind) {
    case ReplaceByCorner: return PlaceShape(edit, 53, from, to, [](const TVectorRecord& cursor) { return TVectorArray{cursor}; });
    case ReplaceByArc: return PlaceShape(edit, 55, from, to, [&](const TVectorRecord& cursor) { return ArcBetween(from, cursor, to); });
    case ReplaceByCurve: {
        const auto tangents = TangentsOf(contour, section);
        const auto curve = [&](const TVectorRecord& cursor) { return CurveBetween(from, cursor, to, *tangents); };
        if (tangents) return PlaceShape(edit, 1640, from, to, curve, true);
        InfoBox(TextLines({1886, 1887, 1888, 1889}));
        return {};
    }
    default: return TVectorArray{};
    }
}

}  // namespace

void ReplaceElement(TReplacement kind)
{
    constexpr int promptFirst = 50;
    TLayerEdit edit;
    if (!edit.Begin(EditAsksPaths | EditClearsMarkers)) return;
    const auto contour = edit.Pick(promptFirst, 0);
    if (!contour) return;
    const auto section = PickSection(edit, *contour);
    if (!section || section->isWhole) return;
    if (kind == ReplaceByNothing) {
        edit.Put(*contour, WithoutSection(*contour, *section));
    } else {
        auto points = NewPoints(edit, *contour, *section, kind);
        if (!points) return;
        GiveDepths(*points, PointOf(*contour, section->from), PointOf(*contour, section->to));
        edit.Put(*contour, {WithSectionReplaced(*contour, *section, *points)});
    }
    edit.Store();
}
