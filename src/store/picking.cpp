// Picking: the nearest element to a click, the elements in a box, on one layer or all.
#include <algorithm>
#include <cmath>
#include <utility>

#include "platform/window.h"
#include "services/file_handles.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/file_changes.h"
#include "store/file_contents.h"
#include "store/layer_files.h"
#include "store/passes.h"
#include "store/plane_geometry.h"
#include "store/selection.h"
#include "store/undo.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/vector_painter.h"
#include "ui/widgets/buttons.h"
#include "ui/world_view.h"

namespace {

constexpr int ColorMarked = 13;
constexpr int ClickReach = 20, SmallestBox = 6;           // pixels
constexpr float StartHandicap = 0.0002f;                  // where one contour ends and the next begins, the first one wins

bool HasPlace(int kind) { return (kind >= KindPoint && kind <= KindLine) || kind == KindCurvePoint || StartsElement(kind); }

struct TNearest { size_t index = 0; float distance = 0; bool found = false; };

TNearest NearestRecord(std::span<const TVectorRecord> records, TVectorRecord2D at, float limit, bool bySegment, float handicap = StartHandicap)
{
    const TVectorRecord point{KindPoint, at.x, at.y, 0};
    TNearest best{0, limit};
    TVectorRecord previous;
    for (size_t i = 0; i < records.size(); i++) {
        const auto r = records[i];
        if (!HasPlace(r.kind)) continue;
        const auto before = std::exchange(previous, r);
        const bool isStart = BeginsContour(r), line = bySegment && !isStart && before.kind != KindEmpty;
        if (bySegment && isStart) continue;
        // Most lie too far off to measure.
        const float reach = best.distance, left = line ? std::min(+before.x, +r.x) : r.x, right = line ? std::max(+before.x, +r.x) : r.x;
        const float low = line ? std::min(+before.y, +r.y) : r.y, high = line ? std::max(+before.y, +r.y) : r.y;
        if (left - point.x >= reach || point.x - right >= reach || low - point.y >= reach || point.y - high >= reach) continue;
        const float distance = line ? SegmentDistance(before, r, point) : PointDistance(r, point) + (StartsElement(r.kind) ? handicap : 0);
        if (distance < best.distance) best = {i, distance, true};
    }
    return best;
}

TPickedElements CutOut(TVectorArray&& records, TElementRange element)
{
    const auto first = records.begin() + element.first, last = records.begin() + element.last;
    int number = 0;
    for (size_t i = 0; i < element.first; i = ElementEnd(records, i)) number++;
    TPickedElements split{{first, last}, std::move(records), element.first, {number}};
    split.staying.erase(first, last);
    return split;
}

template <class T>
TPickedElements PickElementsIf(const TVectorArray& records, T takes)         // the data of tool paths stay
{
    TPickedElements split;
    int number = 0;
    for (auto r = records.begin(); r != records.end(); number++) {
        const auto end = records.begin() + ElementEnd(records, r - records.begin());
        const bool isTaken = IsPlace(*r) && takes(std::span(r, end));
        if (isTaken) split.numbers.push_back(number);
        auto& side = isTaken ? split.taken : split.staying;
        side.insert(side.end(), r, end);
        r = end;
    }
    return split;
}

bool IsInside(const TVectorRecord& r, const TExtentsRecord& box)
{
    return r.x >= box.min.x && r.x <= box.max.x && r.y >= box.min.y && r.y <= box.max.y;
}

bool TakeOver(std::string_view source, const TPickedElements& split, std::string_view target, bool cut)
{
    if (cut ? MoveRecords(source, split.staying, target, split.taken) : AppendVectorFile(target, split.taken)) return true;
    ErrorBox(MessageShortWrite);
    return false;
}

void DrawTaken(const TVectorArray& taken, int flags)
{
    if (flags & TakeInPlateColor) DrawVectors(taken, PolygonColorIndex);
    else if (flags & TakeDrawn) DrawVectors(taken, ColorSelected);
}

// Elements are safe in the selection file from the moment they leave their layer. They light up before that:
// a large layer takes longer to write than to search.
bool TakeIntoSelection(std::string_view source, const TPickedElements& split, int flags)
{
    if (split.taken.empty()) return false;
    DrawTaken(split.taken, flags);
    Present();
    const bool wasActive = SelectionActive;
    if (BeginSelection()) {
        const bool hasPlaces = (flags & TakeCuts) && source == CurrentLayerFile();
        if ((!hasPlaces || KeepPlacesInLayer(split.taken, split.numbers)) && TakeOver(source, split, SelectionFile, flags & TakeCuts)) return true;
        SetSelectionActive(wasActive);
    }
    DrawVectors(split.taken, CurrentLayerColor());
    return false;
}

void DrawRubberBox(const TVectorRecord2D& a, const TVectorRecord2D& b)
{
    HideSoftCursor();
    SetDrawMode(XorMode, XorColorIndex);
    DrawWorldRect({a, b});
}

// From the point where the button went down to where it comes up, drawn on the way.
TExtentsRecord DragRubberBox()
{
    const auto corner = CursorWorldPos;
    auto other = corner;
    DrawRubberBox(corner, other);
    while (MouseState() == MouseLeft) {
        TrackCursor();
        if (CursorWorldPos.x == other.x && CursorWorldPos.y == other.y) continue;
        DrawRubberBox(corner, other);
        other = CursorWorldPos;
        DrawRubberBox(corner, other);
    }
    DrawRubberBox(corner, other);
    return {{KindBoxMin, std::min(+corner.x, +other.x), std::min(+corner.y, +other.y)},
            {KindBoxMax, std::max(+corner.x, +other.x), std::max(+corner.y, +other.y)}};
}

bool IsClick(const TExtentsRecord& box)
{
    return (box.max.x - box.min.x) * ScaleX <= SmallestBox && (box.max.y - box.min.y) * ScaleX <= SmallestBox;
}

// The click that chose the command counts; that of Enter would be gone after another look.
void WaitForPick()
{
    LastKey = NoKey;
    while (MouseState() == MouseNone && !(ExtendedKeyFlag && LastKey == KeyF1)) TrackCursor();
}

void PickEverything(std::string_view file, int flags)
{
    constexpr float everywhere = 1e8f;
    if (file == CurrentLayerFile() && !(flags & (PickKeepsSource | PickAddsInPlateColor))) SelectWholeCurrentLayer();
    else TakeElementsInBox(file, {{KindBoxMin, -everywhere, -everywhere}, {KindBoxMax, everywhere, everywhere}}, flags);
}

}  // namespace

float PickReach() { return ClickReach / ScaleX; }

TPickedElements PickElementAt(TVectorArray records, TVectorRecord2D point, int flags)
{
    const auto nearest = NearestRecord(records, point, PickReach(), flags & TakeBySegment);
    if (!nearest.found) return {{}, std::move(records)};
    const auto element = ElementAround(records, nearest.index);
    const auto all = flags & TakeWithPasses ? records : TVectorArray{};
    auto picked = CutOut(std::move(records), element);
    if (!(flags & TakeWithPasses) || !HasOtherPasses(picked.taken, picked.staying)) return picked;
    return PickElementsIf(all, [way = WayOf(picked.taken)](auto other) { return WayOf(other) == way; });
}

TPickedElements PickElementsInBox(const TVectorArray& records, const TExtentsRecord& box, int flags)
{
    const auto inside = [&](const TVectorRecord& r) { return ChangesFeed(r.kind) ? !(flags & PickByVertex) : IsInside(r, box); };
    return PickElementsIf(records, [&](auto element) {
        return flags & PickByVertex ? std::ranges::any_of(element, inside) : std::ranges::all_of(element, inside);
    });
}

float DistanceBy(TMetric metric, float dx, float dy) { return metric == AlongAxes ? std::abs(dx) + std::abs(dy) : std::hypot(dx, dy); }

TPickedElements PickElementNearestEnd(TVectorArray records, TVectorRecord2D point, float limit, TMetric metric)
{
    TElementRange nearest{0, 0};
    for (const auto& element : ElementsOf(records)) {
        if (records[element.first].kind != KindContour) continue;
        const auto compare = [&](size_t end) {
            const float distance = DistanceBy(metric, records[end].x - point.x, records[end].y - point.y);
            if (distance < limit) limit = distance, nearest = element;
        };
        size_t last = element.first;
        for (size_t i = element.first; i < element.last; i++) {
            if (!HasPlace(records[i].kind)) continue;
            if (StartsGroupShape(records[i])) compare(last), compare(i);
            last = i;
        }
        compare(element.first), compare(last);
    }
    return CutOut(std::move(records), nearest);
}

bool TakeElementFromFile(std::string_view file, TVectorRecord2D point, int flags)
{
    return TakeIntoSelection(file, PickElementAt(ReadVectorFile(file), point, flags | TakeWithPasses), flags);
}

bool TakeElementsInBox(std::string_view file, const TExtentsRecord& box, int flags)
{
    const int take = (flags & PickKeepsSource ? 0 : TakeCuts) | (flags & PickAddsInPlateColor ? TakeInPlateColor : TakeDrawn);
    return TakeIntoSelection(file, PickElementsInBox(ReadVectorFile(file), box, flags), take);
}

TFoundRecord FindNearestRecordInFile(std::string_view file, TVectorRecord2D point, int flags)
{
    return FindNearestRecord(ReadVectorFile(file), point, flags);
}

TFoundRecord FindNearestRecord(std::span<const TVectorRecord> records, TVectorRecord2D point, int flags)
{
    const auto nearest = NearestRecord(records, point, TFoundRecord{}.distance, flags & FindSegments, flags & FindStartsAsPoints ? 0 : StartHandicap);
    if (!nearest.found) return {};
    const auto& r = records[nearest.index];
    if (flags & FindMarksResult) {
        SetDrawMode(CopyMode, ColorMarked);
        DrawSquareMarker(2, r.x, r.y);
    }
    return {r, int32_t(nearest.index), nearest.distance};
}

TFoundRecord NearestRecordAnyLayer(TVectorRecord2D point, int flags)
{
    TFoundRecord best;
    const auto look = [&](const std::string& file) {
        const auto found = FindNearestRecordInFile(file, point, flags & (FindSegments | FindStartsAsPoints));
        if (found.record.kind != KindEmpty && found.distance < best.distance) best = found;
    };
    for (int layer = 0; layer <= HighestLayer; layer++) {
        if ((flags & FindInLayers) && LayerActive[layer] && LayerRecordCounts[layer] > 0) look(LayerFileName(layer));
        if ((flags & FindInPathLayers) && FileThere(WLayerFileName(layer))) look(WLayerFileName(layer));
    }
    if ((flags & FindMarksResult) && best.record.kind != KindEmpty) {
        SetDrawMode(CopyMode, ColorMarked);
        DrawSquareMarker(2, best.record.x, best.record.y);
    }
    return best;
}

TFoundRecord NearestSegmentInFile(std::string_view file, TVectorRecord2D point) { return FindNearestRecordInFile(file, point, FindSegments); }

void PickNearestElementAnyLayer(int flags)
{
    constexpr int withoutLayerButton = 128;
    if (MouseState() != MouseLeft) return;
    const auto point = CursorWorldPos;
    auto best = NearestSegmentInFile(CurrentLayerFile(), point);
    int layer = CurrentLayer;
    for (int other = 0; other <= HighestLayer; other++) {
        if (other == CurrentLayer || LayerRecordCounts[other] == 0 || !LayerActive[other]) continue;
        const auto found = NearestSegmentInFile(LayerFileName(other), point);
        if (found.record.kind == KindEmpty || found.distance >= best.distance) continue;
        best = found;
        layer = other;
    }
    if (best.record.kind == KindEmpty || !ReturnSelectionToLayer()) return;
    CurrentLayer = layer;
    if (!(flags & withoutLayerButton)) DrawLayerButton(layer, false);
    TakeElementFromFile(CurrentLayerFile(), point, flags & ~withoutLayerButton);
    UpdateCurrentLayerCount();
}

namespace {

struct TPick {
    bool adds;                                // to what is selected: Shift is held
    TExtentsRecord box;
};

TPick DragPick() { return {!ShiftKeyUp(), DragRubberBox()}; }

void SelectPicked(std::string_view file, int flags, const TPick& pick)
{
    if (!pick.adds && !(flags & PickAddsInPlateColor)) {
        if (!(flags & PickWithoutUndo)) TakeUndoSnapshot();
        if (!ReturnSelectionToFile(file)) return;
    }
    const int take = (flags & PickByVertex ? 0 : TakeBySegment) | (flags & PickKeepsSource ? 0 : TakeCuts);
    if (!IsClick(pick.box)) TakeElementsInBox(file, pick.box, flags);
    else TakeElementFromFile(file, pick.box.min, take | TakeDrawn | (flags & TakeInPlateColor));
    UpdateCurrentLayerCount();
}

}  // namespace

void PickVectors(std::string_view file, int flags)
{
    const TFreeCursor picks;
    WaitForPick();
    if (ExtendedKeyFlag && LastKey == KeyF1) return PickEverything(file, flags);
    if (MouseState() == MouseLeft) SelectPicked(file, flags, DragPick());
}

void SelectVectorsCommand(std::string_view file, int flags)
{
    const TFreeCursor picks;
    if (CtrlKeyUp()) {
        constexpr int nothingToAsk = 4;
        const auto clicked = MouseState() == MouseLeft ? std::optional(DragPick()) : std::nullopt;
        const auto place = CursorWorldPos;
        const int answer = ConfirmPathLayerEdit(CurrentLayerFile());
        CursorWorldPos = place;               // the pointer was in the question meanwhile
        if (answer < 2) return;
        if (answer < nothingToAsk) {
            TakeUndoSnapshot();
            WaitMouseRelease();
        }
        if (clicked) SelectPicked(file, flags, *clicked);
        else PickVectors(file, flags);
    } else {
        WaitForPick();
        PickNearestElementAnyLayer(TakeBySegment | TakeDrawn | TakeCuts);
    }
    WaitMouseRelease();
}

void DeselectPickedElements()
{
    WaitMouseRelease();
    if (!SelectionActive) return ErrorBox(MessageNothingThere);
    const TFreeCursor picks;
    WaitForPick();
    if (MouseState() != MouseLeft) return;
    const auto box = DragRubberBox();
    auto selected = ReadVectorFile(SelectionFile);
    const auto split = IsClick(box) ? PickElementAt(std::move(selected), box.min, TakeBySegment | TakeWithPasses) : PickElementsInBox(selected, box, 0);
    if (!split.taken.empty() && ReturnFromSelection(split)) DrawVectors(split.taken, CurrentLayerColor());
}
