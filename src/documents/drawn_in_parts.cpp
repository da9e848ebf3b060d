#include "documents/drawn_in_parts.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <map>
#include <ranges>
#include <set>
#include <tuple>
#include <vector>

#include "documents/contours_within.h"
#include "documents/known_paths.h"
#include "paths/contour_areas.h"
#include "paths/contours.h"
#include "paths/holes.h"
#include "paths/offset_cells.h"
#include "paths/welding.h"
#include "store/drawing_texts.h"
#include "store/extents.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "store/text_store.h"
#include "text/text_layout.h"

static double LengthOfStringAround(const TPolygon& polygon)
{
    constexpr int directions = 36;
    double around = 0;
    for (int i = 0; i < directions; i++) {
        const double angle = i * M_PI / directions, x = std::cos(angle), y = std::sin(angle);
        const auto [low, high] = std::ranges::minmax(polygon | std::views::transform([=](const TPlanePoint& p) { return p.x * x + p.y * y; }));
        around += (high - low) * M_PI / directions;
    }
    return around;
}

// Curved slots and keyholes are 3 % longer at most, a slim 1 is 5 %.
bool IsConvex(const TPolygon& polygon) { return Perimeter(polygon) < 1.04 * LengthOfStringAround(polygon); }

static bool IsLongSlot(const TPolygon& polygon)            // longer than a toe, and no C
{
    constexpr double slim = 1.5, curved = 1.1;
    return Perimeter(polygon) < curved * LengthOfStringAround(polygon) && IsSlot(polygon, std::sqrt(std::abs(SignedArea(polygon)) / slim));
}

// As the openings for push buttons, sockets and displays have: their inner corners are right angles, and no letter fills its box like that.
static bool HasNotch(const TPolygon& polygon, double boxArea)
{
    constexpr double full = 0.65, smooth = 0.05, right = M_PI / 2, slack = 0.35;
    const double area = SignedArea(polygon);
    bool hasCorner = false;
    if (std::abs(area) < full * boxArea || Perimeter(polygon) > 1.15 * LengthOfStringAround(polygon)) return false;
    for (size_t i = 0; i < polygon.size(); i++) {
        const auto &a = polygon[i], &b = polygon[(i + 1) % polygon.size()], &c = polygon[(i + 2) % polygon.size()];
        const double turn = std::remainder(std::atan2(c.y - b.y, c.x - b.x) - std::atan2(b.y - a.y, b.x - a.x), 2 * M_PI);
        const double inwards = std::copysign(turn, -turn * area);
        if (inwards > smooth && std::abs(inwards - right) > slack) return false;
        hasCorner |= inwards > smooth;
    }
    return hasCorner;
}

// As the bore of a wheel has: three sides of it lie beyond its circle.
static bool HasKeyway(const TPolygon& polygon)
{
    constexpr double slack = 0.03;            // radii
    constexpr int sidesOfKey = 3, fewestOfCircle = 12;
    const auto [left, right] = std::ranges::minmax(polygon | std::views::transform(&TPlanePoint::x));
    const auto [bottom, top] = std::ranges::minmax(polygon | std::views::transform(&TPlanePoint::y));
    const double radius = std::min(right - left, top - bottom) / 2;
    const auto isKeyedAt = [&](TPlanePoint centre) {
        const auto isOnCircle = [&](TPlanePoint p) { return std::abs(Length(p.x - centre.x, p.y - centre.y) - radius) < slack * radius; };
        int beyond = 0;
        for (size_t i = 0; i < polygon.size(); i++) beyond += !isOnCircle(polygon[i]) || !isOnCircle(polygon[(i + 1) % polygon.size()]);
        return beyond == sidesOfKey && std::ssize(polygon) > fewestOfCircle;
    };
    return isKeyedAt({left + radius, bottom + radius}) || isKeyedAt({right - radius, top - radius});
}

static bool HoldsNut(const TPolygon& polygon)
{
    constexpr double regular = 0.9, longest = 70;          // a circle has 1; mm around it
    return polygon.size() == 6 && Perimeter(polygon) < longest && 4 * M_PI * std::abs(SignedArea(polygon)) > regular * std::pow(Perimeter(polygon), 2);
}

bool HasThread(const TKnownContour& hole, const TKnownContour& around)
{
    constexpr double widest = 24, slack = 0.02, chamfers[] = {0.3, 0.5, 1};          // wider rings are drawn as such
    constexpr double deeper = 0.1;            // in pitches: the core of a nut
    const double width = hole.right - hole.left, outer = around.right - around.left, edge = (outer - width) / 2;
    const bool isChamfer = width <= widest && std::ranges::any_of(chamfers, [=](double chamfer) { return std::abs(edge - chamfer) < slack; });
    const bool isThread = std::ranges::any_of(MetricThreads, [=](const TMetricThread& thread) {
        return std::abs(outer - thread.diameter) < 2 * slack && std::abs(width - thread.core()) < deeper * thread.pitch + slack;
    });
    if (!(isChamfer || isThread) || std::hypot(hole.x - around.x, hole.y - around.y) > ContourSlack) return false;
    return std::ranges::all_of(PolygonsOfAll({hole, around}), IsRound);
}

constexpr double DoubleLine = 5, ThinFrame = 1.7, ThinGasket = 1.3;          // rims: a line that holds nothing may be the opening of a gasket
static bool IsThinFrame(double area, double within, double length, double thin = ThinFrame)
{
    constexpr double most = 0.7;
    return within > most * area && area - within < thin * length;
}

static bool IsRim(const TKnownContour& inner, const TKnownContour& outer, double thin)
{
    const auto areaOf = [](const TKnownContour& outline) { return std::abs(SignedArea(PolygonsOf(outline.places).front())); };
    return RoundOf(inner.places) && RoundOf(outer.places) && LiesWithin(outer, inner) && IsThinFrame(areaOf(outer), areaOf(inner), inner.length, thin);
}

bool RunsAlongEdge(const TKnownContour& shape, const TKnownContour& part) { return IsRim(shape, part, ThinFrame); }
bool AreDoubleLine(const TKnownContour& inner, const TKnownContour& outer) { return IsRim(inner, outer, DoubleLine); }

bool ReachesAcross(const TKnownContour& shape, const TKnownContour& part)
{
    constexpr double slack = ContourSlack;
    const bool fromLeftToRight = shape.left < part.left + slack && shape.right > part.right - slack;
    const bool fromBottomToTop = shape.bottom < part.bottom + slack && shape.top > part.top - slack;
    return fromLeftToRight != fromBottomToTop;
}

// Sharper than any cutter leaves in an opening. But the triangles and diamonds of brackets are drawn with such corners.
static bool HasPoint(const TPolygon& polygon)
{
    constexpr double sharp = 80 * M_PI / 180;
    constexpr size_t ofDiamond = 4;
    std::vector<double> directions;
    for (size_t i = 0; i < polygon.size(); i++) {
        const auto &from = polygon[i], &to = polygon[(i + 1) % polygon.size()];
        if (std::hypot(to.x - from.x, to.y - from.y) > ContourSlack) directions.push_back(std::atan2(to.y - from.y, to.x - from.x));
    }
    if (directions.size() <= ofDiamond) return false;
    for (size_t i = 0; i < directions.size(); i++)
        if (std::abs(std::remainder(directions[(i + 1) % directions.size()] - directions[i], 2 * M_PI)) > M_PI - sharp) return true;
    return false;
}

namespace {

constexpr double Wide = 0.4, Bore = 0.5;      // of the area around it
constexpr double HighestLabel = 6.5;

struct TShape {
    const TKnownContour* contour;
    TExtentsRecord box;                       // while its part stands upright
    double area;
    bool isClosed, isRound, isSlot, isPlain;  // convex, more or less: a hole, slot or window
    bool hasNotch, isPointed;
    TShape* around = nullptr;                 // the next one
    int held = 0, meeting = Alone;
    double heldArea = 0, heldLength = 0, tallestWord = 0, lowestWord = 0;
    bool holdsUneven = false, holdsLetters = false, holdsGroup = false, holdsWord = false;
    bool holdsUpright = false;                // or round ones
    bool isLabelled = false, isDrawn = false, isUnclear = false, isOrnament = false;
    bool mayBePicture = false;                // or a line around holes
    bool isJoined = false;                    // by a line to another, as on a board for nine men's morris
    bool isKeyed = false;                     // the bore of a wheel

    double width() const { return box.max.x - box.min.x; }
    double height() const { return box.max.y - box.min.y; }
    double longSide() const { return std::max(width(), height()); }
    double shortSide() const { return std::min(width(), height()); }
    double strokeWidth() const { return 2 * (area - heldArea) / (contour->length + heldLength); }        // of a letter
    bool liesAslant() const { return !isRound && !isSlot && !hasNotch && area < 0.8 * width() * height(); }          // no window along a side of the part
    bool isBorder() const { return around ? area > Wide * around->area : !isRound && holdsLetters; }         // in which all is as in the part itself
    bool isRingOfSign() const                 // around the bar of "no entry", say; the grooves of gaskets are narrower
    {
        constexpr double widest = 0.87;       // of its outer edge
        return around && isRound && around->isRound && holdsUneven && isRing() && width() < widest * around->width();
    }
    bool isPicture() const                    // and so is what lies in it
    {
        if (!isDrawn) return false;
        if (around && isRound && held > 1 && !holdsUpright) return true;         // a prohibition sign
        if (isRingOfSign()) return true;
        return !isPlain || hasNotch || ((holdsUneven || liesAslant() || meeting != Alone) && !isBorder() && !isLabelled) || (around && around->isPicture());
    }
    bool isCounter() const                    // of a letter that is cut out: its strokes are narrower
    {
        constexpr double bold = 0.2;          // stroke, of its height or width
        if (!around || around->around || around->isPlain || around->holdsWord) return false;
        return around->strokeWidth() < std::min(bold * around->longSide(), 1.1 * shortSide());
    }
    bool isLetter() const { return isDrawn && !isBorder() && (!isRound || held == 0 || (held == 1 && holdsUneven)); }
    TShape& part() { return around ? around->part() : *this; }
    bool isSign() const                       // with a large name
    {
        constexpr double large = 0.15;
        return tallestWord > large * shortSide();
    }
    bool hasName() const { return tallestWord > HighestLabel; }
    bool hasNameAlone() const { return lowestWord > HighestLabel; }        // and no labels
    void addWord(double height)
    {
        tallestWord = std::max(tallestWord, height);
        lowestWord = lowestWord > 0 ? std::min(lowestWord, height) : height;
    }
    bool mayHaveLabel(double letterHeight) const           // as the frames around a panel's knobs
    {
        constexpr double small = 0.4;
        return letterHeight < std::min(small * height(), HighestLabel);
    }
    bool mayLieInPicture() const { return around && (around->mayBePicture || around->mayLieInPicture()); }
    bool runsAlongEdge() const
    {
        const double thin = held > 0 ? ThinFrame : ThinGasket;
        return around && IsThinFrame(around->area, area, contour->length, thin) && !HasThread(*contour, *around->contour);
    }
    bool isRing() const                       // a bore is narrower than its step, and far narrower than a target's rings
    {
        constexpr double boreInRings = 0.1;
        if (!around || !around->isDrawn || around->held > 1 || (around->runsAlongEdge() && !runsAlongEdge())) return false;
        if (!around->isOrnament && HasThread(*contour, *around->contour)) return false;
        if (!isRound) return !around->isBorder() || isJoined || AreDoubleLine(*contour, *around->contour);
        return area > around->area * (around->isBorder() ? boreInRings : Bore);
    }
};

// How they are turned: the long side of the largest that lies least aslant tells. Round ones have none, and a W has none that is upright: where a letter is
// the largest, the others tell it, too, and so do the windows of a part whose outline is a free curve.
float TurnOf(const TKnownContours& contours)
{
    constexpr double least = 0.1, large = 0.1, quarter = M_PI / 2, upright = 0.01;
    const auto sizeOf = [](const TKnownContour& contour) { return (contour.right - contour.left) * (contour.top - contour.bottom); };
    const auto& largest = *std::ranges::max_element(contours, {}, sizeOf);
    const bool isLetter = RoundOf(largest.places) && !IsConvex(PolygonsOf(largest.places).front());
    double turn = quarter;
    const auto takeSides = [&](const TKnownContour& contour) {
        for (size_t i = 1; i < contour.places.size(); i++) {
            const auto &from = contour.places[i - 1], &to = contour.places[i];
            const double side = std::remainder(std::atan2(double(to.y) - from.y, double(to.x) - from.x), quarter);
            if (PointDistance(from, to) > least * contour.length && std::abs(side) < std::abs(turn)) turn = side;
        }
    };
    takeSides(largest);
    const bool isFree = turn != quarter && std::abs(turn) > upright;
    for (const auto& contour : contours)
        if (isLetter ? sizeOf(contour) >= large * sizeOf(largest) : isFree && RoundOf(contour.places) && IsConvex(PolygonsOf(contour.places).front()))
            takeSides(contour);
    return turn == quarter ? 0 : float(turn);
}

double GapBetween(const TExtentsRecord& a, const TExtentsRecord& b)       // below 0 where they overlap
{
    const double x = std::max(a.min.x - b.max.x, b.min.x - a.max.x), y = std::max(a.min.y - b.max.y, b.min.y - a.max.y);
    return std::min(x, y) > 0 ? Length(x, y) : std::max(x, y);
}

// Names on upright plates run from the bottom to the top.
void TurnUpwards(std::vector<TShape*> letters, const std::vector<TShape*>& all)
{
    std::erase_if(letters, [](const TShape* letter) { return !letter->isClosed; });          // several lines make one letter
    constexpr float farther = 3;              // than the letters of a line that stand higher than others
    const auto spread = [&](auto centre) {
        const auto [least, most] = std::ranges::minmax(letters | std::views::transform(centre));
        return most - least;
    };
    const auto x = [](const TShape* s) { return s->box.min.x + s->box.max.x; };
    const auto y = [](const TShape* s) { return s->box.min.y + s->box.max.y; };
    if (letters.size() < 2 || spread(y) < farther * spread(x)) return;
    const auto standsBesideNext = [&](const TShape* letter) {              // as in the labels of a tall panel
        const auto next = *std::ranges::min_element(letters, {}, [=](const TShape* other) {
            return other == letter ? HUGE_VAL : GapBetween(letter->box, other->box);
        });
        return std::abs(x(next) - x(letter)) > std::abs(y(next) - y(letter));
    };
    if (2 * std::ranges::count_if(letters, standsBesideNext) > std::ssize(letters)) return;
    for (auto* shape : all) {
        auto& [low, high] = shape->box;
        const TExtentsRecord turned{{KindBoxMin, low.y, -high.x}, {KindBoxMax, high.y, -low.x}};
        shape->box = turned;
    }
}

// On the line of that letter, or a dot, comma or dash of it.
bool BelongsTo(const TShape& letter, const TShape& shape)
{
    constexpr double equal = 0.03, near = 0.4, nearDash = 0.2;             // slots for straps lie farther away
    constexpr double colon = 4;               // between its dots, in their own height
    constexpr double slim = 0.75;             // dots are at least about as wide as the strokes
    const auto &[low, high] = shape.box;
    const auto &[lowest, highest] = letter.box;
    const double height = shape.height(), letterHeight = letter.height(), taller = std::max(height, letterHeight);
    const double besideX = std::max(low.x - highest.x, lowest.x - high.x), besideY = std::max(low.y - highest.y, lowest.y - high.y);
    if (besideX < 0 && besideY < 0) return false;          // the centre line of an opening
    if (shape.isSlot && !letter.isClosed) return false;    // the scale of a slide control
    const bool isDot = letter.isRound && letter.held == 0 && IsCopyOf(*letter.contour, *shape.contour);          // beside or below this one
    if (isDot) return besideX < 0 ? besideY < colon * height : besideX < 2 * height && std::abs(low.y - lowest.y) < equal * height;
    const bool isAtFoot = std::abs(low.y - lowest.y) < equal * taller, isAsHigh = isAtFoot && std::abs(high.y - highest.y) < equal * taller;
    const bool isOnLine = std::min(+high.y, +highest.y) - std::max(+low.y, +lowest.y) > taller / 2;
    if ((!shape.isRound || shape.held > 0) && (isAsHigh || (isOnLine && besideX < near * taller && (letter.isClosed || isAtFoot)))) return true;
    const double farthest = (shape.isSlot ? nearDash : near) * letterHeight;
    if (!letter.isClosed || shape.longSide() > near * letterHeight || std::max(besideX, besideY) > farthest) return false;
    const bool isScrewHole = shape.isRound && shape.width() < slim * letter.strokeWidth();           // above or below the figures of a house number
    return !isScrewHole && (besideX < 0 || !shape.isRound || isAtFoot);
}

bool IsDotOf(const TShape& bar, const TShape& dot)        // of an i or !, which stand: displays lie beside their switch
{
    constexpr double alike = 0.7, slender = 2.5, inLine = 0.25, widest = 12;
    const double width = bar.width(), size = dot.longSide(), gap = GapBetween(bar.box, dot.box);
    const double x = bar.box.min.x + bar.box.max.x - dot.box.min.x - dot.box.max.x;
    const bool areInLine = width < widest && std::abs(x) / 2 < inLine * width;
    return areInLine && gap > 0 && gap < size && bar.height() > slender * std::max(width, size) && std::min(width, size) > alike * std::max(width, size);
}

bool IsMinusOf(const TShape& plus, const TShape& bar)
{
    constexpr double asLong = 0.05, asThick = 0.15;
    const auto areAlike = [](double a, double b, double slack) { return std::abs(a - b) < slack * std::max(a, b); };
    return areAlike(bar.longSide(), plus.longSide(), asLong) && areAlike(bar.strokeWidth(), plus.strokeWidth(), asThick);
}

double AreaAround(const TKnownContour& shape)              // of its part, in another layer
{
    double area = INFINITY;
    for (const auto& outline : TMadePaths().drawn)
        if (IsClosed(outline) && LiesWithin(outline, shape)) area = std::min(area, std::abs(SignedArea(PolygonsOf(outline.places).front())));
    return area;
}

// A piece of a ring, as in the guard of a fan. Petals and leaves aren't hollow.
bool IsBent(const TKnownContour& shape)
{
    const auto polygon = PolygonsOf(shape.places).front();
    return Perimeter(polygon) > 1.01 * LengthOfStringAround(polygon);
}

// Windows, vents or ports, with bars between them that hold, or spokes: those of a wheel take a good part of it. There may be several forms, but none
// alone. Twelve that are turned are a clock's.
bool AreAlike(std::vector<TShape*> shapes, bool besideName)
{
    constexpr double slim = 0.35, wide = 0.15, thinBar = 2, close = 0.3;   // mm, and in widths: logos are made of squares, too
    constexpr size_t hours = 12;
    std::erase_if(shapes, [](const TShape* shape) { return shape->isRound || shape->isKeyed; });
    if (shapes.size() == hours && std::ranges::count_if(shapes, &TShape::liesAslant) % hours > 0) return false;
    const auto likeIt = [&](const TShape* shape) {
        return std::ranges::count_if(shapes, [=](const TShape* other) { return HasSameForm(*shape->contour, *other->contour); });
    };
    const auto areWide = [&](const TShape* shape) {
        return double(likeIt(shape)) * shape->area > wide * (shape->around ? shape->around->area : AreaAround(*shape->contour));
    };
    const auto standsAlone = [&](const TShape* shape) {
        const double bar = besideName && !areWide(shape) ? close * shape->shortSide() : thinBar;
        const auto isNear = [&](const TShape* other) { return other != shape && GapBetween(shape->box, other->box) < bar; };
        const bool isSlot = shape->area < slim * shape->longSide() * shape->longSide() || IsBent(*shape->contour);         // diamonds are ornaments
        return shape->meeting == Alone && (shape->liesAslant() ? (isSlot && !shape->isPointed) || areWide(shape) : std::ranges::none_of(shapes, isNear));
    };
    return !shapes.empty() && std::ranges::all_of(shapes, [&](const TShape* shape) { return likeIt(shape) > 1 && standsAlone(shape); });
}

// A window with a disc at each corner, which makes room for what is to fit in.
bool IsWindowWithCorners(const std::vector<TShape*>& shapes, int meeting)
{
    std::vector<const TShape*> discs, others;
    for (const auto* shape : shapes)
        if (shape->meeting == meeting) (shape->isRound ? discs : others).push_back(shape);
    const auto isLikeFirst = [&](const TShape* disc) { return IsCopyOf(*discs[0]->contour, *disc->contour); };
    return meeting != Alone && others.size() == 1 && discs.size() == 4 && std::ranges::all_of(discs, isLikeFirst);
}

// Close together, of one width and on one line, but not of one length: hardly a panel has such openings.
bool AreBarsOfChart(std::vector<TShape*> shapes)
{
    constexpr size_t least = 3;
    constexpr double slack = ContourSlack;
    std::erase_if(shapes, [](const TShape* shape) { return shape->isRound; });
    const auto isBar = [&](const TShape* shape) {
        const auto &bar = *shape, &first = *shapes[0];
        const bool stands = std::abs(bar.width() - first.width()) < slack && std::abs(bar.box.min.y - first.box.min.y) < slack;
        const bool lies = std::abs(bar.height() - first.height()) < slack && std::abs(bar.box.min.x - first.box.min.x) < slack;
        return (stands || lies) && std::ranges::any_of(shapes, [&](const TShape* other) {
            return !HasSameForm(*bar.contour, *other->contour) && GapBetween(bar.box, other->box) < bar.shortSide();
        });
    };
    return shapes.size() >= least && std::ranges::all_of(shapes, isBar);
}

// In a word: one alone is a pictogram, and frames hold more than letters do.
double TallestOf(const std::vector<TShape*>& all)
{
    auto letters = all;
    std::erase_if(letters, [](const TShape* shape) { return !shape->isClosed || (shape->isPlain ? shape->held != 1 : shape->held > 2); });
    std::ranges::sort(letters, std::greater(), &TShape::height);
    const auto first = std::ranges::find_if(letters, [&](const TShape* letter) {
        return std::ranges::any_of(all, [=](const TShape* other) { return other != letter && other->isClosed && BelongsTo(*other, *letter); });
    });
    return first == letters.end() ? 0 : (*first)->height();
}

double DistanceFromEdge(const TKnownContour& hole, const TKnownContour& part)
{
    return std::min({hole.left - part.left, part.right - hole.right, hole.bottom - part.bottom, part.top - hole.top});
}

bool LieCloser(const TKnownContour& a, const TKnownContour& b, double reach)
{
    if (std::max({a.left - b.right, b.left - a.right, a.bottom - b.top, b.bottom - a.top}) > reach) return false;
    const auto comesClose = [=](const TKnownContour& outline, const TKnownContour& other) {
        return std::ranges::any_of(outline.places, [&](const TVectorRecord& place) {
            for (size_t i = 1; i < other.places.size(); i++) {
                const auto &from = other.places[i - 1], &to = other.places[i];
                if (DistanceToLine({place.x, place.y}, {from.x, from.y}, {to.x, to.y}) < reach) return true;
            }
            return false;
        });
    };
    return comesClose(a, b) || comesClose(b, a);
}

bool MakeKeyhole(const TShape& a, const TShape& b)         // a disc, and the slot for the neck of its screw
{
    const auto &disc = a.isRound ? a : b, &slot = a.isRound ? b : a;
    return a.meeting != Alone && a.meeting == b.meeting && disc.isRound && slot.isSlot && slot.shortSide() < disc.width();
}

constexpr double OfHead = 0.3;                // widths, between it and its body

// In the middle of a side, and farther out than the picture or name beside it. In a picture stand several.
bool HangsOnAxis(const TShape& hole, const std::vector<TShape*>& neighbours)
{
    constexpr double slack = 0.5;
    const auto &contour = *hole.contour, &part = *hole.around->contour;
    const double x = contour.x - (part.left + part.right) / 2, y = contour.y - (part.bottom + part.top) / 2;
    const bool isInMiddle = std::abs(x) < slack || std::abs(y) < slack;
    return isInMiddle && std::ranges::none_of(neighbours, [&](const TShape* shape) {
        const auto& other = *shape->contour;
        if (shape == &hole || shape->isBorder() || MakeKeyhole(*shape, hole)) return false;
        if (!shape->isDrawn && (shape->isRound || shape->isSlot)) return LieCloser(contour, other, hole.shortSide());
        if (LieCloser(contour, other, OfHead * hole.shortSide())) return true;
        const bool isBesideX = std::abs(y) < slack && (x < 0 ? other.left > contour.right : other.right < contour.left);
        const bool isBesideY = std::abs(x) < slack && (y < 0 ? other.bottom > contour.top : other.top < contour.bottom);
        return !isBesideX && !isBesideY;
    });
}

int CountAlike(const TShape& shape, const std::vector<TShape*>& all)
{
    return int(std::ranges::count_if(all, [&](const TShape* other) { return !other->isDrawn && IsCopyOf(*shape.contour, *other->contour); }));
}

// Screws and the like hold a sign evenly. Bullets stand at one side, and a dozen on a circle are the hours of a clock.
bool StandEvenly(const TShape& hole, const std::vector<TShape*>& all)
{
    constexpr int hours = 12;
    const auto& part = *hole.around->contour;
    double x = 0, y = 0, nearest = HUGE_VAL, farthest = 0;
    for (const auto* shape : all) {
        if (shape->isDrawn || !IsCopyOf(*hole.contour, *shape->contour)) continue;
        const double fromX = shape->contour->x - (part.left + part.right) / 2, fromY = shape->contour->y - (part.bottom + part.top) / 2;
        x += fromX, y += fromY;
        nearest = std::min(nearest, Length(fromX, fromY)), farthest = std::max(farthest, Length(fromX, fromY));
    }
    const int alike = CountAlike(hole, all);
    const bool areHours = alike >= hours && farthest - nearest < hole.shortSide();
    return alike == 1 || (!areHours && std::min(std::abs(x), std::abs(y)) < alike * hole.shortSide());
}

// Two or four of them, opposite each other, as those of sockets, motors and fans. Beside the opening for a plug they lie close.
bool IsScrewOf(const TShape& socket, const TShape& screw, const std::vector<TShape*>& all)
{
    constexpr int most = 4;
    if (socket.isDrawn || !screw.isRound || screw.width() > Bore * socket.shortSide() || CountAlike(screw, all) > most) return false;
    const auto &around = *socket.contour, &hole = *screw.contour;
    if (!socket.isRound && !LieCloser(around, hole, socket.shortSide())) return false;
    const auto opposite = Moved(hole, around.left + around.right - 2 * hole.x, around.bottom + around.top - 2 * hole.y);
    return std::ranges::any_of(all, [&](const TShape* other) { return AreSame(*other->contour, opposite); });
}

// A house, drop or diamond, or a paw: beside a name no panel has such openings.
bool HoldLogo(const std::vector<TShape*>& neighbours)
{
    constexpr double full = 0.87, close = 0.6, small = 0.3;                // of its box; widths
    constexpr int toes = 3;
    std::vector<TShape*> plain;
    std::ranges::copy_if(neighbours, std::back_inserter(plain), [](const TShape* shape) { return !shape->isDrawn; });
    const auto isPicture = [&](const TShape* shape) {
        const auto isToe = [&](const TShape* toe) {
            const bool isSmaller = toe->isRound && toe->width() > small * shape->width() && toe->width() < shape->width() - ContourSlack;
            return isSmaller && !IsScrewOf(*shape, *toe, plain) && LieCloser(*shape->contour, *toe->contour, close * shape->width());
        };
        if (shape->isRound) return std::ranges::count_if(plain, isToe) >= toes;
        return !shape->isSlot && !shape->hasNotch && shape->area < full * shape->width() * shape->height();
    };
    const auto& part = neighbours[0]->part();
    double widest = 0;
    for (const auto* shape : plain) widest = std::max(widest, shape->shortSide());
    const auto isLarge = [&](const TShape* shape) { return 2 * shape->shortSide() > widest; };
    const bool isSign = part.hasNameAlone() || (part.hasName() && std::ranges::count_if(plain, isLarge) == 1);           // with its address, say
    return isSign && !AreAlike(plain, true) && std::ranges::any_of(plain, isPicture);
}

// A disc or square before its name is a logo, or the window of a panel: the drawing doesn't tell it.
void FindLogoAlone(const std::vector<TShape*>& neighbours)
{
    constexpr double widestHole = 7.5, widestAtEdge = 11, square = 1.5;    // for screws, rings and straps
    std::vector<TShape*> wide;
    std::ranges::copy_if(neighbours, std::back_inserter(wide), [](const TShape* shape) {
        const double width = shape->shortSide(), edge = DistanceFromEdge(*shape->contour, *shape->around->contour);
        return !shape->isDrawn && width > (edge > width ? widestHole : widestAtEdge);
    });
    if (wide.size() != 1 || wide[0]->longSide() > square * wide[0]->shortSide() || !wide[0]->part().hasName()) return;
    const auto &logo = *wide[0]->contour, &part = *wide[0]->part().contour;
    auto letters = ContoursIn(DrawingTexts.vectors(-1));
    std::erase_if(letters, [&](const TKnownContour& letter) { return !LiesWithin(part, letter); });
    for (const auto* shape : neighbours)
        if (shape->isLetter()) letters.push_back(*shape->contour);
    const auto name = BoxAround(letters);
    wide[0]->isUnclear |= name.left > logo.right && name.bottom < logo.y && name.top > logo.y;
}

// Beside a large name any shape may be a picture, or a part of one. Narrow holes lie closer to the edge than to all else, or hang above or below it, and
// wider ones have nothing but their like and their screws beside them, at a distance. In a pictogram there are none.
void FindHolesOfSign(const std::vector<TShape*>& neighbours)
{
    constexpr double widest = 11;             // of a screw, or a strap
    constexpr double close = 0.6, bar = 5, thinBar = 1;    // in widths, and in mm: what holds between the holes for candles or cables, and in a grid
    constexpr int ofGrid = 8;
    const auto& around = *neighbours[0]->around;
    const auto isOfName = [&](const TShape* shape) {
        const auto isNextLetter = [&](const TShape* letter) { return letter != shape && letter->isLetter() && BelongsTo(*letter, *shape); };
        return shape->isLetter() && std::ranges::any_of(neighbours, isNextLetter);
    };
    std::vector<TShape*> others, holes;
    std::ranges::copy_if(neighbours, std::back_inserter(others), [&](const TShape* shape) { return !shape->isBorder() && !isOfName(shape); });
    const auto liesBeside = [](const std::vector<TShape*>& all, const TShape* hole, double reach) {
        return std::ranges::any_of(all, [=](const TShape* other) {
            return other != hole && !MakeKeyhole(*hole, *other) && LieCloser(*hole->contour, *other->contour, reach);
        });
    };
    std::ranges::copy_if(others, std::back_inserter(holes), [&](const TShape* shape) {
        const bool isNarrow = !shape->isDrawn && (shape->isRound || shape->isSlot) && shape->shortSide() < widest;
        const double edge = DistanceFromEdge(*shape->contour, *around.contour);
        return isNarrow && (!liesBeside(others, shape, edge) || HangsOnAxis(*shape, neighbours));
    });
    std::erase_if(holes, [all = holes](const TShape* hole) { return !StandEvenly(*hole, all); });
    for (auto* screw : others)
        for (auto* socket : others) {
            if (screw->isDrawn || !IsScrewOf(*socket, *screw, others)) continue;
            holes.push_back(screw);
            if (!socket->isRound) holes.push_back(socket);
        }
    std::vector<TShape*> wide;
    std::ranges::copy_if(others, std::back_inserter(wide), [&](const TShape* shape) { return std::ranges::count(holes, shape) == 0; });
    const auto standsAlone = [&](const TShape* disc) {
        const bool isWideSlot = disc->isSlot && disc->shortSide() > widest;          // for a hand
        const double reach = CountAlike(*disc, wide) < ofGrid ? std::min(close * disc->shortSide(), bar) : thinBar;
        const auto isLikeIt = [=](const TShape* other) { return IsCopyOf(*disc->contour, *other->contour); };
        return (disc->isRound || isWideSlot) && StandEvenly(*disc, wide) && std::ranges::all_of(wide, isLikeIt) && !liesBeside(wide, disc, reach);
    };
    const bool isPictogram = around.around && !around.isBorder() && !around.holdsWord;
    for (auto* shape : neighbours) {
        const bool isHole = !isPictogram && (std::ranges::count(holes, shape) > 0 || standsAlone(shape));
        shape->isUnclear |= !shape->isDrawn && !isHole && !IsWindowWithCorners(neighbours, shape->meeting);
    }
}

// Play, stop, pause: one or more above each of several push buttons, smaller than those. Notches for knobs are all of one form.
std::vector<TShape*> SymbolsOfButtons(const std::vector<TShape*>& shapes)
{
    constexpr double small = 0.8;             // of the button
    std::vector<TShape*> symbols;
    for (const auto* button : shapes) {
        if (!button->isRound || CountAlike(*button, shapes) < 2) continue;
        const auto isIts = [=](const TShape* shape) {
            return !shape->isRound && shape->longSide() < small * button->width() && GapBetween(button->box, shape->box) < button->width() / 2;
        };
        if (std::ranges::none_of(shapes, isIts)) return {};
        std::ranges::copy_if(shapes, std::back_inserter(symbols), isIts);
    }
    const auto isLikeFirst = [&](const TShape* symbol) { return HasSameForm(*symbols[0]->contour, *symbol->contour); };
    return std::ranges::all_of(symbols, isLikeFirst) ? std::vector<TShape*>{} : symbols;
}

// Convex shapes that lie aslant, or with hardly anything between them, may be a picture, with all that lies in it; round ones only close beside them.
// So may a bar with its dot, and strokes beside that or beside letters. Any other alone is an opening, and so are several of one form.
void FindPictures(const std::vector<TShape*>& neighbours)
{
    constexpr double little = 0.25, close = 0.5, touching = -0.01, stroke = 0.35, muchLarger = 36, alike = 0.25, ofPictogram = 0.12;
    constexpr double slender = 12;            // vents, and slots for tools, are shorter
    constexpr double widestScrew = 5, bar = 5, thinBar = 3;            // mm, between openings
    std::vector<TShape*> shapes, drawn;
    std::ranges::copy_if(neighbours, std::back_inserter(shapes), [](const TShape* shape) { return !shape->isDrawn; });
    std::ranges::copy_if(neighbours, std::back_inserter(drawn), &TShape::isLetter);
    const auto letters = std::ranges::count_if(drawn, &TShape::isClosed);
    double tallest = TallestOf(drawn), tallestText = 0;
    for (const auto& letter : ContoursIn(DrawingTexts.vectors(-1))) tallestText = std::max(tallestText, double(letter.top - letter.bottom));
    const bool isInPart = neighbours[0]->around, hasWord = isInPart ? neighbours[0]->part().tallestWord > 0 : DrawingTexts.any();
    const bool hasNameAlone = isInPart && neighbours[0]->part().hasNameAlone();
    const bool areAlike = drawn.empty() && AreAlike(shapes, hasNameAlone), areBars = (letters > 0 || hasWord) && AreBarsOfChart(shapes);
    TExtentsRecord picture;
    std::vector<const TShape*> pieces;
    for (auto* shape : shapes) {
        const bool isTile = std::ranges::any_of(shapes, [&](const TShape* other) {
            const bool areApart = GapBetween(shape->box, other->box) > touching || shape->meeting == Alone || shape->meeting != other->meeting;
            const auto [narrow, wide] = std::minmax(shape->shortSide(), other->shortSide());
            const bool makeFigure = hasNameAlone && narrow > widestScrew && !HasSameForm(*shape->contour, *other->contour);
            const bool areHoles = !makeFigure && (shape->isRound || shape->isSlot) && (other->isRound || other->isSlot);        // a sieve, vents
            const auto [smaller, larger] = std::minmax(shape->area, other->area);
            return other != shape && !areHoles && larger < muchLarger * smaller && areApart &&
                   LieCloser(*shape->contour, *other->contour, makeFigure ? std::min(close * wide, bar) : std::min(little * narrow, thinBar));
        });
        if (!areAlike && (isTile || shape->liesAslant())) picture = UnionExtents(picture, shape->box), pieces.push_back(shape);
        for (auto* dot : shapes)
            if (IsDotOf(*shape, *dot)) shape->isUnclear = dot->isUnclear = true, tallest = std::max(tallest, shape->longSide());
    }
    const auto areButtons = [&](const TShape& hole) {      // with an arrow each, or another label
        std::vector<const TShape*> buttons;
        std::ranges::copy_if(shapes, std::back_inserter(buttons), [&](const TShape* shape) { return IsCopyOf(*hole.contour, *shape->contour); });
        const auto isBeside = [=](const TShape* piece, const TShape* button) {
            return GapBetween(button->box, piece->box) < close * button->shortSide();
        };
        const auto hasArrow = [&](const TShape* button) {
            return std::ranges::count_if(pieces, [=](const TShape* piece) { return isBeside(piece, button); }) <= 1;
        };
        const auto isArrow = [&](const TShape* piece) {
            const auto owners = std::ranges::count_if(buttons, [=](const TShape* button) { return isBeside(piece, button); });
            return owners == 0 || (owners == 1 && piece->area < hole.area / 2);
        };
        return buttons.size() > 1 && std::ranges::all_of(buttons, hasArrow) && std::ranges::all_of(pieces, isArrow);
    };
    const bool isPicture = pieces.size() + (!isInPart && (letters > 0 || hasWord)) > 1 || std::ranges::any_of(pieces, &TShape::isPointed);
    for (auto* shape : shapes) {
        const auto crosses = [&](const TShape* other) { return shape->meeting != Alone && shape->meeting == other->meeting; };
        const auto isClose = [&](const TShape* piece) {                  // or one more in a row of icons
            const double taller = std::max(shape->height(), piece->height()), lower = piece->box.min.y - shape->box.min.y;
            const bool areInRow = std::max(std::abs(lower), std::abs(lower + piece->height() - shape->height())) < alike * taller;
            return areInRow || GapBetween(shape->box, piece->box) < close * shape->shortSide();
        };
        const bool liesInPicture = shape->isRound ? !areButtons(*shape) && std::ranges::any_of(pieces, isClose)
                                                  : GapBetween(shape->box, picture) < close * shape->shortSide();
        const bool isUnderline = shape->longSide() > slender * shape->shortSide() && shape->shortSide() < stroke * tallestText;
        const bool isMinus = std::ranges::any_of(drawn, [=](const TShape* plus) { return plus->isClosed && IsMinusOf(*plus, *shape); });
        const bool isStroke = !shape->isRound && !shape->isSlot && (shape->shortSide() < stroke * tallest || isUnderline || isMinus);
        const bool isJoined = std::ranges::any_of(shapes, [&](const TShape* other) { return other != shape && crosses(other); });
        const bool isPiece = isJoined && !IsWindowWithCorners(shapes, shape->meeting);
        const bool isOfPictogram = std::ranges::any_of(drawn, [&](const TShape* other) {           // a head, a saucer, an envelope's flap
            const double most = shape->isRound || shape->isSlot ? OfHead * shape->shortSide() : INFINITY;
            return other->isClosed && LieCloser(*shape->contour, *other->contour, std::min(ofPictogram * other->longSide(), most));
        });
        shape->isUnclear |= (areBars && !shape->isRound) || (isPicture && liesInPicture) || isStroke || isOfPictogram || shape->runsAlongEdge() ||
                            std::ranges::any_of(drawn, crosses) || (isPiece && (letters > 1 || hasWord));          // a tree's crown on its trunk
    }
    for (auto* symbol : SymbolsOfButtons(shapes)) symbol->isUnclear = true;
}

// It tells where its holes are, and joins nothing.
bool IsBoltCircle(const TShape& circle, const std::vector<TShape>& shapes)
{
    constexpr double narrow = 0.1;            // a flower's petals are larger
    const auto isHoleOnIt = [&](const TShape& hole) {
        const double away = std::hypot(hole.contour->x - circle.contour->x, hole.contour->y - circle.contour->y);
        return hole.isRound && hole.area < narrow * circle.area && std::abs(away - circle.width() / 2) < ContourSlack;
    };
    return circle.isRound && std::ranges::any_of(shapes, isHoleOnIt);
}

std::vector<TShape> ShapesIn(const TKnownContours& contours)
{
    constexpr double oval = 0.05;             // an O
    std::vector<TPolygon> polygons;
    std::vector<TShape> shapes;
    for (const float turn = TurnOf(contours); const auto& contour : contours) {
        auto places = contour.places;
        RotateRecords(places, 0, 0, -turn);
        const auto box = VectorArrayExtents(places);
        const float width = box.max.x - box.min.x, height = box.max.y - box.min.y;
        const bool isClosed = RoundOf(contour.places).has_value();
        const auto& polygon = polygons.emplace_back(isClosed ? PolygonsOf(contour.places).front() : TPolygon{});
        const bool isRound = isClosed && ((IsRound(polygon) && std::abs(width - height) < oval * height) || HoldsNut(polygon));
        const bool isSlot = isClosed && !isRound && IsLongSlot(polygon);
        const bool isConvex = isSlot || (isClosed && IsConvex(polygon)), hasNotch = isClosed && HasNotch(polygon, width * height);
        shapes.push_back({&contour, box, std::abs(SignedArea(polygon)), isClosed, isRound, isSlot, isConvex || hasNotch, hasNotch, HasPoint(polygon)});
    }
    const TContourMap map(polygons);
    const auto texts = ReadTextStore();
    for (const auto& [line, frame] : texts.lines) {
        const auto letters = ContoursIn(LettersOfLine(texts.header, line));
        double height = 0;
        for (const auto& letter : letters) height = std::max(height, double(letter.top - letter.bottom));
        for (const auto& letter : letters) {
            const TPlanePoint place{letter.within.x, letter.within.y};
            for (const auto& [outline, winding] : map.windings(place)) {
                auto& around = shapes[size_t(outline)];
                around.isLabelled = around.holdsWord = true, around.addWord(height);
            }
            for (const int outline : map.near(place, 2 * height)) shapes[size_t(outline)].isLabelled |= shapes[size_t(outline)].mayHaveLabel(height);
        }
    }
    for (const auto& line : contours) {
        if (IsClosed(line)) continue;
        const auto& [first, last] = std::tie(line.places.front(), line.places.back());
        const auto from = map.near({first.x, first.y}, ContourSlack), to = map.near({last.x, last.y}, ContourSlack);
        const bool runsAlong = !map.near({line.within.x, line.within.y}, ContourSlack).empty();
        for (const int outline : from)
            if (std::ranges::count(to, outline) == 0) shapes[size_t(outline)].isJoined |= !to.empty();
            else if (!runsAlong) shapes[size_t(outline)].isUnclear = true;           // from edge to edge, as on a chess board
        for (const int outline : to) shapes[size_t(outline)].isJoined |= !from.empty() && std::ranges::count(from, outline) == 0;
    }
    auto meeting = polygons;
    for (size_t i = 0; i < shapes.size(); i++)
        if (IsBoltCircle(shapes[i], shapes)) meeting[i].clear();
    const auto joined = MeetingGroups(meeting);
    for (size_t i = 0; i < shapes.size(); i++) {
        auto& shape = shapes[i];
        shape.meeting = joined[i];
        for (const auto& [other, winding] : map.windings({shape.contour->within.x, shape.contour->within.y})) {
            auto& outer = shapes[size_t(other)];
            const bool isAround = outer.area > shape.area && StaysWithin(*outer.contour, *shape.contour);          // an ear reaches out
            if (isAround && (!shape.around || outer.area < shape.around->area)) shape.around = &outer;
        }
        shape.isKeyed = shape.isClosed && !shape.isRound && (!shape.around || shape.around->isRound) && HasKeyway(polygons[i]);
        shape.isPlain |= shape.isKeyed;
    }
    return shapes;
}

void TakeInLettersAcross(std::vector<TShape>& shapes)       // of a name that is too long for its sign
{
    for (auto& shape : shapes) {
        if (shape.around || shape.isPlain || shape.meeting == Alone) continue;
        for (const auto& letter : shapes)
            if (letter.around && letter.around->meeting == shape.meeting && !letter.isPlain && BelongsTo(letter, shape)) shape.around = letter.around;
    }
}

void CountHeldOnes(const std::vector<TShape>& shapes)
{
    std::set<int> wheels;                     // hub and spokes are joined to their round opening, and so is what they hold
    for (const auto& shape : shapes) {
        if (!shape.around || shape.meeting == Alone || shape.meeting != shape.around->meeting) continue;
        const auto& opening = *shape.around;
        const bool isWide = opening.around && opening.area > Wide * opening.around->area;
        if (opening.isRound && isWide && shape.area < Bore * opening.area) wheels.insert(shape.meeting);
    }
    for (const auto& shape : shapes) {
        if (!shape.around || !shape.isClosed || wheels.contains(shape.around->meeting)) continue;
        auto& outer = *shape.around;
        outer.heldArea += shape.area, outer.heldLength += shape.contour->length;
        outer.held++, outer.holdsUneven |= !shape.isRound, outer.holdsLetters |= !shape.isPlain;
        outer.holdsUpright |= !shape.liesAslant();
        if (outer.held > 1)
            for (auto* holder = &outer; holder; holder = holder->around) holder->holdsGroup = true;
    }
}

// Single dots stand on slim letters that are hardly wider, and end with their line. Below a letter beside others that are as low is none, nor above one that
// isn't lower than all others, as an i is. Above figures and capitals a hole lies in the middle, and is wider than their strokes.
bool HangsBeyondLine(const TShape& hole, const TShape& letter, const std::vector<TShape*>& letters)
{
    constexpr double slim = 0.7, farWider = 3;             // a j, or a question mark
    constexpr double lower = 0.15, level = 0.05, wide = 1.7, muchTaller = 2;         // letter heights, and strokes
    const double height = letter.height();
    const bool isAbove = hole.box.min.y > letter.box.max.y;
    bool hasOther = false;
    for (const auto* other : letters) {
        const auto &[low, high] = other->box;
        const double both = std::min(+high.y, +letter.box.max.y) - std::max(+low.y, +letter.box.min.y);
        if (other == &letter || (other->isRound && other->held == 0) || both < height / 2 || other->height() > muchTaller * height) continue;
        if (isAbove ? high.y > hole.box.min.y : low.y < hole.box.max.y) return false;
        hasOther |= isAbove ? high.y < letter.box.max.y - lower * height : low.y < letter.box.min.y + level * height;
    }
    if (letter.width() > std::min(slim * height, farWider * hole.width())) return true;
    const bool mayHang = isAbove && !letter.isPlain && hole.width() > wide * letter.strokeWidth();
    return GapBetween(letter.box, hole.box) > OfHead * hole.width() && (hasOther || (mayHang && HangsOnAxis(hole, letters)));
}

void FindDrawnOnes(const std::vector<TShape*>& neighbours)
{
    constexpr double slim = 0.7;
    constexpr double widestStep = 13;         // of a screw hole: beside words and along the edge of a part larger rings aren't chamfers
    std::vector<TShape*> letters, others;
    for (auto* shape : neighbours) {
        shape->isDrawn = !shape->isPlain || shape->held > 0;
        if (!shape->isDrawn) others.push_back(shape);
        else if (!shape->isBorder() && (!shape->isRound || (shape->held == 1 && shape->holdsUneven))) letters.push_back(shape);
    }
    TurnUpwards(letters, neighbours);
    const bool isPictogram = letters.size() == 1 && letters[0]->width() > slim * letters[0]->height() &&
                             std::ranges::all_of(others, &TShape::isRound);            // they are holes, also above it
    const auto isHangingHole = [&](const TShape& letter, const TShape* hole) {           // in the layer of its part
        const bool isAboveOrBelow = hole->box.min.x < letter.box.max.x && hole->box.max.x > letter.box.min.x;
        const auto isTwin = [&](const TShape* dot) { return dot != hole && dot->isRound && dot->held == 0 && BelongsTo(*dot, *hole); };          // of an umlaut
        if (!hole->around || !hole->isRound || !isAboveOrBelow || (letter.isRound && letter.held == 0)) return false;
        return HangsBeyondLine(*hole, letter, letters) && std::ranges::none_of(neighbours, isTwin);
    };
    for (size_t i = 0; i < letters.size(); i++)
        std::erase_if(others, [&, &letter = *letters[i]](TShape* shape) {
            shape->isDrawn = BelongsTo(letter, *shape) && !(isPictogram && shape->isRound) && !isHangingHole(letter, shape);
            if (shape->isDrawn) letters.push_back(shape);
            return shape->isDrawn;
        });
    const bool besideWords = DrawingTexts.any() || std::ranges::any_of(letters, &TShape::isClosed);
    for (auto* shape : neighbours) {
        const auto isBeside = [&](const TShape* letter) { return letter != shape && BelongsTo(*letter, *shape); };
        const bool isWideRing = shape->width() > widestStep && (shape->isBorder() || besideWords);
        shape->isOrnament = shape->isRound && shape->held > 0 && (isWideRing || std::ranges::any_of(letters, isBeside));         // or an O
    }
    constexpr double small = 0.3;             // the labels of a panel, beside a line around several holes
    double smallest = 0;
    for (const auto* letter : letters)
        if (letter->isClosed && !letter->isPlain) smallest = smallest > 0 ? std::min(smallest, letter->height()) : letter->height();
    for (auto* shape : neighbours) shape->mayBePicture = shape->holdsGroup && !shape->isBorder() && smallest > small * shape->height();
    const double name = TallestOf(letters);
    if (constexpr double ofCapital = 0.7; name > 0) neighbours[0]->part().addWord(name), neighbours[0]->part().addWord(std::min(name, smallest / ofCapital));
    if (neighbours[0]->around && name > 0) neighbours[0]->around->isLabelled = neighbours[0]->around->holdsWord = true;
    for (auto* frame : neighbours) {
        const auto isLabel = [&](const TShape* letter) {
            return frame->mayHaveLabel(letter->height()) && LieCloser(*frame->contour, *letter->contour, 1.5 * letter->height());
        };
        if (frame->held > 0 && frame->isPlain) frame->isLabelled |= std::ranges::any_of(letters, isLabel);
    }
}

}  // namespace

TDrawnInParts DrawnInParts(const TKnownContours& contours, bool areInPart)
{
    if (contours.empty()) return {};
    auto shapes = ShapesIn(contours);
    TakeInLettersAcross(shapes);
    CountHeldOnes(shapes);
    std::map<const TShape*, std::vector<TShape*>> neighbours;              // in a part, by what lies around them
    for (auto& shape : shapes)
        if (areInPart || shape.around) neighbours[shape.around].push_back(&shape);
    for (const auto& together : neighbours | std::views::values) FindDrawnOnes(together);
    for (auto& [around, together] : neighbours) {
        std::erase_if(together, [](const TShape* shape) { return shape->isCounter(); });
        if (together.empty()) continue;
        around && (together[0]->part().isSign() || HoldLogo(together)) ? FindHolesOfSign(together) : FindPictures(together);
        if (around) FindLogoAlone(together);
    }
    TDrawnInParts found;
    for (const auto& shape : shapes) {
        const bool isDrawn = shape.isDrawn || (shape.around && shape.around->isPicture()) || shape.isRing() ||
                             (shape.around && ReachesAcross(*shape.contour, *shape.around->contour));
        if (shape.isClosed && isDrawn) found.surely.push_back(*shape.contour);
        else if (shape.isUnclear || shape.mayLieInPicture()) found.maybe.push_back(*shape.contour);
    }
    return found;
}

bool AreLetters(const TKnownContours& contours)
{
    const auto polygons = PolygonsOfAll(contours);
    const TContourMap map(polygons);
    std::set<int> holders;
    std::map<std::set<int>, std::vector<int>> neighbours;  // by what lies around them
    for (int i = 0; i < std::ssize(polygons); i++) {
        std::set<int> around;
        for (const auto& [other, winding] : map.windings(polygons[size_t(i)].front()))
            if (other != i) around.insert(other);
        holders.insert(around.begin(), around.end());
        neighbours[around].push_back(i);
    }
    return std::ranges::any_of(neighbours | std::views::values, [&](const std::vector<int>& shapes) {
        return shapes.size() > 1 && std::ranges::any_of(shapes, [&](int shape) { return holders.contains(shape); });
    });
}

// One line that meets itself on its way, as in a 6 or 8: no outline does.
static bool RunsIntoItself(const TKnownContour& line)
{
    constexpr double most = 0.9;              // the rest is a short way into an outline
    const auto round = RoundOf(line.places);
    if (!round) return false;
    double loop = 0;
    for (size_t i = round->first; i < round->last; i++) loop += PointDistance(line.places[i], line.places[i + 1]);
    return loop < most * line.length;
}

// A text that was turned into lines. An O may be an oval opening, but none has the form of a 0 or D.
static bool IsOfOwnFont(const TKnownContour& shape)
{
    constexpr double narrowest = 0.6, widest = 0.75;
    const double width = shape.right - shape.left, height = shape.top - shape.bottom;
    if (width < narrowest * height || width > widest * height) return false;
    const auto letters = ContoursIn(LettersOfLine({}, {.height = float(height), .text = "0D"}));
    return std::ranges::any_of(letters, [&](const TKnownContour& letter) { return IsCopyOf(letter, shape); });
}

namespace {

// Beside a part there may be a dimension line as high as it is, between holes a mark, and along a slot its scale. But parts hold holes, outlined letters
// their counters, windows have four corners, and slots are slim.
class TWriting {                              // letters of single lines
public:
    explicit TWriting(const TKnownContours& drawn)
    {
        for (const auto& shape : drawn) (RoundOf(shape.places) ? closed : open).push_back(shape);
        std::ranges::copy_if(drawn, std::back_inserter(holders), [&](const TKnownContour& outline) {
            return std::ranges::any_of(closed, [&](const TKnownContour& shape) { return LiesWithin(outline, shape); });
        });
    }

    TKnownContours openOnes() const
    {
        auto letters = open;
        std::erase_if(letters, [&](const TKnownContour& shape) { return !standsBeside(open, shape); });
        return letters;
    }

    TKnownContours closedOnes() const
    {
        auto strokes = open, others = closed;
        std::erase_if(strokes, [&](const TKnownContour& line) { return isMark(line); });
        TKnownContours letters;
        const auto take = [&](auto isLetter) {
            const auto found = std::ranges::partition(others, std::not_fn(isLetter));
            const TKnownContours more(found.begin(), found.end());
            others.erase(found.begin(), found.end());
            std::ranges::copy(more, std::back_inserter(strokes));
            Add(letters, more);
            return !more.empty();
        };
        take([&](const TKnownContour& shape) { return RunsIntoItself(shape) || (!isCounter(shape) && IsOfOwnFont(shape)); });
        while (take([&](const TKnownContour& shape) { return !isOpening(shape) && standsBeside(strokes, shape); })) {}
        take([&, left = others](const TKnownContour& shape) { return standsApart(strokes, letters, left, shape); });
        take([&](const TKnownContour& shape) { return isDot(strokes, shape); });
        return letters;
    }

private:
    static double HeightOf(const TKnownContour& shape) { return shape.top - shape.bottom; }
    static double WidthOf(const TKnownContour& shape) { return shape.right - shape.left; }

    bool isCounter(const TKnownContour& shape) const       // or in a narrow frame
    {
        const auto isOutline = [&](const TKnownContour& outline) { return LiesWithin(outline, shape) && HeightOf(outline) < 3 * HeightOf(shape); };
        return std::ranges::any_of(holders, isOutline);
    }

    bool isMark(const TKnownContour& line) const           // no other touches it
    {
        return line.places.size() == 2 && std::ranges::count_if(open, [&](const TKnownContour& o) { return BoxesMeet(o, line, ContourSlack); }) == 1;
    }

    static bool isOpening(const TKnownContour& shape)
    {
        constexpr size_t ofWindow = 5;
        constexpr double slim = 0.25, wide = 1.2;
        return shape.places.size() <= ofWindow || WidthOf(shape) < slim * HeightOf(shape) || WidthOf(shape) > wide * HeightOf(shape);
    }

    bool standsBeside(const TKnownContours& strokes, const TKnownContour& shape) const
    {
        constexpr double lowest = 0.4, highest = 1.5, next = 1;      // loops of an 8 and small letters; capitals; a word's space
        const double height = HeightOf(shape), slack = height / 20;
        const auto isInRow = [&](const TKnownContour& other) {
            const bool areLevel = std::abs(other.top - shape.top) < slack || std::abs(other.bottom - shape.bottom) < slack;
            return areLevel && std::max(other.left - shape.right, shape.left - other.right) < next * std::max(height, HeightOf(other));
        };
        const auto isBeside = [&](const TKnownContour& line) {
            const double tall = HeightOf(line), middle = (line.left + line.right) / 2;
            return isInRow(line) && (middle < shape.left || middle > shape.right) && height > lowest * tall && height < highest * tall;
        };
        return std::ranges::any_of(strokes, isBeside) && std::ranges::none_of(holders, isInRow);
    }

    // As the 0 of a knob's scale does, as high as other figures. Windows with rounded corners aren't as round. What may be a slot is one of a word's
    // letters, too, or the only one of its kind.
    static bool standsApart(const TKnownContours& strokes, const TKnownContours& letters, const TKnownContours& others, const TKnownContour& shape)
    {
        constexpr double alike = 0.02, full = 0.93, slack = 0.01, round = 0.9;
        const double height = HeightOf(shape), width = WidthOf(shape);
        const auto isAsHigh = [&](const TKnownContour& other) { return std::abs(HeightOf(other) - height) < alike * height; };
        const auto isLikeIt = [&](const TKnownContour& other) { return IsCopyOf(shape, other); };
        if (isOpening(shape) || width > round * height || std::ranges::none_of(strokes, isAsHigh)) return false;
        const double share = std::abs(SignedArea(PolygonsOf(shape.places).front())) / (width * height), ofSlot = 1 - (1 - M_PI / 4) * width / height;
        if (std::abs(share - ofSlot) > slack) return share < full;
        return std::ranges::any_of(letters, isLikeIt) || std::ranges::count_if(others, isLikeIt) == 1;
    }

    bool isDot(const TKnownContours& strokes, const TKnownContour& shape) const
    {
        constexpr double widest = 1.3, small = 0.12, near = 1;    // mm; of a letter's height
        const double size = std::max(WidthOf(shape), HeightOf(shape));
        const auto isThroughIt = [&](const TKnownContour& line) { return BoxesMeet(line, shape); };            // as the marks of holes
        const auto isBeside = [&](const TKnownContour& letter) { return size < small * HeightOf(letter) && BoxesMeet(letter, shape, near * HeightOf(letter)); };
        return size < widest && std::ranges::any_of(strokes, isBeside) && std::ranges::none_of(open, isThroughIt);
    }

    TKnownContours closed, open, holders;
};

}  // namespace

TKnownContours LettersOfStrokes(const TKnownContours& drawn) { return TWriting(drawn).closedOnes(); }
TKnownContours OpenLettersOfStrokes(const TKnownContours& drawn) { return TWriting(drawn).openOnes(); }

static bool FillsOut(const TKnownContour& outline, const TKnownContour& shape)        // as the white fields of a football
{
    constexpr double most = 0.85;
    return shape.right - shape.left > most * (outline.right - outline.left) && shape.top - shape.bottom > most * (outline.top - outline.bottom);
}

TKnownContours BordersAmong(TKnownContours contours, const TKnownContours& milled)
{
    const auto texts = ContoursIn(DrawingTexts.vectors(-1));
    TKnownContours letters, plain;
    for (const auto& contour : contours) {
        const bool isPlain = RoundOf(contour.places) && IsConvex(PolygonsOf(contour.places).front()) && !IsAmong(texts, contour);
        (isPlain ? plain : letters).push_back(contour);
    }
    const auto holdsWord = [&](const TKnownContour& outline) {             // a heart, or a frame with notched corners
        constexpr double rugged = 1.4;        // than a string around it: a picture whose insides are no letters
        const auto isInBox = [&](const TKnownContour& letter) { return LiesWithin(outline, letter); };
        if (!RoundOf(outline.places) || IsAmong(texts, outline) || std::ranges::count_if(letters, isInBox) < 2) return false;           // a B
        if (const auto polygon = PolygonsOf(outline.places).front(); Perimeter(polygon) > rugged * LengthOfStringAround(polygon)) return false;
        const TKnownContours one{outline};
        const TPartsWithin within(one);
        return std::ranges::count_if(letters, [&](const TKnownContour& letter) { return isInBox(letter) && within.hold(letter); }) > 1;
    };
    TKnownContours frames;
    std::ranges::copy_if(letters, std::back_inserter(frames), holdsWord);
    letters = Without(letters, frames);
    Add(plain, frames);
    contours = Without(contours, milled);
    const auto holdsLetter = [&](const TKnownContour& outline) {           // itself: a wide frame is engraved with those within its inner edge
        return std::ranges::any_of(letters, [&](const TKnownContour& letter) {
            const bool isMilled = IsAmong(milled, letter);
            const auto isInnerEdge = [&](const TKnownContour& other) { return !isMilled && AreDoubleLine(other, outline) && LiesWithin(other, letter); };
            return LiesWithin(outline, letter) && !FillsOut(outline, letter) && std::ranges::none_of(plain, isInnerEdge);
        });
    };
    auto borders = plain;
    std::erase_if(borders, [&](const TKnownContour& outline) { return IsAmong(milled, outline) || LiesWithinSome(contours, outline); });
    TKnownContours around;
    std::ranges::copy_if(borders, std::back_inserter(around), holdsLetter);
    std::erase_if(borders, [&](const TKnownContour& outline) {             // that of a 0 is like those of other digits
        const auto isLike = [&](const TKnownContour& border) { return IsCopyOf(border, outline); };
        const auto isWithin = [&](const TKnownContour& shape) { return LiesWithin(outline, shape); };
        return std::ranges::none_of(around, isLike) || !(std::ranges::any_of(plain, isWithin) || std::ranges::any_of(letters, isWithin));
    });
    return borders;
}
