#include "edit/arcs.h"

#include <cmath>

#include "edit/arc_dialog.h"
#include "edit/point_input.h"
#include "services/number_format.h"
#include "services/program_texts.h"
#include "services/vector_arrays.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "ui/main_window.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/popup_menu.h"

namespace {

constexpr int ErrorNoSegment = 18, TextStart = 5658, TextEnd = 5659, TextSweep = 5660;

std::string Value(std::string_view name, double value) { return std::string(name) + RealToText(0, 3, value) + "  "; }
std::string Angle(int name, double radians) { return Value(GetProgramText(name), radians / Degree); }
std::string ArcNotice(const TArc& arc) { return Value("R=", arc.radius) + Angle(TextStart, arc.start) + Angle(TextSweep, arc.sweep); }

TVectorArray ArcPoints(const TVectorRecord& from, const TArc& arc)
{
    TVectorArray points;
    ArcToPointsDistinct(points, {KindPoint, from.x, from.y, 0}, arc.radius, arc.radius, arc.start, arc.sweep);
    if (std::abs(std::abs(arc.sweep) - 2 * Pi) < 0.001) points.back() = {KindPoint, from.x, from.y, 0};
    return points;
}

TVectorArray ArcBand(const TVectorRecord& from, const TArc& arc)
{
    auto band = ArcPoints(from, arc);
    band.insert(band.begin(), {KindContour, from.x, from.y, 0});
    return band;
}

// An arc to a given point ends exactly there: computed, it can miss the start of its contour and leave that open.
void AddArc(TConstructionState& drawing, const TArc& arc, std::optional<TVectorRecord> to = {})
{
    if (arc.radius == 0 || arc.sweep == 0) return;
    auto points = ArcPoints(drawing.lastPoint, arc);
    if (to) points.back() = *to;
    const auto& end = points.back();
    TVectorArray kept;
    if (drawing.keepsArcs) kept = {{KindArc, float(arc.radius), float(arc.start), float(arc.sweep)}, {KindEmpty, end.x, end.y, 0}};
    AddToContour(drawing, points, kept);
}

}  // namespace

// --- through points ------------------------------------------------------------------------------

void DrawCircleThreePoints(TConstructionState& drawing)
{
    const auto first = drawing.lastPoint;
    const auto second = InputPointWithRubberBand(drawing, GetProgramText(PromptSecondPoint));
    if (!second) return;
    const auto through = [&](const TVectorRecord& third) { return ArcThrough3Points(first, *second, third); };
    TPointInput input(drawing, GetProgramText(34));
    while (input.Waits()) {
        const auto arc = through(input.Cursor());
        if (arc.sweep != 0) input.Show(ArcBand(first, arc), ArcNotice(arc));
        else input.Show(BandBetween(first, *second));
    }
    if (!input.Given()) return;
    const auto third = input.Point();
    if (const auto arc = through(third); arc.sweep != 0) AddArc(drawing, arc, third);
    else AddToContour(drawing, {*second});    // three points in a line
}

TArc TangentArc(const TVectorRecord& before, const TVectorRecord& last, const TVectorRecord& to)
{
    // The centre lies on the normal in the last point, as far from it as from the other one.
    const double dx = double(last.x) - before.x, dy = double(last.y) - before.y, length = std::hypot(dx, dy);
    const double x = double(to.x) - last.x, y = double(to.y) - last.y;
    const double normalX = -dy / length, normalY = dx / length, aside = x * normalX + y * normalY;
    constexpr double largestRadius = 99999;
    const double radius = (x * x + y * y) / (2 * aside);      // negative: the centre lies on the right
    if (!(std::abs(radius) < largestRadius)) return {};
    const double start = std::atan2(-normalY * radius, -normalX * radius);
    const double end = std::atan2(y - normalY * radius, x - normalX * radius);
    double sweep = end - start;
    if (radius > 0 && sweep <= 0) sweep += 2 * Pi;
    if (radius < 0 && sweep >= 0) sweep -= 2 * Pi;
    return {std::abs(radius), start < 0 ? start + 2 * Pi : start, sweep};
}

void DrawCircleTangent(TConstructionState& drawing)
{
    const auto layer = ReadVectorFile(CurrentLayerFile());
    const auto last = drawing.lastPoint;
    const auto endsSegment = [](int kind) { return kind == KindEmpty || (kind >= KindPoint && kind <= KindLine); };
    if (layer.size() < 2) return;
    if (!endsSegment(layer[layer.size() - 2].kind) || !PointsDiffer(layer[layer.size() - 2], last)) return ErrorBox(ErrorNoSegment);
    const auto before = layer[layer.size() - 2];

    TPointInput input(drawing, GetProgramText(PromptPoint));
    while (input.Waits()) {
        const auto arc = TangentArc(before, last, input.Cursor());
        if (arc.sweep != 0) input.Show(ArcBand(last, arc), ArcNotice(arc));
        else input.Show(BandBetween(last, input.Cursor()));
    }
    if (!input.Given()) return;
    const auto end = input.Point();
    if (const auto arc = TangentArc(before, last, end); arc.sweep != 0) AddArc(drawing, arc, end);
    else if (PointsDiffer(end, last)) AddToContour(drawing, {end});
}

// --- with a radius -------------------------------------------------------------------------------

namespace {

struct TArcBetween { TArc arc; TVectorRecord centre; bool tooSmall = false; };

// Variants 1 to 4: the large and the small arc clockwise, the small and the large one counter-clockwise. With a radius too
// small for both points it is half a circle that ends elsewhere.
TArcBetween ArcTwoPointsRadius(const TVectorRecord& first, const TVectorRecord& second, int variant, double radius)
{
    const auto middle = MidpointRecord(first, second);
    const double half = PointDistance(first, middle), rest = radius * radius - half * half;
    const bool toTheRight = variant == 2 || variant == 4, clockwise = variant <= 2;
    const auto normal = SegmentNormal(first, second, float(std::sqrt(std::max(rest, 0.0)) * (toTheRight ? -1 : 1)));
    const TVectorRecord centre{KindPoint, middle.x + normal.x, middle.y + normal.y, 0};
    const double start = AngleOnCircle(first, centre);
    double sweep = AngleOnCircle(second, centre) - start;
    if (clockwise && sweep > 0) sweep -= 2 * Pi;
    if (!clockwise && sweep < 0) sweep += 2 * Pi;
    return {{radius, start, sweep}, centre, half > radius + SamePointDistance};
}

double AskRadius(TConstructionState& drawing)
{
    TPointInput input(drawing, GetProgramText(35));
    input.fewestNumbers = input.mostNumbers = 1;
    while (input.Waits()) input.Show({{KindContour, drawing.lastPoint.x, drawing.lastPoint.y, 0}});
    if (!input.Given()) return 0;
    const auto typed = input.Typed();
    if (typed.Count != 1 || typed.Points[0].x == 0) ErrorBoxText(GetProgramText(633));
    return typed.Count == 1 ? std::abs(typed.Points[0].x) : 0;
}

void DrawArcWithRadius(TConstructionState& drawing, int variant)
{
    const auto first = drawing.lastPoint;
    const double radius = AskRadius(drawing);
    if (radius == 0) return;
    TPointInput input(drawing, GetProgramText(7));
    bool wasTooSmall = false;
    while (input.Waits()) {
        const auto [arc, centre, tooSmall] = ArcTwoPointsRadius(first, input.Cursor(), variant, radius);
        auto band = ArcBand(first, arc);
        band.push_back({KindContour, centre.x, centre.y, 0});
        const auto place = Value("mx=", centre.x) + Value("my=", centre.y);
        const auto angles = Angle(TextStart, arc.start) + Angle(TextEnd, AngleOnCircle(input.Cursor(), centre)) + Angle(TextSweep, arc.sweep);
        input.Show(std::move(band), tooSmall ? GetProgramText(MessageImpossible) + "   " + place : place + angles);
        if (tooSmall && !wasTooSmall) SignalBeep();
        wasTooSmall = tooSmall;
    }
    if (!input.Given()) return;
    const auto second = input.Point();
    const auto between = ArcTwoPointsRadius(first, second, variant, radius);
    if (between.tooSmall) return ErrorBox(MessageImpossible);
    AddArc(drawing, between.arc, second);
}

// The circle's side that the last point lies on is given, the cursor's distance across gives the radius.
void DrawHalfCircleFromLastPoint(TConstructionState& drawing, int quarter)
{
    const auto from = drawing.lastPoint;
    const auto arcTo = [&](const TVectorRecord& to) {
        const double dx = double(to.x) - from.x, dy = double(to.y) - from.y, radii[] = {dy, -dx, -dy, dx}, radius = radii[quarter];
        return TArc{std::abs(radius), quarter * Pi / 2, radius > 0 ? Pi : -Pi};
    };
    TPointInput input(drawing, GetProgramText(PromptPoint));
    while (input.Waits()) {
        const auto arc = arcTo(input.Cursor());
        input.Show(ArcBand(from, arc), Angle(TextStart, arc.start) + Value("R=", std::copysign(arc.radius, arc.sweep)));
    }
    if (input.Given()) AddArc(drawing, arcTo(input.Point()));
}

TPopupMenuRecord MenuWithKeyboardHint(int title)
{
    return {.X = CursorX, .Y = CursorY - 32, .Title = GetProgramText(title), .PictureName = "Tastatur", .PictureWidth = 65, .PictureHeight = 42,
            .HintLines = {GetProgramText(2216), GetProgramText(2217)}};
}

}  // namespace

void DrawArcTwoPointsRadius(TConstructionState& drawing)
{
    auto menu = MenuWithKeyboardHint(619);
    for (int i = 1; i <= 4; i++) menu.Entries.push_back({GetProgramText(619 + i), "Krs2PRad" + std::to_string(i)});
    for (const int angle : {0, 90, 180, 270})
        menu.Entries.push_back({GetProgramText(3132) + ' ' + std::to_string(angle) + std::string("°"_t), "_BOGENSTART" + std::to_string(angle)});
    const int chosen = ShowPopupMenu(menu);
    if (chosen >= 5) DrawHalfCircleFromLastPoint(drawing, chosen - 5);
    else if (chosen >= 1) DrawArcWithRadius(drawing, chosen);
}

// --- from typed values ---------------------------------------------------------------------------

// The chord leads to the right; a negative height lies above it.
static void AddArcOfHeight(TConstructionState& drawing, double radius, double height)
{
    const double rest = radius - std::abs(height), half = std::acos(rest / radius);
    if (height >= 0) AddArc(drawing, {radius, 1.5 * Pi - half, 2 * half});
    else AddArc(drawing, {radius, 0.5 * Pi + half, -2 * half});
}

void DrawArcFromLastPoint(TConstructionState& drawing, TArcValues values)
{
    constexpr int prompts[] = {36, 37, 66};
    TPointInput input(drawing, GetProgramText(prompts[values - 1]));
    input.fewestNumbers = input.mostNumbers = values == ArcRadiusHeight ? 2 : 3;
    while (input.Waits()) input.Show({{KindContour, drawing.lastPoint.x, drawing.lastPoint.y, 0}});
    if (!input.Given()) return;
    const auto typed = input.Typed();
    const double radius = typed.Points[0].x, second = typed.Points[0].y, third = typed.Points[1].x;
    if (values == ArcRadiusHeight) {
        if (typed.Count != 2) return;
        if (std::abs(second) + 0.01 >= radius) return ErrorBox(MessageImpossible);
        AddArcOfHeight(drawing, radius, second);
    } else if (typed.Count == 3) {
        AddArc(drawing, {radius, second * Degree, (values == ArcRadiusStartEnd ? third - second : third) * Degree});
    }
}

static void DrawArcByDialog(TConstructionState& drawing)
{
    float radius = 1, height = 0.5f, none = -1;
    if (RunRadiusPictureDialog(radius, height, none)) AddArcOfHeight(drawing, radius, height);
}

void RunArcMenu(TConstructionState& drawing)
{
    auto menu = MenuWithKeyboardHint(1306);
    menu.Entries = {{GetProgramText(496, -19), "BogRAWWl"}, {GetProgramText(497, -19), "BogRAWEW"}, {GetProgramText(498, -19), "BogRS"}};
    switch (ShowPopupMenu(menu)) {
    case 1: return DrawArcFromLastPoint(drawing, ArcRadiusStartSweep);
    case 2: return DrawArcFromLastPoint(drawing, ArcRadiusStartEnd);
    case 3: return DrawArcByDialog(drawing);
    default: return;
    }
}

// --- full turns ----------------------------------------------------------------------------------

TVectorArray EllipseOutline(const TEllipseShape& ellipse)
{
    const auto& [centre, radiusX, radiusY] = ellipse;
    TVectorArray outline{{KindContour, float(centre.x + radiusX), centre.y, 0}};
    ArcToPointsDistinct(outline, outline[0], radiusX, radiusY, 0, 2 * Pi);
    outline.back() = {KindPoint, outline[0].x, outline[0].y, 0};
    return outline;
}

void AddEllipse(TConstructionState& drawing, const TEllipseShape& ellipse)
{
    if (ellipse.radiusX == 0 || ellipse.radiusY == 0) return;
    if (!drawing.keepsArcs) return AddOutline(drawing, EllipseOutline(ellipse));
    const TEllipseShape kept{ellipse.centre, std::abs(ellipse.radiusX), std::abs(ellipse.radiusY)};     // its record has the centre left of the start
    AddOutline(drawing, EllipseOutline(kept), {{KindEllipseRadii, float(kept.radiusX), float(kept.radiusY), -1}});
}

void DrawFullCircleCentreRadius(TConstructionState& drawing)
{
    const auto centre = InputConstructionPoint(drawing, GetProgramText(PromptPoint));
    if (!centre) return;
    const auto circle = [&](double radius) { return TEllipseShape{*centre, radius, radius}; };
    TPointInput input(drawing, GetProgramText(35));
    input.fewestNumbers = 1;
    while (input.Waits()) {
        const double radius = PointDistance(*centre, input.Cursor());
        input.Show(EllipseOutline(circle(radius)), Value("R=", radius));
    }
    if (!input.Given()) return;
    const auto typed = input.Typed();
    AddEllipse(drawing, circle(typed.Count == 1 ? std::abs(typed.Points[0].x) : PointDistance(*centre, input.Point())));
}
