#include "edit/segments.h"

#include <algorithm>
#include <cstddef>

#include "edit/element_frame.h"
#include "paths/path_connection.h"
#include "screen/command_input.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/undo.h"
#include "tools/milling_params.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/vector_painter.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/operation_menu.h"
#include "ui/widgets/popup_menu.h"
#include "ui/widgets/spin_box.h"

namespace {

constexpr int ColorPicked = ColorRed;

// As a plain line, without the mark and the depths of its contour. Nothing: cancelled, or the layer is empty.
std::optional<TSegment> PickSegment(TOverlay& overlay)
{
    const auto at = AskPick(PromptPoint);
    if (!at) return {};
    const auto records = ReadVectorFile(CurrentLayerFile());
    const auto found = FindNearestRecord(records, {at->kind, at->x, at->y}, FindSegments);
    if (found.record.kind == KindEmpty || found.index == 0) return {};
    const auto &from = records[found.index - 1], &to = found.record;
    const TSegment segment{{KindContour, from.x, from.y, 0}, {KindPoint, to.x, to.y, 0}};
    overlay.Add([segment] { DrawVectors({segment.from, segment.to}, ColorPicked); });
    return segment;
}

bool Select(const TVectorArray& records)
{
    TakeUndoSnapshot();
    if (!WriteVectorFile(SelectionFile, records)) return ErrorBox(MessageShortWrite), false;
    SetSelectionActive(true);
    return true;
}

void CreateParallelSegment()
{
    constexpr int titleDistance = 1446, row = 6;
    TOverlay overlay;
    const auto segment = PickSegment(overlay);
    if (!segment) return;
    overlay.Add([segment] { DrawArrowHead(segment->from, segment->to); });
    auto settings = GetParam(MillingBlock);
    float distance = settings.OffsetDistance;
    if (AskRealValue(GetProgramText(titleDistance), row, distance, -1000, 1000, 0.1f) == LeaveCancel) return;
    settings.OffsetDistance = distance;
    PutParam(MillingBlock, settings);
    auto [from, to] = *segment;
    const auto aside = SegmentNormal(from, to, distance);
    for (auto* point : {&from, &to}) *point = {point->kind, point->x - aside.x, point->y - aside.y, point->z};
    Select({from, to});
}

// 0 at its start, 1 at its end.
double ShareOn(const TSegment& segment, const TVectorRecord& point)
{
    const double dx = double(segment.to.x) - segment.from.x, dy = double(segment.to.y) - segment.from.y;
    return ((double(point.x) - segment.from.x) * dx + (double(point.y) - segment.from.y) * dy) / (dx * dx + dy * dy);
}

// Of each segment the longer side stays, up to where they meet.
TVectorArray Corner(const TSegment& a, const TSegment& b, const TVectorRecord& crossing)
{
    const double onB = ShareOn(b, crossing);
    TVectorArray corner = ShareOn(a, crossing) > 1 ? TVectorArray{a.from, crossing, onB > 0 ? b.from : b.to}
                                                   : TVectorArray{onB > 1 ? b.from : b.to, crossing, a.to};
    for (auto& point : corner) point = {KindPoint, point.x, point.y, 0};
    corner[0].kind = KindContour;
    return corner;
}

void JoinSegmentsAtIntersection()
{
    constexpr int messageParallel = 437;
    TOverlay overlay;
    const auto a = PickSegment(overlay);
    if (!a) return;
    const auto b = PickSegment(overlay);
    if (!b) return;
    if (const auto crossing = MeetingPoint(a->from, a->to, b->from, b->to)) Select(Corner(*a, *b, *crossing));
    else ErrorBox(messageParallel);
}

void BuildContourFromSegments()
{
    TOverlay overlay;
    std::vector<TSegment> segments;
    const auto isThere = [&](const TSegment& segment) {
        return std::ranges::any_of(segments, [&](const TSegment& other) {
            return (SamePoint(segment.from, other.from) && SamePoint(segment.to, other.to))
                || (SamePoint(segment.from, other.to) && SamePoint(segment.to, other.from));
        });
    };
    do {
        if (const auto segment = PickSegment(overlay); segment && !isThere(*segment)) segments.push_back(*segment);
    } while (MouseState() != MouseRight && !PressChooses);
    if (segments.empty()) return;
    TVectorArray records;
    for (const auto& [from, to] : segments) records.insert(records.end(), {from, to});
    if (Select(records) && segments.size() > 1) ConnectPaths(SelectionFile, ConnectKeepsPoints | ConnectWithoutCount, true, 0);
}

}  // namespace

void RunVectorBandMenu()
{
    constexpr struct { int text; const char* icon; void (*run)(); } tools[] = {
        {1991, "VektBParallel", CreateParallelSegment},
        {1992, "VektBSchneid", JoinSegmentsAtIntersection},
        {1993, "VektBKontur", BuildContourFromSegments},
    };
    auto menu = MenuAtCursor(1990);
    menu.Marked = 1;
    for (const auto& tool : tools) menu.Entries.push_back({GetProgramText(tool.text), tool.icon});
    const int chosen = ShowPopupMenu(menu);
    if (chosen < 1 || !ReturnSelectionToLayer()) return;
    tools[chosen - 1].run();
}
