#include "edit/lines.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "edit/guide_lines.h"
#include "edit/point_input.h"
#include "edit/rubber_band.h"
#include "paths/arc_fitting.h"
#include "screen/command_input.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/file_contents.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "ui/main_window.h"
#include "ui/widgets/operation_menu.h"
#include "ui/widgets/popup_menu.h"
#include "ui/widgets/status_line.h"
#include "ui/world_view.h"

// --- from point to point -------------------------------------------------------------------------

void DrawLines(TConstructionState& drawing)
{
    const auto start = InputConstructionPoint(drawing, GetProgramText(PromptFirstPoint));
    if (!start) return;
    if (drawing.lastPoint.kind == KindEmpty || PointsDiffer(*start, drawing.lastPoint)) StartContour(drawing, *start);
    const auto end = InputPointWithRubberBand(drawing, GetProgramText(PromptSecondPoint));
    if (end && PointsDiffer(*end, drawing.lastPoint)) AddToContour(drawing, {*end});
}

void DrawPolyline(TConstructionState& drawing)
{
    const auto prompt = GetProgramText(PromptPoint);
    const auto start = InputConstructionPoint(drawing, prompt);
    if (!start) return;
    if (NewContourPending(drawing) || PointsDiffer(*start, drawing.lastPoint)) StartContour(drawing, *start);
    while (const auto point = InputPointWithRubberBand(drawing, prompt))
        if (PointsDiffer(*point, drawing.lastPoint)) AddToContour(drawing, {*point});
}

// --- by values -----------------------------------------------------------------------------------

namespace {

constexpr double Step = 15 * Degree;

TVectorRecord Moved(const TVectorRecord& from, double dx, double dy) { return {KindPoint, float(from.x + dx), float(from.y + dy), 0}; }

TVectorRecord OnNearestStep(const TVectorRecord& from, const TVectorRecord& cursor)
{
    const double dx = double(cursor.x) - from.x, dy = double(cursor.y) - from.y;
    const double angle = std::nearbyint(std::atan2(dy, dx) / Step) * Step;
    if (std::abs(dx) > std::abs(dy)) return Moved(from, dx, dx * std::tan(angle));
    return dy == 0 ? cursor : Moved(from, dy / std::tan(angle), dy);
}

// Nothing: no such line is there.
std::optional<TVectorRecord> EndOfLine(TLineMode mode, const TVectorRecord& from, double a, double b, const TVectorRecord& cursor)
{
    const auto otherSide = [&](bool positive) { return std::abs(a) > std::abs(b) ? (positive ? 1 : -1) * std::sqrt(a * a - b * b) : NAN; };
    const double angle = a * Degree;
    std::pair<double, double> way;
    switch (mode) {
    case LineByOffsets: way = {a, b}; break;
    case LineByLength: way = {a * std::cos(b * Degree), a * std::sin(b * Degree)}; break;
    case LineBySteps: {
        const double step = std::nearbyint(b * Degree / Step) * Step;
        way = {a * std::cos(step), a * std::sin(step)};
        break;
    }
    case LineByLengthAndX: way = {b, otherSide(cursor.y >= from.y)}; break;
    case LineByLengthAndY: way = {otherSide(cursor.x >= from.x), b}; break;
    case LineByAngleAndX: way = {std::copysign(b, std::cos(angle)), std::copysign(std::tan(angle) * b, std::sin(angle))}; break;
    case LineByAngleAndY: way = {std::copysign(b / std::tan(angle), std::cos(angle)), std::copysign(b, std::sin(angle))}; break;
    }
    constexpr double farthest = 1e6;          // nearly upright lines have no end at a given x
    if (!(std::hypot(way.first, way.second) < farthest)) return {};
    return Moved(from, way.first, way.second);
}

int PromptOf(TLineMode mode)
{
    constexpr int prompts[] = {20, 21, 23, 1717, 1718, 1719, 1720};
    return prompts[mode - LineByOffsets];
}

}  // namespace

void DrawLineByValues(TConstructionState& drawing, TLineMode mode, uint8_t kind)
{
    const auto from = drawing.lastPoint;
    TPointInput input(drawing, GetProgramText(PromptOf(mode)));
    const auto pointed = [&] { return mode == LineBySteps ? OnNearestStep(from, input.Cursor()) : input.Cursor(); };
    while (input.Waits()) input.Show(BandBetween(from, pointed()), MeasureLineText(from, pointed(), 3));
    if (!input.Given()) return;
    const auto typed = input.Typed();
    if (typed.Count == 2) {
        if (const auto end = EndOfLine(mode, from, typed.Points[0].x, typed.Points[0].y, input.Cursor())) CommitConstructionPoint(drawing, *end, kind);
    } else {
        CommitConstructionPoint(drawing, mode == LineBySteps ? pointed() : input.Point(), kind);
    }
}

void RunLineModeMenu(TConstructionState& drawing)
{
    constexpr struct { int text; const char* icon; TLineMode mode; uint8_t kind = KindPoint; } lines[] = {
        {5661, "GeradeXYA", LineByOffsets, KindContour},
        {5662, "GERADXY", LineByOffsets},
        {5663, "GERADRW", LineByLength},
        {5664, "GERAD15", LineBySteps},
        {5665, "GeradeRXE", LineByLengthAndX},
        {5666, "GeradeRYE", LineByLengthAndY},
        {5667, "GeradeWiXE", LineByAngleAndX},
        {5668, "GeradeWiYE", LineByAngleAndY},
    };
    auto menu = MenuAtCursor(1721);
    for (const auto& line : lines) menu.Entries.push_back({GetProgramText(line.text), line.icon});
    if (const int chosen = ShowPopupMenu(menu); chosen > 0) DrawLineByValues(drawing, lines[chosen - 1].mode, lines[chosen - 1].kind);
}

// --- with a free hand ----------------------------------------------------------------------------

namespace {

bool WaitForStroke()
{
    StartStatusInput(GetProgramText(490));
    do TrackCursor();
    while (MouseState() == MouseNone);
    PressChooses = ClickedBesideWorkArea();
    return MouseState() == MouseLeft && WorkAreaRegion.Contains(MouseX, MouseY);
}

bool CursorNear(const TVectorRecord& point)
{
    constexpr int smallestRadius = 8;
    const TVectorRecord cursor{KindPoint, CursorWorldPos.x, CursorWorldPos.y, 0};
    return PointDistance(cursor, point) < float(std::max(SnapCatchRadius, smallestRadius)) / ScaleX;
}

TVectorArray RecordStroke(bool shown)
{
    TRubberBand band;
    TVectorArray stroke{{KindContour, CursorWorldPos.x, CursorWorldPos.y, 0}};
    const auto start = stroke[0];
    if (shown) band.Add(start);
    bool leftStart = false, closed = false;
    while (MouseState() != MouseNone && !closed) {
        TrackCursor();
        if (SnapCatchRadius == 0) SnapToGuideLines(CursorWorldPos);
        const bool near = CursorNear(start);
        leftStart = leftStart || !near;
        closed = leftStart && near;
        const TVectorRecord point{KindPoint, closed ? start.x : CursorWorldPos.x, closed ? start.y : CursorWorldPos.y, 0};
        if (SamePoint(point, stroke.back())) continue;
        stroke.push_back(point);
        if (shown) band.Add(point);
    }
    band.Hide();
    WaitMouseRelease();                       // or the next stroke would begin at once
    return stroke;
}

}  // namespace

TVectorArray DrawFreehandCurve(int flags)
{
    if (!WaitForStroke()) return {};
    const auto stroke = RecordStroke(flags & FreehandDrawn);
    if (!(flags & FreehandSmoothed) || stroke.size() < 3) return stroke;
    auto smooth = FitArcsInRecords(stroke, {.mode = ArcsAsPoints | ArcsWithoutProgress, .tolerance = 2 / ScaleX});
    if (smooth.size() < 2) return stroke;
    smooth.back() = stroke.back();
    return smooth;
}

void DrawFreehand(TConstructionState& drawing) { AddOutline(drawing, DrawFreehandCurve(FreehandDrawn | FreehandSmoothed)); }

// --- taking back ---------------------------------------------------------------------------------

void RemoveLastPoint(TConstructionState& drawing)
{
    const auto layer = ReadVectorFile(CurrentLayerFile());
    if (layer.empty() || IsPathHeadKind(layer.back().kind)) return ErrorBox(MessageNoStart);
    const bool arc = layer.size() > 1 && layer.back().kind == KindEmpty;         // kept as two records
    CutLayer(drawing, int(layer.size()) - (arc ? 2 : 1));
}

void DeleteLastContour(TConstructionState& drawing)
{
    if (drawing.contourStart.kind == KindEmpty) return ErrorBox(MessageNoStart);
    CutLayer(drawing, drawing.contourStartIndex);
}
