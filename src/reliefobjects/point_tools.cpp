#include "reliefobjects/point_tools.h"

#include "edit/point_input.h"
#include "relief/dialog/point_markers.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "store/plane_geometry.h"
#include "store/redraw.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/vector_painter.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/spin_box.h"
#include "ui/world_view.h"

namespace {

constexpr int TextMove = 727, TextHeight = 1016, TextPickToType = 2134, TextPickToMove = 2135, TextPickForWheel = 2136;
constexpr int TextWheelOrType = 5056, TextWheel = 6015;
constexpr int ColorPicked = ColorRed, DoubleCircle = 10;
constexpr float HighestPoint = 9999, TypedStep = 0.1f;

std::optional<size_t> NearestHeightPoint(const TVectorArray& records, const TVectorRecord& place)
{
    std::optional<size_t> nearest;
    for (size_t i = 0; i < records.size(); i++)
        if (records[i].kind == KindLine && (!nearest || PointDistance(records[i], place) < PointDistance(records[*nearest], place))) nearest = i;
    return nearest;
}

void MarkWithHeight(const TVectorRecord& point)
{
    HideSoftCursor();
    SetDrawMode(CopyMode, ColorPicked);
    DrawPointMarker(DoubleCircle, point.x, point.y);
    DrawWorldLabel(RealToText(0, 3, point.z), ColorBlack, 0, point.x, point.y);
}

void Place(TVectorArray& records, size_t index, const TVectorRecord& place)
{
    const size_t first = index > 0 && records[index - 1].kind == KindContour ? index - 1 : index;
    for (size_t i = first; i <= index; i++) records[i] = {records[i].kind, place.x, place.y, records[i].z};
}

void Show(const TEditedPoints& points)
{
    points.changed();
    RefreshView();
    points.drawn();
}

void ForEachPickedPoint(const TEditedPoints& points, int promptText, const std::function<void(size_t index)>& edit)
{
    while (const auto index = PickHeightPoint(points, promptText)) {
        MarkWithHeight(points.records[*index]);
        edit(*index);
        Show(points);
    }
}

void TypeHeight(TVectorRecord& point)
{
    const auto [x, y] = WorldToScreen(point.x, point.y);
    const int column = std::max(x, 0) / 8 + 1, row = std::clamp(y - 80, 0, WorkBottom - 32) / 16;
    float height = point.z;
    const int code = RunSpinBox(GetProgramText(TextHeight), column, row, true, height, -HighestPoint, HighestPoint, TypedStep, 3);
    if (code != LeaveCancel) point.z = code == LeaveMiddle ? PickReliefHeight().value_or(+point.z) : height;
}

void WheelHeight(const TEditedPoints& points, size_t index, const TWheelEdit& how)
{
    auto& point = points.records[index];
    WaitMouseRelease();
    WheelDelta = 0;
    how.drawMore(index);
    while (MouseState() == MouseNone && UiInterrupt != InterruptLeaves) {
        if (StatusLineMode == 0) PrintStatusLine(-1, GetProgramText(how.typesAfterF1 ? TextWheelOrType : TextWheel));       // a redraw brings the buttons back
        TrackCursorQuiet();
        if (ExtendedKeyFlag && LastKey == KeyF1) return how.typesAfterF1 ? TypeHeight(point) : void();
        float height = point.z;
        if (!ApplyWheelStep(height, how.step)) continue;
        point.z = std::clamp(height, -HighestPoint, HighestPoint);
        Show(points);
        how.drawMore(index);
        MarkWithHeight(point);
    }
}

}  // namespace

std::optional<size_t> PickHeightPoint(const TEditedPoints& points, int promptText)
{
    constexpr int leastPixels = 10;
    for (;;) {
        TPointInput input(GetProgramText(promptText), [](TVectorRecord2D&) {});    // nothing else may catch the click
        while (input.Waits()) input.Show({});
        const auto at = input.Given() ? std::optional(input.Point()) : std::nullopt;
        const auto nearest = at ? NearestHeightPoint(points.records, *at) : std::nullopt;
        RestoreButtonBar();
        if (!nearest || !points.onlyNear) return nearest;
        if (PointDistance(points.records[*nearest], *at) * ScaleX < float(std::max(CursorBoxHalf, leastPixels))) return nearest;
    }
}

void MoveHeightPoints(const TEditedPoints& points, const TBandOfPoint& bandOf)
{
    ForEachPickedPoint(points, TextPickToMove, [&](size_t index) {
        auto moved = points.records;
        TPointInput input(GetProgramText(TextMove), [](TVectorRecord2D& at) { SnapToGuideLines(at); });
        while (input.Waits()) {
            Place(moved, index, input.Cursor());
            input.Show(bandOf(moved, index));
        }
        if (input.Given()) Place(points.records, index, input.Point());
    });
}

void WheelPointHeights(const TEditedPoints& points, const TWheelEdit& how)
{
    ForEachPickedPoint(points, TextPickForWheel, [&](size_t index) { WheelHeight(points, index, how); });
}

void TypePointHeights(const TEditedPoints& points)
{
    ForEachPickedPoint(points, TextPickToType, [&](size_t index) { TypeHeight(points.records[index]); });
}
