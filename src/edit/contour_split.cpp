#include "edit/contour_split.h"

#include <algorithm>
#include <utility>

#include "edit/element_frame.h"
#include "edit/point_edits.h"
#include "paths/orientation.h"
#include "services/current_command.h"
#include "services/program_texts.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/redraw.h"
#include "ui/main_window.h"
#include "ui/world_view.h"

// --- in two along a line, or one out of two ------------------------------------------------------

namespace {

constexpr int MessageOpen = 1641;

// Both new contours have the line between the two points.
std::vector<TContour> SplitBetween(const TContour& contour, size_t first, size_t second)
{
    if (first > second) std::swap(first, second);
    TContour outer = contour, inner = Piece(contour, first, second);
    inner.closed = true;
    outer.points.erase(outer.points.begin() + first + 1, outer.points.begin() + second);
    inner.end = inner.points[0];
    return {outer, inner};
}

bool AreNeighbours(const TContour& contour, size_t first, size_t second)
{
    const size_t n = contour.points.size(), apart = (second + n - first) % n;
    return apart <= 1 || apart + 1 == n;
}

// One runs around the other as the nesting of contours wants it. Nothing: they are too small to tell.
std::vector<TContour> Oriented(const TContour& first, const TContour& second)
{
    auto records = RecordsOf(first);
    AddContour(records, second);
    records = OrientedContours(records);
    std::vector<TContour> contours;
    ChangeElements(records, [&](TElement& element) {
        Append(contours, element.shapes);
        return false;
    });
    return contours;
}

// Around the first, over a bridge, around the second and back over the same bridge.
std::optional<TContour> Bridged(const TContour& first, const TContour& second, const TVectorRecord& from, const TVectorRecord& to)
{
    const auto contours = Oriented(first, second);
    if (contours.size() != 2 || !contours[0].closed || !contours[1].closed) return {};
    const auto round = [](const TContour& contour, const TVectorRecord& at) {
        const size_t start = NearestPoint(contour, at);
        return Run(contour, start, start + contour.points.size());
    };
    const auto around = round(contours[1], to);
    TContour joined{first.start, round(contours[0], from), true};
    Append(joined.points, around);
    joined.end = joined.points[0];
    return joined;
}

}  // namespace

void SplitContour()
{
    constexpr int promptFirst = 50, promptSecond = 51;
    TLayerEdit edit;
    if (!edit.Begin()) return;
    edit.overlay.Add([] { DrawDirectionArrows(CurrentLayerFile(), false); });
    const auto contour = edit.Pick(promptFirst, 0);
    if (!contour) return;
    if (!contour->closed) return ErrorBox(MessageOpen);
    const size_t first = NearestPoint(*contour, contour->place);
    Mark(edit.overlay, contour->points[first]);
    const auto at = edit.Ask(promptSecond);
    if (!at) return;

    const size_t second = NearestPoint(*contour, *at);
    const auto other = FindNearestRecord(edit.records, {at->kind, at->x, at->y}, 0);
    if (other.record.kind != KindEmpty && other.distance < PointDistance(contour->points[second], *at)) {
        const auto next = edit.Take(other.record, 0);
        if (!next) return;
        if (!next->closed) return ErrorBox(MessageOpen);
        const auto joined = Bridged(*contour, *next, contour->points[first], other.record);
        if (!joined) return SignalBeep();
        edit.PutJoined(*contour, *next, *joined);
    } else {
        if (AreNeighbours(*contour, first, second)) return SignalBeep();
        edit.Put(*contour, SplitBetween(*contour, first, second));
    }
    edit.Store();
}

// --- opened at points ----------------------------------------------------------------------------

namespace {

// At every point that the test wants, but not at the ends.
std::vector<TContour> SplitWhere(const TContour& contour, const std::function<bool(const TVectorRecord&)>& wanted)
{
    std::vector<TContour> pieces;
    size_t start = 0;
    for (size_t i = 1; i < SegmentCount(contour); i++) {
        if (!wanted(contour.points[i])) continue;
        pieces.push_back(Piece(contour, start, i));
        start = i;
    }
    if (start == 0) return {contour};
    pieces.push_back(Piece(contour, start, SegmentCount(contour)));
    return pieces;
}

TVectorArray NearPoint(const TVectorArray& records, const TVectorRecord& cursor)
{
    const auto found = FindNearestRecord(records, {cursor.kind, cursor.x, cursor.y}, 0);
    if (found.record.kind == KindEmpty || found.distance >= PickReach()) return {};
    return {{KindContour, found.record.x, found.record.y, 0}};
}

}  // namespace

void SplitContourAtPoint()
{
    TLayerEdit edit;
    if (!edit.Begin(EditAsksPaths | EditClearsMarkers)) return;
    const TFreeCursor picks;
    const auto at = edit.Place({PromptPoint}, [&](const TVectorRecord& cursor) { return NearPoint(edit.records, cursor); });
    if (!at) return;
    const auto box = DragBoxFromPoint(*at);
    const auto near = NearPoint(edit.records, *at);
    if (!box && near.empty()) return SignalBeep();
    const auto wanted = [&](const TVectorRecord& point) {
        return box ? IsInside(point, *box) : PointDistance(point, near[0]) < 1 / ScaleX;
    };
    TVectorArray cuts;
    ChangeElements(edit.records, [&](TElement& element) {
        std::vector<TContour> pieces;
        for (const auto& shape : element.shapes) {
            const auto parts = SplitWhere(shape, wanted);
            for (size_t i = 1; i < parts.size(); i++) cuts.push_back(parts[i].points[0]);
            Append(pieces, parts);
        }
        const bool changed = pieces.size() > element.shapes.size();
        if (changed) element.shapes = std::move(pieces);
        return changed;
    });
    if (!cuts.empty() && edit.Store()) ShowCuts(cuts);
}

// --- a point more, and closed --------------------------------------------------------------------

void InsertPoint()
{
    constexpr int promptSegment = 39, promptPoint = 53;
    TLayerEdit edit;
    if (!edit.Begin(EditAsksPaths | EditClearsMarkers)) return;
    TVectorRecord at;
    auto contour = edit.Pick(promptSegment, TakeBySegment, &at);
    if (!contour) return;
    size_t segment = NearestSegment(*contour, contour->place);
    if (segment == 0) return;
    auto line = Run(*contour, segment - 1, segment);
    auto point = edit.Place({promptPoint}, [&](const TVectorRecord& cursor) {
        return TVectorArray{{KindContour, line[0].x, line[0].y, 0}, cursor, {KindPoint, line[1].x, line[1].y, 0}};
    });
    if (!point && MouseState() == MouseRight && !CloseRequested) {         // on the line as it is
        segment = NearestSegment(*contour, at);
        line = Run(*contour, segment - 1, segment);
        point = NearestPointOnSegment(line[0], line[1], at);
    }
    const auto &from = line[0], &to = line[1];
    if (!point || SamePoint(*point, from) || SamePoint(*point, to)) return;
    TVectorArray inserted{*point};
    GiveDepths(inserted, from, to);
    contour->points.insert(contour->points.begin() + segment, inserted[0]);
    edit.Put(*contour, {*contour});
    edit.Store();
}

void ClosePickedContour()
{
    constexpr int promptContour = 45;
    TLayerEdit edit;
    if (!edit.Begin(EditAsksPaths)) return;
    auto contour = edit.Pick(promptContour, TakeBySegment);
    if (!contour || contour->closed || contour->points.size() < 3) return;
    Close(*contour, 0);
    edit.Put(*contour, {*contour});
    edit.Store();
}
