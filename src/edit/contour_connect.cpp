#include "edit/contour_connect.h"

#include <algorithm>

#include "edit/element_frame.h"
#include "edit/point_input.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/layer_files.h"
#include "store/passes.h"
#include "store/plane_geometry.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/vector_painter.h"
#include "ui/world_view.h"

namespace {

constexpr int PromptEnd = 50, PromptTarget = 51;

// A closed contour has both its ends where it starts.
TContour Opened(const TContour& contour)
{
    return contour.closed ? Piece(contour, 0, contour.points.size()) : contour;
}

TContour EndingWherePicked(const TLayerEdit& edit, const TPickedContour& picked)
{
    auto contour = Opened(picked);
    if (edit.StartIsNearer(contour, picked.place)) Reverse(contour);
    return contour;
}

void Append(TContour& contour, const TContour& next, float mergedGap)
{
    const bool merges = PointDistance(contour.points.back(), next.points.front()) <= mergedGap;
    contour.points.insert(contour.points.end(), next.points.begin() + merges, next.points.end());
}

TVectorArray LineTo(const TContour& contour, const TVectorRecord& cursor) { return BandBetween(contour.points.back(), cursor); }

// One that is too small to be seen gets a square.
void FlashGap(const TVectorRecord& from, const TVectorRecord& to)
{
    WaitMouseRelease();
    HideSoftCursor();
    DrawVectors(BandBetween(from, to), ColorSelected);
    if (PointDistance(from, to) * ScaleX <= 8) DrawRecordSquareMarker(MidpointRecord(from, to), 6);
    Delay(150);
}

}  // namespace

void ConnectStrokes()
{
    TLayerEdit edit;
    if (!edit.Begin()) return;
    const TFreeCursor picks;
    const auto picked = edit.PickEnd(PromptEnd);
    if (!picked) return;
    auto contour = EndingWherePicked(edit, *picked);
    const auto target = edit.Place({PromptTarget}, [&](const TVectorRecord& cursor) { return LineTo(contour, cursor); });
    if (!target) return;
    const float toOtherEnd = PointDistance(*target, contour.points.front());
    const auto next = edit.TakeNextEnd(*picked, *target, std::min(toOtherEnd, PickReach()));
    if (edit.refused) return;
    if (!next && toOtherEnd >= PickReach()) return SignalBeep();
    if (next) {
        auto turned = EndingWherePicked(edit, *next);
        Reverse(turned);
        Append(contour, turned, SamePointDistance);
        edit.PutJoined(*picked, *next, contour);
    } else {
        Close(contour, SamePointDistance);
        edit.Put(*picked, {contour});
    }
    edit.Store();
}

void AppendPointToContour()
{
    TLayerEdit edit;
    if (!edit.Begin()) return;
    const auto picked = edit.PickEnd(PromptEnd);
    if (!picked) return;
    auto contour = EndingWherePicked(edit, *picked);
    const auto point = edit.Place({PromptTarget}, [&](const TVectorRecord& cursor) { return LineTo(contour, cursor); });
    if (!point) return;
    const auto last = contour.points.back();
    contour.points.push_back({last.kind, point->x, point->y, last.z});         // a line with a depth goes on at it
    edit.Put(*picked, {contour});
    edit.Store();
}

// One click between two ends joins them; where only one contour is near, it closes that. A gap may be wide: what counts is
// that the click lies in it.
void ConnectContourEnds()
{
    constexpr float mergedGap = 0.02f, anywhere = 1e8f;
    TLayerEdit edit;
    edit.ends = AlongAxes;
    if (!edit.Begin()) return;
    const auto picked = edit.PickEnd(PromptPoint, anywhere);
    if (!picked) return;
    const auto& at = picked->place;
    const auto isClicked = [&](const TVectorRecord& from, const TVectorRecord& to) { return SegmentDistance(from, to, at) < PickReach(); };
    auto contour = Opened(*picked);
    const bool atStart = edit.StartIsNearer(contour, at);
    const auto& otherEnd = atStart ? contour.points.back() : contour.points.front();
    const auto next = edit.TakeNextEnd(*picked, at, edit.Distance(at, otherEnd));
    if (edit.refused) return;
    if (next) {
        auto turned = EndingWherePicked(edit, *next);
        if (atStart) std::swap(contour, turned);
        else Reverse(turned);
        if (!isClicked(contour.points.back(), turned.points.front())) return SignalBeep();
        FlashGap(contour.points.back(), turned.points.front());
        Append(contour, turned, mergedGap);
        edit.PutJoined(*picked, *next, contour);
    } else {
        if (!isClicked(contour.points.back(), contour.points.front())) return SignalBeep();
        FlashGap(contour.points.back(), contour.points.front());
        Close(contour, mergedGap);
        edit.Put(*picked, {contour});
    }
    edit.Store();
}

void DeletePickedContour()
{
    TLayerEdit edit;
    if (!edit.Begin(0)) return;
    const auto at = edit.Ask(PromptPoint);
    if (!at) return;
    auto clicked = PickElementAt(std::move(edit.records), {at->kind, at->x, at->y}, TakeBySegment | TakeWithPasses);
    if (clicked.taken.empty()) return SignalBeep();
    edit.records = std::move(clicked.staying);
    edit.Store();
}

bool RisesAboveStart(std::string_view file)
{
    constexpr float smallest = 0.002f;
    auto records = ReadVectorFile(file);
    std::erase_if(records, [](const TVectorRecord& r) { return r.kind < KindPoint || r.kind > KindLine; });
    return std::ranges::any_of(records, [&](const TVectorRecord& r) { return r.kind != KindContour && r.y > records[0].y + smallest; });
}
