// Drawn contours that are known again, wherever they begin and however many points they have.
#pragma once
#include <limits>
#include <memory>
#include <ranges>
#include <vector>

#include "services/vector_records.h"
#include "store/line_grid.h"

constexpr double ContourSlack = 0.05;         // between two that are the same
constexpr int NoPath = std::numeric_limits<int>::max();

struct TKnownContour {                        // the same wherever it begins, which way it runs and how many points it has
    TVectorArray places;
    double left = 1e9, bottom = 1e9, right = -1e9, top = -1e9, length = 0, x = 0, y = 0;     // x and y are the middle of its lines,
    double spread = 0;                        // and this is how far they lie around it
    TVectorRecord within;                     // a place just inside, as its points may lie on its neighbours; the middle of what isn't closed
    int madeInto = NoPath;                    // the first one
};
using TKnownContours = std::vector<TKnownContour>;        // by their left edges

TKnownContours ContoursIn(const TVectorArray& records);   // with the places that were given by numbers
TVectorArray RecordsOf(const TKnownContours& contours);
void AddContours(TKnownContours& contours, TVectorArray records, size_t leastPlaces = 2);
void Add(TKnownContours& contours, const TKnownContours& more);
TVectorArray LinesOfLayer(int number);        // what is drawn there, selected or not
TVectorArray LinesOfOtherLayers(int number);  // that go out

bool AreSame(const TKnownContour& a, const TKnownContour& b);
bool HasSameForm(const TKnownContour& a, const TKnownContour& b);
double SharedBox(const TKnownContour& a, const TKnownContour& b, double lineWidth = 0);          // what lies in both, as a share of all that they take
bool LiesInPlaceOf(const TKnownContour& then, const TKnownContour& now);
bool IsClosed(const TKnownContour& contour);
bool IsDisc(const TKnownContour& contour);    // or a hole that is drilled
bool IsCopyOf(const TKnownContour& original, const TKnownContour& copy);       // neither turned nor scaled
TKnownContour Moved(TKnownContour contour, double x, double y);
auto SameAs(const TKnownContour& wanted, auto& contours)
{
    const auto first = std::ranges::lower_bound(contours, wanted.left - ContourSlack, {}, &TKnownContour::left);
    const auto last = std::ranges::upper_bound(contours, wanted.left + ContourSlack, {}, &TKnownContour::left);
    return std::ranges::subrange(first, last) | std::views::filter([&](const TKnownContour& contour) { return AreSame(contour, wanted); });
}
bool IsAmong(const TKnownContours& contours, const TKnownContour& wanted);
bool AreAllAmong(const TKnownContours& some, const TKnownContours& others);
bool AreSomeAmong(const TKnownContours& some, const TKnownContours& others);
TKnownContours Without(TKnownContours contours, const TKnownContours& others);
struct TElements { TVectorArray known, others; };
TElements Divide(const TVectorArray& drawn, const TKnownContours& known);

class TKnownLines {                           // of these contours, which have to stay where they are
public:
    explicit TKnownLines(const TKnownContours& contours) : known(contours) {}
    bool hold(const TKnownContour& contour);   // as it is, as part of a longer line, or in pieces

private:
    bool cover(double x, double y, double acrossX, double acrossY) const;

    const TKnownContours& known;
    std::vector<TPlaneLine> lines;
    std::unique_ptr<TLineGrid> grid;
};
