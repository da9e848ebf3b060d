#include "edit/contour_corners.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <utility>

#include "edit/element_frame.h"
#include "edit/point_edits.h"
#include "edit/point_input.h"
#include "edit/rubber_band.h"
#include "services/program_texts.h"
#include "store/curve_points.h"
#include "store/extents.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/vector_painter.h"
#include "ui/widgets/popup_menu.h"
#include "ui/widgets/status_line.h"
#include "ui/world_view.h"

static constexpr int MessageParallel = 437, ColorPicked = ColorRed, ColorPickedPoint = 13;

// --- a corner where points lie close together ----------------------------------------------------

namespace {

TExtentsRecord CatchBoxAround(const TVectorRecord& centre)
{
    const float width = float(CursorBoxHalfX) / ScaleX, height = float(CursorBoxHalfY) / ScaleY;
    return {{KindBoxMin, centre.x - width, centre.y - height}, {KindBoxMax, centre.x + width, centre.y + height}};
}

// The box goes with the cursor. With Ctrl it stays, and the cursor pulls it to another size.
std::optional<TVectorRecord> AskPointWithCatchBox(int promptText)
{
    constexpr int firstSize = 12;             // pixels
    const auto sizeOf = [](int pixels) { return std::clamp(std::abs(pixels), 5, 100); };
    if (CursorBoxHalfX == 0) CursorBoxHalfX = CursorBoxHalfY = firstSize;
    const TFreeCursor picks;
    TPointInput input(GetProgramText(promptText), [](TVectorRecord2D&) {});
    std::optional<TVectorRecord> centre;
    while (input.Waits()) {
        if (CtrlKeyUp()) centre.reset();
        else if (!centre) centre = input.Cursor();
        else CursorBoxHalfX = sizeOf(CursorX - WorldToScreenX(centre->x)), CursorBoxHalfY = sizeOf(CursorY - WorldToScreenY(centre->y));
        input.Show(OutlineOf(CatchBoxAround(centre.value_or(input.Cursor()))));
    }
    if (!input.Given()) return {};
    return input.Point();
}

// Neighbouring points inside the box, with the way in and the way out.
struct TRun { size_t first, count; };
std::optional<TRun> RunInside(const TContour& contour, const TExtentsRecord& box)
{
    const size_t n = contour.points.size();
    const auto inside = [&](size_t i) { return IsInside(PointOf(contour, i), box); };
    for (size_t first = contour.closed ? 0 : 1; first < n; first++) {
        if (!inside(first) || inside(first + n - 1)) continue;
        size_t count = 1;
        while (inside(first + count)) count++;
        const bool leaves = contour.closed || first + count < n;
        if (leaves && count >= 2) return TRun{first, count};
    }
    return {};
}

std::optional<TVectorRecord> CornerOf(const TContour& contour, const TRun& run)
{
    const size_t n = contour.points.size(), last = run.first + run.count - 1;
    const auto &before = PointOf(contour, run.first + n - 1), &after = PointOf(contour, last + 1);
    const auto corner = MeetingPoint(before, PointOf(contour, run.first), PointOf(contour, last), after);
    if (!corner || SamePoint(*corner, before) || SamePoint(*corner, after)) return {};
    TVectorArray point{*corner};
    GiveDepths(point, before, after);
    return point[0];
}

bool Accepts(const TVectorRecord& picked, const TVectorRecord& corner)
{
    constexpr int questionAccept = 44;
    constexpr float farAway = 3;              // half heights of the box
    if (PointDistance(picked, corner) <= farAway * float(CursorBoxHalfY) / ScaleY) return true;
    PrintStatusLine(-1, GetProgramText(questionAccept));
    TRubberBand way;
    way.Show(BandBetween(picked, corner));
    WaitMouseRelease();
    const bool accepted = WaitYesNo();
    way.Hide();
    ClearStatusLine();
    return accepted;
}

// A tab that begins or ends between them would be lost.
bool HasDepthChange(const TContour& contour, const TRun& run)
{
    const size_t n = contour.points.size(), behind = run.first + run.count;
    for (size_t i = run.first; i < behind; i++) {
        const auto& next = i + 1 == n && contour.closed ? contour.end : PointOf(contour, i + 1);
        if (i % n != 0 && PointOf(contour, i).kind != next.kind) return true;
    }
    return false;
}

void ReplaceRun(TContour& contour, const TRun& run, const TVectorRecord& corner)
{
    auto& points = contour.points;
    const size_t n = points.size(), behind = run.first + run.count;
    const auto erase = [&](size_t first, size_t last) { return points.erase(points.begin() + first, points.begin() + last); };
    if (run.first > 0 && behind <= n) {
        points.insert(erase(run.first, behind), corner);
        return;
    }
    if (run.first > 0) erase(run.first, n);
    erase(1, run.first > 0 ? behind - n : behind);
    ReplaceStart(contour, {corner});
}

}  // namespace

void ExtendToCorner()
{
    constexpr int promptCorner = 64;
    TLayerEdit edit;
    if (!edit.Begin()) return;
    const auto at = AskPointWithCatchBox(promptCorner);
    if (!at) return;
    const auto box = CatchBoxAround(*at);
    std::optional<TVectorRecord> corner;
    bool severalDepths = false;
    ChangeElements(edit.records, [&](TElement& element) {
        TVectorArray records;
        AddElement(records, element);
        for (auto& shape : element.shapes) {
            auto run = corner || edit.refused ? std::nullopt : RunInside(shape, box);
            if (run && edit.Refuses(records, shape)) run.reset();
            if (run) severalDepths = HasDepthChange(shape, *run);
            if (run && !severalDepths) corner = CornerOf(shape, *run);
            if (!run || !corner) continue;
            ReplaceRun(shape, *run, *corner);
            return true;
        }
        return false;
    });
    if (edit.refused) return;
    if (!corner) return severalDepths ? TellOfDepths() : SignalBeep();
    if (Accepts(*at, *corner)) edit.Store();
}

// --- trimmed where two lines meet ----------------------------------------------------------------

void SplitAtIntersection()
{
    constexpr int promptFirst = 1227, promptSecond = 1228;
    TLayerEdit edit;
    if (!edit.Begin()) return;
    const auto contour = edit.Pick(promptFirst, TakeBySegment);
    if (!contour) return;
    const size_t first = NearestSegment(*contour, contour->place);
    if (first == 0) return;
    const auto from = contour->points[first - 1], to = PointOf(*contour, first);
    edit.overlay.Add([from, to] {
        SetDrawMode(CopyMode, ColorPickedPoint);
        DrawArrowHead(from, to);
    });
    const auto at = edit.Ask(promptSecond);
    if (!at) return;
    const size_t second = NearestSegment(*contour, *at), apart = std::max(first, second) - std::min(first, second);
    if (apart < 2 || (contour->closed && apart + 1 == SegmentCount(*contour))) return SignalBeep();       // they meet already
    const auto crossing = MeetingPoint(from, to, contour->points[second - 1], PointOf(*contour, second));
    if (!crossing) return ErrorBox(MessageParallel);

    TVectorArray corner{*crossing};
    GiveDepths(corner, from, PointOf(*contour, second));
    TContour trimmed = *contour;
    if (first < second) {
        const auto start = trimmed.points.begin();
        trimmed.points.insert(trimmed.points.erase(start + first, start + second), corner[0]);
    } else {                                  // what lies between them, closed
        trimmed.points = Run(*contour, second, first - 1);
        trimmed.points.insert(trimmed.points.begin(), corner[0]);
        trimmed.closed = true;
        trimmed.end = corner[0];
    }
    edit.Put(*contour, {trimmed});
    edit.Store();
}

void SplitVector()
{
    TLayerEdit edit;
    if (!edit.Begin()) return;
    TVectorRecord at;
    const auto contour = edit.Pick(PromptPoint, TakeBySegment, &at);
    if (!contour) return;
    const size_t segment = NearestSegment(*contour, at);
    if (segment == 0) return;
    const auto line = Run(*contour, segment - 1, segment);
    const auto &from = line[0], &to = line[1];
    if (!PointSegmentDistanceSq(from, to, at)) return SignalBeep();
    TVectorArray cut{*NearestPointOnSegment(from, to, at)};
    GiveDepths(cut, from, to);
    TContour before = Piece(*contour, 0, segment - 1), after = Piece(*contour, segment, SegmentCount(*contour));
    if (!SamePoint(before.points.back(), cut[0])) before.points.push_back(cut[0]);
    if (!SamePoint(after.points.front(), cut[0])) after.points.insert(after.points.begin(), cut[0]);
    if (before.points.size() < 2 || after.points.size() < 2) return SignalBeep();      // at an end: a hole would be left there
    edit.Put(*contour, {before, after});
    if (edit.Store()) ShowCuts(cut);
}

// --- plain shapes --------------------------------------------------------------------------------

namespace {

TContour ShapeIn(const TExtentsRecord& box, TContourShape shape, bool counterClockwise)
{
    TContour contour;
    if (shape == ShapeRectangle) {
        contour.points = OutlineOf(box);
        contour.points[0].kind = KindPoint;
        if (!counterClockwise) std::swap(contour.points[1], contour.points[3]);
    } else {
        const double width = double(box.max.x) - box.min.x, height = double(box.max.y) - box.min.y;
        const double radiusX = shape == ShapeCircle ? (width + height) / 4 : width / 2,
            radiusY = shape == ShapeCircle ? radiusX : height / 2;
        contour.points = {{KindPoint, float(box.min.x + width / 2 + radiusX), float(box.min.y + height / 2), 0}};
        ArcToPointsDistinct(contour.points, TVectorRecord(contour.points[0]), radiusX, radiusY, 0, counterClockwise ? 2 * Pi : -2 * Pi);
    }
    contour.points.pop_back();
    contour.closed = true;
    return contour;
}

// The contours in a box may run either way, so the user chooses. Nothing: cancelled.
std::optional<bool> AskCounterClockwise()
{
    TPopupMenuRecord menu{.X = CursorX, .Y = CursorY - 32, .Title = GetProgramText(1656),
                          .Entries = {{GetProgramText(356), "DrehPositiv"}, {GetProgramText(357), "DrehNegativ"}}, .Marked = 1};
    const int chosen = ShowPopupMenu(menu);
    if (chosen < 1) return {};
    return chosen == 1;
}

bool HasSize(const TExtentsRecord& box)
{
    return box.max.x - box.min.x > SamePointDistance && box.max.y - box.min.y > SamePointDistance;
}

TExtentsRecord BoxAround(std::span<const TContour> contours)
{
    TVectorArray points;
    for (const auto& contour : contours) Append(points, contour.points);
    return VectorArrayExtents(points);
}

// Each shape of a group gets one of its own.
void ReplaceClicked(TLayerEdit& edit, const TVectorRecord& at, TContourShape shape)
{
    int replaced = 0;
    bool refused = false;
    const bool changed = edit.ChangePicked(at, {}, [&](TElement& element) {
        for (auto& contour : element.shapes) {
            const auto box = BoxAround({&contour, 1});
            if (!HasSize(box)) continue;
            const auto depth = EvenDepth({&contour, 1});
            refused = !depth;
            if (refused) return false;
            contour = ShapeIn(box, shape, ContourIsCounterClockwise(RecordsOf(contour)));
            GiveDepth(contour, *depth);
            replaced++;
        }
        return replaced > 0;
    });
    if (changed) edit.Store();
    else if (!refused) SignalBeep();
}

// One shape takes the place of all contours in a box.
void ReplaceInBox(TLayerEdit& edit, const TVectorRecord& at, const TExtentsRecord& box, TContourShape shape)
{
    std::vector<TContour> picked;
    edit.ChangePicked(at, box, [&](TElement& element) {
        Append(picked, element.shapes);
        return false;
    });
    const auto around = BoxAround(picked);
    if (!HasSize(around)) return SignalBeep();
    const auto depth = EvenDepth(picked);
    if (!depth) return;
    edit.overlay.Add([=] { DrawVectors(RecordsOf(ShapeIn(around, shape, true)), ColorPicked); });
    const auto counterClockwise = AskCounterClockwise();
    if (!counterClockwise) return;
    auto successor = ShapeIn(around, shape, *counterClockwise);
    GiveDepth(successor, *depth);
    edit.ChangePicked(at, box, [&](TElement& element) {
        element = {};
        if (!successor.points.empty()) element.shapes = {std::exchange(successor, {})};
        return true;
    });
    edit.Store();
}

}  // namespace

void ReplaceContourByShape(TContourShape shape)
{
    TLayerEdit edit;
    if (!edit.Begin()) return;
    const auto at = edit.Ask(PromptPoint);
    if (!at) return;
    const auto box = DragBoxFromPoint(*at);
    if (box) ReplaceInBox(edit, *at, *box, shape);
    else ReplaceClicked(edit, *at, shape);
}
