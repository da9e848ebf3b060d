#include "edit/contour_section.h"

#include <utility>

#include "services/program_texts.h"

// The point that closes a contour counts as its last one, not as its first.
static size_t PickedPoint(const TContour& contour, const TVectorRecord& at)
{
    const size_t index = NearestPoint(contour, at);
    return index == 0 && contour.closed ? contour.points.size() : index;
}

static size_t FarEnd(const TContour& contour, const TSection& section) { return section.overStart ? section.to + contour.points.size() : section.to; }

std::optional<TSection> PickSection(TLayerEdit& edit, const TPickedContour& contour)
{
    constexpr int promptSecond = 51, promptBetween = 52, messageNotBetween = 1235, messageTooShort = 1236;
    size_t from = PickedPoint(contour, contour.place);
    Mark(edit.overlay, PointOf(contour, from));
    const auto second = edit.Ask(promptSecond);
    if (!second) return {};
    size_t to = PickedPoint(contour, *second);
    if (from == to) return TSection{from, to, false, true};
    if (to < from) std::swap(from, to);
    Mark(edit.overlay, PointOf(contour, to));
    const auto between = edit.Ask(promptBetween);
    if (!between) return {};
    const size_t segment = NearestSegment(contour, *between);              // the nearest corner may lie on the other side
    const bool inside = segment > from && segment <= to;
    const TSection section = inside ? TSection{from, to} : TSection{to, from, true};
    const int refusal = !inside && !contour.closed ? messageNotBetween : FarEnd(contour, section) - section.from < 2 ? messageTooShort : 0;
    if (refusal == 0) return section;
    ErrorBox(refusal);
    return {};
}

TVectorArray PointsOf(const TContour& contour, const TSection& section) { return Run(contour, section.from, FarEnd(contour, section)); }

TContour WithSectionReplaced(const TContour& contour, const TSection& section, TVectorArray points)
{
    TContour changed = contour;
    if (section.overStart) {
        const auto kept = Run(contour, section.to, section.from);
        Append(points, kept);
        changed.points = std::move(points);
        changed.end = changed.points[0];
        changed.flatStart = true;
        return changed;
    }
    const auto first = changed.points.begin() + section.from + 1, last = changed.points.begin() + section.to;
    changed.points.insert(changed.points.erase(first, last), points.begin(), points.end());
    return changed;
}

std::vector<TContour> WithoutSection(const TContour& contour, const TSection& section)
{
    std::vector<TContour> pieces;
    if (contour.closed) {
        pieces.push_back(Piece(contour, section.to, section.overStart ? section.from : section.from + contour.points.size()));
    } else {
        pieces = {Piece(contour, section.to, contour.points.size() - 1), Piece(contour, 0, section.from)};
        std::erase_if(pieces, [](const TContour& left) { return left.points.size() < 2; });
    }
    return pieces;
}
