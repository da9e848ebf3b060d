#include "edit/polygons.h"

#include <cmath>
#include <optional>

#include "edit/contour_points.h"
#include "edit/point_input.h"
#include "edit/shapes.h"
#include "screen/command_input.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "store/plane_geometry.h"
#include "ui/main_window.h"
#include "ui/widgets/fields.h"
#include "ui/widgets/marked_text.h"
#include "ui/widgets/operation_menu.h"
#include "ui/widgets/popup_menu.h"
#include "ui/work_area.h"

// --- rectangles ----------------------------------------------------------------------------------

static void AddRectangle(TConstructionState& drawing, const TVectorRecord& a, const TVectorRecord& b)
{
    constexpr float marked = -1;
    const float width = std::abs(b.x - a.x), height = std::abs(b.y - a.y);
    if (width == 0 || height == 0) return;
    if (!drawing.keepsArcs) return AddOutline(drawing, RectangleOutline(a, b));
    auto outline = RectangleOutline({KindPoint, std::min(+a.x, +b.x), std::min(+a.y, +b.y), 0}, {KindPoint, std::max(+a.x, +b.x), std::max(+a.y, +b.y), 0});
    outline[0].z = marked;
    AddOutline(drawing, outline, {{KindRectangleSize, width, height, marked}});
}

void DrawRectangle(TConstructionState& drawing, TRectangleMode mode)
{
    const bool centred = mode == RectangleCentreCorner || mode == RectangleCentreSize;
    const bool sized = mode == RectangleCentreSize || mode == RectangleCornerSize;
    const auto first = InputConstructionPoint(drawing, GetProgramText(6));
    if (!first) return;
    const auto opposite = [&](const TVectorRecord& corner) {
        return centred ? TVectorRecord{KindPoint, 2 * first->x - corner.x, 2 * first->y - corner.y, 0} : *first;
    };
    TPointInput input(drawing, GetProgramText(sized ? 22 : 7));
    while (input.Waits()) {
        const auto corner = input.Cursor(), other = opposite(corner);
        input.Show(RectangleOutline(other, corner), "dx=" + RealToText(0, 3, corner.x - other.x) + "  dy=" + RealToText(0, 3, corner.y - other.y));
    }
    if (!input.Given()) return;
    auto corner = input.Point();
    if (sized && input.Typed().Count == 2) {
        const float share = centred ? -0.5f : 1;
        corner = {KindPoint, first->x + share * corner.x, first->y + share * corner.y, 0};
    }
    if (centred) AddRectangle(drawing, corner, opposite(corner));
    else AddRectangle(drawing, *first, corner);
}

// --- polygons and stars --------------------------------------------------------------------------

namespace {

struct TCorners { int count; double angle; };          // radians

// The number of corners and, if typed too, where the first one lies.
std::optional<TCorners> AskCorners()
{
    constexpr int fewest = 3, most = 20;
    std::string text;
    while (true) {
        const int code = EditStatusText(GetProgramText(33), 16, text);
        if (code == LeaveCancel || (text.empty() && PressChooses)) return {};
        auto numbers = text;
        const size_t separator = numbers.find_first_of(" ,");
        if (separator != std::string::npos) numbers[separator] = ' ';      // "5,90": corners have no decimals
        if (!HasNumbers(numbers, 1, 2)) continue;
        const auto typed = ParseCoordinateInput(numbers);
        const double count = std::nearbyint(typed.Points[0].x), angle = typed.Points[0].y;
        if (count >= fewest && count <= most && std::abs(angle) < 360) return TCorners{int(count), angle * Degree};
        SignalBeep();
        MarkStatusInput(text);
    }
}

// Every other corner may lie on another circle.
TVectorArray CornerOutline(const TVectorRecord& centre, int corners, double angle, double evenRadius, double oddRadius)
{
    TVectorArray outline;
    for (int i = 0; i < corners; i++) {
        const double radius = i % 2 == 0 ? evenRadius : oddRadius, at = angle + i * 2 * Pi / corners;
        outline.push_back({KindPoint, float(centre.x + radius * std::cos(at)), float(centre.y + radius * std::sin(at)), 0});
    }
    outline.push_back(outline[0]);
    outline[0].kind = KindContour;
    return outline;
}

// Typed or pointed at, while the shape shows.
template <class F>
std::optional<double> AskRadius(TConstructionState& drawing, const TVectorRecord& centre, int prompt, F shapeOf)
{
    TPointInput input(drawing, GetProgramText(prompt));
    input.fewestNumbers = 1;
    while (input.Waits()) {
        const double radius = PointDistance(centre, input.Cursor());
        input.Show(shapeOf(radius), "R=" + RealToText(0, 3, radius));
    }
    if (!input.Given()) return {};
    const auto typed = input.Typed();
    return typed.Count == 1 ? std::abs(typed.Points[0].x) : PointDistance(centre, input.Point());
}

}  // namespace

void DrawPolygonOnCircle(TConstructionState& drawing, TPolygonVariant variant)
{
    const bool inner = variant == PolygonInnerCorner || variant == PolygonInnerSide, onSide = variant == PolygonOuterSide || variant == PolygonInnerSide;
    const auto centre = InputConstructionPoint(drawing, GetProgramText(6));
    if (!centre) return;
    const auto corners = AskCorners();
    if (!corners) return;
    const double half = Pi / corners->count, angle = corners->angle + (onSide ? half - Pi / 2 : 0);
    const auto shape = [&](double radius) {
        const double outer = inner ? radius / std::cos(half) : radius;
        return CornerOutline(*centre, corners->count, angle, outer, outer);
    };
    const auto radius = AskRadius(drawing, *centre, inner ? 60 : 61, shape);
    if (radius && *radius > 0) AddOutline(drawing, shape(*radius));
}

void DrawStar(TConstructionState& drawing)
{
    const auto centre = InputConstructionPoint(drawing, GetProgramText(6));
    if (!centre) return;
    const auto points = AskCorners();
    if (!points) return;
    constexpr int round = 60;
    const auto inner = AskRadius(drawing, *centre, 60, [&](double radius) { return CornerOutline(*centre, round, 0, radius, radius); });
    if (!inner) return;
    const auto star = [&](double radius) { return CornerOutline(*centre, 2 * points->count, points->angle, radius, *inner); };
    const auto outer = AskRadius(drawing, *centre, 61, star);
    if (outer && *outer > 0) AddOutline(drawing, star(*outer));
}

// --- shapes from dialogs -------------------------------------------------------------------------

void DrawSlotHole(TConstructionState& drawing) { AddOutline(drawing, SlotHoleMenu()); }

void RunPolygonMenu(TConstructionState& drawing)
{
    const auto plate = [&] {
        const auto& [min, max] = PlateExtents;
        AddRectangle(drawing, {KindPoint, min.x, min.y, 0}, {KindPoint, max.x, max.y, 0});
    };
    const struct { int text; const char* icon; std::function<void()> draw; } shapes[] = {
        {491, "ViEckUmkr", [&] { DrawPolygonOnCircle(drawing, PolygonOuterCorner); }},
        {492, "ViGruUmkr", [&] { DrawPolygonOnCircle(drawing, PolygonOuterSide); }},
        {493, "ViEckInkr", [&] { DrawPolygonOnCircle(drawing, PolygonInnerCorner); }},
        {494, "ViGruInkr", [&] { DrawPolygonOnCircle(drawing, PolygonInnerSide); }},
        {495, "Stern", [&] { DrawStar(drawing); }},
        {103, "RECHTEMD", plate},
        {2747, "_REckRAussen", [&] { AddOutline(drawing, RoundedRectDialog(CornersRounded)); }},
        {2748, "_REckRInnen", [&] { AddOutline(drawing, RoundedRectDialog(CornersRoundedInwards)); }},
        {2749, "_RECKSCHRAEGE", [&] { AddOutline(drawing, RoundedRectDialog(CornersChamfered)); }},
        {2793, "_RECKINNENECK", [&] { AddOutline(drawing, RoundedRectDialog(CornersNotched)); }},
        {2794, "_RERaute", [&] { AddOutline(drawing, RhombusDialog()); }},
        {1279, "_REEllipse", [&] { AddOutline(drawing, EllipseDialog()); }},
    };
    auto menu = MenuAtCursor(1305);
    for (const auto& shape : shapes) menu.Entries.push_back({GetProgramText(shape.text), shape.icon});
    if (const int chosen = ShowPopupMenu(menu); chosen > 0) shapes[chosen - 1].draw();
}
