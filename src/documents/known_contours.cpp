#include "documents/known_contours.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <numeric>
#include <utility>

#include "paths/contour_areas.h"
#include "paths/contours.h"
#include "paths/welding.h"
#include "services/drawing_state.h"
#include "services/parameter_store.h"
#include "services/vector_arrays.h"
#include "services/work_file_names.h"
#include "store/drawing_texts.h"
#include "store/elements.h"
#include "store/layer_choice.h"
#include "store/layer_files.h"
#include "store/plane_geometry.h"
#include "tools/path_file_tools.h"

static bool AreNear(double a, double b) { return std::abs(a - b) < ContourSlack; }

bool HasSameForm(const TKnownContour& a, const TKnownContour& b)
{
    return std::abs(a.length - b.length) < ContourSlack + a.length * 0.002 && AreNear(a.spread, b.spread);
}

bool AreSame(const TKnownContour& a, const TKnownContour& b)
{
    return AreNear(a.left, b.left) && AreNear(a.bottom, b.bottom) && AreNear(a.right, b.right) && AreNear(a.top, b.top) &&
           AreNear(a.x, b.x) && AreNear(a.y, b.y) && HasSameForm(a, b);
}

namespace {
TVectorRecord PlaceWithin(const TVectorArray& places)      // beside its longest line
{
    constexpr double inwards = 0.01;
    if (places.size() < 2) return places.front();
    const size_t middle = places.size() / 2;  // what isn't closed may begin at an edge, and end there
    if (places.size() < 4 || !SamePoint(places.front(), places.back())) return MidpointRecord(places[middle - 1], places[middle]);
    size_t longest = 1;
    double area = 0;
    for (size_t i = 1; i < places.size(); i++) {
        const auto &from = places[i - 1], &to = places[i];
        area += (double(from.x) - places[0].x) * (double(to.y) - from.y) - (double(from.y) - places[0].y) * (double(to.x) - from.x);
        if (PointDistance(from, to) > PointDistance(places[longest - 1], places[longest])) longest = i;
    }
    const auto &from = places[longest - 1], &to = places[longest];
    const double share = std::copysign(inwards, area) / std::max<double>(PointDistance(from, to), inwards);
    const double x = std::midpoint(+from.x, +to.x) - (double(to.y) - from.y) * share, y = std::midpoint(+from.y, +to.y) + (double(to.x) - from.x) * share;
    return {KindPoint, float(x), float(y)};
}

TKnownContour ContourOf(TVectorArray places)
{
    TKnownContour contour;
    for (const auto& r : places) {
        contour.left = std::min<double>(contour.left, r.x), contour.right = std::max<double>(contour.right, r.x);
        contour.bottom = std::min<double>(contour.bottom, r.y), contour.top = std::max<double>(contour.top, r.y);
    }
    std::vector<double> lengths(1);
    for (size_t i = 1; i < places.size(); i++) lengths.push_back(PointDistance(places[i - 1], places[i]));
    const auto sum = [&](auto value) {        // over all lines, by their lengths
        double total = 0;
        for (size_t i = 1; i < places.size(); i++) {
            const auto &from = places[i - 1], &to = places[i];
            total += lengths[i] * value((double(from.x) + to.x) / 2, (double(from.y) + to.y) / 2, lengths[i]);
        }
        return total;
    };
    contour.length = sum([](double, double, double) { return 1; });
    const double whole = std::max(contour.length, 1e-9);
    contour.x = sum([](double x, double, double) { return x; }) / whole, contour.y = sum([](double, double y, double) { return y; }) / whole;
    contour.spread = std::sqrt(sum([&](double x, double y, double length) {
        return (x - contour.x) * (x - contour.x) + (y - contour.y) * (y - contour.y) + length * length / 12;
    }) / whole);
    contour.within = PlaceWithin(places);
    contour.places = std::move(places);
    return contour;
}

}  // namespace

void AddContours(TKnownContours& contours, TVectorArray records, size_t leastPlaces)
{
    PenUpPointsToStarts(records);
    for (const auto& [first, last] : ElementsOf(records)) {
        TVectorArray places;
        std::copy_if(records.begin() + first, records.begin() + last, std::back_inserter(places), [](const auto& r) { return !ChangesFeed(r.kind); });
        if (places.size() >= leastPlaces) contours.push_back(ContourOf(std::move(places)));
    }
}

void Add(TKnownContours& contours, const TKnownContours& more)
{
    contours.insert(contours.end(), more.begin(), more.end());
    std::ranges::sort(contours, {}, &TKnownContour::left);
}

double SharedBox(const TKnownContour& a, const TKnownContour& b, double lineWidth)
{
    const auto area = [=](double x, double y) { return std::max(x + lineWidth, 0.0) * std::max(y + lineWidth, 0.0); };
    const double both = area(std::min(a.right, b.right) - std::max(a.left, b.left), std::min(a.top, b.top) - std::max(a.bottom, b.bottom));
    return both / (area(a.right - a.left, a.top - a.bottom) + area(b.right - b.left, b.top - b.bottom) - both);
}

bool LiesInPlaceOf(const TKnownContour& then, const TKnownContour& now)
{
    constexpr double alike = 0.2, lineWidth = 0.5;
    return SharedBox(then, now, lineWidth) > alike;
}

bool IsClosed(const TKnownContour& contour) { return RoundOf(contour.places).has_value(); }

bool IsDisc(const TKnownContour& contour) { return IsClosed(contour) && IsRound(PolygonsOf(contour.places).front()); }

bool IsCopyOf(const TKnownContour& original, const TKnownContour& copy)
{
    const double x = copy.left - original.left, y = copy.bottom - original.bottom;
    const bool isAsWide = AreNear(copy.right, original.right + x) && AreNear(copy.top, original.top + y);
    return isAsWide && AreNear(copy.x, original.x + x) && AreNear(copy.y, original.y + y) && HasSameForm(original, copy);
}

TKnownContour Moved(TKnownContour contour, double x, double y)
{
    TransformRecords({MovePoints, float(x), float(y)}, contour.places);
    contour.within.x += float(x), contour.within.y += float(y);
    contour.left += x, contour.right += x, contour.x += x, contour.bottom += y, contour.top += y, contour.y += y;
    return contour;
}

bool IsAmong(const TKnownContours& contours, const TKnownContour& wanted) { return !SameAs(wanted, contours).empty(); }

TKnownContours ContoursIn(const TVectorArray& records)
{
    TKnownContours contours;
    AddContours(contours, records, 1);
    std::ranges::sort(contours, {}, &TKnownContour::left);
    return contours;
}

TVectorArray RecordsOf(const TKnownContours& contours)
{
    TVectorArray records;
    for (const auto& contour : contours) records.insert(records.end(), contour.places.begin(), contour.places.end());
    return records;
}

bool TKnownLines::hold(const TKnownContour& contour)
{
    if (IsAmong(known, contour)) return true;
    if (contour.length < ContourSlack) return false;
    if (!grid) {
        for (const auto& other : known)
            for (size_t i = 1; i < other.places.size(); i++)
                lines.push_back({other.places[i - 1].x, other.places[i - 1].y, other.places[i].x, other.places[i].y});
        if (lines.empty()) return false;
        grid = std::make_unique<TLineGrid>(lines);
    }
    for (size_t i = 1; i < contour.places.size(); i++) {
        const auto &from = contour.places[i - 1], &to = contour.places[i];
        const double length = PointDistance(from, to), acrossX = (from.y - to.y) / length, acrossY = (to.x - from.x) / length;
        for (const double at : {0.1, 0.35, 0.65, 0.9})
            if (length > ContourSlack && !cover(std::lerp(+from.x, +to.x, at), std::lerp(+from.y, +to.y, at), acrossX, acrossY)) return false;
    }
    return true;
}

bool TKnownLines::cover(double x, double y, double acrossX, double acrossY) const
{
    const TPlaneLine across{x - acrossX * ContourSlack, y - acrossY * ContourSlack, x + acrossX * ContourSlack, y + acrossY * ContourSlack};
    const auto isInside = [](double share) { return share > -1e-6 && share < 1 + 1e-6; };
    return grid->visitCells(across, [&](int cell) {
        return std::ranges::any_of(grid->linesIn(cell), [&](int line) {
            const auto crossing = CrossingOf(across, lines[line]);
            return crossing && isInside(crossing->onFirst) && isInside(crossing->onSecond);
        });
    });
}

bool AreAllAmong(const TKnownContours& some, const TKnownContours& others)
{
    return std::ranges::all_of(some, [&](const TKnownContour& contour) { return IsAmong(others, contour); });
}

bool AreSomeAmong(const TKnownContours& some, const TKnownContours& others)
{
    return std::ranges::any_of(some, [&](const TKnownContour& contour) { return IsAmong(others, contour); });
}

TKnownContours Without(TKnownContours contours, const TKnownContours& others)
{
    std::erase_if(contours, [&](const TKnownContour& contour) { return IsAmong(others, contour); });
    return contours;
}

TElements Divide(const TVectorArray& drawn, const TKnownContours& known)
{
    TElements elements;
    const auto add = [](TVectorArray& records, const TVectorArray& more) { records.insert(records.end(), more.begin(), more.end()); };
    for (const auto& [first, last] : ElementsOf(drawn)) {
        TVectorArray element(drawn.begin() + first, drawn.begin() + last);
        const auto shapes = ContoursIn(element);
        const auto count = std::ranges::count_if(shapes, [&](const TKnownContour& shape) { return IsAmong(known, shape); });
        if (count > 0 && count < std::ssize(shapes)) {     // a group
            PenUpPointsToStarts(element);
            const auto divided = Divide(element, known);
            add(elements.known, divided.known), add(elements.others, divided.others);
        } else add(count > 0 ? elements.known : elements.others, element);
    }
    return elements;
}

TVectorArray LinesOfLayer(int number)               // selected or not
{
    const auto selected = SelectionActive && number == CurrentLayer ? ReadVectorFile(SelectionFile) : TVectorArray{};
    return JoinContours({WithoutToolPaths(selected), WithoutToolPaths(ReadVectorFile(LayerFileName(number)))});
}

TVectorArray LinesOfOtherLayers(int number)
{
    const auto goesOut = GetParam(OutputLayersBlock);
    std::vector<TVectorArray> lines;
    for (int layer = 0; layer <= HighestLayer; layer++)
        if (layer != number && (goesOut[layer] & IsMilled)) lines.push_back(LinesOfLayer(layer));
    return JoinContours(lines);
}
