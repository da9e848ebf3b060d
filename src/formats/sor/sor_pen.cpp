#include "formats/sor/sor_pen.h"

#include <algorithm>
#include <utility>

#include "formats/format_text.h"

void TSorPen::draw(TPlanePoint to) { pen.draw(placement(to), depth ? KindLine : KindPoint, depth.value_or(0)); }

void TSorPen::drawWaitingLine()
{
    if (std::exchange(waitingFrom, std::nullopt)) draw(place);
}

void TSorPen::goOnFrom(TPlanePoint from)
{
    drawWaitingLine();
    place = from;
    cornerRadius = 0;
}

void TSorPen::moveTo(TPlanePoint to)
{
    goOnFrom(to);
    lifted = true;
    depth.reset();
}

void TSorPen::lineTo(TPlanePoint to)
{
    if (std::exchange(lifted, false)) pen.moveTo(placement(place));
    if (cornerRadius > 0 && waitingFrom) roundCorner(to);
    const auto from = place;
    goOnFrom(from);
    waitingFrom = from;
    place = to;
}

void TSorPen::lineWithDepthTo(TPlanePoint to, double newDepth)
{
    drawWaitingLine();
    const bool lifts = depth && newDepth <= 0 && SamePlace(to, place);       // the contour ends here
    if (std::exchange(lifted, lifts)) pen.moveTo(placement(place));
    goOnFrom(to);
    depth = newDepth;
    if (!lifts) draw(to);
}

void TSorPen::roundCorner(TPlanePoint next)
{
    constexpr double shortest = 0.05, sharpest = Pi - 0.01;
    const auto in = place - *waitingFrom, out = next - place;
    const double turn = std::atan2(Cross(in, out), Dot(in, out));
    const double tangent = cornerRadius * std::abs(std::tan(turn / 2)), room = std::min(Length(in), Length(out));
    if (room < shortest || std::abs(turn) > sharpest || room + SamePointDistance < tangent) {
        roundingFailed = true;
        return;
    }
    const auto begin = place - in * (tangent / Length(in)), end = place + out * (tangent / Length(out));
    TVectorArray fillet{{}};                  // seen from where it begins
    ArcToPoints(fillet, {}, {cornerRadius, Direction(in) - std::copysign(Pi / 2, turn), turn});
    fillet.pop_back();
    for (const auto& point : fillet) draw(begin + PlaceOf(point));
    place = end;
}

void TSorPen::arcAbout(TPlanePoint centre, const TArc& arc)
{
    constexpr double leastDensity = 12 / Pi, mostDensity = 80, wholeWithin = 1e-9;
    constexpr int mostLines = 2000;
    if (std::abs(arc.radius) < SamePointDistance) return;
    const auto start = centre + Polar(arc.radius, arc.start);
    const bool whole = std::abs(std::abs(arc.sweep) - 2 * Pi) < wholeWithin, staysDown = depth && SamePlace(start, place);
    if (whole && !staysDown) moveTo(start);
    const double density = std::clamp(std::abs(arc.radius) / 8 * ArcResolution, leastDensity, mostDensity);
    const int lines = RoundedWithin(std::abs(arc.sweep) * density, 2, mostLines);
    for (int i = 1; i <= lines; i++) lineTo(centre + Polar(arc.radius, arc.start + arc.sweep * i / lines));
}

void TSorPen::markLayer(int layer)
{
    moveTo(place);
    pen.markLayer(layer);
}

TVectorArray TSorPen::finish()
{
    drawWaitingLine();
    return pen.finish();
}
