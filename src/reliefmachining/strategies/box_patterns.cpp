#include "reliefmachining/strategies/box_patterns.h"

#include <algorithm>
#include <cmath>

#include "store/clipping.h"
#include "store/curve_points.h"
#include "store/plane_geometry.h"

constexpr double ToCorners = 1.415;           // an ellipse so much larger passes the corners of its box
constexpr double NarrowestShare = 0.1;        // of a step: what is narrower needs no path of its own

// --- rows and columns ---

static int LinesOver(double span, double step) { return int(span / step + 1e-6) + 1; }

TVectorArray Rows(const TPlanePattern& pattern, const TPatternBox& box, TStrokeOrder order)
{
    const double step = pattern.step;
    const bool meander = order == Meander;
    TStrokes path;
    for (int row = 0; row < LinesOver(box.height(), step); row++) {
        const double y = box.top - row * step;
        const bool back = meander && row % 2 == 1;
        if (meander) path.to(back ? box.right : box.left, y);
        else path.start(box.left, y);
        path.to(back ? box.left : box.right, y);
    }
    return path.records;
}

TVectorArray Columns(const TPlanePattern& pattern, const TPatternBox& box, TStrokeOrder order)
{
    const double step = pattern.step;
    const bool meander = order == Meander;
    TStrokes path;
    for (int column = 0; column < LinesOver(box.width(), step); column++) {
        const double x = box.left + column * step;
        const bool down = meander && column % 2 == 0;
        if (meander) path.to(x, down ? box.top : box.bottom);
        else path.start(x, box.bottom);
        path.to(x, down ? box.bottom : box.top);
    }
    return path.records;
}

TVectorArray RowPairs(const TPlanePattern& pattern, const TPatternBox& box)
{
    const double step = pattern.step;
    TStrokes path;
    if (pattern.inwards) {
        auto rows = box;
        do {
            path.line(box.left, rows.top, box.right, rows.top);
            path.line(box.right, rows.bottom, box.left, rows.bottom);
            rows = rows.inset(0, step);
        } while (rows.height() >= NarrowestShare * step);
        path.line(box.left, box.centreY(), box.right, box.centreY());
    } else if (box.height() > step) {
        auto rows = box.inset(0, (box.height() - step) / 2);
        do {
            path.line(box.left, rows.bottom, box.right, rows.bottom);
            path.line(box.right, rows.top, box.left, rows.top);
            rows = rows.inset(0, -step);
        } while (rows.bottom >= box.bottom + NarrowestShare * step);
    }
    return path.records;
}

// On a rotary axis these rows join up to a helix.
TVectorArray SlantedRows(const TPlanePattern& pattern, const TPatternBox& box, TSlant slant)
{
    const double step = pattern.step;
    const auto level = [&](double steps) { return slant == Downwards ? box.top - steps * step : box.bottom + steps * step; };
    TStrokes path;
    int row = 0;
    do {
        path.line(box.left, level(row), box.right, level(row + 1));
        row++;
    } while ((row + 1) * step < box.height());
    if ((row + 0.5) * step < box.height()) path.line(box.left, level(row), box.centreX(), level(row + 0.5));
    return path.records;
}

// --- rectangles within each other ---

namespace {

struct TNestedBoxes {
    std::vector<TPatternBox> boxes;
    TPatternBox next;                         // the one that didn't fit any more
};

TNestedBoxes NestedBoxes(const TPatternBox& box, double step, bool inwards)
{
    const double narrowest = NarrowestShare * step, innermost = (std::min(box.width(), box.height()) - step) / 2;
    if (!inwards && innermost <= 0) return {};
    TNestedBoxes nest{.next = inwards ? box : box.inset(innermost)};
    do {
        nest.boxes.push_back(nest.next);
        nest.next = nest.next.inset(inwards ? step : -step);
    } while (inwards ? std::min(nest.next.width(), nest.next.height()) >= narrowest : nest.next.left >= box.left + narrowest);
    return nest;
}

void AppendClockwise(TStrokes& path, const TPatternBox& box)
{
    path.to(box.left, box.top);
    path.to(box.right, box.top);
    path.to(box.right, box.bottom);
    path.to(box.left, box.bottom);
}

void AppendCounterClockwise(TStrokes& path, const TPatternBox& box)
{
    path.to(box.right, box.bottom);
    path.to(box.right, box.top);
    path.to(box.left, box.top);
    path.to(box.left, box.bottom);
}

}  // namespace

TVectorArray RectangleSpiral(const TPlanePattern& pattern, const TPatternBox& box)
{
    const bool inwards = pattern.inwards;
    const auto boxes = NestedBoxes(box, pattern.step, inwards).boxes;
    if (boxes.empty()) return {};
    TStrokes path;
    path.start(boxes.front().left, boxes.front().bottom);
    for (const auto& turn : boxes) (inwards ? AppendClockwise : AppendCounterClockwise)(path, turn);
    if (inwards && pattern.fillsMiddle) {
        const auto& last = boxes.back();
        const auto middle = last.width() < last.height() ? last.inset(last.width() / 2, 0) : last.inset(0, last.height() / 2);
        path.to(last.left, last.top);         // upright: the turn came at a slant from the one before
        path.to(middle.left, middle.top);
        path.to(middle.right, middle.bottom);
    }
    if (!inwards) {
        AppendCounterClockwise(path, box);
        path.to(box.right, box.bottom);
    }
    return path.records;
}

TVectorArray Rectangles(const TPlanePattern& pattern, const TPatternBox& box)
{
    auto [boxes, next] = NestedBoxes(box, pattern.step, pattern.inwards);
    if (!pattern.inwards && !boxes.empty()) boxes.push_back(next);
    TStrokes path;
    for (const auto& ring : boxes) {
        path.line(ring.left, ring.top, ring.left, ring.bottom);
        path.to(ring.right, ring.bottom);
        path.to(ring.right, ring.top);
        path.to(ring.left, ring.top);
    }
    return path.records;
}

// --- round patterns ---

namespace {

struct TEllipse {
    double x, y, radiusX, radiusY;

    void append(TStrokes& path, double angle) const { path.to(x + radiusX * std::cos(angle), y + radiusY * std::sin(angle)); }
    void appendRing(TStrokes& path, double start, double turn) const
    {
        for (int i = 0; i * std::abs(turn) < 2 * Pi - 1e-6; i++) append(path, start + i * turn);
        append(path, start);
    }
};

TEllipse EllipseIn(const TPatternBox& box) { return {box.centreX(), box.centreY(), box.width() / 2, box.height() / 2}; }

TVectorArray Spiral(const TPlanePattern& pattern, const TPatternBox& box, const TEllipse& outer, bool withRing)
{
    constexpr double finestAngleStep = 0.105 * Degree, coarsestTurn = 15 * Degree, longestChord = 0.5;
    const double step = pattern.step, larger = std::max(outer.radiusX, outer.radiusY), sense = pattern.inwards ? -1 : 1;
    if (std::min(outer.radiusX, outer.radiusY) <= 0) return {};
    const double chord = std::min(10 * std::max(step, (box.width() + box.height()) / 1000), longestChord);
    TEllipse now = pattern.inwards ? outer : TEllipse{outer.x, outer.y, step / 2, step / 2};
    const auto turn = [&] {
        return sense * (pattern.angleStep > finestAngleStep ? pattern.angleStep : std::min(2 * chord / std::abs(now.radiusX + now.radiusY), coarsestTurn));
    };

    TStrokes path;
    double angle = 0;
    if (withRing && pattern.inwards) now.appendRing(path, angle, turn());
    if (!pattern.inwards && pattern.fillsMiddle) path.start(now.x, now.y);
    while (pattern.inwards ? now.radiusX >= 0 : now.radiusX < outer.radiusX) {
        now.append(path, angle);
        const double by = turn(), growth = by * step / (2 * Pi) / larger;
        angle += by;
        now.radiusX += growth * outer.radiusX;
        now.radiusY += growth * outer.radiusY;
    }
    if (withRing && !pattern.inwards) now.appendRing(path, angle, turn());
    return path.records;
}

}  // namespace

TVectorArray RoundSpiral(const TPlanePattern& pattern, const TPatternBox& box, TReach reach)
{
    constexpr double nearOrigin = 0.1;
    auto outer = EllipseIn(box);
    if (std::abs(outer.x) < nearOrigin) outer.x = 0;
    if (std::abs(outer.y) < nearOrigin) outer.y = 0;
    if (reach == ToEllipse) return Spiral(pattern, box, outer, true);
    outer.radiusX *= ToCorners;
    outer.radiusY *= ToCorners;
    return ClipVectors(Spiral(pattern, box, outer, false), box.extents());
}

TVectorArray Rays(const TPlanePattern& pattern, const TPatternBox& box, TReach reach, TStrokeOrder order)
{
    const bool meander = order == Meander;
    const auto ellipse = EllipseIn(box);
    const int count = std::max(1, int(std::nearbyint(2 * Pi * std::max(ellipse.radiusX, ellipse.radiusY) / pattern.step)));
    TStrokes path;
    for (int ray = 0; ray < count; ray++) {
        const double angle = -2 * Pi * ray / count, cosine = std::cos(angle), sine = std::sin(angle);
        const double length = reach == ToEdge ? 1 / std::max(std::abs(cosine), std::abs(sine)) : 1;
        const double x = ellipse.x + length * ellipse.radiusX * cosine, y = ellipse.y + length * ellipse.radiusY * sine;
        if (!meander || ray == 0) path.start(ellipse.x, ellipse.y);
        path.to(x, y);
        if (meander && ray % 2 == 1) path.to(ellipse.x, ellipse.y);
    }
    return path.records;
}

TVectorArray Circles(const TPlanePattern& pattern, const TPatternBox& box)
{
    const bool inwards = pattern.inwards;
    const double step = pattern.step;
    const double largest = ToCorners * std::max(box.width(), box.height()) / 2;
    TStrokes path;
    double radius = inwards ? largest : step;
    do {
        path.start(box.centreX() + radius, box.centreY());
        ArcToPoints(path.records, TVectorRecord(path.records.back()), radius, radius, 0, 2 * Pi);
        radius += inwards ? -step : step;
    } while (inwards ? radius >= NarrowestShare * step : radius <= largest - NarrowestShare * step);
    return ClipVectors(path.records, box.extents());
}

TVectorArray CircleSpiral(const TPlanePattern& pattern, const TPatternBox& box)
{
    constexpr double smallest = 0.01;
    if (std::max(box.width(), box.height()) <= smallest) return {};
    const double radius = std::hypot(box.width(), box.height()) / 2;
    return Spiral(pattern, box, {box.centreX(), box.centreY(), radius, radius}, true);
}

TVectorArray OutlinePath(const TPatternBox& box, bool ellipse)
{
    TStrokes path;
    if (ellipse) {
        EllipseIn(box).appendRing(path, 0, -5 * Degree);
    } else {
        path.start(box.left, box.bottom);
        AppendClockwise(path, box);
    }
    return path.records;
}
