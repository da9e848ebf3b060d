#include "vectorops/plate.h"

#include <array>
#include <cmath>

#include "services/program_texts.h"
#include "services/text_records.h"
#include "store/object_properties.h"
#include "store/redraw.h"
#include "store/undo.h"
#include "ui/main_window.h"
#include "ui/widgets/alignment_grid.h"
#include "ui/work_area.h"
#include "vectorops/cursor_preview.h"

namespace {

// All layers and the guide lines have the same zero point.
void MoveDrawingAndPlate(float x, float y)
{
    if (!TransformLayout(ScopeAllLayers, {MovePoints, x, y})) return;
    MoveGuideLines(x, y);
    SetPlate({{0, PlateExtents.min.x + x, PlateExtents.min.y + y}, {0, PlateExtents.max.x + x, PlateExtents.max.y + y}});
    RedrawToExtentsInMode(PlateExtents, ModeDrawing);
}

int OriginOfAxis(float low, float high, int atLow, int atMiddle, int atHigh)
{
    const auto isZero = [](float value) { return std::abs(value) < 0.001f; };
    return isZero(low) ? atLow : isZero((low + high) / 2) ? atMiddle : isZero(high) ? atHigh : 0;
}

}  // namespace

void MoveOriginToPlateReference()
{
    const int before = PlateOriginCode(), code = ChooseAlignment(GetProgramText(245), before).value_or(before);
    if (code == before || !BeginLayoutChange(ScopeAllLayers, UndoPlate)) return;
    const auto [min, max] = PlateExtents;
    const int column = code & AlignColumn, row = code & AlignRow;
    MoveDrawingAndPlate(column == AlignLeft ? -min.x : column == AlignRight ? -max.x : -(min.x + max.x) / 2,
                        row == AlignBaseLine ? -min.y : row == AlignTop ? -max.y : -(min.y + max.y) / 2);
}

int PlateOriginCode()
{
    const auto [min, max] = PlateExtents;
    const int column = OriginOfAxis(min.x, max.x, AlignLeft, AlignCentre, AlignRight);
    const int row = OriginOfAxis(min.y, max.y, AlignBaseLine, AlignMiddle, AlignTop);
    return column && row ? column + row : 0;
}

void CentrePlateOnOrigin()
{
    const auto centre = CentreOf(PlateExtents);
    MoveDrawingAndPlate(-centre.x, -centre.y);
}

void FitPlateToDrawing(TLayoutScope scope)
{
    const auto box = LayoutBox(scope);
    if (!HasSize(box)) return;
    SetPlate(box);
    RedrawToExtentsInMode(PlateExtents, ModeDrawing);
}

void CentreDrawingOnPlate(TLayoutScope scope)
{
    const auto box = LayoutBox(scope);
    if (!HasSize(box)) return;
    const auto from = CentreOf(box), to = CentreOf(PlateExtents);
    TransformLayout(scope, {MovePoints, to.x - from.x, to.y - from.y});
    RedrawToExtentsInMode(PlateExtents, ModeDrawing);
}

void PlaceDrawingOnPlate(TLayoutScope scope)
{
    constexpr float turnOfKey = float(Pi / 6);
    const auto box = LayoutBox(scope);
    if (!HasSize(box)) return;
    TVectorArray drawing;
    for (const auto& file : FilesOfScope(scope))
        if (const auto records = ReadVectors(file)) Append(drawing, *records);
    const auto shape = PreviewOf(drawing, 20000);
    const auto centre = CentreOf(box);
    float angle = 0;
    const auto steps = [&](const TVectorRecord2D& corner) {
        return std::array{TPointTransform{TurnPoints, angle, 0, centre.x, centre.y}, TPointTransform{MovePoints, corner.x - box.min.x, corner.y - box.min.y}};
    };
    const auto corner = AskPlace(GetProgramText(6) + " (" + GetProgramText(784) + " <F3>:+30\xF8 <F4>:-30\xF8)", {
        .lines = [&](const TVectorRecord2D& cursor) {
            auto lines = shape;
            for (const auto& step : steps(cursor)) TransformRecords(step, lines);
            return lines;
        },
        .functionKey = [&](int key) { angle += key == KeyF3 ? turnOfKey : key == KeyF4 ? -turnOfKey : 0; },
    });
    if (!corner || (angle != 0 && !TextsMayStay(scope))) return;
    const bool placed = ChangeLayers(scope, [&](TVectorArray& records) {
        for (const auto& step : steps(*corner)) TransformElements(step, records);
    });
    if (placed)
        TransformTextsOfScope(scope, {MovePoints, corner->x - box.min.x, corner->y - box.min.y});
    RedrawInMode(ModeDrawing);
}
