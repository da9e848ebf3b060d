#include "edit/open_contour.h"

#include <algorithm>

#include "edit/guide_lines.h"
#include "paths/contours.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/file_changes.h"
#include "store/file_contents.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/undo.h"
#include "ui/drawing.h"
#include "ui/main_window.h"

namespace {

// Where a drawing can go on. Behind a tool path or a shape kept as one record it can't.
TVectorRecord EndOf(const TVectorArray& layer)
{
    if (layer.empty()) return {};
    const auto& last = layer.back();
    const bool endsArc = last.kind == KindEmpty && layer.size() > 1 && layer[layer.size() - 2].kind == KindArc;
    if (!endsArc && (last.kind < KindPoint || last.kind > KindLine)) return {};
    return {endsArc ? uint8_t(KindPoint) : StartsGroupShape(last) ? uint8_t(KindContour) : last.kind, last.x, last.y, 0};
}

void TakeSnapshotOnce(TConstructionState& drawing)
{
    if (!drawing.undoTaken) TakeUndoSnapshot();
    drawing.undoTaken = true;
}

bool Write(TConstructionState& drawing, TVectorArray records)
{
    TakeSnapshotOnce(drawing);
    if (!drawing.startWritten) records.insert(records.begin(), drawing.contourStart);
    if (!AppendVectorFile(CurrentLayerFile(), records)) {
        ErrorBox(MessageShortWrite);
        return false;
    }
    drawing.startWritten = true;
    UpdateCurrentLayerCount();                // a zoom while the tool goes on passes over layers that count nothing
    return true;
}

void FlashLastContour(const TConstructionState& drawing)
{
    const auto layer = ReadVectorFile(CurrentLayerFile());
    const TVectorArray contour(layer.begin() + std::min<ptrdiff_t>(drawing.contourStartIndex, std::ssize(layer)), layer.end());
    DrawVectors(contour, ColorSelected);
    SignalBeep();
    Delay(250);
    DrawVectors(contour, CurrentLayerColor());
}

}  // namespace

TConstructionState LoadLastContourState()
{
    TConstructionState drawing{.catchRadius = SnapCatchRadius};
    const auto layer = ReadVectorFile(CurrentLayerFile());
    drawing.contourStartIndex = int(layer.size());
    drawing.lastPoint = EndOf(layer);
    if (layer.empty() || IsPathHeadKind(layer.back().kind)) return drawing;
    const auto start = std::find_if(layer.rbegin(), layer.rend(), [](const TVectorRecord& r) { return r.kind == KindContour; });
    if (start == layer.rend()) return drawing;
    drawing.contourStartIndex = int(layer.rend() - start) - 1;
    const auto shape = std::find_if(layer.rbegin(), start, StartsGroupShape);            // the last one of a group
    drawing.contourStart = {KindContour, shape->x, shape->y, 0};
    const bool closed = RoundOf({shape.base() - 1, layer.end()}).has_value();            // also with a lead-in, which starts elsewhere
    if (closed) drawing.contourStart = {KindContour, drawing.lastPoint.x, drawing.lastPoint.y, 0};
    return drawing;
}

bool PointsDiffer(const TVectorRecord& a, const TVectorRecord& b) { return PointDistance(a, b) > 0.00005f; }

bool NewContourPending(const TConstructionState& drawing)
{
    if (drawing.lastPoint.kind == KindEmpty) return true;
    return drawing.lastPoint.kind != KindContour && drawing.contourStart.kind != KindEmpty && !PointsDiffer(drawing.lastPoint, drawing.contourStart);
}

void StartContour(TConstructionState& drawing, const TVectorRecord& at)
{
    drawing.contourStart = drawing.lastPoint = {KindContour, at.x, at.y, at.z};
    drawing.contourStartIndex = VectorRecordCount(CurrentLayerFile());
    drawing.startWritten = false;
}

void WriteStart(TConstructionState& drawing) { Write(drawing, {}); }

void AddToContour(TConstructionState& drawing, TVectorArray points, const TVectorArray& records)
{
    if (points.empty()) return;
    if (!drawing.undoTaken && NewContourPending(drawing)) StartContour(drawing, drawing.lastPoint);      // an earlier tool has closed that one
    auto& end = points.back();
    const auto& start = drawing.contourStart;
    const bool closes = start.kind != KindEmpty && !PointsDiffer(end, start);
    if (closes) end = {end.kind, start.x, start.y, end.z};
    if (!Write(drawing, records.empty() ? points : records)) return;

    const auto last = end;
    points.insert(points.begin(), {KindContour, drawing.lastPoint.x, drawing.lastPoint.y, 0});
    DrawVectors(points, CurrentLayerColor());
    drawing.lastPoint = last;
    if (!closes) return;
    drawing.marks.clear();
    FlashLastContour(drawing);
}

void AddOutline(TConstructionState& drawing, const TVectorArray& outline, const TVectorArray& records)
{
    if (outline.size() < 2) return;
    StartContour(drawing, outline[0]);
    AddToContour(drawing, {outline.begin() + 1, outline.end()}, records);
}

void CloseCurrentContour(TConstructionState& drawing)
{
    if (NewContourPending(drawing) || drawing.contourStart.kind == KindEmpty || drawing.lastPoint.kind == KindContour) return;
    AddToContour(drawing, {{KindPoint, drawing.contourStart.x, drawing.contourStart.y, 0}});
}

void CutLayer(TConstructionState& drawing, int records)
{
    auto layer = ReadVectors(CurrentLayerFile());
    if (!layer) return;
    TakeSnapshotOnce(drawing);
    layer->resize(std::min(layer->size(), size_t(records)));
    if (!layer->empty() && layer->back().kind == KindContour) layer->back().z = 0;       // what is drawn from there has no property yet
    if (!WriteVectorFile(CurrentLayerFile(), *layer)) ErrorBox(MessageShortWrite);
    RedrawInMode(ModeDrawing);
}

// A start that nothing follows is no element: it stays, and the next tool goes on from it.
void MoveNewElementsToSelection(const TConstructionState& drawing)
{
    auto layer = ReadVectorFile(CurrentLayerFile());
    const size_t first = drawing.contourStartIndex;
    if (first >= layer.size()) return;
    const TVectorArray moving(layer.begin() + first, layer.end());
    if (moving.size() == 1 && moving[0].kind == KindContour) return;
    layer.resize(first);
    ClearSelection();
    SetSelectionActive(true);
    if (MoveRecords(CurrentLayerFile(), layer, SelectionFile, moving)) return DrawVectors(moving, ColorSelected);
    SetSelectionActive(false);
    ErrorBox(MessageShortWrite);
}
