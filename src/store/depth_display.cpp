#include "store/depth_display.h"

#include <algorithm>
#include <cmath>
#include <string>

#include "services/file_handles.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/correction_parameters.h"
#include "store/extents.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/selection.h"
#include "ui/drawing.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/vector_painter.h"
#include "ui/widgets/buttons.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/spin_box.h"
#include "ui/widgets/status_line.h"
#include "ui/work_area.h"
#include "ui/world_view.h"

namespace {

struct TLevels { float first = 0, second = 0; };           // colours change there
struct TLevelColors { int below, between, above; };

TLevels JustBelowTop(float top) { return {top - 0.001f, top - 0.001f}; }         // moves above the work differ from cuts

// --- drawing -------------------------------------------------------------------------------------

TVectorRecord PointAtLevel(const TVectorRecord& low, const TVectorRecord& high, float level)
{
    const float share = (level - low.z) / (high.z - low.z);
    return {low.kind, low.x + (high.x - low.x) * share, low.y + (high.y - low.y) * share, level};
}

void DrawPiece(const TVectorRecord& from, const TVectorRecord& to, int color)
{
    SetPenColor(color);
    WorldMoveTo(from.x, from.y);
    WorldLineTo(to.x, to.y);
}

void DrawSegmentByLevels(const TVectorRecord& a, const TVectorRecord& b, const TLevels& levels, const TLevelColors& colors)
{
    auto low = a.z < b.z ? a : b;
    const auto& high = a.z < b.z ? b : a;
    const struct { float level; int color; } steps[] = {{levels.first, colors.below}, {levels.second, colors.between}};
    for (const auto& step : steps) {
        if (low.z >= step.level) continue;
        if (high.z <= step.level) return DrawPiece(low, high, step.color);
        const auto crossing = PointAtLevel(low, high, step.level);
        DrawPiece(low, crossing, step.color);
        low = crossing;
    }
    DrawPiece(low, high, colors.above);
}

void DrawFileByLevels(std::string_view file, const TLevels& levels, const TLevelColors& colors)
{
    SetCopyMode();
    TVectorRecord previous;
    float pathLevel = 0;                                   // flat points have the depth of their path
    auto in = OpenVectorFile(file);
    for (auto block = NextBlock(in); !block.empty() && !EscPressed(); block = NextBlock(in))
        for (auto record : block) {
            if (record.kind == KindToolDepths) pathLevel = record.y;
            if (record.kind == KindPenUp || StartsGroupShape(record)) record.kind = KindContour;
            if (record.kind != KindPoint && record.kind != KindLine && record.kind != KindContour) continue;
            if (record.kind == KindPoint) record.z = previous.z = pathLevel;
            if (record.kind != KindContour) DrawSegmentByLevels(previous, record, levels, colors);
            previous = record;
        }
}

// --- the dialog ----------------------------------------------------------------------------------

void DrawLegendLine(const TPopupWindowRecord& window, int row, const std::string& label, float z, int color)
{
    const bool dark = color == 9 || color == 12;
    FillRectRGB(window.X1 + 8, row * 16, window.X2 - 8, row * 16 + 15, ColorOfIndex(color));
    SetPenColor(dark ? ColorWhite : ColorBlack);
    DrawTextDialogFont(window.X1 + 14, row * 16 + 2, label + RealToText(8, 3, z));
}

bool RunLevelDialog(TLevels& levels, const TLevelColors& colors, float lowest, float highest)
{
    constexpr int width = 176, firstRow = 7;
    lowest = std::min(lowest, highest);
    TSpinFieldRecord first{.Value = std::clamp(highest / 2, lowest, highest), .Min = lowest, .Step = 0.1f};
    TSpinFieldRecord second{.Value = highest, .Max = highest, .Step = 0.1f};

    const TModalScreen modal(false);
    TPopupWindowRecord window(ScreenMaxX - width, ScreenMaxX, 80, (firstRow + 9) * 16);
    const auto draw = [&] {
        DrawWindowBoxGradient(window.X1, window.Y1, window.X2, window.Y2, GetProgramText(1736));
        DrawLegendLine(window, firstRow, "Min=", lowest, colors.below);
        DrawLegendLine(window, firstRow + 1, "Max=", highest, colors.above);
        PlaceSpinControl(window.X1 / 8 + 1, firstRow + 2, "Level1", first);
        PlaceSpinControl(window.X1 / 8 + 1, firstRow + 5, "Level2", second);
        first.CancelRegion.Used = first.OkRegion.Used = true;
        PlaceIconButton(first.CancelRegion, window.X2 - 26, window.Y1 + 4, "Abbruch");
        PlaceIconButton(first.OkRegion, window.X2 - 48, window.Y1 + 4, "OK");
        second.CancelRegion = first.CancelRegion, second.OkRegion = first.OkRegion;
        first.Editable = second.Editable = false;
    };
    OpenPopupWindowSlot(draw, window);
    draw();
    WaitMouseRelease();
    int code;
    do {                                                   // keys and the wheel go to the control that the pointer is nearer to
        first.Max = second.Value, second.Min = first.Value;
        code = SpinControlStep(CursorY > first.ValueRegion.y2 ? second : first, true);
    } while (code != LeaveNext && code != LeaveCancel);
    ClosePopupWindowSlot(window);
    levels = {first.Value, second.Value};
    return code == LeaveNext;
}

std::vector<std::string> ShownPathLayers()                 // in drawing order
{
    const auto params = GetParam(CorrectionBlock);
    std::vector<std::string> files;
    for (int layer = 0; layer < PathLayerCount; layer++)
        if (params.PathLayers[layer] && FileThere(WLayerFileName(layer))) files.push_back(WLayerFileName(layer));
    if (params.LayerChoice2) std::ranges::reverse(files);
    return files;
}

}  // namespace

void ShowWLayersByLevels(bool withDialog)
{
    constexpr TLevelColors colors{9, 10, 7};
    const auto files = ShownPathLayers();
    TLevels levels;
    if (withDialog) {
        TExtents3D box;
        for (const auto& file : files) box = UnionExtents3D(box, ReadExtents3D(file, true));
        if (!RunLevelDialog(levels, colors, box.min.z, box.max.z)) return;
    }
    ClearWorkArea();
    if (FileThere("VekARH0.TMP")) DrawVectorFile("VekARH0.TMP", CopyMode, 8, 0);
    for (const auto& file : files) DrawFileByLevels(file, withDialog ? levels : JustBelowTop(ReadExtents3D(file, true).max.z), colors);
}

void ShowFileByLevels(std::string_view file, bool withDialog)
{
    constexpr TLevelColors colors{12, 10, 9};
    if (!FileThere(file)) return;
    const auto box = ReadExtents3D(file, true);
    auto levels = JustBelowTop(box.max.z);
    if (withDialog && !RunLevelDialog(levels, colors, box.min.z, box.max.z)) return;
    ClearWorkArea();
    DrawFileByLevels(file, levels, colors);
}

// --- where exactly? ------------------------------------------------------------------------------

namespace {

void PlotPoints(const TVectorArray& records)
{
    for (const auto& r : records) {
        if (r.kind != KindPoint && r.kind != KindLine && r.kind != KindContour) continue;
        const auto at = WorldToScreen(r.x, r.y);
        if (WorkAreaRegion.Contains(at.x, at.y)) PutGreyPixel(at.x, at.y, 12);
    }
}

std::string PositionText(const TVectorRecord& position, bool flat)
{
    const auto number = [](float value) { return RealToText(3, 3, value); };
    return (flat ? "PosE: X=" : "Pos3D: X=") + number(position.x) + " Y=" + number(position.y) + (flat ? "" : " Z=" + number(position.z));
}

}  // namespace

void QueryPosition3D(bool ofSelection)
{
    constexpr std::string_view collected = "VekAR2.TMP";
    HideSoftCursor();
    TVectorArray records;
    for (const auto& file : ofSelection ? std::vector{std::string(SelectionFile)} : ShownPathLayers()) {
        const auto part = ReadVectors(file).value_or(TVectorArray());
        Append(records, part);
    }
    PlotPoints(records);
    if (records.empty() || !WriteVectorFile(collected, records)) return;

    const auto picked = AskPoint(GetProgramText(631));
    const auto found = NearestSegmentInFile(collected, picked);
    RefreshStatusLine();
    if (picked.kind != KindPoint || found.index < 1 || size_t(found.index) >= records.size()) return;
    const auto &a = records[found.index - 1], &b = records[found.index];
    const TVectorRecord point{KindPoint, picked.x, picked.y, 0};
    const float toA = PointDistance(point, a), both = toA + PointDistance(point, b), share = both > 0 ? toA / both : 0;
    const TVectorRecord position{KindPoint, a.x + (b.x - a.x) * share, a.y + (b.y - a.y) * share, a.z + (b.z - a.z) * share};
    const struct { int kind, color; const TVectorRecord& at; } markers[] = {{1, 2, a}, {4, 13, b}, {2, 12, position}};
    for (const auto& marker : markers) {
        SetPenColor(marker.color);
        DrawPointMarker(marker.kind, marker.at.x, marker.at.y);
    }
    ClearStatusLine();
    PrintStatusLine(1, PositionText(position, a.kind == KindPoint && b.kind == KindPoint));
}
