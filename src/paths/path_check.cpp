#include "paths/path_check.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "paths/contours.h"
#include "paths/path_connection.h"
#include "services/drawing_state.h"
#include "services/general_settings.h"
#include "services/number_format.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/file_changes.h"
#include "store/file_contents.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/selection.h"
#include "store/undo.h"
#include "ui/drawing.h"
#include "ui/icons.h"
#include "ui/vector_painter.h"
#include "ui/widgets/button_bar.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/widgets/status_message.h"
#include "ui/work_area.h"
#include "ui/world_view.h"

namespace {

constexpr int ColorClosed = 10, ColorOpen = 14, ColorFilled = 5;
constexpr int ColorCounterClockwise = 10, ColorClockwise = 9;

// --- lines across the contours --------------------------------------------------------------------

struct TEdge {
    double x1, y1, x2, y2;                    // downwards
    double xAt(double y) const { return x1 + (y - y1) / (y2 - y1) * (x2 - x1); }
};

std::vector<TEdge> EdgesFromTop(const TVectorArray& contours)
{
    std::vector<TEdge> edges;
    for (size_t i = 1; i < contours.size(); i++) {
        const auto &a = contours[i - 1], &b = contours[i];
        if (b.kind == KindContour || a.y == b.y) continue;
        if (a.y > b.y) edges.push_back({a.x, a.y, b.x, b.y});
        else edges.push_back({b.x, b.y, a.x, a.y});
    }
    std::ranges::sort(edges, std::greater{}, &TEdge::y1);
    return edges;
}

class TScan {
public:
    explicit TScan(const TVectorArray& contours) : edges(EdgesFromTop(contours)) {}
    double top() const { return edges.empty() ? 0 : edges.front().y1; }
    double bottom() const { return edges.empty() ? 0 : std::ranges::min(edges, {}, &TEdge::y2).y2; }

    // What lies inside goes from every other one to the next, however the contours run. y only ever goes down.
    const std::vector<double>& crossingsAt(double y)
    {
        for (; next < edges.size() && edges[next].y1 > y; next++) reached.push_back(int(next));
        std::erase_if(reached, [&](int edge) { return edges[edge].y2 > y; });
        crossings.clear();
        for (const int edge : reached) crossings.push_back(edges[edge].xAt(y));
        std::ranges::sort(crossings);
        return crossings;
    }

private:
    std::vector<TEdge> edges;
    std::vector<int> reached;                 // those that the line at hand may cross
    std::vector<double> crossings;
    size_t next = 0;
};

std::string AreaText(double area)
{
    const struct { double size; std::string_view name; } units[] = {{1, "mm²"_t}, {100, "cm²"_t}, {1e6, "m²"_t}};
    std::string text = GetProgramText(2427);
    for (const auto& unit : units) text += "\r\n= " + RealToText(0, 4, area / unit.size) + ' ' + std::string(unit.name);
    return text;
}

float PixelSize() { return 1 / ScaleY; }

bool ChooseTwoLayers(int& closedLayer, int& openLayer)
{
    struct TLayers { int closed, open; };
    const auto next = [](int layer) { return layer < HighestLayer ? layer + 1 : 0; };
    TLayers layers{next(CurrentLayer), next(next(CurrentLayer))};
    do {
        if (!EditSettings(layers, 195, {{196, &TLayers::closed, Row::Layer()}, {197, &TLayers::open, Row::Layer()}})) return false;
    } while (layers.closed == CurrentLayer || layers.open == CurrentLayer || layers.closed == layers.open);
    closedLayer = layers.closed;
    openLayer = layers.open;
    return true;
}

std::optional<TFileContent> LayerWith(int layer, const TVectorArray& more)
{
    auto records = ReadVectors(LayerFileName(layer));
    if (!records) return {};
    records->insert(records->end(), more.begin(), more.end());
    return TFileContent{LayerFileName(layer), std::string(BytesOf(*records))};
}

}  // namespace

TClassifiedContours ClassifyContours(const TVectorArray& records)
{
    TClassifiedContours found;
    for (auto& contour : SplitContours(records)) {
        if (contour.size() < 2) continue;
        auto& start = contour.front();
        const auto& last = contour.back();
        if (StartsGroupShape(start)) start = {KindContour, start.x, start.y, 0};
        const bool closed = contour.size() > 2 && SamePoint(start, last);
        if (closed && (last.x != start.x || last.y != start.y)) contour.push_back(StartAsPoint(contour));
        auto& target = closed ? found.closed : found.open;
        Append(target, contour);
    }
    return found;
}

TClassifiedContours AreasOf(const TVectorArray& contours)
{
    constexpr float firstGap = LargestGapInContours / 64;     // it grows to the fourfold
    if (ArrayContoursClosed(contours)) return {contours, {}};
    return ClassifyContours(ConnectPathsIterative(contours, {.gap = firstGap, .keepPoints = true}, LargestGapInContours).records);
}

void ScanClosedContours(const TVectorArray& closed, int color)
{
    TScan scan(closed);
    const double top = std::min(double(ViewMaxY), scan.top()), bottom = std::max(double(ViewMinY), scan.bottom());
    const int rows = int(std::ceil((top - bottom) * ScaleY)), firstRow = WorldToScreenY(float(top));
    SetDrawMode(CopyMode, color);
    for (int row = 0; row < rows && !EscPressed(); row++) {
        const auto& crossings = scan.crossingsAt(top - (row + 0.5) / ScaleY);
        for (size_t i = 1; i < crossings.size(); i += 2) {
            const int left = std::max(WorldToScreenX(float(crossings[i - 1])), WorkLeft), end = std::min(WorldToScreenX(float(crossings[i])) + 1, WorkRight);
            if (left >= end) continue;
            ScreenMoveTo(left, firstRow + row);
            ScreenLineTo(end, firstRow + row);
        }
    }
}

std::optional<double> AreaOfClosedContours(const TVectorArray& closed, float lineSpacing)
{
    constexpr double fewestLines = 10'000;
    TScan scan(closed);
    const double height = scan.top() - scan.bottom(), lines = std::max(std::ceil(height / lineSpacing), fewestLines);
    double length = 0;
    for (double line = 0.5; line < lines; line++) {
        const auto& crossings = scan.crossingsAt(scan.top() - line / lines * height);
        for (size_t i = 1; i < crossings.size(); i += 2) length += crossings[i] - crossings[i - 1];
        if (EscPressed()) return {};
    }
    return length / lines * height;
}

void ShowContourOrientation(const TVectorArray& closed)
{
    RedrawButtonBar();
    const struct { int x, color; std::string_view picture; } legend[] = {{24, ColorCounterClockwise, "DrehPositiv"}, {56, ColorClockwise, "DrehNegativ"}};
    for (const auto& l : legend) {
        DrawNamedBitmap(l.x, 24, 16, 16, l.picture);
        FillRectRGB(l.x, 43, l.x + 15, 45, ColorOfIndex(l.color));
    }
    for (const auto& contour : SplitContours(closed)) DrawVectors(contour, ContourIsCounterClockwise(contour) ? ColorCounterClockwise : ColorClockwise);
}

void PathCheckCommand()
{
    if (!ReturnSelectionToLayer()) return;
    if (VectorRecordCount(CurrentLayerFile()) == 0) return ErrorBox(MessageNothingThere);
    if (!ConfirmVectorFileEdit(CurrentLayerFile(), EditAsksPaths | EditAsksLines))
        return InfoBox(GetProgramText(3214));

    ClearWorkArea();
    auto records = ReadVectorFile(CurrentLayerFile());
    ClearContourStartMarkers(records);        // or they would be drawn as areas
    const auto found = ClassifyContours(records);
    DrawVectors(found.closed, ColorClosed);
    DrawVectors(found.open, ColorOpen);
    if (found.closed.empty()) return InfoBox(GetProgramText(1812) + " 0");

    float spacing = PixelSize();
    if (!AskFourReals(GetProgramText(1093) + ' ' + RealToText(8, 3, spacing), {{GetProgramText(1094), spacing}})) return;
    spacing = std::min(std::max(spacing, 0.001f), PixelSize());
    const auto area = AreaOfClosedContours(found.closed, spacing);
    if (!area) return;
    ScanClosedContours(found.closed, ColorFilled);
    ShowContourOrientation(found.closed);
    InfoBox(AreaText(*area));
}

void DrawPathCheckMarks()
{
    if (!(GetParam(GeneralBlock).ViewOptions & ViewPathCheckMarks)) return;
    const auto file = CurrentLayerFile();
    if (VectorRecordCount(file) == 0 || ScanFileContent(file) != 0) return;
    ScanClosedContours(ClassifyContours(ReadVectorFile(file)).closed, CurrentLayerColor());
}

void SplitClosedAndOpenContours()
{
    if (!PrepareCurrentLayerEdit(EditAsksPaths | EditClearsMarkers)) return;
    int closedLayer = 0, openLayer = 0;
    if (!ChooseTwoLayers(closedLayer, openLayer)) return;
    auto records = ReadVectors(CurrentLayerFile());
    if (!records) return ErrorBox(MessageShortWrite);
    ClearContourStartMarkers(*records);
    TakeUndoSnapshot();
    const auto found = ClassifyContours(*records);
    const auto withClosed = LayerWith(closedLayer, found.closed), withOpen = LayerWith(openLayer, found.open);
    if (!withClosed || !withOpen || !ReplaceFiles({*withClosed, *withOpen})) return ErrorBox(MessageShortWrite);
    DrawVectors(found.closed, LayerColor(closedLayer));
    DrawVectors(found.open, LayerColor(openLayer));
    UpdateLayerCount(closedLayer);
    UpdateLayerCount(openLayer);
    const auto copied = [](int caption, const TVectorArray& contours, int layer) {
        const auto count = std::ranges::count(contours, uint8_t(KindContour), &TVectorRecord::kind);
        return GetProgramText(caption) + ": " + std::to_string(count) + " (Layer " + std::to_string(layer) + ")";
    };
    ShowStatusMessage(copied(196, found.closed, closedLayer) + "   " + copied(197, found.open, openLayer));
}
