#include "reliefobjects/object_axis.h"

#include <algorithm>
#include <cmath>

#include "edit/point_input.h"
#include "reliefobjects/object_model.h"
#include "services/file_handles.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/selection.h"
#include "ui/drawing.h"
#include "ui/vector_painter.h"
#include "ui/widgets/button_bar.h"

namespace {

constexpr int ColorOfAxis = 13, LargeCross = 3;

}  // namespace

void TObjectAxis::Values(TPropertyValues& line)
{
    float values[] = {start.x, start.y, end.x, end.y};
    for (float& value : values) line.Number(value);
    *this = {{KindContour, values[0], values[1]}, {KindPoint, values[2], values[3]}, entered || line.Reading()};
}

double TObjectAxis::DistanceTo(double x, double y) const
{
    const double dx = double(end.x) - start.x, dy = double(end.y) - start.y, square = dx * dx + dy * dy;
    const double px = x - start.x, py = y - start.y;
    const double share = square > 0 ? std::clamp((px * dx + py * dy) / square, 0.0, 1.0) : 0;
    return std::hypot(px - share * dx, py - share * dy);
}

void TObjectAxis::Draw() const
{
    if (!entered) return;
    SetDrawMode(CopyMode, ColorOfAxis);
    if (SamePoint(start, end)) DrawPointMarker(LargeCross, start.x, start.y);
    else DrawVectors({start, end}, ColorOfAxis);
}

bool TObjectAxis::Input()
{
    const auto first = InputPointWithSnap(GetProgramText(PromptFirstPoint));
    if (first) {
        TPointInput input(GetProgramText(PromptSecondPoint));
        while (input.Waits()) input.Show(BandBetween(*first, input.Cursor()));
        start = {KindContour, first->x, first->y};
        end = input.Given() ? input.Point() : *first;
        entered = true;
    }
    RestoreButtonBar();
    return first.has_value();
}

bool TObjectAxis::PickFromPool()
{
    const auto pool = FileThere(PoolFile) ? PlainContours(ReadVectorFile(PoolFile)) : TVectorArray();
    DrawVectors(pool, ColorOfAxis);
    const auto click = AskPoint(GetProgramText(PromptPoint));
    RestoreButtonBar();
    if (click.kind != KindPoint) return false;
    const auto index = size_t(FindNearestRecord(pool, click, FindSegments).index);
    if (index == 0 || pool[index].kind == KindContour) return false;
    *this = {{KindContour, pool[index - 1].x, pool[index - 1].y}, {KindPoint, pool[index].x, pool[index].y}, true};
    return true;
}
