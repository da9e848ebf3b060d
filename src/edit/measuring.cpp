#include "edit/measuring.h"

#include <algorithm>
#include <optional>

#include "edit/element_frame.h"
#include "edit/overlay.h"
#include "edit/point_input.h"
#include "edit/rubber_band.h"
#include "screen/command_input.h"
#include "services/general_settings.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/layer_files.h"
#include "store/redraw.h"
#include "store/selection.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/vector_painter.h"
#include "ui/widgets/status_line.h"
#include "ui/work_area.h"
#include "ui/world_view.h"

namespace {

constexpr int ColorMeasured = ColorRed;

std::string Number(double value) { return RealToText(0, 4, value); }

void ShowPoints()
{
    for (int layer = 0; layer <= HighestLayer; layer++)
        if (LayerActive[layer]) DrawDirectionArrows(LayerFileName(layer), false);
}

// The nearest point of the drawing, however far.
std::optional<TVectorRecord> AskDrawingPoint(TOverlay& overlay, int promptText)
{
    const auto at = AskPick(promptText);
    if (!at) return {};
    const auto found = NearestRecordAnyLayer({at->kind, at->x, at->y}, FindInLayers);
    const auto point = found.record.kind == KindEmpty ? *at : found.record;
    Mark(overlay, point);
    return point;
}

void ShowUntilInput(std::initializer_list<std::string> lines)
{
    int row = 0;
    const bool fit = std::ranges::all_of(lines, [](const std::string& line) { return std::ssize(line) < StatusLineWidth / 8; });
    for (const auto& line : lines) {
        PrintStatusLine(row, fit ? line : "");
        if (!fit) DrawTextSized(4, 24 + 16 * row, line, 6, 12);
        row++;
    }
    WaitMouseRelease();
    WaitForInput();
    ClearStatusLine();
}

void MeasureTwo(TOverlay& overlay)
{
    const auto first = AskDrawingPoint(overlay, 11);
    if (!first) return;
    const auto second = AskDrawingPoint(overlay, PromptSecondPoint);
    if (!second) return;
    overlay.Add([line = BandBetween(*first, *second)] { DrawVectors(line, ColorMeasured); });
    ShowUntilInput({MeasureLineText(*first, *second)});
}

void MeasureOnPlate(TOverlay& overlay)
{
    const auto& [min, max] = PlateExtents;
    overlay.Add([] {
        SetDrawMode(CopyMode, ColorMeasured);
        DrawWorldRect(PlateExtents);
    });
    const auto point = AskDrawingPoint(overlay, 32);
    if (!point) return;
    const float x = point->x, y = point->y;
    overlay.Add([x, y] {
        const auto& [left, right] = PlateExtents;
        DrawVectors({{KindContour, left.x, y, 0}, {KindPoint, right.x, y, 0}, {KindContour, x, left.y, 0}, {KindPoint, x, right.y, 0}}, ColorMeasured);
    });
    const auto side = [](int text, float distance) { return GetProgramText(text) + '=' + Number(distance); };
    ShowUntilInput({"X =" + Number(x) + "  Y =" + Number(y) + "  Z =" + Number(point->z),
                    side(2873, x - min.x) + "  " + side(2874, y - min.y) + "  " + side(2875, max.x - x) + "  " + side(2876, max.y - y)});
}

}  // namespace

void MeasurePoints(TMeasurement what)
{
    if (!ReturnSelectionToLayer()) return;
    if (!AnyLayerFileUsed(DrawingLayers)) return ErrorBox(MessageNothingThere);
    TOverlay overlay;
    overlay.Add(ShowPoints);
    if (what == MeasureTwoPoints) MeasureTwo(overlay);
    else MeasureOnPlate(overlay);
}

void MeasureWithRubberBand()
{
    const auto cursor = [] { return TVectorRecord{KindPoint, CursorWorldPos.x, CursorWorldPos.y, 0}; };
    auto settings = GetParam(GeneralBlock);
    TVectorRecord start{KindContour, settings.MeasureX, settings.MeasureY, 0};
    TRubberBand band;
    std::string shown;
    WaitMouseRelease();
    while (MouseState() != MouseRight) {
        band.Show({start, cursor(), start});
        if (auto text = MeasureLineText(start, cursor()); text != shown) {
            PrintStatusLine(0, GetProgramText(PromptSecondPoint));
            PrintStatusLine(1, shown = std::move(text));
        }
        TrackCursor();
        if (MouseState() != MouseLeft) continue;
        if (PressChooses = ClickedBesideWorkArea(); PressChooses) break;
        auto end = cursor();
        if (!ShiftKeyUp())
            if (const auto found = FindNearestRecordInFile(CurrentLayerFile(), {KindPoint, end.x, end.y}, 0); found.record.kind != KindEmpty)
                end = found.record;
        start = {KindContour, end.x, end.y, 0};
        WaitMouseRelease();
    }
    band.Hide();
    settings.MeasureX = start.x, settings.MeasureY = start.y;
    PutParam(GeneralBlock, settings);
    RefreshStatusLine();
}
