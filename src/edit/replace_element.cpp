#include "edit/replace_element.h"

#include <array>
#include <cmath>

#include "edit/element_frame.h"
#include "shell/services/program_texts.h"
#include "store/curve_points.h"
#include "store/plane_geometry.h"
#include "ui/main_window.h"

namespace {

// The part of a contour that is replaced, in the contour's direction. On a closed one it may go on over the start.
struct TSection {
    size_t from, to;
    bool overStart = false;
};

size_t FarEnd(const TContour& contour, const TSection& section) { return section.overStart ? section.to + contour.points.size() : section.to; }

// The point that closes a contour counts as its last one, not as its first.
size_t PickedPoint(const TContour& contour, const TVectorRecord& at)
{
    const size_t index = NearestPoint(contour, at);
    return index == 0 && contour.closed ? contour.points.size() : index;
}

std::optional<TSection> PickSection(TLayerEdit& edit, const TContour& contour, const TVectorRecord& first)
{
    constexpr int promptSecond = 51, promptBetween = 52;
    size_t from = PickedPoint(contour, first);
    Mark(edit.overlay, PointOf(contour, from));
    const auto second = AskPick(promptSecond);
    if (!second) return {};
    size_t to = PickedPoint(contour, *second);
    if (from == to) return {};
    if (to < from) std::swap(from, to);
    Mark(edit.overlay, PointOf(contour, to));
    const auto between = AskPick(promptBetween);
    if (!between) return {};
    const size_t segment = NearestSegment(contour, *between);
    if (segment > from && segment <= to) return TSection{from, to};
    if (!contour.closed) return {};
    return TSection{to, from, true};
}

bool HoldsPoint(const TContour& contour, const TSection& section) { return FarEnd(contour, section) - section.from >= 2; }

TContour WithSectionReplaced(const TContour& contour, const TSection& section, TVectorArray points)
{
    GiveDepths(points, PointOf(contour, section.from), PointOf(contour, section.to));
    TContour changed = contour;
    if (section.overStart) {
        const auto kept = Run(contour, section.to, section.from);
        points.insert(points.end(), kept.begin(), kept.end());
        changed.points = std::move(points);
        changed.end = changed.points[0];
        return changed;
    }
    const auto first = changed.points.begin() + ptrdiff_t(section.from) + 1, last = changed.points.begin() + ptrdiff_t(section.to);
    changed.points.insert(changed.points.erase(first, last), points.begin(), points.end());
    return changed;
}

std::vector<TContour> WithoutSection(const TContour& contour, const TSection& section)
{
    const auto piece = [&](size_t from, size_t to) { return TContour{contour.start, Run(contour, from, to)}; };
    std::vector<TContour> pieces;
    if (contour.closed) {
        pieces.push_back(section.overStart ? piece(section.to, section.from) : piece(section.to, section.from + contour.points.size()));
    } else {
        pieces = {piece(section.to, contour.points.size() - 1), piece(0, section.from)};
        std::erase_if(pieces, [](const TContour& left) { return left.points.size() < 2; });
    }
    return pieces;
}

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
        const double share = third / PointDistance(start, end);
        return TVectorRecord{KindPoint, float(start.x + (double(end.x) - start.x) * share), float(start.y + (double(end.y) - start.y) * share), 0};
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

std::optional<TVectorArray> PlaceShape(const TLayerEdit& edit, int promptText, const TVectorRecord& from, const TVectorRecord& to, const TShape& shape)
{
    const auto placed = edit.Place({promptText}, [&](const TVectorRecord& cursor) {
        auto band = shape(cursor);
        band.insert(band.begin(), {KindContour, from.x, from.y, 0});
        band.push_back({KindPoint, to.x, to.y, 0});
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
            if (tangents) return PlaceShape(edit, 1640, from, to, [&](const TVectorRecord& cursor) { return CurveBetween(from, cursor, to, *tangents); });
            InfoBox(GetProgramText(1886) + "\r\n" + GetProgramText(1887) + "\r\n" + GetProgramText(1888) + "\r\n" + GetProgramText(1889));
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
    const auto contour = edit.Pick(promptFirst, 0, true);
    if (!contour) return;
    const auto section = PickSection(edit, *contour, contour->place);
    if (!section || !HoldsPoint(*contour, *section)) return;
    if (kind == ReplaceByNothing) {
        edit.Put(*contour, WithoutSection(*contour, *section));
    } else {
        const auto points = NewPoints(edit, *contour, *section, kind);
        if (!points) return;
        edit.Put(*contour, {WithSectionReplaced(*contour, *section, *points)});
    }
    edit.Store();
}
