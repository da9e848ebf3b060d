// Areas inside closed contours, row by row. An outline has kind 11 where a contour starts and kind 10 for each line;
// inside is where a ray crosses an odd number of them. There is no limit to its length.
#pragma once
#include <functional>
#include <span>
#include <vector>

#include "relief/relief_grid.h"

// Where the outline crosses a line, in rising order: each two bound a span. A line through corners counts as lying just below
// them. While the number is odd the line moves down by the step, ten times at most; then there are none.
using TCrossings = std::vector<float>;
TCrossings ScanlineCrossings(std::span<const TVectorRecord> outline, float y, float retryStep);

// The same for all rows of a grid at once, at ScanYOfRow: the time grows with lines plus crossings, not with their product.
std::vector<TCrossings> CrossingsOfRows(const TReliefHeader& header, std::span<const TVectorRecord> outline);

// The cells inside, from the top row down, with the percent display. False: stopped by the user, ErrorCode is 1.
struct TCellSpan {
    int row = 0, first = 0, last = 0;         // held inside the grid
    float leftX = 0, rightX = 0;              // where the outline really is
};
bool ForEachSpanInside(const TReliefHeader& header, std::span<const TVectorRecord> outline, const std::function<void(const TCellSpan&)>& visit);

enum TOutlineSide { OutsideOutline, InsideOutline };
template <class TCell>
bool ScanRowsOfOutline(TGrid<TCell>& workGrid, std::span<const TVectorRecord> outline, TOutlineSide side, std::type_identity_t<TCell> value);

// A rectangle around the box and the plate goes behind the outline: what was outside is now inside. The box becomes the rectangle.
void AppendFrameRectangle(TVectorArray& outline, TExtentsRecord& box, const TReliefHeader& header);

TExtentsRecord PointListBox(TVectorArray& records);       // empty below two records; pen-ups become contour starts on the way
void UnmarkLineRecords(TVectorArray& records);            // kind 12 becomes kind 10

// What lies inside, cropped to the outline's box; the cells around it are empty.
TReliefGrid CutGridToContours(const TReliefGrid& workGrid, std::span<const TVectorRecord> outline);
