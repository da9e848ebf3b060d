#include "edit/centring.h"

#include <algorithm>

#include "edit/point_input.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/extents.h"
#include "store/layer_files.h"
#include "store/object_properties.h"
#include "store/plane_geometry.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "store/undo.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/vector_painter.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/operation_menu.h"
#include "ui/widgets/popup_menu.h"
#include "ui/widgets/status_line.h"

namespace {

std::string LayerNearestTo(const TVectorRecord2D& point)
{
    std::string nearest = CurrentLayerFile();
    float distance = NearestSegmentInFile(nearest, point).distance;
    for (int layer = 0; layer <= HighestLayer; layer++) {
        if (LayerRecordCounts[layer] == 0) continue;
        const auto found = NearestSegmentInFile(LayerFileName(layer), point);
        if (found.record.kind == KindEmpty || found.distance >= distance) continue;
        distance = found.distance;
        nearest = LayerFileName(layer);
    }
    return nearest;
}

TVectorRecord CentreOf(const TVectorArray& records)
{
    const auto [min, max] = VectorArrayExtents(records);
    return {KindPoint, (min.x + max.x) / 2, (min.y + max.y) / 2, 0};
}

void ChooseCentringAxes(float& dx, float& dy)
{
    enum { both = 1, across = 2, upwards = 3 };
    auto menu = MenuAtCursor(1304);
    menu.Entries = {{"X + Y", "TeModMiZe"}, {"X", "TeModZe"}, {"Y", "TeModMi"}};
    const int chosen = ShowPopupMenu(menu);
    if (chosen != both && chosen != across) dx = 0;
    if (chosen != both && chosen != upwards) dy = 0;
}

}  // namespace

// With Ctrl held the other contour may lie on any layer.
void CentreOnPickedContour()
{
    const auto point = AskPoint(GetProgramText(1168));
    if (point.kind == KindEmpty) return;
    const auto layer = ReadVectorFile(CtrlKeyUp() ? CurrentLayerFile() : LayerNearestTo(point));
    const auto other = PickElementAt(layer, point, TakeBySegment).taken;
    if (other.empty()) return SignalBeep();
    const auto centre = CentreOf(other), own = CentreOf(ReadVectorFile(SelectionFile));
    HideSoftCursor();
    SetDrawMode(CopyMode, 12);
    DrawPointMarker(2, centre.x, centre.y);

    float dx = centre.x - own.x, dy = centre.y - own.y;
    ChooseCentringAxes(dx, dy);
    if (dx != 0 || dy != 0) {
        TakeUndoSnapshot();
        auto selection = ReadVectorFile(SelectionFile);
        TransformElements({.mode = MovePoints, .a = dx, .b = dy}, selection);
        WriteVectorFile(SelectionFile, selection);
    }
    RedrawInMode(ModeDrawing);
}

bool EditPointCoordinates(TVectorRecord& point)
{
    constexpr int width = 40;
    const auto number = [](float value) { return RealToText(0, 3, value); };
    std::string text = number(point.x) + ' ' + number(point.y) + ' ' + number(point.z);
    do {
        const int code = EditStatusText(GetProgramText(1635), width, text);
        ClearStatusLine();
        if (code == LeaveCancel) return false;
    } while (!HasNumbers(text, 2, 3));
    const auto typed = ParseCoordinateInput(text);
    point = {KindLine, typed.Points[0].x, typed.Points[0].y, typed.Points[1].x};
    return true;
}
