#include "edit/point_edits.h"

#include <algorithm>
#include <cmath>

#include "edit/centring.h"
#include "edit/element_frame.h"
#include "edit/point_input.h"
#include "edit/rubber_band.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/layer_files.h"
#include "store/passes.h"
#include "store/plane_geometry.h"
#include "store/redraw.h"
#include "store/undo.h"
#include "tools/operation_list.h"
#include "ui/main_window.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/work_area.h"
#include "ui/world_view.h"

namespace {

std::string PlaceText(const TVectorRecord& point) { return "X=" + RealToText(0, 4, point.x) + " Y=" + RealToText(0, 4, point.y); }

}  // namespace

std::optional<TExtentsRecord> DragBoxFromPoint(const TVectorRecord& point)
{
    constexpr float smallest = 6;             // pixels
    const TFreeCursor picks;
    Delay(20);
    if (PollMouse() != MouseLeft) return {};
    const float x = point.x, y = point.y;
    float toX = x, toY = y;
    TRubberBand band;
    while (MouseState() != MouseNone) {
        toX = CursorWorldPos.x, toY = CursorWorldPos.y;
        band.Show(RectangleOutline(point, {KindPoint, toX, toY, 0}));
        TrackCursor();
    }
    toX = CursorWorldPos.x, toY = CursorWorldPos.y;
    if (std::abs(toX - x) <= smallest / ScaleX || std::abs(toY - y) <= smallest / ScaleY) return {};
    return TExtentsRecord{{KindBoxMin, std::min(x, toX), std::min(y, toY)}, {KindBoxMax, std::max(x, toX), std::max(y, toY)}};
}

// --- delete --------------------------------------------------------------------------------------

namespace {

bool DeleteNearestPoint(TLayerEdit& edit, const TVectorRecord& at)
{
    constexpr size_t smallestContour = 3;     // records; what is shorter goes as a whole
    auto contour = edit.Take(at, 0);
    if (!contour) return false;
    const bool whole = RecordsOf(*contour).size() < smallestContour;
    if (!whole) RemovePoint(*contour, NearestPoint(*contour, at));
    edit.Put(*contour, whole ? std::vector<TContour>{} : std::vector<TContour>{*contour});
    return true;
}

bool RemovePointsInside(TContour& contour, const TExtentsRecord& box)
{
    const auto inside = [&](const TVectorRecord& point) { return IsInside(point, box); };
    if (std::ranges::none_of(contour.points, inside)) return false;
    const auto firstLeft = std::ranges::find_if_not(contour.points, inside);
    if (contour.closed && firstLeft != contour.points.end()) StartAt(contour, firstLeft - contour.points.begin());
    else contour.flatStart |= firstLeft != contour.points.begin();
    std::erase_if(contour.points, inside);
    if (contour.points.size() < 2) contour.points.clear();
    return true;
}

bool DeletePointsInBox(TLayerEdit& edit, const TExtentsRecord& box)
{
    return ChangeElements(edit.records, [&](TElement& element) {
        bool changed = false;
        for (auto& shape : element.shapes) changed |= RemovePointsInside(shape, box);
        std::erase_if(element.shapes, [](const TContour& shape) { return shape.points.empty(); });
        return changed;
    });
}

}  // namespace

void DeletePoint()
{
    TLayerEdit edit;
    if (!edit.Begin(0)) return;
    const auto at = edit.Ask(PromptPoint);
    if (!at) return;
    const auto box = DragBoxFromPoint(*at);
    if (box ? DeletePointsInBox(edit, *box) : DeleteNearestPoint(edit, *at)) edit.Store();
}

void DeleteVector()
{
    TLayerEdit edit;
    if (!edit.Begin()) return;
    const auto contour = edit.Pick(PromptPoint, TakeBySegment);
    if (!contour) return;
    const size_t segment = NearestSegment(*contour, contour->place);
    if (segment == 0) return;
    std::vector<TContour> pieces{Piece(*contour, 0, segment - 1), Piece(*contour, segment, SegmentCount(*contour))};
    std::erase_if(pieces, [](const TContour& piece) { return piece.points.size() < 2; });
    edit.Put(*contour, std::move(pieces));
    edit.Store();
}

// --- move ----------------------------------------------------------------------------------------

namespace {

// The segments that a point would have elsewhere.
TVectorArray SegmentsAt(const TContour& contour, size_t index, const TVectorRecord& moved)
{
    TVectorArray lines;
    if (index > 0 || contour.closed) lines.push_back(PointOf(contour, index + contour.points.size() - 1));
    lines.push_back(moved);
    if (index + 1 < contour.points.size() || contour.closed) lines.push_back(PointOf(contour, index + 1));
    for (auto& point : lines) point.kind = KindPoint;
    lines[0].kind = KindContour;
    return lines;
}

bool MoveNearestPoint(TLayerEdit& edit, const TVectorRecord& at)
{
    auto contour = edit.Take(at, 0);
    if (!contour) return false;
    const size_t index = NearestPoint(*contour, at);
    auto& point = contour->points[index];
    auto moved = point;
    const auto placed = edit.Place({PromptPoint, &point, PlaceText(point)}, [&](const TVectorRecord& cursor) { return SegmentsAt(*contour, index, cursor); });
    if (placed) moved = {point.kind, placed->x, placed->y, point.z};
    if (point.kind == KindLine ? !EditPointCoordinates(moved) : !placed) return false;
    const bool endsThere = index == 0 && contour->end.kind == point.kind && contour->end.z == point.z;          // and not on a tab
    point = moved;
    if (endsThere) contour->end = moved;
    edit.Put(*contour, {*contour});
    return true;
}

void MoveInside(TVectorArray& records, const TExtentsRecord& box, const TVectorRecord& from, const TVectorRecord& to)
{
    for (auto& r : records)
        if (IsPlace(r) && IsInside(r, box)) r = {r.kind, r.x + (to.x - from.x), r.y + (to.y - from.y), r.z};
}

bool MovePointsInBox(TLayerEdit& edit, const TExtentsRecord& box)
{
    auto changed = edit.records;
    const auto taken = edit.TakeElementsInBox(box);
    if (taken.empty()) return false;
    const auto reference = *std::ranges::find_if(taken, [&](const TVectorRecord& r) { return IsInside(r, box); });
    const auto target = edit.Place({PromptPoint, &reference}, [&](const TVectorRecord& cursor) {
        auto moved = taken;
        MoveInside(moved, box, reference, cursor);
        PenUpPointsToStarts(moved);
        return moved;
    });
    if (!target) return false;
    MoveInside(changed, box, reference, *target);
    edit.records = std::move(changed);
    return true;
}

}  // namespace

void MovePoint()
{
    TLayerEdit edit;
    if (!edit.Begin()) return;
    const auto at = edit.Ask(PromptPoint);
    if (!at) return;
    const auto box = DragBoxFromPoint(*at);
    if (box ? MovePointsInBox(edit, *box) : MoveNearestPoint(edit, *at)) edit.Store();
}

// --- align ---------------------------------------------------------------------------------------

namespace {

// Across the whole view, wherever it is given.
TVectorArray LineAcrossView(const TSegment& line)
{
    const double dx = double(line.to.x) - line.from.x, dy = double(line.to.y) - line.from.y, length = std::hypot(dx, dy);
    if (length == 0) return {};
    const double reach = 2.0 * std::max(ViewMaxX - ViewMinX, ViewMaxY - ViewMinY), x = dx / length * reach, y = dy / length * reach;
    return {{KindContour, float(line.from.x - x), float(line.from.y - y), 0}, {KindPoint, float(line.to.x + x), float(line.to.y + y), 0}};
}

// A point on the line, or its angle.
std::optional<TSegment> AskLine(const TVectorRecord& base, const std::string& notice)
{
    constexpr int promptDirection = 119;
    TPointInput input(GetProgramText(promptDirection));
    input.fewestNumbers = 1;
    while (input.Waits()) input.Show(LineAcrossView({base, input.Cursor()}), notice);
    if (!input.Given()) return {};
    const auto typed = input.Typed();
    if (typed.Count != 1) return TSegment{base, input.Point()};
    if (std::abs(typed.Points[0].x) > 360) return TSegment{base, input.Pointed()};
    const double angle = typed.Points[0].x * Degree;
    return TSegment{base, {KindPoint, float(base.x + 10 * std::cos(angle)), float(base.y + 10 * std::sin(angle)), 0}};
}

TVectorRecord FootOn(const TSegment& line, const TVectorRecord& point)
{
    const double dx = double(line.to.x) - line.from.x, dy = double(line.to.y) - line.from.y, lengthSq = dx * dx + dy * dy;
    if (lengthSq == 0) return point;
    const double share = ((double(point.x) - line.from.x) * dx + (double(point.y) - line.from.y) * dy) / lengthSq;
    return {point.kind, float(line.from.x + dx * share), float(line.from.y + dy * share), point.z};
}

void ShowPoints() { DrawDirectionArrows(CurrentLayerFile(), true); }

}  // namespace

void AlignPoint()
{
    constexpr int promptBase = 118;
    TLayerEdit edit;
    if (!edit.Begin()) return;
    edit.overlay.Add(ShowPoints);
    auto contour = edit.Pick(PromptPoint, 0);
    if (!contour) return;
    const auto first = contour->points[NearestPoint(*contour, contour->place)];
    Mark(edit.overlay, first);
    TPointInput base(GetProgramText(promptBase), [](TVectorRecord2D&) {});
    while (base.Waits()) {}
    const auto line = AskLine(base.Given() ? base.Point() : first, PlaceText(first));
    if (!line) return;
    for (std::optional<TVectorRecord> at = contour->place; at; at = edit.Ask(PromptPoint)) {
        if (!contour) contour = edit.Take(*at, 0);
        if (!contour) continue;               // beside all points
        auto& point = contour->points[NearestPoint(*contour, *at)];
        point = FootOn(*line, point);
        edit.Put(*contour, {*contour});
        contour.reset();
        if (!edit.Store()) return;
        edit.overlay.Add(ShowPoints);
        edit.overlay.Add([line] { DrawVectors(LineAcrossView(*line), 13); });
    }
}

// --- depth ---------------------------------------------------------------------------------------

namespace {

std::optional<float> AskPointDepth(float depth)
{
    std::vector<TParamDialogItem> lines{{GetProgramText(2911), 'S', std::max(depth, 0.0f), 0, 9999.999f}};
    if (RunPlainParamDialog(GetProgramText(3300), lines)) return lines[0].Value;
    MouseButtons = MouseRight;                // as if a point had been refused
    return {};
}

void SetDepth(TContour& contour, size_t index, float depth)
{
    auto& point = contour.points[index];
    point = {KindLine, point.x, point.y, depth};
    if (index == 0) contour.end = point;
    contour.flatStart |= index == 1;
}

bool SetDepthInside(TLayerEdit& edit, const TExtentsRecord& box)
{
    const auto depth = AskPointDepth(0);
    if (!depth) return false;
    return ChangeElements(edit.records, [&](TElement& element) {
        bool changed = false;
        for (auto& shape : element.shapes)
            for (size_t i = 0; i < shape.points.size(); i++) {
                if (!IsInside(shape.points[i], box)) continue;
                SetDepth(shape, i, *depth);
                changed = true;
            }
        return changed;
    });
}

bool SetDepthOfNearestPoint(TLayerEdit& edit, const TVectorRecord& at)
{
    auto contour = edit.Take(at, 0);
    if (!contour) return false;
    const size_t index = NearestPoint(*contour, at);
    const auto depth = AskPointDepth(contour->points[index].z);
    if (!depth) return false;
    SetDepth(*contour, index, *depth);
    edit.Put(*contour, {*contour});
    return true;
}

}  // namespace

void EditPickedVector()
{
    TLayerEdit edit;
    if (!edit.Begin(EditAsksPaths | EditClearsMarkers)) return;
    const auto at = edit.Ask(PromptPoint);
    if (!at) return;
    const auto box = DragBoxFromPoint(*at);
    if (box ? SetDepthInside(edit, *box) : SetDepthOfNearestPoint(edit, *at)) edit.Store();
}

// --- direction -----------------------------------------------------------------------------------

void ReverseActiveContours()
{
    if (!ConfirmVectorFileEdit(SelectionFile, EditAsksPaths | EditAsksLines | EditClearsMarkers)) return;
    auto records = ReadVectorFile(SelectionFile);
    for (const auto& [first, last] : ElementsOf(records)) {
        const auto element = std::span(records).subspan(first, last - first);
        if (ComesBackDeeper(element)) return RefuseForPasses(element);
        if (SlopesOneWay(element)) return TellOfDepths();
    }
    ClearContourStartMarkers(records);
    ChangeElements(records, [](TElement& element) {
        std::ranges::for_each(element.shapes, Reverse);
        return true;
    });
    TakeUndoSnapshot();
    if (!WriteVectorFile(SelectionFile, records)) return;
    if (DisplayFlags & DisplayStartPoints) RedrawInMode(ModeDrawing);
}
