#include "edit/element_frame.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <utility>

#include "edit/guide_lines.h"
#include "edit/point_input.h"
#include "services/command_names.h"
#include "services/current_command.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/layer_files.h"
#include "store/passes.h"
#include "store/path_header.h"
#include "store/plane_geometry.h"
#include "store/redraw.h"
#include "store/undo.h"
#include "tools/operation_list.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/vector_painter.h"
#include "ui/widgets/status_line.h"
#include "ui/world_view.h"

namespace {

constexpr int ColorPicked = ColorRed, ColorPickedPoint = 13, PickedPointSize = 2;
constexpr uint8_t KindGap = 254;              // no file has one; x is its number

float DistanceFrom(const TContour& contour, const TVectorRecord& at)
{
    const size_t segment = NearestSegment(contour, at);
    return segment == 0 ? PointDistance(contour.points[0], at) : SegmentDistance(contour.points[segment - 1], PointOf(contour, segment), at);
}

TVectorArray::const_iterator GapOf(const TPickedContour& picked, const TVectorArray& records)
{
    return std::ranges::find_if(records, [&](const TVectorRecord& r) { return r.kind == KindGap && r.x == float(picked.gap); });
}

void LevelWith(const TVectorRecord& reference, TVectorRecord2D& point)
{
    if (std::abs(point.x - reference.x) > std::abs(point.y - reference.y)) point.y = reference.y;
    else point.x = reference.x;
}

}  // namespace

void Mark(TOverlay& overlay, const TVectorRecord& point)
{
    overlay.Add([point] {
        SetDrawMode(CopyMode, ColorPickedPoint);
        DrawRecordSquareMarker(point, PickedPointSize);
    });
}

void ShowCuts(const TVectorArray& points)
{
    HideSoftCursor();
    for (const auto& point : points)
        for (const auto& [color, marker] : {std::pair{2, 1}, std::pair{4, 4}}) {
            SetDrawMode(CopyMode, color);
            DrawPointMarker(marker, point.x, point.y);
        }
}

void BeginAgain()
{
    if (MouseState() == MouseRight) WaitMouseRelease();
    MouseButtons = MouseLeft;
}

TLayerEdit::~TLayerEdit()
{
    if (answered && CommandHas(CurrentCommand, Repeats)) BeginAgain();
}

bool TLayerEdit::Begin(int confirmations)
{
    if (!PrepareCurrentLayerEdit(confirmations & ~EditClearsMarkers)) return false;
    records = ReadVectorFile(CurrentLayerFile());
    if (confirmations & EditClearsMarkers) properties.TakeFrom(records);
    return !records.empty();
}

std::optional<TVectorRecord> TLayerEdit::Ask(int promptText, TVectorRecord* newPoint)
{
    const auto at = AskPick(promptText, newPoint);
    answered |= at.has_value();
    return at;
}

std::optional<TPickedContour> TLayerEdit::Pick(int promptText, int flags, TVectorRecord* newPoint)
{
    const auto at = Ask(promptText, newPoint);
    if (!at) return {};
    return Take(*at, flags);
}

std::optional<TPickedContour> TLayerEdit::Take(const TVectorRecord& at, int flags)
{
    const auto distance = [&](const TContour& shape) { return DistanceFrom(shape, at); };
    auto contour = ContourIn(PickElementAt(std::move(records), {at.kind, at.x, at.y}, flags), at, distance);
    if (!contour) SignalBeep();
    return contour;
}

std::optional<TPickedContour> TLayerEdit::PickEnd(int promptText, float reach)
{
    const auto at = Ask(promptText);
    if (!at) return {};
    auto contour = TakeNearestEnd(*at, reach);
    if (!contour) SignalBeep();
    return contour;
}

std::optional<TPickedContour> TLayerEdit::TakeNearestEnd(const TVectorRecord& at, float limit)
{
    const auto distance = [&](const TContour& shape) { return EndDistance(shape, at); };
    return ContourIn(PickElementNearestEnd(std::move(records), {at.kind, at.x, at.y}, limit, ends), at, distance);
}

std::optional<TPickedContour> TLayerEdit::TakeNextEnd(const TPickedContour& picked, const TVectorRecord& at, float limit)
{
    std::optional<TPickedContour> next;
    const auto& shapes = picked.element.shapes;
    for (size_t i = 0; i < shapes.size(); i++)
        if (const float distance = EndDistance(shapes[i], at); i != picked.shape && distance < limit) {
            limit = distance;
            next = TPickedContour{shapes[i], at, picked.element, i, picked.gap};
        }
    if (auto other = TakeNearestEnd(at, limit); other || refused) return other;
    refused = next && ComesBackDeeper(RecordsOf(*next));
    if (refused) return RefuseForPasses(RecordsOf(*next)), std::nullopt;
    return next;
}

float TLayerEdit::EndDistance(const TContour& contour, const TVectorRecord& at) const
{
    const float toStart = Distance(contour.points.front(), at);
    return contour.closed ? toStart : std::min(toStart, Distance(contour.points.back(), at));
}

bool TLayerEdit::StartIsNearer(const TContour& contour, const TVectorRecord& at) const
{
    return Distance(contour.points.front(), at) <= Distance(contour.points.back(), at);
}

TVectorArray TLayerEdit::TakeElementsInBox(const TExtentsRecord& box)
{
    auto picked = PickElementsInBox(records, box, PickByVertex);
    records = std::move(picked.staying);
    if (picked.taken.empty()) SignalBeep();
    else ShowTaken(picked.taken);
    return std::move(picked.taken);
}

bool TLayerEdit::Refuses(std::span<const TVectorRecord> element, const TContour& shape)
{
    refused = ComesBackDeeper(RecordsOf(shape)) || HasOtherPasses(element, records);
    if (refused) RefuseForPasses(element);
    return refused;
}

void TLayerEdit::ShowTaken(const TVectorArray& taken)
{
    overlay.Add([taken] { DrawVectors(taken, ColorPicked); });
}

template <class F>
std::optional<TPickedContour> TLayerEdit::ContourIn(TPickedElements picked, const TVectorRecord& at, F distance)
{
    const auto& taken = picked.taken;
    records = std::move(picked.staying);
    if (taken.empty()) return {};
    auto element = ElementOf(taken);
    const auto shape = std::ranges::min_element(element.shapes, {}, distance);
    const auto place = records.begin() + picked.place;
    if (Refuses(taken, *shape)) {
        records.insert(place, taken.begin(), taken.end());
        return {};
    }
    records.insert(place, {KindGap, float(++gaps), 0, 0});
    ShowTaken(taken);
    const auto index = size_t(shape - element.shapes.begin());
    return TPickedContour{*shape, at, std::move(element), index, gaps};
}

std::optional<TVectorRecord> TLayerEdit::Place(const TPlacing& how, const TPreview& preview) const
{
    TPointInput input(GetProgramText(how.promptText), [&](TVectorRecord2D& point) {
        if (how.reference && !ShiftKeyUp()) LevelWith(*how.reference, point);
        SnapWhileEdited(point, records);
    });
    while (input.Waits()) input.Show(preview(input.Cursor()), how.notice);
    if (!input.Given()) return {};
    return input.Point();
}

void TLayerEdit::Put(const TPickedContour& picked, std::vector<TContour> successors)
{
    auto element = picked.element;
    const auto place = element.shapes.erase(element.shapes.begin() + picked.shape);
    element.shapes.insert(place, std::make_move_iterator(successors.begin()), std::make_move_iterator(successors.end()));
    TVectorArray changed;
    AddElement(changed, std::move(element));
    const auto gap = records.erase(GapOf(picked, records));
    records.insert(gap, changed.begin(), changed.end());
}

void TLayerEdit::PutJoined(TPickedContour picked, TPickedContour next, const TContour& joined)
{
    if (picked.gap == next.gap) {             // shapes of one group
        picked.element.shapes.erase(picked.element.shapes.begin() + std::min(picked.shape, next.shape));
        picked.shape = std::max(picked.shape, next.shape) - 1;
        return Put(picked, {joined});
    }
    const auto gap = GapOf(picked, records), other = GapOf(next, records);
    const bool sameTool = std::none_of(std::min(gap, other), std::max(gap, other), [](const TVectorRecord& r) { return IsPathHeadKind(r.kind); });
    if (gap < other && sameTool) std::swap(picked.gap, next.gap);
    Put(next, {});
    Put(picked, {joined});
}

bool TLayerEdit::ChangePicked(const TVectorRecord& at, const std::optional<TExtentsRecord>& box, const std::function<bool(TElement& element)>& change)
{
    if (box) {
        const auto pointInside = [&](const TVectorRecord& point) { return IsInside(point, *box); };
        const auto isInside = [&](const TContour& shape) { return std::ranges::all_of(shape.points, pointInside); };
        return ChangeElements(records, [&](TElement& element) { return std::ranges::all_of(element.shapes, isInside) && change(element); });
    }
    const auto clicked = PickElementAt(records, {at.kind, at.x, at.y}, TakeBySegment);
    if (clicked.taken.empty()) return false;
    if (HasOtherPasses(clicked.taken, clicked.staying)) return RefuseForPasses(clicked.taken), false;
    return ChangeElements(records, [&](TElement& element) { return element.record == clicked.place && change(element); });
}

bool TLayerEdit::Store()
{
    std::erase_if(records, [](const TVectorRecord& r) { return r.kind == KindGap; });
    UpdatePathBoxes(records);
    auto changed = records;
    if (!properties.PutBack(changed)) return overlay.Clear(), false;
    if (!std::exchange(undoTaken, true)) TakeUndoSnapshot();
    const bool stored = WriteVectorFile(CurrentLayerFile(), changed);
    UpdateCurrentLayerCount();
    overlay.Clear();
    if (!stored) ErrorBox(MessageShortWrite);
    return stored;
}

std::optional<TVectorRecord> AskPick(int promptText, TVectorRecord* newPoint)
{
    const TFreeCursor picks(!newPoint);
    TPointInput input(GetProgramText(promptText), [](TVectorRecord2D&) {});
    while (input.Waits()) {}
    ClearStatusLine();
    if (!input.Given()) return {};
    if (newPoint) *newPoint = input.Point();
    return input.Picked();
}

// --- where a contour starts ----------------------------------------------------------------------

void SetContourStartPosition()
{
    constexpr int promptContour = 1506, promptStart = 1507, messageOpen = 1508;
    TLayerEdit edit;
    if (!edit.Begin()) return;
    auto contour = edit.Pick(promptContour, TakeBySegment);
    if (!contour) return;
    if (!contour->closed) return ErrorBox(messageOpen);
    Mark(edit.overlay, contour->points[0]);
    const auto start = edit.Ask(promptStart);
    if (!start) return;
    StartAt(*contour, NearestPoint(*contour, *start));
    edit.Put(*contour, {*contour});
    if (!edit.Store()) return;
    SetDrawMode(CopyMode, 2);
    DrawRecordSquareMarker(contour->points[0], 3);        // until the next redraw
}
