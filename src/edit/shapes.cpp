#include "edit/shapes.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "edit/rubber_band.h"
#include "services/parameter_store.h"
#include "services/program_texts.h"
#include "store/curve_points.h"
#include "store/plane_geometry.h"
#include "ui/soft_cursor.h"
#include "ui/widgets/operation_menu.h"
#include "ui/widgets/parameter_dialog.h"
#include "ui/widgets/popup_menu.h"

namespace {

void AddPoint(TVectorArray& shape, double x, double y)
{
    shape.push_back({uint8_t(shape.empty() ? KindContour : KindPoint), float(x), float(y), 0});
}

void AddArc(TVectorArray& shape, double radius, double start, double sweep)
{
    const auto from = shape.back();
    ArcToPoints(shape, {KindPoint, from.x, from.y, 0}, radius, radius, start, sweep);
}

// Closed to the last bit, and turned about a point.
TVectorArray Finished(TVectorArray&& shape, double x, double y, double angle)
{
    for (auto& r : shape) r = RotatePointAround(r, {KindPoint, float(x), float(y), 0}, float(angle));
    shape.back() = {KindPoint, shape.front().x, shape.front().y, 0};
    return std::move(shape);
}

struct TBox { double x, y, width, height; };

TBox BoxOf(const TRectShapeParams& shape)      // x, y its lower left corner
{
    const int place = std::clamp(int(shape.reference), 1, 9) - 1, column = place % 3, row = place / 3;
    return {shape.x - shape.width * float(column) / 2.0, shape.y - shape.height * float(2 - row) / 2.0, shape.width, shape.height};
}

}  // namespace

// --- slots ---------------------------------------------------------------------------------------

TVectorArray LinearSlotPoints(const TSlotParams& slot)
{
    const double half = (slot.length - slot.width) / 2.0, radius = slot.width / 2.0;
    if (!(half > 0) || !(radius > 0)) return {};
    TVectorArray shape;
    AddPoint(shape, slot.x - half, slot.y + radius);
    AddPoint(shape, slot.x + half, slot.y + radius);
    AddArc(shape, radius, Pi / 2, -Pi);
    AddPoint(shape, slot.x - half, slot.y - radius);
    AddArc(shape, radius, -Pi / 2, -Pi);
    return Finished(std::move(shape), slot.x, slot.y, slot.angle * Degree);
}

namespace {

struct TSlotAngles { double middle, sweep; };

TSlotAngles AnglesOf(const TSlotParams& slot)
{
    const double radius = slot.radius, width = slot.width;
    switch (slot.arc) {
    case SlotMiddleAndChord: return {slot.middleAngle * Degree, 2 * (std::asin((slot.length - width) / 2 / radius) + std::asin(width / 2 / radius))};
    case SlotStartAndSweep: return {(slot.startAngle - slot.sweep / 2) * Degree, slot.sweep * Degree};
    case SlotStartAndEnd: {
        double sweep = std::fmod(double(slot.startAngle) - slot.endAngle, 360);
        if (sweep < 0 || (sweep == 0 && slot.startAngle > slot.endAngle)) sweep += 360;
        return {(slot.startAngle - sweep / 2) * Degree, sweep * Degree};
    }
    default: return {slot.middleAngle * Degree, slot.sweep * Degree};
    }
}

}  // namespace

// The sweep reaches from one rounded end to the other.
TVectorArray CurvedSlotPoints(const TSlotParams& slot)
{
    const auto [middle, sweep] = AnglesOf(slot);
    const double radius = slot.radius, cap = slot.width / 2.0, ends = std::asin(cap / radius);
    if (!(cap > 0) || !(radius > cap) || !(sweep > 2 * ends)) return {};
    const bool centreGiven = slot.position == 1;
    const double x = slot.x - (centreGiven ? 0 : radius * std::cos(middle)), y = slot.y - (centreGiven ? 0 : radius * std::sin(middle));
    const double first = middle + sweep / 2 - ends, last = middle - sweep / 2 + ends;
    TVectorArray shape;
    AddPoint(shape, x + (radius + cap) * std::cos(first), y + (radius + cap) * std::sin(first));
    AddArc(shape, radius + cap, first, last - first);
    AddArc(shape, cap, last, -Pi);
    AddArc(shape, radius - cap, last, first - last);
    AddArc(shape, cap, first - Pi, -Pi);
    return Finished(std::move(shape), x, y, 0);
}

// --- shapes in a box -----------------------------------------------------------------------------

TVectorArray RoundedRectPoints(const TRectShapeParams& rect, TCornerKind corners)
{
    const auto [x, y, width, height] = BoxOf(rect);
    const double r = rect.radius;
    // Clockwise from the top left one, with the directions of the edges that lead there and away.
    const struct { double x, y, inX, inY, outX, outY; } places[] = {
        {x, y + height, 0, 1, 1, 0}, {x + width, y + height, 1, 0, 0, -1}, {x + width, y, 0, -1, -1, 0}, {x, y, -1, 0, 0, 1},
    };
    TVectorArray shape;
    AddPoint(shape, x, y + r);
    double angle = Pi;                        // of an arc's start about the inner corner
    for (const auto& c : places) {
        AddPoint(shape, c.x - r * c.inX, c.y - r * c.inY);
        if (corners == CornersRounded) AddArc(shape, r, angle, -Pi / 2);
        if (corners == CornersRoundedInwards) AddArc(shape, r, angle + Pi / 2, Pi / 2);
        if (corners == CornersNotched) AddPoint(shape, c.x + r * (c.outX - c.inX), c.y + r * (c.outY - c.inY));
        if (corners == CornersNotched || corners == CornersChamfered) AddPoint(shape, c.x + r * c.outX, c.y + r * c.outY);
        angle -= Pi / 2;
    }
    return Finished(std::move(shape), rect.x, rect.y, rect.angle * Degree);
}

TVectorArray RhombusPoints(const TRectShapeParams& shape)
{
    const auto [x, y, width, height] = BoxOf(shape);
    TVectorArray points;
    AddPoint(points, x, y + height / 2);
    AddPoint(points, x + width / 2, y + height);
    AddPoint(points, x + width, y + height / 2);
    AddPoint(points, x + width / 2, y);
    AddPoint(points, x, y + height / 2);
    return Finished(std::move(points), shape.x, shape.y, shape.angle * Degree);
}

TVectorArray EllipsePoints(const TRectShapeParams& shape)
{
    const auto [x, y, width, height] = BoxOf(shape);
    TVectorArray points;
    AddPoint(points, x + width, y + height / 2);
    ArcToPoints(points, {KindPoint, points[0].x, points[0].y, 0}, width / 2, height / 2, 0, 2 * Pi);
    return Finished(std::move(points), shape.x, shape.y, shape.angle * Degree);
}

// --- dialogs -------------------------------------------------------------------------------------

namespace {

constexpr float Farthest = 9999.999f, Smallest = 0.001f;

// The middle button on one of the two lines of a position takes it from the drawing.
template <class T>
bool PickPositionFromDrawing(T& shape, const TParamDialogResult& result, int lineOfX)
{
    if (result.Code != LeaveMiddle || (result.Item != lineOfX && result.Item != lineOfX + 1)) return false;
    const uint8_t cursorBefore = std::exchange(CursorKind, uint8_t(CursorCrosshair));
    if (const auto point = InputPointWithSnap(GetProgramText(113))) shape.x = point->x, shape.y = point->y;
    HideSoftCursor();
    CursorKind = cursorBefore;
    return true;
}

TVectorArray LinearSlotDialog()
{
    using T = TSlotParams;
    auto slot = GetParam(SlotBlock);
    const auto place = Row::Number(-Farthest, Farthest), size = Row::Number(Smallest, Farthest);
    while (EditSettings(slot, 2553, {
        {2530, &T::x, place},
        {2531, &T::y, place},
        {2552, &T::length, size},
        {2550, &T::width, size},
        {706, &T::angle, Row::Number(-360, 360)},
    }, {.Picture = {"LangLochLinearB", 50, 22}})) {
        if (slot.length > slot.width) {
            PutParam(SlotBlock, slot);
            return LinearSlotPoints(slot);
        }
        InfoBox(TextLines({MessageImpossible, 2720}));
    }
    return {};
}

// Shows a short name. A key chooses at once, a click from a menu that explains the choices in the texts after its title.
TRowKind ExplainedChoice(int title, std::vector<std::string> names, const char* keys)
{
    const int count = int(names.size());
    const auto pick = [=](int value) {
        auto menu = MenuAtCursor(title);
        menu.Marked = value;
        for (int i = 1; i <= count; i++) menu.Entries.push_back({GetProgramText(title + i), ""});
        const int chosen = ShowPopupMenu(menu);
        return chosen > 0 ? chosen : value;
    };
    auto kind = Row::Picked([=](int value) { return value >= 1 && value <= count ? names[value - 1] : ""; }, pick);
    kind.Item.Min = 1;
    kind.Item.Max = float(count);
    kind.Item.Keys = keys;
    return kind;
}

std::vector<TSettingsRow<TSlotParams>> CurvedSlotRows(TSlotParams& slot)
{
    using T = TSlotParams;
    const auto place = Row::Number(-Farthest, Farthest), size = Row::Number(Smallest, Farthest), angle = Row::Number(-360, 360);
    const bool centre = slot.position == 1, fromStart = slot.arc == SlotStartAndSweep || slot.arc == SlotStartAndEnd;
    const bool chord = slot.arc == SlotMiddleAndChord, toEnd = slot.arc == SlotStartAndEnd;
    if (chord) slot.length = std::max(+slot.length, 2 * slot.width);
    return {
        {2548, &T::position, ExplainedChoice(2539, {GetProgramText(2529), GetProgramText(361)}, "ZMC")},
        {centre ? 2530 : 2532, &T::x, place},
        {centre ? 2531 : 2533, &T::y, place},
        {2549, &T::radius, size},
        {2550, &T::width, size},
        {2551, &T::arc, ExplainedChoice(2542, {"LW/UW", "LW/B", "AW/UW", "AW/EW"}, "1234LBAE")},
        {2534, &T::middleAngle, angle, {}, !fromStart},
        {2535, &T::startAngle, angle, {}, fromStart},
        {2536, &T::sweep, Row::Number(0.01f, 360), {}, !chord && !toEnd},
        {2537, &T::length, size, {}, chord},
        {2538, &T::endAngle, angle, {}, toEnd},
    };
}

TVectorArray CurvedSlotDialog()
{
    auto slot = GetParam(SlotBlock);
    while (const auto result = EditLinkedSettings<TSlotParams>(slot, 2547, CurvedSlotRows, {.Picture = {"LANGLOCHKREISB", 115, 58}})) {
        if (result.Code == LeaveMiddle) continue;
        auto shape = CurvedSlotPoints(slot);
        if (!shape.empty()) {
            PutParam(SlotBlock, slot);
            return shape;
        }
        InfoBox(GetProgramText(MessageImpossible));
    }
    return {};
}

struct TBoxedShape { int title; const char* picture; bool hasRadius; };

template <class F>
TVectorArray EditBoxedShape(const TBoxedShape& kind, F pointsOf)
{
    using T = TRectShapeParams;
    constexpr int x = 2744;
    const std::vector<TSettingsRow<T>> rows{
        {2740, &T::width, Row::Number(0.01f, Farthest)},
        {2741, &T::height, Row::Number(0.01f, Farthest)},
        {2742, &T::radius, Row::Number(0.01f, 999.999f), {}, kind.hasRadius},
        {2743, &T::reference, Row::Choice({650, 651, 652, 647, 648, 649, 351, 352, 353})},
        {x, &T::x, Row::Number(-Farthest, Farthest)},
        {2745, &T::y, Row::Number(-Farthest, Farthest)},
        {2746, &T::angle, Row::Number(-3599.999f, 360)},
    };
    auto shape = GetParam(RectShapeBlock);
    while (true) {
        const auto result = EditSettings(shape, kind.title, rows, {.Picture = {kind.picture, 114, 58}});
        if (!result) return {};
        if (PickPositionFromDrawing(shape, result, LineOf(rows, x))) continue;
        if (!kind.hasRadius || 2 * shape.radius < std::min(+shape.width, +shape.height)) break;
        InfoBox(GetProgramText(2751));
    }
    PutParam(RectShapeBlock, shape);
    return pointsOf(shape);
}

}  // namespace

TVectorArray SlotHoleMenu()
{
    TPopupMenuRecord menu{.X = CursorX, .Y = CursorY - 32, .Title = GetProgramText(2554, -29),
                          .Entries = {{GetProgramText(2555), "LangLochLinear"}, {GetProgramText(2556), "LangLochKreisf"}},
                          .PictureName = "LangLochAusw", .PictureWidth = 50, .PictureHeight = 70};
    switch (ShowPopupMenu(menu)) {
    case 1: return LinearSlotDialog();
    case 2: return CurvedSlotDialog();
    default: return {};
    }
}

TVectorArray RoundedRectDialog(TCornerKind corners)
{
    constexpr TBoxedShape shapes[] = {
        {2747, "_GRECKRAUSSEN", true}, {2748, "_GRECKRInnen", true}, {2749, "_GRECKRSchraeg", true}, {2793, "_GRECKRInnenEc", true},
    };
    return EditBoxedShape(shapes[corners - 1], [corners](const TRectShapeParams& shape) { return RoundedRectPoints(shape, corners); });
}

TVectorArray EllipseDialog() { return EditBoxedShape({1279, "_GRECKRELLIPSE", false}, EllipsePoints); }
TVectorArray RhombusDialog() { return EditBoxedShape({2794, "_GRECKRAUTE", false}, RhombusPoints); }
